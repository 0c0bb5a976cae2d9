#pragma once

#include "graphics/plotter_canvas.h"

class QImage;
class QWidget;

namespace Gui {

enum class PlotOrientationMode { None = 0, Up = 1, Right = 2 };

/// Which part of the world a map shows, and where. The world is first turned about the centre of the home extent; the
/// current extent is a window on the turned world, and lies in the bottom left of the area inside margins of 5 percent.
/// Zooming does nothing where the result would not be finite, or its pixels could not be told apart.
class PlotImageSetup {
  public:
    /// For the screen. Pixels count in a picture of three by three views, whose middle one the widget shows. The image
    /// holds only that one; `Recalculate` gives it the widget's size.
    PlotImageSetup(QWidget &scrollBox, QImage &image);
    /// For a page.
    PlotImageSetup(int width, int height);

    void Initialise();
    /// After a change of the widget's size, of the orientation or of `equalScales`.
    void Recalculate();

    /// Also the extent that `ZoomExtents` returns to. One without width or height is ignored.
    void SetExtent(double xMin, double xMax, double yMin, double yMax) { SetExtent({xMin, xMax, yMin, yMax}); }
    void SetExtent(const App::BoundingBox &extent);
    const App::BoundingBox &GetExtent() const { return extent_; }

    void ZoomExtents();
    /// Each side moves outwards by the span over the divisor; inwards for a negative one.
    void Zoom(int divisor);
    void ZoomIn() { Zoom(-zoomDivisor); }
    void ZoomOut() { Zoom(zoomDivisor); }
    /// The point at that pixel stays there.
    void ZoomAt(double pixelX, double pixelY, bool zoomOut);
    void ZoomToPixelRect(double left, double top, double right, double bottom);
    /// Moves the picture under the widget: a world point keeps its pixel, and other pixels come into view.
    void DragImage(double dx, double dy);
    /// Makes the drags so far a shift of the extent.
    void CommitDrag();
    /// Turns the direction of that bearing, in degrees, up or to the right.
    void SetOrientation(PlotOrientationMode mode, double referenceBearing);
    PlotOrientationMode GetOrientationMode() const { return orientation_; }
    /// Degrees, clockwise.
    double GetRotation() const { return rotation_; }

    PixelPoint WorldToPixel(double x, double y) const {
        const App::Coord2D turned = Rotate(x, y, false);
        return {WorldToPixelX(turned.x), WorldToPixelY(turned.y)};
    }
    /// Truncated to whole pixels that an int can hold.
    PixelPoint WorldToPixelInt(double x, double y) const;
    App::Coord2D PixelToWorld(double x, double y) const { return Rotate(PixelToWorldX(x), PixelToWorldY(y), true); }
    /// These four know no rotation.
    double WorldToPixelX(double x) const { return (x - extent_.xMin) * xScale_ + area_.left; }
    double WorldToPixelY(double y) const { return area_.bottom - (y - extent_.yMin) * yScale_; }
    double PixelToWorldX(double x) const { return xScale_ == 0 ? 0 : (x - area_.left) / xScale_ + extent_.xMin; }
    double PixelToWorldY(double y) const { return yScale_ == 0 ? 0 : (area_.bottom - y) / yScale_ + extent_.yMin; }
    App::Coord2D Rotate(double x, double y, bool undo) const {
        if (rotation_ == 0) {
            return {x, y};
        }
        const double sine = undo ? -sine_ : sine_;
        const double dx = x - centre_.x;
        const double dy = y - centre_.y;
        return {centre_.x + dx * cosine_ + dy * sine, centre_.y + dy * cosine_ - dx * sine};
    }

    double WorldUnitsPerPixel() const { return xScale_ == 0 ? 0 : 1 / xScale_; }
    /// These three follow a drag.
    PixelRect GetVisiblePixelRect() const;
    App::BoundingBox GetVisibleWorldRect() const;
    App::Coord2D GetVisibleCentre() const;
    int GetPixelWidth() const { return pixelWidth_; }
    int GetPixelHeight() const { return pixelHeight_; }
    /// Null for a page.
    QImage *GetImage() const { return image_; }
    QWidget *GetScrollBox() const { return scrollBox_; }

    bool equalScales = true;
    int zoomDivisor = 20;

  private:
    void ShowExtent(const App::BoundingBox &extent);
    void ZoomAbout(App::Coord2D fixedPoint, int divisor);
    void PlaceImage();

    QWidget *scrollBox_ = nullptr;
    QImage *image_ = nullptr;
    int fixedWidth_ = 0;
    int fixedHeight_ = 0;
    int pixelWidth_ = 0;
    int pixelHeight_ = 0;
    PixelRect area_; ///< inside the margins
    PixelPoint drag_;
    App::BoundingBox extent_;
    App::BoundingBox home_;
    double xScale_ = 0; ///< pixels to a world unit
    double yScale_ = 0;
    PlotOrientationMode orientation_ = PlotOrientationMode::None;
    double rotation_ = 0;
    double sine_ = 0;
    double cosine_ = 1;
    App::Coord2D centre_;
};

} // namespace Gui
