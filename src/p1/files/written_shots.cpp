/*
 * Keeps one range of shots per line name, in the order in which the lines first came, and writes
 * them out as text.
 */
#include "p1/files/written_shots.h"

#include <algorithm>

namespace Domain {

void WrittenShots::Add(int sp, std::string_view lineName) {
    constexpr std::size_t MostLines = 10;
    if (current_ >= ranges_.size() || ranges_[current_].lineName != lineName) {
        // A line may come back after another one, and then goes on with its old range.
        const auto found = std::ranges::find(ranges_, lineName, &Range::lineName);
        current_ = static_cast<std::size_t>(found - ranges_.begin());
        // For an eleventh line current_ stays behind the last range, so the next call searches
        // again.
        if (found == ranges_.end() && ranges_.size() == MostLines) {
            hasMoreLines_ = true;
            return;
        }
        if (found == ranges_.end()) {
            ranges_.push_back({std::string(lineName), sp, sp});
        }
    }
    // The latest shot, not the highest: 1040 down to 1001 gives FSP 1040, LSP 1001.
    ranges_[current_].lastSP = sp;
}

std::string WrittenShots::Text() const {
    std::string text;
    for (const Range &range : ranges_) {
        text += text.empty() ? "" : "; ";
        text += ranges_.size() > 1 ? "line " + range.lineName + " " : "";
        text += "FSP " + std::to_string(range.firstSP) + ", LSP " + std::to_string(range.lastSP);
    }
    return hasMoreLines_ ? text + "; and more lines" : text;
}

} // namespace Domain
