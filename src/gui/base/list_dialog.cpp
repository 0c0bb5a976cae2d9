/*
 * Shows a list with OK and Cancel and keeps the chosen rows for the caller. OK and a double click
 * both end in `accept`, which collects the rows, or turns to `reject` when there are none.
 */
#include "gui/base/list_dialog.h"

#include "gui/base/named.h"
#include "gui/base/ok_cancel.h"
#include "gui/base/text.h"

#include <QListWidget>
#include <QVBoxLayout>

TListDialog::TListDialog(QWidget *owner, std::string_view caption, const std::vector<std::string> &items,
                         int selectedIndex, Choice choice)
    : QDialog(owner), ListBox(Gui::Named<QListWidget>("ListBox")) {
    setObjectName("ListDialog");
    setWindowTitle(q(caption));
    ListBox->setUniformItemSizes(true);
    if (choice == Choice::Several) {
        ListBox->setSelectionMode(QAbstractItemView::ExtendedSelection);
    }
    for (const std::string &item : items) {
        ListBox->addItem(q(item));
    }
    // With -1 no row is current, and OK without a pick then cancels.
    ListBox->setCurrentRow(selectedIndex);

    auto *layout = new QVBoxLayout(this);
    layout->addWidget(ListBox);
    layout->addWidget(Gui::MakeOkCancel(this));
    resize(300, 340);

    connect(ListBox, &QListWidget::itemDoubleClicked, this, &TListDialog::accept);
}

void TListDialog::accept() {
    SelectedIndices.clear();
    // Going by row keeps the indices ascending, whatever the order of the clicks.
    for (int row = 0; row < ListBox->count(); ++row) {
        if (ListBox->item(row)->isSelected()) {
            SelectedIndices.push_back(row);
        }
    }
    if (SelectedIndices.empty()) {
        return reject();
    }
    SelectedIndex = SelectedIndices.front();
    QDialog::accept();
}

void TListDialog::reject() {
    // Clears what an earlier `accept` may have left.
    SelectedIndex = -1;
    SelectedIndices.clear();
    QDialog::reject();
}
