/*
 * Checks that a window goes on reading and saving the project it was opened with while the
 * application's current project changes. The fixture opens a window on one project and then loads
 * another, so each test begins with the two apart. The tests then change the files on disk or the
 * loaded project, and compare what the window reads with what SaveOptions leaves in the files.
 */
#include "gui/base/application_data.h"
#include "gui/base/window_project.h"
#include "project/tarvomi_project_manager.h"
#include "tests/support/temp_folder.h"

#include <filesystem>
#include <optional>

#include <gtest/gtest.h>

using App::TarvomiProject;
using App::TarvomiProjectManager;

namespace {

// A window of North is open, and South is in use.
class WindowProjectTest : public testing::Test {
  protected:
    WindowProjectTest() {
        EXPECT_TRUE(data.LoadProject(north));
        // The window takes the project that is current at this moment, so it has to be made
        // between the two loads. Made after the second one, it would belong to South.
        window.emplace(&data);
        EXPECT_TRUE(data.LoadProject(south));
    }

    bool SaveOptions() {
        return window->SaveOptions([](TarvomiProject &project) { project.extract.output_file = "mine"; }, &error);
    }
    static TarvomiProject Saved(const std::string &file) {
        TarvomiProject project;
        EXPECT_TRUE(TarvomiProjectManager::Load(file, project));
        return project;
    }

    // The order of these members matters: the two files are written through the folder, and the
    // window holds a pointer to data, so it must be destroyed first.
    const TempFolder folder;
    const std::string north =
        folder.Write("North.prj", "[GENERAL]\nAllowShortLines=1\ndatabase_dir=" + folder.Path("north") + "\n");
    const std::string south = folder.Write("South.prj", "[GENERAL]\n");
    App::ApplicationData data;
    std::optional<App::WindowProject> window;
    std::string error;
};

} // namespace

TEST_F(WindowProjectTest, UsesItsOwnProjectAndSavesOnlyItsOptions) {
    EXPECT_TRUE(window->GetP1ReaderParms().AllowShortLines);
    EXPECT_EQ((*window)->GetDatabaseFolder(), folder.Path("north"));
    EXPECT_FALSE(App::WindowProject(&data).GetP1ReaderParms().AllowShortLines);

    folder.Write("North.prj", "[GENERAL]\ngrid_units=feet\n"); // by another program
    // Read after the outside change, so it holds the new units and no longer AllowShortLines.
    // Equality below then shows that saving puts the one option on top of what is on disk, not on
    // top of what the window had loaded.
    TarvomiProject expected = Saved(north);
    expected.extract.output_file = "mine";
    ASSERT_TRUE(SaveOptions()) << error;
    EXPECT_EQ(Saved(north), expected);
    EXPECT_EQ((*window)->extract.output_file, "mine");
    EXPECT_NE(data.Project.extract.output_file, "mine");
    EXPECT_EQ(folder.Read("South.prj"), "[GENERAL]\n");
}

TEST_F(WindowProjectTest, FollowsEditsOfItsProjectAfterTheUserComesBack) {
    // The same file under another spelling: the window has to recognise its project although the
    // path text differs from north.
    ASSERT_TRUE(data.LoadProject(folder.Path("./North.prj")));
    TarvomiProject edited = data.Project;
    edited.main.NumShotsForNodeSearch = 77;
    const std::string renamed = folder.Path("Far North.prj");
    ASSERT_TRUE(TarvomiProjectManager::Save(renamed, edited));
    data.UpdateProject(edited, renamed);
    EXPECT_EQ(window->GetP1ReaderParms().NumShotsForNodeSearch, 77);

    // With South current again, the window must keep the edited value of 77 and save to the new
    // file name, not to the old one.
    ASSERT_TRUE(data.LoadProject(south));
    EXPECT_EQ(window->GetP1ReaderParms().NumShotsForNodeSearch, 77);
    ASSERT_TRUE(SaveOptions()) << error;
    EXPECT_EQ(Saved(renamed).extract.output_file, "mine");
}

TEST_F(WindowProjectTest, SavesNothingIntoAProjectThatReplacedItsOwn) {
    ASSERT_TRUE(TarvomiProjectManager::Save(north, {}));
    // A different project now has the window's file name. The window keeps its old values, and
    // saving must fail with an error that names the project, since a match by path alone would
    // overwrite the new one.
    data.UseNewProject({}, north);
    ASSERT_TRUE(data.LoadProject(north));
    EXPECT_TRUE(window->GetP1ReaderParms().AllowShortLines);
    EXPECT_FALSE(SaveOptions());
    EXPECT_NE(error.find("\"North\""), std::string::npos) << error;
    EXPECT_NE(Saved(north).extract.output_file, "mine");
}

TEST_F(WindowProjectTest, BringsNoDeletedProjectBack) {
    std::filesystem::remove(north);
    // Saving needs the existing file. It must report failure here and not create the file anew.
    EXPECT_FALSE(SaveOptions());
    EXPECT_FALSE(std::filesystem::exists(north));
}
