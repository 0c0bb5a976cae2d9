#pragma once

#include "graphics/plotter_canvas.h"
#include "gui/plot/plot_image_setup.h"

namespace Gui {

/// A layer of a map. It overrides `DrawLayer`, and `ApplyExtents` if the map shall be fitted to its data. It is drawn
/// anew for each step of a pan and for a printed page, with whatever setup it has at that moment.
class Plotter {
  public:
    virtual ~Plotter() = default;

    void SetSetup(PlotImageSetup *setup) { setup_ = setup; }
    void SetBackgroundColour(App::Colour colour) { backgroundColour_ = colour; }
    /// A layer that isn't enabled neither draws nor fits the extent.
    void SetEnabled(bool enabled) { enabled_ = enabled; }

    /// Begins and ends with the layer's own colours and the default pens. Does nothing without a canvas.
    void Plot(PlotterCanvas *canvas);
    void FitExtentsPass();

  protected:
    /// These two come before and after both drawing and fitting.
    virtual void BeginLayer() {}
    virtual void EndLayer() {}
    virtual void DrawLayer() {}
    /// Calls `SetExtent` of the setup.
    virtual void ApplyExtents() {}

    void ApplyPens();
    void BeginDraw() { canvas_->BeginDraw(); }
    void EndDraw() { canvas_->EndDraw(); }

    /// In world coordinates.
    void MoveTo(double x, double y) {
        const PixelPoint pixel = setup_->WorldToPixel(x, y);
        canvas_->MoveTo(pixel.x, pixel.y);
    }
    void LineTo(double x, double y) {
        const PixelPoint pixel = setup_->WorldToPixel(x, y);
        canvas_->LineTo(pixel.x, pixel.y);
    }
    /// The radius is in pixels; the pen stays at the centre.
    void Circle(double x, double y, double radius) {
        MoveTo(x, y);
        const PixelPoint centre = canvas_->GetPenPos();
        canvas_->Ellipse(centre.x - radius, centre.y - radius, centre.x + radius, centre.y + radius);
    }

    PlotImageSetup *setup_ = nullptr;
    PlotterCanvas *canvas_ = nullptr;             ///< only during `Plot`
    App::Colour penColour_ = App::Colours::White; ///< also of texts
    App::Colour backgroundColour_ = App::Colours::Black;
    bool enabled_ = true;
};

} // namespace Gui
