/*
 * Points XDG_CONFIG_HOME at a temporary folder, so that switching the start at log-on writes its
 * desktop entry there and not into the user's own settings. The entry is read back byte for byte,
 * removed again, and then replaced by entries that are still present but marked as switched off.
 */
#include "foundation/autostart.h"
#include "foundation/files/paths.h"
#include "tests/support/temp_folder.h"

#include <cstdlib>

#include <gtest/gtest.h>

TEST(Autostart, SwitchesTheEntryOnAndOff) {
    const TempFolder folder;
    setenv("XDG_CONFIG_HOME", folder.Path().c_str(), 1);

    EXPECT_FALSE(App::Autostart::IsStartedAtLogOn("Tarvomi"));
    EXPECT_TRUE(App::Autostart::SetStartAtLogOn("Tarvomi", false)) << "nothing to remove";
    // The second round switches on what is already on, which must succeed and leave the same text.
    for (int time = 0; time < 2; ++time) {
        EXPECT_TRUE(App::Autostart::SetStartAtLogOn("Tarvomi", true));
        EXPECT_TRUE(App::Autostart::IsStartedAtLogOn("Tarvomi"));
        EXPECT_EQ(folder.Read("autostart/Tarvomi.desktop"),
                  "[Desktop Entry]\nType=Application\nName=Tarvomi\nExec=\"" + Utils::GetProgramFilePath() + "\"\n");
    }
    EXPECT_TRUE(App::Autostart::SetStartAtLogOn("Tarvomi", false));
    EXPECT_FALSE(App::Autostart::IsStartedAtLogOn("Tarvomi"));

    // The desktop's own settings keep the entry and mark it.
    for (const char *mark : {"Hidden=true", "X-GNOME-Autostart-enabled=false"}) {
        folder.Write("autostart/Tarvomi.desktop", std::string("[Desktop Entry]\nExec=tarvomi\n") + mark + "\n");
        EXPECT_FALSE(App::Autostart::IsStartedAtLogOn("Tarvomi")) << mark;
    }
    unsetenv("XDG_CONFIG_HOME");
}
