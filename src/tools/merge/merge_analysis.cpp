/*
 * Finds where the lines of a merge share SPs, chooses for each pair the points where the output
 * passes from one line to the other, and checks the spacing of points. FindOverlaps sorts the
 * lines, indexes their points by SP, records the shared range of each pair whose names match and
 * then sets the ties. Overlaps refer to lines and points by index, so they hold only as long as
 * the order of the lines stays the same. ToggleTiePoint changes single ties; FindJump and
 * GroupOverlaps read the result.
 */
#include "tools/merge/merge_analysis.h"

#include "foundation/text/string_utils.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>
#include <set>
#include <unordered_map>

namespace Domain {

namespace {

double Distance(const MergePoint &a, const MergePoint &b) {
    return std::hypot(a.easting - b.easting, a.northing - b.northing);
}

/// The points of each SP, ascending.
using PointsBySP = std::unordered_map<double, std::vector<int>>;

PointsBySP IndexPoints(const MergeLine &line) {
    PointsBySP index;
    for (int i = 0; i < std::ssize(line.points); ++i) {
        index[line.Point(i).sp].push_back(i);
    }
    return index;
}

bool LineNamesMatch(const MergeOptions &options, const std::string &name1, const std::string &name2) {
    const auto part = [&](const std::string &name) {
        // The column counts from 1: column 3 with length 4 compares the third to the sixth
        // character.
        return Utils::SubText(name, options.parseLineNameCol - 1, options.parseLineNameLen);
    };
    return !options.parseLineName || part(name1) == part(name2);
}

/// False when the lines share fewer than two SPs.
bool FindOverlapRange(const MergeLine &line1, const PointsBySP &line2, MergeOverlap &overlap) {
    // The first shared point sets first, and each later one overwrites last, so last stays -1
    // while only one has been found.
    const auto extend = [](MergeOverlapSide &side, int point) { (side.first < 0 ? side.first : side.last) = point; };
    for (int i = 0; i < std::ssize(line1.points); ++i) {
        if (const auto shared = line2.find(line1.Point(i).sp); shared != line2.end()) {
            extend(overlap.side1, i);
            extend(overlap.side2, shared->second.front());
        }
    }
    if (overlap.side2.first > overlap.side2.last) {
        std::swap(overlap.side2.first, overlap.side2.last);
    }
    return overlap.side1.last >= 0;
}

void SetTiePoint(const MergeAnalysis &analysis, MergeOverlap &overlap, int point1, int point2) {
    const MergePoint &point = analysis.Line(overlap.side1.line).Point(point1);
    overlap.side1.tie = point1;
    overlap.side2.tie = point2;
    overlap.tieSP = point.sp;
    overlap.tieDistance = Distance(point, analysis.Line(overlap.side2.line).Point(point2));
}

void ComputeTiePoint(const MergeAnalysis &analysis, MergeOverlap &overlap) {
    const MergeLine &line1 = analysis.Line(overlap.side1.line);
    const MergeLine &line2 = analysis.Line(overlap.side2.line);
    PointsBySP index = IndexPoints(line2);
    overlap.ClearTiePoint();
    for (int i = overlap.side1.first; i <= overlap.side1.last; ++i) {
        for (const int j : index[line1.Point(i).sp]) {
            const bool isInside = j >= overlap.side2.first && j <= overlap.side2.last;
            if (isInside &&
                (!overlap.HasTiePoint() || Distance(line1.Point(i), line2.Point(j)) < overlap.tieDistance)) {
                SetTiePoint(analysis, overlap, i, j);
            }
        }
    }
}

std::vector<double> IntervalsOf(const MergeLine &line) {
    std::vector<double> intervals;
    for (std::size_t i = 1; i < line.points.size(); ++i) {
        intervals.push_back(Distance(line.points[i - 1], line.points[i]));
    }
    return intervals;
}

/// Of two middle values the lower; 0 without any.
double MedianOf(std::vector<double> values) {
    std::ranges::sort(values);
    // Of four sorted values this takes index 1, so the median is a value that occurs in the line
    // and not an average of two.
    return values.empty() ? 0 : values[(values.size() - 1) / 2];
}

/// The values lie between neighbouring points.
void ReportExceptions(std::vector<std::string> &log, const char *label, const MergeLine &line,
                      const std::vector<double> &values, double tolerance) {
    const double median = MedianOf(values);
    log.push_back(std::string(label) + " exceptions");
    log.push_back("Median: " + Utils::FormatFixed(median, 1));
    const std::size_t heading = log.size();
    // A placeholder that the first exception turns into the column heading. It is kept by index,
    // since adding to the log can move its strings.
    log.emplace_back("No exceptions");
    for (std::size_t i = 0; i < values.size(); ++i) {
        if (std::abs(values[i] - median) > tolerance) {
            log[heading] = Utils::StrFormat("%10s%10s", "SP", label);
            // Value i lies between points i and i + 1, and is listed under the SP of the later
            // one.
            log.push_back(Utils::StrFormat("%10.1f%10.1f", line.points[i + 1].sp, values[i]));
        }
    }
}

} // namespace

void MergeLine::TakeLayout(FileLayout layout) {
    header = std::move(layout.header);
    std::set<int> sps;
    for (MergeShot &shot : shots) {
        shot.place = {layout.BeginOfShot(shot.place.begin), layout.BeginOfShot(shot.place.end)};
        sps.insert(Utils::SaturatedToInt(shot.sp));
    }
    // Whatever stands between the start of the data and the first shot goes to that shot. This
    // needs at least one shot.
    shots.front().place.begin = layout.data.begin;

    auto shot = shots.begin();
    for (ShotNote note : layout.notes) {
        // The shot only moves forward, so the notes have to come in the order of the file. The
        // last shot takes all that follows it.
        while (shot + 1 != shots.end() && shot->place.end <= note.place.begin) {
            ++shot;
        }
        // With SPs 101, 102 and 105, a note on 103 to 104 finds 105, which is beyond its range,
        // and is set to 102. A note below all SPs goes to the lowest one.
        const auto next = sps.lower_bound(note.lowestSP);
        if (next == sps.end() || *next > note.highestSP) { // of missed shots: it goes with the one below them
            note.lowestSP = note.highestSP = next == sps.begin() ? *next : *std::prev(next);
        }
        const bool isInShot = note.place.begin >= shot->place.begin && note.place.end <= shot->place.end;
        // A note that lies within its shot and speaks of that SP alone is left out here, as the
        // place of the shot already covers it.
        if (!isInShot || note.lowestSP != note.highestSP || !note.SpeaksOf(Utils::SaturatedToInt(shot->sp))) {
            notes.push_back(note);
        }
    }
}

void MergeAnalysis::FindOverlaps(const MergeOptions &options) {
    // Looking at both ends gives the lowest SP of a descending line too. Lines that begin equally
    // low keep their order.
    std::ranges::stable_sort(
        lines, {}, [](const MergeLine &line) { return std::min(line.points.front().sp, line.points.back().sp); });
    std::vector<PointsBySP> indexes;
    for (const MergeLine &line : lines) {
        // Built after the sort, so that an index stands at the same position as its line.
        indexes.push_back(IndexPoints(line));
    }
    overlaps.clear();
    for (int i = 0; i < std::ssize(lines); ++i) {
        for (int j = i + 1; j < std::ssize(lines); ++j) {
            MergeOverlap overlap = {{i}, {j}};
            if (LineNamesMatch(options, Line(i).lineName, Line(j).lineName) &&
                FindOverlapRange(Line(i), indexes[static_cast<std::size_t>(j)], overlap)) {
                overlaps.push_back(overlap);
            }
        }
    }
    ComputeTiePoints();
}

void MergeAnalysis::ComputeTiePoints() {
    for (MergeOverlap &overlap : overlaps) {
        ComputeTiePoint(*this, overlap);
    }
}

bool MergeAnalysis::ToggleTiePoint(int line, int point) {
    for (MergeOverlap &overlap : overlaps) {
        // A click on an existing tie point only removes it, and from one overlap at a time.
        if ((overlap.side1.line == line && overlap.side1.tie == point) ||
            (overlap.side2.line == line && overlap.side2.tie == point)) {
            overlap.ClearTiePoint();
            return true;
        }
    }
    // The first overlap without a tie takes it, else the one whose other line is nearest.
    const MergePoint &picked = Line(line).Point(point);
    MergeOverlap *chosen = nullptr;
    int partner = 0;
    double nearest = 0;
    for (MergeOverlap &overlap : overlaps) {
        if (overlap.side1.line != line && overlap.side2.line != line) {
            continue;
        }
        const MergeLine &other = Line(overlap.side1.line == line ? overlap.side2.line : overlap.side1.line);
        const auto same = std::ranges::find(other.points, picked.sp, &MergePoint::sp);
        if (same == other.points.end()) {
            continue;
        }
        // An overlap without a tie counts as -1, below any real distance, so it wins over one tied
        // 4 away; the strict comparison keeps the first of several.
        const double distance = overlap.HasTiePoint() ? Distance(picked, *same) : -1;
        if (!chosen || distance < nearest) {
            chosen = &overlap;
            partner = static_cast<int>(same - other.points.begin());
            nearest = distance;
        }
    }
    if (chosen) {
        const bool onSide2 = chosen->side2.line == line;
        SetTiePoint(*this, *chosen, onSide2 ? partner : point, onSide2 ? point : partner);
    }
    return chosen != nullptr;
}

// Needs an overlap with a tie point, because the tie indexes are used unchecked.
double MergeAnalysis::FindJump(const MergeOverlap &overlap) const {
    constexpr double Least = 100;
    constexpr double Intervals = 3;
    const MergeLine &line1 = Line(overlap.side1.line);
    const MergeLine &line2 = Line(overlap.side2.line);
    const MergePoint &tie1 = line1.Point(overlap.side1.tie);
    const MergePoint &tie2 = line2.Point(overlap.side2.tie);
    double jump = Distance(tie1, tie2);
    constexpr int Nearby = 5; // a line may bend
    const MergePoint &begin = line1.Point(std::max(overlap.side1.tie - Nearby, 0));
    const MergePoint &end =
        line1.Point(std::min(overlap.side1.tie + Nearby, static_cast<int>(line1.points.size()) - 1));
    const double length = Distance(begin, end);
    // A length of 0, as for a line with a single point, gives no direction to divide by; the full
    // distance then stands.
    if (line1.IsDescending() != line2.IsDescending() && length > 0) {
        // Each time the vessel was ahead of the shot point, so only the distance across the line counts.
        const double alongE = (end.easting - begin.easting) / length;
        const double alongN = (end.northing - begin.northing) / length;
        jump = std::abs((tie2.easting - tie1.easting) * alongN - (tie2.northing - tie1.northing) * alongE);
    }
    jump *= line1.metresPerUnit;
    const double interval = line1.metresPerUnit * std::max(MedianOf(IntervalsOf(line1)), MedianOf(IntervalsOf(line2)));
    // With a median interval of 25 m the limit is 100 m, as three intervals make only 75; with 50
    // m it is 150 m.
    return jump > std::max(Least, Intervals * interval) ? jump : 0;
}

std::vector<std::vector<MergeOverlap>> MergeAnalysis::GroupOverlaps() const {
    // Each line ends up with the lowest index of those that it hangs together with.
    std::vector<int> roots(lines.size());
    std::iota(roots.begin(), roots.end(), 0);
    const auto rootOf = [&](const MergeOverlapSide &side) { return roots[static_cast<std::size_t>(side.line)]; };
    for (const MergeOverlap &overlap : overlaps) {
        const int root1 = rootOf(overlap.side1);
        const int root2 = rootOf(overlap.side2);
        // With overlaps 0-2 and 1-2 among four lines, the roots go from 0, 1, 2, 3 to 0, 1, 0, 3
        // and then to 0, 0, 0, 3.
        std::ranges::replace(roots, std::max(root1, root2), std::min(root1, root2));
    }
    // The map puts the groups in the order of their lowest lines. A line without overlaps is in no
    // group.
    std::map<int, std::vector<MergeOverlap>> byRoot;
    for (const MergeOverlap &overlap : overlaps) {
        byRoot[rootOf(overlap.side1)].push_back(overlap);
    }
    std::vector<std::vector<MergeOverlap>> groups;
    for (auto &[root, group] : byRoot) {
        groups.push_back(std::move(group));
    }
    return groups;
}

std::vector<std::string> CheckSPIntervals(const MergeAnalysis &analysis, double tolerance) {
    std::vector<std::string> log = {"\nSP Interval and increment check",
                                    "Interval tolerance: " + Utils::FormatGeneral(tolerance), ""};
    for (const MergeLine &line : analysis.lines) {
        std::vector<double> increments;
        for (std::size_t i = 1; i < line.points.size(); ++i) {
            increments.push_back(line.points[i].sp - line.points[i - 1].sp);
        }
        log.push_back("Line " + line.lineName);
        ReportExceptions(log, "Interval", line, IntervalsOf(line), tolerance);
        // With tolerance 0 each step that differs from the median is listed. Steps keep their
        // sign, so a descending line has a negative median.
        ReportExceptions(log, "Increment", line, increments, 0);
        log.emplace_back();
    }
    return log;
}

} // namespace Domain
