/*
 * Checks how an EPSG_ModuleData opens its databases, chooses the grid, its base CRS and WGS 84,
 * and turns the stored operation between them into transformations or seven parameters. Small
 * helpers insert rows through the DAOs, MakeED50 combines them into a complete small database, and
 * ShiftToWGS84 runs a module on such a database. The tests then vary the method code, the stored
 * direction and the parameter values. A module must have a working database open before it loads
 * its coordinate objects. It gets that database as a raw pointer, so the test keeps the owner
 * alive meanwhile.
 */
#include "epsg/epsg_module_data.h"
#include "epsg/projections/projection.h"
#include "epsg/transformations/coordinate_transformation.h"
#include "epsg/transformations/custom_concatenated_operation.h"
#include "foundation/sqlite/sqlite.h"
#include "tests/support/temp_folder.h"

#include <cmath>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include <gtest/gtest.h>

using namespace Domain::EPSG;

namespace {

// ASSERT_TRUE leaves only this helper, not the calling test: a failed insert marks the test as
// failed, but its later lines still run.
void AddCRS(EPSG_DB &database, int code, const char *name, CRSKind kind, int baseCRSCode = 0) {
    auto crs = std::make_unique<CoordRefSys>();
    crs->code = code;
    crs->name = name;
    crs->kind = kind;
    crs->baseCRSCode = baseCRSCode;
    ASSERT_TRUE(database.DAO<CoordRefSys>().Add(std::move(crs)));
}

void AddOperation(EPSG_DB &database, int code, CoordOpType type, int sourceCRSCode, int targetCRSCode,
                  int methodCode = 9603) {
    auto operation = std::make_unique<CoordOp>();
    operation->code = code;
    operation->type = type;
    operation->sourceCRSCode = sourceCRSCode;
    operation->targetCRSCode = targetCRSCode;
    operation->methodCode = methodCode;
    ASSERT_TRUE(database.DAO<CoordOp>().Add(std::move(operation)));
}

// The order of the fields matters: the tests write parameters as {code, value, unit}, and
// AddParameters unpacks them by position.
struct Parameter {
    int code;
    double value;
    int uomCode;
};

// Appends to the values the operation already has, so a second call adds to the first instead of
// replacing it.
void AddParameters(CoordOp &operation, const std::vector<Parameter> &parameters) {
    for (const auto &[code, value, uomCode] : parameters) {
        CoordOpParmVal &added = operation.parmValues.emplace_back();
        added.code = code;
        added.value = value;
        added.uomCode = uomCode;
    }
}

// ED50 with UTM zones 31 and 32, and an operation between ED50 and WGS 84.
std::unique_ptr<EPSG_DB> MakeED50(int methodCode, bool isFromWGS84, const std::vector<Parameter> &parameters) {
    auto database = EPSG_DB::NewWorkingDB("");
    // The temporary module is gone after this statement, but what it filled in stays in the
    // database. The rows below refer to units, a prime meridian and coordinate systems that this
    // function doesn't add itself.
    EPSG_ModuleData(0, "").OpenWorkingDb(database.get()); // fills the base tables
    database->EnsureWGS84Definitions(false);
    auto ellipsoid = std::make_unique<Ellipsoid>();
    // The values are assigned by position and have to follow the order of the row type: after code
    // and name come the semi-major axis 6378388 with its unit 9001 and the inverse flattening 297.
    ellipsoid->GetRow() = {7022, "International 1924", 6378388, 9001, 297, 0, true};
    // EXPECT rather than ASSERT, here and below: an ASSERT macro returns without a value, which
    // doesn't compile in a function that returns a pointer.
    EXPECT_TRUE(database->DAO<Ellipsoid>().Add(std::move(ellipsoid)));
    auto datum = std::make_unique<Datum>();
    datum->code = 6230;
    datum->name = "European Datum 1950";
    datum->ellipsoidCode = 7022;
    datum->primeMeridianCode = 8901;
    EXPECT_TRUE(database->DAO<Datum>().Add(std::move(datum)));
    auto ed50 = std::make_unique<CoordRefSys>();
    ed50->code = 4230;
    ed50->name = "ED50";
    ed50->kind = CRSKind::Geographic2D;
    ed50->datumCode = 6230;
    ed50->coordSysCode = 6422;
    EXPECT_TRUE(database->DAO<CoordRefSys>().Add(std::move(ed50)));
    // Zone 31 gives projection 16031, grid 23031 and a central meridian of 31 * 6 - 183 = 3
    // degrees; zone 32 gives 16032, 23032 and 9 degrees.
    for (const int zone : {31, 32}) {
        auto projection = std::make_unique<CoordOp>();
        projection->code = 16000 + zone;
        projection->name = "UTM zone " + std::to_string(zone) + "N";
        projection->methodCode = 9807;
        AddParameters(*projection, {{8801, 0, 9102},
                                    {8802, zone * 6. - 183, 9102},
                                    {8805, 0.9996, 9201},
                                    {8806, 500000, 9001},
                                    {8807, 0, 9001}});
        EXPECT_TRUE(database->DAO<CoordOp>().Add(std::move(projection)));
        auto utm = std::make_unique<CoordRefSys>();
        utm->code = 23000 + zone;
        utm->name = "ED50 / UTM zone " + std::to_string(zone) + "N";
        utm->kind = CRSKind::Projected;
        utm->baseCRSCode = 4230;
        utm->projectionCode = 16000 + zone;
        utm->coordSysCode = 4400;
        EXPECT_TRUE(database->DAO<CoordRefSys>().Add(std::move(utm)));
    }
    auto shift = std::make_unique<CoordOp>();
    // The test with the Paris CRS looks this operation up by its code to make it a step of a
    // chain, so both places must use the same number.
    shift->code = 1133;
    shift->name = "shift";
    shift->type = CoordOpType::Transformation;
    shift->methodCode = methodCode;
    // Only the two ends are swapped; the parameters are stored as given. A caller who wants the
    // same shift in the other direction has to negate the values himself.
    shift->sourceCRSCode = isFromWGS84 ? 4326 : 4230;
    shift->targetCRSCode = isFromWGS84 ? 4230 : 4326;
    AddParameters(*shift, parameters);
    EXPECT_TRUE(database->DAO<CoordOp>().Add(std::move(shift)));
    return database;
}

// Returns no value when the module can't express the way to WGS 84 in seven parameters. The
// const_cast is there because opening takes a non-const pointer, so the module may write to the
// database. Callers may pass a temporary database: it lives until the end of the full expression,
// and the module is gone before that.
std::optional<Domain::Rot7Parms> ShiftToWGS84(const EPSG_DB &database, int projectedCRSCode) {
    EPSG_ModuleData module(projectedCRSCode, "");
    module.OpenWorkingDb(const_cast<EPSG_DB *>(&database));
    module.LoadCoordinateObjects();
    // The result of loading isn't checked, and a module falls back to another grid when its own is
    // missing. Without this line a wrong code could go unnoticed and the shift of a different CRS
    // be judged.
    EXPECT_EQ(module.GetProjectedCRSCode(), projectedCRSCode);
    return module.GetTransformationParameters();
}

} // namespace

TEST(EPSG_ModuleData, FindsItsCRSsAndTheWayToWGS84) {
    const auto working = EPSG_DB::NewWorkingDB("");
    // Provides 4326, which no line below adds. With false there is no three-dimensional WGS 84
    // CRS, so the test expects none further down.
    working->EnsureWGS84Definitions(false);
    AddCRS(*working, 4230, "ED50", CRSKind::Geographic2D);
    AddCRS(*working, 23031, "ED50 / UTM zone 31N", CRSKind::Projected, 4230);
    AddCRS(*working, 23032, "ED50 / UTM zone 32N", CRSKind::Projected, 4230);
    // This CRS and the next resemble WGS 84 by name and kind and must not be taken for 4326.
    AddCRS(*working, 9057, "WGS 84 (G1762)", CRSKind::Geographic2D);
    AddCRS(*working, 40000, "WGS84", CRSKind::Geographic2D);
    // The same two CRSs are joined in both directions. 1612 is the expected choice although it's
    // stored from WGS 84, so the stored direction alone doesn't rule an operation out.
    AddOperation(*working, 1612, CoordOpType::Transformation, 4326, 4230);
    AddOperation(*working, 1613, CoordOpType::Transformation, 4230, 4326);
    AddOperation(*working, 16031, CoordOpType::Conversion, 0, 0, 9807);
    AddOperation(*working, 15592, CoordOpType::Conversion, 4327, 4326, 9659);

    EPSG_ModuleData module(23032, "");
    // Has to come before opening, because that is when the base tables are filled. The module then
    // sees just the few rows of this test.
    module.DisablePopulate();
    ASSERT_TRUE(module.OpenWorkingDb(working.get()));
    EXPECT_TRUE(module.LoadProjectedCRS());
    EXPECT_TRUE(module.LoadWGS84());
    EXPECT_EQ(module.GetProjectedCRS()->code, 23032);
    EXPECT_EQ(module.GetBaseGeographicCRS()->code, 4230);
    EXPECT_EQ(module.GetWGS84Geographic2D()->code, 4326) << "neither a single realization nor a user's copy";
    EXPECT_FALSE(module.GetWGS84Geographic3D());
    // Four operations were added above, so they can't all be in this list; 16031 is the one that
    // names neither a source nor a target CRS.
    EXPECT_EQ(module.GetTransformations().size(), 3U);
    EXPECT_EQ(module.FindTransformationToWGS84()->code, 1612);
    EXPECT_EQ(module.FindGeographic3DTo2DOperation()->code, 15592);
    EXPECT_FALSE(module.HasErrors()) << module.GetErrorText();

    EPSG_ModuleData other(1, "");
    other.DisablePopulate();
    ASSERT_TRUE(other.OpenWorkingDb(working.get()));
    // Loading succeeds even when the requested code doesn't exist. Whoever needs exactly that CRS
    // must compare the code afterwards.
    EXPECT_TRUE(other.LoadProjectedCRS());
    EXPECT_EQ(other.GetProjectedCRSCode(), 23031) << "the lowest code, when the one asked for is missing";
}

TEST(EPSG_ModuleData, TellsWhatIsMissing) {
    const TempFolder folder;
    EPSG_ModuleData module(0, folder.Path());
    EXPECT_FALSE(module.OpenUserDb(true));
    EXPECT_FALSE(module.HasErrors()) << "a user without own definitions";
    EXPECT_FALSE(module.OpenReferenceDb());
    EXPECT_FALSE(module.OpenWorkingDb(nullptr));
    // Nothing calls EnsureWGS84Definitions on this database, so there is no WGS 84 CRS to find
    // even after it was opened.
    const auto working = EPSG_DB::NewWorkingDB("");
    EXPECT_TRUE(module.OpenWorkingDb(working.get()));
    EXPECT_FALSE(module.LoadProjectedCRS());
    EXPECT_FALSE(module.LoadWGS84());
    // Messages pile up in the order of the calls, and a later success doesn't remove them: the
    // failed opening without a database is still listed although the next one worked. Four failing
    // calls leave five messages, and the missing user database leaves none. Moving a call above
    // changes this list.
    EXPECT_EQ(module.GetErrors(), (std::vector<std::string>{
                                      "Unable to find reference EPSG DB: " + folder.Path("EPSG/epsg.db"),
                                      "Unable to open working EPSG_DB: no database",
                                      "Unable to read projected CRS from EPSG database",
                                      "Unable to read base geographic CRS from EPSG database",
                                      "Unable to find WGS84 CRS",
                                  }));
}

TEST(EPSG_ModuleData, OpensTheUsersDatabase) {
    const TempFolder folder;
    // The content is of no interest; the file makes the EPSG directory exist, in which the
    // database is to be created.
    folder.Write("EPSG/readme.txt", "");
    EPSG_ModuleData module(0, folder.Path());
    // With false a missing database is created and filled, whereas the test above passes true and
    // gets a plain refusal.
    ASSERT_TRUE(module.OpenUserDb(false)) << module.GetErrorText();
    EXPECT_TRUE(module.GetUserDb()->DAO<UOM>().Exists(9001)) << "filled with the base tables";
    EXPECT_TRUE(module.GetUserDb()->IsWritable());

    // Another program may be in the middle of a change.
    DB::SQLite other(folder.Path("EPSG/epsg_user_v10.db"));
    // Takes SQLite's write lock at once instead of at the first change. Other connections can
    // still read but not write, so the second module must open the database without having to
    // write. The lock lasts until the end of the test, since locals are destroyed in reverse order
    // and `second` goes first.
    other.Execute("begin immediate");
    EPSG_ModuleData second(0, folder.Path());
    EXPECT_TRUE(second.OpenUserDb(false)) << second.GetErrorText();
    EXPECT_TRUE(second.GetUserDb()->DAO<UOM>().Exists(9001));
}

TEST(EPSG_ModuleData, SaysWhenTheUsersDatabaseIsDamaged) {
    const TempFolder folder;
    const std::string file = "EPSG/epsg_user_v10.db";
    folder.Write("EPSG/readme.txt", "");
    // The module is a temporary, so it's gone before the file's bytes are read.
    ASSERT_TRUE(EPSG_ModuleData(0, folder.Path()).OpenUserDb(false));
    std::string bytes = folder.Read(file);
    constexpr std::size_t PageSize = 4096;
    // Keeps the first 3 * 4096 = 12288 bytes and overwrites the rest. The file has to be longer
    // than that, or the range to fill would be invalid.
    const std::size_t schema = 3 * PageSize; // the tables' definitions are still there
    std::fill(bytes.begin() + schema, bytes.end(), 'x');
    folder.Write(file, bytes);
    EPSG_ModuleData module(0, folder.Path());
    EXPECT_FALSE(module.OpenUserDb(false));
    EXPECT_FALSE(module.GetUserDb());
    // Part of SQLite's own message for a corrupt database file.
    EXPECT_NE(module.GetErrorText().find("malformed"), std::string::npos) << module.GetErrorText();
    // The damaged file must stay byte for byte as it was; replacing it by a new one would destroy
    // what could still be recovered.
    EXPECT_EQ(folder.Read(file), bytes);
}

TEST(EPSG_ModuleData, ConvertsFromItsGridToWGS84AndBack) {
    for (const bool isFromWGS84 : {false, true}) {
        SCOPED_TRACE(isFromWGS84);
        // Stored from WGS 84, the same shift has the opposite values: 87, 98 and 121 instead of
        // -87, -98 and -121. Both rounds must therefore give the same results.
        const double sign = isFromWGS84 ? -1 : 1;
        const auto working = MakeED50(9603, isFromWGS84,
                                      {{8605, -87 * sign, 9001}, {8606, -98 * sign, 9001}, {8607, -121 * sign, 9001}});
        EPSG_ModuleData module(0, "");
        ASSERT_TRUE(module.OpenWorkingDb(working.get()));
        ASSERT_TRUE(module.LoadCoordinateObjects()) << module.GetErrorText();
        std::string errorText;
        ASSERT_TRUE(module.SetProjectedCRS(23032, errorText)) << errorText;
        double latitude = 0;
        double longitude = 0;
        // An easting of 500000 is the false easting, so the point lies on the zone's central
        // meridian, 9 degrees east, at about 54 degrees north.
        ASSERT_TRUE(module.GetProjection()->GridToGeographic(500000, 6000000, latitude, longitude));
        const double ed50Latitude = latitude;
        const double ed50Longitude = longitude;
        const auto toWGS84 = module.CreateTransformationToWGS84();
        const auto fromWGS84 = module.CreateTransformationFromWGS84();
        // With false the operation has to run from WGS 84 back to the base CRS: below it's given
        // the WGS 84 point and must agree exactly with fromWGS84.
        const auto chain = module.CreateOperationToWGS84(false);
        ASSERT_TRUE(toWGS84 && fromWGS84 && chain) << module.GetErrorText();
        ASSERT_TRUE(toWGS84->TransformLatLon(latitude, longitude));
        // Latitudes are in radians, so multiplying by an earth radius of 6.37e6 m gives metres:
        // the point moves about 75.6 m to the south.
        EXPECT_NEAR((latitude - ed50Latitude) * 6.37e6, -75.6, 0.5) << "by Molodensky's abridged formula";
        // The transformations change their arguments in place, so the second way back needs its
        // own copy of the WGS 84 point.
        double sameLatitude = latitude;
        double sameLongitude = longitude;
        ASSERT_TRUE(fromWGS84->TransformLatLon(latitude, longitude));
        ASSERT_TRUE(chain->Transform(sameLatitude, sameLongitude));
        EXPECT_NEAR(latitude, ed50Latitude, 1e-9);
        EXPECT_NEAR(longitude, ed50Longitude, 1e-9);
        EXPECT_EQ(sameLatitude, latitude);
        EXPECT_EQ(sameLongitude, longitude);
        EXPECT_EQ(module.GetTransformationParameters(), (Domain::Rot7Parms{-87, -98, -121, 0, 0, 0, 0}));

        // A failed change doesn't keep the earlier choice: 23032 was set, but afterwards the
        // lowest code, 23031, is in use. The error text stays empty, so only the return value
        // tells of the failure.
        EXPECT_FALSE(module.SetProjectedCRS(1, errorText));
        EXPECT_EQ(errorText, "");
        EXPECT_EQ(module.GetProjectedCRSCode(), 23031);
    }
}

TEST(EPSG_ModuleData, GivesTheShiftToWGS84AsPositionVector) {
    // Half a turn has 180 * 3600 = 648000 arc-seconds.
    constexpr double ArcSecond = 3.14159265358979 / 648000;
    const std::vector<Parameter> parameters = {{8605, 10, 9001}, {8606, 20, 9001}, {8607, 30, 9001}, {8608, 1, 9104},
                                               {8609, 2, 9104},  {8610, 3, 9104},  {8611, 4, 9202}};
    // `sign` applies to the translations and the scale, `rotationSign` to the rotations, because
    // the two rotation conventions differ in the latter alone. value() throws when there are no
    // parameters, which fails the test too.
    const auto expect = [](const EPSG_DB &database, int sign, int rotationSign) {
        const Domain::Rot7Parms found = ShiftToWGS84(database, 23031).value();
        EXPECT_NEAR(found.dx, sign * 10, 1e-9);
        EXPECT_NEAR(found.dz, sign * 30, 1e-9);
        EXPECT_NEAR(found.rx, rotationSign * ArcSecond, 1e-15);
        EXPECT_NEAR(found.rz, rotationSign * 3 * ArcSecond, 1e-15);
        EXPECT_NEAR(found.scale, sign * 4, 1e-9) << "ppm";
    };
    // 9607 turns the opposite way to 9606, so its rotations change sign to become a position
    // vector. An operation stored from WGS 84 has all seven signs changed, which for 9607 brings
    // the rotations back to plus. This is a plain change of sign: an exact inverse would also
    // scale the 10 m by 4 ppm, a difference of 4e-5 m that the tolerance of 1e-9 doesn't allow.
    expect(*MakeED50(9606, false, parameters), 1, 1);
    expect(*MakeED50(9607, false, parameters), 1, -1);
    expect(*MakeED50(9606, true, parameters), -1, -1);
    expect(*MakeED50(9607, true, parameters), -1, 1);

    // About an evaluation point: the seven parameters must do the same to a point.
    std::vector<Parameter> ten = parameters;
    ten.insert(ten.end(), {{8617, 3500000, 9001}, {8618, 500000, 9001}, {8667, 5300000, 9001}});
    const Domain::Rot7Parms folded = ShiftToWGS84(*MakeED50(1063, false, ten), 23031).value();
    // The point lies 1000 m from the evaluation point along x. Scale and rotations act on that
    // distance alone, so beside the translations they add 1000 * 4e-6 = 0.004 m in x, about 0.0145
    // m in y and -0.0097 m in z.
    const double x = 3500000 + 1000;
    const double y = 500000;
    const double z = 5300000;
    const double m = 1 + folded.scale * 1e-6;
    // The left side applies the seven parameters to the full geocentric coordinates. The
    // translations found must therefore make up for turning and scaling about the earth's centre
    // instead of the evaluation point.
    EXPECT_NEAR(folded.dx + m * (x - folded.rz * y + folded.ry * z), x + 10 + 1000 * 4e-6, 1e-6);
    EXPECT_NEAR(folded.dy + m * (folded.rz * x + y - folded.rx * z), y + 20 + 1000 * 3 * ArcSecond, 1e-6);
    EXPECT_NEAR(folded.dz + m * (-folded.ry * x + folded.rx * y + z), z + 30 - 1000 * 2 * ArcSecond, 1e-6);
}

TEST(EPSG_ModuleData, TellsNoShiftFromOneThatSevenParametersCannotDescribe) {
    // A CRS that counts from Paris, and its way to WGS 84: over ED50, with that one's shift.
    constexpr int Paris = 4807;
    constexpr int ParisGrid = 27572;
    // Copies ED50 and its zone 31 under the Paris codes and joins them to WGS 84 by chain 8094:
    // first 1763 from Paris to ED50, then 1133 from MakeED50. With `shiftTwice` the first step
    // repeats the shift instead of only turning the longitude.
    const auto viaED50 = [](int methodCode, bool isFromWGS84, const std::vector<Parameter> &shift, bool shiftTwice) {
        auto database = MakeED50(methodCode, isFromWGS84, shift);
        auto &operations = database->DAO<CoordOp>();
        auto paris = std::make_unique<CoordRefSys>(*database->DAO<CoordRefSys>().GetByCode(4230));
        paris->code = Paris;
        EXPECT_TRUE(database->DAO<CoordRefSys>().Add(std::move(paris)));
        auto grid = std::make_unique<CoordRefSys>(*database->DAO<CoordRefSys>().GetByCode(23031));
        grid->code = ParisGrid;
        grid->baseCRSCode = Paris;
        EXPECT_TRUE(database->DAO<CoordRefSys>().Add(std::move(grid)));
        auto rotation = std::make_unique<CoordOp>();
        rotation->code = 1763;
        rotation->type = CoordOpType::Transformation;
        rotation->sourceCRSCode = Paris;
        rotation->targetCRSCode = 4230;
        rotation->methodCode = shiftTwice ? methodCode : 9601;
        AddParameters(*rotation, shiftTwice ? shift : std::vector<Parameter>{{8602, 2.5969213, 9105}});
        EXPECT_TRUE(operations.Add(std::move(rotation)));
        auto chain = std::make_unique<CoordOp>();
        chain->code = 8094;
        chain->type = CoordOpType::ConcatenatedOperation;
        chain->sourceCRSCode = Paris;
        chain->targetCRSCode = 4326;
        chain->steps = {operations.GetByCode(1763), operations.GetByCode(1133)};
        EXPECT_TRUE(operations.Add(std::move(chain)));
        // Empties what was cached while rows were still being added, before the module reads them.
        database->ClearCaches();
        return ShiftToWGS84(*database, ParisGrid);
    };
    const std::vector<Parameter> shift = {{8605, -168, 9001}, {8606, -60, 9001}, {8607, 320, 9001}};
    // The same shift with each sign changed, as an operation from WGS 84 states it; reversing that
    // step must lead to `expected` again.
    const std::vector<Parameter> back = {{8605, 168, 9001}, {8606, 60, 9001}, {8607, -320, 9001}};
    const Domain::Rot7Parms expected = {-168, -60, 320, 0, 0, 0, 0};
    EXPECT_EQ(viaED50(9603, false, shift, false), expected);
    EXPECT_EQ(viaED50(9603, true, back, false), expected) << "a step that is listed the wrong way round";
    EXPECT_EQ(viaED50(9603, false, shift, true), std::nullopt) << "two shifts";
    EXPECT_EQ(viaED50(9615, false, {}, false), std::nullopt) << "by a grid";
    EXPECT_EQ(ShiftToWGS84(*MakeED50(9615, false, {}), 23031), std::nullopt) << "by a grid";
    EXPECT_EQ(ShiftToWGS84(*MakeED50(9603, false, {}), 23031), std::nullopt) << "without values";
    EXPECT_EQ(ShiftToWGS84(*MakeED50(9603, false, {{8605, -87, 9001}}), 23031), std::nullopt) << "with some of them";

    const auto database = MakeED50(9603, false, shift);
    auto grid = std::make_unique<CoordRefSys>(*database->DAO<CoordRefSys>().GetByCode(23031));
    // This grid is based on WGS 84 itself. The ED50 shift in the same database must not be applied
    // to it, and the answer is a set of zeros, not a missing value: no shift is needed, as opposed
    // to one that can't be described.
    grid->code = 32631;
    grid->baseCRSCode = 4326;
    ASSERT_TRUE(database->DAO<CoordRefSys>().Add(std::move(grid)));
    database->ClearCaches();
    EXPECT_EQ(ShiftToWGS84(*database, 32631), Domain::Rot7Parms());
}
