#pragma once

#include "foundation/app_types.h"
#include "tests/survey/survey_line.h"

#include <vector>

namespace Survey {

// A line whose figures can be told without a calculator: a shot every 25 m and 10 s, the vessel 5 m to the right of
// the planned line, which begins 100 m before the first shot. Every node is at its nominal place (`NominalNode`), the
// streamers are straight, 8 m deep and feathered by 2 degrees to starboard, and the water is 120 m deep.
struct Ruler {
    static constexpr double Offline = 5;      // metres
    static constexpr double RunIn = 100;      // metres
    static constexpr double WaterDepth = 120; // metres

    LineParms parms = {.shots = 12, .names = {"1001P001"}, .azimuth = 0};
    double interval = 25;
    double seconds = 10;
    double feather = 2;
    // The planned line turns right by so many degrees half way between the two middle shots, and all nodes with it.
    double bend = 0;

    Line Make() const;
    // In the order of shooting and the unit of the grid.
    std::vector<App::Coord2D> Waypoints() const;
};

} // namespace Survey
