/*
 * Checks that a Px/11 header, once mapped to a database of EPSG entities, still means what it
 * said. The tests edit a working header by pairs of old and new text, build a MappedHeader from
 * the lines, and then look at the mapped codes and entities or convert a point. Convert joins the
 * mapped operations into a chain between two CRSs and gives nothing when that chain has an error.
 * CRSs go by their numbers in the header: 1 is the grid, 2 its geographic base, 3 WGS 84, and 5
 * has 1 as its horizontal part.
 */
#include "epsg/transformations/custom_concatenated_operation.h"
#include "px11/mapping/axis_order.h"
#include "tests/px11/mapping/mapped_header.h"

#include <numbers>
#include <optional>

using namespace Domain;
using namespace Domain::Px11;
using EPSG::CoordOp;

namespace {

// Both as a file has them; none when the header doesn't tell how.
std::optional<CoordinatePair> Convert(MappedHeader &mapped, int from, int to, CoordinatePair point) {
    std::vector<CoordOp *> operations;
    // The chain can only use operations found in the mapped database, so a projection or shift
    // that the mapper left out shows up as an error of the chain.
    mapped.database->DAO<CoordOp>().Select(operations);
    const EPSG::CustomConcatenatedOperation chain(operations, mapped.CRS(from), mapped.CRS(to), "");
    if (chain.HasError()) {
        return std::nullopt;
    }
    // The source CRS decides how the point is put into computing order and the target CRS how it
    // is put back. Leaving out either step would mix up the axes, or degrees with radians.
    point = FromAxisOrder(*mapped.CRS(from), point);
    // Both arrays have one element and are changed in place, so the point holds the result
    // afterwards.
    chain.TransformAll({&point.first, 1}, {&point.second, 1});
    return ToAxisOrder(*mapped.CRS(to), point);
}

// Each pair blanks a code but keeps both commas, so the fields behind it don't move. Names and
// values are then all that is left to identify an entity by.
const HeaderChanges WithoutCodes = {{",23031,", ",,"}, {",4230,", ",,"},  {",4326,", ",,"},
                                    {",6230,", ",,"},  {",6326,", ",,"},  {",7022,", ",,"},
                                    {",7030,", ",,"},  {",16031,", ",,"}, {",1133,", ",,"}};

// The added changes must stay behind the first ones: "Source,2,," below occurs in the header only
// once ",4230," has been blanked.
HeaderChanges operator+(HeaderChanges changes, const HeaderChanges &more) {
    changes.insert(changes.end(), more.begin(), more.end());
    return changes;
}

// By PROJ: the grid point in degrees of WGS 84.
constexpr CoordinatePair Grid{450000, 6700000};
// Latitude, then longitude. The easting of 450000 lies 50 km west of the false easting of 500000
// on the meridian of 3 degrees. At this latitude that is about 0.91 degrees, hence 2.09.
constexpr CoordinatePair OnWGS84{60.4312329655, 2.0900282862};

} // namespace

TEST(Mapper, GivesADatabaseThatConvertsPositions) {
    // Every case words the header differently but leaves its meaning alone, so one expected
    // position serves them all. The longitude of origin stays 3 degrees throughout: 2.5960 reads
    // as 2 degrees, 59 minutes and 60 seconds, and 10800 of unit 6 are 10800 / 60 = 180 of unit 7,
    // which are 180 / 60 = 3 degrees.
    const std::pair<const char *, HeaderChanges> cases[] = {
        {"clean", {}},
        {"identified by names", WithoutCodes},
        {"unknown names", WithoutCodes + HeaderChanges{{"ED50", "Local"}, {"WGS 84", "Satellite"}}},
        {"a code that the next CRS would get", WithoutCodes + HeaderChanges{{"Source,2,,", "Source,2,40000,"}}},
        {"rounded factors", {{"3.14159265358979", "3.141592654"}}},
        {"a realisation's datum", {{"3,6326,", "3,1154,"}}},
        {"units of its own", {{"SI metre,9001", "SI metre,"}, {"Degree,9102", "Degree,"}}},
        {"sexagesimal", {{",8802,3,3,", ",8802,2.5960,5,"}}},
        {"sexagesimal under the code of degrees", {{",8802,3,3,", ",8802,2.5960,5,"}, {"SS,9110", "SS,9102"}}},
        {"sexagesimal without a code, on degrees", {{",8802,3,3,", ",8802,2.5960,5,"}, {"SS,9110", "SS,"}}},
        {"a unit that stands on a later one, and that on degrees",
         {{",8802,3,3,", ",8802,10800,6,"},
          {"HC,1,7,0", "HC,1,1,0,Unit of Measure,6,second,angle,2,7,0,1,60,0,Second,,,,\n"
                       "HC,1,1,0,Unit of Measure,7,minute,angle,2,3,0,1,60,0,Minute,,,,\nHC,1,7,0"}}},
        {"a unit behind its use",
         {{",8802,3,3,", ",8802,3 00 00 E,6,"},
          {"HC,1,7,0", "HC,1,1,0,Unit of Measure,6,DMSH,angle,24,3,0,1,1,0,DMSH,9108,EPSG,,9108\nHC,1,7,0"}}},
        {"one code under two numbers, with a null shift",
         {{"HC,1,7,0", "HC,1,3,0,CRS,6,4326,WGS 84,,,,\n"
                       "HC,1,7,0,Transformation,2,,Null,,,,\n"
                       "HC,1,8,1,Source CRS/Target CRS/Version,2,3,4326,WGS 84,6,4326,WGS 84,\n"
                       "HC,1,8,2,Transformation Method,2,9603,Geocentric translations,1,3\n"
                       "HC,1,8,4,X-axis translation,2,8605,0,1,metre,1\n"
                       "HC,1,8,4,Y-axis translation,2,8606,0,1,metre,1\n"
                       "HC,1,8,4,Z-axis translation,2,8607,0,1,metre,1\nHC,1,7,0"}}}};
    for (const auto &[name, changes] : cases) {
        MappedHeader mapped(ChangedLines(changes));
        EXPECT_EQ(mapped.mapper.GetFirstProjectedCRSCode(), mapped.mapper.GetRefCode(1)) << name;
        // CRS 5 has to convert through its horizontal part, with the same result as CRS 1 itself.
        for (const int from : {1, 5}) {
            const auto point = Convert(mapped, from, 3, Grid);
            ASSERT_TRUE(point) << name;
            // 1e-8 degrees of latitude are about a millimetre on the ground.
            EXPECT_NEAR(point->first, OnWGS84.first, 1e-8) << name;
            EXPECT_NEAR(point->second, OnWGS84.second, 1e-8) << name;
        }
    }
}

// Both grids state projection code 16031, but the second has a false easting of 400000. Were the
// projection reused by its code alone, 350000 would count from 500000, which is 150 km from the
// meridian instead of 50.
TEST(Mapper, LetsCRSsShareAProjectionOnlyWithItsValues) {
    // The text ends with the "HC,1,7,0" that it replaces, so that the line found there keeps its
    // beginning.
    const std::string second = "HC,1,3,0,CRS,6,,Other grid,,,,\nHC,1,4,0,CRS,6,,1,Projected,Other grid\n"
                               "HC,1,4,3,Base Geographic CRS,6,2,4230,ED50\nHC,1,5,0,Projection,6,16031,UTM zone 31N\n"
                               "HC,1,5,1,Projection Method,6,9807,Transverse Mercator,5\n"
                               "HC,1,5,2,Latitude of natural origin,6,8801,0,3,degree\n"
                               "HC,1,5,2,Longitude of natural origin,6,8802,3,3,degree\n"
                               "HC,1,5,2,Scale factor at natural origin,6,8805,0.9996,4,unity\n"
                               "HC,1,5,2,False easting,6,8806,400000,1,metre\n"
                               "HC,1,5,2,False northing,6,8807,0,1,metre\nHC,1,7,0";
    MappedHeader mapped(ChangedLines({{"HC,1,7,0", second}}));
    // Both eastings mean the same place: 450000 - 500000 and 350000 - 400000 are both -50000.
    for (const auto &[crs, easting] : {std::pair{1, Grid.first}, {6, Grid.first - 100000}}) {
        const auto point = Convert(mapped, crs, 3, {easting, Grid.second});
        ASSERT_TRUE(point);
        EXPECT_NEAR(point->second, OnWGS84.second, 1e-8) << crs;
    }
}

TEST(Mapper, ComputesNothingWithAValueThatIsNotKnown) {
    // Each case spoils one thing on the way from the grid to WGS 84: a value is blank or no
    // number, a unit doesn't exist or two units are defined by each other, a parameter isn't one
    // of the method or comes twice while another is absent, or the method is unknown. A default in
    // its place would give a plausible but wrong position.
    const HeaderChanges cases[] = {{{"500000", ""}},
                                   {{"500000", "half a million"}},
                                   {{"500000,1,", "500000,9,"}},
                                   {{",8802,3,3,", ",8802,3,6,"},
                                    {"HC,1,7,0", "HC,1,1,0,Unit of Measure,6,hen,angle,2,7,0,1,1,0,Hen,,,,\n"
                                                 "HC,1,1,0,Unit of Measure,7,egg,angle,2,6,0,1,1,0,Egg,,,,\nHC,1,7,0"}},
                                   {{"1,8806,", "1,8826,"}},
                                   {{"1,8807,0,", "1,8806,0,"}},
                                   {{"-98", ""}},
                                   {{"6378388", ""}},
                                   {{"metre,297", "metre,"}},
                                   {{"Method,1,9807", "Method,1,"}},
                                   {{"Method,1,9603", "Method,1,999"}}};
    for (const HeaderChanges &changes : cases) {
        MappedHeader mapped(ChangedLines(changes));
        EXPECT_FALSE(Convert(mapped, 1, 3, Grid)) << testing::PrintToString(changes);
    }
}

// An inverse flattening of zero can't be inverted, so it needs a meaning of its own. On the
// central meridian of a sphere the northing is simply scale times radius times latitude, here
// about 5001770 m for 45 degrees.
TEST(Mapper, TakesAnInverseFlatteningOfZeroForASphere) {
    MappedHeader mapped(ChangedLines({{"6378388,1,metre,297", "6371000,1,metre,0"}}));
    const auto point = Convert(mapped, 2, 1, {45, 3});
    ASSERT_TRUE(point);
    EXPECT_NEAR(point->second, 0.9996 * 6371000 * std::numbers::pi / 4, 0.001);
}

TEST(Mapper, GivesAnIdentifiedCodeOnlyToItsKindOfCRS) {
    // The grid is named after its datum, and repeats it.
    const std::string gridDatum = "HC,1,4,4,Geodetic Datum,1,,European Datum 1950,\n"
                                  "HC,1,4,6,Ellipsoid,1,,International 1924,6378388,1,metre,297\nHC,1,4,3";
    // The blanked codes come first, since "3,,2,Geographic 2D" is found only after 4326 is gone.
    MappedHeader mapped(ChangedLines(WithoutCodes + HeaderChanges{{"ED50 / UTM zone 31N", "ED50"},
                                                                  {"HC,1,4,3", gridDatum},
                                                                  {"3,,2,Geographic 2D", "3,,3,Geographic 3D"}}));
    // The grid is called ED50 too, but 4230 is a geographic CRS, so the grid gets the first free
    // code, 40000, and CRS 5 the next one. WGS 84 as a 3D CRS becomes 4979 instead of 4326.
    EXPECT_EQ(mapped.mapper.GetRefCodeMap(),
              (std::map<int, int>{{1, 40000}, {2, 4230}, {3, 4979}, {4, 5715}, {5, 40001}}));
    EXPECT_EQ(mapped.CRS(1)->GetDatum()->code, 6230);
    EXPECT_EQ(mapped.CRS(1)->GetDatum()->ellipsoidCode, 7022);

    // CRS 6 has the name and kind of CRS 2 and an ellipsoid of the same size under another name,
    // so both numbers lead to the same entity.
    MappedHeader twice(ChangedLines({{"HC,1,4,3", "HC,1,3,0,CRS,6,,ED50,,,,\nHC,1,4,0,CRS,6,,2,Geographic 2D,ED50\n"
                                                  "HC,1,4,6,Ellipsoid,6,,Hayford,6378388,1,metre,297\nHC,1,4,3"}}));
    EXPECT_EQ(twice.mapper.GetRefCode(6), 4230);
    EXPECT_EQ(twice.CRS(2)->coordSysCode, 6422) << "the second one, which has none, leaves the first as it is";
}

TEST(Mapper, KnowsTheKindsOfRevision2AndWhereEntitiesComeFrom) {
    using enum EPSG::CRSKind;
    // Only the first element names its type; the braces after it are read as the same pair.
    for (const auto &[type, kind] :
         {std::pair{"8", Derived}, {"9", Geographic2D}, {"10", Geographic3D}, {"11", Geocentric}, {"12", Projected}}) {
        MappedHeader mapped(ChangedLines({{"1,23031,1,", "1,23031," + std::string(type) + ","}}, "9.8.15"));
        EXPECT_EQ(mapped.CRS(1)->kind, kind);
        EXPECT_EQ(mapped.CRS(1)->metaData.informationSource, "Px/11 file header");
        EXPECT_EQ(mapped.CRS(1)->metaData.dataSource, "EPSG 9.8.15");
    }
}

TEST(Mapper, GivesAGridThePrimeMeridianOfItsBase) {
    MappedHeader mapped(ChangedLines({{"8901,Greenwich,0,", "8903,Paris,2.33722917,"},
                                      {"HC,1,4,3", "HC,1,4,4,Geodetic Datum,1,6230,European Datum 1950,\nHC,1,4,3"}}));
    // The grid's own datum line says nothing of a prime meridian, so Paris can only come from base
    // CRS 2. CRS 3 shows that Greenwich remains elsewhere.
    EXPECT_EQ(mapped.CRS(1)->GetDatum()->primeMeridianCode, 8903);
    EXPECT_EQ(mapped.CRS(3)->GetDatum()->primeMeridianCode, 8901);
}

TEST(Mapper, JoinsThe3DAndThe2DCRSOfWGS84Once) {
    const HeaderChanges stated = {{"Method,1,9603", "Method,1,9659"}};
    for (const auto &[code3D, code2D] : {std::pair{4979, 4326}, {10605, 10606}}) {
        const HeaderChanges pair = {{",4326,", "," + std::to_string(code2D) + ","},
                                    {",4230,", "," + std::to_string(code3D) + ","}};
        for (const HeaderChanges &changes : {pair, pair + stated}) {
            MappedHeader mapped(ChangedLines(changes));
            std::vector<CoordOp *> between;
            mapped.database->DAO<CoordOp>().GetOperationsBetween(code3D, code2D, between);
            // The 3D to 2D conversion has to be there when the header doesn't state it, and
            // mustn't be doubled when it does.
            EXPECT_EQ(std::ranges::count(between, 9659, &CoordOp::methodCode), 1);
            EXPECT_TRUE(mapped.CRS(2)->IsWGS84() && EPSG::IsWGS84Geographic2DCode(code2D));
        }
    }
}

TEST(Mapper, SurvivesLinesThatAreLostCutDoubledOrPointAtThemselves) {
    const std::vector<std::string> clean = ChangedLines({});
    // Almost any result will do here, even no position; what counts is that each mapped number has
    // a CRS and that following bases and parts comes to an end.
    const auto use = [](const std::vector<std::string> &lines) {
        MappedHeader mapped(lines);
        for (const auto &[number, code] : mapped.mapper.GetRefCodeMap()) {
            ASSERT_TRUE(mapped.CRS(number));
            mapped.CRS(number)->GetDatum();
            Convert(mapped, number, 3, Grid);
        }
    };
    for (std::size_t i = 0; i < clean.size(); ++i) {
        std::vector<std::string> lines = clean;
        lines[i].resize(lines[i].size() * 3 / 4);
        lines[(i + 7) % lines.size()] = clean[(i + 20) % lines.size()];
        std::swap(lines[(i + 1) % lines.size()], lines.back());
        use(lines);
    }
    // Here a CRS refers to itself; in the next two calls the loop takes two CRSs, 1 and 2 by their
    // bases and then 4 and 5 by their parts.
    use(ChangedLines({{"Base Geographic CRS,1,2", "Base Geographic CRS,1,1"}, {"CRS,5,1,", "CRS,5,5,"}}));
    use(ChangedLines({{"2,4230,2,", "2,4230,8,"}, {"HC,1,4,3", "HC,1,4,3,Base,2,1,,\nHC,1,4,3"}}));
    use(ChangedLines(
        {{"4,5715,5,", "4,5715,7,"}, {"CRS,5,1,", "CRS,5,4,"}, {"HC,1,4,3", "HC,1,4,1,Part,4,5,,\nHC,1,4,3"}}));
}

TEST(AxisOrder, FollowsTheAxesOfTheHorizontalPart) {
    // Northing first, and longitude first in grads.
    MappedHeader mapped(ChangedLines({{"System,1,4400", "System,1,4530"}, {"System,2,6422", "System,2,6425"}}));
    // Computed values are easting and northing, or latitude and longitude in radians. For CRS 2,
    // 100 grads of longitude become pi / 2 in second place and 50 grads of latitude pi / 4 in
    // first. A null coordinate has to stay null instead of being scaled, and CRS 4, without a
    // horizontal part, leaves the pair alone.
    const struct {
        int crs;
        CoordinatePair inFile, computed;
    } cases[] = {{1, {7, 4}, {4, 7}},
                 {5, {7, 4}, {4, 7}},
                 {2, {100, 50}, {std::numbers::pi / 4, std::numbers::pi / 2}},
                 {3, {45, App::NullValue}, {std::numbers::pi / 4, App::NullValue}},
                 {4, {7, 4}, {7, 4}}};
    for (const auto &[crs, inFile, computed] : cases) {
        EXPECT_NEAR(FromAxisOrder(*mapped.CRS(crs), inFile).first, computed.first, 1e-12) << crs;
        EXPECT_NEAR(FromAxisOrder(*mapped.CRS(crs), inFile).second, computed.second, 1e-12) << crs;
        EXPECT_NEAR(ToAxisOrder(*mapped.CRS(crs), computed).first, inFile.first, 1e-12) << crs;
        EXPECT_NEAR(ToAxisOrder(*mapped.CRS(crs), computed).second, inFile.second, 1e-12) << crs;
    }
}
