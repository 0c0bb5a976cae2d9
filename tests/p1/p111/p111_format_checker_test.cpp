/*
 * Runs the P1/11 reader with format checking on and compares what it reports about a file's
 * headers. The input is an example from disk, a file written by the Survey helpers, or a header
 * changed by text replacement. The temporary folder that takes the written file also serves as the
 * databases folder, so a header can be checked with the EPSG dataset or, given an empty folder
 * name, without it. Findings are compared in order, and the changed headers must still yield a CRS
 * that projects their positions.
 */
#include "epsg/epsg_module_data.h"
#include "epsg/projections/projection.h"
#include "p1/reader/p1_reader.h"
#include "tests/p1/p111/changed_header.h"
#include "tests/survey/survey_files.h"
#include "tests/survey/utm.h"

#include <algorithm>
#include <cmath>

using namespace Domain;

namespace {

using Texts = std::vector<std::string>;

std::unique_ptr<IP1Reader> OpenChecking(const std::string &databasesFolder, const std::string &path) {
    auto reader = OpenP1Reader({.DatabasesFolder = databasesFolder}, path);
    reader->StartFormatChecking({});
    return reader;
}

// The header check must stay silent for every file, the careless one included. That one is merely
// allowed messages on its single header records, which the reader keeps apart from the header
// check.
void ExpectCorrectHeaders(const TempFolder &databases) {
    const auto expectCorrect = [&](const std::string &path, bool isCareless) {
        SCOPED_TRACE(path);
        const auto reader = OpenChecking(databases.Path(), path);
        EXPECT_EQ(reader->GetHeaderCheckMessages(), Texts());
        for (const P1HeaderRecord &record : reader->GetHeaderRecords()) {
            EXPECT_TRUE(isCareless || record.messages.empty()) << record.text;
        }
    };
    expectCorrect("examples/L1001.p111", false);
    for (const Survey::File &file : Survey::P111Files()) {
        expectCorrect(file.Write(databases.Path()), file.name == "careless");
    }
}

// Takes the recorded grid position back to latitude and longitude with the test's own formulas,
// then forward with the CRS read from the headers. A wrong parameter would break the round trip by
// more than the 1 mm allowed. A failing ASSERT leaves this function but not the calling test.
void ExpectItsPositionsProjected(IP1Reader &reader, const std::string &databasesFolder) {
    EPSG::EPSG_ModuleData geodesy(reader.GetProjectedCRSCode(), databasesFolder);
    ASSERT_TRUE(geodesy.OpenWorkingDb(reader.GetEPSGDB()));
    ASSERT_TRUE(geodesy.LoadCoordinateObjects());
    const P1ShotPtr shot = reader.GetFirstShot();
    ASSERT_TRUE(shot);
    for (const P1Record &record : shot->GetRecords()) {
        const Survey::LatLon place = Survey::ToLatLon({}, record.easting, record.northing);
        double easting = 0;
        double northing = 0;
        ASSERT_TRUE(geodesy.GetProjection()->GeographicToGrid(place.latitude, place.longitude, easting, northing));
        EXPECT_LT(std::hypot(easting - record.easting, northing - record.northing), 0.001);
    }
}

} // namespace

TEST(P111FormatChecker, FindsNothingInCorrectHeaders) { ExpectCorrectHeaders(DatabasesFolder()); }

TEST(P111FormatChecker, FindsNothingInCorrectHeadersWithTheFullDataset) {
    const char *dataset = std::getenv("TARVOMI_EPSG_DB");
    if (!dataset || !*dataset) {
        GTEST_SKIP() << "TARVOMI_EPSG_DB names no reference database";
    }
    const TempFolder databases;
    std::filesystem::create_directory(databases.Path("EPSG"));
    // The target is made absolute because a relative link would be resolved from the link's own
    // folder.
    std::filesystem::create_symlink(std::filesystem::absolute(dataset), databases.Path("EPSG/epsg_v10.db"));
    ExpectCorrectHeaders(databases);
}

TEST(P111FormatChecker, NamesLineAndCRSOfAFinding) {
    const DatabasesFolder folder;
    // One change removes a record, which shows without a dataset. The other makes the semi major
    // axis 1 m too long, which takes the dataset to notice.
    const std::string path = folder.Write(
        "changed.p111", ChangedFile({Without("HC,0,4,0"), {"2,7030,WGS 84,6378137", "2,7030,WGS 84,6378138"}}));
    const std::string noClient = "Integrity error:\n    Mandatory record missing: \"HC,0,4,0 - Client\"\n";
    EXPECT_EQ(OpenChecking(folder.Path(), path)->GetHeaderCheckMessages(), (Texts{noClient, R"(Line 38:
    HC,1,4,6,Ellipsoid,2,7030,WGS 84,6378138,1,metre,298.257223563
    ( for CRSREF 2 "WGS 84" )
contains the following integrity errors:
    EPSG: Field 9 "Semi major axis":
    expected: "6378137"
    found:    "6378138"
)"}));
    EXPECT_EQ(OpenChecking("", path)->GetHeaderCheckMessages(), Texts{noClient});
}

TEST(P111FormatChecker, NotesTheKindsOfRecordThatShotsLack) {
    const TempFolder folder;
    const auto reader = OpenChecking("", folder.Write("a.p111", Utils::ReplaceText(ChangedFile({}), "\nS1,", "\nP1,")));
    // Before a shot is read, no kind has been seen, so three are listed. Reading one shot strikes
    // off P1 and R1.
    EXPECT_EQ(
        reader->GetMissingRecordKinds(),
        (Texts{"P1 - Position Record", "S1 - Fired Energy Source Position Record", "R1 - Receiver Position Record"}));
    ASSERT_TRUE(reader->GetFirstShot());
    EXPECT_EQ(reader->GetMissingRecordKinds(), Texts{"S1 - Fired Energy Source Position Record"});
}

TEST(P111FormatChecker, TakesHeadersAsOtherProgramsWriteThem) {
    const std::string clean = ChangedFile({});
    // Runs from the line break before the first HC record up to the one before H1. The loop puts a
    // break before each line, so padded has the same shape and can replace it.
    const std::string header = clean.substr(clean.find("\nHC"), clean.find("\nH1") - clean.find("\nHC"));
    std::string padded;
    for (const std::string &line : Utils::SplitString(header.substr(1), '\n')) {
        // The first nine characters hold the record identifier, as in "HC,1,4,6,", and stay as
        // they are.
        padded += "\n" + line.substr(0, 9) + Utils::ReplaceText(line.substr(9), ",", "  , ");
    }
    const std::string word = "coordinates are missing or badly formatted";
    const struct {
        HeaderChanges changes;
        Texts findings; // a part of each
    } cases[] = {
        {{}, {}},
        {{{header, padded}}, {}},
        {{{"", "HC,1,9,0,Example Point Conversion,2,Origin,1,500000,0,,4,500000,0,7,2,0,3,"},
          Perimeter()[0],
          {"", "M1,0,1,1,1,1,500000,0,,0,3,,,2,1,500000,100,,,,,,1,,500000,0,,,,,"}},
         {}},
        {{{"MSL depth,10.076", "MSL depth,9.3"}, {"5100,Mean Sea Level", "5100,MSL"}}, {"found:    \"MSL\""}},
        {{{"3.14159265358979", "3.141592654"}}, {"found:    \"3.141592654\""}},
        {{{"1,6326,World Geodetic System 1984", "1,1156,World Geodetic System 1984 (G1762)"},
          {"2,6326,World Geodetic System 1984", "2,1156,World Geodetic System 1984 (G1762)"}},
         {"found:    \"1156\""}},
        {SecondGeographicCRS("", "Local", ",Local", ",Local,6378000,1,metre,300") +
             Transformation("5,,Local,2,4326,WGS 84", NullShift),
         {}},
        {SecondGeographicCRS("4326", "WGS 84") + Transformation("5,4326,WGS 84,2,4326,WGS 84", NullShift) +
             HeaderChanges{{"", "HC,1,9,0,Example Point Conversion,2,Origin,1,500000,0,,2,0,3,,5,0,3,"}},
         {}},
        {{{"Begin of line,1,505231.6", "Begin of line,1,unknown"}}, {word, word}},
    };
    const DatabasesFolder folder;
    for (const auto &[changes, findings] : cases) {
        // The first case has no changes, and back() on an empty list is undefined.
        SCOPED_TRACE(changes.empty() ? "" : changes.back().by.substr(0, 80));
        const auto reader = OpenChecking(folder.Path(), folder.Write("other.p111", ChangedFile(changes)));
        const Texts report = reader->GetHeaderCheckMessages();
        // Ranges of different length are unequal, so a surplus finding fails as well.
        EXPECT_TRUE(std::ranges::equal(report, findings, [](auto &entry, auto &part) {
            return Utils::ContainsText(entry, part);
        })) << Utils::JoinStrings(report, "");
        ExpectItsPositionsProjected(*reader, folder.Path());
    }
}
