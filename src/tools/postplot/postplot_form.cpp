/*
 * Lets the user choose files, nodes, CRS and outputs for a postplot, checks them and starts the
 * run. `ShowParms` and `GetParms` move a parameter set between `parms_` and the controls, and
 * loading, saving and running all go through them. A changed file list brings the database and CRS
 * code of the first file, from which `ShowCRS` sets up the picker. `StartProcessing` completes the
 * parameters in `CheckRun`, waits for the outline of the first file and hands them to the process.
 */
#include "tools/postplot/postplot_form.h"

#include "epsg/entities/epsg_entities.h"
#include "epsg_gui/pickers/crs_selection_frame.h"
#include "foundation/files/output_check.h"
#include "foundation/files/paths.h"
#include "foundation/files/real_path.h"
#include "gui/base/application_data.h"
#include "gui/base/control_values.h"
#include "gui/base/file_dialogs.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/text.h"
#include "gui/controls/empty_hint.h"
#include "gui/controls/status_panels.h"
#include "gui/controls/warning_label.h"
#include "gui/file_list/wait_for_outline.h"
#include "gui/frames/tool_button.h"
#include "gui/log/log_view_frame.h"
#include "project/agreements.h"
#include "qc/config/missing_nodes.h"
#include "qc_gui/nodes/missing_nodes_report.h"
#include "tools/postplot/map_geodesy.h"
#include "tools/postplot/node_list_frame.h"
#include "tools/postplot/output_options_frame.h"
#include "tools/postplot/postplot_parms_file.h"
#include "tools/postplot/postplot_process.h"

#include <algorithm>

#include <QCheckBox>
#include <QEvent>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QSplitter>
#include <QTabWidget>
#include <QToolButton>

using App::MessageResult;
using Domain::PostPlotParms;
using Domain::PostPlotParmsFile;

namespace Gui {

namespace {

// Indexes of the tabs, so the order must be that in which the constructor adds them.
enum Page { GeneralPage, CRSPage };

const ParameterFileMenu::Options MenuOptions = {
    .Caption = "Postplot - ",
    .Extension = "pdx",
    .Filter = "P1 to DXF parameter files|*.pdx|",
    .RequiredSection = PostPlotParmsFile::MainSection,
    .Files = ParameterFileMenu::Kind::ByPathWritten,
    .Wording = {.SaveQuestion = "Save Changes?",
                .NamePrompt = "File Name:",
                .OpenTitle = "Open Parameter File",
                .SaveTitle = "Save Parameter File",
                .Noun = "Parameter Set",
                .SaveAsEntry = "Save Parameter Set &As"},
    .Incidental = {{PostPlotParmsFile::MainSection, "OutputFolder"}},
    .NewFile = {"[P12DXF_Parms]", "[MapInfo]", "MapInfo_0_0=Client", "MapInfo_1_0=Survey", "MapInfo_2_0=Area",
                "MapInfo_3_0=Job"},
    .Set = [](App::TarvomiProject &project) -> App::ParameterSet & { return project.postplot.set; },
    .FormerCopy = "postplot.pdx"};

// Returns false so that a check can report and fail in one statement.
bool Refuse(const std::string &reason) {
    ShowErrorBox(reason);
    return false;
}

} // namespace

TPostPlotForm::TPostPlotForm(QWidget *owner, App::ApplicationData *appData)
    : ToolFrame(owner, appData,
                {.Caption = "Postplot",
                 .LogTitle = "Tarvomi Postplot utility",
                 .Files = P1ListFrameParms(),
                 .InputFolder = appData->Project.GetProjectFolder(),
                 .Progress = {.firstPanel = 1},
                 .StopQuestion = "Stop processing all lines?"}),
      MainPageControl(Named<QTabWidget>("MainPageControl")), OutputFolder(Named<QLineEdit>("OutputFolder")),
      OutputFileRootName(Named<QLineEdit>("OutputFileRootName")),
      IncludeCRSInFileName(Named<QCheckBox>("IncludeCRSInFileName", "Include CRS in file name")),
      Metric(Named<QCheckBox>("Metric", "Metric")),
      CRSFrame(new TCRSSelectionFrame(appData->Settings.DatabasesFolder, &crsManager_)),
      noCRSHint_(MakeEmptyHint("Add a P1 file, and its CRS is shown here.")),
      noCRSWarning_(Named<WarningLabel>("NoCRSWarning")), nodeConfigs_(this, Project,
                                                                       {.type = Domain::QCType::Postplot,
                                                                        .editorCaption = "P1 Postplot Configuration",
                                                                        .firstFile = [this] { return FirstFile(); },
                                                                        .changed = [this] { ShowNodes(); }}),
      menu_(new ParameterFileMenu(this, this, MenuOptions)) {
    setObjectName("PostPlotForm");
    placement_.SetSection("POSTPLOT_OPTIONS");
    resize(1020, 660);
    StatusBar->SetPanelWidth(0, 300);
    DisableWhileRunning(menu_->FileMenu);

    Content->addWidget(MainPageControl);
    MainPageControl->addTab(MakeGeneralPage(), "General");
    MainPageControl->addTab(MakeCRSPage(), "CRS");
    auto *dxf = new DXFOptionsFrame;
    // `ShowNodes` and the loading of parameters write to this list, so the page must exist before
    // either happens.
    NodesList = dxf->NodesList;
    OutputDXFButton = AddOutput("OutputDXFButton", "DXF", dxf);
    OutputShapeButton = AddOutput("OutputShapeButton", "Shape", new ShapeOptionsFrame);
    OutputKMLButton = AddOutput("OutputKMLButton", "KML", new KMLOptionsFrame);

    nodeConfigs_.Show(Project->postplot.node_config_name);
    ShowNodes();
    connect(this, &QWidget::windowTitleChanged, StatusBar,
            [this] { StatusBar->SetPanelText(0, Utils::ExtractFileStem(menu_->Name())); });
    // Comes last, since `LoadParameters` needs the pages, the output buttons and the list of
    // nodes.
    menu_->Start(AppData->Settings.NodeAttributesFiles);
}

TPostPlotForm::~TPostPlotForm() { delete CRSFrame; } // before the mediator and the database that it uses

// The page is returned without a parent; `addTab` takes ownership of it.
QWidget *TPostPlotForm::MakeGeneralPage() {
    auto *browse = Named<QToolButton>("OutputFileBtn");
    browse->setText("...");
    connect(browse, &QToolButton::clicked, this, [this] {
        if (std::string folder; ShowSelectFolderDialog(
                {.Title = "Select Output Folder", .DefaultFolder = s(OutputFolder->text())}, folder)) {
            OutputFolder->setText(q(folder));
        }
    });
    OutputFileRootName->setPlaceholderText("The name that the maps begin with, such as the survey's");
    Metric->setToolTip("The scale bar of the DXF map counts in kilometres");

    auto *upper = new QWidget;
    auto *grid = new QGridLayout(upper);
    grid->setContentsMargins(0, 0, 0, 4);
    grid->addWidget(P1ListFrame, 0, 0, 1, 4);
    grid->addWidget(new QLabel("Config:"), 1, 0);
    grid->addWidget(nodeConfigs_.Frame, 1, 1, 1, 3);
    grid->addWidget(new QLabel("Output folder:"), 2, 0);
    auto *folderRow = new QHBoxLayout;
    grid->addLayout(folderRow, 2, 1, 1, 3);
    folderRow->addWidget(OutputFolder);
    folderRow->addWidget(browse);
    grid->addWidget(new QLabel("Output file root name:"), 3, 0);
    grid->addWidget(OutputFileRootName, 3, 1);
    grid->addWidget(IncludeCRSInFileName, 3, 2);
    grid->addWidget(Metric, 3, 3);

    auto *splitter = new QSplitter(Qt::Vertical);
    splitter->setChildrenCollapsible(false);
    splitter->addWidget(upper);
    splitter->addWidget(LogFrame);
    splitter->setSizes({300, 220});
    auto *page = new QWidget;
    (new QVBoxLayout(page))->addWidget(splitter);
    return page;
}

// Hint, warning and picker share the column, and `ShowCRS` decides which of them are visible.
QWidget *TPostPlotForm::MakeCRSPage() {
    auto *page = new QWidget;
    auto *column = new QVBoxLayout(page);
    column->addWidget(noCRSHint_, 1, Qt::AlignCenter);
    column->addWidget(noCRSWarning_);
    noCRSWarning_->Add("The first file names no projected CRS. Remove it if it is the wrong file, or choose a CRS with "
                       "the CRS Manager.");
    column->addWidget(CRSFrame, 1);
    return page;
}

// Being in `pages_` is what gets a page loaded and stored with the parameters. The button starts
// switched off and `toggled` comes only with a change, so the tab has to be hidden explicitly. The
// lambda keeps the index, so no tab may be inserted or removed in front of it later.
QToolButton *TPostPlotForm::AddOutput(const char *name, const char *caption, PostplotOptionsFrame *page) {
    const int index = MainPageControl->addTab(pages_.emplace_back(page), caption);
    MainPageControl->setTabVisible(index, false);
    QToolButton *button = AddSwitch(name, caption);
    button->setToolTip(QString("Output %1 file").arg(caption));
    connect(button, &QToolButton::toggled, this, [this, index](bool on) { MainPageControl->setTabVisible(index, on); });
    return button;
}

// An empty folder stands for that of the project. The project's paths are noted along with it, so
// that `ShowsProjectsFolder` can later tell whether the text still comes from there.
void TPostPlotForm::ShowOutputFolder(const std::string &folder) {
    folders_ = Project->main.Paths;
    OutputFolder->setText(q(folder.empty() ? folders_.OutputFolder : folder));
}

bool TPostPlotForm::ShowsProjectsFolder() const { return OutputFolder->text() == q(folders_.OutputFolder); }

// If the project's folder was "/a/out" when shown and is "/b/out" now, a text of "/a/out" still
// equals the noted folder and is replaced by "/b/out". Any other text is left to the menu, which
// gets the noted paths to compare with.
void TPostPlotForm::FollowProject() {
    if (ShowsProjectsFolder()) { // which a set doesn't name
        ShowOutputFolder({});
    } else {
        menu_->FollowProject(OutputFolder, folders_);
    }
}

// The project may have been changed in another window, so the folder is brought up to date
// whenever this one becomes active. The event still goes on to the base class.
bool TPostPlotForm::event(QEvent *event) {
    if (event->type() == QEvent::WindowActivate) {
        FollowProject();
    }
    return ToolFrame::event(event);
}

void TPostPlotForm::ShowParms(const PostPlotParms &parms) {
    // Must come first: `ShowCRS` below reads the CRS from `parms_`, and `GetParms` starts from it,
    // which preserves values that have no control.
    parms_ = parms;
    ShowOutputFolder(parms.OutputFolder);
    // Only the name is shown; a folder in front of it is dropped, since the output folder has a
    // control of its own.
    OutputFileRootName->setText(q(Utils::ExtractFileName(parms.OutputFileRootName)));
    IncludeCRSInFileName->setChecked(parms.IncludeCRSInFileName);
    Metric->setChecked(parms.Metric);
    OutputDXFButton->setChecked(parms.OutputDXF);
    // One button stands for both kinds of shapefile; which of them is wanted is up to the page.
    OutputShapeButton->setChecked(parms.OutputShapeFilePointZ || parms.OutputShapeFilePolylineM);
    OutputKMLButton->setChecked(parms.OutputKML);
    for (PostplotOptionsFrame *page : pages_) {
        page->Load(parms);
    }
    ShowCRS();
}

PostPlotParms TPostPlotForm::GetParms() const {
    PostPlotParms parms = parms_;
    parms.OutputFolder = ControlTextTrimmed(OutputFolder);
    parms.OutputFileRootName = ControlTextTrimmed(OutputFileRootName);
    parms.IncludeCRSInFileName = IncludeCRSInFileName->isChecked();
    parms.Metric = Metric->isChecked();
    // Without a file the picker is not set up, so the CRS already in `parms_` is kept instead of
    // being overwritten.
    if (fileDatabase_) {
        parms.CrsCode = CRSFrame->GetSelectedCRSCode();
        parms.CrsDBSource = CRSFrame->GetSelectedCRSSource();
        parms.CrsName = CRSFrame->GetSelectedCRSName();
    }
    for (const PostplotOptionsFrame *page : pages_) {
        page->Store(parms);
    }
    parms.OutputDXF = OutputDXFButton->isChecked();
    // The button can only take away what the page has stored, so this must follow the loop. With
    // the button off both kinds are false, whatever the page says.
    parms.OutputShapeFilePointZ &= OutputShapeButton->isChecked();
    parms.OutputShapeFilePolylineM &= OutputShapeButton->isChecked();
    parms.OutputKML = OutputKMLButton->isChecked();
    parms.OutputMap = true;
    return parms;
}

// There are three states: without a database only the hint is visible, with a file that names no
// CRS the warning stands above the picker, and otherwise the picker is alone.
void TPostPlotForm::ShowCRS() {
    noCRSHint_->setVisible(!fileDatabase_);
    const bool lacksCRS = fileDatabase_ && fileCRSCode_ == 0;
    noCRSWarning_->setVisible(lacksCRS);
    CRSFrame->setVisible(fileDatabase_);
    if (!fileDatabase_) {
        return;
    }
    // The warning says it better than the picker's complaint about a code that the file lacks.
    const bool isLost = lacksCRS && parms_.CrsDBSource == Domain::EPSGDatabaseKind::Working;
    CRSFrame->Setup(fileDatabase_, isLost ? 0 : parms_.CrsCode, parms_.CrsDBSource, parms_.CrsName);
    // The CRS of the file is the fallback, for a set that names none and for a code that the
    // picker could not select. A CRS chosen earlier thus takes precedence over that of the file.
    if (parms_.CrsCode == 0 || CRSFrame->GetSelectedCRSCode() == 0) {
        CRSFrame->SelectCRS(fileCRSCode_);
    }
}

// If the configuration can't be read, the list keeps the nodes it had.
void TPostPlotForm::ShowNodes() {
    std::vector<Domain::P1Node> nodes;
    if (nodeConfigs_.GetNodes(nodes)) {
        NodesList->ShowNodes(nodes);
    }
}

void TPostPlotForm::BrowseP1ButtonClick() {
    // The file list is on this page, so the user sees what the dialog adds.
    MainPageControl->setCurrentIndex(GeneralPage);
    ToolFrame::BrowseP1ButtonClick();
}

void TPostPlotForm::OnFileListChanged() {
    firstFile_.Update(this, Project.GetP1ReaderParms(), FirstFile(), [this](Domain::EPSG::EPSG_DB *database, int code) {
        // Must precede the new database: `GetParms` asks the picker only while `fileDatabase_` is
        // set. Once the last file is removed it is null, and the user's choice would be gone.
        parms_ = GetParms(); // the choice outlasts the file
        fileDatabase_ = database;
        fileCRSCode_ = code;
        ShowCRS();
    });
}

// Completes `parms` while checking it: `postplot`, `reader` and `files` must be filled in, while
// geodesy, nodes and plot parameters are added here. The first refusal ends the checks, and where
// a control is to blame the form leads the user to it. After a false result the parameters may be
// half filled and must not be run.
bool TPostPlotForm::CheckRun(Domain::PostplotProcessParms &parms) {
    const PostPlotParms &options = parms.postplot;
    // This creates the folder if need be, so it can remain behind even when a later check refuses
    // the run.
    if (!Utils::ForceFolderExists(options.OutputFolder)) {
        return Refuse("Cannot create output folder:\n\n" + options.OutputFolder);
    }
    if (options.OutputFileRootName.empty()) {
        OutputFileRootName->setFocus();
        return Refuse("Please specify an output file root name.");
    }
    if (parms.files.empty()) {
        return Refuse("No P1 files specified.");
    }
    const Domain::EPSG::CoordRefSys *crs = fileDatabase_ ? CRSFrame->GetSelectedCRS() : nullptr;
    if (!crs || !crs->IsProjected()) {
        MainPageControl->setCurrentIndex(CRSPage);
        return Refuse(crs ? "Current CRS: '" + crs->GetCodeAndName(" ") + "' is not a projected CRS."
                          : "No CRS selected for processing.");
    }
    if (!options.OutputDXF && !options.WritesGISFiles()) {
        ShowWarningBox("No output selected.");
        return false;
    }
    // Only reached with a projected CRS, which the map's coordinates depend on.
    parms.geodesy = Domain::MapGeodesy::Of(CRSFrame->GetModuleData());
    // The nodes are fetched either way, but demanded only if an output needs them.
    if (!(parms.NeedsNodes() ? nodeConfigs_.DemandNodes(parms.nodes) : nodeConfigs_.GetNodes(parms.nodes))) {
        return false;
    }
    NodesList->ShowNodes(parms.nodes); // another window may have edited the configuration
    // Reads from the list, so it has to follow `ShowNodes`, which fits the list to the nodes of
    // this run.
    parms.nodePlotParms = NodesList->GetNodePlotParms();
    // The question about replacing maps comes only after the problems have been accepted.
    return ConfirmOutputs({.problems = Domain::CheckPostplot(parms)}) && MayReplaceMaps(parms);
}

bool TPostPlotForm::MayReplaceMaps(const Domain::PostplotProcessParms &parms) {
    constexpr char Question[] = "replace_postplot_maps";
    const std::string map = App::ResolveOutputPath(Domain::MakeOutputFileName(parms, nullptr, nullptr, ".dxf"),
                                                   parms.files.front().GetFullPathName());
    // An agreement holds for this combination of project, folder and root name. Changing one of
    // them, such as the root name from "North" to "South", brings the check back.
    const std::vector<std::string> facts = {Utils::RealPath(Project.GetFileName()),
                                            Utils::RealPath(Utils::ExtractFileDir(map)),
                                            parms.postplot.OutputFileRootName};
    if (App::HasAgreed(Question, facts)) {
        return true;
    }
    // The check works on its own copy, since the caller still needs the parameters for the run.
    // Only a positive outcome is remembered, so after a refusal the check is repeated next time.
    if (!CheckOutputs([parms](auto &) { return Domain::PostplotFileWriterProcess(parms).CheckMaps(); })) {
        return false;
    }
    App::RememberAgreement(Question, facts);
    return true;
}

void TPostPlotForm::StartProcessing() {
    MainPageControl->setCurrentIndex(GeneralPage);
    // Has to come before `GetParms`, which takes the folder from the control.
    FollowProject();
    Domain::PostplotProcessParms parms{
        .postplot = GetParms(), .reader = Project.GetP1ReaderParms(), .files = P1ListFrame->GetFiles()};
    if (!CheckRun(parms)) {
        return;
    }
    menu_->SaveProject(); // it reports a failure, which is no reason to do without the maps
    const std::string firstFile = FirstFile();
    // Without an outline the run doesn't start. Configured nodes that the first file lacks are
    // only reported and don't stop it; that has to happen before the parameters are moved into the
    // process.
    if (const auto outline = WaitForOutline(this, parms.reader, firstFile)) {
        ReportMissingConfigNodes(this, firstFile, Domain::FindMissingConfigNodes(outline->nodes, parms.nodes), &Log());
        StartRun(std::make_unique<Domain::PostplotFileWriterProcess>(std::move(parms)));
    }
}

void TPostPlotForm::OnProcessFinished(App::ThreadableProcess &process) {
    if (process.HasErrors()) {
        ShowErrorBox("Errors occurred during file processing:\n\n" + process.GetErrorText());
    }
}

// Without a database there is no CRS that could have been edited. If `IsUnchanged` returns false
// the user stays without being asked anything.
bool TPostPlotForm::MayLeave() {
    if (!fileDatabase_) {
        return true;
    }
    if (!CRSFrame->IsUnchanged()) {
        return false;
    }
    if (!CRSFrame->IsCRSEdited()) {
        return true;
    }
    const MessageResult answer =
        ShowInformationBox("The current CRS has been edited, do you want to save it to the user EPSG DB?",
                           App::MessageButtons::YesNoCancel);
    // Yes lets the user leave only if saving succeeds, No leaves without saving, and Cancel stays.
    return answer == MessageResult::Yes ? CRSFrame->SaveCRSToUserDB() : answer == MessageResult::No;
}

std::string TPostPlotForm::LoadParameters(const App::IniSettings &file) {
    PostPlotParms parms;
    std::vector<Domain::NodePlotParm> nodes;
    // Reads into local variables, so a file with a problem leaves the form as it was. An empty
    // text means success.
    std::string problem = PostPlotParmsFile::Read(file, parms, nodes);
    if (problem.empty()) {
        NodesList->SetAttributes(nodes);
        ShowParms(parms);
    }
    return problem;
}

void TPostPlotForm::SaveParameters(App::IniSettings &file) {
    // Brings the folder up to date first, or an outdated project folder would be compared and
    // saved.
    FollowProject();
    PostPlotParms parms = GetParms();
    // Saved as empty, which `ShowOutputFolder` turns back into the folder of the project that
    // loads the set. A path written here would tie the set to this project.
    if (ShowsProjectsFolder()) {
        parms.OutputFolder.clear();
    }
    PostPlotParmsFile::Write(file, parms, NodesList->GetAttributes());
}

// Fills gaps from a shared file and doesn't report one that can't be read. Node attributes are
// taken only if the list has none. The look of the maps is taken only if there are no own
// parameters; everything else keeps its current values, as it passes through `GetParms` and
// `ShowParms`.
void TPostPlotForm::TakeFromShared(const App::IniSettings &file, bool hasOwn) {
    PostPlotParms shared;
    std::vector<Domain::NodePlotParm> nodes;
    if (!PostPlotParmsFile::Read(file, shared, nodes).empty()) {
        return;
    }
    if (NodesList->GetAttributes().empty()) { // the copies of earlier versions have none, and used these
        if (!hasOwn) {
            // Without own parameters, the shared nodes are cut down by `KeepOnlyLook` before the
            // list gets them; with own ones they are taken whole.
            std::ranges::for_each(nodes, &Domain::NodePlotParm::KeepOnlyLook);
        }
        NodesList->SetAttributes(nodes);
    }
    if (!hasOwn) {
        PostPlotParms parms = GetParms();
        parms.TakeLook(shared);
        ShowParms(parms);
    }
}

bool TPostPlotForm::QueryClose() {
    if (!menu_->QueryClose()) {
        return false;
    }
    // Taken only after the menu has agreed to close, so a cancelled close leaves the settings
    // alone. A failure to save them is reported but doesn't keep the form open.
    AppData->Settings.NodeAttributesFiles = menu_->RecentNames();
    if (!AppData->SaveSettings()) {
        ShowWarningBox("The list of recent parameter sets could not be saved.");
    }
    return true;
}

void TPostPlotForm::StoreOptions(App::TarvomiProject &project) const {
    // The constructor shows this configuration again when the form is next opened.
    project.postplot.node_config_name = nodeConfigs_.Frame->GetSelectedConfigName();
}

} // namespace Gui
