/*
 * Carries a tool's window through its runs, around the process that the derived class supplies. A
 * click on Run leads to StartProcessing, which may settle the outputs with CheckOutputs and then
 * calls StartRun. That hands the process to run_, whose callbacks move the progress bar and the
 * file list and end in FinishRun. The same button starts and stops, so IsRunning decides what a
 * click means.
 */
#include "gui/frames/tool_frame.h"

#include "foundation/text/string_utils.h"
#include "gui/base/application_data.h"
#include "gui/base/forms.h"
#include "gui/base/icons.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/number_fields.h"
#include "gui/base/text.h"
#include "gui/base/wait_cursor.h"
#include "gui/controls/status_panels.h"
#include "gui/frames/tool_button.h"
#include "gui/frames/wait_for_worker.h"
#include "gui/log/log_view_frame.h"

#include <exception>
#include <utility>

#include <QCloseEvent>
#include <QDateTime>
#include <QLocale>
#include <QProgressBar>
#include <QToolButton>

namespace Gui {

ToolFrame::ToolFrame(QWidget *owner, App::ApplicationData *appData, const ToolFrameParms &parms)
    : QWidget(owner, Qt::Window), RunButton(MakeToolButton("RunButton", "&Run", "run")),
      ExitButton(MakeToolButton("ExitButton", "E&xit", "close")), LogFrame(new TLogViewFrame(this)),
      ProgressBar(Named<QProgressBar>("ProgressBar")), StatusBar(Named<StatusPanels>("StatusBar")),
      Content(new QVBoxLayout), AppData(appData), Project(appData), Progress(ProgressBar, StatusBar, parms.Progress),
      parms_(parms), buttons_(new QHBoxLayout),
      run_(this, appData,
           {.progress =
                [this](const App::ProcessProgress &progress) {
                    ShowProgress(progress);
                    ShowFile(progress.fileIndex);
                },
            .stopping = [this] { RunButton->setEnabled(false); },
            .finished = [this](App::ThreadableProcess *process) { FinishRun(*process); }}) {
    // An accepted close event therefore deletes the window.
    setAttribute(Qt::WA_DeleteOnClose);
    setWindowTitle(q(parms.Caption));
    LogFrame->SetFixedPitchFont();
    ProgressBar->setTextVisible(false);
    ProgressBar->setFixedHeight(6);

    buttons_->setSpacing(4);
    buttons_->addWidget(RunButton);
    buttons_->addWidget(ExitButton);
    buttons_->addStretch();
    auto *inner = new QVBoxLayout;
    inner->setContentsMargins(8, 6, 8, 8);
    inner->addLayout(buttons_);
    inner->addLayout(Content, 1);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addLayout(inner, 1);
    layout->addWidget(ProgressBar);
    layout->addWidget(StatusBar);

    if (parms.Files) {
        // A copy that can be completed; both values are read once, when the window opens.
        P1ListFrameParms files = *parms.Files;
        files.SeqParms = appData->Project.main.SequenceParms;
        files.AssumeP190 = appData->Settings.DefaultToP190;
        P1ListFrame = new TP1ListFrame(this, files, parms.InputFolder, this);
        BrowseP1Button = AddToolButton("BrowseP1Button", "&P1 Files", "folder");
        connect(BrowseP1Button, &QToolButton::clicked, this, [this] { BrowseP1ButtonClick(); });
    }
    // RunButton is left out, as it has to stop the run.
    DisableWhileRunning(ExitButton);
    connect(RunButton, &QToolButton::clicked, this, [this] { RunButtonClick(); });
    connect(ExitButton, &QToolButton::clicked, this, &QWidget::close);
    // Log() dereferences logger_, so there has to be one before the tool's constructor goes on.
    StartLog();
}

ToolFrame::~ToolFrame() = default;

QToolButton *ToolFrame::AddToolButton(const char *name, const char *caption, const char *icon) {
    QToolButton *button = MakeToolButton(name, caption, icon);
    // Taking the place of Run pushes it to the right, so added buttons stand in the order of the
    // calls.
    buttons_->insertWidget(buttons_->indexOf(RunButton), button);
    // A new button comes last in the tab order, so Run and Exit are moved behind it each time.
    setTabOrder(button, RunButton);
    setTabOrder(RunButton, ExitButton);
    DisableWhileRunning(button);
    return button;
}

QToolButton *ToolFrame::AddSwitch(const char *name, const char *caption) {
    QToolButton *button = MakeSwitchButton(name, caption);
    button->setMinimumWidth(56);
    // At first the row holds Run, Exit and the stretch: count is 3 and item 1 is Exit. Then the
    // gap goes in, once, and the switch after it. For the second switch count is 5 and item 3 is
    // the first switch, so there is no further gap.
    QWidget *last = buttons_->itemAt(buttons_->count() - 2)->widget(); // before the stretch
    if (last == ExitButton) {
        buttons_->insertSpacing(buttons_->count() - 1, 12);
    }
    buttons_->insertWidget(buttons_->count() - 1, button);
    setTabOrder(last, button);
    return button;
}

void ToolFrame::StartLog(const std::string &fileName, bool timeStamps) {
    // The old logger is flushed while its view still has the old text.
    if (logger_) {
        logger_->Flush();
    }
    LogFrame->Clear();
    logger_ = std::make_unique<App::Logger>(timeStamps);
    // A negative result means failure; the log then goes to the view alone.
    if (!fileName.empty() && logger_->AddFileStream(fileName) < 0) {
        ShowWarningBox("Unable to open log file:\n\n" + fileName);
    }
    logger_->AddLogViewStream(*LogFrame);
    if (!parms_.LogTitle.empty()) {
        WriteLogHeading(*logger_, parms_.LogTitle);
    }
}

// Only for a tool with a file list: P1ListFrame is not checked for null.
std::string ToolFrame::FirstFile() const {
    return P1ListFrame->HasFiles() ? P1ListFrame->GetFileDetails(0).GetFullPathName() : std::string();
}

void ToolFrame::BrowseP1ButtonClick() { P1ListFrame->BrowseForFiles(); }

void ToolFrame::RunButtonClick() {
    if (IsRunning()) {
        if (parms_.StopQuestion.empty() ||
            ShowWarningBox(parms_.StopQuestion, App::MessageButtons::YesNo) == App::MessageResult::Yes) {
            CancelRun();
        }
        return;
    }
    // A run started now would get just the part of the files that is listed so far.
    if (P1ListFrame && P1ListFrame->IsAdding()) {
        ShowInformationBox("The files are still being read. Please wait until all of them are listed.");
        return;
    }
    if (!HasAllNumbers(this)) {
        return;
    }
    const TWaitCursor wait;
    StartProcessing();
}

// Each round checks one folder, an empty one standing for the usual places. When the user names
// another folder, the next round checks that one in turn, as it may hold files of the same names.
// The loop ends when he refuses, when the check gives no value, or when ConfirmOutputs leaves
// `other` empty.
bool ToolFrame::CheckOutputs(const std::function<App::OutputCheck(const std::string &folder)> &check) {
    struct Outcome {
        App::OutputCheck outputs;
        std::vector<Domain::Supersession> supersessions;
    };
    std::vector<std::string> intended;
    for (std::string folder, other;; folder = other) {
        const auto look = [check, folder, project = *Project, projectFile = Project.GetFileName()] {
            Outcome found = {check(folder), {}};
            found.supersessions = Domain::ForeseeSupersessions(project, projectFile, found.outputs);
            return found;
        };
        const auto outcome = WaitForValue(this, "Looking for the files of this run", look);
        // The answers kept from before stay as they are.
        if (!outcome) {
            return false;
        }
        if (folder.empty()) {
            intended = outcome->outputs.outputs;
            // The same outputs as last time would supersede something again, and the user has sent
            // them elsewhere before. So the question is skipped and his folder checked at once,
            // unless there are problems he has to see.
            if (!outcome->supersessions.empty() && outcome->outputs.problems.empty() &&
                intended == elsewhere_.outputs) {
                other = elsewhere_.folder;
                continue;
            }
        }
        if (!ConfirmOutputs(outcome->outputs, outcome->supersessions, other)) {
            // After a refusal the next attempt asks from the start.
            elsewhere_ = {};
            return false;
        }
        if (other.empty()) {
            const std::vector<std::string> &existing = outcome->outputs.existing;
            // Only files that the user was told of may be replaced; one that appears after the
            // check is not among them.
            outputChoice_ = {folder, std::set(existing.begin(), existing.end())};
            // Kept under the outputs of the first round, since that is what the next call
            // compares. With the usual places there is nothing to remember.
            elsewhere_ = {folder.empty() ? std::vector<std::string>() : intended, folder};
            return true;
        }
    }
}

void ToolFrame::StartRun(std::unique_ptr<App::ThreadableProcess> process) {
    runFiles_.clear();
    // Where the selection is input the list stays empty, and ShowFile then does nothing.
    if (P1ListFrame && !parms_.SelectionIsInput) {
        for (const Domain::P1FileDetails &file : P1ListFrame->GetFiles()) {
            runFiles_.push_back(file.GetFullPathName());
        }
    }
    shownFile_ = -1;
    // The answers hold for one run. The empty set left behind keeps them from a later run that
    // starts without CheckOutputs.
    process->SetOutputChoice(std::exchange(outputChoice_, {.replaceable = std::set<std::string>()}));
    Progress.Reset();
    // Comes before the start, so that callbacks find the window in its running state.
    ShowRunning(true);
    run_.Start(std::move(process), *logger_);
}

void ToolFrame::CancelRun() { run_.Cancel(); }

void ToolFrame::ShowRunning(bool running) {
    RunButton->setText(running ? "&Stop" : "&Run");
    RunButton->setIcon(Icon(running ? "stop" : "run"));
    // The stopping callback may have disabled it.
    RunButton->setEnabled(true);
    for (QWidget *control : idleControls_) {
        control->setEnabled(!running);
    }
}

void ToolFrame::ShowProgress(const App::ProcessProgress &progress) {
    Progress.SetProgressLineSP(static_cast<int>(progress.percent), progress.detail, progress.currentShot);
}

// Reports for the same file return early, so the list is touched only when the run gets to another
// one. With three files, indexes 0 to 2 select; -1 and 3 do nothing.
void ToolFrame::ShowFile(int index) {
    if (index == shownFile_ || index < 0 || index >= static_cast<int>(runFiles_.size())) {
        return;
    }
    shownFile_ = index;
    P1ListFrame->SelectFileByPath(runFiles_[static_cast<std::size_t>(index)]);
}

void ToolFrame::FinishRun(App::ThreadableProcess &process) {
    ShowRunning(false);
    Progress.Finish();
    // This selection only marked the file at work.
    if (P1ListFrame && !parms_.SelectionIsInput) {
        P1ListFrame->ClearSelection();
    }
    // Comes last, so that what the tool does to its controls isn't undone by ShowRunning.
    OnProcessFinished(process);
}

bool ToolFrame::SaveOptions(const std::function<void(App::TarvomiProject &)> &store) {
    const auto storeAll = [&](App::TarvomiProject &project) {
        // The tool's options go first, so `store` can still change them.
        StoreOptions(project);
        if (store) {
            store(project);
        }
    };
    std::string error;
    const bool isSaved = Project.SaveOptions(storeAll, &error);
    if (!isSaved && error != toldProblem_) {
        ShowWarningBox(error);
    }
    // Set after a success too: if that leaves the text empty, a later failure is told again even
    // with the same words.
    toldProblem_ = error;
    return isSaved;
}

void ToolFrame::closeEvent(QCloseEvent *event) {
    // Each early return thus leaves the window open.
    event->ignore();
    // The order matters: the run is dealt with first, then the forms this window owns, and only
    // then is the tool asked.
    if (!run_.MayClose(parms_.CloseQuestion) || !CloseOwnedForms(this) || !QueryClose()) {
        return;
    }
    // A failure is told but doesn't keep the window open.
    SaveOptions();
    event->accept();
}

} // namespace Gui
