#pragma once

#include "epsg_gui/model/epsg_names.h"

#include <optional>
#include <string>
#include <vector>

namespace Domain::EPSG {
class CoordOpParmVal;
}

namespace Gui {

/// A parameter of an operation's method, with its value as people read and type it.
struct ParameterRow {
    int code = 0;
    std::string name;
    std::string text; ///< in the unit's notation, or a file's name; empty for no value
    int uomCode = 0;
    bool isFile = false;
    bool operator==(const ParameterRow &) const = default;
};

/// One row for each parameter of the method, with these values where they have its code. Without any values the rows
/// have their default units.
std::vector<ParameterRow> MakeParameterRows(EPSG_DB &database, int methodCode,
                                            const std::vector<EPSG::CoordOpParmVal> &values);

/// Gives the row another unit and converts its value. A text that can't be read, or whose unit measures something else,
/// stays as it is. False, and nothing changes, where the units don't suit the parameter.
bool ConvertParameterRow(EPSG_DB &database, ParameterRow &row, int uomCode);

/// The row as a value of an operation; nothing when its text can't be read.
std::optional<EPSG::CoordOpParmVal> ReadParameterRow(EPSG_DB &database, const ParameterRow &row);

} // namespace Gui
