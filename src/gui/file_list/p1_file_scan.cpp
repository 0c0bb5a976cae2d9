#include "gui/file_list/p1_file_scan.h"

#include "foundation/files/paths.h"
#include "foundation/files/zip_path.h"
#include "foundation/streams/stream_source.h"
#include "foundation/streams/zip_archive.h"
#include "gui/base/text.h"
#include "p1/files/p1_file.h"
#include "p1/files/p294_file.h"

#include <algorithm>
#include <exception>
#include <utility>

#include <QDirIterator>

using Domain::DataFormat;
using Outcome = Gui::P1ScanResult::Outcome;

namespace Gui {

namespace {

/// The files of a folder and of the folders in it.
std::vector<P1ScanRequest> FilesInFolder(const P1ScanRequest &folder, const P1ScanOptions &options,
                                         const P1ScanQueue::Worker &worker) {
    QStringList masks;
    for (const std::string &mask : options.folderMasks) {
        masks << q(mask);
    }
    std::vector<P1ScanRequest> files;
    QDirIterator entry(q(Utils::ExistingPath(folder.path).string()), masks, QDir::Files, QDirIterator::Subdirectories);
    while (!worker.IsStopped() && entry.hasNext()) {
        files.push_back({s(entry.next()), {}, folder.defaultFormat});
    }
    std::sort(files.begin(), files.end(), [](const auto &a, const auto &b) { return a.path < b.path; });
    return files;
}

std::vector<P1ScanRequest> FilesInArchive(const P1ScanRequest &archive) {
    std::vector<P1ScanRequest> files;
    for (std::string &member : App::GetZipEntryNames(archive.path)) {
        files.push_back({archive.path, std::move(member), archive.defaultFormat});
    }
    return files;
}

/// Why a file that exists can't be opened; empty when it can.
std::string ReasonAgainstOpening(const std::string &fullPathName) {
    const auto source = App::CreateStreamSource(fullPathName);
    if (source->IsOpen()) {
        return {};
    }
    const std::string text = source->ErrorText();
    const std::string start = fullPathName + ": ";
    return "can't be opened: " + (text.starts_with(start) ? text.substr(start.size()) : text);
}

P1ScanResult ReadFile(const P1ScanRequest &request, const P1ScanOptions &options) {
    const auto create = [&](DataFormat defaultFormat) {
        return Domain::CreateP1File(request.path, request.member, options.readToEnd, defaultFormat);
    };
    P1ScanResult result{Outcome::Read, request, {}, {}};
    auto file = create(request.defaultFormat);
    if (!file && options.acceptP294) {
        file = Domain::CreateP294File(request.path, request.member, options.readToEnd);
    }
    if (file) {
        result.details = ReadP1FileDetails(*file, options.seqParms);
    }
    const bool wasOpen = !result.details.modified.IsNone();
    if (!wasOpen && Utils::FileExists(request.path)) {
        result.reason = ReasonAgainstOpening(request.FullPathName());
    }
    if (file && result.reason.empty()) {
        return result;
    }
    // No answer of the user would help with a file that is recognised but not read by this program.
    if (result.reason.empty() && request.defaultFormat == DataFormat::None && create(DataFormat::P190)) {
        result.outcome = Outcome::NeedsFormat;
        return result;
    }
    result.outcome = Outcome::Rejected;
    if (result.reason.empty()) {
        result.reason = "file type not supported";
    }
    return result;
}

void Scan(P1ScanRequest request, const P1ScanOptions &options, P1ScanQueue::Worker &worker) {
    const auto reject = [&](const char *reason) { worker.Send({Outcome::Rejected, request, {}, reason}); };
    if (request.member.empty()) {
        if (App::IsZipPath(request.path)) {
            request.member = App::GetZipMemberName(request.path);
            request.path = App::GetZipArchivePath(request.path);
        }
        const bool isFolder = Utils::FolderExists(request.path);
        const bool exists = isFolder || Utils::FileExists(request.path);
        if (!exists && !options.allowMissingFiles) {
            return reject("does not exist");
        }
        request.path = Utils::ExpandFullPath(request.path);
        if (isFolder) {
            std::vector<P1ScanRequest> files = FilesInFolder(request, options, worker);
            return files.empty() ? reject("no files of the expected kind in this folder")
                                 : worker.ReplaceBy(std::move(files));
        }
        if (exists && request.member.empty() && App::IsZipFileName(request.path)) {
            if (!App::ZipArchive(request.path).IsOpen()) {
                return reject("can't be read as a zip archive");
            }
            std::vector<P1ScanRequest> files = FilesInArchive(request);
            return files.empty() ? reject("no files in this archive") : worker.ReplaceBy(std::move(files));
        }
    }
    worker.Send(ReadFile(request, options));
}

} // namespace

std::string P1ScanRequest::FullPathName() const { return App::MakeZipPath(path, member); }

void ScanP1File(const P1ScanRequest &request, const P1ScanOptions &options, P1ScanQueue::Worker &worker) {
    try {
        Scan(request, options, worker);
    } catch (const std::exception &error) {
        worker.Send({Outcome::Rejected, request, {}, error.what()});
    }
}

} // namespace Gui
