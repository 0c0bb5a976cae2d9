/*
 * Draws on Qt for three kinds of target: an image, an image with one fixed clip rectangle, and the
 * pages of a running painter. A shared base turns texts, the logo, strokes and filled polygons
 * into painter calls; each call runs through Paint, which sets the clip rectangle inside the
 * WithPainter of the derived class. The image canvas sends lines, dots and plain shapes to an
 * ImageRaster instead and falls back on the base for patterned ones. Between BeginDraw and EndDraw
 * the raster stays bound to the image, while outside such a run it is bound anew for each call.
 */
#include "gui/plot/painter_canvas.h"

#include "graphics/canvas_geometry.h"
#include "graphics/paper_canvas.h"
#include "gui/base/drawing.h"
#include "gui/base/text.h"
#include "gui/plot/image_raster.h"
#include "gui/plot/plot_image_setup.h"
#include "gui/reports/bitmap_image.h"
#include "reports/style.h"

#include <algorithm>
#include <functional>

#include <QFontMetricsF>
#include <QImage>
#include <QPainter>

namespace Gui {

namespace {

QRectF ToQRect(const PixelRect &rect) { return {rect.left, rect.top, rect.Width(), rect.Height()}; }

// The right edge of a QRectF is left plus width, without the one-pixel difference of a QRect, so
// nothing has to be added here.
PixelRect FromQRect(const QRectF &rect) { return {rect.left(), rect.top(), rect.right(), rect.bottom()}; }

QPolygonF ToQPolygon(std::span<const PixelPoint> points) {
    QPolygonF polygon;
    polygon.reserve(std::ssize(points));
    for (const PixelPoint &point : points) {
        polygon.emplace_back(point.x, point.y);
    }
    return polygon;
}

QBrush ToQBrush(App::Colour colour, BrushStyle style) {
    // The entries stand at the numeric values of BrushStyle, so both orders must change together.
    // The mask keeps the index within the eight entries: a value of 9 would give entry 1, no
    // brush.
    constexpr Qt::BrushStyle Styles[] = {Qt::SolidPattern, Qt::NoBrush,      Qt::HorPattern,   Qt::VerPattern,
                                         Qt::FDiagPattern, Qt::BDiagPattern, Qt::CrossPattern, Qt::DiagCrossPattern};
    return {ToQColor(colour), Styles[static_cast<int>(style) & 7]};
}

/// All that goes through a `QPainter`, which the two classes below provide.
class PainterCanvas : public PaperCanvas {
  public:
    double TextWidth(std::string_view text) override { return Metrics().horizontalAdvance(q(text)); }
    double TextHeight(std::string_view) override { return Metrics().height(); }

    void DrawLogo(const PixelRect &rect) override {
        static const QImage logo = ToQImage(App::GetProgramLogo()); // one object, so that a PDF file holds it once
        Paint([&](QPainter &painter) {
            painter.setRenderHint(QPainter::SmoothPixmapTransform);
            painter.drawImage(ToQRect(FittedInto(rect, logo.width(), logo.height())), logo);
        });
    }

  protected:
    using Drawing = std::function<void(QPainter &)>;
    virtual void WithPainter(const Drawing &drawing) = 0;

    // The corner is the top left of the text box and the point about which it turns; positive
    // degrees turn clockwise, as y grows downwards. An empty text or an angle that is not finite
    // draws nothing.
    void DrawText(PixelPoint corner, std::string_view text, double degrees) override {
        const QString shown = q(text);
        const QRectF box(0, 0, Metrics().horizontalAdvance(shown), Metrics().height());
        // Width plus height is at least the diagonal, so it bounds the box at any angle: one of
        // 100 by 20 reaches 102 pixels from its corner, and 120 are allowed for.
        if (shown.isEmpty() || !std::isfinite(degrees) || !IsInReach(corner, box.width() + box.height())) {
            return;
        }
        Paint([&](QPainter &painter) {
            const PlotterDrawingState &state = GetDrawingState();
            painter.translate(corner.x, corner.y);
            painter.rotate(degrees);
            if (state.brushStyle != BrushStyle::Clear) {
                painter.fillRect(box, ToQColor(state.brushColour));
            }
            // The Metrics call that measured the box has already brought font_ up to the current
            // state.
            painter.setFont(font_);
            painter.setPen(ToQColor(state.fontColour));
            // Qt places a text by its baseline, which lies one ascent below the top of the box.
            painter.drawText(QPointF(0, Metrics().ascent()), shown);
        });
    }

    void StrokePath(std::span<const PixelPoint> points) override {
        const PlotterDrawingState &state = GetDrawingState();
        QPen pen(ToQColor(state.penColour), std::max(state.penWidth, 1), Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin);
        // Qt counts dashes in pen widths, so a pattern of 4 and 2 with a pen of 3 gives 12 pixels
        // on and 6 off. Round caps would add half a width to both ends of a dash and eat into the
        // gaps, hence the flat ones.
        if (const std::span<const double> dashes = DashPattern(state.penStyle); !dashes.empty()) {
            pen.setDashPattern({dashes.begin(), dashes.end()});
            pen.setCapStyle(Qt::FlatCap);
        }
        Paint([&](QPainter &painter) {
            painter.setPen(pen);
            painter.drawPolyline(ToQPolygon(points));
        });
    }

    void FillPath(std::span<const PixelPoint> points, App::Colour colour, BrushStyle style) override {
        Paint([&](QPainter &painter) {
            // Without this the painter's pen would add an outline, which is the business of
            // StrokePath.
            painter.setPen(Qt::NoPen);
            painter.setBrush(ToQBrush(colour, style));
            painter.drawPolygon(ToQPolygon(points));
        });
    }

  private:
    void Paint(const Drawing &drawing) {
        WithPainter([&](QPainter &painter) {
            // Set before the drawing moves or turns the painter, so that the clip rectangle stays
            // upright in canvas coordinates even for a turned text.
            if (ClipRect()) {
                painter.setClipRect(ToQRect(*ClipRect()));
            }
            drawing(painter);
        });
    }

    // A size in pixels and no hinting across: so a text is equally wide on every device and at every scale.
    const QFontMetricsF &Metrics() {
        const PlotterDrawingState &state = GetDrawingState();
        // A tuple of references, so comparing copies no string; only the assignment to fontKey_
        // does. The text colour is left out since it does not change the metrics.
        const auto wanted = std::tie(state.fontFamily, state.fontSize, state.fontBold, state.fontItalic);
        if (!metrics_ || wanted != fontKey_) {
            fontKey_ = wanted;
            font_ = QFont(q(App::InstalledFontFamily(state.fontFamily)));
            // Points become pixels at 96 an inch: 9 points give 12 pixels. The upper limit gives
            // 4000 pixels, and a size below 1 or not a number gives 1, because Qt wants a pixel
            // size above zero.
            font_.setPixelSize(state.fontSize >= 1 ? qRound(std::min(state.fontSize, 3000.0) * 96 / 72) : 1);
            font_.setBold(state.fontBold);
            font_.setItalic(state.fontItalic);
            font_.setHintingPreference(QFont::PreferVerticalHinting);
            font_.setStyleStrategy(QFont::NoSubpixelAntialias);
            metrics_.emplace(font_);
        }
        return *metrics_;
    }

    std::tuple<std::string, double, bool, bool> fontKey_;
    QFont font_;
    std::optional<QFontMetricsF> metrics_;
};

class PageCanvas : public PainterCanvas {
  public:
    PageCanvas(QPainter &painter, PixelPoint origin) : painter_(painter), origin_(origin.x, origin.y) {}

  private:
    PixelRect PageBounds() const override {
        if (!painter_.isActive()) {
            return {};
        }
        // The painter's window is taken back through its transform and then shifted into canvas
        // coordinates. With no transform, a window of 800 by 600 and an origin of (50, 20) give
        // bounds from (-50, -20) to (750, 580).
        const QRectF page = painter_.worldTransform().inverted().mapRect(QRectF(painter_.window()));
        return FromQRect(page.translated(-origin_));
    }

    void WithPainter(const Drawing &drawing) override {
        if (painter_.isActive()) {
            // Saving and restoring around each drawing keeps clip, pen and rotation from reaching
            // the next one or the painter's owner.
            painter_.save();
            painter_.translate(origin_);
            drawing(painter_);
            painter_.restore();
        }
    }

    QPainter &painter_;
    QPointF origin_;
};

/// Leaves to a painter only texts, pictures and the filling of polygons.
class PlotterCanvasNormal : public PainterCanvas {
  public:
    explicit PlotterCanvasNormal(QImage &image) : image_(image) {}

    // Binds once for a whole run of calls. Until EndDraw only a change of the clip rectangle binds
    // again, so the image must not be replaced in between.
    void BeginDraw() override {
        raster_.Bind(image_, ClipRect());
        drawing_ = true;
    }
    void EndDraw() override { drawing_ = false; }

    void SetClipRect(double left, double top, double right, double bottom) override {
        // The base has to store the rectangle first, as the binding reads it back through
        // ClipRect. Without the new binding a run that has begun would go on with the old clip.
        PainterCanvas::SetClipRect(left, top, right, bottom);
        raster_.Bind(image_, ClipRect());
    }
    void ClearClipRect() override {
        PainterCanvas::ClearClipRect();
        raster_.Bind(image_, ClipRect());
    }

    void Polyline(std::span<const PixelPoint> points) override { Raster().Polyline(points, GetDrawingState()); }
    // The colour is copied whatever the pen mode is.
    void SetPixel(double x, double y, App::Colour colour) override { Raster().Dot({x, y}, 1, {colour, PenMode::Copy}); }

    void Ellipse(double x1, double y1, double x2, double y2) override {
        if (IsPlain()) {
            Raster().Ellipse({x1, y1, x2, y2}, GetDrawingState().penWidth, PenInk(), BrushInk());
        } else {
            PainterCanvas::Ellipse(x1, y1, x2, y2);
        }
    }

    void FillRect(const PixelRect &rect) override {
        if (GetDrawingState().brushStyle == BrushStyle::Solid) {
            // A bare fill copies its colour, whereas the inside of an outlined shape follows the
            // pen mode through BrushInk.
            Raster().Fill(rect, {GetDrawingState().brushColour, PenMode::Copy});
        } else {
            PainterCanvas::FillRect(rect);
        }
    }

  private:
    void DrawLine(PixelPoint from, PixelPoint to) override { Raster().Line(from, to, GetDrawingState()); }

    void DrawRectangle(const PixelRect &rect) override {
        if (IsPlain()) {
            Raster().Rectangle(rect, GetDrawingState().penWidth, PenInk(), BrushInk());
        } else {
            PainterCanvas::DrawRectangle(rect);
        }
    }

    // In logical pixels: an image 1600 device pixels wide with a ratio of 2 and an offset of 100
    // spans 100 to 900.
    PixelRect PageBounds() const override { return FromQRect({image_.offset(), image_.deviceIndependentSize()}); }

    void WithPainter(const Drawing &drawing) override {
        if (!image_.isNull()) {
            // The painter lives for one drawing only, so the image is free again as soon as the
            // call returns. The shift brings the logical position of the offset to the image's
            // corner.
            QPainter painter(&image_);
            painter.translate(-image_.offset());
            drawing(painter);
        }
    }

    ImageRaster &Raster() {
        if (!drawing_) {
            raster_.Bind(image_, ClipRect());
        }
        return raster_;
    }

    bool IsPlain() const {
        // The comparison relies on Solid and Clear having the lowest values of BrushStyle.
        return GetDrawingState().penStyle == PenStyle::Solid && GetDrawingState().brushStyle <= BrushStyle::Clear;
    }
    ImageRaster::Ink PenInk() const { return {GetDrawingState().penColour, GetDrawingState().penMode}; }
    ImageRaster::Ink BrushInk() const {
        const PlotterDrawingState &state = GetDrawingState();
        return state.brushStyle == BrushStyle::Clear ? ImageRaster::Ink()
                                                     : ImageRaster::Ink(state.brushColour, state.penMode);
    }

    QImage &image_;
    ImageRaster raster_;
    bool drawing_ = false;
};

class PlotterCanvasDirect2D : public PlotterCanvasNormal {
  public:
    PlotterCanvasDirect2D(QImage &image, const PixelRect &rect) : PlotterCanvasNormal(image) {
        // The qualified call is needed because this class overrides SetClipRect to do nothing,
        // which keeps the rectangle fixed from here on.
        PlotterCanvasNormal::SetClipRect(rect.left, rect.top, rect.right, rect.bottom);
    }

    bool IsDirect2D() const override { return true; }
    void SetPenMode(PenMode) override {}
    void SetClipRect(double, double, double, double) override {}
    void ClearClipRect() override {}
    void GradientFill(const PixelRect &, App::Colour, App::Colour) override {}

    std::unique_ptr<GeometryD2D> CreatePathGeometry(std::span<const App::Coord2D> worldPoints,
                                                    const PlotImageSetup &setup) override {
        auto geometry = std::make_unique<GeometryD2D>();
        // Fewer than three points enclose no area and give a geometry with an empty figure, not
        // null. The points become pixels at once, so a geometry does not follow a later zoom.
        if (worldPoints.size() >= 3) {
            for (const App::Coord2D &point : worldPoints) {
                geometry->figure.push_back(setup.WorldToPixel(point.x, point.y));
            }
        }
        return geometry;
    }
};

} // namespace

QImage CreateCanvasImage(int width, int height, double scale) {
    // Rounded up so that no part of a logical pixel is cut off: a width of 101 at a scale of 1.5
    // takes 152 device pixels.
    QImage image(static_cast<int>(std::ceil(width * scale)), static_cast<int>(std::ceil(height * scale)),
                 QImage::Format_RGB32);
    image.setDevicePixelRatio(scale);
    return image;
}

std::unique_ptr<PlotterCanvas> CreatePlotterCanvasNormal(QImage &image) {
    return std::make_unique<PlotterCanvasNormal>(image);
}

std::unique_ptr<PlotterCanvas> CreatePlotterCanvasDirect2D(QImage &image, const PixelRect &rect) {
    return std::make_unique<PlotterCanvasDirect2D>(image, rect);
}

std::unique_ptr<PlotterCanvas> CreatePlotterCanvasNormal(QPainter &painter, PixelPoint origin) {
    return std::make_unique<PageCanvas>(painter, origin);
}

} // namespace Gui
