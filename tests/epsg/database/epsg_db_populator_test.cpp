/*
 * Checks what EPSG_DB_Populator writes into a fresh working database, and that a failed run leaves
 * nothing behind. The first test records the notices of the run with an observer and then reads
 * sample rows back through the DAOs. The second provokes a key clash, expects the exception and
 * repeats the run on the same database.
 */
#include "epsg/database/epsg_db.h"
#include "epsg/database/epsg_db_populator.h"
#include "foundation/sqlite/sqlite.h"

#include <string>
#include <vector>

#include <gtest/gtest.h>

using namespace Domain::EPSG;

namespace {

struct Notices final : EPSG_DB_Observer {
    void OnEntityTypeChanged(EntityType type) override { texts.emplace_back(EntityTypeName(type)); }
    void OnAllChanged() override { texts.emplace_back("all"); }
    void OnClosing() override {}
    std::vector<std::string> texts;
};

} // namespace

TEST(EPSG_DB_Populator, GivesUsersWhatTheyBuildCRSsFrom) {
    const auto db = EPSG_DB::NewWorkingDB("");
    Notices notices;
    db->AddObserver(notices);
    EPSG_DB_Populator(*db).PopulateBaseTables();
    // However many tables are filled, observers hear of it once.
    EXPECT_EQ(notices.texts, std::vector<std::string>{"all"});
    // The observer dies before the database, which still tells its observers when it closes.
    db->RemoveObserver(notices);

    const CoordSys *system = db->DAO<CoordSys>().GetByCode(4400);
    ASSERT_TRUE(system);
    const CoordAxis *northing = db->DAO<CoordAxis>().GetAxisByOrder(4400, 2);
    ASSERT_TRUE(northing && northing->axisName && northing->uom);
    EXPECT_EQ(northing->axisName->name, "Northing");
    EXPECT_EQ(northing->uom->name, "metre");
    const CoordOpMethod *method = db->DAO<CoordOpMethod>().GetByCode(9606);
    ASSERT_TRUE(method);
    ASSERT_EQ(method->parameters.size(), 7U);
    EXPECT_EQ(method->parameters[0].name, "X-axis translation");
    EXPECT_TRUE(method->parameters[6].signReversal);
    EXPECT_EQ(method->metaData.DataSourceVersion(), "12.047");
    EXPECT_TRUE(method->metaData.revisionDate.IsNone());
}

// The code of an axis that is still missing is taken, so its row is refused.
TEST(EPSG_DB_Populator, LeavesNoHalfFilledTables) {
    const auto db = EPSG_DB::NewWorkingDB("");
    db->GetSQLite()->Execute("insert into epsg_coordinateaxis values (3, 33000, 9906, 'east', 'E', 9001, 1)");
    EXPECT_THROW(EPSG_DB_Populator(*db).PopulateBaseTables(), DB::SQLiteException);
    // The one row left is the one inserted by hand, so all axes written before the clash were
    // taken back.
    EXPECT_EQ(db->GetSQLite()->ExecuteScalar("select count(*) from epsg_coordinateaxis"), 1);

    // The database still takes changes.
    db->GetSQLite()->Execute("delete from epsg_coordinateaxis");
    EPSG_DB_Populator(*db).PopulateBaseTables();
    EXPECT_EQ(db->GetSQLite()->ExecuteScalar("select count(*) from epsg_coordinateaxis"), 297);
}
