/*
 * Checks how settings and projects are saved and found again, and how running processes are
 * counted and cancelled. The fixture points the data folder at a temporary folder, in which
 * projects lie under "Project". What reached the disk is judged through another ApplicationData
 * that loads the same files, because the first one still has its values in memory.
 */
#include "foundation/files/paths.h"
#include "gui/base/application_data.h"
#include "gui/base/window_project.h"
#include "tests/support/temp_folder.h"

#include <gtest/gtest.h>

using App::ApplicationData;

namespace {

class ApplicationDataTest : public testing::Test {
  protected:
    // The members are built before this body runs, so data exists before the folder is set, and
    // each test loads what it needs.
    ApplicationDataTest() { Utils::SetDataFolder(folder.Path()); }
    // This runs before the members are destroyed, so the program stops pointing at the folder
    // before it goes.
    ~ApplicationDataTest() override { Utils::SetDataFolder({}); }

    const TempFolder folder;
    ApplicationData data;
};

} // namespace

TEST_F(ApplicationDataTest, ForgetsRecentProjectsThatAreGone) {
    for (const char *name : {"B", "C"}) {
        folder.Write(std::string("Project/") + name + ".prj", "[GENERAL]\n");
    }
    const std::string elsewhere = folder.Write("elsewhere/C.prj", "[GENERAL]\n");
    const std::string unplugged = "/media/unplugged/D.prj";
    // Bare names are looked up under Project and come back as full paths; "A" has no file there
    // and is dropped, as is the empty name. A full path on a drive that is not there stays, and
    // two projects named C in different folders are both kept.
    data.Settings.RecentProjects = {"A", "", "C", elsewhere, unplugged, "B"};
    ASSERT_TRUE(data.SaveSettings());
    ApplicationData next;
    next.LoadSettings();
    EXPECT_EQ(next.Settings.RecentProjects, (std::vector<std::string>{folder.Path("Project/C.prj"), elsewhere,
                                                                      unplugged, folder.Path("Project/B.prj")}));
}

TEST_F(ApplicationDataTest, LoadingAProjectMakesItsFolders) {
    EXPECT_FALSE(data.LoadProject({})) << "no name";
    const std::string survey = folder.Path("survey");
    const std::string file =
        folder.Write("Project/North.prj",
                     "[GENERAL]\nProjectfolder=" + survey + "\ndatabase_dir=" + survey + "/db\nAllowShortLines=1\n");
    ASSERT_TRUE(data.LoadProject(file));
    EXPECT_EQ(data.ProjectName, "North");
    EXPECT_TRUE(Utils::FolderExists(survey + "/db"));
    App::WindowProject window(&data);
    EXPECT_TRUE(window.GetP1ReaderParms().AllowShortLines);

    ASSERT_TRUE(window.SaveOptions([](App::TarvomiProject &project) { project.GridUnits = "feet"; }));
    ApplicationData next;
    ASSERT_TRUE(next.LoadProject(file));
    EXPECT_EQ(next.Project.GridUnits, "feet");

    // A failed load must leave the project that was open, with its name and file, untouched.
    EXPECT_FALSE(next.LoadProject(folder.Path("missing.prj")));
    EXPECT_EQ(next.ProjectName, "North");
    EXPECT_EQ(next.ProjectFileName, file);
}

// Two of them are two running copies of the program.
TEST_F(ApplicationDataTest, SavesOnlyWhatHasChangedHere) {
    const std::string file = folder.Write("Project/North.prj", "[GENERAL]\ndatabase_dir=" + folder.Path("db") + "\n");
    ApplicationData other;
    // Both copies load before either saves, so each holds old values for whatever the other
    // changes later.
    for (ApplicationData *copy : {&data, &other}) {
        copy->LoadSettings();
        ASSERT_TRUE(copy->LoadProject(file));
    }
    const auto saveTool = [](ApplicationData &copy, const std::string &output) {
        return App::WindowProject(&copy).SaveOptions([&](auto &project) { project.extract.output_file = output; });
    };
    other.Settings.DatabasesFolder = folder.Path("epsg");
    ASSERT_TRUE(other.SaveSettings());
    other.Project.main.AllowShortLines = true;
    ASSERT_TRUE(other.SaveProject());

    // Writing everything this copy holds would undo the folder and the short lines that the other
    // has just saved.
    data.Settings.DiskSpaceWarningThreshold = 80;
    ASSERT_TRUE(data.SaveSettings());
    ASSERT_TRUE(saveTool(data, "first"));
    // Both copies change this one value, and the later save wins.
    ASSERT_TRUE(saveTool(other, "second"));
    App::TarvomiProject edited = data.Project; // by a dialog
    edited.main.NumShotsForNodeSearch = 77;

    ApplicationData next;
    next.LoadSettings();
    ASSERT_TRUE(next.LoadProject(file));
    EXPECT_EQ(next.Settings.DatabasesFolder, folder.Path("epsg"));
    EXPECT_EQ(next.Settings.DiskSpaceWarningThreshold, 80);
    EXPECT_TRUE(next.Project.main.AllowShortLines);
    EXPECT_EQ(next.Project.extract.output_file, "second");
    next.Project.main.NumShotsForNodeSearch = 77;
    // The copy was taken from data, which may not know what the other saved. The merge has to give
    // the contents of the file plus the one edit, 77.
    EXPECT_EQ(data.MergeWithFile(edited), next.Project);
}

TEST_F(ApplicationDataTest, KnowsWhetherARunIsActive) {
    std::vector<std::string> cancelled;
    const int first = data.BeginProcess([&] { cancelled.push_back("first"); });
    // The callback needs its own number, which exists only once BeginProcess has returned, so it
    // captures the variable by reference.
    int second = 0;
    second = data.BeginProcess([&] {
        cancelled.push_back("second");
        // This removes the process from within CancelProcesses, which has to cope with that.
        data.EndProcess(second); // ends at once
    });
    data.EndProcess(first);
    data.EndProcess(first); // one too many must not hide the other run
    EXPECT_TRUE(data.HasActiveProcesses());
    data.CancelProcesses();
    EXPECT_EQ(cancelled, std::vector<std::string>{"second"});
    EXPECT_FALSE(data.HasActiveProcesses());
}
