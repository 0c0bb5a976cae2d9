#pragma once

#include "foundation/app_types.h"
#include "foundation/process/threaded_process_thread.h"
#include "qc/incoming/decimated_files.h"
#include "qc/incoming/watched_folder.h"

#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace Domain {

/// All calls come on the UI thread. The auto-processor must not be deleted within one.
class QCAutoProcessorObserver {
  public:
    virtual ~QCAutoProcessorObserver() = default;
    /// Of an undecimation, and its end.
    virtual void StatusChanged(int percent, const std::string &text) = 0;
    virtual void StatusCleared() = 0;
    /// The file's row in "qc.db" was stored or changed; or removed, and then its id is 0.
    virtual void FileUpdated(const P1FileDetails &file) = 0;
    /// Ends every scan, after its `FileUpdated` calls; the path is empty when there is no new file.
    virtual void ScanFinished(const std::string &newFile) = 0;
};

/// Watches the project folder for the QC window; `new_files.h` and `decimated_files.h` have the rules. It belongs to
/// the UI thread, does all its work on workers, and shows no message: what fails is logged.
///
///     at each tick, while no QC run is active:  ScanForNewFiles(seqParms);
///     in ScanFinished, with a file:             run it, or PassOver(file, reason) when that can't be done
///     in ScanFinished, without one:             ProcessDecimatedFiles();
///
/// A file is reported again and again until it has a row or is passed over.
class QCAutoProcessor : public App::ThreadedProcessClient {
  public:
    /// Neither the observer nor the logger is owned; both may be null.
    QCAutoProcessor(std::string watchedFolder, std::string databaseFolder, QCAutoProcessorObserver *observer);
    /// Stops an undecimation, which then leaves nothing, and waits for a scan: a window closes when not `IsScanning`.
    ~QCAutoProcessor() override;
    void SetLogger(App::Logger *logger) { logger_ = logger; }
    /// Before the first scan: how long a new file must stand still, if not two seconds.
    void SetSettleTime(std::chrono::milliseconds time) { folder_.settleTime = time; }

    /// Never while `IsScanning`. See `QCResults::SetOutputFolders`.
    void SetOutputFolders(std::string reportFolder, std::string outputFolder) {
        folder_.reportFolder = std::move(reportFolder);
        folder_.outputFolder = std::move(outputFolder);
    }

    /// These two do nothing, and answer false, while `IsScanning`; the second also while `IsUndecimating`.
    bool ScanForNewFiles(const App::SeqParms &seqParms);
    bool ProcessDecimatedFiles();
    /// Scans leave the file alone until it changes. The next one logs that, once, unless the reason is empty.
    void PassOver(std::string path, std::string reason);
    void CancelUndecimation();
    /// Ends a look at the folder within moments, when a run wants to begin. The next look finds what it has missed.
    void StopScan();

    /// One of the two looks at the folder is under way. It may write to "qc.db": a run has to wait for it.
    bool IsScanning() const { return scan_ != nullptr; }
    bool IsUndecimating() const { return undecimation_ != nullptr; }

    void OnThreadStateChanged(App::ThreadState state) override;
    void OnThreadProgress(const App::ProcessProgress &progress) override;

  private:
    class Scan;
    using Look = std::function<WatchReport(WatchedFolder::Clock::time_point now)>;

    bool StartScan(Look look, std::function<void(const std::string &file)> done);
    void StartUndecimation(const std::string &path);
    void Log(const std::string &text);

    QCAutoProcessorObserver *const observer_;
    App::Logger *logger_ = nullptr;
    // The scan's worker has these two while it runs.
    WatchedFolder folder_;
    DecimatedFiles decimatedFiles_{folder_};
    std::vector<std::pair<std::string, std::string>> toPassOver_; ///< path and reason, for the next scan
    std::string undecimating_;
    std::unique_ptr<Scan> scan_;
    std::unique_ptr<App::ThreadedProcessThread> undecimation_;
};

} // namespace Domain
