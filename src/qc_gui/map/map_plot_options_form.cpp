/*
 * Lets the user change the map's colours and hands them back on request. One table drives both
 * directions: the constructor makes a button for each row and registers it in the colour set under
 * the row's index, and `ApplyTo` reads the colours back by that index. The settings given to the
 * constructor are only read, so they change when the owner calls `ApplyTo` and not before.
 */
#include "qc_gui/map/map_plot_options_form.h"

#include "gui/base/named.h"
#include "gui/base/ok_cancel.h"
#include "gui/controls/colour_button.h"
#include "project/tarvomi_settings.h"

#include <QBoxLayout>
#include <QFormLayout>
#include <QGroupBox>
#include <QPushButton>

namespace Gui {

namespace {

using Settings = App::TarvomiQCSettings;

// A row's position is its id in `colours_`. Both loops run over the table, so a new row is picked
// up by each of them.
constexpr struct {
    const char *name;
    const char *label;
    App::Colour Settings::*colour;
} Selectors[] = {
    {"BackgroundColour", "Background:", &Settings::MapBackgroundColour},
    {"PreplotLineColour", "Preplot lines:", &Settings::MapPreplotLinesColour},
    {"PostplotLineColour", "Postplot lines:", &Settings::MapPostplotLinesColour},
    {"AttributeFromColour", "Attribute from:", &Settings::MapAttributeColourStart},
    {"AttributeToColour", "Attribute to:", &Settings::MapAttributeColourEnd},
};

} // namespace

TQCMapPlotOptionsForm::TQCMapPlotOptionsForm(QWidget *owner, const Settings &settings)
    : QDialog(owner), ResetDefaultsButton(Named<QPushButton>("ResetDefaultsButton", "Reset to defaults")),
      colours_(settings.MapCustomColours) {
    setWindowTitle("QC Map Plot Options");
    auto *group = Named<QGroupBox>("PlotColoursGroupBox", "Colour Key");
    auto *form = new QFormLayout(group);
    const Settings defaults;
    for (int id = 0; id < std::ssize(Selectors); ++id) {
        auto *button = Named<ColourButton>(Selectors[id].name);
        form->addRow(Selectors[id].label, button);
        colours_.AddSelector(button, settings.*Selectors[id].colour, defaults.*Selectors[id].colour, id);
        // The id is captured by value, as the loop variable is gone by the time of a click.
        connect(ResetDefaultsButton, &QPushButton::clicked, this, [this, id] { colours_.ResetColour(id); });
    }
    // Push buttons in a dialog are auto-default in Qt, so Enter could otherwise reset the colours.
    ResetDefaultsButton->setAutoDefault(false);
    form->addRow(ResetDefaultsButton);
    auto *column = new QVBoxLayout(this);
    column->addWidget(group);
    column->addWidget(MakeOkCancel(this));
    resize(280, sizeHint().height());
}

void TQCMapPlotOptionsForm::ApplyTo(Settings &settings) const {
    for (int id = 0; id < std::ssize(Selectors); ++id) {
        settings.*Selectors[id].colour = colours_.GetColour(id);
    }
    settings.MapCustomColours = colours_.GetCustomColours();
}

} // namespace Gui
