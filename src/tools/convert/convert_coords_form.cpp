/*
 * Collects the files, the CRS choice and the output options for a coordinate conversion, and
 * starts the run. The stored project options fill the window when it opens and are written back by
 * StoreOptions. A change of the file list sets the database and the input CRS from the first file,
 * and StartProcessing turns the fields into one parameter set that both the output check and the
 * process receive.
 */
#include "tools/convert/convert_coords_form.h"

#include "epsg_gui/pickers/multi_crs_selection_frame.h"
#include "foundation/files/paths.h"
#include "gui/base/application_data.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/text.h"
#include "gui/log/log_view_frame.h"
#include "tools/convert/convert_coords_process.h"

#include <filesystem>
#include <utility>

#include <QCheckBox>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QRadioButton>
#include <QSplitter>
#include <QTabWidget>

namespace Gui {

namespace {

// The values are tab indexes and have to match the order in which Arrange adds the tabs.
enum Sheet { GeneralSheet, OperationSheet };

/// The project and the picker have the same fields for the choice.
void CopyChoice(const auto &from, auto &to) {
    // Serves both directions, loading and storing. A field that is missing here is neither
    // restored nor saved.
    to.CrsFromCode = from.CrsFromCode;
    to.CrsFromDBSource = from.CrsFromDBSource;
    to.CrsToCode = from.CrsToCode;
    to.CrsToDBSource = from.CrsToDBSource;
    to.OpCode = from.OpCode;
    to.OpDBSource = from.OpDBSource;
    to.ApplyWGS84Transformation = from.ApplyWGS84Transformation;
    to.OpCodeWGS84Input = from.OpCodeWGS84Input;
    to.OpWGS84InputDBSource = from.OpWGS84InputDBSource;
    to.OpCodeWGS84Output = from.OpCodeWGS84Output;
    to.OpWGS84OutputDBSource = from.OpWGS84OutputDBSource;
    to.SourceLinksToOutput = from.SourceLinksToOutput;
    to.ShowAllTransformations = from.ShowAllTransformations;
    to.CrsFromName = from.CrsFromName;
    to.CrsToName = from.CrsToName;
    to.OpName = from.OpName;
    to.OpWGS84InputName = from.OpWGS84InputName;
    to.OpWGS84OutputName = from.OpWGS84OutputName;
}

} // namespace

TConvertCoordsForm::TConvertCoordsForm(QWidget *owner, App::ApplicationData *appData)
    : ToolFrame(owner, appData,
                {.Caption = "Coordinate Conversion",
                 .LogTitle = "Tarvomi coordinate conversion utility",
                 .Files = P1ListFrameParms{.SameFormatOnly = true},
                 .InputFolder = appData->Project.coordConvert.Convertdir,
                 .CloseQuestion = "Abort Process?"}),
      OptionsPageControl(Named<QTabWidget>("OptionsPageControl")),
      OutputFileNameModifier(Named<QLineEdit>("OutputFileNameModifier")),
      IncludeCRSInFilename(Named<QCheckBox>("IncludeCRSInFilename", "Include CRS in filename")),
      SubtractTenMillion(Named<QRadioButton>("SubtractTenMillion", "Subtract 10 000 000")),
      UseIntegerNorthings(Named<QRadioButton>("UseIntegerNorthings", "Use integer")),
      AddProcessingComments(
          Named<QCheckBox>("AddProcessingComments", "Add processing comments to output file header")) {
    setObjectName("ConvertCoordsForm");
    // The order of these four calls counts: the log file is started before the picker gets the
    // log, Arrange places the picker, and LoadOptions fills it.
    OpenLogAndReport();
    CRSPicker = new TMultiCRSSelectionFrame({}, Project.GetP1ReaderParms().DatabasesFolder, &Log());
    Arrange();
    LoadOptions();
}

TConvertCoordsForm::~TConvertCoordsForm() {
    // Otherwise the base class would delete it as a child widget, after this form's own members
    // are gone. Deleting a child also takes it off its parent, so it isn't deleted twice.
    delete CRSPicker; // before the log and the database that it uses
}

// Without a report folder no log file is started, and nothing is said about it.
void TConvertCoordsForm::OpenLogAndReport() {
    if (Project->GetReportFolder().empty()) {
        return;
    }
    // Made absolute, so that the log names the full place whatever the working directory is.
    const std::string path =
        std::filesystem::absolute(Utils::CombinePath(Project->GetReportFolder(), "Convert_log.txt")).string();
    StartLog(path);
    // Comes after StartLog, as it tells from the file's existence and the state of the streams
    // whether that worked.
    Log().Info(
        (std::filesystem::exists(path) && Log().AllStreamsOk() ? "Report file: " : "Unable to open report file: ") +
        path);
}

// The layouts and pages are created without a parent; adding them to the tab widget and to Content
// gives them one. The picker gets its parent here, too.
void TConvertCoordsForm::Arrange() {
    auto *modifierLabel = Named<QLabel>("OutputFileNameModifierLabel", "Output filename modifier:");
    modifierLabel->setBuddy(OutputFileNameModifier);
    auto *northings = new QHBoxLayout;
    northings->addWidget(SubtractTenMillion);
    northings->addWidget(UseIntegerNorthings);
    auto *options = new QGridLayout;
    options->addWidget(modifierLabel, 0, 0);
    options->addWidget(OutputFileNameModifier, 0, 1);
    options->addWidget(IncludeCRSInFilename, 0, 3);
    options->addWidget(Named<QLabel>("LargeNorthings", "P1/90 northings >= 10 000 000"), 1, 0);
    options->addLayout(northings, 1, 1);
    options->addWidget(AddProcessingComments, 1, 3);
    options->setColumnMinimumWidth(2, 16);
    options->setColumnStretch(3, 1);

    auto *splitter = new QSplitter(Qt::Vertical);
    splitter->setChildrenCollapsible(false);
    splitter->addWidget(P1ListFrame);
    splitter->addWidget(LogFrame);
    auto *general = Named<QWidget>("P190Sheet");
    auto *generalColumn = new QVBoxLayout(general);
    generalColumn->addWidget(splitter, 1);
    generalColumn->addLayout(options);
    auto *operation = Named<QWidget>("OperationSheet");
    auto *operationColumn = new QVBoxLayout(operation);
    operationColumn->addWidget(CRSPicker);
    operationColumn->addStretch();
    // General has to come first, as Sheet counts on it.
    OptionsPageControl->addTab(general, "General");
    OptionsPageControl->addTab(operation, "Operation");
    Content->addWidget(OptionsPageControl);
    resize(900, 640);
}

// Checking one of the two northing buttons is enough, since radio buttons under the same parent
// switch each other off.
void TConvertCoordsForm::LoadOptions() {
    const Domain::CoordConvertParms &stored = Project->coordConvert;
    OutputFileNameModifier->setText(q(stored.OutputFilenameModifier));
    (stored.UseIntegerNorthings ? UseIntegerNorthings : SubtractTenMillion)->setChecked(true);
    IncludeCRSInFilename->setChecked(stored.IncludeCrsInFilename);
    AddProcessingComments->setChecked(stored.AddProcessingComments);
    // Begins with the picker's defaults and takes over the fields that CopyChoice knows.
    MultiCRSSelectionFrameParms choice;
    CopyChoice(stored, choice);
    CRSPicker->SetParms(choice);
}

// Writes to the project it is given and leaves the window as it is. StartProcessing has the
// options saved only when a run is about to start.
void TConvertCoordsForm::StoreOptions(App::TarvomiProject &project) const {
    Domain::CoordConvertParms &stored = project.coordConvert;
    // With an empty list the folder stored before is kept.
    if (P1ListFrame->HasFiles()) {
        stored.Convertdir = Utils::ExtractFileDir(P1ListFrame->GetFileDetails(0).GetFilePath());
    }
    CopyChoice(CRSPicker->GetParms(), stored);
    stored.OutputFilenameModifier = s(OutputFileNameModifier->text());
    stored.UseIntegerNorthings = UseIntegerNorthings->isChecked();
    stored.IncludeCrsInFilename = IncludeCRSInFilename->isChecked();
    stored.AddProcessingComments = AddProcessingComments->isChecked();
}

void TConvertCoordsForm::BrowseP1ButtonClick() {
    // The file list is on this tab, so it is brought to the front before the files are chosen.
    OptionsPageControl->setCurrentIndex(GeneralSheet);
    ToolFrame::BrowseP1ButtonClick();
}

// The callback gets a database, which may be null, and the code of the input CRS, where 0 means
// that none was found. The picker is given the database first, because the code is looked up in
// it; without a database no CRS is set and no warning appears.
void TConvertCoordsForm::OnFileListChanged() {
    firstFile_.Update(this, Project.GetP1ReaderParms(), FirstFile(), [this](Domain::EPSG::EPSG_DB *database, int code) {
        CRSPicker->SetDatabase(database);
        if (!database) {
            return;
        }
        CRSPicker->SetInputCRS(code);
        if (code == 0) {
            ShowWarningBox("There appears to be no projected CRS in the first selected file, use the CRS manager "
                           "to import or create a CRS, or choose a different database for the input CRS.");
        }
    });
}

// Stops at the first thing that is lacking: files, then a full CRS choice, then the consent of the
// output check. A faulty choice brings up the Operation tab, so that the message appears over the
// fields it is about.
void TConvertCoordsForm::StartProcessing() {
    if (!P1ListFrame->HasFiles()) {
        ShowInformationBox("No files selected");
        return;
    }
    Domain::ConvertCoordsProcessParms parms;
    if (std::string message;
        !CRSPicker->GetEPSGSelection(parms.EPSGSelection, message, FindLineEnds(P1ListFrame->GetFiles()))) {
        OptionsPageControl->setCurrentIndex(OperationSheet);
        ShowWarningBox(message);
        return;
    }
    parms.CrsFromCode = CRSPicker->GetParms().CrsFromCode;
    parms.ReaderParms = Project.GetP1ReaderParms();
    parms.Files = P1ListFrame->GetFiles();
    parms.OutputFilenameModifier = s(OutputFileNameModifier->text());
    parms.UseIntegerNorthings = UseIntegerNorthings->isChecked();
    parms.IncludeCrsInFilename = IncludeCRSInFilename->isChecked();
    parms.AddProcessingComments = AddProcessingComments->isChecked();
    // Takes no arguments, so what it needs has to be in the fields above by now.
    parms.BuildComments();
    parms.EPSGSelection = parms.EPSGSelection.WithOwnEntities(); // the pickers' may not outlive the wait
    // Created before the check, because the next line moves the parameters into the lambda and
    // leaves nothing to build a process from.
    auto process = std::make_unique<Domain::ConvertCoordsProcess>(parms);
    if (CheckOutputs([parms = std::move(parms)](auto &folder) { return CheckConvert(parms, folder); })) {
        SaveOptions();
        // The log is on the General tab, so the run can be watched there.
        OptionsPageControl->setCurrentIndex(GeneralSheet);
        StartRun(std::move(process));
    }
}

} // namespace Gui
