/*
 * Sorts tide records by one numeric key, a shot point or a whole second, and interpolates between
 * neighbours. A table by time must be asked with `KeyOfTime`, which also made its own keys.
 */
#include "tools/tide/tide_table.h"

#include "foundation/text/number_text.h"

#include <algorithm>
#include <cmath>

namespace Domain {

namespace {

constexpr double SecondsPerDay = 86400;

} // namespace

TideTable::TideTable(const std::vector<ExdatData> &data, bool byTime) : byTime_(byTime) {
    for (const ExdatData &record : data) {
        points_.push_back({byTime ? KeyOfTime(record.Time) : record.SP, record.Value});
    }
    std::ranges::stable_sort(points_, {}, &Point::key);
}

double TideTable::KeyOfTime(App::DateTime time) {
    // Rounding to milliseconds comes first, so that 3722.9999999 counts as 3723 and not as 3722;
    // 3722.6 still gives 3722.
    return std::floor(std::round(time.Days() * SecondsPerDay * 1000) / 1000);
}

std::optional<double> TideTable::Find(double key) const {
    const auto next = std::ranges::lower_bound(points_, key, {}, &Point::key);
    // Of several points with this key the first one given wins, because the sort is stable.
    if (next != points_.end() && next->key == key) {
        return next->tide;
    }
    if (next == points_.begin() || next == points_.end()) {
        return std::nullopt;
    }
    const Point &before = next[-1];
    // Keys 10 and 20 with tides 1.0 and 2.0 give 1.4 for key 14. The two keys differ here, so the
    // divisor is above 0.
    return before.tide + (key - before.key) * (next->tide - before.tide) / (next->key - before.key);
}

std::string TideTable::KeyText(double key) const {
    return byTime_ ? App::DateTime(key / SecondsPerDay).ToText() : "SP " + Utils::FormatGeneral(key);
}

std::string TideTable::RangeText() const {
    return points_.empty() ? "" : "from " + KeyText(points_.front().key) + " to " + KeyText(points_.back().key);
}

} // namespace Domain
