#pragma once

#include <cmath>
#include <string>

namespace Domain {

/// The unit of a file's depths.
struct HeightUnit {
    std::string name;
    double metres = 0; ///< 0 when it isn't known

    bool IsKnown() const { return metres > 0; }
    /// Both are known, and of different lengths. Headers round their factors; the feet differ by two in a million.
    bool Differs(const HeightUnit &other) const {
        return IsKnown() && other.IsKnown() && std::abs(metres / other.metres - 1) > 5e-7;
    }
};

} // namespace Domain
