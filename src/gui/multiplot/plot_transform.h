#pragma once

#include "graphics/plotter_canvas.h"

namespace Gui {

struct AxisRange {
    double min = 0;
    double max = 0;
    bool zoomed = false; ///< set by the user, and so left alone by the scaling

    double Span() const { return max - min; }
    bool operator==(const AxisRange &) const = default;
};

struct PlotRanges {
    AxisRange x;
    AxisRange y;
    bool operator==(const PlotRanges &) const = default;
};

/// Where the values of a plot lie in pixels: the ranges fill the area, with larger values further up.
struct PlotTransform : PlotRanges {
    PixelRect area;
    double xScale = 1; ///< pixels a unit
    double yScale = 1;

    PixelPoint WorldToPixel(double worldX, double worldY) const {
        return {area.left + (worldX - x.min) * xScale, area.bottom - (worldY - y.min) * yScale};
    }
    double PixelToWorldX(double pixel) const { return (pixel - area.left) / xScale + x.min; }
    double PixelToWorldY(double pixel) const { return (area.bottom - pixel) / yScale + y.min; }
};

} // namespace Gui
