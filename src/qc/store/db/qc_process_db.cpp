/*
 * Holds the results of one line for one QC type: shots, plots, series, the data of both, and the
 * outcomes of the tests. Rows refer to plots, series and shots by idx, except in "series_data",
 * where one number stands for plot and series together. The constructor first settles the name of
 * a late column in files of versions 6 and 7, then sets up the tables and last adds the join for
 * plot results. Indexes on the bulk data are not part of that: BuildIndexes and DropIndexes are
 * called apart.
 */
#include "qc/store/db/qc_process_db.h"

#include "qc/store/db/db_access.h"

namespace DB {

namespace {

using namespace Domain;

constexpr Column<QCProcessP1File> P1FileColumns[] = {
    Col<&QCProcessP1File::id>("id").RowId(),
    Col<&QCProcessP1File::qc_type>("qc_type"),
    Col<&QCProcessP1File::seq>("seq"),
    Col<&QCProcessP1File::line_name>("line_name"),
    Col<&QCProcessP1File::extended_file_path>("extended_file_path").Key(),
    Col<&QCProcessP1File::extended_file_path_2>("extended_file_path_2"),
};

// idx is itself the primary key, and "plot_shot" refers to it, so renumbering shots means changing
// both tables.
constexpr Column<QCProcessShot> ShotColumns[] = {
    Col<&QCProcessShot::idx>("idx").With("primary key").Key(),
    Col<&QCProcessShot::sp>("sp"),
    Col<&QCProcessShot::day>("day"),
    Col<&QCProcessShot::time>("time"),
};

constexpr Column<QCProcessPlot> PlotColumns[] = {
    Col<&QCProcessPlot::idx>("idx").With("primary key").Key(),
    Col<&QCProcessPlot::name>("name"),
};

constexpr Column<QCProcessSeries> SeriesColumns[] = {
    Col<&QCProcessSeries::idx>("idx").With("primary key").Key(),
    Col<&QCProcessSeries::name>("name"),
    Col<&QCProcessSeries::uom>("uom"),
};

// The status belongs to a plot at one x_val, not to any one of its series.
constexpr Column<QCProcessPlotData> PlotDataColumns[] = {
    Col<&QCProcessPlotData::plot_idx>("plot_idx").References("plot(idx)").Key(),
    Col<&QCProcessPlotData::x_val>("x_val").Key(),
    Col<&QCProcessPlotData::status>("status"),
};

// Only tells which shots a plot has; a shot without a row here is not in that plot.
constexpr Column<QCProcessPlotShot> PlotShotColumns[] = {
    Col<&QCProcessPlotShot::plot_idx>("plot_idx").References("plot(idx)").Key(),
    Col<&QCProcessPlotShot::shot_idx>("shot_idx").References("shot(idx)").Key(),
};

// Plot and series share one column, packed by SeriesKey and taken apart again on reading. That
// works only for series from 0 to 99 and plots that are not negative: series 100 of plot 3 would
// get 400, the key of series 0 of plot 4. The key is an int, which also limits the plot number to
// about 21 million.
constexpr Column<QCProcessSeriesData> SeriesDataColumns[] = {
    Computed(
        "plot_series_hash",
        [](const QCProcessSeriesData &row) { return QCProcessDB::SeriesKey(row.plot_idx, row.series_idx); },
        [](QCProcessSeriesData &row, int key) {
            // Undoes SeriesKey: 1205 gives plot 12 and series 5.
            row.plot_idx = key / QCProcessDB::SeriesPerPlot;
            row.series_idx = key % QCProcessDB::SeriesPerPlot;
        })
        .Key(),
    Col<&QCProcessSeriesData::point_idx>("point_idx").Key(),
    Col<&QCProcessSeriesData::val>("val"),
};

/// The four parameters are numbers in columns declared as text.
constexpr Column<QCProcessStatTestResult> StatTestResultColumns[] = {
    Col<&QCProcessStatTestResult::id>("id").RowId(),
    Col<&QCProcessStatTestResult::plot_idx>("plot_idx").References("plot(idx)"),
    Col<&QCProcessStatTestResult::series_idx>("series_idx").References("series(idx)"),
    Col<&QCProcessStatTestResult::test, &StatTest::type>("type"),
    Col<&QCProcessStatTestResult::test, &StatTest::min>("min"),
    Col<&QCProcessStatTestResult::test, &StatTest::max>("max"),
    Col<&QCProcessStatTestResult::test, &StatTest::parm1>("parm1").Type("text"),
    Col<&QCProcessStatTestResult::test, &StatTest::parm2>("parm2").Type("text"),
    Col<&QCProcessStatTestResult::test, &StatTest::parm3>("parm3").Type("text"),
    Col<&QCProcessStatTestResult::test, &StatTest::parm4>("parm4").Type("text"),
    Col<&QCProcessStatTestResult::test, &StatTest::val_is_num_missed>("val_is_num_missed"),
    Col<&QCProcessStatTestResult::test, &StatTest::precision>("precision"),
    Col<&QCProcessStatTestResult::result, &StatTestResult::state>("result_type"),
    Col<&QCProcessStatTestResult::result, &StatTestResult::value>("num_failures"),
    Col<&QCProcessStatTestResult::description>("description"),
    Col<&QCProcessStatTestResult::sort_order>("sort_order"),
    Col<&QCProcessStatTestResult::test_id>("test_id"),
    Col<&QCProcessStatTestResult::test, &StatTest::data_value_type>("data_value_type").Alias("data_type").Since(8, "0"),
};

constexpr Column<QCProcessPlotResult> PlotResultColumns[] = {
    Col<&QCProcessPlotResult::id>("id").RowId(),
    Col<&QCProcessPlotResult::plot_idx>("plot_idx").References("plot(idx)"),
    Col<&QCProcessPlotResult::result_type>("result_type"),
    Col<&QCProcessPlotResult::num_failures>("num_failures"),
};

// Columns of the join set up in the constructor, with names that carry their table. A plot without
// a row in "plot_result" does not appear, and one with two rows would appear twice.
constexpr Column<QCProcessPlotResultDetails> PlotResultDetailsColumns[] = {
    Col<&QCProcessPlotResultDetails::plot_idx>("plot.idx"),
    Col<&QCProcessPlotResultDetails::name>("plot.name"),
    Col<&QCProcessPlotResultDetails::result_type>("plot_result.result_type"),
    Col<&QCProcessPlotResultDetails::num_failures>("plot_result.num_failures"),
};

// The shared columns of a file version, preceded by the file as primary key, so each file of a
// comparison has at most one row.
constexpr auto ComparedVersionColumns =
    ConcatColumns<FileVersion>({Col<&FileVersion::file>("file").With("primary key").Key()}, FileVersionColumns);

constexpr Column<WrittenIn> WrittenInColumns[] = {Col<&WrittenIn::folder>("folder")};

/// The name under which versions 6 and 7 gain their last column.
constexpr Column<QCProcessStatTestResult> DataTypeColumn[] = {
    Col<&QCProcessStatTestResult::test, &StatTest::data_value_type>("data_type").Alias("data_value_type").Since(8, "0"),
};

constexpr Schema::Drop Drops[] = {{6, "p1_file"},         {6, "shot"},   {6, "plot"},
                                  {6, "plot_data"},       {6, "series"}, {6, "series_data"},
                                  {6, "stat_test_result"}};

} // namespace

QCProcessDB::QCProcessDB(const std::string &path, OpenMode mode) : VersionedDB(path, mode) {
    // This must come before SetUp, whose own list calls the column "data_value_type" and knows
    // "data_type" only as its alias. A version 7 file thus gains "data_type", while a new file
    // gets "data_value_type", and both are read into the same member. A database open only for
    // reading counts as version 0 here and is left as it is.
    if (const int version = IsReadOnly() ? 0 : GetUserVersion(); version == 6 || version == 7) {
        AddMissingColumns(Table<QCProcessStatTestResult>{"stat_test_result", DataTypeColumn});
    }
    SetUp({.version = 8, .drops = Drops, .numberStaysFrom = 6}, [this](auto take) {
        take(Table<QCProcessP1File>{"p1_file", P1FileColumns}, p1FileDao);
        take(Table<QCProcessShot>{"shot", ShotColumns}, shotDao);
        take(Table<QCProcessPlot>{"plot", PlotColumns}, plotDao);
        take(Table<QCProcessSeries>{"series", SeriesColumns}, seriesDao);
        take(Table<QCProcessPlotData>{"plot_data", PlotDataColumns}, plotDataDao);
        take(Table<QCProcessPlotShot>{"plot_shot", PlotShotColumns, "primary key (plot_idx, shot_idx)"}, plotShotDao);
        take(Table<QCProcessSeriesData>{"series_data", SeriesDataColumns}, seriesDataDao);
        take(Table<QCProcessStatTestResult>{"stat_test_result", StatTestResultColumns}, statTestResultDao);
        take(Table<QCProcessPlotResult>{"plot_result", PlotResultColumns}, plotResultDao);
        take(Table<FileVersion>{"file_version", ComparedVersionColumns}, fileVersionDao);
        take(Table<WrittenIn>{"written_in", WrittenInColumns}, writtenInDao);
    });
    // As the join needs its tables, plotResultDetailsDao stays null after an error.
    if (!HasErrors()) {
        plotResultDetailsDao = AddDao(Join<QCProcessPlotResultDetails>{
            "plot inner join plot_result on plot_result.plot_idx = plot.idx", PlotResultDetailsColumns});
    }
}

// SetUp runs in the body of this class's constructor, so a virtual call made from there already
// reaches this override.
std::string QCProcessDB::CreateSql(const TableInfo &table) const {
    std::string sql = CreateTableSql(table);
    if (table.name == "plot_shot") {
        // Put in before the last semicolon, so "...);" becomes "...) without rowid;". SQLite
        // accepts this only for a table with a primary key, which "plot_shot" gets from its table
        // clause in the constructor.
        sql.insert(sql.rfind(';'), " without rowid"); // its key is all it has, and would be stored twice
    }
    return sql;
}

// The table is looked for first because a select from a missing one would raise. A table without a
// row gives an empty folder too, so a caller cannot tell the two cases apart.
std::string QCProcessDB::ReadFolder() {
    return HasTable(*this, "written_in") ? ReadFirst(writtenInDao).value_or(WrittenIn()).folder : std::string();
}

// Kept out of SetUp so that many rows can be written first: an index that exists already must be
// updated with each row. Until this has run, finding one plot or series means going through the
// whole table. The second index serves searches by SeriesKey; all series of plot 3 lie in it from
// 300 to 399. A repeated call does nothing.
void QCProcessDB::BuildIndexes() {
    Connection()->ExecuteScript("create index if not exists plot_data_index on plot_data(plot_idx);"
                                "create index if not exists series_data_index on series_data(plot_series_hash);");
}

// The names must match those in BuildIndexes, or an index would silently stay. Nothing happens if
// they are not there, and the data itself is untouched.
void QCProcessDB::DropIndexes() {
    Connection()->ExecuteScript("drop index if exists plot_data_index; drop index if exists series_data_index;");
}

} // namespace DB
