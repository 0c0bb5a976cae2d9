#pragma once

#include "gui/multiplot/page_layout.h"

#include <QDialog>

class QLineEdit;
class QListWidget;
class QRadioButton;
class QSpinBox;

/// "Print Plots": which plots, how many on a page, and under what title. Keeps title and layout for its next use.
class TPrintPlot : public QDialog {
    Q_OBJECT

  public:
    explicit TPrintPlot(QWidget *owner);

    /// Begins with all plots chosen. False for Cancel.
    bool Ask(const QString &defaultTitle, const std::vector<std::string> &plotNames);
    Gui::PlotPages Pages() const;

    QLineEdit *PlotTitle;
    QListWidget *ListBox;
    QRadioButton *Portrait;
    QRadioButton *Landscape;
    QSpinBox *Rows;
    QSpinBox *Cols;
};
