/*
 * Keeps the mapping between world and pixels for a screen view or a page. Changes of the extent
 * end in Recalculate, which derives the drawing area and the scales from the extent and the
 * current size. A drag only moves the visible window over the picture, until CommitDrag turns it
 * into a shift of the extent. Rotation is kept apart from the scales and is applied about a centre
 * that only SetExtent moves.
 */
#include "gui/plot/plot_image_setup.h"

#include "foundation/text/number_text.h"
#include "graphics/zoom.h"
#include "gui/plot/painter_canvas.h"

#include <algorithm>
#include <cmath>

#include <QImage>
#include <QWidget>

namespace Gui {

PlotImageSetup::PlotImageSetup(QWidget &scrollBox, QImage &image) : scrollBox_(&scrollBox), image_(&image) {}

PlotImageSetup::PlotImageSetup(int width, int height) : fixedWidth_(width), fixedHeight_(height) {}

// Replaces the whole object, so equalScales and zoomDivisor return to their defaults too; only the
// widget and image, or the page size, survive.
void PlotImageSetup::Initialise() {
    *this = scrollBox_ ? PlotImageSetup(*scrollBox_, *image_) : PlotImageSetup(fixedWidth_, fixedHeight_);
}

void PlotImageSetup::Recalculate() {
    pixelWidth_ = scrollBox_ ? scrollBox_->width() : fixedWidth_;
    pixelHeight_ = scrollBox_ ? scrollBox_->height() : fixedHeight_;
    // Cleared before the visible rectangle is asked for, which would otherwise be shifted by it. A
    // drag not yet committed is lost.
    drag_ = {};
    const PixelRect view = GetVisiblePixelRect();
    const int xMargin = pixelWidth_ / 20;
    const int yMargin = pixelHeight_ / 20;
    // On a screen view 800 wide, the middle one of three starts at 800, so the area runs from 840
    // to 1560.
    area_ = {view.left + xMargin, view.top + yMargin, view.right - xMargin, view.bottom - yMargin};
    xScale_ = extent_.xMax == extent_.xMin ? 1 : area_.Width() / (extent_.xMax - extent_.xMin);
    yScale_ = extent_.yMax == extent_.yMin ? 1 : area_.Height() / (extent_.yMax - extent_.yMin);
    // The smaller scale lets the extent fit both ways: of 7.2 and 5.4 pixels to a unit, both
    // become 5.4.
    if (equalScales) {
        xScale_ = yScale_ = std::min(xScale_, yScale_);
    }
    PlaceImage();
}

void PlotImageSetup::PlaceImage() {
    if (!image_) {
        return;
    }
    const double scale = scrollBox_->devicePixelRatioF();
    // A new image is made only when size or pixel ratio has changed, so the steps of a drag reuse
    // the old one.
    if (image_->devicePixelRatio() != scale || image_->width() != std::ceil(pixelWidth_ * scale) ||
        image_->height() != std::ceil(pixelHeight_ * scale)) {
        *image_ = CreateCanvasImage(pixelWidth_, pixelHeight_, scale);
        image_->fill(Qt::black);
    }
    const PixelRect view = GetVisiblePixelRect();
    image_->setOffset({Utils::SaturatedToInt(view.left), Utils::SaturatedToInt(view.top)});
}

void PlotImageSetup::SetExtent(const App::BoundingBox &extent) {
    // Two finite ends can still have a span that overflows to infinity, which would spoil the
    // scales.
    if (!extent.IsValid() || !std::isfinite(extent.xMax - extent.xMin) || !std::isfinite(extent.yMax - extent.yMin)) {
        return;
    }
    extent_ = home_ = extent;
    centre_ = {(extent.xMin + extent.xMax) / 2, (extent.yMin + extent.yMax) / 2};
    Recalculate();
}

// A refused extent leaves the old one in place, but the recalculation still happens and drops any
// drag.
void PlotImageSetup::ShowExtent(const App::BoundingBox &extent) {
    if (CanZoom(extent_, extent, area_)) {
        extent_ = extent;
    }
    Recalculate();
}

void PlotImageSetup::ZoomExtents() {
    extent_ = home_;
    Recalculate();
}

void PlotImageSetup::ZoomAbout(App::Coord2D fixedPoint, int divisor) {
    ShowExtent(ZoomedAbout(extent_, fixedPoint, divisor));
}

// With a divisor of 20 a span from 0 to 100 becomes -5 to 105; with -20 it becomes 5 to 95.
void PlotImageSetup::Zoom(int divisor) {
    ZoomAbout({(extent_.xMin + extent_.xMax) / 2, (extent_.yMin + extent_.yMax) / 2}, divisor);
}

void PlotImageSetup::ZoomAt(double pixelX, double pixelY, bool zoomOut) {
    // The extent lies in the turned world, so the fixed point is converted without undoing the
    // rotation.
    ZoomAbout({PixelToWorldX(pixelX), PixelToWorldY(pixelY)}, zoomOut ? zoomDivisor : -zoomDivisor);
}

void PlotImageSetup::ZoomToPixelRect(double left, double top, double right, double bottom) {
    ShowExtent({PixelToWorldX(left), PixelToWorldX(right), PixelToWorldY(bottom), PixelToWorldY(top)});
}

void PlotImageSetup::DragImage(double dx, double dy) {
    drag_ = {std::round(drag_.x + dx), std::round(drag_.y + dy)};
    PlaceImage();
}

void PlotImageSetup::CommitDrag() {
    if (xScale_ != 0 && yScale_ != 0) {
        // At 5 pixels to a unit, a drag of 10 right and 10 down moves the extent by -2 in x and +2
        // in y, since pixel rows count downwards.
        extent_.Offset(-drag_.x / xScale_, drag_.y / yScale_);
    }
    Recalculate();
}

void PlotImageSetup::SetOrientation(PlotOrientationMode mode, double referenceBearing) {
    orientation_ = mode;
    switch (mode) {
    case PlotOrientationMode::None:
        rotation_ = 0;
        break;
    case PlotOrientationMode::Up:
        rotation_ = 0 - referenceBearing; // never -0
        break;
    case PlotOrientationMode::Right:
        rotation_ = 90 - referenceBearing;
        break;
    }
    // Stored because Rotate needs them for each point. The scales are left alone.
    sine_ = std::sin(rotation_ * App::DegToRad);
    cosine_ = std::cos(rotation_ * App::DegToRad);
}

PixelPoint PlotImageSetup::WorldToPixelInt(double x, double y) const {
    const PixelPoint pixel = WorldToPixel(x, y);
    return {1.0 * Utils::SaturatedToInt(pixel.x), 1.0 * Utils::SaturatedToInt(pixel.y)};
}

PixelRect PlotImageSetup::GetVisiblePixelRect() const {
    const double left = (scrollBox_ ? pixelWidth_ : 0) - drag_.x;
    const double top = (scrollBox_ ? pixelHeight_ : 0) - drag_.y;
    return {left, top, left + pixelWidth_, top + pixelHeight_};
}

App::BoundingBox PlotImageSetup::GetVisibleWorldRect() const {
    const PixelRect view = GetVisiblePixelRect();
    // Under a rotation any corner can be the outermost, so all four are converted; the result may
    // be larger than what is visible.
    const App::Coord2D a = PixelToWorld(view.left, view.top);
    const App::Coord2D b = PixelToWorld(view.right, view.top);
    const App::Coord2D c = PixelToWorld(view.right, view.bottom);
    const App::Coord2D d = PixelToWorld(view.left, view.bottom);
    return {std::min({a.x, b.x, c.x, d.x}), std::max({a.x, b.x, c.x, d.x}), std::min({a.y, b.y, c.y, d.y}),
            std::max({a.y, b.y, c.y, d.y})};
}

App::Coord2D PlotImageSetup::GetVisibleCentre() const {
    const PixelPoint centre = GetVisiblePixelRect().Centre();
    return PixelToWorld(centre.x, centre.y);
}

} // namespace Gui
