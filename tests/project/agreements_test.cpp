/*
 * Checks that a remembered agreement holds for exactly the same topic and list of facts, and that
 * the description of automatic work names the folders it will really use.
 */
#include "project/agreements.h"
#include "project/automatic_work.h"
#include "tests/support/temp_folder.h"

#include <gtest/gtest.h>

TEST(Agreements, HoldForTheFactsThatTheUserSawAndNoOthers) {
    const std::vector<std::string> facts = {"/projects/A.prj", "/survey/maps ", "Nord|3:See"};
    EXPECT_FALSE(App::HasAgreed("maps", facts));
    ASSERT_TRUE(App::RememberAgreement("maps", facts));
    ASSERT_TRUE(App::RememberAgreement("maps", {"/projects/B.prj"}));
    EXPECT_TRUE(App::HasAgreed("maps", facts));
    EXPECT_TRUE(App::HasAgreed("maps", {"/projects/B.prj"}));

    EXPECT_FALSE(App::HasAgreed("mail", facts));
    EXPECT_FALSE(App::HasAgreed("maps", {"/projects/A.prj", "/survey/maps "}));
    EXPECT_FALSE(App::HasAgreed("maps", {"/projects/A.prj", "/survey/maps", "Nord|3:See"}));
    // Written as length:text with bars between, this list would differ from the remembered one
    // only in its first length, 21 instead of 13, so the division into facts must count.
    EXPECT_FALSE(App::HasAgreed("maps", {"/projects/A.prj", "/survey/maps |10:Nord", "See"}));
    EXPECT_FALSE(App::HasAgreed("maps", {}));
}

TEST(AutomaticWork, NamesTheFoldersThatCompareWillWatch) {
    const TempFolder folder;
    App::TarvomiProject project;
    project.main.Paths.SetLocal(folder.Path("survey"));
    std::filesystem::create_directories(folder.Path("survey"));
    // This folder is never created and defaultFolder1 is not set, so the local project folder has
    // to stand in for both.
    project.compare.defaultFolder2 = folder.Path("gone/with the disk");
    const std::string text = Describe(App::AutomaticWork::Compare, project);
    EXPECT_TRUE(text.starts_with("Compare each new file in\n    " + folder.Path("survey") + "\nwith those in\n    " +
                                 folder.Path("survey") + "\n"))
        << text;
}
