/*
 * Builds the forms for coordinate operations, their methods and their parameter types. An
 * operation with steps gets a step list with a read-only view of the chosen step, and another one
 * gets a method lookup with an editable parameter grid. Both hang show, content and write
 * functions on the form's fields: the form shows the entity through the first, detects changes by
 * comparing the second, and fills a draft through the third. The grid and the method must change
 * together, so the method code of the displayed values is kept apart from the list's selection.
 */
#include "epsg/database/epsg_db.h"
#include "epsg/transformations/operation_path.h"
#include "epsg_gui/lists/detail_buttons.h"
#include "epsg_gui/lists/entity_lists.h"
#include "epsg_gui/lists/parameter_grid.h"
#include "epsg_gui/records/record_descriptions.h"
#include "foundation/text/string_utils.h"
#include "gui/base/list_dialog.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/text.h"

#include <QAction>
#include <QBoxLayout>
#include <QLabel>
#include <QPlainTextEdit>
#include <QPointer>
#include <QToolButton>

using namespace Domain::EPSG;

namespace Gui {

namespace {

// Limits the adding of steps. A stored operation with more of them is still listed in full.
constexpr int MaxSteps = 10;

// The first test that holds gives the prefix, and an operation that is none of the three gets the
// plain one.
std::string OperationCaption(const Entity &entity) {
    const auto &operation = static_cast<const CoordOp &>(entity);
    return (operation.IsTransformation() ? "Datum Transformation: "
            : operation.IsConversion()   ? "Projection: "
            : operation.IsConcatenated() ? "Concatenated Operation: "
                                         : "Operation: ") +
           operation.name;
}

// Returns the field of the grid, not that of the heading above it, so callers hang their functions
// on the right one.
RecordField &AddGridRow(RecordForm &form, StringGrid *grid) {
    form.AddRow(nullptr, new QLabel("Parameters:"));
    // Must be set before AddRow, which reads the vertical policy and lets the row expand if it is
    // Ignored. The minimum height below then keeps nine text lines.
    grid->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
    grid->setMinimumHeight(9 * grid->fontMetrics().lineSpacing());
    return form.AddRow(nullptr, grid);
}

ParameterGrid *MakeGrid(const RecordForm &form) {
    auto *grid = Named<ParameterGrid>("Grid", ParameterGrid::Use::Editor);
    grid->SetDB(form.GetDatabase());
    if (form.IsEmbedded()) {
        grid->HideDetails();
    }
    return grid;
}

// The text by which changes are detected: method 12 with one row "0.5" in unit 3 gives "12", a
// line break, "0.5", a tab and "3". A change of the unit or method alone therefore counts as well.
QString ContentOf(int methodCode, const std::vector<ParameterRow> &rows) {
    QString content = QString::number(methodCode);
    for (const ParameterRow &row : rows) {
        content += '\n' + q(row.text) + '\t' + QString::number(row.uomCode);
    }
    return content;
}

/// Method, units of differences and values of an operation that has no steps.
void AddMethodAndValues(RecordForm &form) {
    // The type is read once, while the form is built, so the filter keeps its choice for the life
    // of the form.
    const CoordOpType type = form.Get<CoordOp>()->type;
    RecordField &method = form.AddLookup("Method", "Method:", &CoordOpRow::methodCode, EntityType::CoordOpMethod,
                                         [type] {
                                             return type == CoordOpType::Conversion ? CannedFilter::ConversionMethods
                                                    : type == CoordOpType::Transformation
                                                        ? CannedFilter::TransformationMethods
                                                        : CannedFilter::None;
                                         })
                              .Required();
    // AddLookup makes an EntityCombo its control, which is what allows this cast.
    auto *methods = static_cast<EntityCombo *>(method.control);
    // Asked at each update of the form. Choosing another method triggers one, so the two unit rows
    // appear and vanish with the selection.
    const auto usesUnits = [methods] { return UsesCoordDiffUnits(methods->GetSelectedCode()); };
    form.AddLookup("SourceUOM", "Source UoM:", &CoordOpRow::sourceDiffUOMCode, EntityType::UOM).isShown = usesUnits;
    form.AddLookup("TargetUOM", "Target UoM:", &CoordOpRow::targetDiffUOMCode, EntityType::UOM).isShown = usesUnits;

    ParameterGrid *grid = MakeGrid(form);
    grid->SetReadOnly(!form.IsEditable());
    // The lambdas below keep this reference, so the field must stay at its address while more are
    // added.
    RecordField &values = AddGridRow(form, grid);
    // The values belong to the method that they were typed for, whatever another window makes of the record.
    const auto gridMethod = std::make_shared<int>(0);
    // Sets the remembered method along with the grid. Both must go through here, or ContentOf
    // would pair the rows with a wrong method.
    const auto showValues = [grid, gridMethod, code = form.GetEntity()->GetCode()](int methodCode) {
        *gridMethod = methodCode;
        grid->ShowOperation(code, methodCode);
    };
    // Choosing a method replaces the rows by those for that method, and the values typed for the
    // former one leave the grid.
    QObject::connect(methods, &EntityCombo::SelectionChanged, grid,
                     [methods, showValues] { showValues(methods->GetSelectedCode()); });
    // Takes the method of the displayed rows, not the list's selection, which may already have
    // moved when the record is refreshed.
    values.content = [grid, gridMethod] { return ContentOf(*gridMethod, grid->GetRows()); };
    values.show = [&form, &values, grid, showValues](const Entity &entity) {
        const auto &operation = static_cast<const CoordOp &>(entity);
        const auto stored = MakeParameterRows(*form.GetDatabase(), operation.methodCode, operation.parmValues);
        // Not at every notice: the grid would repeat its message about missing values.
        if (grid->IsChanged() || values.content() != ContentOf(operation.methodCode, stored)) {
            showValues(operation.methodCode);
        }
    };
    // Writes the method together with its values. This field was added after the method lookup and
    // so is written later, and its method code stands. A text that can't be read is returned,
    // which makes ReadDraft stop.
    values.write = [grid, gridMethod](RecordDraft &draft) {
        std::string unreadable;
        draft.As<CoordOp>().methodCode = *gridMethod;
        grid->ReadValues(draft.As<CoordOp>().parmValues, unreadable);
        return unreadable;
    };
    // Runs when the changed fields are in the draft. The unit rows are hidden for such a method
    // but would still hold their old codes, so both are cleared. If the method is untouched the
    // stored units stay as they are.
    form.OnWritten = [&method](RecordDraft &draft) {
        if (CoordOp &operation = draft.As<CoordOp>(); method.IsChanged() && !UsesCoordDiffUnits(operation.methodCode)) {
            operation.sourceDiffUOMCode = operation.targetDiffUOMCode = 0;
        }
    };
}

/// The steps of a concatenated operation, with method and values of the chosen one to look at.
class StepFields : public QObject {
  public:
    // Being a child of the form, the object is deleted with it and needs no owner elsewhere. The
    // members are used by the lambdas below through this.
    StepFields(RecordForm &form, const EntityCombo *sourceCRS)
        : QObject(&form), form_(form), sourceCRS_(sourceCRS), steps_(Named<EntityCombo>("Step", ListLayout::Numbered)),
          method_(Named<EntityCombo>("Method")), grid_(MakeGrid(form)) {
        // Not the list itself, which the form would lock: steps can be looked at in every database.
        auto *holder = new QWidget;
        // The form sets the focus on the control of a field that fails its checks, and that is the
        // holder, so the focus is passed on to the list.
        holder->setFocusProxy(steps_);
        auto *layout = new QHBoxLayout(holder);
        layout->setContentsMargins({});
        layout->addWidget(steps_);
        RecordField &field = form.AddRow("Step:", holder).Required();
        form.AddDetailsButton(field, steps_, "Source Coordinate Operation Details");
        AddButton(field, "AddStepBtn", "+", "Add New Step", &StepFields::AddStep);
        AddButton(field, "DeleteStepBtn", "-", "Delete Last Step", &StepFields::DeleteStep);
        form.AddDetailsButton(form.AddRow("Method:", method_), method_);
        grid_->SetReadOnly(true);
        AddGridRow(form, grid_);

        field.show = [this](const Entity &entity) { Show(static_cast<const CoordOp &>(entity)); };
        // Steps 5 and 7 give "5 7 ", so order counts as well as membership. No steps give an empty
        // text, which fails the Required check.
        field.content = [this] {
            QString codes;
            for (const EntitySummary &step : steps_->GetSummaries()) {
                codes += QString::number(step.code) + ' ';
            }
            return codes;
        };
        // The whole sequence is replaced, not just the added or deleted step. The method code is 0
        // because methods belong to the steps; the Method list here only displays one.
        field.write = [this](RecordDraft &draft) {
            draft.As<CoordOp>().steps = GetSteps();
            draft.As<CoordOp>().methodCode = 0;
            return "";
        };
        connect(steps_, &EntityCombo::SelectionChanged, this, &StepFields::ShowStep);
    }

  private:
    void AddButton(RecordField &field, const char *name, const char *text, const char *hint,
                   void (StepFields::*action)()) {
        // Whether the button is enabled is decided once, while the form is built.
        QToolButton *button = MakeDetailsButton(name);
        button->setText(text);
        button->setToolTip(hint);
        button->setAccessibleName(hint);
        button->setEnabled(form_.IsEditable());
        field.row->addWidget(button);
        connect(button, &QToolButton::clicked, this, action);
    }

    CoordOp *Find(int code) const { return form_.GetDatabase()->DAO<CoordOp>().GetByCode(code); }

    // Keeps the order of the list, and leaves out a code for which the database gives no
    // operation.
    std::vector<CoordOp *> GetSteps() const {
        std::vector<CoordOp *> steps;
        for (const EntitySummary &row : steps_->GetSummaries()) {
            if (CoordOp *step = Find(row.code)) {
                steps.push_back(step);
            }
        }
        return steps;
    }

    void Show(const CoordOp &operation) {
        EntitySummaries rows;
        for (const CoordOp *step : operation.steps) {
            rows.push_back({.code = step->code, .name = step->name, .deprecated = step->metaData.deprecated});
        }
        // Read before SetSteps replaces the list. The position is kept if it still exists: index 2
        // stays with three steps, but with two the first step is chosen.
        const int index = steps_->GetItemIndex();
        SetSteps(rows, index >= 0 && index < std::ssize(rows) ? index : 0);
    }

    // ShowStep is called directly, so method and grid follow even if setting the index raises no
    // SelectionChanged. An index of -1 leaves nothing chosen.
    void SetSteps(const EntitySummaries &rows, int index) {
        steps_->LoadSummaries(form_.GetDatabase(), EntityType::CoordOp, rows);
        steps_->SetItemIndex(index);
        ShowStep();
    }

    void ShowStep() {
        const CoordOp *step = Find(steps_->GetSelectedCode());
        const int methodCode = step ? step->methodCode : 0;
        // The list is emptied and then given just the method of this step, so the user finds no
        // other there.
        method_->LoadSummaries(form_.GetDatabase(), EntityType::CoordOpMethod, {});
        method_->IncludeEntry(methodCode);
        method_->SelectCode(methodCode);
        if (!step) {
            grid_->Clear();
        } else if (grid_->GetRows() != MakeParameterRows(*form_.GetDatabase(), methodCode, step->parmValues)) {
            grid_->ShowOperation(step->code, methodCode);
        }
    }

    // Offers operations that can follow the chain as it now stands in the controls, saved or not,
    // and appends the chosen one.
    void AddStep() {
        if (steps_->GetCount() >= MaxSteps) {
            ShowInformationBox("Maximum " + std::to_string(MaxSteps) + " steps allowed");
            return;
        }
        EPSG_DB &database = *form_.GetDatabase();
        // A temporary operation from the selected source CRS and the listed steps. It is used to
        // find the open end from which the candidates must go on, and isn't stored.
        CoordOp chain;
        chain.sourceCRS = database.DAO<CoordRefSys>().GetByCode(sourceCRS_->GetSelectedCode());
        chain.steps = GetSteps();
        EntitySummaries candidates;
        database.DAO<CoordOp>().GetStepCandidates(GetOpenEndCode(chain), candidates, true);
        // As a step of itself it would never end.
        std::erase_if(candidates,
                      [this](const EntitySummary &row) { return row.code == form_.GetEntity()->GetCode(); });
        std::vector<std::string> names;
        for (const EntitySummary &candidate : candidates) {
            names.push_back(candidate.name);
        }
        // exec() runs an event loop in which the form can be deleted, and the dialog as its child
        // with it. The QPointer then turns null, and nothing of this object may be touched after
        // that.
        const QPointer<TListDialog> dialog = new TListDialog(&form_, "Add New Step", names);
        const bool accepted = dialog->exec() == QDialog::Accepted;
        if (!dialog) { // and the editor with it
            return;
        }
        dialog->deleteLater();
        // The form may have survived while its record did not, so the entity is asked for again
        // before the list changes.
        if (accepted && form_.GetEntity()) {
            EntitySummaries rows = steps_->GetSummaries();
            // The names were filled in the order of the candidates, so the index in the dialog is
            // also the index here.
            rows.push_back(candidates[static_cast<std::size_t>(dialog->SelectedIndex)]);
            // The count is still that of the old list, which is the index of the new step: with
            // three steps before, the added one has index 3.
            SetSteps(rows, steps_->GetCount());
        }
    }

    // Takes steps from the end alone, so the remaining ones still join. Of three steps two remain
    // and index 1 is chosen; after the last deletion the index is -1 and the grid is cleared.
    void DeleteStep() {
        if (EntitySummaries rows = steps_->GetSummaries(); !rows.empty()) {
            rows.pop_back();
            SetSteps(rows, static_cast<int>(rows.size()) - 1);
        }
    }

    RecordForm &form_;
    // Read by AddStep at the click, so the list must live as long as this object; both belong to
    // the form.
    const EntityCombo *sourceCRS_;
    EntityCombo *steps_;
    EntityCombo *method_;
    ParameterGrid *grid_;
};

/// A long text whose beginning is shown, and the whole on request.
void AddFoldedText(RecordForm &form, const std::string &name, std::string CoordOpMethodRow::*member) {
    // The name serves for the controls and the label: "Formula" gives the button
    // "FormulaDropDown", the text "Formula" and the label "Formula:".
    auto *button = Named<QToolButton>((name + "DropDown").c_str());
    button->setCheckable(true);
    button->setAutoRaise(true);
    button->setArrowType(Qt::RightArrow);
    button->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    button->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    auto *whole = Named<QPlainTextEdit>(name.c_str());
    whole->setMinimumHeight(12 * whole->fontMetrics().lineSpacing());
    form.AddRow((name + ":").c_str(), button).show = [=](const Entity &entity) {
        const std::string &text = static_cast<const CoordOpMethod &>(entity).*member;
        // Line breaks are folded into blanks to fit the button. An ampersand is doubled because a
        // button would take a single one as the mark of a shortcut key.
        button->setText(q(Utils::TruncateText(text, 50, true)).simplified().replace("&", "&&"));
        button->setEnabled(!text.empty());
        whole->setPlainText(q(text));
    };
    // The field has no show function, as the row above fills both controls. It has no write
    // function either, so the form makes the text read-only.
    form.AddRow(nullptr, whole).isShown = [button] { return button->isChecked(); };
    QObject::connect(button, &QToolButton::toggled, &form, [&form, button](bool unfolded) {
        button->setArrowType(unfolded ? Qt::DownArrow : Qt::RightArrow);
        // The form follows lists and line edits by itself but not this button, so the row would
        // not appear without this call.
        form.Update();
    });
}

void AddMethodParameters(RecordForm &form) {
    auto *grid = Named<StringGrid>("ParmGrid", 4);
    grid->AddColumn("Order", 50);
    grid->AddColumn("Code", 50);
    grid->AddColumn("Type", 150);
    grid->AddColumn("Sign Reversal", 100);
    grid->SetStretchColumn(2);
    grid->DisableEditing();
    grid->SetRowSelect(true, false);
    AddGridRow(form, grid).show = [grid](const Entity &entity) {
        const auto &parameters = static_cast<const CoordOpMethod &>(entity).parameters;
        // Row 0 is left to the headings. Five parameters need six rows; with none there are still
        // two, and the second is cleared so that no old parameter stays in it.
        grid->SetRowCount(std::max(2, 1 + static_cast<int>(parameters.size())));
        grid->ClearRow(1);
        for (int row = 1; const CoordOpParm &parameter : parameters) {
            grid->SetRowTexts(row, std::to_string(row), parameter.GetCodeText(), parameter.name,
                              parameter.signReversal ? "Yes" : "No");
            ++row;
        }
    };
    if (form.IsEmbedded()) {
        return;
    }
    const auto showParameter = [&form, grid] {
        // The code is read back from the second column of the selected row. An empty cell gives 0.
        form.ShowDetails(EntityType::CoordOpParm, q(grid->GetCell(1, grid->GetSelectedRow())).toInt());
    };
    grid->setContextMenuPolicy(Qt::ActionsContextMenu);
    QObject::connect(grid->addAction("Parameter Type Details"), &QAction::triggered, grid, showParameter);
    QObject::connect(grid, &QTableView::doubleClicked, grid, showParameter);
}

} // namespace

void DescribeCoordOp(RecordForm &form) {
    form.Caption = OperationCaption;
    form.AddIdentification();
    form.AddText("Type", "Type:", Shown<CoordOp>([](const CoordOp &operation) {
                     return std::string(CoordOpTypeName(operation.type));
                 }));
    const CoordOp &operation = *form.Get<CoordOp>();
    // A conversion can do without CRSs, yet the rows are shown if either code is set, so that a
    // stored reference can be seen. In that case they aren't required.
    const bool needsCRSs = operation.type != CoordOpType::Conversion;
    const EntityCombo *sourceCRS = nullptr;
    if (needsCRSs || operation.sourceCRSCode != 0 || operation.targetCRSCode != 0) {
        const auto addEnd = [&](const std::string &end, int CoordOpRow::*code, CRSSearchKind ofBinGrid) {
            RecordField &field =
                form.AddLookup((end + "CRS").c_str(), (end + " CRS:").c_str(), code, EntityType::CoordRefSys);
            field.isRequired = [needsCRSs] { return needsCRSs; };
            form.AddCRSSearch(field, ("Select" + end + "CRSButton").c_str(),
                              "Select " + end + " Coordinate Reference System", [&form, ofBinGrid] {
                                  // Looked up by name at the click because the Method list is
                                  // created further down, after these fields. Both kinds of
                                  // operation forms name theirs "Method".
                                  const int method = form.findChild<EntityCombo *>("Method")->GetSelectedCode();
                                  return IsBinGridMethod(method) ? ofBinGrid : CRSSearchKind::Geographic;
                              });
            return static_cast<EntityCombo *>(field.control);
        };
        sourceCRS = addEnd("Source", &CoordOpRow::sourceCRSCode, CRSSearchKind::Projected);
        addEnd("Target", &CoordOpRow::targetCRSCode, CRSSearchKind::Engineering);
    }
    form.AddText("Version", "Version:", &CoordOpRow::transformationVersion, 24);
    AddExtentField<CoordOp>(form);
    AddScopeField<CoordOp>(form);
    form.AddMetaData();
    if (operation.IsConcatenated()) {
        // The source list exists here, since an operation that is not a conversion gets both CRS
        // rows. The form owns the new object.
        new StepFields(form, sourceCRS);
        // The codes of the draft are turned into CRS objects for FindGap, so the check uses the
        // ends just chosen and not those of the stored record.
        form.CheckDraft = [&form](const Entity &draft) {
            const auto &edited = static_cast<const CoordOp &>(draft);
            CoordOp chain;
            chain.sourceCRS = form.GetDatabase()->DAO<CoordRefSys>().GetByCode(edited.sourceCRSCode);
            chain.targetCRS = form.GetDatabase()->DAO<CoordRefSys>().GetByCode(edited.targetCRSCode);
            chain.steps = edited.steps;
            return FindGap(chain);
        };
    } else {
        AddMethodAndValues(form);
    }
}

void DescribeCoordOpMethod(RecordForm &form) {
    form.SetCaption("Coord Operation Method: ");
    form.MakeViewer();
    form.AddIdentification();
    // The stored value is used as index, so 0 must be "No" and 1 "Yes".
    constexpr std::string_view NoYes[] = {"No", "Yes"};
    form.AddChoice("Reversible", "Reversible:", &CoordOpMethodRow::reversible, NoYes);
    AddFoldedText(form, "Formula", &CoordOpMethodRow::formula);
    AddFoldedText(form, "Example", &CoordOpMethodRow::example);
    form.AddMetaData();
    AddMethodParameters(form);
}

void DescribeCoordOpParm(RecordForm &form) {
    // The caption is fixed and leaves the name to the identification fields.
    form.Caption = [](const Entity &) { return "Parameter Details"; };
    form.MakeViewer();
    form.AddIdentification();
    form.AddMemo("Description", "Description:", &CoordOpParmRow::description);
    form.AddMetaData();
}

} // namespace Gui
