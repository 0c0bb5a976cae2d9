/*
 * Reduces arcs, rotated ellipses and centred text to the virtual `Polyline` and `DrawText`, so a
 * canvas that implements those two needs no code of its own for them.
 */
#include "graphics/plotter_canvas.h"

#include "graphics/canvas_geometry.h"

#include <cmath>
#include <numbers>

namespace Gui {

namespace {
constexpr double FullTurn = 2 * std::numbers::pi;
}

void PlotterCanvas::Arc(double x1, double y1, double x2, double y2, double x3, double y3, double x4, double y4) {
    const PixelRect outline = OutlineOf(Normalised({x1, y1, x2, y2}));
    const PixelPoint centre = PixelRect{x1, y1, x2, y2}.Centre();
    const double a = outline.Width() / 2;
    const double b = outline.Height() / 2;
    // Weighting by the other semi-axis gives the ellipse's parameter, not the plain angle: with a
    // = 100 and b = 50, a point 100 right of and 50 above the centre gives 45 degrees.
    const auto angleOf = [&](double x, double y) { return std::atan2((centre.y - y) * a, (x - centre.x) * b); };
    const double start = angleOf(x3, y3);
    const double sweep = angleOf(x4, y4) - start;
    // From 170 to -170 degrees the difference is -340, which becomes 20; equal directions give 0,
    // which becomes the whole ellipse.
    Polyline(EllipsePoints(outline.Centre(), a, b, 0, start, sweep > 0 ? sweep : sweep + FullTurn));
}

void PlotterCanvas::DrawRotatedEllipse(double centreX, double centreY, double a, double b, double azimuth) {
    if (a >= 0.001) {
        // At azimuth 0 `a` points up, so it goes in as the second, vertical semi-axis.
        Polyline(EllipsePoints({centreX, centreY}, b, a, azimuth, 0, FullTurn));
    }
}

void PlotterCanvas::TextOut(double x, double y, std::string_view text, bool centred) {
    if (centred && !text.empty()) {
        x -= TextWidth(text) / 2;
        y -= TextHeight(text) / 2;
    }
    DrawText({x, y}, text, 0);
}

std::unique_ptr<GeometryD2D> PlotterCanvas::CreatePathGeometry(std::span<const App::Coord2D>, const PlotImageSetup &) {
    return nullptr;
}

} // namespace Gui
