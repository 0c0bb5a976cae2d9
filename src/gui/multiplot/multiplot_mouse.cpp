/*
 * Turns mouse events on the plot panels into readouts, hints, cursor lines, zoom bands and the
 * popup menu. The handlers receive a plot index and a pixel position from the signals connected in
 * CreatePlotPanel. With the zoom button down, a left press opens a band on the panel, moves drag
 * its far corner, and the release zooms to it; the band kept by the panel is what links these
 * steps. A move first fills the fields about the plot as a whole and then those for the point
 * nearest the pointer.
 */
#include "foundation/text/number_text.h"
#include "gui/base/drawing.h"
#include "gui/base/text.h"
#include "gui/controls/hint_window.h"
#include "gui/multiplot/csv_export.h"
#include "gui/multiplot/multiplot.h"
#include "gui/multiplot/plot_panel.h"
#include "gui/multiplot/series_check_box.h"

#include <QMenu>
#include <QPainter>
#include <QToolButton>

using namespace Gui;

namespace {

QPixmap Disc(const QWidget &label, App::Colour colour) {
    // Sized in device pixels so the circle stays sharp on scaled screens: a label 16 wide at a
    // ratio of 1.5 gets 24 pixels, while the painter still works in label coordinates.
    QPixmap disc(label.size() * label.devicePixelRatioF());
    disc.setDevicePixelRatio(label.devicePixelRatioF());
    disc.fill(Qt::transparent);
    QPainter painter(&disc);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::darkGray);
    painter.setBrush(ToQColor(colour));
    // One pixel smaller on each side, so the outline is not cut off at the edge.
    painter.drawEllipse(label.rect().adjusted(1, 1, -1, -1));
    return disc;
}

QPoint OnScreen(const PlotPanel &panel, PixelPoint point) {
    // The point is in plot coordinates, which run on past the panel when the plot is scrolled.
    // ToPlot({}) gives the plot position of the panel's left edge: if that is 300, a point at 450
    // lies 150 into the panel. Height needs no such correction.
    return panel.mapToGlobal(QPointF(point.x - panel.ToPlot({}).x, point.y)).toPoint();
}

} // namespace

void TMultiplot::ShowPlotInfo(int plot) {
    const SinglePlot &shown = PanelOf(plot)->Plot();
    const int series = shown.Parms().active_series;
    PlotLabel->setText(q(data_.plot_names[plot]));
    PlotZoomOut1->setEnabled(shown.Transform().x.zoomed || shown.Transform().y.zoomed);

    // The active series may lie beyond the series the data has; its name is then empty.
    const std::string name = series < data_.SeriesCount() ? data_.series_names[series] : "";
    SeriesType->setText(q(shown.Options().derived.NameOf(name)));
    // Stores the new colour and compares the old one in a single step. The disc is repainted only
    // on a change, which matters because this runs on every mouse move.
    if (std::exchange(shownColour_, palette_.series[series]) != palette_.series[series]) {
        ActiveColour->setPixmap(Disc(*ActiveColour, shownColour_));
    }
    const App::SeriesStatValues stats = shown.Statistics(series);
    Mean->setText(q(stats.flag ? shown.ValueText(stats.mean) : ""));
    Stdev->setText(q(stats.flag ? Utils::FormatFixed(stats.stdDev, 3) : ""));
    InfoNumObs->setText(QString::number(shown.Points().Count()));

    // A negative partner means that the plot is not compared with another.
    const int partner = data_.comparison_partners[plot];
    Label0->setText(partner < 0 ? "" : "Vs");
    Info0->setText(q(partner < 0 ? "" : data_.plot_names[partner]));
}

/// All of one point, the nearest to x.
void TMultiplot::ShowReadouts(const SinglePlot &plot, double x) {
    const PlotPoints &points = plot.Points();
    const int point = plot.NearestIndex(x);
    const int series = plot.Parms().active_series;
    // Points with a state below AcceptedPoint keep their index readout but show no value.
    const bool hasValue = point >= 0 && series < data_.SeriesCount() && points.states[point] >= AcceptedPoint;
    Info5->setText(point < 0 ? "" : QString::number(point));
    Ycoord->setText(q(hasValue ? plot.ValueText(points.series[series][point]) : ""));

    const std::vector<Domain::shot_summary_struct> &shots = data_.Shots(plot.Index());
    // Looks up the shot at the point's own x and not the pointer's, so that all readouts describe
    // the same point. Without a point, the pointer's x has to do.
    const int index = data_.ShotAt(plot.Index(), point < 0 ? x : points.x[point]);
    std::string place = shots.empty() ? Utils::FormatFixed(x, 1) : "";
    std::string time;
    if (index >= 0) {
        const Domain::shot_summary_struct &shot = shots[index];
        // The formatted label wins when both readout settings are on.
        place = data_.parms.x_readout_formatted ? shot.Label()
                : data_.parms.x_readout_text    ? shot.alternativeLabel
                                                : shot.PointText(0);
        // The two text lists can be shorter than the list of shots, so both are checked before
        // either is indexed.
        const bool hasTexts = index < std::ssize(data_.point_text_first) && index < std::ssize(data_.point_text_second);
        time = hasTexts ? data_.point_text_first[index] + " " + data_.point_text_second[index] : shot.description;
    }
    // On a time axis this replaces the place chosen above, so it has to come last.
    if (plot.Options().xIsTime) {
        place = point < 0 ? "" : TimeText(plot, point);
    }
    Xcoord->setText(q(place));
    TimeValue->setText(q(time));
}

// The result tells the caller whether a hint is showing, in which case no cursor is drawn.
bool TMultiplot::ShowOverlayHint(PlotPanel &panel, PixelPoint point) {
    const int plot = panel.Plot().Index();
    const std::vector<int> &overlays = data_.overlay_lists[plot];
    const int number = overlays.empty() ? -1 : panel.OverlayAt(point, static_cast<int>(overlays.size()));
    if (number < 0) {
        hint_->Hide();
        return false;
    }
    // Number 0 stands for the plot itself and the overlays count from 1, so number 2 means
    // overlays[1].
    hint_->ShowText(OnScreen(panel, point), data_.plot_names[number == 0 ? plot : overlays[number - 1]]);
    return true;
}

void TMultiplot::PlotMouseMove(int plot, PixelPoint point) {
    PlotPanel &panel = *PanelOf(plot);
    const SinglePlot &shown = panel.Plot();
    // Hides the cursor on the plot pointed at before, even if that is this same plot. The result
    // is null when that plot has since left the page.
    if (PlotPanel *before = PanelOf(std::exchange(pointedPlot_, plot))) {
        before->HideCursor();
    }
    ShowPlotInfo(plot);
    ShowReadouts(shown, shown.Transform().PixelToWorldX(point.x));
    if (const std::optional<PixelRect> band = panel.Band()) {
        // While a band is open, the pointer's own height replaces the point value that
        // ShowReadouts has just written.
        Ycoord->setText(q(shown.ValueText(shown.Transform().PixelToWorldY(point.y))));
        // The corner where the drag began stays in left and top, so right or bottom can be the
        // smaller number when dragging backwards.
        panel.SetBand(PixelRect{band->left, band->top, point.x, point.y});
    } else if (!ShowOverlayHint(panel, point)) {
        panel.DrawCursor(point, MainMenuViewCursorVertical->isChecked(), MainMenuViewCursorHorizontal->isChecked());
    }
}

void TMultiplot::PlotMouseDown(int plot, Qt::MouseButton button, PixelPoint point) {
    PlotPanel &panel = *PanelOf(plot);
    // Drops a band left open, so pressing another button during a drag cancels that zoom.
    panel.SetBand({});
    // The middle button does its work on release.
    if (button == Qt::MiddleButton) {
        return;
    }
    PlotBox->setFocus();
    // Comes before the menu opens, so the current plot is the one that was clicked.
    MakeCurrent(plot);
    panel.HideCursor();
    if (button == Qt::RightButton) {
        QCPopupTitle->setText(LiteralCaption(data_.plot_names[plot]));
        QCPopupMenu->popup(OnScreen(panel, point));
    } else if (button == Qt::LeftButton) {
        Ycoord->setText(q(panel.Plot().ValueText(panel.Plot().Transform().PixelToWorldY(point.y))));
        if (ZoomWindowBtn->isChecked()) {
            // Starts with both corners at the press point; PlotMouseMove then stretches it.
            panel.SetBand(PixelRect{point.x, point.y, point.x, point.y});
        }
    }
}

void TMultiplot::PlotMouseUp(int plot, Qt::MouseButton button, PixelPoint point) {
    PlotPanel &panel = *PanelOf(plot);
    if (button == Qt::MiddleButton) {
        // ZoomOutPlot works on the current plot, so the plot under the pointer has to become
        // current first.
        MakeCurrent(plot);
        ZoomOutPlot();
    } else if (const std::optional<PixelRect> band = panel.Band()) {
        // The local band is a copy and survives this. Clearing it before the redraw keeps the
        // rectangle off the zoomed plot.
        panel.SetBand({});
        panel.Plot().ZoomToBand({band->left, band->top}, point);
        RedrawPlot(plot);
    }
}

void TMultiplot::PlotMouseLeave(int plot) {
    hint_->Hide();
    if (PlotPanel *panel = PanelOf(plot)) {
        panel->HideCursor();
    }
}
