/*
 * Runs the map widget: it turns the events of ImageBase into zooms, drags and observer calls, and
 * keeps the image painted by the layers up to date. The event filter passes presses, moves and
 * releases to a handler from the factory, and the handlers, layers and scales share one setup.
 * Redraw paints at once, while wheel steps, resizes and a shifted image start a timer of zero
 * length, whose CatchUp compares the remembered pointer, size and offset with the present ones and
 * draws once. Handlers that draw on the image must hear of a full redraw through OnCancel, or they
 * would try to take away figures that are gone.
 */
#include "gui/plot/plot_image_frame.h"

#include "gui/base/drawing.h"
#include "gui/base/named.h"
#include "gui/base/wait_cursor.h"
#include "gui/plot/painter_canvas.h"
#include "gui/plot/plotter.h"
#include "gui/plot/scale_strip.h"

#include <QGridLayout>
#include <QMenu>
#include <QMouseEvent>
#include <QPainter>
#include <QToolButton>

namespace Gui {

namespace {

PlotImageFrameObserver &OrNobody(PlotImageFrameObserver *observer) {
    // Static because the frame keeps a reference to it; thanks to it no call to the observer needs
    // a test for null.
    static struct : PlotImageFrameObserver {
    } nobody;
    return observer ? *observer : nobody;
}

void PutInto(QWidget &parent, QWidget *child) {
    if (!parent.layout()) {
        (new QVBoxLayout(&parent))->setContentsMargins({});
    }
    parent.layout()->addWidget(child);
}

// Other buttons give no value, and the event filter then swallows their events without acting on
// them.
std::optional<MouseButton> ButtonOf(const QMouseEvent &event) {
    switch (event.button()) {
    case Qt::LeftButton:
        return MouseButton::Left;
    case Qt::RightButton:
        return MouseButton::Right;
    case Qt::MiddleButton:
        return MouseButton::Middle;
    default:
        return std::nullopt;
    }
}

} // namespace

// Members are built in the order of their declaration, so ImageBase and image_ exist before setup_
// is given them.
TPlotImageFrame::TPlotImageFrame(QWidget *parent, QWidget *buttonBarParent, PlotImageFrameOptions options,
                                 std::unique_ptr<PlotImageMouseHandlerFactory> factory,
                                 PlotImageFrameObserver *observer)
    : QWidget(parent), ImageBase(Named<QWidget>("ImageBase")), options_(std::move(options)),
      observer_(OrNobody(observer)), grid_(new QGridLayout(this)), setup_(*ImageBase, image_),
      factory_(std::move(factory)) {
    setObjectName("PlotImageFrame");
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
    grid_->setContentsMargins({});
    grid_->setSpacing(0);
    grid_->addWidget(ImageBase, 1, 1);
    ImageBase->setMinimumSize(40, 40);
    // Qt then does not clear the widget before a paint event, so PaintImage has to cover all of
    // it.
    ImageBase->setAttribute(Qt::WA_OpaquePaintEvent);
    // The right button also starts drags, so the menu is not left to Qt but opened on release by
    // ImageMouseUp.
    ImageBase->setContextMenuPolicy(Qt::PreventContextMenu);
    // Without tracking, Qt reports moves only while a button is down, and the hover handler would
    // get none.
    ImageBase->setMouseTracking(true);
    ImageBase->installEventFilter(this);
    if (parent) {
        PutInto(*parent, this);
    }

    CreateButtons();
    ConnectButtons();
    if (buttonBarParent) {
        PutInto(*buttonBarParent, ImageControlButtonsFlowPanel);
        // The bar now belongs to another parent, so the end of the frame would not delete it by
        // itself.
        connect(this, &QObject::destroyed, ImageControlButtonsFlowPanel, &QObject::deleteLater);
    } else {
        ImageControlButtonsFlowPanel->hide();
    }

    catchUpTimer_.setSingleShot(true);
    connect(&catchUpTimer_, &QTimer::timeout, this, &TPlotImageFrame::CatchUp);
    setup_.zoomDivisor = 5;
    // ShowScales below reads the visible part of the world, so an extent is set first.
    setup_.SetExtent(0, ImageBase->width(), 0, ImageBase->height());
    ClearImage();
    ShowScales(options_.showScales);
}

// ImageBase is deleted as a child by the base class, after the members of this class are gone, and
// must not send its last events here.
TPlotImageFrame::~TPlotImageFrame() { ImageBase->removeEventFilter(this); }

Plotter *TPlotImageFrame::AddPlotter(Plotter *layer) {
    // Given at once, so that the layer can fit the extents before the first redraw.
    layer->SetSetup(&setup_);
    return layers_.emplace_back(layer);
}

void TPlotImageFrame::SetBackgroundColour(App::Colour colour) {
    for (Plotter *layer : layers_) {
        layer->SetBackgroundColour(colour);
    }
    backgroundColour_ = colour;
}

void TPlotImageFrame::CreateHoverHandler() {
    hoverHandler_ = factory_ ? factory_->CreateHoverHandlerFor(setup_) : nullptr;
}

void TPlotImageFrame::ShowScales(bool show) {
    if (!show) {
        qDeleteAll(std::exchange(eastingScales_, {}));
        qDeleteAll(std::exchange(northingScales_, {}));
    }
    // Strips that are already there are kept, so showing them twice adds none.
    if (!show || !eastingScales_.empty()) {
        return;
    }
    // With the minimum of 12 the side strips are 60 pixels wide and the upper and lower ones 24
    // high.
    const int fontHeight = std::max(fontInfo().pixelSize(), 12);
    const double sideWidth = 5 * fontHeight;
    for (const int side : {0, 2}) {
        northingScales_.push_back(new TPlotScaleFrame({.horizontal = false}));
        northingScales_.back()->setFixedWidth(5 * fontHeight);
        grid_->addWidget(northingScales_.back(), 1, side);
        // These strips span all three columns, and margins as wide as the side strips line their
        // scale up with the image.
        eastingScales_.push_back(new TPlotScaleFrame({.leftMargin = sideWidth, .rightMargin = sideWidth}));
        eastingScales_.back()->setFixedHeight(2 * fontHeight);
        grid_->addWidget(eastingScales_.back(), side, 0, 1, 3);
    }
    UpdateScales();
}

void TPlotImageFrame::UpdateScales() {
    // On a turned map a column of pixels no longer has one easting, nor a row one northing, so the
    // strips get an empty box.
    const App::BoundingBox seen = setup_.GetRotation() == 0 ? setup_.GetVisibleWorldRect() : App::BoundingBox();
    for (TPlotScaleFrame *scale : eastingScales_) {
        scale->SetRange(seen.xMin, seen.xMax);
    }
    for (TPlotScaleFrame *scale : northingScales_) {
        scale->SetRange(seen.yMin, seen.yMax);
    }
}

QPoint TPlotImageFrame::ImageToScreen(double x, double y) const {
    // The reverse of PixelAt: if the view begins at pixel 200, pixel 250 lies 50 to the right of
    // the widget's edge.
    const PixelRect view = setup_.GetVisiblePixelRect();
    return ImageBase->mapToGlobal(QPointF(x - view.left, y - view.top)).toPoint();
}

bool TPlotImageFrame::ShowHintsOn() const { return ShowHintsButton->isChecked(); }

void TPlotImageFrame::ClearImage() {
    image_.fill(ToQColor(backgroundColour_));
    // Only the hover handler is told here, because DrawLayers also comes this way in the middle of
    // a pan, and a cancelled pan would lose its grip.
    if (hoverHandler_) {
        hoverHandler_->OnCancel();
    }
    ImageBase->update();
}

void TPlotImageFrame::Redraw() {
    const TWaitCursor wait;
    observer_.OnBeforeRedraw();
    setup_.CommitDrag();
    drawnSize_ = ImageBase->size();
    // A figure drawn with Xor is removed by drawing it again; on a fresh picture that would make
    // it appear instead, so the handler has to forget it first.
    if (dragHandler_) {
        dragHandler_->OnCancel();
    }
    DrawLayers();
    observer_.OnAfterRedraw();
}

void TPlotImageFrame::DrawLayers() {
    ClearImage();
    drawnOffset_ = image_.offset();
    UpdateScales();
    std::unique_ptr<PlotterCanvas> canvas;
    if (options_.canvasKind == PlotCanvasKind::Normal) {
        canvas = CreatePlotterCanvasNormal(image_);
    } else if (options_.canvasKind == PlotCanvasKind::Direct2D) {
        canvas = CreatePlotterCanvasDirect2D(image_, setup_.GetVisiblePixelRect());
    }
    for (Plotter *layer : layers_) {
        // Set again for each drawing, so that a layer pointed at another setup in the meantime
        // still draws this view.
        layer->SetSetup(&setup_);
        layer->Plot(canvas.get());
    }
}

bool TPlotImageFrame::HasChangedSize() const {
    // The pixel ratio changes when the window moves to a screen with another scale, even if the
    // logical size stays the same.
    return drawnSize_ != ImageBase->size() || image_.devicePixelRatio() != ImageBase->devicePixelRatioF();
}

void TPlotImageFrame::CatchUp() {
    // Emptied before the redraw and checked first, as the full redraw also takes care of a new
    // size or offset.
    if (const std::optional<QPointF> position = std::exchange(zoomedAt_, std::nullopt)) {
        Redraw();
        const PixelPoint pixel = PixelAt(*position);
        // The pointer has not moved, but the place below it may have and the handler's figure is
        // gone, so both get a move at the same spot.
        observer_.OnMouseMove(pixel, WorldAt(*position), isButtonDown_, false);
        if (PlotImageMouseHandler *handler = (dragHandler_ ? dragHandler_ : hoverHandler_).get()) {
            handler->Move(pixel.x, pixel.y);
        }
    } else if (HasChangedSize()) {
        Redraw();
    } else if (drawnOffset_ != image_.offset()) {
        // Only the layers are drawn, without Redraw, so that the pan goes on uncancelled and the
        // observer hears of no redraw.
        DrawLayers();
    }
}

void TPlotImageFrame::PaintImage() {
    QPainter painter(ImageBase);
    // The old image no longer fits: a widget grown from 400 to 500 pixels shows a strip of 100 in
    // the background colour until the timer has run. Drawing the layers is left to the timer,
    // outside the paint event.
    if (HasChangedSize()) {
        painter.fillRect(ImageBase->rect(), ToQColor(backgroundColour_));
        catchUpTimer_.start(0);
    }
    painter.drawImage(0, 0, image_);
}

bool TPlotImageFrame::eventFilter(QObject *, QEvent *event) {
    switch (event->type()) {
    case QEvent::Paint:
        PaintImage();
        return true;
    case QEvent::Resize:
        catchUpTimer_.start(0);
        return false;
    case QEvent::MouseButtonPress:
    // Qt sends this in place of the second press of a double click; without it the second release
    // would have no press.
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseButtonRelease: {
        const auto &mouse = static_cast<QMouseEvent &>(*event);
        if (const std::optional<MouseButton> button = ButtonOf(mouse)) {
            event->type() == QEvent::MouseButtonRelease ? ImageMouseUp(*button, mouse.position())
                                                        : ImageMouseDown(*button, mouse.position());
        }
        return true;
    }
    case QEvent::MouseMove:
        ImageMouseMove(static_cast<QMouseEvent *>(event)->position());
        return true;
    case QEvent::Wheel: {
        const auto &wheel = static_cast<QWheelEvent &>(*event);
        WheelZoom(wheel_.Add(wheel.angleDelta().y()), wheel.position());
        // An event that is not accepted would go on to the parent widgets, which might scroll.
        event->accept();
        return true;
    }
    case QEvent::Leave:
        observer_.OnMouseLeave();
        return false;
    default:
        return false;
    }
}

PixelPoint TPlotImageFrame::PixelAt(QPointF position) const {
    const PixelRect view = setup_.GetVisiblePixelRect();
    return {view.left + position.x(), view.top + position.y()};
}

App::Coord2D TPlotImageFrame::WorldAt(QPointF position) const {
    const PixelPoint pixel = PixelAt(position);
    return setup_.PixelToWorld(pixel.x, pixel.y);
}

void TPlotImageFrame::ImageMouseDown(MouseButton button, QPointF position) {
    mouseDownAt_ = position;
    isButtonDown_ = true;
    observer_.OnMouseDownBefore(button, PixelAt(position), WorldAt(position));
    if (dragHandler_) {
        dragHandler_.reset();
        Redraw(); // a pan that is dropped stays where it has got to
    }
    // Worked out only now, since the redraw above may have moved the view.
    const PixelPoint pixel = PixelAt(position);
    dragHandler_ = factory_ ? factory_->CreateHandlerFor(button, GetButtonStates(), setup_) : nullptr;
    if (dragHandler_) {
        dragHandler_->Start(pixel.x, pixel.y);
    }
    observer_.OnMouseDown(button, pixel, WorldAt(position));
}

void TPlotImageFrame::ImageMouseMove(QPointF position) {
    const PixelPoint pixel = PixelAt(position);
    observer_.OnMouseMoveBefore(pixel, WorldAt(position));
    if (hoverHandler_) {
        hoverHandler_->OnHover();
    }
    // Noted before the handlers run; during a drag the hover handler gets OnHover but no Move.
    const bool hovers = hoverHandler_ && !dragHandler_;
    if (dragHandler_) {
        dragHandler_->Move(pixel.x, pixel.y);
        ReportRectangle();
    } else if (hovers) {
        hoverHandler_->Move(pixel.x, pixel.y);
    }
    // With a zoom waiting to be drawn, CatchUp shall report the newest place of the pointer, not
    // that of the wheel step.
    if (zoomedAt_) {
        zoomedAt_ = position;
    }
    // A shifted image lacks its newly uncovered parts, so the layers must be drawn; otherwise only
    // a figure on the image has changed and showing it again is enough.
    if (drawnOffset_ != image_.offset()) {
        catchUpTimer_.start(0);
    } else if (dragHandler_ || hovers) {
        ImageBase->update();
    }
    // Computed anew, because a pan may have moved the view since the start of this method.
    observer_.OnMouseMove(PixelAt(position), WorldAt(position), isButtonDown_, hovers);
}

void TPlotImageFrame::ImageMouseUp(MouseButton button, QPointF position) {
    // Releasing the middle button drops any drag and shows the full extents.
    if (button == MouseButton::Middle) {
        dragHandler_.reset();
        setup_.ZoomExtents();
        Redraw();
    } else if (dragHandler_) {
        dragHandler_->OnEnd();
        if (dragHandler_->NeedsRedraw()) {
            Redraw();
        }
        ReportRectangle();
        dragHandler_.reset();
        ImageBase->update();
    }
    isButtonDown_ = false;
    // Compared in whole pixels: from 10.2 to 10.4 is a click, from 10.2 to 10.6 a drag. A drag
    // that ends where it began counts as a click too. The menu opens only below this test, so
    // measuring with the right button does not bring it up.
    if (position.toPoint() != mouseDownAt_.toPoint()) {
        observer_.OnMouseUpAfterDrag(button, PixelAt(position), WorldAt(position));
        return;
    }
    observer_.OnClick(button, PixelAt(position), WorldAt(position));
    if (button == MouseButton::Right && options_.popupMenu) {
        options_.popupMenu->popup(ImageBase->mapToGlobal(position.toPoint()));
    }
}

void TPlotImageFrame::ReportRectangle() {
    if (dragHandler_ && dragHandler_->ReportsRectangle()) {
        App::Coord2D start;
        App::Coord2D current;
        dragHandler_->GetWorldRectangle(start.x, start.y, current.x, current.y);
        // The handler fills pairs of x and y, while the observer takes both x values before both y
        // values.
        observer_.OnRectangle(start.x, current.x, start.y, current.y);
    }
}

void TPlotImageFrame::WheelZoom(int steps, QPointF position) {
    if (steps == 0) {
        return;
    }
    if (hoverHandler_) {
        hoverHandler_->OnHover();
    }
    // Settles a running pan before the pointer is turned into a pixel, so that the zoom starts
    // from the settled view.
    setup_.CommitDrag();
    const PixelPoint pixel = PixelAt(position);
    // The sign gives the direction and the size the number of zooms: -3 makes three calls with
    // true. Drawing waits for the timer, so a quick turn of the wheel costs one redraw.
    for (int step = 0; step < std::abs(steps); ++step) {
        setup_.ZoomAt(pixel.x, pixel.y, steps < 0);
    }
    if (dragHandler_) {
        dragHandler_->OnCancel();
    }
    zoomedAt_ = position;
    catchUpTimer_.start(0);
}

} // namespace Gui
