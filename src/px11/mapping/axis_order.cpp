/*
 * Turns a pair of coordinates from a file's axis order and units into what computations take, and
 * back. Both directions use the same two helpers in opposite order: on the way in, angles are
 * converted while the pair still matches the axes and are swapped afterwards; on the way out, the
 * swap comes first. Keep the two mirrored, or an angle gets the unit of the other axis.
 */
#include "px11/mapping/axis_order.h"

#include "epsg/entities/epsg_entities.h"
#include "foundation/app_constants.h"
#include "foundation/text/string_utils.h"

namespace Domain {

namespace {

using namespace EPSG;

// A swap undoes itself, so one function serves both directions. Projected pairs are turned when
// the northing comes first, geographic ones when the longitude does.
CoordinatePair InOtherOrder(const CoordRefSys &crs, CoordinatePair pair) {
    const bool differs = crs.IsProjected() ? IsNorthFirst(crs) : crs.IsGeographic() && !IsNorthFirst(crs);
    return differs ? CoordinatePair{pair.second, pair.first} : pair;
}

/// Of a pair in the order of the axes. `convert` gets the angle and the unit of its axis, which may be null.
CoordinatePair ConvertAngles(const CoordRefSys &crs, CoordinatePair pair, double (*convert)(double, const UOM *)) {
    const auto onAxis = [&](double value, CoordAxis *CoordSys::*member) {
        const CoordAxis *axis = crs.coordSys ? crs.coordSys->*member : nullptr;
        return value == App::NullValue ? value : convert(value, axis ? axis->uom : nullptr);
    };
    return crs.IsGeographic()
               ? CoordinatePair{onAxis(pair.first, &CoordSys::axis1), onAxis(pair.second, &CoordSys::axis2)}
               : pair;
}

double ToRadians(double angle, const UOM *unit) { return unit ? unit->ToStandardUnit(angle) : angle * App::DegToRad; }
double FromRadians(double angle, const UOM *unit) {
    return unit ? unit->FromStandardUnit(angle) : angle / App::DegToRad;
}

} // namespace

CoordinatePair FromAxisOrder(const CoordRefSys &crs, CoordinatePair inFile) {
    const CoordRefSys *part = HorizontalPart(crs);
    return part ? InOtherOrder(*part, ConvertAngles(*part, inFile, ToRadians)) : inFile;
}

CoordinatePair ToAxisOrder(const CoordRefSys &crs, CoordinatePair computed) {
    const CoordRefSys *part = HorizontalPart(crs);
    return part ? ConvertAngles(*part, InOtherOrder(*part, computed), FromRadians) : computed;
}

const CoordRefSys *HorizontalPart(const CoordRefSys &crs) { return crs.IsCompound() ? crs.horizontalCRS : &crs; }

bool IsNorthFirst(const CoordRefSys &crs) {
    const CoordRefSys *part = HorizontalPart(crs);
    const CoordAxis *axis = part && part->coordSys ? part->coordSys->axis1 : nullptr;
    return axis ? PointsNorth(axis->GetName(), axis->orientation) : part && part->IsGeographic();
}

bool PointsNorth(std::string_view axisName, std::string_view orientation) {
    // The name is searched for all the words before the orientation is looked at: "easting" along
    // "north" gives false, while "x" along "north" finds nothing in the name and gives true.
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

} // namespace Domain
