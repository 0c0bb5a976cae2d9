/*
 * Checks the rows that SeedBaseTables writes into an EPSG schema: how many there are, whether they
 * refer to each other correctly, some known values, and how they get on with rows already present.
 * Each test starts from its own empty in-memory database and calls the seeding itself, because one
 * of them has to insert a user's rows beforehand. The last test compares the seed with a reference
 * database and is skipped unless an environment variable names one.
 */
#include "epsg/database/epsg_schema.h"
#include "epsg/seeds/base_tables.h"
#include "foundation/sqlite/sqlite.h"

#include <cstdlib>
#include <string>

#include <gtest/gtest.h>

using Domain::EPSG::SeedBaseTables;

namespace {

// GoogleTest creates a new fixture for each test, so no rows carry over from one to the next.
class BaseTables : public testing::Test {
  protected:
    // The schema has to exist before any seeding. The member db is initialized before this body
    // runs, although it is declared further down.
    BaseTables() { db.ExecuteScript(Domain::EPSG::EPSGSchemaScript()); }

    int Number(const std::string &sql) { return db.ExecuteScalar(sql); }
    std::string Text(const std::string &sql) {
        const auto row = db.Query(sql);
        // A missing row becomes a readable text, so the comparison fails with "no row" instead of
        // reading from an empty result.
        return row ? row->GetString(0) : "no row";
    }

    DB::SQLite db{":memory:"};
};

} // namespace

TEST_F(BaseTables, FillAnEmptyDatabaseOnce) {
    SeedBaseTables(db);
    EXPECT_EQ(Number("select count(*) from epsg_coordinateaxis"), 297);
    // More systems have axes (141) than have a row of their own (115, below). Axes without a
    // coordinate system row are therefore expected, and FitTogether does not count them as strays.
    EXPECT_EQ(Number("select count(distinct coord_sys_code) from epsg_coordinateaxis"), 141);
    EXPECT_EQ(Number("select count(*) from epsg_coordinateaxisname"), 36);
    EXPECT_EQ(Number("select count(*) from epsg_coordoperationmethod"), 45);
    EXPECT_EQ(Number("select count(*) from epsg_coordoperationparam"), 85);
    EXPECT_EQ(Number("select count(*) from epsg_coordinatesystem"), 115);
    EXPECT_EQ(Number("select count(*) from epsg_unitofmeasure"), 95);
    EXPECT_EQ(Number("select count(*) from epsg_coordoperationparamusage"), 333);

    // SQLite's total_changes() counts the rows inserted, updated or deleted since the connection
    // was opened. An equal figure after the second call shows that it wrote nothing, not even the
    // same values again, which row counts could not tell.
    const int changes = Number("select total_changes()");
    SeedBaseTables(db);
    EXPECT_EQ(Number("select total_changes()"), changes);
}

TEST_F(BaseTables, FitTogether) {
    SeedBaseTables(db);
    // Each entry is the rest of a "select count(*) from" statement that finds rows breaking one
    // rule, so 0 is the right answer. Parameters are checked in both directions: a usage needs its
    // parameter, and a parameter must be used by some method.
    const std::string strays[] = {
        "epsg_coordinateaxis where coord_axis_name_code not in (select coord_axis_name_code from "
        "epsg_coordinateaxisname)",
        "epsg_coordinateaxis where uom_code <> 0 and uom_code not in (select uom_code from epsg_unitofmeasure)",
        "epsg_coordinatesystem s where dimension <> "
        "(select count(*) from epsg_coordinateaxis a where a.coord_sys_code = s.coord_sys_code)",
        "epsg_unitofmeasure where target_uom_code not in (select uom_code from epsg_unitofmeasure)",
        "epsg_coordoperationparamusage where parameter_code not in (select parameter_code from "
        "epsg_coordoperationparam)",
        "epsg_coordoperationparam where parameter_code not in (select parameter_code from "
        "epsg_coordoperationparamusage)",
    };
    for (const std::string &stray : strays) {
        EXPECT_EQ(Number("select count(*) from " + stray), 0) << stray;
    }
    // An axis without a unit has code 0, which the check above leaves out. Fixing their number
    // keeps that exception from hiding axes that lost their unit by mistake.
    EXPECT_EQ(Number("select count(*) from epsg_coordinateaxis where uom_code = 0"), 4);
    EXPECT_EQ(Number("select count(*) from epsg_coordoperationparamusage where param_sign_reversal = 'Yes'"), 202);
}

// The US survey foot is 12/39.37 m, the link a hundredth of a chain of 66 feet, and so on.
TEST_F(BaseTables, HoldPublishedFacts) {
    SeedBaseTables(db);
    // Gives the size of a unit in its target unit. The unit must exist, as the row is read
    // straight away.
    const auto factor = [this](int unit) {
        return db.Query("select factor_b / factor_c from epsg_unitofmeasure where uom_code = " + std::to_string(unit))
            ->GetDouble(0);
    };
    EXPECT_DOUBLE_EQ(factor(9003), 1200.0 / 3937.0);
    EXPECT_DOUBLE_EQ(factor(9098), 66 * 0.3048 / 100);
    // Related units are compared with each other, so the check holds for whatever length the base
    // of the family has.
    EXPECT_DOUBLE_EQ(factor(9041), factor(9040) / 3);
    EXPECT_DOUBLE_EQ(factor(9042), factor(9041) * 66);
    // Half a circle is 648000 arc-seconds, so the product must give back the dataset's value of
    // pi. The small tolerance allows for rounding in the division and multiplication.
    EXPECT_NEAR(factor(9104) * 648000, 3.14159265358979, 1e-14);
    EXPECT_DOUBLE_EQ(factor(9205) * 2, factor(9204));
    EXPECT_EQ(Text("select coord_axis_orientation from epsg_coordinateaxis where coord_axis_code = 21"),
              "North along 160\u00B0E");
    // group_concat joins rows as they arrive, so the inner query sorts them first.
    EXPECT_EQ(Text("select group_concat(parameter_code) from (select parameter_code from epsg_coordoperationparamusage "
                   "where coord_op_method_code = 9802 order by sort_order)"),
              "8821,8822,8823,8824,8826,8827");
}

TEST_F(BaseTables, LeaveTheUsersRowsAlone) {
    // The user's rows go in before the seeding and clash with it on purpose: an axis in a built-in
    // system, a unit and a method under built-in codes, and parameter lists for two built-in
    // methods and for the user's own method 36000.
    db.ExecuteScript("insert into epsg_coordinateaxis values (1, 4400, 9906, 'east', 'X', 9001, 1);"
                     "insert into epsg_unitofmeasure values (9002, 'my foot', 'length', 9001, 0.3, 1, '', '', 'USER', "
                     "'2024-03-05', '', 1);"
                     "insert into epsg_coordoperationmethod values (9807, 'my TM', 0, '', '', '', '', 'USER', "
                     "'2024-03-05', '', 0);"
                     "insert into epsg_coordoperationparamusage values (9807, 8801, 2, 'Yes'), (9807, 8611, 1, 'Yes'), "
                     "(9659, 8801, 1, 'No'), (36000, 8801, 1, 'No');");
    SeedBaseTables(db);
    EXPECT_EQ(Text("select group_concat(coord_axis_abbreviation) from epsg_coordinateaxis where coord_sys_code = 4400"),
              "X");
    // One less than in an empty database: system 4400 keeps the user's single axis and does not
    // get its two built-in ones, 297 - 2 + 1 = 296. Filling in the missing axis would have mixed
    // two definitions.
    EXPECT_EQ(Number("select count(*) from epsg_coordinateaxis"), 296);
    EXPECT_EQ(Text("select unit_of_meas_name from epsg_unitofmeasure where uom_code = 9002"), "my foot");
    EXPECT_EQ(Text("select coord_op_method_name from epsg_coordoperationmethod where coord_op_method_code = 9807"),
              "my TM");

    // The parameter lists of the built-in methods are those that the program computes with.
    EXPECT_EQ(Text("select group_concat(parameter_code || param_sign_reversal) from (select * from "
                   "epsg_coordoperationparamusage where coord_op_method_code = 9807 order by sort_order)"),
              "8801No,8802No,8805No,8806No,8807No");
    // The parameter list given to 9659 is removed, and the one for 9807 above is replaced, while
    // the user's name for 9807 stays. The list of method 36000, which is not built in, is kept.
    EXPECT_EQ(Number("select count(*) from epsg_coordoperationparamusage where coord_op_method_code = 9659"), 0);
    EXPECT_EQ(Number("select count(*) from epsg_coordoperationparamusage where coord_op_method_code = 36000"), 1);
}

// Entities are compared with the reference database, so a seed row must not differ from it.
TEST_F(BaseTables, AgreeWithThePublishedDataset) {
    const char *path = std::getenv("TARVOMI_EPSG_DB");
    // An empty variable counts as unset. GTEST_SKIP leaves the test at once, so nothing below runs
    // without a path.
    if (!path || !*path) {
        GTEST_SKIP() << "TARVOMI_EPSG_DB names no reference database";
    }
    SeedBaseTables(db);
    // The path is bound as a parameter, so quotes or other special characters in it need no
    // escaping. The attached file is then reached under the schema name reference, and the seeded
    // tables as main.
    DB::SQLiteQuery attach = db.Prepare("attach database ? as reference");
    attach.Bind(path);
    db.ExecuteQuery(attach);
    // Only the columns listed are compared. Where the two databases may store the same fact
    // differently, both sides are brought to one form: ifnull turns a missing unit or factor into
    // 0, and lower ignores the case of the type.
    const std::pair<std::string, std::string> facts[] = {
        {"epsg_coordinateaxis", "coord_axis_code, coord_sys_code, coord_axis_name_code, coord_axis_orientation, "
                                "coord_axis_abbreviation, ifnull(uom_code, 0), coord_axis_order"},
        {"epsg_coordinateaxisname", "coord_axis_name_code, coord_axis_name"},
        {"epsg_coordoperationmethod", "coord_op_method_code, coord_op_method_name, reverse_op"},
        {"epsg_coordoperationparam", "parameter_code, parameter_name"},
        {"epsg_coordoperationparamusage", "coord_op_method_code, parameter_code, sort_order, param_sign_reversal"},
        {"epsg_coordinatesystem", "coord_sys_code, coord_sys_name, lower(coord_sys_type), dimension, deprecated"},
        {"epsg_unitofmeasure", "uom_code, unit_of_meas_name, unit_of_meas_type, target_uom_code, ifnull(factor_b, 0), "
                               "ifnull(factor_c, 0), deprecated"},
    };
    for (const auto &[table, columns] : facts) {
        // "except" leaves the seed rows that have no identical row in the reference. It works in
        // one direction only: rows that the reference has beyond the seed are not reported.
        const std::string difference =
            "select " + columns + " from main." + table + " except select " + columns + " from reference." + table;
        // The message shows the first column of the first differing row, usually its code.
        // GoogleTest evaluates it only when the check fails.
        EXPECT_EQ(Number("select count(*) from (" + difference + ")"), 0) << table << ": " << Text(difference);
    }
}
