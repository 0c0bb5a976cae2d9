/*
 * Draws the lines of a merge analysis as a map and lets the mouse zoom, pan, measure and pick
 * points on it. RefreshPlot turns view_, in grid units, into scale_ and origin_, which PixelOf and
 * WorldOf use in opposite directions. DrawPlot then renders into picture_, and paintEvent copies
 * that pixmap and adds the rubber band, so a mouse move needs no new drawing of the lines.
 * ZoomExtents, ZoomToArea and GoToView store the old view before they change it and end with
 * RefreshPlot, which fits the view to the data again while viewFixed_ is false.
 */
#include "tools/merge/merge_plot_frame.h"

#include "foundation/text/string_utils.h"
#include "gui/base/drawing.h"
#include "gui/base/text.h"
#include "gui/controls/hint_window.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include <QMouseEvent>
#include <QPainter>
#include <QTimer>

namespace Gui {

namespace {

constexpr QRgb Palette[] = {0x00FF00, 0xFF0000, 0x00FFFF, 0x808080, 0xFFFBF0};
constexpr double DegreesPerRadian = 180 / std::numbers::pi;

// In radians clockwise from north, from the first point to the last: due east gives pi/2, due west
// -pi/2. The line needs at least one point; with just one, atan2(0, 0) gives 0, as for a line due
// north.
double Azimuth(const Domain::MergeLine &line) {
    return std::atan2(line.points.back().easting - line.points.front().easting,
                      line.points.back().northing - line.points.front().northing);
}

/// Across the line, and never upside down.
int LabelAngle(const Domain::MergeLine &line) {
    const int angle = static_cast<int>(180 - Azimuth(line) * DegreesPerRadian);
    return angle > 90 && angle < 270 ? angle - 180 : angle;
}

void DrawText(QPainter &painter, QPointF corner, const std::string &text, int angle) {
    TextOutRotated(painter, qRound(corner.x()), qRound(corner.y()), q(text), angle);
}

} // namespace

MergePlotFrame::MergePlotFrame(const Domain::MergeAnalysis &analysis)
    : analysis_(analysis), hintWindow_(new HintWindow(this)) {
    setObjectName("Image");
    setMouseTracking(true);
    setMinimumSize(200, 150);
}

// Leaves view_ as it was when there are no lines. Otherwise the first line must have a point,
// which MergeProcess ensures by rejecting files without matching records.
void MergePlotFrame::ComputeExtents() {
    if (analysis_.lines.empty()) {
        return;
    }
    const Domain::MergePoint &first = analysis_.Line(0).Point(0);
    view_ = {first.easting, first.easting, first.northing, first.northing};
    for (const Domain::MergeLine &line : analysis_.lines) {
        for (const Domain::MergePoint &point : line.points) {
            view_ = {std::min(view_.west, point.easting), std::max(view_.east, point.easting),
                     std::min(view_.south, point.northing), std::max(view_.north, point.northing)};
        }
    }
    // Room for the names beyond the ends, which also gives a size to lines that run due north or east.
    const double room = std::max({view_.east - view_.west, view_.north - view_.south, 1.0}) * 0.15;
    view_ = {view_.west - room, view_.east + room, view_.south - room, view_.north + room};
}

// A resize ends up here too, so OnViewChanged must be set before the widget is first shown or
// resized: calling an empty std::function throws.
void MergePlotFrame::RefreshPlot() {
    if (!viewFixed_) {
        ComputeExtents();
    }
    const QSizeF area(view_.east - view_.west, view_.north - view_.south);
    // The smaller ratio makes the view fit both ways, and 0.9 leaves a margin. A view of 2000 by
    // 1000 in a widget of 1000 by 500 pixels gets a scale of 0.45 and its south-west corner at
    // (50, 475); that y is near the bottom because pixel rows count downwards.
    scale_ = 0.9 * std::min(width() / area.width(), height() / area.height());
    origin_ = {(width() - area.width() * scale_) / 2, (height() + area.height() * scale_) / 2};
    DrawPlot();
    OnViewChanged();
}

QPointF MergePlotFrame::PixelOf(const Domain::MergePoint &point) const {
    return origin_ + QPointF(point.easting - view_.west, view_.south - point.northing) * scale_;
}

QPointF MergePlotFrame::WorldOf(QPointF pixel) const {
    return {view_.west + (pixel.x() - origin_.x()) / scale_, view_.south + (origin_.y() - pixel.y()) / scale_};
}

// drag_ must be set before the call, since it decides the size. For a pan, the pixmap covers three
// by three widgets with the visible part in the middle: times / 2 is an integer division, 1 for a
// pan and 0 otherwise.
void MergePlotFrame::DrawPlot() {
    const int times = drag_ == Drag::Pan ? 3 : 1;
    picture_ = QPixmap(size() * times * devicePixelRatio());
    picture_.setDevicePixelRatio(devicePixelRatio());
    picture_.fill(Qt::black);
    QPainter painter(&picture_);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setFont(font());
    painter.translate(width() * (times / 2), height() * (times / 2));
    for (std::size_t i = 0; i < analysis_.lines.size(); ++i) {
        painter.setPen(QColor(Palette[i % std::size(Palette)]));
        DrawLine(painter, analysis_.lines[i]);
    }
    painter.setPen(Qt::yellow);
    for (const Domain::MergeOverlap &overlap : analysis_.overlaps) {
        if (overlap.HasTiePoint()) {
            DrawTiePoint(painter, overlap);
        }
    }
    update();
}

void MergePlotFrame::DrawLine(QPainter &painter, const Domain::MergeLine &line) const {
    // The name stands beyond both ends, along the line, and reads from left to right.
    const double azimuth = Azimuth(line);
    // Unit vectors in pixels, where y grows downwards, hence the minus on the cosine. For a line
    // due west, ahead is (-1, 0) and along is turned to (1, 0), so the name isn't upside down.
    const QPointF ahead(std::sin(azimuth), -std::cos(azimuth));
    const QPointF along = ahead.x() < 0 ? -ahead : ahead;
    const QFontMetrics metrics = painter.fontMetrics();
    const double half = metrics.horizontalAdvance(q(line.lineName)) / 2.0;
    const QPointF toCentre = ahead * (half + 2 * metrics.horizontalAdvance('X'));
    const QPointF toCorner = QPointF(along.y(), -along.x()) * (metrics.height() / 2.0) - along * half;
    const int nameAngle = qRound(std::atan2(-along.y(), along.x()) * DegreesPerRadian);
    // The area that the pixmap of a pan covers. What lies outside it is skipped, which also keeps
    // far-off coordinates away from the painter when the view is zoomed in deeply.
    const QRectF reach(-width(), -height(), 3 * width(), 3 * height());
    for (const QPointF centre : {PixelOf(line.points.front()) - toCentre, PixelOf(line.points.back()) + toCentre}) {
        if (reach.contains(centre)) {
            DrawText(painter, centre + toCorner, line.lineName, nameAngle);
        }
    }
    for (std::size_t i = 0; i < line.points.size(); ++i) {
        const QPointF pixel = PixelOf(line.points[i]);
        if (!reach.contains(pixel)) {
            continue;
        }
        painter.drawEllipse(pixel, 2, 2);
        if (ShowLabels && (i % 10 == 0 || i + 1 == line.points.size())) {
            DrawText(painter, pixel, "  " + Utils::FormatGeneral(line.points[i].sp), LabelAngle(line));
        }
    }
}

void MergePlotFrame::DrawTiePoint(QPainter &painter, const Domain::MergeOverlap &overlap) const {
    const std::string label = "  " + Utils::FormatGeneral(overlap.tieSP);
    const Domain::MergeLine &line1 = analysis_.Line(overlap.side1.line);
    const Domain::MergeLine &line2 = analysis_.Line(overlap.side2.line);
    const QPointF pixel1 = PixelOf(line1.Point(overlap.side1.tie));
    const QPointF pixel2 = PixelOf(line2.Point(overlap.side2.tie));
    painter.drawEllipse(pixel1, 6, 6);
    painter.drawEllipse(pixel2, 6, 6);
    DrawText(painter, pixel1, label, LabelAngle(line1));
    if (QLineF(pixel1, pixel2).length() > painter.fontMetrics().horizontalAdvance(q(label))) { // else they blur
        DrawText(painter, pixel2, label, LabelAngle(line2));
    }
}

void MergePlotFrame::paintEvent(QPaintEvent *) {
    QPainter painter(this);
    painter.fillRect(rect(), Qt::black);
    painter.drawPixmap(drag_ == Drag::Pan ? last_ - down_ - QPoint(width(), height()) : QPoint(), picture_);
    painter.setPen(QPen(Qt::gray, 1, drag_ == Drag::ZoomWindow ? Qt::DashLine : Qt::SolidLine));
    if (drag_ == Drag::Measure) {
        painter.drawLine(down_, last_);
    } else if (drag_ == Drag::ZoomWindow) {
        painter.drawRect(QRectF(down_, last_).normalized());
    }
}

// Call it before view_ changes. viewIndex_ then stands one past the last entry, which means a
// current view that is not in the history yet. A view that GoToView took from views_ isn't added a
// second time.
void MergePlotFrame::SaveCurrentView() {
    if (!browsingViews_) {
        views_.push_back(view_);
    }
    viewIndex_ = static_cast<int>(views_.size());
    browsingViews_ = false;
}

void MergePlotFrame::ZoomExtents() {
    SaveCurrentView();
    viewFixed_ = false;
    RefreshPlot();
}

void MergePlotFrame::ZoomToArea(const View &view) {
    SaveCurrentView();
    view_ = view;
    viewFixed_ = true;
    RefreshPlot();
}

void MergePlotFrame::GoToView(int delta) {
    if (!HasView(delta)) {
        return;
    }
    // Worked out first, because SaveCurrentView moves viewIndex_. With two entries and viewIndex_
    // at 2, going back by 1 gives index 1; the current view is then stored as entry 2, so that
    // going forward by 1 returns to it.
    const int index = viewIndex_ + delta;
    SaveCurrentView();
    browsingViews_ = true;
    viewIndex_ = index;
    view_ = views_[static_cast<std::size_t>(index)];
    viewFixed_ = true;
    RefreshPlot();
}

void MergePlotFrame::wheelEvent(QWheelEvent *event) {
    const int steps = wheel_.Add(event->angleDelta().y());
    if (steps == 0 || (steps > 0 ? scale_ > 1e3 : scale_ < 1e-6)) {
        return;
    }
    if (std::exchange(saveViewArmed_, false)) {
        SaveCurrentView();
        QTimer::singleShot(1000, this, [this] { saveViewArmed_ = true; });
    }
    // Two steps inwards shrink the view to 0.64 of its size. Scaling the edges about the mouse
    // keeps the proportions, so the point under it stays at its pixel: an edge at 100, with the
    // mouse at 200 and a factor of 0.8, moves to 120.
    const double factor = std::pow(steps > 0 ? 0.8 : 1.2, std::abs(steps));
    const QPointF mouse = WorldOf(event->position());
    const auto around = [factor](double edge, double fixed) { return fixed + (edge - fixed) * factor; };
    view_ = {around(view_.west, mouse.x()), around(view_.east, mouse.x()), around(view_.south, mouse.y()),
             around(view_.north, mouse.y())};
    viewFixed_ = true;
    RefreshPlot();
}

// Tests a square whose edge is excluded: with a reach of 5, an offset of 4 pixels is a hit and one
// of 5 is not. Hits come by line and then by point, so the front one needn't be the nearest.
std::vector<MergePlotFrame::Hit> MergePlotFrame::FindPointsNear(QPoint pixel, int reach) const {
    std::vector<Hit> hits;
    for (int line = 0; line < std::ssize(analysis_.lines); ++line) {
        for (int point = 0; point < std::ssize(analysis_.Line(line).points); ++point) {
            const QPointF offset = PixelOf(analysis_.Line(line).Point(point)) - pixel;
            if (std::abs(offset.x()) < reach && std::abs(offset.y()) < reach) {
                hits.push_back({line, point});
            }
        }
    }
    return hits;
}

void MergePlotFrame::mousePressEvent(QMouseEvent *event) {
    down_ = last_ = event->pos();
    if (event->button() == Qt::RightButton) {
        drag_ = Drag::Measure;
        DrawPlot();
    } else if (event->button() != Qt::LeftButton) {
        return;
    } else if (CurrentTool == Tool::Pan) {
        drag_ = Drag::Pan;
        setCursor(Qt::SizeAllCursor);
        DrawPlot();
    } else if (CurrentTool == Tool::ZoomWindow) {
        drag_ = Drag::ZoomWindow;
    } else if (const std::vector<Hit> hits = FindPointsNear(down_, 5); CurrentTool == Tool::Select && !hits.empty()) {
        OnPointPicked(hits.front().line, hits.front().point);
    }
}

void MergePlotFrame::mouseMoveEvent(QMouseEvent *event) {
    last_ = event->pos();
    // During a pan, scale_ and origin_ still belong to the view before it, so WorldOf would not
    // give the position shown under the mouse.
    if (drag_ != Drag::Pan) {
        OnStatus(1, Utils::StrFormat("E: %.1f", WorldOf(last_).x()));
        OnStatus(2, Utils::StrFormat("N: %.1f", WorldOf(last_).y()));
    }
    if (drag_ == Drag::Measure) {
        ShowMeasure();
    }
    if (drag_ != Drag::None) {
        update();
    } else if (ShowHints) {
        ShowHint();
    }
}

void MergePlotFrame::ShowMeasure() {
    const double east = (last_.x() - down_.x()) / scale_;
    const double north = (down_.y() - last_.y()) / scale_;
    OnStatus(3, Utils::StrFormat("dE: %.1f", east));
    OnStatus(4, Utils::StrFormat("dN: %.1f", north));
    OnStatus(5, Utils::StrFormat("Dist: %.1f", std::hypot(east, north)));
    // Brings the range of atan2, -180 to 180 degrees, into 0 to 360: a drag due west gives -90 and
    // is shown as 270.
    OnStatus(6, Utils::StrFormat("Azimuth: %.1f", std::fmod(std::atan2(east, north) * DegreesPerRadian + 360, 360)));
}

void MergePlotFrame::ShowHint() {
    std::vector<std::string> entries;
    for (const Hit &hit : FindPointsNear(last_, 3)) {
        if (entries.size() == 10) {
            entries.emplace_back("... - ...");
            break;
        }
        const Domain::MergeLine &line = analysis_.Line(hit.line);
        entries.push_back(line.lineName + " - " + Utils::FormatGeneral(line.Point(hit.point).sp));
    }
    if (entries.empty()) {
        hintWindow_->Hide();
    } else {
        hintWindow_->ShowLines(mapToGlobal(last_), entries);
    }
}

void MergePlotFrame::mouseReleaseEvent(QMouseEvent *event) {
    unsetCursor();
    // Cleared before the zooming below, which redraws: DrawPlot would otherwise make the large
    // pixmap of a pan again.
    const Drag drag = std::exchange(drag_, Drag::None);
    const QRectF band = QRectF(down_, event->pos()).normalized();
    if (event->button() == Qt::MiddleButton) {
        ZoomExtents();
    } else if (drag == Drag::Pan) {
        const QPointF shift = WorldOf(down_) - WorldOf(event->pos());
        ZoomToArea({view_.west + shift.x(), view_.east + shift.x(), view_.south + shift.y(), view_.north + shift.y()});
    } else if (drag == Drag::ZoomWindow && band.width() >= 10 && band.height() >= 10 && scale_ <= 1e3) {
        // A band under 10 pixels either way counts as a click and doesn't zoom. In the normalized
        // band, the bottom has the larger pixel y and so is the southern edge.
        const QPointF southWest = WorldOf(band.bottomLeft());
        const QPointF northEast = WorldOf(band.topRight());
        ZoomToArea({southWest.x(), northEast.x(), southWest.y(), northEast.y()});
    }
    update();
}

void MergePlotFrame::leaveEvent(QEvent *) { hintWindow_->Hide(); }

} // namespace Gui
