#pragma once

#include "graphics/plotter_canvas.h"

#include <optional>
#include <span>

namespace Gui {

/// The base of canvases whose device draws paths. Every figure arrives there as a polyline to stroke or a polygon to
/// fill, thinned and cut to the page, so that no number is too large for it.
class PaperCanvas : public PlotterCanvas {
  public:
    void SetClipRect(double left, double top, double right, double bottom) override;
    void ClearClipRect() override { clip_.reset(); }
    void Polyline(std::span<const PixelPoint> points) override;
    void SetPixel(double x, double y, App::Colour colour) override;
    void Polygon(std::span<const PixelPoint> points) override;
    void Ellipse(double x1, double y1, double x2, double y2) override;
    void FillRect(const PixelRect &rect) override;
    void GradientFill(const PixelRect &rect, App::Colour start, App::Colour end) override;

  protected:
    void DrawLine(PixelPoint from, PixelPoint to) override;
    void DrawRectangle(const PixelRect &rect) override;
    /// What `StrokePath`, `FillPath` and texts must keep to.
    const std::optional<PixelRect> &ClipRect() const { return clip_; }
    /// False for a text or picture with its corner here of which nothing can be seen.
    bool IsInReach(PixelPoint corner, double size) const;

    virtual PixelRect PageBounds() const = 0;
    /// With the pen; at least two points.
    virtual void StrokePath(std::span<const PixelPoint> points) = 0;
    /// By the even-odd rule; at least three points, and a style that isn't clear.
    virtual void FillPath(std::span<const PixelPoint> points, App::Colour colour, BrushStyle style) = 0;

  private:
    PixelRect Bounds() const;
    void Fill(std::span<const PixelPoint> points, App::Colour colour, BrushStyle style);

    std::optional<PixelRect> clip_;
};

} // namespace Gui
