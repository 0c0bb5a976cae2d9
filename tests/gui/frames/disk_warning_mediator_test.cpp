/*
 * Tests a progress bar that appears as a warning when a disk fills up. The mediator gets its
 * numbers from a function passed to it, so the tests can invent a disk, or one that takes a second
 * to answer. Answers arrive later than the call that asks for them, which is why Shows and
 * IsHidden wait with events running. The last test measures a real folder instead.
 */
#include "gui/base/text.h"
#include "gui/frames/disk_warning_mediator.h"
#include "tests/support/slowdown.h"
#include "tests/support/temp_folder.h"
#include "tests/support/test_desktop.h"

#include <atomic>
#include <chrono>
#include <thread>

#include <QProgressBar>
#include <QTest>
#include <QVBoxLayout>
#include <gtest/gtest.h>

using Gui::DiskSpace;
using Gui::DiskWarningMediator;

namespace {

class DiskWarning : public testing::Test {
  protected:
    DiskWarning() {
        window.resize(460, 60);
        (new QVBoxLayout(&window))->addWidget(bar);
        window.show();
    }

    bool Shows(const QString &text) {
        return QTest::qWaitFor([&] { return bar->isVisible() && bar->text() == text; }, 2000);
    }
    bool IsHidden() {
        // An immediate look would prove nothing, as a late answer could still bring the bar up.
        QTest::qWait(200);
        return !bar->isVisible();
    }

    QWidget window;
    QProgressBar *bar = new QProgressBar;
};

} // namespace

TEST_F(DiskWarning, ShowsFromTheThresholdOn) {
    // 36 of 1000 free is 96.4% used, which is shown rounded up as 97%.
    DiskSpace disk{36, 1000, "/data"};
    DiskWarningMediator warning(bar, [&disk](const std::string &) { return disk; });
    warning.SetFolder("/data/survey");
    EXPECT_TRUE(IsHidden()) << "not active yet";
    warning.SetActive(true);
    EXPECT_TRUE(Shows("WARNING HARD DISK NEARLY FULL \"/data\" 97% USED"));
    TestDesktop::SavePicture(window, "disk_warning");
    warning.SetThreshold(98);
    EXPECT_TRUE(IsHidden());
    // 94.1% used becomes 95% and meets a threshold of 95: the rounded number is what counts, and
    // the threshold itself already warns.
    disk.free = 59;
    warning.SetThreshold(95);
    EXPECT_TRUE(Shows("WARNING HARD DISK NEARLY FULL \"/data\" 95% USED"));
    warning.SetActive(false);
    EXPECT_FALSE(bar->isVisible());

    disk = {};
    // A threshold of 0 would let any real disk warn, so a hidden bar can only come from the
    // unreadable values.
    warning.SetThreshold(0);
    warning.SetActive(true);
    EXPECT_TRUE(IsHidden()) << "a disk that can't be read";
}

TEST_F(DiskWarning, NeverWaitsForADeadDisk) {
    static std::atomic<int> asked = 0; // the thread may outlive the test
    // A static keeps its count when the test is repeated in the same process.
    asked = 0;
    DiskWarningMediator warning(bar, [](const std::string &folder) {
        if (folder == "/dead") {
            ++asked;
            std::this_thread::sleep_for(std::chrono::seconds(1));
        }
        return DiskSpace{0, 10, folder};
    });
    const auto start = std::chrono::steady_clock::now();
    warning.SetFolder("/dead");
    warning.SetActive(true);
    for (int i = 0; i < 5; ++i) {
        warning.CheckDiskSpace();
    }
    // A single wait for the dead disk would take a second, twice the limit before Slowdown
    // stretches it.
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(500 * Slowdown));
    EXPECT_TRUE(QTest::qWaitFor([] { return asked > 0; }));
    warning.SetFolder("/alive");
    EXPECT_TRUE(Shows("WARNING HARD DISK NEARLY FULL \"/alive\" 100% USED"));
    // By now the answer for "/dead" has come in. It must not replace the warning of the folder set
    // since.
    QTest::qWait(1200);
    EXPECT_TRUE(Shows("WARNING HARD DISK NEARLY FULL \"/alive\" 100% USED"));
    // The repeated checks did not start more measurements while the first was under way.
    EXPECT_EQ(asked, 1);
}

TEST(MeasureDiskSpace, MeasuresTheFolderItself) {
    const TempFolder folder;
    const DiskSpace disk = Gui::MeasureDiskSpace(folder.Path());
    EXPECT_GT(disk.size, 0);
    EXPECT_GE(disk.free, 0);
    EXPECT_LE(disk.free, disk.size);
    // Finding it at position 0 means that the folder's path starts with the mount point.
    EXPECT_EQ(folder.Path().rfind(disk.mountPoint, 0), 0u);
    EXPECT_EQ(Gui::MeasureDiskSpace(folder.Path("none")).size, -1);
}
