/*
 * Finds the version in a free text and makes versions comparable. FindVersionNumber cuts the
 * number out, FullVersion splits it into three parts, and the comparison works on these alone.
 * EPSGVersionDate stands apart: it looks for its argument, character by character, in a fixed
 * table, so "8.2" doesn't find the row "8.2a".
 */
#include "epsg/epsg_version.h"

#include "foundation/text/string_utils.h"

#include <algorithm>
#include <chrono>

namespace Domain::EPSG {

namespace {

struct EPSGVersion {
    std::string_view version;
    App::DateTime date;
};

// Counts the days from 30 December 1899, so 1 January 1900 is 2. The parameters hide the chrono
// types of the same names, hence the qualified ones.
constexpr App::DateTime Day(int year, unsigned month, unsigned day) {
    using namespace std::chrono;
    const auto zero = sys_days(year_month_day(std::chrono::year(1899), December, std::chrono::day(30)));
    const auto date =
        sys_days(year_month_day(std::chrono::year(year), std::chrono::month(month), std::chrono::day(day)));
    return App::DateTime((date - zero).count());
}

// Version numbers don't rise with the dates everywhere.
constexpr EPSGVersion Versions[] = {
    {"1.0", Day(1994, 6, 1)},      {"4.5", Day(2000, 6, 29)},     {"5.0", Day(2000, 6, 29)},
    {"5.21", Day(2001, 6, 26)},    {"6.02", Day(2001, 9, 3)},     {"5.3", Day(2002, 2, 21)},
    {"7.5.0.1", Day(2010, 3, 31)}, {"8.2a", Day(2013, 4, 26)},    {"9.8.9", Day(2020, 3, 30)},
    {"10.001", Day(2020, 9, 17)},  {"11.001", Day(2023, 11, 30)}, {"12.001", Day(2025, 2, 19)},
    {"12.047", Day(2026, 1, 6)},
};

} // namespace

App::DateTime EPSGVersionDate(std::string_view version) {
    const auto *found = std::find_if(std::begin(Versions), std::end(Versions),
                                     [version](const EPSGVersion &row) { return row.version == version; });
    return found == std::end(Versions) ? App::DateTime() : found->date;
}

std::string_view FindVersionNumber(std::string_view text) {
    constexpr std::string_view Digits = "0123456789";
    std::string_view first;
    for (std::size_t from = text.find_first_of(Digits); from != text.npos;) {
        // Held to the length of the text, as a number at its very end gives npos, and `end + 1`
        // would then wrap to 0.
        const std::size_t end = std::min(text.find_first_not_of(Digits, from), text.size());
        // Reaches to the next blank or bracket and so keeps a suffix, as in "8.2a".
        const std::string_view word = text.substr(from, text.find_first_of(" ()", from) - from);
        if (end + 1 < text.size() && text[end] == '.' && Utils::IsDigit(text[end + 1])) {
            return word;
        }
        if (first.empty() && end - from < 4) {
            first = word;
        }
        from = text.find_first_of(Digits, end);
    }
    return first;
}

FullVersion::FullVersion(std::string_view versionText) : text(versionText) {
    const std::string_view number = FindVersionNumber(versionText);
    auto from = number.begin();
    for (int *part : {&major, &minor, &patch}) {
        from = std::find_if(from, number.end(), Utils::IsDigit);
        const auto end = std::find_if_not(from, number.end(), Utils::IsDigit);
        Utils::ParseInt(std::string_view(from, end), *part);
        from = end;
    }
}

// Compares numbers, so 9.8.15 comes after 9.8.9, where texts would sort the other way.
std::strong_ordering FullVersion::operator<=>(const FullVersion &other) const {
    if (const auto order = major <=> other.major; order != 0) {
        return order;
    }
    if (const auto order = minor <=> other.minor; order != 0) {
        return order;
    }
    return patch <=> other.patch;
}

} // namespace Domain::EPSG
