/*
 * Shares out the width that the fixed columns leave among the stretching ones, whenever the header
 * or its view changes size or a column is set. A column stretches for as long as it has an entry
 * in the map of minimum widths. Resizing a column from outside Fit removes its entry, so it counts
 * as fixed from then on.
 */
#include "gui/controls/column_fitter.h"

#include <algorithm>

#include <QEvent>
#include <QHeaderView>
#include <QScopedValueRollback>

namespace Gui {

namespace {

QWidget *ViewportOf(const QHeaderView *header) {
    // The header must already belong to its table or list, as the parent is cast without a check.
    return static_cast<QAbstractScrollArea *>(header->parentWidget())->viewport();
}

} // namespace

ColumnFitter::ColumnFitter(QHeaderView *header) : QObject(header), header_(header) {
    // Qt would otherwise widen the last column itself and work against Fit.
    header_->setStretchLastSection(false);
    header_->installEventFilter(this);
    ViewportOf(header_)->installEventFilter(this); // a hidden header hears of no new size
    connect(header_, &QHeaderView::sectionResized, this, &ColumnFitter::OnSectionResized);
}

void ColumnFitter::SetStretching(int column, int minimumWidth) {
    minimumWidths_[column] = minimumWidth;
    Fit();
}

void ColumnFitter::SetFixed(int column, int width) {
    minimumWidths_.erase(column);
    header_->resizeSection(column, width);
    Fit();
}

void ColumnFitter::Fit() {
    // Each resize below calls OnSectionResized at once. Without the flag that would take the
    // column for one resized by the user and stop its stretching.
    const QScopedValueRollback fitting(fitting_, true);
    int room = header_->isHidden() ? ViewportOf(header_)->width() : header_->width();
    for (int column = 0; column < header_->count(); ++column) {
        if (!IsStretching(column)) {
            room -= header_->sectionSize(column);
        }
    }
    int columnsLeft = static_cast<int>(minimumWidths_.size());
    for (const auto &[column, minimumWidth] : minimumWidths_) {
        // Each column gets an equal part of what is still free, but at least its minimum; later
        // ones make up for it. With 300 free and minimums of 50, 150 and 50, the widths are 100,
        // 150 and 50.
        const int width = std::max(room / columnsLeft--, minimumWidth);
        room -= width;
        if (column < header_->count()) {
            header_->resizeSection(column, width);
        }
    }
}

bool ColumnFitter::eventFilter(QObject *, QEvent *event) {
    if (event->type() == QEvent::Resize) {
        Fit();
    }
    return false;
}

void ColumnFitter::OnSectionResized(int column) {
    if (fitting_) {
        return;
    }
    minimumWidths_.erase(column);
    Fit();
}

} // namespace Gui
