/*
 * Gathers the definition of a new CRS in up to four steps and hands it to the manager as one set
 * of options. Most lines of the first step are entries of `parts_`, and that table decides when a
 * line is visible, what it lists and which option its choice fills. Changes of the type, the
 * projection method or the "New" box lead to Refresh, which brings the lists and the visible lines
 * in line with them. The two projection steps take part only when a projected CRS gets a new
 * projection.
 */
#include "epsg_gui/manager/new_crs_wizard.h"

#include "epsg/manager/crs_manager.h"
#include "epsg_gui/lists/parameter_grid.h"
#include "epsg_gui/pickers/entity_selection_frame.h"
#include "gui/base/control_values.h"
#include "gui/base/named.h"
#include "gui/controls/tag_combo.h"

#include <algorithm>

#include <QBoxLayout>
#include <QCheckBox>
#include <QLineEdit>
#include <QRadioButton>
#include <QToolButton>

using namespace Domain::EPSG;

namespace Gui {

namespace {

// The order here is the order in the list. Each entry is tagged with its kind, so rearranging the
// table doesn't change what a choice means.
constexpr std::pair<CRSKind, const char *> Kinds[] = {
    {CRSKind::Compound, "Compound"},          {CRSKind::Geographic2D, "Geographic 2D"},
    {CRSKind::Geographic3D, "Geographic 3D"}, {CRSKind::Projected, "Projected"},
    {CRSKind::Vertical, "Vertical"},          {CRSKind::Engineering, "Engineering"}};

// Projected kinds take the default. So do a compound CRS and a type not yet chosen, but for these
// Refresh hides the line, so the user doesn't see the list.
CannedFilter CoordinateSystemsOf(CRSKind kind) {
    switch (kind) {
    case CRSKind::Geographic2D:
        return CannedFilter::EllipsoidalCoordSys2D;
    case CRSKind::Geographic3D:
        return CannedFilter::EllipsoidalCoordSys3D;
    case CRSKind::Vertical:
        return CannedFilter::VerticalCoordSys;
    case CRSKind::Engineering:
        return CannedFilter::AffineCoordSys2D;
    default:
        return CannedFilter::CartesianCoordSys2D;
    }
}

} // namespace

// The builders run before the connections because they create the controls. Their order also fixes
// the step numbers: details are 0, the projection steps 1 and 2, the general information 3.
// UsesStep relies on these numbers, so a step inserted in between means changing it too.
NewCRSWizard::NewCRSWizard(const ManagerContext &context) : WizardPage(context, EntityType::CoordRefSys, "CRS", "CRS") {
    AddDetailsStep();
    AddProjectionSteps();
    CRSInfo = new GeneralInfoPanel("CRS", LabelWidth());
    AddStep("CRS General Information", CRSInfo);

    connect(CRSType, &QComboBox::currentIndexChanged, this, &NewCRSWizard::Refresh);
    connect(NewProjection, &QCheckBox::toggled, this, &NewCRSWizard::Refresh);
    connect(CRSProjectionMethod, &TEPSG_EntitySelectionFrame::EntityChanged, this, &NewCRSWizard::Refresh);
    Reset();
}

void NewCRSWizard::AddDetailsStep() {
    CRSType = Named<TagCombo>("CRSType");
    CRSType->DisableWheel();
    for (const auto &[kind, text] : Kinds) {
        CRSType->AddItem(text, static_cast<int>(kind));
    }
    legend_ = MakeDatabaseLegend("CRSDetailsDBImagePanel");
    QBoxLayout *layout = AddStep("CRS Details");
    layout->addWidget(MakeLabelledRow("CRS name:", LabelWidth(), Name));
    layout->addWidget(MakeLabelledRow("CRS type:", LabelWidth(), CRSType));
    layout->addWidget(legend_, 0, Qt::AlignRight);

    // Creates a line and its table entry together, so a new part needs just one call here. The
    // last argument is a pointer to a member of CRSOptions: the choice in the "Vertical datum:"
    // line, for example, is shown for vertical CRSs and ends up in `verticalDatum`.
    const auto add = [&](const char *name, EntityType type, const char *label, std::vector<CRSKind> kinds,
                         CannedFilter filter, EntitySource CRSOptions::*option) {
        auto *row = new TEPSG_EntitySelectionFrame(name, type, label, LabelWidth());
        layout->addWidget(row);
        parts_.push_back({row, std::move(kinds), filter, option});
        return row;
    };
    HCompoundCRS = add("HCompoundCRS", EntityType::CoordRefSys, "H. Compound CRS:", {CRSKind::Compound},
                       CannedFilter::HorizontalOfCompound, &CRSOptions::horizontalCRS);
    VCompoundCRS = add("VCompoundCRS", EntityType::CoordRefSys, "V. Compound CRS:", {CRSKind::Compound},
                       CannedFilter::VerticalOfCompound, &CRSOptions::verticalCRS);
    GeodeticDatum =
        add("GeodeticDatum", EntityType::Datum, "Geodetic datum:", {CRSKind::Geographic2D, CRSKind::Geographic3D},
            CannedFilter::GeodeticDatums, &CRSOptions::geodeticDatum);
    VerticalDatum = add("VerticalDatum", EntityType::Datum, "Vertical datum:", {CRSKind::Vertical},
                        CannedFilter::VerticalDatums, &CRSOptions::verticalDatum);
    EngineeringDatum = add("EngineeringDatum", EntityType::Datum, "Engineering datum:", {CRSKind::Engineering},
                           CannedFilter::EngineeringDatums, &CRSOptions::engineeringDatum);
    BaseGeographicCRS = add("BaseGeographicCRS", EntityType::CoordRefSys, "Base geographic CRS:", {CRSKind::Projected},
                            CannedFilter::GeographicCRS, &CRSOptions::baseCRS);
    Projection = add("Projection", EntityType::CoordOp, "Projection:", {CRSKind::Projected}, CannedFilter::Conversions,
                     &CRSOptions::projection);
    HCompoundCRS->SetCRSSearch("Select Horizontal Coordinate Reference System", CRSSearchKind::ProjectedOrGeographic2D);
    VCompoundCRS->SetCRSSearch("Select Vertical Coordinate Reference System", CRSSearchKind::Vertical);
    BaseGeographicCRS->SetCRSSearch("Select Base Geographic Coordinate Reference System", CRSSearchKind::Geographic);
    Projection->SetCoordOpSearch("Select Projection", CoordOpSearchKind::Conversion);
    NewProjection = Named<QCheckBox>("NewProjection", "New");
    // The cast holds only while the frame is laid out by a box layout. Index 1 puts the check box
    // right after the first item of the line.
    static_cast<QBoxLayout *>(Projection->layout())->insertWidget(1, NewProjection);
    // The check box is created after the lines around it, so its place in the tab order is set by
    // hand: after the last line's database buttons and before the projection controls.
    setTabOrder(BaseGeographicCRS->EntityDB->GetButton(EPSGDatabaseKind::Working), NewProjection);

    CoordinateSystem =
        new TEPSG_EntitySelectionFrame("CoordinateSystem", EntityType::CoordSys, "Coordinate system:", LabelWidth());
    // This line isn't in `parts_` because its filter depends on the kind and several kinds use it.
    // Refresh fills it from the target database, so there is no database to choose here.
    CoordinateSystem->HideDatabases(true);
    layout->addWidget(CoordinateSystem);
    layout->addStretch(1);
}

void NewCRSWizard::AddProjectionSteps() {
    CRSProjectionName = Named<QLineEdit>("CRSProjectionName");
    CRSProjectionMethod = new TEPSG_EntitySelectionFrame("CRSProjectionMethod", EntityType::CoordOpMethod,
                                                         "Projection method:", LabelWidth());
    CRSProjectionMethod->HideDatabases(false);
    CRSProjectionMethodParameters = Named<ParameterGrid>("CRSProjectionMethodParameters", ParameterGrid::Use::Wizard);
    QBoxLayout *layout = AddStep("Projection Details");
    layout->addWidget(MakeLabelledRow("Projection name:", LabelWidth(), CRSProjectionName));
    layout->addWidget(CRSProjectionMethod);
    layout->addWidget(MakeLabelledRow("Projection parameters:", LabelWidth(), CRSProjectionMethodParameters), 1);

    ProjectionInfo = new GeneralInfoPanel("CRSProjection", LabelWidth());
    AddStep("Projection General Information", ProjectionInfo);
}

CRSKind NewCRSWizard::GetKind() const { return static_cast<CRSKind>(CRSType->GetSelectedTag()); }

// A kind that no entry names, such as an unknown one, has no parts, so all these lines are hidden
// until a type is chosen.
bool NewCRSWizard::HasPart(const Part &part) const { return std::ranges::count(part.kinds, GetKind()) > 0; }

// Code 0 stands for no choice. The databases are handed to the lines again as well, since the set
// in the context may differ from the one used before. A new projection is the default, so a
// projected CRS starts with the projection steps in use.
void NewCRSWizard::ResetControls() {
    for (const Part &part : parts_) {
        part.row->EntityDB->SetDatabases(context_.databases);
        part.row->SelectCode(0);
    }
    CoordinateSystem->SelectCode(0);
    CRSProjectionName->clear();
    CRSProjectionMethod->SelectCode(0);
    ProjectionInfo->Reset(context_.databases);
    CRSInfo->Reset(context_.databases);
    CRSType->SetItemIndex(-1);
    NewProjection->setChecked(true);
}

void NewCRSWizard::Refresh() {
    // Hidden lines too: they have to learn that their entry is gone.
    for (const Part &part : parts_) {
        part.row->SearchShowsDeprecated = context_.showDeprecated;
        part.row->SetFilter(context_.ListFilter(part.filter));
        part.row->setVisible(HasPart(part));
    }
    SetControlsEnabled({Projection->Entity, Projection->EntitySelectButton, Projection->EntityDB},
                       !NewProjection->isChecked());
    // The button and the placeholder are set only while the box is checked; otherwise both are
    // left to the frame itself.
    if (NewProjection->isChecked()) {
        Projection->EntityDisplayButton->setEnabled(false);
        Projection->Entity->setPlaceholderText("Defined in the next step");
    }
    // The filter follows the kind, so switching from Geographic 2D to Vertical replaces the
    // ellipsoidal systems with vertical ones. A compound CRS takes its axes from its two
    // components and therefore shows no line of its own.
    CoordinateSystem->Load(GetTarget(), EntityType::CoordSys, context_.ListFilter(CoordinateSystemsOf(GetKind())));
    CoordinateSystem->setVisible(GetKind() != CRSKind::Unknown && GetKind() != CRSKind::Compound);
    legend_->setVisible(GetKind() != CRSKind::Unknown);

    // The method list is loaded before the grid asks for the selected code, and the grid gets its
    // database before the method, so both work on the current target.
    CRSProjectionMethod->Load(GetTarget(), EntityType::CoordOpMethod,
                              context_.ListFilter(CannedFilter::SupportedProjectionMethods));
    CRSProjectionMethodParameters->SetDB(GetTarget());
    CRSProjectionMethodParameters->ShowMethod(CRSProjectionMethod->GetSelectedCode());
    ProjectionInfo->Extent->SetFilter(context_.ListFilter());
    CRSInfo->Extent->SetFilter(context_.ListFilter());
}

// Steps 0 and 3 apply to every CRS. For a Geographic 2D one the wizard thus goes from the details
// straight to the general information, while Projected with "New" checked goes through all four.
bool NewCRSWizard::UsesStep(int step) const {
    return (step != 1 && step != 2) || (GetKind() == CRSKind::Projected && NewProjection->isChecked());
}

CRSOptions NewCRSWizard::GetCRSOptions() const {
    CRSOptions options;
    options.name = ControlTextTrimmed(Name);
    CRSInfo->WriteTo(options.extent, options.scope, options.metaData);
    // Without a kind there is no telling which parts count, so only the name and the general
    // information are filled in.
    if (GetKind() == CRSKind::Unknown) {
        return options;
    }
    options.kind = GetKind();
    // A hidden line can still hold a choice from a type selected earlier. Taking only the parts of
    // the current kind keeps it out: a geodetic datum picked for Geographic 2D isn't passed on
    // after a switch to Vertical.
    for (const Part &part : parts_) {
        if (HasPart(part)) {
            TakeChoice(part.row, options.*part.option);
        }
    }
    TakeChoice(CoordinateSystem, options.coordinateSystem);
    // Uses the same test as the wizard's steps, so projection details are passed on exactly when
    // the user was meant to fill them in.
    options.newProjection = UsesStep(1);
    if (options.newProjection) {
        ProjectionOptions &projection = options.projectionOptions;
        projection.name = ControlTextTrimmed(CRSProjectionName);
        TakeChoice(CRSProjectionMethod, projection.method);
        projection.parameters = CRSProjectionMethodParameters->GetParameterValues();
        ProjectionInfo->WriteTo(projection.extent, projection.scope, projection.metaData);
    }
    return options;
}

// Nothing is checked on this side; the manager's verdict is returned as it is.
bool NewCRSWizard::Save(EPSG_DB &target) {
    CRSOptions options = GetCRSOptions();
    return context_.manager.SaveNewCRS(target, options);
}

} // namespace Gui
