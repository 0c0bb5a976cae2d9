/*
 * Shows plot names in a tool window, where the user picks one for the observer or, after
 * EnableMultiSelect, several for SelectedIndices. Clicks, keys and the search move the list's
 * current row, and ReportSelection passes it on if it differs from `reported_`, the last row that
 * the observer knows. Rows set by the program go into `reported_` at once, so they don't come back
 * as a choice of the user.
 */
#include "gui/multiplot/plot_list.h"

#include "gui/base/icons.h"
#include "gui/base/named.h"
#include "gui/base/ok_cancel.h"
#include "gui/base/text.h"

#include <algorithm>

#include <QEvent>
#include <QGridLayout>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QToolButton>

using Gui::Named;

TPlotListWindow::TPlotListWindow(QWidget *owner, TPlotListWindowObserver *observer, const QString &caption)
    : QDialog(owner, Qt::Tool), List(Named<QListWidget>("List")), SearchPanel(Named<QWidget>("SearchPanel")),
      SearchString(Named<QLineEdit>("SearchString")), FindPreviousBtn(Named<QToolButton>("FindPreviousBtn")),
      FindNextBtn(Named<QToolButton>("FindNextBtn")), MultiselectPanel(Named<QWidget>("MultiselectPanel")),
      AllButton(Named<QPushButton>("AllButton", "All")), NoneButton(Named<QPushButton>("NoneButton", "None")),
      observer_(observer) {
    setObjectName("PlotListWindow");
    setWindowTitle(caption);
    SearchString->setToolTip("Enter search string");
    SearchString->setPlaceholderText("Search");
    FindPreviousBtn->setToolTip("Find previous");
    FindPreviousBtn->setIcon(Gui::Icon("up"));
    FindNextBtn->setToolTip("Find next");
    FindNextBtn->setIcon(Gui::Icon("down"));
    // Push buttons in a dialog answer the Enter key by default; here Enter in the search line has
    // to report the row and not change the selection.
    AllButton->setAutoDefault(false);
    NoneButton->setAutoDefault(false);

    auto *search = new QHBoxLayout(SearchPanel);
    search->setContentsMargins({});
    search->setSpacing(2);
    search->addWidget(SearchString);
    search->addWidget(FindPreviousBtn);
    search->addWidget(FindNextBtn);
    auto *choice = new QGridLayout(MultiselectPanel);
    choice->setContentsMargins({});
    choice->addWidget(AllButton, 0, 0);
    choice->addWidget(NoneButton, 0, 1);
    auto *column = new QVBoxLayout(this);
    column->setContentsMargins(4, 4, 4, 4);
    column->addWidget(List);
    column->addWidget(MultiselectPanel);
    column->addWidget(SearchPanel);
    MultiselectPanel->hide();
    resize(200, 299);

    // Key events reach the list itself, but mouse events reach its viewport, so both are watched.
    List->installEventFilter(this);
    List->viewport()->installEventFilter(this);
    // Typing only moves the current row; Enter or one of the two find buttons reports it.
    connect(SearchString, &QLineEdit::textChanged, this, [this] { Find(1, false); });
    connect(SearchString, &QLineEdit::returnPressed, this, &TPlotListWindow::ReportSelection);
    connect(FindPreviousBtn, &QToolButton::clicked, this, [this] { Find(-1, true); });
    connect(FindNextBtn, &QToolButton::clicked, this, [this] { Find(1, true); });
    connect(AllButton, &QPushButton::clicked, List, &QListWidget::selectAll);
    connect(NoneButton, &QPushButton::clicked, List, &QListWidget::clearSelection);
}

void TPlotListWindow::SetPlotNames(const std::vector<std::string> &names, int itemIndex) {
    // Filling clears the list and with it the current row, so the index is set afterwards.
    Gui::FillList(*List, names);
    SetItemIndex(itemIndex);
}

void TPlotListWindow::SetItemIndex(int index) {
    List->setCurrentRow(index, QItemSelectionModel::ClearAndSelect);
    reported_ = index;
}

void TPlotListWindow::EnableMultiSelect() {
    // The mode comes first, since a list for single selection can't have all its rows selected.
    // The names must be in the list by now: SetPlotNames selects just one row again.
    List->setSelectionMode(QAbstractItemView::ExtendedSelection);
    List->selectAll();
    SearchPanel->hide();
    MultiselectPanel->show();
    layout()->addWidget(Gui::MakeOkCancel(this));
    resize(300, 380);
}

std::vector<int> TPlotListWindow::SelectedIndices() const { return Gui::SelectedRows(*List); }

void TPlotListWindow::done(int result) {
    // Accepting, rejecting and closing the dialog all pass through here, so the observer hears of
    // each. There may be no observer.
    if (observer_) {
        observer_->OnPlotListClosed();
    }
    QDialog::done(result);
}

bool TPlotListWindow::eventFilter(QObject *watched, QEvent *event) {
    // The press has already moved the current row, so its release reports the row where the user
    // ends up and not those passed on the way. The event still goes on to the list.
    if (event->type() == QEvent::MouseButtonRelease || event->type() == QEvent::KeyRelease) {
        ReportSelection();
    }
    return QDialog::eventFilter(watched, event);
}

void TPlotListWindow::Find(int step, bool report) {
    // Starts beside the current row and doesn't wrap around. With no current row, -1, a search
    // downwards starts at row 0 and one upwards ends at once. Without a match the row stays.
    for (int row = List->currentRow() + step; row >= 0 && row < List->count(); row += step) {
        if (List->item(row)->text().contains(SearchString->text(), Qt::CaseInsensitive)) {
            List->setCurrentRow(row);
            return report ? ReportSelection() : void();
        }
    }
}

void TPlotListWindow::ReportSelection() {
    if (observer_ && List->currentRow() != reported_ && List->currentRow() >= 0) {
        // Set before the call, so that an observer that leads back here doesn't get the same row
        // twice.
        reported_ = List->currentRow();
        observer_->OnPlotSelected(reported_);
    }
}

namespace Gui {

std::vector<int> SelectedRows(const QListWidget &list) {
    std::vector<int> rows;
    for (const QModelIndex &index : list.selectionModel()->selectedIndexes()) {
        rows.push_back(index.row());
    }
    // The selection comes in the order in which it was made, but callers get ascending rows.
    std::ranges::sort(rows);
    return rows;
}

void FillList(QListWidget &list, const std::vector<std::string> &items) {
    QStringList texts;
    for (const std::string &item : items) {
        texts.append(q(item));
    }
    // Lets the list measure one item for all, which keeps long lists quick.
    list.setUniformItemSizes(true);
    list.clear();
    list.addItems(texts);
}

} // namespace Gui
