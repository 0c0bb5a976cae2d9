#include "epsg/wgs84_shift.h"

#include "epsg/database/epsg_db.h"
#include "epsg/projections/projection.h"
#include "foundation/app_constants.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <tuple>

namespace Domain::EPSG {

namespace {

/// In degrees; an area across the date line has its west in the east.
struct Bounds {
    double south, west, north, east;

    double Width() const { return east - west + (east < west ? 360 : 0); }
    double Size() const { return (north - south) * Width(); }
    bool Holds(const GeographicPoint &place) const {
        const double latitude = place.latitude * App::RadToDeg;
        return latitude >= south && latitude <= north &&
               std::fmod(place.longitude * App::RadToDeg - west + 720, 360) <= Width();
    }
};

std::optional<Bounds> AreaOf(const CoordOp &operation) {
    const auto boundsOf = [](const auto &area) {
        return Bounds{area.southBoundLat, area.westBoundLon, area.northBoundLat, area.eastBoundLon};
    };
    return operation.extent      ? std::optional(boundsOf(*operation.extent))
           : operation.areaOfUse ? std::optional(boundsOf(*operation.areaOfUse))
                                 : std::nullopt;
}

/// Three or seven, perhaps behind a change of the prime meridian.
bool HasShiftParameters(const CoordOp *operation) {
    if (!operation) {
        return false;
    }
    if (operation->IsConcatenated()) {
        return !operation->steps.empty() && std::ranges::all_of(operation->steps, HasShiftParameters);
    }
    const CoordOpMethod *const method = operation->method;
    return method && (method->IsRot7Method() || method->code == MethodCode::LongitudeRotation) &&
           !operation->parmValues.empty();
}

} // namespace

CoordOp *FindShiftToWGS84(EPSG_DB &database, int crsCode, std::span<const GeographicPoint> places) {
    std::vector<CoordOp *> shifts;
    database.DAO<CoordOp>().Select(
        shifts, CombinedFilter(FilterCoordOpBySourceOrTargetCRS(crsCode), SimpleFilter(CannedFilter::NotDeprecated)));
    std::erase_if(shifts, [&](const CoordOp *shift) {
        const CoordRefSys *const other = shift->sourceCRSCode == crsCode ? shift->targetCRS : shift->sourceCRS;
        const std::optional<Bounds> area = AreaOf(*shift);
        const bool fits =
            !area || IsZeroShift(*shift) ||
            (!places.empty() && std::ranges::all_of(places, [&](auto &place) { return area->Holds(place); }));
        return !other || !other->IsWGS84() || !HasShiftParameters(shift) || !fits;
    });
    const auto best = std::ranges::min_element(shifts, {}, [](const CoordOp *shift) {
        const std::optional<Bounds> area = AreaOf(*shift);
        return std::tuple(!IsZeroShift(*shift), shift->steps.size(), shift->accuracy, area ? area->Size() : 0);
    });
    return best == shifts.end() ? nullptr : *best;
}

bool IsZeroShift(const CoordOp &operation) {
    return operation.method && operation.method->IsRot7Method() && !operation.parmValues.empty() &&
           operation.GetPositionVector(false) == Rot7Values();
}

bool UsesFiles(const CoordOp &operation) {
    return std::ranges::any_of(operation.parmValues, [](const auto &value) { return !value.fileRef.empty(); }) ||
           std::ranges::any_of(operation.steps, [](const CoordOp *step) { return step && UsesFiles(*step); });
}

} // namespace Domain::EPSG
