/*
 * Checks the services the program gets from Qt: text conversion, message boxes, wait cursors and
 * calls posted to the UI thread. A message box blocks its caller, so its answer or the action to
 * perform on it is queued with TestDesktop first. Posted calls work the other way round: they run
 * when the test lets the event loop turn, which is why those tests wait for a condition.
 */
#include "gui/base/message_boxes.h"
#include "gui/base/text.h"
#include "gui/base/wait_cursor.h"
#include "tests/support/test_desktop.h"

#include <stdexcept>
#include <thread>
#include <vector>

#include <QAbstractButton>
#include <QCursor>
#include <gtest/gtest.h>

using App::MessageButtons;
using App::MessageResult;

TEST(Text, CrossesToQtAndBack) {
    EXPECT_EQ(s(q("Tromsø")), "Tromsø");
    // The byte F8 is ø in Latin-1 but is not valid UTF-8, so q() has to read such bytes
    // differently; s() then gives UTF-8.
    EXPECT_EQ(s(q("Troms\xF8 ")), "Tromsø ") << "bytes of a survey file";
    // The length is given because a plain literal would end at the zero byte; q() must go by the
    // size of the string as well.
    EXPECT_EQ(q(std::string("a\0b", 3)).size(), 3);
}

TEST(QtUiServices, MessagesGiveTheButtonThatWasPressed) {
    TestDesktop desktop;
    const struct {
        MessageButtons buttons;
        MessageResult answer;
    } cases[] = {
        {MessageButtons::YesNo, MessageResult::Yes},        {MessageButtons::YesNo, MessageResult::No},
        {MessageButtons::YesNoCancel, MessageResult::No},   {MessageButtons::YesNoCancel, MessageResult::Cancel},
        {MessageButtons::OkCancel, MessageResult::Ok},      {MessageButtons::OkCancel, MessageResult::Cancel},
        {MessageButtons::RetryCancel, MessageResult::Retry}};
    for (const auto &[buttons, answer] : cases) {
        desktop.Answer(answer);
        EXPECT_EQ(Gui::ShowWarningBox("Go on?", buttons), answer);
    }
    EXPECT_EQ(Gui::ShowErrorBox("line<b>.p190 is damaged"), MessageResult::Ok);
    EXPECT_EQ(desktop.messages.back().title, "Error");
    EXPECT_EQ(desktop.messages.back().text, "line<b>.p190 is damaged");
}

TEST(QtUiServices, EscapeIsTheCarefulAnswer) {
    TestDesktop desktop;
    // Without a Cancel button Escape means No; where there is one it means Cancel.
    const std::pair<MessageButtons, MessageResult> cases[] = {{MessageButtons::YesNo, MessageResult::No},
                                                              {MessageButtons::YesNoCancel, MessageResult::Cancel},
                                                              {MessageButtons::RetryCancel, MessageResult::Cancel}};
    for (const auto &[buttons, expected] : cases) {
        desktop.Use<QMessageBox>("a question", [](QMessageBox &box) { QTest::keyClick(&box, Qt::Key_Escape); });
        EXPECT_EQ(Gui::ShowWarningBox("Replace the file?", buttons), expected);
    }
}

// Else the desktop would raise the window that was active before it.
TEST(QtUiServices, AMessageBelongsToTheWindowThatOpens) {
    TestDesktop desktop;
    QWidget mainForm;
    mainForm.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&mainForm));
    // The flag makes it a window of its own, owned by mainForm, rather than a control inside it.
    QWidget tool(&mainForm, Qt::Window);
    tool.show();
    // Nothing waits for the tool to become active, so the box has to find the newest window even
    // if mainForm still counts as the active one.
    desktop.Use<QMessageBox>("a question", [&](QMessageBox &box) {
        EXPECT_EQ(box.parentWidget(), &tool);
        box.reject();
    });
    Gui::ShowWarningBox("Go on?", MessageButtons::YesNo);
}

TEST(QtUiServices, LongMessagesLeaveTheirButtonsOnTheScreen) {
    TestDesktop desktop;
    const std::string folder = "/server/surveys/North Sea 2026/Tarvomi Output/maps of the second version/";
    // Two ways to grow too tall: 500 short lines, or 24 lines so long that each may be wrapped
    // over several.
    for (const auto &[count, name] :
         {std::pair(500, std::string("file ")), std::pair(24, folder)}) { // paths are broken
        std::string text;
        for (int i = 0; i < count; ++i) {
            text += name + std::to_string(i) + " could not be read\n";
        }
        int height = 0;
        desktop.Use<QMessageBox>("a question", [&height](QMessageBox &box) {
            // The box is gone once ShowWarningBox returns, so its height is taken while it is
            // open.
            height = box.height();
            TestDesktop::SavePicture(box, "message_long");
            box.reject();
        });
        Gui::ShowWarningBox(text, MessageButtons::OkCancel);
        EXPECT_LT(height, 600);
        // Whatever is done to make the box fit, the message itself is passed on unshortened.
        EXPECT_EQ(desktop.messages.back().text, text);
    }
}

TEST(QtUiServices, WaitCursorsNestAndRestDuringMessages) {
    TestDesktop desktop;
    const auto shape = [] {
        const QCursor *cursor = QApplication::overrideCursor();
        // No override cursor at all counts as the arrow, so this works whether a message removes
        // the wait cursors or covers them.
        return cursor ? cursor->shape() : Qt::ArrowCursor;
    };
    try {
        const TWaitCursor outer;
        const TWaitCursor inner;
        desktop.Use<QMessageBox>("a question", [&](QMessageBox &box) {
            EXPECT_EQ(shape(), Qt::ArrowCursor);
            box.reject();
        });
        Gui::ShowWarningBox("Go on?", MessageButtons::YesNo);
        EXPECT_EQ(shape(), Qt::WaitCursor);
        // Leaves the block by an exception, so both cursors are given back by their destructors.
        // Had one been left behind, overrideCursor() would not be null below.
        throw std::runtime_error("out of both");
    } catch (const std::runtime_error &) {
    }
    EXPECT_EQ(QApplication::overrideCursor(), nullptr);
}

TEST(QtUiServices, PostedCallsRunInOrderOnTheUiThread) {
    TestDesktop desktop;
    App::UiServices &ui = App::Ui();
    std::vector<int> order;
    std::thread worker([&] {
        EXPECT_FALSE(ui.IsUiThread());
        // Posted first but expected last: its 1000 must follow the 0 to 999 of the calls without a
        // delay.
        ui.PostDelayed(30, [&] { order.push_back(1000); });
        for (int i = 0; i < 1000; ++i) {
            ui.Post([&order, &ui, i] {
                EXPECT_TRUE(ui.IsUiThread());
                order.push_back(i);
            });
        }
    });
    // After join() all calls are posted, yet none has run, because this thread has not processed
    // events since. order is changed on the UI thread alone and needs no lock.
    worker.join();
    EXPECT_TRUE(order.empty()) << "nobody waits for a posted call";
    ASSERT_TRUE(QTest::qWaitFor([&] { return order.size() == 1001; }));
    for (int i = 0; i <= 1000; ++i) {
        ASSERT_EQ(order[i], i);
    }
}

TEST(QtUiServices, AFailingPostedCallIsShownAndTheNextOnesRun) {
    TestDesktop desktop;
    bool next = false;
    App::Ui().Post([] { throw std::runtime_error("the disk is full"); });
    App::Ui().Post([&next] { next = true; });
    // Waits for both, as the message and the second call may come in either order. The exception
    // must not stop the event loop.
    ASSERT_TRUE(QTest::qWaitFor([&] { return next && !desktop.messages.empty(); }));
    EXPECT_EQ(desktop.messages.front().text, "the disk is full");
}
