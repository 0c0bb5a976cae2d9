/*
 * Runs as the work of the scan queue and turns a request into results or further requests. A
 * folder or an archive is replaced by requests for its files, which pass through `Scan` again; a
 * single file is opened, recognised and its details read. A file added again is compared with its
 * row instead. A refusal carries a reason for the user, and a standard exception becomes one too.
 * A file of unknown format comes back as `NeedsFormat`, to be queued again with the user's choice.
 */
#include "gui/file_list/p1_file_scan.h"

#include "foundation/files/paths.h"
#include "foundation/files/zip_path.h"
#include "foundation/streams/stream_source.h"
#include "foundation/streams/zip_archive.h"
#include "foundation/text/text_encoding.h"
#include "gui/base/text.h"
#include "p1/files/p1_file.h"
#include "p1/files/p294_file.h"

#include <algorithm>
#include <exception>
#include <filesystem>
#include <string_view>
#include <tuple>
#include <utility>

#include <QDir>

using Domain::DataFormat;
using Outcome = Gui::P1ScanResult::Outcome;

namespace Gui {

namespace {

namespace fs = std::filesystem;

/// Appends the files of a folder and of the folders in it, without hidden ones. Each folder that can't be listed is
/// rejected: then false.
bool AddFilesOf(const fs::path &folder, const QStringList &masks, DataFormat defaultFormat, P1ScanQueue::Worker &worker,
                std::vector<P1ScanRequest> &files) {
    bool isWhole = true;
    std::error_code error;
    // Not Qt's, which passes over names that aren't UTF-8.
    for (fs::directory_iterator entry(folder, error); !worker.IsStopped() && !error && entry != fs::end(entry);
         entry.increment(error)) {
        const std::string name = entry->path().filename();
        std::error_code gone;
        if (name.starts_with('.')) {
            continue;
        }
        // Links to folders aren't followed, which also rules out endless loops; a link to a
        // regular file is taken.
        if (entry->is_directory(gone) && !entry->is_symlink(gone)) {
            // The call stands before `&& isWhole`, or an earlier failure would keep later folders
            // from being read.
            isWhole = AddFilesOf(entry->path(), masks, defaultFormat, worker, files) && isWhole;
        } else if ((masks.isEmpty() || QDir::match(masks, q(name))) && entry->is_regular_file(gone)) {
            files.push_back({entry->path(), {}, defaultFormat});
        }
    }
    if (error) {
        worker.Send({Outcome::Rejected, {folder, {}, {}}, {}, "can't be read: " + error.message()});
    }
    return isWhole && !error;
}

std::vector<P1ScanRequest> FilesInArchive(const P1ScanRequest &archive) {
    std::vector<P1ScanRequest> files;
    for (std::string &member : App::GetZipEntryNames(archive.path)) {
        files.push_back({archive.path, std::move(member), archive.defaultFormat});
    }
    return files;
}

/// The message names the file itself.
std::string WithoutPath(const std::string &errorText, const std::string &fullPathName) {
    // "/d/a.p1: Permission denied" becomes "Permission denied"; a text with another start stays as
    // it is.
    const std::string start = fullPathName + ": ";
    return errorText.starts_with(start) ? errorText.substr(start.size()) : errorText;
}

/// Why a file that exists can't be opened, or not even its first line be read; empty when it can.
std::string ReasonAgainstReading(const std::string &fullPathName) {
    const auto source = App::CreateStreamSource(fullPathName);
    if (!source->IsOpen()) {
        return "can't be opened: " + WithoutPath(source->ErrorText(), fullPathName);
    }
    std::string_view line;
    // An empty file gives no line but hasn't failed either, so it yields no reason here.
    return source->ReadLineView(line) || !source->Failed()
               ? std::string()
               : "can't be read: " + WithoutPath(source->ErrorText(), fullPathName);
}

P1ScanResult ReadFile(const P1ScanRequest &request, const P1ScanOptions &options) {
    const auto create = [&](DataFormat defaultFormat) {
        return Domain::CreateP1File(request.path, request.member, options.readToEnd, defaultFormat);
    };
    P1ScanResult result{Outcome::Read, request, {}, {}};
    auto file = create(request.defaultFormat);
    // The P294 reader gets its turn only when `CreateP1File` has returned nothing.
    if (!file && options.acceptP294) {
        file = Domain::CreateP294File(request.path, request.member, options.readToEnd);
    }
    if (file) {
        result.details = ReadP1FileDetails(*file, options.seqParms);
    }
    // Without a modification time the file counts as not opened. If it exists nonetheless, it is
    // opened once more just to learn the cause; if it is missing, no reason is given here.
    const bool wasOpen = !result.details.modified.IsNone();
    if (file && !file->ErrorText().empty()) {
        result.reason = "can't be read: " + WithoutPath(file->ErrorText(), request.FullPathName());
    } else if (!wasOpen && Utils::FileExists(request.path)) {
        result.reason = ReasonAgainstReading(request.FullPathName());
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

/// Without a checksum only the time may tell, and a copy has a new one, too: that is left to a run, which checks the
/// line at once. A file that is still being copied is no other version; an archive can't be read before it is whole.
Domain::FileChange FindSureChange(P1FileAddedAgain &file, const std::stop_token &stop) {
    const Domain::P1FileDetails &present = file.present;
    const auto sizeAndSPs = [](const Domain::P1FileDetails &details) {
        return std::tie(details.size, details.firstSP, details.lastSP);
    };
    if (!file.row.checkedVersion && sizeAndSPs(file.row) == sizeAndSPs(present)) {
        return Domain::FileChange::Unknown;
    }
    const std::string path = present.GetFullPathName();
    const Domain::FileStamp stamp = Domain::StampOf(path);
    const Domain::FileChange change = Domain::FindChange(file.row, stamp, stop);
    const auto standsStill = [&] {
        return stamp.size == present.size && Domain::IsSameTime(stamp.modified, present.modified) &&
               Domain::StandsStill(path, stamp, file.since, stop);
    };
    // The order spares `standsStill` for all but changed content outside an archive. When that
    // test fails, the change is reported as `Unknown`.
    const bool isSure = change != Domain::FileChange::Content || present.IsFileInZipFile() || standsStill();
    return isSure ? change : Domain::FileChange::Unknown;
}

void Scan(P1ScanRequest request, const P1ScanOptions &options, P1ScanQueue::Worker &worker) {
    if (request.addedAgain) {
        request.addedAgain->change = FindSureChange(*request.addedAgain, worker.StopToken());
        return worker.Send({Outcome::Compared, std::move(request), {}, {}});
    }
    const auto reject = [&](const char *reason) { worker.Send({Outcome::Rejected, request, {}, reason}); };
    // A request with a member was split into archive and member before, and its path was expanded
    // then.
    if (request.member.empty()) {
        if (App::IsZipPath(request.path)) {
            // The member has to be taken first, as the next line cuts it off the path.
            request.member = App::GetZipMemberName(request.path);
            request.path = App::GetZipArchivePath(request.path);
        }
        if (!Utils::IsValidUtf8(request.path)) { // neither a window nor a project could keep it
            return reject("has a name that isn't UTF-8; please rename it");
        }
        const bool isFolder = Utils::FolderExists(request.path);
        const bool exists = isFolder || Utils::FileExists(request.path);
        if (!exists && !options.allowMissingFiles) {
            return reject("does not exist");
        }
        request.path = Utils::ExpandFullPath(request.path);
        if (isFolder) {
            QStringList masks;
            for (const std::string &mask : options.folderMasks) {
                masks << q(mask);
            }
            std::vector<P1ScanRequest> files;
            const bool isWhole =
                AddFilesOf(Utils::ExistingPath(request.path), masks, request.defaultFormat, worker, files);
            // If a folder couldn't be listed, its own rejection has already been sent, and "no
            // files" would be misleading.
            if (files.empty() && isWhole) {
                return reject("no files of the expected kind in this folder");
            }
            // The directory iterator gives no fixed order; sorting makes that of the requests
            // repeatable.
            std::ranges::sort(files, {}, &P1ScanRequest::path);
            return worker.ReplaceBy(std::move(files));
        }
        // A path that names one member isn't taken apart. A missing archive, where missing files
        // are allowed, goes on to `ReadFile` as well.
        if (exists && request.member.empty() && App::IsZipFileName(request.path)) {
            // Tells an archive that can't be opened from an empty one, so that each gets its own
            // message.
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
    // A standard exception ends as the rejection of this one request. `Scan` works on a copy, so
    // the request named here is the one that came in, before its path was split or expanded.
    try {
        Scan(request, options, worker);
    } catch (const std::exception &error) {
        worker.Send({Outcome::Rejected, request, {}, error.what()});
    }
}

} // namespace Gui
