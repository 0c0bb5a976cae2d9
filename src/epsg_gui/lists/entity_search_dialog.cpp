/*
 * Shows a modal dialog in which the user narrows down a list of entities, and returns the code of
 * the chosen one. The search functions pack their arguments into an `EntitySearch` and hand it to
 * `RunSearch`, which owns the dialog while it is open. Each change of type, extent or filter text
 * runs the search again at once. The list of extents is filled before that of entities, since the
 * search uses the chosen extent. The result is stored in `done`, before the modal loop ends, and
 * read by `RunSearch` after it.
 */
#include "epsg_gui/lists/entity_search_dialog.h"

#include "epsg/database/epsg_db.h"
#include "epsg_gui/lists/entity_lists.h"
#include "epsg_gui/records/db_form_factory.h"
#include "gui/base/forms.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/ok_cancel.h"
#include "gui/base/text.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QCoreApplication>
#include <QGroupBox>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPointer>
#include <QPushButton>

namespace Gui {

namespace {

int RunSearch(QWidget *caller, std::string_view caption, EntitySearch search) {
    // It goes with its owner, should that end while the user searches.
    const QPointer dialog = new TEntitySearchDialog(caller ? caller->window() : nullptr, caption, std::move(search));
    // `exec` runs an event loop in which the dialog can be destroyed, so the pointer is tested
    // after it and before the member is read. Deleting a null pointer does nothing.
    const int code = dialog->exec() == QDialog::Accepted && dialog ? dialog->SelectedCode : 0;
    delete dialog;
    return code;
}

QLayout *MakeFilterRow(QLineEdit *filter) {
    filter->setClearButtonEnabled(true);
    // The clear button is a child that Qt creates when it is enabled; before that line there would
    // be nothing to find.
    filter->findChild<QAbstractButton *>()->setToolTip("Clear filter");
    filter->setPlaceholderText("part of a name or code");
    auto *row = new QHBoxLayout;
    row->addWidget(new QLabel("Filter:"));
    row->addWidget(filter);
    return row;
}

} // namespace

int SearchCRS(QWidget *caller, std::string_view caption, EPSG::CRSSearchKind kind, EPSG_DB *database,
              bool showDeprecated) {
    // The null check comes first because `EntitySearch` takes the database by reference.
    return database ? RunSearch(caller, caption, {kind, *database, showDeprecated}) : 0;
}

int SearchCoordOp(QWidget *caller, std::string_view caption, EPSG::CoordOpSearchKind kind, EPSG_DB *database,
                  bool showDeprecated) {
    return database ? RunSearch(caller, caption, {kind, *database, showDeprecated}) : 0;
}

int SearchCoordOpInList(QWidget *caller, std::string_view caption, EPSG::CoordOpSearchKind kind,
                        const EntitySummaries &candidates, EPSG_DB *database) {
    if (!database) {
        return 0;
    }
    // The candidates are the caller's own, so deprecated ones among them are let in.
    EntitySearch search(kind, *database, true);
    search.SetCandidates(candidates);
    return RunSearch(caller, caption, std::move(search));
}

// The widgets are made without a parent and get one in `LayOut`. `search_` is declared before
// `database_`, so it already holds the moved search when its database is asked for; the parameter
// `search` must not be used any more.
TEntitySearchDialog::TEntitySearchDialog(QWidget *owner, std::string_view caption, EntitySearch search)
    : QDialog(owner), SelectionList(Named<QListWidget>("SelectionList")),
      FilterByExtent(Named<QCheckBox>("FilterByExtent", "Filter by Extent")),
      ExtentPanel(Named<QGroupBox>("ExtentPanel", "Extent")), ExtentFilter(Named<QLineEdit>("ExtentFilter")),
      ExtentList(Named<Gui::EntityList>("ExtentList")), EntityFilter(Named<QLineEdit>("EntityFilter")),
      EntityList(Named<Gui::EntityList>("EntityList", ListLayout::CRS)),
      NothingRecentLabel(Named<QLabel>("NothingRecentLabel",
                                       "Nothing among the recently used. Choose <a href=\"all\">ALL</a> to search "
                                       "the whole database.")),
      DetailsBtn(Named<QPushButton>("DetailsBtn", "Details")), search_(std::move(search)),
      database_(&search_.GetDatabase()) {
    setObjectName("EntitySearchDialog");
    setWindowTitle(q(caption));
    NothingRecentLabel->setTextFormat(Qt::RichText);
    for (const std::string &entry : search_.GetSelectionEntries()) {
        SelectionList->addItem(q(entry));
    }
    // Chosen before the signals are connected, so no search runs yet; `updateBoth` does the first
    // one at the end.
    SelectionList->setCurrentRow(search_.GetSelection());
    LayOut();

    // In this order, because `UpdateEntityList` reads the extent that `UpdateExtentList` may have
    // changed.
    const auto updateBoth = [this] {
        UpdateExtentList();
        UpdateEntityList();
    };
    connect(SelectionList, &QListWidget::currentRowChanged, this, &TEntitySearchDialog::UpdateEntityList);
    connect(FilterByExtent, &QCheckBox::toggled, this, updateBoth);
    connect(ExtentFilter, &QLineEdit::textChanged, this, updateBoth);
    connect(ExtentList, &Gui::EntityList::SelectionChanged, this, &TEntitySearchDialog::UpdateEntityList);
    connect(EntityFilter, &QLineEdit::textChanged, this, &TEntitySearchDialog::UpdateEntityList);
    connect(EntityList, &QListView::doubleClicked, this, &TEntitySearchDialog::ShowDetails);
    connect(DetailsBtn, &QPushButton::clicked, this, &TEntitySearchDialog::ShowDetails);
    // Changing the row sends `currentRowChanged`, which searches again and hides the label.
    connect(NothingRecentLabel, &QLabel::linkActivated, this, [this] {
        SelectionList->setCurrentRow(search_.GetAllIndex());
        EntityFilter->setFocus();
    });
    EntityFilter->installEventFilter(this);
    // The update chooses the first row, so the code is noted before and chosen again after. If
    // that entity is gone, `SelectCode` changes nothing and the first row stays.
    database_.OnChanged = [this](const DatabaseWatcher::Change &change) {
        if (change.Touches(search_.GetEntityType())) {
            const int code = EntityList->GetSelectedCode();
            UpdateEntityList();
            EntityList->SelectCode(code);
        }
    };
    // Calls the base class directly: the override could refuse to close while owned forms are
    // open, but without its database the dialog has to end.
    database_.OnClosed = [this] { QDialog::done(Rejected); };
    updateBoth();
    EntityFilter->setFocus();
}

void TEntitySearchDialog::LayOut() {
    // As high as all its entries together: five rows of 18 pixels give 98. The entries must be in
    // the list by now, since the height is measured on the first.
    SelectionList->setFixedSize(24 * fontMetrics().averageCharWidth(),
                                SelectionList->count() * SelectionList->sizeHintForRow(0) + 8);
    auto *typePanel = Named<QGroupBox>("SelectionPanel", "Type");
    auto *typeLayout = new QVBoxLayout(typePanel);
    typeLayout->addWidget(SelectionList);
    typeLayout->addWidget(FilterByExtent);
    typeLayout->addStretch();

    auto *extentLayout = new QVBoxLayout(ExtentPanel);
    extentLayout->addLayout(MakeFilterRow(ExtentFilter));
    extentLayout->addWidget(ExtentList);

    auto *entityPanel = Named<QGroupBox>("EntityPanel", q(search_.GetTitle()));
    auto *entityLayout = new QVBoxLayout(entityPanel);
    entityLayout->addLayout(MakeFilterRow(EntityFilter));
    entityLayout->addWidget(NothingRecentLabel);
    entityLayout->addWidget(EntityList);

    // Push buttons in a dialog are auto-default, so this one could otherwise take the Enter key
    // from OK.
    DetailsBtn->setAutoDefault(false);
    auto *layout = new QGridLayout(this);
    layout->addWidget(typePanel, 0, 0);
    auto *lists = new QVBoxLayout;
    layout->addLayout(lists, 0, 1);
    // The two lists share the height 2 to 3; while the extents are hidden, the entities get all of
    // it.
    lists->addWidget(ExtentPanel, 2);
    lists->addWidget(entityPanel, 3);
    layout->addWidget(DetailsBtn, 1, 0, Qt::AlignLeft);
    layout->addWidget(MakeOkCancel(this), 1, 1);
    layout->setColumnStretch(1, 1);
    resize(740, 540);
    CentreFormOver(this, parentWidget(), 0, 0);
}

void TEntitySearchDialog::UpdateExtentList() {
    ExtentPanel->setVisible(FilterByExtent->isChecked());
    // The rows of a hidden list may be out of date. That does no harm, as `UpdateEntityList`
    // ignores its choice while the box is unchecked, and checking it fills the list again.
    if (!FilterByExtent->isChecked() || !database_) {
        return;
    }
    const std::string text = s(ExtentFilter->text());
    if (database_->IsDataModelV10OrLater()) {
        ExtentList->LoadFilter(database_.Get(), EntityType::Extent, EPSG::FilterByPartialExtentNameOrCode(text));
    } else {
        ExtentList->LoadFilter(database_.Get(), EntityType::Area, EPSG::FilterByPartialAreaNameOrCode(text));
    }
}

void TEntitySearchDialog::UpdateEntityList() {
    if (!database_) {
        return;
    }
    // The search must know the chosen type before `Search` runs and before its selection is
    // compared below.
    search_.SetSelection(SelectionList->currentRow());
    const int extentCode = FilterByExtent->isChecked() ? ExtentList->GetSelectedCode() : 0;
    EntityList->LoadSummaries(database_.Get(), search_.GetEntityType(),
                              search_.Search(extentCode, s(EntityFilter->text().trimmed())));
    // The first hit is always chosen, so that Enter can accept it without a step into the list. In
    // an empty list row 0 is invalid and nothing is chosen.
    EntityList->SetItemIndex(0);
    const bool isEmpty = EntityList->GetCount() == 0;
    // An empty result for another type needs no pointer to "ALL".
    NothingRecentLabel->setVisible(isEmpty && search_.GetSelection() == search_.GetRecentlyUsedIndex());
    DetailsBtn->setEnabled(!isEmpty);
}

void TEntitySearchDialog::ShowDetails() {
    DBFormFactory::ShowEditor(search_.GetEntityType(), this, EntityList->GetSelectedCode(), database_.Get());
}

// With nothing chosen the dialog stays open. Otherwise the base class goes on to `done`, which is
// virtual and so the one below.
void TEntitySearchDialog::accept() {
    if (EntityList->GetSelectedCode() == 0) {
        ShowErrorBox("No Coordinate Reference System selected\n\n");
        return;
    }
    QDialog::accept();
}

// OK, Cancel, Escape and the window's close button all come through here. If the forms opened from
// the dialog don't close, neither does it.
void TEntitySearchDialog::done(int result) {
    if (!CloseOwnedForms(this)) {
        return;
    }
    // With the database closed the code stays 0, which callers take as no choice.
    if (result == Accepted && database_) {
        SelectedCode = EntityList->GetSelectedCode();
        SelectedName = EntityList->GetSelectedName();
        search_.AddRecentCode(SelectedCode);
    }
    QDialog::done(result);
}

// Type a few letters, go down to the row, press Enter: the focus needn't leave the filter.
bool TEntitySearchDialog::eventFilter(QObject *watched, QEvent *event) {
    if (watched == EntityFilter && event->type() == QEvent::KeyPress) {
        const int key = static_cast<QKeyEvent *>(event)->key();
        // These keys mean nothing in a single line of text. Left, Right, Home and End aren't
        // taken, as they move the cursor in the filter.
        if (key == Qt::Key_Up || key == Qt::Key_Down || key == Qt::Key_PageUp || key == Qt::Key_PageDown) {
            QCoreApplication::sendEvent(EntityList, event);
            return true;
        }
    }
    return QDialog::eventFilter(watched, event);
}

} // namespace Gui
