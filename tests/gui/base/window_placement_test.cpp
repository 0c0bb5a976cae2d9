/*
 * Checks how windows are placed, and how their placement is kept in an ini file between two lives
 * of a form. A WinParmsMediator belongs to each Form and reads and writes its entry, while Stored
 * and Store reach the same entry directly. Tests that depend on the window frame wait until the
 * window is active, since the frame is not known earlier. The last tests cover placing forms
 * beside others and closing a chain of owned ones.
 */
#include "foundation/ini/ini_settings.h"
#include "gui/base/forms.h"
#include "gui/base/window_placement.h"
#include "tests/support/temp_folder.h"

#include <functional>
#include <memory>

#include <QCloseEvent>
#include <QGuiApplication>
#include <QScreen>
#include <QTest>
#include <QWidget>
#include <gtest/gtest.h>

using App::WinParms;

namespace {

class Form : public QWidget {
  public:
    // Has the size 300 by 200 unless a stored placement replaces it, which the expected values
    // below count on.
    explicit Form(std::string iniFile) : placement(this, "Form", std::move(iniFile)) { resize(300, 200); }
    Gui::WinParmsMediator placement;
};

class WindowPlacement : public testing::Test {
  protected:
    // Reads the file itself under the name that Form gives its mediator, so a test sees what was
    // really written. The section and name must be the same in Store.
    WinParms Stored() { return App::IniSettings(iniFile, true).ReadWinParms("Window", "Form", {}); }
    void Store(const WinParms &placement) { App::IniSettings(iniFile).WriteWinParms("Window", "Form", placement); }

    const TempFolder folder;
    const std::string iniFile = folder.Path("settings.ini");
    const QSize screen = QGuiApplication::primaryScreen()->availableSize();
};

// Refuses to close as long as it is told to.
class Owned : public QWidget {
  public:
    explicit Owned(QWidget *owner) : QWidget(owner, Qt::Window) { show(); }
    bool refuse = false;

  protected:
    // Asks the windows it owns to close before it goes itself. One refusal anywhere below leaves
    // the event unaccepted, and this window stays open.
    void closeEvent(QCloseEvent *event) override { event->setAccepted(!refuse && Gui::CloseOwnedForms(this)); }
};

} // namespace

TEST_F(WindowPlacement, ComesBackAfterClosing) {
    {
        Form form(iniFile);
        // 70 is the position to use when none is stored; after the first form has saved 99, the
        // same call gives way to it.
        form.placement.EnableSplitterPos(70);
        form.show();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&form));
        EXPECT_EQ(form.placement.GetSplitterPos(), 70);
        form.move(40, 50);
        form.resize(340, 210);
        form.placement.SetSplitterPos(99);
        form.close();
    }
    EXPECT_EQ(Stored(), (WinParms{.top = 50, .left = 40, .height = 210, .width = 340}));
    Form form(iniFile);
    form.placement.EnableSplitterPos(70);
    form.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&form)); // it has its frame now
    EXPECT_EQ(form.pos(), QPoint(40, 50));
    EXPECT_EQ(form.size(), QSize(340, 210));
    EXPECT_EQ(form.placement.GetSplitterPos(), 99);
}

TEST_F(WindowPlacement, IsWrittenOnceAfterResizing) {
    Form form(iniFile);
    form.show();
    // Each of the 100 sizes is processed as an event of its own, and none may be written yet. The
    // write follows after a pause and holds the last width, 399.
    for (int width = 300; width < 400; ++width) {
        form.resize(width, 200);
        QCoreApplication::processEvents();
        ASSERT_FALSE(form.placement.HasSavedPlacement()) << "while the user still moves the mouse";
    }
    ASSERT_TRUE(QTest::qWaitFor([&] { return form.placement.HasSavedPlacement(); }));
    EXPECT_EQ(Stored().width, 399);
}

TEST_F(WindowPlacement, OfAMaximisedWindowStaysTheLastNormalOne) {
    Store({.top = 5, .left = 6, .height = 150, .width = 250});
    Form form(iniFile);
    form.show();
    form.showMaximized();
    // Leaves time for a delayed write after the change of size, which could put the maximised size
    // in the file.
    QTest::qWait(600);
    form.close();
    EXPECT_EQ(Stored(), (WinParms{.top = 5, .left = 6, .height = 150, .width = 250}));
}

TEST_F(WindowPlacement, IsKeptOnTheScreen) {
    const QRect before(11, 12, 300, 200);
    const struct {
        WinParms placement;
        QRect expected;
    } cases[] = {
        {{.top = 10, .left = 10, .height = 100, .width = 9}, before},
        {{.top = -50, .left = -50, .height = 100, .width = 90, .state = 2}, QRect(0, 0, 90, 100)},
    };
    for (const auto &[placement, expected] : cases) {
        QWidget form;
        form.setGeometry(before);
        Gui::ApplyWinParms(&form, placement);
        EXPECT_EQ(form.geometry(), expected);
        EXPECT_FALSE(form.isMaximized());
    }
    EXPECT_EQ(Gui::GetWinParms(nullptr), WinParms());
}

TEST_F(WindowPlacement, LiesWhollyInsideTheWorkArea) {
    const QRect area = QGuiApplication::primaryScreen()->availableGeometry();
    QWidget corner;
    // Sits close to the bottom right corner, so a form placed relative to it would hang over the
    // edge if it were not moved back.
    corner.setGeometry(area.right() - 110, area.bottom() - 110, 100, 100);
    corner.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&corner));
    const std::function<void(QWidget *)> ways[] = {
        [](QWidget *form) { Gui::PlaceFormInWorkArea(form, 9000, -50); },
        [&](QWidget *form) { Gui::PlaceFormRelativeTo(form, &corner); },
        [&](QWidget *form) { Gui::PlaceFormRightOf(form, &corner, 0, 0); },
        [&](QWidget *form) { Gui::CentreFormOver(form, &corner, 0, 0); },
        Gui::CentreFormOnScreen,
        [](QWidget *form) {
            Gui::ApplyWinParms(form, {.top = 9000, .left = 9000, .height = form->height(), .width = form->width()});
        }};
    for (const auto &place : ways) {
        // The first size fits on the screen and must be kept; the second is twice the screen and
        // has to shrink until its frame just fills it.
        for (const QSize size : {QSize(400, 300), screen * 2}) {
            // place is a reference into ways, so the difference of the addresses is its index.
            SCOPED_TRACE(testing::Message() << "way " << &place - ways << ", width " << size.width());
            QWidget form;
            form.resize(size);
            place(&form);
            form.show();
            ASSERT_TRUE(QTest::qWaitForWindowActive(&form));
            EXPECT_TRUE(area.contains(form.frameGeometry()));
            EXPECT_TRUE(form.size() == size || form.frameSize() == screen) << "no smaller than it has to be";
        }
    }
}

TEST_F(WindowPlacement, FirstOpensOverItsParent) {
    QWidget parent;
    parent.setGeometry(100, 100, 500, 401);
    Form form(iniFile);
    form.placement.CentreIfNotSaved(&parent);
    // Centred over the parent: 100 + (500 - 300) / 2 = 200 across, and 100 + (401 - 200) / 2 = 200
    // down with the half dropped.
    EXPECT_EQ(form.pos(), QPoint(200, 200));
    // The first call stores the place at once, so the second finds one saved and leaves the form
    // at 0, 0.
    EXPECT_EQ(Stored().left, 200);
    form.move(0, 0);
    form.placement.CentreIfNotSaved(&parent);
    EXPECT_EQ(form.pos(), QPoint(0, 0));
}

TEST(Forms, OpenBesideOthers) {
    const int desktop = QGuiApplication::primaryScreen()->virtualSize().width();
    QWidget reference;
    // The reference begins 520 before the right edge of the desktop. Moved 20 further, a form 400
    // wide still ends 100 short of the edge. To the right of the reference just 220 are left, so
    // there the form is pushed back to desktop - 400.
    reference.setGeometry(desktop - 520, 30, 300, 100);
    QWidget form;
    form.resize(400, 100);
    Gui::PlaceFormRelativeTo(&form, &reference);
    EXPECT_EQ(form.pos(), reference.pos() + QPoint(20, 60));
    Gui::PlaceFormRelativeTo(&form, &reference, 0, 5);
    EXPECT_EQ(form.pos(), reference.pos() + QPoint(0, 5));
    Gui::PlaceFormRightOf(&form, &reference, 0, 0);
    EXPECT_NEAR(form.x(), desktop - 400, 10) << "but for its frame";
    EXPECT_EQ(form.y(), 30);
    // A null form must be put up with; there is nothing to compare.
    Gui::PlaceFormRelativeTo(nullptr, &reference);
}

TEST(Forms, OneThatRefusesKeepsItsOwnersOpen) {
    QWidget main;
    main.show();
    Owned tool(&main);
    // A chain of owners: main owns tool and tool owns text. Declared in this order, they are
    // destroyed from text upwards, so no parent deletes a child that lives on the stack.
    Owned text(&tool);
    text.refuse = true;
    // Closing tool makes it ask text, whose refusal travels back up, so both stay open.
    EXPECT_FALSE(Gui::CloseOwnedForms(&main));
    EXPECT_TRUE(text.isVisible());
    EXPECT_TRUE(tool.isVisible());
    text.refuse = false;
    EXPECT_TRUE(Gui::CloseOwnedForms(&main));
    EXPECT_FALSE(tool.isVisible());
}
