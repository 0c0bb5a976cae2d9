/*
 * Shows a summary table in a QTableView and hides the view when there is nothing to show. Update
 * moves the table into the model, its one keeper, from which Table and FitColumns read it back.
 * The view's columns are shifted by one against the table's: table column 0 becomes the vertical
 * header, and its heading goes into a label laid over the corner.
 */
#include "qc_gui/results/results_grid_mediator.h"

#include "gui/base/text.h"

#include <QAbstractTableModel>
#include <QHeaderView>
#include <QLabel>
#include <QTableView>

namespace Gui {

/// The first column of the table is the grid's row header, which stands still while the figures scroll.
class QCResultsGridMediator::Model : public QAbstractTableModel {
  public:
    using QAbstractTableModel::QAbstractTableModel;

    const Domain::QCSummaryTable &Table() const { return table_; }
    void SetTable(Domain::QCSummaryTable table) {
        // The view drops its old counts and indexes at a reset, so the table may change size only
        // between these two calls.
        beginResetModel();
        table_ = std::move(table);
        endResetModel();
    }

    int rowCount(const QModelIndex & = {}) const override { return static_cast<int>(table_.rows.size()); }
    int columnCount(const QModelIndex & = {}) const override {
        // Four headings make three columns. Without headings the difference is -1, which the view
        // must not get.
        return std::max(static_cast<int>(table_.headings.size()) - 1, 0);
    }

    QVariant data(const QModelIndex &index, int role) const override {
        if (role == Qt::DisplayRole) {
            return q(table_.rows[index.row()][index.column() + 1]);
        }
        if (role == Qt::TextAlignmentRole) {
            return static_cast<int>(Qt::AlignRight | Qt::AlignVCenter);
        }
        return role == Qt::FontRole ? FontOfRow(index.row()) : QVariant();
    }

    QVariant headerData(int section, Qt::Orientation orientation, int role) const override {
        const bool isRow = orientation == Qt::Vertical;
        // Guards the indexing below, which has no check of its own.
        if (section < 0 || section >= (isRow ? rowCount() : columnCount())) {
            return {};
        }
        if (role == Qt::DisplayRole) {
            return q(isRow ? table_.rows[section].front() : table_.headings[section + 1]);
        }
        return isRow && role == Qt::FontRole ? FontOfRow(section) : QVariant();
    }

  private:
    QVariant FontOfRow(int row) const {
        // Footer rows are the last ones. With 10 rows and 3 of them footers, rows 7 to 9 would be
        // bold.
        if (row < rowCount() - Domain::QCSummaryTable::FooterRows) {
            return {};
        }
        QFont font;
        font.setBold(true);
        return font;
    }

    Domain::QCSummaryTable table_;
};

QCResultsGridMediator::QCResultsGridMediator(QTableView *grid) : grid_(grid), model_(new Model(grid)) {
    grid_->setModel(model_);
    grid_->setEditTriggers(QAbstractItemView::NoEditTriggers);
    grid_->setAlternatingRowColors(true);
    grid_->setWordWrap(false);
    grid_->setTabKeyNavigation(false);
    grid_->setHorizontalScrollMode(QAbstractItemView::ScrollPerPixel);
    grid_->horizontalHeader()->setHighlightSections(false);
    QHeaderView *names = grid_->verticalHeader();
    names->setHighlightSections(false);
    names->setSectionResizeMode(QHeaderView::Fixed);
    names->setMinimumSectionSize(0);
    names->setDefaultSectionSize(grid_->fontMetrics().height() + 6);

    corner_ = new QLabel(grid_);
    corner_->setIndent(4);
    corner_->setAttribute(Qt::WA_TransparentForMouseEvents);
    // Keeps the label over the corner, inside the frame, whenever the headers change size. The
    // lambda holds the widgets and not the mediator, and the connection ends with the label.
    QObject::connect(names, &QHeaderView::geometriesChanged, corner_, [grid, corner = corner_] {
        corner->setGeometry(grid->frameWidth(), grid->frameWidth(), grid->verticalHeader()->width(),
                            grid->horizontalHeader()->height());
    });
    grid_->hide();
}

bool QCResultsGridMediator::Update(Domain::QCSummaryTable table) {
    // Has to be asked before the table is moved away.
    const bool filled = !table.IsEmpty();
    model_->SetTable(std::move(table));
    if (filled) {
        corner_->setText(q(Table().headings.front()));
        FitColumns();
    }
    grid_->setVisible(filled);
    return filled;
}

const Domain::QCSummaryTable &QCResultsGridMediator::Table() const { return model_->Table(); }

/// Measures one text a column: all digits are equally wide.
void QCResultsGridMediator::FitColumns() {
    constexpr int Margin = 16;
    QFont bold = grid_->font();
    bold.setBold(true);
    const Domain::QCSummaryTable &table = Table();
    for (int column = 0; column < std::ssize(table.headings); ++column) {
        std::string_view longest;
        for (const std::vector<std::string> &row : table.rows) {
            if (row[column].size() > longest.size()) {
                longest = row[column];
            }
        }
        // Cells are measured in bold because the longest text may stand in a footer row. A cell of
        // 70 pixels under a heading of 90 gives 16 + 90 = 106.
        const int width = Margin + std::max(QFontMetrics(bold).horizontalAdvance(q(longest)),
                                            grid_->fontMetrics().horizontalAdvance(q(table.headings[column])));
        if (column == 0) {
            grid_->verticalHeader()->setMinimumWidth(width);
        } else {
            grid_->setColumnWidth(column - 1, width);
        }
    }
}

} // namespace Gui
