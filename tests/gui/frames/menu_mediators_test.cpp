/*
 * Tests two classes that fill a menu and react to its items. The recent menu remembers entries,
 * leaves out the one in use, and asks its observer to open what was picked; the answer decides
 * whether the entry moves to the front. The help menu opens documents from the program folder and
 * passes its other items to an observer. Items reads a menu back as plain texts, which most checks
 * compare.
 */
#include "foundation/files/paths.h"
#include "gui/base/text.h"
#include "gui/frames/help_menu_mediator.h"
#include "gui/frames/recent_menu_mediator.h"
#include "tests/support/test_ui.h"

#include <filesystem>
#include <fstream>

#include <QMenu>
#include <QTest>
#include <gtest/gtest.h>

using Gui::HelpMenuMediator;
using Gui::RecentMenuMediator;

namespace {

using Texts = std::vector<std::string>;

// Separators become "-", so that their places are compared too.
Texts Items(const QMenu &menu) {
    Texts texts;
    for (const QAction *item : menu.actions()) {
        texts.push_back(item->isSeparator() ? "-" : s(item->text()));
    }
    return texts;
}

struct Project : RecentMenuMediator::Observer {
    Texts opened;
    // The observer's answer: false stands for an entry that could not be opened.
    bool opens = true;
    bool OnRecentItem(const std::string &entry) override {
        opened.push_back(entry);
        return opens;
    }
};

struct Shell : HelpMenuMediator::Observer {
    // Collects the calls in one string, which shows their order as well.
    std::string asked;
    void OnOnlineServices() override { asked += "online "; }
    void OnAbout() override { asked += "about "; }
    void OnCheckForUpdates() override { asked += "updates "; }
};

} // namespace

TEST(RecentMenuMediator, ShowsWhatWasUsedBefore) {
    QMenu menu;
    Project project;
    RecentMenuMediator recent(&menu, &project, 3);
    recent.SetFiles({});
    EXPECT_FALSE(menu.menuAction()->isEnabled());
    recent.AddFile("now");
    // The only entry is the one in use, so there is nothing to offer.
    EXPECT_FALSE(menu.menuAction()->isEnabled());
    recent.SetFiles({"now", "North", "north", "North", "R&D", "old"});
    EXPECT_TRUE(menu.menuAction()->isEnabled());
    // The second "North" is dropped, while "north" counts as a different entry. The limit of 3
    // then cuts off the rest of the menu.
    EXPECT_EQ(Items(menu), (Texts{"now", "North", "north"})) << "none is in use";
    recent.AddFile("now");
    // The limit counts what the menu shows. With "now" in use and left out, there is room for
    // "R&D", which had been remembered beyond the first three.
    EXPECT_EQ(Items(menu), (Texts{"North", "north", "R&&D"})) << "a doubled & is shown as one";
    recent.AddFile("");
    recent.AddFile("R&D");
    // An entry already known moves to the front instead of being added twice. Four remain: the one
    // in use and three for the menu.
    EXPECT_EQ(recent.GetFiles(), (Texts{"R&D", "now", "North", "north"}));
}

TEST(RecentMenuMediator, ShowsPathsByTheirNames) {
    QMenu menu;
    Project project;
    RecentMenuMediator recent(&menu, &project, 10);
    recent.SetFiles({"/ship/North.prj", "/client/North.prj", "/ship/South 1.2.prj"});
    recent.AddFile("/ship/North.prj");
    // The folder is added because another North.prj exists, even though that one is in use and not
    // shown. Only the last extension is cut off, so "South 1.2" keeps its dot.
    EXPECT_EQ(Items(menu), (Texts{"North (/client)", "South 1.2"}));
    menu.actions().at(0)->trigger();
    // The observer gets the full path, not the shortened text.
    EXPECT_EQ(project.opened, Texts{"/client/North.prj"});
}

TEST(RecentMenuMediator, MovesTheOpenedEntryToTheFront) {
    QMenu menu;
    Project project;
    RecentMenuMediator recent(&menu, &project, 10);
    recent.SetFiles({"b", "c"});
    recent.AddFile("a");
    project.opens = false;
    menu.actions().at(1)->trigger();
    EXPECT_EQ(project.opened, Texts{"c"});
    // Opening failed, so "c" stays where it was and "a" remains in use.
    EXPECT_EQ(Items(menu), (Texts{"b", "c"}));
    project.opens = true;

    // As a person does, with the menu open while it changes.
    menu.popup({});
    QTest::keyClick(&menu, Qt::Key_Down);
    QTest::keyClick(&menu, Qt::Key_Down);
    QTest::keyClick(&menu, Qt::Key_Return);
    EXPECT_EQ(project.opened, (Texts{"c", "c"}));
    // Opened this time, "c" becomes the entry in use and leaves the menu, while "a" comes back
    // into it.
    EXPECT_EQ(recent.GetFiles(), (Texts{"c", "a", "b"}));
    EXPECT_EQ(Items(menu), (Texts{"a", "b"}));
}

TEST(HelpMenuMediator, OpensDocumentsAndAsksTheObserver) {
    TestUi ui;
    Shell shell;
    QMenu menu;
    menu.addAction("old");
    const HelpMenuMediator plain("Tarvomi", &menu, nullptr, {});
    EXPECT_EQ(Items(menu), (Texts{"&Manual", "&Release Notes", "-", "Check &For Updates", "&About"}));
    // There is no observer here, and triggering the item must do no harm.
    plain.AboutItem->trigger();

    const std::string notes = Utils::CombinePath(Utils::GetProgramFolder(), "Test_Release.pdf");
    // The temporary stream is closed at the end of the statement, so the file is complete before
    // the menu is built.
    std::ofstream(notes) << "bytes";
    // The same menu is filled again: the items of the first mediator are replaced, as "old" was
    // before.
    const HelpMenuMediator all("Test", &menu, &shell,
                               {.showOnlineServices = true, .showCrsManual = true, .showMultiplotManual = true});
    EXPECT_EQ(Items(menu), (Texts{"&Manual", "&CRS Manual", "M&ultiplot Manual", "&Release Notes", "-",
                                  "&Online Services", "-", "Check &For Updates", "&About"}));
    for (QAction *item : {all.OnlineServicesItem, all.CheckForUpdatesItem, all.AboutItem}) {
        item->trigger();
    }
    EXPECT_EQ(shell.asked, "online updates about ");

    const QAction *manual = menu.actions().front();
    // The manual's file doesn't exist, so its item is disabled and the tooltip tells where it was
    // expected.
    EXPECT_FALSE(manual->isEnabled());
    EXPECT_EQ(s(manual->toolTip()),
              "Unable to find file:\n\n" + Utils::CombinePath(Utils::GetProgramFolder(), "Manual/Test_Manual.pdf"));
    menu.actions().at(3)->trigger();
    EXPECT_EQ(ui.opened, Texts{notes});
    std::filesystem::remove(notes);
    // The file vanished after the menu was built, so the item is still enabled. The check has to
    // be repeated on the click, and ends in a message.
    menu.actions().at(3)->trigger();
    ASSERT_EQ(ui.messages.size(), 1u);
    EXPECT_EQ(ui.messages[0].text, "Unable to find file:\n\n" + notes);
}
