/*
 * Reads what the survey map shows and finds what lies nearest to a place on it. Two free functions
 * read the databases into plain structs, which QCMapData then takes over. The content has to come
 * before the attribute values, because these look up their attribute in it, and line names come
 * from its lines. On the way in, points without a position are dropped and the bounds of tracks
 * and value lists are worked out. The extents and the search for the nearest point both rest on
 * those bounds.
 */
#include "qc/view/map_data.h"

#include "foundation/math/geometry.h"
#include "foundation/text/number_text.h"
#include "graphics/bounds.h"
#include "qc/preplot/qc_preplot_manager.h"
#include "qc/store/qc_results.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

namespace Gui {

namespace {

constexpr double Infinity = std::numeric_limits<double>::infinity();

// Has to run before bounds are taken and points are searched: a blank position would stretch the
// bounds and could be met as a point of the line.
template <class Point> void DropBlankPoints(std::vector<Point> &points) {
    std::erase_if(points, [](const Point &point) { return App::Coord2D{point.E, point.N}.IsNull(); });
}

template <class Point> App::BoundingBox BoundsOf(const std::vector<Point> &points) {
    App::Bounds bounds;
    for (const Point &point : points) {
        bounds.Add(point.E, point.N);
    }
    return bounds.box;
}

// An empty `another` changes nothing, so callers can pass the last error without asking whether
// there was one.
void KeepFirst(std::string &error, const std::string &another) {
    if (error.empty()) {
        error = another;
    }
}

/// Narrows down on a place over several lists of points. Of two that are equally near the later one wins.
struct NearestSearch {
    double x;
    double y;
    double reach;

    // True when the box, widened by `reach` on all sides, holds the place. With xMin = 100 and a
    // reach of 10, x = 90 passes and x = 89 doesn't. As `reach` shrinks with the hits, more lists
    // can be passed over without looking at their points.
    bool Reaches(const App::BoundingBox &box) const {
        return box.xMin - x <= reach && x - box.xMax <= reach && box.yMin - y <= reach && y - box.yMax <= reach;
    }

    /// Null when none is as near as the best so far.
    template <class Point> const Point *Among(const std::vector<Point> &points) {
        const Point *best = nullptr;
        for (const Point &point : points) {
            // A point further off along one axis can't be within reach, which spares the costlier
            // distance for most far points.
            if (std::abs(x - point.E) > reach || std::abs(y - point.N) > reach) {
                continue;
            }
            if (const double distance = std::hypot(x - point.E, y - point.N); distance <= reach) {
                // The smaller reach stays for the lists searched after this one. So whenever a
                // later call returns a point, it is at least as near as all before, and the caller
                // may simply overwrite its earlier find.
                reach = distance;
                best = &point;
            }
        }
        return best;
    }
};

} // namespace

std::string PlotObjectSummary::HintText() const {
    std::string text = "Line " + name;
    if (sp) {
        text += ", SP " + Utils::FormatGeneral(*sp);
    }
    if (value) {
        std::string number = Utils::FormatFixed(*value, 2);
        // Drops the zero before the decimal point: "0.50" becomes ".50" and "-0.50" becomes
        // "-.50", while "10.50" stays as it is.
        if (number.starts_with("0.") || number.starts_with("-0.")) {
            number.erase(number.find('0'), 1);
        }
        text += ", Val=" + number;
    }
    return text;
}

QCMapContent LoadPlotData(const std::string &databaseFolder, const std::function<bool()> &isStopped) {
    QCMapContent content;
    Domain::QCResults results(databaseFolder);
    content.lines = results.ReadAllProcessedP1Files(false);
    content.error = results.LastError();

    Domain::QCPreplotManager preplot(databaseFolder);
    preplot.ReadAllLines(content.preplotLines);
    KeepFirst(content.error, preplot.LastError());

    // A false result without an error text doesn't count as a failure here, and the tracks are
    // still read.
    if (!results.ReadLineAttributes(content.attributes) && !results.LastError().empty()) {
        KeepFirst(content.error, results.LastError());
        return content; // the tracks are in the same database
    }
    for (const Domain::P1FileDetails &line : content.lines) {
        if (isStopped && isStopped()) {
            break;
        }
        // The entry is added before its read, so a line whose read fails still has one, perhaps
        // without positions. Lines after a stop have none.
        NodePositionsForLine &track = content.nodePositions.emplace_back(line.id);
        results.ReadLineNodePositions(line, Domain::NodeType::Vessel, track.positions);
        KeepFirst(content.error, results.LastError());
    }
    return content;
}

QCMapAttributeValues LoadAttributeValues(const std::string &databaseFolder,
                                         const std::vector<Domain::P1FileDetails> &lines, int attributeId,
                                         const std::function<bool()> &isStopped) {
    QCMapAttributeValues values{attributeId, {}};
    Domain::QCResults results(databaseFolder);
    for (const Domain::P1FileDetails &line : lines) {
        // Asked before each line, so a stop takes effect between two reads and leaves the values
        // read until then in the result.
        if (isStopped && isStopped()) {
            break;
        }
        results.ReadLineAttributeValues(line, attributeId, values.lines.emplace_back(line.id).values);
        KeepFirst(values.error, results.LastError());
    }
    return values;
}

// Replaces the content only; the selection and the attribute values stay as they were. Blank
// points go first, then the bounds are taken from what is left.
void QCMapData::SetContent(QCMapContent content) {
    content_ = std::move(content);
    for (Domain::QCPreplotLine &line : content_.preplotLines) {
        DropBlankPoints(line.points);
    }
    for (NodePositionsForLine &track : content_.nodePositions) {
        DropBlankPoints(track.positions);
        track.bounds = BoundsOf(track.positions);
    }
}

void QCMapData::SetAttributeValues(QCMapAttributeValues values) {
    const auto attribute =
        std::ranges::find(content_.attributes, values.attributeId, &Domain::QCProcessLineAttribute::id);
    // For an attribute that the content doesn't list, the values are still taken over, but the
    // current attribute stays the former one.
    if (attribute != content_.attributes.end()) {
        currentAttribute_ = *attribute;
    }
    attributeValues_ = std::move(values.lines);
    double lowest = Infinity;
    double highest = -Infinity;
    for (LineAttributeValsForLine &line : attributeValues_) {
        DropBlankPoints(line.values);
        line.bounds = BoundsOf(line.values);
        for (const Domain::QCProcessLineAttributeReadValue &value : line.values) {
            // A point with a position but a blank value stays in the list and counts for the
            // bounds, but must not enter the range of values.
            if (value.val != App::NullValue) {
                lowest = std::min(lowest, value.val);
                highest = std::max(highest, value.val);
            }
        }
    }
    // Without any value, `lowest` is still above `highest` and both ends become 0. Values from 0.3
    // to 7.2 give 0 and 8; a highest value of -0.4 would be rounded up to -0, which the sum makes
    // 0.
    attributeMin_ = lowest <= highest ? std::floor(lowest) + 0.0 : 0; // the sum turns -0 into 0
    attributeMax_ = lowest <= highest ? std::ceil(highest) + 0.0 : 0;
}

void QCMapData::SetSelectedLines(const std::vector<int> &rows) {
    selectedLines_.clear();
    for (const int row : rows) {
        // Kept by id, since tracks and values know their line by id and not by row. A row outside
        // the list makes `at` throw, after the old selection has been cleared.
        selectedLines_.insert(content_.lines.at(row).id);
    }
}

std::optional<App::BoundingBox> QCMapData::GetExtents() const {
    App::Bounds all;
    for (const Domain::QCPreplotLine &line : content_.preplotLines) {
        // Preplot lines keep no bounds of their own, so theirs are worked out anew at each call.
        all.Add(BoundsOf(line.points));
    }
    for (const NodePositionsForLine &track : content_.nodePositions) {
        all.Add(track.bounds);
    }
    for (const LineAttributeValsForLine &line : attributeValues_) {
        all.Add(line.bounds);
    }
    if (all.IsEmpty()) {
        return std::nullopt;
    }
    App::BoundingBox box = all.box;
    // A line due north or east gets a square around it, and so does a single point.
    const double longSide = std::max(box.xMax - box.xMin, box.yMax - box.yMin);
    // A line due north with x = 500 and y from 0 to 1000 gets a margin of 500, so x runs from 0 to
    // 1000. A single point gets 50 on each side, a square of 100 by 100.
    const double margin = longSide > 0 ? longSide / 2 : 50;
    if (box.xMin == box.xMax) {
        box.xMin -= margin;
        box.xMax += margin;
    }
    if (box.yMin == box.yMax) {
        box.yMin -= margin;
        box.yMax += margin;
    }
    return box;
}

void QCMapData::FindObject(double x, double y, double radius) {
    summary = {};
    // One search serves all the layers, so a later layer replaces the find of an earlier one only
    // with a point that is as near or nearer.
    NearestSearch search{x, y, radius};
    const auto take = [this](std::string name, const auto &point) {
        summary.found = true;
        summary.name = std::move(name);
        summary.position = App::Coord2D{point.E, point.N};
    };
    // This layer has to come first: it sets neither `sp` nor `value`, so after another one it
    // would leave that one's figures beside its own name.
    if (settings.MapPlotPreplotLines) {
        for (const Domain::QCPreplotLine &line : content_.preplotLines) {
            if (const auto *point = search.Among(line.points)) {
                take(line.line_name, *point);
            }
        }
    }
    if (settings.MapPlotPostplotLines) {
        for (const NodePositionsForLine &track : content_.nodePositions) {
            if (const auto *point = search.Reaches(track.bounds) ? search.Among(track.positions) : nullptr) {
                take(LineName(track.lineId), *point);
                summary.sp = point->sp;
            }
        }
    }
    if (settings.MapPlotLineAttributes) {
        for (const LineAttributeValsForLine &line : attributeValues_) {
            if (const auto *point = search.Reaches(line.bounds) ? search.Among(line.values) : nullptr) {
                take(LineName(line.lineId), *point);
                summary.sp = point->sp;
                // A blank value is shown as none, yet the point can still be found by its
                // position.
                summary.value = point->val == App::NullValue ? std::nullopt : std::optional(point->val);
            }
        }
    }
    if (!summary.found) {
        FindPreplotLine(x, y, radius);
    }
}

/// By the distance square to the line, from the chord between its ends.
void QCMapData::FindPreplotLine(double x, double y, double radius) {
    constexpr double Far = 1e7;
    for (const Domain::QCPreplotLine &line : content_.preplotLines) {
        if (line.points.empty()) {
            continue;
        }
        // Azimuths count clockwise from north, so east goes with the sine and north with the
        // cosine. For a line from (0, 0) to (0, 1000) with azimuth 0, `across` is 90 degrees and
        // the segment runs east to west. From (30, 400) it meets the line at (0, 400), at a
        // distance of 30.
        const double across = (line.az_deg + 90) * std::numbers::pi / 180;
        const double dx = Far * std::sin(across);
        const double dy = Far * std::cos(across);
        const App::Coord2D first{line.points.front().E, line.points.front().N};
        const App::Coord2D last{line.points.back().E, line.points.back().N};
        App::Coord2D crossing;
        // The segment reaches `Far` to both sides of the place. Where it passes beyond the ends of
        // the chord there is no crossing, and the line is left out however near its end may be.
        if (Utils::SegmentIntersection<App::Coord2D>({x - dx, y - dy}, {x + dx, y + dy}, first, last, crossing) !=
            Utils::SegmentMeeting::Crossing) {
            continue;
        }
        // Of two equally near lines the first wins here, unlike in the search among points. The
        // position stays unset, as no point was met.
        if (const double distance = std::hypot(x - crossing.x, y - crossing.y); distance < radius) {
            radius = distance;
            summary.found = true;
            summary.name = line.line_name;
        }
    }
}

std::string QCMapData::LineName(int lineId) const {
    // An id that isn't among the lines gives an empty name.
    const auto line = std::ranges::find(content_.lines, lineId, &Domain::P1FileDetails::id);
    return line == content_.lines.end() ? std::string() : line->lineName;
}

} // namespace Gui
