/*
 * Opens database files through a small settings store and checks what happens around the open:
 * making folders, running schema parts, adding columns, choosing the journal and falling back to
 * reading. The constructor of SettingDB is the common path: open, stop on errors, register the
 * table, bring the schema up to date where writing is possible, then make the dao. Problems with
 * the open or the schema are collected for GetErrors instead of being thrown. Some tests prepare
 * or inspect the same file through a plain SQLite connection, which knows nothing of the column
 * lists.
 */
#include "foundation/sqlite/sqlite_db.h"
#include "tests/support/as_nobody.h"
#include "tests/support/full_disk.h"
#include "tests/support/temp_folder.h"

#include <chrono>
#include <filesystem>

#include <gtest/gtest.h>
#include <unistd.h>

using namespace DB;

namespace {

struct Setting {
    int id = 0;
    std::string name;
    int value = 0;
};
// A file without the value column, which came with version 2, reads as 7.
constexpr Column<Setting> SettingColumns[] = {
    Col<&Setting::id>("id").RowId(),
    Col<&Setting::name>("name"),
    Col<&Setting::value>("value").Since(2, "7"),
};
constexpr Table<Setting> SettingTable{"setting", SettingColumns};

class SettingDB : public SQLiteDB {
  public:
    explicit SettingDB(const std::string &path, OpenMode mode = OpenMode::ReadWrite,
                       Durability durability = Durability::UserData)
        : SQLiteDB(path, mode, durability) {
        // After a failed open settings stays null, so a test may not use it before it knows that
        // there were no errors.
        if (HasErrors()) {
            return;
        }
        AddTable(SettingTable);
        if (!IsReadOnly()) {
            CreateSchema(2);
            // Creating the schema does not extend a table that an older file already has, so its
            // missing columns take a step of their own.
            AddMissingColumns(SettingTable);
        }
        settings = AddDao(SettingTable);
    }

    // Asks the object's own connection, because synchronous and foreign_keys are settings of a
    // connection and another one could answer differently.
    std::string Pragma(const std::string &name) { return Connection()->Query("pragma " + name)->GetString(0); }

    EntityDao<Setting> *settings = nullptr;
};

TEST(SQLiteDB, RefusesBadPaths) {
    TempFolder folder;
    folder.Write("file", "");
    // The bare name and :memory: have no folder part and are refused. So is the Windows path,
    // since backslashes separate nothing in a POSIX path. In file/qc.db a plain file stands where
    // the folder should be.
    const struct {
        std::string path;
        OpenMode mode;
        std::string error;
    } cases[] = {
        {"", OpenMode::ReadWrite, "No DB path given"},
        {"bare.db", OpenMode::ReadWrite, "Unable to create directory at bare.db"},
        {":memory:", OpenMode::ReadWrite, "Unable to create directory at :memory:"},
        {folder.Path("file/qc.db"), OpenMode::ReadWrite, "Unable to create directory at " + folder.Path("file/qc.db")},
        {"D:\\Survey\\qc.db", OpenMode::ReadWrite, "Unable to create directory at D:\\Survey\\qc.db"},
        {folder.Path("new/qc.db"), OpenMode::ReadOnly, "DB path not found"},
    };
    for (const auto &c : cases) {
        // A refused open still leaves a usable object: it counts as read-only, its calls fail
        // without throwing, and the version is 0.
        SettingDB db(c.path, c.mode);
        EXPECT_EQ(db.GetErrors(), std::vector<std::string>{c.error});
        EXPECT_TRUE(db.IsReadOnly());
        EXPECT_FALSE(db.Execute("create table t (a)"));
        EXPECT_EQ(db.GetUserVersion(), 0);
    }
    // Opening to read may not create the folder, and the bare name may not leave a file in the
    // working directory.
    EXPECT_FALSE(std::filesystem::exists(folder.Path("new")));
    EXPECT_FALSE(std::filesystem::exists("bare.db"));
}

TEST(SQLiteDB, CreatesFolderFileAndSchema) {
    TempFolder folder;
    const std::string path = folder.Path("a/b/qc.db");
    Setting setting{0, "depth", 5};
    {
        SettingDB db(path);
        EXPECT_EQ(db.GetErrorText(), "");
        EXPECT_EQ(db.GetUserVersion(), 2);
        ASSERT_TRUE(db.settings->Insert(setting)) << db.settings->LastError();
    }
    // The first object was closed at the end of its block, so the row has to come from the file.
    SettingDB db(path, OpenMode::ReadOnly);
    Setting read;
    ASSERT_TRUE(db.settings->ReadOne(read, {}));
    EXPECT_EQ(read.value, 5);
    EXPECT_FALSE(db.settings->Insert(setting));
    EXPECT_NE(db.settings->LastError(), "");
}

TEST(SQLiteDB, ABadSchemaPartIsNamedAndTheOthersRun) {
    TempFolder folder;
    SQLiteDB db(folder.Path("qc.db"), OpenMode::ReadWrite, Durability::Rebuildable);
    db.AddSchemaPart("create table a (x);");
    db.AddSchemaPart("create nonsense;");
    db.AddSchemaPart("create table b (x);");
    db.CreateSchema(4);
    // Parts count from 0, so (1) is the second one.
    EXPECT_EQ(db.GetErrors(), std::vector<std::string>{"Unable to create schema part (1), 1"});
    EXPECT_EQ(db.ExecuteScalar("select count(*) from sqlite_schema"), 2);
    // The version is set although one part failed.
    EXPECT_EQ(db.GetUserVersion(), 4);
}

TEST(SQLiteDB, AddsTheColumnsThatAnOlderFileLacks) {
    TempFolder folder;
    const std::string path = folder.Path("qc.db");
    // Makes a file from before the value column existed.
    SQLite(path).ExecuteScript("create table setting (id integer primary key, name text);"
                               "insert into setting values (1, 'old')");
    Setting read;
    // Opening to read leaves the file as it is, so the 7 is supplied while reading.
    ASSERT_TRUE(SettingDB(path, OpenMode::ReadOnly).settings->ReadOne(read, {}));
    EXPECT_EQ(read.value, 7);
    SettingDB(path).settings->ReadOne(read, {});
    // The open for writing has added the column: even a plain connection now finds 7.
    EXPECT_EQ(SQLite(path).ExecuteScalar("select value from setting"), 7);
}

TEST(SQLiteDB, AnUpToDateFileOpensWhileAnotherWrites) {
    TempFolder folder;
    for (const Durability durability : {Durability::UserData, Durability::Rebuildable}) {
        SettingDB writer(folder.Path("qc.db"), OpenMode::ReadWrite, durability);
        Setting setting{0, "depth", 5};
        // Holds the write lock while the second object opens. If that object wrote to a file that
        // is already up to date, it would have to wait.
        Transaction change(*writer.Connection());
        ASSERT_TRUE(writer.settings->Insert(setting));
        const auto start = std::chrono::steady_clock::now();
        SettingDB reader(folder.Path("qc.db"), OpenMode::ReadWrite, durability);
        EXPECT_FALSE(reader.HasErrors());
        // The inserted row is not committed, so the reader must not see it. It is rolled back when
        // change ends, which leaves the table empty for the second pass.
        EXPECT_TRUE(reader.settings->IsEmpty());
        EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(20)) << "it waited for the lock";
    }
}

TEST(SQLiteDB, JournalAndSyncFollowTheKindOfData) {
    TempFolder folder;
    const struct {
        Durability durability;
        // SQLite reports synchronous as a number: 0 is off, 1 is normal, 2 is full. Rebuildable
        // data goes without syncs in a rollback journal but gets 1 in WAL mode.
        std::string journal, sync, walSync;
    } cases[] = {
        {Durability::UserData, "delete", "2", "2"},
        {Durability::Rebuildable, "truncate", "0", "1"},
    };
    for (const auto &c : cases) {
        // WAL mode is stored in the file, so the cases use a file each.
        SettingDB db(folder.Path(c.journal + ".db"), OpenMode::ReadWrite, c.durability);
        EXPECT_EQ(db.Pragma("journal_mode"), c.journal);
        EXPECT_EQ(db.Pragma("synchronous"), c.sync);
        EXPECT_EQ(db.Pragma("foreign_keys"), "1");
        db.SetJournalMode(true);
        EXPECT_EQ(db.Pragma("journal_mode"), "wal");
        EXPECT_EQ(db.Pragma("synchronous"), c.walSync);
        db.SetJournalMode(false);
        EXPECT_EQ(db.Pragma("journal_mode"), c.journal);
        EXPECT_EQ(db.Pragma("synchronous"), c.sync);
    }
}

// The files as they are in the middle of a change, with changed pages written already, are what a power cut leaves.
TEST(SQLiteDB, AnInterruptedChangeLeavesTheOldRows) {
    TempFolder folder;
    const std::string path = folder.Path("qc.db"), left = folder.Path("left.db");
    SettingDB db(path);
    std::vector<Setting> rows(5000, Setting{0, std::string(100, 'x'), 1});
    ASSERT_TRUE(db.settings->InsertAll(rows));
    // The names alone take 500,000 bytes, while ten pages of the usual 4096 bytes hold about
    // 40,000. The update therefore has to write changed pages before it is committed.
    db.Execute("pragma cache_size = 10");
    {
        Transaction change(*db.Connection());
        ASSERT_TRUE(db.Execute("update setting set value = 2"));
        std::filesystem::copy_file(path, left);
        // SQLite finds a journal by the name of its database, so the copy needs the new name too.
        std::filesystem::copy_file(path + "-journal", left + "-journal");
    }
    const std::string bytes = folder.Read("left.db");
    // The change has been rolled back by now, so qc.db has its old pages again; a difference
    // proves that the copy caught new ones.
    ASSERT_NE(bytes, folder.Read("qc.db")) << "no changed page had been written";
    SettingDB after(left, OpenMode::ReadOnly);
    EXPECT_EQ(after.settings->Count(), 5000) << after.settings->LastError();
    // Each old row counts 1. A mixture of old and new rows would give more than 5000.
    EXPECT_EQ(after.ExecuteScalar("select sum(value) from setting"), 5000);
}

TEST(SQLiteDB, AFullDiskLeavesTheOldRows) {
    TempFolder folder;
    SettingDB db(folder.Path("qc.db"));
    ASSERT_TRUE(db.settings->ReplaceAll(std::vector<Setting>(100, Setting{0, "old", 1})));
    const std::vector<Setting> more(10000, Setting{0, std::string(500, 'x'), 2});
    {
        // The rows, with about 5 MB of names, must fail to go in while full exists. Afterwards the
        // same call on the same object succeeds, so the failure may leave no transaction open.
        const FullDisk full(100000);
        EXPECT_FALSE(db.settings->ReplaceAll(more));
        EXPECT_NE(db.settings->LastError(), "");
    }
    EXPECT_EQ(db.ExecuteScalar("select sum(value) from setting"), 100);
    EXPECT_TRUE(db.settings->ReplaceAll(more)) << db.settings->LastError();
}

TEST(SQLiteDB, AWriteProtectedOldFileIsReadAsItIs) {
    TempFolder folder;
    const std::string path = folder.Path("qc.db");
    SQLite(path).ExecuteScript("create table setting (id integer primary key, name text);"
                               "insert into setting values (1, 'old')");
    // The file loses its write permission, and 0755 lets other users enter the folder but create
    // no journal in it.
    std::filesystem::permissions(path, std::filesystem::perms(0444));
    std::filesystem::permissions(folder.Path(), std::filesystem::perms(0755));
    const AsNobody user;
    SettingDB db(path);
    ASSERT_EQ(db.GetErrorText(), "");
    // Asked to write, the object falls back to reading instead of reporting an error. The column
    // is not added, so value reads as 7.
    EXPECT_TRUE(db.IsReadOnly());
    Setting read;
    ASSERT_TRUE(db.settings->ReadOne(read, {})) << db.settings->LastError();
    EXPECT_EQ(read.value, 7);
    EXPECT_FALSE(db.settings->Insert(read));
}

TEST(SQLiteDB, ClearsAllTables) {
    TempFolder folder;
    SettingDB db(folder.Path("qc.db"));
    // All three have id 0 and still go in, because the database hands out the row ids.
    std::vector<Setting> rows(3);
    ASSERT_TRUE(db.settings->InsertAll(rows));
    EXPECT_TRUE(db.ClearAllTables());
    EXPECT_TRUE(db.settings->IsEmpty());
    db.Execute("drop table setting");
    EXPECT_FALSE(db.ClearAllTables());
}

} // namespace
