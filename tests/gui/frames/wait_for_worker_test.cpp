/*
 * Checks a wait that runs work on another thread, shows a dialog meanwhile and hands back the
 * value, or nothing once the wait is given up. In most tests the work blocks on a promise while a
 * timer looks for the dialog and acts on it from inside the wait. That action decides the outcome:
 * opening the gate gives 7, closing or deleting something gives nullopt.
 */
#include "gui/base/forms.h"
#include "gui/frames/wait_for_worker.h"
#include "tests/support/test_desktop.h"

#include <future>
#include <stdexcept>
#include <thread>

#include <QPointer>
#include <gtest/gtest.h>

namespace {

class WaitForValue : public testing::Test {
  protected:
    WaitForValue() { window->show(); }
    // The QPointer is null if a test has already deleted the window, and deleting null does
    // nothing.
    ~WaitForValue() override { delete window; }

    // The work lasts until the gate opens. The user acts once, when the dialog is there.
    std::optional<int> WaitWhile(const std::function<void(QDialog &)> &act) {
        QTimer user;
        QObject::connect(&user, &QTimer::timeout, [&] {
            if (auto *dialog = window->findChild<QDialog *>("WaitDialog")) {
                user.stop();
                act(*dialog);
            }
        });
        user.start(5);
        // The lambda isn't mutable, so its captured future is const: get() of a shared future can
        // be called on that, get() of a plain one can't.
        return Gui::WaitForValue(window, "Reading", [value = gate.get_future().share()] { return value.get(); });
    }

    TestDesktop desktop;
    QPointer<QWidget> window = new QWidget;
    std::promise<int> gate;
};

} // namespace

TEST_F(WaitForValue, HandsBackWhatAnotherThreadMadeOrRaised) {
    const auto thread = Gui::WaitForValue(window, "Reading", [] { return std::this_thread::get_id(); });
    ASSERT_TRUE(thread);
    EXPECT_NE(*thread, std::this_thread::get_id());
    EXPECT_THROW(Gui::WaitForValue(window, "Reading", []() -> int { throw std::range_error("far"); }),
                 std::range_error);
}

TEST_F(WaitForValue, ShowsADialogWhileTheWorkLasts) {
    EXPECT_EQ(WaitWhile([this](QDialog &) { gate.set_value(7); }), 7);
    EXPECT_EQ(window->findChild<QDialog *>(), nullptr);
}

TEST_F(WaitForValue, LeavesTheWorkBehindWhenNobodyWantsItAnyMore) {
    // Deleting the window has to come last, as each round begins by showing it.
    const std::function<void(QDialog &)> ways[] = {
        [](QDialog &dialog) { dialog.reject(); }, [this](QDialog &) { Gui::CloseOwnedForms(window); },
        [this](QDialog &) { window->close(); }, [this](QDialog &) { delete window; }};
    for (const auto &giveUp : ways) {
        window->show();
        // A promise gives out its future once, so each round needs a new one.
        gate = {};
        EXPECT_EQ(WaitWhile(giveUp), std::nullopt);
        // The abandoned work still waits in get(). It needs its value before the next round
        // replaces the promise, or get() would throw for a broken promise.
        gate.set_value(7);
    }
}

TEST_F(WaitForValue, TheKeyboardGoesBackToTheWindowThatHadIt) {
    QWidget search(window, Qt::Dialog);
    search.show();
    search.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&search));
    EXPECT_EQ(WaitWhile([this](QDialog &dialog) {
                  EXPECT_TRUE(QTest::qWaitForWindowActive(&dialog));
                  gate.set_value(7);
              }),
              7);
    EXPECT_TRUE(QTest::qWaitForWindowActive(&search));
}

TEST_F(WaitForValue, AClosedWindowOutlivesThoseWhoWaitedInIt) {
    auto *frame = new QWidget(window);
    // Run from the event loop, so that the wait is nested in a call belonging to a child of the
    // window. Closing must not destroy that child before the call has returned, but the window has
    // to go afterwards.
    QTimer::singleShot(0, window, [this, frame] {
        window->setAttribute(Qt::WA_DeleteOnClose);
        const QPointer<QWidget> caller = frame;
        EXPECT_EQ(WaitWhile([this](QDialog &) {
                      window->close();
                      gate.set_value(7);
                  }),
                  std::nullopt);
        EXPECT_TRUE(caller);
    });
    EXPECT_TRUE(QTest::qWaitFor([this] { return !window; }));
}
