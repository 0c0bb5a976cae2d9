/*
 * Compares two angles in radians, with whole turns taken out of the difference, so that -180 and
 * 180 degrees are the same.
 */
#include "epsg/entities/same_angle.h"

#include "epsg/entities/epsg_entities.h"

#include <cmath>
#include <numbers>

namespace Domain::EPSG {

bool AreSameAngle(double a, const UOM *unitOfA, double b, const UOM *unitOfB) {
    // About 1.57e-10 radians, as an arc on the equator.
    constexpr double Millimetre = 0.001 / 6378137;
    return unitOfA && unitOfB && unitOfA->type == UOMType::Angle && unitOfB->type == UOMType::Angle &&
           std::abs(std::remainder(unitOfA->ToStandardUnit(a) - unitOfB->ToStandardUnit(b), 2 * std::numbers::pi)) <
               Millimetre;
}

} // namespace Domain::EPSG
