#pragma once

#include "p1/p1_types.h"

#include <string>
#include <vector>

namespace Domain {

/// One point of a time-series plot.
struct shot_summary_struct {
    int pointNumber = 0;
    double xValue = 0;
    int subIndex = -1;
    std::string tag;
    std::string alternativeLabel;
    std::string description;

    std::string PointText(int width) const;
    std::string Label() const;
};
shot_summary_struct MakeShotSummary(const ShotTime &time);
/// Index of the point nearest to x, in a vector that rises with x.
int FindNearestPoint(const std::vector<shot_summary_struct> &points, double x);

} // namespace Domain
