/*
 * Lays out the edit forms for coordinate reference systems, coordinate systems, axes and axis
 * names by adding fields to a RecordForm and hanging callbacks on them. In the CRS form the type
 * box steers the rest: its index decides which component codes are shown and which coordinate
 * systems are offered, and after a type change the codes that no longer apply are zeroed in the
 * draft. The callbacks outlive the functions that set them, so they hold form fields by reference
 * and widgets by copied pointer.
 */
#include "epsg/database/epsg_db.h"
#include "epsg_gui/lists/entity_lists.h"
#include "epsg_gui/records/record_descriptions.h"
#include "foundation/text/string_utils.h"
#include "gui/base/control_values.h"
#include "gui/base/named.h"

using namespace Domain::EPSG;

namespace Gui {

namespace {

// The codes that define a CRS record. Both the visibility of the lookups and the clearing of
// leftover codes go by this, which keeps the two in step.
enum class CRSParts { SystemAndDatum, SystemAndProjection, TwoCRSs };

// Kinds that aren't tested for, such as the vertical and geographic ones, fall through to a system
// with a datum.
CRSParts PartsOf(CRSKind kind) {
    return kind == CRSKind::Compound                                ? CRSParts::TwoCRSs
           : kind == CRSKind::Projected || kind == CRSKind::Derived ? CRSParts::SystemAndProjection
                                                                    : CRSParts::SystemAndDatum;
}

// Kinds without a case of their own, such as Derived, get `None`. For Compound the field is hidden
// anyway.
CannedFilter CoordSysFilter(CRSKind kind) {
    switch (kind) {
    case CRSKind::Geographic2D:
        return CannedFilter::EllipsoidalCoordSys2D;
    case CRSKind::Geographic3D:
        return CannedFilter::EllipsoidalCoordSys3D;
    case CRSKind::Projected:
        return CannedFilter::CartesianCoordSys2D;
    case CRSKind::Vertical:
        return CannedFilter::VerticalCoordSys;
    default:
        return CannedFilter::None;
    }
}

// Goes by the kind already in `crs`. A projected CRS turned compound loses its datum, base CRS,
// projection and coordinate system codes and keeps the horizontal and vertical ones; turned
// geographic, it loses base CRS and projection but keeps coordinate system and datum.
void ClearUnusedParts(CoordRefSys &crs) {
    const CRSParts parts = PartsOf(crs.kind);
    if (parts != CRSParts::SystemAndDatum) {
        crs.datumCode = 0;
    }
    if (parts != CRSParts::SystemAndProjection) {
        crs.baseCRSCode = crs.projectionCode = 0;
    }
    if (parts == CRSParts::TwoCRSs) {
        crs.coordSysCode = 0;
    } else {
        crs.horizontalCRSCode = crs.verticalCRSCode = 0;
    }
}

void AddTransformations(RecordForm &form) {
    auto *list = Named<EntityList>("Transformations");
    // The list's own size hint is ignored, so its contents don't stretch the form; five text lines
    // remain as the minimum height.
    list->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
    list->setMinimumHeight(5 * list->fontMetrics().lineSpacing());
    list->setToolTip(form.IsEmbedded() ? "" : "Double click on item to show details");
    RecordField &field = form.AddRow("Transformations:", list);
    // Asks the form's entity and not the type box, unlike the visibility of the lookups in
    // `DescribeCRS`.
    field.isShown = [&form] {
        return !form.Get<CoordRefSys>()->IsProjected() && !form.Get<CoordRefSys>()->IsCompound();
    };
    // For a CRS whose row is hidden the query is skipped and an empty list is loaded.
    field.refill = [&form, &field, list](const DatabaseWatcher::Change &) {
        EntitySummaries operations;
        if (field.isShown()) {
            form.GetDatabase()->DAO<CoordOp>().GetSummariesForCRS(form.GetEntity()->GetCode(), operations, true);
        }
        list->LoadSummaries(form.GetDatabase(), EntityType::CoordOp, std::move(operations));
    };
    QObject::connect(list, &QListView::doubleClicked, &form,
                     [&form, list] { form.ShowDetails(EntityType::CoordOp, list->GetSelectedCode()); });
}

// Reads like the plain member but trims on writing, so " E " is stored as "E".
Member<std::string> Trimmed(std::string CoordAxisRow::*text) {
    return {Member<std::string>(text).get,
            [text](RecordDraft &draft, const std::string &value) { draft.As<CoordAxis>().*text = Utils::Trim(value); }};
}

} // namespace

void DescribeCRS(RecordForm &form) {
    form.SetCaption("Coordinate Ref Sys: ");
    form.AddIdentification();
    RecordField &type = form.AddChoice("Type", "Type:", &CoordRefSysRow::kind, CRSKindNames()).Required();
    auto *typeList = static_cast<QComboBox *>(type.control);
    // The index is cast straight to the enum, so `CRSKindNames()` has to list the names in the
    // order of `CRSKind`, starting at 0.
    const auto kind = [typeList] { return static_cast<CRSKind>(typeList->currentIndex()); };
    AddExtentField<CoordRefSys>(form);

    RecordField &system = form.AddLookup("CoordSys", "Coordinate System:", &CoordRefSysRow::coordSysCode,
                                         EntityType::CoordSys, [kind] { return CoordSysFilter(kind()); });
    system.Required().isShown = [kind] { return PartsOf(kind()) != CRSParts::TwoCRSs; };
    // The filter depends on the kind, so the list is refilled when the user picks another one. Qt
    // doesn't emit `activated` when code sets the index.
    QObject::connect(typeList, &QComboBox::activated, &form, [&system] { system.refill({}); });
    // Adds a required lookup that is shown while the selected kind has the given parts. The
    // returned reference lets the caller attach a search button to the field.
    const auto addPart = [&](CRSParts parts, const char *name, const char *label, int CoordRefSysRow::*code,
                             EntityType partType, CannedFilter filter) -> RecordField & {
        RecordField &field = form.AddLookup(name, label, code, partType, [filter] { return filter; }).Required();
        field.isShown = [kind, parts] { return PartsOf(kind()) == parts; };
        return field;
    };
    addPart(CRSParts::SystemAndDatum, "Datum", "Datum:", &CoordRefSysRow::datumCode, EntityType::Datum,
            CannedFilter::None);
    form.AddCRSSearch(
        addPart(CRSParts::SystemAndProjection, "SourceCRS", "Base geographic CRS:", &CoordRefSysRow::baseCRSCode,
                EntityType::CoordRefSys, CannedFilter::GeographicCRS),
        "SelectSourceCRSButton", "Select Source Coordinate Reference System", [] { return CRSSearchKind::Geographic; });
    addPart(CRSParts::SystemAndProjection, "Projection", "Projection:", &CoordRefSysRow::projectionCode,
            EntityType::CoordOp, CannedFilter::Conversions);
    form.AddCRSSearch(addPart(CRSParts::TwoCRSs, "HCompoundCRS", "H. Compound CRS:", &CoordRefSysRow::horizontalCRSCode,
                              EntityType::CoordRefSys, CannedFilter::HorizontalOfCompound),
                      "SelectHCompoundCRSButton", "Select Horizontal Coordinate Reference System",
                      [] { return CRSSearchKind::ProjectedOrGeographic2D; });
    form.AddCRSSearch(addPart(CRSParts::TwoCRSs, "VCompoundCRS", "V. Compound CRS:", &CoordRefSysRow::verticalCRSCode,
                              EntityType::CoordRefSys, CannedFilter::VerticalOfCompound),
                      "SelectVCompoundCRSButton", "Select Vertical Coordinate Reference System",
                      [] { return CRSSearchKind::Vertical; });
    AddTransformations(form);
    AddScopeField<CoordRefSys>(form);
    form.AddMetaData();
    // Lookups that are now hidden may have left codes of the former kind in the draft. With the
    // type untouched, the codes stay as they are.
    form.OnWritten = [&type](RecordDraft &draft) {
        if (type.IsChanged()) {
            ClearUnusedParts(draft.As<CoordRefSys>());
        }
    };
}

void DescribeCoordSys(RecordForm &form) {
    form.SetCaption("Coord System: ");
    form.AddIdentification(RecordForm::NameBox::Memo);
    form.AddChoice("Type", "Type:", &CoordSysRow::type, CoordSysTypeNames()).Required();
    constexpr std::string_view Dimensions[] = {"1", "2", "3"};
    // The box counts from 0 and the dimension from 1: dimension 2 is shown as index 1, and index 1
    // is written back as 2.
    const Member<int> dimensionIndex(Shown<CoordSys>([](const CoordSys &system) { return system.dimension - 1; }).get,
                                     [](RecordDraft &draft, int index) { draft.As<CoordSys>().dimension = index + 1; });
    const auto *dimension = static_cast<QComboBox *>(
        form.AddChoice("Dimension", "Dimensions:", dimensionIndex, Dimensions).Required().control);
    int index = 0;
    for (const auto axis : {&CoordSys::axis1, &CoordSys::axis2, &CoordSys::axis3}) {
        const std::string number(Dimensions[index]);
        const auto code = [axis](const CoordSys &system) { return system.*axis ? (system.*axis)->code : 0; };
        // Follows the box, not the stored record: with "2" picked its index is 1, so axes 1 and 2
        // (indices 0 and 1) are required and axis 3 isn't. `index` is captured by value because it
        // moves on for the next axis.
        form.AddLookup(("Axis" + number).c_str(), ("Axis " + number + ":").c_str(), Shown<CoordSys>(code),
                       EntityType::CoordAxis)
            .isRequired = [dimension, index] { return dimension->currentIndex() >= index; };
        ++index;
    }
    form.AddMetaData();
}

void DescribeCoordAxis(RecordForm &form) {
    form.SetCaption("Coordinate Axis: ");
    // An axis refers to its name by the code of an axis name record, so the name box is left out
    // and a lookup takes its place.
    form.AddIdentification(RecordForm::NameBox::None);
    form.AddLookup("Name", "Name:", &CoordAxisRow::axisNameCode, EntityType::CoordAxisName).Required();
    form.AddText("Orientation", "Orientation:", Trimmed(&CoordAxisRow::orientation));
    form.AddText("Abbreviation", "Abbreviation:", Trimmed(&CoordAxisRow::abbreviation));
    form.AddLookup("UOM", "Unit of Measure:", &CoordAxisRow::uomCode, EntityType::UOM).Required();
    RecordField &order = form.AddNumber("Order", "Order:", &CoordAxisRow::order);
    // Replaces the field's writer. An empty box is written as 0; text that can't be parsed as an
    // integer returns the field's name as the error, and an empty return means success.
    order.write = [&order](RecordDraft &draft) {
        const std::string text = ControlTextTrimmed(order.control);
        return Utils::ParseInt(text.empty() ? "0" : text, draft.As<CoordAxis>().order) ? "" : "Order";
    };
}

void DescribeCoordAxisName(RecordForm &form) {
    form.SetCaption("Coordinate Axis Name: ");
    form.AddIdentification();
    form.AddMemo("Description", "Description:", &CoordAxisNameRow::description);
    form.AddMetaData();
}

} // namespace Gui
