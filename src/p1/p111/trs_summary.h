#pragma once

#include "foundation/text/date_time.h"
#include "px11/values/variant.h"

#include <cstdint>
#include <string_view>

namespace Domain {

struct P111Time {
    App::DateTime time; ///< whole milliseconds; none when the text could not be read
    int microseconds = 0;
    bool hasMicroseconds = false;
    std::int16_t day = -1; ///< of the year; -1 without a date
};

/// A time reference system of the header (HC,1,2,0): how the data lines write their times.
struct TRSSummary {
    Px11::VariantDataType type = Px11::VariantDataType::None;
    App::DateTime referenceDate; ///< what relative times count from; none for the others

    P111Time Read(std::string_view text) const;
    bool operator==(const TRSSummary &) const = default;
};

} // namespace Domain
