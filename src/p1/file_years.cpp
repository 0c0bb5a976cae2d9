#include "p1/file_years.h"

#include <algorithm>
#include <cstdlib>

namespace Domain {

int FileYears::YearOf(int day, std::int64_t position) {
    auto place = std::ranges::upper_bound(days_, position, {}, &Day::position);
    const int yearBefore = place == days_.begin() ? firstYear_ : place[-1].year;
    const bool isDay = day >= 1 && day <= 366; // objects without a time may have zeros
    if (!isDay || (place != days_.begin() && place[-1].day == day)) {
        return yearBefore;
    }
    place = days_.insert(place, {position, day, firstYear_});
    for (auto next = place; next != days_.end(); ++next) {
        next->year = YearAt(next);
    }
    return place->year;
}

int FileYears::YearAt(std::vector<Day>::const_iterator place) const {
    constexpr int NearlyAYear = 350; // lines that are sorted by falling shot points turn back over midnight
    const auto countBefore = place - days_.begin();
    if (countBefore == 0) {
        return firstYear_;
    }
    if (countBefore > 1 &&
        std::abs(place[-2].day - place->day) <= 1) { // the day between them may have been a wrong one
        return place[-2].year;
    }
    const Day &before = place[-1];
    return before.year + (IsOfNextYear(place->day, before.day) ? 1 : place->day > before.day + NearlyAYear ? -1 : 0);
}

} // namespace Domain
