/*
 * Builds the points of a plot from shot times, writes their labels and finds the point closest to
 * a position on the x axis.
 */
#include "p1/plot_points.h"

#include "foundation/text/number_text.h"

#include <algorithm>
#include <iterator>

namespace Domain {

std::string shot_summary_struct::PointText(int width) const {
    // A negative `*` width would mean left alignment to printf, so it is raised to 0.
    return Utils::StrFormat("%*d", std::max(width, 0), pointNumber);
}

std::string shot_summary_struct::Label() const {
    std::string label = Utils::FormatFixed(pointNumber, 2);
    // -1 means no sub-index; 0 is a real one and is shown.
    if (subIndex != -1) {
        label += " " + std::to_string(subIndex);
    }
    if (!tag.empty()) {
        label += " " + tag;
    }
    return label;
}

shot_summary_struct MakeShotSummary(const ShotTime &time) {
    shot_summary_struct summary;
    summary.pointNumber = time.sp;
    summary.xValue = time.seconds;
    return summary;
}

// A binary search finds the first point not below x, then its left neighbour is compared. For
// points at 10 and 20, x = 15 gives the left one, as ties do. An empty vector gives 0 as well,
// which is no valid index there.
int FindNearestPoint(const std::vector<shot_summary_struct> &points, double x) {
    const auto right =
        std::lower_bound(points.begin(), points.end(), x,
                         [](const shot_summary_struct &point, double value) { return point.xValue < value; });
    if (right == points.begin()) {
        return 0;
    }
    const auto left = std::prev(right);
    const bool leftIsNearer = right == points.end() || x - left->xValue <= right->xValue - x;
    return static_cast<int>((leftIsNearer ? left : right) - points.begin());
}

} // namespace Domain
