#include "qc/compare/monitored_folders.h"

#include "foundation/files/paths.h"
#include "foundation/files/zip_path.h"
#include "foundation/text/string_utils.h"
#include "p1/files/p1_file.h"
#include "qc/store/qc_results.h"

#include <algorithm>
#include <utility>

namespace Domain {

namespace {

std::unique_ptr<P1File> OpenLine(const std::string &path, bool readToEnd) {
    auto file = OpenP1File(path, readToEnd);
    return file && IsP1DataFormat(file->GetDataFormat()) ? std::move(file) : nullptr;
}

std::string FileNameOf(const std::string &path) {
    P1FileDetails file;
    file.SetFullPathName(path);
    return file.GetFileName();
}

} // namespace

MonitoredFolders::Report MonitoredFolders::CheckMonitoredFolders(const Request &request) {
    ++tick_;
    Report report;
    if (!monitored_) {
        FindNewFilePair(request, report);
    } else if (MonitoredFilesUnchanged()) {
        HandOut(request, report);
    }
    return report;
}

void MonitoredFolders::FindNewFilePair(const Request &request, Report &report) {
    std::set<std::string> comparedPaths;
    std::set<std::string> comparedNames;
    for (const P1FileDetails &file : QCResults(request.databaseFolder).ReadProcessedP1Files(QCType::Compare)) {
        comparedPaths.insert(file.GetFullPathName());
        comparedNames.insert(file.GetFileName());
    }
    const auto isNew = [&](const std::string &path) {
        // Files of one name share their results, and would take them from each other without end.
        const bool hasLostToNamesake = handedOut_.contains(path) && comparedNames.contains(FileNameOf(path));
        return !comparedPaths.contains(path) && !hasLostToNamesake;
    };

    const std::vector<MonitoredFile> files2 = ListMonitoredFolder(request.folders[1]);
    for (const MonitoredFile &file1 : ListMonitoredFolder(request.folders[0])) {
        const std::string lineName = isNew(file1.path) ? LineNameOf(file1, report) : std::string();
        if (lineName.empty() || request.failedLines.contains(lineName)) {
            continue;
        }
        for (const MonitoredFile &file2 : files2) {
            if (file2.path != file1.path && LineNameOf(file2, report) == lineName) {
                monitored_ = {file1, file2};
                report.log.insert(report.log.end(),
                                  {"Auto processing found new files, these will be monitored for modifications:",
                                   "    " + file1.path, "    " + file2.path});
                return;
            }
        }
    }
}

std::vector<MonitoredFolders::MonitoredFile> MonitoredFolders::ListMonitoredFolder(const std::string &folder) {
    if (folder.empty()) {
        return {};
    }
    WatchedFolder &watched = folders_.try_emplace(folder, Utils::ExpandFullPath(folder), "").first->second;
    std::vector<MonitoredFile> files;
    for (const std::string &path : watched.List({"*.p190", "*.p111", "*.zip"}, {})) {
        const std::string extension = Utils::LowerCase(Utils::ExtractFileExtNoDot(path));
        if (!App::IsZipPath(path) || extension == "p190" || extension == "p111") {
            files.push_back({path, watched.ListedStamp(path)});
        }
    }
    return files;
}

const std::string &MonitoredFolders::LineNameOf(const MonitoredFile &file, Report &report) {
    SeenFile &seen = seen_[file.path];
    if (seen.tick == 0 || seen.stamp != file.stamp) {
        seen = {file.stamp, {}, tick_};
        if (const auto opened = OpenLine(file.path, false)) {
            seen.lineName = opened->GetDetails().lineName;
        }
    }
    // Not at first sight, when the file may still be on its way.
    if (seen.lineName.empty() && seen.tick < tick_ && !std::exchange(seen.isReported, true)) {
        report.log.push_back("File does not open as a P1/90 or P1/11 line and will be passed over until it changes: " +
                             file.path);
    }
    return seen.lineName;
}

bool MonitoredFolders::MonitoredFilesUnchanged() {
    bool isUnchanged = true;
    for (MonitoredFile &file : *monitored_) {
        const FileStamp stamp = StampOf(file.path);
        isUnchanged &= std::exchange(file.stamp, stamp) == stamp;
    }
    return isUnchanged;
}

void MonitoredFolders::HandOut(const Request &request, Report &report) {
    const std::array<MonitoredFile, 2> monitored = *std::exchange(monitored_, {});
    const std::vector<P1FileDetails> compared = QCResults(request.databaseFolder).ReadProcessedP1Files(QCType::Compare);
    if (std::ranges::count(compared, monitored[0].path, &P1FileDetails::GetFullPathName) > 0) {
        report.log.push_back("Monitored file has been compared meanwhile: " + monitored[0].path);
        return;
    }
    std::array<P1FileDetails, 2> files;
    for (std::size_t i = 0; i < files.size(); ++i) {
        if (const auto opened = OpenLine(monitored[i].path, true)) {
            files[i] = ReadP1FileDetails(*opened, request.seqParms);
        }
        if (files[i].lineName.empty()) {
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
