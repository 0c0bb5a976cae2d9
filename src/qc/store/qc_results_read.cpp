#include "foundation/text/number_text.h"
#include "qc/store/db/db_access.h"
#include "qc/store/db/qc_db.h"
#include "qc/store/db/qc_filters.h"
#include "qc/store/db/qc_process_db.h"
#include "qc/store/qc_results.h"
#include "qc/store/qc_results_summary.h"

#include <algorithm>
#include <unordered_map>

namespace Domain {

namespace {

bool Selects(const QCMask &mask, std::size_t position) {
    return mask.empty() || (position < mask.size() && mask[position]);
}

template <class Row> std::vector<Row> Selected(const std::vector<Row> &rows, const QCMask &mask) {
    std::vector<Row> selected;
    for (std::size_t i = 0; i < rows.size(); ++i) {
        if (Selects(mask, i)) {
            selected.push_back(rows[i]);
        }
    }
    return selected;
}

/// Without copying the names of thousands of receivers for the sake of one.
std::vector<QCProcessPlot> ReadSelectedPlots(DB::QCProcessDB &database, const QCMask &mask) {
    std::vector<QCProcessPlot> plots;
    const auto wanted = static_cast<std::size_t>(std::count(mask.begin(), mask.end(), true));
    std::size_t position = 0;
    DB::ReadRows(*database.Connection(), "select idx, name from plot", DB::OrderFilter("idx"),
                 [&](const DB::SQLiteResult &row) {
                     if (Selects(mask, position++)) {
                         plots.push_back({row.GetInt(0), row.GetString(1)});
                     }
                     return mask.empty() || plots.size() < wanted;
                 });
    return plots;
}

/// False for a database that lacks something.
bool ReadPlotStructure(DB::QCProcessDB &database, const QCProcessP1File &file, QCResultsPlotData &data,
                       const QCMask &plotMask, const QCMask &seriesMask) {
    const DB::OrderFilter byIndex("idx");
    data = {};
    data.header = {file.line_name, file.seq, file.qc_type, file.extended_file_path, file.extended_file_path_2};
    data.plots = ReadSelectedPlots(database, plotMask);
    data.series = DB::ReadAll(database.seriesDao, byIndex);
    for (const QCProcessShot &shot : DB::ReadAll(database.shotDao, byIndex)) {
        data.shots.push_back({Utils::SaturatedToInt(shot.sp), shot.day, shot.time});
    }
    for (const QCProcessPlot &plot : data.plots) {
        data.plotNames.push_back(plot.name);
    }
    for (QCProcessSeries &series : Selected(data.series, seriesMask)) {
        data.seriesNames.push_back(std::move(series.name));
    }
    return (!data.plots.empty() || !plotMask.empty()) && !data.series.empty() && !data.shots.empty();
}

/// Reads plot after plot through the same statements.
class PlotReader {
  public:
    PlotReader(DB::QCProcessDB &database, const std::vector<ShotTime> &shots)
        : database_(database), connection_(*database.Connection()), shots_(shots),
          hasPlotShots_(!database.plotShotDao->IsEmpty()),
          shotsQuery_(connection_.Prepare("select shot_idx from plot_shot where plot_idx = ? order by shot_idx")),
          valuesQuery_(connection_.Prepare("select point_idx, val from series_data where plot_series_hash = ?")) {
        database.plotShotDao->RaiseIfFailed();
    }

    QCPlotPoints ReadPoints(const QCProcessPlot &plot) {
        QCPlotPoints points;
        if (!hasPlotShots_) {
            for (const QCProcessPlotData &row :
                 DB::ReadAll(database_.plotDataDao, DB::ValFilter("plot_idx", plot.idx))) {
                points.x.push_back(row.x_val);
                points.statuses.push_back(row.status);
            }
            return points;
        }
        shotIndexes_.clear();
        ForEachRow(shotsQuery_, plot.idx, [&](const DB::SQLiteResult &row) { shotIndexes_.push_back(row.GetInt(0)); });
        points.shotIndexes = shotIndexes_;
        points.statuses.assign(shotIndexes_.size(), QCPlotPoints::Accepted);
        points.x.reserve(shotIndexes_.size());
        for (const int shot : shotIndexes_) {
            if (shot < 0 || shot >= std::ssize(shots_)) {
                throw std::runtime_error(plot.name + " has a point at a shot that the line lacks");
            }
            points.x.push_back(shots_[shot].seconds - shots_.front().seconds);
        }
        return points;
    }

    void AddSeries(const QCProcessPlot &plot, const QCProcessSeries &series, QCPlotPoints &points) {
        rows_.clear();
        ForEachRow(valuesQuery_, DB::QCProcessDB::SeriesKey(plot.idx, series.idx), [&](const DB::SQLiteResult &row) {
            rows_.emplace_back(row.GetInt(0), row.IsNull(1) ? NoValue : row.GetDouble(1));
        });
        // They nearly always come in order; SQLite would sort them all the same.
        if (!std::ranges::is_sorted(rows_, {}, &Row::first)) {
            std::ranges::stable_sort(rows_, {}, &Row::first);
        }
        std::vector<double> &values = points.values.emplace_back(rows_.empty() ? 0 : points.x.size());
        for (std::size_t i = 0; i < values.size(); ++i) {
            values[i] = i < rows_.size() ? rows_[i].second : NoValue;
            if (values[i] == NoValue) {
                points.statuses[i] = QCPlotPoints::WithoutValue;
            }
        }
    }

  private:
    using Row = std::pair<int, double>;

    template <class Take> void ForEachRow(DB::SQLiteQuery &query, int key, Take take) {
        query.Reset();
        query.Bind(key);
        if (auto row = connection_.QueryPrepared(query)) {
            do {
                take(*row);
            } while (row->Next());
            row->RaiseIfFailed();
        }
    }

    DB::QCProcessDB &database_;
    DB::SQLite &connection_;
    const std::vector<ShotTime> &shots_;
    bool hasPlotShots_;
    DB::SQLiteQuery shotsQuery_;
    DB::SQLiteQuery valuesQuery_;
    std::vector<int> shotIndexes_;
    std::vector<Row> rows_;
};

/// False when the observer has stopped it.
bool ReadPlotValues(DB::QCProcessDB &database, QCResultsPlotData &data, const std::vector<QCProcessPlot> &plots,
                    const QCMask &seriesMask, QCResultsObserver *observer) {
    const std::vector<QCProcessSeries> series = Selected(data.series, seriesMask);
    std::size_t done = 0;
    int percent = -1;
    const auto advance = [&](std::size_t steps) {
        done += steps;
        const int now = plots.empty() ? 0 : static_cast<int>(done * 100 / (plots.size() * (series.size() + 1)));
        if (observer && now != percent) {
            observer->ProgressChanged(percent = now);
        }
        return !observer || !observer->StopRequested();
    };

    const DB::Transaction oneLock(*database.Connection(), DB::OpenMode::ReadOnly);
    PlotReader reader(database, data.shots);
    std::vector<QCPlotPoints> points;
    advance(0);
    for (const QCProcessPlot &plot : plots) {
        points.push_back(reader.ReadPoints(plot));
        if (!advance(1)) {
            return false;
        }
    }
    for (std::size_t i = 0; i < plots.size(); ++i) {
        for (const QCProcessSeries &one : series) {
            reader.AddSeries(plots[i], one, points[i]);
        }
        if (!advance(series.size())) {
            return false;
        }
    }
    data.points = std::move(points);
    return true;
}

} // namespace

bool QCResults::ReadSelectedPlotData(const P1FileDetails &file, QCType type, QCResultsPlotData &data,
                                     const QCMask &plotMask, const QCMask &seriesMask) {
    const std::string path = ProcessDBPath(file, type);
    bool exists = false;
    bool found = false;
    Try("read", path, [&] {
        exists = DB::DatabaseExists(path);
        if (exists && observer_) {
            observer_->ProgressStarted();
        }
        const auto database = OpenResults(file, type);
        found = database && ReadPlotStructure(*database, *ReadHeader(*database), data, plotMask, seriesMask) &&
                ReadPlotValues(*database, data, data.plots, seriesMask, observer_);
    });
    if (exists && observer_) {
        observer_->ProgressFinished();
    }
    return found;
}

bool QCResults::ReadPlotData(const P1FileDetails &file, QCType type, QCResultsPlotData &data,
                             const QCMask &seriesMask) {
    const std::string path = ProcessDBPath(file, type);
    bool found = false;
    Try("read", path, [&] {
        const auto database = OpenResults(file, type);
        found = database && ReadPlotStructure(*database, *ReadHeader(*database), data, {}, seriesMask);
    });
    return found;
}

bool QCResults::ReadPlotDataWithMask(const P1FileDetails &file, QCType type, QCResultsPlotData &data, int plotIndex,
                                     const QCMask &seriesMask) {
    const std::string path = ProcessDBPath(file, type);
    bool found = false;
    data.points.clear();
    Try("read", path, [&] {
        const auto database = OpenResults(file, type);
        found = database && plotIndex >= 0 && plotIndex < std::ssize(data.plots) &&
                ReadPlotValues(*database, data, {data.plots[plotIndex]}, seriesMask, nullptr);
    });
    return found;
}

bool QCResults::ReadLineSummary(P1FileDetails &file, QCResultsSummary &summary) {
    bool found = false;
    ReadQCDB([&](DB::QCDB &database) {
        const auto stored = DB::ReadFirst(database.p1FileDao, DB::P1FilePathFilter(file), file);
        if (!stored) {
            return;
        }
        file = *stored;
        std::unordered_map<int, std::vector<QCSeriesSummary>> seriesOfPlot;
        const DB::SeriesSummaryFilter ofLine(file.id, summary.qcType);
        const std::vector<DB::EmptySeries> empty = database.ReadEmptySeries(ofLine);
        for (QCSeriesSummary &row : DB::ReadAll(database.seriesSummaryDao, ofLine)) {
            if (std::ranges::binary_search(empty, DB::EmptySeries{row.plot_id, row.series})) {
                row.mean = row.min = row.max = row.sd = NoValue;
            }
            seriesOfPlot[row.plot_id].push_back(row);
        }
        for (const QCPlot &plot : DB::ReadAll(database.plotDao, DB::LineProcessFilter(file.id, summary.qcType))) {
            summary.plots.push_back({plot, std::move(seriesOfPlot[plot.id])});
            found = !summary.plots.back().seriesSummaries.empty();
        }
    });
    return found;
}

bool QCResults::ReadLinePlots(const P1FileDetails &file, QCType type, std::vector<std::string> &names) {
    const bool read = ReadQCDB([&](DB::QCDB &database) {
        if (const auto stored = DB::ReadFirst(database.p1FileDao, DB::P1FilePathFilter(file))) {
            for (QCPlot &plot : DB::ReadAll(database.plotDao, DB::LineProcessFilter(stored->id, type))) {
                names.push_back(std::move(plot.name));
            }
        }
    });
    return read && !names.empty();
}

} // namespace Domain
