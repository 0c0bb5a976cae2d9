/*
 * Runs trend analyses and batches of acceptance tests from one window, where each side has a page
 * of settings per QC type. A run button leads to Start, which queues the process behind pending
 * deletions of old results; when it ends, RunFinished shows the plot or report and, for tests,
 * starts the next frame waiting in pendingTests_. While a process runs, its own button stops it
 * and the other run buttons are disabled. The content read beforehand is moved page by page into
 * the frames. Closing first settles the run and unsaved changes, then waits for the deletions.
 */
#include "qc_gui/taste/taste_form.h"

#include "foundation/text/string_utils.h"
#include "gui/base/application_data.h"
#include "gui/base/file_dialogs.h"
#include "gui/base/forms.h"
#include "gui/base/icons.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/controls/status_panels.h"
#include "gui/frames/close_when_written.h"
#include "gui/frames/tool_button.h"
#include "gui/frames/wait_for_worker.h"
#include "gui/log/log_view.h"
#include "gui/multiplot/multiplot.h"
#include "project/qc_type_table.h"
#include "project/result_folders.h"
#include "qc/acceptance/acceptance_test_process.h"
#include "qc/acceptance/trend_process.h"
#include "qc/store/qc_results.h"
#include "qc_gui/results/line_list_dialog.h"
#include "qc_gui/results/multiplot_content.h"
#include "qc_gui/results/report_view.h"
#include "qc_gui/taste/trend_plot_configuration_frame.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QCloseEvent>
#include <QLabel>
#include <QMenuBar>
#include <QProgressBar>
#include <QTabBar>
#include <QTabWidget>
#include <QToolButton>

using Domain::QCType;
using Domain::TasteParms;

namespace Gui {

namespace {

// Ties a QC type to its tick box and to the option that remembers the tick. The pointer to member
// lets one table serve both for reading the options and for storing them.
struct TestType {
    QCType type;
    const char *boxName;
    bool TasteParms::*run;
};

// AddAcceptanceSide makes a page for each entry in this order and SaveOptions pairs them again by
// index, so page 2 must stay that of entry 2, StreamerDepth. Each type here also needs a
// trendWord, since ShowQCType counts on finding a trend page for it.
constexpr TestType TestTypes[] = {
    {QCType::Offsets, "RunOffsetAccTests", &TasteParms::offsetsTests},
    {QCType::Nodes, "RunNodesAccTests", &TasteParms::nodesTests},
    {QCType::StreamerDepth, "RunStreamerDepthAccTests", &TasteParms::streamerDepthTests},
    {QCType::Compare, "RunComparisonAccTests", &TasteParms::comparisonTests},
};

constexpr const char *ReportFilter = "Offset report files (*offsets*.txt)|*offsets*.txt|"
                                     "Node report files (*nodes*.txt)|*nodes*.txt|"
                                     "Streamer depth report files (*strmr_depth*.txt)|*strmr_depth*.txt|"
                                     "Comparison report files (*compare*.txt)|*compare*.txt|"
                                     "Text files|*.txt|"
                                     "All files|*.*|";

/// The node configuration that gives a type its plots.
std::string ConfigNameOf(const App::TarvomiProject &project, QCType type) {
    // Compare keeps its configuration outside project.qc. A type that isn't listed, such as
    // StreamerDepth, gets an empty name.
    switch (type) {
    case QCType::Offsets:
        return project.qc.offsets.configName;
    case QCType::Nodes:
        return project.qc.nodes.configName;
    case QCType::Compare:
        return project.compare.configName;
    default:
        return {};
    }
}

/// Null when the user cancels meanwhile.
TTasteForm *ReadAndMake(QWidget *owner, App::ApplicationData *appData, const App::WindowProject &project) {
    // The names are gathered before the wait and captured by value with the path and the units, so
    // the reading works on its own copies and doesn't touch the project.
    std::map<QCType, std::string> configNames;
    for (const Domain::QCTypeInfo &info : Domain::QCTypes) {
        configNames[info.type] = ConfigNameOf(*project, info.type);
    }
    auto content = WaitForValue(owner, "Reading the trends and acceptance tests",
                                [path = project->GetQCParmsDbPath(), units = project->GridUnits, configNames] {
                                    return Domain::ReadTasteContent(path, units, configNames);
                                });
    return content ? new TTasteForm(owner, appData, project, std::move(*content)) : nullptr;
}

} // namespace

// Members are initialised in the order of their declaration: ProgressBar and StatusBar must come
// before progress_, which is built on them. When run_ reports that it is stopping, the waiting
// frames are dropped, so StartNextPendingTest finds nothing more to start and the whole batch
// ends.
TTasteForm::TTasteForm(QWidget *owner, App::ApplicationData *appData, const App::WindowProject &project,
                       Domain::TasteContent content)
    : QWidget(owner, Qt::Window), FormModeTabSet(Named<QTabWidget>("FormModeTabSet")),
      TAPageControl(Named<QTabWidget>("TAPageControl")), AccPageControl(Named<QTabWidget>("AccPageControl")),
      appData_(appData), project_(project), ProgressBar(Named<QProgressBar>("ProgressBar")),
      StatusBar(Named<StatusPanels>("StatusBar")), progress_(ProgressBar, StatusBar, {.showShotPoint = false}),
      writes_([](const std::string &error) { ShowErrorBox(error); }),
      run_(this, appData,
           {.progress =
                [this](const App::ProcessProgress &progress) {
                    progress_.SetProgress(static_cast<int>(progress.percent), progress.detail);
                },
            .stopping = [this] { pendingTests_.frames.clear(); },
            .finished = [this](App::ThreadableProcess *process) { RunFinished(process); }}) {
    setObjectName("TasteForm");
    // An accepted close deletes the window, so a plain pointer to it mustn't be used after that.
    setAttribute(Qt::WA_DeleteOnClose);
    setWindowTitle("Trend Analysis / Acceptance Testing");
    resize(1060, 600);

    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(FormModeTabSet, 1);
    layout->addWidget(ProgressBar);
    layout->addWidget(StatusBar);
    ProgressBar->setTextVisible(false);
    ProgressBar->setFixedHeight(6);
    FormModeTabSet->setDocumentMode(true);
    FormModeTabSet->tabBar()->setExpanding(true);
    FormModeTabSet->tabBar()->setFont(QFont(font().family(), 14, QFont::Bold));
    AddMenus();
    // The trend side has to be added first: ShowQCType relies on tab 0 for trends and tab 1 for
    // acceptance tests.
    AddTrendSide(content);
    AddAcceptanceSide(content);
    if (!content.error.empty()) {
        ShowWarningBox("Unable to save parameter set.\n\n" + content.error);
    }
}

void TTasteForm::AddMenus() {
    auto *bar = new QMenuBar(this);
    layout()->setMenuBar(bar);
    QMenu *file = bar->addMenu("&File");
    file->addAction("Open Test Report File", this, [this] { OpenReportFile(); })
        ->setObjectName("MainMenuFileOpenReportFile");
    file->addSeparator();
    file->addAction("E&xit", this, [this] { close(); })->setObjectName("MainMenuFileExit");
    MainMenuOptionsAbsoluteValues =
        bar->addMenu("&Options")->addAction("Absolute values for crossline plots", this, [this] { SaveOptions(); });
    MainMenuOptionsAbsoluteValues->setObjectName("MainMenuOptionsAbsoluteValues");
    MainMenuOptionsAbsoluteValues->setCheckable(true);
    // Setting the tick doesn't emit triggered, so SaveOptions isn't called here. It mustn't be:
    // testPages_ is still empty, and the stored ticks of the tests would be replaced by defaults.
    MainMenuOptionsAbsoluteValues->setChecked(project_->taste.absoluteCrosslineValues);
}

QHBoxLayout *TTasteForm::AddMode(const char *caption) {
    auto *panel = new QWidget;
    FormModeTabSet->addTab(panel, caption);
    auto *layout = new QVBoxLayout(panel);
    layout->setContentsMargins(8, 6, 8, 4);
    auto *bar = new QHBoxLayout;
    bar->setSpacing(2);
    // This also makes the panel the bar's parent widget, which is how FinishMode finds the layout
    // that takes the pages.
    layout->addLayout(bar);
    return bar;
}

QToolButton *TTasteForm::AddRunButton(QHBoxLayout *bar, const QString &name, const QString &caption, const char *icon,
                                      std::function<void()> run) {
    QToolButton *button = MakeToolButton(name.toUtf8(), caption.toUtf8(), icon);
    button->setMinimumSize(button->sizeHint()); // also while it reads "Stop"
    // The same button starts and cancels: a click during a run cancels it, and otherwise carries
    // out the action.
    connect(button, &QToolButton::clicked, this,
            [this, run = std::move(run)] { run_.IsRunning() ? run_.Cancel() : run(); });
    bar->addWidget(button);
    // Caption and icon are kept because ShowButtons overwrites them during a run and has to
    // restore them.
    runButtons_.push_back({button, caption, icon});
    return button;
}

void TTasteForm::FinishMode(QHBoxLayout *bar, const char *exitName, QTabWidget *pages) {
    // Collected so that ShowButtons can disable leaving by this button during a run.
    QToolButton *button = exitButtons_.emplace_back(MakeToolButton(exitName, "E&xit", "close"));
    connect(button, &QToolButton::clicked, this, [this] { close(); });
    bar->addSpacing(12);
    bar->addWidget(button);
    bar->addStretch();
    bar->parentWidget()->layout()->addWidget(pages); // last, so that Tab reaches the buttons first
}

void TTasteForm::AddTrendSide(Domain::TasteContent &content) {
    QHBoxLayout *bar = AddMode("Trend Analysis");
    for (const Domain::QCTypeInfo &info : Domain::QCTypes) {
        // A type without a trendWord gets neither a trend page nor a run button.
        if (!info.trendWord) {
            continue;
        }
        const QString word = info.trendWord;
        // The content of this type is moved out, so it can be handed to a frame only once.
        auto *frame = new TTrendPlotConfigurationFrame(ConfigNameOf(*project_, info.type), project_->GetQCParmsDbPath(),
                                                       info.type, std::move(content.trends[info.type]));
        TAPageControl->addTab(trendFrames_.emplace_back(frame), word + " Plots");
        // The index is captured before AddRunButton appends, so it is the place that the new
        // button will take: with two buttons present, the third gets index 2. The action can't
        // capture the button itself, which doesn't exist yet.
        AddRunButton(bar, QString(word).remove(' ') + "TrendButton", word + "\nTrends", "trend",
                     [this, frame, index = runButtons_.size()] { RunTrend(*frame, runButtons_[index].button); });
    }
    FinishMode(bar, "TAExitButton", TAPageControl);
}

void TTasteForm::AddAcceptanceSide(Domain::TasteContent &content) {
    QHBoxLayout *bar = AddMode("Acceptance Testing");
    RunAccTestsButton =
        AddRunButton(bar, "RunAccTestsButton", "Run Acceptance\nTests", "run", [this] { RunAcceptanceTests(); });
    for (const TestType &tests : TestTypes) {
        const Domain::QCTypeInfo &info = Domain::QCInfo(tests.type);
        // The form is the observer of each frame, so OnStatTestsRemoved hears of tests whose
        // stored results have to go.
        const TestPage page{new TAcceptanceTestParmsFrame(this, project_->GetQCParmsDbPath(),
                                                          ConfigNameOf(*project_, tests.type), tests.type,
                                                          project_->GridUnits, std::move(content.tests[tests.type])),
                            Named<QCheckBox>(tests.boxName, info.testsWord)};
        AccPageControl->addTab(page.frame, QString(info.trendWord) + " Tests");
        page.run->setChecked(project_->taste.*tests.run);
        bar->addSpacing(10);
        bar->addWidget(page.run);
        testPages_.push_back(page);
    }
    FinishMode(bar, "AccExitButton", AccPageControl);
}

void TTasteForm::ShowQCType(QCType type, bool acceptanceMode) {
    const QCType shown = std::ranges::count(TestTypes, type, &TestType::type) > 0 ? type : QCType::Offsets;
    TAPageControl->setCurrentWidget(*std::ranges::find(trendFrames_, shown, &TTrendPlotConfigurationFrame::GetQCType));
    AccPageControl->setCurrentWidget(
        std::ranges::find(testPages_, shown, [](const TestPage &page) { return page.frame->GetQCType(); })->frame);
    FormModeTabSet->setCurrentIndex(acceptanceMode ? 1 : 0);
}

void TTasteForm::SaveOptions() {
    // The whole taste part of the project is replaced below, so an option that isn't set here
    // falls back to its default. A new field in TasteParms must be filled in as well.
    TasteParms options{.absoluteCrosslineValues = MainMenuOptionsAbsoluteValues->isChecked()};
    for (std::size_t page = 0; page < testPages_.size(); ++page) {
        options.*TestTypes[page].run = testPages_[page].run->isChecked();
    }
    if (std::string error;
        !project_.SaveOptions([&](App::TarvomiProject &project) { project.taste = options; }, &error)) {
        ShowWarningBox(error);
    }
}

void TTasteForm::OpenReportFile() {
    std::string path;
    if (ShowOpenFileDialog(
            {.Title = "Open Report", .DefaultFolder = App::ReportFolderOf(*project_), .Filter = ReportFilter}, path)) {
        ShowReportFile(this, {.caption = path, .path = path});
    }
}

void TTasteForm::RunTrend(TTrendPlotConfigurationFrame &frame, QToolButton *button) {
    TAPageControl->setCurrentWidget(&frame);
    // Unsaved changes are settled before the plots are checked and handed over, so the run uses
    // what the frame holds after that question.
    if (!frame.CheckSaved()) {
        return;
    }
    if (frame.GetConfigItems().empty()) {
        ShowInformationBox("No plots configured");
        return;
    }
    TQCDBLineListDialog::Lines lines;
    if (!TQCDBLineListDialog::SelectLines(this, project_->GetDatabaseFolder(), frame.GetQCType(), lines, false, true)) {
        return;
    }
    // The message spells out its own number, which has to be changed along with FewestLines.
    if (lines.size() < Domain::TrendProcess::FewestLines) {
        ShowInformationBox("Minimum 3 lines required for trend plot");
        return;
    }
    // The tick is read from the menu and not from the project, so the plot follows what is shown
    // even when storing the option failed.
    Start(std::make_unique<Domain::TrendProcess>(frame.GetQCType(), project_->GetDatabaseFolder(),
                                                 App::OutputFolderOf(*project_), std::move(lines),
                                                 frame.GetConfigItems(), MainMenuOptionsAbsoluteValues->isChecked()),
          button);
}

void TTasteForm::RunAcceptanceTests() {
    TQCDBLineListDialog::Lines lines;
    if (!TQCDBLineListDialog::SelectProcessedLines(this, project_->GetDatabaseFolder(), lines, true)) {
        return;
    }
    // Starts a fresh batch without errors or reports of an earlier one. With no box ticked, frames
    // stays empty and StartNextPendingTest ends at once without a message.
    pendingTests_ = {.lines = std::move(lines)};
    for (const TestPage &page : testPages_) {
        if (page.run->isChecked()) {
            pendingTests_.frames.push_back(page.frame);
        }
    }
    StartNextPendingTest();
}

// Starts one test, or closes the batch when no frame is left or CheckSaved refuses. With frames A,
// B and C, a refusal at B leaves A's results, and C is dropped with the rest of the batch.
void TTasteForm::StartNextPendingTest() {
    if (!pendingTests_.frames.empty()) {
        // The reference is to the frame and not to the queue's entry, so it outlives the pop.
        TAcceptanceTestParmsFrame &frame = *pendingTests_.frames.front();
        pendingTests_.frames.pop_front();
        if (frame.CheckSaved()) {
            // The lines are passed without a move, because the frames still waiting need them too.
            return Start(std::make_unique<Domain::AcceptanceTestProcess>(
                             project_->GetDatabaseFolder(), App::ReportFolderOf(*project_), frame.GetQCType(),
                             project_->GridUnits, frame.GetParameterSet(), pendingTests_.lines),
                         RunAccTestsButton);
        }
    }
    // The batch is taken out first, so pendingTests_ is already empty while the message is open.
    // Errors of all its tests come together in that one message.
    if (const PendingTests batch = std::exchange(pendingTests_, {}); !batch.errors.empty()) {
        ShowWarningBox("Errors found when running Acceptance Tests:\n\n" +
                       Utils::JoinStrings(batch.errors, "\n", true));
        for (const QPointer<QWidget> &report : batch.reports) {
            // The pointer is null when the user has closed that report meanwhile.
            if (report) {
                report->raise(); // the message has put this window over them
            }
        }
    }
}

// Buttons change at once, but the process starts only when an empty job has passed through
// writes_. Deletions queued earlier are then done, so they can't remove results while the process
// is working. Until that moment waitingProcess_ owns it.
void TTasteForm::Start(std::unique_ptr<App::ThreadableProcess> process, QToolButton *button) {
    run_.Prepare(logger_);
    progress_.Reset();
    ShowButtons(button);
    waitingProcess_ = std::move(process);
    writes_.Add([] { return true; }, [this](bool) { run_.Start(std::move(waitingProcess_), logger_); });
}

// Null matches no button, so each one is enabled and gets its own caption and icon back. Otherwise
// just the running one stays enabled, as the means to stop.
void TTasteForm::ShowButtons(const QToolButton *running) {
    for (const auto &[button, caption, icon] : runButtons_) {
        button->setEnabled(!running || button == running);
        button->setText(button == running ? "Stop" : caption);
        button->setIcon(Icon(button == running ? "stop" : icon));
    }
    for (QToolButton *button : exitButtons_) {
        button->setEnabled(!running);
    }
}

void TTasteForm::RunFinished(App::ThreadableProcess *process) {
    // The buttons must be released before anything else, since StartNextPendingTest may start
    // another test and set them again.
    ShowButtons(nullptr);
    run_.IsCancelled() ? progress_.Reset() : progress_.Finish();
    if (auto *trend = dynamic_cast<Domain::TrendProcess *>(process)) {
        // A trend isn't part of a batch, so it returns without going on to the pending tests.
        return ShowTrend(*trend);
    }
    if (const auto *tests = dynamic_cast<Domain::AcceptanceTestProcess *>(process)) {
        ShowTestResult(*tests);
    }
    StartNextPendingTest();
}

void TTasteForm::ShowTrend(Domain::TrendProcess &process) {
    // Problems are reported before the check for cancelling, so they are seen even when no plot
    // follows.
    if (process.HasErrorsOrWarnings()) { // a line that can't be read is a gap in the plot
        ShowWarningBox("Errors found when running Trend Plots:\n\n" + process.GetErrorText() +
                       process.GetWarningText());
    }
    Domain::TrendPlotData trend = process.TakePlotData();
    if (run_.IsCancelled() || trend.xRecords.empty()) {
        return;
    }
    TMultiplot *plot = MakeMultiplot(
        this, MakeMultiplotContent(process.GetQCType(), std::move(trend), App::OutputFolderOf(*project_)));
    // The records run along lines here, so the choice between shot and time has no use and the
    // label is changed to match.
    plot->Shot_TimeBtn->setEnabled(false);
    plot->TimeLabel->setText("Line:");
    plot->show();
}

void TTasteForm::ShowTestResult(const Domain::AcceptanceTestProcess &process) {
    // A report of a single line or none isn't opened.
    if (process.GetReportLines().size() > 1) {
        const ReportView view{.caption = "Stat Test: " + std::string(ProcessTypeName(process.GetQCType())),
                              .path = App::ReportFolderOf(*project_),
                              .width = 1200};
        pendingTests_.reports.emplace_back(ShowReport(this, view, process.GetReportLines()));
    }
    // Errors are only gathered here; a message after each test would hold up the batch until
    // somebody answers it.
    if (process.HasErrors()) {
        pendingTests_.errors.push_back(process.GetErrorText());
    }
}

void TTasteForm::OnStatTestsRemoved(QCType type, const std::vector<int> &testIds) {
    if (testIds.empty()) {
        return;
    }
    // The job captures copies of the folder and the ids, so it doesn't depend on the caller's
    // vector when its turn comes. Going through writes_ also puts the deletion ahead of a run
    // started afterwards.
    writes_.Add(
        [folder = project_->GetDatabaseFolder(), type, testIds] {
            Domain::QCResults results(folder);
            // An empty string stands for success, and the second function warns only about other
            // results.
            return results.DeleteStatTestSummaries(type, testIds) ? std::string() : results.LastError();
        },
        [](const std::string &error) {
            if (!error.empty()) {
                ShowWarningBox("Unable to delete the results of the former tests:\n\n" + error);
            }
        });
}

void TTasteForm::closeEvent(QCloseEvent *event) {
    // A disabled window has been asked already, and only waits for its writes.
    if (isEnabled()) {
        // The conditions are tried in turn and the first refusal keeps the window open. The run
        // comes first, so nobody is asked about saving sets while still deciding whether to abort.
        if (!run_.MayClose("ABORT PROCESS?") ||
            !std::ranges::all_of(trendFrames_, &TTrendPlotConfigurationFrame::CheckSaved) ||
            !std::ranges::all_of(testPages_, &TAcceptanceTestParmsFrame::CheckSaved, &TestPage::frame) ||
            !CloseOwnedForms(this)) {
            return event->ignore();
        }
        // Ticks of the test boxes aren't stored when clicked, so this is where they are kept, once
        // all questions have been passed.
        SaveOptions();
    }
    // While writes_ is busy the window has to stay, because the job's second function reports to
    // this window's user.
    event->setAccepted(CloseWhenWritten(this, appData_, [this] { return writes_.IsBusy(); }));
}

QWidget *OpenTaste(QWidget *owner, App::ApplicationData *appData) {
    // Leaves placing and showing the window to the caller, unlike ShowTasteSetup.
    return ReadAndMake(owner, appData, App::WindowProject(appData));
}

void ShowTasteSetup(QWidget *owner, App::ApplicationData *appData, const App::WindowProject &project, QCType type) {
    if (TTasteForm *form = ReadAndMake(owner, appData, project)) {
        // The page is chosen before the window is shown, so it doesn't open on the trends first.
        form->ShowQCType(type, true);
        PlaceFormRelativeTo(form, owner);
        form->show();
    }
}

} // namespace Gui
