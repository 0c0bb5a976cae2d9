#include "foundation/text/column_line.h"

#include "foundation/text/number_text.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstring>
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

/// The texts of 0 to 99 one after the other: "000102"...
constexpr auto DigitPairs = [] {
    std::array<char, 200> pairs{};
    for (std::size_t i = 0; i < pairs.size(); ++i) {
        pairs[i] = static_cast<char>('0' + (i % 2 == 0 ? i / 20 : i / 2 % 10));
    }
    return pairs;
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

int CountDigits(std::int64_t digits) {
    const int bits = static_cast<int>(std::bit_width(static_cast<std::uint64_t>(digits) | 1));
    const int most = bits * 1233 / 4096 + 1; // 1233 / 4096 is nearly the logarithm of 2
    return digits < PowersOfTen[static_cast<std::size_t>(most - 1)] ? std::max(most - 1, 1) : most;
}

/// Sets the point into the digits; returns where the number begins.
char *PutDigitsBefore(char *end, std::int64_t digits, int decimals) {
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
    // Four digits at a time: each division has to wait for the one before.
    const auto putPair = [&](std::uint64_t pair) {
        next -= 2;
        std::memcpy(next, &DigitPairs[pair * 2], 2);
    };
    while (rest >= 10000) {
        const std::uint64_t four = rest % 10000;
        rest /= 10000;
        putPair(four % 100);
        putPair(four / 100);
    }
    if (rest >= 100) {
        putPair(rest % 100);
        rest /= 100;
    }
    if (rest >= 10) {
        putPair(rest);
    } else {
        putDigit();
    }
    return next;
}

} // namespace

void ColumnLine::Grow() { buffer_.resize(2 * size_); }

void ColumnLine::Fit(int width) {
    const auto size = static_cast<std::size_t>(width);
    if (size > size_) {
        AddBlanks(static_cast<int>(size - size_));
    }
    size_ = size;
}

void ColumnLine::AddFill(int count, char fill) {
    const auto size = static_cast<std::size_t>(count);
    std::fill_n(Extend(size), size, fill);
}

void ColumnLine::AddLeft(std::string_view text, int width) {
    text = text.substr(0, static_cast<std::size_t>(width));
    Add(text);
    AddBlanks(width - static_cast<int>(text.size()));
}

void ColumnLine::AddRight(std::string_view text, int width) {
    text = text.substr(0, static_cast<std::size_t>(width));
    AddBlanks(width - static_cast<int>(text.size()));
    Add(text);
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

void ColumnLine::AddFixed(double value, int decimals) {
    const std::int64_t digits =
        ScaleAndRound(std::fabs(value), static_cast<double>(PowersOfTen[static_cast<std::size_t>(decimals)]));
    if (digits < 0) {
        Add(FormatFixed(value, decimals));
        return;
    }
    const bool negative = std::signbit(value);
    const int width = std::max(CountDigits(digits), decimals + 1) + (decimals > 0) + negative;
    char *const begin = Extend(static_cast<std::size_t>(width));
    PutDigitsBefore(begin + width, digits, decimals);
    if (negative) {
        *begin = '-';
    }
}

/// The digits of a number without its point, with which it stands right-aligned. False when it has no room.
bool ColumnLine::PutDigits(std::int64_t digits, int decimals, bool negative, int width, char fill) {
    const int room = width - (decimals > 0) - negative;
    if (digits < 0 || room <= decimals || digits >= PowersOfTen[static_cast<std::size_t>(room)]) {
        return false;
    }
    AddFill(width, fill);
    char *const end = buffer_.data() + size_;
    char *const begin = PutDigitsBefore(end, digits, decimals);
    if (negative) {
        *(fill == '0' ? end - width : begin - 1) = '-';
    }
    return true;
}

} // namespace Utils
