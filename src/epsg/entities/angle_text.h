#pragma once

#include <optional>
#include <string>
#include <string_view>

/// Angles as people write them, in the notations of the EPSG dataset's degree units. Values are decimal degrees.
namespace Domain::EPSG {

/// Which hemisphere letters an angle's text takes; without, a sign stands in front.
enum class AxisKind { None = 0, Latitude = 1, Longitude = 2 };

/// Degrees, minutes, seconds and the hemisphere letter, in the order of the text.
enum class DegreeNotation { DMS, DMSH, DM, DMH, DH, HD, HDM, HDMS };

/// "52 30 15.500000 N", "W 003 15.000000", "-52 30 15.500000". `DMS` and `DM` never take a letter. Longitudes above 180
/// become west.
std::string FormatDegrees(double value, DegreeNotation notation, AxisKind axisKind);

/// Reads every notation. Degree signs and quotes count as blanks, a comma as the decimal point. The hemisphere letter
/// decides the sign, without one the number's own sign does. Nothing for a text that is no angle.
std::optional<double> ParseDegrees(std::string_view text);

/// A plain number as people type it, with "." or "," as decimal separator. Nothing for any other text.
std::optional<double> ParseTypedNumber(std::string_view text);

} // namespace Domain::EPSG
