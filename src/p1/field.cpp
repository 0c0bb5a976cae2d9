#include "p1/field.h"

#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"

#include <algorithm>

namespace Domain {

namespace {

FieldKind KindWithoutNumber(std::string_view text) {
    if (Utils::Trim(text).empty()) {
        return FieldKind::Blank;
    }
    const bool hasDigit = std::ranges::any_of(text, [](char c) { return c >= '0' && c <= '9'; });
    return hasDigit ? FieldKind::Unreadable : FieldKind::Filler;
}

} // namespace

FieldKind ReadField(std::string_view text, double &value) {
    return Utils::ParseDouble(text, value) ? FieldKind::Number : KindWithoutNumber(text);
}

FieldKind ReadField(std::string_view text, int &value) {
    return Utils::ParseInt(text, value) ? FieldKind::Number : KindWithoutNumber(text);
}

bool HasNoNumber(std::string_view text) {
    double value = 0;
    const FieldKind kind = ReadField(text, value);
    return kind != FieldKind::Number && kind != FieldKind::Blank;
}

} // namespace Domain
