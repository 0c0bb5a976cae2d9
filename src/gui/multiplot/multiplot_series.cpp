/*
 * Carries the settings for scale, series, derived values, comparisons, overlays and colours from
 * the controls to the plots. The usual path is from a control to data_ or palette_ and on to
 * RedrawPlot, which prepares the panel's plot with fresh Options; where derived values or the
 * comparison change, FitValues has to run before that. ShowScaleFields and ShowPlotSeries go the
 * other way and fill the controls from data_. Scales and series are kept in data_ for each plot,
 * so plots off the page can be changed as well.
 */
#include "foundation/text/number_text.h"
#include "gui/base/control_values.h"
#include "gui/base/drawing.h"
#include "gui/base/forms.h"
#include "gui/base/list_dialog.h"
#include "gui/base/message_boxes.h"
#include "gui/base/number_fields.h"
#include "gui/base/text.h"
#include "gui/base/wait_cursor.h"
#include "gui/controls/hint_window.h"
#include "gui/multiplot/data_table.h"
#include "gui/multiplot/legend.h"
#include "gui/multiplot/multiplot.h"
#include "gui/multiplot/plot_panel.h"
#include "gui/multiplot/series_check_box.h"

#include <algorithm>
#include <charconv>
#include <limits>

#include <QAction>
#include <QColorDialog>
#include <QComboBox>
#include <QLineEdit>
#include <QSpinBox>
#include <QToolButton>

using namespace Gui;

namespace {

float NumberIn(const QLineEdit *edit) {
    constexpr double Largest = std::numeric_limits<float>::max();
    // Text that is not a number counts as 0. The limit comes before the cast, because converting a
    // double beyond the float range is undefined; 1e50 becomes the largest float.
    return static_cast<float>(std::clamp(ControlTextToFloatDef(edit, 0), -Largest, Largest));
}

/// With no more digits than a float has: 0.1, not 0.100000001490116.
void ShowNumber(QLineEdit *edit, float number) {
    char digits[32];
    // Without a precision, to_chars writes the shortest digits that read back as the same float.
    const std::string_view shortest(digits, std::to_chars(digits, std::end(digits), number).ptr);
    edit->setText(q(Utils::FormatGeneral(Utils::LeadingDouble(shortest))));
}

} // namespace

// Reads the buttons and menu items at the moment of the call. The polynomial order is the one last
// applied, not what the spin box may show by now.
PlotOptions TMultiplot::Options() const {
    return {.palette = palette_,
            .derived = {ROCBtn->isChecked(), AccBtn->isChecked(), DeltaBtn->isChecked(), PolyDeltaBtn->isChecked()},
            .polyOrder = polyOrder_,
            .gridLines = MainMenuViewGridLines->isChecked(),
            .plotNames = MainMenuViewPlotNames->isChecked(),
            .markers = MainMenuViewMarkers->isChecked(),
            .nominal = NominalBtn->isChecked(),
            .points = PlotPointsBtn->isChecked(),
            .xIsTime = Shot_TimeBtn->isChecked()};
}

void TMultiplot::RedrawPlot(int plot) {
    PlotPanel *panel = PanelOf(plot);
    // Plots off the page are skipped, so callers can loop over all plots without checking.
    if (!panel) {
        return;
    }
    // The active mark and the options have to be in place before Redraw.
    panel->Plot().SetActive(plot == currentPlot_);
    panel->Plot().Prepare(Options());
    panel->Redraw();
    hint_->Hide();
    if (plot == currentPlot_) {
        ShowPlotInfo(plot);
    }
    // The list is optional and may be shorter than the number of plots. It counts states above
    // AcceptedPoint, so accepted points themselves are left out, and a plot's count is refreshed
    // only when it is drawn.
    if (std::vector<int> *counts = data_.parms.marked_counts; counts && plot < std::ssize(*counts)) {
        (*counts)[plot] = static_cast<int>(
            std::ranges::count_if(panel->Plot().Points().states, [](int state) { return state > AcceptedPoint; }));
    }
}

void TMultiplot::RedrawVisiblePlots() {
    for (const auto &panel : panels_) {
        RedrawPlot(panel->Plot().Index());
    }
}

void TMultiplot::ShowScaleFields() {
    if (PlotCount() == 0) {
        return;
    }
    const PlotScale &scale = data_.plots[currentPlot_].attributes.scale;
    // Taken from the box and not from the stored mode, so the fields already suit a choice that
    // has not been applied yet.
    const ScaleKind kind = ScaleKindOf(ScaleBy->currentIndex(), data_.SeriesCount());
    const bool hasValue = kind == ScaleKind::Mean || kind == ScaleKind::Nominal;
    ShowNumber(ScaleMin, scale.scale_min);
    ShowNumber(ScaleMax, scale.scale_max);
    ShowNumber(ScaleByValue, kind == ScaleKind::Mean ? scale.mean_range : scale.nominal_range);
    ScaleByValueLabel->setText(!hasValue ? "" : kind == ScaleKind::Mean ? "Mean ±" : "Nominal ±");
    ScaleByValue->setVisible(hasValue);
    ScaleMaxMinPanel->setVisible(kind == ScaleKind::MinMax);
    ScaleValuePanel->setVisible(hasValue || kind == ScaleKind::MinMax);
}

void TMultiplot::ApplyScale(bool toAll) {
    // One unreadable field stops the whole change, so no plot is left with half a scale.
    if (PlotCount() == 0 || !HasAllNumbers(ScaleValuePanel)) {
        return;
    }
    // Starts from the current plot's scale, so the numbers of the other kinds are kept. With toAll
    // the whole copy goes to every plot, including those numbers.
    PlotScale scale = data_.plots[currentPlot_].attributes.scale;
    scale.scale_mode = ScaleBy->currentIndex();
    const ScaleKind kind = ScaleKindOf(scale.scale_mode, data_.SeriesCount());
    if (kind == ScaleKind::MinMax) {
        // Accepts the limits in either order: 10 and 2 are stored as 2 and 10, and ShowScaleFields
        // then shows them that way round.
        scale.scale_min = std::min(NumberIn(ScaleMin), NumberIn(ScaleMax));
        scale.scale_max = std::max(NumberIn(ScaleMin), NumberIn(ScaleMax));
    } else if (kind == ScaleKind::Mean) {
        scale.mean_range = NumberIn(ScaleByValue);
    } else if (kind == ScaleKind::Nominal) {
        scale.nominal_range = NumberIn(ScaleByValue);
    }
    for (int plot = 0; plot < PlotCount(); ++plot) {
        if (toAll || plot == currentPlot_) {
            data_.plots[plot].attributes.scale = scale;
            RedrawPlot(plot);
        }
    }
    ShowScaleFields();
}

void TMultiplot::ShowPlotSeries(int plot) {
    const std::vector<int> &drawn = data_.plots[plot].attributes.series;
    for (MultiplotSeriesCheckBox *box : seriesBoxes_) {
        // Changes only the tick and not checked_state, which ApplySeries reads; a click on a box
        // refreshes that for all boxes.
        box->setChecked(std::ranges::count(drawn, box->series_index) > 0);
    }
}

void TMultiplot::SeriesCheckBoxClick(const MultiplotSeriesCheckBox &box) {
    PlotBox->setFocus();
    if (PlotCount() == 0) {
        return;
    }
    for (MultiplotSeriesCheckBox *each : seriesBoxes_) {
        each->checked_state = each->isChecked();
    }
    single_plot_parms_struct &plot = data_.plots[currentPlot_];
    if (box.isChecked()) {
        // The history keeps its length and must not be empty: the oldest entry goes and the series
        // active until now moves to the front. With history 2, 0 and series 1 active, ticking 3
        // makes 3 active and leaves 1, 2.
        plot.active_history.pop_back();
        plot.active_history.insert(plot.active_history.begin(), std::exchange(plot.active_series, box.series_index));
    } else if (box.series_index == plot.active_series) {
        // Unticking the active series goes back to the one that was active before it.
        plot.active_series = plot.active_history.front();
    }
    ApplySeries(false);
    RefreshOverlayKey();
}

void TMultiplot::ActivateSeries(const MultiplotSeriesCheckBox &box) {
    // Only a ticked series can become active. Unlike a new tick, this leaves the history alone.
    if (box.isChecked() && PlotCount() > 0) {
        data_.plots[currentPlot_].active_series = box.series_index;
        RedrawPlot(currentPlot_);
        RefreshOverlayKey();
    }
}

void TMultiplot::ApplySeries(bool toAll) {
    if (PlotCount() == 0) {
        return;
    }
    std::vector<int> checked;
    for (const MultiplotSeriesCheckBox *box : seriesBoxes_) {
        if (box->checked_state) {
            checked.push_back(box->series_index);
        }
    }
    for (int plot = 0; plot < PlotCount(); ++plot) {
        if (toAll || plot == currentPlot_) {
            data_.plots[plot].attributes.series = checked;
            // With toAll the other plots also take over the current plot's active series, while
            // their own histories stay as they are.
            data_.plots[plot].active_series = data_.plots[currentPlot_].active_series;
            RedrawPlot(plot);
        }
    }
    ShowPlotSeries(currentPlot_);
}

void TMultiplot::ApplyDerivedView() {
    const TWaitCursor wait;
    // Must come before the calls to Options, which hand this order on to the fit.
    polyOrder_ = DPolyOrderUpDown->value();
    for (const auto &panel : panels_) {
        panel->Plot().FitValues(Options());
    }
    RedrawVisiblePlots();
}

void TMultiplot::ChooseComparison() {
    TListDialog dialog(this, "Comparison Plot", data_.plot_names, currentPlot_);
    if (dialog.exec() == QDialog::Accepted) {
        const TWaitCursor wait;
        data_.comparison_partners[currentPlot_] = dialog.SelectedIndex;
        // The partner has changed, so the values are fitted again before drawing. The current plot
        // must be on the page here.
        PanelOf(currentPlot_)->Plot().FitValues(Options());
        RedrawPlot(currentPlot_);
    }
}

void TMultiplot::ChooseOverlays() {
    if (PlotCount() == 0) {
        return;
    }
    const std::string most = std::to_string(MaxPlotOverlays);
    std::vector<int> &overlays = data_.overlay_lists[currentPlot_];
    // A full list has to be emptied before more can be chosen. This takes effect at once, so the
    // old overlays stay deleted even if the next dialog is cancelled.
    if (std::ssize(overlays) >= MaxPlotOverlays) {
        if (ShowInformationBox("Maximum " + most + " overlays allowed\n\nDelete current overlays?",
                               App::MessageButtons::YesNo) != App::MessageResult::Yes) {
            return;
        }
        overlays.clear();
        RedrawPlot(currentPlot_);
        RefreshOverlayKey();
    }
    TListDialog dialog(this, "Overlay Plots (max " + most + ")", data_.plot_names, currentPlot_,
                       TListDialog::Choice::Several);
    if (dialog.exec() != QDialog::Accepted) {
        return;
    }
    for (const int plot : dialog.SelectedIndices) {
        // Duplicates and plots beyond the maximum are dropped without a message: with two places
        // free and three new plots selected, the first two are added.
        if (std::ssize(overlays) < MaxPlotOverlays && std::ranges::count(overlays, plot) == 0) {
            overlays.push_back(plot);
        }
    }
    RedrawPlot(currentPlot_);
    ShowOverlayKey();
}

void TMultiplot::ShowOverlayKey() {
    if (PlotCount() == 0) {
        return;
    }
    // A legend that has been closed is replaced by a new one, while one still showing is used
    // again.
    if (!legend_ || legend_->isHidden()) {
        legend_ = new TPlotLegend(this);
    }
    RefreshOverlayKey();
    legend_->show();
    // Returns the keyboard to the main window, so the keys go on moving through the plots.
    activateWindow();
}

// Does nothing until a legend exists, so callers need not check.
void TMultiplot::RefreshOverlayKey() {
    if (legend_) {
        legend_->UpdateLegend(currentPlot_, data_.overlay_lists[currentPlot_], data_.plot_names,
                              palette_.series[data_.plots[currentPlot_].active_series]);
    }
}

void TMultiplot::ResetEdits() {
    if (PlotPanel *panel = PanelOf(currentPlot_)) {
        // The exchange removes the partner and tells whether there was one. Only then are the
        // values fitted again; dropping overlays needs just a redraw.
        const bool wasCompared = std::exchange(data_.comparison_partners[currentPlot_], -1) >= 0;
        data_.overlay_lists[currentPlot_].clear();
        if (wasCompared) {
            panel->Plot().FitValues(Options());
        }
        RedrawPlot(currentPlot_);
        RefreshOverlayKey();
    }
}

void TMultiplot::ShowDataTable() {
    if (PlotCount() == 0) {
        return;
    }
    const TWaitCursor wait;
    auto *table = new TDataTable(this, View().MakePlot(currentPlot_));
    // Lines up the right edges. QRect::right() is one less than left plus width, hence the 1: a
    // window at 100 that is 800 wide and a table of 300 give x = 600.
    table->move(frameGeometry().right() + 1 - table->width(), PlotBox->mapToGlobal(QPoint()).y());
    KeepFormInWorkArea(table);
    table->show();
    // Scrolls to the point last shown in the readouts; an empty field reads as 0 and gives the
    // first row.
    table->ScrollToPoint(Info5->text().toInt());
}

void TMultiplot::ChooseColour(App::Colour &colour) {
    // Opens with the colour chosen last time, not with the one about to be changed. Cancelling
    // returns an invalid colour and changes nothing.
    const QColor chosen = QColorDialog::getColor(ToQColor(lastChosenColour_), this);
    if (chosen.isValid()) {
        colour = lastChosenColour_ = FromQColor(chosen);
        ApplyPalette();
    }
}

// Call after any change to palette_. The boxes, the background, the plots and the legend take
// their colours separately, so each has to be refreshed; the background is filled in eventFilter
// when the box repaints.
void TMultiplot::ApplyPalette() {
    for (MultiplotSeriesCheckBox *box : seriesBoxes_) {
        box->SetColour(palette_.series[box->series_index]);
    }
    PlotBox->update();
    RedrawVisiblePlots();
    RefreshOverlayKey();
}
