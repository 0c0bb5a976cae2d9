/*
 * Reduces lines, rectangles, ellipses and gradients to two device calls, StrokePath and FillPath.
 * Outlines pass through Polyline, which thins, cuts and shifts them; areas pass through Fill,
 * which cuts them. Both cut to the same bounds, taken from the page, the clip rectangle and the
 * current pen width.
 */
#include "graphics/paper_canvas.h"

#include "graphics/canvas_geometry.h"
#include "graphics/colours.h"

#include <algorithm>
#include <array>
#include <numbers>

namespace Gui {

namespace {

constexpr double FullTurn = 2 * std::numbers::pi;

/// A position names a pixel, and a path runs through the middle of it.
std::vector<PixelPoint> ThroughMiddles(std::vector<PixelPoint> points) {
    for (PixelPoint &point : points) {
        point = {point.x + 0.5, point.y + 0.5};
    }
    return points;
}

} // namespace

void PaperCanvas::SetClipRect(double left, double top, double right, double bottom) {
    // The corners may come in any order, and the limits keep huge values away from the device.
    clip_ = Intersection(Normalised({left, top, right, bottom}), {-1e7, -1e7, 1e7, 1e7});
}

PixelRect PaperCanvas::Bounds() const {
    // The margin puts the edges made by cutting outside the visible area: a pen of width 3 adds 5
    // on each side. Devices must therefore still apply ClipRect themselves.
    return Inflated(clip_ ? Intersection(*clip_, PageBounds()) : PageBounds(), GetDrawingState().penWidth + 2.0);
}

bool PaperCanvas::IsInReach(PixelPoint corner, double size) const {
    const PixelRect reach = Inflated(Bounds(), size);
    // A NaN in the corner fails these comparisons, so it counts as out of reach.
    return corner.x > reach.left && corner.x < reach.right && corner.y > reach.top && corner.y < reach.bottom;
}

void PaperCanvas::Fill(std::span<const PixelPoint> points, App::Colour colour, BrushStyle style) {
    if (style == BrushStyle::Clear) {
        return;
    }
    if (const std::vector<PixelPoint> seen = ClipPolygon(points, Bounds()); seen.size() >= 3) {
        FillPath(seen, colour, style);
    }
}

void PaperCanvas::Polyline(std::span<const PixelPoint> points) {
    if (GetDrawingState().penStyle == PenStyle::Clear) {
        return;
    }
    for (const std::vector<PixelPoint> &piece : ClipPolyline(ThinToColumns(points, PaperColumnsPerPixel), Bounds())) {
        // A piece of one point has no length to stroke, so it becomes a dot in the pen's colour.
        if (piece.size() == 1) {
            SetPixel(piece[0].x, piece[0].y, GetDrawingState().penColour);
        } else {
            StrokePath(ThroughMiddles(piece));
        }
    }
}

void PaperCanvas::DrawLine(PixelPoint from, PixelPoint to) {
    if (from != to && IsFinite(from) && IsFinite(to)) {
        Polyline(std::array{from, to});
    }
}

void PaperCanvas::SetPixel(double x, double y, App::Colour colour) {
    // A circle of radius 1 around the pixel's middle: position (5, 7) gives the centre (5.5, 7.5).
    Fill(EllipsePoints({x + 0.5, y + 0.5}, 1, 1, 0, 0, FullTurn), colour, BrushStyle::Solid);
}

void PaperCanvas::Polygon(std::span<const PixelPoint> points) {
    if (points.empty()) {
        return;
    }
    std::vector<PixelPoint> ring(points.begin(), points.end());
    // Only the filled copy is shifted here. The ring itself stays unshifted, because Polyline
    // moves it by the same half pixel; the first point is repeated to close the outline.
    Fill(ThroughMiddles(ring), GetDrawingState().brushColour, GetDrawingState().brushStyle);
    ring.push_back(points.front());
    Polyline(ring);
}

void PaperCanvas::DrawRectangle(const PixelRect &rect) { Polygon(CornersOf(OutlineOf(Normalised(rect)))); }

void PaperCanvas::Ellipse(double x1, double y1, double x2, double y2) {
    const PixelRect outline = OutlineOf(Normalised({x1, y1, x2, y2}));
    Polygon(EllipsePoints(outline.Centre(), outline.Width() / 2, outline.Height() / 2, 0, 0, FullTurn));
}

void PaperCanvas::FillRect(const PixelRect &rect) {
    // The corners are taken as edges, not as pixels, so there is no half-pixel shift, and no
    // outline is drawn.
    Fill(CornersOf(rect), GetDrawingState().brushColour, GetDrawingState().brushStyle);
}

void PaperCanvas::GradientFill(const PixelRect &rect, App::Colour start, App::Colour end) {
    const PixelRect box = Normalised(rect);
    // Written this way round so that a NaN width also returns.
    if (!(box.Width() > 0)) {
        return;
    }
    // Each band reaches under the next, so that no seam shows.
    const int bands = static_cast<int>(std::clamp(box.Width(), 2.0, 256.0));
    const auto edge = [&](int band) { return box.left + box.Width() * std::min(band, bands) / bands; };
    for (int band = 0; band < bands; ++band) {
        const float fraction = static_cast<float>(band) / static_cast<float>(bands - 1);
        Fill(CornersOf({edge(band), box.top, edge(band + 2), box.bottom}), InterpolateColour(start, end, fraction),
             BrushStyle::Solid);
    }
}

} // namespace Gui
