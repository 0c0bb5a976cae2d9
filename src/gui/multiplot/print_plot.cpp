/*
 * Builds the print dialog once and lets `Ask()` run it any number of times. `Ask()` refills the
 * list and waits for the user; after it returns true, `Pages()` reads the choice straight from the
 * widgets. Orientation isn't part of that result: it is read from the radio buttons.
 */
#include "gui/multiplot/print_plot.h"

#include "gui/base/named.h"
#include "gui/base/ok_cancel.h"
#include "gui/base/text.h"
#include "gui/multiplot/plot_list.h"

#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QRadioButton>
#include <QSpinBox>

using Gui::Named;

TPrintPlot::TPrintPlot(QWidget *owner)
    : QDialog(owner), PlotTitle(Named<QLineEdit>("PlotTitle")), ListBox(Named<QListWidget>("ListBox")),
      Portrait(Named<QRadioButton>("Portrait", "Portrait")), Landscape(Named<QRadioButton>("Landscape", "Landscape")),
      Rows(Named<QSpinBox>("Rows")), Cols(Named<QSpinBox>("Cols")) {
    setObjectName("PrintPlot");
    setWindowTitle("Print Plots");
    ListBox->setSelectionMode(QAbstractItemView::ExtendedSelection);
    ListBox->setToolTip("<Ctrl>+A to select all");
    Portrait->setChecked(true);
    // A spin box starts at 0, so the range also moves both to 1, and no page can have zero rows or
    // columns.
    Rows->setRange(1, 10);
    Cols->setRange(1, 10);

    auto *orientation = Named<QGroupBox>("OrientationRadioGroup", "Orientation");
    auto *choices = new QHBoxLayout(orientation);
    choices->addWidget(Portrait);
    choices->addWidget(Landscape);
    auto *grid = new QGridLayout(this);
    grid->addWidget(new QLabel("Title:"), 0, 0, 1, 4);
    grid->addWidget(PlotTitle, 1, 0, 1, 4);
    grid->addWidget(new QLabel("Plots:"), 2, 0, 1, 4);
    grid->addWidget(ListBox, 3, 0, 1, 4);
    grid->addWidget(orientation, 4, 0, 1, 4);
    grid->addWidget(new QLabel("No. Rows:"), 5, 0);
    grid->addWidget(Rows, 5, 1);
    grid->addWidget(new QLabel("No. Columns:"), 5, 2, Qt::AlignRight);
    grid->addWidget(Cols, 5, 3);
    grid->addWidget(Gui::MakeOkCancel(this), 6, 0, 1, 4);
    resize(340, 440);
}

bool TPrintPlot::Ask(const QString &defaultTitle, const std::vector<std::string> &plotNames) {
    // A title from an earlier use stays; only an emptied one gets the default again.
    if (PlotTitle->text().isEmpty()) {
        PlotTitle->setText(defaultTitle);
    }
    Gui::FillList(*ListBox, plotNames);
    // Comes after the filling, so that it reaches the new rows, and relies on the extended
    // selection mode.
    ListBox->selectAll();
    PlotTitle->setFocus();
    return exec() == Accepted;
}

Gui::PlotPages TPrintPlot::Pages() const {
    // With rows 0 and 2 selected, the list is {0, 2}; with nothing selected it is empty.
    return {s(PlotTitle->text()), Gui::SelectedRows(*ListBox), Rows->value(), Cols->value()};
}
