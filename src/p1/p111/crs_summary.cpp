/*
 * Gathers from the header's records how the coordinates of each reference system are to be read:
 * which comes first, in what unit, and how angles are written. `FindCRSs` first collects names and
 * kinds, then resolves compound systems to their horizontal part, then reads axes and units.
 * Systems whose first axis is not given are put off and looked up together in the EPSG database.
 * `ReadAngle` later uses the finished summary to turn a text into radians.
 */
#include "p1/p111/crs_summary.h"

#include "epsg/database/epsg_db.h"
#include "p1/p1_types.h"
#include "px11/checks/variant_data.h"
#include "px11/entities/entities_hc.h"
#include "px11/header.h"
#include "px11/mapping/axis_order.h"
#include "px11/mapping/header_codes.h"
#include "px11/mapping/px11_to_epsg_mapper.h"

#include <algorithm>
#include <numbers>
#include <vector>

namespace Domain {

namespace {

using namespace Px11;
using Kind = CRSSummary::Kind;

Kind KindOfTypeCode(int code) {
    // Codes outside 1 to 12 are not looked up and end as `Other`.
    constexpr int LastCode = 12;
    switch (code >= 1 && code <= LastCode ? CRSKindOfHeader(code) : EPSG::CRSKind::Unknown) {
    case EPSG::CRSKind::Projected:
        return Kind::Projected;
    case EPSG::CRSKind::Geographic2D:
    case EPSG::CRSKind::Geographic3D:
        return Kind::Geographic;
    case EPSG::CRSKind::Vertical:
        return Kind::Vertical;
    default:
        return Kind::Other;
    }
}

/// By the unit's code: the factors of degrees are often rounded or left out, and all their notations are read as such.
double RadiansPerUnit(const Px11Header &header, int unitNumber) {
    constexpr int Grad = 9105;
    constexpr int Gon = 9106;
    const auto &units = header.All<HC_UnitsofMeasureDefinition>();
    const auto unit = std::ranges::find(units, unitNumber, &HC_UnitsofMeasureDefinition::UnitNumber);
    // An undefined unit gives code 0 and is read as degrees. For grads and gons the factor is pi /
    // 200, so that 100 of them make a right angle.
    const int code = unit == units.end() ? 0 : unit->EPSGUnitCode;
    return code == EPSG::UnitCode::Radian ? 1 : code == Grad || code == Gon ? std::numbers::pi / 200 : App::DegToRad;
}

/// False when the header doesn't give the first axis.
bool ReadAxes(const Px11Header &header, CRSSummary &crs) {
    bool found = false;
    // A guess for when no axis is found: latitude first. `kind` and `horizontalNumber` have to be
    // set before this is called.
    crs.northFirst = crs.kind == Kind::Geographic;
    for (const auto &axis : header.All<HC_CoordinateAxisDetails>()) {
        if (axis.CRSNumber == crs.horizontalNumber && axis.CoordinateOrder == 1) {
            crs.northFirst = PointsNorth(axis.AxisName, axis.AxisOrientation);
            crs.unitFactor = crs.kind == Kind::Projected ? MetresPerUnit(header, axis.UnitCode) : 1;
            crs.radiansPerUnit = RadiansPerUnit(header, axis.UnitCode);
            found = true;
        }
    }
    return found;
}

/// The code of a coordinate system tells its axes too. That takes a database, so it is for headers that need it.
void AskMappingForAxes(const Px11Header &header, const std::vector<CRSSummary *> &crss) {
    const auto database = EPSG::EPSG_DB::NewWorkingDB("");
    Px11ToEPSGMapper mapper(database.get(), header, nullptr);
    mapper.Map(false);
    for (CRSSummary *crs : crss) {
        // A system that isn't found keeps its defaults. `radiansPerUnit` isn't touched here and
        // stays at degrees.
        if (const auto *mapped =
                database->DAO<EPSG::CoordRefSys>().GetByCode(mapper.GetRefCode(crs->horizontalNumber))) {
            crs->northFirst = IsNorthFirst(*mapped);
            crs->unitFactor = mapped->GetLinearUnitFactor();
        }
    }
}

} // namespace

// Units are converted by (A + B * value) / (C + D * value).
double MetresPerUnit(const Px11Header &header, int unitNumber) {
    for (const auto &unit : header.All<HC_UnitsofMeasureDefinition>()) {
        // With A and D taken as 0, the formula comes down to B / C: 12 and 39.37 give 0.3048006. A
        // factor that isn't positive makes the unit count as 1, which also avoids a division by
        // zero.
        if (unit.UnitNumber == unitNumber && unit.BaseUnitNumber > 0 && unit.ConversionFactorB > 0 &&
            unit.ConversionFactorC > 0) {
            return unit.ConversionFactorB / unit.ConversionFactorC;
        }
    }
    return 1;
}

double CRSSummary::ReadAngle(std::string_view text, int coordinate) const {
    const VariantDataType type = angleTypes.at(static_cast<std::size_t>(coordinate - 1));
    const Variant angle(std::string(text), type);
    const double value = angle.GetValue();
    // Coordinate 1 is the latitude if north comes first, and coordinate 2 if it doesn't. A
    // hemisphere letter of the other kind, such as E on a latitude, makes the text unreadable.
    const bool isLatitude = northFirst == (coordinate == 1);
    if (value == NoValue || (angle.HasHemisphere() && (angle.GetHemisphere() == Hemisphere::Latitude) != isLatitude)) {
        return NoValue;
    }
    // Sexagesimal notations need the conversion of their own unit, as a plain factor can't split
    // minutes and seconds. `radiansPerUnit` is for the other notations.
    if (const int unitCode = SexagesimalUnitOfDataType(type)) {
        EPSG::UOM unit;
        unit.code = unitCode;
        return unit.ToStandardUnit(value);
    }
    return value * radiansPerUnit;
}

std::map<int, CRSSummary> FindCRSs(const Px11Header &header, PxRecordsVariantData &dataTypes) {
    std::map<int, CRSSummary> all;
    for (const auto &implicit : header.All<HC_CoordinateReferenceSystemImplicitIdentification>()) {
        all[implicit.CRSNumber].name = implicit.CRSName;
    }
    for (const auto &details : header.All<HC_CoordinateReferenceSystemDetails_ExplicitDefinition>()) {
        CRSSummary &crs = all[details.CRSNumber];
        crs.kind = KindOfTypeCode(details.CRSTypeCode);
        crs.name = crs.name.empty() ? details.CRSName : crs.name;
    }
    // The pointers stay good because elements of a `std::map` don't move, and none are added from
    // here on.
    std::vector<CRSSummary *> withoutAxes;
    for (auto &[number, crs] : all) {
        crs.horizontalNumber = number;
        if (header.IsCompoundCRS(number)) {
            // If CRS 3 is compound with CRS 1 as its horizontal part, it takes the kind of 1 and
            // the axes recorded for 1. The kinds were all set in the loop above, so the order of
            // numbers doesn't matter. `find` is used so that an undefined part adds no entry.
            crs.horizontalNumber = header.FindCompoundHorizontalCRSNumber(number);
            const auto part = all.find(crs.horizontalNumber);
            crs.kind = part == all.end() ? Kind::Other : part->second.kind;
        }
        if (!ReadAxes(header, crs) && (crs.kind == Kind::Projected || crs.kind == Kind::Geographic)) {
            withoutAxes.push_back(&crs);
        }
        for (int i = 0; i < 2 && crs.kind == Kind::Geographic; ++i) {
            // Asked with the system's own number, also for a compound one, unlike the axes.
            const VariantDataType type = dataTypes.GetCRSCoordinateDataType(number, i + 1);
            crs.angleTypes[static_cast<std::size_t>(i)] =
                type == VariantDataType::None ? VariantDataType::FloatingPoint : type;
        }
    }
    if (!withoutAxes.empty()) {
        AskMappingForAxes(header, withoutAxes);
    }
    return all;
}

} // namespace Domain
