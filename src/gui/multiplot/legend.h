#pragma once

#include "foundation/app_types.h"

#include <string>
#include <vector>

#include <QWidget>

class QListWidget;

/// "Overlay Key": a plot and its overlays with their colours. Deletes itself when it is closed.
class TPlotLegend : public QWidget {
    Q_OBJECT

  public:
    explicit TPlotLegend(QWidget *owner);

    /// The colour is that of a plot without overlays.
    void UpdateLegend(int plot, const std::vector<int> &overlays, const std::vector<std::string> &plotNames,
                      App::Colour colour);

    QListWidget *List;
};
