/*
 * Works an editable grid with key presses, clicks, drops and wheel turns, and reads the outcome
 * from its cells, selection and signals. The grid counts its header rows, so the first row of data
 * is 1 with one header row, while the Qt model behind it starts at 0. Tests on the fixture begin
 * with three columns and six rows, header included, of which rows 1 and 2 have texts. The others
 * build a grid of their own to look at its initial state or at other headers.
 */
#include "gui/controls/colour_button.h"
#include "gui/controls/string_grid.h"
#include "tests/support/test_desktop.h"

#include <QComboBox>
#include <QDropEvent>
#include <QHeaderView>
#include <QMimeData>
#include <QScrollBar>
#include <QSignalSpy>
#include <QTest>
#include <QWheelEvent>
#include <gtest/gtest.h>

using Gui::StringGrid;

namespace {

// The middle of a cell as the grid counts it, with one header row and no header column.
QPoint Middle(const StringGrid &grid, int col, int row) {
    // Grid row 1 is model row 0, hence the subtraction. The rectangle is in viewport coordinates,
    // which is why Click sends its event to the viewport and not to the grid.
    return grid.visualRect(grid.model()->index(row - 1, col)).center();
}

void Click(StringGrid &grid, int col, int row, Qt::KeyboardModifiers modifiers = {}) {
    QTest::mouseClick(grid.viewport(), Qt::LeftButton, modifiers, Middle(grid, col, row));
}

class StringGridTest : public testing::Test {
  protected:
    StringGridTest() {
        grid.AddColumn("Line Type", 120);
        grid.AddColumn("Line Type Name", 120);
        grid.AddColumn("Plot", 60);
        // The middle column takes the width that the other two leave over. Tests that set exact
        // widths have to turn this off first.
        grid.SetStretchColumn(1);
        grid.SetRowCount(6);
        grid.SetRowTexts(1, "P", "Prime");
        grid.SetRowTexts(2, "I", "Infill");
        grid.resize(420, 220);
        grid.show();
    }

    // Makes the protected dropEvent callable, so that a test can hand over a drop without a real
    // drag.
    struct Grid : StringGrid {
        using StringGrid::dropEvent;
        using StringGrid::StringGrid;
    };
    Grid grid{3};
};

} // namespace

TEST(StringGrid, BeginsWithAHeaderAndARow) {
    const StringGrid grid(6);
    EXPECT_EQ(grid.GetRowCount(), 2);
    EXPECT_EQ(grid.model()->rowCount(), 1);
    // Row 0 is the header and can't be a selected row, so it stands for no selection.
    EXPECT_EQ(grid.GetSelectedRow(), 0);
    EXPECT_EQ(grid.GetSelectedRowCount(), 0);
}

TEST_F(StringGridTest, HoldsTexts) {
    EXPECT_EQ(grid.GetCell(1, 0), "Line Type Name");
    EXPECT_EQ(grid.GetCell(1, 2), "Infill");
    // Six rows are numbered 0 to 5, so row 6 is outside and reads as empty.
    EXPECT_EQ(grid.GetCell(1, 6), "");
    // The range is from first to last, both included. From 2 to 1 is empty and clears nothing,
    // while 2 to 2 clears one row.
    grid.ClearRows(2, 1);
    EXPECT_EQ(grid.GetCell(1, 2), "Infill");
    grid.ClearRows(2, 2);
    EXPECT_EQ(grid.GetCell(1, 2), "");
    EXPECT_EQ(grid.GetCell(1, 1), "Prime");
    grid.SetRowCount(1);
    EXPECT_EQ(grid.GetRowCount(), 1);
}

TEST_F(StringGridTest, IsEditedFromTheKeyboard) {
    // Until the window is active, QApplication::focusWidget() can be null, and the keys below are
    // sent to it.
    ASSERT_TRUE(QTest::qWaitForWindowActive(&grid));
    QSignalSpy edits(&grid, &StringGrid::CellEdited);
    grid.FocusCell(0, 3);
    QTest::keyClicks(&grid, "R");
    // Typing in the grid has opened an editor that now has the focus, so the following keys go to
    // the focus widget. Tab stores the text and moves on to an editor in the next column.
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Tab);
    QTest::keyClicks(QApplication::focusWidget(), "Reshoot");
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
    // Qt may deliver the text of an editor closed with Return through a queued call, so pending
    // events are handled before the cells are read.
    QCoreApplication::processEvents();
    EXPECT_EQ(grid.GetCell(0, 3), "R");
    EXPECT_EQ(grid.GetCell(1, 3), "Reshoot");
    ASSERT_EQ(edits.count(), 2);
    // One signal came for each stored cell, with the column first and the row as the grid counts
    // it.
    EXPECT_EQ(edits.back(), (QList<QVariant>{1, 3}));

    // First one column is closed to typing, then the whole grid. The keys must leave the texts as
    // they are in both cases.
    grid.SetColumnReadOnly(0);
    grid.FocusCell(0, 1);
    QTest::keyClicks(&grid, "X");
    EXPECT_EQ(grid.GetCell(0, 1), "P");
    grid.DisableEditing();
    grid.FocusCell(1, 1);
    QTest::keyClicks(&grid, "X");
    EXPECT_EQ(grid.GetCell(1, 1), "Prime");
}

TEST_F(StringGridTest, OffersChoices) {
    grid.SetColumnChoices(1, {"Prime", "Reshoot"});
    // The ASSERT macros return from the function they are in, so this lambda must return nothing,
    // and a failure ends the lambda but not the test.
    const auto choose = [this](std::initializer_list<Qt::Key> keys) {
        Click(grid, 1, 2);
        auto *combo = grid.findChild<QComboBox *>();
        ASSERT_TRUE(combo);
        ASSERT_TRUE(QTest::qWaitFor([combo] { return combo->view()->isVisible(); })) << "one click opens the list";
        EXPECT_EQ(combo->currentIndex(), -1) << "Infill isn't offered";
        for (const Qt::Key key : keys) {
            QTest::keyClick(combo->view(), key);
        }
        // The editor may be deleted a little later than it closes. Without the wait, the next call
        // could find the old combo box.
        EXPECT_TRUE(QTest::qWaitFor([this] { return !grid.findChild<QComboBox *>(); }));
    };
    choose({Qt::Key_Escape});
    EXPECT_EQ(grid.GetCell(1, 2), "Infill");
    // End goes to the last choice, Reshoot, and Return takes it. Escape before that had to keep
    // Infill, although it isn't among the choices.
    choose({Qt::Key_End, Qt::Key_Return});
    EXPECT_EQ(grid.GetCell(1, 2), "Reshoot");
}

TEST_F(StringGridTest, HasCheckBoxes) {
    grid.AddCheckBox(2, 1, false);
    EXPECT_FALSE(grid.SetCheckBoxState(2, 2, true)) << "there is none";
    EXPECT_TRUE(grid.SetCheckBoxState(2, 1, true));
    EXPECT_TRUE(grid.GetCheckBoxState(2, 1));
    // The spy starts after the change made by code, so the one signal it sees is from the Space
    // key. It carries the column, the row and the new state.
    QSignalSpy clicks(&grid, &StringGrid::CheckBoxClicked);
    grid.FocusCell(2, 1);
    QTest::keyClick(&grid, Qt::Key_Space);
    EXPECT_FALSE(grid.GetCheckBoxState(2, 1));
    ASSERT_EQ(clicks.count(), 1);
    EXPECT_EQ(clicks.front(), (QList<QVariant>{2, 1, false}));
}

TEST_F(StringGridTest, SelectsRows) {
    grid.SetRowSelect(true, false);
    grid.SelectRows(true, 0, 1);
    EXPECT_EQ(grid.GetSelectedRows(), std::vector{1});
    int left = 0, right = 0, top = 0, bottom = 0;
    EXPECT_TRUE(grid.GetSelection(true, left, right, top, bottom));
    // With true, the rows come back without the header counted, so grid row 1 is 0. With false, as
    // below, rows 4 and 5 keep their numbers. The columns are 0 to 2 because whole rows are
    // selected.
    EXPECT_EQ((std::vector{left, right, top, bottom}), (std::vector{0, 2, 0, 0}));
    // The end is cut to the last row, 5.
    grid.SelectRows(4, 99);
    EXPECT_EQ(grid.GetSelectedRows(), (std::vector{4, 5}));
    EXPECT_TRUE(grid.GetSelection(false, left, right, top, bottom));
    EXPECT_EQ((std::vector{left, right, top, bottom}), (std::vector{0, 2, 4, 5}));
    Click(grid, 0, 2, Qt::ControlModifier);
    EXPECT_EQ(grid.GetSelectedRow(), 2);

    grid.SetRowSelect(true, true);
    Click(grid, 0, 2);
    Click(grid, 0, 4, Qt::ControlModifier);
    // In this mode SelectRow adds to the selection, so 2 and 4 stay selected beside 5.
    grid.SelectRow(5);
    EXPECT_EQ(grid.GetSelectedRows(), (std::vector{2, 4, 5}));
    grid.ClearRowSelect();
    EXPECT_EQ(grid.GetSelectedRow(), 0);
    EXPECT_FALSE(grid.GetSelection(false, left, right, top, bottom));
}

TEST_F(StringGridTest, TellsWhereRowsAreDropped) {
    grid.EnableRowDragDrop();
    QSignalSpy drops(&grid, &StringGrid::RowsDropped);
    const auto drop = [&](const QPoint &position) {
        const QMimeData data;
        QDropEvent event(position, Qt::MoveAction, &data, Qt::LeftButton, {});
        grid.dropEvent(&event); // the offscreen desktop can't drag
        // Gives -1 when no signal came. Taking the signal out of the spy keeps a later drop from
        // reading an earlier answer.
        return drops.isEmpty() ? -1 : drops.takeLast().front().toInt();
    };
    // A drop in the upper half of row 3 goes before it, and one in the lower half goes before row
    // 4.
    EXPECT_EQ(drop(Middle(grid, 0, 3) - QPoint(0, 5)), 3);
    EXPECT_EQ(drop(Middle(grid, 0, 3) + QPoint(0, 5)), 4);
    // Below the last row, 5, the answer is 6: one past the end, equal to the row count. Receivers
    // must expect a row that doesn't exist.
    EXPECT_EQ(drop(Middle(grid, 0, 5) + QPoint(0, 40)), 6);
    EXPECT_EQ(grid.GetRowCount(), 6);
    EXPECT_EQ(grid.GetCell(0, 1), "P") << "the owner moves its records";
}

TEST_F(StringGridTest, ShowsItsCells) {
    grid.SetRowTexts(3, "R", "Reshoot after a very long name that no column can hold in whole");
    for (int row = 1; row < 4; ++row) {
        grid.AddCheckBox(2, row, row != 2);
    }
    grid.SetCellControl(0, 4, new Gui::ColourButton(App::Colours::Blue));
    grid.FocusCell(1, 2);
    TestDesktop::SavePicture(grid, "string_grid");
    // The stretched column makes the columns fill the viewport exactly. Fitting them to their
    // texts below gives that up, as the long name needs more room.
    EXPECT_EQ(grid.horizontalHeader()->length(), grid.viewport()->width());
    grid.AutoFitColumns(true);
    EXPECT_GT(grid.columnWidth(1), 300) << "wide enough for the text";
}

TEST_F(StringGridTest, SizesItsColumns) {
    // With stretching on, column 1 would take the spare width and not keep the 80 set below.
    grid.SetStretch(false);
    grid.SetCell(0, 3, std::string(100, 'W'));
    // The numbers are the width to set now, then the least and the greatest width for sizing by
    // content. The 100 letters in column 0 stop at 200, and the empty column 2 stays at 50.
    grid.SetColumnWidths(80, 50, 200);
    EXPECT_EQ(grid.columnWidth(1), 80);
    // False leaves the header text out of the measuring, so the second call with true has to make
    // column 1 wider.
    grid.AutoSizeColumns(false, 4);
    EXPECT_EQ(grid.columnWidth(0), 200);
    EXPECT_EQ(grid.columnWidth(2), 50);
    const int withoutHeader = grid.columnWidth(1);
    grid.AutoSizeColumns(true, 4);
    EXPECT_GT(grid.columnWidth(1), withoutHeader) << "the header is longer than the cells";
}

TEST_F(StringGridTest, TurnsWithTheWheel) {
    grid.SetRowCount(100);
    grid.FocusCell(0, 10);
    const int top = grid.verticalScrollBar()->value();
    const auto turn = [this] {
        // A turn of 120 is one notch of a usual wheel in Qt, and the minus sign means downwards.
        QWheelEvent event(QPointF(5, 5), grid.mapToGlobal(QPointF(5, 5)), {}, QPoint(0, -120), Qt::NoButton, {},
                          Qt::NoScrollPhase, false);
        QApplication::sendEvent(grid.viewport(), &event);
    };
    grid.SetWheelScroll(1);
    turn();
    EXPECT_EQ(grid.verticalScrollBar()->value(), top + 1);
    EXPECT_EQ(grid.GetSelectedRow(), 0);
    // Until now a notch moved the view by one row and selected nothing. From here it moves from
    // the focused row, 10, to 11 and selects that.
    grid.SetWheelMovesSelection(true);
    turn();
    EXPECT_EQ(grid.GetSelectedRow(), 11);
}

TEST(StringGrid, MergesHeadersAndKeepsAHeaderColumn) {
    StringGrid grid(5);
    // No header columns and two header rows, so data starts at row 2, and the row count of 4 set
    // below leaves two rows in the model.
    grid.SetFixedColsRows(0, 2);
    for (int col = 0; col < 5; ++col) {
        grid.AddColumn("", 80);
    }
    // Arguments are column, row, columns wide and rows high. Node 1 covers columns 0 and 1, Node 2
    // covers 2 and 3, and column 4 stays on its own.
    grid.MergeCells(0, 0, 2, 1);
    grid.MergeCells(2, 0, 2, 1);
    grid.SetCell(0, 0, "Node 1");
    grid.SetCell(2, 0, "Node 2");
    grid.SetCellAlignment(0, 0, Qt::AlignCenter);
    grid.SetCellAlignment(2, 0, Qt::AlignCenter);
    const char *names[] = {"Name", "Type", "Name", "Type", "Category"};
    for (int col = 0; col < 5; ++col) {
        grid.SetCell(col, 1, names[col]);
    }
    grid.SetRowCount(4);
    grid.SetRowTexts(2, "S1", "Source", "T1", "Tailbuoy");
    grid.resize(450, 140);
    grid.show();
    TestDesktop::SavePicture(grid, "string_grid_merged");
    EXPECT_EQ(grid.model()->rowCount(), 2);

    StringGrid tests(3);
    // The first column becomes the vertical header, so it doesn't scroll with the rest. GetCell
    // still counts it as column 0.
    tests.SetFixedColsRows(1, 1);
    tests.SetStretch(false);
    for (const char *name : {"Name", "Radial", "Crossline"}) {
        tests.AddColumn(name, 150);
    }
    tests.SetRowCount(3);
    tests.SetRowTexts(1, "V1 - S1", "max 5.0 m\nmean 2.0 m", "max 3.0 m");
    // Row 1 has a cell of two lines and row 2 has none, so their heights must differ afterwards.
    // In the model they are rows 0 and 1.
    tests.AutoSizeRows(0);
    tests.resize(320, 160);
    tests.show();
    EXPECT_EQ(tests.verticalHeader()->width(), 150);
    EXPECT_EQ(tests.GetCell(0, 1), "V1 - S1");
    tests.horizontalScrollBar()->setValue(60);
    EXPECT_EQ(tests.verticalHeader()->x(), 1) << "the names stand still";
    EXPECT_GT(tests.rowHeight(0), tests.rowHeight(1));
    TestDesktop::SavePicture(tests, "string_grid_fixed_column");
}
