/*
 * Takes an entity of the dataset and a header record of the same kind, and passes their fields in
 * pairs, the dataset's value first, to `tests_` with a label and the key of the compared column. A
 * header refers to other records by its own unit, CRS and transformation numbers, so `mapped_`
 * turns these into entities before codes are compared. Whatever a record refers to must therefore
 * be in `mapped_` before its `Compare` runs, units above all, as the numeric values are converted
 * with them. Values under different units go through `IsSameValue` first, and `CompareUnit` then
 * looks at equal numbers under unequal units.
 */
#include "px11/mapping/record_comparisons.h"

#include "epsg/entities/same_value.h"

#include <algorithm>
#include <cmath>

namespace Domain::Px11 {

namespace {

using namespace EPSG;
using Column = HistoryColumn;

// This key needs two codes where the others here have one: the operation is part of what
// identifies a parameter value.
ValueKey KeyOf(const CoordOpParmVal &value, Column column) { return {column, value.code, value.operationCode}; }

/// The dataset has added words to these two names, and each realisation has its own.
bool NameSameFrame(std::string_view a, std::string_view b) {
    // Both names must begin with the same entry, so "World Geodetic System 1984 (G1762)" and
    // "World Geodetic System 1984 ensemble" pass, while one name of each frame doesn't. The match
    // is exact in case and spelling; a name such as "WGS 84" goes on to the ordinary name test.
    constexpr std::string_view Frames[] = {"European Terrestrial Reference System 1989", "World Geodetic System 1984"};
    return std::ranges::any_of(Frames, [&](auto frame) { return a.starts_with(frame) && b.starts_with(frame); });
}

} // namespace

void RecordComparisons::Compare(const UOM &unit, const HC_UnitsofMeasureDefinition &record) {
    tests_.CheckNameField(record, QuotedLabel(7, "Unit Name"), {Column::UnitName, unit.code}, unit.name,
                          record.UnitName);
    // Both sides are turned into the type and back into its name, so that different wordings of
    // one quantity in headers don't count as a difference.
    tests_.CheckTextField(record, QuotedLabel(8, "Quantity Type Name"), {Column::UnitType, unit.code},
                          UOMTypeName(unit.type), UOMTypeName(UOMTypeOfQuantity(record.QuantityTypeName)));
    // A unit without a base unit, or one that is its own base, has no conversion to compare. For
    // the others the base unit is looked up by the header's number, which requires that it has
    // been mapped already.
    if (record.BaseUnitNumber != NullInteger && record.BaseUnitNumber != record.UnitNumber) {
        tests_.CheckCodeField(record, "Base Unit EPSG Code", unit.targetUOMCode,
                              mapped_.uoms.Find(record.BaseUnitNumber));
        if (unit.factorB != 0 || unit.factorC != 0) { // notations of degrees have none
            tests_.CheckRealField(record, QuotedLabel(12, "Conversion Factor B"), {Column::FactorB, unit.code},
                                  unit.factorB, record.ConversionFactorB);
            tests_.CheckRealField(record, QuotedLabel(13, "Conversion Factor C"), {Column::FactorC, unit.code},
                                  unit.factorC, record.ConversionFactorC);
        }
    }
    // The entity has only the factors B and C, which amounts to A = 0 and D = 0 in (A + B x) / (C
    // + D x). A header may leave both blank, but a number has to be 0. Units with codes outside
    // EPSG's aren't held to this.
    if (IsEpsgCode(unit.code) && record.ConversionFactorA != NullReal) {
        tests_.CheckRealField(record, QuotedLabel(11, "Conversion Factor A"), {}, 0, record.ConversionFactorA);
    }
    if (IsEpsgCode(unit.code) && record.ConversionFactorD != NullReal) {
        tests_.CheckRealField(record, QuotedLabel(14, "Conversion Factor D"), {}, 0, record.ConversionFactorD);
    }
}

bool RecordComparisons::IsSameValue(const Variant &given, int unitNumber, double inDataset,
                                    const UOM *unitOfDataset) const {
    const double inHeader = mapped_.ValueInUnit(given, unitNumber);
    return inHeader != App::NullValue &&
           AreSameValue(inHeader, mapped_.uoms.Find(unitNumber), inDataset, unitOfDataset);
}

void RecordComparisons::Compare(const PrimeMeridian &meridian, const HC_PrimeMeridianDetails &record) {
    tests_.CheckNameField(record, QuotedLabel(8, "Prime Meridian name"), {Column::PrimeMeridianName, meridian.code},
                          meridian.name, record.PrimeMeridianName);
    const double longitude = meridian.greenwichLongitude;
    // For an equal longitude the dataset's own number is passed on both sides, as the plain
    // numbers would differ under another unit. The unit is then left alone too; it is tested only
    // when the longitude disagrees.
    const bool isSame = IsSameValue(record.GreenwichLongitude, record.UnitCode, longitude, meridian.uom);
    tests_.CheckRealField(record, QuotedLabel(9, "Greenwich Longitude"), {Column::GreenwichLongitude, meridian.code},
                          longitude,
                          isSame ? longitude : mapped_.ValueInUnit(record.GreenwichLongitude, record.UnitCode));
    if (!isSame) {
        tests_.CheckCodeField(record, "UOM", meridian.uomCode, mapped_.uoms.Find(record.UnitCode));
    }
}

void RecordComparisons::Compare(Ellipsoid &ellipsoid, const HC_EllipsoidDetails &record) {
    // Has to come first: the inverse flattening and the constants that are read below result from
    // it.
    ellipsoid.ComputeConstants();
    tests_.CheckNameField(record, QuotedLabel(8, "Ellipsoid Name"), {Column::EllipsoidName, ellipsoid.code},
                          ellipsoid.name, record.EllipsoidName);
    tests_.CheckRealField(record, QuotedLabel(9, "Semi major axis"), {Column::SemiMajorAxis, ellipsoid.code},
                          ellipsoid.semiMajorAxis, record.SemiMajorAxis);
    // Of an ellipsoid that is defined by two axes, each program computes it to its own digits.
    constexpr double Millimetre = 0.001;
    // Dividing a by the inverse flattening gives a - b, so this compares the positions of the pole
    // instead of digits. With a = 6378206.4 and b = 6356583.8 the inverse flattening is
    // 294.978698: a header's 294.9787 moves the pole by 0.13 mm and passes, 294.98 moves it by 95
    // mm and is tested as it stands. An ellipsoid that is defined by its inverse flattening gets
    // no such tolerance.
    const EllipsoidConstants &constants = ellipsoid.constants;
    const bool isSamePole = constants.inverseFlatteningDerived &&
                            std::abs(constants.a / record.InverseFlattening - constants.a * constants.f) < Millimetre;
    tests_.CheckRealField(record, QuotedLabel(12, "Inverse flattening"), {Column::InverseFlattening, ellipsoid.code},
                          ellipsoid.inverseFlattening,
                          isSamePole ? ellipsoid.inverseFlattening : record.InverseFlattening);
    tests_.CheckCodeField(record, "UOM", ellipsoid.uomCode, mapped_.uoms.Find(record.UnitCode));
}

void RecordComparisons::CompareDatumName(const Datum &datum, const Px11Entity &record, std::string_view name) {
    tests_.CheckNameField(record, QuotedLabel(8, "Datum Name"), {Column::DatumName, datum.code}, datum.name, name);
}

void RecordComparisons::Compare(const Datum &datum, const HC_GeodeticDatumDetails &record) {
    // Only the name is excused for these frames; epoch, ellipsoid and prime meridian are tested in
    // either case.
    if (!NameSameFrame(datum.name, record.DatumName)) {
        CompareDatumName(datum, record, record.DatumName);
    }
    // A blank epoch is no contradiction, so only a stated one is compared.
    if (!record.RealizationEpoch.IsNone()) {
        tests_.CheckDateField(record, QuotedLabel(9, "Realization epoch"), datum, record.RealizationEpoch);
    }
    // The datum record doesn't name its ellipsoid or prime meridian. They are the ones that the
    // header defines under the same CRS number.
    tests_.CheckCodeField(record, "Ellipsoid", datum.ellipsoidCode, mapped_.ellipsoids.Find(record.CRSNumber));
    tests_.CheckCodeField(record, "Prime meridian", datum.primeMeridianCode,
                          mapped_.primeMeridians.Find(record.CRSNumber));
}

void RecordComparisons::Compare(const Datum &datum, const HC_VerticalDatumDetails &record) {
    CompareDatumName(datum, record, record.DatumName);
}

void RecordComparisons::Compare(const Datum &datum, const HC_EngineeringDatumDetails &record) {
    CompareDatumName(datum, record, record.DatumName);
}

void RecordComparisons::Compare(const CoordSys &system, const HC_CoordinateSystemDetails &record) {
    tests_.CheckNameField(record, QuotedLabel(8, "Coordinate System Name"), {Column::CoordSysName, system.code},
                          system.name, record.CoordinateSystemName);
    // The header gives a reference number and the entity an enumerator; the name of the type is
    // the form that both can be brought to.
    tests_.CheckTextField(record, QuotedLabel(9, "Coordinate System Type"), {Column::CoordSysType, system.code},
                          CoordSysTypeName(system.type),
                          CoordSysTypeName(CoordSysTypeOfHeader(record.CoordinateSystemTypeReference)));
    tests_.CheckIntegerField(record, QuotedLabel(11, "Dimension"), {Column::Dimension, system.code}, system.dimension,
                             record.Dimension);
}

void RecordComparisons::Compare(const CoordAxis &axis, const HC_CoordinateAxisDetails &record) {
    // The key is empty because the name comes from `GetName()` and not from a column under the
    // axis code.
    tests_.CheckNameField(record, QuotedLabel(9, "Axis Name"), {}, axis.GetName(), record.AxisName);
    tests_.CheckNameField(record, QuotedLabel(10, "Axis Orientation"), {Column::AxisOrientation, axis.code},
                          axis.orientation, record.AxisOrientation);
    tests_.CheckNameField(record, QuotedLabel(11, "Axis Abbreviation"), {Column::AxisAbbreviation, axis.code},
                          axis.abbreviation, record.AxisAbbreviation);
    tests_.CheckIntegerField(record, QuotedLabel(7, "Coordinate Order"), {Column::AxisOrder, axis.code}, axis.order,
                             record.CoordinateOrder);
    const CoordSys *system = mapped_.coordinateSystems.Find(record.CRSNumber);
    // The unit is skipped only if the dataset's axis has none and the mapped system is known to be
    // ordinal. When the system wasn't found, the test is made.
    if (axis.uomCode != 0 || !system || system->type != CoordSysType::Ordinal) { // such axes have no unit
        // An axis that allows any notation of degrees is tested as plain degrees, so a header with
        // degrees agrees with it. If the header itself names the any-notation unit, the dataset's
        // code stays and the two match directly.
        const bool meansDegree = axis.uomCode == UnitCode::DegreeAnyNotation &&
                                 mapped_.uoms.CodeOf(record.UnitCode) != UnitCode::DegreeAnyNotation;
        tests_.CheckCodeField(record, "UOM", meansDegree ? UnitCode::Degree : axis.uomCode,
                              mapped_.uoms.Find(record.UnitCode));
    }
    tests_.CheckCodeField(record, "Coordinate System", axis.coordSysCode, system);
}

void RecordComparisons::Compare(const CoordRefSys &crs,
                                const HC_CoordinateReferenceSystemImplicitIdentification &record) {
    const int number = record.CRSNumber;
    tests_.CheckNameField(record, QuotedLabel(8, "CRS Name"), {Column::CRSName, crs.code}, crs.name, record.CRSName);
    // A compound CRS has no coordinate system of its own; its components have them.
    if (!crs.IsCompound()) {
        tests_.CheckCodeField(record, "Coordinate System", crs.coordSysCode, mapped_.coordinateSystems.Find(number));
    }
    // The kind is stated in a separate record. Without one for this CRS number the loop does
    // nothing, and the kind remains untested.
    for (const auto *details : RecordsOf<HC_CoordinateReferenceSystemDetails_ExplicitDefinition>(header_, number)) {
        tests_.CheckIntegerField(*details, QuotedLabel(8, "CRS Type"), {Column::CRSKind, crs.code},
                                 static_cast<int>(crs.kind), static_cast<int>(CRSKindOfHeader(details->CRSTypeCode)));
    }
    if (crs.IsProjected()) {
        tests_.CheckCodeField(record, "projection", crs.projectionCode, mapped_.conversions.Find(number));
    }
    // Tested only if the header defines a datum under this number. The code of the datum entity
    // takes precedence, and `datumCode` serves where `GetDatum()` gives none.
    if ((crs.IsGeographic() || crs.IsEngineering() || crs.IsVertical()) && mapped_.datums.Find(number)) {
        tests_.CheckIntegerField(record, "datum code", {Column::DatumCode, crs.code},
                                 crs.GetDatum() ? crs.GetDatum()->code : crs.datumCode, mapped_.datums.CodeOf(number));
    }
}

// The caller names the types of parameter records, while `Record` is deduced. The fold at the end
// runs the same comparison over the records of each type that belong to this method's number.
template <class... Parameter, class Record>
void RecordComparisons::CompareMethod(const CoordOpMethod &method, const Record &record, int countField) {
    tests_.CheckNameField(record, QuotedLabel(8, "Coordinate Operation Method Name"), {Column::MethodName, method.code},
                          method.name, record.CoordinateOperationMethodName);
    // Compares the number that the record states, not a count of the parameter records. A
    // parameter of the method for which the header has no record isn't reported by the loop below.
    tests_.CheckIntegerField(record, QuotedLabel(countField, "Number of Parameters"), {},
                             static_cast<int>(method.parameters.size()), record.NumberOfParameters);
    // Parameters are matched by code, so their order in the header doesn't matter. One that the
    // method lacks has no counterpart to compare with and becomes an error on its own record.
    const auto compareParameters = [&](const auto &records) {
        for (const auto *parameter : records) {
            const int code = ParameterCodeOf(*parameter);
            const auto known = std::ranges::find(method.parameters, code, &CoordOpParm::code);
            if (known != method.parameters.end()) {
                CompareParameterName(*known, *parameter, parameter->ParameterName);
            } else {
                tests_.AddError(*parameter, "Parameter Code " + std::to_string(code) + " does not belong to method " +
                                                QuotedLabel(method.code, method.name));
            }
        }
    };
    (compareParameters(RecordsOf<Parameter>(header_, NumberOf(record))), ...);
}

void RecordComparisons::Compare(const CoordOpMethod &method, const HC_ProjectionConversionMethodDetails &record) {
    CompareMethod<HC_ProjectionConversionParameterDetails>(method, record, 9);
}

// Numeric parameters and file names come in different record types, and both have to be looked up
// in the one parameter list of the method.
void RecordComparisons::Compare(const CoordOpMethod &method, const HC_CoordinateTransformationMethodDetails &record) {
    CompareMethod<HC_TransformationParameterDetails, HC_TransformationParameterFileDetails>(method, record, 10);
}

void RecordComparisons::CompareParameterName(const CoordOpParm &parameter, const Px11Entity &record,
                                             std::string_view name) {
    tests_.CheckNameField(record, QuotedLabel(5, "Parameter Name"), {Column::ParameterName, parameter.code},
                          parameter.name, name);
}

void RecordComparisons::Compare(const CoordOp &projection, const HC_ProjectionConversionDetails &record) {
    tests_.CheckNameField(record, QuotedLabel(8, "Projection / Conversion Name"),
                          {Column::OperationName, projection.code}, projection.name, record.ProjectionConversionName);
    // This record type stands for conversions only, so the expected type is a constant. It differs
    // when the code belongs to another type of operation in the dataset.
    tests_.CheckIntegerField(record, "type", {Column::OperationType, projection.code},
                             static_cast<int>(projection.type), static_cast<int>(CoordOpType::Conversion));
    tests_.CheckCodeField(record, "Coordinate Operation Method", projection.methodCode,
                          mapped_.conversionMethods.Find(record.CRSNumber));
}

void RecordComparisons::Compare(const CoordOp &operation,
                                const HC_CoordinateTransformationImplicitIdentification &record) {
    const int number = record.CoordinateTransformationNumber;
    tests_.CheckNameField(record, QuotedLabel(8, "Transformation Name"), {Column::OperationName, operation.code},
                          operation.name, record.TransformationName);
    // The header side of this test is derived from the method of the dataset's operation, not read
    // from a field.
    tests_.CheckIntegerField(record, "type", {Column::OperationType, operation.code}, static_cast<int>(operation.type),
                             static_cast<int>(TypeOfHeaderTransformation(operation.methodCode)));
    tests_.CheckCodeField(record, "Transformation Method", operation.methodCode,
                          mapped_.transformationMethods.Find(number), {Column::OperationMethod, operation.code});
    for (const auto *name : RecordsOf<HC_CoordinateTransformationName>(header_, number)) {
        // A negative accuracy in the dataset and an unset one in the header both become 0, so two
        // unknown accuracies agree. The comparison is limited to records of the reference version.
        const Variant &accuracy = name->TransformationAccuracy;
        if (tests_.IsOfReferenceVersion(record)) {
            tests_.CheckRealField(*name, QuotedLabel(9, "Accuracy"), {}, std::max(operation.accuracy, 0.0),
                                  accuracy.IsSet() ? accuracy.GetValue() : 0);
        }
    }
    // Other types skip this. Conversions, for instance, have no source and target CRS in the
    // dataset.
    if (operation.type == CoordOpType::Transformation) {
        for (const auto *details : RecordsOf<HC_CoordinateTransformationDetails>(header_, number)) {
            tests_.CheckCodeField(*details, "Source CRS", operation.sourceCRSCode,
                                  mapped_.referenceSystems.Find(details->SourceCRSNumber));
            tests_.CheckCodeField(*details, "Target CRS", operation.targetCRSCode,
                                  mapped_.referenceSystems.Find(details->TargetCRSNumber));
        }
    }
}

void RecordComparisons::Compare(const CoordOpParmVal &value, const HC_ProjectionConversionParameterDetails &record) {
    const std::string label = QuotedLabel(8, "Parameter Value");
    const ValueKey key = KeyOf(value, Column::ParameterValue);
    // Three cases: equal quantities pass as the same number twice; sexagesimal units are compared
    // as text, since 30.3015 may stand for 30° 30' 15" and its numeric difference from another
    // angle means nothing; the rest is compared as numbers in the header's unit.
    if (IsSameValue(record.ParameterValue, record.UnitCode, value.value, value.uom)) {
        tests_.CheckRealField(record, label, key, value.value, value.value);
    } else if (const UOM *unit = mapped_.uoms.Find(record.UnitCode); unit && unit->IsSexagesimalUnit()) {
        tests_.CheckTextField(record, label, key, value.GetValueText(), record.ParameterValue.GetText());
    } else {
        tests_.CheckRealField(record, label, key, value.value,
                              mapped_.ValueInUnit(record.ParameterValue, record.UnitCode));
    }
    CompareUnit(value, record, record.ParameterValue, record.UnitCode);
}

void RecordComparisons::CompareUnit(const CoordOpParmVal &value, const Px11Entity &record, const Variant &given,
                                    int unitNumber) {
    const UOM *unit = mapped_.uoms.Find(unitNumber);
    // Continues only if the header repeats the dataset's number exactly. An equal quantity in
    // another unit, or a wrong number, has been dealt with by the value test and must not bring a
    // second finding about the unit.
    if (!unit || !value.uom || mapped_.ValueInUnit(given, unitNumber) != value.value) {
        return;
    }
    // The limit is relative. A US survey foot rounded to 0.3048006 m is off by 3e-8 and passes;
    // 500000 in feet instead of metres gives 152400 against 500000 and is tested. A value that is
    // zero in both units gives 0 > 0, hence no finding.
    constexpr double RoundedFactors = 1e-7; // the foot and the US survey foot differ by 2e-6
    const double expected = value.uom->ToStandardUnit(value.value);
    if (std::abs(unit->ToStandardUnit(value.value) - expected) > RoundedFactors * std::abs(expected)) {
        tests_.CheckCodeField(record, "UOM", value.uomCode, unit);
    }
}

void RecordComparisons::Compare(const CoordOpParmVal &value, const HC_TransformationParameterFileDetails &record) {
    tests_.CheckTextField(record, QuotedLabel(8, "Parameter File Name"), KeyOf(value, Column::ParameterFile),
                          value.fileRef, record.ParameterFileName);
}

void RecordComparisons::Compare(const CoordOpParmVal &value, const HC_TransformationParameterDetails &record) {
    // Works like the projection parameters, but without their comparison as text: a value that
    // isn't the same is compared as a number under sexagesimal units too.
    const bool isSame = IsSameValue(record.ParameterValue, record.UnitCode, value.value, value.uom);
    tests_.CheckRealField(record, QuotedLabel(8, "Parameter Value"), KeyOf(value, Column::ParameterValue), value.value,
                          isSame ? value.value : mapped_.ValueInUnit(record.ParameterValue, record.UnitCode));
    CompareUnit(value, record, record.ParameterValue, record.UnitCode);
}

} // namespace Domain::Px11
