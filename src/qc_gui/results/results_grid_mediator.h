#pragma once

#include "qc/view/summary_table.h"

class QLabel;
class QTableView;

namespace Gui {

/// Makes a plain table view the summary grid of a line. The window's worker reads what it shows:
///     QCResultsGridMediator summary_{OffsetsGrid};
///     PlotButton->setEnabled(summary_.Update(table)); // from Domain::ReadSummaryTable
class QCResultsGridMediator {
  public:
    /// Hides the grid, which stays the caller's.
    explicit QCResultsGridMediator(QTableView *grid);
    QCResultsGridMediator(const QCResultsGridMediator &) = delete;
    QCResultsGridMediator &operator=(const QCResultsGridMediator &) = delete;

    /// True when the grid is filled and shown; an empty table hides it.
    bool Update(Domain::QCSummaryTable table);
    void Clear() { Update({}); }
    const Domain::QCSummaryTable &Table() const;

  private:
    class Model;

    void FitColumns();

    QTableView *grid_;
    Model *model_;   ///< the grid's
    QLabel *corner_; ///< heads the names of the rows
};

} // namespace Gui
