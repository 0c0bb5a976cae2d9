/*
 * Paints one plot from a cached picture and puts its value labels in a separate strip. Scrolling
 * and `Redraw()` only mark the picture stale and ask for a repaint; `Picture()` draws it again
 * when the next paint or `OverlayAt()` needs it. Crosshair and band are painted over it, so moving
 * them leaves the cache valid. Mouse events leave as signals in plot coordinates. After `Retire()`
 * the strip is gone, so placing, scrolling and redrawing must not follow.
 */
#include "gui/multiplot/plot_panel.h"

#include "gui/base/drawing.h"
#include "gui/plot/painter_canvas.h"

#include <QMouseEvent>
#include <QPainter>

namespace Gui {
namespace {

// Holds only a reference, so the plot must outlive the strip: `PlotPanel` declares `plot_` before
// `ordinate_`, which destroys them in the right order.
class OrdinateStrip : public QWidget {
  public:
    OrdinateStrip(const SinglePlot &plot, QWidget *parent) : QWidget(parent), plot_(plot) {}

  protected:
    void paintEvent(QPaintEvent *) override {
        QImage image = CreateCanvasImage(width(), height(), devicePixelRatioF());
        image.fill(palette().window().color());
        plot_.DrawValueLabels(*CreatePlotterCanvasNormal(image), 2, width(),
                              FromQColor(palette().windowText().color()));
        QPainter(this).drawImage(0, 0, image);
    }

  private:
    const SinglePlot &plot_;
};

} // namespace

PlotPanel::PlotPanel(std::unique_ptr<SinglePlot> plot, QWidget *plotBox, QWidget *ordinatePanel)
    : QWidget(plotBox), plot_(std::move(plot)), ordinate_(std::make_unique<OrdinateStrip>(*plot_, ordinatePanel)) {
    // Without tracking, Qt sends moves only while a button is held, and `MouseMoved` would be
    // silent in between.
    setMouseTracking(true);
    // Qt then doesn't erase the widget first, so `paintEvent()` has to cover all of it, which the
    // picture does.
    setAttribute(Qt::WA_OpaquePaintEvent);
}

PlotPanel::~PlotPanel() = default;

void PlotPanel::Place(int top, int visibleWidth, int height) {
    setGeometry(0, top, visibleWidth, height);
    ordinate_->setGeometry(0, top, ordinate_->parentWidget()->width(), height);
    show();
    ordinate_->show();
}

void PlotPanel::Retire() {
    hide();
    // The strip is a child of the ordinate panel, so hiding this widget doesn't hide it.
    ordinate_.reset();
    picture_ = {};
}

void PlotPanel::ScrollTo(int left) {
    left_ = left;
    Redraw();
}

void PlotPanel::Redraw() {
    drawn_ = false;
    update();
    ordinate_->update();
}

void PlotPanel::DrawInto(QImage &image, int left, int width) const {
    image.setOffset({left, 0});
    image.fill(ToQColor(plot_->Options().palette.background));
    // In plot columns: `left` 300 and `width` 200 draw columns 300 to 500.
    const PixelRect visible{static_cast<double>(left), 0, static_cast<double>(left + width), plot_->Panel().bottom};
    plot_->Draw(*CreatePlotterCanvasNormal(image), visible);
}

const QImage &PlotPanel::Picture() {
    // A new size or a screen with another pixel ratio needs a new image, which is blank and so
    // must be drawn even if nobody called `Redraw()`.
    if (picture_.devicePixelRatio() != devicePixelRatioF() || picture_.deviceIndependentSize().toSize() != size()) {
        picture_ = CreateCanvasImage(width(), height(), devicePixelRatioF());
        drawn_ = false;
    }
    if (!drawn_) {
        DrawInto(picture_, left_, width());
        drawn_ = true;
    }
    return picture_;
}

QImage PlotPanel::WholePicture() const {
    constexpr int WidestImage = 32767; // for a painter
    const int wholeWidth = static_cast<int>(plot_->Panel().Width());
    // A plot 20000 wide at ratio 2 would need 40000 pixels, so it is drawn at ratio 1 instead.
    const double scale = wholeWidth * devicePixelRatioF() > WidestImage ? 1 : devicePixelRatioF();
    QImage image = CreateCanvasImage(wholeWidth, height(), scale);
    DrawInto(image, 0, wholeWidth);
    return image;
}

void PlotPanel::DrawCursor(PixelPoint point, bool vertical, bool horizontal) {
    const PixelRect &area = plot_->Transform().area;
    const QRect inside = QRectF(area.left - left_, area.top, area.Width(), area.Height()).toRect();
    const bool shown = !plot_->IsOutsidePlotArea(point);
    // Repaints both places: the old one to remove the hair, the new one to show it. An empty
    // rectangle stands for no hair.
    const auto move = [this](QRect &hair, const QRect &place) {
        update(hair);
        hair = place;
        update(hair);
    };
    move(verticalHair_,
         shown && vertical ? QRect(static_cast<int>(point.x) - left_, inside.y(), 1, inside.height()) : QRect());
    move(horizontalHair_,
         shown && horizontal ? QRect(inside.x() + 1, static_cast<int>(point.y), inside.width() - 1, 1) : QRect());
}

void PlotPanel::SetBand(const std::optional<PixelRect> &band) {
    band_ = band;
    update();
}

int PlotPanel::OverlayAt(PixelPoint point, int overlayCount) {
    const QImage &picture = Picture();
    // Five pixels square around the point, scaled to the image's own pixels. With `left_` 300, a
    // point at x 310 searches widget columns 8 to 12. Clipping to the picture keeps `pixelColor()`
    // in range at the edges.
    const QRectF near(QPointF(point.x - left_ - 2, point.y - 2) * picture.devicePixelRatio(),
                      QSizeF(5, 5) * picture.devicePixelRatio());
    const QRect pixels = near.toRect() & picture.rect();
    for (int x = pixels.left(); x <= pixels.right(); ++x) {
        for (int y = pixels.top(); y <= pixels.bottom(); ++y) {
            const App::Colour colour = FromQColor(picture.pixelColor(x, y));
            // Recognises a line by its exact colour. The first match ends the search, column by
            // column from the left.
            for (int number = 0; number <= overlayCount; ++number) {
                if (colour == OverlayColour(number, overlayCount)) {
                    return number;
                }
            }
        }
    }
    return -1;
}

void PlotPanel::paintEvent(QPaintEvent *) {
    const MultiplotPalette &colours = plot_->Options().palette;
    QPainter painter(this);
    painter.drawImage(0, 0, Picture());
    // Stays set for the band too, so both are combined with the colours beneath them.
    painter.setCompositionMode(QPainter::RasterOp_SourceXorDestination);
    for (const QRect &hair : {verticalHair_, horizontalHair_}) {
        if (!hair.isEmpty()) {
            painter.fillRect(hair, ToQColor(colours.cursor));
        }
    }
    if (band_) {
        painter.setPen(QPen(ToQColor(colours.grid), 1, Qt::DashLine));
        painter.drawRect(QRectF(band_->left - left_, band_->top, band_->Width(), band_->Height()).normalized());
    }
}

void PlotPanel::mouseMoveEvent(QMouseEvent *event) { emit MouseMoved(ToPlot(event->position())); }

void PlotPanel::mousePressEvent(QMouseEvent *event) { emit MousePressed(event->button(), ToPlot(event->position())); }

void PlotPanel::mouseReleaseEvent(QMouseEvent *event) {
    emit MouseReleased(event->button(), ToPlot(event->position()));
}

void PlotPanel::leaveEvent(QEvent *) { emit MouseLeft(); }

} // namespace Gui
