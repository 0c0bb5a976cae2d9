/*
 * Turns the first shot's date into a decimal year by whole days: 1 July 2023 has 181 days before
 * it, giving about 2023.496.
 */
#include "p1/p1_general_info.h"

#include <cmath>

namespace Domain {

std::optional<double> P1GeneralInfo::GetCoordinateEpoch() const {
    if (firstTime.Days() >= 1) {
        const int year = firstTime.Decode().year;
        const double daysBefore = std::floor(firstTime.Days() - App::DateTime::Encode(year, 1, 1).Days());
        return year + daysBefore / Utils::DaysInYear(year);
    }
    return surveyYear > 0 ? std::optional(surveyYear + 0.5) : std::nullopt;
}

} // namespace Domain
