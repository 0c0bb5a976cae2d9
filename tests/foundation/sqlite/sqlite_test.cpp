/*
 * Exercises the layer directly above SQLite: statements, error texts, value conversion, nested
 * transactions, and database files that come with links, pipes, triggers or journals. Failures are
 * thrown as SQLiteException here, and ErrorOf turns one into its text. Transactions come in two
 * forms that share the state of a connection: counted pairs of BeginTransaction and
 * EndTransaction, and guards that take their changes back unless Commit was called. What is really
 * stored is checked through a second connection, which sees committed rows only.
 */
#include "foundation/sqlite/sqlite.h"
#include "tests/support/temp_folder.h"

#include <filesystem>
#include <functional>
#include <numeric>

#include <gtest/gtest.h>
#include <sys/stat.h>

using namespace DB;

namespace {

// Work that succeeds gives "no error", which contains none of the expected messages and so fails
// the comparison. Other exceptions pass through.
std::string ErrorOf(const std::function<void()> &work) {
    try {
        work();
    } catch (const SQLiteException &error) {
        return error.what();
    }
    return "no error";
}

class SQLiteTest : public testing::Test {
  protected:
    int Rows() { return db.ExecuteScalar("select count(*) from t"); }

    // Must stay before db, whose path is made from it; db is then also closed before the folder
    // object is destroyed.
    TempFolder folder;
    SQLite db{folder.Path("test.db")};
};

TEST_F(SQLiteTest, RunsOneStatementOrAScript) {
    db.Execute("create table t (a); create table u (a)");
    // Execute has run the first statement and ignored the second, so t is there and u is not.
    EXPECT_EQ(db.ExecuteScalar("select count(*) from sqlite_schema"), 1);
    db.ExecuteScript("create table u (a); insert into u values (7)");
    EXPECT_EQ(db.ExecuteScalar("select a from u"), 7);
    // A query without rows gives a result that tests as false, whereas ExecuteScalar throws in
    // that case.
    EXPECT_FALSE(db.Query("select a from t"));
}

TEST_F(SQLiteTest, ErrorsNameFileStatementAndReason) {
    const std::string file = "DB error: \"" + db.GetPath() + "\" - ";
    db.Execute("create table t (a unique)");
    db.Execute("insert into t values (1)");
    // Each message is looked for as a part of the error. Execute refuses "select 1" because it
    // returns a row, and the number after a comma is SQLite's result code, such as 19 for a broken
    // constraint. A database in memory is reported without a file name.
    const struct {
        std::function<void()> work;
        std::string message;
    } cases[] = {
        {[&] { db.Execute("select 1"); }, file + "SQL command failed (sql=select 1) (sql2=select 1) - "},
        {[&] { db.Prepare("select b from t"); }, file + "SQL command failed - no such column: b,1"},
        {[&] { db.Query("nonsense"); }, file + "SQL command failed (sql2=nonsense) - near \"nonsense\""},
        {[&] { db.ExecuteScalar("select a from t where a = 2"); },
         file + "execute scalar sql \"select a from t where a = 2\" failed"},
        {[&] { db.Query("insert into t values (1)"); },
         file + "execute query sql \"insert into t values (1)\" failed - UNIQUE constraint failed: t.a,19"},
        {[&] { SQLite(folder.Path("none.db"), OpenMode::ReadOnly); }, "Unable to open database file \""},
        {[&] { SQLite(":memory:").Execute("nonsense"); }, "DB error: SQL command failed - near"},
    };
    for (const auto &c : cases) {
        const std::string error = ErrorOf(c.work);
        EXPECT_NE(error.find(c.message), std::string::npos) << error << "\nlacks\n" << c.message;
    }
    EXPECT_FALSE(std::filesystem::exists(folder.Path("none.db")));
}

TEST_F(SQLiteTest, ResetRaisesAfterAFailedStep) {
    db.Execute("create table t (a not null)");
    SQLiteQuery query = db.Prepare("insert into t values (?)");
    query.BindNull();
    EXPECT_THROW(db.ExecuteQuery(query), SQLiteException);
    // The first Reset reports the failed step once more but resets the query all the same. So the
    // second passes, and binding starts at the first parameter again.
    EXPECT_THROW(query.Reset(), SQLiteException);
    query.Reset();
    query.Bind("text");
    db.ExecuteQuery(query);
    EXPECT_EQ(Rows(), 1);
}

TEST_F(SQLiteTest, ValuesComeBackAsTheyWere) {
    const App::DateTime time = App::DateTime::Encode(2024, 3, 5, 14, 7, 9, 123);
    db.Execute("create table t (a, b, c, d, e, f, g, h)");
    // The Bind calls name no position; they fill the marks from left to right, so their order
    // decides which column gets what.
    SQLiteQuery query = db.Prepare("insert into t values (?, ?, ?, ?, ?, ?, ?, ?)");
    // 2 to the power of 40 does not fit into 32 bits, so a narrowing on the way would show.
    query.Bind(std::int64_t(1) << 40);
    query.Bind(-999999999.9);
    query.Bind(true);
    query.Bind("d'Åland; --");
    // The data pointer of this view is null, yet it must be stored as empty text and not as null,
    // which the next column gets.
    query.Bind(std::string_view());
    query.BindNull();
    query.Bind(time);
    query.BindDate(time);
    db.ExecuteQuery(query);

    auto row = db.Query("select * from t");
    ASSERT_TRUE(row);
    EXPECT_EQ(row->GetInt64(0), 1099511627776);
    EXPECT_EQ(row->GetDouble(1), -999999999.9);
    EXPECT_TRUE(row->GetBool(2));
    EXPECT_EQ(row->GetString(3), "d'Åland; --");
    EXPECT_FALSE(row->IsNull(4));
    EXPECT_TRUE(row->IsNull(5));
    EXPECT_EQ(row->GetString(5), "");
    EXPECT_EQ(row->GetDouble(5), 0);
    EXPECT_EQ(row->GetString(6), "2024-03-05 14:07:09.123");
    EXPECT_EQ(row->GetDateTime(6).ToTextWithMilliseconds(), "2024-03-05 14:07:09.123");
    EXPECT_EQ(row->GetString(7), "2024-03-05");
    // Query already stands on the first row, so this asks for a second. Asking again after the end
    // must not start the select over.
    EXPECT_FALSE(row->Next());
    EXPECT_FALSE(row->Next());
}

TEST_F(SQLiteTest, ImpossibleDatesReadAsNone) {
    const struct {
        // What GetDateTime and GetDate should give, empty for no date. GetDate needs the day
        // alone, so hour 24 spoils just the first of them. The digits after the point count as
        // whole milliseconds: 9.5 is read as 9.005 seconds.
        const char *text, *dateTime, *date;
    } cases[] = {
        {"2024-03-05 14:07:09.123", "2024-03-05 14:07:09.123", "2024-03-05 00:00:00.000"},
        {"2024-3-5 4:7:9.5", "2024-03-05 04:07:09.005", "2024-03-05 00:00:00.000"},
        {"2024-03-05", "", "2024-03-05 00:00:00.000"},
        {"2024-03-05 14:07:09", "", "2024-03-05 00:00:00.000"},
        {"2024-03-05 24:00:00.000", "", "2024-03-05 00:00:00.000"},
        {"2023-02-29 14:07:09.123", "", ""},
        {"2024-13-01 00:00:00.000", "", ""},
        {"0000-00-00 00:00:00.000", "", ""},
        {"1899-12-30 00:00:00.000", "", ""},
        {"2024-03", "", ""},
        {"0", "", ""},
        {"", "", ""},
    };
    for (const auto &c : cases) {
        const auto row = db.Query("select '" + std::string(c.text) + "'");
        EXPECT_EQ(row->GetDateTime(0).ToTextWithMilliseconds(), c.dateTime) << c.text;
        EXPECT_EQ(row->GetDate(0).ToTextWithMilliseconds(), c.date) << c.text;
    }
}

class TransactionTest : public SQLiteTest {
  protected:
    // The unique column lets a test provoke an error by inserting a value twice.
    TransactionTest() { db.Execute("create table t (a unique)"); }

    void Insert(int value) { db.Execute("insert into t values (" + std::to_string(value) + ")"); }
    // What another program finds in the file.
    int StoredRows() { return SQLite(db.GetPath(), OpenMode::ReadOnly).ExecuteScalar("select count(*) from t"); }
};

TEST_F(TransactionTest, PairsCount) {
    db.BeginTransaction();
    db.BeginTransaction();
    Insert(1);
    db.EndTransaction();
    // The inner end merely lowers the count; the commit comes with the outer one.
    EXPECT_EQ(StoredRows(), 0);
    db.EndTransaction();
    EXPECT_EQ(StoredRows(), 1);
    // An end without a beginning does nothing. If it took the count below zero, the next pair
    // would go wrong.
    db.EndTransaction();
    Insert(2);
    EXPECT_EQ(StoredRows(), 2);
}

TEST_F(TransactionTest, AnInnerGuardTakesBackItsOwnChangesOnly) {
    {
        Transaction outer(db);
        Insert(1);
        {
            Transaction inner(db);
            Insert(2);
            Transaction innermost(db);
            Insert(3);
            // Commits into inner only. As inner ends without Commit, both 2 and 3 are taken back.
            innermost.Commit();
        }
        {
            Transaction inner(db);
            Insert(4);
            inner.Commit();
        }
        outer.Commit();
    }
    EXPECT_EQ(StoredRows(), 2);
    // Rows 1 and 4 are left: 1 + 4 = 5.
    EXPECT_EQ(db.ExecuteScalar("select sum(a) from t"), 5);
    {
        Transaction outer(db);
        Insert(6);
        Transaction inner(db);
        Insert(7);
        // Hands the 7 to outer, which ends without Commit, so 6 and 7 both go.
        inner.Commit();
    }
    EXPECT_EQ(StoredRows(), 2);
}

TEST_F(TransactionTest, PairsAndGuardsMix) {
    try {
        Transaction guard(db);
        Insert(1);
        db.EndTransaction(); // one too many must not end the guard's transaction
        db.BeginTransaction();
        // The repeated 1 throws while the pair is open, so its end is skipped. The guard then
        // rolls back, and the count of pairs has to return to zero with it.
        Insert(1);
        db.EndTransaction();
        guard.Commit();
    } catch (const SQLiteException &) {
    }
    EXPECT_EQ(StoredRows(), 0);
    Insert(1);
    EXPECT_EQ(StoredRows(), 1) << "the pair that the exception left open still counts";

    db.BeginTransaction();
    Insert(2);
    {
        Transaction guard(db);
        Insert(3);
    }
    // The guard has taken back its own 3 but not the 2, which this end stores next to the 1.
    db.EndTransaction();
    EXPECT_EQ(StoredRows(), 2);
}

TEST_F(TransactionTest, AFailedEndRollsBackAndRaises) {
    // A deferred foreign key is checked at the commit. The child row 2 without a parent therefore
    // goes in, and the end of the transaction is what fails.
    db.ExecuteScript("pragma foreign_keys = on;"
                     "create table child (a references t(a) deferrable initially deferred)");
    db.BeginTransaction();
    Insert(1);
    db.Execute("insert into child values (2)");
    EXPECT_NE(ErrorOf([&] { db.EndTransaction(); }).find("end transaction failed - FOREIGN KEY"), std::string::npos);
    EXPECT_EQ(StoredRows(), 0);
    // Stored at once, which shows that the failed end left no transaction open.
    Insert(3);
    EXPECT_EQ(StoredRows(), 1);
}

TEST_F(TransactionTest, AfterAFullDiskNothingIsStoredAlone) {
    db.ExecuteScalar("pragma max_page_count = 8");
    {
        Transaction guard(db);
        Insert(1);
        EXPECT_NE(ErrorOf([&] { db.Execute("insert into t values (zeroblob(100000))"); }).find("full"),
                  std::string::npos);
        // SQLite may roll back the whole transaction by itself when the disk is full. A later
        // insert would then be stored alone, so inserts, inner guards and the commit have to throw
        // until the guard has ended.
        EXPECT_THROW(Insert(2), SQLiteException);
        EXPECT_THROW(Transaction inner(db), SQLiteException);
        EXPECT_THROW(guard.Commit(), SQLiteException);
    }
    EXPECT_EQ(StoredRows(), 0);
    Insert(3);
    EXPECT_EQ(StoredRows(), 1);
}

TEST(SQLite, CopiesADatabaseInMemoryToAFile) {
    SQLite memory(":memory:");
    // The version lies in the file header, so finding 11 again shows that more than the rows was
    // copied.
    memory.ExecuteScript("create table t (a); insert into t values (7); pragma user_version = 11;");
    TempFolder folder;
    SQLite file(folder.Write("copy.db", memory.Serialize()), OpenMode::ReadOnly);
    EXPECT_EQ(file.ExecuteScalar("select a from t"), 7);
    EXPECT_EQ(file.ExecuteScalar("pragma user_version"), 11);
}

class ForeignDatabaseTest : public testing::Test {
  protected:
    // What an interrupted change leaves: the database, and the journal that takes the change back.
    void InterruptAChange(const std::string &name) const {
        SQLite database(folder.Path("made-" + name));
        // Without syncs SQLite completes the journal header at once, so the journal can be used
        // while the change is still open.
        database.ExecuteScript("pragma synchronous = off; create table line (name); insert into line values ('old');");
        database.ExecuteScript("begin; update line set name = 'new';");
        // Copied before database is closed, because closing rolls the change back and removes the
        // journal. Both copies share the new name, by which SQLite pairs them.
        folder.Write(name, folder.Read("made-" + name));
        folder.Write(name + "-journal", folder.Read("made-" + name + "-journal"));
    }

    const TempFolder folder;
};

TEST_F(ForeignDatabaseTest, IsNotWrittenThroughALink) {
    const std::string users = folder.Write("home/notes", "mine");
    const std::string path = folder.Path("data/qc.db");
    std::filesystem::create_directory(folder.Path("data"));
    std::filesystem::create_directory_symlink("data", folder.Path("linked"));
    // The database and the files that SQLite may put beside it: four names, two kinds of link and
    // two modes make 16 attempts.
    for (const char *const ending : {"", "-journal", "-wal", "-shm"}) {
        for (const bool isHard : {false, true}) {
            for (const OpenMode mode : {OpenMode::ReadWrite, OpenMode::ReadOnly}) {
                isHard ? std::filesystem::create_hard_link(users, path + ending)
                       : std::filesystem::create_symlink(users, path + ending);
                // The count is part of the attempt because an error may also come with the first
                // access rather than with the open.
                EXPECT_THROW(SQLite(folder.Path("linked/qc.db"), mode).ExecuteScalar("select count(*) from line"),
                             SQLiteException)
                    << ending << isHard;
                EXPECT_EQ(folder.Read("home/notes"), "mine") << ending << isHard;
                std::filesystem::remove(path + ending);
            }
        }
    }
    // A link among the folders is no obstacle, even for writing.
    SQLite(folder.Path("linked/qc.db")).Execute("create table line (name)");
    std::filesystem::create_symlink(path, folder.Path("link.db"));
    EXPECT_EQ(SQLite(folder.Path("link.db"), OpenMode::ReadOnly).ExecuteScalar("select count(*) from line"), 0);
    // Links::Follow lets the caller write through a link to the database itself.
    SQLite(folder.Path("link.db"), OpenMode::ReadWrite, Links::Follow).Execute("insert into line values (1)");
}

// So a backup leaves it that is made of hard links, and a disk of Windows with its short names.
TEST_F(ForeignDatabaseTest, GetsACopyOfItsOwnBeforeItIsWrittenWhereItHasASecondName) {
    const std::string path = folder.Path("qc.db");
    SQLite(path).ExecuteScript("create table line (name); insert into line values ('old'); pragma user_version = 7;");
    folder.Write("qc.db-journal", "");
    std::filesystem::create_directory(folder.Path("backup"));
    for (const char *const ending : {"", "-journal"}) {
        std::filesystem::create_hard_link(path + ending, folder.Path("backup/qc.db") + ending);
    }
    // Both names lead to the same file so far; these bytes are what the backup must still have
    // after the update.
    const std::string before = folder.Read("backup/qc.db");
    SQLite opened(path, OpenMode::ReadOnly);
    EXPECT_EQ(opened.Query("select name from line")->GetString(0), "old");

    SQLite(path).Execute("update line set name = 'new'");
    EXPECT_EQ(folder.Read("backup/qc.db"), before);
    EXPECT_EQ(folder.Read("backup/qc.db-journal"), "");
    // The connection named opened dates from before the copy was made, so a new one reads the
    // result.
    SQLite written(path, OpenMode::ReadOnly);
    EXPECT_EQ(written.Query("select name from line")->GetString(0), "new");
    EXPECT_EQ(written.ExecuteScalar("pragma user_version"), 7);
}

TEST_F(ForeignDatabaseTest, RunsNoStatementsThatItBringsAlong) {
    const std::string path = folder.Path("qc.db");
    // The trigger would turn each updated status into 1, and the view yields rows without end.
    SQLite(path).ExecuteScript("create table line (status); insert into line values (0);"
                               "create trigger pass after update on line begin update line set status = 1; end;"
                               "create view endless as with recursive n(i) as (select 1 union all select i from n)"
                               " select i as status from n;");
    SQLite database(path);
    database.Execute("update line set status = 2");
    // A 1 here would mean that the trigger had run.
    EXPECT_EQ(database.ExecuteScalar("select status from line"), 2);
    // Counting the endless rows would not return, so the query has to be refused rather than run.
    EXPECT_THROW(database.Query("select count(status) from endless"), SQLiteException);
}

TEST_F(ForeignDatabaseTest, IsNoPipeThatNobodyWritesTo) {
    const std::string path = folder.Path("qc.db");
    for (const char *const ending : {"", "-journal", "-wal"}) {
        // Opening a pipe for reading waits until somebody opens it for writing. An open that did
        // not look first would hang the test.
        ASSERT_EQ(::mkfifo((path + ending).c_str(), 0600), 0);
        EXPECT_THROW(SQLite(path, OpenMode::ReadOnly), SQLiteException) << ending;
        EXPECT_THROW(SQLite(path, OpenMode::ReadWrite), SQLiteException) << ending;
        std::filesystem::remove(path + ending);
    }
}

TEST_F(ForeignDatabaseTest, ItsJournalRemovesNoOtherFile) {
    InterruptAChange("sound.db");
    SQLite sound(folder.Path("sound.db"), OpenMode::ReadOnly);
    // The same kind of files without an added name can be opened, so the refusal below is due to
    // the name.
    EXPECT_EQ(sound.Query("select name from line")->GetString(0), "old");

    InterruptAChange("foreign.db");
    const std::string users = folder.Write("home/notes", "mine");
    // Four bytes, the highest first, of which only the last is filled. The path must therefore be
    // shorter than 256 characters: a length of 300 would be written as 44.
    const auto number = [](std::size_t value) { return std::string{0, 0, 0, static_cast<char>(value)}; };
    // The sum is spread over two bytes below: 1234 would become 4 and 210, as 4 * 256 + 210 =
    // 1234.
    const auto sum = [](const std::string &text) { return std::accumulate(text.begin(), text.end(), std::size_t()); };
    // As the file format has it: the name, its length, its checksum, the mark.
    const std::string end = users + number(users.size()) +
                            std::string{0, 0, static_cast<char>(sum(users) >> 8), static_cast<char>(sum(users))} +
                            "\xd9\xd5\x05\xf9\x20\xa1\x63\xd7";
    // SQLite takes a file named at the end of a journal for one that several databases share, and
    // may delete it after the rollback. Here the name is that of the user's notes, so the database
    // has to be refused in both modes.
    folder.Write("foreign.db-journal", folder.Read("foreign.db-journal") + std::string(4, '\0') + end);
    EXPECT_THROW(SQLite(folder.Path("foreign.db"), OpenMode::ReadOnly), SQLiteException);
    EXPECT_THROW(SQLite(folder.Path("foreign.db")), SQLiteException);
    EXPECT_EQ(folder.Read("home/notes"), "mine");
}

} // namespace
