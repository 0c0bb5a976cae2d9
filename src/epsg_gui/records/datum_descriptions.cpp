/*
 * Lays out the edit forms for datums, ellipsoids, prime meridians and units of measure, and adds
 * the rules that tie their fields together. While the user edits, callbacks read the controls to
 * show, require, lock or relabel fields; on saving, writers fill a draft and `OnWritten`
 * reconciles values that depend on one another. For a datum the type steers this; for an ellipsoid
 * it is which of the axes and the flattening are given and which are computed.
 */
#include "epsg/database/epsg_db.h"
#include "epsg_gui/lists/entity_lists.h"
#include "epsg_gui/records/record_descriptions.h"
#include "foundation/text/number_text.h"
#include "gui/base/control_values.h"
#include "gui/base/named.h"
#include "gui/base/text.h"

#include <QBoxLayout>
#include <QLabel>
#include <QToolButton>

using namespace Domain::EPSG;

namespace Gui {

namespace {

// Ensembles count as having one, though `DescribeDatum` doesn't require it of them.
bool HasEllipsoid(DatumType type) { return type != DatumType::Vertical && type != DatumType::Engineering; }

// Gives 0, the code for none, when the content is empty or isn't a number.
int CodeIn(const RecordField &lookup) { return lookup.GetContent().toInt(); }

// Empty and unreadable text both give 0, so a caller that must tell them apart has to look at the
// text itself, as the epoch's writer does.
double NumberIn(const RecordField &field) { return ParseTypedNumber(ControlTextTrimmed(field.control)).value_or(0); }

/// The publication date, or the frame epoch of a dynamic datum.
RecordField &AddEpoch(RecordForm &form) {
    RecordField &field =
        form.AddText("PublicationDate",
                     "Publication Date:", Shown<Datum>([](const Datum &datum) { return datum.GetEpochText(false); }));
    // Goes by the type in the draft, which therefore has to be written before this field. For a
    // dynamic datum "2010.5" is stored as frame epoch 2010.5 and an empty box as 0, while
    // unreadable text is reported under the field's name; the publication date isn't touched.
    field.write = [&field](RecordDraft &draft) {
        Datum &datum = draft.As<Datum>();
        const std::string text = ControlTextTrimmed(field.control);
        if (datum.type == DatumType::DynamicGeodetic) {
            datum.frameReferenceEpoch = NumberIn(field);
            return text.empty() || ParseTypedNumber(text) ? "" : "Frame Epoch";
        }
        datum.publicationDate = text;
        if (text.empty()) {
            datum.realizationEpoch.clear(); // it would be shown instead
        }
        return "";
    };
    return field;
}

/// With a star while it is computed from the other two.
RecordField &AddEllipsoidValue(RecordForm &form, const char *name, const char *label, double EllipsoidRow::*value,
                               const char *starName, bool EllipsoidConstants::*isDerived) {
    RecordField &field = form.AddNumber(name, label, value, RecordForm::Zero::Blank);
    auto *star = Named<QLabel>(starName);
    // Fixed, so that the row keeps its layout whether or not the star is there.
    star->setFixedWidth(star->fontMetrics().height() + 9);
    field.row->addWidget(star);
    // Wraps the field's former `show`, which is copied into the capture before being replaced. The
    // constants are computed first, and on the form's own ellipsoid because the argument is const.
    // With the semi-major axis and inverse flattening given, the star goes to the semi-minor axis.
    field.show = [&form, star, isDerived, show = field.show](const Entity &) {
        Ellipsoid &ellipsoid = *form.Get<Ellipsoid>();
        const bool computed = ellipsoid.ComputeConstants();
        star->setText(computed && ellipsoid.constants.*isDerived ? "*" : "");
        show(ellipsoid);
    };
    return field;
}

} // namespace

void DescribeDatum(RecordForm &form) {
    form.Caption = [](const Entity &entity) {
        const QString type = q(DatumTypeName(static_cast<const Datum &>(entity).type));
        return s(type.left(1).toUpper() + type.mid(1)) + " Datum: " + entity.GetName();
    };
    form.AddIdentification();
    RecordField &typeField = form.AddChoice("Type", "Type:", &DatumRow::type, DatumTypeNames());
    const auto type = [list = static_cast<QComboBox *>(typeField.control)] { return DatumType(list->currentIndex()); };
    RecordField &origin = form.AddMemo("Origin", "Origin:", &DatumRow::originDescription);
    RecordField &epoch = AddEpoch(form);
    RecordField &ellipsoid = form.AddLookup("Ellipsoid", "Ellipsoid:", &DatumRow::ellipsoidCode, EntityType::Ellipsoid);
    RecordField &meridian =
        form.AddLookup("PrimeMeridian", "Prime Meridian:", &DatumRow::primeMeridianCode, EntityType::PrimeMeridian);
    AddExtentField<Datum>(form).Required();
    // Read once while the form is built: it decides whether there is an anchor epoch row, and
    // `OnUpdate` keeps a copy for the label.
    const EPSG_DataModel model = form.GetDatabase()->GetDataModel();
    if (model == EPSG_DataModel::V11) {
        form.AddNumber("AnchorEpoch", "Anchor Epoch:", &DatumRow::anchorEpoch, RecordForm::Zero::Blank);
    }
    form.AddMetaData();

    for (RecordField *field : {&ellipsoid, &meridian}) {
        field->isShown = [type] { return HasEllipsoid(type()); };
        field->isRequired = [type] { return type() != DatumType::Ensemble; };
    }
    for (RecordField *field : {&origin, &epoch, &ellipsoid, &meridian}) { // an ensemble shows its first member's
        // An ensemble without members stays editable. The type is tested first, so other datums
        // cost no database query.
        field->isLocked = [&form, type] {
            return type() == DatumType::Ensemble &&
                   form.GetDatabase()->DAO<DatumEnsembleMember>().HasMembers(form.GetEntity()->GetCode());
        };
    }
    // The dynamic type takes precedence over the data model, in line with the writer, which stores
    // a frame epoch for that type in any model.
    form.OnUpdate = [&epoch, type, model] {
        epoch.label->setText(type() == DatumType::DynamicGeodetic ? "Frame Epoch:"
                             : model == EPSG_DataModel::V9        ? "Realization Epoch:"
                                                                  : "Publication Date:");
    };
    // After a type change both codes are set afresh: from the boxes, or to 0 for vertical and
    // engineering datums, whose lookups are hidden and may hold old codes.
    form.OnWritten = [&](RecordDraft &draft) {
        if (Datum &datum = draft.As<Datum>(); typeField.IsChanged()) {
            datum.ellipsoidCode = HasEllipsoid(datum.type) ? CodeIn(ellipsoid) : 0;
            datum.primeMeridianCode = HasEllipsoid(datum.type) ? CodeIn(meridian) : 0;
        }
    };
}

void DescribeEllipsoid(RecordForm &form) {
    form.SetCaption("Ellipsoid: ");
    form.AddIdentification();
    RecordField &major = AddEllipsoidValue(form, "SMA", "Semi-major Axis:", &EllipsoidRow::semiMajorAxis, "Comp_a",
                                           &EllipsoidConstants::semiMajorAxisDerived);
    RecordField &flattening =
        AddEllipsoidValue(form, "InvFlattening", "Inv. Flattening:", &EllipsoidRow::inverseFlattening, "Comp_f",
                          &EllipsoidConstants::inverseFlatteningDerived);
    RecordField &minor = AddEllipsoidValue(form, "SMinA", "Semi-minor Axis:", &EllipsoidRow::semiMinorAxis, "Comp_b",
                                           &EllipsoidConstants::semiMinorAxisDerived);
    form.AddRow("", new QLabel("* computed"));
    form.AddLookup("UOM", "Unit of Measure:", &EllipsoidRow::uomCode, EntityType::UOM).Required();
    form.AddMetaData();

    major.Required();
    // One of the two shape values is enough, so the flattening may stay empty while the semi-minor
    // axis has text.
    flattening.isRequired = [&minor] { return minor.GetContent().trimmed().isEmpty(); };
    form.OnWritten = [&](RecordDraft &draft) {
        // With none of the three edited, the stored values stay exactly as they are.
        if (!major.IsChanged() && !flattening.IsChanged() && !minor.IsChanged()) {
            return;
        }
        Ellipsoid &ellipsoid = draft.As<Ellipsoid>();
        // A computed value counts as given when the one that it came from has been emptied.
        if (ellipsoid.semiMajorAxis == 0) {
            ellipsoid.semiMajorAxis = NumberIn(major);
        }
        // Say 1000 and inverse flattening 10 were given, so 900 was computed as the semi-minor
        // axis. If the user empties the flattening, both members are 0 here, and the 900 still in
        // its box becomes the stored value.
        if (ellipsoid.inverseFlattening == 0 && ellipsoid.semiMinorAxis == 0) {
            ellipsoid.inverseFlattening = NumberIn(flattening);
            ellipsoid.semiMinorAxis = NumberIn(minor);
        }
        // The inverse flattening wins when both are given, so that one shape value is stored and
        // the other can be derived: of 10 and 800, the 10 is kept.
        if (ellipsoid.inverseFlattening != 0) {
            ellipsoid.semiMinorAxis = 0;
        }
    };
    // Judges values that are already stored, so its message is a warning and doesn't hold back the
    // save.
    form.CheckSaved = [&form] {
        return form.Get<Ellipsoid>()->ComputeConstants()
                   ? ""
                   : "The values are stored, but make no ellipsoid. It takes a unit, the semi-major axis, and the "
                     "inverse flattening or a semi-minor axis that isn't longer.";
    };
}

void DescribePrimeMeridian(RecordForm &form) {
    form.SetCaption("Prime Meridian: ");
    form.AddIdentification();
    // A longitude of 0 is a real value, that of Greenwich itself, so blanking zeros isn't asked
    // for as it is for the ellipsoid.
    form.AddNumber("GLon", "Greenwich Longitude:", &PrimeMeridianRow::greenwichLongitude);
    form.AddLookup("UOM", "Unit of Measure:", &PrimeMeridianRow::uomCode, EntityType::UOM).Required();
    form.AddMetaData();
}

void DescribeUOM(RecordForm &form) {
    form.SetCaption("Unit of Measure: ");
    form.AddIdentification();
    form.AddChoice("Type", "Type:", &UOMRow::type, UOMTypeNames()).Required();
    RecordField &target = form.AddLookup("Target", "Target:", &UOMRow::targetUOMCode, EntityType::UOM).Required();
    RecordField &factorB = form.AddNumber("FactorB", "Factor B:", &UOMRow::factorB).Required();
    RecordField &factorC = form.AddNumber("FactorC", "Factor C:", &UOMRow::factorC).Required();
    auto *conversion = Named<QLabel>("Conversion");
    form.AddRow("Conversion to Target:", conversion);
    form.AddMetaData();
    // Works from the boxes as they stand: B 1 and C 4 give 0.25. An empty, unreadable or zero
    // factor blanks the result, which also avoids dividing by zero. `conversion` is a local
    // pointer and has to be copied, whereas the captured references name fields that aren't
    // locals.
    form.OnUpdate = [&, conversion] {
        const double b = NumberIn(factorB);
        const double c = NumberIn(factorC);
        conversion->setText(b == 0 || c == 0 ? "" : q(Utils::FormatGeneral(b / c)));
        // Looked up by object name, and may be absent. It is hidden for a unit that is its own
        // target, where it would lead back to the same record.
        if (auto *details = form.findChild<QToolButton *>("TargetBtn")) {
            details->setHidden(CodeIn(target) == form.GetEntity()->GetCode());
        }
    };
}

} // namespace Gui
