#pragma once

namespace Domain::EPSG {

class UOM;

/// In whatever units and notations: within a millimetre on the ground. False for what isn't an angle.
bool AreSameAngle(double a, const UOM *unitOfA, double b, const UOM *unitOfB);

} // namespace Domain::EPSG
