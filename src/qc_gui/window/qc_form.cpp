/*
 * Builds the QC window: the list of P1 files above the pages for the log, the CRS and the QC
 * modules, with a controller behind them for reading, storing and running. A change of the
 * selection or the page updates the controls, clears the results and asks for those of the first
 * selected line on the active page. Options travel from the project to parms_ and the controls in
 * LoadParms, and back in GetQCParms and SaveParms. List notifications and saving are held back
 * until ListStoredFiles ends the start.
 */
#include "qc_gui/window/qc_form.h"

#include "epsg_gui/pickers/crs_selection_frame.h"
#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"
#include "foundation/version_info.h"
#include "gui/base/application_data.h"
#include "gui/base/control_values.h"
#include "gui/base/forms.h"
#include "gui/base/icons.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/text.h"
#include "gui/controls/empty_hint.h"
#include "gui/controls/status_panels.h"
#include "gui/frames/automatic_work_question.h"
#include "gui/frames/close_when_written.h"
#include "gui/frames/confirm_outputs.h"
#include "gui/frames/tool_button.h"
#include "gui/frames/wait_for_worker.h"
#include "gui/log/log_view_frame.h"
#include "project/result_folders.h"
#include "qc_gui/map/show_map.h"
#include "qc_gui/nodes/node_config_form_factory.h"
#include "qc_gui/preplot/show_preplot.h"
#include "qc_gui/results/database_progress_bar.h"
#include "qc_gui/taste/taste_form.h"
#include "qc_gui/window/qc_module_page.h"
#include "qc_gui/window/waypoint_selection_frame.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QCloseEvent>
#include <QLabel>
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

// Tab positions, which follow the order in AddPages: the log is 0, the CRS 1 and the first module
// 2. They hold because module tabs are hidden and shown, not removed.
constexpr int CRSPage = 1;
constexpr int FirstModulePage = 2;
constexpr int DefaultListHeight = 170;
constexpr int AutoProcessIntervalWidth = 140; ///< "Every: ... s", with the margins of the toolbar

template <class Bar> Bar *AddBar(QVBoxLayout *layout, const char *name) {
    Bar *bar = Named<Bar>(name);
    if constexpr (std::is_base_of_v<QProgressBar, Bar>) {
        bar->setTextVisible(false);
        bar->setFixedHeight(6);
    }
    layout->addWidget(bar);
    return bar;
}

FileProgressMediator AddFileProgress(QVBoxLayout *layout, const char *bar, const char *statusBar, bool showLine) {
    auto *progress = AddBar<QProgressBar>(layout, bar);
    return {progress, AddBar<StatusPanels>(layout, statusBar), {.showLine = showLine}};
}

NodeConfigKind ConfigKindOf(QCType type) {
    return type == QCType::Offsets ? NodeConfigKind::Pairs : NodeConfigKind::Nodes;
}

} // namespace

// The steps depend on each other: MakeToolbar creates moduleButtons_, AddPages connects them to
// their pages, and LoadParms sets both, so this order has to stay. The list's notifications are
// suspended right after it is made, since they would reach pages and controls that don't exist
// yet; ListStoredFiles resumes them.
TQCForm::TQCForm(QWidget *owner, App::ApplicationData *appData)
    : QWidget(owner, Qt::Window), MainPageControl(Named<QTabWidget>("MainPageControl")), appData_(appData),
      project_(appData), MainSplitter(Named<QSplitter>("MainSplitter", Qt::Vertical)),
      LogFrame(Named<TLogViewFrame>("LogFrame")), MainStatusBar(Named<StatusPanels>("MainStatusBar", 3)),
      DBProgressBar(Named<DatabaseProgressBar>("DBProgressBar")), statusBars_(new QVBoxLayout),
      processProgress_(AddFileProgress(statusBars_, "ProcessProgressBar", "ProcessStatusBar", true)),
      autoProcessProgress_(AddFileProgress(statusBars_, "AutoProcessProgressBar", "AutoProcessFileStatusBar", false)),
      autoProcessingStatus_(AddBar<StatusPanels>(statusBars_, "AutoProcessingStatusBar")), plot_(this, DBProgressBar),
      autoProcessTimer_(logger_, [this] { RunAutoProcessing(); }),
      controller_(this, *this, appData, project_, logger_) {
    setObjectName("QCForm");
    setAttribute(Qt::WA_DeleteOnClose);
    setWindowTitle("Quality Control");
    resize(1300, 680);

    P1ListFrame = new TP1ListFrame(this,
                                   {.AllowSPRange = true,
                                    .AssumeP190 = appData->Settings.DefaultToP190,
                                    .ShowQCStatus = true,
                                    .AllowHeaderReference = true,
                                    .ConfirmRemove = true,
                                    .AllowMissingFiles = true,
                                    .SeqParms = project_->main.SequenceParms},
                                   project_->GetProjectFolder());
    P1ListFrame->SuspendNotifications();
    auto *inner = new QVBoxLayout;
    inner->setContentsMargins(8, 6, 8, 4);
    inner->setSpacing(6);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addLayout(inner, 1);
    layout->addWidget(MainStatusBar);
    layout->addWidget(DBProgressBar);
    layout->addLayout(statusBars_);
    inner->addLayout(MakeToolbar());
    inner->addWidget(MainSplitter, 1);
    MainSplitter->addWidget(P1ListFrame);
    MainSplitter->addWidget(MainPageControl);
    MainSplitter->setChildrenCollapsible(false);
    MainSplitter->setStretchFactor(1, 1);
    const int listHeight = appData->Settings.QCSettings.P1PanelHeight;
    MainSplitter->setSizes({listHeight > 0 ? listHeight : DefaultListHeight, 400});
    processProgress_.SetVisible(false);
    autoProcessProgress_.SetVisible(false);

    // UpdateFile starts this timer with 0 when a row is added, and a single shot runs once the
    // event loop gets its turn, so a group of new files costs one sorting. Setting the order that
    // the list already has is what sorts it again.
    newRows_.setSingleShot(true);
    connect(&newRows_, &QTimer::timeout, this, [this] { // brings them to their places
        const P1FileDetailsSorter order = P1ListFrame->GetSortOrder();
        P1ListFrame->SetSortColumn(order.column, order.descending);
    });

    AddPages();
    OpenLog();
    LoadParms();
    ShowRunningControls(false);

    auto *statusReportTimer = Named<QTimer>("CloudQCStatusReportTimer", this);
    connect(statusReportTimer, &QTimer::timeout, this, [this] { controller_.SendCloudQCStatusReport(); });
    statusReportTimer->start(std::chrono::hours(1));
    controller_.StartUp([this](const std::optional<Files> &files) { ListStoredFiles(files); });
    // After the answers, the box is ticked only if the watch is both wanted and allowed.
    // setChecked raises toggled but not clicked, so this doesn't lead to another question through
    // MayWatch.
    AskAboutAutomaticWork(this, project_, logger_, {AutomaticWork::QC, AutomaticWork::StatusMail}, [this] {
        autoProcess_->AutoProcess->setChecked(autoProcess_->IsWanted() && IsWatchAllowed());
        controller_.SendCloudQCStatusReport();
    });
}

TQCForm::~TQCForm() {
    // The controls go later than the members that their signals lead to.
    P1ListFrame->SuspendNotifications();
    // Removing the pages one after another can change the current tab, and its slot would use
    // pages_ and controller_ when they are gone.
    MainPageControl->disconnect(this);
}

// Returns two parts, the buttons as item 0 and the automatic processing as item 1. resizeEvent
// measures item 0 and puts the parts side by side or one above the other.
QHBoxLayout *TQCForm::MakeToolbar() {
    auto *bar = new QHBoxLayout;
    bar->setSpacing(2);
    const auto add = [this, bar](const char *name, const char *caption, const char *icon, auto click) {
        QToolButton *button = MakeToolButton(name, caption, icon);
        connect(button, &QToolButton::clicked, this, click);
        bar->addWidget(button);
        return button;
    };
    SelectP1Button = add("SelectP1Button", "&P1 Files", "folder", [this] { P1ListFrame->BrowseForFiles(); });
    bar->addWidget(RunButton = MakeToolButton("RunButton", "&Run", "run"));
    AddRunMenu();
    StopButton = add("StopButton", "&Stop", "stop", [this] { StopButtonClick(); });
    for (QToolButton *button : {RunButton, StopButton}) { // only one shows, and the next ones mustn't move
        button->setMinimumWidth(std::max(RunButton->sizeHint().width(), StopButton->sizeHint().width()));
    }
    ExitButton = add("ExitButton", "E&xit", "close", [this] { close(); });
    bar->addSpacing(12);
    // The buttons are in the order of QCModules(), as are pages_, so one index serves for both.
    for (const QCModule &module : QCModules()) {
        bar->addWidget(moduleButtons_.emplace_back(MakeSwitchButton(module.buttonName, module.Info().caption)));
    }
    bar->addSpacing(12);
    add("MapButton", "&Map", "map", [this] { ShowQCMap(this, appData_, project_->GetDatabaseFolder()); });
    add("PreplotButton", "Prep&lot", "postplot", [this] { PreplotButtonClick(); });
    bar->addStretch();

    // Its width asks nothing of the window: where it doesn't fit, it gets a row of its own.
    auto *automatic = new QWidget;
    automatic->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    auto *row = new QHBoxLayout(automatic);
    row->setContentsMargins(4, 0, 0, 0);
    row->addWidget(autoProcess_ = new AutoProcessControls);
    row->addStretch(1);
    connect(autoProcess_->AutoProcess, &QCheckBox::toggled, this, [this](bool on) {
        if (on) {
            App::SetAllowed(AutomaticWork::QC, *project_, project_.GetFileName(), true);
        }
        ArmAutoProcessTimer();
    });
    // clicked comes from the user alone, so the setChecked calls below don't lead back here,
    // though each real change goes through toggled above and reaches the timer. The box is ticked
    // again if MayWatch agrees, and the options are saved in both cases.
    connect(autoProcess_->AutoProcess, &QCheckBox::clicked, this, [this](bool on) {
        if (on) {
            autoProcess_->AutoProcess->setChecked(false); // so that no run begins while the user is asked
            autoProcess_->AutoProcess->setChecked(MayWatch());
        }
        SaveParms(); // other tools ask for it
    });
    connect(autoProcess_->AutoProcessTime, &QLineEdit::textChanged, this, &TQCForm::ArmAutoProcessTimer);
    toolbar_ = new QHBoxLayout;
    toolbar_->addLayout(bar);
    toolbar_->addWidget(automatic, 1);
    return toolbar_;
}

void TQCForm::AddPages() {
    MainPageControl->addTab(LogFrame, "Log");
    // The hint is item 0 of this page's layout, where ShowCurrentFile looks for it; the CRS frame
    // comes behind it later.
    MainPageControl->addTab(Named<QWidget>("CRSTabSheet"), "CRS");
    (new QVBoxLayout(MainPageControl->widget(CRSPage)))
        ->addWidget(MakeEmptyHint("Select a file in the list, and its CRS is shown here."));
    for (const QCModule &module : QCModules()) {
        AddModule(new QCModulePage(module, parms_, this));
    }
    connect(findChild<QPushButton *>("AttributesClearDataButton"), &QPushButton::clicked, this,
            &TQCForm::ClearAttributeData);
    // Connected after the pages are in, because adding the first tab already changes the current
    // one and UpdateControls would run too early.
    connect(MainPageControl, &QTabWidget::currentChanged, this, [this] {
        UpdateControls();
        ScheduleResultsUpdate();
    });
}

// A page starts hidden and shows while its toolbar button is on. The tab index is kept in the
// slot, which works because tabs stay at their positions.
void TQCForm::AddModule(QCModulePage *page) {
    const int index = MainPageControl->addTab(page, page->Module.Info().caption);
    MainPageControl->setTabVisible(index, false);
    // pages_ doesn't hold this page yet, so its size is the page's own index: 0 for the first
    // module, whose tab is 2. The push_back has to stay behind this.
    connect(moduleButtons_[pages_.size()], &QToolButton::toggled, this,
            [this, index](bool on) { MainPageControl->setTabVisible(index, on); });
    pages_.push_back(page);
    for (std::size_t plot = 0; plot < page->PlotButtons.size(); ++plot) {
        connect(page->PlotButtons[plot], &QPushButton::clicked, this,
                [this, type = page->Module.plots[plot].type] { PlotSelectedLine(type); });
    }
    // Null for a module without this choice; TasteSetupBtn has to exist wherever the box does.
    if (page->RunStatTests) {
        connect(page->RunStatTests, &QCheckBox::clicked, this, &TQCForm::ScheduleResultsUpdate);
        connect(page->TasteSetupBtn, &QPushButton::clicked, this, [this, type = page->Module.type] {
            SaveParms(); // for the name of the configuration
            ShowTasteSetup(this, appData_, project_, type);
        });
    }
}

// A report file that can't be opened doesn't stop the window: the log view gets the messages
// anyway. The heading is written after both streams are added, so that it can appear in both.
void TQCForm::OpenLog() {
    const std::string path = project_->GetLogPath("QC_log.txt");
    const bool isOpen = logger_.AddFileStream(path) >= 0;
    LogFrame->SetFixedPitchFont();
    logger_.AddLogViewStream(*LogFrame);
    WriteLogHeading(logger_, Utils::GetProgramNameAndVersion() + " QC utility");
    logger_.Info((isOpen ? "Report file: " : "Unable to open report file: ") + path);
    if (!isOpen) { // later, so that the start doesn't wait for the answer
        QTimer::singleShot(0, this, [path] { ShowWarningBox("Unable to open log file: " + path); });
    }
}

void TQCForm::LoadParms() {
    parms_ = project_->qc;
    for (std::size_t index = 0; index < pages_.size(); ++index) {
        moduleButtons_[index]->setChecked(*pages_[index]->Module.Options(parms_).run);
        pages_[index]->Load();
    }
    ListConfigs();
    // A column number outside the list's columns, negative ones included, leaves the sort order as
    // it is.
    if (parms_.sortColumn >= 0 && parms_.sortColumn < std::ssize(P1ListColumns())) {
        P1ListFrame->SetSortColumn(static_cast<P1ListColumn>(parms_.sortColumn), parms_.sortReversed);
    }
    autoProcess_->Load(parms_.autoProcessNew, parms_.autoProcessTime, IsWatchAllowed());
    ArmAutoProcessTimer();
    UpdateControls();
}

// Works out the supersessions on a copy of the project while the user waits, and then has the user
// confirm them. If the waiting yields no value, the result is false, without a question.
bool TQCForm::MayWatch() {
    const auto supersessions = WaitForValue(this, "Looking for new files in the project folder",
                                            [project = *project_] { return Domain::ForeseeSupersessions(project); });
    return supersessions && ConfirmAutomaticQC(*supersessions);
}

// No recorded answer counts as not allowed.
bool TQCForm::IsWatchAllowed() const {
    return App::IsAllowed(AutomaticWork::QC, *project_, project_.GetFileName()).value_or(false);
}

void TQCForm::ListConfigs() {
    for (const auto &[type, name] : {std::pair(QCType::Offsets, project_->qc.offsets.configName),
                                     std::pair(QCType::Nodes, project_->qc.nodes.configName)}) {
        ListNodeConfigs(*PageOf(type).Configs, controller_.Reads, type, project_->GetQCParmsDbPath(), name,
                        ConfigKindOf(type));
    }
}

// Starts from the project's options, so that what has no control here keeps its value. The
// condition is an assignment: each module's run flag is stored, but a page's own options are taken
// over only while its button is on. With a module switched off, edits on its page are left out and
// the project's former values stay.
Domain::QCParms TQCForm::GetQCParms() {
    parms_ = project_->qc;
    for (std::size_t index = 0; index < pages_.size(); ++index) {
        if ((*pages_[index]->Module.Options(parms_).run = moduleButtons_[index]->isChecked())) {
            pages_[index]->Store();
        }
    }
    parms_.sortColumn = static_cast<int>(P1ListFrame->GetSortOrder().column);
    parms_.sortReversed = P1ListFrame->GetSortOrder().descending;
    parms_.autoProcessNew = autoProcess_->IsWanted();
    parms_.autoProcessTime = autoProcess_->GetSeconds();
    return parms_;
}

// With automatic set, a failure goes to the log alone, with no box to answer.
void TQCForm::SaveParms(bool automatic) {
    if (!isStarted_) {
        return; // not all controls are filled yet
    }
    std::string error;
    // GetQCParms runs here, once, when the lambda is made. The lambda replaces just the qc part,
    // so other parts of the project are left as SaveOptions finds them.
    if (!project_.SaveOptions([parms = GetQCParms()](App::TarvomiProject &project) { project.qc = parms; }, &error)) {
        logger_.Error(error);
        if (!automatic) {
            ShowWarningBox(error);
        }
    }
    controller_.PrepareCloudQCConfig();
}

// Ends the start. No value means that the database couldn't be read, which differs from an empty
// list: the reference file is then not checked, and so not replaced. isStarted_ is set in both
// cases, which lets SaveParms work from here on.
void TQCForm::ListStoredFiles(const std::optional<Files> &files) {
    std::vector<std::string> reasons;
    P1ListFrame->AddFileDetails(files.value_or(Files()), reasons);
    P1ListFrame->SetHeaderReference(project_->qc.referenceFile);
    P1ListFrame->ResumeNotifications();
    isStarted_ = true;
    if (files) {
        OnFileListChanged();
    }
    controller_.PrepareCloudQCConfig();
    if (!files) {
        logger_.Info("Unable to read from QC database.");
        ShowErrorBox("Unable to read from QC database.");
    } else if (!reasons.empty()) {
        const std::string text =
            "The following errors were found when reading the database:\n\n" + Utils::JoinStrings(reasons, "\n");
        logger_.Info(text);
        ShowWarningBox(text);
    }
}

void TQCForm::RefreshRows() {
    controller_.RefreshRows(P1ListFrame->GetFiles());
    controller_.PrepareCloudQCConfig();
}

// Without an active page, on the log or CRS tab, the two commands for the active module get a
// general text and are disabled.
void TQCForm::UpdateControls() {
    const QCModulePage *page = ActivePage();
    const QString run = page ? QString("Run QC ") + page->Module.Info().caption : "Run Active QC Module";
    runActiveOnAll_->setText(run + " on All Lines");
    runActiveOnSelected_->setText(run + " on Selected Lines");
    runActiveOnAll_->setEnabled(page);
    runActiveOnSelected_->setEnabled(page);
    for (const QCModulePage *each : pages_) {
        if (each->Waypoints) {
            each->Waypoints->SetSelectedFileCount(P1ListFrame->GetSelectedCount());
        }
    }
    MainStatusBar->SetPanelText(0, "Project: " + project_->main.ProjectName);
    MainStatusBar->SetPanelText(1, Utils::FormatCount(P1ListFrame->FileCount(), "line"));
    MainStatusBar->SetPanelText(2, "Selected Line: " + P1ListFrame->GetFirstSelectedFile().lineName);
}

// Null on the log and CRS tabs, whose indexes give -2 and -1; tab 3 gives pages_[1].
QCModulePage *TQCForm::ActivePage() const {
    const int index = MainPageControl->currentIndex() - FirstModulePage;
    return index >= 0 ? pages_.at(static_cast<std::size_t>(index)) : nullptr;
}

// Compares the module's own type, not those of its plots, and dereferences what it finds, so a
// page of this type has to exist.
QCModulePage &TQCForm::PageOf(QCType type) const {
    return **std::ranges::find(pages_, type, [](const QCModulePage *page) { return page->Module.type; });
}

// Clears the results of every page but reads for the active one alone; another page gets its own
// when its tab is chosen. Nothing is read without an active page or a selected line.
void TQCForm::ScheduleResultsUpdate() {
    // Comes first, so that a reading still waiting for the former line doesn't fill the cleared
    // pages.
    controller_.Reads.Drop("results");
    for (QCModulePage *page : pages_) {
        page->ClearResults();
    }
    QCModulePage *page = ActivePage();
    if (!page || P1ListFrame->GetSelectedCount() == 0) {
        return;
    }
    const Domain::QCPageRequest request{.line = P1ListFrame->GetFirstSelectedFile(),
                                        .type = page->Module.type,
                                        .summaryType = page->Module.summaryType,
                                        .withReport = page->Module.Info().reports != Domain::QCReportFormats::None,
                                        .withAcceptanceReport = page->RunStatTests && page->RunStatTests->isChecked(),
                                        .databaseFolder = project_->GetDatabaseFolder(),
                                        .reportFolder = App::ReportFolderOf(*project_)};
    controller_.Reads.AddNewest(
        "results", [request] { return Domain::ReadPageResults(request); },
        [this, page](Domain::QCPageResults &results) {
            if (!results.summary.error.empty()) {
                logger_.Error(results.summary.error);
            }
            page->ShowResults(std::move(results));
        });
}

// Keeps the reference file usable: it has to exist, not be superseded and not have failed its
// checksum. Otherwise the first processable file takes its place. If none is found in a list with
// files, the controller isn't told anything; with an empty list it is given whatever reference the
// list still has.
void TQCForm::CheckReferenceFile() {
    if (!P1ListFrame->GetHeaderReference().HasFilePath()) {
        P1ListFrame->SetHeaderReference(project_->qc.referenceFile); // its disk may be back
    }
    P1FileDetails file = P1ListFrame->GetHeaderReference();
    const bool isUsable = Utils::FileExists(file.GetFilePath()) && !file.IsSuperseded() && !file.IsChecksumFailed();
    if (!isUsable && P1ListFrame->FindFirstProcessableFile(file)) {
        P1ListFrame->SetHeaderReference(file.GetFullPathName());
    } else if (!isUsable && P1ListFrame->HasFiles()) {
        return; // while all are out of reach, the user's choice stays
    }
    controller_.SetReferenceFile(P1ListFrame->GetHeaderReference());
}

// exchange stores the new name and yields the former one, so a file that was already asked for
// isn't read again. Resetting currentFileName_ forces a new reading, as an empty optional equals
// no name, not even an empty one.
void TQCForm::ReadCurrentFile() {
    const P1FileDetails file = P1ListFrame->GetFirstSelectedFile();
    if (std::exchange(currentFileName_, file.GetFullPathName()) != file.GetFullPathName()) {
        controller_.ReadCurrentFile(file, [this](Domain::QCCurrentFile &current) { ShowCurrentFile(current); });
    }
}

void TQCForm::ShowCurrentFile(Domain::QCCurrentFile &file) {
    const Domain::QCCurrentFile former = std::exchange(currentFile_, std::move(file)); // until the frame has let go
    for (const QCModulePage *page : pages_) {
        if (page->Waypoints) {
            page->Waypoints->SetFileWaypoints(currentFile_.waypoints);
        }
    }
    if (!crsFrame_ && currentFile_.geodesy) {
        crsFrame_ = std::make_unique<TCRSSelectionFrame>(appData_->Settings.DatabasesFolder, &crsManager_);
        MainPageControl->widget(CRSPage)->layout()->addWidget(crsFrame_.get());
    }
    MainPageControl->widget(CRSPage)->layout()->itemAt(0)->widget()->setVisible(!currentFile_.geodesy); // the hint
    if (crsFrame_) {
        crsFrame_->setVisible(currentFile_.geodesy != nullptr);
    }
    if (!currentFile_.geodesy) {
        return;
    }
    crsFrame_->Setup(currentFile_.geodesy.get(), 0, EPSGDatabaseKind::Working);
    crsFrame_->SelectCRS(0);
    const Domain::EPSG::CoordRefSys *crs = crsFrame_->GetSelectedCRS();
    controller_.SetDistanceUnits(crs ? crs->GetLinearUnitName() : std::string());
}

void TQCForm::PlotSelectedLine(QCType type) {
    const P1FileDetails line = P1ListFrame->GetFirstSelectedFile();
    if (!line.HasFilePath()) {
        ShowWarningBox("Please select a line to plot");
    } else if (controller_.IsBeingProcessed(line.lineName)) {
        ShowWarningBox("The line " + line.lineName +
                       " is currently being processed, please try again when processing has finished for this line");
    } else {
        // The flags go to the plot and come back through keepPlotFlags, stored per type, so the
        // next plot of this type starts from the latest choice.
        plot_.Plot({.databaseFolder = project_->GetDatabaseFolder(),
                    .outputFolder = App::OutputFolderOf(*project_),
                    .line = line,
                    .type = type,
                    .plotFlags = project_->plotFlags[type],
                    .keepPlotFlags =
                        [this, type](const std::vector<bool> &flags) {
                            controller_.SaveProject(
                                [&](App::TarvomiProject &project) { project.plotFlags[type] = flags; });
                        },
                    .errorHeading = "Plot " + std::string(Domain::ProcessTypeName(type)) + ": "});
    }
}

void TQCForm::PreplotButtonClick() {
    std::vector<std::string> lineNames;
    for (const P1FileDetails &file : P1ListFrame->GetFiles()) {
        lineNames.push_back(file.lineName);
    }
    if (!ShowQCPreplot(this, appData_, project_, std::move(lineNames))) {
        return;
    }
    // RefreshRows comes after this, so that it finds the updated details. The selected file keeps
    // its name, so without the reset below ReadCurrentFile would do nothing.
    controller_.UpdateLineDetails();
    RefreshRows();
    currentFileName_.reset(); // for its waypoints
    ReadCurrentFile();
}

void TQCForm::ClearAttributeData() {
    // While a run is on, the question is skipped and the second test gives the warning.
    if (!controller_.IsAnyRunning() && ShowWarningBox("This will clear all attribute data for all lines, are you sure?",
                                                      App::MessageButtons::YesNo) != App::MessageResult::Yes) {
        return;
    }
    if (controller_.IsAnyRunning()) { // also an automatic run that began while the user was asked
        ShowWarningBox("Cannot clear data while process is running.");
    } else {
        controller_.ClearAttributeData();
    }
}

void TQCForm::UpdateFile(const P1FileDetails &file) {
    // A copy from before the update, to compare with: after UpdateFileDetails the list gives the
    // new values.
    const P1FileDetails shown = P1ListFrame->GetFirstSelectedFile();
    const int count = P1ListFrame->FileCount();
    P1ListFrame->UpdateFileDetails(file);
    if (P1ListFrame->FileCount() != count) {
        newRows_.start(0); // once for all that come together
    }
    UpdateControls();
    if (shown.GetFullPathName() != file.GetFullPathName()) {
        return;
    }
    // Changed statuses renew the results, a changed time or firstSP the waypoints and the CRS. The
    // file's name is the same in the second case, hence the reset.
    if (shown.qcStatuses != file.qcStatuses) {
        ScheduleResultsUpdate();
    }
    if (!Domain::IsSameTime(shown.modified, file.modified) || shown.firstSP != file.firstSP) {
        currentFileName_.reset();
        ReadCurrentFile();
    }
}

// Selecting the first file can bring OnSelectionChanged about, which already asks for the file;
// the call at the end then finds the same name and does nothing.
void TQCForm::OnFileListChanged() {
    CheckReferenceFile();
    if (P1ListFrame->HasFiles() && P1ListFrame->GetSelectedCount() == 0) {
        P1ListFrame->SelectFile(0);
    }
    UpdateControls();
    ReadCurrentFile();
}

void TQCForm::OnSelectionChanged() {
    UpdateControls();
    ScheduleResultsUpdate();
    ReadCurrentFile();
}

void TQCForm::OnFilesRemoved(const Files &files) {
    controller_.RemoveP1Files(files, DBProgressBar->Watch(), [this] { ScheduleResultsUpdate(); });
}

// The file may be the reference, which mustn't be superseded, so another may have to take its
// place.
void TQCForm::OnSupersededChanged(const P1FileDetails &file) {
    controller_.SaveSupersededFile(file, [this] { ScheduleResultsUpdate(); });
    CheckReferenceFile();
}

// Needs a reference file on disk, whose path goes to the editor. True means that the configuration
// was saved; for offsets, the editor opens only if the pairs could be loaded.
bool TQCForm::EditConfig(QCType type) {
    if (!P1ListFrame->HasFiles()) {
        ShowErrorBox("Select at least one P1 file before editing the configuration");
        return false;
    }
    const P1FileDetails reference = P1ListFrame->GetHeaderReference();
    if (!Utils::FileExists(reference.GetFilePath())) {
        ShowWarningBox("Reference file not found, please select a different one.");
        return false;
    }
    SaveParms();
    const std::string name = PageOf(type).Configs->GetSelectedConfigName();
    const std::string file = reference.GetFullPathName();
    Domain::ConfigNodeManager manager(type);
    Domain::ConfigNodeDBManager store(type, project_->GetQCParmsDbPath());
    bool isSaved = false;
    if (type == QCType::Nodes) {
        isSaved = NodeConfigFormFactory(this, "QC Nodes Configuration")
                      .EditSingleNodeConfig(manager, store, name, Domain::NodeSelectionMode::AnyNumber, file,
                                            project_.GetP1ReaderParms());
    } else {
        NodeConfigFormFactory editor(this, "QC Offsets Configuration");
        isSaved = editor.LoadPairs(manager, store) &&
                  editor.EditNodePairsConfig(type, manager, store, name, file, {}, project_.GetP1ReaderParms());
    }
    if (isSaved) {
        controller_.PrepareCloudQCConfig(true);
    }
    return isSaved;
}

void TQCForm::OnNewConfig(QCType type, const std::string &name) {
    Domain::ConfigNodeDBManager store(type, project_->GetQCParmsDbPath());
    MakeNodeConfig(*PageOf(type).Configs, store, name, ConfigKindOf(type));
}

void TQCForm::OnDeleteConfig(QCType type, const std::string &name) {
    Domain::ConfigNodeDBManager store(type, project_->GetQCParmsDbPath());
    DeleteNodeConfig(*PageOf(type).Configs, store, name, ConfigKindOf(type));
}

// Puts the automatic processing beside the buttons if both fit, else below them. Its part ignores
// its own width in the layout, so the need is worked out here: with buttons of 900 and a box of
// 100, 900 + 100 + 140 = 1140 fits into 1300 but not into 1100.
void TQCForm::resizeEvent(QResizeEvent *event) {
    MainStatusBar->SetPanelWidth(0, width() / 2);
    MainStatusBar->SetPanelWidth(1, width() / 4);
    const int automaticWidth = autoProcess_->AutoProcess->sizeHint().width() + AutoProcessIntervalWidth;
    const bool fits = toolbar_->itemAt(0)->sizeHint().width() + automaticWidth <= width();
    toolbar_->setDirection(fits ? QBoxLayout::LeftToRight : QBoxLayout::TopToBottom);
    QWidget::resizeEvent(event);
}

// The event is ignored from the outset, so that the early return, for a run that goes on or an
// owned form that stays open, leaves the window as it is.
void TQCForm::closeEvent(QCloseEvent *event) {
    event->ignore();
    if (!controller_.Run.MayClose("ABORT PROCESS?") || !CloseOwnedForms(this)) {
        return;
    }
    // A close can be asked for again while the controller is writing, so what follows is done
    // once. SaveParms has to run while the controls still exist.
    if (!std::exchange(isClosing_, true)) {
        ArmAutoProcessTimer();
        controller_.StopLooking();
        plot_.Stop();
        SaveParms();
        appData_->Settings.QCSettings.P1PanelHeight = P1ListFrame->height();
    }
    // Accepting the event deletes the window, because of WA_DeleteOnClose, so CloseWhenWritten is
    // given the means to ask whether the controller is still writing.
    event->setAccepted(CloseWhenWritten(this, appData_, [this] { return controller_.IsWriting(); }));
}

} // namespace Gui
