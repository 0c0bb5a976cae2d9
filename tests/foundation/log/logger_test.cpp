/*
 * Checks the text that loggers put into a file or hand to a screen, and that lines survive a full
 * disk, a moved file, several threads and the end of the logger. In the screen tests a worker
 * thread logs while the test's own thread runs the TestUi, which brings the lines to
 * RecordingScreen. The screen has no lock, so its members may be touched only on the thread that
 * runs the ui.
 */
#include "foundation/log/logger.h"
#include "tests/support/full_disk.h"
#include "tests/support/temp_folder.h"
#include "tests/support/test_ui.h"

#include <chrono>
#include <regex>
#include <thread>

#include <gtest/gtest.h>
#include <sys/stat.h>

using App::Logger;

namespace {

// Keeps what it receives in order and counts the calls of AddLines, so that a test can see both
// the lines and how they were grouped.
class RecordingScreen : public App::LogScreen {
  public:
    void AddLines(const std::vector<std::string> &newLines) override {
        ++batches;
        lines.insert(lines.end(), newLines.begin(), newLines.end());
    }
    void UpdateLastLine(const std::string &line, int keyLength, int prefixLength) override {
        // Recorded as a further line instead of replacing the last one. Nothing is put between the
        // second number and the text, so "last" with lengths 4 and 2 gives "update 4 2  last",
        // where both blanks before the word are its indentation.
        lines.push_back("update " + std::to_string(keyLength) + " " + std::to_string(prefixLength) + line);
    }
    void Clear() override { lines.clear(); }
    // Ends the lifetime while the object still exists, so a test can look at the lines that a
    // closed screen did or didn't get.
    void Close() { lifetime_.End(); }

    std::vector<std::string> lines;
    int batches = 0;
};

} // namespace

TEST(Logger, IndentsEachLineOfAMessage) {
    const TempFolder folder;
    const auto logger = App::CreateFileLogger(folder.Path("run.log"), false);
    // The number is the count of blanks before each line, and the empty line in the middle gets
    // its blank too. In a file UpdateLastLine adds a line, as nothing written is taken back.
    logger->Info("first\n\nthird", 1);
    logger->Warn("B", 2);
    logger->ErrorLines({"C", "D"});
    logger->UpdateLastLine("E", 1, 1);
    EXPECT_EQ(folder.Read("run.log"), " first\r\n \r\n third\r\n  B\r\nC\r\nD\r\n E\r\n");
}

TEST(Logger, StampsEachLineWithTimeAndLevel) {
    const TempFolder folder;
    const auto logger = App::CreateFileLogger(folder.Path("run.log"), true);
    logger->Info("A");
    logger->Warn("B\nC", 2);
    logger->Error("D");
    // Only the shape of the time is checked. The pattern ends in a blank, and Info has no level
    // word, so its lines go on with a bare colon. The indentation follows the level: WARN, colon,
    // one blank, then two more for B.
    const std::string stamp = R"(\d{4}-\d\d-\d\d \d\d:\d\d:\d\d )";
    const std::regex expected(stamp + ": A\r\n" + stamp + "WARN:   B\r\n" + stamp + "WARN:   C\r\n" + stamp +
                              "ERROR: D\r\n");
    EXPECT_TRUE(std::regex_match(folder.Read("run.log"), expected)) << folder.Read("run.log");
}

TEST(Logger, WritesQuotedSurveyBytesAsUtf8) {
    const TempFolder folder;
    const auto logger = App::CreateFileLogger(folder.Path("run.log"), false);
    // The single byte F8 is ø in Latin-1 and must become C3 B8. The second message is valid UTF-8
    // already and must not be converted again.
    logger->Info("H0100 Troms\xF8");
    logger->Info("Troms\xC3\xB8");
    EXPECT_EQ(folder.Read("run.log"), "H0100 Troms\xC3\xB8\r\nTroms\xC3\xB8\r\n");
}

TEST(Logger, RemembersARefusedFile) {
    const TempFolder folder;
    EXPECT_FALSE(App::CreateFileLogger(folder.Path("missing/run.log"), true)->AllStreamsOk());
    // On a POSIX system this is a valid name for a file in the current folder, so the logger must
    // refuse it by its form.
    EXPECT_FALSE(App::CreateFileLogger("Q:\\logs\\run.log", true)->AllStreamsOk());

    Logger logger(false);
    EXPECT_TRUE(logger.AllStreamsOk());
    // A refused file takes no index, so the next stream gets 0. The failure stays on record
    // although the later stream works and receives its line.
    EXPECT_EQ(logger.AddFileStream(folder.Path("missing/run.log")), -1);
    EXPECT_EQ(logger.AddFileStream(folder.Path("run.log")), 0);
    EXPECT_FALSE(logger.AllStreamsOk());
    logger.Info("A");
    EXPECT_EQ(folder.Read("run.log"), "A\r\n");
}

TEST(FileLog, AppendsToWhatIsThere) {
    const TempFolder folder;
    const std::string path = folder.Write("run.log", "old\r\n");
    const auto logger = App::CreateFileLogger(path, false);
    EXPECT_EQ(folder.Read("run.log"), "old\r\n");
    logger->Info("new");
    EXPECT_EQ(folder.Read("run.log"), "old\r\nnew\r\n");
    // Without a Hold the file is found by name for each message, so a removed log is simply
    // created again.
    std::filesystem::remove(path);
    logger->Info("again");
    EXPECT_EQ(folder.Read("run.log"), "again\r\n");
}

TEST(FileLog, LosesNoLineToAFullDisk) {
    for (const bool isHeld : {false, true}) {
        const TempFolder folder;
        const auto logger = App::CreateFileLogger(folder.Path("run.log"), false);
        // A null logger makes a Hold that holds nothing, so both rounds run the same code, once
        // with the log held and once without.
        const Logger::Hold hold(isHeld ? logger.get() : nullptr);
        {
            // A and B are logged while the disk is full. They must be kept and written ahead of C
            // once there is room again.
            const FullDisk disk(0);
            logger->Info("A");
            logger->Info("B");
        }
        logger->Info("C");
        EXPECT_EQ(folder.Read("run.log"), "A\r\nB\r\nC\r\n") << isHeld;
    }
}

TEST(FileLog, StaysOpenWhileARunHoldsIt) {
    const TempFolder folder;
    const auto logger = App::CreateFileLogger(folder.Path("run.log"), false);
    {
        const Logger::Hold hold(logger.get());
        logger->Info("A");
        // An open file keeps its identity when it is renamed, so B follows A into old.log. After
        // the Hold has ended, C is written to a new run.log.
        std::filesystem::rename(folder.Path("run.log"), folder.Path("old.log"));
        logger->Info("B");
    }
    logger->Info("C");
    EXPECT_EQ(folder.Read("old.log"), "A\r\nB\r\n");
    EXPECT_EQ(folder.Read("run.log"), "C\r\n");
}

TEST(FileLog, WritesNothingThroughALink) {
    const TempFolder folder;
    const std::string users = folder.Write("home/notes", "mine\r\n");
    const std::string missing = folder.Path("home/missing");
    std::filesystem::create_directory(folder.Path("data"));
    // The log's folder is itself reached through a link, which is allowed; only the log file's own
    // name must not lead elsewhere.
    std::filesystem::create_directory_symlink("data", folder.Path("linked"));
    std::filesystem::create_symlink(users, folder.Path("data/link.log"));
    std::filesystem::create_symlink(missing, folder.Path("data/nowhere.log"));
    std::filesystem::create_hard_link(users, folder.Path("data/hard.log"));
    // The second value is the text expected ahead of the new line. A symbolic link is replaced by
    // a fresh file, while a hard link gives way to a copy that keeps the old text. In each case
    // the file in home stays as it was.
    for (const auto &[name, kept] : {std::pair("link.log", ""), {"nowhere.log", ""}, {"hard.log", "mine\r\n"}}) {
        App::CreateFileLogger(folder.Path("linked/") + name, false)->Info("A");
        EXPECT_EQ(folder.Read(std::string("data/") + name), std::string(kept) + "A\r\n") << name;
    }
    EXPECT_EQ(folder.Read("home/notes"), "mine\r\n");
    EXPECT_FALSE(std::filesystem::exists(missing));

    // Opening a pipe for writing normally waits for a reader, and none comes here, so a logger
    // that tried it that way would hang the test.
    ASSERT_EQ(::mkfifo(folder.Path("pipe.log").c_str(), 0600), 0);
    EXPECT_FALSE(App::CreateFileLogger(folder.Path("pipe.log"), false)->AllStreamsOk());
}

TEST(FileLogThreads, KeepLinesWhole) {
    const TempFolder folder;
    const auto logger = App::CreateFileLogger(folder.Path("run.log"), false);
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i) {
        threads.emplace_back([&logger] {
            for (int line = 0; line < 100; ++line) {
                logger->Info("shot 1001");
            }
        });
    }
    for (std::thread &thread : threads) {
        thread.join();
    }
    // The threads log equal lines, so their order doesn't matter: 4 times 100 whole lines must
    // come out, and a torn or lost one shows.
    std::string expected;
    for (int line = 0; line < 400; ++line) {
        expected += "shot 1001\r\n";
    }
    EXPECT_EQ(folder.Read("run.log"), expected);
}

TEST(ScreenLogThreads, BringLinesInOrderAndInBatches) {
    TestUi ui;
    RecordingScreen screen;
    const auto logger = App::CreateLogViewLogger(screen, false);
    std::vector<std::string> expected;
    for (int i = 0; i < 500; ++i) {
        expected.push_back("line " + std::to_string(i));
    }
    expected.push_back("update 4 2  last");

    const auto start = std::chrono::steady_clock::now();
    std::thread worker([&] {
        for (int i = 0; i < 500; ++i) {
            logger->Info("line " + std::to_string(i));
            // Spreads the 500 lines over at least 100 ms, long enough for several batches.
            std::this_thread::sleep_for(std::chrono::microseconds(200));
        }
        logger->UpdateLastLine("last", 4, 2);
    });
    // Waits for at least the expected number, so surplus lines end the wait as well and show up in
    // the comparison.
    EXPECT_TRUE(ui.RunUntil([&] { return screen.lines.size() >= expected.size(); }));
    const auto elapsed = std::chrono::steady_clock::now() - start;
    worker.join();
    EXPECT_EQ(screen.lines, expected);
    // One batch at once and then at most one per 40 ms: the division rounds down, so 130 ms allow
    // 1 + 3 = 4.
    EXPECT_LE(screen.batches, 1 + elapsed / std::chrono::milliseconds(40));
}

TEST(ScreenLogThreads, OutliveTheScreen) {
    TestUi ui;
    auto screen = std::make_unique<RecordingScreen>();
    const auto logger = App::CreateLogViewLogger(*screen, false);
    // Joined before it returns, so the line has been logged and flushed by the time the test runs
    // what was posted.
    const auto logFromWorker = [&logger](const char *text) {
        std::thread([&] {
            logger->Info(text);
            logger->Flush();
        }).join();
    };
    logFromWorker("A");
    ui.RunPosted();
    EXPECT_EQ(screen->lines, std::vector<std::string>{"A"});
    logFromWorker("B");
    // B is logged but not yet delivered when the screen closes, so it must be dropped. C comes
    // after the close, and running the posted work must not touch the destroyed screen.
    screen->Close();
    ui.RunPosted();
    EXPECT_EQ(screen->lines, std::vector<std::string>{"A"});
    logFromWorker("C");
    screen.reset();
    ui.RunPosted();
}

TEST(ScreenLogThreads, DeliverWhatWasLoggedBeforeTheLoggerWent) {
    TestUi ui;
    RecordingScreen screen;
    auto logger = App::CreateLogViewLogger(screen, false);
    // The logger goes on the worker thread right after its last line and without a Flush, so lines
    // still waiting must outlive it.
    std::thread([&] {
        logger->Info("A");
        logger->Info("B");
        logger.reset();
    }).join();
    EXPECT_TRUE(ui.RunUntil([&] { return screen.lines.size() == 2; }));
}
