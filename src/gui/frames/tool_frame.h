#pragma once

#include "foundation/log/logger.h"
#include "gui/base/window_project.h"
#include "gui/file_list/p1_list_frame.h"
#include "gui/file_list/p1_list_frame_parms.h"
#include "gui/frames/confirm_outputs.h"
#include "gui/frames/file_progress_mediator.h"
#include "gui/frames/window_run.h"
#include "project/tarvomi_project.h"

#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include <QVBoxLayout>
#include <QWidget>

class QProgressBar;
class QToolButton;
class TLogViewFrame;

namespace App {
class ApplicationData;
}

namespace Gui {

/// What the windows of the tools differ in.
struct ToolFrameParms {
    std::string Caption;
    std::string LogTitle; ///< first line of each log, above the date; empty for neither
    /// None for a tool with a list of its own. The project's rule for sequence numbers and the user's for files of
    /// unknown format are added.
    std::optional<P1ListFrameParms> Files = {};
    std::string InputFolder = {};                ///< where the file dialog opens at first
    FileProgressMediator::Options Progress = {}; ///< what the status bar shows
    std::string StopQuestion = "ABORT PROCESS?"; ///< empty to stop without asking
    std::string CloseQuestion = {};              ///< Yes stops the run and closes; empty to refuse while it runs
    bool SelectionIsInput = false;               ///< a run leaves it alone; otherwise it shows the file at work
};

/// The window of a tool: the buttons, the input files, the log, and the life of each run. A tool derives from it, lays
/// out its controls and says how a run begins:
///     TConcatForm::TConcatForm(QWidget *owner, App::ApplicationData *appData)
///         : ToolFrame(owner, appData, {.Caption = "Concatenate P1 Files", .Files = P1ListFrameParms()}) {
///         Content->addWidget(P1ListFrame, 1);
///         Content->addWidget(LogFrame, 1);
///     }
///     void TConcatForm::StartProcessing() {
///         if (P1ListFrame->HasFiles())
///             StartRun(std::make_unique<Domain::ConcatProcess>(P1ListFrame->GetFiles(), OutputFileName()));
///     }
/// The window ends only after its run, so a process may borrow what the user can't change meanwhile. What he can change
/// it has to own.
class ToolFrame : public QWidget, public P1ListFrameObserver {
  public:
    ToolFrame(QWidget *owner, App::ApplicationData *appData, const ToolFrameParms &parms);
    ~ToolFrame() override;

    bool IsRunning() const { return run_.IsRunning(); }

    QToolButton *BrowseP1Button = nullptr; ///< this and the list are null without `ToolFrameParms::Files`
    QToolButton *RunButton;
    QToolButton *ExitButton;
    TP1ListFrame *P1ListFrame = nullptr;
    TLogViewFrame *LogFrame;
    QProgressBar *ProgressBar;
    StatusPanels *StatusBar;

  protected:
    /// For the tool's constructor. The file list and the log have no place until the tool gives them one.
    QVBoxLayout *Content;
    /// A further button before Run, disabled during a run.
    QToolButton *AddToolButton(const char *name, const char *caption, const char *icon);
    /// A button behind Exit that stays down.
    QToolButton *AddSwitch(const char *name, const char *caption);
    void DisableWhileRunning(QWidget *control) { idleControls_.push_back(control); }

    /// The full path name of the first listed file; empty without one.
    std::string FirstFile() const;

    /// Checks the input, asks what there is to ask, and ends with `StartRun`; without it there is no run. Runs under a
    /// wait cursor, while no other run is active and all files are listed.
    virtual void StartProcessing() = 0;
    /// Asks all that is to be asked about the outputs of the next run, which then keeps to the answers. A worker does
    /// the check, since hundreds of files on a server take seconds: it captures copies only. It is given a folder when
    /// the user wants the P1 files elsewhere. False when the run must not start.
    bool CheckOutputs(const std::function<App::OutputCheck(const std::string &folder)> &check);
    void StartRun(std::unique_ptr<App::ThreadableProcess> process);
    /// Without a question. The run still has to end.
    void CancelRun();

    virtual void BrowseP1ButtonClick();
    /// Line name, shot point and percentage, unless the tool shows more.
    virtual void ShowProgress(const App::ProcessProgress &progress);
    /// After each run, also a cancelled one. The process goes when this returns.
    virtual void OnProcessFinished(App::ThreadableProcess &) {}
    /// Whether the window may close; never asked during a run.
    virtual bool QueryClose() { return true; }
    /// Puts what the controls show into the project.
    virtual void StoreOptions(App::TarvomiProject &) const {}
    /// Writes the file of the window's project with them, and with what `store` changes; runs when the window closes.
    /// False when it fails. Tells the user why, but not twice.
    bool SaveOptions(const std::function<void(App::TarvomiProject &)> &store = {});

    /// Empties the log and, given a name, also writes it to that file. Tells the user when the file can't be written.
    void StartLog(const std::string &fileName = {}, bool timeStamps = true);
    App::Logger &Log() { return *logger_; }

    void closeEvent(QCloseEvent *event) override;

    App::ApplicationData *const AppData;
    App::WindowProject Project; ///< not `AppData->Project`, which may have become another one
    FileProgressMediator Progress;

  private:
    friend class ParameterFileMenu;

    void RunButtonClick();
    void ShowRunning(bool running);
    void ShowFile(int index);
    void FinishRun(App::ThreadableProcess &process);

    const ToolFrameParms parms_;
    QHBoxLayout *buttons_;
    std::vector<QWidget *> idleControls_;

    App::OutputChoice outputChoice_{.replaceable = std::set<std::string>()}; ///< for the next run
    struct {
        std::vector<std::string> outputs;
        std::string folder;
    } elsewhere_; ///< where the user had these written instead; a second run of them doesn't ask again
    std::vector<std::string> runFiles_; ///< full path names; the user may sort the list during a run
    int shownFile_ = -1;
    std::string toldProblem_; ///< of the project's file
    std::unique_ptr<App::Logger> logger_;
    WindowRun run_; ///< ends before what it uses
};

} // namespace Gui
