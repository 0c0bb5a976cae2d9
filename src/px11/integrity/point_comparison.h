#pragma once

#include "px11/values/variant.h"

#include <string>

namespace Domain {

namespace EPSG {
class CoordRefSys;
class CustomConcatenatedOperation;
} // namespace EPSG

/// A point of a header as computations want it, see axis_order.h. The third value may be `App::NullValue`.
struct HeaderPoint {
    const EPSG::CoordRefSys *crs = nullptr;
    double first = 0;
    double second = 0;
    double third = 0;
};

HeaderPoint ReadHeaderPoint(const EPSG::CoordRefSys &crs, const Px11::Variant &coordinate1,
                            const Px11::Variant &coordinate2, const Px11::Variant &coordinate3);

/// Whether points are converted from `a` as well as from `b`: best from a geographic CRS, then from a geocentric, then
/// from a projected one.
bool IsPreferredSourceCRS(const EPSG::CoordRefSys &a, const EPSG::CoordRefSys &b);

/// Converts the source with a chain that has no error, and leaves it without one. Empty when the result is the target,
/// within the resolution of its CRS and a decimetre of height; else the text of a finding.
std::string ComparePointConversion(EPSG::CustomConcatenatedOperation &chain, const HeaderPoint &source,
                                   const HeaderPoint &target);

} // namespace Domain
