/*
 * Tests the SQLite files that hold check results, line data, attributes and preplots: their exact
 * layout, how older files are converted when opened, and how preplot lines are saved and found.
 * The fixture works on a temporary folder; Open creates or converts a file and closes it again,
 * Script makes it look old, and Sql and Layout read back what is there. Conversion belongs to
 * opening for writing, while reading an old summary must leave its bytes as they were. The last
 * test needs no file and checks the choice of a preplot direction.
 */
#include "foundation/text/string_utils.h"
#include "qc/preplot/qc_preplot_manager.h"
#include "qc/store/db/qc_db.h"
#include "qc/store/db/qc_line_attributes_db.h"
#include "qc/store/db/qc_line_db.h"
#include "qc/store/db/qc_preplot_db.h"
#include "qc/store/db/qc_process_db.h"
#include "tests/qc/store/store_folder.h"
#include "tests/support/refused_change.h"

using namespace Domain;

namespace {

struct QCDatabases : StoreFolder {
    // The database is a local object, so its connection is closed on return and the test can then
    // read, alter or delete the file.
    template <class Database> void Open(const std::string &name, DB::OpenMode mode = DB::OpenMode::ReadWrite) {
        const Database database(folder.Path(name), mode);
        ASSERT_FALSE(database.HasErrors()) << database.GetErrorText();
    }

    // A line for each table and index. "*" marks a key, "+" ids that are never given twice, ">" a cascading reference.
    std::string Layout(const std::string &name) const {
        // Sql puts ";" between rows, which becomes a line end here so that a failed comparison
        // shows the table that differs.
        const auto lines = [&](const std::string &sql) { return Utils::ReplaceText(Sql(name, sql), ";", "\n") + '\n'; };
        // Built from SQLite's own schema tables, so it describes the file as it is and not what
        // the program believes. A reference is shown only if both delete and update cascade;
        // losing either one changes the text. Types are in lower case, so their spelling in the
        // schema does not matter. The names starting with "sqlite" are left out because SQLite
        // makes those tables and indexes itself.
        return "version " + lines("pragma user_version") + lines(R"(
            select m.name || iif(m.sql like '%autoincrement%', '+', '') || ': ' || (
                select group_concat(c.name || ' ' || lower(c.type) || iif(c.pk, '*', '') || ifnull((
                    select '>' || f."table" || '.' || f."to" from pragma_foreign_key_list(m.name) f
                    where f."from" = c.name and on_delete = 'CASCADE' and on_update = 'CASCADE'), ''), ', ')
                from pragma_table_info(m.name) c)
            from sqlite_master m where type = 'table' and name not like 'sqlite%'
            union all
            select name || ' on ' || tbl_name || ': ' || (select group_concat(name, ', ') from pragma_index_info(m.name))
            from sqlite_master m where type = 'index' and name not like 'sqlite%')");
    }
};

} // namespace

TEST_F(QCDatabases, HaveTheLayoutsThatOtherProgramsRead) {
    // Writes both the summary qc.db and the results file of the line, whose layouts are compared
    // next. The other databases below are made by opening them.
    StoreResults<QCType::Feather>(Register("/data/a.p190"));
    // The order of columns is part of the comparison, and so is the version at the top. A program
    // that reads by position would get wrong values after a column is moved, even if all names
    // stayed.
    EXPECT_EQ(
        Layout("qc.db"),
        "version 13\n"
        "p1_file+: id integer*, file_path text, fileinzipfile_name text, data_format integer, line_name text, seq "
        "integer, fsp real, lsp real, fgsp real, lgsp real, modified_dt text, size integer, status_integrity integer, "
        "status_offsets integer, status_nodes integer, status_streamer_depth integer, status_rx_interval integer, "
        "status_feather integer, last_processed_dt text, processing_status integer, azimuth integer, num_shots "
        "integer, line_number text, line_type text, line_type_name text, line_length real, start_year integer, "
        "preplot_azimuth real\n"
        "plot+: id integer*, line_id integer>p1_file.id, qc_type integer, idx integer, name text\n"
        "series: qc_type integer*, idx integer*, name text, uom text\n"
        "series_summary: plot_id integer>plot.id, series integer, mean real, min real, max real, sd real\n"
        "empty_series: plot_id integer*>plot.id, series integer*\n"
        "stat_test_summary: test_id integer*, p1_file_id integer*>p1_file.id, result_type integer, num_failures real\n"
        "shot_count_by_day+: id integer*, dt text, num_shots integer\n"
        "shot_count_cumulative+: id integer*, dt text, num_shots_cumulative integer\n"
        "file_version: p1_file_id integer*>p1_file.id, size integer, modified_dt text, modified_utc text, crc32 "
        "integer\n"
        "line_shot_count: p1_file_id integer, size integer, modified_dt text, dt text, num_shots integer\n"
        "survey_place: folder text\n"
        "series_summary_index on series_summary: plot_id\n"
        "plot_line_index on plot: line_id, qc_type\n");
    EXPECT_EQ(Layout("a.p190.feather.db"),
              "version 8\n"
              "p1_file+: id integer*, qc_type integer, seq integer, line_name text, extended_file_path text, "
              "extended_file_path_2 text\n"
              "shot: idx integer*, sp real, day integer, time real\n"
              "plot: idx integer*, name text\n"
              "series: idx integer*, name text, uom text\n"
              "plot_data: plot_idx integer>plot.idx, x_val real, status integer\n"
              "plot_shot: plot_idx integer*>plot.idx, shot_idx integer*>shot.idx\n"
              "series_data: plot_series_hash integer, point_idx integer, val real\n"
              "stat_test_result+: id integer*, plot_idx integer>plot.idx, series_idx integer>series.idx, type integer, "
              "min real, max real, parm1 text, parm2 text, parm3 text, parm4 text, val_is_num_missed integer, "
              "precision integer, result_type integer, num_failures real, description text, sort_order integer, "
              "test_id integer, data_value_type integer\n"
              "plot_result+: id integer*, plot_idx integer>plot.idx, result_type integer, num_failures integer\n"
              "file_version: file integer*, size integer, modified_dt text, modified_utc text, crc32 integer\n"
              "written_in: folder text\n"
              "plot_data_index on plot_data: plot_idx\n"
              "series_data_index on series_data: plot_series_hash\n");
    // Opening for writing is enough to create the file with all its tables; no row has to be
    // stored first.
    Open<DB::QCLineDB>("line");
    EXPECT_EQ(Layout("line"), "version 2\n"
                              "shot+: id integer*, sp real, timestamp text, idx integer\n"
                              "node+: id integer*, p1_file_id integer, name text, node_type integer\n"
                              "node_pos: node_id integer*>node.id, sp real*, E real, N real\n");
    Open<DB::QCLineAttributesDB>("attributes");
    EXPECT_EQ(Layout("attributes"),
              "version 1\n"
              "attribute: id integer*, idx integer, name text\n"
              "node+: id integer*, p1_file_id integer, idx integer, name text, node_type integer\n"
              "shot+: id integer*, p1_file_id integer, idx integer, sp real, day integer, time real\n"
              "node_pos+: id integer*, node_id integer>node.id, shot_id integer>shot.id, E real, N real\n"
              "attribute_val+: id integer*, attr_id integer>attribute.id, node_pos_id integer>node_pos.id, val real\n"
              "idx_attribute_val_attr_node_pos on attribute_val: attr_id, node_pos_id\n"
              "idx_node_pos_node_id on node_pos: node_id\n"
              "idx_node_pos_shot_id on node_pos: shot_id\n"
              "idx_node_pos_shot_node on node_pos: shot_id, node_id\n"
              "idx_node_p1_type_id on node: p1_file_id, node_type, id\n"
              "idx_shot_p1_id_idx on shot: p1_file_id, id, idx\n"
              "idx_shot_id_idx on shot: id, idx\n"
              "idx_attribute_val_node_pos on attribute_val: node_pos_id\n");
    Open<DB::QCPreplotDB>("preplot");
    EXPECT_EQ(Layout("preplot"),
              "version 1\n"
              "preplot_line+: id integer*, line_name text, line_number text, fsp real, lsp real, num_shots integer, "
              "az_deg real, length real\n"
              "preplot_point+: id integer*, line_id integer>preplot_line.id, sp real, E real, N real\n");
}

TEST_F(QCDatabases, OldSummariesKeepTheirRowsFromVersion5) {
    // Newest first, so the first n names are the columns that an older file lacks: version 12
    // lacks just preplot_azimuth, version 9 lacks the first four, and version 5 all ten.
    const std::string added[] = {"preplot_azimuth",   "start_year",       "line_length", "line_type_name",
                                 "line_type",         "line_number",      "num_shots",   "azimuth",
                                 "processing_status", "last_processed_dt"};
    // Version 4 loses its files and plots but keeps the shot count, hence "13,0,0,1". A file of
    // version 14 is newer than the program's 13 and keeps its number; it must not be set back.
    const struct {
        int version;
        int columnsMissing;
        std::string after; // version, files, plots, shot counts
    } cases[] = {
        {4, 10, "13,0,0,1"}, {5, 10, "13,1,1,1"}, {9, 4, "13,1,1,1"}, {12, 1, "13,1,1,1"}, {14, 0, "14,1,1,1"}};
    // Gives the columns of a newly created file, with which each converted one is compared at the
    // end of the loop.
    Open<DB::QCDB>("new");
    for (const auto &[version, columnsMissing, after] : cases) {
        SCOPED_TRACE(version);
        std::filesystem::remove(folder.Path("qc.db"));
        Register("/data/a.p190");
        std::string script = "insert into plot values (1, 1, 9, 0, 'A'); insert into shot_count_by_day values (1, '', "
                             "5); drop index plot_line_index;";
        for (int i = 0; i < columnsMissing; ++i) {
            script += "alter table p1_file drop column " + added[i] + ';';
        }
        Script("qc.db", script + "pragma user_version = " + std::to_string(version));

        // Reading must cope with the missing columns without converting the file, so its bytes are
        // compared before and after.
        const std::string bytes = folder.Read("qc.db");
        std::vector<P1FileDetails> files;
        ASSERT_TRUE(store.ReadP1Files(files)) << store.LastError();
        EXPECT_EQ(files.at(0).lineName, "1001P007");
        // Not EXPECT_EQ, which would print both database files on failure.
        EXPECT_TRUE(folder.Read("qc.db") == bytes);

        // The first opening for writing since the version was set back, so the conversion happens
        // here.
        Open<DB::QCDB>("qc.db");
        EXPECT_EQ(Sql("qc.db", "select user_version, (select count(*) from p1_file), (select count(*) from plot), "
                               "(select count(*) from shot_count_by_day) from pragma_user_version"),
                  after);
        const std::string columns = "select name from pragma_table_info('p1_file')";
        // The names are listed in table order, so a column added in another place than in a new
        // file fails as well.
        EXPECT_EQ(Sql("qc.db", columns), Sql("new", columns));
    }
}

TEST_F(QCDatabases, OldProcessDatabasesKeepTheirRowsFromVersion6) {
    const P1FileDetails file = Register("/data/a.p190");
    const std::string name = "a.p190.feather.db";
    // The expected text holds the version, the numbers of series values and plot shots, and the
    // last column of stat_test_result. Version 5 is brought to 8 and loses its series values.
    // Versions 6 and 7 keep number and rows and gain data_type, not data_value_type. Version 9 is
    // newer and left alone, so test_id is last once the script has dropped the column behind it.
    const std::pair<int, std::string> cases[] = {
        {5, "8,0,1,data_value_type"}, {6, "6,1,1,data_type"}, {7, "7,1,1,data_type"}, {9, "9,1,1,test_id"}};
    for (const auto &[version, after] : cases) {
        // Runs in each round because the script drops data_value_type again: the results file must
        // have that column once more by then, whatever the round before left.
        StoreResults<QCType::Feather>(file);
        Script(name, "alter table stat_test_result drop column data_value_type; pragma user_version = " +
                         std::to_string(version));
        Open<DB::QCProcessDB>(name);
        // The second opening must find nothing left to do. Adding a column that is already there
        // is an error in SQLite, and Open would report it.
        Open<DB::QCProcessDB>(name);
        EXPECT_EQ(
            Sql(name,
                "select user_version, (select count(*) from series_data), (select count(*) from plot_shot), (select "
                "name from pragma_table_info('stat_test_result') order by cid desc) from pragma_user_version"),
            after);
        // Saving has to follow the layout it finds: in a file of version 7 the value goes into
        // data_type, where RateOfChange is stored as 2.
        if (version == 7) {
            QCProcessStatTestResult result;
            result.test.data_value_type = StatTestDataValueType::RateOfChange;
            ASSERT_TRUE(store.SaveStatTestResults(file, QCType::Feather, {result}, {})) << store.LastError();
            EXPECT_EQ(Sql(name, "select data_type from stat_test_result"), "2");
        }
    }
}

TEST_F(QCDatabases, AnOldLineDatabaseGainsTheShotIndex) {
    Script("line", "create table shot (id integer primary key autoincrement, sp real, timestamp text); insert into "
                   "shot values (1, 1001, ''); pragma user_version = 1");
    Open<DB::QCLineDB>("line");
    Open<DB::QCLineDB>("line");
    // The old row gets 0 for the new column. The version stays 1, although a new file has 2, so
    // the second opening cannot rely on the version to know that the column is there.
    EXPECT_EQ(Sql("line", "select sp, idx, user_version from shot, pragma_user_version"), "1001.0,0,1");
}

TEST_F(QCDatabases, APreplotIsAppendedWholeOrNotAtAll) {
    QCPreplotManager preplot(folder.Path());
    std::vector<QCPreplotLine> lines;
    EXPECT_FALSE(preplot.ReadAllLines(lines));
    // Both texts must be empty: a preplot that does not exist yet is no error, and trying to read
    // it must not create a file.
    EXPECT_EQ(preplot.LastError() + Files(), "");

    // The quote in the number "1'" would break an SQL statement that had the number pasted into
    // its text, so it tests saving and searching alike.
    lines = {{0, "L1", "1'", 1, 9, 9, 45, 100, {{0, 0, 1, 10, 20}, {0, 0, 9, 11, 21}}},
             {0, "L2", "2", 1, 9, 9, 45, 100, {{0, 0, 5, 30, 40}}}};
    ASSERT_TRUE(preplot.SaveLines(lines));
    ASSERT_TRUE(preplot.SaveLines(lines));
    // Saving appends and writes the new ids into the lines it was given. The first call used ids 1
    // and 2, the second 3 and 4, so the points of the second line now refer to 4.
    EXPECT_EQ(lines[1].points[0].line_id, 4);
    // Refuses the single point of L2. By then L1 and its points have been inserted, so the four
    // lines counted below show that these were taken back too.
    const RefusedChange refused("insert on preplot_point when new.sp = 5", "no");
    EXPECT_FALSE(preplot.SaveLines(lines));
    EXPECT_EQ(preplot.LastError(), "Unable to write \"" + folder.Path("qc_preplot.db") + "\": no");

    ASSERT_TRUE(preplot.ReadAllLines(lines));
    ASSERT_EQ(lines.size(), 4);
    EXPECT_EQ(lines[3].points.at(0).E, 30);
    QCPreplotLine line;
    ASSERT_TRUE(preplot.ReadLineByNumber("1'", line));
    EXPECT_EQ(line.id, 1);
    std::vector<App::Coord2D> points;
    ASSERT_TRUE(preplot.FindLine("1'", points));
    EXPECT_EQ(points, (std::vector<App::Coord2D>{{10, 20}, {11, 21}}));
    // Numbers must match exactly: "1" does not find "1'".
    EXPECT_FALSE(preplot.FindLine("1", points));

    ASSERT_TRUE(preplot.DeleteAllLines());
    // The union covers both tables, so points left behind without a line would show as well.
    EXPECT_EQ(Sql("qc_preplot.db", "select id from preplot_point union select id from preplot_line"), "");
}

TEST(PreplotAzimuth, IsTheNearerDirectionAroundTheCircle) {
    // A line can be shot either way, so its azimuth and the reverse are both candidates. For 10.4
    // and a file at 185 the reverse, 190.4, is nearer and gives 190. At exactly 90 degrees from
    // both, as for 10 and 100, the reverse wins. Distances go around the circle, so 359 is 2 from
    // 1. The result is rounded but not wrapped: 359.7 gives 360, not 0.
    const struct {
        double ofLine; // number "1"; another line runs at 90.2
        std::string fileNumber;
        int ofFile;
        double expected;
    } cases[] = {{10.4, "1", 185, 190}, {10.4, "1", 100, 10},   {10, "1", 100, 190},
                 {1, "1", 359, 1},      {359.7, "1", 350, 360}, {45.6, "3", 68, 46},
                 {45.6, "3", 248, 226}, {45.6, "3", 250, 270},  {2, "3", 355, 2}};
    P1FileDetails file;
    for (const auto &[ofLine, fileNumber, ofFile, expected] : cases) {
        // The other line comes first, so taking the first entry would fail. An equal number goes
        // before nearness: a file "1" at 100 gets 10 although 90.2 is much nearer. The number "3"
        // fits neither line, and then directions are compared: at 250 the reverse of 90.2 is about
        // 20 away and that of 45.6 about 24, hence 270.
        const QCPreplotLine lines[] = {{0, "", "2", 0, 0, 0, 90.2, 0, {}}, {0, "", "1", 0, 0, 0, ofLine, 0, {}}};
        file.lineNumber = fileNumber;
        file.azimuth = ofFile;
        EXPECT_EQ(PreplotAzimuth(lines, file), expected) << ofLine << " shot at " << ofFile;
    }
    // Without preplot lines the result is 0, which cannot be told from a line that runs due north.
    EXPECT_EQ(PreplotAzimuth({}, file), 0);
}
