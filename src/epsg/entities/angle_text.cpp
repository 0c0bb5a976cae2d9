#include "epsg/entities/angle_text.h"

#include "foundation/math/math_utils.h"
#include "foundation/text/string_utils.h"

#include <algorithm>
#include <cmath>

namespace Domain::EPSG {

namespace {

/// Half of the last decimal of minutes and seconds: what the text would round up to 60 is carried.
constexpr double HalfLastDecimal = 0.5e-6;

int FieldCount(DegreeNotation notation) {
    switch (notation) {
    case DegreeNotation::DMS:
    case DegreeNotation::DMSH:
    case DegreeNotation::HDMS:
        return 3;
    case DegreeNotation::DM:
    case DegreeNotation::DMH:
    case DegreeNotation::HDM:
        return 2;
    default:
        return 1;
    }
}

double FractionOf(double value) { return value - std::trunc(value); }

/// Takes the limit off a field that has reached it; 1 for the next field then.
int CarryAt(double limit, double &field, double tolerance = 0) {
    if (field < limit - tolerance) {
        return 0;
    }
    field = std::max(0.0, field - limit);
    return 1;
}

/// The value isn't negative; `sign` is that of the degrees in the text.
std::string FormatFields(double value, int sign, int fieldCount, int degreeWidth) {
    if (fieldCount == 1) {
        double degrees = Utils::RoundToDecimals(value, 7);
        CarryAt(360, degrees);
        return Utils::StrFormat("%0*.8f", degreeWidth + 9, sign * degrees);
    }
    double degrees = std::trunc(value);
    double minutes = Utils::RoundToDecimals(FractionOf(value), 9) * 60;
    std::string rest;
    if (fieldCount == 2) {
        minutes = Utils::RoundToDecimals(minutes, 7);
        degrees += CarryAt(60, minutes, HalfLastDecimal);
        rest = Utils::StrFormat(" %09.6f", minutes);
    } else {
        double seconds = Utils::RoundToDecimals(Utils::RoundToDecimals(FractionOf(minutes), 7) * 60, 7);
        minutes = std::trunc(minutes) + CarryAt(60, seconds, HalfLastDecimal);
        degrees += CarryAt(60, minutes);
        rest = Utils::StrFormat(" %02.0f %09.6f", minutes, seconds);
    }
    CarryAt(360, degrees);
    return Utils::StrFormat("%0*.0f", degreeWidth, sign * degrees) + rest;
}

} // namespace

std::string FormatDegrees(double value, DegreeNotation notation, AxisKind axisKind) {
    if (notation == DegreeNotation::DMS || notation == DegreeNotation::DM) {
        axisKind = AxisKind::None;
    }
    if (axisKind == AxisKind::Longitude && value > 180) {
        value -= 360;
    }
    const bool negative = value < 0;
    const int fieldCount = FieldCount(notation);
    if (axisKind == AxisKind::None) {
        // One place more than a longitude's degrees in front of decimals, none in front of minutes.
        return FormatFields(std::abs(value), negative ? -1 : 1, fieldCount, fieldCount == 1 ? 4 : 3);
    }
    const bool isLatitude = axisKind == AxisKind::Latitude;
    const std::string fields = FormatFields(std::abs(value), 1, fieldCount, isLatitude ? 2 : 3);
    const std::string letter(1, isLatitude ? (negative ? 'S' : 'N') : (negative ? 'W' : 'E'));
    return notation >= DegreeNotation::HD ? letter + " " + fields : fields + " " + letter;
}

std::optional<double> ParseDegrees(std::string_view text) {
    std::string fields(Utils::Trim(Utils::ReplaceCharacters(text, "\u00B0'\"", " ")));
    std::replace(fields.begin(), fields.end(), ',', '.');

    const auto isLetter = [](char character) { return std::isalpha(static_cast<unsigned char>(character)) != 0; };
    char letter = 0;
    if (!fields.empty() && isLetter(fields.front())) {
        letter = fields.front();
        fields.erase(0, 1);
    } else if (!fields.empty() && isLetter(fields.back())) {
        letter = fields.back();
        fields.pop_back();
    }

    double degrees = 0;
    double divisor = 1;
    bool negative = false;
    for (const std::string &field : Utils::SplitString(fields, ' ')) {
        if (field.empty()) {
            continue;
        }
        double number = 0;
        if (!Utils::ParseDouble(field, number) || (divisor > 1 && !(std::abs(number) < 60))) {
            return std::nullopt;
        }
        negative = negative || (divisor == 1 && field.front() == '-');
        degrees += std::abs(number) / divisor;
        divisor *= 60;
    }
    if (divisor == 1 || (letter != 0 && !Utils::ContainsText("NSEW", {&letter, 1}, true))) {
        return std::nullopt;
    }
    if (letter != 0) {
        negative = Utils::ContainsText("SW", {&letter, 1}, true);
    }
    return negative ? -degrees : degrees;
}

std::optional<double> ParseTypedNumber(std::string_view text) {
    std::string digits(text);
    std::replace(digits.begin(), digits.end(), ',', '.');
    double number = 0;
    return Utils::ParseDouble(digits, number) ? std::optional(number) : std::nullopt;
}

} // namespace Domain::EPSG
