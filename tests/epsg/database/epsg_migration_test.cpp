/*
 * Checks that users' files of other data models are brought to model 11 without loss, even if the
 * process dies on the way. V9Script builds an old file; ExpectMigrated opens it, which sets off
 * the conversion, and compares the entities with the rows of the script. PowerCut replaces system
 * calls of SQLite, so that a forked child ends before a chosen write and the parent can go on with
 * what is left. The other tests cover read-only use, a backup that is already there, and files
 * that need no backup.
 */
#include "epsg/database/epsg_db.h"
#include "epsg/database/epsg_schema.h"
#include "foundation/files/file_utils.h"
#include "foundation/sqlite/sqlite.h"
#include "tests/support/temp_folder.h"

#include <filesystem>
#include <vector>

#include <gtest/gtest.h>
#include <sqlite3.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace Domain::EPSG;

namespace {

// A user's file of data model 9: two areas, a datum, an operation and three CRSs. The columns of the area table have
// other names than the program's, and the CRS table ends with `show_crs`, `deprecated`.
constexpr const char *V9Script = R"(
create table epsg_area (area_code integer primary key, area_name text, use text, s real, n real, w real, e real,
    polygon text, a2 text, a3 text, num integer, remarks text, source text, data text, rev date, change text, dep int);
insert into epsg_area values (46000, 'Block 7', 'Block 7 and around', 56.5, 58.25, 1.5, 3, null, 'NO', 'NOR', 578,
    'for the 2019 survey', null, 'USER', '2019-05-01', null, 0);
insert into epsg_area values (46001, 'Elsewhere', null, -10, 10, 170, -170, null, null, null, null, null, null, 'USER',
    '2019-05-01', null, 0);

create table epsg_datum (datum_code integer primary key, datum_name text not null, datum_type text not null,
    origin_description text, realization_epoch text, ellipsoid_code integer, prime_meridian_code integer,
    area_of_use_code integer not null, datum_scope text not null, remarks text, information_source text,
    data_source text not null, revision_date date not null, change_id text, deprecated integer not null);
insert into epsg_datum values (42000, 'Platform datum', 'geodetic', null, '1987', 7022, 8901, 46001, 'Drilling.', null,
    null, 'USER', '2019-05-01', null, 0);

create table epsg_coordoperation (coord_op_code integer primary key, coord_op_name text not null,
    coord_op_type text not null, source_crs_code integer, target_crs_code integer, coord_tfm_version text,
    coord_op_variant integer, area_of_use_code integer, coord_op_scope text, coord_op_accuracy real,
    coord_op_method_code integer, uom_code_source_coord_diff integer, uom_code_target_coord_diff integer, remarks text,
    information_source text, data_source text not null, revision_date date not null, change_id text,
    show_operation integer not null, deprecated integer not null);
insert into epsg_coordoperation values (35000, 'Our shift', 'transformation', 40000, 4326, null, 1, 46000, 'Seismic.',
    1, 9603, null, null, null, null, 'USER', '2019-05-01', null, 1, 0);

create table epsg_coordinatereferencesystem (coord_ref_sys_code integer primary key, coord_ref_sys_name text not null,
    area_of_use_code integer, coord_ref_sys_kind text not null, coord_sys_code integer, datum_code integer,
    base_crs_code integer, projection_conv_code integer, cmpd_horizcrs_code integer, cmpd_vertcrs_code integer,
    crs_scope text, remarks text, information_source text, data_source text not null, revision_date date not null,
    change_id text, show_crs integer not null, deprecated integer not null);
insert into epsg_coordinatereferencesystem values (40000, 'Platform', 46000, 'geographic 2D', 6422, 42000, 0, 0, 0, 0,
    'Seismic.', 'mind the "quotes"', null, 'USER', '2019-05-01', null, 1, 0);
insert into epsg_coordinatereferencesystem values (40001, 'Platform / UTM 31', 46000, 'projected', 4400, 0, 40000,
    16031, 0, 0, 'Drilling.', null, null, 'USER', '2019-05-01', null, 1, 0);
insert into epsg_coordinatereferencesystem values (40002, 'Ærø grid', null, 'local thing', 4400, 0, 40000, 0, 0, 0, null,
    null, null, 'USER', '2019-05-01', null, 1, 1);
)";

// Opening the file for writing converts it, completes a conversion that was cut short, or finds it
// done; the result has to be the same. A failing ASSERT leaves just this function, so a caller
// that must stop as well has to ask HasFailure.
void ExpectMigrated(const std::string &path) {
    const auto database = EPSG_DB::NewUserDB(path, "", false);
    ASSERT_FALSE(database->HasFailed()) << database->GetErrorText();
    EXPECT_EQ(database->GetDataModel(), EPSG_DataModel::V11);
    EXPECT_EQ(database->GetSQLite()->ExecuteScalar("pragma user_version"), 11);

    std::vector<CoordRefSys *> crss;
    database->DAO<CoordRefSys>().Select(crss);
    ASSERT_EQ(crss.size(), 3U);
    EXPECT_EQ(crss[0]->name, "Platform");
    EXPECT_EQ(crss[0]->metaData.remarks, "mind the \"quotes\"");
    EXPECT_TRUE(crss[0]->showCRS);
    EXPECT_FALSE(crss[0]->metaData.deprecated);
    ASSERT_TRUE(crss[0]->extent && crss[0]->scope && crss[0]->datum);
    EXPECT_EQ(crss[0]->extent->name, "Block 7");
    // The old area table has its own column names, so the values must have been taken by position:
    // 56.5, 58.25, 1.5, 3 are south, north, west and east.
    EXPECT_EQ(crss[0]->extent->northBoundLat, 58.25);
    EXPECT_EQ(crss[0]->extent->eastBoundLon, 3);
    EXPECT_EQ(crss[0]->extent->metaData.remarks, "for the 2019 survey");
    EXPECT_EQ(crss[0]->scope->name, "Seismic.");
    EXPECT_EQ(crss[0]->datum->realizationEpoch, "1987");
    EXPECT_EQ(crss[0]->datum->extent->name, "Elsewhere");
    EXPECT_EQ(crss[1]->baseCRS, crss[0]);
    EXPECT_EQ(crss[1]->scope, crss[0]->datum->scope) << "the same text is one scope";
    EXPECT_EQ(crss[2]->name, "Ærø grid");
    // The old row had null for both area and scope, and no empty entities may be made up for them.
    EXPECT_FALSE(crss[2]->extent || crss[2]->scope);
    EXPECT_TRUE(crss[2]->metaData.deprecated);
    // Asks the table and not the entity, because the user's own text for the kind must survive
    // word for word.
    EXPECT_EQ(database->GetSQLite()->ExecuteScalar("select count(*) from epsg_coordinatereferencesystem "
                                                   "where coord_ref_sys_kind = 'local thing'"),
              1);
    const CoordOp *operation = database->DAO<CoordOp>().GetByCode(35000);
    ASSERT_TRUE(operation && operation->extent);
    // Both rows named area 46000, which must become one extent and not a copy for each user.
    EXPECT_EQ(operation->extent, crss[0]->extent);
}

// Ends the process before the given write of SQLite, as a power cut would.
class PowerCut {
  public:
    // Counts from 0, which ends the process before its very first write. The calls stay replaced
    // for the rest of the process, so this belongs in a forked child.
    static void Before(int write) {
        writesLeft_ = write;
        sqlite3_vfs *files = sqlite3_vfs_find(nullptr);
        const auto replace = [files](const char *name, auto *function) {
            // Which calls exist depends on how SQLite was built; a name it doesn't know gives null
            // and is left alone. That is why both pwrite and pwrite64 can be listed.
            if (files->xGetSystemCall(files, name)) {
                files->xSetSystemCall(files, name, reinterpret_cast<sqlite3_syscall_ptr>(function));
            }
        };
        replace("pwrite", &Write);
        replace("pwrite64", &Write);
        replace("ftruncate", &Truncate);
        replace("unlink", &Unlink);
    }

  private:
    static void Count() {
        // With 2 writes left, two calls go through and the third ends the process.
        if (writesLeft_-- == 0) {
            // Unlike exit, _exit runs no destructors or exit handlers, so SQLite gets no chance to
            // roll back or tidy up.
            _exit(1);
        }
    }
    static ssize_t Write(int file, const void *bytes, size_t size, off_t offset) {
        Count();
        return ::pwrite(file, bytes, size, offset);
    }
    static int Truncate(int file, off_t size) {
        Count();
        return ::ftruncate(file, size);
    }
    static int Unlink(const char *path) {
        Count();
        return ::unlink(path);
    }

    // Static because SQLite takes plain function pointers, which carry no object.
    static inline int writesLeft_ = 0;
};

} // namespace

TEST(EPSGMigration, DataModel9SurvivesAPowerCutAtEveryWrite) {
    // The old file is built once and copied for each round, so that every cut meets the same
    // starting point.
    const TempFolder untouched;
    DB::SQLite(untouched.Path("v9.db")).ExecuteScript(V9Script);
    int cuts = 0;
    // Each round lets the child make one write more, until a child gets through the whole
    // conversion uncut.
    for (bool finished = false; !finished; ++cuts) {
        SCOPED_TRACE(cuts);
        const TempFolder folder;
        const std::string path = folder.Path("user.db");
        std::filesystem::copy_file(untouched.Path("v9.db"), path);

        const pid_t child = fork();
        // The child must leave by _exit on both ways. Returning would run the destructor of its
        // copy of the temporary folder and the remaining tests.
        if (child == 0) {
            PowerCut::Before(cuts);
            _exit(EPSG_DB::NewUserDB(path, "", false)->HasFailed() ? 2 : 0);
        }
        int status = 0;
        ASSERT_EQ(waitpid(child, &status, 0), child);
        // Status 0 is a finished conversion and 1 a cut. 2 means that the database reported a
        // failure, and a signal means a crash; neither may happen.
        ASSERT_TRUE(WIFEXITED(status) && WEXITSTATUS(status) < 2);
        finished = WEXITSTATUS(status) == 0;

        // The parent's SQLite is unchanged, so this opening has to recover from the cut and finish
        // the work.
        ExpectMigrated(path);
        // Wherever the cut fell, the backup must hold the complete old tables, not a copy made
        // halfway through the conversion.
        DB::SQLite backup(path + ".v9_model.bak", DB::OpenMode::ReadOnly);
        EXPECT_EQ(backup.ExecuteScalar("select count(*) from epsg_area"), 2);
        EXPECT_EQ(backup.ExecuteScalar("select count(*) from epsg_coordinatereferencesystem"), 3);
        // One bad cut is enough; without this the same failure would be repeated for the many that
        // follow.
        if (testing::Test::HasFailure()) {
            return;
        }
    }
    RecordProperty("cuts", cuts);
    // Were the replaced calls never used, the first child would finish at once and leave cuts at
    // 1, with nothing tested.
    EXPECT_GT(cuts, 20);
}

TEST(EPSGMigration, ReadsDataModel9WithoutConvertingIt) {
    const TempFolder folder;
    const std::string path = folder.Path("user.db");
    // Adds the tables that V9Script leaves out, then drops the three that hold extents, scopes and
    // usages, so the file still counts as model 9.
    DB::SQLite(path).ExecuteScript(V9Script + EPSGSchemaScript() +
                                   "drop table epsg_extent; drop table epsg_scope; drop table epsg_usage");
    const auto database = EPSG_DB::NewUserDB(path, "", true);
    ASSERT_FALSE(database->HasFailed()) << database->GetErrorText();
    EXPECT_EQ(database->GetDataModel(), EPSG_DataModel::V9);
    const CoordRefSys *crs = database->DAO<CoordRefSys>().GetByCode(40000);
    // In model 9 the area hangs directly on the CRS, and the extent stays empty.
    ASSERT_TRUE(crs && crs->areaOfUse);
    EXPECT_EQ(crs->areaOfUse->westBoundLon, 1.5);
    EXPECT_TRUE(crs->showCRS && !crs->metaData.deprecated && !crs->extent);
    // The user's file is alone in its folder: reading it made neither a backup nor a journal that
    // stays.
    EXPECT_EQ(Utils::ListFolderNames(folder.Path(), "*").size(), 1U);
}

TEST(EPSGMigration, AnOlderBackupStays) {
    const TempFolder folder;
    const std::string path = folder.Path("user.db");
    DB::SQLite(path).ExecuteScript(V9Script);
    folder.Write("user.db.v9_model.bak", "of last year");
    ExpectMigrated(path);
    EXPECT_EQ(folder.Read("user.db.v9_model.bak"), "of last year");
    // The new backup takes the next free name, and it must hold the old tables and not the
    // converted ones.
    EXPECT_EQ(DB::SQLite(path + ".v9_model.bak.2").ExecuteScalar("select count(*) from epsg_area"), 2);
}

TEST(EPSGMigration, FilesAreBroughtToDataModel11) {
    struct Case {
        const char *name;
        const char *script;
    };
    // Model 10 lacks a column that must come back, a later number is set back to 11, and a missing
    // table is made again.
    for (const Case &test : {
             Case{"an empty file", ""},
             Case{"data model 10", "alter table epsg_datum drop column anchor_epoch; pragma user_version = 10"},
             Case{"a later one", "pragma user_version = 12"},
             Case{"a table is missing", "drop table epsg_usage; pragma user_version = 10"},
         }) {
        SCOPED_TRACE(test.name);
        const TempFolder folder;
        const std::string path = folder.Path("user.db");
        // The case without a script starts from a file of zero bytes; the others start from a
        // complete database that the script then damages.
        if (*test.script) {
            EXPECT_FALSE(EPSG_DB::NewUserDB(path, "", false)->HasFailed());
            // The connection closes at the end of the statement, before the file is opened again.
            DB::SQLite(path).ExecuteScript(test.script);
        } else {
            folder.Write("user.db", "");
        }
        const auto database = EPSG_DB::NewUserDB(path, "", false);
        ASSERT_FALSE(database->HasFailed()) << database->GetErrorText();
        DB::SQLite &connection = *database->GetSQLite();
        EXPECT_EQ(connection.ExecuteScalar("pragma user_version"), 11);
        EXPECT_EQ(connection.ExecuteScalar("select count(*) from sqlite_master where type = 'table'"), 18);
        // Counts the columns, which shows that anchor_epoch is there again after the script
        // dropped it.
        EXPECT_EQ(connection.ExecuteScalar("select count(*) from pragma_table_info('epsg_datum')"), 20);
        EXPECT_EQ(Utils::ListFolderNames(folder.Path(), "*").size(), 1U) << "no backup is needed";
    }
}
