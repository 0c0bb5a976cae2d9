/*
 * Checks a header against the EPSG dataset: whether WGS 84 is there and connected, whether codes
 * are deprecated, and whether codes and stated sources fit together. CheckEPSG is the way in and
 * maps the header first, because checks such as CheckWGS84Definitions read the mapped CRSs and
 * operations without testing that they exist. Findings go to the record concerned, or to the
 * header as a whole where something is missing.
 */
#include "epsg/transformations/operation_path.h"
#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"
#include "px11/entities/entities_hc.h"
#include "px11/integrity/header_geodesy.h"
#include "px11/integrity/px11_integrity_checker.h"

#include <algorithm>

namespace Domain {

namespace {

using namespace EPSG;
using namespace Px11;

/// A CRS of the header; 0 and 0 for none.
struct NumberedCRS {
    // The number is the header's own reference to the CRS, the code is its EPSG code; the two need
    // not be equal.
    int number = 0;
    int code = 0;
};

struct WGS84Systems {
    NumberedCRS in2D;
    NumberedCRS in3D;

    // Tests the codes, as these are what marks a slot as filled.
    bool IsEmpty() const { return in2D.code == 0 && in3D.code == 0; }
};

/// WGS 84 itself, and only without it its realisations.
WGS84Systems FindWGS84(const HeaderGeodesy &mapped) {
    WGS84Systems itself;
    WGS84Systems realised;
    for (const auto &[number, crs] : mapped.CRSs()) {
        // 4326 is the two-dimensional WGS 84 and 4979 the three-dimensional one.
        if (crs->code == 4326 || crs->code == 4979) {
            (crs->code == 4326 ? itself.in2D : itself.in3D) = {number, crs->code};
        } else if (IsWGS84GeographicCode(crs->code)) {
            NumberedCRS &slot = IsWGS84Geographic2DCode(crs->code) ? realised.in2D : realised.in3D;
            // The first realisation found stays, so the result follows the order of the mapped
            // CRSs.
            slot = slot.code != 0 ? slot : NumberedCRS{number, crs->code};
        }
    }
    // The two sets are never mixed. A header with 4326 and a three-dimensional realisation gives
    // 4326 alone, with the 3D slot empty.
    return itself.IsEmpty() ? realised : itself;
}

// Method and parameter records carry the code to look up in a field of their own, so that field
// goes before the reference number. The choice is made at compile time, which lets one template
// serve record types that lack these fields.
template <class Record> int CodeOfRecord(const Record &record) {
    if constexpr (requires { record.CoordinateOperationMethodCode; }) {
        return record.CoordinateOperationMethodCode;
    } else if constexpr (requires { record.CoordinateOperationParameterCode; }) {
        return record.CoordinateOperationParameterCode;
    } else {
        return record.GetRefNumber();
    }
}

} // namespace

void Px11IntegrityChecker::CheckEPSG() {
    using Checker = Px11IntegrityChecker;
    using Options = Px11IntegrityOptions;
    // If the mapping fails, none of the checks below run, as they would have nothing to compare
    // with.
    if (MapHeaderToEPSG()) {
        Run({
            {&Checker::CheckExamplePointConversions, &Options::checkExamplePointConversions},
            {&Checker::CheckBinGrids, &Options::checkBinGrids},
            {&Checker::CheckWGS84Definitions, &Options::checkWGS84Presence},
            {&Checker::CheckBinGridAxisOrientation},
            {&Checker::CheckDeprecatedEPSGCodes},
            {&Checker::CheckEPSGSourceDetails},
        });
    }
}

void Px11IntegrityChecker::CheckWGS84Definitions() {
    const WGS84Systems wgs84 = FindWGS84(*mapped_);
    // The transformations looked for below start from WGS 84, so without it there is one finding
    // and no more.
    if (wgs84.IsEmpty()) {
        findings_.AddGeneralError("CRS WGS 84 missing");
        return;
    }
    const auto reportMissing = [this](const char *from, int fromNumber, const char *to, int toNumber) {
        findings_.AddGeneralError(
            Utils::StrFormat("Transformation from %s CRS (%d) to %s CRS (%d) missing", from, fromNumber, to, toNumber));
    };
    const NumberedCRS in2D = wgs84.in2D;
    const NumberedCRS in3D = wgs84.in3D;
    // Only the first projected CRS is tested, and a header without one needs no way to a base CRS.
    if (const CoordRefSys *projected = mapped_->FirstProjectedCRS()) {
        const CoordRefSys *base = projected->baseCRS;
        // Whether the header has a way, not whether it can be computed here: its grid file may not be installed.
        const auto leadsToBase = [&](const NumberedCRS &from) {
            const CoordRefSys *crs = mapped_->CRS(from.number);
            return crs && FindOperationPath(mapped_->Operations(), *crs, *base);
        };
        // The missing base must be tested first, since the path search dereferences it. A way from
        // either the 2D or the 3D system is enough.
        if (!base || !(leadsToBase(in2D) || leadsToBase(in3D))) {
            reportMissing("WGS 84", (in3D.code != 0 ? in3D : in2D).number, "base geographic", base ? base->code : 0);
        }
    }
    // The pairs are compared by least and greatest code, so the direction doesn't matter: 4979 to
    // 4326 and 4326 to 4979 both become 4326, 4979.
    const auto dropsHeight = [&](const CoordOp *operation) {
        return operation->methodCode == MethodCode::Geographic3DTo2D &&
               std::minmax(operation->sourceCRSCode, operation->targetCRSCode) == std::minmax(in2D.code, in3D.code);
    };
    // The step between 3D and 2D is required only when the header has both systems.
    if (in2D.code != 0 && in3D.code != 0 && std::ranges::none_of(mapped_->Operations(), dropsHeight)) {
        reportMissing("3D WGS 84", in3D.number, "2D WGS 84", in2D.number);
    }
}

// Reports records whose EPSG entity is marked as deprecated. The entity type names the table to
// look in, so it must fit the kind of code the record holds.
template <class Record, class Entity> void Px11IntegrityChecker::CheckDeprecatedDefinitions() {
    for (const Record &record : header_.All<Record>()) {
        const int code = CodeOfRecord(record);
        // Codes outside the EPSG range are not looked up, and a code without an entity is passed
        // over here, not reported.
        const Entity *entity = IsEpsgCode(code) ? mapped_->Reference().DAO<Entity>().GetByCode(code) : nullptr;
        if (entity && entity->metaData.deprecated) {
            findings_.AddError("EPSG: " + std::string(entity->GetEntityTypeName()) + " is deprecated", record);
        }
    }
}

// Pairs each record type with its table. Geodetic, vertical and engineering datums share one, and
// so do projections and transformations, as both are coordinate operations.
void Px11IntegrityChecker::CheckDeprecatedEPSGCodes() {
    CheckDeprecatedDefinitions<HC_UnitsofMeasureDefinition, UOM>();
    CheckDeprecatedDefinitions<HC_CoordinateReferenceSystemImplicitIdentification, CoordRefSys>();
    CheckDeprecatedDefinitions<HC_GeodeticDatumDetails, Datum>();
    CheckDeprecatedDefinitions<HC_PrimeMeridianDetails, PrimeMeridian>();
    CheckDeprecatedDefinitions<HC_EllipsoidDetails, Ellipsoid>();
    CheckDeprecatedDefinitions<HC_VerticalDatumDetails, Datum>();
    CheckDeprecatedDefinitions<HC_EngineeringDatumDetails, Datum>();
    CheckDeprecatedDefinitions<HC_ProjectionConversionDetails, CoordOp>();
    CheckDeprecatedDefinitions<HC_ProjectionConversionMethodDetails, CoordOpMethod>();
    CheckDeprecatedDefinitions<HC_ProjectionConversionParameterDetails, CoordOpParm>();
    CheckDeprecatedDefinitions<HC_CoordinateSystemDetails, CoordSys>();
    CheckDeprecatedDefinitions<HC_CoordinateAxisDetails, CoordAxis>();
    CheckDeprecatedDefinitions<HC_CoordinateTransformationImplicitIdentification, CoordOp>();
    CheckDeprecatedDefinitions<HC_CoordinateTransformationMethodDetails, CoordOpMethod>();
    CheckDeprecatedDefinitions<HC_TransformationParameterDetails, CoordOpParm>();
    CheckDeprecatedDefinitions<HC_TransformationParameterFileDetails, CoordOpParm>();
}

// Reports details of the EPSG dataset on records without an EPSG code, which is a reference number
// below 1. A record with number 0 that gives a version and a date gets two findings, for fields 9
// and 10.
template <class Record> void Px11IntegrityChecker::CheckDatasetOfUncoded() {
    for (const Record &record : header_.All<Record>()) {
        const auto check = [&](int field, const std::string &what, bool isGiven) {
            if (isGiven && record.GetRefNumber() < 1) {
                findings_.AddError("EPSG: " + FieldText(field, what + " of EPSG-compliant database referenced", true) +
                                       ": " + what + " given but CRS is not EPSG",
                                   record);
            }
        };
        check(9, "Version", !record.EPSGDatabaseVersion.empty());
        check(10, "Date", !record.EPSGDatabaseDate.IsNone());
        check(11, "Source", !record.EPSGDatabaseSource.empty());
    }
}

void Px11IntegrityChecker::CheckEPSGSourceDetails() {
    for (const auto &unit : header_.All<HC_UnitsofMeasureDefinition>()) {
        // Works in one direction only: a code calls for EPSG in the source description, but a
        // description that mentions EPSG without a code is not reported.
        if (unit.EPSGUnitCode > 0 && !Utils::ContainsText(unit.SourceDescription, "EPSG")) {
            findings_.AddError(
                "EPSG: " + FieldText(16, "EPSG Unit Code", true) + ": EPSG code given but source is not EPSG", unit);
        }
    }
    CheckDatasetOfUncoded<HC_CoordinateReferenceSystemImplicitIdentification>();
    CheckDatasetOfUncoded<HC_CoordinateTransformationImplicitIdentification>();
}

} // namespace Domain
