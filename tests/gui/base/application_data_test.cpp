#include "foundation/files/paths.h"
#include "gui/base/application_data.h"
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
    data.Settings.RecentProjects = {"A", "C", folder.Path("Project/B"), "B"};
    ASSERT_TRUE(data.SaveSettings());
    ApplicationData next;
    next.LoadSettings();
    EXPECT_EQ(next.Settings.RecentProjects, (std::vector<std::string>{"C", "B"}));
}

TEST_F(ApplicationDataTest, LoadingAProjectMakesItsFolders) {
    EXPECT_FALSE(data.LoadProject()) << "no name";
    const std::string survey = folder.Path("survey");
    data.ProjectFileName =
        folder.Write("Project/North.prj",
                     "[GENERAL]\nProjectfolder=" + survey + "\ndatabase_dir=" + survey + "/db\nAllowShortLines=1\n");
    ASSERT_TRUE(data.LoadProject());
    EXPECT_EQ(data.ProjectName, "North");
    EXPECT_TRUE(Utils::FolderExists(survey + "/db"));
    EXPECT_TRUE(data.GetP1ReaderParms().AllowShortLines);

    data.Project.GridUnits = "feet";
    ASSERT_TRUE(data.SaveProject());
    ApplicationData next;
    next.ProjectFileName = data.ProjectFileName;
    ASSERT_TRUE(next.LoadProject());
    EXPECT_EQ(next.Project.GridUnits, "feet");

    next.ProjectFileName = folder.Path("missing.prj");
    EXPECT_FALSE(next.LoadProject());
    EXPECT_EQ(next.ProjectName, "North");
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
