/*
 * Checks the path of settings through the frame: they go in by the constructor, the user edits the
 * controls, Validate judges them and GetSettings hands them back. Settings whose panels are hidden
 * have to survive that path, and must not be validated. TestDesktop supplies the folder to choose
 * and collects the messages that Validate shows.
 */
#include "gui/controls/tag_combo.h"
#include "gui/frames/application_settings_frame.h"
#include "tests/support/temp_folder.h"
#include "tests/support/test_desktop.h"

#include <QCheckBox>
#include <QToolButton>
#include <gtest/gtest.h>

using App::ApplicationSettings;
using Gui::TApplicationSettingsFrame;

namespace {

// As the options dialog uses the frame.
ApplicationSettings AllButAppData(const std::string &folder) {
    ApplicationSettings settings;
    settings.showStartupPanel = true;
    settings.showDiskUsagePanel = true;
    settings.databasesFolder = folder;
    settings.useAppDataPath = true;
    return settings;
}

} // namespace

TEST(ApplicationSettingsFrame, ReturnsWhatTheUserChanged) {
    TestDesktop desktop;
    const TempFolder folder;
    const std::string chosen = folder.Path("databases");
    std::filesystem::create_directory(chosen);
    ApplicationSettings settings = AllButAppData(folder.Path());
    TApplicationSettingsFrame frame(settings);
    frame.resize(480, 200);
    frame.show();
    TestDesktop::SavePicture(frame, "application_settings_frame");
    // Before any edit the frame must return what it was given, or opening and accepting the
    // options would already change them.
    EXPECT_EQ(frame.GetSettings(), settings);

    frame.UpdateCheckFrequencySelection->setCurrentText("Weekly");
    // The answer is prepared before the click, since the click is what opens the dialog.
    desktop.ChooseFile(chosen);
    frame.BrowseDatabasesFolder->click();
    frame.RunApplicationAtWindowsStartup->click();
    frame.DiskSpaceWarningThreshold->setText("80");
    EXPECT_TRUE(frame.Validate());
    // From here settings serves as the expected result. "Weekly" comes back as 2, the number of
    // its entry counted from 0.
    settings.updateCheckFrequency = 2;
    settings.databasesFolder = chosen;
    settings.runAtStartup = true;
    settings.diskSpaceWarningThreshold = 80;
    EXPECT_EQ(frame.GetSettings(), settings);
}

TEST(ApplicationSettingsFrame, HiddenRowsLeaveNoGapAndKeepTheirValues) {
    ApplicationSettings settings;
    settings.showDatabasesPanel = false;
    settings.updateCheckFrequency = 7;
    // Too high for a visible field, where even 100 is refused, but this panel is hidden: Validate
    // accepts it and GetSettings returns 150 unchanged.
    settings.diskSpaceWarningThreshold = 150;
    TApplicationSettingsFrame few(settings);
    few.show();
    EXPECT_FALSE(few.DatabasesPath->isVisible());
    EXPECT_FALSE(few.DiskSpaceWarningThreshold->isVisible());
    EXPECT_TRUE(few.Validate());
    settings.updateCheckFrequency = 0; // "Always", for a value that doesn't exist
    EXPECT_EQ(few.GetSettings(), settings);

    TApplicationSettingsFrame all(AllButAppData("/"));
    // Comparing size hints shows that hidden rows give up their space: the short frame must be
    // more than 60 pixels lower.
    EXPECT_LT(few.sizeHint().height(), all.sizeHint().height() - 60);
}

TEST(ApplicationSettingsFrame, RefusesWhatCannotWork) {
    TestDesktop desktop;
    TApplicationSettingsFrame frame(AllButAppData("/no/such/folder"));
    frame.show();
    frame.DiskSpaceWarningThreshold->setText("100");
    EXPECT_FALSE(frame.Validate());
    // One call reports both problems, the folder first, instead of stopping at the first one.
    ASSERT_EQ(desktop.messages.size(), 2U);
    EXPECT_EQ(desktop.messages[0].text, "Unable to find database directory:\n\n/no/such/folder");
    EXPECT_EQ(desktop.messages[1].text, "Please enter a disk warning threshold less than 100%");

    frame.DatabasesPath->setText("/");
    // Switching the warning off hides the threshold and takes it out of validation, so the 100
    // refused above now passes and is still returned as it was.
    frame.DiskSpaceWarningActive->click();
    EXPECT_FALSE(frame.DiskSpaceWarningThreshold->isVisible());
    EXPECT_TRUE(frame.Validate());
    EXPECT_EQ(frame.GetSettings().diskSpaceWarningThreshold, 100);
    frame.DiskSpaceWarningActive->click();
    EXPECT_TRUE(frame.DiskSpaceWarningThreshold->isVisible());
    frame.DiskSpaceWarningThreshold->clear();
    EXPECT_FALSE(frame.Validate());
    EXPECT_EQ(desktop.messages.back().text, "\"Warning threshold (%)\" needs a whole number.");
}
