#include "epsg/entities/same_value.h"

#include "epsg/entities/epsg_entities.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Domain::EPSG {

bool AreSameValue(double a, const UOM *unitOfA, double b, const UOM *unitOfB) {
    const auto hasSize = [](const UOM *unit) { return unit && unit->ToStandardUnit(1) != 0; };
    if (!hasSize(unitOfA) || !hasSize(unitOfB) || unitOfA->type != unitOfB->type) {
        return false;
    }
    const double first = unitOfA->ToStandardUnit(a);
    const double second = unitOfB->ToStandardUnit(b);
    double difference = first - second;
    double tolerance = 0.001 / 6378137;
    double precision = 1e-6;
    if (unitOfA->type == UOMType::Length) {
        tolerance = 0.002; // the dataset gives false eastings in feet two decimals
    } else if (unitOfA->type == UOMType::Angle) {
        difference = std::remainder(difference, 2 * std::numbers::pi);
        precision = 1e-3; // headers round the small rotations of a shift
    } else if (unitOfA->type != UOMType::Scale) {
        return false;
    }
    // Rates and coefficients are smaller than the tolerance, and count many times.
    const double rounding = precision * std::max(std::abs(first), std::abs(second));
    return std::abs(difference) <= std::min(tolerance, rounding);
}

} // namespace Domain::EPSG
