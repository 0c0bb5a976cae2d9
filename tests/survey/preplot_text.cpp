/*
 * Turns planned points into P1/90 text by making each one a shot that has only a vessel position.
 */
#include "tests/survey/preplot_text.h"

#include "tests/survey/p190_text.h"

namespace Survey {

std::string PreplotText(const std::vector<PlannedPoint> &points) {
    Line line;
    for (const PlannedPoint &point : points) {
        Shot &shot = line.shots.emplace_back(MakeShot(line.parms, 0));
        shot.lineName = point.lineName;
        shot.sp = point.sp;
        shot.positions = {{shot.Vessel().node, point.easting, point.northing, 0}};
    }
    P190Layout layout;
    // Present but empty, so the header gets no ends of a track.
    layout.waypoints.emplace();
    return P190Text(line, layout);
}

} // namespace Survey
