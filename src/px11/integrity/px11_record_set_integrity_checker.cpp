/*
 * Compares the number of records that define each CRS or transformation with the number that its
 * type code or operation method calls for. A CRS type selects a row of expected counts, and
 * entries left open there are filled in from the header. The counts then go through one
 * comparison, which reports a deviation on the identification record that owns the set. Counts add
 * up both headers, while owners, types and methods are taken from the first alone. The checks
 * don't depend on each other, so their order settles only the order of the findings.
 */
#include "px11/integrity/px11_record_set_integrity_checker.h"

#include "px11/header_check_records.h"
#include "px11/integrity/method_parameters.h"
#include "px11/mapping/mapped_entities.h"

#include <algorithm>

namespace Domain {

namespace {

using namespace Px11;
using CRSDetails = HC_CoordinateReferenceSystemDetails_ExplicitDefinition;

/// In place of a count that the header itself tells: the method's parameters, the coordinate system's dimension.
constexpr int AsStated = -1;

constexpr CRSRecordSetCounts Geodetic(int axes) {
    return {.datum = 1, .ellipsoid = 1, .coordinateSystem = 1, .axis = axes};
}

/// Before revision 2.0 a projected CRS repeats the datum and ellipsoid of its base.
constexpr CRSRecordSetCounts Projected(int axes, int datums = 0) {
    // One argument sets both datum and ellipsoid, so the two are expected together or not at all.
    return {.baseGeographicCRS = 1,
            .datum = datums,
            .ellipsoid = datums,
            .projection = 1,
            .projectionMethod = 1,
            .projectionParameter = AsStated,
            .coordinateSystem = 1,
            .axis = axes};
}

/// By CRS type code, from 1; revisions 1.0 and 1.1 end at 7.
constexpr CRSRecordSetCounts RecordSets[] = {
    Projected(2),
    Geodetic(2),
    Geodetic(3),
    Geodetic(3), // geocentric
    {.verticalDatum = 1, .coordinateSystem = 1, .axis = 1},
    {.engineeringDatum = 1, .coordinateSystem = 1, .axis = AsStated},
    {.compoundHorizontal = 1, .compoundVertical = 1},
    Projected(2), // derived
    Geodetic(2),  // this and the next two are dynamic
    Geodetic(3),
    Geodetic(3),
    Projected(3),
};

// Code 1 is at index 0. Code 8 gives the derived row in version 2 and nothing before it; code 13
// gives nothing in either, and the caller then leaves the set unchecked. Before version 2, code 1
// bypasses its row in order to expect a datum and an ellipsoid as well.
std::optional<CRSRecordSetCounts> RecordSetOf(int typeCode, bool isVersion2) {
    if (typeCode < 1 || typeCode > (isVersion2 ? std::ssize(RecordSets) : 7)) {
        return std::nullopt;
    }
    return typeCode == 1 && !isVersion2 ? Projected(2, 1) : RecordSets[typeCode - 1];
}

} // namespace

template <class Record> int Px11RecordSetIntegrityChecker::Count(int number) const {
    // The sum lets a definition that is split between the two headers count as whole.
    return static_cast<int>(RecordsOf<Record>(header_, number).size() +
                            RecordsOf<Record>(secondHeader_, number).size());
}

template <class Record>
void Px11RecordSetIntegrityChecker::CheckRecordCount(const auto &owner, int expected, bool orFewer) {
    CompareCount(owner, Record::type, expected, Count<Record>(NumberOf(owner)), orFewer);
}

void Px11RecordSetIntegrityChecker::CompareCount(const Px11Entity &owner, RecordType type, int expected, int found,
                                                 bool orFewer) {
    // With `orFewer`, an expected 1 accepts 0 or 1 and reports 2; without it, 0 is reported too.
    if (orFewer ? found > expected : found != expected) {
        findings_.AddError("Record set incorrect: expected " + std::to_string(expected) +
                               (orFewer ? " or fewer  " : " ") + FormatPxRecordTypeLabel(type) + " records but found " +
                               std::to_string(found),
                           owner);
    }
}

void Px11RecordSetIntegrityChecker::CheckRecordSets() {
    CheckCRSRecordSets();
    CheckCompoundCRSNumbers();
    CheckTransformationRecordSets();
}

void Px11RecordSetIntegrityChecker::CheckCRSRecordSets() {
    std::map<int, const CRSRecord *> identifications;
    for (const CRSRecord &crs : header_.All<CRSRecord>()) {
        // If a CRS number is repeated, the last identification stands for it in the loop below.
        identifications[crs.CRSNumber] = &crs;
        CheckRecordCount<CRSDetails>(crs, 1);
    }
    for (const CRSDetails &details : header_.All<CRSDetails>()) {
        // The lookup gives a null pointer for a number that no identification has, and such
        // details are passed over. Several details of one CRS are each checked by their own type
        // code.
        if (const CRSRecord *crs = identifications[details.CRSNumber]) {
            CheckCRSRecordSet(*crs, details.CRSTypeCode);
        }
    }
}

void Px11RecordSetIntegrityChecker::CheckCRSRecordSet(const CRSRecord &crs, int typeCode) {
    auto counts = RecordSetOf(typeCode, IsPx11Version2(revision_));
    if (!counts) {
        return;
    }
    // The number that the method requires becomes the expectation, even where the record declares
    // another. Without a method record, or with a code of 0, none are expected, so a set that has
    // some is reported.
    if (counts->projectionParameter == AsStated) {
        const auto *method = FirstRecordOf<HC_ProjectionConversionMethodDetails>(header_, crs.CRSNumber);
        const int code = method ? CodeOfHeaderValue(method->EPSGCoordinateOperationMethodCode) : 0;
        counts->projectionParameter = code != 0 ? CheckParameterCount(*method, code, method->NumberOfParameters) : 0;
    }
    if (counts->axis == AsStated) {
        // Keeps a negative dimension from becoming an expected count; at 0, an axis record that is
        // present is one too many.
        counts->axis = std::max(0, header_.FindCoordinateSystemDimension(crs.CRSNumber));
    }
    CheckRecordCount<HC_CompoundCRSHorizontalCRSIdentification>(crs, counts->compoundHorizontal);
    CheckRecordCount<HC_CompoundCRSVerticalCRSIdentification>(crs, counts->compoundVertical);
    CheckRecordCount<HC_BaseCRSDetails>(crs, counts->baseGeographicCRS);
    CheckRecordCount<HC_GeodeticDatumDetails>(crs, counts->datum);
    // Follows the datum's count. Before version 2 that is only an upper limit: a CRS with a datum
    // passes without a prime meridian, but not with two.
    CheckRecordCount<HC_PrimeMeridianDetails>(crs, counts->datum, !IsPx11Version2(revision_));
    CheckRecordCount<HC_EllipsoidDetails>(crs, counts->ellipsoid);
    CheckRecordCount<HC_VerticalDatumDetails>(crs, counts->verticalDatum);
    CheckRecordCount<HC_EngineeringDatumDetails>(crs, counts->engineeringDatum);
    CheckRecordCount<HC_ProjectionConversionDetails>(crs, counts->projection);
    CheckRecordCount<HC_ProjectionConversionMethodDetails>(crs, counts->projectionMethod);
    CheckRecordCount<HC_ProjectionConversionParameterDetails>(crs, counts->projectionParameter);
    CheckRecordCount<HC_CoordinateSystemDetails>(crs, counts->coordinateSystem);
    CheckRecordCount<HC_CoordinateAxisDetails>(crs, counts->axis);
}

int Px11RecordSetIntegrityChecker::CheckParameterCount(const Px11Entity &methodRecord, int methodCode, int declared) {
    declared = declared == NullInteger ? 0 : declared;
    // For a method that isn't listed, the declared number is taken as required, so nothing is
    // reported here and the records are held against the declaration. For a listed one that takes
    // 7, a declared 5 is reported and 7 returned, which the caller then compares with the records
    // found.
    const int required = MethodParameterCount(methodCode).value_or(declared);
    if (declared != required) {
        findings_.AddError(std::to_string(declared) + " parameters declared but method requires " +
                               std::to_string(required),
                           methodRecord);
    }
    return required;
}

void Px11RecordSetIntegrityChecker::CheckCompoundCRSNumbers() {
    for (const auto &part : header_.All<HC_CompoundCRSHorizontalCRSIdentification>()) {
        if (part.HorizontalCRSNumber == part.CompoundCRSNumber) {
            findings_.AddError("Horizontal CRS Number should not be the same as the Compound CRS Number", part);
        }
    }
    for (const auto &part : header_.All<HC_CompoundCRSVerticalCRSIdentification>()) {
        if (part.VerticalCRSNumber == part.CompoundCRSNumber) {
            findings_.AddError("Vertical CRS Number should not be the same as the Compound CRS Number", part);
        }
    }
}

void Px11RecordSetIntegrityChecker::CheckTransformationRecordSets() {
    for (const TransformationRecord &transformation : header_.All<TransformationRecord>()) {
        CheckRecordCount<HC_CoordinateTransformationName>(transformation, 1);
        CheckRecordCount<HC_CoordinateTransformationDetails>(transformation, 1);
        CheckRecordCount<HC_CoordinateTransformationMethodDetails>(transformation, 1);
        CheckTransformationParameters(transformation);
    }
    for (const auto &details : header_.All<HC_CoordinateTransformationDetails>()) {
        if (details.SourceCRSNumber == details.TargetCRSNumber) {
            findings_.AddError("Source CRS Number should not be the same as the Target CRS Number", details);
        }
    }
}

void Px11RecordSetIntegrityChecker::CheckTransformationParameters(const TransformationRecord &transformation) {
    using File = HC_TransformationParameterFileDetails;
    using Value = HC_TransformationParameterDetails;
    const int number = NumberOf(transformation);
    const auto methods = RecordsOf<HC_CoordinateTransformationMethodDetails>(header_, number);
    // The first method record with a positive code decides, and others are passed over. If there
    // is none, the code stays 0 and the iterator isn't dereferenced.
    const auto method = std::ranges::find_if(methods, [](auto *m) { return m->CoordinateOperationMethodCode > 0; });
    const int code = method == methods.end() ? 0 : (*method)->CoordinateOperationMethodCode;
    const int required = code == 0 ? 0 : CheckParameterCount(**method, code, (*method)->NumberOfParameters);
    // Reached without a usable method and also for a method that takes no parameters; in both
    // cases neither kind of parameter record may be there.
    if (required == 0) {
        CheckRecordCount<File>(transformation, 0);
        CheckRecordCount<Value>(transformation, 0);
    } else if (IsParameterFileMethod(code)) {
        // Only the file records are held against the number; value records beside them are not
        // counted.
        CheckRecordCount<File>(transformation, required);
    } else if (MethodParameterCount(code)) {
        CheckRecordCount<Value>(transformation, required);
    } else { // nothing tells which of an unlisted method's parameters are files
        // The two kinds are added up: with 2 required, one file and one value pass. The finding
        // speaks of files only if there are files and no values.
        const int files = Count<File>(number);
        const int values = Count<Value>(number);
        CompareCount(transformation, files > 0 && values == 0 ? File::type : Value::type, required, files + values,
                     false);
    }
}

void Px11RecordSetIntegrityChecker::CheckTransformationRequired() {
    const auto &systems = header_.All<CRSDetails>();
    const auto isGeographic = [](const CRSDetails &crs) { return crs.CRSTypeCode == 2 || crs.CRSTypeCode == 3; };
    // A transformation in either header is enough. The count of at least two also guarantees that
    // the search below finds a system to dereference, and the finding is attached to the first
    // one.
    if (std::ranges::count_if(systems, isGeographic) >= 2 && header_.All<TransformationRecord>().empty() &&
        secondHeader_.All<TransformationRecord>().empty()) {
        findings_.AddMissingRecord(TransformationRecord::type,
                                   " (required if more than one geographic CRS defined in \"HC,1,3,0: Coordinate "
                                   "Reference System Implicit Identification\")",
                                   *std::ranges::find_if(systems, isGeographic));
    }
}

} // namespace Domain
