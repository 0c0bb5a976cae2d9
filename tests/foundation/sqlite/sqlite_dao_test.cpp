/*
 * Runs the record daos against a SQLite database in memory, led by constexpr lists that tie struct
 * members to columns. The fixture hands one connection to two daos; a test then calls CreateTables
 * or makes tables of its own, so that other column sets, a view or a missing table can be tried.
 * Failures come back as false with a text in LastError, and raw queries on the same connection
 * show what was really stored.
 */
#include "foundation/sqlite/sqlite_dao.h"

#include <array>

#include <gtest/gtest.h>

using namespace DB;

namespace {

// Stored as its number: Receiver must be found as 5 in the raw row.
enum class NodeKind { Vessel = 1, Receiver = 5 };

struct Position {
    double x = 0;
    double y = 0;
    bool operator==(const Position &) const = default;
};

struct Entity {
    int id = 0;
    std::string name;
    bool operator==(const Entity &) const = default;
};

// The defaulted comparison takes in the base class, so one EXPECT_EQ covers id and name as well
// after a round trip.
struct Node : Entity {
    NodeKind kind = NodeKind::Vessel;
    Position position;
    std::array<int, 3> statuses{};
    int plot = 0;
    int series = 0;
    App::DateTime modified;
    App::DateTime checked;
    bool inUse = false;
    double parameter = 0;
    bool operator==(const Node &) const = default;
};

// A second argument reaches into a member: position.x goes to E and statuses[2] to status_depth.
// The other two statuses have no column, so they must stay 0 for a record to compare equal after
// reading. Since gives the value that is read where a file lacks the column, and Alias a name that
// the column may have instead.
constexpr Column<Node> NodeColumns[] = {
    Col<&Node::id>("id").RowId(),
    Col<&Node::name>("name").With("not null"),
    Col<&Node::kind>("kind"),
    Col<&Node::position, &Position::x>("E"),
    Col<&Node::position, &Position::y>("N"),
    Col<&Node::statuses, 2>("status_depth"),
    Computed(
        "plot_series", [](const Node &n) { return n.plot * 100 + n.series; },
        [](Node &n, int stored) {
            // Undoes plot * 100 + series: 307 gives plot 3 and series 7. This holds for a series
            // from 0 to 99; plot 3 with series 100 would come back as plot 4 with series 0.
            n.plot = stored / 100;
            n.series = stored % 100;
        }),
    Col<&Node::modified>("modified_dt"),
    Col<&Node::checked>("checked").DateOnly(),
    Col<&Node::inUse>("in_use").Since(6, "1"),
    Col<&Node::parameter>("parm").Type("text").Alias("old_parm"),
};
// The batch tests rely on the unique name to make a repeated record fail.
constexpr Table<Node> NodeTable{"node", NodeColumns, "unique (name)"};

struct Point {
    int line = 0;
    int shot = 0;
    double value = 0;
    bool operator==(const Point &) const = default;
};
// Kept apart from the value so that a table of nothing but key columns can be made from the same
// list.
constexpr Column<Point> PointKey[] = {
    Col<&Point::line>("line").References("node(id)").Key(),
    Col<&Point::shot>("shot").Key(),
};
constexpr auto PointColumns = ConcatColumns<Point>(PointKey, {Col<&Point::value>("value")});
constexpr Table<Point> PointTable{"point", PointColumns, "primary key (line, shot)"};
constexpr Table<Point> KeyOnlyTable{"key_only", PointKey, "primary key (line, shot)"};

// Gives the stored members apart from id values other than their defaults, so that a column lost
// on the way in or out shows in a comparison.
Node MakeNode(const std::string &name) {
    Node node;
    node.name = name;
    node.kind = NodeKind::Receiver;
    node.position = {455123.25, 6789012.75};
    node.statuses[2] = 3;
    node.plot = 3;
    node.series = 7;
    node.modified = App::DateTime::Encode(2024, 3, 5, 14, 7, 9, 123);
    node.checked = App::DateTime::Encode(2024, 3, 6);
    node.inUse = true;
    node.parameter = 2.5;
    return node;
}

std::vector<std::string> Names(const std::vector<Node> &nodes) {
    std::vector<std::string> names;
    for (const Node &node : nodes) {
        names.push_back(node.name);
    }
    return names;
}

class DaoTest : public testing::Test {
  protected:
    DaoTest() {
        nodes.SetSQLite(&db);
        points.SetSQLite(&db);
    }
    void CreateTables() {
        // The setting belongs to the connection, not to the database. Without it, deleting a node
        // would leave its points behind.
        db.Execute("pragma foreign_keys = on");
        db.Execute(CreateTableSql(Describe(NodeTable)));
        db.Execute(CreateTableSql(Describe(PointTable)));
    }

    // Declared before the daos that get its address, and so destroyed after them.
    SQLite db{":memory:"};
    EntityDao<Node> nodes{NodeTable};
    EntityDao<Point> points{PointTable};
};

TEST_F(DaoTest, WritesReadsAndUpdatesRecords) {
    CreateTables();
    Node first = MakeNode("first"), second = MakeNode("second");
    // The second argument asks for the new row id to be put into the record; the update below
    // finds its row by that id.
    ASSERT_TRUE(nodes.Insert(first, true)) << nodes.LastError();
    ASSERT_TRUE(nodes.Insert(second, true));
    EXPECT_EQ(second.id, 2);

    Node changed = first;
    changed.name = "changed";
    changed.checked = {};
    changed.statuses[2] = -1;
    ASSERT_TRUE(nodes.Update(changed)) << nodes.LastError();
    std::vector<Node> all;
    ASSERT_TRUE(nodes.ReadAll(all, SQLiteDBFilter("order by id")));
    EXPECT_EQ(all, (std::vector<Node>{changed, second}));

    // Looks past the dao at the raw columns: 3 * 100 + 7 is stored as 307, checked has no time of
    // day, and the double in parm is text.
    auto row =
        db.Query("select kind, status_depth, plot_series, modified_dt, checked, typeof(parm) from node where id = 2");
    EXPECT_EQ(row->GetInt(0), 5);
    EXPECT_EQ(row->GetInt(1), 3);
    EXPECT_EQ(row->GetInt(2), 307);
    EXPECT_EQ(row->GetString(3), "2024-03-05 14:07:09.123");
    EXPECT_EQ(row->GetString(4), "2024-03-06");
    EXPECT_EQ(row->GetString(5), "text");

    changed.id = 99;
    changed.name = "nobody";
    // An update that finds no row is a success and inserts nothing.
    EXPECT_TRUE(nodes.Update(changed));
    EXPECT_EQ(nodes.Count(), 2);
}

TEST_F(DaoTest, CompositeKeysFindOneRow) {
    CreateTables();
    Node node = MakeNode("node");
    ASSERT_TRUE(nodes.Insert(node));
    std::vector<Point> written = {{1, 1, 0.5}, {1, 2, 1.5}};
    ASSERT_TRUE(points.InsertAll(written)) << points.LastError();
    // Both key columns must take part: by line alone, the 7 would replace the 0.5 of shot 1 too.
    ASSERT_TRUE(points.Update({1, 2, 7}));
    std::vector<double> values;
    EXPECT_TRUE(points.ReadColumnValues("value", values, SQLiteDBFilter("where line = ? order by shot desc", {1})));
    EXPECT_EQ(values, (std::vector<double>{7, 0.5}));

    db.Execute(CreateTableSql(Describe(KeyOnlyTable)));
    EntityDao<Point> keys(KeyOnlyTable);
    keys.SetSQLite(&db);
    ASSERT_TRUE(keys.InsertAll(written));
    // There is no column left to set here, yet the update has to succeed and keep both rows.
    EXPECT_TRUE(keys.Update(written[0])) << keys.LastError();
    EXPECT_EQ(keys.Count(), 2);

    // The rows in key_only refer to the node as well, so they must not hold up the deletion
    // either.
    ASSERT_TRUE(nodes.DeleteAll());
    EXPECT_TRUE(points.IsEmpty()) << "rows stay behind that refer to a deleted one";
}

TEST_F(DaoTest, OpensOlderAndNewerFiles) {
    // The old row has no in_use of its own. It reads as true through Since where the column is
    // missing, as false from the default 0 in the second table, and as false from null in the
    // third.
    const struct {
        const char *what, *create;
        bool inUse; // of the row that the file had
    } cases[] = {
        {"lacks a column",
         "create table node (id integer primary key, name, kind, E, N, status_depth, plot_series,"
         " modified_dt, checked, parm)",
         true},
        {"has more, in another order and case",
         "create table node (extra default 5, PARM, in_use default 0, checked,"
         " modified_dt, plot_series, status_depth, n, e, kind, name,"
         " id integer primary key)",
         false},
        {"has an older name",
         "create table node (id integer primary key, name, kind, E, N, status_depth, plot_series,"
         " modified_dt, checked, in_use, old_parm)",
         false},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(c.what);
        db.Execute("drop table if exists node");
        db.Execute(c.create);
        db.Execute("insert into node (id, name) values (1, 'old')");
        // The table was just replaced by one with other columns, so what the dao knows of the
        // former one no longer fits.
        nodes.ForgetColumns();
        Node old;
        ASSERT_TRUE(nodes.ReadOne(old, {})) << nodes.LastError();
        EXPECT_EQ(old.name, "old");
        EXPECT_EQ(old.inUse, c.inUse);

        Node node = MakeNode("new"), read;
        ASSERT_TRUE(nodes.Insert(node, true)) << nodes.LastError();
        node.position.x = 1;
        ASSERT_TRUE(nodes.Update(node)) << nodes.LastError();
        ASSERT_TRUE(nodes.ReadOne(read, SQLiteDBFilter("where id = ?", {2})));
        // Holds in the first case too, where inUse cannot be stored: the record has true, and the
        // value for the missing column is 1.
        EXPECT_EQ(read, node);
    }
}

TEST_F(DaoTest, UpdateRefusesAnIncompleteKey) {
    // With shot missing, the key is incomplete and line alone would match both rows. The sum stays
    // 5 + 6 = 11 if neither was touched.
    db.ExecuteScript("create table point (line, value); insert into point values (1, 5), (1, 6)");
    EXPECT_FALSE(points.Update({1, 2, 7}));
    EXPECT_NE(points.LastError(), "");
    EXPECT_EQ(db.ExecuteScalar("select sum(value) from point"), 11);
}

TEST_F(DaoTest, InsertAllKeepsTheRowsBeforeAFailingOne) {
    CreateTables();
    std::vector<Node> batch = {MakeNode("a"), MakeNode("b"), MakeNode("a"), MakeNode("c")};
    EXPECT_FALSE(nodes.InsertAll(batch, true));
    EXPECT_NE(nodes.LastError().find("UNIQUE constraint failed: node.name"), std::string::npos) << nodes.LastError();
    // Ids are filled in as the rows go in, so b has its own although the batch failed later.
    EXPECT_EQ(batch[1].id, 2);
    std::vector<Node> stored;
    nodes.ReadAll(stored);
    EXPECT_EQ(Names(stored), (std::vector<std::string>{"a", "b"}));

    {
        Transaction guard(db);
        std::vector<Node> more = {MakeNode("d"), MakeNode("d")};
        EXPECT_FALSE(nodes.InsertAll(more));
    }
    // The first d had gone in, but the guard ended without Commit and took it back.
    EXPECT_EQ(nodes.Count(), 2);
    std::vector<Node> none;
    EXPECT_TRUE(nodes.InsertAll(none));
}

TEST_F(DaoTest, ReplaceAllIsAllOrNothing) {
    CreateTables();
    std::vector<Node> stored;
    ASSERT_TRUE(nodes.ReplaceAll({MakeNode("a"), MakeNode("b")})) << nodes.LastError();
    // The second c breaks the unique name. Removing a and b must be undone together with the first
    // c.
    EXPECT_FALSE(nodes.ReplaceAll({MakeNode("c"), MakeNode("c")}));
    nodes.ReadAll(stored);
    EXPECT_EQ(Names(stored), (std::vector<std::string>{"a", "b"}));
    ASSERT_TRUE(nodes.ReplaceAll({MakeNode("c")}));
    // The vector still holds a and b from the last read; ReadAll replaces its contents instead of
    // adding to them.
    nodes.ReadAll(stored);
    EXPECT_EQ(Names(stored), (std::vector<std::string>{"c"}));
}

TEST_F(DaoTest, FiltersBindTheirValues) {
    CreateTables();
    // Quotes, a semicolon and a comment mark would change the statement if they were pasted into
    // it; as bound values they have to match literally.
    const std::string names[] = {"it's", "\"x\"", "'; drop table node; --", "100 % Å"};
    for (const std::string &name : names) {
        Node node = MakeNode(name);
        ASSERT_TRUE(nodes.Insert(node));
    }
    for (const std::string &name : names) {
        const SQLiteDBFilter filter("where name = ? and E > ?", {name, 0.5});
        Node read;
        EXPECT_TRUE(nodes.ExistsWhere(filter));
        ASSERT_TRUE(nodes.ReadOne(read, filter)) << name;
        EXPECT_EQ(read.name, name);
        ASSERT_TRUE(nodes.DeleteWhere(filter));
        // No matching row gives false with an empty LastError, which tells it from a failure, and
        // leaves the record as it was.
        EXPECT_FALSE(nodes.ReadOne(read, filter));
        EXPECT_EQ(nodes.LastError(), "");
        EXPECT_EQ(read.name, name);
    }
    EXPECT_TRUE(nodes.IsEmpty());
}

// The view bears the table's name, so the dao's usual select meets a row that cannot be computed
// after one that can.
TEST_F(DaoTest, AnErrorInMidSelectIsNoEnd) {
    // abs() of the smallest integer overflows.
    db.ExecuteScript("create table stored (line, shot, value);"
                     "insert into stored values (1, 1, 5), (1, 2, -9223372036854775808), (1, 3, 7);"
                     "create view point as select line, shot, abs(value) as value from stored");
    std::vector<Point> read;
    EXPECT_FALSE(points.ReadAll(read));
    EXPECT_NE(points.LastError().find("integer overflow"), std::string::npos) << points.LastError();
    // The row before the error is kept; the false result is what says that the list is incomplete.
    EXPECT_EQ(read.size(), 1u);
    std::vector<double> values;
    EXPECT_FALSE(points.ReadColumnValues("value", values));
    EXPECT_NE(points.LastError(), "");
}

TEST_F(DaoTest, AMissingTableAnswersWithoutRaising) {
    std::vector<Node> read;
    Node node = MakeNode("a");
    EXPECT_FALSE(nodes.ReadAll(read));
    EXPECT_NE(nodes.LastError().find("no such table: node"), std::string::npos) << nodes.LastError();
    EXPECT_FALSE(nodes.Insert(node));
    EXPECT_FALSE(nodes.DeleteAll());
    // After an error Count gives 0 and IsEmpty gives true, so these two cannot tell a missing
    // table from an empty one.
    EXPECT_EQ(nodes.Count(), 0);
    EXPECT_TRUE(nodes.IsEmpty());
    EXPECT_FALSE(nodes.ExistsWhere({}));
    // The same dao must work once the table exists: the earlier failure may not stick.
    CreateTables();
    EXPECT_TRUE(nodes.Insert(node)) << nodes.LastError();
}

struct NamedPoint {
    std::string name;
    int shot = 0;
    double value = 0;
};
constexpr Column<NamedPoint> NamedPointColumns[] = {
    Col<&NamedPoint::name>("node.name"),
    Col<&NamedPoint::shot>("point.shot"),
    Col<&NamedPoint::value>("point.value"),
};
constexpr Join<NamedPoint> NamedPointJoin{"point inner join node on point.line = node.id", NamedPointColumns};

TEST_F(DaoTest, JoinsReadByTheSameLists) {
    CreateTables();
    std::vector<Node> lines = {MakeNode("a"), MakeNode("b")};
    std::vector<Point> written = {{1, 1, 10}, {2, 1, 20}, {2, 2, 30}};
    ASSERT_TRUE(nodes.InsertAll(lines) && points.InsertAll(written));
    EntityJoinDao<NamedPoint> join(NamedPointJoin);
    join.SetSQLite(&db);
    std::vector<NamedPoint> read;
    ASSERT_TRUE(join.ReadAll(read, SQLiteDBFilter("where node.name = ? order by shot", {"b"}))) << join.LastError();
    ASSERT_EQ(read.size(), 2u);
    EXPECT_EQ(read[1].name, "b");
    EXPECT_EQ(read[1].shot, 2);
    EXPECT_EQ(read[1].value, 30);
    // ReadAll of the join returns false when nothing matches, and the empty LastError marks this
    // as no failure.
    EXPECT_FALSE(join.ReadAll(read, SQLiteDBFilter("where point.shot = 9")));
    EXPECT_EQ(join.LastError(), "");
}

} // namespace
