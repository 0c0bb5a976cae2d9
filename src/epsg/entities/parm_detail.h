#pragma once

#include <string>

namespace Domain::EPSG {

class UOM;

/// A parameter of an operation with its value as stored, in its own unit.
struct ParmDetail {
    std::string name;
    int code = 0;
    double value = 0;
    const UOM *unit = nullptr; ///< of the operation's database; null when it has none
};

} // namespace Domain::EPSG
