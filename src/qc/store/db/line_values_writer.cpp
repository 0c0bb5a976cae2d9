/*
 * Builds a process database under another name and then moves it to its place. `Add` collects the
 * values; `Start` hands the other rows to a thread that runs `Fill`, all in one transaction;
 * `Finish` waits for it and raises what it raised; `PutInPlace` comes after that. While the thread
 * runs, `values_` and `file_` are its own, and the caller's side uses the atomic members.
 */
#include "qc/store/db/line_values_writer.h"

#include "foundation/files/paths.h"
#include "foundation/sqlite/sqlite_batch_insert.h"
#include "qc/store/db/db_access.h"
#include "qc/store/db/qc_process_db.h"

namespace Domain {

namespace {

/// From here on large pages pay: an empty database of them takes a megabyte.
constexpr std::int64_t ManyRows = 200'000;
/// Some 15 MB.
constexpr std::int64_t RowsBetweenSyncs = 500'000;

} // namespace

LineValuesWriter::LineValuesWriter(std::string path, int seriesCount, std::size_t memory)
    : path_(std::move(path)), values_(Utils::ExtractFileDir(path_), seriesCount, memory) {}

// `Fill` looks at the flag before each plot. The members go afterwards, `filling_` first, so the
// thread has ended before `file_` and `values_`, which it uses, are destroyed.
LineValuesWriter::~LineValuesWriter() { stop_ = true; }

void LineValuesWriter::Add(const ProcessShotData &shot) {
    // From `Start` on the thread reads the values, so shots that come later are left out.
    if (!filling_.valid()) {
        values_.Add(shot);
    }
}

void LineValuesWriter::Start(ProcessDBRows rows) {
    if (filling_.valid() || values_.PlotCount() > std::ssize(rows.plots)) {
        throw std::logic_error("the values don't belong to these results");
    }
    filling_ = std::async(std::launch::async, [this, rows = std::move(rows)] { Fill(rows); });
}

bool LineValuesWriter::Wait(std::chrono::milliseconds timeout) {
    return !filling_.valid() || filling_.wait_for(timeout) == std::future_status::ready;
}

void LineValuesWriter::Finish() {
    if (!filling_.valid()) {
        throw std::logic_error("the save has not begun");
    }
    filling_.get();
}

void LineValuesWriter::PutInPlace() { file_.value().PutInPlace(); }

void LineValuesWriter::Fill(const ProcessDBRows &rows) {
    // A point makes one row in `plot_shot` and one per series in `series_data`: 60,000 points of
    // three series are 240,000 rows, which calls for large pages.
    const bool isLarge = values_.PointCount() * (values_.SeriesCount() + 1) > ManyRows;
    file_.emplace(path_, isLarge ? DB::UnfinishedDB::LargePages : DB::UnfinishedDB::SmallPages);
    {
        // The block ends the use of the database here before the file is synced.
        const auto database = DB::Open<DB::QCProcessDB>(file_->Name(), DB::OpenMode::Unfinished);
        DB::Transaction transaction(*database->Connection());
        // Built afterwards, the index of the values would need a long sort that can't be stopped.
        database->BuildIndexes();
        DB::Insert(database->p1FileDao, rows.file);
        DB::Insert(database->writtenInDao, {rows.folder});
        DB::ReplaceAll(database->shotDao, rows.shots);
        DB::ReplaceAll(database->plotDao, rows.plots);
        DB::ReplaceAll(database->seriesDao, rows.series);
        DB::ReplaceAll(database->plotResultDao, rows.plotResults);
        DB::ReplaceAll(database->fileVersionDao, rows.versions);
        InsertValues(*database->Connection());
        transaction.Commit();
    }
    file_->Sync();
    percent_ = 100;
}

void LineValuesWriter::InsertValues(DB::SQLite &database) {
    DB::BatchInsert<int, int> plotShots(database, "plot_shot (plot_idx, shot_idx)");
    DB::BatchInsert<int, int, double> seriesData(database, "series_data (plot_series_hash, point_idx, val)");
    std::int64_t pointsDone = 0;
    std::int64_t pointsSynced = 0;
    for (int plotIndex = 0; plotIndex < values_.PlotCount(); ++plotIndex) {
        if (stop_) {
            throw std::runtime_error("stopped");
        }
        const LineValues::Plot &plot = values_.ReadPlot(plotIndex);
        for (const LineValues::Point &point : plot.points) {
            plotShots.Add(plotIndex, point.shotIndex);
        }
        for (int series = 0; series < values_.SeriesCount(); ++series) {
            const int key = DB::QCProcessDB::SeriesKey(plotIndex, series);
            for (const LineValues::Point &point : plot.points) {
                seriesData.Add(key, point.shotIndex, plot.Value(point, series));
            }
        }
        pointsDone += std::ssize(plot.points);
        // Rows alone bring it to 99 at most; 100 is for a synced file. There is a plot only if a
        // point was added, so the divisor isn't 0.
        percent_ = static_cast<int>(pointsDone * 99 / values_.PointCount());
        // With three series this comes after more than 125,000 points, always between two plots,
        // so one large plot can go well beyond it.
        if ((pointsDone - pointsSynced) * (values_.SeriesCount() + 1) > RowsBetweenSyncs) {
            file_->StartSync();
            pointsSynced = pointsDone;
        }
    }
    plotShots.Finish();
    seriesData.Finish();
}

} // namespace Domain
