/*
 * Decides which plots are on the page, how large they are and which one is current. panels_ holds
 * consecutive plots starting at firstVisiblePlot_, so a plot's slot is its index minus that
 * number. Code that changes the first plot, the plots per screen or the common width must call
 * RebuildVisiblePlots afterwards to bring the panels into line; MakeCurrent then moves the
 * controls to the chosen plot. There are two kinds of zoom: a common width moved by the scroll
 * bar, and the zoom of each plot's own axes, which a rebuild discards.
 */
#include "foundation/text/number_text.h"
#include "gui/base/drawing.h"
#include "gui/multiplot/multiplot.h"
#include "gui/multiplot/plot_panel.h"

#include <algorithm>

#include <QComboBox>
#include <QKeyEvent>
#include <QMenu>
#include <QPainter>
#include <QScrollBar>
#include <QSpinBox>
#include <QToolButton>

using namespace Gui;

// Null for a plot that is not on the page, including negative indices; callers use this as the
// test for being on screen.
PlotPanel *TMultiplot::PanelOf(int plot) const {
    const int slot = plot - firstVisiblePlot_;
    return slot >= 0 && slot < std::ssize(panels_) ? panels_[slot].get() : nullptr;
}

int TMultiplot::UnzoomedPlotWidth() const { return PlotBox->width() - 5; }

int TMultiplot::MaximumPlotWidth() const {
    // Allows five pixels per point, up to 32767, but never less than the visible width: 1000
    // points allow 5000 pixels, while 10 points leave the visible width in force. The product is a
    // double, so a large point count cannot overflow before the limit applies.
    return std::max(static_cast<int>(std::min(5.0 * data_.parms.max_points, 32767.0)), UnzoomedPlotWidth());
}

void TMultiplot::SetPlotWidth(double width, double scrollPosition) {
    zoomedWidth_ = std::min(Utils::SaturatedToInt(width), MaximumPlotWidth());
    RebuildVisiblePlots();
    // Has to follow the rebuild, which sets the bar's range; set earlier, the value would be cut
    // to the old range.
    PlotScrollBar->setValue(Utils::SaturatedToInt(scrollPosition));
}

void TMultiplot::ZoomWidth(bool in) {
    // An unzoomed width is stored as 0, so the visible width serves as the starting size.
    const double width = std::max(zoomedWidth_, UnzoomedPlotWidth());
    const double position = PlotScrollBar->value();
    // With a factor of 2 and 800 pixels right of the margin, the shift is 400, and zooming in at
    // position 100 scrolls to 2 * 100 + 400 = 600.
    const double shift = (PlotBox->width() - SinglePlot::MarginLeft) / zoomFactor_;
    if (in) {
        SetPlotWidth(width * zoomFactor_, position * zoomFactor_ + shift);
    } else {
        SetPlotWidth(width / zoomFactor_, position / zoomFactor_ - shift);
    }
}

/// Panels that stay on the page keep their derived series, but not their zoom.
void TMultiplot::RebuildVisiblePlots() {
    const int visibleWidth = UnzoomedPlotWidth();
    // A width that fits the window counts as not zoomed, so enlarging the window far enough ends
    // the zoom by itself.
    if (zoomedWidth_ <= visibleWidth) {
        zoomedWidth_ = 0;
    }
    const bool zoomed = zoomedWidth_ > 0;
    const int plotWidth = zoomed ? zoomedWidth_ : visibleWidth;
    // At least 1, so a very low window does not give plots without height. Unzoomed, a box 604
    // high with three plots gives 200 each.
    const int plotHeight = std::max((PlotBox->height() - (zoomed ? 20 : 4)) / plotsPerScreen_, 1);
    const int barHeight = PlotScrollBar->sizeHint().height();
    PlotScrollBar->setGeometry(0, PlotBox->height() - barHeight, PlotBox->width(), barHeight);
    // The range is the hidden part: 2000 pixels with 800 visible scroll from 0 to 1200. Unzoomed
    // it is 0 to 0, which also puts the position used by ScrollTo below back to 0.
    PlotScrollBar->setRange(0, plotWidth - visibleWidth);
    PlotScrollBar->setPageStep(visibleWidth);
    PlotScrollBar->setVisible(zoomed);
    ZoomInBtn->setEnabled(plotWidth < MaximumPlotWidth());
    ZoomOutBtn->setEnabled(zoomed);
    ZoomOriginalBtn->setEnabled(zoomed);

    // Shorter than plotsPerScreen_ when there are fewer plots, and empty when there are none.
    std::vector<std::unique_ptr<PlotPanel>> page(std::min(plotsPerScreen_, PlotCount()));
    for (std::unique_ptr<PlotPanel> &panel : panels_) {
        const int slot = panel->Plot().Index() - firstVisiblePlot_;
        if (slot >= 0 && slot < std::ssize(page)) {
            page[slot] = std::move(panel);
        } else {
            // Disconnected first, because the panel lives on until the event loop deletes it and
            // must not report mouse events for a plot that has left the page.
            panel->disconnect(this);
            panel->Retire();
            panel.release()->deleteLater(); // the wheel event that turns the page may be its own
        }
    }
    for (int slot = 0; slot < std::ssize(page); ++slot) {
        // Slots still empty belong to plots that were not on the page before.
        if (!page[slot]) {
            page[slot] = CreatePlotPanel(firstVisiblePlot_ + slot);
        }
        PlotPanel &panel = *page[slot];
        panel.Plot().ZoomOut();
        panel.Plot().PlaceOnScreen(plotWidth, plotHeight, MainMenuViewPlotNames->isChecked());
        panel.HideCursor();
        panel.SetBand({});
        panel.ScrollTo(PlotScrollBar->value());
        panel.Place(slot * plotHeight, visibleWidth, plotHeight);
    }
    // Must come before the redraw, which finds its panels through PanelOf and so through panels_.
    panels_ = std::move(page);
    RedrawVisiblePlots();
}

std::unique_ptr<PlotPanel> TMultiplot::CreatePlotPanel(int plot) {
    auto panel = std::make_unique<PlotPanel>(std::make_unique<SinglePlot>(data_, plot), PlotBox, OrdinatePanel);
    // The handlers capture the plot index and not the slot, so they stay right when a rebuild
    // moves the panel to another slot.
    connect(panel.get(), &PlotPanel::MouseMoved, this, [this, plot](PixelPoint at) { PlotMouseMove(plot, at); });
    connect(panel.get(), &PlotPanel::MousePressed, this,
            [this, plot](Qt::MouseButton button, PixelPoint at) { PlotMouseDown(plot, button, at); });
    connect(panel.get(), &PlotPanel::MouseReleased, this,
            [this, plot](Qt::MouseButton button, PixelPoint at) { PlotMouseUp(plot, button, at); });
    connect(panel.get(), &PlotPanel::MouseLeft, this, [this, plot] { PlotMouseLeave(plot); });
    return panel;
}

void TMultiplot::SelectPlot(int plot) {
    if (plot < 0 || plot >= PlotCount()) {
        return;
    }
    if (plot == currentPlot_ || !PanelOf(plot)) {
        // Moving forward puts the plot in the last slot, otherwise it goes to the top. With four
        // per screen, going from plot 3 to 4 starts the page at 1.
        const int first = plot > currentPlot_ ? plot - plotsPerScreen_ + 1 : plot;
        // The clamp needs plotsPerScreen_ to be no larger than the number of plots, a limit that
        // SetPlotsPerScreen applies.
        firstVisiblePlot_ = std::clamp(first, 0, PlotCount() - plotsPerScreen_);
        // Set before the rebuild, because the redraw marks the panel of currentPlot_ as active.
        // MakeCurrent then sees no change and does not draw again.
        currentPlot_ = plot;
        RebuildVisiblePlots();
    }
    MakeCurrent(plot);
}

/// For a plot on screen; all controls follow it.
void TMultiplot::MakeCurrent(int plot) {
    const int before = std::exchange(currentPlot_, plot);
    pointedPlot_ = plot;
    UpdateNavigationButtons();
    // Without a panel only the index and the navigation buttons change.
    if (!PanelOf(plot)) {
        return;
    }
    if (before != plot) {
        // Both are redrawn, because the active mark moves from one to the other.
        RedrawPlot(before);
        RedrawPlot(plot);
    }
    // Comes before ShowScaleFields, which takes the kind of scale from this box.
    ScaleBy->setCurrentIndex(data_.plots[plot].attributes.scale.scale_mode);
    ShowScaleFields();
    ShowPlotSeries(plot);
    ShowPlotInfo(plot);
    RefreshOverlayKey();
    if (plotList_) {
        plotList_->SetItemIndex(plot);
    }
}

void TMultiplot::SetPlotsPerScreen(int count) {
    // Keeps the number asked for, even when there are too few plots to fill it; the number in use
    // is limited separately below.
    wantedPlotsPerScreen_ = std::clamp(count, 1, MostPlotsPerScreen);
    count = std::clamp(std::min(count, PlotCount()), 1, MostPlotsPerScreen);
    MainMenuViewPlotsPerScreen->actions().at(count - 1)->setChecked(true);
    if (count == plotsPerScreen_ && !panels_.empty()) {
        return;
    }
    plotsPerScreen_ = count;
    // Moves the page forward just far enough to keep the current plot on it: with plot 5 current
    // and four per screen, it starts at 2 or later. The next line stops it from running past the
    // last plot.
    firstVisiblePlot_ = std::max(firstVisiblePlot_, currentPlot_ - count + 1);
    firstVisiblePlot_ = std::max(std::min(firstVisiblePlot_, PlotCount() - count), 0);
    RebuildVisiblePlots();
    MakeCurrent(currentPlot_);
}

void TMultiplot::PageUp() { SelectPlot(std::max(firstVisiblePlot_ - plotsPerScreen_, 0)); }

// Picks the last plot of the next page, which SelectPlot puts in the bottom slot. With four per
// screen starting at 4, 20 plots give plot 11 and a page of 8 to 11; with 10 plots it is plot 9
// and a page of 6 to 9.
void TMultiplot::PageDown() { SelectPlot(std::min(firstVisiblePlot_ + 2 * plotsPerScreen_, PlotCount()) - 1); }

void TMultiplot::UpdateNavigationButtons() {
    const bool hasPages = PlotCount() > plotsPerScreen_;
    UpBtn->setEnabled(currentPlot_ > 0);
    DownBtn->setEnabled(currentPlot_ < PlotCount() - 1);
    PageUpBtn->setEnabled(UpBtn->isEnabled() && hasPages);
    PageDownBtn->setEnabled(DownBtn->isEnabled() && hasPages);
}

void TMultiplot::keyPressEvent(QKeyEvent *event) {
    // Keys turn plots only when the plot area or nothing has the focus, so arrows in an edit field
    // do not change the plot.
    if (!focusWidget() || focusWidget() == PlotBox) {
        HandleKey(event->key());
    }
    QMainWindow::keyPressEvent(event);
}

// Clicking a disabled button does nothing, so the arrow and page keys need no check at either end.
// Home and End have no button of their own and ask for the state themselves.
void TMultiplot::HandleKey(int key) {
    if (key == Qt::Key_Left || key == Qt::Key_Up) {
        UpBtn->click();
    } else if (key == Qt::Key_Right || key == Qt::Key_Down) {
        DownBtn->click();
    } else if (key == Qt::Key_PageUp) {
        PageUpBtn->click();
    } else if (key == Qt::Key_PageDown) {
        PageDownBtn->click();
    } else if (key == Qt::Key_Home && UpBtn->isEnabled()) {
        SelectPlot(0);
    } else if (key == Qt::Key_End && DownBtn->isEnabled()) {
        SelectPlot(PlotCount() - 1);
    }
}

void TMultiplot::wheelEvent(QWheelEvent *event) {
    event->accept();
    const int steps = wheel_.Add(event->angleDelta().y());
    const bool up = steps > 0;
    const bool x = event->modifiers().testFlag(Qt::ControlModifier);
    const bool y = event->modifiers().testFlag(Qt::ShiftModifier);
    // The wheel does nothing while a mouse button is down, so it cannot rescale a plot during a
    // band drag.
    if (event->buttons() != Qt::NoButton || event->modifiers().testFlag(Qt::AltModifier)) {
        return;
    }
    for (int step = 0; step < std::abs(steps); ++step) {
        if (x || y) {
            // Ctrl alone zooms x, Shift alone zooms y, and both together zoom both axes.
            const AxisAction in = !y ? AxisAction::ZoomInX : !x ? AxisAction::ZoomInY : AxisAction::ZoomIn;
            const AxisAction out = !y ? AxisAction::ZoomOutX : !x ? AxisAction::ZoomOutY : AxisAction::ZoomOut;
            WheelZoomPlot(up ? in : out, event->globalPosition());
        } else if (QToolButton *button = up ? UpBtn : DownBtn; MainMenuOptionsMouseWheelPlotUpDown->isChecked()) {
            // PageUp and PageDown are called directly, so that branch tests the button, while
            // click makes the test itself. The test is repeated for each step and stops at the
            // first or last plot.
            button->click();
        } else if (button->isEnabled()) {
            up ? PageUp() : PageDown();
        }
    }
}

bool TMultiplot::eventFilter(QObject *watched, QEvent *event) {
    if (event->type() == QEvent::Resize && watched == PlotBox) {
        RebuildVisiblePlots();
    } else if (event->type() == QEvent::Paint && watched == PlotBox) {
        // Fills the area behind the panels with the palette's background, before the box handles
        // the event itself.
        QPainter(PlotBox).fillRect(PlotBox->rect(), ToQColor(palette_.background));
    } else if (event->type() == QEvent::MouseButtonRelease && watched == DPolyOrderUpDown) {
        PlotBox->setFocus();
        if (PolyDeltaBtn->isChecked()) {
            ApplyDerivedView();
        }
    }
    return QMainWindow::eventFilter(watched, event);
}

void TMultiplot::ZoomOrPanPlot(AxisAction action) {
    if (PlotPanel *panel = PanelOf(currentPlot_)) {
        panel->Plot().ZoomOrPan(action);
        RedrawPlot(currentPlot_);
    }
}

void TMultiplot::WheelZoomPlot(AxisAction action, QPointF onScreen) {
    for (const auto &panel : panels_) {
        // Only the height is compared, so the wheel also works beside a plot. If no panel matches,
        // the plot last pointed at is used.
        if (const double y = panel->mapFromGlobal(onScreen).y(); y >= 0 && y < panel->height()) {
            pointedPlot_ = panel->Plot().Index();
        }
    }
    if (PlotPanel *panel = PanelOf(pointedPlot_)) {
        panel->Plot().WheelZoom(action, panel->ToPlot(panel->mapFromGlobal(onScreen)));
        RedrawPlot(pointedPlot_);
        // RedrawPlot updates the info fields only for the current plot, and the one under the
        // wheel may be another.
        ShowPlotInfo(pointedPlot_);
    }
}

void TMultiplot::ZoomOutPlot() {
    if (PlotPanel *panel = PanelOf(currentPlot_)) {
        panel->Plot().ZoomOut();
        RedrawPlot(currentPlot_);
    }
}
