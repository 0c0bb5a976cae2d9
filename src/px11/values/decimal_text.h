#pragma once

#include <cstddef>
#include <string>

/// Reals as the formats write them: with a point and a digit behind it, without an exponent.
namespace Domain::Px11 {

/// At least `minimum` decimals, and up to `maximum` where they aren't zeros.
std::string FormatDecimals(double value, std::size_t minimum, int maximum);
/// All significant digits, up to 15: 6378137.0, 0.9996012717.
std::string FormatAllDigits(double value);

} // namespace Domain::Px11
