/*
 * Writes P111 headers and reads them back, to show that the written lines still mean what was
 * given. Lines go through Decoded into header entities, through ExportedLines into lines again,
 * and by way of Open into a reader whose databases folder is the fixture's own. Build replaces the
 * CRSs of a generated header by ones from the reference database, which SetUp has to import first.
 * Projected and shifted coordinates are judged against PROJ through ProjWitness, within a
 * millimetre, while the header's points are judged by the reader's own format checking.
 */
#include "epsg/database/epsg_db.h"
#include "epsg/epsg_paths.h"
#include "epsg/import/reference_import.h"
#include "epsg/projections/projection.h"
#include "epsg/transformations/custom_concatenated_operation.h"
#include "foundation/app_constants.h"
#include "foundation/text/string_utils.h"
#include "p1/reader/p1_reader.h"
#include "px11/entities/entities_hc.h"
#include "px11/export/px11_file_builder.h"
#include "px11/header_decoder.h"
#include "tests/epsg/proj_witness.h"
#include "tests/epsg/transformations/sample_grids.h"
#include "tests/px11/exported_header.h"
#include "tests/support/temp_folder.h"
#include "tests/survey/p111_text.h"
#include "tests/survey/survey_files.h"

#include <algorithm>
#include <filesystem>
#include <set>

#include <gtest/gtest.h>

using namespace Domain;
using namespace Domain::EPSG;
using Px11::ExportedLines;

namespace {

using Texts = std::vector<std::string>;

// Takes what stands before the first N1,0 line and puts the first CC line of the file after it,
// wherever that line stood.
Texts HeaderLines(const std::string &file) {
    Texts lines = Utils::SplitString(file.substr(0, file.find("\nN1,0")), '\n', true);
    lines.push_back(Utils::SplitString(file.substr(file.find("\nCC") + 1), '\n', true).front());
    return lines;
}

// Decoding is over once the constructor returns: the texts are added in order, numbered from 1,
// and Finish closes the header. Only then are header, Revision() and Messages() of use.
struct Decoded : Px11HeaderDecoder {
    explicit Decoded(const Texts &texts) {
        for (const std::string &text : texts) {
            Add(text, static_cast<int>(lines.size()) + 1);
        }
        Finish();
    }

    Texts Messages() const {
        Texts all;
        for (const Line &line : lines) {
            all.insert(all.end(), line.messages.begin(), line.messages.end());
        }
        return all;
    }
};

// What the lines say, whatever their order, padding and decimals. A repeated group counts as a line for each item.
std::multiset<Texts> ValuesOf(const Texts &lines) {
    // A multiset forgets the order but keeps the count, so a line written twice does not equal the
    // same line written once.
    std::multiset<Texts> values;
    // Starting at 1 leaves the first line out of the comparison.
    for (std::size_t i = 1; i < lines.size(); ++i) {
        Texts fields = Utils::SplitString(lines[i], ',', true);
        for (std::string &field : fields) {
            double number = 0;
            // Numbers are put into one notation, so that 0.9996 and 0.99960000 compare equal, and
            // adding 0.0 turns a negative zero into a plain one. The two names of the projection
            // record count as the same.
            field = Utils::ParseDouble(field, number) ? Utils::FormatGeneral(number + 0.0)
                    : field == "Map Projection"       ? "Projection"
                                                      : field;
        }
        const bool isPoint = lines[i].starts_with("HC,1,9,0");
        const bool isExample = lines[i].starts_with("HC,1,1,1") || lines[i].starts_with("HC,1,2,1");
        if (!isPoint && !isExample) {
            if (fields.back().empty() && lines[i].starts_with("H1")) { // the empty list of definitions
                fields.pop_back();
            }
            values.insert(fields);
            continue;
        }
        // The fields before start are repeated for each item. A point line of 15 fields gives two
        // entries: fields 0 to 6 with 7 to 10, and fields 0 to 6 with 11 to 14.
        const auto start = fields.begin() + (isPoint ? 7 : 6);
        const int size = isPoint ? 4 : 2;
        // A rest shorter than one item, such as padding at the end of the line, is passed over.
        for (auto item = start; fields.end() - item >= size; item += size) {
            Texts one(fields.begin(), start);
            one.insert(one.end(), item, item + size);
            values.insert(one);
        }
    }
    return values;
}

// With the reference database that is made of the system's proj.db.
class WrittenHeaders : public testing::Test {
  protected:
    void SetUp() override {
        ReferenceImport import(folder_.Path());
        import.RunToEnd();
        // A fatal failure here keeps googletest from running the test body, which would otherwise
        // use reference_ while it is still null.
        ASSERT_EQ(import.GetErrorText(), "");
        reference_ = EPSG_DB::NewReferenceDB(ReferenceDbPath(folder_.Path()), folder_.Path());
    }

    // Each call writes to the same file name, so a reader from an earlier call should be done with
    // before the next one.
    std::unique_ptr<IP1Reader> Open(const Texts &lines) {
        return OpenP1Reader({.DatabasesFolder = folder_.Path()},
                            folder_.Write("written.p111", Utils::JoinStrings(lines, "\r\n") + "\r\n"));
    }

    static Texts Findings(IP1Reader &reader) {
        // Checking has to be started before the messages are asked for; an empty list then means
        // that the header passed.
        reader.StartFormatChecking({});
        return reader.GetHeaderCheckMessages();
    }

    // A generated header with this CRS, WGS 84 and the way between them in place of its own.
    Texts Build(int version, CoordRefSys &crs, CoordOp *shift, PJ_XY point, Texts &reasons) {
        Decoded input(HeaderLines(Survey::P111Text(Survey::MakeLine({.shots = 2}), {.version = version})));
        Texts kept = ExportedLines(input.header, input.Revision());
        // This compares text, not numbers: HC,1,5,2 lies in the range and goes, while H1 and
        // HC,1,2,1 sort before it and HC,2 after it, and stay.
        std::erase_if(kept, [](const std::string &line) { return line >= "HC,1,3" && line < "HC,2"; });
        Decoded output(kept);
        Px11FileBuilder builder(output.header, output.Revision(), folder_.Path());
        builder.SetEPSGDatabaseVersion(reference_->GetDBVersion());
        // The numbers given here are used again below: 2 is the base CRS, 1 the projected CRS on
        // it, and 4 the compound CRS made of 1 and the vertical one. The example point refers to 1
        // and 2 as well.
        builder.AddGeographicCRS(2, crs.baseCRS);
        builder.AddProjectedCRS(1, 2, &crs);
        builder.AddCompoundCRS(4, 1, builder.AddVerticalCRS(CRS(5715)));
        // A shift may be stored in either direction. Its other end is the target if it starts from
        // the base CRS, and the source if not; without a shift the number stays 0.
        const bool isFromBase = shift && shift->sourceCRSCode == crs.baseCRSCode;
        const int wgs84 = shift ? builder.AddGeographicCRS(isFromBase ? shift->targetCRS : shift->sourceCRS) : 0;
        builder.RegisterHeaderCRSNumbers();
        // EXPECT and not ASSERT, since a fatal assertion can only return from a function without a
        // result. An empty text means that the transformation was taken.
        EXPECT_EQ(shift ? builder.AddTransformation(*shift) : "", "");
        reasons = builder.AddExamplePointConversion(&crs, shift, {1, "Example point 1", 1, 2, wgs84, point.x, point.y});
        builder.RebuildSummaryRecords(true);
        return ExportedLines(output.header, output.Revision());
    }

    CoordRefSys *CRS(int code) { return reference_->DAO<CoordRefSys>().GetByCode(code); }
    CoordOp *Operation(int code) { return reference_->DAO<CoordOp>().GetByCode(code); }

    // Members are destroyed in reverse order, so the database is let go before the folder that
    // holds its file.
    TempFolder folder_;
    std::unique_ptr<EPSG_DB> reference_;
};

} // namespace

TEST_F(WrittenHeaders, SayWhatWasReadAndSurviveAnotherTurn) {
    for (const Survey::File &file : Survey::P111Files()) {
        SCOPED_TRACE(file.name);
        const Texts original = HeaderLines(file.text);
        const Decoded first(original);
        // The first export may change the notation of the original, but exporting again what was
        // read from it must give the very same lines.
        const Texts written = ExportedLines(first.header, first.Revision());
        const Decoded second(written);
        EXPECT_EQ(second.Messages(), Texts());
        EXPECT_EQ(ExportedLines(second.header, second.Revision()), written);
        // The careless file may draw messages and differ in its values on the first reading; what
        // is written from it has to pass all the other checks.
        if (file.name != "careless") {
            EXPECT_EQ(first.Messages(), Texts());
            EXPECT_EQ(ValuesOf(written), ValuesOf(original));
        }
        EXPECT_EQ(Findings(*Open(written)), Texts());
    }
}

TEST_F(WrittenHeaders, BringBuiltCRSsToTheReader) {
    const struct {
        int crs;
        int shift; // to WGS 84
        double latitude, longitude;
    } cases[] = {
        {23031, 1613, 58, 3.5},      // Helmert
        {23031, 8047, 64, 3.5},      // concatenated, by way of ED87
        {31467, 15949, 50, 9.5},     // north first, a grid
        {27700, 1314, 54, -1},       // a scale of ten decimals
        {27572, 8094, 47, 1},        // grads, from Paris
        {24200, 15927, 18.1, -77.2}, // Clarke 1866
        {32040, 1173, 29, -97},      // feet, sexagesimal values
        {30200, 10085, 10.5, -61.2}, // links, an ellipsoid in feet
        {3002, 1837, -3, 120},       {3388, 15865, 42, 50},   {22275, 1128, -30, 16}, {28992, 15934, 52.5, 5},
        {5041, 0, 85, 30},           {27200, 1564, -41, 174}, {3078, 1188, 44, -85},  {29873, 1228, 5, 115},
        {5880, 15894, -10, -45},     {3035, 1149, 55, 5},     {3577, 1150, -25, 135}, {3031, 0, -75, 120},
        {2985, 1921, -66.6, 140.1},
    };
    // The directory is made first because copy_file creates none, and it throws if the source is
    // missing. The grid is needed by shift 15949.
    std::filesystem::create_directories(NTv2Directory(folder_.Path()));
    std::filesystem::copy_file("/usr/share/proj/BETA2007.gsb", NTv2Directory(folder_.Path()) + "/BETA2007.gsb");
    std::set<int> methods;
    int turn = 0;
    for (const auto &[code, shiftCode, degreesNorth, degreesEast] : cases) {
        SCOPED_TRACE(code);
        CoordRefSys *crs = CRS(code);
        CoordOp *shift = Operation(shiftCode);
        // A shift code of 0 means that the case has none, so only then may the pointer be null.
        ASSERT_TRUE(crs && (shift || !shiftCode));
        methods.insert(crs->projection->methodCode);
        const PJ_LP place{degreesEast * App::DegToRad, degreesNorth * App::DegToRad};
        std::string errorText;
        PJ_XY point{};
        // The point comes from PROJ where it can, so the header's example does not rest on the
        // projection under test. In the other branch it does, and the comparison below then shows
        // only that the parameters came through the header unharmed.
        if (const ProjWitness witness = ProjWitness::OfEpsgCode(code); witness.IsValid()) {
            point = witness.Forward(place.phi, place.lam);
        } else { // the one method that PROJ lacks
            ASSERT_EQ(crs->projection->methodCode, MethodCode::PolarStereographicC);
            CreateProjection(crs, errorText)->GeographicToGrid(place.phi, place.lam, point.x, point.y);
        }

        Texts reasons;
        // The versions take turns: the first case is written as 10, the second as 11, the third as
        // 20, the fourth as 10 again.
        const Texts lines = Build(std::array{10, 11, 20}[turn++ % 3], *crs, shift, point, reasons);
        EXPECT_EQ(reasons, Texts());
        EXPECT_EQ(Decoded(lines).Messages(), Texts());
        const auto reader = Open(lines);
        EXPECT_EQ(Findings(*reader), Texts());

        EPSG_DB *mapped = reader->GetEPSGDB();
        ASSERT_TRUE(mapped);
        const CoordRefSys *read = mapped->DAO<CoordRefSys>().GetByCode(reader->GetProjectedCRSCode());
        const auto projection = CreateProjection(read, errorText);
        ASSERT_TRUE(projection) << errorText;
        PJ_XY ours{};
        ASSERT_TRUE(projection->GeographicToGrid(place.phi, place.lam, ours.x, ours.y));
        // The factor turns the grid's unit into metres, so the limit is a millimetre for feet and
        // links too: 0.003 feet are about 0.0009 m and pass, 0.004 feet are 0.0012 m and fail.
        EXPECT_LT(std::hypot(ours.x - point.x, ours.y - point.y) * crs->GetLinearUnitFactor(), 0.001);
        if (shift) {
            std::vector<CoordOp *> operations;
            mapped->DAO<CoordOp>().Select(operations);
            CustomConcatenatedOperation chain(operations, read->baseCRS, mapped->DAO<CoordRefSys>().GetByCode(4326),
                                              folder_.Path());
            PJ_LP shifted = place;
            ASSERT_TRUE(chain.Transform(shifted.phi, shifted.lam)) << chain.GetErrorText();
            // PROJ takes the longitude first, in radians, and HUGE_VAL stands for no given time.
            const PJ_LP theirs =
                ProjWitness::OfOperation(shiftCode).Transform(proj_coord(place.lam, place.phi, 0, HUGE_VAL)).lp;
            // Radians times the equatorial radius give metres, and the cosine narrows the
            // longitude part towards the poles. A difference of 1e-10 is about 0.6 mm.
            EXPECT_LT(6378137 * std::hypot(shifted.phi - theirs.phi, std::cos(place.phi) * (shifted.lam - theirs.lam)),
                      0.001);
        }
    }
    // Equal counts mean that the cases cover each supported projection method, so a newly
    // supported one needs a case of its own above.
    EXPECT_EQ(methods.size(), SupportedProjectionMethodCodes().size());
}

TEST_F(WrittenHeaders, HoldEveryStepOfAConcatenatedShift) {
    // By a grid file and two geocentric CRSs, which lie together at the epoch of their parameters.
    const CoordOp *shift = Operation(9687);
    ASSERT_TRUE(shift && shift->steps.size() == 2);
    // The small grid is written under the very name that the first step asks for, which makes the
    // expected shift known from grid.shifts.
    const std::string file = shift->steps[0]->parmValues.at(0).fileRef;
    const Samples::Grid grid{"ALL", "NONE", -40, 140, -30, 150, 1, {20, -60}};
    const std::filesystem::path gridPath = NTv2Directory(folder_.Path()) + "/" + file;
    std::filesystem::create_directories(gridPath.parent_path());
    folder_.Write(gridPath.lexically_relative(folder_.Path()).string(), Samples::NTv2Bytes({grid}));
    Texts reasons;
    // This easting and northing lie near 38 degrees south and 147 east, inside the grid; outside
    // it the example point could not be shifted and reasons would not be empty.
    const Texts lines = Build(11, *CRS(28355), Operation(9687), {5e5, 58e5}, reasons);
    EXPECT_EQ(reasons, Texts());
    const Decoded decoded(lines);
    // Each of the two steps has to be written as a transformation of its own.
    EXPECT_EQ(decoded.header.All<Px11::HC_CoordinateTransformationDetails>().size(), 2U);
    const auto reader = Open(lines);
    EXPECT_EQ(Findings(*reader), Texts());
    EPSG_DB &mapped = *reader->GetEPSGDB();
    std::vector<CoordOp *> operations;
    mapped.DAO<CoordOp>().Select(operations);
    CustomConcatenatedOperation chain(operations, mapped.DAO<CoordRefSys>().GetByCode(4283),
                                      mapped.DAO<CoordRefSys>().GetByCode(9057), folder_.Path());
    double latitude = -35 * App::DegToRad;
    double longitude = 145 * App::DegToRad;
    ASSERT_TRUE(chain.Transform(latitude, longitude)) << chain.GetErrorText();
    // Only the grid's shift is expected, in seconds of arc, of which 18 make 0.005 degrees. The
    // second step has to stay within the tolerance of 1e-7 degrees, about a centimetre.
    EXPECT_NEAR(latitude / App::DegToRad, -35 + grid.shifts.NorthAt(-35, 145) / 3600, 1e-7);
    EXPECT_NEAR(longitude / App::DegToRad, 145 + grid.shifts.EastAt(-35, 145) / 3600, 1e-7);
}

TEST_F(WrittenHeaders, GiveValuesAsStoredAndPointsAlongTheAxes) {
    const auto has = [](const Texts &lines, std::string_view identifier, std::string_view fields) {
        return std::ranges::any_of(lines, [&](const std::string &line) {
            return line.starts_with(identifier) && line.find(fields) != std::string::npos;
        });
    };
    Texts reasons;
    // 46.3 is the sexagesimal form of 46 degrees 30 minutes, so a change to decimal degrees would
    // show as 46.5. The scale in the next check would show any rounding to fewer than ten
    // decimals.
    EXPECT_TRUE(has(Build(11, *CRS(2154), nullptr, {7e5, 66e5}, reasons), "HC,1,5,2", ",1,8821,46.3,"));
    EXPECT_TRUE(has(Build(11, *CRS(27700), nullptr, {4e5, 0}, reasons), "HC,1,5,2", ",1,8805,0.9996012717,"));
    // The point is the grid's origin, on the meridian of Paris at 52 grads north. In degrees the
    // latitude would read 46.8.
    EXPECT_TRUE(has(Build(11, *CRS(27572), nullptr, {6e5, 22e5}, reasons), "HC,1,9,0", ",2,52.00000000,0.00000000,"));

    // Here no grid file has been put into the folder. The transformation still names it, but the
    // point in WGS 84 cannot be computed, so two points remain and one reason is given. Build
    // assigns reasons anew, so nothing from the calls above is left in it.
    const Texts withoutGrid = Build(11, *CRS(31467), Operation(15949), {35e5, 55e5}, reasons);
    // The point was given as easting 3500000 and northing 5500000; this CRS has its north axis
    // first, so the two change places.
    EXPECT_TRUE(has(withoutGrid, "HC,1,9,0", ",1,5500000.0,3500000.0,"));
    EXPECT_TRUE(has(withoutGrid, "HC,1,8,3", ",8656,BETA2007.gsb,"));
    EXPECT_EQ(Decoded(withoutGrid).header.All<Px11::HC_ExamplePointConversion>().size(), 2U);
    ASSERT_EQ(reasons.size(), 1U);
    EXPECT_TRUE(reasons[0].starts_with("Example point 1 is left out for WGS 84: ")) << reasons[0];
    EXPECT_NE(reasons[0].find("BETA2007.gsb"), std::string::npos) << reasons[0];
}

TEST_F(WrittenHeaders, MayGiveTheirPointsInAnyNumberOfDigits) {
    const struct {
        int crs, shift;
        double latitude, longitude;
        int gridDecimals, angleDecimals;
        // At least ten times the last grid digit written, so that rounding alone cannot hide it:
        // 0.1 with two decimals, 10 with none.
        double wrongDigit; // in the unit of the grid
    } cases[] = {
        {32631, 0, 60.5, 3.1, 2, 8, 0.1},   {32631, 0, 60.5, 3.1, 2, 7, 0.1},   {32631, 0, 60.5, 3.1, 1, 6, 1},
        {32631, 0, 60.5, 3.1, 0, 8, 10},    {32631, 0, 60.5, 3.1, 3, 9, 0.1},   {23031, 1613, 58, 3.5, 2, 8, 0.1},
        {2278, 1188, 29, -97, 2, 8, 0.1},   {2278, 1188, 29, -97, 1, 7, 1}, // feet
        {28992, 15934, 52.5, 5, 2, 7, 0.1}, {5880, 15894, -10, -45, 2, 8, 0.1}, {3577, 1150, -25, 135, 2, 7, 0.1},
        {32701, 0, -20, -179.9, 2, 8, 0.1} // at the date line
    };
    for (const auto &[code, shift, degreesNorth, degreesEast, gridDecimals, angleDecimals, wrongDigit] : cases) {
        SCOPED_TRACE(testing::Message() << code << " with " << gridDecimals << " and " << angleDecimals);
        const ProjWitness witness = ProjWitness::OfEpsgCode(code);
        ASSERT_TRUE(witness.IsValid());
        const auto header = [&](double error) {
            Texts reasons;
            const PJ_XY origin = witness.Forward(degreesNorth * App::DegToRad, degreesEast * App::DegToRad);
            Texts lines = Build(11, *CRS(code), Operation(shift), origin, reasons);
            lines.emplace_back("H1,5,0,0,Survey Perimeter Definition,1,Area,1,2,1,Data Extent,0");
            // Node 1 comes again at the end to close the perimeter. The square of the node number
            // in the longitude keeps the three nodes off a straight line.
            for (const int node : {1, 2, 3, 1}) {
                const double latitude = degreesNorth + 0.0123456789 * node;
                const double longitude = degreesEast + 0.0234567891 * node * node;
                const PJ_XY point = witness.Forward(latitude * App::DegToRad, longitude * App::DegToRad);
                // The field after the node number is 1 except on the closing node, known by the
                // line of node 3 before it, where it is empty. The error goes into the easting of
                // node 2 alone.
                lines.push_back(
                    "M1,0,1,1," + std::to_string(node) + (lines.back().starts_with("M1,0,1,1,3") ? ",," : ",1,") +
                    Utils::FormatFixed(point.x + (node == 2 ? error : 0), gridDecimals) + "," +
                    Utils::FormatFixed(point.y, gridDecimals) + ",," + Utils::FormatFixed(latitude, angleDecimals) +
                    "," + Utils::FormatFixed(std::remainder(longitude, 360), angleDecimals) + ",,");
            }
            return lines;
        };
        // The two checks hold the tolerance from both sides: rounding to the given decimals must
        // pass, and the same header with one wrong easting must be reported.
        EXPECT_EQ(Findings(*Open(header(0))), Texts());
        const Texts findings = Findings(*Open(header(wrongDigit)));
        EXPECT_TRUE(std::ranges::any_of(findings, [](const std::string &line) {
            return line.find("conversion results differ") != std::string::npos;
        })) << testing::PrintToString(findings);
    }
}
