/*
 * Looks a CRS up in an example point, first as the point's own CRS and then among its conversions.
 */
#include "px11/header_check_records.h"

#include <algorithm>

namespace Domain {

bool PointConversionExample::HasCRS(int number) const {
    return number == crsNumber || std::any_of(conversions.begin(), conversions.end(),
                                              [&](const Conversion &other) { return other.crsNumber == number; });
}

App::Coord2D PointConversionExample::GetCoordinates(int number) const {
    if (number == crsNumber) {
        return {point.values[0], point.values[1]};
    }
    for (const Conversion &conversion : conversions) {
        if (conversion.crsNumber == number) {
            return {conversion.point.values[0], conversion.point.values[1]};
        }
    }
    // 0, 0 can also be a real position, so ask `HasCRS` to tell the two apart.
    return {};
}

} // namespace Domain
