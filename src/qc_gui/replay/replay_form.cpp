/*
 * Runs a replay between three helpers: the settings frame supplies the files and the pace, the
 * player steps through the shots, and the image form shows them. `Start` has the files opened in a
 * worker, prepares the image form and the overlays, registers a process with the application and
 * starts the player. The player reports its end to `OnReplayEnded`, which takes the process off
 * again. Both windows carry buttons for the same handlers, and `ShowRunState` keeps their captions
 * alike.
 */
#include "qc_gui/replay/replay_form.h"

#include "foundation/text/number_text.h"
#include "gui/base/application_data.h"
#include "gui/base/control_values.h"
#include "gui/base/icons.h"
#include "gui/base/message_boxes.h"
#include "gui/base/number_fields.h"
#include "gui/base/text.h"
#include "gui/base/window_placement.h"
#include "gui/frames/tool_button.h"
#include "gui/frames/wait_for_worker.h"
#include "qc/replay/replay_start.h"
#include "qc_gui/replay/replay_image_form.h"
#include "qc_gui/replay/replay_settings_frame.h"

#include <utility>

#include <QBoxLayout>
#include <QCloseEvent>
#include <QLineEdit>
#include <QScrollArea>
#include <QToolButton>

namespace Gui {

using Domain::WaypointSource;

TReplay::TReplay(QWidget *owner, App::ApplicationData *appData)
    : QWidget(owner, Qt::Window), RunBtn(MakeToolButton("RunBtn", "Start", "run")),
      PauseBtn(MakeToolButton("PauseBtn", "Resume", "pause")), StepBtn(MakeToolButton("StepBtn", "Step", "next")),
      PrintBtn(MakeToolButton("PrintBtn", "Pri&nt", "print")), ExitBtn(MakeToolButton("ExitBtn", "E&xit", "close")),
      Settings(new TReplaySettingsFrame(appData->Project.GetProjectFolder(), appData->Settings.DefaultToP190)),
      ImageForm(
          new TReplayImageForm(this, {.holdChanged = [this] { UpdatePace(); }, .closed = [this] { player_.Stop(); }})),
      appData_(appData), project_(appData),
      player_({.show = [this](Domain::ReplayFrame frame, bool back) { ImageForm->ShowShot(std::move(frame), back); },
               .ended = [this](const Domain::ReplayStep &last) { OnReplayEnded(last); }}),
      overlays_({.changed =
                     [this] {
                         ImageForm->SetOverlays(overlays_.GetOverlays(), overlays_.IsLoading());
                         UpdatePace();
                     },
                 .declined = [this](const std::string &fileName) { Settings->UntickGraphicsFile(fileName); }}) {
    setAttribute(Qt::WA_DeleteOnClose);
    setWindowTitle("P1: Replay");
    LayOut();
    // Before `ConnectControls`, so that filling the controls sets off none of the handlers.
    Settings->LoadSettings(project_->replay);
    ConnectControls();
    ShowRunState();
    if (!project_->replay.file1.empty()) {
        // Found by its object name, which has to stay the same in the settings frame: `findChild`
        // gives null for an unknown one.
        findChild<QWidget *>("P1File1Btn")->setFocus();
    }
}

TReplay::~TReplay() {
    // The frame is deleted only in `~QWidget`, when the members that its signals work on are gone.
    Settings->disconnect(this);
    delete ImageForm; // while the members that it reports to are still there
    // Still set when the window is destroyed during a replay, since `OnReplayEnded` hasn't taken
    // it then.
    if (process_) {
        appData_->EndProcess(*process_);
    }
}

void TReplay::LayOut() {
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(8, 6, 8, 8);
    auto *buttons = new QHBoxLayout;
    layout->addLayout(buttons);
    buttons->setSpacing(4);
    for (QToolButton *button : {RunBtn, PauseBtn, StepBtn, PrintBtn, ExitBtn}) {
        buttons->addWidget(button);
        button->setMinimumWidth(button->sizeHint().width()); // of its longer caption
    }
    buttons->addStretch();

    auto *mainPanel = new QScrollArea;
    mainPanel->setFrameShape(QFrame::NoFrame);
    mainPanel->setFocusPolicy(Qt::NoFocus);
    mainPanel->setWidgetResizable(true);
    layout->addWidget(mainPanel, 1);
    mainPanel->setWidget(Settings);
    resize(Settings->minimumSizeHint() + QSize(24, RunBtn->sizeHint().height() + 24));
}

void TReplay::ConnectControls() {
    // Each pair of buttons shares one handler, so a replay can be driven from either window.
    for (const auto &[run, pause, step, print] :
         {std::array{RunBtn, PauseBtn, StepBtn, PrintBtn},
          std::array{ImageForm->RunBtn, ImageForm->PauseBtn, ImageForm->StepBtn, ImageForm->PrintBtn}}) {
        connect(run, &QToolButton::clicked, this, &TReplay::RunBtnClick);
        connect(pause, &QToolButton::clicked, this, &TReplay::PauseBtnClick);
        connect(step, &QToolButton::clicked, this, [this] { StepBtnClick(false); });
        connect(print, &QToolButton::clicked, this, &TReplay::PrintBtnClick);
    }
    connect(ImageForm->BackBtn, &QToolButton::clicked, this, [this] { StepBtnClick(true); });
    connect(ExitBtn, &QToolButton::clicked, this, &TReplay::ExitBtnClick);

    connect(Settings, &TReplaySettingsFrame::OptionsChanged, this,
            [this] { ImageForm->SetOptions(Settings->GetDisplayOptions()); });
    connect(Settings, &TReplaySettingsFrame::PaceChanged, this, &TReplay::UpdatePace);
    connect(Settings, &TReplaySettingsFrame::GraphicsChanged, this,
            [this] { overlays_.SetGraphicsFiles(Settings->GetGraphicsFilesToPlot()); });
    connect(Settings, &TReplaySettingsFrame::CoastlineChanged, this, &TReplay::UpdateCoastline);

    // Counts ticks instead of reading a clock, so the time spent paused is left out. Each restart
    // begins a full second again.
    elapsedTimer_.setInterval(1000);
    connect(&elapsedTimer_, &QTimer::timeout, this, [this] { ImageForm->ShowElapsedTime(++elapsedSeconds_); });
}

void TReplay::RunBtnClick() {
    if (IsRunning()) {
        player_.Stop();
    } else {
        Start(false);
    }
}

void TReplay::PauseBtnClick() {
    player_.SetPaused(!player_.IsPaused());
    if (player_.IsPaused()) {
        elapsedTimer_.stop();
    } else {
        elapsedTimer_.start();
    }
    ShowRunState();
    ShowImageForm();
}

void TReplay::StepBtnClick(bool backwards) {
    // The first step, in either direction, only starts a replay that is paused.
    if (!IsRunning()) {
        return Start(true);
    }
    player_.Step(backwards);
    ShowRunState();
    ShowImageForm();
}

void TReplay::PrintBtnClick() {
    isPrinting_ = true; // the shot on the screen stays there during the dialogs
    UpdatePace();
    ImageForm->PrintShot();
    isPrinting_ = false;
    UpdatePace();
}

void TReplay::ExitBtnClick() {
    SaveSettings();
    close();
}

void TReplay::Start(bool paused) {
    if (!HasAllNumbers(this)) {
        return;
    }
    SaveSettings();
    const Domain::ReplayStartParms parms{project_.GetP1ReaderParms(), Settings->GetFilePaths(),
                                         Settings->GetWaypoints(), Settings->GetFromSP()};
    // The lambda takes a copy of the parameters, so the worker depends on neither this function's
    // variables nor the controls.
    const auto start = WaitForValue(this, "Opening the P1 files", [parms] { return OpenReplayFiles(parms); });
    // Nothing comes back when the wait ended without a value. `IsRunning` is asked again after the
    // wait, in case a replay has begun meanwhile.
    if (!start || IsRunning() || !AcceptStart(*start, parms.waypoints.source)) {
        return;
    }
    ImageForm->setWindowTitle(
        q("Tarvomi Replay P1: SP " + std::to_string(Utils::SaturatedToInt(start->sp)) + ", line " + start->lineName));
    ImageForm->SetOptions(Settings->GetDisplayOptions());
    // `exchange` stores the new paths and returns those of the previous start, so the last
    // argument tells whether the same files are replayed again.
    ImageForm->Begin(start->geodesy, start->waypoints.waypoints, std::exchange(lastFiles_, parms.files) == parms.files);
    ShowImageForm();

    // `UpdateCoastline` uses these limits unless the user has set limits by hand, so they must be
    // set before it is called.
    automaticLimits_ = start->geodesy.GetLimitsAround(start->waypoints.waypoints);
    overlays_.SetMap(start->geodesy, parms.reader.DatabasesFolder);
    UpdateCoastline();
    overlays_.SetGraphicsFiles(Settings->GetGraphicsFilesToPlot());

    isCancelled_ = false;
    // Must be set before the player starts, because `OnReplayEnded` takes the value out without
    // checking. On cancelling, the flag is set at once, but `Stop` waits for the event loop; with
    // `this` as context, the call is dropped if the window is deleted first.
    process_ = appData_->BeginProcess([this] {
        isCancelled_ = true;
        QTimer::singleShot(0, this, [this] { player_.Stop(); });
    });
    player_.Start(start->stepper, paused);
    ImageForm->ShowElapsedTime(elapsedSeconds_ = 0);
    if (!paused) {
        elapsedTimer_.start();
    }
    ShowRunState();
}

// Tells the user what the opening found, and returns whether there is something to replay. An
// error ends it before any control is changed. The other messages don't decide the result: a shot
// missing in file 2 is reported, and the replay still starts if there is a stepper.
bool TReplay::AcceptStart(const Domain::ReplayStart &start, WaypointSource wanted) {
    if (!start.errorText.empty()) {
        ShowErrorBox(start.errorText);
        return false;
    }
    Settings->ShowWaypoints(start.waypoints);
    if (wanted != WaypointSource::FirstAndLastRecords &&
        start.waypoints.source == WaypointSource::FirstAndLastRecords) {
        ShowWarningBox("No waypoints found in file header - will use first-last record");
    }
    // The user's own start SP stays when it led to a shot, even if `start.sp` differs from it.
    // With 0 entered and 1001 found, the field shows 1001.
    if (!start.stepper || Settings->GetFromSP() == 0) {
        SetControlTextFloat(Settings->FromSP, start.sp);
    }
    if (!start.stepper) {
        ShowWarningBox(
            "The file has no shot at the start SP, nor soon after it.\n\nThe start SP is now that of its first "
            "shot, " +
            Utils::FormatGeneral(start.sp) + ".");
    }
    if (start.isSPMissingInFile2) {
        ShowErrorBox("Shotpoint " + std::to_string(Utils::SaturatedToInt(start.sp)) + " not found in file 2");
    }
    return start.stepper != nullptr;
}

void TReplay::ShowImageForm() {
    // Placed just once, so later calls leave the window where the user has moved it. A stored
    // placement overrides the one beside the owner.
    if (!std::exchange(isImageFormPlaced_, true)) {
        ImageForm->PlaceBesideOwner();
        if (project_->replay.window !=
            Domain::ReplayParms().window) { // which a new project has: it would cover this one
            ApplyWinParms(ImageForm, project_->replay.window);
        }
    }
    ImageForm->show();
    ImageForm->raise();
    ImageForm->activateWindow();
}

void TReplay::OnReplayEnded(const Domain::ReplayStep &last) {
    elapsedTimer_.stop();
    ShowRunState();
    // Emptied before the process is ended, so that the destructor can't end it a second time. This
    // comes before the message boxes, which wait for the user.
    appData_->EndProcess(*std::exchange(process_, std::nullopt));
    if (isCancelled_) {
        return;
    }
    if (!last.errorText.empty()) {
        ShowErrorBox(last.errorText);
    }
    // The same text as last time isn't shown again, so repeated replays of a file warn once. An
    // empty text doesn't reset what is remembered.
    if (!last.skippedLinesText.empty() &&
        std::exchange(skippedLinesText_, last.skippedLinesText) != last.skippedLinesText) {
        ShowWarningBox(last.skippedLinesText);
    }
}

void TReplay::ShowRunState() {
    for (QToolButton *button : {RunBtn, ImageForm->RunBtn}) {
        button->setText(IsRunning() ? "Stop" : "Start");
        button->setIcon(Icon(IsRunning() ? "stop" : "run"));
    }
    for (QToolButton *button : {PauseBtn, ImageForm->PauseBtn}) {
        button->setText(player_.IsPaused() ? "Resume" : "Pause");
        button->setIcon(Icon(player_.IsPaused() ? "run" : "pause"));
        button->setEnabled(IsRunning());
    }
    ExitBtn->setEnabled(!IsRunning());
}

void TReplay::UpdatePace() {
    player_.SetInterval(Settings->GetTimerInterval());
    player_.SetSPInterval(Settings->GetSPInterval());
    // The reasons for holding are combined here, so the end of one doesn't release the player
    // while another lasts: after printing, it still waits for overlays that are loading. Whoever
    // changes one of them has to call this afterwards.
    player_.SetHeld(ImageForm->IsHeld() || overlays_.IsLoading() || isPrinting_);
}

void TReplay::UpdateCoastline() {
    // A temporary object receives the settings, so the controls can be read without changing the
    // project. No choice at all means no coastline.
    Domain::ReplayParms parms;
    Settings->StoreSettings(parms);
    const CoastlineChoice choice{parms.coastlineResolution,
                                 parms.manualCoastlineLimits ? Settings->GetCoastlineLimits() : automaticLimits_};
    overlays_.SetCoastline(parms.plotCoastline ? std::optional(choice) : std::nullopt);
}

void TReplay::SaveSettings() {
    const auto store = [this](App::TarvomiProject &project) {
        Settings->StoreSettings(project.replay);
        // A form that was never shown has no placement worth keeping, and would overwrite the
        // stored one. Only position and size are taken over; state and visibility stay as stored.
        if (isImageFormPlaced_) {
            const App::WinParms now = GetWinParms(ImageForm);
            App::WinParms &stored = project.replay.window;
            stored = {now.top, now.left, now.height, now.width, stored.state, stored.visible};
        }
    };
    if (std::string error; !project_.SaveOptions(store, &error)) {
        ShowWarningBox(error);
    }
}

// An accepted close also deletes the window, so it is refused while a replay runs. The image form
// is a window of its own and has to be hidden separately.
void TReplay::closeEvent(QCloseEvent *event) {
    event->setAccepted(!IsRunning());
    if (event->isAccepted()) {
        ImageForm->hide();
    }
}

} // namespace Gui
