#include "qc/store/db/db_access.h"
#include "qc/store/db/line_values_writer.h"
#include "qc/store/db/qc_db.h"
#include "qc/store/db/qc_filters.h"
#include "qc/store/qc_process_results.h"
#include "qc/store/qc_results.h"
#include "qc/store/qc_results_summary.h"
#include "qc/store/survey_move.h"

#include <utility>

namespace Domain {

namespace {

constexpr int SummaryDecimals = 6;

std::vector<QCProcessSeries> SeriesOf(QCType type) {
    std::vector<QCProcessSeries> series;
    for (std::string &name : SeriesNamesForQCType(type)) {
        std::string unit = SeriesUnitForName(name, "Metres");
        series.push_back({static_cast<int>(series.size()), std::move(name), std::move(unit)});
    }
    return series;
}

void TakeStoredUnits(DB::QCDB &database, QCType type, std::vector<QCProcessSeries> &series) {
    for (const QCSeries &stored : DB::ReadAll(database.seriesDao, DB::ValFilter("qc_type", static_cast<int>(type)))) {
        if (stored.idx >= 0 && stored.idx < std::ssize(series)) {
            series[stored.idx].uom = stored.uom;
        }
    }
}

std::vector<QCProcessShot> ShotRows(const std::vector<ShotTime> &shots) {
    std::vector<QCProcessShot> rows;
    for (const ShotTime &shot : shots) {
        rows.push_back({static_cast<int>(rows.size()), static_cast<double>(shot.sp), shot.day,
                        Utils::RoundToDecimals(shot.seconds, 3)});
    }
    return rows;
}

std::vector<QCPlotSummary> Summarise(int lineId, const QCProcessResults &results) {
    std::vector<QCPlotSummary> plots;
    for (std::string &name : results.GetItemNames()) {
        const int index = static_cast<int>(plots.size());
        std::vector<QCSeriesSummary> series;
        for (const Utils::SeriesStats &stats : results.GetItemStats(index)) {
            const auto figure = [&stats](double value) {
                return stats.HasValues() ? Utils::RoundToDecimals(value, SummaryDecimals) : NoValue;
            };
            series.push_back({0, static_cast<int>(series.size()), figure(stats.Mean()), figure(stats.Min()),
                              figure(stats.Max()), figure(stats.StdDevSample())});
        }
        plots.push_back({{0, lineId, results.qcType, index, std::move(name)}, std::move(series)});
    }
    return plots;
}

void ReplaceSummaries(DB::QCDB &database, int lineId, QCType type, const std::vector<QCPlotSummary> &plots) {
    DB::Delete(database.plotDao, DB::LineProcessFilter(lineId, type));
    for (const QCPlotSummary &plot : plots) {
        const int plotId = DB::Insert<QCPlot>(database.plotDao, plot);
        for (QCSeriesSummary series : plot.seriesSummaries) {
            series.plot_id = plotId;
            if (series.mean == NoValue) {
                DB::Insert(database.emptySeriesDao, {plotId, series.series});
                series = {plotId, series.series};
            }
            DB::Insert(database.seriesSummaryDao, series);
        }
    }
}

} // namespace

struct QCResults::OpenLine {
    OpenLine(const std::string &databasePath, int seriesCount)
        : path(databasePath), writer(databasePath, seriesCount) {}

    std::string path;
    int lineId = 0;
    QCProcessP1File header;
    std::vector<QCProcessSeries> series;
    std::vector<QCPlotSummary> summaries;
    LineValuesWriter writer;
};

QCResults::QCResults(std::string databaseFolder) : folder_(std::move(databaseFolder)) {}

QCResults::~QCResults() = default;

bool QCResults::WriteSeriesTable(const std::string &gridUnit) {
    std::vector<QCSeries> rows;
    for (const QCTypeInfo &info : QCTypes) {
        for (int i = 0; i < std::ssize(info.series); ++i) {
            rows.push_back({info.type, i, std::string(info.series[i]), SeriesUnitForName(info.series[i], gridUnit)});
        }
    }
    return WriteQCDB([&rows](DB::QCDB &database) {
        if (DB::ReadAll(database.seriesDao) != rows) {
            DB::ReplaceAll(database.seriesDao, rows);
        }
    });
}

bool QCResults::OpenLineResults(const P1FileDetails &file, const P1FileDetails &secondFile,
                                const QCProcessResults &results) {
    DiscardLineResults();
    const bool opened = Together([&] {
        auto line = std::make_unique<OpenLine>(ProcessDBPath(file, results.qcType), results.SeriesCount());
        line->lineId = file.id;
        line->header = {0,
                        results.qcType,
                        file.sequenceNumber,
                        file.lineName,
                        file.GetFullPathName(),
                        secondFile.GetFullPathName()};
        line->series = SeriesOf(results.qcType);
        if (ReadQCDB([&](DB::QCDB &database) { TakeStoredUnits(database, results.qcType, line->series); })) {
            line_ = std::move(line);
        }
    });
    lineError_ = lastError_;
    return opened;
}

bool QCResults::OpenLineResultsForFile(const P1FileDetails &file, const QCProcessResults &results) {
    return OpenLineResults(file, {}, results);
}

/// A failure closes the line at once, which gives its room on the disk back, and waits for the end of the save.
void QCResults::OnOpenLine(const std::function<void(OpenLine &)> &work) {
    if (line_ && !Try("write", line_->path, [&] { work(*line_); })) {
        lineError_ = lastError_;
        line_.reset();
    }
}

void QCResults::SaveShotData(const ProcessShotData &shot) {
    OnOpenLine([&](OpenLine &line) { line.writer.Add(shot); });
}

void QCResults::SaveShotDataBatch(const std::vector<ProcessShotData> &shots) {
    for (const ProcessShotData &shot : shots) {
        SaveShotData(shot);
    }
}

void QCResults::BeginSaveProcessResults(const QCProcessResults &results, std::vector<QCProcessPlotResult> plotResults,
                                        const QCComparedFiles &comparedFiles) {
    OnOpenLine([&](OpenLine &line) {
        line.summaries = Summarise(line.lineId, results);
        std::vector<QCProcessPlot> plots;
        for (const QCPlotSummary &plot : line.summaries) {
            plots.push_back({plot.idx, plot.name});
        }
        line.writer.Start({line.header, Folder(), ShotRows(results.shots), std::move(plots), line.series,
                           std::move(plotResults), DB::VersionsOf(comparedFiles)});
    });
}

bool QCResults::WaitForSave(std::chrono::milliseconds timeout) { return !line_ || line_->writer.Wait(timeout); }

int QCResults::GetSavePercent() const { return line_ ? line_->writer.GetPercent() : 100; }

bool QCResults::EndSaveProcessResults() {
    const std::unique_ptr<OpenLine> line = std::move(line_);
    if (!line) {
        lastError_ = lineError_.empty() ? "No results are open for saving" : std::exchange(lineError_, {});
        return false;
    }
    const auto list = [&](const std::vector<QCPlotSummary> &plots) {
        return WriteQCDB(
            [&](DB::QCDB &database) { ReplaceSummaries(database, line->lineId, line->header.qc_type, plots); });
    };
    return Together([&] {
        if (Try("write", line->path, [&] { line->writer.Finish(); }) && list(line->summaries) &&
            !Try("write", line->path, [&] { line->writer.PutInPlace(); })) {
            list({});
        }
    });
}

bool QCResults::SaveProcessResults(const QCProcessResults &results, std::vector<QCProcessPlotResult> plotResults) {
    BeginSaveProcessResults(results, std::move(plotResults));
    return EndSaveProcessResults();
}

void QCResults::DiscardLineResults() {
    line_.reset();
    lineError_.clear();
}

} // namespace Domain
