/*
 * Converts values between a unit and the standard one of its kind, and between values and text.
 * Packed sexagesimal numbers are taken apart digit by digit, units with a notation hold decimal
 * degrees, coefficients pass unchanged, and the rest scale by their two factors. Both directions
 * test these kinds in the same order, so that one undoes the other. `ConvertText` runs the whole
 * path: read, to standard, from standard, drop the noise, format.
 */
#include "epsg/entities/angle_text.h"
#include "epsg/entities/entity_dump.h"
#include "epsg/entities/epsg_entities.h"
#include "foundation/math/math_utils.h"
#include "foundation/text/string_utils.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

namespace Domain::EPSG {

namespace {

constexpr double RadiansPerDegree = std::numbers::pi / 180;
constexpr double DegreesPerRadian = 180 / std::numbers::pi;

/// The units whose values are decimal degrees and whose texts have a notation of their own.
std::optional<DegreeNotation> NotationOf(int uomCode) {
    switch (uomCode) {
    case UnitCode::DegreeMinuteSecond:
        return DegreeNotation::DMS;
    case UnitCode::DegreeMinuteSecondHemisphere:
        return DegreeNotation::DMSH;
    case UnitCode::DegreeMinute:
        return DegreeNotation::DM;
    case UnitCode::DegreeHemisphere:
        return DegreeNotation::DH;
    case UnitCode::HemisphereDegree:
        return DegreeNotation::HD;
    case UnitCode::DegreeMinuteHemisphere:
        return DegreeNotation::DMH;
    case UnitCode::HemisphereDegreeMinute:
        return DegreeNotation::HDM;
    case UnitCode::HemisphereDegreeMinuteSecond:
        return DegreeNotation::HDMS;
    default:
        return std::nullopt;
    }
}

// The sexagesimal units pack an angle into the digits of one number: DDD.MMSSsss or DDD.MMmmm. Values are taken apart
// and put together as whole numbers of their last digit, so that 46.3 has 30 minutes and not 29.999. None of these
// functions gets a negative value.

/// Eleven decimals; the dataset has up to ten.
double DegreesOfDMS(double value) {
    // Here 46.3 becomes 4.63e12 digits: 46 degrees, a rest of 3e10, which is 30 minutes and 0
    // seconds, and so 46.5. Even 360 degrees make only 3.6e13, which a double still holds as an
    // exact whole number.
    constexpr double PerSecond = 1e7;
    constexpr double PerMinute = 100 * PerSecond;
    constexpr double PerDegree = 100 * PerMinute;
    const double digits = std::round(value * PerDegree);
    const double degrees = std::trunc(digits / PerDegree);
    const double rest = digits - degrees * PerDegree;
    const double minutes = std::trunc(rest / PerMinute);
    return degrees + minutes / 60 + (rest - minutes * PerMinute) / PerSecond / 3600;
}

double DegreesOfDM(double value) {
    // All digits after the first two decimals are fractions of a minute: 46.305 is 46 degrees and
    // 30.5 minutes, or 46.508333 degrees.
    constexpr double PerMinute = 1e9;
    constexpr double PerDegree = 100 * PerMinute;
    const double digits = std::round(value * PerDegree);
    const double degrees = std::trunc(digits / PerDegree);
    return degrees + (digits - degrees * PerDegree) / PerMinute / 60;
}

/// Nine decimals: what a calculation left behind must not show.
double DMSOfDegrees(double value) {
    constexpr double PerSecond = 1e5;
    // Rounding comes before the split, so that seconds just below 60 carry into the next minute
    // and degree instead of showing as 60. For 46.5 this gives 1.674e10, from which follow 2790
    // minutes and 46 degrees.
    const double seconds = std::round(value * 3600 * PerSecond);
    const double minutes = std::trunc(seconds / (60 * PerSecond));
    const double degrees = std::trunc(minutes / 60);
    // The minutes left over from the degrees move two digits behind them, the seconds two more:
    // 4600 + 2790 - 2760 = 4630, packed as 46.3.
    const double digits =
        (degrees * 100 + minutes - degrees * 60) * 100 * PerSecond + seconds - minutes * 60 * PerSecond;
    return digits / (1e4 * PerSecond);
}

double DMOfDegrees(double value) {
    constexpr double PerMinute = 1e7;
    // Rounded as a whole before the split for the same carry, here to seven decimals of a minute.
    const double minutes = std::round(value * 60 * PerMinute);
    const double degrees = std::trunc(minutes / (60 * PerMinute));
    return (degrees * 100 * PerMinute + minutes - degrees * 60 * PerMinute) / (100 * PerMinute);
}

/// The third unit is the first without its decimal point: DDDMMSS.sssss.
constexpr double DMSsPerDMS = 1e4;

// The sign is set aside because truncating and splitting work on magnitudes. A value of 463000 in
// the third unit is first divided to 46.3 and then read like the first.
double DegreesOfSexagesimal(int uomCode, double value) {
    const double positive = std::abs(value);
    const double degrees = uomCode == UnitCode::SexagesimalDM     ? DegreesOfDM(positive)
                           : uomCode == UnitCode::SexagesimalDMSs ? DegreesOfDMS(positive / DMSsPerDMS)
                                                                  : DegreesOfDMS(positive);
    // The sign can't come from the degrees, which may be 0: -0.3 has to become -0.5.
    return std::copysign(degrees, value);
}

double SexagesimalOfDegrees(int uomCode, double value) {
    const double positive = std::abs(value);
    const double packed = uomCode == UnitCode::SexagesimalDM     ? DMOfDegrees(positive)
                          : uomCode == UnitCode::SexagesimalDMSs ? DMSOfDegrees(positive) * DMSsPerDMS
                                                                 : DMSOfDegrees(positive);
    return std::copysign(packed, value);
}

/// The factors of units have 15 digits, so the last ones of a converted value mean nothing. Digits count, not decimals:
/// rates are as small as 1e-16.
double WithoutNoise(double value) {
    constexpr int Digits = 13;
    // Zero and infinite values have no usable logarithm.
    if (value == 0 || !std::isfinite(value)) {
        return value;
    }
    // The power of ten of the first digit: 5 for 500000.25, which leaves 7 decimals, and -16 for
    // 1e-16, which leaves 28. From 1e12 upwards no decimals remain, but the digits before the
    // point stay.
    const int magnitude = Utils::SaturatedToInt(std::floor(std::log10(std::abs(value))));
    return Utils::RoundToDecimals(value, std::max(0, Digits - 1 - magnitude));
}

} // namespace

bool UOM::IsSexagesimalUnit() const {
    return code == UnitCode::SexagesimalDMS || code == UnitCode::SexagesimalDM || code == UnitCode::SexagesimalDMSs;
}

double UOM::ToStandardUnit(double value) const {
    if (IsSexagesimalUnit()) {
        return DegreesOfSexagesimal(code, value) * RadiansPerDegree;
    }
    if (NotationOf(code)) {
        return value * RadiansPerDegree;
    }
    if (code == UnitCode::Coefficient) {
        return value;
    }
    // A unit without a divisor turns everything into 0 rather than infinity. `AreSameValue`
    // recognises a unit without size by this.
    return factorC == 0 ? 0 : value * factorB / factorC;
}

double UOM::FromStandardUnit(double value) const {
    if (IsSexagesimalUnit()) {
        return SexagesimalOfDegrees(code, value * DegreesPerRadian);
    }
    if (NotationOf(code)) {
        return value * DegreesPerRadian;
    }
    if (code == UnitCode::Coefficient) {
        return value;
    }
    return factorB == 0 ? 0 : value * factorC / factorB;
}

// Whether both units measure the same kind of thing is up to the caller; nothing here checks it.
double UOM::ConvertValue(const UOM &from, const UOM &to, double value) {
    return to.FromStandardUnit(from.ToStandardUnit(value));
}

std::optional<double> UOM::ValueFromText(std::string_view text) const {
    const std::optional<double> value = NotationOf(code) ? ParseDegrees(text) : ParseTypedNumber(text);
    // 46.75 with the minutes behind the point comes back as 47.15.
    constexpr double LessThanAMinute = 0.001;
    // A valid value survives the way to radians and back but for rounding. With 75 minutes, 46.75
    // turns into 47.25 degrees and back into 47.15, which is off by 0.4. Seconds are caught too:
    // 46.0075 comes back as 46.0115, off by 0.004.
    const bool hasTooManyMinutes =
        value && IsSexagesimalUnit() && std::abs(FromStandardUnit(ToStandardUnit(*value)) - *value) > LessThanAMinute;
    return hasTooManyMinutes ? std::nullopt : value;
}

std::string UOM::ValueToText(double value, AxisKind axisKind) const {
    // These units come first because their text needs the axis for its hemisphere letter; the
    // units below ignore `axisKind`.
    if (const auto notation = NotationOf(code)) {
        return FormatDegrees(value, *notation, axisKind);
    }
    switch (code) {
    case UnitCode::Bin:
        return Utils::FormatAtLeast(value, 3);
    case UnitCode::Degree:
    case UnitCode::DegreeAnyNotation:
        return Utils::FormatAtLeast(value, 8);
    case UnitCode::Unity:
        return Utils::FormatAtLeast(value, 6);
    default:
        return IsLengthUnit() ? Utils::FormatAtLeast(value, GetLengthDecimals()) : Utils::FormatGeneral(value);
    }
}

std::string UOM::ConvertText(const UOM &from, const UOM &to, std::string_view text, AxisKind axisKind) {
    const std::optional<double> value = from.ValueFromText(text);
    // A text that can't be read is handed back as it was, so the user's input isn't lost.
    return value ? to.ValueToText(WithoutNoise(ConvertValue(from, to, *value)), axisKind) : std::string(text);
}

int UOM::GetLengthDecimals() const {
    constexpr int Least = 3;
    constexpr int MostForUnit = 6;
    if (factorC == 0 || factorB / factorC <= 0) {
        return MostForUnit;
    }
    return Least + std::clamp(Utils::SaturatedToInt(std::ceil(std::log10(factorB / factorC))), 0, MostForUnit);
}

void UOM::DumpText(std::vector<std::string> &lines, int level) const {
    EntityDump dump(lines, level, "UOM");
    dump.Add("code", code);
    dump.Add("name", name);
}

void UOM::Validate() {
    if (!IsStandardUnit()) {
        RequirePart(targetUOM, "target UOM is missing");
    }
}

// One entry in any case, null for a standard unit.
std::vector<const Entity *> UOM::GetReferences() const { return {IsStandardUnit() ? nullptr : targetUOM}; }

} // namespace Domain::EPSG
