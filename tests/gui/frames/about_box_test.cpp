/*
 * Drives the about box as a user would, with keys and clicks, and looks at the labels it shows.
 * The first test records opened addresses through TestUi, the second checks that rows without a
 * value disappear together with their captions. The last runs the box through ShowAboutBox and
 * closes it by keyboard.
 */
#include "gui/frames/about_box.h"
#include "tests/support/test_desktop.h"
#include "tests/support/test_ui.h"

#include <QLabel>
#include <QPushButton>
#include <gtest/gtest.h>

using Gui::TAboutBox;

TEST(AboutBox, OpensItsAddresses) {
    TestUi ui;
    TAboutBox box(nullptr, {.title = "Tarvomi", .buildDate = App::DateTime::Encode(2024, 3, 5)}, "About");
    box.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&box));
    EXPECT_TRUE(box.OKButton->hasFocus());
    EXPECT_TRUE(box.BuildDate->text().contains("24"));
    TestDesktop::SavePicture(box, "about_box");
    QTest::keyClick(&box, Qt::Key_Tab);
    EXPECT_TRUE(box.WebLink->hasFocus());
    QTest::keyClick(box.WebLink, Qt::Key_Tab); // from the text to the link in it
    QTest::keyClick(box.WebLink, Qt::Key_Return);
    emit box.EmailLink->linkActivated("");
    EXPECT_EQ(ui.opened,
              (std::vector<std::string>{App::MakerWebSite, std::string("mailto:") + App::MakerSupportEmail}));
}

TEST(AboutBox, HidesRowsWithoutAValue) {
    TAboutBox box(nullptr, {.title = "Tarvomi", .webSite = "", .supportEmail = ""}, "About");
    box.show();
    for (const QLabel *value : {box.BuildDate, box.WebLink, box.EmailLink}) {
        EXPECT_FALSE(value->isVisible()) << s(value->objectName());
    }
    EXPECT_TRUE(box.Version->isVisible());
    // The caption is not checked through a member of the box, so it is looked up by its text among
    // all labels. A hidden caption passes.
    for (const QLabel *label : box.findChildren<QLabel *>()) {
        EXPECT_FALSE(label->isVisible() && label->text() == "Website:");
    }
}

TEST(AboutBox, EnterAndEscapeCloseIt) {
    TestDesktop desktop;
    for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Escape}) {
        // Registered before the box opens, because the key has to arrive while ShowAboutBox is
        // still running.
        desktop.Use<TAboutBox>("the about box", [key](TAboutBox &box) { QTest::keyClick(&box, key); });
        Gui::ShowAboutBox(nullptr, "About", {.title = "Tarvomi"});
    }
}
