/*
 * Writes small NTv2 grid files into a temporary folder, opens them with NTv2GridFile or NTv2, and
 * compares the results with shifts known beforehand. The sample shifts lie in a plane, which
 * bilinear interpolation reproduces, so the expected values come straight from the plane's
 * formula. Open serves files that must be accepted, CodeOf those that must be refused, and
 * ExpectShift takes a point forward and back. Further tests compare with PROJ, damage a good file,
 * share one among threads and check the listings.
 */
#include "epsg/transformations/ntv2.h"
#include "epsg/transformations/ntv2_checks.h"
#include "tests/epsg/proj_witness.h"
#include "tests/epsg/transformations/sample_grids.h"
#include "tests/support/temp_folder.h"

#include <cmath>
#include <cstring>
#include <thread>
#include <utility>
#include <vector>

#include <gtest/gtest.h>

using namespace Domain::EPSG;

namespace {

// A coarse grid, and a finer one inside it that shifts elsewhere. The child stands first in the file.
const std::vector<Samples::Grid> ParentAndChild = {
    {"CHILD", "PARENT", 51, 2, 52, 3, 0.25, {10, 20}},
    {"PARENT", "NONE", 50, -1, 54, 4, 0.5, {1, 2}},
};
// Bound to elements of the vector above, which must be defined first, as globals of one file are
// initialised from top to bottom.
const Samples::Grid &Child = ParentAndChild[0];
const Samples::Grid &Parent = ParentAndChild[1];

// Float shifts of a few arc-seconds are good to 1e-7 degrees / 3600.
constexpr double Tolerance = 1e-9;

std::unique_ptr<NTv2GridFile> Open(const std::string &path, const NTv2GridFile::OpenOptions &options = {}) {
    NTv2Code code = NTv2Code::Ok;
    auto file = NTv2GridFile::Open(path, options, code);
    EXPECT_TRUE(file) << NTv2ErrorText(code);
    return file;
}

// The code starts as Ok, so a refusal that left it unset would show up in the caller's comparison.
NTv2Code CodeOf(const std::string &path) {
    NTv2Code code = NTv2Code::Ok;
    EXPECT_FALSE(NTv2GridFile::Open(path, {}, code));
    return code;
}

// Sends the shifted point back again, so the second half starts from the new place and must end at
// the original one. The shifts are in arc-seconds, hence the 3600.
void ExpectShift(const NTv2GridFile &file, double latitude, double longitude, double north, double east) {
    SCOPED_TRACE(std::to_string(latitude) + " " + std::to_string(longitude));
    NTv2Point point{longitude, latitude};
    // The 1 after the span is the number of degrees in a unit of the point; the result counts the
    // points that were shifted.
    ASSERT_EQ(file.Transform({&point, 1}, 1, true), 1);
    EXPECT_NEAR(point.latitude, latitude + north / 3600, Tolerance);
    EXPECT_NEAR(point.longitude, longitude + east / 3600, Tolerance);
    ASSERT_EQ(file.Transform({&point, 1}, 1, false), 1);
    EXPECT_NEAR(point.latitude, latitude, Tolerance);
    EXPECT_NEAR(point.longitude, longitude, Tolerance);
}

// Takes the expected shift at the unshifted point. For Parent at 50.3, 0.7 that is 1 + 25.15 -
// 0.175 = 25.975 arc-seconds north and 2 - 6.2875 + 0.35 = -3.9375 east.
void ExpectShift(const NTv2GridFile &file, double latitude, double longitude, const Samples::Grid &grid) {
    ExpectShift(file, latitude, longitude, grid.shifts.NorthAt(latitude, longitude),
                grid.shifts.EastAt(latitude, longitude));
}

// Tries the parent inside, on edges and at corners, then the child. Their planes lie 9 arc-seconds
// apart to the north and 18 to the east, so a shift from the wrong grid can't pass.
void ExpectParentAndChild(const NTv2GridFile &file) {
    ExpectShift(file, 50.3, 0.7, Parent);
    ExpectShift(file, 50, 4, Parent);
    ExpectShift(file, 54, 1.3, Parent);
    ExpectShift(file, 52.2, -1, Parent);
    ExpectShift(file, 54, -1, Parent);
    ExpectShift(file, 51.1, 2.9, Child);
    NTv2Point corner{3, 51}; // which belongs to the finer grid
    // Forward alone: the shift of 20 - 6.375 + 1.5 = 15.125 arc-seconds east carries the corner
    // past the child's edge.
    EXPECT_EQ(file.Transform({&corner, 1}, 1, true), 1);
    EXPECT_NEAR(corner.latitude, 51 + Child.shifts.NorthAt(51, 3) / 3600, Tolerance);
}

} // namespace

TEST(NTv2GridFile, ReadsAllFormsAlike) {
    const TempFolder folder;
    for (const bool isBigEndian : {false, true}) {
        for (const bool isPadded : {false, true}) {
            SCOPED_TRACE(testing::Message() << isBigEndian << isPadded);
            const std::string path =
                folder.Write("grid.GSB", Samples::NTv2Bytes(ParentAndChild, isBigEndian, isPadded));
            ExpectParentAndChild(*Open(path));
            ExpectParentAndChild(*Open(path, {.loadNow = false}));

            const auto file = Open(path, {.keepOriginals = true});
            for (const auto order : {NTv2GridFile::ByteOrder::AsRead, NTv2GridFile::ByteOrder::Opposite,
                                     NTv2GridFile::ByteOrder::Machine}) {
                ASSERT_EQ(file->WriteBinary(folder.Path("copy.gsb"), order), NTv2Code::Ok);
                // Machine is expected to give little-endian bytes, so the test holds on
                // little-endian hosts.
                const bool isBig = order == NTv2GridFile::ByteOrder::AsRead     ? isBigEndian
                                   : order == NTv2GridFile::ByteOrder::Opposite ? !isBigEndian
                                                                                : false;
                // Must match byte for byte. The copy has the parent first and padding behind
                // integers, though the source has the child first and may lack the padding.
                EXPECT_EQ(folder.Read("copy.gsb"), Samples::NTv2Bytes({Parent, Child}, isBig)) << "parents first";
            }
            ASSERT_EQ(file->WriteText(folder.Path("copy.gsa")), NTv2Code::Ok);
            ExpectParentAndChild(*Open(folder.Path("copy.gsa")));
        }
    }
}

TEST(NTv2GridFile, AgreesWithProj) {
    const TempFolder folder;
    const std::string path = folder.Write("grid.gsb", Samples::NTv2Bytes(ParentAndChild));
    const NTv2 grid(path);
    ASSERT_TRUE(grid.IsOpen());
    const ProjWitness witness("+proj=hgridshift +grids=" + path);
    ASSERT_TRUE(witness.IsValid());
    for (const auto &[degreesNorth, degreesEast] : {std::pair{50.3, 0.7}, {51.1, 2.9}, {53.9, -0.9}}) {
        double latitude = degreesNorth * M_PI / 180;
        double longitude = degreesEast * M_PI / 180;
        const PJ_XY expected = witness.Forward(latitude, longitude);
        // The flag of NTv2 asks for the reverse, that of NTv2GridFile for the forward direction,
        // so false here means what true means there.
        ASSERT_TRUE(grid.Transform(latitude, longitude, false));
        EXPECT_NEAR(latitude, expected.y, 1e-11);
        EXPECT_NEAR(longitude, expected.x, 1e-11);
    }
}

// Beyond the edge, the shift found there shrinks to nothing over one cell of 0.5 degrees.
// Longitude 4.25 is half a cell out, so 26 / 2 = 13 arc-seconds north are left. Off a corner the
// two directions multiply: 1/2 * 1/2 = 1/4.
TEST(NTv2GridFile, FadesOutOverOneCellBesideTheGrid) {
    const TempFolder folder;
    const auto file = Open(folder.Write("grid.gsb", Samples::NTv2Bytes({Parent})));
    ExpectShift(*file, 52, 4.25, Parent.shifts.NorthAt(52, 4) / 2, Parent.shifts.EastAt(52, 4) / 2);
    ExpectShift(*file, 52, -1.25, Parent.shifts.NorthAt(52, -1) / 2, Parent.shifts.EastAt(52, -1) / 2);
    ExpectShift(*file, 54.25, -1.25, Parent.shifts.NorthAt(54, -1) / 4, Parent.shifts.EastAt(54, -1) / 4);
    for (NTv2Point point : {NTv2Point{4.75, 52}, NTv2Point{1, 49.4}, NTv2Point{std::nan(""), 52}}) {
        EXPECT_EQ(file->Transform({&point, 1}, 1, true), 0);
        EXPECT_EQ(file->Transform({&point, 1}, 1, false), 0);
    }
}

// NTv2 is stricter than NTv2GridFile and leaves points in the fading border alone. For the
// reverse, too, the place in the first datum decides, not where the shifted point stands.
TEST(NTv2, TransformsOnlyWhatLiesInsideAGridInTheFirstDatum) {
    const TempFolder folder;
    // Crosses the antimeridian: -175 stands for 185 and lies inside, while -169.9 stands for
    // 190.1, outside but still within the fading cell.
    const Samples::Grid pacific = {"PACIFIC", "NONE", -50, 170, -30, 190, 0.5, {40, -90}};
    const std::string path = folder.Write("grid.gsb", Samples::NTv2Bytes({Parent, pacific}));
    const NTv2 grid(path);
    const auto file = Open(path);
    constexpr double Degree = M_PI / 180;
    constexpr double Metre = 1e-5;
    // Whichever way the shift goes, it takes some of the corners out of the grid, and brings some neighbours in.
    const struct {
        NTv2Point source;
        bool isInside;
    } cases[] = {
        {{-1, 50}, true},         {{-1, 54}, true},          {{4, 50}, true},          {{4, 54}, true},
        {{-175, -40}, true},      {{-1 - Metre, 52}, false}, {{4 + Metre, 52}, false}, {{1, 50 - Metre}, false},
        {{1, 54 + Metre}, false}, {{4.25, 52}, false},       {{-169.9, -40}, false},
    };
    for (const auto &[degrees, isInside] : cases) {
        SCOPED_TRACE(testing::Message() << degrees.longitude << " " << degrees.latitude);
        const NTv2Point source = {degrees.longitude * Degree, degrees.latitude * Degree};
        NTv2Point target = source;
        // The points are in radians, so a unit holds 1 / Degree degrees. The file shifts the
        // outside points too, which gives the reverse a target to start from.
        ASSERT_EQ(file->Transform({&target, 1}, 1 / Degree, true), 1);
        for (const bool reverse : {false, true}) {
            NTv2Point point = reverse ? target : source;
            EXPECT_EQ(grid.Transform(point.latitude, point.longitude, reverse), isInside) << reverse;
            // Inside, a point moves to the other end; outside, it stays put. So reverse and inside
            // ends at the source, as does forward and outside, and the other two cases at the
            // target.
            const NTv2Point expected = reverse == isInside ? source : target;
            EXPECT_NEAR(point.latitude, expected.latitude, 1e-12);
            EXPECT_NEAR(point.longitude, expected.longitude, 1e-12);
        }
    }
}

// Both grids are the same strip, written as 160 to 190 and as -200 to -170. As middle / 4 - 0.25 *
// longitude is -0.25 * (longitude - middle), they hold equal shifts at equal places.
TEST(NTv2GridFile, ShiftsOnBothSidesOfTheAntimeridian) {
    const TempFolder folder;
    for (const double middle : {175., -185.}) {
        const Samples::Plane shifts = {middle / 4, -middle / 2};
        const Samples::Grid grid = {"GRID", "NONE", -50, middle - 15, -30, middle + 15, 0.5, shifts};
        const auto file = Open(folder.Write("grid.gsb", Samples::NTv2Bytes({grid})));
        for (const double longitude : {175.3, -175.3}) {
            // Moves the longitude by whole turns into the grid's range. With middle 175, -175.3
            // gives remainder(-350.3, 360) = 9.7, hence 184.7.
            const double ofGrid = middle + std::remainder(longitude - middle, 360);
            ExpectShift(*file, -41.2, longitude, shifts.NorthAt(-41.2, ofGrid), shifts.EastAt(-41.2, ofGrid));
        }
    }
}

// The region names west, south, east and north, and is widened to grid lines. The child begins at
// 2 and 51, so its part runs to 2.5 and 51.5, three nodes each way.
TEST(NTv2GridFile, TakesOnlyTheRegionAskedFor) {
    const TempFolder folder;
    const std::string path = folder.Write("grid.gsb", Samples::NTv2Bytes(ParentAndChild));
    for (const bool loadNow : {true, false}) {
        const auto file = Open(path, {.loadNow = loadNow, .region = NTv2Region{1.6, 50.6, 2.4, 51.4}});
        const NTv2SubFile &child = file->GetSubFiles()[0];
        const NTv2SubFile &parent = file->GetSubFiles()[1];
        EXPECT_EQ(parent.columns * parent.rows, 3 * 3) << "from 1.5 to 2.5 and from 50.5 to 51.5";
        EXPECT_EQ(child.columns * child.rows, 3 * 3) << "cut on the lines of its parent";
        ExpectShift(*file, 50.7, 1.7, Parent);
        ExpectShift(*file, 51.3, 2.3, Child);
    }
    NTv2Code code = NTv2Code::Ok;
    EXPECT_FALSE(NTv2GridFile::Open(path, {.region = NTv2Region{10, 10, 11, 11}}, code));
    EXPECT_EQ(code, NTv2Code::InvalidExtent);
}

TEST(NTv2GridFile, RefusesDamagedFiles) {
    const TempFolder folder;
    const std::string good = Samples::NTv2Bytes(ParentAndChild);
    constexpr std::size_t Header = 176; // of the file, and of each grid
    // The type of the value sets how many bytes are overwritten, so a literal must have the type
    // of its field: int or float for four bytes, double for eight.
    const auto codeWith = [&](std::size_t position, auto value) {
        std::string bytes = good;
        std::memcpy(bytes.data() + position, &value, sizeof value);
        return CodeOf(folder.Write("bad.gsb", bytes));
    };
    const auto codeWithText = [&](std::size_t position, const std::string &text) {
        std::string bytes = good;
        bytes.replace(position, text.size(), text);
        return CodeOf(folder.Write("bad.gsb", bytes));
    };
    // Position of a record's value, behind the 8 bytes of its name. Record 4 of the child, its
    // southern latitude, has it at 176 + 64 + 8 = 248.
    const auto record = [](std::size_t header, std::size_t number) { return header + 16 * number + 8; };
    EXPECT_EQ(codeWith(record(0, 0), 12), NTv2Code::InvalidNumOrec);
    EXPECT_EQ(codeWith(record(0, 1), 12), NTv2Code::InvalidNumSrec);
    EXPECT_EQ(codeWith(record(0, 2), 0), NTv2Code::InvalidNumFile);
    EXPECT_EQ(codeWith(record(0, 2), 2000000000), NTv2Code::IOError);
    EXPECT_EQ(codeWithText(record(0, 3), "GRADS   "), NTv2Code::InvalidGSType);
    EXPECT_EQ(codeWithText(record(Header, 1), "NOBODY  "), NTv2Code::ParentNotFound);
    EXPECT_EQ(codeWithText(record(Header, 1), "CHILD   "), NTv2Code::InvalidParentName);
    EXPECT_EQ(codeWith(record(Header, 4), 60 * 3600.), NTv2Code::LatMinAboveLatMax);
    EXPECT_EQ(codeWith(record(Header, 8), 0.), NTv2Code::InvalidDelta);
    // Positive, so not an invalid spacing, but 3600 / 1e-9 steps can't agree with the child's
    // count of 25 nodes.
    EXPECT_EQ(codeWith(record(Header, 8), 1e-9), NTv2Code::InvalidGSCount);
    EXPECT_EQ(codeWith(record(Header, 8), std::nan("")), NTv2Code::InvalidDelta);
    EXPECT_EQ(codeWith(record(Header, 10), 0), NTv2Code::InvalidGSCount);
    EXPECT_EQ(codeWith(record(Header, 10), 2000000000), NTv2Code::InvalidGSCount);
    EXPECT_EQ(codeWith(2 * Header, 1e30F), NTv2Code::InvalidShift);
    EXPECT_EQ(codeWith(2 * Header + 4, std::nanf("")), NTv2Code::InvalidShift);

    // 16 of the 100 bytes are the END record; the other 84 hold the parent's last nodes, at its
    // north-west corner.
    EXPECT_EQ(CodeOf(folder.Write("bad.gsb", good.substr(0, good.size() - 100))), NTv2Code::IOError) << "nodes are cut";
    EXPECT_EQ(CodeOf(folder.Write("bad.gsb", good.substr(0, 300))), NTv2Code::IOError);
    EXPECT_EQ(CodeOf(folder.Write("bad.gsb", "")), NTv2Code::IOError);
    EXPECT_EQ(CodeOf(folder.Path("none.gsb")), NTv2Code::CannotOpen);
    EXPECT_EQ(CodeOf(folder.Path("none.txt")), NTv2Code::UnknownFileType);
    EXPECT_EQ(CodeOf(""), NTv2Code::NoPath);
    EXPECT_EQ(NTv2(folder.Path("none.gsa")).GetErrorText(), "Cannot open file");

    // Read on demand, a node that isn't there fails its point alone.
    const auto cut = Open(folder.Write("cut.gsb", good.substr(0, good.size() - 100)), {.loadNow = false});
    NTv2Point point{-0.9, 53.9};
    EXPECT_EQ(cut->Transform({&point, 1}, 1, true), 0);
    ExpectShift(*cut, 50.3, 0.7, Parent);
}

// Headers may hold comments, blank lines, quoted names and empty values. Limits are in minutes,
// positive west, so E_LONG -60 and W_LONG 0 span 0 to 1 degree east.
TEST(NTv2GridFile, ReadsTextsOfPeople) {
    const TempFolder folder;
    const std::string header = "NUM_OREC 11\nNUM_SREC 11 # always\n\nNUM_FILE 1\nGS_TYPE minutes\nVERSION 1\n"
                               "SYSTEM_F \"OLD ONE\"\nSYSTEM_T NEW\nMAJOR_F 1\nMINOR_F 1\nMAJOR_T 1\nMINOR_T 1\n"
                               "SUB_NAME A\nPARENT NONE\nCREATED\nUPDATED\nS_LAT 0\nN_LAT 60\nE_LONG -60\nW_LONG 0\n"
                               "LAT_INC 60\nLONG_INC 60\nGS_COUNT 4\n";
    const auto file = Open(folder.Write("grid.gsa", header + "6 -12\n# a comment\n6 -12 0 0\r\n6\t-12\n6 -12"));
    // The nodes are alike: 6 minutes are 360 arc-seconds north, and -12 minutes, positive west,
    // are 720 east.
    ExpectShift(*file, 0.5, 0.5, 360, 720);
    EXPECT_EQ(file->GetOverview()[5].text, "OLD ONE ");
    EXPECT_EQ(CodeOf(folder.Write("bad.gsa", header + "6 -12\n1e96 -12\n6 -12\n6 -12")), NTv2Code::InvalidShift);
    EXPECT_EQ(CodeOf(folder.Write("bad.gsa", header + "6 -12\n6 -12 0 1e96\n6 -12\n6 -12")), NTv2Code::InvalidLine);
    EXPECT_EQ(CodeOf(folder.Write("bad.gsa", header + "6 -12\n6 -12 0\n")), NTv2Code::InvalidLine);
    EXPECT_EQ(CodeOf(folder.Write("bad.gsa", header + "6 -12\n6 -12 0 0\n6 -12\n")), NTv2Code::UnexpectedEof);
}

// The threads stay south of 51, outside the child, so one plane holds for all. Without loadNow,
// nodes are read while they run.
TEST(NTv2GridFileThreads, ShareOneFile) {
    const TempFolder folder;
    const std::string path = folder.Write("grid.gsb", Samples::NTv2Bytes(ParentAndChild, true));
    for (const bool loadNow : {true, false}) {
        const auto file = Open(path, {.loadNow = loadNow});
        std::vector<std::thread> threads;
        for (int i = 0; i < 4; ++i) {
            threads.emplace_back([&file, i] {
                for (int step = 0; step < 200; ++step) {
                    ExpectShift(*file, 50.1 + 0.2 * i, -0.9 + 0.02 * step, Parent);
                }
            });
        }
        for (std::thread &thread : threads) {
            thread.join();
        }
    }
}

// The damaged name doesn't keep the file from opening. The first check reports it and also mends
// it in memory, so the second finds nothing.
TEST(NTv2Checks, FindWhatNeedsFixing) {
    const TempFolder folder;
    std::string bytes = Samples::NTv2Bytes(ParentAndChild);
    bytes.replace(3 * 16, 8, "GS_TIPE\x01");
    const std::string path = folder.Write("grid.gsb", bytes);
    const auto file = Open(path, {.keepOriginals = true});
    std::string report;
    EXPECT_EQ(CheckOverviewNames(*file, &report, NTv2Code::Ok), NTv2Code::NamesNeedFixing);
    EXPECT_EQ(report, path + ":\n  overview record: \"GS_TIPE^A\" should be \"GS_TYPE \"\n");
    EXPECT_EQ(CheckOverviewNames(*file, &report, NTv2Code::Ok), NTv2Code::Ok) << "repaired";

    const NTv2SubFile &parent = file->GetSubFiles()[1];
    NTv2SubFile child = file->GetSubFiles()[0];
    EXPECT_EQ(CheckAgainstParent(path, parent, child, nullptr, NTv2Code::Ok), NTv2Code::Ok);
    EXPECT_TRUE(SubFilesOverlap(parent, child));
    // 0.5 / 0.2 is 2.5, so the child's lines would miss those of its parent. A third of 0.5 fits,
    // and the check then gets as far as the eastern edge, 4.25 against 4.
    child.latitudeSpacing = 0.2;
    EXPECT_EQ(CheckAgainstParent(path, parent, child, nullptr, NTv2Code::Ok), NTv2Code::InvalidLatInc);
    child.latitudeSpacing = 0.5 / 3;
    child.region.east = 4.25;
    report.clear();
    EXPECT_EQ(CheckAgainstParent("grid", parent, child, &report, NTv2Code::Ok), NTv2Code::InvalidLonMax);
    EXPECT_EQ(report.substr(0, report.find("par")), "grid:\n  record   0: ");
    EXPECT_NE(report.find("subfile LON_MAX > parent LON_MAX\n    sub lon_max = 4.25\n"), std::string::npos) << report;

    std::string list;
    ListOverview(*file, list, false);
    EXPECT_EQ(list.substr(0, list.find("conversion")),
              "num-recs         2\nnum-parents      1\nparents        1 [ PARENT   ]\n");
    list.clear();
    EXPECT_EQ(ListNodes(*file, list, 0), 5);
    // Columns count from the east, so column 1 is at 3 - 0.25 = 2.75. The shift north is 10 + 25.5
    // - 0.6875 = 34.8125; the 15 east stand as -15, as the file counts west as positive.
    EXPECT_NE(list.find("     0       1     51.00000000      2.75000000     34.81250000    -15.00000000"),
              std::string::npos)
        << list.substr(0, 500);
    EXPECT_EQ(Open(path)->WriteText(folder.Path("copy.gsa")), NTv2Code::OriginalsNotKept);
    EXPECT_EQ(Open(path, {.keepOriginals = true, .loadNow = false})->WriteText(folder.Path("copy.gsa")),
              NTv2Code::DataNotRead);
}

// Numbers get the digits needed to read them back unchanged: 16 for 1 / 3600, one for 0.1. Whole
// numbers gain a .0, and 1e-12 keeps its exponent.
TEST(NTv2Checks, FormatNumbersWithAllTheirDigits) {
    const std::pair<double, const char *> cases[] = {
        {0, "0.0"},
        {180000, "180000.0"},
        {0.1, "0.1"},
        {-6378206.4, "-6378206.4"},
        {1. / 3600, "0.0002777777777777778"},
        {1e-12, "1e-12"},
    };
    for (const auto &[value, text] : cases) {
        EXPECT_EQ(FormatNTv2Number(value), text);
    }
}
