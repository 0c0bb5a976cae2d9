/*
 * Finds where two lines of points cross and picks one place when there are several. Boxes around
 * the whole lines, then around parts of them and single segments, rule out most comparisons before
 * segments are intersected. The chords from end to end then decide which meeting counts, and the
 * point numbers are interpolated there. LineSummary::MakeBoxes must run after the last point is
 * added and before IntersectLines, which finds nothing on a line without boxes.
 */
#include "tools/intersect/line_intersection.h"

#include "foundation/app_constants.h"
#include "foundation/math/geometry.h"
#include "foundation/math/math_utils.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <tuple>

namespace Domain {

namespace {

double Distance(const i_point_struct &a, const i_point_struct &b) { return std::hypot(b.x - a.x, b.y - a.y); }

bool Crosses(const i_point_struct &a1, const i_point_struct &a2, const i_point_struct &b1, const i_point_struct &b2,
             i_point_struct &place) {
    return Utils::SegmentIntersection(a1, a2, b1, b2, place) == Utils::SegmentMeeting::Crossing;
}

/// Turns the first line's chord by 5 degrees to both sides about each of its ends.
bool TurnedChordCrosses(const LineSummary &turned, const LineSummary &other, i_point_struct &place) {
    constexpr double Turn = 5 * App::DegToRad;
    const i_point_struct &first = turned.points.front();
    const i_point_struct &last = turned.points.back();
    const double length = Distance(first, last);
    // The angle runs clockwise from the y axis, hence x with the sine and y with the cosine below.
    // A chord of 100 along x has 90 degrees; turned to 95 it ends 99.6 further in x and 8.7 lower
    // in y.
    const double bearing = Utils::SafeAtan2(last.x - first.x, last.y - first.y);
    const double back = bearing + std::numbers::pi;
    const auto crossesFrom = [&](const i_point_struct &origin, double direction) {
        i_point_struct end;
        end.x = origin.x + length * std::sin(direction);
        end.y = origin.y + length * std::cos(direction);
        return Crosses(origin, end, other.points.front(), other.points.back(), place);
    };
    // The first hit ends the search and leaves its place. Seen from the last point, `back - Turn`
    // is on the same side of the line as `bearing + Turn`.
    return crossesFrom(first, bearing + Turn) || crossesFrom(first, bearing - Turn) || crossesFrom(last, back - Turn) ||
           crossesFrom(last, back + Turn);
}

/// The first point from which the line leads away from the place.
int NearestPoint(const std::vector<i_point_struct> &points, const i_point_struct &place) {
    std::size_t next = 1;
    // Stops at the first increase, so a later part that comes closer again isn't found. Distances
    // of 50, 30, 30 and 40 give index 2, since equal ones go on.
    while (next < points.size() && Distance(points[next], place) <= Distance(points[next - 1], place)) {
        ++next;
    }
    return static_cast<int>(next) - 1;
}

/// Where two segments meet. They are numbered by their first points.
struct Meeting {
    int segment1 = 0;
    int segment2 = 0;
    i_point_struct place;
};

/// Calls `visit` for each segment in one of the line's boxes.
void ForEachSegment(const LineSummary &line, std::size_t box, auto visit) {
    // Box 0 is the whole line, so the parts start at 1. With 40 points box 2 has the segments 32
    // to 38.
    const std::size_t first = (box - 1) * LineSummary::SegmentsPerBox;
    const std::size_t end = std::min(first + LineSummary::SegmentsPerBox, line.points.size() - 1);
    for (std::size_t segment = first; segment < end; ++segment) {
        visit(static_cast<int>(segment), &line.points[segment]);
    }
}

/// Where one line goes on from the end of another, they don't cross.
bool IsEndOfBoth(const LineSummary &line1, const LineSummary &line2, const i_point_struct &place) {
    const auto isEndOf = [&place](const LineSummary &line) {
        constexpr double Tolerance = 0.01;
        return std::min(Distance(line.points.front(), place), Distance(line.points.back(), place)) < Tolerance;
    };
    // Both lines must end here. Where one ends on the middle of the other, the meeting is kept.
    return isEndOf(line1) && isEndOf(line2);
}

std::vector<Meeting> FindMeetings(const LineSummary &line1, const LineSummary &line2) {
    std::vector<Meeting> meetings;
    for (std::size_t box1 = 1; box1 < line1.boxes.size(); ++box1) {
        if (!line1.boxes[box1].Meets(line2.boxes[0])) {
            continue;
        }
        for (std::size_t box2 = 1; box2 < line2.boxes.size(); ++box2) {
            if (!line1.boxes[box1].Meets(line2.boxes[box2])) {
                continue;
            }
            ForEachSegment(line1, box1, [&](int segment1, const i_point_struct *a) {
                const PointsBox box(a, a + 2);
                ForEachSegment(line2, box2, [&](int segment2, const i_point_struct *b) {
                    if (!box.Meets(PointsBox(b, b + 2))) {
                        return;
                    }
                    Meeting meeting{segment1, segment2, {}};
                    const auto kind = Utils::SegmentIntersection(a[0], a[1], b[0], b[1], meeting.place);
                    // Every kind but None and Overlap counts here, while Crosses takes only a
                    // Crossing.
                    if (kind != Utils::SegmentMeeting::None && kind != Utils::SegmentMeeting::Overlap &&
                        !IsEndOfBoth(line1, line2, meeting.place)) {
                        meetings.push_back(meeting);
                    }
                });
            });
        }
    }
    return meetings;
}

// With points 101 and 102 that are 25 apart, a place 10 from the first one gives 101.4.
double PointNumberAt(const i_point_struct *segment, const i_point_struct &place) {
    return Utils::LinearInterpolate(segment[0].sp, segment[1].sp, 0, Distance(segment[0], segment[1]),
                                    Distance(segment[0], place));
}

} // namespace

// `last` is one past the end, and there must be at least one point.
PointsBox::PointsBox(const i_point_struct *first, const i_point_struct *last)
    : minX(first->x), maxX(first->x), minY(first->y), maxY(first->y) {
    for (const i_point_struct *point = first + 1; point != last; ++point) {
        minX = std::min(minX, point->x);
        maxX = std::max(maxX, point->x);
        minY = std::min(minY, point->y);
        maxY = std::max(maxY, point->y);
    }
}

bool PointsBox::Meets(const PointsBox &other) const {
    // With a smaller tolerance the boxes could rule out segments that SegmentIntersection would
    // still let meet.
    constexpr double Tolerance = 0.1; // more than that of `SegmentIntersection`
    return minX <= other.maxX + Tolerance && other.minX <= maxX + Tolerance && minY <= other.maxY + Tolerance &&
           other.minY <= maxY + Tolerance;
}

void LineSummary::MakeBoxes() {
    boxes.clear();
    // A single point has no segment; its line keeps no boxes and so crosses nothing.
    if (points.size() < 2) {
        return;
    }
    const i_point_struct *const end = points.data() + points.size();
    boxes.emplace_back(points.data(), end);
    for (std::size_t first = 0; first + 1 < points.size(); first += SegmentsPerBox) {
        // One point more than segments, since neighbouring parts share a point. 65 points give the
        // parts 0 to 32 and 32 to 64; without the shared point a segment would be in no box.
        const std::size_t count = std::min(SegmentsPerBox + 1, points.size() - first);
        boxes.emplace_back(points.data() + first, points.data() + first + count);
    }
}

std::optional<IntersectSummary> IntersectLines(const LineSummary &line1, const LineSummary &line2) {
    if (line1.boxes.empty() || line2.boxes.empty() || !line1.boxes[0].Meets(line2.boxes[0])) {
        return std::nullopt;
    }
    const std::vector<Meeting> meetings = FindMeetings(line1, line2);
    if (meetings.empty()) {
        return std::nullopt;
    }
    // Of several crossings the one counts that comes first from the points near the chords' crossing: along line 2, and
    // for each of its segments along line 1, first forwards and then back. Where no chords cross, it is the first one.
    i_point_struct place;
    // With only one meeting there is nothing to choose, so the chords aren't needed.
    const bool chordsCross =
        meetings.size() > 1 &&
        (Crosses(line1.points.front(), line1.points.back(), line2.points.front(), line2.points.back(), place) ||
         TurnedChordCrosses(line1, line2, place) || TurnedChordCrosses(line2, line1, place));
    const int start1 = chordsCross ? NearestPoint(line1.points, place) : 0;
    const int start2 = chordsCross ? NearestPoint(line2.points, place) : 0;
    const auto order = [&](const Meeting &meeting) {
        // False sorts before true, so segments from the start onwards come before those behind it,
        // however close. With `start2` at 10, segment 14 wins over segment 8.
        return std::tuple(meeting.segment2 < start2, std::abs(meeting.segment2 - start2), meeting.segment1 < start1,
                          std::abs(meeting.segment1 - start1));
    };
    const Meeting &first = *std::ranges::min_element(meetings, {}, order);
    const i_point_struct *const segment1 = &line1.points[static_cast<std::size_t>(first.segment1)];
    const i_point_struct *const segment2 = &line2.points[static_cast<std::size_t>(first.segment2)];
    return IntersectSummary{line1.name,
                            PointNumberAt(segment1, first.place),
                            segment1->ndx,
                            line2.name,
                            PointNumberAt(segment2, first.place),
                            segment2->ndx,
                            first.place.x,
                            first.place.y};
}

} // namespace Domain
