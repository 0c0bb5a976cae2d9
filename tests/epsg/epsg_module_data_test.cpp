#include "epsg/epsg_module_data.h"
#include "foundation/sqlite.h"
#include "tests/support/temp_folder.h"

#include <memory>
#include <string>

#include <gtest/gtest.h>

using namespace Domain::EPSG;

namespace {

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

} // namespace

TEST(EPSG_ModuleData, FindsItsCRSsAndTheWayToWGS84) {
    const auto working = EPSG_DB::NewWorkingDB("");
    working->EnsureWGS84Definitions(false);
    AddCRS(*working, 4230, "ED50", CRSKind::Geographic2D);
    AddCRS(*working, 23031, "ED50 / UTM zone 31N", CRSKind::Projected, 4230);
    AddCRS(*working, 23032, "ED50 / UTM zone 32N", CRSKind::Projected, 4230);
    AddCRS(*working, 9057, "WGS 84 (G1762)", CRSKind::Geographic2D);
    AddCRS(*working, 40000, "WGS84", CRSKind::Geographic2D);
    AddOperation(*working, 1612, CoordOpType::Transformation, 4326, 4230);
    AddOperation(*working, 1613, CoordOpType::Transformation, 4230, 4326);
    AddOperation(*working, 16031, CoordOpType::Conversion, 0, 0, 9807);
    AddOperation(*working, 15592, CoordOpType::Conversion, 4327, 4326, 9659);

    EPSG_ModuleData module(23032, "");
    module.DisablePopulate();
    ASSERT_TRUE(module.OpenWorkingDb(working.get()));
    EXPECT_TRUE(module.LoadProjectedCRS());
    EXPECT_TRUE(module.LoadWGS84());
    EXPECT_EQ(module.GetProjectedCRS()->code, 23032);
    EXPECT_EQ(module.GetBaseGeographicCRS()->code, 4230);
    EXPECT_EQ(module.GetWGS84Geographic2D()->code, 4326) << "neither a single realization nor a user's copy";
    EXPECT_FALSE(module.GetWGS84Geographic3D());
    EXPECT_EQ(module.GetTransformations().size(), 3U);
    EXPECT_EQ(module.FindTransformationToWGS84()->code, 1612);
    EXPECT_EQ(module.FindGeographic3DTo2DOperation()->code, 15592);
    EXPECT_FALSE(module.HasErrors()) << module.GetErrorText();

    EPSG_ModuleData other(1, "");
    other.DisablePopulate();
    ASSERT_TRUE(other.OpenWorkingDb(working.get()));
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
    const auto working = EPSG_DB::NewWorkingDB("");
    EXPECT_TRUE(module.OpenWorkingDb(working.get()));
    EXPECT_FALSE(module.LoadProjectedCRS());
    EXPECT_FALSE(module.LoadWGS84());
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
    folder.Write("EPSG/readme.txt", "");
    EPSG_ModuleData module(0, folder.Path());
    ASSERT_TRUE(module.OpenUserDb(false)) << module.GetErrorText();
    EXPECT_TRUE(module.GetUserDb()->DAO<UOM>().Exists(9001)) << "filled with the base tables";
    EXPECT_TRUE(module.GetUserDb()->IsWritable());
}
