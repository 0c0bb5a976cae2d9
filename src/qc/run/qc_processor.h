#pragma once

#include "foundation/log/module_error_handler.h"
#include "p1/files/p1_file_details.h"
#include "qc/run/qc_process_data.h"
#include "qc/run/qc_waypoints_tracker.h"
#include "qc/store/qc_process_results.h"
#include "qc/store/qc_records.h"

#include <chrono>
#include <memory>
#include <string>
#include <vector>

namespace Domain {

class QCResults;

/// What a file's row says of one check.
enum class QCStatus { NotRun = 0, Failed = 1, Passed = 2, CouldNotRun = 3 };

/// One check of a QC run. It serves all files of the run, and a subclass gets these calls for each:
///
///     Initialise      drops all of the file before, makes the items, OpenResults
///     ProcessShot     for each good shot: SaveShotData
///     Finalise        StoreResults, and the verdict; only for a line that was read whole
///     WriteOutputs    CSV file and reports, once the results are in their place
///
/// After Stop or a failure the later calls don't come. Statuses and old results are the business of the run, which
/// logs the errors and warnings after `Initialise`, and those that came later at the end of the file.
class QCProcessor : public App::ModuleErrorHandler {
  public:
    QCProcessor(QCType type, QCProcessData &processData);
    QCProcessor(const QCProcessor &) = delete;
    QCProcessor &operator=(const QCProcessor &) = delete;
    virtual ~QCProcessor();

    QCType GetQCType() const { return type_; }
    bool HasAcceptanceTests() const;

    /// False, with an error, when it can't run on the file. Leaves the reader anywhere.
    bool BeginFile(const P1FileDetails &file, IP1Reader &reader);
    /// These two come before and after all processors handle the shot. The index counts the good shots from 0.
    virtual void PreShot(int /*shotIndex*/, const QCShot &) {}
    virtual void PostShot(int /*shotIndex*/, const QCShot &) {}
    void HandleShot(int shotIndex, const QCShot &shot);
    /// The reader stands where the last good shot left it. `CouldNotRun` is for a check that has measured nothing: it
    /// says why, and leaves no results.
    virtual QCStatus Finalise(IP1Reader &reader) = 0;
    /// The results fill their files on threads of their own: true when they are through.
    bool WaitForSave(std::chrono::milliseconds timeout);
    int GetSavePercent() const;
    /// Puts the results in their place.
    [[nodiscard]] virtual bool CommitResults(std::string &reason);
    virtual void WriteOutputs() {}
    /// Leaves nothing of results that weren't committed.
    void DiscardResults();

  protected:
    virtual bool Initialise(IP1Reader &reader) = 0;
    virtual void ProcessShot(int shotIndex, const QCShot &shot) = 0;

    QCProcessData &Data() const { return processData_; }
    const QCParms &Parms() const { return processData_.parms; }
    const P1FileDetails &File() const { return file_; }
    DataFormat GetDataFormat() const { return processData_.generalInfo.dataFormat; }
    const std::string &GetLineName() const { return processData_.generalInfo.lineName; }
    /// Of the shots so far, the one at hand included; the SPs are -1 before the first.
    const std::vector<ShotTime> &ShotTimes() const { return shotTimes_; }
    int ShotCount() const { return static_cast<int>(shotTimes_.size()); }
    double GetFirstSP() const { return firstSP_; }
    double GetLastSP() const { return lastSP_; }

    /// Adds the error and returns false.
    bool Refuse(std::string reason);
    /// The same at the end of the line.
    QCStatus MeasuredNothing(std::string reason);
    /// False with an error.
    bool SetUpProjection(IP1Reader &reader);
    /// False when the line has none; a fallback is a warning.
    bool SetUpWaypoints(IP1Reader &reader, const WaypointParms &parms);
    QCWaypointsTracker &Waypoints() { return waypoints_; }

    /// Once the results have their items. A check with two kinds of results opens the second after it has stored the
    /// first: the next two calls go to those opened last. A failure of any of them is told by `CommitResults`.
    void OpenResults(const QCProcessResults &results);
    void SaveShotData(const ProcessShotData &values);
    /// Results without shots get those of the line.
    void StoreResults(QCProcessResults &results, std::vector<QCProcessPlotResult> plotResults = {});

    /// The names of those that no shot has given a value for.
    static std::vector<std::string> UnmeasuredItems(const QCProcessResults &results);
    /// For a check without limits of its own: passed, or `CouldNotRun` with an error when no shot has given any value.
    /// The nodes that no shot gives a position for are a warning.
    QCStatus JudgeMeasured(const QCProcessResults &results, std::vector<std::string> missingNodes);
    /// Receivers that turned up too late to be checked are an error, with which the line has failed.
    QCStatus FailForLateReceivers(QCStatus verdict);

    /// Where the CSV file of this check goes, and the text report of a QC type.
    std::string CsvPath() const;
    std::string ReportPath(QCType type) const;
    /// The CSV file with a row of each item's means and extremes, under one or two columns of names. `rowNames` is
    /// needed only where the items' own names don't serve.
    using NamePair = std::pair<std::string, std::string>;
    void WriteSummaryCsv(const QCProcessResults &results, const NamePair &columns,
                         const std::vector<NamePair> &rowNames = {});

  private:
    const QCType type_;
    QCProcessData &processData_;
    P1FileDetails file_;
    std::vector<ShotTime> shotTimes_;
    double firstSP_ = -1;
    double lastSP_ = -1;
    QCWaypointsTracker waypoints_;
    std::vector<std::unique_ptr<QCResults>> stores_; ///< one for each kind of results that is open
};

} // namespace Domain
