/*
 * Lets the user pick lines from the QC databases and delete their results. The static calls go
 * through Select, which has a worker read the list, runs the dialog and copies the chosen lines
 * out. Inside the dialog a row number is an index into lines_, so whatever reorders or replaces
 * lines_ must bring the list's selection and item count into step.
 */
#include "qc_gui/results/line_list_dialog.h"

#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/ok_cancel.h"
#include "gui/base/run_dialog.h"
#include "gui/controls/virtual_list.h"
#include "gui/frames/wait_for_worker.h"
#include "qc/store/qc_results.h"

#include <algorithm>
#include <set>

#include <QAction>
#include <QBoxLayout>

namespace Gui {

namespace {

using Line = Domain::P1FileDetails;

// Besides naming the columns these values index wasAscending_, which has four entries.
enum { SeqColumn, LineNameColumn, FileNameColumn, AzimuthColumn };

struct Listing {
    std::vector<Line> lines;
    std::string error;
};

// Runs on a worker with a QCResults of its own. An error comes back together with the lines that
// could be read, so the caller can show both. For a single type includeCompare has no effect.
Listing ReadListing(const TQCDBLineListDialog::Options &options, bool includeCompare) {
    Domain::QCResults results(options.databaseFolder);
    Listing listing;
    listing.lines = options.type == Domain::QCType::None ? results.ReadAllProcessedP1Files(includeCompare)
                                                         : results.ReadProcessedP1Files(options.type);
    listing.error = results.LastError();
    return listing;
}

bool ComesBefore(const Line &a, const Line &b, int column) {
    switch (column) {
    case SeqColumn:
        return a.sequenceNumber < b.sequenceNumber;
    case LineNameColumn:
        return a.lineName < b.lineName;
    case FileNameColumn:
        return a.GetFileDisplayName() < b.GetFileDisplayName();
    default:
        return a.azimuth < b.azimuth;
    }
}

} // namespace

bool TQCDBLineListDialog::SelectLine(QWidget *owner, const std::string &databaseFolder, Domain::QCType type, Line &line,
                                     bool allowDelete) {
    // A local list keeps the caller's `line` untouched on cancel. Select answers true only for a
    // list that isn't empty, which front() relies on.
    Lines lines;
    if (!Select(owner, {databaseFolder, type, false, allowDelete}, false, lines)) {
        return false;
    }
    line = lines.front();
    return true;
}

bool TQCDBLineListDialog::SelectLines(QWidget *owner, const std::string &databaseFolder, Domain::QCType type,
                                      Lines &lines, bool allowDelete, bool showAzimuth) {
    return Select(owner, {databaseFolder, type, true, allowDelete, showAzimuth}, false, lines);
}

bool TQCDBLineListDialog::SelectProcessedLines(QWidget *owner, const std::string &databaseFolder, Lines &lines,
                                               bool includeCompare) {
    // The other options keep their defaults: lines of any type, several at once, no deleting and
    // no azimuth.
    return Select(owner, {databaseFolder}, includeCompare, lines);
}

bool TQCDBLineListDialog::Select(QWidget *owner, const Options &options, bool includeCompare, Lines &lines) {
    // Captures by value, so the worker has its own copy of the options.
    auto listing =
        WaitForValue(owner, "Reading the list of lines", [=] { return ReadListing(options, includeCompare); });
    if (!listing) {
        return false;
    }
    if (!listing->error.empty()) {
        ShowWarningBox("Lines may be missing from the list.\n\n" + listing->error);
    }
    // The list is tested after the dialog has filled it, so accepting without a selected row
    // answers false too.
    return RunDialog(new TQCDBLineListDialog(owner, options, std::move(listing->lines)),
                     [&](const TQCDBLineListDialog &dialog) { lines = dialog.GetSelectedLines(); }) &&
           !lines.empty();
}

TQCDBLineListDialog::TQCDBLineListDialog(QWidget *owner, Options options, Lines lines)
    : QDialog(owner), LineList(Named<VirtualList>("LineList")),
      PopupMenuSelectAll(Named<QAction>("PopupMenuSelectAll", "Select All", this)),
      PopupMenuDelete(Named<QAction>("PopupMenuDelete", "Delete", this)), options_(std::move(options)),
      lines_(std::move(lines)) {
    setWindowTitle(options_.multiSelect ? "Select Lines" : "Select Line");
    LineList->SetMultiSelect(options_.multiSelect);
    LineList->AddColumn("Seq", 100, SeqColumn);
    LineList->AddColumn("Line Name", 200, LineNameColumn);
    LineList->AddColumn("File Name", 0, FileNameColumn);
    if (options_.showAzimuth) {
        LineList->AddColumn("Azimuth", 80, AzimuthColumn, Qt::AlignRight);
    }
    LineList->CellText = [this](int row, int column) { return CellText(row, column); };
    LineList->setContextMenuPolicy(Qt::ActionsContextMenu);
    LineList->addActions({PopupMenuSelectAll, PopupMenuDelete});
    PopupMenuSelectAll->setVisible(options_.multiSelect);
    PopupMenuDelete->setVisible(options_.allowDelete && options_.type != Domain::QCType::None);

    // Sorted before the list gets its rows, so there is no selection to carry over yet.
    SortLines(SeqColumn, false);
    LineList->SetItemCount(static_cast<int>(lines_.size()));
    // Everything starts selected, so OK at once takes all the lines.
    if (options_.multiSelect) {
        LineList->SelectAll();
    }

    auto *column = new QVBoxLayout(this);
    column->addWidget(LineList, 1);
    column->addWidget(MakeOkCancel(this));
    resize(700, 460);
    connect(LineList, &VirtualList::ColumnClicked, this, &TQCDBLineListDialog::LineListColumnClick);
    connect(LineList, &VirtualList::doubleClicked, this, &QDialog::accept);
    connect(PopupMenuSelectAll, &QAction::triggered, LineList, &VirtualList::SelectAll);
    connect(PopupMenuDelete, &QAction::triggered, this, &TQCDBLineListDialog::DeleteSelectedLines);
}

TQCDBLineListDialog::Lines TQCDBLineListDialog::GetSelectedLines() const {
    Lines selected;
    for (const int row : LineList->GetSelectedIndexes()) {
        selected.push_back(lines_[row]);
    }
    return selected;
}

std::string TQCDBLineListDialog::CellText(int row, int column) const {
    const Line &line = lines_[row];
    switch (column) {
    case SeqColumn:
        return std::to_string(line.sequenceNumber);
    case LineNameColumn:
        return line.lineName;
    case FileNameColumn:
        return line.GetFileDisplayName();
    default:
        return std::to_string(line.azimuth);
    }
}

// The flag tells whether the last click sorted upwards, and the next click does the opposite. Only
// Seq starts as true, because the constructor has sorted by it: its first click sorts downwards,
// while the first click on Line Name sorts upwards and the second downwards.
void TQCDBLineListDialog::LineListColumnClick(int column) {
    SortLines(column, wasAscending_[column]);
    wasAscending_[column] = !wasAscending_[column];
}

/// The selection stays with its lines.
void TQCDBLineListDialog::SortLines(int column, bool descending) {
    // Sorting changes the row numbers, so the selection is remembered by full path and looked up
    // again afterwards. Lines that share a path are selected together.
    std::set<std::string> selected;
    for (const Line &line : GetSelectedLines()) {
        selected.insert(line.GetFullPathName());
    }
    // Descending swaps the arguments instead of negating the result. Equal lines then still
    // compare as equal, which a valid ordering needs, and keep their previous order.
    std::ranges::stable_sort(lines_, [=](const Line &a, const Line &b) {
        return descending ? ComesBefore(b, a, column) : ComesBefore(a, b, column);
    });
    std::vector<int> rows;
    for (int row = 0; row < std::ssize(lines_); ++row) {
        if (selected.contains(lines_[row].GetFullPathName())) {
            rows.push_back(row);
        }
    }
    // Kept so that DeleteSelectedLines can sort the reread list in the same way.
    sortColumn_ = column;
    descending_ = descending;
    LineList->SelectIndexes(rows, false);
    LineList->ShowSortColumn(column, descending);
    LineList->Refresh();
}

void TQCDBLineListDialog::DeleteSelectedLines() {
    // One worker task deletes and then reads the list again, with copies of the options and the
    // selected lines. If no listing comes back, the dialog keeps the rows it had.
    auto listing = WaitForValue(this, "Deleting results", [options = options_, selected = GetSelectedLines()] {
        Domain::QCResults results(options.databaseFolder);
        const bool deleted = results.DeleteProcessResultsOfLines(selected, options.type);
        Listing rest = ReadListing(options, false);
        if (!deleted) {
            // The deletion's error takes the place of one from rereading, as only one is shown.
            rest.error = results.LastError();
        }
        return rest;
    });
    if (!listing) {
        return;
    }
    // Emptied before lines_ is replaced. Old row numbers could lie past the end of the shorter
    // list when CellText or the GetSelectedLines call in SortLines uses them.
    LineList->SetItemCount(0);
    lines_ = std::move(listing->lines);
    SortLines(sortColumn_, descending_);
    LineList->SetItemCount(static_cast<int>(lines_.size()));
    if (!listing->error.empty()) {
        ShowErrorBox(listing->error);
    }
}

} // namespace Gui
