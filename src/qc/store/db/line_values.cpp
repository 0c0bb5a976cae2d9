/*
 * Turns values that come by shot into values by plot. `Add` packs each point into `record_` and
 * appends it to the spool under its plot's index; `ReadPlot` unpacks the records of one index into
 * `plot_`, which it fills anew each time.
 */
#include "qc/store/db/line_values.h"

#include "qc/store/qc_process_results.h"

#include <algorithm>
#include <cstring>
#include <stdexcept>

namespace Domain {

// With three series a record takes 4 + 3 * 8 = 28 bytes, so 280 bytes in the spool are 10 points.
LineValues::LineValues(std::string folder, int seriesCount, std::size_t memory)
    : spool_(std::move(folder), memory), record_(sizeof(int) + seriesCount * sizeof(double)) {
    plot_.seriesCount = seriesCount;
}

void LineValues::Add(const ProcessShotData &shot) {
    const int shotIndex = shot.ShotIndex();
    std::memcpy(record_.data(), &shotIndex, sizeof(int));
    const std::span<const int> plots = shot.Plots();
    for (std::size_t i = 0; i < plots.size(); ++i) {
        const std::span<const double> values = shot.ValuesAt(i);
        if (plots[i] < 0 || values.size() != plot_.seriesCount) {
            throw std::logic_error("the values don't belong to these results");
        }
        std::ranges::copy(std::as_bytes(values), record_.begin() + sizeof(int));
        spool_.Append(plots[i], record_);
    }
    pointCount_ += std::ssize(plots);
}

const LineValues::Plot &LineValues::ReadPlot(int plotIndex) {
    const std::span<const std::byte> bytes = spool_.Read(plotIndex);
    const std::size_t count = bytes.size() / record_.size();
    plot_.points.resize(count);
    plot_.values.resize(count * plot_.seriesCount);
    for (std::size_t row = 0; row < count; ++row) {
        const std::byte *record = bytes.data() + row * record_.size();
        std::memcpy(&plot_.points[row].shotIndex, record, sizeof(int));
        plot_.points[row].row = static_cast<int>(row);
        // Copied as bytes, because behind a 4-byte index the doubles needn't be aligned.
        std::copy(record + sizeof(int), record + record_.size(),
                  reinterpret_cast<std::byte *>(plot_.values.data() + row * plot_.seriesCount));
    }
    // Sorting moves the points alone; `row` still leads each one to its values, which stay in the
    // order of their arrival.
    if (!std::ranges::is_sorted(plot_.points, {}, &Point::shotIndex)) {
        std::ranges::sort(plot_.points, {}, &Point::shotIndex);
    }
    return plot_;
}

} // namespace Domain
