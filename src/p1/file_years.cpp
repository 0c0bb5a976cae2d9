#include "p1/file_years.h"

#include <algorithm>

namespace Domain {

namespace {

int YearBehind(int dayBefore, int yearBefore, int day) {
    constexpr int NearlyAYear = 350; // lines that are sorted by falling shot points turn back over midnight
    return yearBefore + (IsOfNextYear(day, dayBefore) ? 1 : day > dayBefore + NearlyAYear ? -1 : 0);
}

} // namespace

int FileYears::YearOf(int day, std::int64_t position) {
    auto place = std::ranges::upper_bound(days_, position, {}, &Day::position);
    if (place != days_.begin() && place[-1].day == day) {
        return place[-1].year;
    }
    place = days_.insert(place, {position, day, firstYear_});
    for (auto next = place; next != days_.end(); ++next) {
        next->year = next == days_.begin() ? firstYear_ : YearBehind(next[-1].day, next[-1].year, next->day);
    }
    return place->year;
}

} // namespace Domain
