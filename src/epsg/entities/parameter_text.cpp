/*
 * Reads a parameter value as a user typed it, letting the parameter's code decide which hemisphere
 * letters are acceptable before the unit parses the text.
 */
#include "epsg/entities/parameter_text.h"

#include <algorithm>
#include <cctype>

namespace Domain::EPSG {

AxisKind AxisKindOfParameter(int parameterCode) {
    return IsLatitudeParameterCode(parameterCode)    ? AxisKind::Latitude
           : IsLongitudeParameterCode(parameterCode) ? AxisKind::Longitude
                                                     : AxisKind::None;
}

std::optional<double> ReadParameterText(int parameterCode, const UOM *unit, std::string_view text) {
    // Without a unit the text is read as a plain number, and letters aren't checked against the
    // axis here.
    if (!unit) {
        return ParseTypedNumber(text);
    }
    const AxisKind axisKind = AxisKindOfParameter(parameterCode);
    const std::string_view others = axisKind == AxisKind::Latitude ? "EW" : axisKind == AxisKind::Longitude ? "NS" : "";
    // A latitude typed as "4.5w" is refused, since W belongs to longitudes.
    const bool hasOtherLetter = std::ranges::any_of(text, [=](unsigned char character) {
        return others.find(static_cast<char>(std::toupper(character))) != std::string_view::npos;
    });
    return hasOtherLetter ? std::nullopt : unit->ValueFromText(text);
}

} // namespace Domain::EPSG
