#pragma once

#include <string>
#include <vector>

namespace Survey {

struct PlannedPoint {
    std::string lineName;
    int sp = 0;
    double easting = 0;
    double northing = 0;
};

// A preplot of sail lines as P1/90, in the default `Grid`: a vessel record for each point. (A file of `P111Text` holds
// the preplot of its own line.)
std::string PreplotText(const std::vector<PlannedPoint> &points);

} // namespace Survey
