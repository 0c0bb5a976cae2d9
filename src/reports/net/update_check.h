#pragma once

#include "foundation/text/date_time.h"
#include "reports/net/transfer.h"

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

/// Finds out whether a newer version is published, and fetches its setup; nothing here runs or opens that. What takes
/// `TransferOptions` waits for the network and belongs on a worker.
namespace App {

/// Frequency 0 is always; 1, 2 and 3 are after more than 1, 7 and 30 whole days; any other is never.
bool IsUpdateCheckDue(int frequency, DateTime lastCheck, DateTime now);

/// As numbers, part by part: "15.100" is newer than "15.70".
bool IsNewerVersion(std::string_view version, std::string_view installed);

/// Of release notes with headings "Version: 15.70", those lines that stand above the installed version.
std::vector<std::string> SelectWhatsNew(std::vector<std::string> notes, std::string_view installed);

/// Whether the address answers with 200 or 302 within 5 seconds.
bool IsServerReachable(const std::string &address, TransferOptions options, std::string &reason);

/// What the control file on the update site says.
struct PublishedVersion {
    std::string folderAddress; ///< of the control file and the two that it names, with "/" at its end
    std::string version;
    std::string notes;
    std::string setup;
    std::int64_t size = 0;
    std::string sha256;
};

struct UpdateCheck {
    std::string error; ///< empty when a usable control file has been read
    bool isNewer = false;
    PublishedVersion published;
    std::vector<std::string> whatsNew; ///< of a newer version
};

UpdateCheck CheckForNewVersion(const std::string &site, const std::string &productName, const TransferOptions &options);

/// "Updates" in the data folder.
std::string GetUpdatesFolder();

/// The setup gets its name in that folder only when size and checksum are right; otherwise nothing stays.
TransferResult DownloadSetup(const PublishedVersion &published, const std::function<void(int percent)> &progress,
                             const TransferOptions &options);

} // namespace App
