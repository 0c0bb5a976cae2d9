#include "foundation/autostart.h"
#include "foundation/files/paths.h"
#include "foundation/ini/ini_settings.h"
#include "project/tarvomi_settings.h"
#include "tests/support/temp_folder.h"

#include <cstdlib>
#include <filesystem>

#include <gtest/gtest.h>

using App::TarvomiSettings;

namespace {

constexpr char AllSettings[] = R"([GENERAL]
CurrentProject=/projects/A.prj
RecentProjects_Count=2
RecentProjects0=A
RecentProjects1=B
KnownQCParmsDbs_Count=1
KnownQCParmsDbs_0=/projects/a/qc_parms.db
DatabasesFolder=/databases
DefaultToP190=0
DefaultPrinter=2
DefaultPrinterName=Plotter

[APPLICATION]
UpdateCheckFrequency=1
LastUpdateCheck=2024-03-05T14:07:09.123Z
disk_space_warning_active=0
disk_space_warning_threshold=80

[QC]
launch_module_at_startup=1
p1_panel_height=300
map_hints_button_down=1
map_plot_preplot_lines=0
map_plot_postplot_lines=1
map_plot_line_attributes=0
map_show_sp=1
map_background_colour=0x00000001
map_preplot_lines_colour=0x00000002
map_postplot_lines_colour=0x00000003
map_attribute_colour_start=0x00000004
map_attribute_colour_end=0x00ABCDEF
map_custom_colours_Count=1
map_custom_colours_0=ColorA=FF
map_left_panel_width=250

[POSTPLOT_PARMS]
NodeAttributesFile_Count=1
NodeAttributesFile_0=/data/nodes.txt

[MERGE]
RecentProjects_Count=1
RecentProjects_0=merged

)";

TarvomiSettings AllSettingsRecord() {
    TarvomiSettings settings;
    settings.CurrentProject = "/projects/A.prj";
    settings.RecentProjects = {"A", "B"};
    settings.KnownQCParmsDbs = {"/projects/a/qc_parms.db"};
    settings.DatabasesFolder = "/databases";
    settings.DefaultToP190 = false;
    settings.DefaultPrinter = 2;
    settings.DefaultPrinterName = "Plotter";
    settings.UpdateCheckFrequency = 1;
    settings.LastUpdateCheck = App::DateTime::Encode(2024, 3, 5, 14, 7, 9, 123);
    settings.DiskSpaceWarningActive = false;
    settings.DiskSpaceWarningThreshold = 80;
    settings.QCSettings = {.LaunchModuleAtStartup = true,
                           .P1PanelHeight = 300,
                           .MapHintsButtonDown = true,
                           .MapPlotPreplotLines = false,
                           .MapPlotPostplotLines = true,
                           .MapPlotLineAttributes = false,
                           .MapShowSP = true,
                           .MapBackgroundColour = 1,
                           .MapPreplotLinesColour = 2,
                           .MapPostplotLinesColour = 3,
                           .MapAttributeColourStart = 4,
                           .MapAttributeColourEnd = 0xABCDEF,
                           .MapCustomColours = {"ColorA=FF"},
                           .MapLeftPanelWidth = 250};
    settings.NodeAttributesFiles = {"/data/nodes.txt"};
    settings.MergeRecentProjects = {"merged"};
    return settings;
}

// Settings file and log-on entries lie in a temporary folder. The files bear the name of the program, here the test's.
class TarvomiSettingsTest : public testing::Test {
  protected:
    TarvomiSettingsTest() {
        Utils::SetDataFolder(folder.Path());
        setenv("XDG_CONFIG_HOME", folder.Path("config").c_str(), 1);
    }
    ~TarvomiSettingsTest() override {
        unsetenv("XDG_CONFIG_HOME");
        Utils::SetDataFolder({});
    }

    TempFolder folder;
    const std::string name = Utils::GetProgramBaseName();
};

} // namespace

TEST_F(TarvomiSettingsTest, ReadsAndWritesEachKeyAsFilesHaveIt) {
    TarvomiSettings settings;
    folder.Write(name + ".ini", AllSettings);
    settings.Load();
    EXPECT_TRUE(settings == AllSettingsRecord());

    std::filesystem::remove(folder.Path(name + ".ini"));
    ASSERT_TRUE(settings.Save());
    EXPECT_EQ(folder.Read(name + ".ini"), AllSettings);
}

TEST_F(TarvomiSettingsTest, AMissingFileGivesTheDefaults) {
    TarvomiSettings settings = AllSettingsRecord();
    const App::DateTime before = App::DateTime::Now();
    settings.Load();
    EXPECT_GE(settings.LastUpdateCheck, before);
    EXPECT_LE(settings.LastUpdateCheck, App::DateTime::Now());
    settings.LastUpdateCheck = {};
    EXPECT_TRUE(settings == TarvomiSettings());
}

TEST_F(TarvomiSettingsTest, KeepsForeignKeysAndTheLogOnEntry) {
    folder.Write(name + ".ini", "[GENERAL]\nMainWindow_Top=5\n");
    TarvomiSettings settings;
    settings.RunAtWindowsStartup = true;
    ASSERT_TRUE(settings.Save());
    EXPECT_EQ(folder.Read(name + ".ini").find("[GENERAL]\nMainWindow_Top=5\n"), 0u);
    EXPECT_TRUE(App::Autostart::IsStartedAtLogOn("Tarvomi"));

    TarvomiSettings loaded;
    loaded.Load();
    EXPECT_TRUE(loaded.RunAtWindowsStartup);
    loaded.RunAtWindowsStartup = false;
    ASSERT_TRUE(loaded.Save());
    EXPECT_FALSE(App::Autostart::IsStartedAtLogOn("Tarvomi"));
}

TEST_F(TarvomiSettingsTest, SaysWhenNothingCanBeSaved) {
    Utils::SetDataFolder(folder.Write("file", "") + "/data");
    TarvomiSettings settings = AllSettingsRecord();
    settings.Load();
    EXPECT_TRUE(settings == AllSettingsRecord());
    EXPECT_FALSE(settings.Save());
}

TEST_F(TarvomiSettingsTest, TakesOverTheParameterFileOfOldVersions) {
    const struct {
        std::string prm, ini, backup; // texts of the three files, "" for none
        std::string newPrm, newIni, newBackup;
    } cases[] = {{"", "i", "", "", "i", ""},
                 {"p", "", "", "", "p", ""},
                 {"p", "i", "", "", "p", "i"},
                 {"p", "i", "b", "p", "i", "b"},
                 {"p", "", "b", "", "p", "b"}};
    const std::string endings[] = {".prm", ".ini", ".bak.ini"};
    for (const auto &[prm, ini, backup, newPrm, newIni, newBackup] : cases) {
        const std::string before[] = {prm, ini, backup};
        const std::string after[] = {newPrm, newIni, newBackup};
        for (int i = 0; i < 3; ++i) {
            std::filesystem::remove(folder.Path(name + endings[i]));
            if (!before[i].empty()) {
                folder.Write(name + endings[i], before[i]);
            }
        }
        EXPECT_EQ(App::MigrateLegacySettingsFile(), "");
        for (int i = 0; i < 3; ++i) {
            const bool exists = std::filesystem::exists(folder.Path(name + endings[i]));
            EXPECT_EQ(exists ? folder.Read(name + endings[i]) : "", after[i]) << prm << ini << backup << endings[i];
        }
    }
}
