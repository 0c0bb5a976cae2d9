/*
 * Runs the window that corrects the depths of P1 files. The constructor copies the project's tide
 * parameters into parms_, builds four sheets and loads the controls; GetParms goes the other way
 * and lays the controls over a copy of parms_. A change in the file list decides which format
 * sheet is shown and, for P1/11, has the file's CRS database read, after which SetUpPickers fills
 * the two CRS pickers. StartProcessing imports the tide table, gathers the parameters again,
 * validates them and starts the run once the outputs and the question about the axis are settled.
 */
#include "tools/tide/tide_form.h"

#include "epsg/database/epsg_db.h"
#include "epsg/epsg_module_data.h"
#include "epsg_gui/lists/entity_lists.h"
#include "epsg_gui/pickers/crs_selection_frame.h"
#include "external_data/external_data_format.h"
#include "external_data/external_data_reader.h"
#include "gui/base/application_data.h"
#include "gui/base/control_values.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/number_fields.h"
#include "gui/base/run_dialog.h"
#include "gui/base/text.h"
#include "gui/controls/hint_label.h"
#include "gui/controls/tag_combo.h"
#include "gui/external_data/external_data_form.h"
#include "gui/frames/wait_for_worker.h"
#include "gui/log/log_view_frame.h"
#include "tools/tide/tide_checks.h"
#include "tools/tide/tide_process.h"

#include <cmath>
#include <utility>

#include <QCheckBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QSplitter>
#include <QTabWidget>

namespace Gui {

namespace {

using Domain::DataFormat;
using Domain::TideParms;

// These are tab indexes of OptionsPageControl, so their order has to be that of the addTab calls
// in the constructor; otherwise UpdateControls would hide the wrong format sheet.
enum Sheet { GeneralSheet, OperationsSheet, P190Sheet, P111Sheet };

/// Labels of one width, so that the controls of all groups of a sheet stand in one column.
void AddRow(QWidget *parent, const char *text, QWidget *control, int width = 140) {
    // The first row creates the form layout and later rows reuse it. A parent that already has a
    // layout must have a QFormLayout, since the cast checks nothing.
    auto *rows = parent->layout() ? static_cast<QFormLayout *>(parent->layout()) : new QFormLayout(parent);
    auto *label = new QLabel(text);
    label->setBuddy(control);
    label->setMinimumWidth(label->fontMetrics().horizontalAdvance("Conversion to Metres: "));
    control->setFixedWidth(std::max(width, control->sizeHint().width()));
    rows->addRow(label, control);
}

QLabel *Note(const char *name, const char *text) {
    auto *note = Named<QLabel>(name, text);
    note->setWordWrap(true);
    note->setForegroundRole(QPalette::PlaceholderText);
    return note;
}

QWidget *Column(QWidget *parent, std::initializer_list<QWidget *> controls) {
    auto *column = new QVBoxLayout(parent);
    for (QWidget *control : controls) {
        // A check box starts a new block and gets a gap above it, except at the top: on the
        // Operations sheet ApplyTidalReduction comes at count 0 and gets none,
        // ApplyDatumCorrection at count 2 gets 12 pixels.
        if (dynamic_cast<QCheckBox *>(control) && column->count() > 0) {
            column->addSpacing(12);
        }
        column->addWidget(control);
    }
    column->addStretch(1);
    return parent;
}

struct TideImport {
    std::vector<Domain::ExdatData> data;
    bool bySP = false;
    std::vector<std::string> messages;
};

// Runs on the worker, so it works on its arguments alone and touches no control. The year has to
// be set before Read, and bySP and the messages are asked afterwards, when the file has been gone
// through.
TideImport ReadTideTable(const Domain::ExdatParms &file, int year) {
    Domain::ExternalDataReader reader(file);
    reader.SetDefaultYear(year);
    TideImport import;
    reader.Read(import.data);
    import.bySP = reader.IsSPBased();
    import.messages = reader.GetAllMessages();
    return import;
}

} // namespace

// The order of the steps matters. parms_ is a copy of the project's parameters, so edits reach the
// project through StoreOptions. The sheets are built before LoadParms because the Make functions
// fill the combo boxes whose tags it selects.
TTideForm::TTideForm(QWidget *owner, App::ApplicationData *appData)
    : ToolFrame(
          owner, appData,
          {.Caption = "P1: Bathymetry",
           .LogTitle = "Tarvomi tidal reduction utility",
           .Files = P1ListFrameParms{.ShowTimes = true, .ShowLSP = false, .AllowSetYear = true, .SameFormatOnly = true},
           .InputFolder = appData->Project.GetProjectFolder()}),
      OptionsPageControl(Named<QTabWidget>("OptionsPageControl")),
      OutputFileNameModifier(Named<QLineEdit>("OutputFileNameModifier")),
      ApplyTidalReduction(Named<QCheckBox>("ApplyTidalReduction", "Apply Tidal Reduction")),
      TidalReductionGroupBox(Named<QGroupBox>("TidalReductionGroupBox", "Tidal Reduction")),
      Operation(Named<TagCombo>("Operation")), TideDataButton(Named<QPushButton>("TideDataButton", "Tide Data")),
      TideFileHint(Named<HintLabel>("TideFileHint")),
      ApplyDatumCorrection(Named<QCheckBox>("ApplyDatumCorrection", "Apply Datum Correction")),
      DatumCorrectionGroupBox(Named<QGroupBox>("DatumCorrectionGroupBox", "Datum Correction")),
      DatumCorrection(Named<QLineEdit>("DatumCorrection")),
      ApplyScaleCorrection(Named<QCheckBox>("ApplyScaleCorrection", "Apply Scale Correction")),
      ScaleCorrectionGroupBox(Named<QGroupBox>("ScaleCorrectionGroupBox", "Scale Correction")),
      ScaleCorrection(Named<QLineEdit>("ScaleCorrection")), Draft(Named<QLineEdit>("Draft")),
      VerticalDatum(Named<TagCombo>("VerticalDatum")), OperationRecs(Named<QLineEdit>("OperationRecs")),
      EditHeightUnits(Named<QCheckBox>("EditHeightUnits", "Change Height Units")),
      HeightUnitsGroupBox(Named<QGroupBox>("HeightUnitsGroupBox", "Height Units")),
      HeightUnits(Named<QLineEdit>("HeightUnits")), HeightUnitsScale(Named<QLineEdit>("HeightUnitsScale")),
      ReplaceCRS(Named<QCheckBox>("ReplaceCRS", "Replace CRS")), ToCRSPanel(Named<QWidget>("ToCRSPanel")),
      parms_(Project->tide) {
    setObjectName("TideForm");
    // Set whatever the project held: this tool takes tables by time and by shot point, and
    // ImportTideData learns from the reader which it was.
    parms_.DataFileParms.Type = Domain::ExdatType::TimeOrSP;
    OptionsPageControl->addTab(MakeGeneralSheet(), "General");
    OptionsPageControl->addTab(MakeOperationsSheet(), "Operations");
    OptionsPageControl->addTab(MakeP190Sheet(), "P1/90");
    OptionsPageControl->addTab(MakeP111Sheet(), "P1/11");
    Content->addWidget(OptionsPageControl);
    resize(833, 643);
    // Loading comes before the connections, so that setChecked doesn't call UpdateControls for one
    // box after another; the single call after it sets the first visibility.
    LoadParms();
    UpdateControls();
    for (QCheckBox *box :
         {ApplyTidalReduction, ApplyDatumCorrection, ApplyScaleCorrection, EditHeightUnits, ReplaceCRS}) {
        connect(box, &QCheckBox::toggled, this, &TTideForm::UpdateControls);
    }
    connect(TideDataButton, &QPushButton::clicked, this, &TTideForm::ReadTideData);
}

TTideForm::~TTideForm() {
    // Left to Qt, the frames would go with the other child widgets in the base class destructor,
    // which runs after the members crsManager_ and firstFile_ are gone. Deleting a child takes it
    // out of its parent, so it isn't deleted twice.
    delete FromCRSFrame; // before the mediator and the database that they use
    delete ToCRSFrame;
}

QWidget *TTideForm::MakeGeneralSheet() {
    auto *splitter = Named<QSplitter>("ProcessingPanelSplitter", Qt::Vertical);
    // Neither the list nor the log can be dragged down to nothing.
    splitter->setChildrenCollapsible(false);
    splitter->addWidget(P1ListFrame);
    splitter->addWidget(LogFrame);
    auto *modifier = new QWidget;
    AddRow(modifier, "Output Filename Modifier:", OutputFileNameModifier, 200);
    modifier->layout()->setContentsMargins({});
    auto *sheet = Named<QWidget>("GeneralSheet");
    auto *column = new QVBoxLayout(sheet);
    column->addWidget(Named<QLabel>("P1FilesLabel", "Input Files:"));
    column->addWidget(splitter, 1);
    column->addWidget(modifier);
    return sheet;
}

QWidget *TTideForm::MakeOperationsSheet() {
    // The tags are the enum's values, which GetParms casts back. This needs enumerators that run
    // from 0 to TideOperationCount - 1 without gaps.
    for (int tag = 0; tag < Domain::TideOperationCount; ++tag) {
        Operation->AddItem(TideOperationText(static_cast<Domain::TideOperation>(tag)), tag);
    }
    AddRow(TidalReductionGroupBox, "Operation:", Operation, 420);
    static_cast<QFormLayout *>(TidalReductionGroupBox->layout())->addRow(TideDataButton, TideFileHint);
    TideFileHint->setMinimumHeight(TideDataButton->sizeHint().height());
    AddRow(DatumCorrectionGroupBox, "Correction:", DatumCorrection);
    AddRow(ScaleCorrectionGroupBox, "Correction:", ScaleCorrection);
    AddRow(ScaleCorrectionGroupBox, "Draft:", Draft);
    for (QLineEdit *edit : {DatumCorrection, ScaleCorrection, Draft, HeightUnitsScale}) {
        AcceptNumbers(edit);
    }
    DatumCorrection->setToolTip("Added to each depth");
    ScaleCorrection->setToolTip("Multiplies the part of each depth below the draft");
    return Column(Named<QWidget>("OperationsSheet"),
                  {ApplyTidalReduction, TidalReductionGroupBox, ApplyDatumCorrection, DatumCorrectionGroupBox,
                   ApplyScaleCorrection, ScaleCorrectionGroupBox});
}

QWidget *TTideForm::MakeP190Sheet() {
    for (int tag = 0; tag < Domain::VerticalReferenceCount; ++tag) {
        VerticalDatum->AddItem(VerticalReferenceName(static_cast<Domain::VerticalReference>(tag), true, true), tag);
    }
    auto *records = new QWidget;
    AddRow(records, "Datum in Header:", VerticalDatum, 260);
    AddRow(records, "Records:", OperationRecs, 260);
    auto *letters = Note("OperationRecsNote", "The letters of the lines whose depths are corrected:\n"
                                              "V vessel, S firing source, Z source, C CMP, A antenna, E echosounder,\n"
                                              "T tail buoy, G gun, O other, Q bin centre, R receivers");
    // Note turns wrapping on, but this text brings its own line breaks.
    letters->setWordWrap(false);
    static_cast<QFormLayout *>(records->layout())->addRow("", letters);
    records->layout()->setContentsMargins({});
    AddRow(HeightUnitsGroupBox, "Unit Name:", HeightUnits);
    AddRow(HeightUnitsGroupBox, "Conversion to Metres:", HeightUnitsScale);
    return Column(Named<QWidget>("P190Sheet"), {records, EditHeightUnits, HeightUnitsGroupBox});
}

QWidget *TTideForm::MakeP111Sheet() {
    // Both pickers share one database folder and one manager, and list vertical CRSs. They hold no
    // database yet: SetUpPickers gives them one, and until then UpdateControls keeps them hidden.
    const auto makePicker = [this](const char *name, const char *caption) {
        auto *picker = Named<TCRSSelectionFrame>(name, Project.GetP1ReaderParms().DatabasesFolder, &crsManager_);
        picker->HideInspector();
        picker->SetCaptionAndCRSFilter(caption, CannedFilter::VerticalCRS);
        return picker;
    };
    FromCRSFrame = makePicker("P1CRSFrame_From", "Select existing vertical CRS:");
    FromCRSFrame->HideCRSManagerButton();
    FromCRSFrame->SetHint("The operations will be applied to coordinates in this CRS in any record");
    ToCRSFrame = makePicker("P1CRSFrame_To", "Select new vertical CRS:");
    ToCRSFrame->SelectCRSLabel->setMinimumWidth(FromCRSFrame->SelectCRSLabel->sizeHint().width());
    Column(ToCRSPanel, {ToCRSFrame, Note("ToCRSNote",
                                         "Selecting a new vertical CRS will normally only update the header.  The only "
                                         "time this will update any data records is if the vertical axis is in "
                                         "different units to the original CRS, in which case a conversion will be "
                                         "applied.")});
    ToCRSPanel->layout()->setContentsMargins({});
    return Column(Named<QWidget>("P111Sheet"),
                  {FromCRSFrame,
                   Note("FromCRSNote", "All operations, and CRS change if selected, will be applied only to depths "
                                       "referenced to the selected existing vertical CRS."),
                   ReplaceCRS, ToCRSPanel});
}

// Fills the controls from parms_. The CRSs are missing here because their pickers need a database
// first; SetUpPickers selects them by the stored codes.
void TTideForm::LoadParms() {
    OutputFileNameModifier->setText(q(parms_.output_filename_modifier));
    ApplyTidalReduction->setChecked(parms_.apply_tidal_reduction);
    ApplyDatumCorrection->setChecked(parms_.apply_datum_correction);
    ApplyScaleCorrection->setChecked(parms_.apply_scale_correction);
    EditHeightUnits->setChecked(parms_.edit_height_units);
    ReplaceCRS->setChecked(parms_.replace_crs);
    Operation->SelectByTag(static_cast<int>(parms_.tide_operation), 0);
    VerticalDatum->SelectByTag(static_cast<int>(parms_.vertical_datum), 0);
    SetControlTextFloat(DatumCorrection, parms_.datum_correction);
    SetControlTextFloat(ScaleCorrection, parms_.scale_correction);
    SetControlTextFloat(Draft, parms_.draft);
    SetControlTextFloat(HeightUnitsScale, parms_.height_unit_scale);
    OperationRecs->setText(q(parms_.operation_records));
    HeightUnits->setText(q(parms_.height_units));
}

// Starts from parms_, so that what has no control here, such as the tide file, is kept. Hidden
// groups are read too: their values survive while their box is unchecked.
TideParms TTideForm::GetParms() const {
    TideParms parms = parms_;
    // The first file speaks for the list, which was set up with SameFormatOnly. Its year becomes
    // the default year when the tide table is read; without files the year of parms_ stays.
    if (P1ListFrame->HasFiles()) {
        parms.InputFormat = static_cast<int>(P1ListFrame->GetFileDetails(0).dataFormat);
        parms.ReferenceYear = P1ListFrame->GetFileDetails(0).firstTime.GetYear();
    }
    parms.output_filename_modifier = s(OutputFileNameModifier->text());
    parms.apply_tidal_reduction = ApplyTidalReduction->isChecked();
    parms.apply_datum_correction = ApplyDatumCorrection->isChecked();
    parms.apply_scale_correction = ApplyScaleCorrection->isChecked();
    parms.edit_height_units = EditHeightUnits->isChecked();
    parms.replace_crs = ReplaceCRS->isChecked();
    parms.tide_operation = static_cast<Domain::TideOperation>(Operation->GetSelectedTag());
    parms.vertical_datum = static_cast<Domain::VerticalReference>(VerticalDatum->GetSelectedTag());
    // Text that is no number leaves the value of parms_ in force.
    parms.datum_correction = ControlTextToFloatDef(DatumCorrection, parms.datum_correction);
    // A minus sign is dropped: -1.02 is taken as 1.02.
    parms.scale_correction = std::abs(ControlTextToFloatDef(ScaleCorrection, parms.scale_correction));
    parms.draft = ControlTextToFloatDef(Draft, parms.draft);
    parms.height_unit_scale = ControlTextToFloatDef(HeightUnitsScale, parms.height_unit_scale);
    parms.operation_records = s(OperationRecs->text());
    parms.height_units = s(HeightUnits->text());
    // Before SetUpPickers has run there is no selection to read, so the stored codes of parms_ go
    // on unchanged.
    if (!pickersAreSetUp_) {
        return parms;
    }
    // The assignment in the condition is meant. With nothing selected the pointer becomes null,
    // but the code of parms_ stays, so the CRS can still be looked for in a later file.
    if ((parms.ExistingVerticalCrs = FromCRSFrame->GetSelectedCRS())) {
        parms.existing_vertical_crs_code = parms.ExistingVerticalCrs->GetCode();
    }
    if ((parms.NewVerticalCrs = parms.replace_crs ? ToCRSFrame->GetSelectedCRS() : nullptr)) {
        parms.new_vertical_crs_code = parms.NewVerticalCrs->GetCode();
    }
    if (const auto *module = FromCRSFrame->GetModuleData(); module && module->GetReferenceDb()) {
        parms.EpsgVersion = module->GetReferenceDb()->GetDBVersion();
    }
    return parms;
}

void TTideForm::StoreOptions(App::TarvomiProject &project) const {
    project.tide = GetParms();
    project.tide.ExistingVerticalCrs = project.tide.NewVerticalCrs = nullptr; // the project outlives them
}

void TTideForm::UpdateControls() {
    const DataFormat format = P1ListFrame->GetFileDetails(0).dataFormat;
    OptionsPageControl->setTabVisible(P190Sheet, format == DataFormat::P190);
    OptionsPageControl->setTabVisible(P111Sheet, format == DataFormat::P111);
    TidalReductionGroupBox->setVisible(ApplyTidalReduction->isChecked());
    DatumCorrectionGroupBox->setVisible(ApplyDatumCorrection->isChecked());
    ScaleCorrectionGroupBox->setVisible(ApplyScaleCorrection->isChecked());
    HeightUnitsGroupBox->setVisible(EditHeightUnits->isChecked());
    ToCRSPanel->setVisible(ReplaceCRS->isChecked());
    SetControlsVisible({FromCRSFrame, ToCRSFrame}, pickersAreSetUp_);
    const std::string &tideFile = parms_.DataFileParms.DataFilePath;
    TideFileHint->SetHint(tideFile.empty() ? "No tide file chosen yet" : tideFile);
}

void TTideForm::BrowseP1ButtonClick() {
    OptionsPageControl->setCurrentIndex(GeneralSheet);
    ToolFrame::BrowseP1ButtonClick();
}

void TTideForm::OnFileListChanged() {
    const Domain::P1FileDetails first = P1ListFrame->GetFileDetails(0);
    // Files of other formats count as an empty path, so a change from one P1/90 file to another
    // leaves the pickers' state alone.
    const std::string path = first.IsP111() ? first.GetFullPathName() : "";
    if (std::exchange(firstFilePath_, path) != path) {
        // The choice has to be taken over before pickersAreSetUp_ is cleared, since GetParms skips
        // the pickers after that. SetUpPickers then tries the same codes in the new file's
        // database.
        const TideParms chosen = GetParms();
        parms_.existing_vertical_crs_code = chosen.existing_vertical_crs_code;
        parms_.new_vertical_crs_code = chosen.new_vertical_crs_code;
        pickersAreSetUp_ = false;
        crsManager_.CloseCRSManager();
    }
    UpdateControls();
    // Without a database nothing is set up: after a change of path the pickers then stay hidden,
    // and GetParms goes on with the stored codes.
    firstFile_.Update(this, Project.GetP1ReaderParms(), path, [this](Domain::EPSG::EPSG_DB *database, int) {
        if (database) {
            SetUpPickers(database);
        }
    });
}

// Fills both pickers and selects the codes that are kept in parms_. A picker has to be set up
// before a code can be selected in it, and the flag is raised after both are done.
void TTideForm::SetUpPickers(Domain::EPSG::EPSG_DB *database) {
    using Domain::EPSGDatabaseKind;
    FromCRSFrame->Setup(database, 0, EPSGDatabaseKind::Working);
    FromCRSFrame->SelectCRS(0); // the file's own, unless it has the stored one
    FromCRSFrame->SelectCRS(parms_.existing_vertical_crs_code);

    // The file hardly ever defines the new CRS: that of the last run is fetched again.
    const int code = parms_.new_vertical_crs_code;
    // Fetching is worth it when the CRS will be replaced, the code is an EPSG one and the file's
    // database lacks it; in other cases Setup gets 0.
    const bool fetch = ReplaceCRS->isChecked() && Domain::EPSG::IsEpsgCode(code) &&
                       !database->DAO<Domain::EPSG::CoordRefSys>().GetByCode(code);
    ToCRSFrame->Setup(database, fetch ? code : 0, EPSGDatabaseKind::Reference);
    if (!ToCRSFrame->CRSList->SelectCode(code)) {
        ToCRSFrame->CRSList->SelectCode(0);
    }
    // Set before UpdateControls, which shows the pickers by this flag; from here on GetParms reads
    // them.
    pickersAreSetUp_ = true;
    UpdateControls();
}

// Lets the user choose the tide file and reads it at once, so that its messages show up before a
// run. The table itself is dropped with the local parms; StartProcessing reads the file again.
void TTideForm::ReadTideData() {
    // The year of the first file is the default for the table, so a file has to be listed before.
    if (!P1ListFrame->HasFiles()) {
        ShowWarningBox("Please select one or more P1 files before reading the tide data");
        return;
    }
    if (RunDialog(
            new TExternalDataForm(this, Project->GetProjectFolder(), parms_.DataFileParms, "Tidal Reduction Data"),
            [this](TExternalDataForm &dialog) { parms_.DataFileParms = dialog.GetExdatParms(); })) {
        UpdateControls();
        Log().Info("");
        Log().Info("Tide file: " + parms_.DataFileParms.DataFilePath);
        TideParms parms = GetParms();
        ImportTideData(parms);
    }
}

// Reads the file of parms.DataFileParms into parms.TideData. Messages alone don't make it fail:
// they are logged and the user is warned, and the result depends on whether the table holds
// values.
bool TTideForm::ImportTideData(TideParms &parms) {
    const Domain::ExdatParms file = parms.DataFileParms;
    if (Domain::IsExdatGraphicsFile(file.DataFilePath)) {
        ShowWarningBox("A shapefile or a DXF drawing holds no tides. Please choose a text file under \"Tide Data\".");
        return false;
    }
    // The worker gets copies of the file and the year, so changes in the window during the wait
    // can't reach it.
    auto import = WaitForValue(this, "Reading the tides of\n" + file.DataFilePath,
                               [file, year = parms.ReferenceYear] { return ReadTideTable(file, year); });
    if (!import) {
        return false;
    }
    parms.TideData = std::move(import->data);
    parms.DataByTime = !import->bySP;
    for (const std::string &message : import->messages) {
        Log().Info(message);
    }
    if (!import->messages.empty()) {
        OptionsPageControl->setCurrentIndex(GeneralSheet);
        ShowWarningBox("Errors or warnings were found when importing data, check log for details.");
    }
    return !parms.TideData.empty();
}

// Saves the options and starts the run after the checks; a failed import, a validation message,
// refused outputs or a No to the question end it before that.
void TTideForm::StartProcessing() {
    if (!P1ListFrame->HasFiles()) {
        ShowInformationBox("Please select one or more P1 files.");
        return;
    }
    TideParms table = GetParms();
    // Without a tide file there is nothing to import, and ValidateTideParms judges the parameters
    // as they are.
    if (table.apply_tidal_reduction && !table.DataFileParms.DataFilePath.empty() && !ImportTideData(table)) {
        return;
    }
    TideParms parms = GetParms(); // anew: the pickers' CRSs may not have outlived the wait
    parms.TideData = std::move(table.TideData);
    parms.DataByTime = table.DataByTime;
    if (std::string messages; !ValidateTideParms(parms, messages)) {
        ShowInformationBox(messages);
        return;
    }
    const std::vector<Domain::P1FileDetails> files = P1ListFrame->GetFiles();
    // The check keeps its own copies, and the question is worked out before the process is made,
    // because parms is moved into that.
    const auto check = [parms, files](auto &folder) { return CheckTideOutputs(parms, files, folder); };
    const std::string question = AxisDirectionQuestion(parms);
    auto process = std::make_unique<Domain::TideProcess>(std::move(parms), Project.GetP1ReaderParms(), files);
    // The outputs come first, so that the question isn't asked for a run that can't write its
    // files.
    if (CheckOutputs(check) &&
        (question.empty() || ShowWarningBox(question, App::MessageButtons::YesNo) == App::MessageResult::Yes)) {
        SaveOptions();
        OptionsPageControl->setCurrentIndex(GeneralSheet);
        StartRun(std::move(process));
    }
}

} // namespace Gui
