/*
 * Drives a log frame as a program and its user would: lines arrive from a worker's logger, from
 * AddLine or from a file, and the checks read the result from the text control, its scroll bar and
 * the status panel. The tests share no state, as they build their own frames. Where keys or
 * painting matter, a test first waits until the window is active or exposed.
 */
#include "gui/base/text.h"
#include "gui/controls/status_panels.h"
#include "gui/log/log_edit.h"
#include "gui/log/log_view_frame.h"
#include "tests/support/temp_folder.h"
#include "tests/support/test_desktop.h"

#include <algorithm>
#include <ctime>
#include <thread>

#include <QScrollBar>
#include <QTextBlock>
#include <QTimer>
#include <gtest/gtest.h>

namespace {

// Counts the CPU time of the calling thread alone, so time spent asleep or pushed aside by other
// processes adds nothing. 2 s and 500,000,000 ns give 2500.
double ThreadMilliseconds() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

} // namespace

TEST(LogViewFrame, StaysResponsiveWhileAWorkerWrites100000Lines) {
    constexpr int Lines = 100'000;
    const TestDesktop desktop;
    TLogViewFrame frame;
    frame.resize(600, 400);
    frame.show();
    ASSERT_TRUE(QTest::qWaitForWindowExposed(&frame));

    // The longest work during which the window answers nothing, whatever else the computer does.
    double last = ThreadMilliseconds();
    double longest = 0;
    QTimer heartbeat;
    // With the frame as context object this runs in the window's thread. While that thread is busy
    // no timeout gets through, so a pause shows as a large step between two ticks.
    QObject::connect(&heartbeat, &QTimer::timeout, &frame, [&] {
        const double now = ThreadMilliseconds();
        longest = std::max(longest, now - last);
        last = now;
    });
    heartbeat.start(1);

    const auto logger = App::CreateLogViewLogger(frame, true);
    std::thread worker([&logger] {
        for (int i = 1; i <= Lines; ++i) {
            logger->Info("Shot " + std::to_string(i) + " is out of limits: crossline 12.3 m, inline 4.5 m");
        }
        logger->Flush();
    });
    // Has to come before the join: qWaitFor runs the event loop, so the heartbeat ticks while
    // lines arrive, whereas join would block this thread until the worker is done.
    EXPECT_TRUE(QTest::qWaitFor([&] { return frame.Log->blockCount() == Lines; }, 30'000));
    worker.join();
    RecordProperty("longest_pause", static_cast<int>(longest));
    EXPECT_LT(longest, 250); // milliseconds of work; adding all lines at once would take a second
    EXPECT_TRUE(frame.Log->Document()->lastBlock().text().contains("Shot 100000 "));
    EXPECT_EQ(frame.Log->verticalScrollBar()->value(), frame.Log->verticalScrollBar()->maximum());
    TestDesktop::SavePicture(frame, "log_view_frame");
}

TEST(LogViewFrame, ShowsTheCaretAndJumpsToResults) {
    TestDesktop desktop;
    TLogViewFrame frame;
    frame.SetFixedPitchFont();
    frame.SetAutoScroll(false);
    frame.SetStatusBarVisible(true);
    frame.resize(400, 120);
    frame.show();
    for (int i = 1; i <= 100; ++i) {
        frame.AddLine(i % 40 == 0 ? "Integrity results" : "Line " + std::to_string(i));
    }
    EXPECT_EQ(frame.StatusBar->GetPanelText(0), "Line: 1  Col: 1");
    EXPECT_EQ(frame.Log->verticalScrollBar()->value(), 0);
    frame.GoToOccurrence("INTEGRITY", 2);
    EXPECT_EQ(frame.StatusBar->GetPanelText(0), "Line: 80  Col: 1");
    EXPECT_EQ(frame.Log->verticalScrollBar()->value(), 79);
    TestDesktop::SavePicture(frame, "log_view_frame_small");
    frame.GoToOccurrence("Line 7", 5); // there is one only
    EXPECT_EQ(frame.StatusBar->GetPanelText(0), "Line: 7  Col: 1");
}

TEST(LogViewFrame, LoadsAFinishedFile) {
    TestDesktop desktop;
    const TempFolder folder;
    TLogViewFrame frame;
    frame.AddLine("before");
    frame.LoadFile(folder.Path("none.log"));
    ASSERT_EQ(desktop.messages.size(), 1U);
    EXPECT_EQ(desktop.messages[0].text, "Unable to find file:\n" + folder.Path("none.log"));
    EXPECT_EQ(frame.Log->toPlainText(), "before");
    // C5 followed by an r is no valid UTF-8, so the byte is read as Windows-1252. The last line
    // end leaves an empty line behind it, hence the final \n.
    frame.LoadFile(folder.Write("a.log", "Vessel \xC5rctic\r\nDone\r\n"));
    EXPECT_EQ(s(frame.Log->toPlainText()), "Vessel Årctic\nDone\n");
}

TEST(LogViewFrame, KeysMarkTheSelection) {
    TLogViewFrame frame;
    frame.AddLine("one two");
    frame.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&frame));
    frame.ScrollToTop();
    frame.Log->Find("one", {});
    const auto isBold = [&frame](int position) {
        QTextCursor cursor(frame.Log->document());
        // Without a selection, charFormat describes the character before the cursor, so the cursor
        // goes one place further.
        cursor.setPosition(position + 1);
        return cursor.charFormat().fontWeight() == QFont::Bold;
    };
    QTest::keyClick(frame.Log, Qt::Key_B, Qt::ControlModifier);
    EXPECT_TRUE(isBold(0));
    EXPECT_FALSE(isBold(3));
    QTest::keyClick(frame.Log, Qt::Key_B, Qt::ControlModifier);
    EXPECT_FALSE(isBold(0));
}
