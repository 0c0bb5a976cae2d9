/*
 * Lays out the tables of "qc.db" and holds the queries that need more than a plain read of one
 * table. The column lists tie members of records to columns, and the constructor pairs each list
 * with the dao for its rows. Tables that older files may lack are asked for before they are read.
 * `AddCheckedVersions` adds to files from `p1_file` what `file_version` knows of them.
 */
#include "qc/store/db/qc_db.h"

#include "project/qc_type_table.h"
#include "qc/store/db/db_access.h"
#include "qc/store/db/qc_filters.h"

#include <map>

namespace DB {

namespace {

using namespace Domain;

// A type's number is the index of its status in `qcStatuses`; the column's name comes from the
// table of QC types.
template <QCType Type> constexpr auto StatusOf() {
    return Col<&P1FileDetails::qcStatuses, static_cast<int>(Type)>(QCInfo(Type).statusColumn);
}

// `Since` gives the schema version that brought a column, and the default for rows from before it.
// The versions never fall down the list: new columns go at the end, because other programs read
// this table by position.
constexpr Column<P1FileDetails> P1FileColumns[] = {
    Col<&P1FileDetails::id>("id").RowId(),
    Col<&P1FileDetails::filePath>("file_path").Key(),
    Col<&P1FileDetails::memberName>("fileinzipfile_name").Key(),
    Col<&P1FileDetails::dataFormat>("data_format"),
    Col<&P1FileDetails::lineName>("line_name"),
    Col<&P1FileDetails::sequenceNumber>("seq"),
    Col<&P1FileDetails::firstSP>("fsp").Type("real"),
    Col<&P1FileDetails::lastSP>("lsp").Type("real"),
    Col<&P1FileDetails::firstGoodSP>("fgsp").Type("real"),
    Col<&P1FileDetails::lastGoodSP>("lgsp").Type("real"),
    Col<&P1FileDetails::modified>("modified_dt"),
    Col<&P1FileDetails::size>("size"),
    StatusOf<QCType::Integrity>(),
    StatusOf<QCType::Offsets>(),
    StatusOf<QCType::Nodes>(),
    StatusOf<QCType::StreamerDepth>(),
    StatusOf<QCType::ReceiverInterval>(),
    StatusOf<QCType::Feather>(),
    Col<&P1FileDetails::lastProcessed>("last_processed_dt").Since(6, "0"),
    Col<&P1FileDetails::processingStatus>("processing_status").Since(7, "0"),
    Col<&P1FileDetails::azimuth>("azimuth").Since(8, "0"),
    Col<&P1FileDetails::numShots>("num_shots").Since(9, "0"),
    Col<&P1FileDetails::lineNumber>("line_number").Since(9, "null"),
    Col<&P1FileDetails::lineType>("line_type").Since(9, "null"),
    Col<&P1FileDetails::lineTypeName>("line_type_name").Since(10, "null"),
    Col<&P1FileDetails::lineLength>("line_length").Since(11, "0"),
    Computed(
        "start_year", [](const P1FileDetails &file) { return file.firstTime.GetYear(); },
        [](P1FileDetails &file, int year) {
            // Rows from before version 12 have 0 for the year, which must not overwrite the one in
            // `firstTime`.
            if (year > 0) {
                file.firstTime.SetYear(year);
            }
        })
        .Since(12, "0"),
    Col<&P1FileDetails::preplotAzimuth>("preplot_azimuth").Since(13, "0"),
};

constexpr Column<QCPlot> PlotColumns[] = {
    Col<&QCPlot::id>("id").RowId(),   Col<&QCPlot::line_id>("line_id").References("p1_file(id)"),
    Col<&QCPlot::qc_type>("qc_type"), Col<&QCPlot::idx>("idx"),
    Col<&QCPlot::name>("name"),
};

// An index counts within its QC type, so two types can both have a series 0; the primary key takes
// both columns.
constexpr Column<QCSeries> SeriesColumns[] = {
    Col<&QCSeries::qc_type>("qc_type").Key(),
    Col<&QCSeries::idx>("idx").Key(),
    Col<&QCSeries::name>("name"),
    Col<&QCSeries::uom>("uom"),
};

constexpr Column<QCSeriesSummary> SeriesSummaryColumns[] = {
    Col<&QCSeriesSummary::plot_id>("plot_id").References("plot(id)").Key(),
    Col<&QCSeriesSummary::series>("series").Key(),
    Col<&QCSeriesSummary::mean>("mean"),
    Col<&QCSeriesSummary::min>("min"),
    Col<&QCSeriesSummary::max>("max"),
    Col<&QCSeriesSummary::sd>("sd"),
};

constexpr Column<EmptySeries> EmptySeriesColumns[] = {
    Col<&EmptySeries::plot_id>("plot_id").References("plot(id)").Key(),
    Col<&EmptySeries::series>("series").Key(),
};

constexpr Column<QCProcessStatTestSummary> StatTestSummaryColumns[] = {
    Col<&QCProcessStatTestSummary::test_id>("test_id").Key(),
    Col<&QCProcessStatTestSummary::p1_file_id>("p1_file_id").References("p1_file(id)").Key(),
    Col<&QCProcessStatTestSummary::result_type>("result_type"),
    Col<&QCProcessStatTestSummary::num_failures>("num_failures"),
};

constexpr Column<QCShotCountByDay> ShotCountByDayColumns[] = {
    Col<&QCShotCountByDay::id>("id").RowId(),
    Col<&QCShotCountByDay::dt>("dt"),
    Col<&QCShotCountByDay::num_shots>("num_shots"),
};

constexpr Column<QCShotCountCumulative> ShotCountCumulativeColumns[] = {
    Col<&QCShotCountCumulative::id>("id").RowId(),
    Col<&QCShotCountCumulative::dt>("dt"),
    Col<&QCShotCountCumulative::num_shots_cumulative>("num_shots_cumulative"),
};

// The number of the file is its id here, hence the reference to `p1_file`. The other columns come
// from the shared list, so a change there changes this table, too.
constexpr auto CheckedVersionColumns = ConcatColumns<FileVersion>(
    {Col<&FileVersion::file>("p1_file_id").References("p1_file(id)").Key()}, FileVersionColumns);

constexpr Column<LineShotCount> LineShotCountColumns[] = {
    Col<&LineShotCount::p1_file_id>("p1_file_id"), Col<&LineShotCount::size>("size"),
    Col<&LineShotCount::modified>("modified_dt"),  Col<&LineShotCount::dt>("dt"),
    Col<&LineShotCount::num_shots>("num_shots"),
};

constexpr Column<SurveyPlace> SurveyPlaceColumns[] = {Col<&SurveyPlace::folder>("folder")};

constexpr Schema::Drop Drops[] = {{5, "plot"}, {5, "series"}, {5, "series_summary"}, {5, "stat_test_summary"},
                                  {5, "shot"}, {5, "p1_file"}};

// `line_id` leads `plot_line_index`, so it serves a search by line alone as well as one by line
// and type.
constexpr std::string_view Indexes = "create index if not exists series_summary_index on series_summary(plot_id);"
                                     "create index if not exists plot_line_index on plot(line_id, qc_type);";

} // namespace

QCDB::QCDB(const std::string &path, OpenMode mode) : VersionedDB(path, mode) {
    // 13 is also the highest `Since` above; a column that comes with `Since(14)` needs 14 here.
    // The lambda is generic because each table has a row type of its own.
    SetUp({.version = 13, .drops = Drops, .indexes = Indexes}, [this](auto take) {
        take(Table<P1FileDetails>{"p1_file", P1FileColumns}, p1FileDao);
        take(Table<QCPlot>{"plot", PlotColumns}, plotDao);
        take(Table<QCSeries>{"series", SeriesColumns, "primary key (qc_type, idx)"}, seriesDao);
        take(Table<QCSeriesSummary>{"series_summary", SeriesSummaryColumns}, seriesSummaryDao);
        take(Table<EmptySeries>{"empty_series", EmptySeriesColumns, "primary key (plot_id, series)"}, emptySeriesDao);
        take(Table<QCProcessStatTestSummary>{"stat_test_summary", StatTestSummaryColumns,
                                             "primary key (test_id, p1_file_id)"},
             statTestSummaryDao);
        take(Table<QCShotCountByDay>{"shot_count_by_day", ShotCountByDayColumns}, shotCountByDayDao);
        take(Table<QCShotCountCumulative>{"shot_count_cumulative", ShotCountCumulativeColumns}, shotCountCumulativeDao);
        take(Table<FileVersion>{"file_version", CheckedVersionColumns, "primary key (p1_file_id)"}, fileVersionDao);
        take(Table<LineShotCount>{"line_shot_count", LineShotCountColumns}, lineShotCountDao);
        take(Table<SurveyPlace>{"survey_place", SurveyPlaceColumns}, placeDao);
    });
}

std::vector<EmptySeries> QCDB::ReadEmptySeries(const SQLiteDBFilter &filter) {
    // Opening a file to read creates no tables, so an older one may lack this; without the check
    // the read would raise instead of finding nothing.
    return HasTable(*this, "empty_series") ? ReadAll(emptySeriesDao, filter) : std::vector<EmptySeries>();
}

std::vector<LineShotCount> QCDB::ReadLineShotCounts() {
    return HasTable(*this, "line_shot_count") ? ReadAll(lineShotCountDao) : std::vector<LineShotCount>();
}

std::vector<P1FileDetails> QCDB::ReadPaths() {
    std::vector<P1FileDetails> files;
    // Only the id and the names are filled in. Don't pass these records to `Update`: the defaults
    // of the other members would replace what the row holds.
    ReadRows(*Connection(), "select id, file_path, fileinzipfile_name from p1_file", {},
             [&](const SQLiteResult &result) {
                 P1FileDetails &file = files.emplace_back();
                 file.id = result.GetInt(0);
                 file.SetFilePath(result.GetString(1), result.GetString(2));
                 return true;
             });
    return files;
}

std::vector<P1FileDetails> QCDB::ReadNamesakes(const P1FileDetails &file) {
    const std::string name = file.GetFileName();
    // The query only narrows the rows down: for "a.p190" it also finds "ba.p190", which the exact
    // comparison below removes, along with the file itself. Unlike `like`, `instr` heeds case and
    // takes `%` and `_` as they stand.
    std::vector<P1FileDetails> files =
        ReadAll(p1FileDao, SQLiteDBFilter("where instr(file_path, ?1) or instr(fileinzipfile_name, ?1)", {name}));
    std::erase_if(files, [&](const P1FileDetails &other) {
        return other.GetFileName() != name || other.GetFullPathName() == file.GetFullPathName();
    });
    return files;
}

void QCDB::AddCheckedVersions(std::vector<P1FileDetails> &files) {
    std::map<int, FileVersion> versions;
    if (!files.empty() && HasTable(*this, "file_version")) {
        // A single file is looked up by its id; for several the whole table is read once, which
        // spares a query for each.
        const SQLiteDBFilter filter = files.size() == 1 ? ValFilter("p1_file_id", files.front().id) : SQLiteDBFilter();
        for (const FileVersion &version : ReadAll(fileVersionDao, filter)) {
            versions[version.file] = version;
        }
    }
    for (P1FileDetails &file : files) {
        const auto version = versions.find(file.id);
        // Assigned in either case, so that no earlier value survives. `Of` gives none when size or
        // date differ: a version of 4,800 bytes says nothing of a row with 5,000.
        file.checkedVersion = version != versions.end() ? version->second.Of(file) : std::nullopt;
    }
}

} // namespace DB
