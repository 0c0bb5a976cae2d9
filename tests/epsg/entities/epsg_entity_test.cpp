/*
 * Checks what entities have in common whatever their kind: names for display, default metadata,
 * copying, dump lines and the gathering of integrity findings. The larger cases use the Lambert-93
 * sample, whose CRS leads through pointers to a coordinate system, a base CRS and a conversion,
 * and further to datum, ellipsoid, meridian and units. Dump and collection both follow such
 * pointers, so the tests fix the order of the walk, its depth numbers and that it ends when
 * references form a loop.
 */
#include "tests/epsg/sample_entities.h"

#include <cmath>

#include <gtest/gtest.h>

using namespace Domain::EPSG;

namespace {

// Puts each finding into one text of depth and name, so that a single comparison covers order,
// nesting and identity. An entity without a name leaves just its depth and the space, as in "1 ".
std::vector<std::string> NamesIn(const std::vector<IntegrityError> &found) {
    std::vector<std::string> names;
    for (const IntegrityError &error : found) {
        names.push_back(std::to_string(error.depth) + " " + error.summary.name);
    }
    return names;
}

} // namespace

TEST(Entity, NamesItself) {
    CoordRefSys crs;
    crs.SetCode(4326);
    crs.SetName("WGS 84");
    EXPECT_EQ(crs.GetDisplayName(" "), "4326 WGS 84");
    EXPECT_EQ(crs.GetNameWithCode(" "), "WGS 84 (4326)");
    EXPECT_EQ(crs.GetEpsgCodeOrZero(), 4326);
    // 100000 lies outside the dataset's code ranges, so the display names leave it out and
    // GetEpsgCodeOrZero gives 0. GetCodeAndName still writes it.
    crs.SetCode(100000);
    EXPECT_EQ(crs.GetDisplayName(" "), "WGS 84");
    EXPECT_EQ(crs.GetNameWithCode(" "), "WGS 84");
    EXPECT_EQ(crs.GetCodeAndName(": "), "100000: WGS 84");
    EXPECT_EQ(crs.GetEpsgCodeOrZero(), 0);
}

TEST(Entity, StartsAsTheUsersOwnOfToday) {
    const Extent extent;
    EXPECT_EQ(extent.metaData.dataSource, "USER");
    // Days holds the time of day as a fraction, so the floor is today without a time.
    EXPECT_EQ(extent.metaData.revisionDate.Days(), std::floor(App::DateTime::Now().Days()));
    EXPECT_EQ(extent.GetIntegrityStatus(), IntegrityStatus::NotChecked);
}

TEST(Entity, DataSourceVersion) {
    const std::pair<const char *, const char *> cases[] = {
        {"USER", ""}, {"EPSG (11.031)", "11.031"}, {"EPSG 12.047", "12.047"}, {" epsg 9.1 ", "epsg 9.1"}};
    // The word EPSG and the brackets are stripped, but only in capitals: " epsg 9.1 " is merely
    // trimmed.
    for (const auto &[source, version] : cases) {
        EntityMetaData metaData;
        metaData.dataSource = source;
        EXPECT_EQ(metaData.DataSourceVersion(), version);
    }
}

TEST(Entity, CopiesTheRowOfItsKind) {
    Samples::Lambert93 lambert;
    lambert.crs.metaData.remarks = "metropolitan France";
    lambert.crs.AddError("extent is missing");
    lambert.crs.SetIntegrityStatus(IntegrityStatus::HasErrors);

    CoordRefSys copy;
    copy.CopyFrom(lambert.crs);
    EXPECT_EQ(copy.GetRow(), lambert.crs.GetRow());
    EXPECT_EQ(copy.metaData.remarks, "metropolitan France");
    EXPECT_EQ(copy.GetErrors(), lambert.crs.GetErrors());
    // The row, the metadata and the findings are copied, the pointers to other entities are not,
    // so a copy has to be linked again before its references can be used.
    EXPECT_EQ(copy.baseCRS, nullptr);

    Datum other;
    // Set beforehand to show that copying from another kind leaves the datum's own row alone and
    // brings over the metadata.
    other.code = 7;
    other.CopyFrom(lambert.crs);
    EXPECT_EQ(other.GetEntityType(), EntityType::Datum);
    EXPECT_EQ(other.code, 7);
    EXPECT_EQ(other.metaData.remarks, "metropolitan France");
    // Assign is the strict counterpart of CopyFrom and throws when the kinds differ.
    EXPECT_THROW(other.Assign(lambert.crs), std::bad_cast);

    copy.ClearErrors();
    EXPECT_FALSE(copy.HasErrors());
    // Clearing the findings also takes back the verdict, so the entity counts as unchecked and not
    // as correct.
    EXPECT_EQ(copy.GetIntegrityStatus(), IntegrityStatus::NotChecked);
}

TEST(Entity, DumpsItselfAndWhatItRefersTo) {
    Samples::Lambert93 lambert;
    // Each line holds depth, kind, field and value. The walk enters the coordinate system and the
    // conversion, one level deeper each, but gives the base CRS by name alone.
    const std::vector<std::string> expected = {
        "0,Coordinate Reference System,code,2154",
        "0,Coordinate Reference System,name,RGF93 / Lambert-93",
        "0,Coordinate Reference System,type,projected",
        "1,Coordinate System,code,4499",
        "1,Coordinate System,type,cartesian",
        "1,Coordinate System,dimension,2",
        "2,Coordinate Axis,description,X Easting east metre",
        "0,Coordinate Reference System,base geographic CRS,RGF93",
        "1,Coordinate Operation,code,18085",
        "1,Coordinate Operation,name,Lambert-93",
        "1,Coordinate Operation,type,conversion",
        "1,Coordinate Operation,method,Lambert Conic Conformal (2SP)",
        "1,Coordinate Operation,parameter,8821 Latitude of false origin 46.30000000 sexagesimal DMS",
        "1,Coordinate Operation,parameter,8822 Longitude of false origin 3.00000000 sexagesimal DMS",
        "1,Coordinate Operation,parameter,8823 Latitude of 1st standard parallel 49.00000000 sexagesimal DMS",
        "1,Coordinate Operation,parameter,8824 Latitude of 2nd standard parallel 44.00000000 sexagesimal DMS",
        "1,Coordinate Operation,parameter,8826 Easting at false origin 700000.0 metre",
        "1,Coordinate Operation,parameter,8827 Northing at false origin 6600000.0 metre",
    };
    EXPECT_EQ(lambert.crs.GetDumpLines(), expected);

    // The semi-minor axis shows the stored 0, because dumping does not compute the value that is
    // missing.
    const std::vector<std::string> datum = {
        "0,Datum,code,6171",
        "0,Datum,name,Reseau Geodesique Francais 1993",
        "0,Datum,type,geodetic",
        "1,Ellipsoid,code,7019",
        "1,Ellipsoid,name,GRS 1980",
        "1,Ellipsoid,semi major axis,6378137",
        "1,Ellipsoid,inverse flattening,298.257222101",
        "1,Ellipsoid,semi minor axis,0",
        "1,Ellipsoid,UOM,9001,metre",
        "1,Prime Meridian,code,8901",
        "1,Prime Meridian,name,Greenwich",
        "1,Prime Meridian,longitude,0",
        "1,Prime Meridian,UOM,9102,degree",
    };
    EXPECT_EQ(lambert.rgf93.GetDumpLines(), datum);
    // Empty fields still produce lines, so these counts change when the dump gains or loses a
    // field.
    EXPECT_EQ(Extent().GetDumpLines().size(), 15u);
    EXPECT_EQ(Area().GetDumpLines().size(), 11u);
}

TEST(Entity, CollectsFindingsDepthFirstAndStopsAtLoops) {
    Samples::Lambert93 lambert;
    lambert.grs80.AddError("semi-major axis differs");
    std::vector<IntegrityError> found;
    lambert.crs.CollectIntegrityErrors(found, 0);
    // Each entity comes before those it refers to, and is listed even when it has no errors. The
    // metre appears twice, once through the axis and once through the ellipsoid: the guard stops
    // loops, not a second visit by another path.
    EXPECT_EQ(NamesIn(found),
              (std::vector<std::string>{"0 RGF93 / Lambert-93", "1 ", "2 Easting", "3 Easting", "3 metre", "1 RGF93",
                                        "2 Reseau Geodesique Francais 1993", "3 GRS 1980", "4 metre", "3 Greenwich",
                                        "4 degree", "1 Lambert-93", "2 Lambert Conic Conformal (2SP)"}));
    // Index 7 is GRS 1980, the one entity that was given an error.
    EXPECT_EQ(found[7].errors, std::vector<std::string>{"semi-major axis differs"});

    CoordRefSys a;
    CoordRefSys b;
    // Both references of each CRS point to the other. From a the walk reaches b twice and each
    // time stops before entering a again, which makes 1 + 2 = 3 findings; the 9 dump lines are
    // three for each of these visits.
    a.horizontalCRS = a.verticalCRS = &b;
    b.horizontalCRS = b.verticalCRS = &a;
    found.clear();
    a.CollectIntegrityErrors(found, 0);
    EXPECT_EQ(found.size(), 3u);
    EXPECT_EQ(a.GetDumpLines().size(), 9u);
}

TEST(Entity, SummariesForLists) {
    EntitySummary summary{.code = 4979, .name = "WGS 84", .description = "Geographic 3D"};
    EXPECT_EQ(summary.GetDisplayName(" - "), "4979 - WGS 84");
    EXPECT_EQ(summary.GetCRSKindAbbreviation(), "3D");
    EXPECT_TRUE(summary.IsWGS84());
    summary.description = "derived";
    // A kind without a short form comes back unchanged.
    EXPECT_EQ(summary.GetCRSKindAbbreviation(), "derived");
}
