#pragma once

#include "qc/store/db/file_version.h"
#include "qc/store/db/line_values.h"
#include "qc/store/db/unfinished_db.h"
#include "qc/store/qc_records.h"

#include <atomic>
#include <chrono>
#include <future>
#include <optional>
#include <string>
#include <vector>

namespace Domain {

/// All of a process database but the values.
struct ProcessDBRows {
    QCProcessP1File file;
    std::string folder; ///< see `DB::WrittenIn`
    std::vector<QCProcessShot> shots;
    std::vector<QCProcessPlot> plots;
    std::vector<QCProcessSeries> series;
    std::vector<QCProcessPlotResult> plotResults;
    std::vector<DB::FileVersion> versions;
};

/// Makes one process database: `Add` each shot, `Start`, `Finish`, `PutInPlace`. The rows go in at the end, in the
/// order of their keys, so that every table and index only grows at its end. Failures raise. The destructor stops the
/// work and removes what hasn't got to its place.
class LineValuesWriter {
  public:
    LineValuesWriter(std::string path, int seriesCount, std::size_t memory = App::KeyedSpool::DefaultMemory);
    ~LineValuesWriter();

    void Add(const ProcessShotData &shot);
    /// Fills the file on a thread of its own.
    void Start(ProcessDBRows rows);
    /// True when that thread has ended, or was never started.
    bool Wait(std::chrono::milliseconds timeout);
    int GetPercent() const { return percent_; }
    /// Waits until the file is whole and on the disk.
    void Finish();
    void PutInPlace();

  private:
    void Fill(const ProcessDBRows &rows);
    void InsertValues(DB::SQLite &database);

    std::string path_;
    LineValues values_;
    std::optional<DB::UnfinishedDB> file_;
    std::atomic<bool> stop_ = false;
    std::atomic<int> percent_ = 0;
    std::future<void> filling_; ///< last: its destructor waits for the thread
};

} // namespace Domain
