/*
 * Answers questions about a coordinate reference system from the entities it points to: whether it
 * fits a search, which datum it stands on, what unit its coordinates have and what its projection
 * consists of. Those pointers may be null, and the answers then fall back, as to the metre for an
 * unknown unit. GetProjectionSummary draws the others together, taking the datum through the base
 * CRS and the unit from the first axis. Validate holds the rules on which parts each kind must
 * have.
 */
#include "epsg/entities/entity_dump.h"
#include "epsg/entities/epsg_entities.h"
#include "epsg/entities/parm_summary.h"
#include "foundation/math/math_utils.h"

#include <numbers>

namespace Domain::EPSG {

namespace {

constexpr double DegreesPerRadian = 180 / std::numbers::pi;

/// The unit of a projected CRS's coordinates; null when it isn't known.
const UOM *LinearUnitOf(const CoordRefSys &crs) {
    return crs.IsProjected() && crs.coordSys && crs.coordSys->axis1 ? crs.coordSys->axis1->uom : nullptr;
}

// Takes the ellipsoid as non-const because ComputeConstants writes a missing axis or flattening
// back into the entity. Its result can be ignored: when it fails, the summary shows the values as
// they stand.
SpheroidSummary Summarise(Ellipsoid &ellipsoid) {
    ellipsoid.ComputeConstants();
    const double metres =
        ellipsoid.uom ? ellipsoid.uom->ToStandardUnit(ellipsoid.semiMajorAxis) : ellipsoid.semiMajorAxis;
    return {{ellipsoid.code, ellipsoid.name}, metres, ellipsoid.inverseFlattening};
}

PmSummary Summarise(const PrimeMeridian &meridian) {
    const double longitude = meridian.greenwichLongitude;
    // The standard unit of angles is the radian, and the rounding drops the noise that the way
    // through it leaves. Without a unit the longitude counts as degrees.
    const double degrees = meridian.uom ? meridian.uom->ToStandardUnit(longitude) * DegreesPerRadian : longitude;
    return {{meridian.code, meridian.name}, Utils::RoundToDecimals(degrees, 12)};
}

} // namespace

bool CoordRefSys::MatchesKindFilter(CRSSearchKind searchKind) const {
    const bool isGeographic2D = kind == CRSKind::Geographic2D;
    // Combined filters accept the union of their kinds. There is no default case, so a compiler
    // that checks switches can point out a new filter that is not handled here; at run time it
    // would match nothing.
    switch (searchKind) {
    case CRSSearchKind::Any:
        return true;
    case CRSSearchKind::Geographic:
        return IsGeographic();
    case CRSSearchKind::Projected:
        return IsProjected();
    case CRSSearchKind::ProjectedOrGeographic2D:
        return IsProjected() || isGeographic2D;
    case CRSSearchKind::ProjectedOrGeographic:
        return IsProjected() || IsGeographic();
    case CRSSearchKind::ProjectedGeographicOrGeocentric:
        return IsProjected() || IsGeographic() || IsGeocentric();
    case CRSSearchKind::Vertical:
        return IsVertical();
    case CRSSearchKind::Engineering:
        return IsEngineering();
    }
    return false;
}

Datum *CoordRefSys::GetDatum() const {
    // "MSL depth (ft)" stands on "MSL depth", and that on "MSL height". A user's CRSs may stand on each other.
    constexpr int MostBases = 8;
    const CoordRefSys *crs = this;
    // A projected CRS goes to its base even when it has a datum of its own, other kinds only when
    // they have none. Two CRSs without a datum that stand on each other end the walk after 8
    // steps, with null.
    for (int i = 0; i < MostBases && crs->baseCRS && (crs->IsProjected() || !crs->datum); ++i) {
        crs = crs->baseCRS;
    }
    return crs->datum;
}

double CoordRefSys::GetLinearUnitFactor() const {
    const UOM *unit = LinearUnitOf(*this);
    return unit ? unit->ToStandardUnit(1) : 1;
}

std::string CoordRefSys::GetLinearUnitName() const {
    const UOM *unit = LinearUnitOf(*this);
    return unit ? unit->name : "metre";
}

std::string CoordRefSys::GetScopeText() const { return scope ? scope->name : scopeText; }

ProjectionSummary CoordRefSys::GetProjectionSummary() const {
    ProjectionSummary summary;
    if (!IsProjected()) {
        return summary;
    }
    summary.crs = {code, name};
    if (baseCRS) {
        summary.baseCrs = {baseCRS->code, baseCRS->name};
        if (const Datum *baseDatum = baseCRS->GetDatum()) {
            summary.datum = {baseDatum->code, baseDatum->name};
            if (baseDatum->ellipsoid) {
                summary.ellipsoid = Summarise(*baseDatum->ellipsoid);
            }
            if (baseDatum->primeMeridian) {
                summary.primeMeridian = Summarise(*baseDatum->primeMeridian);
            }
        }
    }
    if (projection) {
        summary.conversion = {projection->code, projection->name};
        if (projection->method) {
            summary.method = {projection->method->code, projection->method->name};
            summary.parameters = SummariseParameters(*projection, LinearUnitOf(*this));
        }
    }
    summary.linearUnitFactor = GetLinearUnitFactor();
    return summary;
}

// Called by ComputeCRSResolution. For a CRS in international feet and 0.01 m on the ground it
// finds 0.3048 / 0.01 = 30.48 steps per foot, hence 2 decimals and a resolution of 1 / 30.48,
// about 0.033 feet.
void CoordRefSys::SetResolution(int decimals, double resolution) {
    decimals_ = decimals;
    resolution_ = resolution;
}

void CoordRefSys::DumpText(std::vector<std::string> &lines, int level) const {
    EntityDump dump(lines, level, "Coordinate Reference System");
    dump.Add("code", code);
    dump.Add("name", name);
    dump.Add("type", CRSKindName(kind));
    DumpReferences({areaOfUse, extent, coordSys, datum}, lines, level + 1);
    if (baseCRS) {
        dump.Add("base geographic CRS", baseCRS->name);
    }
    DumpReferences({projection, horizontalCRS, verticalCRS}, lines, level + 1);
}

void CoordRefSys::Validate() {
    if (!IsCompound()) {
        RequirePart(coordSys, "coordinate system is missing");
    }
    // A projected CRS is not asked for a datum, since GetDatum reads it from the base.
    if (!IsProjected() && !IsCompound()) {
        RequirePart(datum, "datum is missing");
    }
    if (IsProjected()) {
        RequirePart(baseCRS, "base geographic CRS is missing");
        RequirePart(projection, "projection is missing");
    }
    if (IsCompound()) {
        RequirePart(horizontalCRS, "horizontal CRS is missing");
        RequirePart(verticalCRS, "vertical CRS is missing");
    }
}

// Entries are null for parts that this CRS lacks. A new pointer member belongs here and, if copied
// runs need it, in EntityCopier::ReplaceParts.
std::vector<const Entity *> CoordRefSys::GetReferences() const {
    return {areaOfUse, extent, coordSys, datum, baseCRS, projection, horizontalCRS, verticalCRS};
}

} // namespace Domain::EPSG
