#pragma once

namespace Domain::EPSG {

class UOM;

/// Whatever their units and notations, but for the rounding of a conversion: two millimetres on the ground at most.
/// False for what is neither a length nor an angle nor a scale.
bool AreSameValue(double a, const UOM *unitOfA, double b, const UOM *unitOfB);

} // namespace Domain::EPSG
