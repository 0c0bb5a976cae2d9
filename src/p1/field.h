#pragma once

#include <string_view>

namespace Domain {

/// What a number's field of a survey file holds. Nothing else in a field becomes a number, least of all the digits that
/// a broken one begins with.
enum class FieldKind : unsigned char {
    Number,
    Blank,
    Filler,    ///< a text without digits, which files put in the place of a value: "*****" where it had no room, "n/a"
    Unreadable ///< "670x200.0", "505188,5"
};

/// Sets the value only when there is one. Blanks around it don't count.
FieldKind ReadField(std::string_view text, double &value);
/// Of a whole number; any other is unreadable.
FieldKind ReadField(std::string_view text, int &value);
/// Of a line. Damaged disks and broken copies leave them in the place of what was there, line ends too. At its end some
/// programs write one.
bool HasZeroBytes(std::string_view line);
/// Whether something else stands where a number should be.
bool HasNoNumber(std::string_view text);

} // namespace Domain
