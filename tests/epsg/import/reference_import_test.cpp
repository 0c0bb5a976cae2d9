#include "epsg/database/epsg_db.h"
#include "epsg/import/dataset_reader.h"
#include "epsg/import/reference_import.h"
#include "epsg/transformations/coordinate_transformation.h"
#include "foundation/app_constants.h"
#include "foundation/sqlite/sqlite.h"
#include "tests/support/full_disk.h"
#include "tests/support/temp_folder.h"
#include "tests/support/zip_file.h"

#include <filesystem>
#include <string>
#include <utility>
#include <vector>

#include <gtest/gtest.h>

using Domain::EPSG::ReferenceImport;

namespace {

constexpr char Target[] = "EPSG/epsg_v10.db";

// The errors of a whole run, empty for success.
std::string Import(const TempFolder &folder, const std::string &source = {}) {
    ReferenceImport import(folder.Path(), source);
    import.RunToEnd();
    return import.GetErrorText();
}

std::string Row(DB::SQLite &db, const std::string &sql) {
    auto row = db.Query(sql);
    std::string text;
    if (row) {
        do {
            for (int i = 0; i < row->ColumnCount(); ++i) {
                text += (text.empty() ? "" : " ") + row->GetString(i);
            }
        } while (row->Next());
    }
    return text;
}

std::string Projection(DB::SQLite &db, int crs) {
    return Row(db, "select v.parameter_code || '=' || v.parameter_value || ':' || v.uom_code "
                   "from epsg_coordinatereferencesystem c join epsg_coordoperationparamvalue v "
                   "on v.coord_op_code = c.projection_conv_code join epsg_coordoperationparamusage u "
                   "on u.coord_op_method_code = v.coord_op_method_code and u.parameter_code = v.parameter_code "
                   "where c.coord_ref_sys_code = " +
                       std::to_string(crs) + " order by u.sort_order");
}

// The publisher's scripts, cut down to WGS 84 / UTM zone 31N and what it needs.
constexpr char TableScript[] = R"sql(
CREATE TABLE epsg_coordinatereferencesystem ( coord_ref_sys_code INTEGER NOT NULL, coord_ref_sys_name VARCHAR(80),
    coord_ref_sys_kind VARCHAR(24), coord_sys_code INTEGER, datum_code INTEGER, base_crs_code INTEGER,
    projection_conv_code INTEGER, data_source VARCHAR(40), revision_date DATE, show_crs SMALLINT, deprecated SMALLINT );
)sql";
constexpr char DataScript[] = R"sql(
INSERT INTO epsg_alias VALUES ( 1, 'epsg_datum', 6326, 7301, 'WGS84', '' );
INSERT INTO epsg_coordinateaxis VALUES ( 1, 4400, 9906, 'east', 'E', 9001, 1 );
INSERT INTO epsg_coordinateaxisname VALUES ( 9906, 'Easting', Null, Null, Null, 'EPSG', '2000-03-07', Null, 0 );
INSERT INTO epsg_coordinatereferencesystem VALUES ( 4326, 'WGS 84', 'geographic 2D', 6422, 6326, Null, Null, 'EPSG',
    '2022-11-29', 1, 0 );
INSERT INTO epsg_coordinatereferencesystem VALUES ( 32631, 'WGS 84 / UTM zone 31N', 'projected', 4400, Null, 4326,
    16031, 'EPSG', '2022-12-12', 1, 0 );
INSERT INTO epsg_coordinatesystem VALUES ( 4400, 'E,N', 'Cartesian', 2, Null, Null, 'EPSG', '2000-03-07', Null, 0 );
INSERT INTO epsg_coordoperation VALUES ( 16031, 'UTM zone 31N', 'conversion', Null, Null, Null, Null, Null, Null, Null,
    9807, Null, Null, Null, Null, 'EPSG', '1995-12-02', Null, 1, 0 );
INSERT INTO epsg_coordoperationmethod VALUES ( 9807, 'Transverse Mercator', 1, 'one
two', Null, Null, Null, 'EPSG', '2016-12-15', Null, 0 );
INSERT INTO epsg_coordoperationparam VALUES ( 8802, 'Longitude of natural origin', Null, Null, 'EPSG', '1996-09-18',
    Null, 0 );
INSERT INTO epsg_coordoperationparamusage VALUES ( 9807, 8802, 2, 'No' );
INSERT INTO epsg_coordoperationparamvalue VALUES ( 16031, 9807, 8802, 3, Null, 9102 );
INSERT INTO epsg_coordoperationpath VALUES ( 8046, 1147, 1 );
INSERT INTO epsg_datum VALUES ( 6326, 'World Geodetic System 1984 ensemble', 'ensemble', Null, Null, Null, Null, Null,
    Null, Null, Null, 'EPSG', '2024-03-06', Null, 0, Null, Null, Null, Null );
INSERT INTO epsg_datumensemblemember VALUES ( 6326, 1152, 1 );
INSERT INTO epsg_ellipsoid VALUES ( 7030, 'WGS 84', 6378137, 9001, 298.257223563, Null, 1, Null, Null, 'EPSG',
    '2015-11-25', Null, 0 );
INSERT INTO epsg_extent VALUES ( 1262, 'World', 'World.', -90, -180, 90, 180, Null, Null, Null, Null, Null, Null, Null,
    Null, Null, Null, Null, 'EPSG', '2002-07-01', Null, 0 );
INSERT INTO epsg_primemeridian VALUES ( 8901, 'Greenwich', 0, 9102, Null, Null, 'EPSG', '2016-12-15', Null, 0 );
INSERT INTO epsg_scope VALUES ( 1183, 'Horizontal component of 3D system.', Null, Null, 'EPSG', '2020-03-14', Null, 0 );
INSERT INTO epsg_unitofmeasure VALUES ( 9001, 'metre', 'length', 9001, 1, 1, Null, Null, 'EPSG', '2018-05-29',
    Null, 0 );
INSERT INTO epsg_usage VALUES ( 1, 'epsg_coordinatereferencesystem', 4326, 1262, 1183 );
INSERT INTO epsg_versionhistory VALUES ( 369, '2025-02-04', '11.031', 'Version 11.031', Null, '11.029' );
)sql";

} // namespace

TEST(ReferenceImport, BuildsTheDatabaseFromProj) {
    TempFolder folder;
    ASSERT_EQ(Import(folder), "");
    DB::SQLite db(folder.Path(Target), DB::OpenMode::ReadOnly);
    EXPECT_EQ(db.ExecuteScalar("pragma user_version"), 11);
    EXPECT_EQ(Row(db, "pragma integrity_check"), "ok");
    EXPECT_GT(db.ExecuteScalar("select count(*) from epsg_coordinatereferencesystem"), 6000);
    EXPECT_GT(db.ExecuteScalar("select count(*) from epsg_coordoperation where coord_op_type = 'transformation'"),
              2000);
    EXPECT_EQ(db.ExecuteScalar("select count(*) from sqlite_master where name = 'epsg_usage_index'"), 1);
    EXPECT_GT(Row(db, "select version_number from epsg_versionhistory"), "10");
    EXPECT_EQ(db.ExecuteScalar("select max(coord_ref_sys_code) from epsg_coordinatereferencesystem") / 33000, 0)
        << "no codes that belong to users";

    const std::pair<std::string, std::string> facts[] = {
        {"select coord_ref_sys_name, coord_ref_sys_kind, coord_sys_code, datum_code from "
         "epsg_coordinatereferencesystem "
         "where coord_ref_sys_code = 4326",
         "WGS 84 geographic 2D 6422 6326"},
        {"select semi_major_axis, inv_flattening, ellipsoid_shape from epsg_ellipsoid where ellipsoid_code = 7030",
         "6378137.0 298.257223563 1"},
        {"select ellipsoid_shape from epsg_ellipsoid where ellipsoid_code = 7048", "0"}, // a sphere
        {"select datum_name, datum_type, frame_reference_epoch, ellipsoid_code from epsg_datum where datum_code = 1152",
         "World Geodetic System 1984 (G730) dynamic geodetic 1994.0 7030"},
        {"select datum_type, ifnull(ellipsoid_code, 'none') from epsg_datum where datum_code = 6326", "ensemble none"},
        {"select datum_code from epsg_datumensemblemember where datum_ensemble_code = 6326 and datum_sequence = 2",
         "1152"},
        {"select coord_sys_code, base_crs_code from epsg_coordinatereferencesystem where coord_ref_sys_code = 27700",
         "4400 4277"},
        {"select cmpd_horizcrs_code, cmpd_vertcrs_code from epsg_coordinatereferencesystem where coord_ref_sys_code = "
         "7405",
         "27700 5701"},
        {"select reverse_op from epsg_coordoperationmethod where coord_op_method_code in (9615, 9661) order by "
         "coord_op_method_code",
         "1 0"},
        // OSGB36 to WGS 84, the shift of the oil industry
        {"select parameter_value from epsg_coordoperationparamvalue where coord_op_code = 1314 order by parameter_code",
         "446.448 -125.157 542.06 0.15 0.247 0.842 -20.489"},
        {"select param_value_file_ref from epsg_coordoperationparamvalue where coord_op_code = 1241 order by "
         "parameter_code",
         "conus.las conus.los"},
        {"select single_operation_code from epsg_coordoperationpath where concat_operation_code = 3896 order by "
         "op_path_step",
         "3895 1618"},
    };
    for (const auto &[sql, expected] : facts) {
        EXPECT_EQ(Row(db, sql), expected) << sql;
    }
    EXPECT_EQ(Projection(db, 32631), "8801=0.0:9102 8802=3.0:9102 8805=0.9996:9201 8806=500000.0:9001 8807=0.0:9001");
    EXPECT_EQ(Projection(db, 27700),
              "8801=49.0:9102 8802=-2.0:9102 8805=0.9996012717:9201 8806=400000.0:9001 8807=-100000.0:9001");
    // Angles of Lambert-93 come as degrees, minutes and seconds: 46.3 is 46 degrees 30 minutes.
    EXPECT_EQ(Projection(db, 2154), "8821=46.3:9110 8822=3.0:9110 8823=49.0:9110 8824=44.0:9110 8826=700000.0:9001 "
                                    "8827=6600000.0:9001");
}

TEST(ReferenceImport, AddsTheShiftOfTheNorthSea) {
    using namespace Domain::EPSG;
    TempFolder folder;
    ASSERT_EQ(Import(folder), "");
    const auto db = EPSG_DB::NewReferenceDB(folder.Path(Target), folder.Path());
    const auto shift = [&db](int code, std::pair<double, double> point) {
        std::string error;
        const auto transformation =
            CreateCoordinateTransformation(db->DAO<CoordOp>().GetByCode(code), false, error, "");
        EXPECT_TRUE(transformation && transformation->TransformLatLon(point.first, point.second)) << error;
        return point;
    };
    // The example of EPSG Guidance Note 7-2.
    const std::pair ed50((52 + 30.5 / 60) * App::DegToRad, 2 * App::DegToRad);
    const auto ed87 = shift(15753, ed50);
    EXPECT_NEAR((ed87.first - ed50.first) * App::RadToDeg, -3.12958e-6, 1e-11);
    EXPECT_NEAR((ed87.second - ed50.second) * App::RadToDeg, 9.80126e-6, 1e-11);
    EXPECT_NEAR(shift(8653, ed50).first, shift(1146, ed87).first, 1e-12);
    EXPECT_NEAR(shift(8653, ed50).second, shift(1146, ed87).second, 1e-12);

    DB::SQLite tables(folder.Path(Target), DB::OpenMode::ReadOnly);
    EXPECT_EQ(Row(tables,
                  "select coord_op_name, source_crs_code, target_crs_code, coord_op_accuracy, extent_code "
                  "from epsg_coordoperation join epsg_usage on object_code = coord_op_code "
                  "where object_table_name = 'epsg_coordoperation' and coord_op_code in (8653, 15753) order by 1"),
              "ED50 to ED87 (1) 4230 4231 1.0 2330 ED50 to WGS 84 (14) 4230 4326 1.5 2330");
}

TEST(ReferenceImport, ReadsThePublishersScripts) {
    TempFolder folder;
    folder.Write("scripts/PostgreSQL_Data_Script.sql", DataScript);
    folder.Write("scripts/PostgreSQL_Table_Script.sql", TableScript);
    folder.Write("scripts/readme.txt", "no SQL; it's text");
    WriteZipFile(folder.Path("epsg.zip"), {{"PostgreSQL_Data_Script.sql", DataScript},
                                           {"PostgreSQL_Table_Script.sql", TableScript},
                                           {"readme.txt", "no SQL; it's text"}});
    for (const std::string source : {"scripts", "epsg.zip"}) {
        ASSERT_EQ(Import(folder, folder.Path(source)), "") << source;
        DB::SQLite db(folder.Path(Target), DB::OpenMode::ReadOnly);
        EXPECT_EQ(Row(db, "select coord_ref_sys_name, base_crs_code, projection_conv_code, deprecated, show_crs "
                          "from epsg_coordinatereferencesystem where coord_ref_sys_code = 32631"),
                  "WGS 84 / UTM zone 31N 4326 16031 0 1");
        EXPECT_EQ(Projection(db, 32631), "8802=3.0:9102");
        EXPECT_EQ(Row(db, "select formula from epsg_coordoperationmethod"), "one\ntwo");
        EXPECT_EQ(Row(db, "select version_number, version_date from epsg_versionhistory"), "11.031 2025-02-04");
    }
}

TEST(ReferenceImport, KeepsTheOldDatabaseWhenTheSourceIsBroken) {
    TempFolder folder;
    folder.Write(Target, "old");
    const std::string script = DataScript;
    const std::string proj = [] {
        TempFolder copy;
        std::filesystem::copy_file("/usr/share/proj/proj.db", copy.Path("proj.db"));
        return copy.Read("proj.db");
    }();
    folder.Write("cut/data.sql", script.substr(0, script.find("'World.'") + 4));
    folder.Write("no tables/data.sql", script.substr(0, script.find("INSERT INTO epsg_usage")));
    folder.Write("twice/data.sql", std::string(TableScript) + DataScript + DataScript);
    folder.Write("nul/data.sql", std::string(TableScript) + DataScript + '\0' + "INSERT INTO epsg_alias VALUES (2);");
    folder.Write("empty/readme.txt", "");
    folder.Write("cut.db", proj.substr(0, proj.size() / 2));
    folder.Write("other.db", proj.substr(0, 100));
    folder.Write("text.zip", "no archive");

    const std::pair<std::string, std::string> cases[] = {
        {"cut", "data.sql, line"},
        {"no tables", "epsg_usage has no rows"},
        {"twice", "UNIQUE constraint failed"},
        {"nul", "a NUL byte"},
        {"empty", "no SQL scripts"},
        {"cut.db", "cut.db"},
        {"other.db", "other.db"},
        {"text.zip", "no SQL scripts"},
        {"missing.zip", "missing.zip"},
    };
    for (const auto &[source, expected] : cases) {
        const std::string error = Import(folder, folder.Path(source));
        EXPECT_NE(error.find(expected), std::string::npos) << source << ": " << error;
        EXPECT_LT(error.size(), 300U) << error;
        EXPECT_EQ(folder.Read(Target), "old") << source;
    }
}

TEST(ReferenceImport, LeavesNothingBehindWhenItStopsEarly) {
    TempFolder folder;
    {
        ReferenceImport cancelled(folder.Path());
        cancelled.Begin();
        cancelled.Step();
        cancelled.Step();
        cancelled.End();
        EXPECT_FALSE(cancelled.IsFinished());
    }
    EXPECT_TRUE(std::filesystem::is_empty(folder.Path("EPSG")));
    {
        const FullDisk disk(100'000);
        EXPECT_NE(Import(folder).find("Cannot write"), std::string::npos);
    }
    EXPECT_TRUE(std::filesystem::is_empty(folder.Path("EPSG")));
}

TEST(ReferenceImport, SaysWhenTheDatabasesFolderCannotBeMade) {
    TempFolder folder;
    folder.Write("EPSG", "a file");
    EXPECT_NE(Import(folder).find("Cannot make the folder"), std::string::npos);
}
