// What the windows of all tools keep to, on each of their pages.

#include "app/tool_table.h"
#include "epsg/database/epsg_db.h"
#include "foundation/files/file_utils.h"
#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"
#include "gui/base/application_data.h"
#include "tests/support/temp_folder.h"
#include "tests/support/temp_home.h"
#include "tests/support/test_desktop.h"

#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include <QGroupBox>
#include <QLabel>
#include <QMenuBar>
#include <QTabBar>
#include <QTabWidget>
#include <gtest/gtest.h>

namespace {

// Unnamed controls are named by their path from the nearest named ancestor: a QLineEdit in an
// unnamed QWidget in "Form" gives "Form/QWidget/QLineEdit". The control or one of its ancestors
// must have an object name, as that alone ends the recursion.
std::string NameOf(const QWidget *control) {
    const QString name = control->objectName();
    return name.isEmpty() ? NameOf(control->parentWidget()) + '/' + control->metaObject()->className() : s(name);
}

// In coordinates of the window, so that controls with different parents can be compared.
QRect PlaceOf(const QWidget *control) { return {control->mapTo(control->window(), QPoint()), control->size()}; }

// Tab may go down, or to the right: also to the top of the next column and to the start of the next row.
void ExpectTabGoesOnward(QWidget &window) {
    const QWidget *last = nullptr;
    // The focus chain is a ring through all widgets, so coming back to the window ends the loop.
    // The step from the last control to the first is not checked.
    for (QWidget *control = window.nextInFocusChain(); control != &window; control = control->nextInFocusChain()) {
        if (control->window() != &window || !control->isVisible() || control->focusProxy() ||
            !(control->focusPolicy() & Qt::TabFocus)) {
            continue;
        }
        // A container and a control inside it overlap, so their places say nothing about
        // direction.
        if (last && !last->isAncestorOf(control) && !control->isAncestorOf(last)) {
            const QRect from = PlaceOf(last), to = PlaceOf(control);
            // Measured from the centre, so small misalignments in a row pass. From a control at
            // (100, 50) of 80 x 20, with its centre at (139, 59), Tab may go to a top of 59 or
            // more or a left of 139 or more; (20, 52) fails.
            EXPECT_TRUE(to.top() >= from.center().y() || to.left() >= from.center().x())
                << "Tab goes back from " << NameOf(last) << " to " << NameOf(control);
        }
        last = control;
    }
}

void ExpectEachKeyOnce(QWidget &window) {
    std::map<QKeySequence, QString> captions;
    const auto add = [&captions](const QString &caption) {
        // "&Open" and "&Output" both give Alt+O and clash; a caption without a mnemonic gives an
        // empty key and is skipped.
        if (const QKeySequence key = QKeySequence::mnemonic(caption); !key.isEmpty()) {
            // On a clash emplace keeps the first entry, so the message can name both captions.
            const auto [other, isNew] = captions.emplace(key, caption);
            EXPECT_TRUE(isNew) << s(caption) << " has the key of " << s(other->second);
        }
    };
    for (const QWidget *control : window.findChildren<QWidget *>()) {
        if (control->window() != &window || !control->isVisible()) {
            continue;
        }
        if (const auto *button = qobject_cast<const QAbstractButton *>(control)) {
            // A label's mnemonic works only through its buddy, so labels without one do not count.
            add(button->text());
        } else if (const auto *label = qobject_cast<const QLabel *>(control); label && label->buddy()) {
            add(label->text());
        } else if (const auto *group = qobject_cast<const QGroupBox *>(control)) {
            add(group->title());
        } else if (const auto *tabs = qobject_cast<const QTabBar *>(control)) {
            // Tabs of pages not shown count too, since their captions are on the bar all the same.
            for (int tab = 0; tab < tabs->count(); ++tab) {
                add(tabs->tabText(tab));
            }
        } else if (qobject_cast<const QMenuBar *>(control)) {
            for (const QAction *menu : control->actions()) {
                add(menu->text());
            }
        }
    }
}

// A field that holds a number takes nothing else, on hidden pages, too.
void ExpectNumberFields(QWidget &window) {
    for (const QLineEdit *edit : window.findChildren<QLineEdit *>()) {
        double number = 0;
        // The text a field holds at this moment decides whether it is a number field. Read-only
        // fields are exempt, as nobody can type there.
        if (!edit->isReadOnly() && Utils::TryTextToFloat(s(edit->text()), number)) {
            EXPECT_TRUE(edit->validator()) << NameOf(edit);
        }
    }
}

// Checks the window as it stands, then turns to each page of each visible tab widget and calls
// itself there, which reaches tab widgets nested in that page. With three pages, one of them
// holding two more, that makes 1 + 3 + 2 = 6 checks.
void CheckPages(QWidget &window, std::set<QTabWidget *> &seen) {
    QApplication::processEvents(); // lays the page out
    ExpectTabGoesOnward(window);
    ExpectEachKeyOnce(window);
    // The title bar and a panel of the desktop take the rest of 1366 x 768.
    EXPECT_LE(window.minimumSizeHint().width(), 1360);
    EXPECT_LE(window.minimumSizeHint().height(), 700);

    for (QTabWidget *pages : window.findChildren<QTabWidget *>()) {
        // Visibility is tested first, so a hidden tab widget is not marked as seen and gets its
        // turn when its page shows. Without the set, the outer tab widget would be entered again
        // on each of its own pages, without end.
        if (pages->isVisible() && seen.insert(pages).second) {
            for (int page = 0; page < pages->count(); ++page) {
                // Traces pile up through the recursion, so a failure tells the whole path of tabs
                // that led to it.
                SCOPED_TRACE(s(pages->tabText(page)));
                pages->setCurrentIndex(page);
                CheckPages(window, seen);
            }
        }
    }
}

// The others begin with a file dialog.
std::vector<Gui::Tool> ToolsWithWindows() {
    std::vector<Gui::Tool> tools;
    for (const Gui::Tool &tool : Gui::GetTools()) {
        if (tool.place != Gui::ToolPlace::ViewerMenuEntry && std::string(tool.usageTag) != "SPLITLINENAME") {
            tools.push_back(tool);
        }
    }
    return tools;
}

class OneLook : public testing::TestWithParam<Gui::Tool> {
  protected:
    OneLook() {
        // The data folder is set first, then its subfolder is made, and only then the database
        // file inside it.
        Utils::SetDataFolder(folder.Path("data"));
        Utils::ForceFolderExists(folder.Path("data/Databases/EPSG"));
        Domain::EPSG::EPSG_DB::NewUserDB(folder.Path("data/Databases/EPSG/epsg_v10.db"), "", false);
    }
    // The setting outlives the fixture, so it is cleared while the temporary folder still exists;
    // members are destroyed after this body.
    ~OneLook() override { Utils::SetDataFolder({}); }

    TempFolder folder;
    TempHome home;
    TestDesktop desktop;
};

TEST_P(OneLook, TheWindowFitsALaptopAndObeysTheKeyboard) {
    App::ApplicationData data;
    data.LoadSettings();
    ASSERT_TRUE(data.LoadProject(folder.Write(
        "data/Project/Survey.prj",
        "[GENERAL]\nProjectfolder=" + folder.Path("survey") + "\ndatabase_dir=" + folder.Path("survey/db") +
            "\noutput_dir=" + folder.Path("survey/out") + "\nreport_dir=" + folder.Path("survey/reports") + "\n")));
    // Declared before window and so destroyed after it: the window is deleted first and leaves its
    // parent's list of children. The other way round, it would be deleted twice.
    QWidget owner;
    const std::unique_ptr<QWidget> window(GetParam().open(&owner, &data));
    // The page checks skip whatever is not visible, so without a shown window they would pass with
    // nothing checked.
    window->show();
    ASSERT_TRUE(QTest::qWaitForWindowExposed(window.get()));
    // Once is enough, as this check does not depend on the page shown.
    ExpectNumberFields(*window);
    std::set<QTabWidget *> seen;
    CheckPages(*window, seen);
}

// The list of tools is made when GoogleTest registers the tests, before any fixture exists. Tool
// names become parts of test names, so they must be unique and consist of letters, digits and
// underscores.
INSTANTIATE_TEST_SUITE_P(Tools, OneLook, testing::ValuesIn(ToolsWithWindows()),
                         [](const auto &tool) { return std::string(tool.param.name); });

} // namespace
