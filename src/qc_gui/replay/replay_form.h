#pragma once

#include "gui/base/window_project.h"
#include "qc_gui/replay/replay_overlay_loader.h"
#include "qc_gui/replay/replay_player.h"

#include <array>
#include <optional>
#include <string>

#include <QTimer>
#include <QWidget>

class QToolButton;

namespace Domain {
struct ReplayStart;
}

namespace Gui {

class TReplayImageForm;
class TReplaySettingsFrame;

/// The replay tool: plays one or two P1 files shot by shot in its image window. Start and Exit save its settings; it
/// refuses to close while a replay runs.
class TReplay : public QWidget {
  public:
    TReplay(QWidget *owner, App::ApplicationData *appData);
    ~TReplay() override;

    bool IsRunning() const { return player_.IsRunning(); }
    /// A step or an overlay is still to come.
    bool IsBusy() const { return player_.IsStepping() || overlays_.IsLoading(); }

    QToolButton *const RunBtn;
    QToolButton *const PauseBtn;
    QToolButton *const StepBtn;
    QToolButton *const PrintBtn;
    QToolButton *const ExitBtn;
    TReplaySettingsFrame *const Settings;
    TReplayImageForm *const ImageForm;

  protected:
    void closeEvent(QCloseEvent *event) override;

  private:
    void LayOut();
    void ConnectControls();

    void RunBtnClick();
    void PauseBtnClick();
    void StepBtnClick(bool backwards);
    void PrintBtnClick();
    void ExitBtnClick();

    void Start(bool paused);
    /// Tells the user what he should know of it; false when it can't run.
    bool AcceptStart(const Domain::ReplayStart &start, Domain::WaypointSource wanted);
    void ShowImageForm();
    void OnReplayEnded(const Domain::ReplayStep &last);
    void ShowRunState();
    void UpdatePace();
    void UpdateCoastline();
    void SaveSettings();

    App::ApplicationData *const appData_;
    App::WindowProject project_;
    ReplayPlayer player_;
    ReplayOverlayLoader overlays_;

    std::optional<int> process_; ///< of the application data, while a replay runs
    bool isCancelled_ = false;   ///< the program is closing: no more messages
    bool isPrinting_ = false;
    bool isImageFormPlaced_ = false;
    std::array<std::string, 2> lastFiles_;
    std::string skippedLinesText_; ///< that the user has seen
    App::BoundingBox automaticLimits_;
    QTimer elapsedTimer_;
    int elapsedSeconds_ = 0;
};

} // namespace Gui
