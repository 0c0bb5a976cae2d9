/*
 * Draws streamer shapes in a picture window and prints them. Plot stores the parameters and fits
 * the extent; at each redraw Draw asks for the current selection and makes a new plotter, which
 * DrawMore then advances. While parms_ is empty there is nothing to show, and GetExtent says so.
 * The data is held by reference, so the owner calls Clear before replacing it and Plot afterwards.
 */
#include "qc_gui/replay/streamer_shape_image_form.h"

#include "foundation/text/number_text.h"
#include "gui/base/message_boxes.h"
#include "gui/base/text.h"
#include "gui/controls/status_panels.h"

#include <QToolButton>

namespace Gui {

void WarnOfNoShots() { ShowWarningBox("No processed shots to plot."); }

TStreamerShapeImageForm::TStreamerShapeImageForm(QWidget *owner, const Domain::StreamerShapeData &shapes,
                                                 std::function<StreamerShapeSelection()> getSelection)
    : PictureView(owner, *this), data_(shapes), getSelection_(std::move(getSelection)) {
    setObjectName("StreamerShapeImageForm");
    // Panel 0 takes the aspect, 1 and 2 the mouse position, and a measurement starts at 3. Panels
    // from 7 on get no width.
    for (int panel = 0; panel < 7; ++panel) {
        StatusBar->SetPanelWidth(panel, 105);
    }
    for (int panel = 7; panel < StatusBar->GetPanelCount(); ++panel) {
        StatusBar->SetPanelWidth(panel, 0);
    }
    connect(PrintBtn, &QToolButton::clicked, this, &TStreamerShapeImageForm::PrintPlot);
    connect(ZoomExtentsBtn, &QToolButton::clicked, this, [this] { ZoomWindowBtn->setChecked(true); });
}

void TStreamerShapeImageForm::Plot(const StreamerShapePlotParms &parms) {
    Clear();
    // The exchange returns the old flag and sets it, so only the first plot places the window;
    // later ones leave it where the user has moved it.
    if (!std::exchange(isPlaced_, true)) {
        PlaceBesideOwner();
    }
    setWindowTitle(q("Streamer Shape " + parms.FileName));
    // Clears the minimized flag alone, so that a maximized window stays maximized.
    setWindowState(windowState() & ~Qt::WindowMinimized);
    show();
    raise();
    // Clear has emptied parms_, and FitExtent dereferences it, so it must be set again first.
    parms_ = parms;
    FitExtent();
    Redraw();
}

void TStreamerShapeImageForm::Clear() {
    plotter_.reset();
    parms_.reset();
    for (int panel = 0; panel < StatusBar->GetPanelCount(); ++panel) {
        StatusBar->SetPanelText(panel, {});
    }
    Redraw();
}

std::optional<App::BoundingBox> TStreamerShapeImageForm::GetExtent() const {
    return parms_ ? std::optional(extent_) : std::nullopt;
}

void TStreamerShapeImageForm::SetUserExtent(const App::BoundingBox &extent) {
    extent_ = extent;
    isZoomed_ = true;
}

void TStreamerShapeImageForm::FitExtent() {
    parms_->Selection = getSelection_();
    extent_ = ComputeExtents(data_, *parms_);
    isZoomed_ = false;
}

// Until the user zooms, a changed selection refits the extent. After a zoom the extent stays as it
// is, but the new selection is taken over all the same.
void TStreamerShapeImageForm::FollowSelection() {
    const StreamerShapeSelection selection = getSelection_();
    if (!isZoomed_ && selection != parms_->Selection) {
        FitExtent();
    }
    parms_->Selection = selection;
}

void TStreamerShapeImageForm::Draw(PlotterCanvas &, const PictureGeometry &) {
    FollowSelection();
    const PictureGeometry geometry = GetGeometry(); // the extent may just have changed
    plotter_.emplace(data_, *parms_, geometry, StreamerShapePlotter::Target::Screen);
    StatusBar->SetPanelText(0, AspectText(geometry));
}

// Relies on the plotter that Draw has made for this drawing.
bool TStreamerShapeImageForm::DrawMore(PlotterCanvas &canvas) { return plotter_->DrawMore(canvas); }

void TStreamerShapeImageForm::OnMouseAt(PixelPoint, App::Coord2D world, bool) {
    StatusBar->SetPanelText(1, "X: " + Utils::FormatFixed(world.x, 1));
    StatusBar->SetPanelText(2, "Y: " + Utils::FormatFixed(world.y, 1));
}

void TStreamerShapeImageForm::OnMeasure(App::Coord2D difference) { ShowMeasurement(3, "dX", "dY", difference); }

void TStreamerShapeImageForm::PrintPlot() {
    if (!parms_) {
        return WarnOfNoShots();
    }
    Redraw(); // so that screen and paper show the same selection
    Print("Streamer_Shape_" + parms_->FileName, 1,
          [this](PlotterCanvas &canvas, const PixelRect &page, const DrawAsImage &asImage) {
              // Passes the extent on the screen, so a zoomed view is printed zoomed.
              DrawStreamerShapePage(canvas, page, data_, parms_.value(), extent_, TrueScaleBtn->isChecked(), asImage);
          });
}

} // namespace Gui
