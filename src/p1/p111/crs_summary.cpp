#include "p1/p111/crs_summary.h"

#include "epsg/entities/epsg_codes.h"
#include "epsg/entities/epsg_entities.h"
#include "foundation/text/string_utils.h"
#include "p1/p1_types.h"
#include "px11/checks/variant_data.h"
#include "px11/entities/entities_hc.h"
#include "px11/header.h"

#include <algorithm>

namespace Domain {

namespace {

using namespace Px11;
using Kind = CRSSummary::Kind;

Kind KindOfTypeCode(int code) {
    switch (code) {
    case 1:
    case 12: // with heights
        return Kind::Projected;
    case 2:
    case 3:
    case 9: // dynamic
    case 10:
        return Kind::Geographic;
    case 5:
        return Kind::Vertical;
    default:
        return Kind::Other;
    }
}

/// Units are converted by (A + B * value) / (C + D * value).
double MetresPerUnit(const Px11Header &header, int unitNumber) {
    for (const auto &unit : header.All<HC_UnitsofMeasureDefinition>()) {
        if (unit.UnitNumber == unitNumber && unit.BaseUnitNumber > 0 && unit.ConversionFactorB > 0 &&
            unit.ConversionFactorC > 0) {
            return unit.ConversionFactorB / unit.ConversionFactorC;
        }
    }
    return 1;
}

void ReadAxes(const Px11Header &header, int horizontalCRS, CRSSummary &crs) {
    crs.northFirst = crs.kind == Kind::Geographic;
    for (const auto &axis : header.All<HC_CoordinateAxisDetails>()) {
        if (axis.CRSNumber == horizontalCRS && axis.CoordinateOrder == 1) {
            crs.northFirst = PointsNorth(axis.AxisName, axis.AxisOrientation);
            crs.unitFactor = crs.kind == Kind::Projected ? MetresPerUnit(header, axis.UnitCode) : 1;
        }
    }
}

int SexagesimalUnit(VariantDataType type) {
    switch (type) {
    case VariantDataType::SexagesimalDM:
        return EPSG::UnitCode::SexagesimalDM;
    case VariantDataType::SexagesimalDMS:
        return EPSG::UnitCode::SexagesimalDMS;
    case VariantDataType::SexagesimalDMSS:
        return EPSG::UnitCode::SexagesimalDMSs;
    default:
        return 0;
    }
}

} // namespace

bool PointsNorth(std::string_view axisName, std::string_view orientation) {
    for (const std::string_view text : {axisName, orientation}) {
        const auto has = [&](std::string_view word) { return Utils::ContainsText(text, word, true); };
        if (has("east") || has("longitude") || has("west")) {
            return false;
        }
        if (has("north") || has("latitude") || has("south")) {
            return true;
        }
    }
    return false;
}

double CRSSummary::ReadAngle(std::string_view text, int coordinate) const {
    const VariantDataType type = angleTypes.at(static_cast<std::size_t>(coordinate - 1));
    const double value = Variant(std::string(text), type).GetValue();
    if (value == NoValue) {
        return value;
    }
    if (const int unitCode = SexagesimalUnit(type)) {
        EPSG::UOM unit;
        unit.code = unitCode;
        return unit.ToStandardUnit(value);
    }
    return value * App::DegToRad;
}

std::map<int, CRSSummary> FindCRSs(const Px11Header &header, PxRecordsVariantData &dataTypes) {
    std::map<int, CRSSummary> all;
    for (const auto &implicit : header.All<HC_CoordinateReferenceSystemImplicitIdentification>()) {
        CRSSummary &crs = all[implicit.CRSNumber];
        crs.epsgCode = std::max(implicit.EPSGCRSCode, 0);
        crs.name = implicit.CRSName;
    }
    for (const auto &details : header.All<HC_CoordinateReferenceSystemDetails_ExplicitDefinition>()) {
        CRSSummary &crs = all[details.CRSNumber];
        crs.kind = KindOfTypeCode(details.CRSTypeCode);
        crs.epsgCode = crs.epsgCode > 0 ? crs.epsgCode : std::max(details.EPSGCRSCode, 0);
        crs.name = crs.name.empty() ? details.CRSName : crs.name;
    }
    for (auto &[number, crs] : all) {
        int horizontal = number;
        crs.horizontalCode = crs.epsgCode;
        if (header.IsCompoundCRS(number)) {
            horizontal = header.FindCompoundHorizontalCRSNumber(number);
            const auto part = all.find(horizontal);
            crs.kind = part == all.end() ? Kind::Other : part->second.kind;
            crs.horizontalCode = part == all.end() ? 0 : part->second.epsgCode;
        }
        ReadAxes(header, horizontal, crs);
        for (int i = 0; i < 2 && crs.kind == Kind::Geographic; ++i) {
            const VariantDataType type = dataTypes.GetCRSCoordinateDataType(number, i + 1);
            crs.angleTypes[static_cast<std::size_t>(i)] =
                type == VariantDataType::None ? VariantDataType::FloatingPoint : type;
        }
    }
    return all;
}

} // namespace Domain
