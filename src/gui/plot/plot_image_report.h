#pragma once

#include "graphics/plotter_canvas.h"
#include "reports/page.h"

#include <vector>

namespace App {
class ReportWriter;
}

namespace Gui {

class Plotter;

/// Puts the layers of a map on the current page of a report: `Setup`, then `Write`. The layers keep the page's setup
/// afterwards; the caller gives them their own back.
class PlotImageReport {
  public:
    virtual ~PlotImageReport() = default;

    /// The setup has the size of the picture, of which `scaleFactor` is the share of the usable page.
    void Setup(PlotImageSetup &setup, std::vector<Plotter *> layers, double scaleFactor, App::PaperSize paper);
    void SetBackgroundColour(App::Colour colour) { backgroundColour_ = colour; }
    virtual void Write(App::ReportWriter &writer) = 0;

  protected:
    virtual void PrepareDirectDraw() {}
    /// After the layers, on their canvas, which is null for direct drawing into a report without pages.
    virtual void WriteFooter(App::ReportWriter &writer, PlotterCanvas *canvas, int width, int height) = 0;

    App::PaperSize paper_ = App::PaperSize::A4;
    PlotImageSetup *setup_ = nullptr;
    std::vector<Plotter *> layers_;
    double scaleFactor_ = 1;
    App::Colour backgroundColour_ = App::Colours::Black; ///< of the bitmap
    bool drawsDirectly_ = false;                         ///< lines and text on the page itself, not a bitmap
};

class DefaultPlotImageReport : public PlotImageReport {
  public:
    void Write(App::ReportWriter &writer) override;

  protected:
    void WriteFooter(App::ReportWriter &, PlotterCanvas *, int, int) override {}

  private:
    void Draw(App::ReportWriter &writer, PlotterCanvas *canvas);
};

} // namespace Gui
