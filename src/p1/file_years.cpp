#include "p1/file_years.h"

#include "foundation/text/string_utils.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <set>
#include <string>

namespace Domain {

namespace {

/// From 1; 0 for what is no English month.
int MonthOfName(std::string_view word) {
    constexpr std::string_view Starts = "JANFEBMARAPRMAYJUNJULAUGSEPOCTNOVDEC";
    const std::size_t place = word.size() < 3 ? Starts.npos : Starts.find(Utils::UpperCase(word.substr(0, 3)));
    return place == Starts.npos || place % 3 != 0 ? 0 : static_cast<int>(place / 3) + 1;
}

/// "2023-12-20", "20 DEC 2023" and "20/12/2023" name one day. "05/12/2023", half a date and two dates give none.
App::DateTime DayOfText(std::string_view text) {
    std::vector<std::string> parts = Utils::SplitString(Utils::ReplaceCharacters(text, "-/.,:", " "), ' ');
    std::erase(parts, "");
    if (parts.size() == 1 && parts[0].size() == 8) { // 20231220
        parts = {parts[0].substr(0, 4), parts[0].substr(4, 2), parts[0].substr(6)};
    }
    if (parts.size() != 3) {
        return {};
    }
    const bool beginsWithYear = Utils::TextToIntDef(parts[0], 0) > 31;
    const int year = Utils::TextToIntDef(parts[beginsWithYear ? 0 : 2], 0);
    const std::string &one = parts[beginsWithYear ? 1 : 0];
    const std::string &other = parts[beginsWithYear ? 2 : 1];
    const auto dateOf = [year](const std::string &month, const std::string &day) {
        const int named = MonthOfName(month);
        return App::DateTime::Encode(year, named > 0 ? named : Utils::TextToIntDef(month, 0),
                                     Utils::TextToIntDef(day, 0));
    };
    const App::DateTime monthFirst = dateOf(one, other);
    const App::DateTime dayFirst = beginsWithYear ? monthFirst : dateOf(other, one);
    return monthFirst.IsNone() || monthFirst == dayFirst ? dayFirst : dayFirst.IsNone() ? monthFirst : App::DateTime();
}

/// That the survey went over, as "DEC 2023 - JAN 2024" says: the later of the two years. 0 for none.
int NewYearOfText(std::string_view text) {
    std::string digits(text);
    std::ranges::replace_if(
        digits, [](char letter) { return !Utils::IsDigit(letter); }, ' ');
    std::set<int> years;
    for (const std::string &part : Utils::SplitString(digits, ' ')) {
        if (part.size() == 4 || part.size() == 8) { // 20231220
            years.insert(Utils::TextToIntDef(part.substr(0, 4), 0));
        }
    }
    return years.size() == 2 && *years.begin() + 1 == *years.rbegin() ? *years.rbegin() : 0;
}

} // namespace

FileYears::FileYears(int year, std::string_view surveyDate)
    : year_(year), surveyDate_(DayOfText(surveyDate)), newYear_(NewYearOfText(surveyDate)) {}

int FileYears::YearOf(int day, std::int64_t position) {
    auto place = std::ranges::upper_bound(days_, position, {}, &Day::position);
    const int yearBefore = place == days_.begin() ? year_ : place[-1].year;
    const bool isDay = day >= 1 && day <= 366; // objects without a time may have zeros
    if (!isDay || (place != days_.begin() && place[-1].day == day)) {
        return yearBefore;
    }
    place = days_.insert(place, {position, day, year_});
    for (auto next = place; next != days_.end(); ++next) {
        next->year = YearAt(next);
    }
    return place->year;
}

int FileYears::FirstYear(int day) const {
    constexpr int EndOfJune = 181;
    if (newYear_ > 0) {
        return day > EndOfJune ? newYear_ - 1 : newYear_;
    }
    constexpr double TwoMonths = 61;
    const auto isNear = [&](int year) {
        const double days = Utils::DateTimeFromDayOfYear(year, day, 0, 0, 0).Days() - surveyDate_.Days();
        return !surveyDate_.IsNone() && day <= Utils::DaysInYear(year) && std::abs(days) <= TwoMonths;
    };
    return isNear(year_ - 1) ? year_ - 1 : isNear(year_ + 1) ? year_ + 1 : year_;
}

int FileYears::YearAt(std::vector<Day>::const_iterator place) const {
    constexpr int NearlyAYear = 300; // parts may be joined with the later one first, or sorted by falling shot points
    const auto countBefore = place - days_.begin();
    if (countBefore == 0) {
        return FirstYear(place->day);
    }
    if (countBefore > 1 &&
        std::abs(place[-2].day - place->day) <= 1) { // the day between them may have been a wrong one
        return place[-2].year;
    }
    const Day &before = place[-1];
    if (IsOfNextYear(place->day, before.day)) {
        return before.year + 1;
    }
    const bool goesBack =
        place->day > before.day + NearlyAYear && place->day <= Utils::DaysInYear(before.year - 1); // 366
    return before.year - (goesBack ? 1 : 0);
}

} // namespace Domain
