/*
 * Runs a layer through its two passes, drawing and fitting, with the canvas held only while it
 * draws.
 */
#include "gui/plot/plotter.h"

namespace Gui {

void Plotter::Plot(PlotterCanvas *canvas) {
    canvas_ = canvas;
    if (!canvas_) {
        return;
    }
    ApplyPens();
    if (enabled_) {
        BeginDraw();
        BeginLayer();
        DrawLayer();
        EndLayer();
        EndDraw();
    }
    // Done for a disabled layer too, so the canvas is handed on without pens left over from
    // DrawLayer.
    ApplyPens();
    canvas_ = nullptr;
}

// No canvas is set here, so BeginLayer and EndLayer can't rely on one.
void Plotter::FitExtentsPass() {
    if (enabled_) {
        BeginLayer();
        ApplyExtents();
        EndLayer();
    }
}

void Plotter::ApplyPens() {
    const PlotterDrawingState defaults;
    canvas_->SetPenColour(penColour_);
    canvas_->SetFontColour(penColour_);
    canvas_->SetBrushColour(backgroundColour_);
    canvas_->SetPenMode(defaults.penMode);
    canvas_->SetPenStyle(defaults.penStyle);
    canvas_->SetPenWidth(defaults.penWidth);
    canvas_->SetFontSize(defaults.fontSize);
    canvas_->SetFontFamily(defaults.fontFamily);
    canvas_->SetFontBold(defaults.fontBold);
    canvas_->SetFontItalic(defaults.fontItalic);
    canvas_->SetBrushStyle(defaults.brushStyle);
}

} // namespace Gui
