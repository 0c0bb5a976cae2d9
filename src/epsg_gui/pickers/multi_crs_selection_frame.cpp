/*
 * Lets the user choose an input and an output CRS with the operations between them, and maps five
 * pickers onto the stored parameters. `LoadChoice` brings `parms_` into the controls and
 * `ReadChoice` brings them back, so whatever exchanges databases reads first and loads afterwards.
 * `GetChoice` takes a snapshot of the controls, from which follow the filters of the operation
 * lists and, in `UpdateControls`, the visible parts. A row whose database isn't there waits: its
 * stored values stay in `parms_` until the database comes or the user chooses something else.
 */
#include "epsg_gui/pickers/multi_crs_selection_frame.h"

#include "epsg/epsg_module_data.h"
#include "epsg_gui/manager/crs_manager_form.h"
#include "epsg_gui/manager/new_transformation_wizard.h"
#include "epsg_gui/model/copy_entity.h"
#include "epsg_gui/model/multi_crs_choice.h"
#include "epsg_gui/pickers/entity_selection_frame.h"
#include "epsg_gui/pickers/transformation_link_panel.h"
#include "foundation/log/logger.h"
#include "foundation/text/string_utils.h"
#include "gui/base/control_values.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/text.h"

#include <span>
#include <utility>

#include <QBoxLayout>
#include <QCheckBox>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QScopedValueRollback>

using namespace Domain::EPSG;

namespace Gui {

namespace {

using Parms = MultiCRSSelectionFrameParms;

// The width of this text sets the label column for the rows of both groups.
constexpr char OutputLegLabel[] = "Output CRS <--> WGS84:";

int LabelWidth(const QWidget *frame) { return frame->fontMetrics().horizontalAdvance(OutputLegLabel) + 8; }

TEPSG_EntitySelectionFrame *MakeCRSRow(const QWidget *frame, const char *name, std::string_view label,
                                       const char *searchCaption) {
    auto *row = new TEPSG_EntitySelectionFrame(name, EntityType::CoordRefSys, label, LabelWidth(frame));
    row->SetCRSSearch(searchCaption, CRSSearchKind::Projected);
    row->SetSimpleFilter(CannedFilter::ProjectedCRS);
    return row;
}

TEPSG_EntitySelectionFrame *MakeOperationRow(const QWidget *frame, const char *name, std::string_view label,
                                             const char *searchCaption) {
    auto *row = new TEPSG_EntitySelectionFrame(name, EntityType::CoordOp, label, LabelWidth(frame));
    row->SetCoordOpSearch(searchCaption, CoordOpSearchKind::TransformationOrConcatenated);
    return row;
}

// A code means something only within its database, so the two travel together.
Picked PickedIn(const TEPSG_EntitySelectionFrame *row) { return {row->GetDatabase(), row->GetSelectedCode()}; }

} // namespace

// The order of `rows_` matters: `LoadChoice` takes the first two as the CRSs and the rest as
// operations, `SetInputCRS` uses the front one and `OnTransformationCreated` the one at index 2.
// Without an edit mode the frame starts editable. Loading comes last, as it needs the finished
// controls.
TMultiCRSSelectionFrame::TMultiCRSSelectionFrame(MultiCRSSelectionGuiConfig config, std::string databasesFolder,
                                                 App::Logger *logger, QWidget *parent)
    : QWidget(parent), EditButton(Named<QPushButton>("EditButton")),
      CancelButton(Named<QPushButton>("CancelButton", "Cancel")),
      CRSManagerButton(Named<QPushButton>("CRSManagerButton", "CRS Manager")),
      InputCRS(MakeCRSRow(this, "InputCRS", config.InputCRSLabel, "Select Input Coordinate Reference System")),
      InputCRSId(Named<QLineEdit>("InputCRSId")),
      OutputCRS(MakeCRSRow(this, "OutputCRS", config.OutputCRSLabel, "Select Output Coordinate Reference System")),
      OutputCRSId(Named<QLineEdit>("OutputCRSId")),
      ApplyWGS84Transformation(Named<QCheckBox>("ApplyWGS84Transformation", "Apply transformation through WGS 84")),
      TransformationGroupBox(Named<QGroupBox>("TransformationGroupBox", "Transformation")),
      ShowMatchingTransformations(Named<QRadioButton>("ShowMatchingTransformations", "Show Matching")),
      ShowAllTransformations(Named<QRadioButton>("ShowAllTransformations", "Show All")),
      Transformation(MakeOperationRow(this, "Transformation", "Transformation:", "Select Transformation")),
      InputLeg(
          MakeOperationRow(this, "InputLeg", "Input CRS <--> WGS84:", "Select Input CRS <--> WGS 84 Transformation")),
      OutputLeg(MakeOperationRow(this, "OutputLeg", OutputLegLabel, "Select Output CRS <--> WGS 84 Transformation")),
      LinkPanel(new TransformationLinkPanel(LabelWidth(this))),
      NewTransformationButton(Named<QPushButton>("NewTransformationButton", "New Transformation ...")),
      config_(std::move(config)), databasesFolder_(std::move(databasesFolder)), logger_(logger),
      rows_{{{InputCRS, &Parms::CrsFromCode, &Parms::CrsFromDBSource, &Parms::CrsFromName},
             {OutputCRS, &Parms::CrsToCode, &Parms::CrsToDBSource, &Parms::CrsToName},
             {Transformation, &Parms::OpCode, &Parms::OpDBSource, &Parms::OpName},
             {InputLeg, &Parms::OpCodeWGS84Input, &Parms::OpWGS84InputDBSource, &Parms::OpWGS84InputName},
             {OutputLeg, &Parms::OpCodeWGS84Output, &Parms::OpWGS84OutputDBSource, &Parms::OpWGS84OutputName}}},
      legends_{MakeDatabaseLegend("CRSDBImagePanel"), MakeDatabaseLegend("TransformationDBImagePanel")},
      editing_(!config_.EditMode), mediator_(this) {
    setObjectName("MultiCRSSelectionFrame");
    LayOut();
    Connect();
    LoadChoice();
}

TMultiCRSSelectionFrame::~TMultiCRSSelectionFrame() = default;

void TMultiCRSSelectionFrame::LayOut() {
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    auto *buttons = new QHBoxLayout;
    layout->addLayout(buttons);
    buttons->addWidget(EditButton);
    buttons->addWidget(CancelButton);
    buttons->addStretch();
    buttons->addWidget(CRSManagerButton);

    auto *crsGroup = Named<QGroupBox>("CRSGroupBox", "Projected CRS");
    layout->addWidget(crsGroup);
    auto *crsRows = new QVBoxLayout(crsGroup);
    crsRows->addWidget(legends_[0], 0, Qt::AlignRight);
    crsRows->addWidget(InputCRS);
    crsRows->addWidget(MakeLabelledRow("Short name:", LabelWidth(this), InputCRSId));
    crsRows->addWidget(OutputCRS);
    crsRows->addWidget(MakeLabelledRow("Short name:", LabelWidth(this), OutputCRSId));

    layout->addWidget(ApplyWGS84Transformation);
    layout->addWidget(TransformationGroupBox);
    layout->addStretch();
    auto *operationRows = new QVBoxLayout(TransformationGroupBox);
    auto *heading = new QHBoxLayout;
    operationRows->addLayout(heading);
    // The label column plus the 4 pixels of spacing within a row puts the radio buttons above the
    // left edge of the lists.
    heading->addSpacing(LabelWidth(this) + 4);
    heading->addWidget(ShowMatchingTransformations);
    heading->addWidget(ShowAllTransformations);
    heading->addStretch();
    heading->addWidget(legends_[1]);
    for (QWidget *row : std::initializer_list<QWidget *>{Transformation, InputLeg, OutputLeg, LinkPanel}) {
        operationRows->addWidget(row);
    }
    operationRows->addWidget(NewTransformationButton, 0, Qt::AlignRight);

    ShowMatchingTransformations->setChecked(true);
    // In a dialog, push buttons are auto-default, and Return in one of the text fields could press
    // one of these.
    for (QPushButton *button : {EditButton, CancelButton, CRSManagerButton, NewTransformationButton}) {
        button->setAutoDefault(false);
    }
    if (config_.OutputCRSOptional) {
        OutputCRS->SetOptional();
    }
}

void TMultiCRSSelectionFrame::Connect() {
    // While `LoadChoice` sets the controls one after another, their signals would filter the lists
    // by a half-loaded choice. It refreshes by itself once the two CRSs are in place.
    const auto refresh = [this] {
        if (!loading_) {
            RefreshTransformations();
        }
    };
    for (Row &row : rows_) {
        // The connection keeps a reference to the row, so the elements of `rows_` must stay where
        // they are for the life of the frame.
        connect(row.picker, &TEPSG_EntitySelectionFrame::EntityChanged, this, [this, refresh, &row] {
            // The user's choice replaces the stored one that was waiting for its database; from
            // now on `ReadChoice` takes this row from the picker.
            row.isWaiting = false;
            // What was chosen for other CRSs would shift these by something else.
            const bool isCRS = row.picker == InputCRS || row.picker == OutputCRS;
            if (isCRS && !loading_ && GetChoice().IsTransformationForeign()) {
                Transformation->SelectCode(0);
            }
            refresh();
        });
    }
    connect(OutputCRS, &TEPSG_EntitySelectionFrame::UseEntityChanged, this, refresh);
    connect(ApplyWGS84Transformation, &QCheckBox::toggled, this, refresh);
    connect(ShowAllTransformations, &QRadioButton::toggled, this, refresh);
    for (QLineEdit *shortName : {InputCRSId, OutputCRSId}) {
        connect(shortName, &QLineEdit::textEdited, this, [this] { emit MultiCRSSelectionChanged(false); });
    }
    connect(EditButton, &QPushButton::clicked, this, &TMultiCRSSelectionFrame::EditButtonClick);
    // `editing_` is cleared first because `SetParms` ends in `UpdateControls`, which makes the
    // rows read-only by it. The copy keeps `savedParms_` from being assigned to itself.
    connect(CancelButton, &QPushButton::clicked, this, [this] {
        editing_ = false;
        SetParms(Parms(savedParms_));
    });
    connect(CRSManagerButton, &QPushButton::clicked, this, [this] { mediator_.ShowCRSManager(GetDatabases()); });
    // The manager is shown first, since the page and the two ends are set in its form. When the
    // choice goes by legs, the second end is WGS 84 from the reference database instead of the
    // base of the output CRS.
    connect(NewTransformationButton, &QPushButton::clicked, this, [this] {
        mediator_.ShowCRSManager(GetDatabases());
        mediator_.ShowPage(CRSManagerPage::CreateTransformation);
        const MultiCRSChoice choice = GetChoice();
        const Picked wgs84 = {GetDatabases().reference, 4326};
        mediator_.GetForm()->CreateTransformationTab->SetEnds(choice.input.GetBase(),
                                                              choice.UsesLegs() ? wgs84 : choice.output.GetBase());
        // Lets `OnTransformationCreated` take over the next new transformation. `GetEPSGSelection`
        // withdraws the wish, so one made later doesn't alter a choice already used.
        wantsNewTransformation_ = true;
    });
    mediator_.GetCRSManager().SetObserver(this);

    // "Show All" is advised only for an operation that exists in the picker's database and whose
    // method isn't a bin grid one. Otherwise the answer is empty and the message goes without
    // advice.
    Transformation->AdviseOnMissing = [this](int code) {
        const CoordOp *found = Picked{Transformation->GetDatabase(), code}.GetOperation();
        return found && !IsBinGridMethod(found->methodCode)
                   ? "It doesn't lie between the two CRSs. Choose \"Show All\" to use it nevertheless."
                   : "";
    };
    InputLeg->AdviseOnMissing = OutputLeg->AdviseOnMissing = [](int) {
        return "The list holds the transformations between the base of the two CRSs and WGS 84.";
    };

    // A changed CRS can alter the bases that the operation filters are made from, so the operation
    // lists are refreshed for CRSs as well as for operations, and after the CRS lists.
    user_.OnChanged = working_.OnChanged = [this](const DatabaseWatcher::Change &change) {
        if (change.Touches(EntityType::CoordRefSys)) {
            InputCRS->Reload();
            OutputCRS->Reload();
        }
        if (change.Touches(EntityType::CoordRefSys) || change.Touches(EntityType::CoordOp)) {
            RefreshTransformations();
        }
    };
    // The controls still show the choice at this point, so it is saved before the lists are loaded
    // anew. Rows that stood in the closed database then wait with their codes kept.
    working_.OnClosed = [this] {
        ReadChoice();
        LoadChoice();
    };
    // Asks once a second while the user database is locked. `LoadChoice` opens the databases again
    // and stops the timer if the lock is gone; reading first preserves what the user has chosen
    // meanwhile.
    connect(&lockTimer_, &QTimer::timeout, this, [this] {
        if (!databases_->IsUserDbLocked()) {
            ReadChoice();
            LoadChoice();
        }
    });
}

// `savedParms_` is the state that Cancel returns to, so parameters given from outside count as
// saved.
void TMultiCRSSelectionFrame::SetParms(const Parms &parms) {
    parms_ = savedParms_ = parms;
    LoadChoice();
    LogCRSs();
}

// A row that is waiting for its database yields its stored code, source and name, so storing the
// result doesn't lose them.
Parms TMultiCRSSelectionFrame::GetParms() {
    ReadChoice();
    return parms_;
}

// The choice is read while the controls still belong to the former database and then looked up in
// the new one. A row stored as from the working database, and waiting until now, gets its
// selection here.
void TMultiCRSSelectionFrame::SetDatabase(EPSG_DB *working) {
    ReadChoice();
    working_.Watch(working);
    mediator_.FollowWorkingDB(working_.Get());
    LoadChoice();
    LogCRSs();
}

// The other rows are read first so that loading doesn't set them back. The name is cleared because
// `DescribeLoss` skips an empty one, and a pending message about the former input CRS no longer
// applies.
void TMultiCRSSelectionFrame::SetInputCRS(int code) {
    ReadChoice();
    parms_.CrsFromCode = code;
    parms_.CrsFromDBSource = static_cast<int>(EPSGDatabaseKind::Working);
    parms_.CrsFromName.clear();
    rows_.front().loss.clear();
    LoadChoice();
    LogCRSs();
}

// Works on the controls as they stand, not on `parms_`. `GetChoice` leaves the line ends empty, so
// they are added here.
bool TMultiCRSSelectionFrame::GetEPSGSelection(Domain::MultiCRSSelectionEPSGParms &selection, std::string &message,
                                               std::vector<GridPoint> lineEnds) {
    wantsNewTransformation_ = false;
    MultiCRSChoice choice = GetChoice();
    choice.lineEnds = std::move(lineEnds);
    return choice.MakeSelection(*databases_->NewModuleData(working_.Get()), selection, message);
}

DatabaseSet TMultiCRSSelectionFrame::GetDatabases() const { return databases_->With(working_.Get()); }

MultiCRSChoice TMultiCRSSelectionFrame::GetChoice() const {
    // An optional output CRS that is switched off counts as none, even though its hidden list may
    // still have a selection.
    const bool usesOutput = !config_.OutputCRSOptional || OutputCRS->GetUseEntity();
    return {.input = PickedIn(InputCRS),
            .output = usesOutput ? PickedIn(OutputCRS) : Picked(),
            .transformation = PickedIn(Transformation),
            .inputLeg = PickedIn(InputLeg),
            .outputLeg = PickedIn(OutputLeg),
            .throughWGS84 = ApplyWGS84Transformation->isChecked(),
            .sourceLinksToOutput = LinkPanel->SourceLinksToOutput(),
            .alwaysNeedsTransformation = config_.AlwaysShowTransformation};
}

/// Asks the controls alone, since the working database may be closing.
void TMultiCRSSelectionFrame::ReadChoice() {
    for (Row &row : rows_) {
        // The picker of a waiting row stands on another database, so reading it would overwrite
        // the stored code with something unrelated.
        if (!row.isWaiting) {
            parms_.*row.code = row.picker->GetSelectedCode();
            parms_.*row.source = static_cast<int>(row.picker->GetDatabaseKind());
            parms_.*row.name = row.picker->Entity->GetSelectedName();
        }
    }
    parms_.ApplyWGS84Transformation = ApplyWGS84Transformation->isChecked();
    parms_.SourceLinksToOutput = LinkPanel->SourceLinksToOutput();
    parms_.ShowAllTransformations = ShowAllTransformations->isChecked();
    // Fields that this configuration doesn't offer keep the values they were given, and pass
    // through `GetParms` unchanged.
    if (config_.OutputCRSOptional) {
        parms_.UseOutputCRS = OutputCRS->GetUseEntity();
    }
    if (config_.ShowCRSShortNames) {
        parms_.InputCRSShortName = s(InputCRSId->text());
        parms_.OutputCRSShortName = s(OutputCRSId->text());
    }
}

// Opens the databases anew and shows `parms_` in the controls. The order counts: first the
// databases of all rows, then the CRSs, then the filters derived from them, and last the
// operations, whose codes can only be found in a filtered list.
void TMultiCRSSelectionFrame::LoadChoice() {
    const QScopedValueRollback loading(loading_, true);
    databases_ = SharedDatabases::Open(databasesFolder_);
    if (databases_->IsUserDbLocked()) {
        lockTimer_.start(1000);
    } else {
        lockTimer_.stop();
    }
    const DatabaseSet databases = GetDatabases();
    user_.Watch(databases.user);
    OutputCRS->SetUseEntity(parms_.UseOutputCRS);
    ApplyWGS84Transformation->setChecked(parms_.ApplyWGS84Transformation);
    LinkPanel->SetSourceLinksToOutput(parms_.SourceLinksToOutput);
    (parms_.ShowAllTransformations ? ShowAllTransformations : ShowMatchingTransformations)->setChecked(true);
    InputCRSId->setText(q(parms_.InputCRSShortName));
    OutputCRSId->setText(q(parms_.OutputCRSShortName));

    for (Row &row : rows_) {
        // The database buttons are set directly, past the picker's own `SetDatabases`, so the
        // lists aren't refilled yet. The CRS rows do so below, and the operation rows when
        // `RefreshTransformations` sets their filters.
        row.picker->EntityDB->SetDatabases(databases);
        // `SelectKind` fails when the stored database isn't there, for instance a working database
        // before the file is opened, and the row then waits.
        row.isWaiting = !row.picker->EntityDB->SelectKind(static_cast<EPSGDatabaseKind>(parms_.*row.source));
    }
    // What the lists of operations hold follows from the two CRSs.
    for (Row &row : std::span(rows_).first(2)) {
        row.picker->Reload();
        LoadRow(row);
    }
    RefreshTransformations();
    for (Row &row : std::span(rows_).subspan(2)) {
        LoadRow(row);
    }
    UpdateControls();
}

// Chooses the stored code, or none when the row waits, its entity is lost or the list lacks it.
// `parms_` isn't touched here, but for a row that isn't waiting the next `ReadChoice` takes over
// what the picker then shows.
void TMultiCRSSelectionFrame::LoadRow(Row &row) {
    const std::string loss = row.isWaiting ? "" : DescribeLoss(row);
    if (row.isWaiting || !loss.empty() || !row.picker->SelectCode(parms_.*row.code)) {
        row.picker->SelectCode(0);
    }
    if (!loss.empty()) {
        row.loss = loss;
        QTimer::singleShot(0, this, &TMultiCRSSelectionFrame::TellLosses); // the window may not be open yet
    }
}

// Tells how the stored code and name disagree with the database; empty when they agree or there is
// nothing to compare.
std::string TMultiCRSSelectionFrame::DescribeLoss(const Row &row) const {
    const int code = parms_.*row.code;
    const std::string &name = parms_.*row.name;
    EPSG_DB *const database = row.picker->GetDatabase();
    if (code == 0 || name.empty() || !database) {
        return "";
    }
    const Entity *const found = database->GetDAO(row.picker->GetEntityType())->GetEntity(code);
    // An EPSG code stands for the same entity whatever its name, so its presence is enough.
    // Another code can have been given to something else: stored as "A" and now found as "B", it
    // is reported as belonging to "B".
    if (found && (IsEpsgCode(code) || found->GetName() == name)) {
        return "";
    }
    return s(row.picker->EntityLabel->text()) + " " + Utils::Quoted(name) + " was chosen, with the code " +
           std::to_string(code) + " in the " + DatabaseCaption(database->GetKind()) + ". " +
           (found ? "That code belongs to " + Utils::Quoted(found->GetName()) + " now." : "That code is gone.");
}

// Several rows may each have scheduled a call. The first one collects and clears the losses of
// them all in a single box, and the later ones find nothing to tell.
void TMultiCRSSelectionFrame::TellLosses() {
    std::string text;
    for (Row &row : rows_) {
        // The loss is cleared even when the row is hidden and goes unmentioned. `isVisibleTo`
        // ignores whether the window itself is open yet.
        if (const std::string loss = std::exchange(row.loss, {}); !loss.empty() && row.picker->isVisibleTo(this)) {
            text += "\n\n" + loss;
        }
    }
    if (!text.empty()) {
        ShowWarningBox("The databases don't hold any more what was chosen. Please choose again." + text);
    }
}

void TMultiCRSSelectionFrame::LogCRSs() const {
    if (!logger_ || !working_) {
        return;
    }
    for (const auto &[side, row] : {std::pair("Input", InputCRS), std::pair("Output", OutputCRS)}) {
        if (const CoordRefSys *crs = PickedIn(row).GetCRS()) {
            logger_->Info(std::string(side) + " CRS set to " + crs->GetDisplayName(" "));
        }
    }
}

// Filters the three operation lists by the present CRSs. Each leg gets a filter for the database
// of its own picker, as the two may stand on different ones.
void TMultiCRSSelectionFrame::RefreshTransformations() {
    const MultiCRSChoice choice = GetChoice();
    Transformation->SetFilter(choice.GetTransformationFilter(ShowAllTransformations->isChecked()));
    InputLeg->SetFilter(choice.GetLegFilter(InputLeg->GetDatabase()));
    OutputLeg->SetFilter(choice.GetLegFilter(OutputLeg->GetDatabase()));
    // Takes a new snapshot rather than using `choice`, because refilling the lists can have
    // changed what is selected in them.
    UpdateControls();
}

// Shows and enables the parts that the present choice calls for; it reloads no list and so can be
// called after any change.
void TMultiCRSSelectionFrame::UpdateControls() {
    const MultiCRSChoice choice = GetChoice();
    EditButton->setVisible(config_.EditMode);
    EditButton->setText(editing_ ? "Save" : "Edit");
    CancelButton->setVisible(config_.EditMode && editing_);
    for (const Row &row : rows_) {
        row.picker->SetReadOnly(!editing_);
    }
    SetControlsVisible({legends_[0], legends_[1], NewTransformationButton}, editing_);
    SetControlsEnabled({ApplyWGS84Transformation, LinkPanel}, editing_);
    InputCRSId->setReadOnly(!editing_);
    OutputCRSId->setReadOnly(!editing_);
    // The parent is the row from `MakeLabelledRow`, so the label disappears together with the
    // field.
    InputCRSId->parentWidget()->setVisible(config_.ShowCRSShortNames);
    OutputCRSId->parentWidget()->setVisible(config_.ShowCRSShortNames &&
                                            (!config_.OutputCRSOptional || OutputCRS->GetUseEntity()));

    const bool needsTransformation = choice.NeedsTransformation();
    ApplyWGS84Transformation->setVisible(choice.OffersLegs());
    TransformationGroupBox->setVisible(needsTransformation || choice.UsesLegs());
    Transformation->setVisible(needsTransformation);
    SetControlsVisible({ShowMatchingTransformations, ShowAllTransformations}, needsTransformation && editing_);
    SetControlsVisible({InputLeg, OutputLeg}, choice.UsesLegs());
    LinkPanel->setVisible(choice.NeedsLink());
    // The operation is dereferenced without a test, which relies on `NeedsLink` holding only when
    // one is chosen.
    if (choice.NeedsLink()) {
        LinkPanel->ShowEnds(*choice.transformation.GetOperation());
    }
}

// One button serves as both Edit and Save. After the flip, a false `editing_` means that the user
// has just saved.
void TMultiCRSSelectionFrame::EditButtonClick() {
    editing_ = !editing_;
    if (!editing_) {
        // The copies are made before the parameters are saved, so that `savedParms_` holds the
        // codes in the working database.
        if (config_.CopyToWorkingOnSave && working_) {
            CopyChoiceToWorking();
        }
        savedParms_ = GetParms();
    }
    UpdateControls();
    // The signal comes last, when the saved parameters and the controls already agree with each
    // other.
    if (!editing_) {
        emit MultiCRSSelectionChanged(true);
    }
}

void TMultiCRSSelectionFrame::CopyChoiceToWorking() {
    // All are copied before the first turns to its copy: that changes what the lists of operations hold.
    ReadChoice();
    for (Row &row : rows_) {
        const Picked picked = PickedIn(row.picker);
        // A row without a choice, or with one from the working database, has nothing to copy.
        if (picked.code == 0 || picked.database == working_.Get()) {
            continue;
        }
        const CopyResult copy = CopyEntity(mediator_.GetCRSManager(), *picked.database, *working_.Get(),
                                           row.picker->GetEntityType(), picked.code);
        // The first failure ends the copying. Rows copied before it keep their new codes, and this
        // one and those after it stay with their former databases.
        if (copy.code == 0) {
            ShowErrorBox("Unable to copy " + parms_.*row.name + " to the Working DB.\n\n" + copy.reason);
            break;
        }
        parms_.*row.code = copy.code;
        parms_.*row.source = static_cast<int>(EPSGDatabaseKind::Working);
    }
    // Brings the pickers to the copies; until here only `parms_` has been changed.
    LoadChoice();
}

// Takes over a transformation made in the CRS manager, provided it was asked for with the button
// here. The wish is used up by the first one, and a database that isn't available leaves the
// selection alone.
void TMultiCRSSelectionFrame::OnTransformationCreated(EPSGDatabaseKind database, int code) {
    if (!std::exchange(wantsNewTransformation_, false) || !Transformation->SelectDatabaseKind(database)) {
        return;
    }
    // Choosing by code doesn't emit the signal that would end the waiting, so it is ended here;
    // otherwise `ReadChoice` would ignore the new selection.
    rows_[2].isWaiting = false;
    if (!Transformation->SelectCode(code)) { // made for this choice, though not between its bases
        // Checking the button refills the list at once through its `toggled` signal, so the second
        // attempt searches the wider list.
        ShowAllTransformations->setChecked(true);
        Transformation->SelectCode(code);
    }
    // The frame hasn't been told of a selection made by code, so the link panel and the other
    // parts are brought up to date here.
    RefreshTransformations();
}

} // namespace Gui
