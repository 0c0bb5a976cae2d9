#pragma once

#include "px11/values/variant.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Domain::Px11 {

/// A field that defines an extension field, "1;2&3;Water Depth;1": identifier, numbers, name and the number of its
/// unit.
struct REFDefinition {
    std::int32_t number = -1;
    std::vector<std::int32_t> list;
    std::string name;
    std::int32_t code = -1; ///< UNITREF; below 1 the values are texts
    bool set = false;       ///< only a text of exactly four parts makes a definition

    REFDefinition() = default;
    explicit REFDefinition(std::string_view text);
    std::string ToText() const;
    bool operator==(const REFDefinition &) const = default;
};

/// A field with several values, "12.5;3", each still without data type.
struct REF {
    std::vector<Variant> values;

    REF() = default;
    explicit REF(std::string_view text);
    std::string ToText() const;
    bool operator==(const REF &) const = default;
};

} // namespace Domain::Px11
