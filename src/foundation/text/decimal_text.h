#pragma once

#include <string_view>

namespace Utils {

/// `ParseDouble` for files that users write or export: a comma between digits is a decimal point, too. Not for lines
/// whose fields commas part.
bool ParseDecimal(std::string_view text, double &value);

} // namespace Utils
