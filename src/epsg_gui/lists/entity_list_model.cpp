/*
 * Serves a vector of entity summaries to Qt views as a flat list and paints it in columns. The
 * model answers for text, hint and icon, while the delegate takes code, name and kind straight
 * from the rows and asks `data` for the icon alone. Rows are replaced as a whole through
 * `SetRows`. A view shows the columns after `SetUpView` has given it the delegate; without that it
 * shows the plain display text.
 */
#include "epsg_gui/lists/entity_list_model.h"

#include "gui/base/icons.h"
#include "gui/base/text.h"

#include <algorithm>

#include <QApplication>
#include <QListView>
#include <QPainter>
#include <QStyledItemDelegate>

namespace Gui {

namespace {

constexpr int IconSide = 16;
constexpr int Gap = 6;

// Cuts a row into cells from both ends: `free` is what remains, and the name gets it last. So the
// order of the `takeLeft` and `takeRight` calls is the order of the columns.
class ColumnsDelegate : public QStyledItemDelegate {
  public:
    explicit ColumnsDelegate(EntityListModel *model) : QStyledItemDelegate(model), model_(*model) {}

    QSize sizeHint(const QStyleOptionViewItem &option, const QModelIndex &) const override {
        // Fonts lower than the icon still leave room for it: a height of 12 gives 16 + 4 = 20, one
        // of 20 gives 24.
        return {100, std::max(option.fontMetrics.height(), IconSide) + 4};
    }

    void paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const override {
        // The index must belong to the current rows, as the row number isn't checked here.
        const EPSG::EntitySummary &row = model_.GetRows()[static_cast<std::size_t>(index.row())];
        const ListLayout layout = model_.GetLayout();
        const bool isSelected = option.state & QStyle::State_Selected;
        const auto group = !(option.state & QStyle::State_Enabled) ? QPalette::Disabled
                           : option.state & QStyle::State_Active   ? QPalette::Active
                                                                   : QPalette::Inactive;
        if (isSelected) {
            painter->fillRect(option.rect, option.palette.brush(group, QPalette::Highlight));
        }

        QRect free = option.rect.adjusted(Gap / 2, 0, -Gap / 2, 0);
        const auto takeLeft = [&](int width) {
            const QRect cell(free.left(), free.top(), width, free.height());
            free.setLeft(free.left() + width + Gap);
            return cell;
        };
        // `QRect::right()` is the last pixel inside, hence the 1. With `right` at 196 and a width
        // of 16, `free` then ends at 174 and the cell covers 181 to 196.
        const auto takeRight = [&](int width) {
            free.setRight(free.right() - width - Gap);
            return QRect(free.right() + 1 + Gap, free.top(), width, free.height());
        };
        // Long names differ at their ends: that of a coordinate system closes with its unit.
        const auto write = [&](const QRect &cell, const QString &text, QPalette::ColorRole role = QPalette::Text) {
            painter->setPen(option.palette.color(group, isSelected ? QPalette::HighlightedText : role));
            painter->drawText(cell, Qt::AlignVCenter,
                              option.fontMetrics.elidedText(text, Qt::ElideMiddle, cell.width()));
        };
        const auto widthOf = [&](const QString &text) { return option.fontMetrics.horizontalAdvance(text) + 2; };

        painter->save();
        // The place of the icon is taken even when there is none, so that the columns beside it
        // line up from row to row.
        qvariant_cast<QIcon>(index.data(Qt::DecorationRole))
            .paint(painter, layout == ListLayout::Integrity ? takeLeft(IconSide) : takeRight(IconSide));
        if (layout == ListLayout::Numbered) {
            write(takeLeft(widthOf("0:")), QString::number(index.row()) + ":");
        }
        const QString code = QString::number(row.code);
        // Codes of up to five digits share one width, so their names begin at the same place; a
        // longer code widens its own row.
        write(takeLeft(std::max(widthOf("00000"), widthOf(code))), code, QPalette::Link);
        if ((layout == ListLayout::CRS || layout == ListLayout::Integrity) && !row.description.empty()) {
            const QString kind = q(row.GetCRSKindAbbreviation());
            write(takeRight(std::max(widthOf("comp"), widthOf(kind))), kind);
        }
        write(free, q(row.name));
        painter->restore();
    }

  private:
    const EntityListModel &model_;
};

} // namespace

QIcon IntegrityIcon(EPSG::IntegrityStatus status) {
    return Icon(status == EPSG::IntegrityStatus::HasErrors          ? "status_failed"
                : status == EPSG::IntegrityStatus::MatchesReference ? "status_passed"
                                                                    : "status_unknown");
}

EntityListModel::EntityListModel(ListLayout layout, QObject *parent) : QAbstractListModel(parent), layout_(layout) {}

// The reset makes attached views drop their current row and selection, so whoever wants to keep
// the choice must note it before and restore it after.
void EntityListModel::SetRows(EntitySummaries rows) {
    beginResetModel();
    rows_ = std::move(rows);
    endResetModel();
}

void EntityListModel::SetUpView(QListView *view) {
    // The view may measure one row and take its height for all, which matters with thousands of
    // them.
    view->setUniformItemSizes(true);
    view->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    // A view doesn't own its delegate. This one is a child of the model, whose reference it holds.
    view->setItemDelegate(new ColumnsDelegate(this));
}

int EntityListModel::rowCount(const QModelIndex &parent) const {
    return parent.isValid() ? 0 : static_cast<int>(rows_.size());
}

QVariant EntityListModel::data(const QModelIndex &index, int role) const {
    if (!index.isValid() || index.row() >= static_cast<int>(rows_.size())) {
        return {};
    }
    const EPSG::EntitySummary &row = rows_[static_cast<std::size_t>(index.row())];
    switch (role) {
    case Qt::DisplayRole:
        // A numbered row 3 reads "3:  4326  WGS 84". A combo takes its current text from here,
        // though the delegate paints the rows of the list without it.
        return q((layout_ == ListLayout::Numbered ? std::to_string(index.row()) + ":  " : "") +
                 std::to_string(row.code) + "  " + row.name);
    case Qt::ToolTipRole:
        return q(row.name + (row.deprecated ? " (deprecated)" : ""));
    case Qt::DecorationRole:
        if (layout_ == ListLayout::Integrity) {
            return IntegrityIcon(row.integrityStatus);
        }
        return row.deprecated ? Icon("deprecated") : QVariant();
    default:
        return {};
    }
}

// Role, number of hits and flags are ignored: at most one row comes back, by the beginning of its
// name or code. An empty text matches the row where the search starts.
QModelIndexList EntityListModel::match(const QModelIndex &start, int, const QVariant &value, int,
                                       Qt::MatchFlags) const {
    const QString typed = value.toString();
    const auto first = static_cast<std::size_t>(std::max(start.row(), 0));
    for (std::size_t i = 0; i < rows_.size(); ++i) {
        // Goes round once from the start row: with five rows and a start at 3, the order is 3, 4,
        // 0, 1, 2. An empty list never gets to the division.
        const std::size_t row = (first + i) % rows_.size();
        if (q(rows_[row].name).startsWith(typed, Qt::CaseInsensitive) ||
            QString::number(rows_[row].code).startsWith(typed)) {
            return {index(static_cast<int>(row))};
        }
    }
    return {};
}

} // namespace Gui
