#pragma once

#include "foundation/text/string_utils.h"

#include <algorithm>
#include <cstddef>
#include <string_view>

namespace Domain {

/// Columns of a line in a P1/90 or SPS file, counted from 1, both included, as the formats' descriptions have them. A
/// short line gives what it has of them.
struct Columns {
    std::size_t first = 0;
    std::size_t last = 0;

    /// Without outer blanks.
    std::string_view Of(std::string_view line) const {
        return Utils::Trim(line.substr(std::min(line.size(), first - 1), last - first + 1));
    }
    /// Both are 0 for what is no number.
    int IntegerIn(std::string_view line) const { return Utils::TextToIntDef(Of(line), 0); }
    double NumberIn(std::string_view line) const { return Utils::TextToFloatDef(Of(line), 0); }
};

} // namespace Domain
