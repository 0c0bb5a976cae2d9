/*
 * Checks the datum shifts that are read from pairs of NADCON files, one for latitude and one for
 * longitude. The tests write made-up grids into a temporary folder, send points through them,
 * either by way of an operation that names the files or with NadCon directly, and compare the
 * results with the formula behind the grids. Other tests damage the bytes and expect the files to
 * be refused. The byte offsets used there belong to the file header.
 */
#include "epsg/transformations/coordinate_transformation.h"
#include "epsg/transformations/nadcon.h"
#include "tests/epsg/transformations/sample_grids.h"
#include "tests/epsg/transformations/sample_transformations.h"
#include "tests/support/temp_folder.h"

#include <gtest/gtest.h>

using namespace Domain::EPSG;

namespace {

constexpr double RadiansPerDegree = 0.017453292519943295;

// The areas overlap on purpose: Florida lies within Conus, and Conus and Alaska share 46 to 50
// degrees north, 131 to 128 degrees west. Their shifts differ, so a result shows which grid was
// used.
const Samples::Grid Conus = {"conus", "", 20, -131, 50, -63, 0.25, {0.5, 1}};
const Samples::Grid Alaska = {"alaska", "", 46, -194, 77, -128, 0.5, {5, 10}};
const Samples::Grid Florida = {"flhpgn", "", 24, -88, 32, -79, 0.25, {2, 3}};

// The files go into the subfolder Nadcon, since the operations below name them without a folder
// and are given only the folder above it.
void Write(const TempFolder &folder, const Samples::Grid &grid) {
    folder.Write("Nadcon/" + grid.name + ".las", Samples::NadconBytes(grid, true));
    folder.Write("Nadcon/" + grid.name + ".los", Samples::NadconBytes(grid, false));
}

// Through an operation that names the pair of files, there and back.
void ExpectShift(const TempFolder &folder, const std::string &fileName, double latitude, double longitude,
                 const Samples::Grid *grid) {
    // The function is called for many points, so a failure has to say which one it was.
    SCOPED_TRACE(fileName + " " + std::to_string(latitude));
    Samples::GeodeticCRS source(4267, Samples::Clarke1866);
    Samples::GeodeticCRS target(4269, Samples::GRS80);
    std::vector<CoordOpParmVal> files(2);
    files[0].code = ParmCode::LatitudeDifferenceFile;
    files[0].fileRef = fileName + ".las";
    files[1].code = ParmCode::LongitudeDifferenceFile;
    files[1].fileRef = fileName + ".los";
    const Samples::Operation operation(1241, MethodCode::Nadcon, source.crs, target.crs, files);
    std::string errorText;
    const auto forward = CreateCoordinateTransformation(&operation, false, errorText, folder.Path());
    const auto back = CreateCoordinateTransformation(&operation, true, errorText, folder.Path());
    ASSERT_TRUE(forward && back) << errorText;
    double newLatitude = latitude * RadiansPerDegree;
    double newLongitude = longitude * RadiansPerDegree;
    // A null grid means that the point lies outside what the named files can serve, and the
    // transformation must then refuse it.
    ASSERT_EQ(forward->TransformLatLon(newLatitude, newLongitude), grid != nullptr);
    if (grid) {
        // The shifts are in seconds of arc, hence the division by 3600, and longitude counts
        // positive to the east.
        EXPECT_NEAR(newLatitude / RadiansPerDegree, latitude + grid->shifts.NorthAt(latitude, longitude) / 3600, 1e-8);
        EXPECT_NEAR(newLongitude / RadiansPerDegree, longitude + grid->shifts.EastAt(latitude, longitude) / 3600, 1e-8);
        // The shift belongs to the unshifted position, so the way back has to find the point whose
        // shift leads here. It starts from the results of the way forward.
        ASSERT_TRUE(back->TransformLatLon(newLatitude, newLongitude));
        EXPECT_NEAR(newLatitude / RadiansPerDegree, latitude, 1e-9);
        EXPECT_NEAR(newLongitude / RadiansPerDegree, longitude, 1e-9);
    }
}

} // namespace

TEST(NadCon, ShiftsByTheGridsThatTheOperationNames) {
    const TempFolder folder;
    for (const Samples::Grid &grid : {Conus, Alaska, Florida}) {
        Write(folder, grid);
    }
    ExpectShift(folder, "conus", 28.1, -82.3, &Conus);
    ExpectShift(folder, "conus", 60.1, -150.3, &Alaska); // the next area of the same datum
    ExpectShift(folder, "conus", 48.1, -129.3, &Conus);  // where two overlap, the one that is named
    ExpectShift(folder, "alaska", 48.1, -129.3, &Alaska);
    ExpectShift(folder, "flhpgn", 28.1, -82.3, &Florida);
    // The point lies within Conus, but an operation that names the Florida files does not fall
    // back on it, whereas one that names Conus does go on to Alaska.
    ExpectShift(folder, "flhpgn", 40, -100, nullptr);
    ExpectShift(folder, "conus", 20, -100, nullptr); // the edge lies outside
    ExpectShift(folder, "conus", 0, 0, nullptr);
}

// The area of Alaska begins at 166 degrees east, which its files call -194.
TEST(NadCon, ShiftsOnBothSidesOfTheAntimeridian) {
    const TempFolder folder;
    Write(folder, Alaska);
    const NadCon grids(folder.Path("Nadcon"), "alaska.las", "alaska.los");
    for (const bool reverse : {false, true}) {
        double latitude = 52.9 * RadiansPerDegree;
        double longitude = 172.9 * RadiansPerDegree;
        double westLatitude = latitude;
        // The same place written as -187.1 degrees, which lies between -194 and -128 as the files
        // count. Each result must keep the notation of its input, so the two stay 360 degrees
        // apart.
        double westLongitude = (172.9 - 360) * RadiansPerDegree;
        ASSERT_TRUE(grids.Transform(latitude, longitude, reverse));
        ASSERT_TRUE(grids.Transform(westLatitude, westLongitude, reverse));
        EXPECT_NEAR(latitude, westLatitude, 1e-11);
        EXPECT_NEAR(longitude, westLongitude + 360 * RadiansPerDegree, 1e-11);
    }
}

TEST(NadCon, LeavesOutUnfitGrids) {
    const TempFolder folder;
    // Overwrites the same two files and builds a new NadCon on each call, so one case leaves
    // nothing behind for the next.
    const auto isUsable = [&folder](const std::string &las, const std::string &los) {
        folder.Write("x.las", las);
        folder.Write("x.los", los);
        return NadCon(folder.Path(), "x.las", "x.los").HasGrids();
    };
    const std::string las = Samples::NadconBytes(Florida, true);
    const std::string los = Samples::NadconBytes(Florida, false);
    EXPECT_TRUE(isUsable(las, los));
    // Two files that are sound by themselves do not make a pair if they cover different areas.
    EXPECT_FALSE(isUsable(las, Samples::NadconBytes(Conus, false)));
    EXPECT_FALSE(isUsable(las, los.substr(0, los.size() - 1)));
    EXPECT_FALSE(isUsable(las.substr(0, 80), los));
    std::string inflated = las;
    // Bytes 64 to 71 hold the numbers of columns and rows, four bytes each, which now read
    // 0x7f7f7f7f, over two thousand million. Both files get the same header, so a mismatch cannot
    // be the reason for refusal.
    inflated.replace(64, 8, std::string(8, '\x7f'));
    EXPECT_FALSE(isUsable(inflated, inflated));
    std::string withoutNumber = las;
    // Four 0xff bytes are a NaN when read as a float. The size stays right, so only a look at the
    // values can tell.
    withoutNumber.replace(las.size() - 4, 4, std::string(4, '\xff'));
    EXPECT_FALSE(isUsable(withoutNumber, los));
    EXPECT_FALSE(NadCon(folder.Path(), "none.las", "x.los").HasGrids());
}

TEST(NadCon, TellsTheExtentOfAGrid) {
    const TempFolder folder;
    const NadconHeader header = ReadNadconHeader(folder.Write("x.las", Samples::NadconBytes(Florida, true)));
    ASSERT_TRUE(header.ok);
    EXPECT_EQ(header.South(), 24);
    EXPECT_EQ(header.North(), 32);
    EXPECT_EQ(header.West(), -88);
    EXPECT_EQ(header.East(), -79);
    // The program name is a field of fixed width, and its trailing blanks are kept.
    EXPECT_EQ(header.program, "NADGRD  ");
    EXPECT_FALSE(ReadNadconHeader(folder.Path("none.las")).ok);

    for (const std::size_t count : {64, 68}) { // columns, rows
        std::string bytes = Samples::NadconBytes(Florida, true);
        // In little-endian order these bytes are 0x80000000, the lowest 32-bit integer. The length
        // 4 must be given, because a string made from the literal alone would end at the first
        // zero byte and the replacement would shorten the file.
        bytes.replace(count, 4, std::string("\0\0\0\x80", 4));
        EXPECT_FALSE(ReadNadconHeader(folder.Write("x.las", bytes)).ok) << count;
    }
}
