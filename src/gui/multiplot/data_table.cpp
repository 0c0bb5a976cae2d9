/*
 * Shows the points of one plot in a grid and copies or saves what the grid shows. The model owns
 * the plot and formats a cell each time the view asks for it, so no table of texts is kept. Copy
 * and Save both read through Cell, by a column's place on screen, so their output follows the
 * columns as the user has moved them. SaveFile settles the name and the separator before Save
 * writes.
 */
#include "gui/multiplot/data_table.h"

#include "foundation/files/safe_file.h"
#include "gui/base/file_dialogs.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/text.h"
#include "gui/base/wait_cursor.h"
#include "gui/multiplot/csv_export.h"

#include <set>

#include <QApplication>
#include <QClipboard>
#include <QFileDialog>
#include <QHeaderView>
#include <QMenu>
#include <QStyle>
#include <QTableView>
#include <QVBoxLayout>

namespace {

// Columns 0 and 1 hold the point's index and its x, so series n is in column n + 2.
constexpr int FirstSeriesColumn = 2;

class PointsModel : public QAbstractTableModel {
  public:
    PointsModel(std::unique_ptr<Gui::SinglePlot> plot, QObject *parent)
        : QAbstractTableModel(parent), plot_(std::move(plot)) {
        const Gui::MultiplotData &data = plot_->Data();
        headers_ = {"Point", plot_->Options().xIsTime ? "Secs" : q(Gui::XColumnName(data.parms.x_label))};
        for (const std::string &name : data.series_names) {
            // With a single series the plot's name heads the column; otherwise each series has its
            // own.
            const std::string &shown = data.SeriesCount() == 1 ? data.plot_names[plot_->Index()] : name;
            headers_.append(q(plot_->Options().derived.NameOf(shown)));
        }
    }

    int rowCount(const QModelIndex &) const override { return plot_->Points().Count(); }
    int columnCount(const QModelIndex &) const override { return static_cast<int>(headers_.size()); }
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override {
        return orientation == Qt::Horizontal && role == Qt::DisplayRole ? headers_.value(section) : QVariant();
    }
    QVariant data(const QModelIndex &index, int role) const override {
        switch (role) {
        case Qt::DisplayRole:
            return q(Text(index.row(), index.column()));
        case Qt::TextAlignmentRole:
            return static_cast<int>(Qt::AlignRight | Qt::AlignVCenter);
        case Qt::BackgroundRole:
            return index.column() == 0 ? QApplication::palette().window() : QVariant();
        default:
            return {};
        }
    }

  private:
    std::string Text(int point, int column) const {
        if (column == 0) {
            return std::to_string(point);
        }
        if (column < FirstSeriesColumn) {
            return plot_->Options().xIsTime ? Gui::TimeText(*plot_, point) : Gui::ShotText(*plot_, point);
        }
        const Gui::PlotPoints &points = plot_->Points();
        // A point below AcceptedPoint keeps its row with blank values. Rows and point indices thus
        // stay equal, which ScrollToPoint relies on.
        return points.states[point] < Gui::AcceptedPoint
                   ? ""
                   : plot_->ValueText(points.series[column - FirstSeriesColumn][point]);
    }

    std::unique_ptr<Gui::SinglePlot> plot_;
    QStringList headers_;
};

// Plot A with partner B and the derived name D gives "A - B (D)". A negative partner means none,
// and with acc set the part in brackets is left out.
std::string CaptionOf(const Gui::SinglePlot &plot) {
    const Gui::MultiplotData &data = plot.Data();
    const int partner = data.comparison_partners[plot.Index()];
    const Gui::DerivedFlags &derived = plot.Options().derived;
    return data.plot_names[plot.Index()] + (partner < 0 ? "" : " - " + data.plot_names[partner]) +
           (derived.Name().empty() || derived.acc ? "" : " (" + derived.Name() + ")");
}

} // namespace

TDataTable::TDataTable(QWidget *owner, std::unique_ptr<Gui::SinglePlot> plot)
    : QWidget(owner, Qt::Tool), Grid(Gui::Named<QTableView>("Grid")), PopupMenu(Gui::Named<QMenu>("PopupMenu", this)) {
    setObjectName("DataTable");
    // The caption has to be read before the plot moves into the model.
    setWindowTitle(q(CaptionOf(*plot)));
    setAttribute(Qt::WA_DeleteOnClose);
    // The view does not own its model; as a child of the window it is deleted with it.
    Grid->setModel(new PointsModel(std::move(plot), this));
    Grid->setSelectionMode(QAbstractItemView::ContiguousSelection);
    Grid->setWordWrap(false);
    Grid->verticalHeader()->hide();
    Grid->verticalHeader()->setMinimumSectionSize(1);
    Grid->verticalHeader()->setDefaultSectionSize(fontMetrics().height() + 3);
    QHeaderView *header = Grid->horizontalHeader();
    header->setSectionsMovable(true);
    header->setHighlightSections(false);
    // Limits the measuring below to about 200 rows, so it has to come before the loop. A wider
    // text further down does not count.
    header->setResizeContentsPrecision(200);
    for (int column = 0; column < header->count(); ++column) {
        Grid->resizeColumnToContents(column);
        // Contents of 40 pixels give the minimum of 60, contents of 55 give 67.
        Grid->setColumnWidth(column, std::max(Grid->columnWidth(column) + 12, 60));
    }
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(Grid);
    resize(header->length() + style()->pixelMetric(QStyle::PM_ScrollBarExtent) + 4, 355);

    QAction *copy = PopupMenu->addAction("Copy", this, &TDataTable::Copy);
    copy->setShortcuts({Qt::CTRL | Qt::Key_C, Qt::CTRL | Qt::Key_Insert});
    // The window needs the action as well: the menu alone would not serve the shortcuts while it
    // is closed.
    addAction(copy);
    PopupMenu->addSeparator();
    PopupMenu->addAction("Save Table to File", this, &TDataTable::SaveFile);
    PopupMenu->addAction("Apply Edits")->setEnabled(false);
    PopupMenu->addAction("Close", this, &QWidget::close);
    setContextMenuPolicy(Qt::CustomContextMenu);
    connect(this, &QWidget::customContextMenuRequested, [this](QPoint at) { PopupMenu->popup(mapToGlobal(at)); });
}

void TDataTable::ScrollToPoint(int point) {
    // A point out of range gives an invalid index, and the view stays where it is.
    Grid->scrollTo(Grid->model()->index(point, 0), QAbstractItemView::PositionAtTop);
}

/// Row -1 is the header; the place is where the user has moved the column.
std::string TDataTable::Cell(int row, int place) const {
    const int column = Grid->horizontalHeader()->logicalIndex(place);
    const QAbstractItemModel &model = *Grid->model();
    return s((row < 0 ? model.headerData(column, Qt::Horizontal) : model.index(row, column).data()).toString());
}

void TDataTable::Copy() {
    const TWaitCursor wait;
    const QItemSelection selection = Grid->selectionModel()->selection();
    if (selection.isEmpty()) {
        return;
    }
    // Moved columns can split one block on screen into several ranges. With columns shown in the
    // order 0, 2, 1, 3, selecting the first two places gives the ranges 0 and 2, which become
    // places 0 and 1. The set sorts them and drops duplicates.
    std::set<int> places;
    int top = selection.first().top();
    int bottom = top;
    for (const QItemSelectionRange &range : selection) {
        top = std::min(top, range.top());
        bottom = std::max(bottom, range.bottom());
        for (int column = range.left(); column <= range.right(); ++column) {
            places.insert(Grid->horizontalHeader()->visualIndex(column));
        }
    }
    std::string text;
    for (int row = top; row <= bottom; ++row) {
        for (const int place : places) {
            text += Cell(row, place) + (place == *places.rbegin() ? "\r\n" : "\t");
        }
    }
    QApplication::clipboard()->setText(q(text));
}

void TDataTable::SaveFile() {
    QFileDialog dialog(this, "Save File");
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    // The name may still get an extension, so the question about replacing waits until
    // MayReplaceFile can ask about the final name.
    dialog.setOption(QFileDialog::DontConfirmOverwrite);
    Gui::SetDialogFilter(dialog, "Comma Separated Value|*.csv|Text (Space Separated)|*.txt");
    if (dialog.exec() != QDialog::Accepted) {
        return;
    }
    const bool commas = dialog.selectedNameFilter() == dialog.nameFilters().first();
    const std::string fileName = Gui::WithExtension(s(dialog.selectedFiles().first()), commas ? "csv" : "txt");
    if (Gui::MayReplaceFile(fileName)) {
        Save(fileName, commas ? ',' : ' ');
    }
}

void TDataTable::Save(const std::string &fileName, char separator) const {
    App::SafeFile file(fileName);
    const int columns = Grid->model()->columnCount();
    // Starts at -1 for the header line, and writes no further rows once the file has failed.
    for (int row = -1; row < Grid->model()->rowCount() && file.IsOk(); ++row) {
        for (int place = 0; place < columns; ++place) {
            // With a space as separator, a header such as Shot 1 is put in quotes, so it still
            // counts as one field.
            file.Write(Gui::CsvField(Cell(row, place), separator));
            file.Write(place + 1 < columns ? std::string(1, separator) : "\r\n");
        }
    }
    if (!file.Commit()) {
        Gui::ShowErrorBox("File: " + file.ErrorText());
    }
}
