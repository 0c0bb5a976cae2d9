/*
 * Writes map projections, transformations and example points into the header. A transformation is
 * checked as a whole before its first record is appended; then each step gets its own number,
 * preceded by any intermediate CRS that the header still lacks. Projections have no number and
 * hang on that of their CRS. Both kinds share the helpers that settle a parameter's name, unit and
 * hemisphere. Example points run from the projected CRS to its base and on through the operation,
 * each stage starting from the result of the one before. They take their data types from axis
 * records, so the CRSs must be in the header by then.
 */
#include "epsg/history/epsg_value_checker.h"
#include "epsg/history/snapshots.h"
#include "epsg/projections/projection.h"
#include "epsg/transformations/custom_concatenated_operation.h"
#include "px11/entities/entities_crs.h"
#include "px11/export/px11_file_builder.h"
#include "px11/mapping/axis_order.h"

namespace Domain {

using namespace Px11;

namespace {

/// The method's parameter for a value, or what the value itself tells of it, with the name of that dataset version:
/// databases have the latest names for what every one of them holds.
EPSG::CoordOpParmRow ParameterOf(const EPSG::CoordOp &operation, const EPSG::CoordOpParmVal &value,
                                 const std::string &version) {
    // This row serves if the method doesn't list the parameter. If it does, the method's row
    // replaces it whole, with its own flag for sign reversal.
    EPSG::CoordOpParmRow row = {
        value.code, std::string(EPSG::ParameterNameFromCode(value.code)), {}, value.signReversal};
    for (const EPSG::CoordOpParm &parameter : operation.method->parameters) {
        if (parameter.code == value.code) {
            row = parameter.GetRow();
        }
    }
    const EPSG::EPSG_ValueChecker checker(EPSG::SnapshotStep::LastSnapshot);
    const EPSG::ValueKey key = {EPSG::HistoryColumn::ParameterName, row.code};
    // On a mismatch the checker hands back, in right, the name that belongs to the version.
    // Callers pass the version set on the builder, not the fallback of GetEPSGDatabaseVersion.
    if (std::string right; !checker.IsValueOfVersion(version, key, row.name, row.name, right)) {
        row.name = right;
    }
    return row;
}

} // namespace

Variant Px11FileBuilder::GetParameterValue(const EPSG::CoordOpParmVal &value, const UnitUse &unit) {
    // The parameter's code, not its unit, decides on the hemisphere: 8801, the latitude of natural
    // origin, gets Latitude, while 8805, a scale factor, gets None.
    return MakeValue(value.value, unit.type,
                     EPSG::IsLatitudeParameterCode(value.code)    ? Hemisphere::Latitude
                     : EPSG::IsLongitudeParameterCode(value.code) ? Hemisphere::Longitude
                                                                  : Hemisphere::None);
}

/// Flags and codes of CRSs have no unit, but the records must name one.
Px11FileBuilder::UnitUse Px11FileBuilder::UseUnitOf(const EPSG::CoordOpParmVal &value) {
    // Both tests are needed: a value may lack a unit although its parameter has a default one, and
    // then it is no mere number.
    const bool isMereNumber = !value.uom && EPSG::ParameterDefaultUOMCode(value.code) == 0;
    return isMereNumber ? UseUnit(GetStandardUnitNumber(StandardUOM::Unity)) : UseUnit(value.uom);
}

void Px11FileBuilder::AddProjection(int crsNumber, const EPSG::CoordOp &conversion) {
    auto &details = Append<HC_ProjectionConversionDetails>();
    details.CRSNumber = crsNumber;
    details.EPSGCoordinateOperationCode = EpsgCodeOrNull(conversion.code);
    details.ProjectionConversionName = conversion.name;
    auto &method = Append<HC_ProjectionConversionMethodDetails>();
    method.CRSNumber = crsNumber;
    method.EPSGCoordinateOperationMethodCode = conversion.method->code;
    method.CoordinateOperationMethodName = conversion.method->name;
    // The number comes from the definition of the method, whereas the loop below writes one record
    // for each value that the conversion has.
    method.NumberOfParameters = static_cast<int>(conversion.method->parameters.size());
    for (const EPSG::CoordOpParmVal &value : conversion.parmValues) {
        const UnitUse unit = UseUnitOf(value);
        auto &record = Append<HC_ProjectionConversionParameterDetails>();
        record.ParameterName = ParameterOf(conversion, value, version_.version).name;
        record.CRSNumber = crsNumber;
        record.EPSGCoordinateOperationParameterCode = value.code;
        record.ParameterValue = GetParameterValue(value, unit);
        record.UnitCode = unit.number;
        record.UnitsOfMeasureName = unit.name;
    }
}

std::string Px11FileBuilder::AddTransformation(const EPSG::CoordOp &operation) {
    const auto refuse = [&](const std::string &reason) {
        return "The header can't hold " + operation.GetNameWithCode(" ") + ": " + reason;
    };
    // Both outer ends must already have a number, even if they are geographic and could be added.
    // They get one from the Add methods or from RegisterHeaderCRSNumbers.
    for (const EPSG::CoordRefSys *end : {operation.sourceCRS, operation.targetCRS}) {
        if (!end || !FindCRSNumber(end->code)) {
            return refuse(end ? "it lacks " + end->GetNameWithCode(" ") + "." : "a CRS is missing.");
        }
    }
    // A single operation becomes a list of one step, so the checks and the writing below are the
    // same for both kinds.
    const std::vector<const EPSG::CoordOp *> steps =
        operation.IsConcatenated() ? std::vector<const EPSG::CoordOp *>(operation.steps.begin(), operation.steps.end())
                                   : std::vector{&operation};
    if (steps.empty()) {
        return refuse("it has no steps.");
    }
    // Nothing may be appended in this loop: a refusal at the last step must still leave the header
    // untouched. It also covers AddSingleTransformation, which uses the method and both CRSs
    // without checking them.
    for (const EPSG::CoordOp *step : steps) {
        if (!step || !step->method || !step->sourceCRS || !step->targetCRS) {
            return refuse("a step, its method or its CRS is missing.");
        }
        for (const EPSG::CoordRefSys *crs : {step->sourceCRS, step->targetCRS}) {
            // A CRS between two steps may be missing from the header only if AddGeographicCRS can
            // supply it. For other kinds that method returns 0, and the step would have no number
            // to refer to.
            if (!FindCRSNumber(crs->code) && !crs->IsGeographic() && !crs->IsGeocentric()) {
                return refuse("it leads over " + crs->GetNameWithCode(" ") + ".");
            }
        }
    }
    for (const EPSG::CoordOp *step : steps) {
        for (const EPSG::CoordRefSys *crs : {step->sourceCRS, step->targetCRS}) {
            // The lookup is repeated because an earlier step may have added the CRS. For A to B
            // and B to C, with B missing, the first step adds B and the second finds it. This has
            // to precede the step itself, which looks up the numbers and names of its ends.
            if (!FindCRSNumber(crs->code)) {
                AddGeographicCRS(crs);
            }
        }
        AddSingleTransformation(*step);
    }
    return {};
}

void Px11FileBuilder::AddSingleTransformation(const EPSG::CoordOp &operation) {
    const int number = numbers_.NextTransformationNumber();
    auto &identification = Append<HC_CoordinateTransformationImplicitIdentification>();
    identification.CoordinateTransformationNumber = number;
    // One that a user has put between other CRSs keeps its code, but the dataset knows it otherwise.
    const bool isOfUser = operation.metaData.dataSource == EPSG::EntityMetaData().dataSource;
    // The data source matters as well as the range: an operation with code 1133 keeps it if it
    // comes from the dataset, but is written with a blank code if its data source is the one that
    // marks a user's.
    identification.EPSGCoordinateOperationCode = EpsgCodeOrNull(isOfUser ? 0 : operation.code);
    identification.TransformationName = operation.name;
    if (identification.EPSGCoordinateOperationCode > 0) {
        FillEPSGSourceFields(operation.metaData.dataSource, identification.EPSGDatabaseVersion,
                             identification.EPSGDatabaseDate, identification.EPSGDatabaseSource);
    }

    auto &name = Append<HC_CoordinateTransformationName>();
    name.CoordinateTransformationNumber = number;
    name.EPSGCoordinateOperationCode = identification.EPSGCoordinateOperationCode;
    name.TransformationName = operation.name;
    // An accuracy of 0 or less is taken as unknown, and the field stays as it was constructed.
    if (operation.accuracy > 0) {
        name.TransformationAccuracy = MakeValue(operation.accuracy, VariantDataType::FloatingPoint, Hemisphere::None);
    }

    auto &ends = Append<HC_CoordinateTransformationDetails>(); // named as the header names them
    ends.CoordinateTransformationNumber = number;
    // AddTransformation has made sure that both ends are in the map by now, so neither lookup
    // gives 0.
    ends.SourceCRSNumber = FindCRSNumber(operation.sourceCRS->code);
    ends.SourceCRSEPSGCode = EpsgCodeOrNull(operation.sourceCRS->code);
    ends.SourceCRSName = header_.FindCRSName(ends.SourceCRSNumber);
    ends.TargetCRSNumber = FindCRSNumber(operation.targetCRS->code);
    ends.TargetCRSEPSGCode = EpsgCodeOrNull(operation.targetCRS->code);
    ends.TargetCRSName = header_.FindCRSName(ends.TargetCRSNumber);

    auto &method = Append<HC_CoordinateTransformationMethodDetails>();
    method.CoordinateTransformationNumber = number;
    method.CoordinateOperationMethodCode = operation.method->code;
    method.CoordinateOperationMethodName = operation.method->name;
    method.OperationReversibleFlag = operation.method->reversible;
    method.NumberOfParameters = static_cast<int>(operation.method->parameters.size());

    for (const EPSG::CoordOpParmVal &value : operation.parmValues) {
        AddTransformationParameter(number, operation, value);
    }
}

void Px11FileBuilder::AddTransformationParameter(int number, const EPSG::CoordOp &operation,
                                                 const EPSG::CoordOpParmVal &value) {
    const EPSG::CoordOpParmRow parameter = ParameterOf(operation, value, version_.version);
    // Records for files and for values are separate types with the same four descriptive fields.
    // The lambda fills those in either and returns the record, so that the caller can set what
    // differs.
    const auto describe = [&](auto &record) -> auto & {
        record.ParameterName = parameter.name;
        record.CoordinateTransformationNumber = number;
        record.CoordinateOperationParameterCode = parameter.code;
        record.OperationParameterSignReversal = parameter.signReversal;
        return record;
    };
    // A file name takes precedence over the number in the value. Returning here also keeps
    // UseUnitOf from adding a unit that no record would mention.
    if (!value.fileRef.empty()) {
        describe(Append<HC_TransformationParameterFileDetails>()).ParameterFileName = value.fileRef;
        return;
    }
    const UnitUse unit = UseUnitOf(value);
    auto &record = describe(Append<HC_TransformationParameterDetails>());
    record.ParameterValue = GetParameterValue(value, unit);
    record.UnitCode = unit.number;
    record.UnitsOfMeasureName = unit.name;
}

std::vector<std::string> Px11FileBuilder::AddExamplePointConversion(const EPSG::CoordRefSys *projectedCRS,
                                                                    EPSG::CoordOp *operation,
                                                                    const Px11ExamplePoint &point) {
    const auto leftOut = [&](const EPSG::CoordRefSys *crs, const std::string &reason) {
        return std::vector{point.name + " is left out" + (crs ? " for " + crs->name : "") + ": " + reason};
    };
    std::string errorText;
    const auto projection = EPSG::CreateProjection(projectedCRS, errorText);
    // Without a projection not even the projected point is written, so the header stays unchanged.
    if (!projection) {
        return leftOut(projectedCRS, errorText);
    }
    // Written before the inverse projection is tried, so this point remains if the next stage
    // fails. In the same way the point in the base CRS remains if the operation fails.
    AddExamplePoint(point, point.projectedCRSNumber, *projectedCRS, point.easting, point.northing);

    const EPSG::CoordRefSys *base = projectedCRS->baseCRS;
    double latitude = 0;
    double longitude = 0;
    if (!projection->GridToGeographic(point.easting, point.northing, latitude, longitude)) {
        return leftOut(base, "it lies outside the map projection");
    }
    AddExamplePoint(point, point.baseCRSNumber, *base, latitude, longitude);
    if (!operation) {
        return {};
    }

    // The operation may lead to the base CRS instead of away from it. For one from ED50 (4230) to
    // WGS 84 (4326) and a base of 4326, the source's code differs from the base's, so the third
    // CRS is ED50 and the chain is asked to run from target to source.
    const bool startsAtBase = operation->sourceCRS && operation->sourceCRS->code == base->code;
    const EPSG::CoordRefSys *third = startsAtBase ? operation->targetCRS : operation->sourceCRS;
    EPSG::CustomConcatenatedOperation chain({operation}, base, third, databasesFolder_);
    // Transform overwrites latitude and longitude, so from here on they belong to the third CRS.
    if (chain.HasError() || !chain.Transform(latitude, longitude)) {
        return leftOut(third, chain.GetErrorText());
    }
    AddExamplePoint(point, point.thirdCRSNumber, *third, latitude, longitude);
    return {};
}

void Px11FileBuilder::AddExamplePoint(const Px11ExamplePoint &point, int crsNumber, const EPSG::CoordRefSys &crs,
                                      double first, double second) {
    // From here on first and second follow the order of the CRS's axes, which is also the order of
    // the two coordinates in the record.
    const CoordinatePair coordinates = ToAxisOrder(crs, {first, second});
    const auto coordinate = [&](int order, double value) {
        VariantDataType type = VariantDataType::FloatingPoint;
        // The type comes from the header's axis records, not from the entity, so that a point is
        // written in the notation the header declares. Without a matching axis it stays
        // FloatingPoint.
        for (const auto &axis : header_.All<HC_CoordinateAxisDetails>()) {
            if (axis.CRSNumber == crsNumber && axis.CoordinateOrder == order) {
                type = UseUnit(axis.UnitCode).type;
            }
        }
        if (!crs.IsGeographic()) {
            return Variant(value, type);
        }
        const EPSG::CoordAxis *axis = !crs.coordSys ? nullptr : order == 1 ? crs.coordSys->axis1 : crs.coordSys->axis2;
        // True when both sides agree. With north first, order 1 is the latitude and order 2 the
        // longitude; with east first, 1 is false against true, so the longitude, and 2 is false
        // against false, so the latitude.
        const bool isLatitude = IsNorthFirst(crs) == (order == 1);
        const Hemisphere hemisphere = isLatitude ? Hemisphere::Latitude : Hemisphere::Longitude;
        // Eight decimals of a degree are a millimetre; of a radian they would be 6 cm.
        const bool inRadians = !axis || !axis->uom || axis->uom->IsStandardUnit();
        return type == VariantDataType::FloatingPoint && !inRadians ? Variant(value, type, hemisphere)
                                                                    : MakeValue(value, type, hemisphere);
    };
    auto &record = Append<HC_ExamplePointConversion>();
    record.PointNumber = point.number;
    record.PointName = point.name;
    record.CRSNumber = crsNumber;
    record.Coordinate1 = coordinate(1, coordinates.first);
    record.Coordinate2 = coordinate(2, coordinates.second);
    // An example point carries no third value, so a system with more than two axes gets 0.0 there,
    // and with two the field stays unset.
    if (crs.coordSys && crs.coordSys->dimension > 2) {
        record.Coordinate3 = Variant(0.0, VariantDataType::FloatingPoint);
    }
}

} // namespace Domain
