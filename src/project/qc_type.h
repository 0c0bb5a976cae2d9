#pragma once

#include <cstddef>
#include <string_view>

namespace Domain {

/// The numbers that QC databases and node configurations store: the QC types, and the tools with node configurations.
enum class QCType {
    Offsets = 0,
    Nodes = 1,
    Compare = 2,
    StreamerDepth = 3,
    ReceiverDepth = 4,
    ReceiverInterval = 5,
    Taste = 7,
    Integrity = 8,
    Feather = 9,
    CRS = 10,
    Attributes = 11,
    Extract = 20,
    Postplot = 21,
    Merge = 22,
    None = 99 ///< a record that belongs to none yet
};

/// The checks and their results are numbered below this, the tools from here on.
inline constexpr std::size_t QCTypeNumbers = static_cast<std::size_t>(QCType::Extract);

/// "Strmr_Depth" and the like, as messages, file names and configurations show it; empty for an unknown number.
std::string_view ProcessTypeName(QCType type);

} // namespace Domain
