/*
 * Connects a line edit and a combo box through a FileSelectionMediator and checks that the path,
 * the zip member and both controls stay in step, whether the file is set by code, typed or browsed
 * for. The combo box is visible for an archive and lists its members. A chosen member is written
 * as "archive > member" in the full path.
 */
#include "gui/base/file_selection_mediator.h"
#include "tests/support/temp_folder.h"
#include "tests/support/test_desktop.h"
#include "tests/support/zip_file.h"

#include <QComboBox>
#include <QHBoxLayout>
#include <QLineEdit>
#include <QToolButton>
#include <gtest/gtest.h>

namespace {

class FileSelection : public testing::Test {
  protected:
    // The layout hands edit and combo to window. As file is declared after them, it is destroyed
    // first, while both controls still exist.
    FileSelection() {
        WriteZipFile(archive, {{"a.p190", "a"}, {"b.p190", "b"}});
        auto *row = new QHBoxLayout(&window);
        row->addWidget(edit);
        row->addWidget(combo);
        row->addWidget(new QToolButton);
        window.resize(500, 50);
        window.show();
    }

    const TempFolder folder;
    const std::string line = folder.Write("line.p190", "bytes");
    const std::string archive = folder.Path("lines.zip");
    TestDesktop desktop;
    QWidget window;
    QLineEdit *edit = new QLineEdit;
    QComboBox *combo = new QComboBox;
    Gui::FileSelectionMediator file{edit, combo, {.Title = "Open"}};
    std::string path;
    std::string member;
};

} // namespace

TEST_F(FileSelection, ListsTheMembersOfAnArchive) {
    file.SetFile(line);
    EXPECT_FALSE(combo->isVisible());
    EXPECT_EQ(edit->text(), q(line));
    const int whole = edit->width();

    file.SetFile(archive, "b.p190");
    // The layout shares out the width when events are processed; before that the edit would still
    // have its old width.
    QCoreApplication::processEvents();
    EXPECT_EQ(edit->text(), "lines.zip");
    EXPECT_EQ(file.GetFullPath(), archive + " > b.p190");
    EXPECT_NEAR(edit->width(), combo->width(), 1);
    EXPECT_LT(edit->width(), whole / 2 + 1);
    TestDesktop::SavePicture(window, "file_selection");

    // An unknown member gives way to the first one, from which the Down key leads to b.p190.
    file.SetFile(archive, "not in it");
    EXPECT_EQ(file.GetZipMemberName(), "a.p190");
    QTest::keyClick(combo, Qt::Key_Down);
    EXPECT_EQ(file.GetFullPath(), archive + " > b.p190");
}

TEST_F(FileSelection, GoesBackToTheChoiceBefore) {
    file.SetFile(archive);
    QTest::keyClick(combo, Qt::Key_Down);
    desktop.ChooseFile(line);
    ASSERT_TRUE(file.Browse(path, member));
    EXPECT_EQ(path + "|" + member, line + "|");
    // Browse has already replaced the selection, so the archive and its member must both come
    // back.
    file.RevertSelection();
    EXPECT_EQ(file.GetFullPath(), archive + " > b.p190");

    desktop.CancelFileDialog();
    EXPECT_FALSE(file.Browse(path, member));
    EXPECT_EQ(file.GetFullPath(), archive + " > b.p190");
}

TEST_F(FileSelection, FollowsTyping) {
    edit->clear();
    QTest::keyClicks(edit, q(archive));
    EXPECT_TRUE(combo->isVisible());
    EXPECT_EQ(file.GetFullPath(), archive + " > a.p190");
    // The path now ends in ".zi" and names no archive, so the list and the member go at once.
    QTest::keyClick(edit, Qt::Key_Backspace);
    EXPECT_FALSE(combo->isVisible());
    EXPECT_EQ(file.GetZipMemberName(), "");
}

TEST_F(FileSelection, TakesSeveralFiles) {
    Gui::FileSelectionMediator several(edit, combo, {.Title = "Open"}, true);
    desktop.ChooseFiles({line, archive});
    ASSERT_TRUE(several.Browse(path, member));
    // An archive stands for all its members here, so two chosen files become three paths, while
    // path receives the first file.
    EXPECT_EQ(several.GetSelectedPaths(),
              (std::vector<std::string>{line, archive + " > a.p190", archive + " > b.p190"}));
    EXPECT_EQ(edit->text(), "Multiple files");
    EXPECT_EQ(path, line);
}
