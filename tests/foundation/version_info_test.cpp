/*
 * Compares the program titles and the normalised version text with fixed strings.
 */
#include "foundation/version_info.h"

#include <gtest/gtest.h>

using namespace Utils;

namespace {

TEST(VersionInfo, NamesTheProgram) {
    EXPECT_EQ(GetProgramNameAndVersion(), "Tarvomi 15.70");
    EXPECT_EQ(GetApplicationTitle(), "Velkor - Tarvomi - 15.70");
    EXPECT_EQ(GetApplicationTitle("QC"), "Velkor - Tarvomi QC - 15.70");
}

TEST(VersionInfo, BringsVersionsIntoOneForm) {
    // The minor part is a number filled with zeros on the left, so 15.7 becomes 15.07, not 15.70.
    // Longer ones stay, and a third part is dropped.
    const struct {
        const char *text, *version;
    } cases[] = {{"15.7", "15.07"}, {"15.70", "15.70"},      {"16", "16.00"},
                 {"", "0.00"},      {" 15 . 8 .3", "15.08"}, {"1.234", "1.234"}};
    for (const auto &c : cases) {
        EXPECT_EQ(FormatVersionText(c.text), c.version) << c.text;
    }
}

} // namespace
