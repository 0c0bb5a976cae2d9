#include "p1/field.h"

#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"

#include <algorithm>

namespace Domain {

namespace {

/// Damaged disks and broken copies leave them in the place of what was there.
bool HasZeroBytes(std::string_view text) { return text.find('\0') != std::string_view::npos; }

FieldKind KindWithoutNumber(std::string_view text) {
    if (HasZeroBytes(text)) {
        return FieldKind::Unreadable;
    }
    if (Utils::Trim(text).empty()) {
        return FieldKind::Blank;
    }
    const bool hasDigit = std::ranges::any_of(text, [](char c) { return c >= '0' && c <= '9'; });
    return hasDigit ? FieldKind::Unreadable : FieldKind::Filler;
}

} // namespace

FieldKind ReadField(std::string_view text, double &value) {
    return !HasZeroBytes(text) && Utils::ParseDouble(text, value) ? FieldKind::Number : KindWithoutNumber(text);
}

FieldKind ReadField(std::string_view text, int &value) {
    return !HasZeroBytes(text) && Utils::ParseInt(text, value) ? FieldKind::Number : KindWithoutNumber(text);
}

bool HasNoNumber(std::string_view text) {
    double value = 0;
    const FieldKind kind = ReadField(text, value);
    return kind != FieldKind::Number && kind != FieldKind::Blank;
}

} // namespace Domain
