#include "foundation/files/paths.h"
#include "gui/base/application_data.h"
#include "gui/base/window_project.h"
#include "tests/support/temp_folder.h"

#include <gtest/gtest.h>

using App::ApplicationData;

namespace {

class ApplicationDataTest : public testing::Test {
  protected:
    ApplicationDataTest() { Utils::SetDataFolder(folder.Path()); }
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

    EXPECT_FALSE(next.LoadProject(folder.Path("missing.prj")));
    EXPECT_EQ(next.ProjectName, "North");
    EXPECT_EQ(next.ProjectFileName, file);
}

TEST_F(ApplicationDataTest, KnowsWhetherARunIsActive) {
    std::vector<std::string> cancelled;
    const int first = data.BeginProcess([&] { cancelled.push_back("first"); });
    int second = 0;
    second = data.BeginProcess([&] {
        cancelled.push_back("second");
        data.EndProcess(second); // ends at once
    });
    data.EndProcess(first);
    data.EndProcess(first); // one too many must not hide the other run
    EXPECT_TRUE(data.HasActiveProcesses());
    data.CancelProcesses();
    EXPECT_EQ(cancelled, std::vector<std::string>{"second"});
    EXPECT_FALSE(data.HasActiveProcesses());
}
