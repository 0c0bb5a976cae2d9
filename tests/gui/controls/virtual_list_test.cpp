/*
 * Tests a list that gets its texts, icons and hints from callbacks by row and column tag, so that
 * a great number of rows costs little. The fixture sets the callbacks and counts the requests for
 * text. The tests then change the number of rows, select by mouse, keyboard or call, and compare
 * the selection, the signals and the column widths. Setting the item count is what gives the list
 * its rows, and it comes after the callbacks are in place.
 */
#include "gui/base/icons.h"
#include "gui/controls/virtual_list.h"
#include "tests/support/slowdown.h"
#include "tests/support/test_desktop.h"

#include <chrono>
#include <numeric>

#include <QHeaderView>
#include <QScrollBar>
#include <QSignalSpy>
#include <QTest>
#include <gtest/gtest.h>

using Gui::VirtualList;

namespace {

// The tags differ from the column positions 0, 1 and 2 on purpose, so that a mix-up of the two
// shows: Size is column 2 but tag 10.
enum Tag { File = 0, Sequence = 3, Size = 10 };

class VirtualListTest : public testing::Test {
  protected:
    VirtualListTest() {
        // The File column has no width of its own and takes what the others leave over.
        list.AddColumn("File", 0, File);
        list.AddColumn("Seq", 50, Sequence, Qt::AlignRight);
        list.AddColumn("Size", 75, Size, Qt::AlignRight);
        list.CellText = [this](int row, int tag) {
            ++cellsAsked;
            return tag == File ? "line_" + std::to_string(row) + ".p190" : std::to_string(row);
        };
        list.CellIcon = [](int row, int tag) { return tag == File && row == 1 ? Gui::Icon("warning") : QIcon(); };
        list.RowHint = [](int row) { return "/survey/line_" + std::to_string(row) + ".p190"; };
        list.resize(400, 200);
    }

    void Click(int row, Qt::KeyboardModifiers modifiers = {}) {
        const QRect cell = list.visualRect(list.model()->index(row, 0));
        QTest::mouseClick(list.viewport(), Qt::LeftButton, modifiers, cell.center());
    }
    // Looks at the middle of the first cell, so a row that is cut off at the edge counts as
    // visible if its middle can be seen.
    bool IsVisible(int row) {
        return list.viewport()->rect().contains(list.visualRect(list.model()->index(row, 0)).center());
    }

    // Declared before the list, so that the counter outlives the list whose callback writes to it.
    int cellsAsked = 0;
    VirtualList list;
};

} // namespace

TEST_F(VirtualListTest, SelectsAsTheUserAndTheProgramAsk) {
    list.show();
    list.SetItemCount(10);
    // Setting the count selects the first row. The spy comes after that and doesn't see it.
    EXPECT_EQ(list.GetSelectedIndexes(), std::vector{0});
    QSignalSpy changes(&list, &VirtualList::SelectionChanged);
    Click(2);
    Click(4, Qt::ShiftModifier);
    EXPECT_EQ(list.GetSelectedIndexes(), (std::vector{2, 3, 4}));
    Click(0, Qt::ControlModifier);
    EXPECT_EQ(list.GetSelectedIndexes(), (std::vector{0, 2, 3, 4}));
    // One signal for each of the three clicks, even for the one with Shift that selected several
    // rows.
    EXPECT_EQ(changes.count(), 3);
    QTest::keyClick(&list, Qt::Key_A, Qt::ControlModifier);
    EXPECT_EQ(list.GetSelectedCount(), 10);

    // Ten rows end at 9, so 99 and -1 are dropped without harm to the valid index. The current row
    // moves to 3 as well, or the Down key would not lead to 4.
    list.SelectIndexes({3, 99, -1}, true);
    EXPECT_EQ(list.GetSelectedIndexes(), std::vector{3});
    QTest::keyClick(&list, Qt::Key_Down);
    EXPECT_EQ(list.GetSelectedIndexes(), std::vector{4}) << "the keyboard goes on from there";
    list.SelectIndexes({}, true);
    EXPECT_TRUE(list.GetSelectedIndexes().empty());
    list.SetItemCount(0);
    EXPECT_EQ(list.GetSelectedCount(), 0);
}

TEST_F(VirtualListTest, KeepsTheSelectionWhenRowsComeAndGo) {
    list.SetItemCount(5);
    list.SelectIndexes({1, 4}, false);
    list.ResizeItemCount(8);
    EXPECT_EQ(list.GetSelectedIndexes(), (std::vector{1, 4}));
    // Three rows end at 2, so the selected row 4 goes and row 1 stays. Unlike SetItemCount,
    // resizing doesn't select the first row.
    list.ResizeItemCount(3);
    EXPECT_EQ(list.GetSelectedIndexes(), std::vector{1});
}

TEST_F(VirtualListTest, AsksOnlyForWhatItShows) {
    list.show();
    ASSERT_TRUE(QTest::qWaitForWindowExposed(&list));
    const auto start = std::chrono::steady_clock::now();
    list.SetItemCount(100000);
    QCoreApplication::processEvents();
    // The rows have 300000 cells in all, so the limit fails if the list asks for more than a small
    // part of them.
    EXPECT_LT(cellsAsked, 2000);
    std::vector<int> everySecond;
    // These 5000 rows have gaps between them, so they can't be selected as one range. They run
    // downwards to make 99998 the first in the vector, the row that has to be scrolled into view.
    for (int row = 99998; row >= 90000; row -= 2) {
        everySecond.push_back(row);
    }
    list.SelectIndexes(everySecond, true);
    QCoreApplication::processEvents();
    EXPECT_TRUE(IsVisible(99998));
    // GetSelectedIndexes answers in ascending order, whatever order was asked for.
    std::sort(everySecond.begin(), everySecond.end());
    EXPECT_EQ(list.GetSelectedIndexes(), everySecond);
    list.SelectAll();
    EXPECT_EQ(list.GetSelectedCount(), 100000);
    const std::chrono::duration<double> taken = std::chrono::steady_clock::now() - start;
    RecordProperty("seconds", std::to_string(taken.count()));
    EXPECT_LT(taken.count(), 5 * Slowdown);
}

TEST_F(VirtualListTest, TellsWhichColumnWasClicked) {
    list.show();
    QSignalSpy clicks(&list, &VirtualList::ColumnClicked);
    const QHeaderView *header = list.header();
    // The header handles the mouse in its own viewport. The point is 20 pixels inside the column,
    // away from the edge where a press would start resizing.
    QTest::mouseClick(header->viewport(), Qt::LeftButton, {},
                      QPoint(header->sectionViewportPosition(2) + 20, header->height() / 2));
    ASSERT_EQ(clicks.count(), 1);
    // The signal carries the tag, 10, and not the column position, 2. ShowSortColumn below takes a
    // tag too: Sequence is 3 and marks section 1.
    EXPECT_EQ(clicks.front().front().toInt(), Size);
    list.ShowSortColumn(Sequence, true);
    EXPECT_EQ(header->sortIndicatorSection(), 1);
}

TEST_F(VirtualListTest, FillsItsWidthAndScrollsWhenNarrow) {
    list.SetItemCount(3);
    list.show();
    const QHeaderView *header = list.header();
    EXPECT_EQ(header->length(), list.viewport()->width());
    EXPECT_EQ(header->sectionSize(2), 75 + list.fontMetrics().horizontalAdvance("  ")) << "a gap follows numbers";
    TestDesktop::SavePicture(list, "virtual_list");
    // The two number columns need at least 50 + 75, which leaves less than 55 of 180 for the file
    // name. It must keep 100 all the same, so the list has to scroll sideways.
    list.resize(180, 120);
    QCoreApplication::processEvents();
    EXPECT_GE(header->sectionSize(0), 100) << "a file name stays readable";
    EXPECT_GT(list.horizontalScrollBar()->maximum(), 0);
    list.SetItemCount(30);
    list.ShowSortColumn(File, false);
    QCoreApplication::processEvents();
    TestDesktop::SavePicture(list, "virtual_list_narrow");
    // A width set on the header itself counts as the user's choice. It may be below 100, and the
    // wider window afterwards must not stretch it again.
    list.header()->resizeSection(0, 60);
    list.resize(400, 120);
    QCoreApplication::processEvents();
    EXPECT_EQ(header->sectionSize(0), 60) << "as the user wanted it";
}
