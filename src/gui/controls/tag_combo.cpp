/*
 * Fills a combo box whose items keep an integer tag as Qt user data, and selects by index, tag or
 * text. Each way of selecting ends in `SetItemIndex`, which settles what an unusable index means.
 */
#include "gui/controls/tag_combo.h"

#include "gui/base/text.h"

#include <algorithm>

#include <QAbstractItemView>
#include <QScrollBar>
#include <QSignalBlocker>
#include <QWheelEvent>

namespace Gui {

TagCombo::TagCombo(QWidget *parent) : QComboBox(parent) {}

void TagCombo::SetItems(const std::vector<std::string> &texts) {
    clear();
    for (const std::string &text : texts) {
        AddItem(text);
    }
}

void TagCombo::AddItem(std::string_view text, int tag) {
    const QSignalBlocker blocker(this); // Qt selects the first item that comes
    // This is -1 while nothing is selected, and putting it back keeps it so.
    const int index = currentIndex();
    addItem(q(text), tag);
    setCurrentIndex(index);
}

// With 3 items, 7 becomes 0 and -1 stays.
void TagCombo::SetItemIndex(int index) { setCurrentIndex(index >= -1 && index < count() ? index : 0); }

void TagCombo::SelectByTag(int tag, int defaultIndex) {
    // Gives -1 for an unknown tag; the default index then passes the same range check.
    const int index = findData(tag);
    SetItemIndex(index >= 0 ? index : defaultIndex);
}

void TagCombo::SelectByText(std::string_view text, int defaultIndex) {
    const int index = findText(q(text), Qt::MatchExactly | Qt::MatchCaseSensitive);
    SetItemIndex(index >= 0 ? index : defaultIndex);
}

std::string TagCombo::GetSelectedText() const { return s(itemText(currentIndex())); }

int TagCombo::GetSelectedTag() const { return currentIndex() < 0 ? -1 : currentData().toInt(); }

// Long texts, such as names of files, must not keep a window from getting smaller.
QSize TagCombo::minimumSizeHint() const {
    const QSize size = QComboBox::minimumSizeHint();
    // With characters 7 wide and a height of 24 the limit is 12 * 7 + 24 = 108, whatever the texts
    // need.
    return {std::min(size.width(), 12 * fontMetrics().averageCharWidth() + size.height()), size.height()};
}

void TagCombo::showPopup() {
    // Wide enough for the texts also where the box itself is narrow.
    view()->setMinimumWidth(view()->sizeHintForColumn(0) + view()->verticalScrollBar()->sizeHint().width());
    QComboBox::showPopup();
}

void TagCombo::wheelEvent(QWheelEvent *event) {
    if (wheelEnabled_) {
        QComboBox::wheelEvent(event);
    } else {
        event->ignore();
    }
}

YesNoCombo::YesNoCombo(QWidget *parent) : TagCombo(parent) {
    setMaxVisibleItems(2);
    // The order matters: `SetValue` and `GetValue` take index 1 for yes.
    SetItems({"No", "Yes"});
}

} // namespace Gui
