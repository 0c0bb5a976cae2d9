/*
 * Keeps a picture of the content in an off-screen image and copies it to `ImageBase` at each paint
 * event. Mouse and wheel input reaches the window through an event filter and, like the zoom
 * buttons, becomes a new extent, which the content stores and a zero timer then draws. A drawing
 * starts in `Redraw` and goes on in short time slices, so that the event loop runs between them.
 * The geometry is worked out anew from the content's extent whenever it is needed, so no copy of
 * it can go stale.
 */
#include "qc_gui/replay/picture_view.h"

#include "foundation/math/math_utils.h"
#include "foundation/text/number_text.h"
#include "graphics/canvas_geometry.h"
#include "graphics/zoom.h"
#include "gui/base/icons.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/wait_cursor.h"
#include "gui/controls/status_panels.h"
#include "gui/plot/painter_canvas.h"
#include "gui/plot/view_button.h"
#include "gui/reports/print_job.h"
#include "gui/reports/printer_setup.h"

#include <algorithm>
#include <cmath>

#include <QBoxLayout>
#include <QElapsedTimer>
#include <QMouseEvent>
#include <QPainter>
#include <QScreen>
#include <QToolButton>

namespace Gui {

namespace {

constexpr int ZoomOut = 20; // a tenth a step
constexpr int ZoomIn = -ZoomOut;
// Milliseconds. The first is long enough for most drawings to appear whole.
constexpr int FirstDrawingTime = 150;
constexpr int FurtherDrawingTime = 30;

PixelPoint PixelOf(const QSinglePointEvent &event) { return {event.position().x(), event.position().y()}; }

void PrintImage(QPainter &page, const PixelRect &rect, const std::function<void(PlotterCanvas &)> &draw) {
    constexpr double DotsPerPixel = 2; // a finer one would cost more memory than the longest lines leave
    // Rounded to whole pixels once, so that the image's size and its place on the page agree: a
    // width of 100.4 becomes 100 for both.
    const QRect place = QRectF(rect.left, rect.top, rect.Width(), rect.Height()).toRect();
    QImage image = CreateCanvasImage(place.width(), place.height(), DotsPerPixel);
    image.setOffset(place.topLeft());
    image.fill(Qt::white);
    const auto canvas = CreatePlotterCanvasNormal(image);
    canvas->BeginDraw();
    draw(*canvas);
    canvas->EndDraw();
    page.drawImage(place, image);
}

} // namespace

// Only keeps the reference to the content. A window that passes itself, as in the header's
// example, isn't fully constructed yet, so nothing in this constructor may call `content_`.
PictureView::PictureView(QWidget *owner, PictureContent &content)
    : QWidget(owner, Qt::Window), ButtonRow(new QHBoxLayout),
      PrintBtn(MakeViewButton("PrintBtn", Icon("print"), "Print", Press::Returns)),
      TrueScaleBtn(MakeViewButton("TrueScaleBtn", Icon("true_scale"), "Both axes same scale", Press::StaysDown)),
      PanBtn(MakeViewButton("PanBtn", Icon("pan"), "Pan", Press::StaysDown)),
      ZoomWindowBtn(MakeViewButton("ZoomWindowBtn", Icon("zoom_window"), "Zoom Window", Press::StaysDown)),
      ZoomInBtn(MakeViewButton("ZoomInBtn", Icon("zoom_in"), "Zoom In", Press::Returns)),
      ZoomOutBtn(MakeViewButton("ZoomOutBtn", Icon("zoom_out"), "Zoom Out", Press::Returns)),
      ZoomExtentsBtn(MakeViewButton("ZoomExtentsBtn", Icon("zoom_extents"), "Zoom Extents", Press::Returns)),
      ImageBase(Named<QWidget>("ImageBase")), StatusBar(Named<StatusPanels>("StatusBar", 11)), content_(content) {
    LayOut();
    // Qt groups auto-exclusive buttons by their parent, which `LayOut` has just given them:
    // pressing one of these two raises the other. `TrueScaleBtn` lacks the property and so toggles
    // on its own.
    PanBtn->setAutoExclusive(true);
    ZoomWindowBtn->setAutoExclusive(true);
    ZoomWindowBtn->setChecked(true);
    // `Paint` covers the whole widget, so Qt needn't erase it first.
    ImageBase->setAttribute(Qt::WA_OpaquePaintEvent);
    ImageBase->setContextMenuPolicy(Qt::PreventContextMenu);
    // Without tracking, moves would come only while a button is down, and the content would get no
    // `OnMouseAt` from plain hovering.
    ImageBase->setMouseTracking(true);
    ImageBase->installEventFilter(this);

    redrawTimer_.setSingleShot(true);
    drawMoreTimer_.setSingleShot(true);
    connect(&redrawTimer_, &QTimer::timeout, this, &PictureView::Redraw);
    connect(&drawMoreTimer_, &QTimer::timeout, this, [this] { ContinueDrawing(FurtherDrawingTime); });
    connect(TrueScaleBtn, &QToolButton::clicked, this, &PictureView::Redraw);
    connect(ZoomExtentsBtn, &QToolButton::clicked, this, &PictureView::ZoomExtents);
    ConnectZoomButton(ZoomInBtn, ZoomIn);
    ConnectZoomButton(ZoomOutBtn, ZoomOut);
}

// Qt deletes the child widgets in `~QWidget`, after this body, so both ways from them to
// `content_` are cut here: the event filter, and the zoom buttons' signals.
PictureView::~PictureView() {
    // The content is gone by now, and a button that is down says "released" when it is hidden.
    ImageBase->removeEventFilter(this);
    ZoomInBtn->disconnect(this);
    ZoomOutBtn->disconnect(this);
}

void PictureView::LayOut() {
    ButtonRow->setContentsMargins(2, 2, 2, 2);
    ButtonRow->setSpacing(0);
    ButtonRow->addWidget(PrintBtn);
    ButtonRow->addWidget(TrueScaleBtn);
    ButtonRow->addSpacing(8);
    for (QToolButton *button : {PanBtn, ZoomWindowBtn, ZoomInBtn, ZoomOutBtn, ZoomExtentsBtn}) {
        ButtonRow->addWidget(button);
    }
    ButtonRow->addSpacing(8);
    ButtonRow->addStretch();

    int panel = 0;
    for (const int width : {85, 85, 85, 100, 100, 85, 85, 85, 100, 100, 100}) {
        StatusBar->SetPanelWidth(panel++, width);
    }
    // The panels add up to 1010 pixels; with `Ignored`, their width hint doesn't keep the window
    // from getting narrower.
    StatusBar->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    ImageBase->setMinimumSize(200, 200);

    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->setSpacing(0);
    layout->addLayout(ButtonRow);
    layout->addWidget(ImageBase, 1);
    layout->addWidget(StatusBar);
}

// Zooms at once on the press, again after 300 ms, and then every 50 ms until the release. A button
// held for 420 ms thus gives about four steps: at 0, 300, 350 and 400 ms. The content counts as
// held all that time.
void PictureView::ConnectZoomButton(QToolButton *button, int divisor) {
    auto *repeat = new QTimer(this);
    connect(repeat, &QTimer::timeout, this, [=, this] {
        repeat->setInterval(50);
        Zoom(divisor);
    });
    connect(button, &QToolButton::pressed, this, [=, this] {
        Hold(true);
        Zoom(divisor);
        repeat->start(300);
    });
    connect(button, &QToolButton::released, this, [=, this] {
        repeat->stop();
        Hold(false);
    });
}

// With a screen from 0 to 1919, an owner 484 wide in a frame of 500 that ends at 1499 leaves a
// room of 1919 - 1499 - 16 = 404. The width becomes min(968, 800, 1920) = 800, and the window
// moves 396 to the left, to 1104, where its own frame ends just at the screen's edge. With enough
// room it starts right beside the owner's frame.
void PictureView::PlaceBesideOwner() {
    const QWidget &owner = *parentWidget()->window();
    const QRect screen = owner.screen()->availableGeometry();
    const QRect frame = owner.frameGeometry();
    const int room = screen.right() - frame.right() - (frame.width() - owner.width());
    constexpr int LeastWidth = 800; // for the readouts; it rather covers a part of the owner
    const int width = std::min({2 * owner.width(), std::max(room, LeastWidth), screen.width()});
    resize(width, owner.height());
    move(std::max(screen.left(), frame.right() + 1 - std::max(0, width - room)), frame.top());
}

// Without an extent it falls back on a default box, so callers needn't check before they ask, but
// must before they use the result for the content.
PictureGeometry PictureView::GetGeometry() const {
    return PictureGeometry::OnScreen(content_.GetExtent().value_or(App::BoundingBox()), ImageBase->width(),
                                     ImageBase->height(), TrueScaleBtn->isChecked());
}

// The pixel ratio counts too, since it can change without the size when the window moves to
// another screen.
bool PictureView::HasChangedSize() const {
    return drawnSize_ != ImageBase->size() || image_.devicePixelRatio() != ImageBase->devicePixelRatioF();
}

void PictureView::Redraw() {
    // Whatever was scheduled is covered by this drawing. A piece still waiting belongs to the one
    // that is abandoned here, and would otherwise be added to the new picture, or to none when the
    // extent has gone.
    redrawTimer_.stop();
    drawMoreTimer_.stop();
    if (HasChangedSize()) {
        drawnSize_ = ImageBase->size();
        image_ = CreateCanvasImage(drawnSize_.width(), drawnSize_.height(), ImageBase->devicePixelRatioF());
    }
    image_.fill(Qt::black);
    ImageBase->update();
    if (!content_.GetExtent()) {
        return;
    }
    canvas_ = CreatePlotterCanvasNormal(image_);
    canvas_->BeginDraw();
    content_.Draw(*canvas_, GetGeometry());
    canvas_->EndDraw();
    ContinueDrawing(FirstDrawingTime);
}

// The time is tested only between pieces, so a slice overruns by up to one piece, and `DrawMore`
// has to keep its pieces small. With pieces of 10 ms, the first slice of 150 ms takes about 15 of
// them and a further one about three. `Redraw` must have made `canvas_` before.
void PictureView::ContinueDrawing(int milliseconds) {
    QElapsedTimer clock;
    clock.start();
    canvas_->BeginDraw();
    bool hasMore = true;
    while (hasMore && !clock.hasExpired(milliseconds)) {
        hasMore = content_.DrawMore(*canvas_);
    }
    canvas_->EndDraw();
    if (hasMore) {
        // A zero timer fires once the waiting window events have been handled, which is what lets
        // the user interrupt a long drawing.
        drawMoreTimer_.start(0);
    }
    ImageBase->update();
}

void PictureView::Paint() {
    QPainter painter(ImageBase);
    // Drawing is left to the timer, as it would take too long inside a paint event; until then the
    // old image is shown on black. `drawnSize_` is invalid at first, so the first paint event also
    // brings about the first drawing.
    if (HasChangedSize()) {
        painter.fillRect(ImageBase->rect(), Qt::black);
        redrawTimer_.start(0);
    }
    painter.drawImage(0, 0, image_);
    if (drag_ != Drag::Measure && drag_ != Drag::ZoomWindow) {
        return;
    }
    // The start is kept in world units and converted here, so the line or band stays fixed to the
    // same spot of the picture when the wheel zooms during the drag.
    const PixelPoint start = GetGeometry().ToPixel(dragStart_.x, dragStart_.y);
    const QPointF from(start.x, start.y);
    const QPointF to(lastPixel_.x, lastPixel_.y);
    painter.setPen(QPen(Qt::lightGray, 1, drag_ == Drag::Measure ? Qt::SolidLine : Qt::DashLine));
    if (drag_ == Drag::Measure) {
        painter.drawLine(from, to);
    } else {
        painter.drawRect(QRectF(from, to).normalized());
    }
}

bool PictureView::eventFilter(QObject *watched, QEvent *event) {
    if (watched != ImageBase) {
        return false;
    }
    // To be called only in the mouse and wheel cases: those events derive from
    // `QSinglePointEvent`, while for the others the cast would be undefined.
    const auto mouse = [event]() -> QSinglePointEvent & { return static_cast<QSinglePointEvent &>(*event); };
    switch (event->type()) {
    case QEvent::Paint:
        Paint();
        return true;
    case QEvent::MouseButtonPress:
    // Qt sends this instead of a second press when clicks follow quickly; without it, a drag begun
    // that way would be ignored.
    case QEvent::MouseButtonDblClick:
        ImageMouseDown(mouse().button(), PixelOf(mouse()));
        return true;
    case QEvent::MouseMove:
        ImageMouseMove(PixelOf(mouse()), mouse().modifiers().testFlag(Qt::ShiftModifier));
        return true;
    case QEvent::MouseButtonRelease:
        ImageMouseUp(mouse().button(), PixelOf(mouse()));
        return true;
    case QEvent::Wheel: {
        // The deltas are gathered into whole steps, so an event may give none or several. A
        // negative count zooms out, and the spot under the mouse is the centre of the zoom.
        const int steps = wheel_.Add(static_cast<QWheelEvent *>(event)->angleDelta().y());
        for (int step = 0; step < std::abs(steps); ++step) {
            Zoom(steps < 0 ? ZoomOut : ZoomIn, PixelOf(mouse()));
        }
        event->accept();
        return true;
    }
    case QEvent::Hide:
        if (!event->spontaneous()) { // closed, not just minimised
            drawMoreTimer_.stop();
        }
        // The release may never arrive once the picture is hidden, so the drag and the hold end
        // here. For the content it is then as if the mouse had left.
        EndDrag();
        [[fallthrough]];
    case QEvent::Leave:
        content_.OnMouseLeave();
        return false;
    default:
        return false;
    }
}

// The button pressed last owns the drag: a second one pressed meanwhile replaces the first, whose
// release `ImageMouseUp` then ignores. Any button other than the right and the middle one acts as
// the left.
void PictureView::ImageMouseDown(Qt::MouseButton button, PixelPoint pixel) {
    if (!content_.GetExtent()) {
        return;
    }
    Hold(true);
    dragButton_ = button;
    dragStart_ = GetGeometry().ToWorld(pixel);
    lastPixel_ = pixel;
    if (button == Qt::RightButton) {
        drag_ = Drag::Measure;
    } else if (button == Qt::MiddleButton) {
        drag_ = Drag::Fit;
    } else {
        drag_ = PanBtn->isChecked() ? Drag::Pan : Drag::ZoomWindow;
    }
    ImageBase->setCursor(drag_ == Drag::Pan ? Qt::SizeAllCursor : Qt::ArrowCursor);
}

void PictureView::ImageMouseMove(PixelPoint pixel, bool withShift) {
    if (!content_.GetExtent()) {
        return;
    }
    // `PanTo` needs the former `lastPixel_` to find the movement, so this must come before the
    // position is stored.
    if (drag_ == Drag::Pan) {
        return PanTo(pixel, withShift);
    }
    lastPixel_ = pixel;
    const App::Coord2D world = GetGeometry().ToWorld(pixel);
    content_.OnMouseAt(pixel, world, drag_ != Drag::None);
    if (drag_ == Drag::Measure) {
        content_.OnMeasure({world.x - dragStart_.x, world.y - dragStart_.y});
    }
    if (drag_ != Drag::None) {
        ImageBase->update();
    }
}

void PictureView::PanTo(PixelPoint pixel, bool withShift) {
    if (!withShift) {
        const PictureGeometry geometry = GetGeometry();
        App::BoundingBox extent = geometry.extent;
        // The extent moves against the mouse, so that the picture goes with it. At 0.5 pixels per
        // unit, 10 pixels to the right shift the extent by -10 / 0.5 = -20. The y difference is
        // the other way round because pixels count downwards.
        extent.Offset((lastPixel_.x - pixel.x) / geometry.xScale, (pixel.y - lastPixel_.y) / geometry.yScale);
        ShowExtent(extent);
        lastPixel_ = pixel;
    } else if (std::abs(pixel.y - lastPixel_.y) > 2) {
        Zoom(pixel.y < lastPixel_.y ? ZoomIn : ZoomOut);
        lastPixel_ = pixel;
    }
}

void PictureView::ImageMouseUp(Qt::MouseButton button, PixelPoint pixel) {
    if (drag_ == Drag::None || button != dragButton_) {
        return;
    }
    if (drag_ == Drag::Fit) {
        // By way of the button, so that anything connected to its click takes part as well.
        ZoomExtentsBtn->click();
    } else if (drag_ == Drag::ZoomWindow) {
        const PictureGeometry geometry = GetGeometry();
        const PixelPoint start = geometry.ToPixel(dragStart_.x, dragStart_.y);
        // Normalised, since the band may be drawn in any direction. Its shorter side decides
        // whether it is big enough, so a long but flat band can be refused too.
        const PixelRect band = Normalised({start.x, start.y, pixel.x, pixel.y});
        if (NearestPixel(std::min(band.Width(), band.Height())) >= SmallestZoomBand) {
            ShowExtent(geometry.ToWorld(band));
        }
    }
    EndDrag();
}

void PictureView::EndDrag() {
    drag_ = Drag::None;
    ImageBase->unsetCursor();
    ImageBase->update();
    Hold(false);
}

// Passes on changes only. `EndDrag` may therefore be called without a drag, as when the picture is
// hidden, and the content hears nothing twice.
void PictureView::Hold(bool isHeld) {
    if (std::exchange(isHeld_, isHeld) != isHeld) {
        content_.OnHold(isHeld);
    }
}

// Without an extent this works on the default box, and `ShowExtent` then drops the result.
void PictureView::Zoom(int divisor, std::optional<PixelPoint> about) {
    const PictureGeometry geometry = GetGeometry();
    const App::BoundingBox &extent = geometry.extent;
    const App::Coord2D middle{(extent.xMin + extent.xMax) / 2, (extent.yMin + extent.yMax) / 2};
    ShowExtent(ZoomedAbout(extent, about ? geometry.ToWorld(*about) : middle, divisor));
}

void PictureView::ShowExtent(const App::BoundingBox &extent) {
    const PictureGeometry geometry = GetGeometry();
    // Changes that `CanZoom` refuses are dropped without a word. The content gets an accepted
    // extent at once, but the drawing waits for the timer, so several moves in a row cost one
    // drawing.
    if (content_.GetExtent() && CanZoom(geometry.extent, extent, geometry.area)) {
        content_.SetUserExtent(extent);
        redrawTimer_.start(0);
    }
}

void PictureView::ZoomExtents() {
    if (content_.GetExtent()) {
        content_.FitExtent();
        Redraw();
    }
}

void PictureView::ShowMeasurement(int firstPanel, const char *xName, const char *yName, App::Coord2D difference) {
    // With x before y the angle runs clockwise from the y axis: a difference of (100, 0) gives 90,
    // and (-100, 0) gives -90, shown as 270.
    const double azimuth = Utils::SafeAtan2(difference.x, difference.y) / App::DegToRad;
    const std::pair<std::string, double> readouts[] = {{xName, difference.x},
                                                       {yName, difference.y},
                                                       {"Dist", std::hypot(difference.x, difference.y)},
                                                       {"Azimuth", azimuth < 0 ? azimuth + 360 : azimuth}};
    for (const auto &[name, value] : readouts) {
        StatusBar->SetPanelText(firstPanel++, name + ": " + Utils::FormatFixed(value, 1));
    }
}

void PictureView::Print(const std::string &title, int copies, const DrawPage &drawPage) {
    const auto printer = FindChosenPrinter(this);
    if (!printer) {
        return;
    }
    PrintJob job(this, *printer);
    // Title, copies and orientation have to be set before `Begin`, while the page size is read
    // after it.
    job.SetTitle(title);
    job.SetCopies(copies);
    job.SetOrientation(ImageBase->width() >= ImageBase->height() ? App::Orientation::Landscape
                                                                 : App::Orientation::Portrait);
    if (job.Begin()) {
        // Ends with this block, so the wait cursor is gone when `Finish` runs.
        const TWaitCursor wait;
        const QSizeF page = job.PageSize();
        // The page gets two ways to draw: straight onto the printer's canvas, or through
        // `PrintImage`, which draws into an image first and puts that on the page.
        drawPage(*CreatePlotterCanvasNormal(job.Painter()), {0, 0, page.width(), page.height()},
                 std::bind_front(PrintImage, std::ref(job.Painter())));
    }
    job.Finish();
}

} // namespace Gui
