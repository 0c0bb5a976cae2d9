/*
 * Turns mouse drags on a plot image into panning, zooming or measuring. A factory creates the
 * handler for a button and attaches it to the setup, which must happen before Start because the
 * handlers reach the setup and canvas through it. Start and Move record the pixel positions and
 * call OnBegin and OnDrag, which the handlers fill in. The zoom band and the measuring line are
 * drawn with an Xor pen, so the same shape drawn again removes it, and a flag remembers whether it
 * is showing.
 */
#include "gui/plot/mouse_handlers.h"

#include "graphics/canvas_geometry.h"
#include "graphics/zoom.h"
#include "gui/plot/painter_canvas.h"
#include "gui/plot/plot_image_setup.h"

#include <QWidget>

namespace Gui {

namespace {

// Xor with 0x808080 changes every channel by 128, so 0x00 becomes 0x80 and 0xFF becomes 0x7F. Both
// passes over a shape need this same pen for the second to restore the image.
void TakeXorPen(PlotterCanvas &canvas, PenStyle style) {
    canvas.SetPenMode(PenMode::Xor);
    canvas.SetPenStyle(style);
    canvas.SetPenColour(0x808080);
    canvas.SetBrushStyle(BrushStyle::Clear);
}

// A null handler, meaning that the button does nothing, is passed through.
std::unique_ptr<PlotImageMouseHandler> Attached(std::unique_ptr<PlotImageMouseHandler> handler, PlotImageSetup &setup) {
    if (handler) {
        handler->Attach(setup);
    }
    return handler;
}

} // namespace

void PlotImageMouseHandler::Attach(PlotImageSetup &setup) {
    // Just the address is kept, so the setup has to outlive the handler.
    setup_ = &setup;
    canvas_ = CreatePlotterCanvasNormal(*setup.GetImage());
}

void PlotImageMouseHandler::Start(double x, double y) {
    start_ = current_ = previous_ = {x, y};
    moved_ = false;
    OnBegin();
}

void PlotImageMouseHandler::Move(double x, double y) {
    current_ = {x, y};
    moved_ = true;
    OnDrag();
    // Comes after OnDrag, which needs the old position to remove its last shape. It also takes
    // over any change OnDrag made to current_, such as snapping.
    previous_ = current_;
}

void PlotImageMouseHandler::GetWorldRectangle(double &startX, double &startY, double &currentX,
                                              double &currentY) const {
    const App::Coord2D start = setup_->PixelToWorld(start_.x, start_.y);
    const App::Coord2D current = setup_->PixelToWorld(current_.x, current_.y);
    std::tie(startX, startY, currentX, currentY) = std::tie(start.x, start.y, current.x, current.y);
}

// The centre is in world coordinates but the radius in pixels, so the circle keeps its size at any
// zoom.
void PlotImageMouseHandler::DrawCircle(double worldX, double worldY, double radius) {
    const PixelPoint centre = setup_->WorldToPixel(worldX, worldY);
    canvas_->Ellipse(centre.x - radius, centre.y - radius, centre.x + radius, centre.y + radius);
}

// Restores the cursor even if the handler goes away without OnEnd. Without Attach there is no
// setup to ask.
PanMouseHandler::~PanMouseHandler() {
    if (setup_) {
        setup_->GetScrollBox()->unsetCursor();
    }
}

void PanMouseHandler::OnBegin() { setup_->GetScrollBox()->setCursor(Qt::SizeAllCursor); }

void PanMouseHandler::OnDrag() {
    // Takes hold anew at the present position, so this drag starts from an offset of zero; the
    // flag is cleared in the same step.
    if (std::exchange(lostGrip_, false)) {
        start_ = current_;
    }
    // The offset is measured from the start of the drag, not from the last move.
    setup_->DragImage(current_.x - start_.x, current_.y - start_.y);
}

void PanMouseHandler::OnEnd() {
    if (moved_) {
        setup_->CommitDrag();
        needsRedraw_ = true;
    }
    setup_->GetScrollBox()->unsetCursor();
}

void ZoomMouseHandler::FlipBand(PixelPoint corner) {
    const PixelRect band = Normalised({start_.x, start_.y, corner.x, corner.y});
    TakeXorPen(*canvas_, PenStyle::Dash);
    // The added pixel keeps the band at least one wide and high while the corner is still level
    // with the start.
    canvas_->Rectangle(band.left, band.top, band.right + 1, band.bottom + 1);
    isBandShown_ = !isBandShown_;
}

void ZoomMouseHandler::RemoveBand() {
    if (isBandShown_) {
        // previous_ is the corner with which the band was last drawn; any other would leave
        // traces.
        FlipBand(previous_);
    }
}

void ZoomMouseHandler::OnDrag() {
    RemoveBand();
    FlipBand(current_);
}

void ZoomMouseHandler::OnEnd() {
    if (!moved_) {
        return;
    }
    // The band has to go before the zoom. One too small in either direction changes nothing but
    // still asks for a redraw.
    RemoveBand();
    const PixelRect band = Normalised({start_.x, start_.y, current_.x, current_.y});
    if (band.Width() >= SmallestZoomBand && band.Height() >= SmallestZoomBand) {
        setup_->ZoomToPixelRect(band.left, band.top, band.right, band.bottom);
    }
    needsRedraw_ = true;
}

bool MeasureMouseHandler::SnapPoint(double &, double &) { return false; }

// Returns the world position and, if it snapped, moves the pixel there too, so that the line ends
// where the measurement does.
App::Coord2D MeasureMouseHandler::Snapped(PixelPoint &pixel) {
    App::Coord2D world = setup_->PixelToWorld(pixel.x, pixel.y);
    if (SnapPoint(world.x, world.y)) {
        pixel = setup_->WorldToPixel(world.x, world.y);
    }
    return world;
}

void MeasureMouseHandler::FlipLine(PixelPoint end) {
    TakeXorPen(*canvas_, PenStyle::Solid);
    canvas_->MoveTo(start_.x, start_.y);
    canvas_->LineTo(end.x, end.y);
    isLineShown_ = !isLineShown_;
}

void MeasureMouseHandler::RemoveLine() {
    if (isLineShown_) {
        FlipLine(previous_);
    }
}

void MeasureMouseHandler::OnBegin() {
    currentWorld_ = startWorld_ = Snapped(start_);
    // start_ may just have snapped, so the positions set by Start are brought into line with it.
    current_ = previous_ = start_;
}

void MeasureMouseHandler::OnDrag() {
    RemoveLine();
    currentWorld_ = Snapped(current_);
    FlipLine(current_);
}

void MeasureMouseHandler::OnEnd() { RemoveLine(); }

void MeasureMouseHandler::OnCancel() {
    // The line is forgotten, not flipped, so the next drag will not try to remove it.
    isLineShown_ = false;
    start_ = setup_->WorldToPixel(startWorld_.x, startWorld_.y); // the wheel may have zoomed
}

// Hands out the stored world positions, since converting pixels back would lose the exact snapped
// values.
void MeasureMouseHandler::GetWorldRectangle(double &startX, double &startY, double &currentX, double &currentY) const {
    std::tie(startX, startY, currentX, currentY) =
        std::tie(startWorld_.x, startWorld_.y, currentWorld_.x, currentWorld_.y);
}

std::unique_ptr<PlotImageMouseHandler>
PlotImageMouseHandlerFactory::CreateHandlerFor(MouseButton button, const PlotImageFrameButtonStates &states,
                                               PlotImageSetup &setup) {
    return Attached(CreateHandler(button, states), setup);
}

std::unique_ptr<PlotImageMouseHandler> PlotImageMouseHandlerFactory::CreateHoverHandlerFor(PlotImageSetup &setup) {
    return Attached(CreateHoverHandler(), setup);
}

// The right button measures whatever the button states are; the left one pans or zooms by
// states.pan, and others get no handler.
std::unique_ptr<PlotImageMouseHandler>
DefaultPlotImageMouseHandlerFactory::CreateHandler(MouseButton button, const PlotImageFrameButtonStates &states) {
    if (button == MouseButton::Right) {
        return std::make_unique<MeasureMouseHandler>();
    }
    if (button != MouseButton::Left) {
        return nullptr;
    }
    if (states.pan) {
        return std::make_unique<PanMouseHandler>();
    }
    return std::make_unique<ZoomMouseHandler>();
}

} // namespace Gui
