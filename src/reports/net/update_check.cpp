/*
 * Finds out whether a newer version is published, and fetches its release notes and setup file. A
 * check probes the site, reads a small control file, compares versions, and gets the notes if the
 * published one is newer. The details it has validated then serve the download of the setup, which
 * relies on a plain file name, a positive size and a checksum in lower case. The setup appears
 * under its own name after size and checksum have matched.
 */
#include "reports/net/update_check.h"

#include "foundation/files/checksum.h"
#include "foundation/files/paths.h"
#include "foundation/files/safe_file.h"
#include "foundation/files/unfinished_files.h"
#include "foundation/ini/ini_text.h"
#include "foundation/text/string_utils.h"
#include "foundation/text/text_encoding.h"
#include "foundation/version_info.h"

#include <algorithm>
#include <cmath>
#include <filesystem>

namespace App {

namespace {

// For the control file and the release notes, which are held in memory as a whole.
constexpr std::int64_t LargestText = 1024 * 1024;
constexpr std::chrono::milliseconds ProbePatience{5000};

bool ConsistsOf(std::string_view text, std::string_view characters) {
    // Empty text doesn't pass, so a missing key fails each check built on this.
    return !text.empty() && text.find_first_not_of(characters) == text.npos;
}

bool IsVersion(std::string_view text) {
    return std::ranges::all_of(
               Utils::SplitString(text, '.'),
               [](const std::string &part) { return ConsistsOf(part, "0123456789") && part.size() < 10; }) &&
           !text.empty();
}

/// One that means the same in an address and in a folder.
bool IsPlainFileName(std::string_view name) {
    // Slashes, colons and blanks aren't in the list, and the ban on a leading dot rules out "..",
    // so the name can't lead out of its folder.
    return ConsistsOf(Utils::LowerCase(name), "abcdefghijklmnopqrstuvwxyz0123456789._-+") && !name.starts_with('.');
}

/// Returns the first key that is missing or unusable; empty when there is none.
std::string ReadControlFile(std::string_view text, PublishedVersion &published) {
    const IniText ini(text);
    const auto value = [&ini](const char *key) {
        return std::string(Utils::Trim(ini.Find("update", key).value_or("")));
    };
    published.version = value("version");
    published.notes = value("notes");
    published.setup = value("setup");
    // The comparison with the computed checksum is exact, so upper case has to go here.
    published.sha256 = Utils::LowerCase(value("sha256"));
    Utils::ParseInt64(value("size"), published.size);
    // The order decides which key is named when several are unusable.
    const std::pair<const char *, bool> checks[] = {
        {"version", IsVersion(published.version)},
        {"notes", IsPlainFileName(published.notes)},
        {"setup", IsPlainFileName(published.setup)},
        {"size", published.size > 0},
        {"sha256", published.sha256.size() == 64 && ConsistsOf(published.sha256, "0123456789abcdef")}};
    for (const auto &[key, isUsable] : checks) {
        if (!isUsable) {
            return key;
        }
    }
    return {};
}

/// Returns the reason of a failure, with the address.
std::string DownloadText(const std::string &address, std::string &text, const TransferOptions &options) {
    std::string bytes;
    const auto take = [&bytes](std::string_view piece) {
        bytes += piece;
        return true;
    };
    const TransferResult result = Download(address, LargestText, take, options);
    // Converted as a whole, because a piece can end in the middle of a character.
    text = Utils::FileTextToUtf8(bytes);
    return result.IsOk() ? "" : address + ": " + result.ErrorWithCode();
}

std::vector<std::string> FetchWhatsNew(const PublishedVersion &published, const TransferOptions &options) {
    std::string notes;
    if (const std::string error = DownloadText(published.folderAddress + published.notes, notes, options);
        !error.empty()) {
        // The error takes the place of the notes: unreadable notes don't hide that there is a new
        // version.
        return {"Unable to read the release notes:", error};
    }
    notes = Utils::RemoveText(notes, "\r");
    // Otherwise the split would yield an empty line at the end.
    if (notes.ends_with('\n')) {
        notes.pop_back();
    }
    return SelectWhatsNew(Utils::SplitString(notes, '\n'), Utils::GetProgramVersion());
}

TransferResult DownloadInto(const std::string &path, const PublishedVersion &published,
                            const std::function<void(int)> &progress, const TransferOptions &options) {
    SafeFile file(path);
    const auto take = [&](std::string_view piece) {
        const bool isWritten = file.Write(piece);
        // The size has been checked to be above 0, so the division works out: 512 of 2048 bytes
        // give 25.
        progress(static_cast<int>(100.0 * static_cast<double>(file.Position()) / static_cast<double>(published.size)));
        return isWritten;
    };
    const TransferResult result = Download(published.folderAddress + published.setup, published.size, take, options);
    // When writing failed, `take` has ended the download, and its result would hide the real
    // cause. That case goes on to the commit, whose error text is returned.
    if (file.IsOk() && !result.IsOk()) {
        return result;
    }
    // More bytes than published have already ended the download, so a difference here means too
    // few.
    if (file.IsOk() && file.Position() != published.size) {
        return {"The file has fewer than " + std::to_string(published.size) + " bytes"};
    }
    // The checksum is read from the file under its path, so the content must be complete there
    // first.
    if (!file.Commit()) {
        return {file.ErrorText()};
    }
    std::string checksum;
    if (!Utils::ComputeFileChecksum(path, checksum) || checksum != published.sha256) {
        return {"The checksum is wrong: this is not the file that was published"};
    }
    // A stop during the checksum is noticed here, as no transfer is running then to ask for it.
    return {options.isStopped && options.isStopped() ? "Cancelled" : ""};
}

} // namespace

bool IsUpdateCheckDue(int frequency, DateTime lastCheck, DateTime now) {
    constexpr int DaysToExceed[] = {-1, 1, 7, 30};
    // A last check in the future comes from a wrong clock, and must not put the next one off for years.
    const double days = std::floor(std::abs(now.Days() - lastCheck.Days()));
    // Whole days must exceed the entry: with frequency 2, a check 7.9 days ago counts as 7 and
    // isn't due, at 8 days it is. The -1 makes frequency 0 due each time, and a frequency outside
    // the table is never due.
    return frequency >= 0 && frequency < std::ssize(DaysToExceed) && days > DaysToExceed[frequency];
}

bool IsNewerVersion(std::string_view version, std::string_view installed) {
    std::vector<int> theirs = Utils::SplitToIntegers(version, '.');
    std::vector<int> ours = Utils::SplitToIntegers(installed, '.');
    // The shorter one is filled up with zeros, so "3.1" equals "3.1.0". Parts compare as numbers:
    // "3.10" is newer than "3.9".
    ours.resize(std::max(ours.size(), theirs.size()));
    theirs.resize(ours.size());
    return theirs > ours;
}

std::vector<std::string> SelectWhatsNew(std::vector<std::string> notes, std::string_view installed) {
    const std::string heading = "Version: " + std::string(installed);
    const auto own = std::ranges::find_if(notes, [&](const std::string &line) { return line.starts_with(heading); });
    // Without a heading for the installed version there is nowhere to cut, so all notes are
    // returned.
    if (own == notes.end()) {
        return notes;
    }
    const auto firstNote = std::find_if(own + 1, notes.end(),
                                        [](const std::string &line) { return !Utils::ContainsText(line, "Version"); });
    notes.erase(firstNote == notes.end() ? notes.begin() : firstNote - 1, notes.end());
    return notes;
}

bool IsServerReachable(const std::string &address, TransferOptions options, std::string &reason) {
    // The options are a copy, so the shorter patience applies to this probe alone; a caller's
    // still shorter one is kept.
    options.patience = std::min(options.patience, ProbePatience);
    const TransferResult result = AskForStatus(address, options);
    // The probe doesn't follow redirects, so 302 comes back as it is and shows just as well that
    // the server is there.
    if (result.IsOk() && (result.code == 200 || result.code == 302)) {
        return true;
    }
    reason = result.IsOk() ? "The server answers with status " + std::to_string(result.code) : result.error;
    return false;
}

UpdateCheck CheckForNewVersion(const std::string &site, const std::string &productName,
                               const TransferOptions &options) {
    if (std::string reason; !IsServerReachable(site, options, reason)) {
        return {.error = site + ": " + reason};
    }
    UpdateCheck check;
    check.published.folderAddress =
        site.substr(0, site.find_last_not_of('/') + 1) + "/media/software/" + Utils::LowerCase(productName) + "/";
    const std::string address = check.published.folderAddress + productName + ".inf";
    std::string text;
    if (const std::string error = DownloadText(address, text, options); !error.empty()) {
        return {.error = error};
    }
    if (const std::string key = ReadControlFile(text, check.published); !key.empty()) {
        // Returns a new object, so values from an unusable control file don't reach the caller.
        return {.error = address + ": The control file has no usable " + Utils::Quoted(key)};
    }
    check.isNewer = IsNewerVersion(check.published.version, Utils::GetProgramVersion());
    if (check.isNewer) {
        check.whatsNew = FetchWhatsNew(check.published, options);
    }
    return check;
}

std::string GetUpdatesFolder() { return Utils::CombinePath(Utils::GetDataFolder(), "Updates"); }

TransferResult DownloadSetup(const PublishedVersion &published, const std::function<void(int percent)> &progress,
                             const TransferOptions &options) {
    if (!Utils::ForceFolderExists(GetUpdatesFolder())) {
        return {"Unable to create directory: " + GetUpdatesFolder()};
    }
    const std::filesystem::path folder = Utils::ExistingPath(GetUpdatesFolder());
    // In the same folder as the final name, so the rename needn't move the file to another file
    // system.
    const std::string unchecked = MakeUnfinishedName(folder);
    TransferResult result = DownloadInto(unchecked, published, progress, options);
    if (result.IsOk()) {
        std::error_code error;
        // Replaces a setup of the same name from an earlier download.
        std::filesystem::rename(unchecked, folder / published.setup, error);
        result.error = error ? (folder / published.setup).string() + ": " + error.message() : "";
    }
    RemoveUnfinishedFile(unchecked);
    return result;
}

} // namespace App
