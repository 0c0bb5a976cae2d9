#pragma once

#include "gui/controls/colour_selection_set.h"

#include <QDialog>

class QPushButton;

namespace App {
struct TarvomiQCSettings;
}

namespace Gui {

/// The five colours of the QC map.
class TQCMapPlotOptionsForm : public QDialog {
  public:
    TQCMapPlotOptionsForm(QWidget *owner, const App::TarvomiQCSettings &settings);

    /// With the custom colours.
    void ApplyTo(App::TarvomiQCSettings &settings) const;

    QPushButton *ResetDefaultsButton;

  private:
    ColourSelectionSet colours_;
};

} // namespace Gui
