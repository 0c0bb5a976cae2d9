#include "p1/p111/trs_summary.h"

#include "foundation/app_constants.h"

#include <string>

namespace Domain {

using Px11::VariantDataType;

P111Time TRSSummary::Read(std::string_view text) const {
    const Px11::Variant value(std::string(text), type);
    if (!value.HasValue()) {
        return {};
    }
    double days = value.GetValue();
    if (!value.IsTimeType()) {
        days = Utils::SecondsToDays(days);
    }
    if (type != VariantDataType::DateAndTime && type != VariantDataType::JulianDayAndTime) {
        days += referenceDate.Days();
    }
    P111Time result;
    result.hasMicroseconds = value.HasMicroseconds();
    if (result.hasMicroseconds) {
        result.microseconds = value.GetMicroseconds();
        days += result.microseconds / 1000 * 1000 * App::MicrosecondInDays;
    }
    result.time = App::DateTime(days);
    if (days >= 1) {
        const App::DateTimeFields date = result.time.Decode();
        result.day = static_cast<std::int16_t>(Utils::DayOfYear(date.year, date.month, date.day));
    }
    return result;
}

} // namespace Domain
