/*
 * Converts angles between decimal degrees or radians and degrees, minutes and seconds with a
 * hemisphere letter, formats and reads them as text, and computes grid bearings. The sign is taken
 * off before an angle is split and lives on in the letter; the way back applies it again. Each
 * split has to deal with seconds or minutes that round up to 60.
 */
#include "foundation/math/angles.h"

#include "foundation/app_constants.h"
#include "foundation/math/math_utils.h"
#include "foundation/text/string_utils.h"

#include <algorithm>
#include <cmath>

namespace Utils {

char HemisphereLetter(double angle, AngleKind kind) {
    switch (kind) {
    case AngleKind::Latitude:
        return angle < 0 ? 'S' : 'N';
    case AngleKind::Longitude:
        return angle < 0 ? 'W' : 'E';
    case AngleKind::Other:
        break;
    }
    return ' ';
}

// The two conversions round at different places. Deliveries are compared digit by digit, so each stays as it is.

DMS DegreesToDMS(double degrees, AngleKind kind) {
    // The letter below is taken from the rounded value, so -0.0000000001 as a latitude gets 'N'.
    // `RadiansToDMS` takes it from the angle as given.
    const double rounded = RoundToDecimals(degrees, 9);
    const double size = std::abs(rounded);
    const double whole = std::floor(size);
    const double minutes = RoundToDecimals(size - whole, 8) * 60;
    DMS angle{SaturatedToInt(whole), SaturatedToInt(std::floor(minutes)), 0, HemisphereLetter(rounded, kind)};
    angle.seconds = (minutes - angle.minutes) * 60;
    // 5.999999999 has a fraction that rounds to 1, which makes 60 minutes; the carry turns 5° 60'
    // into 6° 0'.
    CarryDMS(angle, 7);
    return angle;
}

DMS RadiansToDMS(double radians, AngleKind kind) {
    const double size = RoundToDecimals(std::abs(radians) * App::RadToDeg, 9);
    const double whole = std::floor(size);
    const double minutes = RoundToDecimals((size - whole) * 60, 7);
    const double wholeMinutes = std::floor(minutes);
    return {SaturatedToInt(whole), SaturatedToInt(wholeMinutes), (minutes - wholeMinutes) * 60,
            HemisphereLetter(radians, kind)};
}

void CarryDMS(DMS &angle, int decimals) {
    // Seconds go first, since their carry can fill the minutes: 5° 59' 59.9996" with three
    // decimals becomes 6° 0' 0". Degrees aren't wrapped at 360.
    angle.seconds = RoundToDecimals(angle.seconds, decimals);
    if (angle.seconds >= 60) {
        angle.seconds -= 60;
        ++angle.minutes;
    }
    if (angle.minutes >= 60) {
        angle.minutes -= 60;
        ++angle.degrees;
    }
}

double DMSToDegrees(double degrees, double minutes, double seconds, char letter) {
    // The parts are sizes without a sign: 5, 30, 0 and 'S' give -5.5.
    const double size = degrees + minutes / 60 + seconds / 3600;
    return letter == 'S' || letter == 's' || letter == 'W' || letter == 'w' ? -size : size;
}

double DMSToRadians(double degrees, double minutes, double seconds, char letter) {
    return DMSToDegrees(degrees, minutes, seconds, letter) * App::DegToRad;
}

std::string FormatDMS(double degrees, AngleKind kind, DMSStyle style) {
    // Rounded once, so that neither 60 seconds nor 60 minutes come out.
    const long long thousandths = std::llround(std::min(1e9, std::abs(degrees)) * 3600000);
    // 5.5 degrees are 19800000 thousandths of a second, which split into 5, 30 and 0. The cap of
    // 1e9 degrees above keeps the product within a `long long` and the whole degrees within an
    // `int`.
    const int whole = static_cast<int>(thousandths / 3600000);
    const int minutes = static_cast<int>(thousandths / 60000 % 60);
    const double seconds = static_cast<double>(thousandths % 60000) / 1000;
    const char letter = HemisphereLetter(degrees, kind);
    if (style == DMSStyle::Symbols) {
        return StrFormat("%03d° %02d' %06.3f\"%c", whole, minutes, seconds, letter);
    }
    return StrFormat("%0*d %02d %06.3f %c", kind == AngleKind::Latitude ? 2 : 3, whole, minutes, seconds, letter);
}

std::string FormatDMSRadians(double radians, AngleKind kind, DMSStyle style) {
    return FormatDMS(radians * App::RadToDeg, kind, style);
}

double ParseDMS(std::string_view text) {
    // Counting the degree sign as one column, the letter stands in column 16. A text that ends
    // before it counts as positive.
    const std::string_view letter = SubText(text, 16, 1);
    return DMSToDegrees(LeadingInt(SubText(text, 0, 3)), LeadingInt(SubText(text, 5, 2)),
                        LeadingDouble(SubText(text, 9, 7)), letter.empty() ? ' ' : letter[0]);
}

double ParseDMSTextToRadians(std::string_view text) { return ParseDMS(text) * App::DegToRad; }

double GridBearingDegrees(double x1, double y1, double x2, double y2) {
    // The x difference comes first, which turns the angle clockwise from the y axis: (0, 0) to (1,
    // 0) gives 90. The second pass is for tiny negative angles: -1e-20 + 360 rounds to exactly
    // 360, which must become 0.
    return NormaliseDegrees360(NormaliseDegrees360(SafeAtan2(x2 - x1, y2 - y1) * App::RadToDeg));
}

double NormaliseDegrees360(double degrees) {
    // One step may not be enough: -400 gives -40.
    if (degrees < 0) {
        return degrees + 360;
    }
    return degrees >= 360 ? degrees - 360 : degrees;
}

} // namespace Utils
