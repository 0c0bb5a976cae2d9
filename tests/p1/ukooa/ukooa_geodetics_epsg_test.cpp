/*
 * Checks how the geodetics of a survey get into the header texts of P1 files and back out of them.
 * For a round trip, a definition taken from a database or built from samples is turned into texts
 * by DescribeGeodetics and written by WriteAndOpen; a Grid is then looked up in the database that
 * the reader offers, and coordinates, definitions and shifts are compared. The other tests compare
 * the texts with exact strings, as widths and positions matter there. Geodetics records hold plain
 * pointers, so the grids, samples and shifts behind them must outlive their use.
 */
#include "epsg/definition_check.h"
#include "epsg/ukooa/geo_file_reader.h"
#include "epsg/ukooa/ukooa_to_epsg_mapper.h"
#include "foundation/app_constants.h"
#include "p1/reader/p1_reader.h"
#include "p1/ukooa/ukooa_file_builder.h"
#include "p1/ukooa/ukooa_geodetics_epsg.h"
#include "tests/epsg/sample_database.h"
#include "tests/epsg/sample_geo_files.h"
#include "tests/support/temp_folder.h"

#include <gtest/gtest.h>

using namespace Domain;
using namespace Domain::EPSG;
using Samples::Metre;

namespace {

// A projected CRS of a database, with its projection and its datum's shift.
struct Grid {
    // An unknown code leaves crs null and the other members empty, so a test has to assert crs and
    // projection before it uses them.
    Grid(EPSG_DB &database, int code) : crs(database.DAO<CoordRefSys>().GetByCode(code)) {
        if (!crs) {
            return;
        }
        std::string errorText;
        projection = CreateProjection(crs, errorText);
        EXPECT_TRUE(projection) << errorText;
        std::vector<CoordOp *> operations;
        database.DAO<CoordOp>().Select(operations, SimpleFilter(CannedFilter::AllTransformations));
        // Takes the first transformation without looking at its datum, which suits a database that
        // holds just the shift of this grid. With none at all the shift is null, as expected for a
        // grid on WGS 84.
        shift = operations.empty() ? nullptr : operations.front();
    }

    // The argument is true when the operation starts at WGS 84, so a shift stored in either
    // direction comes out as one towards WGS 84 and two grids can be compared. The shift must not
    // be null.
    Rot7Values ShiftToWGS84() const { return shift->GetPositionVector(shift->sourceCRS->IsWGS84()); }

    const CoordRefSys *crs;
    std::unique_ptr<Projection> projection;
    const CoordOp *shift = nullptr;
};

// Copies pointers and no records, so the grid has to live as long as the result. The shift may be
// null, but crs is dereferenced here.
UkooaGeodeticsEPSG Describe(const Grid &grid) {
    UkooaGeodeticsEPSG geodetics;
    geodetics.SurveyCRS = grid.crs->baseCRS;
    geodetics.SurveyTransformation = grid.shift;
    geodetics.ProjectedCRS = grid.crs;
    geodetics.Projection = grid.projection.get();
    geodetics.GridUnitFactor = grid.crs->GetLinearUnitFactor();
    return geodetics;
}

// Opens a P1/90 file with this header.
std::unique_ptr<IP1Reader> WriteAndOpen(const TempFolder &folder, const UkooaGeodeticsEPSG &geodetics) {
    const std::string path = folder.Path("line.p190");
    const auto output = App::CreateTextStreamWriter(path);
    const auto builder = MakeUkooaFileBuilder(UkooaFormat::P190, *output, {});
    builder->WriteHeader({.geodetics = DescribeGeodetics(geodetics)});
    builder->WriteDataRecord({.recordCode = 'V', .lineName = "L1001", .pointNumber = 1001});
    builder->WriteEOF();
    // Closing comes before the reader opens the same path, so that buffered text has reached the
    // file and a failed write shows up here.
    EXPECT_TRUE(output->Close());
    return OpenP1Reader({}, path);
}

// An operation between a datum and WGS 84.
struct Shift {
    Shift(int methodCode, std::vector<CoordOpParmVal> values) {
        method.code = methodCode;
        method.name = "method " + std::to_string(methodCode);
        datum.name = "ED50";
        wgs84.name = "WGS 84";
        operation.type = CoordOpType::Transformation;
        operation.method = &method;
        operation.sourceCRS = &datum;
        operation.targetCRS = &wgs84;
        operation.parmValues = std::move(values);
    }
    // The operation points to the method and the CRS records inside this same object, so the
    // operation of a copy would still point into the original.
    Shift(const Shift &) = delete;

    CoordOpMethod method;
    CoordRefSys datum;
    CoordRefSys wgs84;
    CoordOp operation;
};

} // namespace

TEST(UkooaGeodetics, ReadBackFromP190HeadersAsFromGeoFiles) {
    TempFolder folder;
    bool fromWGS84 = false;
    for (Samples::GeoFile file : Samples::GeoFiles()) {
        SCOPED_TRACE(file.projection.at(5));
        file.shift = {"-87.5", "1098.2", "-1021", "0.1", "-10.25", "1.5", "-4.5993"};
        // std::exchange returns the old flag and stores its opposite: the files get the directions
        // 0, 1, 0 and so on, and shifts of both directions pass through the header.
        file.direction = std::exchange(fromWGS84, !fromWGS84) ? "1" : "0";
        datum_struct datum;
        projection_struct projection;
        ASSERT_TRUE(GeoFileReader().Read(folder.Write("grid.geo", file.Text()), datum, projection));
        const auto database = Samples::WorkingDB();
        const Grid written(*database, UkooaToEPSGMapper(*database).MapGeodetics(datum, projection));
        ASSERT_TRUE(written.crs && written.projection);

        const auto reader = WriteAndOpen(folder, Describe(written));
        ASSERT_TRUE(reader && reader->GetEPSGDB());
        const Grid read(*reader->GetEPSGDB(), reader->GetProjectedCRSCode());
        ASSERT_TRUE(read.crs && read.projection);
        EXPECT_EQ(read.crs->baseCRS->code, file.baseCRSCode);
        EXPECT_EQ(read.crs->projection->methodCode, file.methodCode);
        EXPECT_EQ(HaveSameGrid(*written.crs, *read.crs), true);
        double easting = 0;
        double northing = 0;
        ASSERT_TRUE(read.projection->GeographicToGrid(file.latitude * App::DegToRad, file.longitude * App::DegToRad,
                                                      easting, northing));
        const double tolerance = file.methodCode == MethodCode::NewZealandMapGrid ? 0.1 : 0.015;
        EXPECT_NEAR(easting, file.easting, tolerance);
        EXPECT_NEAR(northing, file.northing, tolerance);

        // 4326 is WGS 84 itself, which needs no shift to WGS 84. For this base CRS the reader's
        // database must hold no transformation, and for the others it must hold one.
        ASSERT_EQ(read.shift == nullptr, file.baseCRSCode == 4326);
        if (read.shift) {
            const Rot7Values before = written.ShiftToWGS84();
            const Rot7Values after = read.ShiftToWGS84();
            EXPECT_NEAR(after.dx, before.dx, 0.051);
            // A translation has six columns. 1098.2 fills them, but with a minus sign it would
            // need seven and loses its decimal, so half a metre is allowed here and for dz. For
            // the same reason -10.25 keeps two decimals and ry gets a wider tolerance than rx and
            // rz.
            EXPECT_NEAR(after.dy, before.dy, 0.51) << "without a decimal in its columns";
            EXPECT_NEAR(after.dz, before.dz, 0.51);
            EXPECT_NEAR(after.rx * App::RadToArcSec, before.rx * App::RadToArcSec, 0.0005);
            EXPECT_NEAR(after.ry * App::RadToArcSec, before.ry * App::RadToArcSec, 0.005);
            EXPECT_NEAR(after.rz * App::RadToArcSec, before.rz * App::RadToArcSec, 0.0005);
            EXPECT_NEAR(after.scale, before.scale, 1e-7);
        }
    }
}

// P1/90 has no room for these variants: another one with the same coordinates takes their place. The points are those
// of EPSG Guidance Note 7-2.
TEST(UkooaGeodetics, KeepTheCoordinatesOfEveryVariant) {
    using Samples::DMS;
    // DMS gives decimal degrees: the latitude 5, 23, 14.1129 below is 5 + 23/60 + 14.1129/3600 =
    // 5.3872536.
    Samples::ProjectedCRS borneo(Samples::Everest1967, MethodCode::HotineObliqueMercatorA,
                                 {{8811, 4},
                                  {8812, 115},
                                  {8813, DMS(53, 18, 56.9537)},
                                  {8814, DMS(53, 7, 48.3685)},
                                  {8815, 0.99984},
                                  {8806, 0},
                                  {8807, 0}});
    Samples::ProjectedCRS adelie(Samples::International1924, MethodCode::PolarStereographicC,
                                 {{8832, -67}, {8833, 140}, {8826, 300000}, {8827, 200000}});
    // The grid is a reference, so the loop can complete the samples although the cases are const,
    // and the pointers taken from them stay valid for the whole test.
    const struct {
        Samples::ProjectedCRS &grid;
        double latitude, longitude, easting, northing;
    } cases[] = {
        {borneo, DMS(5, 23, 14.1129), DMS(115, 48, 19.8196), 679245.73, 596562.78},
        {adelie, -DMS(66, 36, 18.820), DMS(140, 4, 17.040), 303169.52, 244055.72},
    };
    TempFolder folder;
    for (const auto &[grid, latitude, longitude, publishedEasting, publishedNorthing] : cases) {
        SCOPED_TRACE(grid.method.code);
        grid.conversion.methodCode = grid.method.code;
        grid.base.name = "Local";
        std::string errorText;
        const auto projection = CreateProjection(&grid.crs, errorText);
        ASSERT_TRUE(projection) << errorText;
        UkooaGeodeticsEPSG geodetics;
        geodetics.SurveyCRS = &grid.base;
        geodetics.ProjectedCRS = &grid.crs;
        geodetics.Projection = projection.get();
        const auto reader = WriteAndOpen(folder, geodetics);
        ASSERT_TRUE(reader && reader->GetEPSGDB());
        const Grid read(*reader->GetEPSGDB(), reader->GetProjectedCRSCode());
        ASSERT_TRUE(read.projection);
        double easting = 0;
        double northing = 0;
        ASSERT_TRUE(
            read.projection->GeographicToGrid(latitude * App::DegToRad, longitude * App::DegToRad, easting, northing));
        EXPECT_NEAR(easting, publishedEasting, 0.015);
        EXPECT_NEAR(northing, publishedNorthing, 0.015);
        // The header brings back another method with other parameters, so comparing fields would
        // fail here; the two definitions must count as equal because they give the same
        // coordinates.
        EXPECT_EQ(HaveSameGrid(grid.crs, *read.crs), true);
    }
}

// Coordinate frame and position vector operations have rotations of opposite sign. The Z rotation
// of -10 arc seconds must therefore be written as 10.000, while the translations keep their signs
// and parameters that are not given become zero.
TEST(UkooaGeodetics, GiveShiftsAsPositionVectorsToWGS84) {
    const std::vector<CoordOpParmVal> values = {Samples::Value(ParmCode::XTranslation, -87, Metre),
                                                Samples::Value(ParmCode::YTranslation, -1000, Metre),
                                                Samples::Value(ParmCode::ZRotation, -10, Samples::ArcSecond)};
    Shift frame(MethodCode::CoordinateFrameGeog2D, values);
    UkooaGeodeticsEPSG geodetics;
    geodetics.SurveyCRS = &frame.datum;
    geodetics.SurveyTransformation = &frame.operation;
    UkooaGeodeticsStrings texts = DescribeGeodetics(geodetics);
    // Six columns for each shift and rotation, then ten for the scale. -1000.0 would need seven,
    // so its decimal is dropped, and 10.000 fills its columns and touches the number before it.
    EXPECT_EQ(texts.SurveyShiftText, " -87.0 -1000   0.0 0.000 0.00010.000 0.0000000");
    EXPECT_EQ(texts.SurveyShiftTextSPS, " -87.000-1000.00   0.000 0.000 0.00010.000 0.000");
    EXPECT_EQ(texts.PlotShiftText, texts.SurveyShiftText);
    EXPECT_EQ(texts.SurveyToPlotShiftText, "   0.0   0.0   0.0 0.000 0.000 0.000 0.0000000");
    EXPECT_TRUE(texts.TransformationNotes.empty());

    // The geodetics point to this operation, so the swap takes effect without setting them again.
    // The shift now has to be inverted: -1000 becomes 1000.0, and the rotation of -10 has room for
    // two decimals only.
    std::swap(frame.operation.sourceCRS, frame.operation.targetCRS);
    // With WGS 84 as the plot datum, nothing remains to be shifted from plot to WGS 84, and the
    // whole survey shift moves to the step from survey to plot.
    geodetics.PlotCRS = &frame.wgs84;
    texts = DescribeGeodetics(geodetics);
    EXPECT_EQ(texts.SurveyShiftText, "  87.01000.0   0.0 0.000 0.000-10.00 0.0000000");
    EXPECT_EQ(texts.PlotShiftText, "   0.0   0.0   0.0 0.000 0.000 0.000 0.0000000");
    EXPECT_EQ(texts.SurveyToPlotShiftText, texts.SurveyShiftText);
}

TEST(UkooaGeodetics, DescribeOtherShiftsInWords) {
    Shift grids(MethodCode::NTv2, {});
    Datum datum;
    grids.datum.datum = &datum;
    Shift frame(MethodCode::CoordinateFrameGeog2D, {Samples::Value(ParmCode::XTranslation, -87, Metre)});
    frame.datum.name = "ED87";
    Shift polynomial(MethodCode::ReversiblePolynomialDegree4, {Samples::Value(8623, -5.56098e-06, Samples::Unity)});
    polynomial.wgs84.name = "ED87";
    UkooaGeodeticsEPSG geodetics;
    geodetics.SurveyCRS = &grids.datum;
    geodetics.SurveyTransformation = &grids.operation;
    // The null entry must be skipped, and the survey's own operation must be described once
    // although it is listed twice more.
    geodetics.Transformations = {&grids.operation, nullptr, &grids.operation, &frame.operation, &polynomial.operation};
    const UkooaGeodeticsStrings texts = DescribeGeodetics(geodetics);
    EXPECT_EQ(texts.SurveyShiftText, "N/A");
    // One line names the survey datum, two describe the grid shift, four the frame and two
    // introduce the polynomial. Latitude and longitude constants then take seven each, a title and
    // three pairs of names and values: 1 + 2 + 4 + 2 + 7 + 7 = 23.
    ASSERT_EQ(texts.TransformationNotes.size(), 23U);
    const std::vector<std::string> first(texts.TransformationNotes.begin(), texts.TransformationNotes.begin() + 12);
    EXPECT_EQ(first, (std::vector<std::string>{
                         "Survey datum is ED50",
                         "Datum transformation from ED50 to WGS 84:",
                         "Transformation type: method 9615",
                         "Datum transformation from ED87 to WGS 84:",
                         "Rotation convention: method 9607",
                         "    dX     dY     dZ    rX\"    rY\"    rZ\" scale(ppm)",
                         " -87.0    0.0    0.0  0.000  0.000  0.000  0.0000000",
                         "Datum transformation from ED50 to ED87:",
                         "Transformation type: method 9651",
                         "Latitude constants:",
                         "A0            A1            A2            A3            A4",
                         "-5.560980e-06 +0.000000e+00 +0.000000e+00 +0.000000e+00 +0.000000e+00",
                     }));
    EXPECT_EQ(texts.TransformationNotes[14], "A10           A11           A12           A13           A14");
    EXPECT_EQ(texts.TransformationNotes[16], "Longitude constants:");
}

TEST(UkooaGeodetics, FillTheColumnsOfEveryFormat) {
    Samples::ProjectedCRS oblique(Samples::Everest1967, MethodCode::HotineObliqueMercatorB,
                                  {{8811, 4},
                                   {8812, -115},
                                   {8813, -0.5 * App::RadToDeg},
                                   {8814, 0.1 * App::RadToDeg},
                                   {8815, 0.99984},
                                   {8816, 590476.87},
                                   {8817, 442857.65}});
    oblique.conversion.methodCode = oblique.method.code;
    oblique.base.name = "Timbalai 1948";
    oblique.ellipsoid.name = "Everest";
    oblique.crs.code = 29873;
    oblique.crs.metaData.dataSource = "EPSG (12.047)";
    std::string errorText;
    const auto projection = CreateProjection(&oblique.crs, errorText);
    ASSERT_TRUE(projection) << errorText;
    UkooaGeodeticsEPSG geodetics;
    geodetics.SurveyCRS = &oblique.base;
    geodetics.ProjectedCRS = &oblique.crs;
    geodetics.Projection = projection.get();
    geodetics.VerticalDatumText1 = "Lowest tide";
    geodetics.HeightUnitName = "";
    UkooaGeodeticsStrings texts = DescribeGeodetics(geodetics);
    EXPECT_EQ(texts.SurveyDatumName, "Timbalai 194");
    // Four fields of twelve columns: datum, ellipsoid, semi-major axis and inverse flattening. The
    // datum name has 13 characters and loses its last, so that the next field stays in place.
    EXPECT_EQ(texts.SurveyDatumText, "Timbalai 194Everest      6377298.556 300.8017000");
    EXPECT_EQ(texts.PlotDatumText, texts.SurveyDatumText);
    EXPECT_EQ(texts.VerticalDatumText, "Lowest tide" + std::string(37, ' '));
    EXPECT_EQ(texts.ProjectionTypeText, "009 Skew Orthomorphic");
    EXPECT_EQ(texts.ProjectionZoneText, "N/A");
    EXPECT_EQ(texts.GridOriginLatLonText, "  4 0 0.000N115 0 0.000W");
    EXPECT_EQ(texts.GridOriginLatLonTextSPS, "0040000.000N1150000.000W");
    EXPECT_EQ(texts.GridOriginENText, "  590476.87E  442857.65N");
    EXPECT_EQ(texts.ScaleFactorText, "0.9998400000");
    // Negative angles are written as their complement to 360 degrees. The bearing of -0.5 radians
    // is -28.6479 degrees, which gives 331.3521 or 331 21 7.5969. The skew angle has the opposite
    // sign of its parameter: 0.1 radians is 5.7296 degrees, which gives 354.2704 or 354 16
    // 13.5194.
    EXPECT_EQ(texts.InitialLineBearingText, "33121 7.5969");
    EXPECT_EQ(texts.SkewAngleText, "3541613.5194");
    EXPECT_EQ(texts.GridUnitsText, "1Metres                   1.000000000000");
    EXPECT_EQ(texts.HeightUnitsText, "1                         1.000000000000");
    EXPECT_EQ(texts.EPSGCode, 29873);
    EXPECT_EQ(texts.EPSGVersion, "12.047");

    // The coordinates of the origin are in the unit that the header names.
    geodetics.GridUnitFactor = 0.3048;
    EXPECT_EQ(DescribeGeodetics(geodetics).GridUnitsText, "2Non-Metric               0.304800000000");
    EXPECT_EQ(DescribeGeodetics(geodetics).GridOriginENText, "  590476.87E  442857.65N");
    geodetics.MetricGrid = true;
    // Now the origin is converted as well: 590476.87 * 0.3048 = 179977.35 metres. Centimetres then
    // multiply the unrounded value by 100, which fills the twelve columns completely.
    EXPECT_EQ(DescribeGeodetics(geodetics).GridOriginENText, "  179977.35E  134983.01N");
    geodetics.CentimetreGrid = true;
    EXPECT_EQ(DescribeGeodetics(geodetics).GridUnitName, "Centimetres");
    EXPECT_EQ(DescribeGeodetics(geodetics).GridOriginENText, "17997735.00E13498301.17N");

    // Of a bin grid the bearing may be stored in any unit.
    Shift binGrid(MethodCode::BinGridRightHanded, {Samples::Value(ParmCode::BinGridBearingJ, 30.5 / 0.9, Samples::Grad),
                                                   Samples::Value(ParmCode::BinWidthI, 12.5, Metre)});
    geodetics.BinGridOperation = &binGrid.operation;
    geodetics.ScaleFactorNodeI = 100;
    texts = DescribeGeodetics(geodetics);
    ASSERT_TRUE(texts.BinGrid);
    // The bearing is stored as 33.888... grads, and at 0.9 degrees each these are 30.5 degrees.
    // The tolerance covers the rounding of that conversion.
    EXPECT_NEAR(texts.BinGrid->mapGridBearingJ, 30.5, 1e-11);
    EXPECT_EQ(texts.BinGrid->binWidthI, 12.5);
    EXPECT_EQ(texts.ScaleFactorNodeI, 100);
}
