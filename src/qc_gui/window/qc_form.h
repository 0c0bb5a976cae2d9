#pragma once

#include "epsg_gui/manager/crs_manager_mediator.h"
#include "gui/base/window_placement.h"
#include "gui/file_list/p1_list_frame.h"
#include "gui/frames/auto_process_controls.h"
#include "gui/frames/auto_process_timer.h"
#include "gui/frames/auto_processing_status_bar_mediator.h"
#include "gui/frames/file_progress_mediator.h"
#include "qc/view/window_reads.h"
#include "qc_gui/nodes/node_config_management_frame.h"
#include "qc_gui/results/results_plot.h"
#include "qc_gui/window/qc_form_controller.h"

#include <QTimer>
#include <QWidget>

class QHBoxLayout;
class QSplitter;
class QTabWidget;
class QToolButton;
class QVBoxLayout;
class TLogViewFrame;

namespace Gui {

class QCModulePage;
class TCRSSelectionFrame;

/// The QC window: the survey's lines with their statuses, above a page for each module that is switched on.
/// qc_form_run.cpp has the way from the Run menu, or from a new file, to the controller.
class TQCForm : public QWidget,
                private QCFormView,
                private P1ListFrameObserver,
                private NodeConfigManagementFrameObserver {
  public:
    TQCForm(QWidget *owner, App::ApplicationData *appData);
    ~TQCForm() override;

    /// Shows what is stored of the lines now, such as new sequence numbers.
    void RefreshRows();
    /// What the timer does while auto-processing is on.
    void RunAutoProcessing();
    /// How long a new file must stand still, if not two seconds.
    void SetSettleTime(std::chrono::milliseconds time) { controller_.SetSettleTime(time); }
    const std::string &DatabaseFolder() const { return controller_.DatabaseFolder(); }
    bool IsRunning() const { return controller_.IsRunning(); }
    /// Also while it merely reads or writes.
    bool IsBusy() const { return controller_.IsBusy() || newRows_.isActive(); }

    TP1ListFrame *P1ListFrame = nullptr;
    QTabWidget *MainPageControl;

  protected:
    void closeEvent(QCloseEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

  private:
    using Files = QCFormController::Files;
    struct RunChoice {
        bool allLines;
        bool rerun;
        bool activeOnly;
    };

    QHBoxLayout *MakeToolbar();
    void AddRunMenu();
    void AddPages();
    void AddModule(QCModulePage *page);
    void OpenLog();
    void LoadParms();
    bool IsWatchAllowed() const;
    /// Asks where that would cost the results of lines that have been checked.
    bool MayWatch();
    void ListConfigs();
    /// Over the project's. Modules that are off keep their values.
    Domain::QCParms GetQCParms();
    void SaveParms(bool automatic = false);
    void ListStoredFiles(const std::optional<Files> &files);
    void UpdateControls();
    QCModulePage *ActivePage() const;
    QCModulePage &PageOf(Domain::QCType type) const;
    void ScheduleResultsUpdate();
    void CheckReferenceFile();
    void ReadCurrentFile();
    void ShowCurrentFile(Domain::QCCurrentFile &file);
    void PlotSelectedLine(Domain::QCType type);
    void PreplotButtonClick();
    void ClearAttributeData();
    bool EditConfig(Domain::QCType type);

    void StartQCRun(RunChoice choice);
    bool PrepareRun(RunChoice choice, Domain::QCParms &parms, Files &files);
    /// None when the user has cancelled the search for missing files.
    std::optional<Files> ProcessableFiles(const Files &chosen);
    /// False when the user has cancelled the run.
    bool OfferEmptyConfigs(const Domain::QCParms &parms);
    void HandOverRun(Domain::QCParms parms, Files files, bool automatic);
    void ShowRunningControls(bool running);
    void StopButtonClick();
    void ArmAutoProcessTimer();

    void ShowProgress(int percent, const std::string &lineName, int shot) override;
    void ProcessingFinished() override;
    void ShowAutoProcessStatus(int percent) override;
    void ClearAutoProcessStatus() override;
    void ShowAutoProcessMessage(const std::string &text) override { autoProcessingStatus_.ShowMessage(text, true); }
    void UpdateFile(const Domain::P1FileDetails &file) override;
    void DropFiles(const Files &files) override { P1ListFrame->DropFiles(files); }
    void LockFiles(const Files &files) override;
    std::string ProcessNewFile(const Domain::P1FileDetails &file) override;

    void OnFileListChanged() override;
    void OnSelectionChanged() override;
    void OnFilesRemoved(const Files &files) override;
    void OnSPRangeChanged(const Domain::P1FileDetails &file) override { controller_.SaveFile(file); }
    void OnYearChanged(const Domain::P1FileDetails &file) override { controller_.SaveFile(file); }
    void OnSupersededChanged(const Domain::P1FileDetails &file) override;
    void OnFileCompared(const P1FileAddedAgain &file) override { controller_.SaveChange(file); }

    void OnEditConfig(Domain::QCType type, const std::string &) override { EditConfig(type); }
    void OnNewConfig(Domain::QCType type, const std::string &name) override;
    void OnDeleteConfig(Domain::QCType type, const std::string &name) override;

    App::ApplicationData *const appData_;
    App::WindowProject project_;
    App::Logger logger_{true};
    Domain::QCParms parms_;  ///< what the pages' controls are tied to
    bool isStarted_ = false; ///< the stored files are listed
    bool isClosing_ = false;
    QTimer newRows_;

    QHBoxLayout *toolbar_ = nullptr; ///< turns into two rows in a narrow window
    QToolButton *SelectP1Button = nullptr;
    QToolButton *RunButton = nullptr;
    QToolButton *StopButton = nullptr;
    QToolButton *ExitButton = nullptr;
    AutoProcessControls *autoProcess_ = nullptr;
    QAction *runActiveOnAll_ = nullptr;
    QAction *runActiveOnSelected_ = nullptr;
    QSplitter *MainSplitter;
    TLogViewFrame *LogFrame;
    StatusPanels *MainStatusBar;
    DatabaseProgressBar *DBProgressBar;
    QVBoxLayout *statusBars_;
    std::vector<QCModulePage *> pages_;
    std::vector<QToolButton *> moduleButtons_; ///< one for each page

    FileProgressMediator processProgress_;
    FileProgressMediator autoProcessProgress_;
    AutoProcessingStatusBarMediator autoProcessingStatus_;
    WinParmsMediator placement_{this, "QCForm"};
    std::optional<std::string> currentFileName_;
    Domain::QCCurrentFile currentFile_;
    CRSManagerMediator crsManager_{this};
    std::unique_ptr<TCRSSelectionFrame> crsFrame_;
    QCResultsPlot plot_;
    AutoProcessTimer autoProcessTimer_;
    QCFormController controller_;
};

} // namespace Gui
