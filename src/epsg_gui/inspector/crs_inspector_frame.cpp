#include "epsg_gui/inspector/crs_inspector_frame.h"

#include "epsg/database/epsg_db.h"
#include "epsg_gui/lists/entity_list_model.h"
#include "epsg_gui/lists/release_window.h"
#include "epsg_gui/records/db_form.h"
#include "epsg_gui/records/db_form_factory.h"
#include "gui/base/named.h"
#include "gui/base/text.h"
#include "gui/base/wait_cursor.h"

#include <algorithm>

#include <QAction>
#include <QGridLayout>
#include <QLabel>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QScopedValueRollback>
#include <QSplitter>
#include <QStackedWidget>
#include <QTreeWidget>

using Domain::EPSG::IntegrityStatus;
using Domain::EPSG::TreeNode;

namespace Gui {

namespace {

std::string OperationRowText(const TreeNode &node) { return std::to_string(node.code) + ": " + node.name; }

std::string RowText(const TreeNode &node) {
    if (node.isGroup) {
        return node.name;
    }
    if (node.entityType == EntityType::CoordOp && node.label != "Projection") {
        return OperationRowText(node);
    }
    return node.label + ": " + node.name;
}

/// The item's type holds the number of its row.
class RowItem : public QTreeWidgetItem {
  public:
    RowItem(const TreeNode &node, int row)
        : QTreeWidgetItem(UserType + row), text_(q(RowText(node))), status_(node.integrityStatus) {}

    static int RowOf(const QTreeWidgetItem &item) { return item.type() - UserType; }

    /// An error shows on all rows above.
    void Append(RowItem *child) {
        addChild(child);
        for (auto *item = this; item && child->status_ == IntegrityStatus::HasErrors;
             item = static_cast<RowItem *>(item->parent())) {
            item->status_ = IntegrityStatus::HasErrors;
        }
    }

    QVariant data(int, int role) const override {
        return role == Qt::DisplayRole || role == Qt::ToolTipRole ? text_
               : role == Qt::DecorationRole                       ? IntegrityIcon(status_)
                                                                  : QVariant();
    }

  private:
    QString text_;
    IntegrityStatus status_;
};

} // namespace

TCRSInspectorFrame::TCRSInspectorFrame(EPSG_DB &database, QWidget *parent)
    : QWidget(parent), CRSTree(Named<QTreeWidget>("CRSTree")), EntityTypeLabel(Named<QLabel>("EntityType")),
      EntityName(Named<QLabel>("EntityName")), SaveButton(Named<QPushButton>("SaveButton", "Save")),
      DetailsText(Named<QPlainTextEdit>("DetailsText")), database_(&database),
      detailsPanel_(Named<QStackedWidget>("DetailsPanel")) {
    setObjectName("CRSInspectorFrame");
    LayOut();
    connect(CRSTree->addAction("Expand All"), &QAction::triggered, CRSTree, &QTreeView::expandAll);
    connect(CRSTree->addAction("Collapse All"), &QAction::triggered, CRSTree, &QTreeView::collapseAll);
    connect(CRSTree, &QTreeWidget::itemSelectionChanged, this, &TCRSInspectorFrame::FollowSelection);
    connect(SaveButton, &QPushButton::clicked, this, [this] {
        if (DBForm *editor = GetShownEditor()) {
            editor->ValidateAndSave();
        }
    });
    rebuildTimer_.setSingleShot(true);
    connect(&rebuildTimer_, &QTimer::timeout, this, &TCRSInspectorFrame::Rebuild);
    database_.OnChanged = [this](const DatabaseWatcher::Change &) { rebuildTimer_.start(0); };
    database_.OnClosed = [this] { ShowCRS(0); };
    ShowNode(0);
}

void TCRSInspectorFrame::LayOut() {
    CRSTree->setHeaderHidden(true);
    CRSTree->setUniformRowHeights(true);
    CRSTree->setIndentation(16);
    CRSTree->setContextMenuPolicy(Qt::ActionsContextMenu);
    DetailsText->setReadOnly(true);
    SaveButton->setAutoDefault(false);
    for (QLabel *label : {EntityTypeLabel, EntityName}) {
        QFont font = label->font();
        font.setBold(true);
        label->setFont(font);
        label->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    }
    detailsPanel_->addWidget(DetailsText);

    auto *header = new QGridLayout;
    header->setContentsMargins(9, 0, 9, 0);
    header->setVerticalSpacing(0);
    header->addWidget(EntityTypeLabel, 0, 0);
    header->addWidget(EntityName, 1, 0);
    header->addWidget(SaveButton, 0, 1, 2, 1);
    header->setColumnStretch(0, 1);
    auto *details = new QWidget;
    auto *column = new QVBoxLayout(details);
    column->setContentsMargins({});
    column->addLayout(header);
    column->addWidget(detailsPanel_, 1);
    details->setMinimumWidth(34 * fontMetrics().height() - 90);
    auto *splitter = new QSplitter;
    splitter->setChildrenCollapsible(false);
    splitter->addWidget(CRSTree);
    splitter->addWidget(details);
    splitter->setSizes({3600, 6400});
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(splitter);
    setFocusProxy(CRSTree);
}

void TCRSInspectorFrame::ShowCRS(int code, bool keepExpansion) {
    crsCode_ = code;
    std::erase_if(editors_, [this](const QPointer<DBForm> &editor) {
        if (!editor || !editor->IsUnchanged()) {
            return !editor;
        }
        detailsPanel_->removeWidget(editor);
        ReleaseWindow(editor);
        return true;
    });
    BuildTree(keepExpansion);
    ShowNode(0);
}

void TCRSInspectorFrame::BuildTree(bool keepExpansion) {
    const TWaitCursor wait;
    const QScopedValueRollback quiet(isQuiet_, true);
    rebuildTimer_.stop();
    std::vector<bool> expanded;
    for (const QTreeWidgetItem *item : items_) {
        expanded.push_back(keepExpansion && item->childCount() > 0 && item->isExpanded());
    }
    CRSTree->clear();
    items_.clear();
    rows_.clear();
    if (database_) {
        EPSG::CoordRefSysTreeWalker(database_->DAO<EPSG::CoordRefSys>().GetByCode(crsCode_), "CRS", database_.Get())
            .Walk(rows_, 0);
    }
    if (rows_.empty()) {
        return;
    }
    std::vector<RowItem *> path;
    for (const TreeNode &node : rows_) {
        auto *item = new RowItem(node, static_cast<int>(items_.size()));
        path.resize(std::min(path.size(), static_cast<std::size_t>(node.level)));
        if (!path.empty()) {
            path.back()->Append(item);
        }
        path.push_back(item);
        items_.push_back(item);
    }
    CRSTree->addTopLevelItem(items_.front());
    for (std::size_t row = 0; row < items_.size(); ++row) {
        if (row == 0 || (expanded.size() == items_.size() && expanded[row])) {
            items_[row]->setExpanded(true);
        }
    }
}

void TCRSInspectorFrame::Rebuild() {
    const TreeNode shown = shownRow_ < 0 ? TreeNode() : rows_[shownRow_];
    BuildTree(true);
    ShowNode(FindRow(shown, shownRow_));
}

/// A unit, say, stands in many rows. The first row when the entity has left the tree.
int TCRSInspectorFrame::FindRow(const TreeNode &node, int likelyRow) const {
    const auto isSame = [&](const TreeNode &other) {
        return other.isGroup == node.isGroup && other.entityType == node.entityType && other.code == node.code;
    };
    if (likelyRow >= 0 && likelyRow < std::ssize(rows_) && isSame(rows_[likelyRow])) {
        return likelyRow;
    }
    const auto found = std::ranges::find_if(rows_, isSame);
    return found == rows_.end() ? 0 : static_cast<int>(found - rows_.begin());
}

void TCRSInspectorFrame::FollowSelection() {
    if (isQuiet_) {
        return;
    }
    const QList<QTreeWidgetItem *> selected = CRSTree->selectedItems();
    const int row = selected.empty() ? shownRow_ : RowItem::RowOf(*selected.front());
    if (const DBForm *editor = GetShownEditor(); !selected.empty() && (!editor || editor->IsUnchanged())) {
        ShowNode(row);
    } else { // no question while the tree is busy with the click
        QTimer::singleShot(0, this, [this, row] { SelectNode(row); });
    }
}

void TCRSInspectorFrame::SelectNode(int row) {
    MarkShownRow();
    if (row == shownRow_ || row < 0 || row >= std::ssize(rows_)) {
        return;
    }
    const TreeNode wanted = rows_[row];
    const QPointer<TCRSInspectorFrame> self = this;
    if (DBForm *editor = GetShownEditor(); (editor && !editor->QuerySaveChanges()) || !self) {
        return;
    }
    if (rebuildTimer_.isActive()) {
        BuildTree(true);
    }
    ShowNode(FindRow(wanted, row));
}

void TCRSInspectorFrame::MarkShownRow() {
    const QScopedValueRollback quiet(isQuiet_, true);
    if (shownRow_ >= 0) {
        CRSTree->setCurrentItem(items_[shownRow_], 0, QItemSelectionModel::ClearAndSelect);
        CRSTree->scrollToItem(items_[shownRow_]);
    }
}

void TCRSInspectorFrame::ShowNode(int row) {
    shownRow_ = rows_.empty() ? -1 : row;
    MarkShownRow();
    const bool isGroup = !rows_.empty() && rows_[row].isGroup;
    DBForm *editor = rows_.empty() || isGroup ? nullptr : EditorOf(rows_[row]);
    const EPSG::Entity *entity = editor ? editor->GetEntity() : nullptr;
    EntityTypeLabel->setText(entity ? q(entity->GetEntityTypeName()) + ":" : isGroup ? "Transformations" : "");
    EntityName->setText(entity ? q(entity->GetName()) : "");
    EntityName->setToolTip(EntityName->text());
    SaveButton->setEnabled(entity && editor->IsEditable());
    DetailsText->clear();
    if (isGroup) {
        ShowTransformationList(row);
    }
    detailsPanel_->setCurrentWidget(entity ? static_cast<QWidget *>(editor) : DetailsText);
}

void TCRSInspectorFrame::ShowTransformationList(int row) {
    const int level = rows_[row].level;
    QStringList lines;
    for (auto node = rows_.begin() + row + 1; node != rows_.end() && node->level > level; ++node) {
        if (node->level == level + 1) {
            lines << q(OperationRowText(*node));
        }
    }
    DetailsText->setPlainText(lines.empty() ? "No transformations available." : lines.join('\n'));
}

DBForm *TCRSInspectorFrame::EditorOf(const TreeNode &node) {
    for (DBForm *editor : editors_) {
        if (editor && editor->GetEntityType() == node.entityType && editor->GetEntityCode() == node.code &&
            editor->GetEntity()) {
            return editor;
        }
    }
    DBForm *editor = DBFormFactory::CreateEmbeddedEditor(node.entityType, detailsPanel_, node.code, database_.Get());
    if (editor) {
        editors_.emplace_back(editor);
        detailsPanel_->addWidget(editor);
        connect(editor, &DBForm::Saved, this, [this] {
            hasSavedEdits_ = true;
            emit InspectorChanged();
        });
    }
    return editor;
}

DBForm *TCRSInspectorFrame::GetShownEditor() const { return qobject_cast<DBForm *>(detailsPanel_->currentWidget()); }

bool TCRSInspectorFrame::CanClose() {
    const std::vector<QPointer<DBForm>> editors = editors_;
    return std::ranges::all_of(editors, [](DBForm *editor) { return !editor || editor->QuerySaveChanges(); });
}

} // namespace Gui
