#pragma once

#include "gui/base/window_project.h"
#include "gui/frames/window_run.h"
#include "gui/frames/work_queue.h"
#include "qc/compare/monitored_folders.h"
#include "qc/config/config_node_store.h"
#include "qc/run/qc_compare_process_parms.h"

#include <array>
#include <memory>
#include <set>
#include <string>

namespace Gui {

/// What the controller tells the compare window.
class QCCompareFormView {
  public:
    virtual void OnProgress(const App::ProcessProgress &progress) = 0;
    /// Also of a run that never began. It has failed when it has errors, was stopped or has left no result.
    virtual void OnRunFinished(bool failed) = 0;
    /// The end of `CheckMonitoredFolders`, with the two files to compare now, if there are any.
    virtual void OnFoldersChecked(const std::optional<std::array<Domain::P1FileDetails, 2>> &files) = 0;
    virtual void OnDatabasesCleared() = 0;

  protected:
    ~QCCompareFormView() = default;
};

/// All that the compare window does beyond its controls. No call waits for a survey file or for stored results.
class QCCompareFormController {
  public:
    using Files = std::vector<Domain::P1FileDetails>;

    /// Opens the log file, and adds it to the logger.
    QCCompareFormController(QWidget *window, QCCompareFormView &view, App::ApplicationData *appData,
                            App::WindowProject &project, App::Logger &logger);
    ~QCCompareFormController();

    /// A failure is logged, and shown unless the window works by itself.
    void SaveParameters(const Domain::QCCompareParms &parms, bool automatic = false);
    void SaveProject(const std::function<void(App::TarvomiProject &)> &store, bool automatic);
    /// The sets of pairs.
    Domain::ConfigNodeDBManager NodeStore() const;
    /// With the nodes of each list's first file that holds a line; neither list may be empty. False when
    /// no pairs were stored.
    bool EditPairSet(const std::string &name, const Files &files1, const Files &files2);
    bool GetIncludeReceivers() const { return includeReceivers_; }

    /// With the options, the files and the user's SPs; the rest is added here. It counts as running from this call on.
    /// An automatic run shows no message.
    void Run(Domain::QCCompareProcessParms parms, bool automatic);
    void Stop() { run_.Cancel(); }
    bool IsRunning() const { return run_.IsRunning(); }

    /// This window, or another on the same databases, compares or clears.
    bool IsFolderInUse() const;

    /// Asks first. The view hears when they are gone.
    void ClearCompareDatabases();
    bool IsClearing() const { return isClearing_; }
    /// Deletes or stores something: the window has to stay.
    bool IsWriting() const { return IsClearing() || savesUnderWay_ > 0; }

    /// Does nothing while the last check is still under way.
    void CheckMonitoredFolders(std::array<std::string, 2> folders);

    /// Which of the line's two files have changed since they were compared. That may take as long as reading them.
    void LookForChanges(const Domain::P1FileDetails &line, std::function<void(const std::array<bool, 2> &)> done);
    void StopLookingForChanges();

    bool IsBusy() const {
        return IsRunning() || Reads.IsBusy() || changes_.IsBusy() || work_.IsBusy() || configs_.IsBusy();
    }

    WorkQueue Reads;

  private:
    void OpenLog();
    /// On the worker. What fails is reported as by `SaveParameters`.
    void SaveConfigs(std::function<bool(Domain::ConfigNodeDBManager &)> save, bool automatic);
    /// Asks before the user's own CSV file is replaced; false when the run must not start.
    bool ConfirmCopy(const Domain::QCCompareProcessParms &parms);
    /// Reads the pairs of the configuration. Where there are none, it may offer the editor.
    void StartWithPairs(Domain::QCCompareProcessParms parms, bool mayAsk);
    void FinishRun(const App::ThreadableProcess *process);
    void OfferLogFile(const std::string &errorText);
    void ReportFailure(const std::string &text, bool automatic);

    QWidget *const window_;
    QCCompareFormView &view_;
    App::WindowProject &project_;
    App::Logger &logger_;
    App::Logger noLog_{false}; ///< for `WindowRun`, which would tell of a stop in other words
    const std::string logFileName_;
    bool includeReceivers_;

    WorkQueue changes_;
    std::stop_source stopChanges_;
    WorkQueue work_;    ///< scans and deletions, one after the other
    WorkQueue configs_; ///< the same for the configurations, which a scan of the folders must not hold up
    const std::shared_ptr<Domain::MonitoredFolders> folders_ = std::make_shared<Domain::MonitoredFolders>();
    std::stop_source stopFolders_;
    std::set<std::string> failedLines_;
    bool isChecking_ = false;
    bool isClearing_ = false;
    int savesUnderWay_ = 0;                   ///< of the parameters and configurations
    std::optional<std::string> autoLineName_; ///< during an automatic run
    WindowRun run_;
};

} // namespace Gui
