#include "foundation/column_line.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

namespace Utils {
namespace {

constexpr auto PowersOfTen = [] {
    std::array<std::int64_t, 17> powers{1};
    for (std::size_t i = 1; i < powers.size(); ++i) {
        powers[i] = powers[i - 1] * 10;
    }
    return powers;
}();

/// The value times a power of ten as `printf` rounds it: to the nearest by the exact binary value, halves to even.
/// -1 when no field has room for the result.
std::int64_t ScaleAndRound(double value, double power) {
    const double scaled = value * power;
    if (!(scaled < 1e15)) { // NaN too
        return -1;
    }
    const auto whole = static_cast<std::int64_t>(scaled);
    const double rest = scaled - static_cast<double>(whole);
    if (rest != 0.5) {
        return whole + (rest > 0.5);
    }
    // 0.15 is a little less than its text says, 0.35 a little more: the product has lost that.
    const double lost = std::fma(value, power, -scaled);
    return whole + (lost == 0 ? whole % 2 : lost > 0);
}

} // namespace

void ColumnLine::AddLeft(std::string_view text, int width) {
    text = text.substr(0, static_cast<std::size_t>(width));
    text_ += text;
    AddBlanks(width - static_cast<int>(text.size()));
}

void ColumnLine::AddRight(std::string_view text, int width) {
    text = text.substr(0, static_cast<std::size_t>(width));
    AddBlanks(width - static_cast<int>(text.size()));
    text_ += text;
}

bool ColumnLine::AddInteger(std::int64_t value, int width, char fill) {
    const bool fits =
        value > std::numeric_limits<std::int64_t>::min() && PutDigits(std::abs(value), 0, value < 0, width, fill);
    if (!fits) {
        AddBlanks(width);
    }
    return fits;
}

bool ColumnLine::AddNumber(double value, int width, int decimals, char fill) {
    const double size = std::fabs(value);
    const bool negative = std::signbit(value);
    const auto put = [&](int places) {
        const auto power = static_cast<double>(PowersOfTen[static_cast<std::size_t>(places)]);
        return PutDigits(ScaleAndRound(size, power), places, negative, width, fill);
    };
    if (put(decimals) || (decimals > 0 && put(0))) {
        return true;
    }
    AddBlanks(width);
    return false;
}

/// The digits of a number without its point, with which it stands right-aligned. False when it has no room.
bool ColumnLine::PutDigits(std::int64_t digits, int decimals, bool negative, int width, char fill) {
    const int room = width - (decimals > 0) - negative;
    if (digits < 0 || room <= decimals || digits >= PowersOfTen[static_cast<std::size_t>(room)]) {
        return false;
    }
    text_.append(static_cast<std::size_t>(width), fill);
    char *const end = text_.data() + text_.size();
    char *next = end;
    auto rest = static_cast<std::uint64_t>(digits); // unsigned numbers are divided faster
    const auto putDigit = [&] {
        *--next = static_cast<char>('0' + rest % 10);
        rest /= 10;
    };
    for (int i = 0; i < decimals; ++i) {
        putDigit();
    }
    if (decimals > 0) {
        *--next = '.';
    }
    do {
        putDigit();
    } while (rest > 0);
    if (negative) {
        *(fill == '0' ? end - width : next - 1) = '-';
    }
    return true;
}

} // namespace Utils
