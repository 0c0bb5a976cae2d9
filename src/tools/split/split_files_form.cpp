/*
 * Sets up and starts a split by polygon. The first listed file drives the window: its folder
 * becomes the input directory and its CRS is offered on the CRS page. Edits on the option pages
 * reach parms_ when GetParmsFromForm runs, while the polygon settings and the CRS get there
 * through their own handlers. StartProcessing gathers the form, the CRS and the polygon in that
 * order, checks the outputs, then opens the log and hands everything to the process. A question
 * from the running process comes back through a promise that a dialog fulfils.
 */
#include "tools/split/split_files_form.h"

#include "epsg/entities/epsg_entities.h"
#include "epsg_gui/pickers/crs_selection_frame.h"
#include "external_data/external_data_reader.h"
#include "foundation/app_constants.h"
#include "foundation/files/paths.h"
#include "foundation/files/safe_file.h"
#include "foundation/text/string_utils.h"
#include "gui/base/application_data.h"
#include "gui/base/file_dialogs.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/prompt_dialog.h"
#include "gui/base/run_dialog.h"
#include "gui/base/text.h"
#include "gui/controls/empty_hint.h"
#include "gui/external_data/external_data_form.h"
#include "gui/log/log_view.h"
#include "gui/log/log_view_frame.h"
#include "tools/split/split_files_process.h"
#include "tools/split/split_options_frame.h"

#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QPushButton>
#include <QSplitter>
#include <QTabWidget>
#include <QVBoxLayout>

namespace Gui {

namespace {

// The values are tab indexes for setCurrentIndex, so their order has to match the addTab calls in
// Arrange.
enum Sheet { GeneralSheet, ReportSheetIndex, CRSSheet };

ParameterFileMenu::Options MenuOptions() {
    return {.Caption = "Tarvomi: Split Files - ",
            .Extension = "spf",
            .Filter = "Split Files Parameter File|*.spf|",
            .RequiredSection = Domain::SplitFilesParmsFile::Section,
            .Files = ParameterFileMenu::Kind::ByPath,
            .Wording = {.SaveQuestion = "Save parameters?",
                        .NamePrompt = "Project File Name:",
                        .OpenTitle = "Load Parameters",
                        .SaveTitle = "Save Parameters",
                        .Unusable = "Unable to read parameter file:\n\n"},
            .Incidental = {{Domain::SplitFilesParmsFile::Section, "InputDir"}}}; // it follows the files
}

} // namespace

TSplitFilesForm::TSplitFilesForm(QWidget *owner, App::ApplicationData *appData)
    : ToolFrame(owner, appData,
                {.Caption = "Tarvomi: Split Files",
                 .LogTitle = "Tarvomi File Split Utility",
                 .Files = P1ListFrameParms{.AcceptP294 = true, .SeqParms = {}},
                 .InputFolder = appData->Project.GetProjectFolder()}),
      PageControl(Named<QTabWidget>("PageControl")), Options(new SplitOptionsFrame), ReportSheet(new SplitReportFrame),
      noCRSHint_(MakeEmptyHint("The CRS can be chosen once a file is listed.")),
      menu_(new ParameterFileMenu(this, this, MenuOptions())) {
    setObjectName("SplitFilesForm");
    // Created before Arrange, which puts it into the layout of the CRS page and hides it.
    CRSSelectionFrame = new TCRSSelectionFrame(Project.GetP1ReaderParms().DatabasesFolder, &crsManager_);
    Arrange();
    StartLog({}, false);
    DisableWhileRunning(menu_->FileMenu);
    connect(Options->BrowsePolyFileBtn, &QPushButton::clicked, this, [this] { BrowsePolyFileBtnClick(); });
    connect(ReportSheet->BrowseReportFileBtn, &QPushButton::clicked, this, [this] { BrowseReportFileBtnClick(); });
    connect(ReportSheet->OpenOutputFolder, &QPushButton::clicked, this, [this] { OpenOutputFolderClick(); });
    // Comes last, because loading a project writes to the option pages and to the file list, which
    // have to exist by then.
    menu_->Start(Project->splitFiles.SplitRecentProjectFiles, Project->splitFiles.SplitProjectFile);
}

// Qt would delete the frame as a child widget only in the base destructor, after the members of
// this class are gone. Deleting it here also takes it out of its parent, so it is not deleted a
// second time.
TSplitFilesForm::~TSplitFilesForm() {
    delete CRSSelectionFrame; // before the mediator and the database that it uses
}

void TSplitFilesForm::Arrange() {
    auto *splitter = Named<QSplitter>("Splitter", Qt::Vertical);
    splitter->setChildrenCollapsible(false);
    splitter->addWidget(P1ListFrame);
    splitter->addWidget(LogFrame);
    splitter->setSizes({120, 220});
    auto *general = Named<QWidget>("GeneralSheet");
    auto *generalColumn = new QVBoxLayout(general);
    // With stretch 1 the splitter takes the spare height, and the options below keep the height
    // they ask for.
    generalColumn->addWidget(splitter, 1);
    generalColumn->addWidget(Options);

    auto *crs = Named<QWidget>("CRSSheet");
    auto *crsColumn = new QVBoxLayout(crs);
    crsColumn->addWidget(CRSSelectionFrame);
    crsColumn->addWidget(noCRSHint_, 0, Qt::AlignCenter);
    // The hidden state carries meaning: TakeCRS reads a hidden frame as "no CRS".
    // OnFileListChanged shows the frame and hides the hint once a database is there.
    CRSSelectionFrame->hide();

    PageControl->addTab(general, "General");
    PageControl->addTab(ReportSheet, "Report");
    PageControl->addTab(crs, "CRS");
    Content->addWidget(PageControl);
    resize(900, 660);
}

void TSplitFilesForm::ShowParms() {
    Options->ShowParms(parms_);
    ReportSheet->ShowParms(parms_);
}

void TSplitFilesForm::GetParmsFromForm() {
    Options->GetParms(parms_);
    ReportSheet->GetParms(parms_);
}

// Read leaves the CRS members of parms_ alone, as projects do not hold them, so loading a project
// keeps the CRS chosen before. A project without an input folder leaves the folder of the list as
// it is.
std::string TSplitFilesForm::LoadParameters(const App::IniSettings &file) {
    Domain::SplitFilesParmsFile::Read(file, parms_);
    ShowParms();
    if (!parms_.InputDir.empty()) {
        P1ListFrame->SetInputFolder(parms_.InputDir);
    }
    return {};
}

void TSplitFilesForm::SaveParameters(App::IniSettings &file) {
    // Edits live in the controls until this call; without it the file would get the values of the
    // last load or run.
    GetParmsFromForm();
    Domain::SplitFilesParmsFile::Write(file, parms_);
}

void TSplitFilesForm::OnProjectChanged() { P1ListFrame->Clear(); }

void TSplitFilesForm::OnNewProject() {
    // Taken from a default SplitFilesParms and not from a default ExdatParms, because the
    // constructor of the former sets the type to Points. The names, folders and other options stay
    // as they are.
    parms_.PolyfileParms = Domain::SplitFilesParms().PolyfileParms;
    Options->PolyFile->clear();
    ReportSheet->ReportFile->clear();
    OnProjectChanged();
}

// The CRS frame is asked first; when it reports a change, the menu is not asked at all.
bool TSplitFilesForm::QueryClose() { return CRSSelectionFrame->IsUnchanged() && menu_->QueryClose(); }

void TSplitFilesForm::StoreOptions(App::TarvomiProject &project) const {
    project.splitFiles = {menu_->Name(), menu_->RecentNames()};
}

void TSplitFilesForm::BrowseP1ButtonClick() {
    PageControl->setCurrentIndex(GeneralSheet);
    ToolFrame::BrowseP1ButtonClick();
}

// Follows the first file of the list. When the list gets empty, InputDir keeps the last folder, so
// the report dialog still opens there, while the empty path passed to Update stands for no file.
void TSplitFilesForm::OnFileListChanged() {
    const Domain::P1FileDetails first = P1ListFrame->GetFileDetails(0);
    if (first.HasFilePath()) {
        parms_.InputDir = Utils::ExtractFileDir(first.GetFilePath());
    }
    const std::string path = first.HasFilePath() ? first.GetFullPathName() : "";
    firstFile_.Update(this, Project.GetP1ReaderParms(), path, [this](Domain::EPSG::EPSG_DB *database, int code) {
        CRSSelectionFrame->setVisible(database != nullptr);
        noCRSHint_->setVisible(!database);
        if (!database) {
            crsManager_.CloseCRSManager();
            return;
        }
        // A code of the working database meant something only in the file before.
        const bool isStored = parms_.CRSSource != Domain::EPSGDatabaseKind::Working;
        // A CRS chosen from a stored database outlives a change of files. With CRSCode 32631 from
        // such a source and a file that names 32632, Setup gets 32631 and the file's code is used
        // only if nothing ends up selected. With the Working source, Setup gets 0 and 32632 is
        // selected.
        CRSSelectionFrame->Setup(database, isStored ? parms_.CRSCode : 0, parms_.CRSSource, parms_.CRSName);
        if (code != 0 && (!isStored || CRSSelectionFrame->GetSelectedCRSCode() == 0)) {
            CRSSelectionFrame->SelectCRS(code);
        }
    });
}

void TSplitFilesForm::BrowsePolyFileBtnClick() {
    // The dialog starts from the current settings and returns the whole set, of which the page
    // shows just the path.
    RunDialog(new TExternalDataForm(this, Project->GetProjectFolder(), parms_.PolyfileParms, "Polygon Data"),
              [this](TExternalDataForm &dialog) {
                  parms_.PolyfileParms = dialog.GetExdatParms();
                  Options->PolyFile->setText(q(parms_.PolyfileParms.DataFilePath));
              });
}

// Gives the report path as the run would see it: a relative name is resolved against the first
// listed file. With no file listed there is nothing to resolve against, and the text comes back as
// typed.
std::string TSplitFilesForm::ReportPath() const {
    const std::string name = s(ReportSheet->ReportFile->text());
    return P1ListFrame->HasFiles() ? App::ResolveOutputPath(name, P1ListFrame->GetFileDetails(0).GetFilePath()) : name;
}

void TSplitFilesForm::BrowseReportFileBtnClick() {
    const FileDialogParms dialog{.Title = "Open Report File",
                                 .DefaultFolder =
                                     parms_.InputDir.empty() ? Project->GetProjectFolder() : parms_.InputDir,
                                 .Filter = "Text files (*.txt)|*.txt|All files (*.*)|*.*|",
                                 .ProposeFileName = true};
    // The path goes in as the proposal and comes out as the choice; after a cancel the box keeps
    // its text.
    if (std::string path = ReportPath(); ShowSaveFileDialog(dialog, path)) {
        ReportSheet->ReportFile->setText(q(path));
    }
}

void TSplitFilesForm::OpenOutputFolderClick() {
    const std::string folder = Utils::ExtractFileDir(ReportPath());
    // Empty when no name is entered, and also for a bare file name while no file is listed.
    if (folder.empty()) {
        ShowInformationBox("Please choose the report file first.");
    } else if (!Utils::FolderExists(folder) || !App::Ui().OpenExternally(folder)) {
        ShowWarningBox("Unable to open the folder " + folder);
    }
}

// Passes the selected CRS to the run and remembers it in parms_. It has to run before
// OpenPolygonFile, whose grid warning needs the projection and the CRS name set here.
bool TSplitFilesForm::TakeCRS(Domain::SplitFilesProcessParms &parms) {
    const Domain::EPSG::CoordRefSys *crs =
        CRSSelectionFrame->isHidden() ? nullptr : CRSSelectionFrame->GetSelectedCRS();
    if (!crs || !crs->IsProjected()) {
        PageControl->setCurrentIndex(CRSSheet);
        ShowErrorBox(crs ? "Current CRS: '" + crs->GetCodeAndName(" ") + "' is not a projected CRS."
                         : "No CRS selected for processing.");
        return false;
    }
    parms.SetProjectedCRS(*crs);
    // Kept for the next Setup of the frame in OnFileListChanged. The run's own copy was made
    // earlier and gets its CRS through SetProjectedCRS.
    parms_.CRSCode = CRSSelectionFrame->GetSelectedCRSCode();
    parms_.CRSSource = CRSSelectionFrame->GetSelectedCRSSource();
    parms_.CRSName = CRSSelectionFrame->GetSelectedCRSName();
    return true;
}

bool TSplitFilesForm::OpenPolygonFile(Domain::SplitFilesProcessParms &parms) {
    const std::string &path = parms_.PolyfileParms.DataFilePath;
    if (!Utils::FileExists(path)) {
        ShowErrorBox("Cannot open polygon file: " +
                     (path.empty() ? "none is chosen. Press Browse beside \"Polygon File\"." : path));
        return false;
    }
    Domain::ExternalDataReader reader(parms_.PolyfileParms);
    std::vector<Domain::ExdatData> nodes;
    reader.Read(nodes);
    parms.Polygon = reader.Rings(nodes);
    parms.PolygonMessages = reader.GetAllMessages();
    if (std::string warning = parms.OtherGridWarning(); !warning.empty()) {
        parms.PolygonMessages.push_back(std::move(warning));
    }
    // Drops the window of the previous reading. The QPointer is null if that window no longer
    // exists, and deleting null does nothing.
    delete polygonMessages_;
    // Shown before the node count is tested, so that a refused polygon comes with the reader's
    // messages.
    if (!parms.PolygonMessages.empty()) {
        polygonMessages_ = new TLogView(this);
        polygonMessages_->setWindowTitle("Polygon Data");
        polygonMessages_->AddLines(parms.PolygonMessages);
        polygonMessages_->show();
    }
    if (nodes.size() < 3) {
        ShowErrorBox(reader.HasErrors() ? reader.GetErrorText() : "Polygon has less than 3 nodes");
        return false;
    }
    return true;
}

// Puts the log beside the first input, under the next free number, so that earlier logs stay. A
// folder that can't be written to does not stop the run: after the error box, logging goes on
// without a file.
void TSplitFilesForm::StartLogFile() {
    const std::string folder = Utils::ExtractFileDir(P1ListFrame->GetFileDetails(0).GetFilePath());
    const std::string path =
        Utils::NumberedFileName(Utils::CombinePath(folder, "File_split_log"), "txt", Utils::NumberedName::NextFree);
    const bool isWritable = App::SafeFile(path).IsOk();
    if (!isWritable) {
        ShowErrorBox("Cannot open log file: " + path);
    }
    StartLog(isWritable ? path : "", false);
    // Tested again, because the stream can still fail to open after the trial above went well.
    Log().Info((isWritable && Log().AllStreamsOk() ? "Log file: " : "Unable to open log file: ") + path);
}

// Each check returns before anything is started, and the log file comes after all of them, so a
// refused start leaves no log behind.
void TSplitFilesForm::StartProcessing() {
    if (!P1ListFrame->HasFiles()) {
        ShowInformationBox("No files selected");
        return;
    }
    GetParmsFromForm();
    Domain::SplitFilesProcessParms parms;
    // Fills only the base part with what the user set; the members that the run adds are filled
    // one by one below.
    static_cast<Domain::SplitFilesParms &>(parms) = parms_;
    parms.ReaderParms = Project.GetP1ReaderParms();
    parms.Files = P1ListFrame->GetFiles();
    if (!TakeCRS(parms) || !OpenPolygonFile(parms)) {
        return;
    }
    // The folder is a parameter because the user may choose one during the check. The process
    // repeats the plan with the folder finally chosen.
    if (!CheckOutputs([parms](auto &folder) { return PlanSplit(parms, folder).check; })) {
        return;
    }
    parms.AskForNode = [this, alive = lifetime_.Alive()](const std::string &prompt) {
        // A promise can be moved but not copied; sharing it lets the posted function be copied. If
        // the form is gone when that function runs, nobody answers: the promise dies with its last
        // owner, and the waiting future ends with a broken promise instead of blocking forever.
        const auto answer = std::make_shared<NodeAnswer::element_type>();
        auto future = answer->get_future();
        App::Ui().Post([this, alive, prompt, answer] {
            if (!alive.expired()) {
                AskForNode(prompt, answer);
            }
        });
        return future;
    };
    StartLogFile();
    PageControl->setCurrentIndex(GeneralSheet);
    StartRun(std::make_unique<Domain::SplitFilesProcess>(std::move(parms)));
}

// Answers with the number entered, or with nullopt when the dialog is cancelled or closed. An
// accepted text that is no integer counts as 0.
void TSplitFilesForm::AskForNode(const std::string &prompt, const NodeAnswer &answer) {
    DialogParms question;
    question.Caption = "Vessel Node";
    question.Prompt1 = prompt;
    question.Kind1 = PromptText::Integer;
    auto *dialog = new TDialog(this, PromptLayout::OneEdit, question);
    // Single shot, because setting a promise twice throws. The dialog is still emitting its signal
    // here, hence deleteLater and not delete.
    connect(
        dialog, &QDialog::finished, this,
        [dialog, answer](int result) {
            const int node = Utils::TextToIntDef(dialog->Result().Text1, 0);
            answer->set_value(result == QDialog::Accepted ? std::optional(node) : std::nullopt);
            dialog->deleteLater();
        },
        Qt::SingleShotConnection);
    NodeQuestion = dialog;
    dialog->show(); // not modal, so that Stop can be pressed
}

// Removes a question left open when the run ends, for instance after Stop. The pointer is null
// when there was none or it has already been deleted.
void TSplitFilesForm::OnProcessFinished(App::ThreadableProcess &) { delete NodeQuestion; }

} // namespace Gui
