#include "p1/field.h"

#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"

#include <algorithm>

namespace Domain {

namespace {

constexpr bool HasZeroByte(std::string_view text) { return text.find('\0') != std::string_view::npos; }

FieldKind KindWithoutNumber(std::string_view text) {
    if (HasZeroByte(text)) {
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
    return !HasZeroByte(text) && Utils::ParseDouble(text, value) ? FieldKind::Number : KindWithoutNumber(text);
}

FieldKind ReadField(std::string_view text, int &value) {
    return !HasZeroByte(text) && Utils::ParseInt(text, value) ? FieldKind::Number : KindWithoutNumber(text);
}

bool HasZeroBytes(std::string_view line) { return HasZeroByte(line) && HasZeroByte(Utils::TrimRight(line)); }

bool HasNoNumber(std::string_view text) {
    double value = 0;
    const FieldKind kind = ReadField(text, value);
    return kind != FieldKind::Number && kind != FieldKind::Blank;
}

} // namespace Domain
