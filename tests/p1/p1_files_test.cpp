/*
 * Runs the reader over generated survey files and compares it with the line they were made from.
 * The parameter carries both the file and its truth: a test writes the file into its own folder,
 * opens it and checks positions, jumps or nodes against the generator's shots. Nodes are compared
 * as texts of their type letter and numbers, and shots reached by different ways as texts of their
 * place in the file, so that a mismatch prints readably.
 */
#include "foundation/app_constants.h"
#include "p1/reader/p1_reader.h"
#include "tests/support/temp_folder.h"
#include "tests/survey/survey_files.h"

#include <algorithm>
#include <cctype>
#include <set>

#include <gtest/gtest.h>

using namespace Domain;

namespace {

std::unique_ptr<IP1Reader> Open(const std::string &path, bool allowShortLines = false) {
    P1ReaderParms parms;
    parms.AllowShortLines = allowShortLines;
    return OpenP1Reader(parms, path);
}

// Vessel 1, streamer 3, receiver 12 gives "R 1 0 3 0 12". The generator's ids and the reader's
// records and nodes all end up here, so their texts can be compared directly.
std::string NodeText(char kind, int vessel, int source, int streamer, int number, int receiver) {
    std::string text(1, kind);
    for (const int part : {vessel, source, streamer, number, receiver}) {
        text += ' ' + std::to_string(part);
    }
    return text;
}

std::string NodeText(const Survey::NodeId &id) {
    return NodeText(id.kind, id.vessel, id.source, id.streamer, id.number, id.receiver);
}

std::string NodeText(const P1Record &record) {
    const P1NodeNumbers &numbers = record.numbers;
    return NodeText(record.GetTypeLetter(), numbers.vesselNumber, numbers.sourceNumber, numbers.streamerNumber,
                    numbers.nodeNumber, numbers.receiverNumber);
}

void ExpectPosition(const P1Record &record, const Survey::Shot &shot, const Survey::Position &truth,
                    const Survey::File &file) {
    EXPECT_EQ(NodeText(record), NodeText(truth.node));
    EXPECT_EQ(record.sp, shot.sp);
    EXPECT_EQ(record.GetLineName(), shot.lineName);
    EXPECT_EQ(record.easting, truth.easting);
    EXPECT_EQ(record.northing, truth.northing);
    EXPECT_EQ(record.hasBlankDepth ? 0 : record.depth, truth.depth); // the generator leaves a depth of 0 blank
    if (!record.IsReceiver()) {
        // Angles rounded to 0.01 arc seconds are off by up to 0.005; the extra 0.00001 allows for
        // floating point. The result is in radians, as are the record's angles.
        constexpr double HalfHundredthSecond = 0.00501 / 3600 * App::DegToRad;
        const Survey::LatLon place = Survey::ToLatLon(file.line.parms.grid, truth.easting, truth.northing);
        // A file with angles has to deliver them. One without may still have them, and then they
        // are checked too.
        EXPECT_TRUE(record.hasGeographic || !file.hasAngles);
        if (record.hasGeographic) {
            EXPECT_NEAR(record.latitude, place.latitude, HalfHundredthSecond);
            EXPECT_NEAR(record.longitude, place.longitude, HalfHundredthSecond);
        }
        // P1/11 times have milliseconds.
        const double time =
            record.formatCode == DataFormat::P111 ? shot.time.Days() + shot.microseconds / 86.4e9 : shot.time.Days();
        // Days() counts in days: 86.4e9 microseconds make one day, and the tolerance is just over
        // a millisecond.
        EXPECT_NEAR(record.time.Days(), time, 1.01e-3 / 86400) << record.time.ToTextWithMilliseconds();
        EXPECT_EQ(record.day, shot.day);
    }
}

void ExpectShot(const P1Shot &shot, const Survey::Shot &truth, const Survey::File &file) {
    SCOPED_TRACE("SP " + std::to_string(truth.sp));
    ASSERT_EQ(shot.GetRecords().size(), truth.positions.size());
    // Stops at the first failure, since one shifted record would make all later ones differ as
    // well.
    for (std::size_t i = 0; i < truth.positions.size() && !testing::Test::HasFailure(); ++i) {
        ExpectPosition(shot.GetRecords()[i], truth, truth.positions[i], file);
    }
}

// What a jump to a shot has in common with reading up to it.
std::string PlaceOf(const P1ShotPtr &shot) {
    if (!shot) {
        return "none";
    }
    // A shot has at least one record, or back() would be undefined. Line number and text of the
    // last record show that the shot also ends in the right place.
    const P1Record &last = shot->GetRecords().back();
    return "SP " + std::to_string(shot->GetSPNumber()) + ", bytes " + std::to_string(shot->GetFilePosition()) + " to " +
           std::to_string(shot->GetEndFilePosition()) + ", " + std::to_string(shot->GetRecords().size()) +
           " records up to line " + std::to_string(last.lineNumber) + ": " + std::string(last.GetRecordIdText());
}

} // namespace

class P1Files : public testing::TestWithParam<Survey::File> {
  protected:
    TempFolder folder_;
};

std::string NameOf(const testing::TestParamInfo<Survey::File> &variant) {
    std::string name = variant.param.name;
    // GoogleTest takes only letters, digits and underscores in these names: "falling SPs" becomes
    // "fallingSPs". The cast is needed because isalnum is undefined for negative chars.
    std::erase_if(name, [](char c) { return !std::isalnum(static_cast<unsigned char>(c)); });
    return name;
}
INSTANTIATE_TEST_SUITE_P(P190, P1Files, testing::ValuesIn(Survey::P190Files()), NameOf);
INSTANTIATE_TEST_SUITE_P(P111, P1Files, testing::ValuesIn(Survey::P111Files()), NameOf);
INSTANTIATE_TEST_SUITE_P(Habits, P1Files, testing::ValuesIn(Survey::HabitFiles()), NameOf);
// The extension goes into the name because names must be unique within a suite, also where one
// variant comes in two formats.
INSTANTIATE_TEST_SUITE_P(Rude, P1Files, testing::ValuesIn(Survey::RudeFiles()),
                         [](const auto &variant) { return NameOf(variant) + "In" + variant.param.extension; });

TEST_P(P1Files, ReadsEveryPosition) {
    const Survey::File &file = GetParam();
    const auto reader = Open(file.Write(folder_.Path()), file.shortLines);
    ASSERT_TRUE(reader);
    const P1GeneralInfo info = reader->GetGeneralInfo(true);
    EXPECT_EQ(info.lineName, file.line.shots.front().lineName);
    EXPECT_EQ(info.firstSP, file.line.FirstSP());
    EXPECT_EQ(info.lastSP, file.line.LastSP());
    EXPECT_EQ(info.spDirection, file.line.parms.spStep > 0 ? 1 : -1);
    EXPECT_NEAR(info.gridUnitFactor, file.line.parms.grid.unit, 1e-12);
    EXPECT_EQ(info.streamers.Count(), file.line.parms.streamers);

    P1ShotPtr shot = reader->GetFirstShot();
    for (const Survey::Shot &truth : file.line.shots) {
        ASSERT_TRUE(shot) << truth.sp;
        ExpectShot(*shot, truth, file);
        // An ASSERT inside ExpectShot leaves only that function, so the test itself has to stop
        // here.
        ASSERT_FALSE(HasFailure());
        shot = reader->GetNextShot();
    }
    EXPECT_FALSE(shot);
    // Running out of shots is not enough: the end must have been reached without a read error.
    EXPECT_TRUE(reader->IsEndOfData());
    EXPECT_FALSE(reader->Failed()) << reader->ErrorText();
    EXPECT_EQ(reader->GetSkippedLineCount(), file.skippedLines);
    EXPECT_EQ(reader->GetFirstSkippedLine(), file.firstSkippedLine);
}

TEST_P(P1Files, JumpsToTheShotsThatAForwardReadFinds) {
    const Survey::File &file = GetParam();
    const std::string path = file.Write(folder_.Path());
    std::vector<std::string> places;
    const auto plainReader = Open(path, file.shortLines);
    for (P1ShotPtr shot = plainReader->GetFirstShot(); shot; shot = plainReader->GetNextShot()) {
        places.push_back(PlaceOf(shot));
    }
    ASSERT_EQ(places.size(), file.line.shots.size());
    // Stands for the place after the last shot, so that places[last + 1] exists below.
    places.push_back("none");

    // Where a second line has the same SPs, those of the first count.
    const std::size_t count = file.line.shots.size() / file.line.parms.names.size();
    const auto reader = Open(path, file.shortLines);
    for (std::size_t i = 0; i < count; ++i) {
        // With 30 shots this visits 0, 23, 16, 9, 2 and so on, which makes the reader search
        // forward and backward.
        const std::size_t index = i * 23 % count; // to and fro
        EXPECT_EQ(PlaceOf(reader->GetShotAtSP(file.line.shots[index].sp)), places[index]);
    }
    for (const int sp : file.line.parms.missingSPs) {
        EXPECT_EQ(PlaceOf(reader->GetShotAtSP(sp)), "none") << sp;
    }
    // One below the smallest SP, whichever way the line runs.
    EXPECT_EQ(PlaceOf(reader->GetShotAtSP(std::min(file.line.FirstSP(), file.line.LastSP()) - 1)), "none");
    EXPECT_EQ(PlaceOf(reader->GetFirstShot()), places[0]);
    // P1/11 shots are told apart by their SPs alone, so all of them are one line.
    const std::size_t last = (file.extension == "p111" ? file.line.shots.size() : count) - 1;
    EXPECT_EQ(PlaceOf(reader->GetLastShot(true)), places[last]);
    // Reading goes on behind the last shot of the line: at the first shot of a second line, if
    // there is one, otherwise at the end.
    EXPECT_EQ(PlaceOf(reader->GetNextShot()), places[last + 1]);
    // A new reader has to find the last shot without having read anything before it.
    EXPECT_EQ(PlaceOf(Open(path, file.shortLines)->GetLastShot(true)), places[last]);
}

TEST_P(P1Files, ListsTheNodesAndStaysWhereItWas) {
    const Survey::File &file = GetParam();
    const auto reader = Open(file.Write(folder_.Path()), file.shortLines);
    reader->GetFirstShot();
    // Collecting nodes may need reading ahead, so position and line number are noted to see that
    // they are put back.
    const std::int64_t position = reader->GetCurrentPosition();
    const int lineNumber = reader->GetCurrentLineNumber();
    std::set<std::string> nodes;
    for (const P1Node &node : reader->GetNodes()) {
        if (node.Is(NodeType::Streamer)) { // without a position of its own
            continue;
        }
        const P1NodeAttributes &numbers = node.attributes;
        // insert() tells by its second value whether the text was new, so a node listed twice
        // fails here; the set alone would hide it.
        EXPECT_TRUE(nodes
                        .insert(NodeText(node.GetTypeLetter(), numbers.vesselNumber, numbers.sourceNumber,
                                         numbers.streamerNumber, numbers.nodeNumber, numbers.receiverNumber))
                        .second);
        // The header has the places of these: across and ahead, of receivers only across.
        const std::string_view letters = "ESR";
        if (letters.find(node.GetTypeLetter()) != std::string_view::npos) {
            const Survey::Node truth = Survey::NominalNode(
                file.line.parms, {node.GetTypeLetter(), numbers.vesselNumber, numbers.sourceNumber,
                                  numbers.streamerNumber, numbers.nodeNumber, numbers.receiverNumber});
            // Just over half of 0.01, for offsets rounded to two decimals.
            EXPECT_NEAR(node.offset1, truth.across, 0.006) << node.GetName();
            EXPECT_TRUE(node.IsReceiver() || std::abs(node.offset2 - truth.ahead) < 0.006) << node.GetName();
        }
    }
    std::set<std::string> truth;
    for (const Survey::Node &node : file.line.Nodes()) {
        truth.insert(NodeText(node.id));
    }
    // Equal sets mean that no node is missing and none is made up.
    EXPECT_EQ(nodes, truth);
    EXPECT_EQ(reader->GetCurrentPosition(), position);
    EXPECT_EQ(reader->GetCurrentLineNumber(), lineNumber);
    EXPECT_FALSE(reader->IsEndOfData());
}
