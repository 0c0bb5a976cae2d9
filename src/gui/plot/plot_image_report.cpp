/*
 * Draws the layers of a map on a report page, either straight on the writer's canvas or into a
 * bitmap that is then scaled to fit. Setup must come before Write, which uses the stored setup
 * unchecked.
 */
#include "gui/plot/plot_image_report.h"

#include "gui/base/drawing.h"
#include "gui/plot/painter_canvas.h"
#include "gui/plot/plotter.h"
#include "gui/reports/bitmap_image.h"
#include "reports/report_writer.h"

#include <algorithm>

#include <QImage>

namespace Gui {

namespace {
constexpr double BitmapDetail = 3; // device pixels to a logical one
}

void PlotImageReport::Setup(PlotImageSetup &setup, std::vector<Plotter *> layers, double scaleFactor,
                            App::PaperSize paper) {
    setup_ = &setup;
    layers_ = std::move(layers);
    scaleFactor_ = scaleFactor;
    paper_ = paper;
}

void DefaultPlotImageReport::Write(App::ReportWriter &writer) {
    const int width = setup_->GetPixelWidth();
    const int height = setup_->GetPixelHeight();
    if (drawsDirectly_) {
        PrepareDirectDraw();
        PlotterCanvas *canvas = writer.GetCanvas();
        if (canvas) {
            canvas->SetClipRect(0, 0, width - 1, height - 1);
        }
        Draw(writer, canvas);
        writer.MoveDownTo(height);
        return;
    }
    QImage image = CreateCanvasImage(width, height, BitmapDetail);
    image.fill(ToQColor(backgroundColour_));
    // The temporary canvas lives until the end of this statement, so drawing is finished before
    // the image is read below.
    Draw(writer, CreatePlotterCanvasNormal(image).get());
    // For 400 by 300 pixels on 800 by 900 units the fit is 2. With a share of 0.9 the factor
    // becomes 0.6, and the 1200 bitmap pixels take 720 units, 90 percent of the width.
    const double fit = std::min(1.0 * writer.UsableWidthUnits() / width, 1.0 * writer.UsableHeightUnits() / height);
    writer.WriteImage(ToBitmap(image), fit * scaleFactor_ / BitmapDetail, App::Alignment::Centre, true);
}

void DefaultPlotImageReport::Draw(App::ReportWriter &writer, PlotterCanvas *canvas) {
    for (Plotter *layer : layers_) {
        layer->SetSetup(setup_);
        layer->Plot(canvas);
    }
    WriteFooter(writer, canvas, setup_->GetPixelWidth(), setup_->GetPixelHeight());
}

} // namespace Gui
