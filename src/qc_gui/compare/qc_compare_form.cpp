/*
 * Runs the compare window: it gathers two lists of files and the options, hands them to the
 * controller and shows progress and results as the controller calls back. A run goes from StartRun
 * through OnProgress to OnRunFinished, with ShowRunning switching the controls at both ends.
 * Auto-processing comes to the same StartRun by way of the timer, RunAutoProcessing and
 * OnFoldersChecked. The flags for a shown run and for closing, together with the auto-processing
 * switch, decide which buttons work and whether the timer is armed, so a change to one of them has
 * to be followed by UpdateControls, ArmAutoProcessTimer or both.
 */
#include "qc_gui/compare/qc_compare_form.h"

#include "gui/base/application_data.h"
#include "gui/base/control_values.h"
#include "gui/base/forms.h"
#include "gui/base/icons.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/number_fields.h"
#include "gui/controls/status_panels.h"
#include "gui/frames/automatic_work_question.h"
#include "gui/frames/close_when_written.h"
#include "gui/frames/tool_button.h"
#include "gui/log/log_view_frame.h"
#include "project/result_folders.h"
#include "qc/view/window_reads.h"
#include "qc_gui/compare/compare_panels.h"
#include "qc_gui/results/database_progress_bar.h"
#include "qc_gui/results/line_list_dialog.h"
#include "qc_gui/taste/taste_form.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QCloseEvent>
#include <QLineEdit>
#include <QPushButton>
#include <QSplitter>
#include <QTabWidget>
#include <QToolButton>

using App::AutomaticWork;
using Domain::P1FileDetails;
using Domain::QCType;

namespace Gui {

namespace {

// Holds because the constructor adds this tab before CompareResultsPages adds its own.
constexpr int GeneralPage = 0;
constexpr int DefaultListsHeight = 300;
// The key under which ShowLineResults queues its read and drops the one before.
constexpr char ResultsRead[] = "results";

} // namespace

TQCCompareForm::TQCCompareForm(QWidget *owner, App::ApplicationData *appData)
    : QWidget(owner, Qt::Window), MainPageControl(Named<QTabWidget>("MainPageControl")), appData_(appData),
      project_(appData), LogFrame(Named<TLogViewFrame>("LogFrame")), logger_(App::CreateLogViewLogger(*LogFrame, true)),
      ProgressBar(Named<QProgressBar>("ProgressBar")), StatusBar(Named<StatusPanels>("StatusBar")),
      DBProgressBar(Named<DatabaseProgressBar>("DBProgressBar")),
      AutoProcessingStatusBar(Named<StatusPanels>("AutoProcessingStatusBar")), progress_(ProgressBar, StatusBar),
      autoProcessingStatus_(AutoProcessingStatusBar), plot_(this, DBProgressBar),
      autoProcessTimer_(*logger_, [this] { RunAutoProcessing(); }),
      controller_(this, *this, appData, project_, *logger_) {
    setObjectName("QCCompareForm");
    setAttribute(Qt::WA_DeleteOnClose);
    setWindowTitle("P1: Compare");
    resize(1240, 680);
    placement_.EnableSplitterPos(DefaultListsHeight);

    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    auto *inner = new QVBoxLayout;
    inner->setContentsMargins(8, 6, 8, 4);
    inner->setSpacing(6);
    layout->addLayout(inner, 1);
    inner->addLayout(MakeToolbar());
    inner->addWidget(MainPageControl, 1);
    MainPageControl->addTab(MakeGeneralPage(), "General");
    // Has to exist before SetParameters below, which ends in UpdateControls and there uses the
    // result pages.
    results_ = std::make_unique<CompareResultsPages>(MainPageControl);
    ProgressBar->setTextVisible(false);
    ProgressBar->setFixedHeight(6);
    for (QWidget *bar : std::array<QWidget *, 4>{ProgressBar, DBProgressBar, StatusBar, AutoProcessingStatusBar}) {
        layout->addWidget(bar);
    }
    AutoProcessingStatusBar->setSizeGripEnabled(false);

    SetParameters(project_->compare);
    ShowLineResults();
    files_[0]->AddButton->setFocus();
    // setChecked does not emit clicked, so the callback has to call AutoProcessingChanged itself.
    AskAboutAutomaticWork(this, project_, *logger_, {AutomaticWork::Compare}, [this] {
        autoProcess_->AutoProcess->setChecked(true);
        AutoProcessingChanged(true);
    });
}

TQCCompareForm::~TQCCompareForm() {
    P1ListFrame1->SuspendNotifications(); // it goes later than the members that they lead to
}

QLayout *TQCCompareForm::MakeToolbar() {
    auto *bar = new QHBoxLayout;
    bar->setSpacing(2);
    bar->addWidget(RunButton = MakeToolButton("RunButton", "&Run", "run"));
    bar->addWidget(ExitButton = MakeToolButton("ExitButton", "E&xit", "close"));
    bar->addSpacing(12);
    bar->addWidget(PlotButton = MakeToolButton("PlotButton", "P&lot", "plot"));
    bar->addWidget(ClearDatabaseButton = MakeToolButton("ClearDatabaseButton", "Clear Database", "delete"));
    bar->addSpacing(12);
    bar->addWidget(autoProcess_ = new AutoProcessControls);
    bar->addStretch(1);

    // One button starts and stops; UpdateControls changes its text and icon to match.
    connect(RunButton, &QToolButton::clicked, this,
            [this] { controller_.IsRunning() ? controller_.Stop() : StartRun(false); });
    connect(ExitButton, &QToolButton::clicked, this, &QWidget::close);
    connect(PlotButton, &QToolButton::clicked, this, &TQCCompareForm::PlotLine);
    // The update right after the call greys the buttons while the clearing goes on, and
    // OnDatabasesCleared brings them back.
    connect(ClearDatabaseButton, &QToolButton::clicked, this, [this] {
        controller_.ClearCompareDatabases();
        UpdateControls();
    });
    // Listens to clicked and not to toggled, so that the setChecked calls in AutoProcessingChanged
    // do not enter it again.
    connect(autoProcess_->AutoProcess, &QCheckBox::clicked, this, [this] { AutoProcessingChanged(true); });
    // A new interval counts at once, without switching auto-processing off and on.
    connect(autoProcess_->AutoProcessTime, &QLineEdit::textChanged, this, &TQCCompareForm::ArmAutoProcessTimer);
    return bar;
}

QWidget *TQCCompareForm::MakeGeneralPage() {
    const P1ListFrameParms listParms{.SameFormatOnly = true,
                                     .AssumeP190 = appData_->Settings.DefaultToP190,
                                     .SeqParms = project_->main.SequenceParms};
    P1ListFrame1 = new TP1ListFrame(this, listParms, {});
    // No observer: the results follow the selection in the first list alone. This is also why the
    // destructor silences only that one.
    P1ListFrame2 = new TP1ListFrame(nullptr, listParms, {});
    files_ = {new CompareFilesPanel(1, P1ListFrame1), new CompareFilesPanel(2, P1ListFrame2)};
    options_ = new CompareOptionsPanel(this);
    LogFrame->SetFixedPitchFont();

    Splitter = Named<QSplitter>("Splitter", Qt::Vertical);
    // Makes one half of the splitter. The lower widget always stretches; an upper stretch of 1
    // shares the height between the two file panels, while 0 leaves the spare height below the
    // options to the log.
    const auto addHalf = [this](QWidget *upper, int upperStretch, QWidget *lower, int topMargin) {
        auto *half = new QWidget;
        auto *layout = new QVBoxLayout(half);
        layout->setContentsMargins(8, topMargin, 8, 4);
        layout->addWidget(upper, upperStretch);
        layout->addWidget(lower, 1);
        Splitter->addWidget(half);
    };
    addHalf(files_[0], 1, files_[1], 6);
    addHalf(options_, 0, LogFrame, 2);
    Splitter->setChildrenCollapsible(false);
    // Gives the extra height of a growing window to the lower half, so the lists keep theirs.
    Splitter->setStretchFactor(1, 1);

    // Uses clicked, so loading the parameters does not start a read. A click has to read again,
    // because the request says whether the acceptance report is wanted.
    connect(options_->RunAccTests, &QCheckBox::clicked, this, [this] {
        UpdateControls();
        ShowLineResults();
    });
    connect(options_->AccTestsSetupButton, &QPushButton::clicked, this, &TQCCompareForm::ShowAcceptanceTestSetup);
    return Splitter;
}

void TQCCompareForm::showEvent(QShowEvent *event) {
    QWidget::showEvent(event);
    // Only the first show places the splitter; later ones keep what the user has dragged. With a
    // height of 600, a handle of 5 and 300 for the lists, the lower half gets 295, and never less
    // than 1.
    if (!std::exchange(isShown_, true)) {
        const int lists = placement_.GetSplitterPos();
        Splitter->setSizes({lists, std::max(Splitter->height() - Splitter->handleWidth() - lists, 1)});
    }
}

void TQCCompareForm::closeEvent(QCloseEvent *event) {
    // Twice: an automatic run may begin while an owned window asks whether to save.
    if (controller_.IsRunning() || !CloseOwnedForms(this) || controller_.IsRunning()) {
        return event->ignore();
    }
    // Closing may be tried again while data is still being written, but the saving is done once.
    // The flag is set before the timer is armed, since ArmAutoProcessTimer reads it and so
    // switches the timer off.
    if (!std::exchange(isClosing_, true)) {
        ArmAutoProcessTimer();
        plot_.Stop();
        placement_.SetSplitterPos(Splitter->sizes().front());
        placement_.Save();
        controller_.SaveParameters(GetParameters());
    }
    // While the controller is still writing, the answer of CloseWhenWritten decides whether this
    // event closes the window.
    event->setAccepted(CloseWhenWritten(this, appData_, [this] { return controller_.IsWriting(); }));
}

void TQCCompareForm::SetParameters(const Domain::QCCompareParms &parms) {
    // Copies, so that resolving a folder for display does not alter the parameters passed in.
    std::string folders[] = {parms.defaultFolder1, parms.defaultFolder2};
    for (std::size_t i = 0; i < files_.size(); ++i) {
        project_->ResolveExistingFolder(folders[i]);
        SetControlText(files_[i]->Folder, folders[i]);
    }
    options_->Load(parms);
    ListNodeConfigs(*options_->Configs, controller_.Reads, QCType::Compare, project_->GetQCParmsDbPath(),
                    parms.configName, NodeConfigKind::Pairs);
    // A permission that has not been decided counts as a refusal.
    autoProcess_->Load(parms.autoProcessNew, parms.autoProcessTime,
                       App::IsAllowed(AutomaticWork::Compare, *project_, project_.GetFileName()).value_or(false));
    // Loading is not a decision of the user, so this neither asks about the lists nor records a
    // permission.
    AutoProcessingChanged(false);
}

// Starts from the project's parameters, so that those without a control in this window keep their
// values.
Domain::QCCompareParms TQCCompareForm::GetParameters() const {
    Domain::QCCompareParms parms = project_->compare;
    parms.defaultFolder1 = ControlTextTrimmed(files_[0]->Folder);
    parms.defaultFolder2 = ControlTextTrimmed(files_[1]->Folder);
    options_->Store(parms);
    parms.includeReceivers = controller_.GetIncludeReceivers();
    parms.autoProcessNew = autoProcess_->IsWanted();
    parms.autoProcessTime = autoProcess_->GetSeconds();
    return parms;
}

// Derives the state of the buttons afresh from the run, the clearing and the auto-processing
// switch, so it can be called at any time once the window is built.
void TQCCompareForm::UpdateControls() {
    const bool isIdle = !showsRun_ && !controller_.IsClearing();
    RunButton->setText(showsRun_ ? "&Stop" : "&Run");
    RunButton->setIcon(Icon(showsRun_ ? "stop" : "run"));
    RunButton->setEnabled(!controller_.IsClearing());
    SetControlsEnabled({ExitButton, PlotButton, ClearDatabaseButton}, isIdle);
    // Auto-processing replaces the content of both lists, so files cannot be added by hand while
    // it is on.
    SetControlsEnabled({files_[0]->AddButton, files_[1]->AddButton}, !showsRun_ && !autoProcess_->IsOn());
    results_->SetReportVisible(options_->RunAccTests->isChecked());
}

void TQCCompareForm::ShowRunning(bool running) {
    // Set first, because the three calls below all read it.
    showsRun_ = running;
    UpdateControls();
    ArmAutoProcessTimer();
    ShowLineResults();
}

// Warns about the first list that is empty and stops there, so the user sees one message at a
// time.
bool TQCCompareForm::HasBothLists() {
    if (!P1ListFrame1->HasFiles()) {
        ShowWarningBox("Please select one or more P1 files to process.");
        return false;
    }
    if (!P1ListFrame2->HasFiles()) {
        ShowWarningBox("Please select one or more P1 files to compare against.");
        return false;
    }
    return true;
}

// Begins a run, or says why it cannot. An automatic run skips the check of the number fields and
// leaves the focus where it is, but the other conditions hold for it too.
void TQCCompareForm::StartRun(bool automatic) {
    if (P1ListFrame1->IsAdding() || P1ListFrame2->IsAdding()) {
        ShowInformationBox("The files are still being read. Please wait until all of them are listed.");
        return;
    }
    if (!HasBothLists() || (!automatic && !HasAllNumbers(this))) {
        return;
    }
    if (controller_.IsFolderInUse()) {
        ShowWarningBox("Another compare window is at work on this project. Please try again when it has finished.");
        return;
    }
    Domain::QCCompareProcessParms parms;
    parms.compareParms = GetParameters();
    parms.files1 = P1ListFrame1->GetFiles();
    parms.files2 = P1ListFrame2->GetFiles();
    // An empty field goes on as 0, which is how a blank range reaches the run.
    parms.firstSP = ControlTextToIntDef(options_->FSP, 0);
    parms.lastSP = ControlTextToIntDef(options_->LSP, 0);
    if (!automatic) {
        RunButton->setFocus(); // from a button that turns grey it would go on to a folder, and select its text
    }
    // Forgets the files of the last run, so that the first report of this one selects its files
    // even if they are the same.
    shownFiles_ = {};
    progress_.Reset();
    MainPageControl->setCurrentIndex(GeneralPage);
    // Comes before Run, so that an end reported from within Run would not be overwritten by the
    // running state.
    ShowRunning(true);
    controller_.Run(std::move(parms), automatic);
}

void TQCCompareForm::OnProgress(const App::ProcessProgress &progress) {
    const auto follow = [](TP1ListFrame *list, std::string &shown, const std::string &file) {
        // exchange returns the previous name, so a file is selected only when the report names a
        // new one. Otherwise each report would undo a selection that the user makes during the
        // run. An empty name changes nothing.
        if (!file.empty() && std::exchange(shown, file) != file) {
            list->SelectFileByPath(file);
        }
    };
    follow(P1ListFrame1, shownFiles_[0], progress.inputFile);
    follow(P1ListFrame2, shownFiles_[1], progress.secondFile);
    progress_.SetProgressLineSP(static_cast<int>(progress.percent), progress.detail, progress.currentShot);
}

void TQCCompareForm::OnRunFinished(bool failed) {
    progress_.Finish();
    P1ListFrame2->ClearSelection();
    // Done while the window still counts as running, so a change of selection only shows the
    // running text. ShowRunning(false) then reads the results for the selected file.
    P1ListFrame1->SelectFile(0);
    ShowRunning(false);
    if (failed) {
        // The log is on this page, so a failed run ends there and not on the results.
        MainPageControl->setCurrentIndex(GeneralPage);
    } else {
        results_->ShowSummaryPage();
    }
}

void TQCCompareForm::OnDatabasesCleared() {
    UpdateControls();
    ShowLineResults();
}

void TQCCompareForm::OnFileListChanged() {
    // With files but no selection the first one is selected, and OnSelectionChanged is left to
    // show its results. Otherwise the results are refreshed directly.
    if (P1ListFrame1->HasFiles() && P1ListFrame1->GetSelectedCount() == 0) {
        P1ListFrame1->SelectFile(0);
    } else {
        ShowLineResults();
    }
}

// Shows the stored results for the first selected line, in steps: drop what is under way, empty
// the pages, read, then look for changed files. Dropping comes first, so that a late answer for
// another line does not land under this one.
void TQCCompareForm::ShowLineResults() {
    controller_.Reads.Drop(ResultsRead);
    controller_.StopLookingForChanges();
    if (showsRun_) {
        return results_->Clear("The comparison is running.");
    }
    const P1FileDetails line = P1ListFrame1->GetFirstSelectedFile();
    progress_.SetLineName(line.lineName);
    if (!line.HasFilePath()) {
        return results_->Clear("Select a file in the first list of the page \"General\" to see its results.");
    }
    results_->Clear({});
    const Domain::QCPageRequest request{.line = line,
                                        .type = QCType::Compare,
                                        .summaryType = QCType::Compare,
                                        .withAcceptanceReport = options_->RunAccTests->isChecked(),
                                        .databaseFolder = project_->GetDatabaseFolder(),
                                        .reportFolder = App::ReportFolderOf(*project_)};
    // The read holds its own copy of the request and uses nothing of the window; the second
    // function is the one that touches the controls.
    controller_.Reads.AddNewest(
        ResultsRead, [request] { return Domain::ReadPageResults(request); },
        [this, line](Domain::QCPageResults &results) {
            // Has to be asked before the results are moved into Show.
            const bool isCompared = !results.summary.IsEmpty();
            results_->Show(line, std::move(results));
            if (isCompared) {
                // Only a stored comparison can be out of date. The answer is added to the heading
                // that Show has just set.
                controller_.LookForChanges(line, [this](const auto &found) { results_->ShowChanges(found); });
            }
        });
}

void TQCCompareForm::PlotLine() {
    P1FileDetails line;
    const bool isPicked =
        TQCDBLineListDialog::SelectLine(this, project_->GetDatabaseFolder(), QCType::Compare, line, true);
    ShowLineResults(); // the user may have deleted them in the list
    if (!isPicked) {
        return;
    }
    // Writes the flags to the same entry that the plot below is given, so a later plot begins with
    // them.
    const auto keepFlags = [this](const std::vector<bool> &flags) {
        controller_.SaveProject([&](App::TarvomiProject &project) { project.plotFlags[QCType::Compare] = flags; },
                                false);
    };
    plot_.Plot({.databaseFolder = project_->GetDatabaseFolder(),
                .outputFolder = App::OutputFolderOf(*project_),
                .line = line,
                .type = QCType::Compare,
                .plotFlags = project_->plotFlags[QCType::Compare],
                .keepPlotFlags = keepFlags,
                .exclusiveSeries = "Depth",
                .errorHeading = "Plot compare: "});
}

void TQCCompareForm::ShowAcceptanceTestSetup() {
    // The setup window is handed the project and not these controls, so what is on the screen has
    // to be saved first.
    controller_.SaveParameters(GetParameters()); // for the name of the configuration
    ShowTasteSetup(this, appData_, project_, QCType::Compare);
}

// Follows a change of the auto-processing switch. With ask set, files in either list must first be
// given up: after a yes the switch goes back on and both lists are emptied, otherwise it stays off
// and the lists stay as they are.
void TQCCompareForm::AutoProcessingChanged(bool ask) {
    if (ask && autoProcess_->IsOn() && (P1ListFrame1->HasFiles() || P1ListFrame2->HasFiles())) {
        autoProcess_->AutoProcess->setChecked(false); // so that no run begins while the user is asked
        if (ShowWarningBox("All current file selections will be cleared when autoprocessing starts, do you still wish "
                           "to continue?",
                           App::MessageButtons::YesNo) == App::MessageResult::Yes) {
            autoProcess_->AutoProcess->setChecked(true);
            P1ListFrame1->Clear();
            P1ListFrame2->Clear();
        }
    }
    // Asked again because the question above may have left the switch off. Only switching on is
    // recorded; switching off does not withdraw the permission.
    if (ask && autoProcess_->IsOn()) {
        App::SetAllowed(AutomaticWork::Compare, *project_, project_.GetFileName(), true);
    }
    logger_->Info(autoProcess_->IsOn() ? "Auto processing is active." : "Auto processing is not active.");
    autoProcessingStatus_.SetActive(autoProcess_->IsOn());
    UpdateControls();
    ArmAutoProcessTimer();
}

// Works out from the present state whether the timer should run, so callers change the state first
// and then call this.
void TQCCompareForm::ArmAutoProcessTimer() {
    autoProcessTimer_.Arm(autoProcess_->IsOn() && !showsRun_ && !isClosing_, autoProcess_->GetSeconds());
}

// Only starts the check of the two folders, as they stand in the fields now; the answer comes to
// OnFoldersChecked.
void TQCCompareForm::RunAutoProcessing() {
    if (controller_.IsFolderInUse()) {
        autoProcessingStatus_.ShowMessage("There are some active processes, auto processing will not be run.", true);
        return;
    }
    const Domain::QCCompareParms parms = GetParameters();
    controller_.CheckMonitoredFolders({parms.defaultFolder1, parms.defaultFolder2});
}

// The state may have changed since the check began, so the conditions are tested again before the
// lists are touched. No value means that there is nothing new to compare.
void TQCCompareForm::OnFoldersChecked(const std::optional<std::array<P1FileDetails, 2>> &files) {
    if (!autoProcess_->IsOn() || isClosing_ || controller_.IsFolderInUse()) {
        return; // the user or another window was quicker; the files are found again
    }
    autoProcessingStatus_.ShowMessage(files ? "Running auto processing." : "No new files to be processed.", true);
    if (!files) {
        return;
    }
    std::vector<std::string> reasons; // none: an empty list takes both formats that the watch finds
    // Each list is emptied first, so that the run compares exactly the pair that was found.
    P1ListFrame1->Clear();
    P1ListFrame1->AddFileDetails({(*files)[0]}, reasons);
    P1ListFrame2->Clear();
    P1ListFrame2->AddFileDetails({(*files)[1]}, reasons);
    StartRun(true);
}

// The first list is tested here for the sake of its own message, so HasBothLists can only complain
// about the second.
void TQCCompareForm::OnEditConfig(QCType, const std::string &name) {
    if (!P1ListFrame1->HasFiles()) {
        ShowErrorBox("Select at least one P1 file before editing the configuration");
    } else if (HasBothLists()) {
        controller_.EditPairSet(name, P1ListFrame1->GetFiles(), P1ListFrame2->GetFiles());
    }
}

void TQCCompareForm::OnNewConfig(QCType, const std::string &name) {
    // The store is opened for this one action and goes when the function returns.
    Domain::ConfigNodeDBManager store = controller_.NodeStore();
    MakeNodeConfig(*options_->Configs, store, name, NodeConfigKind::Pairs);
}

void TQCCompareForm::OnDeleteConfig(QCType, const std::string &name) {
    Domain::ConfigNodeDBManager store = controller_.NodeStore();
    DeleteNodeConfig(*options_->Configs, store, name, NodeConfigKind::Pairs);
}

} // namespace Gui
