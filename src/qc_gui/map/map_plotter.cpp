/*
 * Draws the map's lines and the ring that follows the mouse. For a line, `Project` puts the pixels
 * into `pixels_` and their places in the line into `indexes_`; the draw methods work from these
 * shared buffers, so they must run right after the `Project` call for the same line. The ring is
 * drawn over the picture in Xor mode, so that drawing it again takes it away.
 */
#include "qc_gui/map/map_plotter.h"

#include "graphics/colours.h"
#include "qc/view/map_data.h"

#include <cmath>

#include <QImage>

namespace Gui {

namespace {

constexpr double MarkRadius = 2;
constexpr double RingRadius = 5;

} // namespace

void QCMapPlotter::ApplyExtents() {
    if (const auto extents = data_.GetExtents()) {
        setup_->SetExtent(*extents);
    }
}

void QCMapPlotter::DrawLayer() {
    const App::TarvomiQCSettings &settings = data_.settings;
    if (settings.MapPlotPreplotLines) {
        canvas_->SetPenColour(settings.MapPreplotLinesColour);
        for (const Domain::QCPreplotLine &line : data_.Content().preplotLines) {
            Project(line.points);
            DrawPlainLine();
        }
    }
    if (settings.MapPlotPostplotLines) {
        canvas_->SetPenColour(settings.MapPostplotLinesColour);
        for (const NodePositionsForLine &track : data_.Content().nodePositions) {
            if (data_.IsSelected(track.lineId)) {
                Project(track.positions);
                DrawPlainLine();
            }
        }
    }
    if (settings.MapPlotLineAttributes) {
        for (const LineAttributeValsForLine &line : data_.AttributeValues()) {
            // A single value gives no stretch to colour, and `DrawColouredLine` needs a first
            // pixel to start from.
            if (data_.IsSelected(line.lineId) && line.values.size() > 1) {
                Project(line.values);
                DrawColouredLine(line);
            }
        }
    }
}

/// With a whole survey in view, many shots in a row fall on one pixel. The last of them stands for all; the line's
/// first point always stays.
template <class Point> void QCMapPlotter::Project(const std::vector<Point> &points) {
    const double scale = setup_->GetImage() ? setup_->GetImage()->devicePixelRatio() : 4;
    pixels_.clear();
    indexes_.clear();
    PixelPoint cell; // the centre of the device pixel of the last point
    const double half = 0.5 / scale;
    for (std::size_t i = 0; i < points.size(); ++i) {
        const PixelPoint pixel = setup_->WorldToPixel(points[i].E, points[i].N);
        // Point 1 always opens an entry of its own, so the replacement below never touches point
        // 0. With a scale of 2, `half` is 0.25: x = 10.3 gives a cell centre of 10.5, and a later
        // point replaces this one if its x lies between 10.25 and 10.75 and its y is as close to
        // the centre.
        if (i > 1 && std::abs(pixel.x - cell.x) < half && std::abs(pixel.y - cell.y) < half) {
            pixels_.back() = pixel;
            indexes_.back() = i;
        } else {
            cell = {std::floor(pixel.x * scale + 0.5) / scale, std::floor(pixel.y * scale + 0.5) / scale};
            pixels_.push_back(pixel);
            indexes_.push_back(i);
        }
    }
}

void QCMapPlotter::DrawPlainLine() {
    if (pixels_.size() > 1) {
        canvas_->Polyline(pixels_);
    }
    if (data_.settings.MapShowSP) {
        for (const PixelPoint pixel : pixels_) {
            DrawMark(pixel);
        }
    }
}

/// Each stretch has the colour of the value at its end, and the first mark that of the first stretch.
void QCMapPlotter::DrawColouredLine(const LineAttributeValsForLine &line) {
    const App::TarvomiQCSettings &settings = data_.settings;
    const double lowest = data_.AttributeMin();
    // Equal limits would divide by zero. With limits 2 and 10, a value of 4 gives a fraction of (4
    // - 2) / 8 = 0.25.
    const double range = data_.AttributeMax() == lowest ? 1 : data_.AttributeMax() - lowest;
    canvas_->MoveTo(pixels_.front().x, pixels_.front().y);
    for (std::size_t i = 1; i < pixels_.size(); ++i) {
        // `Project` drops points, so the value is looked up by its index in the line, not by `i`.
        const auto fraction = static_cast<float>((line.values[indexes_[i]].val - lowest) / range);
        canvas_->SetPenColour(
            InterpolateColour(settings.MapAttributeColourStart, settings.MapAttributeColourEnd, fraction));
        if (settings.MapShowSP && i == 1) {
            DrawMark(pixels_.front());
        }
        canvas_->LineTo(pixels_[i].x, pixels_[i].y);
        if (settings.MapShowSP) {
            DrawMark(pixels_[i]);
        }
    }
}

void QCMapPlotter::DrawMark(PixelPoint at) {
    canvas_->Ellipse(at.x - MarkRadius, at.y - MarkRadius, at.x + MarkRadius, at.y + MarkRadius);
}

// The first flip erases the old ring, so it must come before `marked_` changes. If nothing was
// found, `marked_` becomes empty and the second flip draws nothing.
void NearestSPMouseHandler::OnDrag() {
    FlipRing();
    marked_ = data_.summary.found ? data_.summary.position : std::nullopt;
    FlipRing();
}

// Draws the ring if it is absent and erases it if it is there, since Xor with the same colour
// twice restores the pixels. An empty `marked_` makes it do nothing, which is how `OnCancel` keeps
// the destructor from drawing.
void NearestSPMouseHandler::FlipRing() {
    if (!marked_) {
        return;
    }
    canvas_->SaveState();
    canvas_->SetPenColour(App::Colours::White);
    canvas_->SetPenMode(PenMode::Xor);
    canvas_->SetBrushStyle(BrushStyle::Clear);
    DrawCircle(marked_->x, marked_->y, RingRadius);
    canvas_->RestoreState();
}

} // namespace Gui
