#pragma once

#include "gui/plot/mouse_handlers.h"
#include "gui/plot/plot_image_report.h"

#include <memory>

namespace Gui {

/// What a map tells its owner. Pixels are those of its `PlotImageSetup`.
class PlotImageFrameObserver {
  public:
    /// Before and after the button's handler starts.
    virtual void OnMouseDownBefore(MouseButton, PixelPoint, App::Coord2D /*world*/) {}
    virtual void OnMouseDown(MouseButton, PixelPoint, App::Coord2D /*world*/) {}
    /// Before and after the handlers move; the second also comes after the wheel has zoomed.
    virtual void OnMouseMoveBefore(PixelPoint, App::Coord2D /*world*/) {}
    virtual void OnMouseMove(PixelPoint, App::Coord2D /*world*/, bool /*buttonDown*/, bool /*hoverMoved*/) {}
    /// The ends of the line while the user measures, in world coordinates.
    virtual void OnRectangle(double /*startX*/, double /*currentX*/, double /*startY*/, double /*currentY*/) {}
    virtual void OnMouseLeave() {}
    /// One of these two follows each release of a button.
    virtual void OnMouseUpAfterDrag(MouseButton, PixelPoint, App::Coord2D /*world*/) {}
    virtual void OnClick(MouseButton, PixelPoint, App::Coord2D /*world*/) {}

    /// Not for the steps of a pan.
    virtual void OnBeforeRedraw() {}
    virtual void OnAfterRedraw() {}
    /// A redraw follows these two. The extra buttons count from 1.
    virtual void OnOrientationChanged(double /*degrees*/) {}
    virtual void OnExtraButtonClick(int /*number*/, bool /*down*/) {}

    /// For a page that is printed or written to a PDF file; null stands for `DefaultPlotImageReport`.
    virtual std::unique_ptr<PlotImageReport> CreateReport(PlotImageSetup & /*page*/) { return nullptr; }

  protected:
    virtual ~PlotImageFrameObserver() = default;
};

} // namespace Gui
