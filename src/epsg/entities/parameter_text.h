#pragma once

#include "epsg/entities/epsg_entities.h"

#include <optional>
#include <string_view>

namespace Domain::EPSG {

/// Which hemisphere letters the parameter of an operation takes.
AxisKind AxisKindOfParameter(int parameterCode);

/// A parameter's value as people type it, in the unit's own notation; a plain number without a unit. Nothing for a text
/// that can't be read, or that has the letter of the other axis.
std::optional<double> ReadParameterText(int parameterCode, const UOM *unit, std::string_view text);

} // namespace Domain::EPSG
