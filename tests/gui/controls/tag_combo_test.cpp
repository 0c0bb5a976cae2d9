/*
 * Tests a combo box and a list whose entries carry a number, the tag, beside their text. They are
 * filled, then selected by index, tag, text, click, key or wheel, and the tests read back what is
 * selected. Much of it is about requests that match nothing, where the result is a fallback entry
 * or -1 for no selection. Tags needn't be unique or follow the order of the entries.
 */
#include "gui/controls/tag_combo.h"
#include "gui/controls/tag_list.h"

#include <QSignalSpy>
#include <QTest>
#include <QWheelEvent>
#include <gtest/gtest.h>

using Gui::TagCombo;
using Gui::TagList;

namespace {

// Tag 7 is at index 1 and again at 3, which shows which of the two a search by tag finds.
void FillWithFrequencies(TagCombo &combo) {
    combo.AddItem("Always", 0);
    combo.AddItem("Daily", 7);
    combo.AddItem("Weekly", 2);
    combo.AddItem("Monthly", 7);
}

void TurnWheelDown(QWidget &widget) {
    QWheelEvent event(QPointF(5, 5), widget.mapToGlobal(QPointF(5, 5)), {}, QPoint(0, -120), Qt::NoButton,
                      Qt::NoModifier, Qt::NoScrollPhase, false);
    // sendEvent returns after the widget has handled the event, so callers can check the result at
    // once.
    QApplication::sendEvent(&widget, &event);
}

} // namespace

TEST(TagCombo, SelectsWhatThereIs) {
    TagCombo combo;
    EXPECT_EQ(combo.GetSelectedTag(), -1);
    EXPECT_EQ(combo.GetSelectedText(), "");
    QSignalSpy changes(&combo, &QComboBox::currentIndexChanged);
    FillWithFrequencies(combo);
    // A plain QComboBox selects the first item put into it. This one has to stay at -1 and send no
    // signal while it is filled.
    EXPECT_EQ(combo.GetItemIndex(), -1) << "filling selects nothing";
    EXPECT_EQ(changes.count(), 0);

    const auto after = [&combo](const auto &select) {
        select();
        return combo.GetItemIndex();
    };
    EXPECT_EQ(after([&] { combo.SetItemIndex(3); }), 3);
    // With four entries, 4 and -2 are out of range and select the first one. -1 is no such error:
    // it clears the selection.
    EXPECT_EQ(after([&] { combo.SetItemIndex(4); }), 0);
    EXPECT_EQ(after([&] { combo.SetItemIndex(-1); }), -1);
    EXPECT_EQ(after([&] { combo.SetItemIndex(-2); }), 0);
    EXPECT_EQ(after([&] { combo.SelectByTag(7, 2); }), 1) << "the first of two";
    // The second argument is the index to take when nothing matches. No entry has tag 8, so the
    // result is 2.
    EXPECT_EQ(after([&] { combo.SelectByTag(8, 2); }), 2);
    EXPECT_EQ(after([&] { combo.SelectByText("Monthly", 0); }), 3);
    EXPECT_EQ(combo.GetSelectedTag(), 7);
    // Texts must match in whole and in case. "monthly" and "Month" find nothing and give their
    // fallbacks, 0 and -1.
    EXPECT_EQ(after([&] { combo.SelectByText("monthly", 0); }), 0);
    EXPECT_EQ(after([&] { combo.SelectByText("Month", -1); }), -1);

    combo.SetItems({"x", "y"});
    EXPECT_EQ(combo.GetCount(), 2);
    EXPECT_EQ(after([&] { combo.SetItemIndex(1); }), 1);
    // SetItems has replaced the old entries and takes no tags, so y has tag 0 although its index
    // is 1.
    EXPECT_EQ(combo.GetSelectedTag(), 0);
    EXPECT_EQ(combo.GetSelectedText(), "y");
}

TEST(TagCombo, ChangesWithTheWheelUnlessDisabled) {
    TagCombo combo;
    FillWithFrequencies(combo);
    combo.SetItemIndex(0);
    combo.show();
    TurnWheelDown(combo);
    EXPECT_EQ(combo.GetItemIndex(), 1);
    combo.DisableWheel();
    TurnWheelDown(combo);
    EXPECT_EQ(combo.GetItemIndex(), 1);
}

TEST(TagCombo, LongTextsDoNotWidenTheSmallestWindow) {
    TagCombo combo;
    combo.AddItem(std::string(200, 'W'));
    EXPECT_LT(combo.minimumSizeHint().width(), 200);
}

TEST(YesNoCombo, HoldsAFlag) {
    Gui::YesNoCombo combo;
    EXPECT_FALSE(combo.GetValue());
    combo.SetValue(true);
    EXPECT_TRUE(combo.GetValue());
    EXPECT_EQ(combo.GetSelectedText(), "Yes");
    // A letter key selects the entry that begins with it, here No.
    QTest::keyClick(&combo, Qt::Key_N);
    EXPECT_FALSE(combo.GetValue());
}

TEST(TagList, SelectsSeveral) {
    TagList list;
    for (int i = 0; i < 5; ++i) {
        // Tags are ten times the row, so a test can't take an index for a tag by mistake.
        list.AddItem("Line " + std::to_string(i), 10 * i);
    }
    list.show();
    EXPECT_EQ(list.GetSelectedTag(), -1);
    const auto click = [&list](int row, Qt::KeyboardModifiers modifiers) {
        QTest::mouseClick(list.viewport(), Qt::LeftButton, modifiers, list.visualItemRect(list.item(row)).center());
    };
    click(3, {});
    EXPECT_EQ(list.GetSelectedTag(), 30);
    click(1, Qt::ControlModifier);
    // Indexes come back in ascending order, not in the order of the clicks, which was 3 and then
    // 1.
    EXPECT_EQ(list.GetSelectedIndexes(), (std::vector{1, 3}));
    EXPECT_EQ(list.GetSelectedTag(), 10) << "the one with the focus";
    list.SelectAll();
    EXPECT_EQ(list.GetSelectedIndexes().size(), 5u);
    list.ClearSelection();
    EXPECT_TRUE(list.GetSelectedIndexes().empty());
    EXPECT_EQ(list.GetTag(-1), -1);
    EXPECT_EQ(list.GetTag(5), -1);
    list.SetMultiSelect(false);
    click(0, {});
    // With multiple selection off, a click with Ctrl replaces row 0 instead of adding to it.
    click(2, Qt::ControlModifier);
    EXPECT_EQ(list.GetSelectedIndexes(), std::vector{2});
}

TEST(TagList, CanHaveCheckBoxes) {
    TagList list(TagList::Style::CheckList);
    list.AddItem("Radial", 1);
    // Space acts on the current item, so one has to be set before the key is sent.
    list.SetItemIndex(0);
    list.show();
    QTest::keyClick(&list, Qt::Key_Space);
    EXPECT_EQ(list.item(0)->checkState(), Qt::Checked);
}
