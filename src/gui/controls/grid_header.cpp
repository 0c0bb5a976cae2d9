/*
 * Paints the fixed rows of the grid model as a header of several levels. Qt asks for one section
 * at a time, so a merged cell is drawn once for each section and level that it covers, every time
 * in full size but clipped to that part. The parts join into one cell with one text. The model
 * counts its fixed columns and the header doesn't, hence the conversions between the two.
 */
#include "gui/controls/grid_header.h"

#include "gui/controls/string_grid_model.h"

#include <algorithm>

#include <QPainter>

namespace Gui {

namespace {

// Counted as in the model, with the fixed columns and rows.
struct Origin {
    int col;
    int row;
};

/// The cell that covers this one: one to the left or above that is merged with it, or else itself.
Origin FindOrigin(const StringGridModel &model, int col, int row) {
    // Searches from the top left, so a merged cell is found before the cells that it hides. A cell
    // at column 1 with a span of 2 covers column 2, as 1 + 2 > 2, but not column 3.
    for (int r = 0; r <= row; ++r) {
        for (int c = 0; c <= col; ++c) {
            const StringGridModel::Cell &cell = model.At(c, r);
            if (c + cell.colSpan > col && r + cell.rowSpan > row) {
                return {c, r};
            }
        }
    }
    return {col, row};
}

} // namespace

GridHeader::GridHeader(StringGridModel *model, QWidget *parent) : QHeaderView(Qt::Horizontal, parent), model_(model) {
    setSectionsClickable(false);
}

// Never 0, since paintSection divides by it.
int GridHeader::Levels() const { return std::max(model_->FixedRows(), 1); }

// Each section draws its own slice of the merged cells that cover it.
void GridHeader::paintSection(QPainter *painter, const QRect &rect, int column) const {
    const int height = rect.height() / Levels();
    for (int row = 0; row < model_->FixedRows(); ++row) {
        const Origin origin = FindOrigin(*model_, column + model_->FixedCols(), row);
        const StringGridModel::Cell &cell = model_->At(origin.col, origin.row);
        // The merged cell as a range of header sections, cut off where it reaches into the fixed
        // columns or past the end. With one fixed column, a cell at column 1 with a span of 2
        // becomes sections 0 to 1.
        const int first = std::max(origin.col - model_->FixedCols(), 0);
        const int last = std::min(origin.col + cell.colSpan - model_->FixedCols(), count()) - 1;
        const int left = sectionViewportPosition(first);
        const int right = sectionViewportPosition(last) + sectionSize(last);
        const QRect whole(left, rect.top() + origin.row * height, right - left, height * cell.rowSpan);

        QStyleOptionHeader option;
        initStyleOption(&option);
        option.rect = whole;
        option.section = column;
        // Shortened to the merged width rather than to that of the section, so every slice shows a
        // piece of the same text.
        option.text = fontMetrics().elidedText(cell.text, Qt::ElideRight, whole.width() - 8);
        option.textAlignment = cell.alignment | Qt::AlignVCenter;
        option.position = QStyleOptionHeader::Middle;
        painter->save();
        // Without the clip, each section would paint over its neighbours and the other levels.
        painter->setClipRect(QRect(rect.left(), rect.top() + row * height, rect.width(), height), Qt::IntersectClip);
        style()->drawControl(QStyle::CE_Header, &option, painter, this);
        painter->restore();
    }
}

QSize GridHeader::sectionSizeFromContents(int column) const {
    const QSize one = QHeaderView::sectionSizeFromContents(column);
    return {one.width(), one.height() * Levels()};
}

} // namespace Gui
