#pragma once

#include "foundation/app_constants.h"

#include <string>

/// The entities of a DXF drawing as they are read: flat, and in the drawing's units.
namespace App {

struct dxfpoint_struct {
    double x = 0;
    double y = 0;
    bool operator==(const dxfpoint_struct &) const = default;
};

struct dxfline_struct {
    double x1 = 0;
    double y1 = 0;
    double x2 = 0;
    double y2 = 0;
    bool operator==(const dxfline_struct &) const = default;
};

struct dxfcircle_struct {
    double x = 0;
    double y = 0;
    double radius = 0;
};

/// Runs counter-clockwise from start to end.
struct dxfarc_struct {
    double x = 0;
    double y = 0;
    double radius = 0;
    double startAngle = 0; ///< radians clockwise from the y axis
    double endAngle = 0;   ///< radians clockwise from the y axis
};

struct dxftext_struct {
    double x = 0;
    double y = 0;
    double alignX = 0;
    double alignY = 0;
    double rotation = 0; ///< degrees counter-clockwise
    double height = 0;
    int hJustification = 0; ///< 0 left, 1 centre, 2 right; there are more
    int vJustification = 0; ///< 0 baseline, 1 bottom, 2 middle, 3 top
    std::string text;

    void ResetAlignmentPoint() { alignX = alignY = NullValue; }
    /// What hasn't been set since the reset comes from the insertion point.
    void CompleteAlignmentPoint() {
        alignX = alignX == NullValue ? x : alignX;
        alignY = alignY == NullValue ? y : alignY;
    }
};

} // namespace App
