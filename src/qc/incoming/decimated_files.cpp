#include "qc/incoming/decimated_files.h"

#include "foundation/files/paths.h"
#include "foundation/files/zip_path.h"

#include <algorithm>
#include <set>

namespace Domain {

namespace {

std::vector<std::string> MasksFor(const std::string &mark) { return {"*." + mark, "*." + mark + ".zip"}; }

std::string OutputOf(const std::string &path) {
    return App::GetZipArchivePath(DecimatedFiles::MakeProcess(path)->GetOutputFileName());
}

std::string FinalNameOf(const std::string &undecimated) {
    const std::string shorter = Utils::RemoveFileExt(undecimated);
    return App::IsZipFileName(undecimated) ? Utils::RemoveFileExt(shorter) + ".zip" : shorter;
}

} // namespace

std::unique_ptr<P1DecimatorProcess> DecimatedFiles::MakeProcess(const std::string &path) {
    auto process = std::make_unique<P1DecimatorProcess>(path, DecimatorMode::Undecimate);
    process->ZipOutput = true;
    process->MarkZipMember = false;
    return process;
}

WatchReport DecimatedFiles::Step(WatchedFolder::Clock::time_point now) {
    // After a failed or stopped run, an output of that name can only be another file's.
    std::erase_if(started_,
                  [](const auto &entry) { return !entry.second.renamed && !Utils::FileExists(OutputOf(entry.first)); });
    WatchReport report;
    if (!ChooseNext(now, report)) {
        RenameUndecimatedFiles(now, report);
        DeleteOldDecimatedFiles(report);
    }
    return report;
}

bool DecimatedFiles::ChooseNext(WatchedFolder::Clock::time_point now, WatchReport &report) {
    for (const std::string &path : folder_.List(MasksFor(DecimatedMark), now)) {
        if (folder_.stop.stop_requested() || folder_.IsPassedOver(path) || !folder_.HasSettled(path) ||
            !folder_.VerifyChecksum(path, report)) {
            continue;
        }
        const std::string output = OutputOf(path);
        if (Utils::FileExists(output)) {
            continue;
        }
        if (const std::string full = FinalNameOf(output); Utils::FileExists(full)) {
            if (!IsDone(path) && folder_.IsNews(path, "in the way")) {
                report.log.push_back(App::GetZipDisplayName(path) + " is not undecimated, since " +
                                     Utils::ExtractFileName(full) + " exists already.");
            }
            continue;
        }
        report.log.insert(report.log.end(), {"Undecimating file:", "    " + App::GetZipDisplayName(path),
                                             "to:", "    " + Utils::ExtractFileName(output)});
        report.file = path;
        started_[path] = {folder_.ListedStamp(path)};
        return true;
    }
    return false;
}

void DecimatedFiles::RenameUndecimatedFiles(WatchedFolder::Clock::time_point now, WatchReport &report) {
    for (const std::string &path : folder_.List(MasksFor(UndecimatedMark), now)) {
        const std::string file = App::GetZipArchivePath(path);
        const std::string target = FinalNameOf(file);
        if (Utils::FileExists(target) || folder_.IsPassedOver(path)) {
            continue;
        }
        report.log.push_back("Renaming undecimated file: " + Utils::ExtractFileName(file) + " to " +
                             Utils::ExtractFileName(target));
        std::error_code error;
        std::filesystem::rename(Utils::NativePath(file), Utils::NativePath(target), error);
        if (error) {
            folder_.PassOver(path, "It can't be renamed: " + error.message(), report);
            continue;
        }
        report.log.push_back("File renamed.");
        for (auto &[original, started] : started_) {
            started.renamed =
                started.renamed || Utils::ExtractFileName(OutputOf(original)) == Utils::ExtractFileName(file);
        }
    }
}

bool DecimatedFiles::IsDone(const std::string &path) const {
    const auto found = started_.find(path);
    return found != started_.end() && found->second.renamed && found->second.stamp == StampOf(path) &&
           Utils::FileExists(FinalNameOf(OutputOf(path)));
}

void DecimatedFiles::DeleteOldDecimatedFiles(WatchReport &report) {
    std::set<std::string> originals;
    for (const auto &[path, started] : started_) {
        if (IsDone(path)) {
            originals.insert(App::GetZipArchivePath(path));
        }
    }
    for (const std::string &original : originals) {
        const std::vector<std::string> members = App::ListZipMembers(original);
        if ((App::IsZipFileName(original) && members.empty()) ||
            !std::ranges::all_of(members, [this](const std::string &member) { return IsDone(member); })) {
            continue;
        }
        report.log.push_back("Deleting old decimated file: " + App::GetZipDisplayName(original));
        std::error_code error;
        std::filesystem::remove(Utils::NativePath(original), error);
        report.log.push_back(error ? "The file can't be deleted: " + error.message() : "File deleted.");
        std::erase_if(started_, [&](const auto &entry) { return App::GetZipArchivePath(entry.first) == original; });
    }
}

} // namespace Domain
