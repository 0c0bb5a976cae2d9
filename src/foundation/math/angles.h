#pragma once

#include <string>
#include <string_view>

/// Angles as degrees, minutes and seconds, and grid bearings.
namespace Utils {

/// Decides the hemisphere letter; other angles have a blank in its place.
enum class AngleKind { Latitude = 0, Longitude = 1, Other = 2 };

/// An angle without its sign, which the letter tells.
struct DMS {
    int degrees = 0;
    int minutes = 0;
    double seconds = 0;
    char letter = ' ';
    bool operator==(const DMS &) const = default;
};

char HemisphereLetter(double angle, AngleKind kind);
/// For texts of headers. An angle that rounds to zero counts as positive.
DMS DegreesToDMS(double degrees, AngleKind kind = AngleKind::Other);
/// For texts of data records. The seconds aren't rounded: let `CarryDMS` round them to what is written.
DMS RadiansToDMS(double radians, AngleKind kind = AngleKind::Other);
/// Rounds the seconds and carries 60 seconds and 60 minutes.
void CarryDMS(DMS &angle, int decimals);

/// Negative for "S" and "W" in either case. Each part may have a fraction.
double DMSToDegrees(double degrees, double minutes, double seconds, char letter);
double DMSToRadians(double degrees, double minutes, double seconds, char letter);

enum class DMSStyle {
    Symbols, ///< 005° 30' 00.000"N
    Blanks   ///< 05 30 00.000 N for latitudes, else 005 30 00.000 E
};
std::string FormatDMS(double degrees, AngleKind kind, DMSStyle style);
std::string FormatDMSRadians(double radians, AngleKind kind, DMSStyle style);
/// Reads the columns of `DMSStyle::Symbols` as degrees; what can't be read counts as 0.
double ParseDMS(std::string_view text);
double ParseDMSTextToRadians(std::string_view text);

/// From the first point to the second, degrees clockwise from the y axis, in [0, 360).
double GridBearingDegrees(double x1, double y1, double x2, double y2);
/// Adds or subtracts 360 at most once.
double NormaliseDegrees360(double degrees);

} // namespace Utils
