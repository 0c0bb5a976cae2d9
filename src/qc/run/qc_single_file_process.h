#pragma once

#include "foundation/log/message_count.h"
#include "foundation/process/multi_file_process.h"
#include "qc/run/qc_line_recorder.h"
#include "qc/run/qc_process_configs.h"
#include "qc/run/qc_processor.h"
#include "qc/store/db/db_access.h"
#include "qc/store/file_change.h"
#include "qc/store/qc_results.h"

#include <chrono>
#include <map>
#include <memory>
#include <optional>
#include <stop_token>
#include <string>
#include <vector>

namespace Domain {

class QCLineTests;

/// Takes one file after the other through the checks of a QC run; see `QCMultiFileProcess`.
///
/// A line is whole or doesn't count, at whatever moment the run ends: its statuses become 0 before old results go, new
/// results appear only after the last good shot was read from a sound file, and the verdicts are written last.
class QCSingleFileProcess final : public App::SingleFileProcess {
  public:
    QCSingleFileProcess(const QCParms &parms, const QCProcessConfigs &configs);
    ~QCSingleFileProcess() override;

    /// Of the checks that are switched on, in the order in which they run.
    std::vector<QCType> GetQCTypes() const;
    /// Before the first file: gives the files their rows.
    void BeginRun(std::vector<P1FileDetails> &files);
    void EndRun() { databases_.reset(); }
    void SetFileDetails(const P1FileDetails &file) { file_ = file; }
    /// The files and writes that have failed in the run; they are in the log already.
    const std::vector<std::string> &GetFailures() const { return failures_; }

    /// From any thread, when the user stops the run: long steps don't go on to their end.
    void Stop() {
        stop_.request_stop();
        data_.outputs.Stop();
    }

    bool BeginFile() override;
    void StepFile() override;
    /// None: the reader is verified before the results are stored, which takes steps of its own.
    std::vector<App::IInputFile *> Inputs() override { return {}; }
    std::string EndFileMessage() const override { return "Writing to database ..."; }
    void EndFile() override;

  private:
    enum class Stage { Opened, ReadingShots, Verifying, Storing, Testing, Done };

    bool FollowChange();
    bool LeaveOutUnsettled();
    bool StandsStill();
    void ReadDetails();
    bool OpenFile();
    /// Those that have something to do.
    std::vector<QCProcessor *> ChooseProcessors() const;
    void PrepareReading(const std::vector<QCProcessor *> &chosen);
    bool DeleteOldResults(QCType type);
    void StartProcessor(QCProcessor &processor);
    /// A check that could not run: it says why, and has no results.
    void LeaveOut(QCProcessor &processor, const char *what);
    void ReadFirstShot();

    void ProcessNextShot();
    /// May read the next shot ahead.
    bool EndsTheGoodShots(int sp);
    void ProcessShot();
    void FinishReading();
    void StoreResults();
    void CommitResults(QCProcessor &processor);
    void LeaveChecksDue();
    void StoreLine();
    void BeginAcceptanceTests();
    void RunAcceptanceTests();
    QCStatus StatusOf(QCType type) const;

    void LogProcessors();
    bool SaveFile();
    void CloseFile();
    /// The file can't be read to its end: no check has results.
    void FailLine(const std::string &reason);
    void ReportFailure(const std::string &reason);
    /// Passes on what a write of `results_` has answered, and reports its failure.
    bool Check(bool written);
    App::Logger &Log();

    std::optional<DB::KeepOpen> databases_; ///< but not while a large file is read
    std::unique_ptr<IP1Reader> reader_;
    QCProcessData data_;
    QCResults results_;
    std::vector<std::unique_ptr<QCProcessor>> processors_;
    std::vector<QCType> typesWithTests_;
    std::vector<std::string> failures_;
    std::vector<std::string> inputs_; ///< what no output may replace
    App::Logger silentLogger_{false};

    std::stop_source stop_;
    std::chrono::steady_clock::time_point start_;
    std::map<std::string, FileStamp> stampsAtStart_; ///< by full path name

    P1FileDetails file_; ///< with status 0 for all that runs, until the file ends
    FileStamp stamp_;    ///< from before the file was opened
    Stage stage_ = Stage::Done;
    std::vector<QCProcessor *> running_;
    std::vector<QCProcessor *> storing_; ///< those of them whose results aren't in their place yet
    std::map<QCType, QCStatus> verdicts_;
    std::unique_ptr<QCLineTests> tests_;
    int testsDone_ = 0;  ///< of `typesWithTests_`
    P1ShotPtr nextShot_; ///< when it was read ahead
    QCShot shot_{data_.receivers};
    QCLineRecorder line_;
    bool reachedLastSP_ = false;
    App::MessageCount repeatedShots_;
    bool lineStored_ = false;
};

} // namespace Domain
