/*
 * Tests a list of graphics files that is kept in step with a grid: row 0 is the header, so file 0
 * stands in row 1. Changes by the user are reported to an observer, separately for the list itself
 * and for the attributes of its files, while SetFiles reports nothing. The tests add files through
 * real and prepared dialogs, move and remove rows, and edit colour and check box inside the grid.
 */
#include "gui/controls/colour_button.h"
#include "gui/controls/string_grid.h"
#include "gui/frames/graphics_files_list_frame.h"
#include "tests/support/temp_folder.h"
#include "tests/support/test_desktop.h"

#include <QAction>
#include <QListView>
#include <gtest/gtest.h>

using App::GraphicsFileAttributes;

namespace {

// Counts the two kinds of notification, so that a test can see missing ones as well as superfluous
// ones.
struct Changes : GraphicsFilesListFrameObserver {
    int files = 0;
    int attributes = 0;
    void OnGraphicsFilesChanged() override { ++files; }
    void OnGraphicsFileAttributesChanged() override { ++attributes; }
};

// Makes one file per character: "12" gives /maps/1.dxf and /maps/2.dxf. Names turns the files back
// into such a string, so an order can be compared as text.
std::vector<GraphicsFileAttributes> Files(const std::string &names) {
    std::vector<GraphicsFileAttributes> files;
    for (const char name : names) {
        files.emplace_back(std::string("/maps/") + name + ".dxf");
    }
    return files;
}

std::string Names(const TGraphicsFilesListFrame &frame) {
    std::string names;
    for (const GraphicsFileAttributes &file : frame.GetFiles()) {
        // "/maps/" is six characters long, so index 6 is the character that Files put in.
        names += file.fileName.at(6);
    }
    return names;
}

} // namespace

TEST(GraphicsFilesListFrame, AddsFilesOnce) {
    TestDesktop desktop;
    const TempFolder folder;
    for (const char *name : {"a.DXF", "b.shp", "c.csv", "d.txt"}) {
        folder.Write(name, "");
    }
    Changes changes;
    TGraphicsFilesListFrame frame(&changes, {.initialFolder = folder.Path(), .checkTitle = "Plot"});
    frame.show();
    EXPECT_FALSE(frame.PopupMenuRemoveAllFiles->isEnabled());
    EXPECT_EQ(frame.GraphicsFileList->GetRowCount(), 1);

    desktop.CancelFileDialog();
    EXPECT_FALSE(frame.AddFilesFromDialog());
    EXPECT_EQ(changes.files, 0);
    desktop.ChooseFile(folder.Path("b.shp"));
    EXPECT_TRUE(frame.AddFilesFromDialog());
    desktop.Use<QFileDialog>("the open dialog", [](QFileDialog &dialog) {
        // The filter must let d.txt through, as the list is expected to show four files.
        dialog.selectNameFilter("All files (*)");
        const auto *list = dialog.findChild<QListView *>("listView");
        // The dialog's model reads the folder in the background, so the names are entered once
        // they are there.
        EXPECT_TRUE(QTest::qWaitFor([list] { return list->model()->rowCount(list->rootIndex()) == 4; }));
        dialog.findChild<QLineEdit *>("fileNameEdit")->setText(R"("a.DXF" "b.shp" "c.csv" "d.txt")");
        // QFileDialog makes accept protected; in its base class QDialog it is public, and the
        // virtual call still reaches the override.
        static_cast<QDialog &>(dialog).accept();
    });
    EXPECT_TRUE(frame.AddFilesFromDialog());
    // One notification for each dialog that added something, however many files it brought. The
    // cancelled one gave none.
    EXPECT_EQ(changes.files, 2);
    ASSERT_EQ(desktop.messages.size(), 1U);
    EXPECT_EQ(desktop.messages[0].text, "The file \"b.shp\" is already in the list.");

    std::string rows;
    for (int row = 0; row < frame.GraphicsFileList->GetRowCount(); ++row) {
        rows += frame.GraphicsFileList->GetCell(0, row) + " " + frame.GraphicsFileList->GetCell(2, row) + "\n";
    }
    // b.shp came first and is not repeated. The type is the extension in capitals, and stays empty
    // for a file that is no known graphics type.
    EXPECT_EQ(rows, "File Type\nb.shp SHP\na.DXF DXF\nc.csv CSV\nd.txt \n");
    EXPECT_EQ(frame.GetFiles()[1], GraphicsFileAttributes(folder.Path("a.DXF")));
    TestDesktop::SavePicture(frame, "graphics_files_list_frame");
    // Too small on purpose: the window stops at its minimum size, which the picture then shows.
    frame.resize(1, 1);
    TestDesktop::SavePicture(frame, "graphics_files_list_frame_smallest");
}

TEST(GraphicsFilesListFrame, MovesAndRemovesSelectedRows) {
    const struct {
        // Grid rows, so 1 is the first file. The selection is dropped in front of dropRow, counted
        // before the move: rows 4 and 5 dropped at 2 turn 12345 into 14523, and 6 means behind the
        // last file.
        int first, count;
        int dropRow; // 0: removed instead
        const char *after;
    } cases[] = {
        {4, 2, 2, "14523"}, {1, 2, 5, "34125"}, {1, 2, 6, "34512"}, {2, 3, 3, "12345"},
        {2, 3, 5, "12345"}, {2, 3, 0, "15"},    {5, 1, 0, "1234"},
    };
    for (const auto &[first, count, dropRow, after] : cases) {
        SCOPED_TRACE(after);
        Changes changes;
        TGraphicsFilesListFrame frame(&changes, {.checkTitle = "Plot"});
        frame.SetFiles(Files("12345"));
        EXPECT_EQ(changes.files, 0);
        frame.GraphicsFileList->SelectRows(first, count);
        EXPECT_EQ(frame.PopupMenuRemoveSelectedFile->text(),
                  count == 1 ? "Remove Selected File" : "Remove Selected Files");
        if (dropRow == 0) {
            frame.PopupMenuRemoveSelectedFile->trigger();
        } else {
            emit frame.GraphicsFileList->RowsDropped(dropRow);
        }
        EXPECT_EQ(Names(frame), after);
        // Dropping a selection inside itself or right behind it, as rows 2 to 4 at 3 or 5, changes
        // nothing and must not be reported.
        EXPECT_EQ(changes.files, std::string(after) == "12345" ? 0 : 1);
        // Row 2 shows the second file, which proves that the grid was updated along with the list.
        EXPECT_EQ(frame.GraphicsFileList->GetCell(0, 2), std::string(1, after[1]) + ".dxf");
    }
}

TEST(GraphicsFilesListFrame, ChangesColourAndCheckInPlace) {
    Changes changes;
    // Without the type column, colour is column 1 and the check box column 2.
    TGraphicsFilesListFrame frame(&changes, {.showType = false, .checkTitle = "Plot"});
    frame.SetFiles(Files("12"));
    // With two files, index 2 is past the end. The call is ignored and not reported.
    frame.SetFileChecked(2, false);
    EXPECT_EQ(changes.attributes, 0);
    frame.SetFileChecked(0, false);
    EXPECT_FALSE(frame.GraphicsFileList->GetCheckBoxState(2, 1));

    frame.show();
    const auto cell = [&frame](int row, int col) {
        return frame.GraphicsFileList->visualRect(frame.GraphicsFileList->model()->index(row, col));
    };
    // The colour button lies on top of its cell, so it is found by position in the viewport. Its
    // signal stands for a choice in the colour dialog.
    emit qobject_cast<Gui::ColourButton *>(frame.GraphicsFileList->viewport()->childAt(cell(1, 1).center()))
        ->ColourSelected(App::Colours::Red);
    frame.GraphicsFileList->setCurrentIndex(frame.GraphicsFileList->model()->index(1, 2));
    QTest::keyClick(frame.GraphicsFileList, Qt::Key_Space);
    // One each for SetFileChecked on file 0, the colour, and the space key.
    EXPECT_EQ(changes.attributes, 3);
    EXPECT_EQ(frame.GetFiles()[0], GraphicsFileAttributes("/maps/1.dxf", false));
    EXPECT_EQ(frame.GetFiles()[1], GraphicsFileAttributes("/maps/2.dxf", false, App::Colours::Red));

    frame.SetFiles(Files("3"));
    frame.SetFiles(Files("345"));
    // Buttons of replaced rows may still wait for their deferred deletion. Carrying it out now
    // leaves those in use: three, one per file.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    EXPECT_EQ(frame.GraphicsFileList->findChildren<Gui::ColourButton *>().size(), 3);
    frame.ClearFiles();
    // Clearing is reported once; the calls of SetFiles before it were not.
    EXPECT_EQ(changes.files, 1);
    EXPECT_EQ(frame.GraphicsFileList->GetRowCount(), 1);
}
