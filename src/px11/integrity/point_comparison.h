#pragma once

#include "px11/header_check_records.h"

#include <string>

namespace Domain {

namespace EPSG {
class CustomConcatenatedOperation;
} // namespace EPSG

HeaderPoint ReadHeaderPoint(const EPSG::CoordRefSys &crs, const Px11::Variant &coordinate1,
                            const Px11::Variant &coordinate2, const Px11::Variant &coordinate3);

/// Whether points are converted from `a` as well as from `b`: best from a geographic CRS, then from a geocentric, then
/// from a projected one.
bool IsPreferredSourceCRS(const EPSG::CoordRefSys &a, const EPSG::CoordRefSys &b);

/// Converts the source with a chain that has no error, and leaves it without one. Empty when the result is the target,
/// within the resolution of its CRS, a decimetre of height and what the digits of both points leave open; else the text
/// of a finding.
std::string ComparePointConversion(EPSG::CustomConcatenatedOperation &chain, const HeaderPoint &source,
                                   const HeaderPoint &target);

} // namespace Domain
