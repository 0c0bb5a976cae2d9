#include "project/agreements.h"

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
    EXPECT_FALSE(App::HasAgreed("maps", {"/projects/A.prj", "/survey/maps |10:Nord", "See"}));
    EXPECT_FALSE(App::HasAgreed("maps", {}));
}
