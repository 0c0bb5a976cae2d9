#pragma once

#include <cstdint>

namespace Domain {

/// Reads a number of digits with at most one point, which is what nearly all numbers of survey files are: its digits as
/// a whole number, divided by a power of ten. That is the nearest double, as `std::from_chars` finds it, in a fraction
/// of its time. Returns the place behind the number, or `first` without one; a caller who finds other characters there
/// than expected reads the whole text in the thorough way. Signs and blanks don't belong to a number.
[[gnu::always_inline]] inline const char *ReadPlainNumber(const char *first, const char *end, double &value) {
    static constexpr double PowersOfTen[] = {1,   1e1, 1e2,  1e3,  1e4,  1e5,  1e6,  1e7,
                                             1e8, 1e9, 1e10, 1e11, 1e12, 1e13, 1e14, 1e15};
    constexpr int MostCharacters = 15; // so that the digits fit into a double
    const char *next = first;
    const char *afterPoint = nullptr;
    std::uint64_t digits = 0;
    for (; next != end; ++next) {
        const unsigned digit = static_cast<unsigned char>(*next) - unsigned{'0'};
        if (digit < 10) {
            digits = digits * 10 + digit;
        } else if (*next == '.' && !afterPoint) {
            afterPoint = next + 1;
        } else {
            break;
        }
    }
    if (next - first > MostCharacters || next - first == (afterPoint ? 1 : 0)) {
        return first;
    }
    value = static_cast<double>(static_cast<std::int64_t>(digits)); // quicker than from an unsigned number
    if (afterPoint) {
        value /= PowersOfTen[next - afterPoint];
    }
    return next;
}

} // namespace Domain
