#pragma once

#include "p1/columns.h"

#include <string>
#include <string_view>

/// Changing columns of a P1/90 data line; all others keep their bytes.
namespace Domain {

namespace P190Columns {
constexpr Columns LineName{2, 13};
constexpr Columns Ids{17, 19}; ///< vessel, source, other
constexpr Columns Position{26, 64};
constexpr Columns Latitude{26, 35};
constexpr Columns Longitude{36, 46};
constexpr Columns Grid{47, 64}; ///< easting and northing, 9 columns each
constexpr Columns Depth{65, 70};

/// The groups of an R line count from 0.
constexpr std::size_t ReceiverGroups = 3;
constexpr Columns ReceiverNumber(std::size_t group) { return {2 + 26 * group, 5 + 26 * group}; }
constexpr Columns ReceiverGrid(std::size_t group) { return {6 + 26 * group, 23 + 26 * group}; }
constexpr Columns ReceiverDepth(std::size_t group) { return {24 + 26 * group, 27 + 26 * group}; }
} // namespace P190Columns

/// The text is cut or filled with blanks to the width of the columns. A line that ends before them is made longer.
void SetColumns(std::string &line, Columns columns, std::string_view text);

} // namespace Domain
