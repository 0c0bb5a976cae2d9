#pragma once

#include "foundation/log/logger.h"
#include "gui/base/window_placement.h"
#include "gui/base/window_project.h"
#include "gui/frames/file_progress_mediator.h"
#include "gui/frames/window_run.h"
#include "gui/frames/work_queue.h"
#include "p1/files/p1_file_details.h"
#include "qc_gui/taste/acceptance_test_parms_frame.h"

#include <deque>

#include <QPointer>

class QCheckBox;
class QHBoxLayout;
class QProgressBar;
class QTabWidget;
class QToolButton;

namespace Domain {
class AcceptanceTestProcess;
class TrendProcess;
} // namespace Domain

namespace Gui {

class TTrendPlotConfigurationFrame;

/// Trend analysis and acceptance testing (TASTE) of the results that QC and compare have stored.
class TTasteForm : public QWidget, private AcceptanceTestParmsFrameObserver {
  public:
    /// The owner may have stayed with another project than the one in use. `OpenTaste` makes it.
    TTasteForm(QWidget *owner, App::ApplicationData *appData, const App::WindowProject &project,
               Domain::TasteContent content);

    /// On both sides; a type without tests gives the pages of the offsets.
    void ShowQCType(Domain::QCType type, bool acceptanceMode);
    /// Also while it merely deletes old results.
    bool IsBusy() const { return run_.IsRunning() || writes_.IsBusy(); }

    QTabWidget *FormModeTabSet;
    QTabWidget *TAPageControl;
    QTabWidget *AccPageControl;

  protected:
    void closeEvent(QCloseEvent *event) override;

  private:
    struct PendingTests {
        std::deque<TAcceptanceTestParmsFrame *> frames;
        std::vector<Domain::P1FileDetails> lines;
        std::vector<std::string> errors;
        std::vector<QPointer<QWidget>> reports;
    };
    struct TestPage {
        TAcceptanceTestParmsFrame *frame;
        QCheckBox *run;
    };
    struct RunButton {
        QToolButton *button;
        QString caption;
        const char *icon;
    };

    void AddMenus();
    QHBoxLayout *AddMode(const char *caption);
    QToolButton *AddRunButton(QHBoxLayout *bar, const QString &name, const QString &caption, const char *icon,
                              std::function<void()> run);
    void FinishMode(QHBoxLayout *bar, const char *exitName, QTabWidget *pages);
    void AddTrendSide(Domain::TasteContent &content);
    void AddAcceptanceSide(Domain::TasteContent &content);
    void SaveOptions();
    void OpenReportFile();

    void RunTrend(TTrendPlotConfigurationFrame &frame, QToolButton *button);
    void RunAcceptanceTests();
    void StartNextPendingTest();
    void Start(std::unique_ptr<App::ThreadableProcess> process, QToolButton *button);
    /// Null when nothing runs.
    void ShowButtons(const QToolButton *running);
    void RunFinished(App::ThreadableProcess *process);
    void ShowTrend(Domain::TrendProcess &process);
    void ShowTestResult(const Domain::AcceptanceTestProcess &process);

    void OnStatTestsRemoved(Domain::QCType type, const std::vector<int> &testIds) override;

    App::ApplicationData *const appData_;
    App::WindowProject project_;
    QAction *MainMenuOptionsAbsoluteValues = nullptr;
    QToolButton *RunAccTestsButton = nullptr;
    QProgressBar *ProgressBar;
    StatusPanels *StatusBar;
    std::vector<TTrendPlotConfigurationFrame *> trendFrames_;
    std::vector<TestPage> testPages_;
    std::vector<RunButton> runButtons_;
    std::vector<QToolButton *> exitButtons_;
    FileProgressMediator progress_;
    WinParmsMediator placement_{this, "TasteForm"};
    PendingTests pendingTests_;
    std::unique_ptr<App::ThreadableProcess> waitingProcess_; ///< until the writes before it are through
    App::Logger logger_{false};                              ///< leads nowhere: this window keeps no log
    WorkQueue writes_;
    WindowRun run_;
};

/// Null when the user cancels while it reads.
QWidget *OpenTaste(QWidget *owner, App::ApplicationData *appData);

/// Opens the window on the acceptance tests of that type, for the set-up button of another window.
void ShowTasteSetup(QWidget *owner, App::ApplicationData *appData, const App::WindowProject &project,
                    Domain::QCType type);

} // namespace Gui
