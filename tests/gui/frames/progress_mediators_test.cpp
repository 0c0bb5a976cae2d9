/*
 * Tests the classes that show progress in a bar and in status panels. One drives the bar alone and
 * clears it some time after completion; another adds captions and fields for line, shot point and
 * message; the third shows messages for automatic processing. Several effects are timed, so the
 * tests wait with events running and check that an old timer doesn't wipe out newer content.
 */
#include "gui/controls/status_panels.h"
#include "gui/frames/auto_processing_status_bar_mediator.h"
#include "gui/frames/file_progress_mediator.h"
#include "tests/support/test_desktop.h"

#include <QProgressBar>
#include <QTest>
#include <QVBoxLayout>
#include <gtest/gtest.h>

using Gui::AutoProcessingStatusBarMediator;
using Gui::FileProgressMediator;
using Gui::ProgressBarMediator;
using Gui::StatusPanels;

namespace {

std::vector<std::string> Texts(const StatusPanels &bar) {
    std::vector<std::string> texts;
    for (int i = 0; i < bar.GetPanelCount(); ++i) {
        texts.push_back(bar.GetPanelText(i));
    }
    return texts;
}

using Panels = std::vector<std::string>;

} // namespace

TEST(ProgressBarMediator, ClearsTheBarAfterCompletion) {
    QProgressBar bar, next;
    ProgressBarMediator progress(&bar), nextProgress(&next);
    EXPECT_TRUE(progress.SetProgress(40));
    // The result tells whether the value changed, so the same 40 again gives false.
    EXPECT_FALSE(progress.SetProgress(40));
    progress.Complete();
    EXPECT_EQ(bar.value(), 100);

    nextProgress.Complete();
    nextProgress.Reset();
    nextProgress.SetProgress(30);
    // Longer than a completed bar keeps its 100. The second bar was reset and started again in the
    // meantime, so its pending clearing must not touch the 30.
    QTest::qWait(2700);
    EXPECT_EQ(bar.value(), 0);
    EXPECT_EQ(next.value(), 30) << "the next file was on its way already";
}

TEST(FileProgressMediator, ShowsLineShotPointAndMessage) {
    QProgressBar bar;
    StatusPanels panels(1);
    panels.SetPanelText(0, "own");
    // Panel 0 belongs to someone else. Starting at 2 creates the panels up to 5 and leaves panel 1
    // empty between them.
    FileProgressMediator progress(&bar, &panels, {.firstPanel = 2});
    EXPECT_EQ(Texts(panels), (Panels{"own", "", "Line:", "", "SP:", ""}));
    progress.SetProgressLineSP(12, "VL1001P1", 1234);
    EXPECT_EQ(Texts(panels), (Panels{"own", "", "Line:", "VL1001P1", "SP:", "1234"}));
    EXPECT_EQ(bar.value(), 12);
    // A negative shot point stands for none and leaves the field empty.
    progress.SetProgressLineSP(12, "VL1001P1", -5);
    EXPECT_EQ(panels.GetPanelText(5), "");
    progress.Finish();
    // Finishing empties the fields but keeps the captions and the foreign panel.
    EXPECT_EQ(Texts(panels), (Panels{"own", "", "Line:", "", "SP:", ""}));
    EXPECT_EQ(bar.value(), 100);

    StatusPanels other;
    FileProgressMediator withMessage(&bar, &other, {.showLine = false, .showMessage = true});
    withMessage.SetProgressLineSPMessage(50, "VL1001P1", 7, "reading");
    EXPECT_EQ(Texts(other), (Panels{"SP:", "7", "reading"}));
    withMessage.SetLineName("VL1002P1");
    // A new line name makes shot point and message out of date, so both are cleared, even though
    // the line itself isn't shown. The bar keeps its 50.
    EXPECT_EQ(Texts(other), (Panels{"SP:", "", ""}));
    EXPECT_EQ(bar.value(), 50);
}

TEST(FileProgressMediator, FitsASmallWindow) {
    QWidget window;
    auto *layout = new QVBoxLayout(&window);
    auto *bar = new QProgressBar;
    auto *panels = new StatusPanels;
    layout->addWidget(bar);
    layout->addWidget(panels);
    FileProgressMediator progress(bar, panels, {.showMessage = true});
    progress.SetProgressLineSPMessage(64, "VL1001P1-0042", 1234, "Reading receivers of streamer 7 of 12");
    window.resize(600, 80);
    window.show();
    TestDesktop::SavePicture(window, "file_progress");
    window.resize(280, 80);
    // A window can't get narrower than its layout allows, so reaching 280 shows that long texts
    // don't force the panels wider.
    EXPECT_EQ(window.width(), 280);
    TestDesktop::SavePicture(window, "file_progress_narrow");
    progress.SetVisible(false);
    EXPECT_FALSE(bar->isVisible() || panels->isVisible());
}

TEST(AutoProcessingStatusBarMediator, ShowsMessagesWhileActive) {
    QWidget window;
    auto *panels = new StatusPanels(0, &window);
    auto *others = new StatusPanels(0, &window);
    AutoProcessingStatusBarMediator status(panels), other(others);
    window.show();
    EXPECT_FALSE(panels->isVisible());
    status.SetActive(true);
    EXPECT_TRUE(panels->isVisible());
    status.ShowMessage("goes", true);
    // The second argument marks a message that disappears by itself. "stays" replaces "goes" while
    // the timer of "goes" may still run, and must outlast it.
    status.ShowMessage("stays", false);
    // This one was never made active, but its messages still reach the panel and expire.
    other.ShowMessage("goes", true);
    EXPECT_EQ(others->GetPanelText(1), "goes");
    QTest::qWait(3200);
    EXPECT_EQ(Texts(*panels), (Panels{"AUTO PROCESSING ACTIVE", "stays"}));
    EXPECT_EQ(others->GetPanelText(1), "");
}
