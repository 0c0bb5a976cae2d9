#pragma once

#include "graphics/plotter_canvas.h"

#include <memory>

namespace Gui {

enum class MouseButton { Left = 0, Right = 1, Middle = 2 };

/// Which of the map's buttons are down.
struct PlotImageFrameButtonStates {
    bool equalScales = false;
    bool pan = false;
    bool extra1 = false;
    bool extra2 = false;
};

/// What the mouse does on a map: from a press to the release, or, as the hover handler, while no button is down.
/// It draws straight on the map's image, with `PenMode::Xor`, and takes a figure away by drawing it again. One that is
/// destroyed in the middle of a drag leaves nothing behind.
class PlotImageMouseHandler {
  public:
    virtual ~PlotImageMouseHandler() = default;

    /// A setup of the screen, which outlives the handler.
    void Attach(PlotImageSetup &setup);
    void Start(double x, double y);
    void Move(double x, double y);

    /// To the hover handler, before each move and each step of the wheel.
    virtual void OnHover() {}
    virtual void OnEnd() {}
    /// The map has been drawn anew: whatever the handler drew is gone.
    virtual void OnCancel() {}
    virtual void GetWorldRectangle(double &startX, double &startY, double &currentX, double &currentY) const;

    /// After `OnEnd`.
    bool NeedsRedraw() const { return needsRedraw_; }
    /// Whether the map's observer gets `OnRectangle`.
    bool ReportsRectangle() const { return reportsRectangle_; }

  protected:
    virtual void OnBegin() {}
    virtual void OnDrag() {}
    /// About a world point; the radius is in pixels.
    void DrawCircle(double worldX, double worldY, double radius);

    PlotImageSetup *setup_ = nullptr;
    std::unique_ptr<PlotterCanvas> canvas_;
    PixelPoint start_;
    PixelPoint current_;
    PixelPoint previous_;
    bool moved_ = false;
    bool needsRedraw_ = false;
    bool reportsRectangle_ = false;
};

class PanMouseHandler : public PlotImageMouseHandler {
  public:
    ~PanMouseHandler() override;
    void OnEnd() override;
    void OnCancel() override { lostGrip_ = true; }

  protected:
    void OnBegin() override;
    void OnDrag() override;

  private:
    bool lostGrip_ = false; ///< the pixel at which the picture was taken hold of no longer means that place
};

/// Zooms to a band that is at least 10 pixels wide and high.
class ZoomMouseHandler : public PlotImageMouseHandler {
  public:
    ~ZoomMouseHandler() override { RemoveBand(); }
    void OnEnd() override;
    void OnCancel() override { isBandShown_ = false; }

  protected:
    void OnDrag() override;

  private:
    void FlipBand(PixelPoint corner);
    void RemoveBand();

    bool isBandShown_ = false;
};

class MeasureMouseHandler : public PlotImageMouseHandler {
  public:
    MeasureMouseHandler() { reportsRectangle_ = true; }
    ~MeasureMouseHandler() override { RemoveLine(); }
    void OnEnd() override;
    void OnCancel() override;
    void GetWorldRectangle(double &startX, double &startY, double &currentX, double &currentY) const override;

  protected:
    /// May move an end of the line to a point nearby, and then returns true.
    virtual bool SnapPoint(double &worldX, double &worldY);
    void OnBegin() override;
    void OnDrag() override;

  private:
    App::Coord2D Snapped(PixelPoint &pixel);
    void FlipLine(PixelPoint end);
    void RemoveLine();

    App::Coord2D startWorld_;
    App::Coord2D currentWorld_;
    bool isLineShown_ = false;
};

class PlotImageMouseHandlerFactory {
  public:
    virtual ~PlotImageMouseHandlerFactory() = default;

    /// Attached to the setup, or null.
    std::unique_ptr<PlotImageMouseHandler>
    CreateHandlerFor(MouseButton button, const PlotImageFrameButtonStates &states, PlotImageSetup &setup);
    std::unique_ptr<PlotImageMouseHandler> CreateHoverHandlerFor(PlotImageSetup &setup);

  protected:
    virtual std::unique_ptr<PlotImageMouseHandler> CreateHandler(MouseButton button,
                                                                 const PlotImageFrameButtonStates &states) = 0;
    virtual std::unique_ptr<PlotImageMouseHandler> CreateHoverHandler() = 0;
};

/// The left button zooms or pans, the right one measures; nothing follows a hovering mouse.
class DefaultPlotImageMouseHandlerFactory : public PlotImageMouseHandlerFactory {
  protected:
    std::unique_ptr<PlotImageMouseHandler> CreateHandler(MouseButton button,
                                                         const PlotImageFrameButtonStates &states) override;
    std::unique_ptr<PlotImageMouseHandler> CreateHoverHandler() override { return nullptr; }
};

} // namespace Gui
