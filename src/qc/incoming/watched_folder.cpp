/*
 * Looks for the files that have arrived in a folder and remembers for each what was learnt about
 * it until its size or time changes. `List` begins each look: it takes the time, forgets files
 * that are gone and gives a new or changed file a fresh state, so that marks, answers and failures
 * of its former content go together. The other methods go by these states, hence by the last look.
 * Members of an archive share the state of their archive, so what must be told apart by member
 * also has the path in its key.
 */
#include "qc/incoming/watched_folder.h"

#include "foundation/files/checksum.h"
#include "foundation/files/file_utils.h"
#include "foundation/files/paths.h"
#include "foundation/files/zip_path.h"
#include "foundation/text/string_utils.h"
#include "qc/store/qc_results.h"

#include <algorithm>
#include <tuple>

namespace Domain {

namespace {
// A topic in the same set as those given to `IsNews`, so the mark goes with the rest of the state
// when the file changes.
constexpr char PassedOver[] = "passed over";
}

// The case of the extension doesn't matter. A zip counts only when the path isn't itself a zip
// path, so an archive within an archive is left out.
bool MayBeP1File(const std::string &path) {
    const std::string extension = Utils::LowerCase(Utils::ExtractFileExtNoDot(path));
    return extension == "p190" || extension == "p111" || (extension == "zip" && !App::IsZipPath(path));
}

WatchedFolder::WatchedFolder(std::string folder, std::string databaseFolder)
    : folder_(std::move(folder)), databaseFolder_(std::move(databaseFolder)) {}

// Adds an empty state for a path that has none, after which `Lists` is true for it. The next
// `List` drops it again unless the folder holds a file of that name.
WatchedFolder::State &WatchedFolder::StateOf(const std::string &path) { return states_[App::GetZipArchivePath(path)]; }

// A file that matches two masks is given twice, once for each.
std::vector<std::string> WatchedFolder::List(const std::vector<std::string> &masks, Clock::time_point now) {
    now_ = now;
    const std::vector<std::string> names = Utils::ListFolderNames(folder_, "*");
    const std::set<std::string> isThere(names.begin(), names.end());
    // Goes by all names in the folder rather than by the masks, so a look with other masks forgets
    // nothing that is still there.
    std::erase_if(states_, [&](const auto &state) { return !isThere.contains(Utils::ExtractFileName(state.first)); });
    const std::filesystem::path folder = names.empty() ? std::filesystem::path() : Utils::ExistingPath(folder_);
    std::vector<std::string> paths;
    for (const std::string &mask : masks) {
        std::vector<Utils::FileAttr> files;
        for (const std::string &name : names) {
            if (stop.stop_requested()) {
                return {};
            }
            if (Utils::MatchesMask(name, mask)) {
                files.push_back(Utils::ReadAttributes(folder / name));
            }
        }
        std::erase_if(files, [](const Utils::FileAttr &file) { return file.isFolder || file.fullPath.empty(); });
        // `std::tie` refers to the members of the element itself, so the lambda must take it by
        // reference. Equal times fall back on the name, which keeps the order the same from look
        // to look.
        std::ranges::sort(files, {}, [](const Utils::FileAttr &file) { return std::tie(file.modified, file.name); });
        for (const Utils::FileAttr &file : files) {
            State &state = states_[file.fullPath];
            // Replaces the whole state, not just the stamp, and starts the settling time anew: a
            // file that has grown between the looks at seconds 10 and 11 counts as settled from
            // second 13, not 12.
            if (const FileStamp stamp{file.size, file.modified, file.modifiedUtc}; state.stamp != stamp) {
                state = {stamp, now};
            }
            // An empty list is asked for again at each look, so an archive that couldn't be read
            // gets another try even if its stamp stays the same.
            if (state.paths.empty()) {
                state.paths = App::ListZipMembers(file.fullPath);
            }
            paths.insert(paths.end(), state.paths.begin(), state.paths.end());
            if (state.paths.empty()) {
                paths.push_back(file.fullPath);
            }
        }
    }
    return paths;
}

std::vector<std::string> WatchedFolder::ListP1Files(Clock::time_point now) {
    std::vector<std::string> paths = List({"*.p190", "*.p111", "*.zip"}, now);
    // The mask for archives brings in members of any kind, which are sorted out here.
    std::erase_if(paths, [](const std::string &path) { return !MayBeP1File(path); });
    return paths;
}

bool WatchedFolder::Lists(const std::string &path) const { return states_.contains(App::GetZipArchivePath(path)); }

// Measured at the time of the last `List`, not at the time of the call, so the answer stays the
// same throughout one look.
bool WatchedFolder::HasSettled(const std::string &path) { return now_ - StateOf(path).since >= settleTime; }

FileChange WatchedFolder::FindChange(P1FileDetails &row) {
    State &state = StateOf(row.GetFullPathName());
    // A checksum, where the row has one, stands in for the time: a row that differs only in its
    // time then finds the answer already known.
    const std::string version =
        row.GetFullPathName() + " of " + std::to_string(row.size) + " bytes, " +
        (row.checkedVersion ? std::to_string(row.checkedVersion->checksum) : row.modified.ToTextWithMilliseconds());
    if (const auto known = state.hasChanged.find(version); known != state.hasChanged.end()) {
        return known->second ? FileChange::Content : FileChange::None;
    }
    // Without `Domain::` the name would mean this method, which hides the free function.
    const FileChange change = Domain::FindChange(row, state.stamp, stop);
    // An unknown result isn't kept, so the next call tries again. Only a changed content is
    // remembered as a change.
    if (change != FileChange::Unknown) {
        state.hasChanged[version] = change == FileChange::Content;
    }
    return change;
}

// Asking also marks the topic as told: `emplace` reports true only when the pair wasn't in the
// set.
bool WatchedFolder::IsNews(const std::string &path, const std::string &topic) {
    return StateOf(path).told.emplace(path, topic).second;
}

void WatchedFolder::PassOver(const std::string &path, const std::string &reason, WatchReport &report) {
    // An empty stamp would make the next `List` take the file for a changed one and wipe the mark
    // set below.
    if (State &state = StateOf(path); state.stamp == FileStamp()) {
        state.stamp = StampOf(path); // not listed yet
    }
    // `IsNews` has to come first: it sets the mark, which is needed even when there is no reason
    // to log.
    if (IsNews(path, PassedOver) && !reason.empty()) {
        report.log.push_back("*** WARNING *** File will be passed over until it changes: " +
                             App::GetZipDisplayName(path));
        report.log.push_back("    " + reason);
    }
}

bool WatchedFolder::IsPassedOver(const std::string &path) { return StateOf(path).told.contains({path, PassedOver}); }

bool WatchedFolder::VerifyChecksum(const std::string &path, WatchReport &report) {
    const std::string archive = App::GetZipArchivePath(path);
    State &state = StateOf(path);
    QCResults results(databaseFolder_);
    P1FileDetails row;
    row.SetFilePath(archive);
    const bool isListed = results.ReadP1File(row);
    const bool hasRow = isListed && row.IsChecksumFailed();
    if (state.hasFailureRow && isListed && !hasRow) {
        return false; // the user has cleared the mark, and runs the file himself
    }
    const FileStamp checksumStamp = StampOf(Utils::ChecksumFilePath(archive));
    // A row that is missing because the database couldn't be read must not pass for one that the
    // user has removed; the empty error text tells them apart. Removing the row asks for a new
    // check.
    const bool userRemovedRow = state.hasFailureRow && !hasRow && results.LastError().empty();
    // An empty `failedChecksum` equals no stamp, so a file that hasn't failed yet, or has changed
    // since, goes on to be hashed.
    if (state.failedChecksum == checksumStamp && !userRemovedRow) {
        return false;
    }

    switch (Utils::VerifyFileChecksum(archive, true, stop)) {
    // Nothing is remembered, so the next call tries again.
    case Utils::ChecksumResult::Unreadable:
        return false;
    case Utils::ChecksumResult::Good:
        state.failedChecksum.reset();
        state.hasFailureRow = false;
        if (hasRow && !results.RemoveP1File(row, false)) {
            PassOver(path, results.LastError(), report);
            return false;
        }
        if (hasRow) {
            row.id = 0;
            report.updatedRows.push_back(row);
        }
        return true;
    case Utils::ChecksumResult::Different:
        break;
    }
    // Must be worked out before `failedChecksum` is set. A row with the file's present time, but
    // no failure in memory, comes from an earlier run that has given the warning already; only the
    // memory is restored then.
    const bool toldBeforeRestart = hasRow && !state.failedChecksum && IsSameTime(row.modified, state.stamp.modified);
    state.failedChecksum = checksumStamp;
    state.hasFailureRow = true;
    if (toldBeforeRestart) {
        return false;
    }
    row = {};
    row.SetFilePath(archive);
    row.size = state.stamp.size;
    row.modified = state.stamp.modified;
    row.processingStatus = P1ProcessingStatus::ChecksumFailed;
    report.log.push_back("*** WARNING *** Found new file but checksum does not match, file will not be processed: " +
                         App::GetZipDisplayName(archive));
    // Were this true after a failed save, the missing row would look like one the user has
    // removed, and the file would be hashed and warned of at each call.
    state.hasFailureRow = results.SaveP1File(row);
    if (state.hasFailureRow) {
        report.updatedRows.push_back(row);
    } else {
        report.log.push_back("    " + results.LastError());
    }
    return false;
}

} // namespace Domain
