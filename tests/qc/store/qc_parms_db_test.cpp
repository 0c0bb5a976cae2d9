/*
 * Tests the parameter database: that each table's reader and writer put values into the right
 * columns, that the columns keep their places, and that older files are converted without losing
 * more than they must. The first test inserts rows by position and lets the data access objects
 * read, update and insert them. For the conversion tests WriteOldFile creates a current file,
 * fills it and takes later columns away again. Opening for writing converts such a file, opening
 * for reading does not, and several threads may open it at once.
 */
#include "qc/config/config_node_store.h"
#include "qc/store/qc_parms_db.h"
#include "qc/store/qc_parms_tables.h"
#include "tests/support/temp_folder.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <thread>

#include <gtest/gtest.h>

using namespace DB;

namespace {

using Row = std::vector<std::string>;

// All rows of a table as texts, by position.
std::vector<Row> RowsOf(SQLite &database, std::string_view table) {
    std::vector<Row> rows;
    // Query returns nothing for an empty table and otherwise already stands on the first row, so
    // the loop reads before it moves on.
    if (auto row = database.Query("select * from " + std::string(table) + " order by rowid")) {
        do {
            Row &texts = rows.emplace_back();
            for (int i = 0; i < row->ColumnCount(); ++i) {
                texts.push_back(row->GetString(i));
            }
        } while (row->Next());
    }
    return rows;
}

// What a file holds when each column has a value of its own: keys the given number, others a 1 in one integer column
// alone, since flags store no more.
Row MakeRow(std::span<const ColumnInfo> columns, int key, std::size_t marked) {
    const bool hasKey = std::any_of(columns.begin(), columns.end(), [](const auto &column) { return column.isKey; });
    Row row;
    // With key 1 and column 2 marked, a text or real column at position 3 gets 100 + 2 + 3 and so
    // "105.5"; with key 2 it gets "205.5". Neighbours thus differ within a row, and equal columns
    // differ between rows. The ".5" makes a number read back the same from a real column as from a
    // text column.
    for (std::size_t i = 0; i < columns.size(); ++i) {
        const ColumnInfo &column = columns[i];
        if (column.isRowId || (hasKey && column.isKey)) {
            row.push_back(std::to_string(key));
        } else if (column.name == "use_mapping_gui_name") {
            row.push_back("1");
        } else if (column.type == "integer") {
            row.push_back(i == marked ? "1" : "0");
        } else {
            row.push_back(std::to_string(100 * key + marked + i) + ".5");
        }
    }
    return row;
}

void InsertByPosition(SQLite &database, std::string_view table, const Row &row) {
    std::string parameters = "?";
    for (std::size_t i = 1; i < row.size(); ++i) {
        parameters += ", ?";
    }
    // Names no columns, so the values follow the table's real order. A data access object that
    // takes one column for another cannot hide it by making the same mistake in writing and
    // reading.
    SQLiteQuery query = database.Prepare("insert into " + std::string(table) + " values (" + parameters + ")");
    for (const std::string &value : row) {
        query.Bind(value);
    }
    database.ExecuteQuery(query);
}

TEST(QCParmsDB, EveryTableKeepsItsColumnsApart) {
    TempFolder folder;
    QCParmsDB db(folder.Path("qc_parms.db"));
    ASSERT_FALSE(db.HasErrors()) << db.GetErrorText();
    // The made-up rows refer to sets that do not exist. This must come before the transaction,
    // because SQLite ignores a change of this setting inside one.
    db.DisableForeignKeys();
    SQLite &file = *db.Connection();
    Transaction oneWriteToDisk(file);
    int tables = 0;
    ForEachQCParmsTable([&]<class T>(const Table<T> &table, EntityDao<T> *QCParmsDB::*member) {
        EntityDao<T> &dao = *(db.*member);
        const std::vector<ColumnInfo> columns(table.columns.begin(), table.columns.end());
        ++tables;
        // One round for each column, since integer columns may be flags and hold no more than 0
        // and 1. Two of them that were swapped would both be 0 in most rounds, but differ when one
        // of them is marked.
        for (std::size_t marked = 0; marked < columns.size(); ++marked) {
            SCOPED_TRACE(std::string(table.name) + '.' + std::string(columns[marked].name));
            const Row written = MakeRow(columns, 1, marked);
            const Row other = MakeRow(columns, 2, marked);
            InsertByPosition(file, table.name, written);
            T record;
            // An empty condition takes whatever row there is, so the table must hold just the one
            // written above. That is why each round ends by deleting everything.
            ASSERT_TRUE(dao.ReadOne(record, {})) << dao.LastError();

            ASSERT_TRUE(dao.DeleteAll());
            // The same key with other values: the mark is one column further on and the texts are
            // one higher, 106.5 instead of 105.5. Update has to write all the changed columns to
            // get the first row back.
            InsertByPosition(file, table.name, MakeRow(columns, 1, marked + 1));
            InsertByPosition(file, table.name, other);
            ASSERT_TRUE(dao.Update(record)) << dao.LastError();
            // The second row must be unchanged, which shows that Update is limited to the record's
            // own key.
            EXPECT_EQ(RowsOf(file, table.name), (std::vector<Row>{written, other}));

            ASSERT_TRUE(dao.DeleteAll());
            ASSERT_TRUE(dao.Insert(record)) << dao.LastError();
            std::vector<Row> inserted = RowsOf(file, table.name);
            ASSERT_EQ(inserted.size(), 1u);
            // Insert may give the row a new id, so this column is not compared.
            if (columns[0].isRowId) {
                inserted[0][0] = written[0];
            }
            EXPECT_EQ(inserted[0], written);
            ASSERT_TRUE(dao.DeleteAll());
        }
    });
    // Guards against a table that the visitor leaves out and that would then pass untested. It is
    // also the number of tables listed in the next test.
    EXPECT_EQ(tables, 19);
}

TEST(QCParmsDB, OlderProgramsFindTheColumnsInTheirPlaces) {
    // The order within each text counts. SQLite adds a column to an existing table at its end, so
    // a new one belongs at the end here too; otherwise new and converted files would differ.
    const std::map<std::string, std::string> tables = {
        {"stat_test_set", "id qc_type name"},
        {"stat_test_item", "set_id name sort_order"},
        {"stat_test", "id set_id item_name series_idx type min max parm1 parm2 parm3 parm4 val_is_num_missed precision "
                      "description sort_order data_value_type"},
        {"stat_test_series", "qc_type idx name uom"},
        {"trend_config_set", "id qc_type name"},
        {"trend_config_item", "id set_id config sort_order"},
        {"qc_parms_current_set", "id mode qc_type set_name"},
        {"streamer_config", "id idx name short_name num across_offset along_offset above_offset num_rcvrs "
                            "first_rcvr_num mid_rcvr_num last_rcvr_num"},
        {"config_node_set", "id qc_type name"},
        {"config_node", "id set_id sort_order node_type name short_name vessel_num source_num streamer_num node_num "
                        "rx_num depth_source is_first_rx is_last_rx"},
        {"config_node_mapping_set", "id qc_type name"},
        {"config_node_mapping",
         "id set_id sort_order node_1_type node_1_name node_1_short_name node_1_vessel_num node_1_source_num "
         "node_1_streamer_num node_1_node_num node_1_rx_num node_1_depth_source node_2_type node_2_name "
         "node_2_short_name node_2_vessel_num node_2_source_num node_2_streamer_num node_2_node_num node_2_rx_num "
         "node_2_depth_source mapping_category use_mapping_gui_name mapping_gui_name"},
        {"cloudqc_config", "id key val"},
        {"cloudqc_type_config", "id qc_type name filename_modifier label_x label_y main_db_status_field has_process_db "
                                "has_category_qc has_category_qc_trend has_category_acc_test "
                                "has_category_acc_test_trend in_use"},
        {"cloudqc_user_config_default_group", "id idx group_name"},
        {"cloudqc_user_config_default", "id idx config_group_name config_name qc_category_name qc_type"},
        {"cloudqc_user_config_default_item", "id cloudqc_user_config_default_id item_name"},
        {"cloudqc_user_config_default_series", "id cloudqc_user_config_default_id series_name"},
        {"cloudqc_user_config_default_measurement", "id cloudqc_user_config_default_id measurement_name"},
    };
    TempFolder folder;
    QCParmsDB db(folder.Path("qc_parms.db"));
    EXPECT_EQ(db.GetUserVersion(), 9);
    std::map<std::string, std::string> found;
    // Reads the names from the file's own schema in the order of their positions. SQLite's
    // internal tables, such as the one for autoincrement, are left out.
    auto column =
        db.Connection()->Query("select t.name, c.name from sqlite_schema t, pragma_table_info(t.name) c "
                               "where t.type = 'table' and t.name not like 'sqlite_%' order by t.name, c.cid");
    do {
        // The first column of a table creates its empty entry, and the later ones are added after
        // a space.
        std::string &names = found[column->GetString(0)];
        names += (names.empty() ? "" : " ") + column->GetString(1);
    } while (column->Next());
    EXPECT_EQ(found, tables);
}

// A file as the program wrote it at that schema version, with a row in each table that changed since.
std::string WriteOldFile(const TempFolder &folder, int version) {
    const std::string path = folder.Path("v" + std::to_string(version) + ".db");
    // Each entry takes back what came with version "since", and applies to files older than that.
    // Version 5 loses the columns of 6, 7 and 8, version 7 just those of 8, and version 10 none.
    const struct {
        int since;
        const char *undo;
    } changes[] = {
        {2, "alter table stat_test drop column sort_order"},
        {6, "alter table cloudqc_type_config drop column in_use"},
        {7, "alter table stat_test drop column data_value_type"},
        {8, "alter table config_node_mapping drop column mapping_category;"
            "alter table config_node_mapping drop column use_mapping_gui_name;"
            "alter table config_node_mapping drop column mapping_gui_name"},
    };
    QCParmsDB db(path);
    Transaction oneWriteToDisk(*db.Connection());
    // Inserted while the layout is still the current one, before columns are dropped. The node
    // belongs to set 7 and the pair to set 5, which lets the tests see what happens to rows whose
    // set is lost.
    db.Connection()->ExecuteScript(
        "insert into stat_test (item_name, parm1) values ('item', 2.5);"
        "insert into cloudqc_type_config (name) values ('Offsets');"
        "insert into streamer_config (name) values ('S01');"
        "insert into config_node_set values (7, 20, 'old set');"
        "insert into config_node (set_id, name) values (7, 'V1');"
        "insert into config_node_mapping_set values (5, 0, 'old pairs');"
        "insert into config_node_mapping (set_id, node_1_name, node_2_name) values (5, 'V1', 'G1')");
    for (const auto &change : changes) {
        if (version < change.since) {
            db.Connection()->ExecuteScript(change.undo);
        }
    }
    // The number alone tells the program how old the file is, so it has to match the columns left
    // above.
    db.Execute("pragma user_version = " + std::to_string(version));
    oneWriteToDisk.Commit();
    return path;
}

TEST(QCParmsDB, OldFilesKeepWhatCanBeKept) {
    // Versions 1 and 2 lose both kinds of sets, pairs are kept from version 5 and streamers from
    // version 9. A version 10 file is newer than the program and keeps its number and rows.
    const struct {
        int version, newVersion;
        int nodeSets, pairSets, pairs, streamers; // nodes and tests always stay
    } cases[] = {
        {1, 9, 0, 0, 0, 0}, {2, 9, 0, 0, 0, 0}, {3, 9, 1, 1, 0, 0}, {4, 9, 1, 1, 0, 0},   {5, 9, 1, 1, 1, 0},
        {7, 9, 1, 1, 1, 0}, {8, 9, 1, 1, 1, 0}, {9, 9, 1, 1, 1, 1}, {10, 10, 1, 1, 1, 1},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE("version " + std::to_string(c.version));
        TempFolder folder;
        const std::string path = WriteOldFile(folder, c.version);
        const std::string before = folder.Read("v" + std::to_string(c.version) + ".db");
        {
            // Reading must manage with the old columns and leave the file unconverted, which the
            // comparison of bytes below confirms. The block closes this connection before the file
            // is opened for writing.
            QCParmsDB untouched(path, OpenMode::ReadOnly);
            Domain::QCProcessStatTest test;
            EXPECT_TRUE(untouched.statTestDao->ReadOne(test, {})) << untouched.statTestDao->LastError();
        }
        EXPECT_EQ(folder.Read("v" + std::to_string(c.version) + ".db"), before);

        QCParmsDB db(path);
        ASSERT_FALSE(db.HasErrors()) << db.GetErrorText();
        EXPECT_EQ(db.GetUserVersion(), c.newVersion);
        EXPECT_EQ(db.configNodeSetDao->Count(), c.nodeSets);
        EXPECT_EQ(db.configNodeDao->Count(), 1);
        EXPECT_EQ(db.configNodeMappingSetDao->Count(), c.pairSets);
        EXPECT_EQ(db.configNodeMappingDao->Count(), c.pairs);
        EXPECT_EQ(db.streamerConfigDao->Count(), c.streamers);
        EXPECT_EQ(db.streamerConfigDao->LastError(), "");

        Domain::QCProcessStatTest test;
        ASSERT_TRUE(db.statTestDao->ReadOne(test, {})) << db.statTestDao->LastError();
        EXPECT_EQ(test.item_name, "item");
        EXPECT_EQ(test.test.parm1, 2.5);
        EXPECT_EQ(test.sort_order, 0);
        Domain::CloudQCTypeConfig type;
        ASSERT_TRUE(db.cloudQCTypeConfigDao->ReadOne(type, {}));
        // A row from before version 6 had no such flag and counts as in use. From version 6 on the
        // stored value is kept, and the inserted row left it unset.
        EXPECT_EQ(type.in_use, c.version < 6);

        Domain::ConfigNodeSet set;
        ASSERT_TRUE(db.configNodeSetDao->Insert(set, true));
        // The id 7 stays used even where the conversion dropped that set. The old node still
        // refers to 7, so a new set with this id would take it over.
        EXPECT_EQ(set.id, 8) << "a new set takes over the nodes of a lost one";
        ASSERT_TRUE(db.configNodeSetDao->DeleteAll());
        // Deleting the sets cascades to their nodes. Where set 7 was kept, its node goes with it
        // and 0 remain; where it was lost in the conversion, the node belongs to no set and stays.
        EXPECT_EQ(db.configNodeDao->Count(), c.nodeSets ? 0 : 1) << "foreign keys are off";
    }
}

TEST(QCParmsDB, ReadingMakesNoFile) {
    TempFolder folder;
    QCParmsDB db(folder.Path("qc_parms.db"), OpenMode::ReadOnly);
    EXPECT_EQ(db.GetErrors(), std::vector<std::string>{"DB path not found"});
    // After a failed opening the data access objects are null, so callers have to look at the
    // errors before they use one.
    EXPECT_EQ(db.configNodeSetDao, nullptr);
    EXPECT_FALSE(std::filesystem::exists(folder.Path("qc_parms.db")));
}

TEST(QCParmsDBThreads, AnOldFileIsConvertedOnce) {
    TempFolder folder;
    // Version 4 is chosen because its conversion deletes the pairs. A second conversion would also
    // delete those that another thread has saved in the meantime.
    const std::string path = WriteOldFile(folder, 4);
    std::vector<std::thread> threads;
    for (int i = 0; i < 6; ++i) {
        threads.emplace_back([&path, i] {
            // Each thread opens the file itself, so several may find version 4 at the same time
            // and try to convert it.
            Domain::ConfigNodeDBManager store(Domain::QCType::Offsets, path);
            Domain::ConfigNodeMappingSet set;
            set.name = std::to_string(i);
            set.mappings.resize(1);
            EXPECT_TRUE(store.SaveConfigNodeMappingSet(set)) << store.LastError();
        });
    }
    for (std::thread &thread : threads) {
        thread.join();
    }
    // One pair from each of the six threads. The old pair is gone through the conversion: 7 would
    // mean that it stayed, fewer than 6 that saved pairs were lost.
    EXPECT_EQ(QCParmsDB(path, OpenMode::ReadOnly).configNodeMappingDao->Count(), 6);
}

} // namespace
