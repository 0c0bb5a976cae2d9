/*
 * Looks in two folders for files that belong to the same line, one tick at a time. While no pair
 * is monitored, a tick lists both folders and picks a pair, first among files without results and
 * then among those whose content has changed. Later ticks only compare the stamps of that pair and
 * hand it out once both are as the tick before left them. What was learned about files, folders
 * and databases is kept from tick to tick, so that little has to be opened or read again.
 */
#include "qc/compare/monitored_folders.h"

#include "foundation/files/paths.h"
#include "p1/files/p1_file.h"

#include <algorithm>
#include <chrono>
#include <utility>

namespace Domain {

namespace {

// Null both for a file that can't be opened and for one of another format, so callers need only
// one check.
std::unique_ptr<P1File> OpenLine(const std::string &path, bool readToEnd) {
    auto file = OpenP1File(path, readToEnd);
    return file && IsP1DataFormat(file->GetDataFormat()) ? std::move(file) : nullptr;
}

// Goes through P1FileDetails so that the name is formed just like those of the compared files it
// is matched with.
std::string FileNameOf(const std::string &path) {
    P1FileDetails file;
    file.SetFullPathName(path);
    return file.GetFileName();
}

} // namespace

MonitoredFolders::Report MonitoredFolders::CheckMonitoredFolders(const Request &request) {
    // Counted up first, so that no real tick has the number 0, which marks a file not yet looked
    // at in LineNameOf.
    ++tick_;
    Report report;
    if (!monitored_) {
        FindNewFilePair(request, report);
    } else if (MonitoredFilesUnchanged()) {
        HandOut(request, report);
    }
    return report;
}

QCResults &MonitoredFolders::ResultsOf(const Request &request) {
    return results_.try_emplace(request.databaseFolder, request.databaseFolder).first->second;
}

/// New files go first: finding out whether others have changed may take long.
void MonitoredFolders::FindNewFilePair(const Request &request, Report &report) {
    QCResults &results = ResultsOf(request);
    std::map<std::string, QCComparedFiles> compared; // by the path of file 1
    std::set<std::string> comparedNames;
    for (QCComparedFiles &files : results.ReadComparedFiles()) {
        comparedNames.insert(files[0].GetFileName());
        compared[files[0].GetFullPathName()] = std::move(files);
    }
    const std::vector<MonitoredFile> files1 = ListMonitoredFolder(request.folders[0], request.stop);
    const std::vector<MonitoredFile> files2 = ListMonitoredFolder(request.folders[1], request.stop);
    for (const MonitoredFile &file1 : files1) {
        // Files of one name share their results, and would take them from each other without end.
        const bool hasLostToNamesake =
            handedOut_.contains(file1.path) && comparedNames.contains(FileNameOf(file1.path));
        // The namesake check looks for a path that was handed out, has no results of its own now,
        // but whose name has some under another path. A file not handed out before is still tried,
        // even if its name is taken.
        if (!compared.contains(file1.path) && !hasLostToNamesake && MonitorPairOf(file1, files2, request, report)) {
            return;
        }
    }
    const auto begin = WatchedFolder::Clock::now();
    for (const MonitoredFile &file1 : files1) {
        if (request.stop.stop_requested() || WatchedFolder::Clock::now() - begin > WatchedFolder::LongestComparison) {
            return; // the next tick goes on
        }
        const auto files = compared.find(file1.path);
        // The cheap lookup stands before the check for changes, and a partner is sought only for
        // files that did change.
        if (files != compared.end() && HaveChanged(files->second, request, results) &&
            MonitorPairOf(file1, files2, request, report)) {
            // Kept so that HandOut can tell these old results, which must not stop the new
            // comparison, from results stored in the meantime.
            former_ = files->second;
            return;
        }
    }
}

bool MonitoredFolders::MonitorPairOf(const MonitoredFile &file1, const std::vector<MonitoredFile> &files2,
                                     const Request &request, Report &report) {
    const std::string lineName = LineNameOf(file1, report);
    // An empty name must end here, or two unreadable files would pass as one line.
    if (lineName.empty() || request.failedLines.contains(lineName)) {
        return false;
    }
    for (const MonitoredFile &file2 : files2) {
        // Both folders may be the same one, so a file must not become its own partner. Where
        // several files fit, the first in the list is taken.
        if (file2.path != file1.path && LineNameOf(file2, report) == lineName) {
            monitored_ = {file1, file2};
            report.log.insert(report.log.end(),
                              {"Auto processing found new files, these will be monitored for modifications:",
                               "    " + file1.path, "    " + file2.path});
            return true;
        }
    }
    return false;
}

bool MonitoredFolders::HaveChanged(QCComparedFiles &files, const Request &request, QCResults &results) {
    const auto haveChanged = results.FindChanges(files, [&](std::size_t i) {
        const auto folder = folders_.find(request.folders[i]);
        const std::string path = files[i].GetFullPathName();
        // A change is looked for only with a listed and settled file and a recorded time to hold
        // it against; otherwise the answer stays open.
        if (folder == folders_.end() || files[i].modified.IsNone() ||
            folder->second.ListedStamp(path).modified.IsNone() || !folder->second.HasSettled(path)) {
            return FileChange::Unknown;
        }
        return folder->second.FindChange(files[i]);
    });
    return haveChanged[0] || haveChanged[1];
}

std::vector<MonitoredFolders::MonitoredFile> MonitoredFolders::ListMonitoredFolder(const std::string &folder,
                                                                                   const std::stop_token &stop) {
    if (folder.empty()) {
        return {};
    }
    WatchedFolder &watched = folders_.try_emplace(folder, Utils::ExpandFullPath(folder), "").first->second;
    // The watched folder lives on from tick to tick, but each request brings its own token, so the
    // one of the last tick must be replaced.
    watched.stop = stop;
    std::vector<MonitoredFile> files;
    // Here a file has settled when a tick finds it as the tick before did: to the folder, each comes an hour later.
    const WatchedFolder::Clock::time_point now{std::chrono::hours(tick_)};
    for (const std::string &path : watched.ListP1Files(now)) {
        files.push_back({path, watched.ListedStamp(path)});
    }
    return files;
}

const std::string &MonitoredFolders::LineNameOf(const MonitoredFile &file, Report &report) {
    SeenFile &seen = seen_[file.path];
    if (seen.tick == 0 || seen.stamp != file.stamp) {
        // A new stamp starts the entry afresh, with the report flag cleared as well, so a file
        // that has changed but still doesn't open is reported once more.
        seen = {file.stamp, {}, tick_};
        if (const auto opened = OpenLine(file.path, false)) {
            seen.lineName = opened->GetDetails().lineName;
        }
    }
    // Not at first sight, when the file may still be on its way.
    if (seen.lineName.empty() && seen.tick < tick_ && !std::exchange(seen.isReported, true)) {
        // A file opened in vain at tick 5 is reported at tick 6 at the earliest, and then not
        // again while its stamp stays the same.
        report.log.push_back("File does not open as a P1/90 or P1/11 line and will be passed over until it changes: " +
                             file.path);
    }
    return seen.lineName;
}

bool MonitoredFolders::MonitoredFilesUnchanged() {
    bool isUnchanged = true;
    for (MonitoredFile &file : *monitored_) {
        const FileStamp stamp = StampOf(file.path);
        // The new stamp is stored even when it differs, so the next tick compares with the latest
        // state. The &= doesn't stop at the first change, which keeps both stamps up to date.
        isUnchanged &= std::exchange(file.stamp, stamp) == stamp;
    }
    return isUnchanged;
}

void MonitoredFolders::HandOut(const Request &request, Report &report) {
    // Both are emptied before anything can return, so that the next tick searches again however
    // this one ends.
    const std::array<MonitoredFile, 2> monitored = *std::exchange(monitored_, {});
    const std::optional<QCComparedFiles> former = std::exchange(former_, {});
    for (const QCComparedFiles &compared : ResultsOf(request).ReadComparedFiles()) {
        // Results for file 1 stop the handing out, unless they are of the very versions that were
        // found changed when the monitoring began.
        if (compared[0].GetFullPathName() == monitored[0].path &&
            !(former && std::ranges::equal(compared, *former, IsSameVersion))) {
            report.log.push_back("Monitored file has been compared meanwhile: " + monitored[0].path);
            return;
        }
    }
    std::array<P1FileDetails, 2> files;
    for (std::size_t i = 0; i < files.size(); ++i) {
        if (const auto opened = OpenLine(monitored[i].path, true)) {
            files[i] = ReadP1FileDetails(*opened, request.seqParms);
        }
        if (files[i].lineName.empty()) {
            // Entered as seen and reported with its present stamp, so that the next ticks neither
            // open it again nor repeat the message until it changes.
            seen_[monitored[i].path] = {monitored[i].stamp, {}, tick_, true};
            report.log.push_back("Monitored file can no longer be read: " + monitored[i].path);
            return;
        }
    }
    handedOut_.insert(monitored[0].path);
    report.log.push_back(
        "Auto processing monitored files have not been modified since last check and will now be processed.");
    report.files = std::move(files);
}

} // namespace Domain
