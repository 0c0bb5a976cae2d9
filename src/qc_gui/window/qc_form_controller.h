#pragma once

#include "gui/base/window_project.h"
#include "gui/file_list/p1_file_scan.h"
#include "gui/frames/window_run.h"
#include "gui/frames/work_queue.h"
#include "qc/incoming/qc_auto_processor.h"

#include <optional>
#include <set>

namespace Domain {
class QCResults;
struct QCCurrentFile;
struct QCRunStart;
} // namespace Domain

namespace Gui {

class DatabaseProgress;

/// What the controller tells the QC window.
class QCFormView {
  public:
    virtual void ShowProgress(int percent, const std::string &lineName, int shot) = 0;
    virtual void ProcessingFinished() = 0;
    virtual void ShowAutoProcessStatus(int percent) = 0;
    virtual void ClearAutoProcessStatus() = 0;
    virtual void ShowAutoProcessMessage(const std::string &text) = 0;
    virtual void UpdateFile(const Domain::P1FileDetails &file) = 0;
    /// Their rows are gone from the database.
    virtual void DropFiles(const std::vector<Domain::P1FileDetails> &files) = 0;
    /// Those of the run that this window or another has on the project; none when it has ended.
    virtual void LockFiles(const std::vector<Domain::P1FileDetails> &files) = 0;
    /// Lists a file that the watch has found, and starts its run. Answers why it couldn't; empty when it did.
    virtual std::string ProcessNewFile(const Domain::P1FileDetails &file) = 0;

  protected:
    ~QCFormView() = default;
};

/// All that the QC window does beyond its controls. No call waits for a file or a database: reads and writes each go
/// through a queue, and what fails is logged. Windows on one database folder run in turn, and each sees the rows
/// and the locked files of the others.
class QCFormController : private Domain::QCAutoProcessorObserver {
  public:
    using Files = std::vector<Domain::P1FileDetails>;

    QCFormController(QWidget *window, QCFormView &view, App::ApplicationData *appData, App::WindowProject &project,
                     App::Logger &logger);
    ~QCFormController() override;

    /// Hands over the stored files, then tidies the database and sends the daily mail. There are none when they can't
    /// be read.
    void StartUp(std::function<void(std::optional<Files> &)> done);
    /// The same for as long as the window is open.
    const std::string &DatabaseFolder() const { return databaseFolder_; }
    /// With all that the project's other records give to a run.
    Domain::QCParms WithProjectValues(Domain::QCParms parms) const;
    void SaveProject(const std::function<void(App::TarvomiProject &)> &store);

    /// @name A run: `BeginRun`, the window's questions, then `RunQC` or `AbandonRun`
    /// @{
    /// False while another run or a scan has the database folder.
    bool BeginRun();
    void AbandonRun() { Run.Abandon(); }
    /// Starts once the writes are through and the current file is read. An automatic run shows no message.
    void RunQC(Domain::QCParms parms, Files files, bool automatic);
    bool IsRunning() const { return Run.IsRunning(); }
    /// These two go for all windows on the project.
    bool IsAnyRunning() const;
    bool IsBeingProcessed(const std::string &lineName) const;
    /// @}

    /// False when it has to wait for the next tick. The view hears the outcome.
    bool CheckForNewFile();
    /// When the window wants to close.
    void StopLooking() { autoProcessor_.StopScan(); }
    void SetSettleTime(std::chrono::milliseconds time) { autoProcessor_.SetSettleTime(time); }
    bool IsScanning() const { return autoProcessor_.IsScanning() || (newFile_ && newFile_->IsBusy()); }
    /// The window may close only when it isn't.
    bool IsWriting() const { return writes_.IsBusy() || IsScanning(); }
    bool IsBusy() const { return IsRunning() || IsWriting() || Reads.IsBusy(); }

    void ReadCurrentFile(const Domain::P1FileDetails &file, std::function<void(Domain::QCCurrentFile &)> done);
    void SetReferenceFile(const Domain::P1FileDetails &file);
    /// The name of a CRS's unit; empty without one.
    void SetDistanceUnits(const std::string &unitName);
    void RemoveP1Files(const Files &files, std::shared_ptr<DatabaseProgress> progress, std::function<void()> done);
    void SaveFile(const Domain::P1FileDetails &file);
    /// Its results go. A file that had failed its checksum is read now, for the first time.
    void SaveSupersededFile(const Domain::P1FileDetails &file, std::function<void()> done);
    /// Another content stands as not run.
    void SaveChange(const P1FileAddedAgain &file);
    void ClearAttributeData();
    void UpdateLineDetails();
    /// Shows these rows as they are stored now.
    void RefreshRows(Files files, std::function<void(const Files &stored)> done = {});
    /// Unless the link is off, or nothing has changed since the last time.
    void PrepareCloudQCConfig(bool hasConfigChanged = false);
    void SendCloudQCStatusReport();

    /// Why a file is left out of runs, for the log; empty when it isn't.
    static std::string ExclusionText(const Domain::P1FileDetails &file);

    WorkQueue Reads;
    WindowRun Run;

  private:
    enum class Asked { No, ByUser };
    /// A failure is logged, and shown when the user has asked for the write.
    void Write(Asked asked, std::function<bool(Domain::QCResults &)> work, std::function<void(bool ok)> done = {});
    /// A write of rows that the user has changed in the list. Until it is through, no older read replaces them there.
    void WriteRows(const Files &files, std::function<bool(Domain::QCResults &)> work,
                   std::function<void(bool ok)> done);
    void ReportFailure(const std::string &text, Asked asked);
    void WriteSeriesTable();
    void Warn(const std::string &text);
    void WaitForWrites(const Domain::QCParms &parms);
    void Start(Domain::QCParms parms, const Domain::QCRunStart &start);
    /// False when the run must not start.
    bool GoesOnWithoutSdpFile(Domain::QCParms &parms);
    void LeaveOutIfMarked(const Domain::P1FileDetails &row);
    void ShowProgress(const App::ProcessProgress &progress);
    void FinishRun(const App::ThreadableProcess *process);
    /// Those of all windows on this database folder, this one among them.
    std::vector<QCFormController *> Peers() const;
    /// In all their lists.
    void ShowRow(const Domain::P1FileDetails &file);
    void ShowLockedFiles();
    void TakeNewFile(const P1ScanResult &result);

    void StatusChanged(int percent, const std::string &) override { view_.ShowAutoProcessStatus(percent); }
    void StatusCleared() override { view_.ClearAutoProcessStatus(); }
    void FileUpdated(const Domain::P1FileDetails &file) override;
    void ScanFinished(const std::string &newFile) override;

    QCFormView &view_;
    App::WindowProject &project_;
    App::Logger &logger_;
    const std::string databaseFolder_;
    WorkQueue writes_;
    WorkQueue mail_;
    const std::shared_ptr<std::atomic<bool>> closed_ = std::make_shared<std::atomic<bool>>(false);
    Domain::QCAutoProcessor autoProcessor_;
    std::unique_ptr<P1ScanQueue> newFile_;
    std::multiset<std::string> unwrittenRows_; ///< full path names
    bool isReadingCurrentFile_ = false;
    std::optional<std::string> checkedReference_;
    std::optional<std::pair<std::string, Domain::CloudQCTypeSelection>> cloudInputs_; ///< as last written

    Files runFiles_;
    bool isAutomatic_ = false;
    int currentFileIndex_ = 0; ///< the rows before it are refreshed
    std::string currentLineName_;
};

} // namespace Gui
