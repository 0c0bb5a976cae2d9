#pragma once

#include "graphics/plotter_canvas.h"

#include <memory>

class QImage;
class QPainter;

namespace Gui {

/// An image for the canvases below, of a size in logical pixels with `scale` device pixels to each; not yet filled.
/// One that holds only a part of a larger picture says with `setOffset` at which logical position its corner lies.
QImage CreateCanvasImage(int width, int height, double scale);

/// Draws into an image of `CreateCanvasImage`. The image must outlive the canvas; between calls it may be shown, or
/// replaced by another of any size. On a null image nothing is drawn, but texts can be measured.
std::unique_ptr<PlotterCanvas> CreatePlotterCanvasNormal(QImage &image);
/// The same inside a rectangle, with geometries, but without pen modes, gradients and other clip rectangles.
std::unique_ptr<PlotterCanvas> CreatePlotterCanvasDirect2D(QImage &image, const PixelRect &rect);
/// Draws lines and real text on the pages of an active painter with 96 units an inch, and leaves its state as it is.
std::unique_ptr<PlotterCanvas> CreatePlotterCanvasNormal(QPainter &painter, PixelPoint origin = {});

} // namespace Gui
