/*
 * Lists a plot and its overlays, one row each with a colour swatch and a name. The constructor
 * makes an empty tool window over its owner; `UpdateLegend` fills the list afresh and fits the
 * window to it, so it can be called again after a change.
 */
#include "gui/multiplot/legend.h"

#include "gui/base/forms.h"
#include "gui/base/named.h"
#include "gui/base/text.h"
#include "gui/multiplot/palette.h"
#include "gui/multiplot/series_check_box.h"

#include <QListWidget>
#include <QVBoxLayout>

TPlotLegend::TPlotLegend(QWidget *owner) : QWidget(owner, Qt::Tool), List(Gui::Named<QListWidget>("List")) {
    setObjectName("PlotLegend");
    setWindowTitle("Overlay Key");
    setAttribute(Qt::WA_DeleteOnClose);
    setAttribute(Qt::WA_ShowWithoutActivating);
    List->setIconSize({22, 22});
    List->setSpacing(1);
    List->setFrameShape(QFrame::NoFrame);
    List->setSelectionMode(QAbstractItemView::NoSelection);
    List->setFocusPolicy(Qt::NoFocus);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(List);
    resize(155, 188);
    Gui::CentreFormOver(this, owner, 0, 0);
}

void TPlotLegend::UpdateLegend(int plot, const std::vector<int> &overlays, const std::vector<std::string> &plotNames,
                               App::Colour colour) {
    const int count = static_cast<int>(overlays.size());
    List->clear();
    // Row 0 is the plot itself and row n is `overlays[n - 1]`, so two overlays give three rows.
    for (int number = 0; number <= count; ++number) {
        new QListWidgetItem(Gui::ColourSwatch(count > 0 ? Gui::OverlayColour(number, count) : colour),
                            q(plotNames[number == 0 ? plot : overlays[number - 1]]), List);
    }
    // Two overlays give a height of 120; the width never falls below 200.
    resize(std::max(List->sizeHintForColumn(0) + 30, 200), 25 * count + 70);
    Gui::KeepFormInWorkArea(this);
}
