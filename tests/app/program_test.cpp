/*
 * Installs the build into a temporary prefix and tests the installed program from outside, through
 * command lines and their output. The fixture installs anew for each test, so that none depends on
 * what another left behind. One test has a helper open the tools and compares the window titles it
 * prints with the program's own table; the others check the usage text, the PDF manuals and the
 * desktop entry.
 */
#include "app/tool_table.h"
#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"
#include "tests/support/command_output.h"
#include "tests/support/temp_folder.h"

#include <algorithm>
#include <filesystem>
#include <set>

// The real program, as it is installed.
namespace {

class Program : public testing::Test {
  protected:
    Program() { OutputOf("cmake --install '" + Utils::GetProgramFolder() + "/..' --prefix " + prefix.Path()); }

    const TempFolder prefix;
};

} // namespace

TEST_F(Program, OpensAndClosesEveryToolWithoutAComplaint) {
    const auto tools = Gui::GetTools();
    const auto buttons = std::ranges::count_if(tools, [](const Gui::Tool &tool) {
        return tool.place == Gui::ToolPlace::QualityControlButton || tool.place == Gui::ToolPlace::UtilitiesButton;
    });
    const TempFolder home;
    const std::string titles =
        OutputOf("HOME=" + home.Path() + " tests/app/open_every_tool " + prefix.Path("bin/tarvomi") + " " +
                 std::to_string(buttons) + " " + std::to_string(std::ssize(tools) - buttons));
    const std::vector<std::string> windows = Utils::SplitString(Utils::Trim(titles), '\n');
    // Stops the test on a mismatch, because the next check steps as many titles into the list as
    // there are buttons and would run past the end of a shorter one.
    ASSERT_EQ(windows.size(), tools.size()) << titles;
    // A set drops duplicates, so two buttons that open windows of the same title make it smaller
    // than the count.
    EXPECT_EQ(std::ssize(std::set(windows.begin(), windows.begin() + buttons)), buttons) << titles;
    EXPECT_EQ(home.Read("complaints"), "");
}

TEST_F(Program, TakesNoOptionForAProject) {
    EXPECT_EQ(OutputOf(prefix.Path("bin/tarvomi") + " --help"), "Usage: tarvomi [PROJECT_FILE]\n");
}

TEST_F(Program, HasItsManualsBesideIt) {
    // Follows symbolic links, so the manuals are sought beside the real binary.
    const std::string folder = std::filesystem::canonical(prefix.Path("bin/tarvomi")).parent_path();
    const std::pair<const char *, const char *> documents[] = {{"Manual/Tarvomi_Manual.pdf", "Streamer Depths"},
                                                               {"Manual/CRS_Manual.pdf", "CRS Manager"},
                                                               {"Manual/MultiPlot_Manual.pdf", "Overlay"},
                                                               {"Tarvomi_Release.pdf", "Version"}};
    for (const auto &[name, word] : documents) {
        EXPECT_NE(OutputOf("pdftotext " + folder + "/" + name + " -").find(word), std::string::npos) << name;
    }
    EXPECT_NE(prefix.Read("share/applications/tarvomi.desktop").find("Exec=tarvomi"), std::string::npos);
}
