#pragma once

#include <string>
#include <string_view>

/// Angles in the notations of the EPSG dataset's degree units. Values are decimal degrees, "." is the decimal
/// separator. The letters in the names give the order: degrees, minutes, seconds, hemisphere.
namespace Domain::EPSG {

/// Which hemisphere letters an angle's text takes; without, a sign stands in front.
enum class AxisKind { None = 0, Latitude = 1, Longitude = 2 };

/// "52 30 15.500000 N"
std::string FormatDegreesDMSH(double value, AxisKind axisKind);
std::string FormatDegreesDMH(double value, AxisKind axisKind);
std::string FormatDegreesDH(double value, AxisKind axisKind);
/// "N 52 30 15.500000"
std::string FormatDegreesHDMS(double value, AxisKind axisKind);
std::string FormatDegreesHDM(double value, AxisKind axisKind);
std::string FormatDegreesHD(double value, AxisKind axisKind);
/// "-052 30 15.500000"
std::string FormatDegreesDMS(double value);
std::string FormatDegreesDM(double value);

/// Degree signs and quotes count as blanks. What can't be read counts as 0. The hemisphere letter decides the sign, and
/// without one the number's own sign counts.
double ParseDegreesDMSH(std::string_view text);
double ParseDegreesDMH(std::string_view text);
double ParseDegreesDH(std::string_view text);
double ParseDegreesHDMS(std::string_view text);
double ParseDegreesHDM(std::string_view text);
double ParseDegreesHD(std::string_view text);
double ParseDegreesDMS(std::string_view text);
double ParseDegreesDM(std::string_view text);

} // namespace Domain::EPSG
