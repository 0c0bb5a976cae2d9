/*
 * Declares the compare window, which is at once a widget and the observer of its controller, its
 * first file list and its configuration frame. It inherits those three interfaces privately, so
 * outside code cannot call the callbacks through it. The controls are children of the window and
 * are held as plain pointers, while the helpers that work on them are members, built in the order
 * of declaration and destroyed in reverse before the child widgets go.
 */
#pragma once

#include "gui/base/window_placement.h"
#include "gui/file_list/p1_list_frame.h"
#include "gui/frames/auto_process_controls.h"
#include "gui/frames/auto_process_timer.h"
#include "gui/frames/auto_processing_status_bar_mediator.h"
#include "gui/frames/file_progress_mediator.h"
#include "qc_gui/compare/qc_compare_form_controller.h"
#include "qc_gui/nodes/node_config_management_frame.h"
#include "qc_gui/results/results_plot.h"

#include <QWidget>

class QSplitter;
class QTabWidget;
class QToolButton;
class TLogViewFrame;

namespace Gui {

class CompareFilesPanel;
class CompareOptionsPanel;
class CompareResultsPages;

/// The compare window: two lists of files, the options and the log on one page, the results of the line that is
/// selected in the first list on the others.
class TQCCompareForm : public QWidget,
                       private QCCompareFormView,
                       private P1ListFrameObserver,
                       private NodeConfigManagementFrameObserver {
  public:
    TQCCompareForm(QWidget *owner, App::ApplicationData *appData);
    ~TQCCompareForm() override;

    /// What the timer does while auto-processing is on.
    void RunAutoProcessing();
    /// Also while it merely reads.
    bool IsBusy() const { return controller_.IsBusy(); }

    // Both lists are made in MakeGeneralPage and are null until then. Only the first one reports
    // to this window.
    TP1ListFrame *P1ListFrame1 = nullptr;
    TP1ListFrame *P1ListFrame2 = nullptr;
    QTabWidget *MainPageControl;

  protected:
    void showEvent(QShowEvent *event) override;
    void closeEvent(QCloseEvent *event) override;

  private:
    QLayout *MakeToolbar();
    QWidget *MakeGeneralPage();
    void SetParameters(const Domain::QCCompareParms &parms);
    Domain::QCCompareParms GetParameters() const;
    void UpdateControls();
    // Called at the start and the end of a run.
    void ShowRunning(bool running);

    void StartRun(bool automatic);
    bool HasBothLists();
    void ShowLineResults();
    void PlotLine();
    void ShowAcceptanceTestSetup();
    // True for an act of the user, false when the parameters are loaded.
    void AutoProcessingChanged(bool ask);
    void ArmAutoProcessTimer();

    void OnProgress(const App::ProcessProgress &progress) override;
    void OnRunFinished(bool failed) override;
    void OnFoldersChecked(const std::optional<std::array<Domain::P1FileDetails, 2>> &files) override;
    void OnDatabasesCleared() override;

    void OnFileListChanged() override;
    void OnSelectionChanged() override { ShowLineResults(); }

    void OnEditConfig(Domain::QCType, const std::string &name) override;
    void OnNewConfig(Domain::QCType, const std::string &name) override;
    void OnDeleteConfig(Domain::QCType, const std::string &name) override;

    App::ApplicationData *const appData_;
    App::WindowProject project_;
    TLogViewFrame *LogFrame;
    // The timer and the controller are built with this logger, so it has to stay declared before
    // them and outlive them.
    const std::unique_ptr<App::Logger> logger_;
    bool isShown_ = false;
    // Set by the first close that goes through and not reset; from then on the timer stays off and
    // found files are ignored.
    bool isClosing_ = false;
    // What the window shows, kept apart from the controller's IsRunning and changed only in
    // ShowRunning.
    bool showsRun_ = false;
    std::array<std::string, 2> shownFiles_; ///< of the run, in each list

    QToolButton *RunButton = nullptr;
    QToolButton *ExitButton = nullptr;
    QToolButton *PlotButton = nullptr;
    QToolButton *ClearDatabaseButton = nullptr;
    AutoProcessControls *autoProcess_ = nullptr;
    QSplitter *Splitter = nullptr;
    std::array<CompareFilesPanel *, 2> files_ = {};
    CompareOptionsPanel *options_ = nullptr;
    // Owned here because it is no widget, so no parent would delete it.
    std::unique_ptr<CompareResultsPages> results_;
    QProgressBar *ProgressBar;
    StatusPanels *StatusBar;
    DatabaseProgressBar *DBProgressBar;
    StatusPanels *AutoProcessingStatusBar;

    FileProgressMediator progress_;
    AutoProcessingStatusBarMediator autoProcessingStatus_;
    WinParmsMediator placement_{this, "QCCompareForm"};
    QCResultsPlot plot_;
    AutoProcessTimer autoProcessTimer_;
    // Declared last, so it is destroyed first, while the logger, the project and the mediators are
    // still there.
    QCCompareFormController controller_;
};

} // namespace Gui
