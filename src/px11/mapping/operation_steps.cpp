/*
 * Maps the operations of a header: methods with their parameters, projections, transformations and
 * finally parameter values. Methods come first, because operations take their method code from
 * them and each value is checked against its method's parameter list. Values are gathered per CRS
 * or transformation number before they are saved, which allows the projections that several CRSs
 * share to be compared and, where the values differ, split. Findings against the reference
 * database are reported along the way and don't stop the mapping.
 */
#include "px11/mapping/mapping_steps.h"

#include <algorithm>
#include <optional>
#include <tuple>
#include <type_traits>

namespace Domain::Px11 {

namespace {

using namespace EPSG;
using ProjectionParameter = HC_ProjectionConversionParameterDetails;
using FileParameter = HC_TransformationParameterFileDetails;
using TransformationParameter = HC_TransformationParameterDetails;

/// None for a number that isn't known, or whose unit isn't: no operation shall be computed with a guess.
template <class Record> std::optional<CoordOpParmVal> ReadValue(const Record &record, const MappedEntities &mapped) {
    CoordOpParmVal value;
    value.code = ParameterCodeOf(record);
    if constexpr (std::is_same_v<Record, FileParameter>) {
        // A parameter file has no number or unit, so its name alone decides whether there is a
        // value.
        value.fileRef = record.ParameterFileName;
        return value.fileRef.empty() ? std::nullopt : std::optional(value);
    } else {
        const UOM *unit = mapped.uoms.Find(record.UnitCode);
        value.value = mapped.ValueInUnit(record.ParameterValue, record.UnitCode);
        // A unit that turns 1 into 0 has no usable factor, and computing with it would wipe out
        // the parameter.
        if (value.value == App::NullValue || !unit || unit->ToStandardUnit(1) == 0) {
            return std::nullopt;
        }
        // The record's UnitCode is the header's own number for the unit; what gets stored is the
        // code of the entity mapped to it.
        value.uomCode = unit->code;
        return value;
    }
}

// Compares in order and without tolerance, so the same values listed in another order count as
// different. File names are left out, which is enough for projections, since their records never
// yield one.
bool HaveSameValues(const std::vector<CoordOpParmVal> &a, const std::vector<CoordOpParmVal> &b) {
    const auto contents = [](const CoordOpParmVal &value) {
        return std::tuple(value.code, value.value, value.uomCode);
    };
    return std::ranges::equal(a, b, {}, contents, contents);
}

} // namespace

// Parameter lists the record types that hold the method's parameters. They are read only when the
// method has to be added; one that the working database already has keeps its own parameter list,
// whatever the header says.
template <class... Parameter, class Record>
CoordOpMethod *MappingSteps::MapMethod(const Record &record, int codeField, std::string_view kind, bool reversible) {
    std::vector<CoordOpParm> parameters;
    const auto collect = [&](const auto &records) {
        for (const auto *given : records) {
            CoordOpParm &parameter = parameters.emplace_back();
            parameter.code = ParameterCodeOf(*given);
            parameter.name = given->ParameterName;
            // Decided at compile time by record type: those without this field leave the
            // parameter's default.
            if constexpr (requires { given->OperationParameterSignReversal; }) {
                parameter.signReversal = given->OperationParameterSignReversal != 0;
            }
            MarkFromHeader(parameter, SourceOf(record));
        }
    };
    return MapRecord<CoordOpMethod>(record, codeField, kind, [&](int code) -> CoordOpMethod * {
        if (code == 0) { // nothing but its code tells what a method computes
            return nullptr;
        }
        // The method is stored before its parameters, which are saved under its code, and if the
        // database refuses it they are skipped. The parameters follow the order of the template
        // arguments, and within each type that of the file.
        auto *method = Add<CoordOpMethod>({code, record.CoordinateOperationMethodName, reversible}, SourceOf(record));
        if (method) {
            (collect(RecordsOf<Parameter>(header_, NumberOf(record))), ...);
            working_.DAO<CoordOpParm>().SaveMethodParameters(code, parameters);
        }
        return method;
    });
}

void MappingSteps::MapMethods() {
    for (const auto &record : header_.All<HC_ProjectionConversionMethodDetails>()) {
        mapped_.conversionMethods[record.CRSNumber] =
            MapMethod<ProjectionParameter>(record, record.EPSGCoordinateOperationMethodCode, "Projection method", true);
    }
    for (const auto &record : header_.All<HC_CoordinateTransformationMethodDetails>()) {
        // Without a code there is no entry in the map, so the parameter records of this
        // transformation are later reported as having no method.
        if (CodeOfHeaderValue(record.CoordinateOperationMethodCode) != 0) {
            mapped_.transformationMethods[NumberOf(record)] = MapMethod<TransformationParameter, FileParameter>(
                record, record.CoordinateOperationMethodCode, "Transformation method",
                record.OperationReversibleFlag > 0);
        }
    }
}

// Adds nothing itself: it relies on MapMethods having stored the parameters. One that is still
// absent from the working database is an error, yet its name is compared all the same if the
// reference database knows the code.
template <class Record> void MappingSteps::MapParametersOf(std::string_view kind) {
    for (const Record &record : header_.All<Record>()) {
        const int code = ParameterCodeOf(record);
        CoordOpParm *parameter = working_.DAO<CoordOpParm>().GetByCode(code);
        if (!parameter) {
            tests_.AddError(record,
                            std::string(kind) + " with EPSG code " + std::to_string(code) + " not saved in database");
        }
        if (const CoordOpParm *compared = FindCompared(record, code, kind, parameter)) {
            comparisons_.CompareParameterName(*compared, record, record.ParameterName);
        }
    }
}

void MappingSteps::MapParameters() {
    MapParametersOf<ProjectionParameter>("Projection parameter");
    MapParametersOf<FileParameter>("Transformation file parameter");
    MapParametersOf<TransformationParameter>("Transformation parameter");
}

void MappingSteps::MapProjections() {
    for (const auto &record : header_.All<HC_ProjectionConversionDetails>()) {
        // Keyed by CRS, so when two CRSs state the same code, the second finds the projection that
        // the first added and both share it. MapParameterValues sorts out the case where their
        // values differ.
        mapped_.conversions[record.CRSNumber] =
            MapRecord<CoordOp>(record, record.EPSGCoordinateOperationCode, "Projection", [&](int code) {
                return Add<CoordOp>({.code = code,
                                     .name = record.ProjectionConversionName,
                                     .type = CoordOpType::Conversion,
                                     .methodCode = mapped_.conversionMethods.CodeOf(record.CRSNumber)},
                                    SourceOf(record));
            });
    }
}

void MappingSteps::MapTransformations() {
    for (const auto &record : header_.All<HC_CoordinateTransformationImplicitIdentification>()) {
        const int number = NumberOf(record);
        // Runs only for a code that the working database lacks; for one it has, the header's
        // accuracy and CRSs aren't written.
        const auto add = [&](int code) {
            CoordOpRow row{.code = code, .name = record.TransformationName};
            row.methodCode = mapped_.transformationMethods.CodeOf(number);
            // Depends on the method code set just above.
            row.type = TypeOfHeaderTransformation(row.methodCode);
            const auto *name = FirstRecordOf<HC_CoordinateTransformationName>(header_, number);
            if (name && name->TransformationAccuracy.HasValue()) {
                row.accuracy = name->TransformationAccuracy.GetValue();
            }
            if (const auto *details = FirstRecordOf<HC_CoordinateTransformationDetails>(header_, number)) {
                // A CRS that wasn't mapped gives code 0, hence CRSs have to be mapped before this
                // step.
                row.sourceCRSCode = mapped_.referenceSystems.CodeOf(details->SourceCRSNumber);
                row.targetCRSCode = mapped_.referenceSystems.CodeOf(details->TargetCRSNumber);
            }
            return Add<CoordOp>(row, SourceOf(record));
        };
        mapped_.transformations[number] =
            MapRecord<CoordOp>(record, record.EPSGCoordinateOperationCode, "Transformation", add);
    }
}

const CoordOp *MappingSteps::ProjectionOf(int crsNumber) const {
    const CoordRefSys *crs = mapped_.referenceSystems.Find(crsNumber);
    return crs ? crs->projection : nullptr;
}

// Checks each parameter record against its method and appends the usable values to the list of its
// CRS or transformation. The list is created before the value is read, so an operation whose
// values were all unusable still has an entry, an empty one.
template <class Record> void MappingSteps::CollectValues(std::map<int, ValueList> &lists) {
    constexpr bool IsProjection = std::is_same_v<Record, ProjectionParameter>;
    for (const Record &record : header_.All<Record>()) {
        const int number = NumberOf(record);
        const auto *method = (IsProjection ? mapped_.conversionMethods : mapped_.transformationMethods).Find(number);
        if (!method) {
            tests_.AddError(record, (IsProjection ? "unable to find projection method for CRSREF "
                                                  : "unable to find method for COTRANSREF ") +
                                        std::to_string(number));
            continue;
        }
        ValueList &list = lists[number];
        // Records without a usable value count too. With a method of 7 parameters the eighth
        // record is reported and dropped, even if an earlier one was blank.
        if (++list.recordCount > method->parameters.size()) {
            tests_.AddError(record, (IsProjection ? "too many projection parameters for method "
                                                  : "too many transformation parameters for method ") +
                                        method->GetCodeAndName("   "));
            continue;
        }
        // The value of a foreign parameter would make the list look complete.
        const int code = ParameterCodeOf(record);
        const bool belongs = std::ranges::count(method->parameters, code, &CoordOpParm::code) > 0;
        if (const auto value = ReadValue(record, mapped_); value && belongs) {
            list.values.push_back(*value);
        }
        // A projection is looked up through its CRS and not in mapped_.conversions, because the
        // CRS decides which projection is in use.
        const CoordOp *operation = IsProjection ? ProjectionOf(number) : mapped_.transformations.Find(number);
        const CoordOp *known =
            reference_ && operation ? reference_->DAO<CoordOp>().GetByCode(operation->code) : nullptr;
        // Independent of whether the value was kept, so an unreadable one is still compared with
        // the reference.
        if (const CoordOpParmVal *expected = known ? known->FindParmValue(code) : nullptr) {
            comparisons_.Compare(*expected, record);
        }
    }
}

// The CRS must be mapped, as it is used unchecked; the caller ensures this by passing a projection
// that it found through this same CRS. Null when the database refuses the copy, and the CRS then
// keeps the shared one.
const CoordOp *MappingSteps::SeparateProjection(int crsNumber, const CoordOp &shared) {
    CoordRefSys *crs = mapped_.referenceSystems.Find(crsNumber);
    CoordOpRow row = shared.GetRow();
    // Makes Add assign a fresh user code instead of colliding with the shared projection.
    row.code = 0;
    const CoordOp *own = Add<CoordOp>(row, crsDataSources_[crsNumber]);
    if (own) {
        crs->projectionCode = own->code;
        working_.DAO<CoordRefSys>().Save(*crs);
    }
    return own;
}

// Needs all operations in place. Projections are visited by ascending CRS number, and the first
// CRS to reach a projection becomes its owner. If CRSs 1, 2 and 3 share one and 2 and 3 differ
// from 1, each of these two gets its own copy, even when their values agree, because both are
// compared with 1 only.
void MappingSteps::MapParameterValues() {
    const auto save = [this](const CoordOp *operation, const ValueList &list) {
        if (operation) {
            working_.DAO<CoordOpParmVal>().SaveValues(operation->code, operation->methodCode, list.values);
        }
    };
    std::map<int, ValueList> ofProjections;
    CollectValues<ProjectionParameter>(ofProjections);
    std::map<const CoordOp *, int> owners; // by projection the CRS that has given it its values
    for (const auto &[number, list] : ofProjections) {
        const CoordOp *projection = ProjectionOf(number);
        // Leaves an existing owner as it is and returns its entry.
        const auto owner = owners.try_emplace(projection, number).first;
        // Compares entities, not numbers: two numbers may stand for the same CRS, which has just
        // one projection to give values to.
        const bool isOtherCRS = mapped_.referenceSystems.Find(owner->second) != mapped_.referenceSystems.Find(number);
        if (projection && isOtherCRS && !HaveSameValues(ofProjections[owner->second].values, list.values)) {
            projection = SeparateProjection(number, *projection);
        }
        save(projection, list);
    }
    std::map<int, ValueList> ofTransformations;
    // Both calls fill the same lists, so file and numeric parameters count together against the
    // size of the method, and file names precede numbers.
    CollectValues<FileParameter>(ofTransformations);
    CollectValues<TransformationParameter>(ofTransformations);
    for (const auto &[number, list] : ofTransformations) {
        save(mapped_.transformations.Find(number), list);
    }
}

} // namespace Domain::Px11
