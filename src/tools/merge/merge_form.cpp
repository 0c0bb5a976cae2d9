/*
 * Runs the merge window: it gathers the settings, starts an analysis or a merge, and shows the
 * resulting tie points in a list and on a plot. Both kinds of run go through Start, which reads
 * the controls, checks the input, opens the log and passes a MergeProcess to StartRun;
 * OnProcessFinished takes the analysis back. The list and the plot both draw from analysis_, so
 * each change to it has to be followed by ShowTiePoints. The plot and log windows are made when
 * first needed and dropped when the project changes.
 */
#include "tools/merge/merge_form.h"

#include "foundation/files/paths.h"
#include "foundation/text/number_text.h"
#include "gui/base/application_data.h"
#include "gui/base/forms.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/text.h"
#include "gui/base/window_placement.h"
#include "gui/controls/empty_hint.h"
#include "gui/controls/virtual_list.h"
#include "gui/file_list/wait_for_outline.h"
#include "gui/log/log_view.h"
#include "gui/log/log_view_frame.h"
#include "qc/config/missing_nodes.h"
#include "qc_gui/nodes/missing_nodes_report.h"
#include "qc_gui/nodes/node_config_form_factory.h"
#include "qc_gui/nodes/node_config_management_frame.h"
#include "tools/merge/merge_image_form.h"
#include "tools/merge/merge_options_frame.h"

#include <algorithm>

#include <QAction>
#include <QEvent>
#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QScreen>
#include <QSplitter>
#include <QToolButton>

namespace Gui {

namespace {

constexpr char NodeSetName[] = "merge config";
// In the order of the texts in TieText, which are picked by column number; a change here needs the
// same change there. SetUpTieList also counts on the names being columns 0 and 2.
constexpr const char *TieColumns[] = {"Line 1",      "Seq 1",       "Line 2", "Seq 2",
                                      "Overlap FSP", "Overlap LSP", "Tie SP", "Tie Dist"};

ParameterFileMenu::Options MenuOptions() {
    return {.Caption = "P1 Merge: ",
            .Extension = "mpf",
            .Filter = "Merge Project File|*.mpf|",
            .RequiredSection = "GENERAL",
            .Incidental = {{"PLOT", ""}, {"LOG", ""}, {"MAIN", ""}, {"GENERAL", "Input_folder"}},
            .Set = [](App::TarvomiProject &project) -> App::ParameterSet & { return project.merge.set; },
            .FormerCopy = "merge.mpf"};
}

} // namespace

TMergeForm::TMergeForm(QWidget *owner, App::ApplicationData *appData)
    : ToolFrame(owner, appData,
                {.Caption = "Merge P1",
                 .LogTitle = {},
                 .Files = P1ListFrameParms{.SameFormatOnly = true, .SeqParms = {}},
                 .InputFolder = appData->Project.GetProjectFolder(),
                 .SelectionIsInput = true}),
      PlotButton(AddToolButton("PlotButton", "P&lot", "plot")),
      RevertButton(AddToolButton("RevertButton", "Re&vert", "undo")), ParmPanel(new MergeOptionsFrame),
      Info(Named<VirtualList>("Info")), nodeDB_(Domain::QCType::Merge, Project->GetQCParmsDbPath()),
      menu_(new ParameterFileMenu(this, this, MenuOptions())), splitter_(Named<QSplitter>("Splitter", Qt::Vertical)) {
    setObjectName("MergeForm");
    // The controls are laid out before the menu starts, since LoadParameters sizes the splitter
    // and fills the panel.
    Arrange();
    SetUpTieList();
    RevertButton->setEnabled(false);
    DisableWhileRunning(menu_->FileMenu);
    DisableWhileRunning(ParmPanel);
    // Plot only analyses; the run that writes merged lines comes in through StartProcessing.
    connect(PlotButton, &QToolButton::clicked, this, [this] { Start(Domain::MergeGoal::Analyse); });
    connect(RevertButton, &QToolButton::clicked, this, [this] { RevertButtonClick(); });
    connect(ParmPanel->SelectRecord, &QToolButton::clicked, this, [this] { SelectRecordClick(); });
    menu_->Start(appData->Settings.MergeRecentProjects, Project->merge.MergeProjectName);
    // Comes after the menu has started, because LoadParameters replaces parms_ as a whole, merge
    // record included.
    ReadMergeRecord();
}

TMergeForm::~TMergeForm() { delete Plot; } // before the analysis that it draws

void TMergeForm::Arrange() {
    LogFrame->hide(); // the log has a window of its own
    auto *main = new QWidget;
    auto *column = new QVBoxLayout(main);
    column->setContentsMargins(0, 4, 0, 0);
    column->addWidget(ParmPanel);
    column->addWidget(Named<QLabel>("InfoLabel", "Tie Points"));
    // The stretch gives spare height to the tie list; the options keep what they need.
    column->addWidget(Info, 1);
    splitter_->setChildrenCollapsible(false);
    splitter_->addWidget(P1ListFrame);
    splitter_->addWidget(main);
    splitter_->setSizes({170, 350});
    Content->addWidget(splitter_);
    resize(860, 622);
}

void TMergeForm::SetUpTieList() {
    for (int column = 0; column < std::ssize(TieColumns); ++column) {
        const bool isName = column == 0 || column == 2;
        Info->AddColumn(TieColumns[column], isName ? 140 : 85, column, isName ? Qt::AlignLeft : Qt::AlignRight);
    }
    Info->CellText = [this](int row, int column) { return TieText(row, column); };
    Info->SetMultiSelect(false);
    HintWhileEmpty(Info, "Select two or more files in the list and press Plot");
    auto *zoom = Named<QAction>("InfoPopupMenuZoomToPoint", "Zoom to point", Info);
    Info->addAction(zoom);
    Info->setContextMenuPolicy(Qt::ActionsContextMenu);
    connect(zoom, &QAction::triggered, this, [this] { ZoomToPoint(); });
    connect(Info, &VirtualList::activated, this, [this] { ZoomToPoint(); });
}

// Needs a row below the number of overlaps, which ShowTiePoints keeps equal to the length of the
// list.
std::string TMergeForm::TieText(int row, int column) const {
    const Domain::MergeOverlap &overlap = analysis_.overlaps[static_cast<std::size_t>(row)];
    const Domain::MergeLine &line1 = analysis_.Line(overlap.side1.line);
    const Domain::MergeLine &line2 = analysis_.Line(overlap.side2.line);
    const std::string texts[] = {line1.lineName,
                                 std::to_string(line1.sequence),
                                 line2.lineName,
                                 std::to_string(line2.sequence),
                                 Utils::FormatGeneral(line1.Point(overlap.side1.first).sp),
                                 Utils::FormatGeneral(line1.Point(overlap.side1.last).sp),
                                 Utils::FormatGeneral(overlap.tieSP),
                                 Utils::FormatFixed(overlap.tieDistance, 1)};
    return texts[column];
}

// Brings parms_ up to date with the window, and runs before each save and each start. What has no
// source at the moment, such as the placement of a plot that isn't open or the folder of an empty
// list, keeps its earlier value.
void TMergeForm::ReadControls() {
    // Comes first, as it is handed the output folder control that the panel is read from next.
    FollowProject();
    ParmPanel->ReadControls(parms_);
    parms_.windowHeight = height();
    parms_.p1PanelHeight = P1ListFrame->height();
    if (Plot) {
        parms_.plotWindow = GetWinParms(Plot);
    }
    if (logView_) {
        parms_.logWindow = GetWinParms(logView_);
    }
    if (P1ListFrame->HasFiles()) {
        parms_.inputFolder = Utils::ExtractFileDir(P1ListFrame->GetFileDetails(0).GetFilePath());
    }
    parms_.seqParms = Project->main.SequenceParms;
    parms_.readerParms = Project.GetP1ReaderParms();
}

std::string TMergeForm::LoadParameters(const App::IniSettings &file) {
    parms_ = Domain::ReadMergeProject(file);
    ParmPanel->ShowOptions(parms_);
    if (parms_.windowHeight > 0) {
        const int most = screen()->availableGeometry().height();
        // On a screen with 1080 available the height is kept between 360 and 1080, so a project
        // saved on a larger screen still fits.
        resize(width(), std::clamp(parms_.windowHeight, most / 3, most));
        const int list = std::max(parms_.p1PanelHeight, 50);
        // The file list gets its stored height, at least 50, and the lower part the rest less 100:
        // a window 622 high with a list of 170 leaves 352.
        splitter_->setSizes({list, std::max(height() - list - 100, 1)});
    }
    if (!parms_.inputFolder.empty()) {
        P1ListFrame->SetInputFolder(parms_.inputFolder);
    }
    return {};
}

void TMergeForm::SaveParameters(App::IniSettings &file) {
    ReadControls();
    Domain::WriteMergeProject(file, parms_);
}

void TMergeForm::OnProjectChanged() {
    P1ListFrame->Clear();
    // The plot draws from analysis_, so it goes before that is emptied; the pointer is cleared as
    // well, so that ShowTiePoints doesn't refresh a deleted window.
    delete std::exchange(Plot, nullptr);
    CloseLog();
    // basis_ can stay: if the same files are chosen again, the run gets this empty analysis, just
    // as it would for a new basis.
    analysis_ = {};
    ShowTiePoints();
}

bool TMergeForm::QueryClose() {
    if (!menu_->QueryClose()) {
        return false;
    }
    AppData->Settings.MergeRecentProjects = menu_->RecentNames();
    // A failure here is only reported and doesn't keep the window open; only the menu can do that.
    if (!AppData->SaveSettings()) {
        ShowWarningBox("The list of recent merge projects could not be saved.");
    }
    return true;
}

void TMergeForm::FollowProject() { menu_->FollowProject(ParmPanel->OutputFolder, folders_); }

bool TMergeForm::event(QEvent *event) {
    // The user may come back from another window where the project was edited, so the folders are
    // followed on each activation.
    if (event->type() == QEvent::WindowActivate) {
        FollowProject();
    }
    return ToolFrame::event(event);
}

void TMergeForm::OnFileListChanged() {
    const Domain::P1FileDetails first = P1ListFrame->GetFileDetails(0);
    ParmPanel->SetSampleLine(first.lineName, first.dataFormat);
}

bool TMergeForm::ReadMergeRecord() {
    const auto set = WaitForNodeConfig(this, nodeDB_, NodeSetName);
    const bool isChosen = set && !set->nodes.empty();
    // Without a stored record the old one is replaced by an empty node, so neither the panel nor a
    // run goes on with a record that is gone. Only the first node of the set counts.
    parms_.mergeRecord = isChosen ? set->nodes.front() : Domain::ConfigNode();
    ParmPanel->Record->setText(q(parms_.mergeRecord.attributes.shortName));
    return isChosen;
}

void TMergeForm::SelectRecordClick() {
    if (!P1ListFrame->HasFiles()) {
        ShowWarningBox("Please select at least one P1 file before editing the merge record.");
        return;
    }
    // The set is created only when it doesn't exist yet, so that the editor has somewhere to store
    // the record.
    if (!nodeDB_.ConfigNodeSetExists(NodeSetName) && !nodeDB_.CreateConfigNodeSet(NodeSetName)) {
        ShowWarningBox("The merge record can't be stored: " + nodeDB_.LastError());
        return;
    }
    Domain::ConfigNodeManager manager(Domain::QCType::Merge);
    if (NodeConfigFormFactory(this, "P1 Merge Record")
            .EditSingleNodeConfig(manager, nodeDB_, NodeSetName, Domain::NodeSelectionMode::OneNode,
                                  P1ListFrame->GetFileDetails(0).GetFullPathName(), Project.GetP1ReaderParms())) {
        ReadMergeRecord();
    }
}

// Returns the first problem found, or an empty text. It needs at least one file, which Start has
// made sure of by then.
std::string TMergeForm::FindProblem(const std::vector<Domain::P1FileDetails> &files) const {
    if (parms_.spIntervalTolerance <= 0) {
        return "SP interval tolerance must be greater than 0";
    }
    if (parms_.outputFolder.empty() || !Utils::FolderExists(parms_.outputFolder)) {
        return "Select a valid output folder";
    }
    if (parms_.outputFolder == Utils::ExtractFileDir(files.front().GetFilePath())) {
        return "Please select an output folder different to the input folder";
    }
    return {};
}

void TMergeForm::Start(Domain::MergeGoal goal) {
    ReadControls();
    const std::vector<Domain::P1FileDetails> files = P1ListFrame->GetSelectedFiles();
    if (!P1ListFrame->HasFiles()) {
        ShowInformationBox("Please add some P1 files to the list");
        return;
    }
    // A merge needs a pair of lines, while without merging a single file will do.
    if (files.size() < (parms_.merge ? 2 : 1)) {
        ShowInformationBox(parms_.merge ? "Select at least two P1 files in the list"
                                        : "Select at least one P1 file in the list");
        return;
    }
    // Read again for each run, as the store and not the window has the current record. If there is
    // none, the user gets the editor and has to start again afterwards.
    if (!ReadMergeRecord()) {
        ShowInformationBox("Select record");
        SelectRecordClick();
        return;
    }
    if (const std::string problem = FindProblem(files); !problem.empty()) {
        ShowInformationBox(problem);
        return;
    }
    const auto outline = WaitForOutline(this, parms_.readerParms, files.front().GetFullPathName());
    // Another run may have begun during the wait, so this is asked again before anything is opened
    // or replaced.
    if (!outline || IsRunning()) {
        return;
    }
    // Holds its own copies of the options and files, and takes the folder as a generic parameter,
    // so that it works with whatever type CheckOutputs passes.
    const auto check = [options = Domain::MergeOptions(parms_), files](auto &folder) {
        return ListMergeOutputs(options, files, folder);
    };
    if (goal == Domain::MergeGoal::Write) {
        if (!CheckOutputs(check)) {
            return;
        }
        menu_->SaveProject(); // it reports a failure, which is no reason to do without the merged lines
    }
    // Has to come before the report on missing nodes, which writes to the log.
    OpenLog();
    if (outline->isRead) {
        ReportMissingConfigNodes(this, files.front().GetFullPathName(),
                                 Domain::FindMissingConfigNodes(outline->nodes, {parms_.mergeRecord.ToP1Node()}),
                                 &Log());
    }
    Basis basis = {{}, parms_.mergeRecord, {}};
    for (const Domain::P1FileDetails &file : files) {
        basis.files.push_back(file.GetFullPathName());
    }
    // Sorted so that the same files selected in another order still count as the same basis.
    std::ranges::sort(basis.files);
    // The columns count only while names are matched; changing them with matching off doesn't cost
    // the user the moved tie points.
    if (parms_.parseLineName) {
        basis.nameColumns = {parms_.parseLineNameCol, parms_.parseLineNameLen};
    }
    // Stores the new basis and compares the former one with it in a single step. When they differ,
    // the run starts from an empty analysis, since the old indexes and ties belong to other input.
    const bool isSame = std::exchange(basis_, basis) == basis;
    goal_ = goal;
    StartRun(std::make_unique<Domain::MergeProcess>(parms_, files, goal, isSame ? analysis_ : Domain::MergeAnalysis()));
}

void TMergeForm::OnProcessFinished(App::ThreadableProcess &process) {
    // Assigned into the same object, so a plot that is already open goes on drawing from it.
    analysis_ = dynamic_cast<Domain::MergeProcess &>(process).Analysis();
    ShowTiePoints();
    if (goal_ == Domain::MergeGoal::Analyse && !analysis_.lines.empty()) {
        ShowPlot();
    } else if (logView_) {
        logView_->raise();
    }
}

void TMergeForm::OpenLog() {
    const std::string path = Utils::CombinePath(parms_.outputFolder, "merge_log.txt");
    // The view is kept while the path stays the same, so successive runs add to one log; another
    // output folder gets a new view and log.
    if (!logView_ || path != logPath_) {
        CloseLog();
        logPath_ = path;
        logView_ = new TLogView(this, path);
        logView_->setWindowTitle(q(path));
        // Closing the window must not delete it, so that the show below can bring it back with its
        // text.
        logView_->SetFreeOnClose(false);
        logView_->resize(900, 420);
        PlaceFormRelativeTo(logView_, this, 300, 200);
        ApplyWinParms(logView_, parms_.logWindow);
        StartLog(path, false);
        Log().AddLogViewStream(*logView_);
    }
    logView_->show();
}

// The QPointer becomes null by itself when the view is deleted, and deleting a null one does
// nothing.
void TMergeForm::CloseLog() { delete logView_; }

void TMergeForm::ShowPlot() {
    if (!Plot) {
        Plot = new TMergeImageForm(this, analysis_);
        // Set once, when the window is made; later calls only show and refresh it.
        Plot->Image->OnPointPicked = [this](int line, int point) { PickTiePoint(line, point); };
        ApplyWinParms(Plot, parms_.plotWindow);
    }
    Plot->setWindowTitle(windowTitle());
    Plot->show();
    Plot->raise();
    Plot->Image->RefreshPlot();
}

void TMergeForm::ShowTiePoints() {
    Info->ResizeItemCount(static_cast<int>(analysis_.overlaps.size()));
    Info->Refresh();
    RevertButton->setEnabled(!analysis_.lines.empty());
    if (Plot) {
        Plot->Image->RefreshPlot();
    }
}

void TMergeForm::PickTiePoint(int line, int point) {
    // A finished run replaces analysis_, so a tie moved in the meantime would be lost.
    if (IsRunning()) {
        ShowInformationBox("Tie points can't be changed during a run.");
    } else if (analysis_.ToggleTiePoint(line, point)) {
        ShowTiePoints();
    } else {
        ShowInformationBox("No matching point found");
    }
}

void TMergeForm::RevertButtonClick() {
    if (!analysis_.overlaps.empty() &&
        ShowWarningBox("Abandon all changes to tie points?", App::MessageButtons::OkCancel) == App::MessageResult::Ok) {
        // Only the ties are computed anew; the lines and their shared ranges stay as they are.
        analysis_.ComputeTiePoints();
        ShowTiePoints();
        ShowPlot();
    }
}

void TMergeForm::ZoomToPoint() {
    const std::vector<int> rows = Info->GetSelectedIndexes();
    if (rows.empty()) {
        return;
    }
    const Domain::MergeOverlapSide &side = analysis_.overlaps[static_cast<std::size_t>(rows.front())].side1;
    const Domain::MergePoint point = analysis_.Line(side.line).Point(side.tie < 0 ? side.first : side.tie);
    // Makes the plot if there is none yet, so it has to come before Plot is used.
    ShowPlot();
    // A square of 200 coordinate units around the point: an easting of 500000 gives 499900 to
    // 500100.
    Plot->Image->ZoomToArea({point.easting - 100, point.easting + 100, point.northing - 100, point.northing + 100});
}

} // namespace Gui
