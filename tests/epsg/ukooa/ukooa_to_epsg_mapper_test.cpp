/*
 * Follows the values of a geo file from text to computed coordinates. GeoFileReader fills a
 * datum_struct and a projection_struct, UkooaToEPSGMapper turns the pair into records of a working
 * database, and CreateProjection or CustomConcatenatedOperation calculates points from those
 * records, which are held against published ones. Mapped does the middle step on a database of its
 * own, so the records that one case adds cannot be found by the next. The CRSManager tests take
 * the whole path through one import call and reuse a database on purpose, to see which records are
 * shared and which are made anew.
 */
#include "epsg/epsg_module_data.h"
#include "epsg/manager/crs_manager.h"
#include "epsg/projections/projection.h"
#include "epsg/transformations/custom_concatenated_operation.h"
#include "epsg/ukooa/geo_file_reader.h"
#include "epsg/ukooa/ukooa_to_epsg_mapper.h"
#include "foundation/app_constants.h"
#include "tests/epsg/sample_database.h"
#include "tests/epsg/sample_geo_files.h"
#include "tests/support/temp_folder.h"

#include <cmath>

#include <gtest/gtest.h>

using namespace Domain;
using namespace Domain::EPSG;
using Samples::DMS;

namespace {

// The mapper is a temporary: MapGeodetics stores the records and returns a code, and the CRS is
// then looked up by that code. When nothing could be mapped, as with a datum and a projection that
// both lack a name, crs is null, so tests check it before they follow it.
struct Mapped {
    explicit Mapped(const datum_struct &datum, const projection_struct &projection, GeodeticNames names = {})
        : database(Samples::WorkingDB()),
          crs(database->DAO<CoordRefSys>().GetByCode(
              UkooaToEPSGMapper(*database, std::move(names)).MapGeodetics(datum, projection))) {
        // Collects the transformations in the database after mapping. The tests expect 0 or 1
        // here, so the count tells directly whether the mapper has made a shift.
        database->DAO<CoordOp>().Select(operations, SimpleFilter(CannedFilter::AllTransformations));
    }

    // Has to stay ahead of crs. Members are initialised in the order of their declaration, and the
    // initialiser of crs already uses the database. Keeping it here also keeps the database open
    // while a test follows the raw pointers below.
    std::unique_ptr<EPSG_DB> database;
    const CoordRefSys *crs;
    std::vector<CoordOp *> operations;
};

// The shift is dz 4.5 m, a Z rotation of 0.554 arc-seconds and a scale of 0.219 ppm.
// shift_reference keeps its default, 0, which the mapper reads as a shift from this datum to WGS
// 84.
datum_struct WGS72() {
    datum_struct datum;
    datum.name = "WGS 72";
    datum.spheroid = "WGS 72";
    datum.semi_major_axis = 6378135;
    datum.inverse_flattening = 298.26;
    datum.dz = 4.5;
    datum.SetRotationZ(0.554);
    datum.SetScalePpm(0.219);
    return datum;
}

// The origin longitude is the central meridian of the zone, 31 * 6 - 183 = 3 degrees east, and is
// given in radians like the other angles of the struct.
projection_struct Utm31() {
    projection_struct projection;
    projection.name = "UTM North";
    projection.zone = 31;
    projection.grid_unit_factor = 1;
    projection.origin_longitude = 3 * App::DegToRad;
    projection.scale_factor = 0.9996;
    projection.false_easting = 500000;
    return projection;
}

} // namespace

// Each sample makes the full trip through a real file. Method and base CRS are compared as codes
// first, so that a wrong match is reported as such and not just as a coordinate that is some
// metres off.
TEST(UkooaToEPSGMapper, GivesThePublishedCoordinatesOfGeoFiles) {
    TempFolder folder;
    for (const Samples::GeoFile &file : Samples::GeoFiles()) {
        SCOPED_TRACE(file.projection.at(5));
        datum_struct datum;
        projection_struct projection;
        ASSERT_TRUE(GeoFileReader().Read(folder.Write("grid.geo", file.Text()), datum, projection));
        const Mapped mapped(datum, projection);
        ASSERT_TRUE(mapped.crs && mapped.crs->projection && mapped.crs->baseCRS);
        EXPECT_EQ(mapped.crs->projection->methodCode, file.methodCode);
        EXPECT_EQ(mapped.crs->baseCRS->code, file.baseCRSCode);
        // A file that is on WGS 84 (4326) already needs no shift. Any other base CRS must come
        // with exactly one.
        EXPECT_EQ(mapped.operations.size(), file.baseCRSCode == 4326 ? 0U : 1U);

        std::string errorText;
        const auto grid = CreateProjection(mapped.crs, errorText);
        ASSERT_TRUE(grid) << errorText;
        double easting = 0;
        double northing = 0;
        ASSERT_TRUE(
            grid->GeographicToGrid(file.latitude * App::DegToRad, file.longitude * App::DegToRad, easting, northing));
        // The New Zealand points have degrees to six decimals.
        const double tolerance = file.methodCode == MethodCode::NewZealandMapGrid ? 0.1 : 0.01;
        EXPECT_NEAR(easting, file.easting, tolerance);
        EXPECT_NEAR(northing, file.northing, tolerance);
    }
}

// Headers give these projections by the origin of their grid alone. The points are those of EPSG Guidance Note 7-2.
TEST(UkooaToEPSGMapper, TakesTheOriginForTheCentre) {
    datum_struct amersfoort;
    amersfoort.name = "Amersfoort";
    amersfoort.semi_major_axis = 6377397.155;
    amersfoort.inverse_flattening = 299.1528128;
    projection_struct dutch;
    dutch.name = "Stereographic";
    dutch.type = ProjectionType::Stereographic;
    dutch.origin_latitude = DMS(52, 9, 22.178) * App::DegToRad;
    dutch.origin_longitude = DMS(5, 23, 15.5) * App::DegToRad;
    dutch.scale_factor = 0.9999079;
    dutch.false_easting = 155000;
    dutch.false_northing = 463000;

    datum_struct timbalai;
    timbalai.name = "Timbalai 1948";
    timbalai.semi_major_axis = 6377298.556;
    timbalai.inverse_flattening = 300.8017;
    projection_struct borneo;
    borneo.name = "Skew Orthomorphic";
    borneo.type = ProjectionType::ObliqueMercator;
    borneo.variant = 1;
    borneo.origin_latitude = 4 * App::DegToRad;
    borneo.origin_longitude = 115 * App::DegToRad;
    // The guidance note gives 53 07' 48.3685" for the angle from the rectified to the skew grid.
    // The header form is the full turn less that angle, about 306.8699 degrees, so the published
    // point comes out only if the sense of the angle is reversed on the way. angle_5 is the
    // azimuth of the initial line and goes in as published.
    borneo.angle_5 = DMS(53, 18, 56.9537) * App::DegToRad;
    borneo.angle_6 = (360 - DMS(53, 7, 48.3685)) * App::DegToRad;
    borneo.scale_factor = 0.99984;
    // These are the coordinates at the projection centre, 4 N 115 E, as in variant B of the Hotine
    // method, and not those at the natural origin. Mixing up the two would move the point by
    // hundreds of kilometres.
    borneo.false_easting = 590476.87;
    borneo.false_northing = 442857.65;

    const struct {
        datum_struct &datum;
        projection_struct &projection;
        double latitude, longitude, easting, northing;
    } cases[] = {
        {amersfoort, dutch, 53, 6, 196105.283, 557057.739},
        {timbalai, borneo, DMS(5, 23, 14.1129), DMS(115, 48, 19.8196), 679245.73, 596562.78},
    };
    for (const auto &[datum, projection, latitude, longitude, publishedEasting, publishedNorthing] : cases) {
        const Mapped mapped(datum, projection);
        std::string errorText;
        const auto grid = CreateProjection(mapped.crs, errorText);
        ASSERT_TRUE(grid) << errorText;
        double easting = 0;
        double northing = 0;
        ASSERT_TRUE(grid->GeographicToGrid(latitude * App::DegToRad, longitude * App::DegToRad, easting, northing));
        EXPECT_NEAR(easting, publishedEasting, 0.01);
        EXPECT_NEAR(northing, publishedNorthing, 0.01);
    }
}

// EPSG Guidance Note 7-2, method 9606.
TEST(UkooaToEPSGMapper, ShiftsDatumsEitherWay) {
    // The same relation written the other way: every value has its sign reversed and
    // shift_reference is 1. For shifts this small a change of signs is as good as a true inverse
    // within the tolerance below, so both datums must move the point to the same place.
    datum_struct fromWGS84 = WGS72();
    fromWGS84.shift_reference = 1;
    fromWGS84.dz = -4.5;
    fromWGS84.SetRotationZ(-0.554);
    fromWGS84.SetScalePpm(-0.219);
    for (const datum_struct &datum : {WGS72(), fromWGS84}) {
        const Mapped mapped(datum, Utm31());
        ASSERT_EQ(mapped.operations.size(), 1U);
        const CoordOp &shift = *mapped.operations[0];
        EXPECT_EQ(shift.name, datum.shift_reference == 0 ? "From WGS 72 to WGS 84" : "From WGS 84 to WGS 72");
        // The second operation runs from WGS 84 and holds -0.219. Asking for its inverse has to
        // give 0.219, the same as the first one gives directly.
        EXPECT_DOUBLE_EQ(shift.GetPositionVector(datum.shift_reference != 0).scale, 0.219);

        // The chain runs from the base CRS to WGS 84 for both datums, so with the second one it
        // has to apply its operation backwards. Transform replaces latitude and longitude in
        // place.
        CustomConcatenatedOperation chain(mapped.operations, mapped.crs->baseCRS,
                                          mapped.database->EnsureWGS84Definitions(false), "");
        double latitude = 55 * App::DegToRad;
        double longitude = 4 * App::DegToRad;
        ASSERT_TRUE(chain.Transform(latitude, longitude)) << chain.GetErrorText();
        // The tolerance of 0.0006 arc-seconds is about 2 cm on the ground. The longitude shows the
        // Z rotation directly: 4 degrees plus 0.554 arc-seconds.
        EXPECT_NEAR(latitude * App::RadToDeg, DMS(55, 0, 0.090), 0.0006 / 3600);
        EXPECT_NEAR(longitude * App::RadToDeg, DMS(4, 0, 0.554), 0.0006 / 3600);
    }
}

TEST(UkooaToEPSGMapper, DefinesWhatTheDatasetDoesNotHave) {
    datum_struct datum;
    datum.name = "Block 9 datum";
    datum.spheroid = "Local";
    datum.semi_major_axis = 6378300;
    datum.inverse_flattening = 297;
    datum.shift_type = ShiftType::Nadcon;
    projection_struct projection = Utm31();
    projection.grid_unit_factor = 0.3048;
    // Names given by the user lose the blanks around them and win over those of the header: " Ours
    // " replaces the spheroid name "Local". No geographic name is given, so the base CRS takes the
    // name of the datum.
    const Mapped mapped(datum, projection,
                        {.projectedCRS = " Block 9 ", .transformation = "Shift", .ellipsoid = " Ours "});
    ASSERT_TRUE(mapped.crs);
    EXPECT_EQ(mapped.crs->name, "Block 9");
    EXPECT_EQ(mapped.crs->projection->name, "UTM zone 31N");
    EXPECT_DOUBLE_EQ(mapped.crs->GetLinearUnitFactor(), 0.3048);
    const CoordRefSys &base = *mapped.crs->baseCRS;
    EXPECT_EQ(base.name, "Block 9 datum");
    EXPECT_FALSE(IsEpsgCode(base.code));
    ASSERT_TRUE(base.datum && base.datum->ellipsoid && base.datum->ellipsoid->ComputeConstants());
    EXPECT_EQ(base.datum->ellipsoid->name, "Ours");
    // b = a * (1 - 1/f) = 6378300 - 21475.758 = 6356824.242.
    EXPECT_NEAR(base.datum->ellipsoid->constants.b, 6378300 * (1 - 1.0 / 297), 1e-6);
    ASSERT_EQ(mapped.operations.size(), 1U);
    EXPECT_EQ(mapped.operations[0]->name, "Shift");
    EXPECT_EQ(mapped.operations[0]->methodCode, MethodCode::Nadcon);
    ASSERT_TRUE(mapped.operations[0]->FindParmValue(ParmCode::LatitudeDifferenceFile));
    // The structs carry no file name, so a Nadcon shift gets this one from the mapper.
    EXPECT_EQ(mapped.operations[0]->FindParmValue(ParmCode::LatitudeDifferenceFile)->fileRef, "conus.las");

    // An unknown kind of shift must not prevent the CRS from being made. It just comes without a
    // transformation.
    datum.shift_type = ShiftType::Unknown;
    const Mapped withoutShift(datum, projection);
    EXPECT_TRUE(withoutShift.crs);
    EXPECT_TRUE(withoutShift.operations.empty());
    const auto empty = EPSG_DB::NewWorkingDB("");
    // Even with no shift to store, the mapper puts WGS 84 into the database. A later search for a
    // chain then has a target and can report that no operation leads there.
    UkooaToEPSGMapper(*empty).MapGeodetics(datum, projection);
    EXPECT_TRUE(empty->DAO<CoordRefSys>().GetByCode(4326)) << "for a chain to find no way to";

    // Blanks count as no name. With neither a datum name nor a projection name, nothing is defined
    // and the code returned finds no CRS.
    datum.name = "   ";
    projection.name = "";
    EXPECT_FALSE(Mapped(datum, projection).crs);
}

TEST(UkooaToEPSGMapper, UsesSpheresAndOldUnits) {
    datum_struct sphere;
    sphere.name = "NSIDC Authalic Sphere";
    // No inverse flattening is set, which must be taken for a sphere and not end in a division by
    // zero.
    sphere.semi_major_axis = 6371228;
    const Mapped onSphere(sphere, Utm31());
    std::string errorText;
    EXPECT_TRUE(CreateProjection(onSphere.crs, errorText)) << errorText;

    datum_struct trinidad;
    trinidad.name = "Trinidad 1903";
    trinidad.semi_major_axis = 20926348; // Clarke's feet
    trinidad.inverse_flattening = 294.260676;
    const Mapped inFeet(trinidad, Utm31());
    ASSERT_TRUE(inFeet.crs && inFeet.crs->baseCRS->datum->ellipsoid->ComputeConstants());
    // ComputeConstants gives metres: 20926348 * 0.3047972654 = 6378293.645. Taken as metres, the
    // header's number would make the ellipsoid more than three times too large.
    EXPECT_NEAR(inFeet.crs->baseCRS->datum->ellipsoid->constants.a, 6378293.645, 0.001);
}

TEST(UkooaToEPSGMapper, CountsLongitudesFromGreenwichWhateverTheName) {
    // 4817, "NGO 1948 (Oslo)", counts from Oslo.
    for (const auto &[name, code] : {std::pair("NGO 1948", 4273), {"NGO 1948 (Oslo)", 0}, {"NGO 1948 (Os", 0}}) {
        datum_struct datum;
        datum.name = name;
        datum.semi_major_axis = 6377492.018;
        datum.inverse_flattening = 299.1528128;
        const Mapped mapped(datum, Utm31());
        ASSERT_TRUE(mapped.crs) << name;
        // 0 stands for a base CRS with a code of its own outside the EPSG range. Matching the Oslo
        // names to 4817 would shift each point by Oslo's longitude, nearly 11 degrees, and
        // matching them to 4273 would contradict the name, so even the cut-off name gets a new
        // record.
        EXPECT_EQ(IsEpsgCode(mapped.crs->baseCRSCode) ? mapped.crs->baseCRSCode : 0, code) << name;
    }
}

TEST(GeoFileReader, TakesMissingValuesAsZero) {
    TempFolder folder;
    datum_struct datum;
    projection_struct projection;
    EXPECT_FALSE(GeoFileReader().Read(folder.Path("missing.geo"), datum, projection));
    EXPECT_EQ(projection.scale_factor, 1);

    // One value to a line, starting on the second: translations 1, 2, 3, rotations 1, 0, 0 in
    // arc-seconds and the scale in ppm. The reader converts them: 1 arc-second is 4.8481368e-6
    // radians, and -4.5993 ppm gives 1 - 0.0000045993 = 0.9999954007. The datum name is cut after
    // 18 characters.
    const std::string start = "\n1\n2\n3\n1\n0\n0\n-4.5993\n6378388\n297\n0\nEuropean Datum 1950 North\n53\n\n";
    ASSERT_TRUE(GeoFileReader().Read(folder.Write("short.geo", start + "-5\n1\n30\n\n\nUTM 31"), datum, projection));
    EXPECT_EQ(datum.GetName(), "European Datum 195");
    EXPECT_EQ(datum.spheroid, "International");
    EXPECT_EQ(datum.dy, 2);
    EXPECT_DOUBLE_EQ(datum.rx, 4.8481368e-6);
    EXPECT_DOUBLE_EQ(datum.scale, 0.9999954007);
    EXPECT_EQ(projection.type, ProjectionType::UtmNorth);
    EXPECT_EQ(projection.zone, 31);
    // The text ends before the scale factor, which therefore reads as 0 and not as the 1 that was
    // there before.
    EXPECT_EQ(projection.scale_factor, 0);

    // Both structs still hold the values of the previous read. A missing line must overwrite them,
    // or the axis would remain 6378388.
    ASSERT_TRUE(GeoFileReader().Read(folder.Write("empty.geo", "\n"), datum, projection));
    EXPECT_EQ(datum.spheroid, "CGCS2000");
    EXPECT_EQ(datum.semi_major_axis, 0);
}

TEST(GeoFileReader, ReadsOnlyTheStartOfAHugeFile) {
    TempFolder folder;
    const std::string path = folder.Write("huge.geo", "\n1\n2\n3\n");
    // The file becomes 1 TiB long and reads as zero bytes after the first lines. A reader that
    // loaded it whole would run out of memory or time.
    std::filesystem::resize_file(path, 1ULL << 40); // a hole, which takes no room on the disk
    datum_struct datum;
    projection_struct projection;
    ASSERT_TRUE(GeoFileReader().Read(path, datum, projection));
    EXPECT_EQ(datum.dz, 3);
}

TEST(CRSManagerGeoFiles, AreImportedUnderTheNamesThatTheUserGives) {
    TempFolder folder;
    Samples::GeoFile file = Samples::GeoFiles().at(0);
    file.direction = "1";
    const std::string path = folder.Write("grid.geo", file.Text());
    CRSManager manager;
    GeodeticNames names;
    // Proposes names from the file alone, with no database at hand. Direction "1" shows in the
    // name of the transformation, which starts at WGS 84.
    ASSERT_TRUE(manager.ReadGeoFileSummary(path, names));
    EXPECT_EQ(names.geographicCRS, "OSGB 36");
    EXPECT_EQ(names.projectedCRS, "British National Grid");
    EXPECT_EQ(names.transformation, "From WGS 84 to OSGB 36");
    EXPECT_EQ(names.ellipsoid, "Airy 1830");

    const auto database = Samples::WorkingDB();
    names.projectedCRS = "Our grid";
    ASSERT_TRUE(manager.ImportGeoFile(*database, path, names)) << manager.GetErrorText();
    std::vector<CoordRefSys *> found;
    database->DAO<CoordRefSys>().Select(found, SimpleFilter(CannedFilter::ProjectedCRS));
    ASSERT_EQ(found.size(), 1U);
    EXPECT_EQ(found[0]->name, "Our grid");

    // What is stored already stays as it is.
    names.geographicCRS = "Our datum";
    // Imports the same file with another name for its base. Record 4277 may not be renamed, so a
    // second base CRS is made, which still shares the datum with the first.
    ASSERT_TRUE(manager.ImportGeoFile(*database, path, names)) << manager.GetErrorText();
    EXPECT_EQ(database->DAO<CoordRefSys>().GetByCode(4277)->name, "OSGB 36");
    database->DAO<CoordRefSys>().Select(found, SimpleFilter(CannedFilter::ProjectedCRS));
    ASSERT_EQ(found.size(), 2U);
    EXPECT_EQ(found[1]->baseCRS->name, "Our datum");
    EXPECT_EQ(found[1]->baseCRS->datum, found[0]->baseCRS->datum);

    // Cassini-Soldner and the south orientated grid have no parameters in these files.
    for (const char *type : {"3", "7", "11"}) {
        file.projection[0] = type;
        EXPECT_FALSE(manager.ImportGeoFile(*database, folder.Write("cassini.geo", file.Text()), names)) << type;
    }
    // A refused import may leave nothing behind. Select replaces the contents of the vector, so
    // the count is that of the database.
    database->DAO<CoordRefSys>().Select(found, SimpleFilter(CannedFilter::ProjectedCRS));
    EXPECT_EQ(found.size(), 2U);
    // Any other text.
    const std::string letter = folder.Write("letter.txt", std::string(20, 'x') + std::string(20, '\n') + "x");
    EXPECT_FALSE(manager.ImportGeoFile(*database, letter, {}));
    EXPECT_NE(manager.GetErrorText().find("letter.txt"), std::string::npos);
    // A failed read also clears the names, which still held "Our datum", so that a dialog cannot
    // show those of an earlier file.
    EXPECT_FALSE(manager.ReadGeoFileSummary(folder.Path("missing.geo"), names));
    EXPECT_EQ(names.geographicCRS, "");
}

TEST(CRSManagerGeoFiles, KeepTheirOwnShiftsInOneDatabaseOnce) {
    const TempFolder folder;
    const auto database = Samples::WorkingDB();
    CRSManager manager;
    Samples::GeoFile file = Samples::GeoFiles().at(0);
    // Two different shifts in five imports: 375, given twice, and 371.5, given twice and once as
    // -371.5 in the other direction. An import that finds its shift stored must reuse that CRS,
    // also when the one stored last is a different one.
    for (const auto &[dx, direction] :
         {std::pair{"375", "0"}, {"375", "0"}, {"371.5", "0"}, {"-371.5", "1"}, {"371.5", "0"}}) {
        file.shift[0] = dx;
        file.direction = direction;
        ASSERT_TRUE(manager.ImportGeoFile(*database, folder.Write("grid.geo", file.Text()), {}));
        std::vector<CoordOp *> shifts;
        database->DAO<CoordOp>().GetOperationsBetween(4277, 4326, shifts);
        // Rewrites the stored shift as a plain three-parameter translation, the form in which a
        // dataset may hold it. The next import then has to recognise it by its values and not by
        // its method or number of parameters.
        CoordOp asInDataset = *shifts.at(0);
        asInDataset.methodCode = MethodCode::GeocentricTranslationsGeog2D;
        asInDataset.parmValues.resize(3);
        ASSERT_TRUE(database->DAO<CoordOp>().Save(asInDataset));
    }
    std::vector<CoordRefSys *> found;
    database->DAO<CoordRefSys>().Select(found, SimpleFilter(CannedFilter::ProjectedCRS));
    ASSERT_EQ(found.size(), 2U) << "the first of each";
    for (std::size_t i = 0; i < found.size(); ++i) {
        EPSG_ModuleData module(found[i]->code, "");
        module.OpenWorkingDb(database.get());
        ASSERT_TRUE(module.LoadCoordinateObjects()) << module.GetErrorText();
        ASSERT_TRUE(module.GetTransformationParameters());
        EXPECT_EQ(module.GetTransformationParameters()->dx, i == 0 ? 375 : 371.5);
        EXPECT_EQ(module.GetBaseGeographicCRS()->name, "OSGB 36");
        // Shifts are looked up between two CRS codes. The second shift therefore needs a base CRS
        // with a code of its own, though under the same name, or loading by the CRS code alone
        // could not tell 375 from 371.5.
        EXPECT_EQ(module.GetBaseGeographicCRS()->code == 4277, i == 0);
    }
}
