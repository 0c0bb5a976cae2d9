/*
 * Runs the same tests for each tool that instantiates the suite, to see what its window keeps of
 * its options when projects and files change. A test picks a project with Use, builds the window
 * with Open, types into one line edit and saves through the menu. It then checks the text after
 * another Open, the named file through Stored, and the number of messages in `desktop`. That
 * number adds up over a test, so a question nobody expected shows at the end. Files and answers
 * for dialogs go to `desktop` before the step that asks for them.
 */
#pragma once

#include "foundation/files/file_utils.h"
#include "foundation/ini/ini_settings.h"
#include "project/project_paths.h"
#include "tests/support/temp_home.h"
#include "tests/tools/tool_window.h"

#include <fstream>
#include <functional>

#include <QAction>
#include <QLineEdit>

// What holds for each tool whose options lie in the project. For the tests of its window, which instantiate them:
//     INSTANTIATE_TEST_SUITE_P(Merge, OptionsInProject, testing::Values(ToolWithOptions{...}));
struct ToolWithOptions {
    // The caller owns the window: the fixture deletes it in Open, and tests that need a second one
    // hold it in a unique_ptr.
    std::function<Gui::ToolFrame *(App::ApplicationData *)> open;
    std::string stem; // of the copies that earlier versions left, "merge"
    std::string extension;
    // Object name of a QLineEdit in the window. Edit() dereferences what findChild returns for it,
    // so it has to match the form.
    const char *edit; // shows a text of one survey
    std::string section;
    std::string key;
    // With "_" WriteFormer writes the keys "Project_folder", "Database_folder" and "Project_name".
    std::string separator; // within the names of the notes of earlier versions
    // GoogleTest finds this by argument-dependent lookup and prints the stem for a failed
    // parameter, where it would otherwise dump the bytes of the struct.
    friend void PrintTo(const ToolWithOptions &tool, std::ostream *out) { *out << tool.stem; }
};

class OptionsInProject : public ToolWindowTest<Gui::ToolFrame>, public testing::WithParamInterface<ToolWithOptions> {
  protected:
    // A project whose .prj file exists is loaded from disk, so a return to it shows what was
    // really saved. The assertion leaves just this function when loading fails, and the test goes
    // on.
    void Use(const std::string &project) {
        if (const std::string file = folder.Path(project + ".prj"); Utils::FileExists(file)) {
            ASSERT_TRUE(data.LoadProject(file));
        } else {
            UseProject(project);
        }
    }
    // Makes a new window from the present state of `data`, so the returned text comes from what
    // was stored and not from a widget left over. Call it after Use, which doesn't itself rebuild
    // the window.
    std::string Open() {
        delete form;
        form = GetParam().open(&data);
        form->show();
        EXPECT_TRUE(QTest::qWaitForWindowActive(form));
        return Text();
    }
    QLineEdit &Edit() { return *form->findChild<QLineEdit *>(GetParam().edit); }
    std::string Text() { return s(Edit().text()); }
    // "SaveProject" finds the action "MainMenuFileSaveProject". trigger() runs the handler before
    // it returns, so whatever a dialog is to answer must be set by then.
    void Choose(const std::string &command) { form->findChild<QAction *>(q("MainMenuFile" + command))->trigger(); }
    // Where the text goes depends on the window: to the named file as well while it has one, else
    // to the project alone.
    void Save(const char *text) {
        Edit().setText(text);
        Choose("SaveProject");
    }
    // Recognises the name "client" and no other, so a test that asks this has to call its file
    // that.
    bool IsNamed() const { return form->windowTitle().contains("client"); }

    std::string PathOf(const std::string &name) const {
        return App::GetProjectsFolder() + "/" + name + "." + GetParam().extension;
    }
    // Reads the file afresh, past the window, and so tells what was written rather than what is
    // displayed.
    std::string Stored(const std::string &path) const {
        return App::IniSettings(path, true).ReadString(GetParam().section, GetParam().key);
    }
    // A file of an earlier version, with its notes of the project that has saved it last.
    std::string WriteFormer(const std::string &path, const std::string &text, const std::string &project = {}) const {
        // A structured binding must name the fields one for one, so a field added to
        // ToolWithOptions has to be added here too.
        const auto &[open, stem, extension, edit, section, key, separator] = GetParam();
        App::IniSettings file(path);
        file.WriteString(section, key, text);
        // Without a project the file holds the option alone and points to nobody, as the client's
        // set in the tests below.
        if (!project.empty()) {
            file.WriteString(section, "Project" + separator + "folder", folder.Path(project));
            file.WriteString(section, "Database" + separator + "folder", DatabasesOf(project));
            file.WriteString(section, "Project" + separator + "name", project);
        }
        return path;
    }
    // Works on paths of its own, so that the folder of one project can be asked for while `data`
    // is at another.
    std::string DatabasesOf(const std::string &project) const {
        App::ProjectPaths paths;
        paths.SetLocal(folder.Path(project));
        return paths.DatabaseFolder;
    }

    TempHome home;
};

TEST_P(OptionsInProject, ProjectsTakeTurnsAndBeginWithWhatTheySavedLast) {
    Use("first");
    EXPECT_EQ(Open(), "");
    Edit().setText("1");
    // Meant for the question that close() asks about the unsaved "1". Yes stores it, which the
    // third part of the test relies on.
    desktop.Answer(App::MessageResult::Yes);
    EXPECT_TRUE(form->close());

    Use("second");
    EXPECT_EQ(Open(), "");
    EXPECT_TRUE(form->close()) << "nothing has been changed";
    Open();
    Save("2");
    Edit().setText("3");
    // No drops the "3", so the "2" saved before it has to come back.
    desktop.Answer(App::MessageResult::No);
    EXPECT_TRUE(form->close());
    EXPECT_EQ(Open(), "2");

    // The first one was moved meanwhile, and gets another name.
    std::filesystem::rename(folder.Path("first.prj"), folder.Path("moved.prj"));
    Use("moved");
    // Now neither the name of the project file nor the local folder is what it was when "1" was
    // saved, and the options must still be found.
    data.Project.main.Paths.SetLocal(folder.Path("elsewhere"));
    EXPECT_EQ(Open(), "1");
    EXPECT_TRUE(form->close());
    // One question for "1" and one for "3"; the windows closed without a change asked nothing.
    EXPECT_EQ(desktop.messages.size(), 2U) << desktop.messages.back().text;
}

TEST_P(OptionsInProject, ANamedFileFollowsItsProjectUntilAnotherOneChangesIt) {
    const std::string file = PathOf("client");
    Use("first");
    Open();
    Edit().setText("1");
    desktop.ChooseFile(file);
    Choose("SaveProjectAs");
    // Opened after the file was saved with "1", and it keeps showing that while the other window
    // goes on.
    const std::unique_ptr<Gui::ToolFrame> another(GetParam().open(&data));
    // The file goes through 2, 1, 3, 1. Both windows work on the same `data`, so neither may take
    // the other's save for that of a stranger and lose the name.
    for (const char *text : {"2", "3"}) {
        Save(text);
        EXPECT_EQ(Stored(file), text);
        another->findChild<QAction *>("MainMenuFileSaveProject")->trigger();
        EXPECT_EQ(Stored(file), "1") << "the window that saves last";
    }
    // The loop ended with "1" from the other window. The next part needs "3" in the file and in
    // the first project.
    Save("3");

    Use("second");
    Open();
    desktop.ChooseFile(file);
    Choose("OpenProject");
    EXPECT_EQ(Text(), "3");
    Save("4");
    EXPECT_EQ(Stored(file), "4");
    EXPECT_TRUE(desktop.messages.empty());

    Use("first");
    // The file holds "4" from the second project by now, yet the first one shows its own last
    // state. The difference is noticed at the next save, which reports it once, drops the name and
    // leaves the file alone.
    EXPECT_EQ(Open(), "3");
    EXPECT_TRUE(IsNamed());
    Save("5");
    EXPECT_EQ(desktop.messages.size(), 1U) << "the file isn't this project's any more";
    EXPECT_FALSE(IsNamed());
    Save("6");
    EXPECT_EQ(Open(), "6");
    EXPECT_FALSE(IsNamed());
    EXPECT_EQ(Stored(file), "4");
    EXPECT_EQ(desktop.messages.size(), 1U);
}

TEST_P(OptionsInProject, ANamedSetStaysWhereItWasOpened) {
    const std::string file = WriteFormer(PathOf("client"), "client's");
    const auto openClient = [&] {
        desktop.ChooseFile(file);
        Choose("OpenProject");
        EXPECT_EQ(Text(), "client's");
    };
    Use("first");
    Open();
    openClient();
    // Nothing was saved after opening the set, and still no question comes: the file has these
    // options, so nothing can be lost.
    EXPECT_TRUE(form->close());
    EXPECT_EQ(Open(), "client's");
    EXPECT_TRUE(IsNamed());
    EXPECT_TRUE(desktop.messages.empty());

    // Options that no file has are gone only when the user agrees.
    Use("earlier");
    // Has to follow Use, which makes the folder. This project has its "own" just in a copy of an
    // earlier version.
    WriteFormer(DatabasesOf("earlier") + "/" + GetParam().stem + "." + GetParam().extension, "own", "earlier");
    Use("nameless");
    Open();
    // The second case: "own" is saved in the project and has no file of its own.
    Save("own");
    Use("changed elsewhere");
    Open();
    Edit().setText("own");
    desktop.ChooseFile(PathOf("shared"));
    Choose("SaveProjectAs");
    // The third case: the named file that held "own" is overwritten with the client's set, so the
    // project is left with the last copy.
    std::filesystem::copy_file(file, PathOf("shared"), std::filesystem::copy_options::overwrite_existing);
    for (const char *project : {"earlier", "nameless", "changed elsewhere"}) {
        SCOPED_TRACE(project);
        Use(project);
        // No comes first, since it leaves "own" in place for the second round; Yes gives it up for
        // good.
        for (const auto &[answer, expected] :
             {std::pair(App::MessageResult::No, "own"), {App::MessageResult::Yes, "client's"}}) {
            EXPECT_EQ(Open(), "own");
            openClient();
            desktop.Answer(answer);
            EXPECT_TRUE(form->close());
            EXPECT_EQ(Open(), expected);
        }
    }
    // Three projects with two answers each. The steps that set them up asked nothing.
    EXPECT_EQ(desktop.messages.size(), 6U);
}

TEST_P(OptionsInProject, ANamedFileKeepsTheFoldersOfItsSurvey) {
    Use("north");
    Open();
    auto &output = *form->findChild<QLineEdit *>("OutputFolder");
    output.setText(q(folder.Path("north/client")));
    desktop.ChooseFile(PathOf("client"));
    Choose("SaveProjectAs");
    // Kept byte for byte, to show at the end that the later save didn't touch the file at all.
    std::string saved;
    ASSERT_TRUE(Utils::ReadWholeFile(PathOf("client"), saved));

    data.Project.main.Paths.SetLocal(folder.Path("south")); // the next survey, in Edit Project
    QEvent activation(QEvent::WindowActivate);
    // Stands for the return from the dialog to the window, which takes up the changed folders at
    // this event: north/client becomes south/client, and the name is dropped.
    QApplication::sendEvent(form, &activation);
    EXPECT_EQ(s(output.text()), folder.Path("south/client"));
    EXPECT_FALSE(IsNamed());
    Save("south");
    std::string present;
    ASSERT_TRUE(Utils::ReadWholeFile(PathOf("client"), present));
    EXPECT_EQ(present, saved);
}

TEST_P(OptionsInProject, OfTwoProgramsOnAProjectTheOneThatSavesLastCounts) {
    const std::string file = PathOf("client");
    const auto save = [](Gui::ToolFrame &window, const char *text) {
        window.findChild<QLineEdit *>(GetParam().edit)->setText(text);
        window.findChild<QAction *>("MainMenuFileSaveProject")->trigger();
    };
    Use("first");
    // Writes the project file first, as the other program has to load it.
    ASSERT_TRUE(data.SaveProject());
    App::ApplicationData other;
    ASSERT_TRUE(other.LoadProject(data.ProjectFileName));
    Open();
    Edit().setText("1");
    desktop.ChooseFile(file);
    Choose("SaveProjectAs");
    // The temporary window lives until save() has returned. `other` was loaded before the name was
    // given, so its save puts "2" into the project and no name.
    save(*std::unique_ptr<Gui::ToolFrame>(GetParam().open(&other)), "2");
    EXPECT_EQ(Stored(file), "1") << "the other one knows of no name";

    Use("first");
    EXPECT_EQ(Open(), "2");
    EXPECT_FALSE(IsNamed());
    desktop.ChooseFile(file);
    desktop.Answer(App::MessageResult::Yes);
    Choose("SaveProjectAs");
    // Loaded again, so that this time both programs know the name. They can then save in turns,
    // and neither loses it.
    ASSERT_TRUE(other.LoadProject(data.ProjectFileName));
    const std::unique_ptr<Gui::ToolFrame> second(GetParam().open(&other));
    for (const char *text : {"3", "5"}) {
        Save(text);
        save(*second, "4");
        EXPECT_EQ(Stored(file), "4");
        EXPECT_TRUE(second->windowTitle().contains("client"));
    }
    EXPECT_TRUE(desktop.messages.size() <= 1) << desktop.messages.back().text; // whether to replace the file
}

TEST_P(OptionsInProject, ASetThatIsOpenedReplacesNoneThatAnotherProgramHasSavedMeanwhile) {
    const std::string file = WriteFormer(PathOf("client"), "client's");
    Use("first");
    ASSERT_TRUE(data.SaveProject());
    App::ApplicationData other;
    ASSERT_TRUE(other.LoadProject(data.ProjectFileName));
    Open();
    Save("own");
    // Not by Open, which would use `data`. The window points to `other`, a local of this test, and
    // the Open below replaces it before `other` is destroyed.
    delete form;
    form = GetParam().open(&other);
    desktop.ChooseFile(file);
    Choose("OpenProject");
    EXPECT_EQ(Text(), "client's");
    // `other` was loaded before "own" was saved, so the question has to come from what the project
    // file holds now. No keeps it.
    desktop.Answer(App::MessageResult::No);
    EXPECT_TRUE(form->close());
    Use("first");
    EXPECT_EQ(Open(), "own");
    EXPECT_EQ(desktop.messages.size(), 1U);
}

TEST_P(OptionsInProject, AProjectOfAnEarlierVersionHasAllThatItHad) {
    // For the stem "merge", the addition ".copied" gives merge.copied with the tool's extension,
    // in the database folder of the project.
    const auto copy = [&](const std::string &project, const std::string &addition = "") {
        return DatabasesOf(project) + "/" + GetParam().stem + addition + "." + GetParam().extension;
    };
    Use("copied"); // makes the folders, as the next ones
    Use("renamed");
    // The first one lies in the common folder and notes "last" as its project. "copied" has two
    // candidates, of which the one with the project's name in its own must win. The one of
    // "renamed" notes an old name and counts because of where it lies.
    const std::vector<std::string> files = {
        WriteFormer(PathOf("default"), "shared", "last"), WriteFormer(copy("copied", ".copied"), "copied", "copied"),
        WriteFormer(copy("copied"), "of another name", "copied"), WriteFormer(copy("renamed"), "renamed", "old name")};
    // Joins the contents, so that one comparison shows whether an old file was changed, whichever
    // it is.
    const auto read = [&] {
        std::string all;
        for (const std::string &file : files) {
            std::string text;
            Utils::ReadWholeFile(file, text);
            all += text;
        }
        return all;
    };
    const std::string before = read();
    Use("last");
    // The note in the shared file gives the former database folder, and the file must be
    // recognised nevertheless.
    data.Project.main.Paths.DatabaseFolder = folder.Path("new databases");
    EXPECT_EQ(Open(), "shared");
    EXPECT_TRUE(form->close());
    for (const auto &[project, expected] :
         {std::pair("last", "shared"), {"copied", "copied"}, {"renamed", "renamed"}, {"other", ""}}) {
        Use(project);
        EXPECT_EQ(Open(), expected) << project;
        EXPECT_TRUE(form->close());
        // The first window was closed unchanged; this one saves "new", which must go to the
        // project and leave the old files as they were. "other" starts empty, since the shared
        // file notes another project.
        Open();
        Save("new");
        EXPECT_EQ(Open(), "new");
        EXPECT_EQ(read(), before) << project;
    }
    EXPECT_TRUE(desktop.messages.empty());
}

TEST_P(OptionsInProject, AProjectThatCantBeWrittenSaysSoOnce) {
    // A path below an ordinary file can't be created, whatever rights the user has, so each save
    // of the project fails.
    data.ProjectFileName = folder.Write("no folder", "") + "/survey.prj";
    Open();
    Save("1");
    EXPECT_EQ(desktop.messages.size(), 1U);
    Save("2");
    EXPECT_TRUE(form->close());
    EXPECT_EQ(desktop.messages.size(), 1U);
    // The text can't come from the disk here; `data` holds it between the two windows.
    EXPECT_EQ(Open(), "2") << "as long as the program runs";
}

TEST_P(OptionsInProject, FilesOfAnotherKindAreNeitherReadNorReplaced) {
    const std::string text = "H0100 SURVEY AREA\r\n";
    std::filesystem::create_directories(App::GetProjectsFolder());
    // The temporary stream is closed at the end of the statement, so the text is on disk before
    // the window looks at it.
    std::ofstream(PathOf("client")) << text;
    Open();
    Edit().setText("1");
    desktop.ChooseFile(PathOf("client"));
    // Even consent to replacing the file must not be enough when its content is of another kind.
    desktop.Answer(App::MessageResult::Yes);
    Choose("SaveProjectAs");
    EXPECT_FALSE(IsNamed());
    std::string present;
    EXPECT_TRUE(Utils::ReadWholeFile(PathOf("client"), present));
    EXPECT_EQ(present, text);
    Choose("SaveProject");
    desktop.ChooseFile(PathOf("client"));
    Choose("OpenProject");
    EXPECT_EQ(Text(), "1");
    EXPECT_EQ(desktop.messages.size(), 3U);
}
