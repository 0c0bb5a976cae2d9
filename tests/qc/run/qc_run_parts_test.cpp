/*
 * Checks the building blocks of a QC run one at a time, without reading a line from disk: the
 * order of sources, the list of receivers, the vessel and slots of a shot, offsets, attribute
 * numbers, SP ranges, report copies and the shot report. Most tests walk a table whose rows hold
 * input and expected result, and build their shots in memory, with `ShotOf` for receivers. Several
 * objects are deliberately kept over many shots, because what they carry from one shot to the next
 * is the thing under test.
 */
#include "foundation/files/file_utils.h"
#include "foundation/text/string_utils.h"
#include "p1/first_receivers.h"
#include "qc/run/line_attribute_capture.h"
#include "qc/run/line_offsets.h"
#include "qc/run/qc_file_writer.h"
#include "qc/run/qc_line_recorder.h"
#include "qc/run/qc_outputs.h"
#include "qc/run/qc_shot.h"
#include "qc/run/qc_single_file_process.h"
#include "qc/run/qc_source_tracker.h"
#include "qc/run/sp_range.h"
#include "reports/report_writer.h"
#include "tests/qc/run/qc_project.h"
#include "tests/support/temp_folder.h"

#include <gtest/gtest.h>

using namespace Domain;
using Texts = std::vector<std::string>;

namespace {

// Each character of `fired` is the source id of one shot. After a shift the tracker follows the
// new rhythm: "23123" is named at SPs 1 and 2 but no longer at SP 3, where 1 fires. A single
// repeat, as in "1231123", gives one finding at SP 5, because 2 and 3 then carry on from it.
TEST(QCSourceTracker, NamesTheShotsOutOfTurn) {
    const struct {
        std::string setting, fileIds, fired; // the first shot is SP 1
        Texts findings;
    } cases[] = {
        {" 1 , 2,3 ", "123", "123123", {}},
        {"1,2,3",
         "123",
         "23123",
         {"1, expected source 1 but found source 2", "2, expected source 2 but found source 3"}},
        {"1,2,3", "123", "1231123", {"5, expected source 2 but found source 1"}},
        {"1,2,3",
         "123",
         "123193123",
         {"5, expected source 1 but found source 9", "6, expected source 2 but found source 3"}},
        {"1,2", "12", "12122212", {"5, expected source 1 but found source 2"}},
        {"1,2,3", "123", "3113123", {"3, expected source 2 but found source 1"}},
        {"1,2,3", "123", "123133", {"5, expected source 2 but found source 3"}}, // at the end of the line
        {"1,2", "12", "111", {"2, expected source 2 but found source 1"}},
        {"1",
         "12",
         "1211",
         {"Found 2 sources in file but only 1 given in sequence", "2, expected source 1 but found source 2"}},
        {"", "1", "12", {"Found 1 source in file but none given in sequence"}},
        {"1,2,3", "12", "1212", {"Unable to find source with id 3", "(valid source ids are: 1, 2)"}},
    };
    for (const auto &[setting, fileIds, fired, findings] : cases) {
        QCSourceTracker tracker({"SP"});
        Texts ids;
        for (const char id : fileIds) {
            ids.emplace_back(1, id);
        }
        tracker.SetSequence(setting, ids);
        for (std::size_t i = 0; i < fired.size(); ++i) {
            tracker.CheckShot(static_cast<int>(i) + 1, fired.substr(i, 1));
        }
        // Must come before the errors are read: in "123133" the odd shot is the last but one, so
        // few shots follow that could settle what it was.
        tracker.FinishLine();
        Texts found;
        for (const std::string &error : tracker.GetErrors()) {
            // The findings in the table start at the SP number. Messages about the sequence itself
            // have no such prefix and are compared whole.
            found.push_back(error.starts_with("SP ") ? error.substr(3) : error);
        }
        EXPECT_EQ(found, findings) << fired;
    }
}

// Because of the unreadable record in front, the first receiver is record 1, not 0, so code that
// takes a receiver's place for its record index fails in the tests below.
P1ShotPtr ShotOf(const std::vector<std::pair<int, int>> &receivers) {
    auto shot = std::make_shared<P1Shot>();
    shot->GetRecords().emplace_back(); // a line that couldn't be read
    for (const auto &[streamer, number] : receivers) {
        P1Record &record = shot->GetRecords().emplace_back();
        record.nodeType = NodeType::Receiver;
        record.numbers = {.streamerNumber = streamer, .receiverNumber = number};
    }
    return shot;
}

// The vectors are compared in order, so the processors must also follow the order of `QCTypes`. A
// type without options counts as no check.
TEST(QCSingleFileProcess, HasAProcessorForEachCheck) {
    const QCProject project;
    std::vector<QCType> checks;
    for (const QCTypeInfo &info : QCTypes) {
        if (info.options) {
            checks.push_back(info.type);
        }
    }
    EXPECT_EQ(QCSingleFileProcess(project.parms, project.configs).GetQCTypes(), checks);
}

// Later shots fill gaps by their neighbours and not by size: streamer 1 of the third case runs 3,
// 1 and then gets 2 between them, while 2/2 stays ahead of 2/1. A number that repeats within a
// shot, as 1/0 does, takes as many places as the fullest shot has, and a later shot without it
// removes none.
TEST(AddReceiversOfShot, PutsEachInItsPlaceAlongTheStreamer) {
    using Numbers = std::vector<std::pair<int, int>>;
    const struct {
        std::vector<Numbers> shots;
        Numbers all;
    } cases[] = {
        {{{{1, 1}, {4, 1}}, {{1, 1}, {3, 1}, {3, 2}, {4, 1}}}, {{1, 1}, {3, 1}, {3, 2}, {4, 1}}},
        {{{{2, 1}, {2, 3}, {5, 1}}, {{1, 1}, {2, 2}, {2, 3}, {2, 4}}},
         {{1, 1}, {2, 1}, {2, 2}, {2, 3}, {2, 4}, {5, 1}}},
        {{{{1, 3}, {1, 1}, {2, 2}, {2, 1}}, {{1, 3}, {1, 2}, {1, 1}, {2, 1}}},
         {{1, 3}, {1, 2}, {1, 1}, {2, 2}, {2, 1}}},
        {{{{1, 1}, {1, 0}}, {{1, 1}, {1, 0}, {1, 0}}, {{1, 1}}}, {{1, 1}, {1, 0}, {1, 0}}},
        {{{}, {{1, 1}}}, {{1, 1}}},
    };
    for (const auto &[shots, all] : cases) {
        std::vector<P1Record> receivers;
        // The list grows over the shots of a case, so their order matters: the first shot sets the
        // direction in which numbers run.
        for (const Numbers &shot : shots) {
            AddReceiversOfShot(*ShotOf(shot), receivers);
        }
        Numbers found;
        for (const P1Record &receiver : receivers) {
            found.emplace_back(receiver.GetStreamerNumber(), receiver.GetReceiverNumber());
        }
        EXPECT_EQ(found, all);
    }
}

TEST(QCShot, ReceiversGoByTheirNumbersAndByOrderWhereTheseRepeat) {
    std::vector<P1Record> ofLine;
    // This gives the slots 0 to 4 in the order written. Both 2/0 receivers have a slot of their
    // own, 2 and 3, and are told apart only by which comes first in a shot.
    AddReceiversOfShot(*ShotOf({{1, 1}, {1, 2}, {2, 0}, {2, 0}, {2, 1}}), ofLine);
    const QCReceiverLayout layout(ofLine);
    const std::pair<std::vector<std::pair<int, int>>, std::vector<int>> cases[] = {
        {{{1, 2}, {2, 0}, {2, 1}}, {1, 2, 4}},
        {{{2, 1}, {2, 0}, {1, 1}, {2, 0}, {1, 2}}, {4, 2, 0, 3, 1}},
        {{{1, 1}, {1, 1}, {3, 1}, {1, 2}}, {0, -1, -1, 1}},
    };
    // One shot object takes all the cases in turn, so anything left over from the case before
    // would show. A slot of -1 means that the line has no place for the receiver: 3/1 is unknown,
    // and the second 1/1 finds its one slot taken.
    QCShot shot(layout);
    for (const auto &[receivers, slots] : cases) {
        shot.Take(ShotOf(receivers));
        EXPECT_EQ(std::vector(shot.SlotsOfReceivers().begin(), shot.SlotsOfReceivers().end()), slots);
        EXPECT_TRUE(shot.Others().empty());
    }
    // These look at the last case taken. Receiver 2/1 has slot 4 in the layout and was in both
    // earlier shots, yet it must be null now, while the stranger 3/1 can still be found by its
    // numbers.
    EXPECT_TRUE(shot.HasStrangers());
    EXPECT_EQ(shot.FindReceiver(3, 1), shot.Receivers()[2]);
    EXPECT_EQ(shot.FindReceiver(2, 1), nullptr);
    EXPECT_EQ(shot.ReceiversBySlot()[4], nullptr);
}

TEST(QCShot, TheVesselIsTheFirstOneOfTheLine) {
    // The vessels of each shot, in small letters where they have no position.
    const std::pair<Texts, std::string> cases[] = {{{"AB", "AB"}, "AA"},
                                                   {{"aB", "AB", "aB", "BA"}, "-A-A"},
                                                   {{"A", "AB", "B"}, "AA-"},
                                                   {{"aA", "A"}, "AA"},
                                                   {{"a", "A", ""}, "-A-"}};
    const QCReceiverLayout layout;
    for (const auto &[shots, expected] : cases) {
        // Empty at the start of each line and then handed on from shot to shot, this is how the
        // choice of vessel lasts. In "aB" the first vessel, A, has no position, and B doesn't step
        // in: the shot gives "-", and A returns with the next shot. In "aA" the same vessel comes
        // twice, and its record with a position is taken.
        std::string leader;
        std::string found;
        for (const std::string &vessels : shots) {
            auto records = std::make_shared<P1Shot>();
            for (const char letter : vessels) {
                P1Record &record = records->GetRecords().emplace_back();
                record.nodeType = NodeType::Vessel;
                // Capital letters lie below 'a' in ASCII, so they get a position, whose value
                // doesn't matter here. The name is put in capitals afterwards, which makes "a" and
                // "A" one vessel.
                record.easting = letter < 'a' ? letter : NoValue;
                record.SetNodeAttributes({{}, Utils::UpperCase({&letter, 1}), ""});
            }
            QCShot shot(layout);
            shot.Take(records);
            const P1Record *vessel = shot.FindVessel(leader);
            found += vessel ? vessel->GetNodeName() : "-";
        }
        EXPECT_EQ(found, expected) << Utils::JoinStrings(shots, " ");
    }
}

TEST(QCLineRecorder, KeepsTheFirstPositionOfEachName) {
    auto records = std::make_shared<P1Shot>();
    std::vector<P1Node> nodes;
    for (const char *name : {"F", "F", "G"}) {
        P1Record &record = records->GetRecords().emplace_back();
        record.nodeType = NodeType::Float;
        record.SetShortName(name);
        // The eastings are 1, 2 and 3 in order of the records, so they tell which of the two F
        // records was kept: 1 and 3 remain, 2 is dropped.
        record.easting = static_cast<double>(records->GetRecords().size());
        nodes.emplace_back(NodeType::Float, DataFormat::P111, record.GetNodeAttributes());
    }
    const QCReceiverLayout layout;
    QCShot shot(layout);
    shot.Take(records);
    QCLineRecorder line(nodes);
    line.AddShot(shot);
    const auto &positions = line.Rows().positions;
    ASSERT_EQ(positions.size(), 2);
    EXPECT_EQ(positions[0].E, 1);
    EXPECT_EQ(positions[1].E, 3);
}

// Heading west, a point 4 m east and 3 m north lies 4 m behind and 3 m to starboard, hence -4 and
// +3. The positions begin at the starting point and end with one that repeats, and neither may
// disturb the azimuth.
TEST(LineOffsets, HaveTheSignsOfOneWhoTravelsAlongTheLine) {
    TravelDirection travel({0, 0}, {-10, 0});
    for (const App::Coord2D position : {App::Coord2D{0, 0}, {-10, 0}, {-10, 0}}) {
        travel.MoveTo(position);
        const LineOffset offset = SplitOffset({100, 100}, {104, 103}, travel.GetAzimuth());
        EXPECT_NEAR(offset.radial, 5, 1e-9);
        EXPECT_NEAR(offset.xline, 3, 1e-9);
        EXPECT_NEAR(offset.inLine, -4, 1e-9);
    }
}

// For kinds 10 and 13 the index counts hundreds and the sub-index is added: 2 and 3 give 30000 +
// 200 + 3. For the other kinds here the index is simply added, and kind 3 ignores its sub-index of
// 7. `Count` is no kind and gives 0.
TEST(LineAttributes, NumbersAreThoseOfStoredProjects) {
    const int cases[][4] = {
        {0, 3, 0, 10003},  {8, 2, 0, 10502},  {9, 1, 0, 20001},
        {5, 2, 0, 21002},  {10, 2, 3, 30203}, {13, 4, 1, 60401},
        {15, 6, 0, 80006}, {3, 1, 7, 10301},  {static_cast<int>(LineAttributeType::Count), 1, 0, 0}};
    for (const auto &[kind, index, subIndex, number] : cases) {
        EXPECT_EQ(LineAttributeNumber({static_cast<LineAttributeType>(kind), index, subIndex}), number);
    }
}

// The first argument is the step of the SPs. With a falling step the messages turn round, and the
// range is written from the file's first SP to its last. A first SP of -1 raises no message of its
// own, and a step of 0 skips the checks altogether.
TEST(SPRange, FollowsTheDirectionOfTheFile) {
    EXPECT_EQ(CheckSPRange(-1, 2000, 1001, 2000, 1001), "");
    EXPECT_EQ(CheckSPRange(-1, 1200, 1500, 2000, 1001), "FSP must be >= LSP\nLSP must be <= FSP\n");
    EXPECT_EQ(CheckSPRange(-1, -1, 1000, 2000, 1001), "LSP out of range - should be between 2000 and 1001 inclusive\n");
    EXPECT_EQ(CheckSPRange(0, 5, 4, 2000, 1001), "");
}

TEST(QCOutputs, ListsTheReportsAndCopiesThatWereWritten) {
    const TempFolder folder;
    // A folder with the name of the PDF report makes that one file impossible to write. The text
    // and HTML reports beside it must still appear.
    std::filesystem::create_directories(folder.Path("reports/a.crs.pdf"));
    const auto write = [](App::ReportWriter &report) {
        report.BeginDocument();
        report.WriteLine("Nothing found");
    };
    QCParms parms;
    parms.integrity.run = parms.streamerDepths.run = true;
    parms.integrity.autoReportFile = parms.streamerDepths.autoCsvFile = false;
    parms.integrity.reportFile = folder.Path("mine.rep");
    parms.streamerDepths.csvFile = "c.txt"; // beside the line, and the name of its own report
    QCOutputs outputs;
    // The copy of the HTML report would be mine.html, which is an input of the run, so it has to
    // be refused. That and the blocked PDF are the two errors expected below.
    outputs.SetUserFiles(QCUserFiles(parms, {folder.Path("line.p190"), folder.Write("mine.html", "an input")}));
    outputs.WriteReports(folder.Path("reports/a.crs.txt"), QCReportFormats::TextPdfAndHtml, write);
    outputs.WriteReports(folder.Path("new/b.txt"), QCReportFormats::TextPdfAndHtml, write, QCType::Integrity);
    outputs.WriteReports(folder.Path("new/c.txt"), QCReportFormats::TextAndHtml, write, QCType::StreamerDepth);

    Texts expected;
    // In order of writing, each report is followed by the user's copy of it. The text copy for
    // streamer depths becomes c_2.txt, because c.txt is already the name of the user's CSV file.
    for (const char *name : {"reports/a.crs.txt", "reports/a.crs.html", "new/b.txt", "mine.rep", "new/b.pdf",
                             "mine.pdf", "new/b.html", "new/c.txt", "c_2.txt", "new/c.html"}) {
        expected.push_back(folder.Path(name));
    }
    EXPECT_EQ(outputs.GetOutputFiles(), expected);
    EXPECT_EQ(outputs.GetErrors().size(), 2) << outputs.GetErrorText();
    EXPECT_EQ(folder.Read("mine.html"), "an input");
    EXPECT_TRUE(folder.Read("mine.pdf").starts_with("%PDF"));
    EXPECT_NE(folder.Read("mine.rep").find("Nothing found"), std::string::npos);
}

TEST(ShotReport, HasOneRowForEachFile) {
    const TempFolder folder;
    // One character longer than the column of 40, this name runs straight into the line name.
    // Together with 1001.p190, which is part of two other names, it shows that a row is found by
    // its whole file name and not by a part of it.
    const std::string longName(41, 'x');
    for (const std::string &name : Texts{"21001.p190", "1001.p190.old", longName + "2", "1001.p190", longName}) {
        ASSERT_TRUE(WriteShotReport(folder.Path(), {name, "L", 1, 2, false}));
    }
    ASSERT_TRUE(WriteShotReport(folder.Path(), {"1001.p190", "L1001", 1001, 2000, true}));
    ASSERT_TRUE(WriteShotReport(folder.Path(), {longName, "M", 3, 4, false}));
    Texts lines;
    Utils::ReadTextFileLines(folder.Path("Shot_report.txt"), lines);
    // Seven writes leave the header and five rows: the last two replaced the rows of their files
    // where they stood, at 4 and 5.
    ASSERT_EQ(lines.size(), 6);
    EXPECT_EQ(lines[0], "File name                               Line name                  FSP       LSP");
    EXPECT_EQ(lines[4], "1001.p190                               L1001                     1001      2000 *");
    EXPECT_EQ(lines[5], longName + "M                            3         4  ");

    // An existing report keeps its own layout. This header gives the file name 20 characters, so
    // "a.p190" is padded to 20 and not to 40.
    folder.Write("Shot_report.txt", "File name           Line name                  FSP       LSP\r\n");
    ASSERT_TRUE(WriteShotReport(folder.Path(), {"a.p190", "L", 1, 2, false}));
    EXPECT_TRUE(folder.Read("Shot_report.txt")
                    .ends_with("LSP\r\na.p190              L                            1         2  \r\n"));
}

} // namespace
