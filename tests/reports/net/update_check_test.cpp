/*
 * Tests when an update check is due, which release notes are shown, and how a new version is found
 * and its setup downloaded. In the network tests local servers publish a sound version, a case
 * spoils one thing, and the outcome must contain an expected text. Publishing comes first in every
 * round, so that a case doesn't inherit the damage of the one before.
 */
#include "foundation/files/file_utils.h"
#include "reports/net/update_check.h"
#include "tests/support/full_disk.h"
#include "tests/support/local_servers.h"
#include "tests/support/temp_home.h"

#include <thread>

#include <gtest/gtest.h>

using namespace App;
using Lines = std::vector<std::string>;

// Whole elapsed days count, not dates: 45000.5 + 1.96 = 45002.46 lies two dates later, but only
// one whole day has passed, and frequency 1 needs more than one. Frequencies 2 and 3 turn due at 8
// and 31 days. A last check that lies 400 days ahead of the clock is due too.
TEST(UpdateCheck, IsDueAfterMoreThanItsWholeDays) {
    const struct {
        int frequency;
        double days;
        bool due;
    } cases[] = {{0, 0, true},     {1, 1.96, false}, {1, 2, true},    {2, 7.9, false}, {2, 8, true},
                 {3, 30.9, false}, {3, 31, true},    {3, -400, true}, {4, 999, false}, {-1, 999, false}};
    for (const auto &[frequency, days, due] : cases) {
        EXPECT_EQ(IsUpdateCheckDue(frequency, DateTime(45000.5), DateTime(45000.5 + days)), due)
            << frequency << " " << days;
    }
}

TEST(UpdateCheck, ShowsTheNotesAboveTheInstalledVersion) {
    // The count is the length of the prefix that must come back. Notes without a line for the
    // installed version come back whole.
    const std::pair<Lines, std::size_t> cases[] = {{{"Version: 15.71", "new", "Version: 15.70", "old"}, 2},
                                                   {{"Version: 15.71", "new"}, 2},
                                                   {{"Version: 15.71", "new", "Version: 15.70"}, 0},
                                                   {{"new", "Version: 15.70", "Version: 15.69", "old"}, 2}};
    for (const auto &[notes, count] : cases) {
        EXPECT_EQ(SelectWhatsNew(notes, "15.70"), Lines(notes.begin(), notes.begin() + count));
    }
}

TEST(UpdateCheck, TrustsOnlyAUsableControlFile) {
    const LocalServers servers;
    std::string control, site;
    // The returned function reads control by reference, since the table is built before the loop
    // fills it. It copies the parameters, which are gone when it runs.
    const auto edit = [&](const char *from, const char *to) {
        return [&, from, to] { servers.Publish("Tarvomi.inf", Utils::ReplaceText(control, from, to)); };
    };
    const auto put = [&](const std::string &name, const std::string &text) {
        return [&, name, text] { servers.Publish(name, text); };
    };
    // Version parts compare as numbers: 15.100 is newer and 15.8 is not, though as a decimal 15.8
    // is the larger. Failing to read the notes doesn't hide the new version; the error takes the
    // place of the notes.
    const struct {
        std::function<void()> change;
        std::string outcome; // or a part of the error
    } cases[] = {
        {[&] { site += "/"; }, "newer: Version: 99.01|<b>Faster</b>"},
        {edit("=99.1", "=15.100"), "newer"},
        {edit("=99.1", "=15.70.1"), "newer"},
        {edit("=99.1", "=15.70.0"), "nothing new"},
        {edit("=99.1", "=15.8"), "nothing new"},
        {edit("=99.1", "=soon"), "no usable \"version\""},
        {edit("setup=", "setup=../"), "no usable \"setup\""},
        {edit("notes=", "notes=%2e%2e%2f"), "no usable \"notes\""},
        {edit("size=", "length="), "no usable \"size\""},
        {edit("sha256=", "sha256=0"), "no usable \"sha256\""},
        {put("Tarvomi.inf", "<html>Please log in</html>"), "no usable \"version\""},
        {put("Tarvomi.inf", std::string(1100'000, '\n')), "more than 1048576 bytes"},
        {put("Tarvomi.inf.odd", "404"), "error code 404"},
        {put("Tarvomi.inf.odd", "302 " + servers.plainSite + "/media/software/tarvomi/Tarvomi.inf"), "https://,"},
        {put("Tarvomi.txt.odd", "404"), "newer: Unable to read the release notes:"},
        {put("../../../index.odd", "302 /elsewhere"), "newer"},
        {put("../../../index.odd", "301 /elsewhere"), "status 301"},
        {[&] { site = servers.plainSite; }, "doesn't begin with https://"},
        {[&] { site = Utils::ReplaceText(site, "127.0.0.1", "localhost"); }, "host name"},
    };
    for (const auto &[change, expected] : cases) {
        // This must also take back the .odd answers: a 404 left on Tarvomi.inf would fail the
        // later case for Tarvomi.txt.
        control = servers.PublishNewVersion();
        site = servers.site;
        change();
        const UpdateCheck check = CheckForNewVersion(site, "Tarvomi", {servers.Certificate()});
        const std::string outcome = check.isNewer         ? "newer: " + Utils::JoinStrings(check.whatsNew, "|")
                                    : check.error.empty() ? "nothing new"
                                                          : check.error;
        EXPECT_TRUE(Utils::ContainsText(outcome, expected)) << expected << ": " << outcome;
    }
}

TEST(UpdateCheck, KeepsOnlyTheSetupThatWasPublished) {
    const TempHome home;
    const LocalServers servers;
    const TransferOptions options{servers.Certificate()};
    const std::string setup = LocalServers::Setup;
    servers.PublishNewVersion();
    const PublishedVersion published = CheckForNewVersion(servers.site, "Tarvomi", options).published;
    int percent = 0;
    const auto download = [&] {
        return DownloadSetup(
                   published, [&](int now) { percent = now; }, options)
            .ErrorWithCode();
    };
    // The first case has the right length, so it takes the checksum to reject it; the next two are
    // one byte too long and one too short. None may leave a partial file in the updates folder.
    const struct {
        std::string name, bytes, error;
    } cases[] = {{setup, std::string(100'000, 'x'), "checksum"},
                 {setup, std::string(100'001, 's'), "more than 100000 bytes"},
                 {setup, std::string(99'999, 's'), "fewer than 100000 bytes"},
                 {setup + ".odd", "break", "error code"},
                 {setup + ".odd", "404", "error code 404"}};
    for (const auto &[name, bytes, expected] : cases) {
        servers.PublishNewVersion();
        servers.Publish(name, bytes);
        const std::string error = download();
        EXPECT_TRUE(Utils::ContainsText(error, expected)) << expected << ": " << error;
        EXPECT_EQ(Utils::ListFolderNames(GetUpdatesFolder(), "*"), Lines{}) << expected;
    }
    servers.PublishNewVersion();
    std::string error;
    {
        // The limit must be gone before the last download, which has to succeed.
        const FullDisk full(1000);
        error = download();
    }
    EXPECT_TRUE(Utils::ContainsText(error, "too large")) << error;

    EXPECT_EQ(download(), "");
    EXPECT_EQ(percent, 100);
    EXPECT_EQ(Utils::ListFolderNames(GetUpdatesFolder(), "*"), Lines{setup});
}

TEST(UpdateCheckDeathTest, TheProgramMayEndInTheMiddleOfIt) {
    const auto endWhileChecking = [] {
        const SilentServer server;
        const std::string site = "https://127.0.0.1:" + std::to_string(server.Port());
        // Detached, since destroying a joinable thread calls std::terminate. The loop below waits
        // for the connection; without it the program could end before the download is under way.
        std::thread([site] { Download(site, 1, {}, {}); }).detach();
        while (!server.HasCaller()) {
            std::this_thread::yield();
        }
        std::exit(0);
    };
    EXPECT_EXIT(endWhileChecking(), testing::ExitedWithCode(0), "");
}
