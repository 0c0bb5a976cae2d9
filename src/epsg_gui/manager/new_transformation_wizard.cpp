/*
 * Gathers a new transformation, either a single one with a method and parameters or a chain of
 * stored operations, and hands it to the manager. Changes of the type, the method or the shown
 * step lead to Refresh, which reloads the lists from the target database and adapts them to the
 * choice. For a chain, the method and parameter controls become a read-only view of the step
 * selected in the step list. That list is also the only store of the chain: adding, deleting and
 * collecting the options all read its summaries. SetEnds presets the two CRSs from outside.
 */
#include "epsg_gui/manager/new_transformation_wizard.h"

#include "epsg/database/epsg_db.h"
#include "epsg/manager/crs_manager.h"
#include "epsg/transformations/operation_path.h"
#include "epsg_gui/lists/detail_buttons.h"
#include "epsg_gui/lists/parameter_grid.h"
#include "epsg_gui/model/copy_entity.h"
#include "epsg_gui/model/multi_crs_choice.h"
#include "epsg_gui/pickers/entity_selection_frame.h"
#include "epsg_gui/records/db_form_factory.h"
#include "gui/base/control_values.h"
#include "gui/base/list_dialog.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"

#include <QBoxLayout>
#include <QLineEdit>
#include <QRadioButton>
#include <QToolButton>

using namespace Domain::EPSG;

namespace Gui {

namespace {

constexpr int MaxSteps = 10;

QToolButton *MakeStepButton(const char *name, const char *text, const char *hint) {
    QToolButton *button = MakeDetailsButton(name);
    button->setText(text);
    button->setToolTip(hint);
    // The visible text is just a sign such as "+", so the hint also serves as the name that screen
    // readers announce.
    button->setAccessibleName(hint);
    return button;
}

} // namespace

NewTransformationWizard::NewTransformationWizard(const ManagerContext &context)
    : WizardPage(context, EntityType::CoordOp, "Transformation", "transformation"),
      TransformationTypeTrans(Named<QRadioButton>("TransformationTypeTrans", "Transformation")),
      TransformationTypeConcat(Named<QRadioButton>("TransformationTypeConcat", "Concatenated Operation")),
      SourceCRS(new TEPSG_EntitySelectionFrame("TransformationSourceCRS", EntityType::CoordRefSys,
                                               "Source CRS:", LabelWidth())),
      TargetCRS(new TEPSG_EntitySelectionFrame("TransformationTargetCRS", EntityType::CoordRefSys,
                                               "Target CRS:", LabelWidth())),
      Method(
          new TEPSG_EntitySelectionFrame("TransformationMethod", EntityType::CoordOpMethod, "Method:", LabelWidth())),
      TransformationStep(Named<EntityCombo>("TransformationStep", ListLayout::Numbered)),
      TransformationAddStepBtn(MakeStepButton("TransformationAddStepBtn", "+", "Add New Step")),
      TransformationDeleteStepBtn(MakeStepButton("TransformationDeleteStepBtn", "-", "Delete Last Step")),
      TransformationStepBtn(MakeDetailsButton("TransformationStepBtn")),
      Parameters(Named<ParameterGrid>("TransformationMethodParameters", ParameterGrid::Use::Wizard)),
      Info(new GeneralInfoPanel("Transformation", LabelWidth())) {
    AddDetailsStep();
    AddStep("General Information", Info);

    // The two radio buttons exclude each other, so this one toggles on a switch in either
    // direction and a second connection would only refresh twice.
    connect(TransformationTypeConcat, &QRadioButton::toggled, this, &NewTransformationWizard::Refresh);
    connect(Method, &TEPSG_EntitySelectionFrame::EntityChanged, this, &NewTransformationWizard::Refresh);
    connect(TransformationStep, &EntityCombo::SelectionChanged, this, &NewTransformationWizard::Refresh);
    connect(TransformationAddStepBtn, &QToolButton::clicked, this, &NewTransformationWizard::AppendStep);
    connect(TransformationDeleteStepBtn, &QToolButton::clicked, this, &NewTransformationWizard::DeleteLastStep);
    connect(TransformationStepBtn, &QToolButton::clicked, this, [this] {
        DBFormFactory::ShowEditor(EntityType::CoordOp, window(), TransformationStep->GetSelectedCode(), GetTarget());
    });
    Reset();
}

void NewTransformationWizard::AddDetailsStep() {
    QWidget *types = MakeLabelledRow("Type:", LabelWidth(), TransformationTypeTrans);
    auto *typesLayout = static_cast<QBoxLayout *>(types->layout());
    // Without stretch the first radio button keeps its natural width, and the second takes the
    // rest of the line, so the two stand side by side instead of spreading out.
    typesLayout->setStretchFactor(TransformationTypeTrans, 0);
    typesLayout->addSpacing(12);
    typesLayout->addWidget(TransformationTypeConcat, 1);
    TransformationStepPanel = MakeLabelledRow("Step:", LabelWidth(), TransformationStep);
    for (QToolButton *button : {TransformationAddStepBtn, TransformationDeleteStepBtn, TransformationStepBtn}) {
        TransformationStepPanel->layout()->addWidget(button);
    }

    QBoxLayout *layout = AddStep("Details");
    layout->addWidget(types);
    layout->addWidget(MakeLabelledRow("Transformation name:", LabelWidth(), Name));
    // The method comes first: it decides which CRSs the two lists hold.
    for (TEPSG_EntitySelectionFrame *row : {Method, SourceCRS, TargetCRS}) {
        row->HideDatabases(false);
        layout->addWidget(row);
    }
    layout->addWidget(TransformationStepPanel);
    layout->addWidget(MakeLabelledRow("Transformation parameters:", LabelWidth(), Parameters), 1);
}

bool NewTransformationWizard::IsConcatenated() const { return TransformationTypeConcat->isChecked(); }

void NewTransformationWizard::ResetControls() {
    for (TEPSG_EntitySelectionFrame *row : {SourceCRS, TargetCRS, Method}) {
        row->SelectCode(0);
    }
    TransformationStep->Clear();
    Info->Reset(context_.databases);
    TransformationTypeTrans->setChecked(true);
}

void NewTransformationWizard::Refresh() {
    // Comes first because the step that remains selected decides the method and the parameters
    // shown further down.
    ReloadSteps();
    TransformationStepPanel->setVisible(IsConcatenated());
    // Steps are stored operations, which may use methods that a new transformation can't be
    // created with. The list for a chain is therefore not narrowed to the supported ones; the user
    // can't change it then anyway.
    Method->Load(GetTarget(), EntityType::CoordOpMethod,
                 SimpleFilter(IsConcatenated() ? CannedFilter::None : CannedFilter::SupportedTransformationMethods));
    Method->Entity->setEnabled(!IsConcatenated());
    Parameters->SetDB(GetTarget());
    Parameters->SetReadOnly(IsConcatenated());
    if (IsConcatenated()) {
        // With no step selected, or one that isn't found, the operation is null and both the
        // method and the parameters are emptied through code 0.
        const CoordOp *step = Picked{GetTarget(), TransformationStep->GetSelectedCode()}.GetOperation();
        Method->SelectCode(step ? step->methodCode : 0);
        Parameters->ShowOperation(step ? step->code : 0);
    } else {
        Parameters->ShowMethod(Method->GetSelectedCode());
    }

    // The ends of a bin grid method differ in kind: the source is a projected CRS and the target
    // an engineering one. For other methods, and for chains, both lists hold geographic CRSs. This
    // needs the method selected above, so it can't move before it.
    const bool isBinGrid = !IsConcatenated() && IsBinGridMethod(Method->GetSelectedCode());
    const auto load = [&](TEPSG_EntitySelectionFrame *row, const std::string &role, CRSSearchKind ofBinGrid) {
        const CRSSearchKind kind = isBinGrid ? ofBinGrid : CRSSearchKind::Geographic;
        row->SetCRSSearch("Select " + role + " Coordinate Reference System", kind);
        row->Load(GetTarget(), EntityType::CoordRefSys, FilterCRS(kind));
        // An empty list would give no clue why nothing can be chosen, so the line says what to do.
        if (row->Entity->GetCount() == 0) {
            row->Entity->setPlaceholderText("None in this database: copy or create one first");
        }
    };
    load(SourceCRS, "Source", CRSSearchKind::Projected);
    load(TargetCRS, "Target", CRSSearchKind::Engineering);
    Info->Extent->Reload();
}

// An end without a CRS leaves its line as it was. The others are brought into the target database
// where possible, and the line is cleared with code 0 where not.
void NewTransformationWizard::SetEnds(const Picked &source, const Picked &target) {
    for (const auto &[row, crs] : {std::pair(SourceCRS, source), std::pair(TargetCRS, target)}) {
        EPSG_DB *const database = GetTarget();
        if (!database || !crs.GetCRS()) {
            continue;
        }
        // A code counts as the same CRS in another database only if it is an EPSG code, because
        // other codes are given out by each database on its own. EPSG code 4326 from the reference
        // is thus found again in the user's database, while a user-defined code is not matched by
        // its number.
        const bool isThere =
            database == crs.database || (IsEpsgCode(crs.code) && database->DAO<CoordRefSys>().Exists(crs.code));
        // A CRS the target lacks is copied only into a database held in memory, and the copy's own
        // code is selected, as it may differ from the original's. A stored database isn't written
        // to merely to preset a line.
        const int code =
            isThere ? crs.code
            : database->IsInMemory()
                ? CopyEntity(context_.manager, *crs.database, *database, EntityType::CoordRefSys, crs.code).code
                : 0;
        row->SelectCode(code);
    }
}

/// Keeps the steps that the target database has, under the same meaning.
void NewTransformationWizard::ReloadSteps() {
    // Has to be compared before LoadSummaries below, which ties the list to the target. In the
    // same database any step that still exists is kept; after a change of target only those with
    // EPSG codes are, since another code could mean a different operation there.
    const bool isSameDatabase = TransformationStep->GetDatabase() == GetTarget();
    EntitySummaries steps;
    for (EPSG::EntitySummary step : TransformationStep->GetSummaries()) {
        const CoordOp *stored = Picked{GetTarget(), step.code}.GetOperation();
        if (stored && (isSameDatabase || IsEpsgCode(step.code))) {
            // The name is read anew, so a step renamed in the meantime appears under its current
            // name.
            step.name = stored->name;
            steps.push_back(step);
        }
    }
    TransformationStep->LoadSummaries(GetTarget(), EntityType::CoordOp, std::move(steps));
    // Falls back to the last step when none is selected. For an empty list the index becomes -1,
    // which again means no selection.
    if (TransformationStep->GetItemIndex() < 0) { // which one is shown is no choice
        TransformationStep->SetItemIndex(TransformationStep->GetCount() - 1);
    }
}

// Selects the last step, so that a step just added is the one whose method and parameters are
// shown.
void NewTransformationWizard::SetSteps(EntitySummaries steps) {
    TransformationStep->LoadSummaries(GetTarget(), EntityType::CoordOp, std::move(steps));
    TransformationStep->SetItemIndex(TransformationStep->GetCount() - 1);
    Refresh();
}

void NewTransformationWizard::AppendStep() {
    if (TransformationStep->GetCount() >= MaxSteps) {
        ShowInformationBox("Maximum " + std::to_string(MaxSteps) + " steps allowed");
        return;
    }
    if (!GetTarget()) {
        return;
    }
    EntitySummaries steps = TransformationStep->GetSummaries();
    // A temporary operation that is not stored. It carries the source CRS and the steps so far,
    // from which the open end of the chain is worked out; the candidates are then looked up for
    // that end.
    CoordOp chain;
    chain.sourceCRS = Picked{GetTarget(), SourceCRS->GetSelectedCode()}.GetCRS();
    for (const EPSG::EntitySummary &step : steps) {
        chain.steps.push_back(Picked{GetTarget(), step.code}.GetOperation());
    }
    EntitySummaries candidates;
    GetTarget()->DAO<CoordOp>().GetStepCandidates(GetOpenEndCode(chain), candidates, true);
    // Built in the order of `candidates`, so the index chosen in the dialog picks the matching
    // summary below.
    std::vector<std::string> names;
    for (const EPSG::EntitySummary &candidate : candidates) {
        names.push_back(candidate.name);
    }
    TListDialog dialog(this, "Add New Step", names);
    // Cancelling leaves the chain unchanged, because `steps` is a copy until SetSteps puts it back
    // into the list.
    if (dialog.exec() == QDialog::Accepted) {
        steps.push_back(candidates[static_cast<std::size_t>(dialog.SelectedIndex)]);
        SetSteps(std::move(steps));
    }
}

// Only the end can be removed, as taking a step from the middle would break the link between its
// neighbours. With no steps nothing happens.
void NewTransformationWizard::DeleteLastStep() {
    if (EntitySummaries steps = TransformationStep->GetSummaries(); !steps.empty()) {
        steps.pop_back();
        SetSteps(std::move(steps));
    }
}

TransformationOptions NewTransformationWizard::GetTransformationOptions() const {
    TransformationOptions options;
    options.name = ControlTextTrimmed(Name);
    TakeChoice(SourceCRS, options.sourceCRS);
    TakeChoice(TargetCRS, options.targetCRS);
    Info->WriteTo(options.extent, options.scope, options.metaData);
    // In a chain the method and the parameters shown belong to the selected step, not to the new
    // operation, so they are left out and the steps are passed on in list order, each with the
    // target as its database.
    if (IsConcatenated()) {
        options.type = CoordOpType::ConcatenatedOperation;
        for (const EPSG::EntitySummary &step : TransformationStep->GetSummaries()) {
            options.steps.emplace_back(step.code, GetTarget());
        }
    } else {
        TakeChoice(Method, options.method);
        options.parameters = Parameters->GetParameterValues();
    }
    return options;
}

bool NewTransformationWizard::Save(EPSG_DB &target) {
    TransformationOptions options = GetTransformationOptions();
    return context_.manager.SaveNewTransformation(target, options);
}

} // namespace Gui
