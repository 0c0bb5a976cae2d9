#pragma once

#include <memory>
#include <string>

#include <QWidget>

class QMenu;
class QTableView;

namespace Gui {
class SinglePlot;
}

/// The values of a plot as they are shown, a row for each point, to copy or save. Deletes itself when it is closed.
class TDataTable : public QWidget {
    Q_OBJECT

  public:
    /// The plot has been prepared, and its data lives as long as the owner.
    TDataTable(QWidget *owner, std::unique_ptr<Gui::SinglePlot> plot);

    void ScrollToPoint(int point);
    /// The selected cells, with tabs between them.
    void Copy();
    void SaveFile();

    QTableView *Grid;
    QMenu *PopupMenu;

  private:
    std::string Cell(int row, int place) const;
    void Save(const std::string &fileName, char separator) const;
};
