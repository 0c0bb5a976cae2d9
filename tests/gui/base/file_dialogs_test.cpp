/*
 * Opens file and folder dialogs on real files in a temporary folder, with TestDesktop choosing or
 * cancelling in place of a user. What the user will do is queued first, because a Show call
 * returns when its dialog has closed; then its result and the caller's variable are compared. The
 * functions that merely prepare a dialog are tried on a QFileDialog that is never shown.
 */
#include "foundation/app_constants.h"
#include "gui/base/file_dialogs.h"
#include "tests/support/temp_folder.h"
#include "tests/support/test_desktop.h"

#include <filesystem>

#include <QFileDialog>
#include <QLineEdit>
#include <gtest/gtest.h>

namespace {

class FileDialogs : public testing::Test {
  protected:
    // Gives the full path of the new file; its content does not matter to these tests.
    std::string Existing(const std::string &name) { return folder.Write(name, "bytes"); }

    // Folder and proposed name of a dialog of its own that has been prepared for a path.
    template <class Prepare> std::pair<std::string, std::string> Prepared(Prepare prepare, const std::string &path) {
        QFileDialog dialog;
        // No case expects this folder, so a prepare function that leaves the folder alone is
        // noticed.
        dialog.setDirectory("/");
        prepare(dialog, path, folder.Path("default"));
        // QFileDialog has no access function for its name field, so it is found by object name;
        // without a child of that name this would dereference null.
        return {s(dialog.directory().absolutePath()), s(dialog.findChild<QLineEdit *>("fileNameEdit")->text())};
    }

    const TempFolder folder;
    TestDesktop desktop;
};

} // namespace

TEST_F(FileDialogs, OpenWhereTheCurrentValuePoints) {
    const std::string line = Existing("survey/line.p190");
    // Written to make the default folder exist, since a missing one is passed over for the home
    // folder.
    Existing("default/other.p190");
    const std::string survey = folder.Path("survey");
    const std::string fallback = folder.Path("default");
    const struct {
        std::string path;
        std::string initialFolder;
        std::string folderOfName;
        std::string name;
    } cases[] = {
        {line, survey, survey, "line.p190"},
        {survey, survey, survey, ""},
        {survey + "/missing", survey, survey, "missing"},
        {line + ".zip > member.p190", survey, fallback, ""},
        {"", fallback, fallback, ""},
        {survey + "/*.p190", fallback, fallback, ""},
        {"/nowhere/at/all.p190", fallback, fallback, "all.p190"},
    };
    // SetDialogInitialFolder must leave the name empty in each case. The two functions part ways
    // for a zip member: the first opens the folder of the archive, the second the default folder.
    // A name survives a folder that does not exist, as all.p190 does, but a pattern such as *.p190
    // is no name.
    for (const auto &[path, initialFolder, folderOfName, name] : cases) {
        EXPECT_EQ(Prepared(Gui::SetDialogInitialFolder, path), std::pair(initialFolder, std::string())) << path;
        EXPECT_EQ(Prepared(Gui::SetDialogFolderAndFileName, path), std::pair(folderOfName, name)) << path;
    }
}

TEST_F(FileDialogs, OpenInTheUsersFolderWhenNothingPointsElsewhere) {
    QFileDialog dialog;
    Gui::SetupFolderDialog(dialog, "Select P1 folder", folder.Path("not made yet"));
    EXPECT_EQ(dialog.directory().absolutePath(), QDir::homePath());
}

TEST_F(FileDialogs, GiveTheChosenFileAndLeaveTheValueWhenCancelled) {
    const std::string line = Existing("line.p190");
    std::string chosen = "before";
    desktop.CancelFileDialog();
    EXPECT_FALSE(Gui::ShowOpenFileDialog({}, chosen));
    EXPECT_EQ(chosen, "before");

    desktop.ChooseFile(line);
    EXPECT_TRUE(Gui::ShowOpenFileDialog({.Filter = std::string(App::Filter::P1) + App::Filter::All}, chosen));
    EXPECT_EQ(chosen, line);
}

TEST_F(FileDialogs, HaveATitleWhenNoneIsGiven) {
    std::string chosen;
    std::string title;
    // The title can be read while the dialog is open, so it is copied out before reject() lets
    // ShowOpenFileDialog return.
    desktop.Use<QFileDialog>("a file dialog", [&](QFileDialog &dialog) {
        title = s(dialog.windowTitle());
        dialog.reject();
    });
    Gui::ShowOpenFileDialog({}, chosen);
    EXPECT_EQ(title, "Open");
}

TEST_F(FileDialogs, SeveralFilesReplaceTheList) {
    // A blank in one name shows whether the names are kept apart by something better than blanks.
    const std::vector<std::string> lines = {Existing("a.p190"), Existing("with blank.p190")};
    std::vector<std::string> chosen = {"before"};
    desktop.CancelFileDialog();
    EXPECT_FALSE(Gui::ShowOpenFilesDialog({.DefaultFolder = folder.Path()}, chosen));
    EXPECT_EQ(chosen, std::vector<std::string>{"before"});
    desktop.ChooseFiles(lines);
    EXPECT_TRUE(Gui::ShowOpenFilesDialog({.DefaultFolder = folder.Path()}, chosen));
    EXPECT_EQ(chosen, lines);
}

TEST_F(FileDialogs, SavingAsksNothingAboutAnExistingFile) {
    const std::string report = Existing("report.txt");
    std::string chosen = folder.Path("proposed.txt");
    desktop.Use<QFileDialog>("a save dialog", [&](QFileDialog &dialog) {
        auto *name = dialog.findChild<QLineEdit *>("fileNameEdit");
        EXPECT_EQ(name->text(), "proposed.txt");
        name->setText(q(report));
        // accept() is protected in QFileDialog but public in QDialog. The call is virtual, so the
        // file dialog's own version still runs. The report exists already, so a question about
        // overwriting would come up here.
        static_cast<QDialog &>(dialog).accept();
    });
    EXPECT_TRUE(Gui::ShowSaveFileDialog({.ProposeFileName = true}, chosen));
    EXPECT_EQ(chosen, report);
}

TEST_F(FileDialogs, ChooseFolders) {
    std::filesystem::create_directory(folder.Path("lines"));
    std::string chosen = "before";
    // ChooseFile picks a folder just as well, as long as the dialog asks for one.
    desktop.ChooseFile(folder.Path("lines"));
    EXPECT_TRUE(Gui::ShowSelectFolderDialog({.DefaultFolder = folder.Path()}, chosen));
    EXPECT_EQ(chosen, folder.Path("lines"));
}

TEST_F(FileDialogs, OfferTheSharedFilters) {
    QFileDialog dialog;
    // The filter text is a run of "description|pattern|" pairs, of which the dialog shows the
    // descriptions. The bar at the end adds no empty filter, and a second call replaces the
    // filters of the first.
    Gui::SetDialogFilter(dialog, std::string(App::Filter::P1) + App::Filter::Graphics + App::Filter::All);
    EXPECT_EQ(dialog.nameFilters(), QStringList({"P1 files (*p1*)", "Graphics files (*.dxf *.shp)", "All files (*)"}));
    Gui::SetDialogFilter(dialog, "Reports (*.txt)|*.txt|");
    EXPECT_EQ(dialog.nameFilters(), QStringList("Reports (*.txt)"));
}
