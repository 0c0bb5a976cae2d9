/*
 * Types texts into the seconds field and checks that an unusable one leaves the last good number
 * in force.
 */
#include "gui/frames/auto_process_controls.h"
#include "tests/support/test_desktop.h"

#include <QLineEdit>

TEST(AutoProcessControls, KeepTheirSecondsUntilThereAreOthers) {
    Gui::AutoProcessControls controls;
    controls.Load(true, 5);
    // From 5, the texts "2,5", "" and "0" change nothing; "12" is taken, and "-3" then falls back
    // to 12, not to 5.
    for (const auto &[typed, seconds] : {std::pair("2,5", 5), {"", 5}, {"0", 5}, {"12", 12}, {"-3", 12}}) {
        controls.AutoProcessTime->clear();
        QTest::keyClicks(controls.AutoProcessTime, typed);
        EXPECT_EQ(controls.GetSeconds(), seconds);
        QTest::keyClick(controls.AutoProcessTime, Qt::Key_Return);
        EXPECT_EQ(s(controls.AutoProcessTime->text()), std::to_string(seconds));
    }
}
