#pragma once

#include "foundation/app_types.h"
#include "gui/frames/background_queue.h"
#include "qc/store/file_change.h"

#include <chrono>
#include <optional>
#include <string>
#include <vector>

namespace Gui {

/// A file that QC has checked, and that was added again: what its row says, and what was read of it.
struct P1FileAddedAgain {
    Domain::P1FileDetails row;
    Domain::P1FileDetails present;
    std::chrono::steady_clock::time_point since; ///< when that was read
    Domain::FileChange change = Domain::FileChange::Unknown;
};

/// What a user may add to a list: a file, an archive or one of its members, a folder.
struct P1ScanRequest {
    std::string path;
    std::string member; ///< of an archive; without one, all of them are meant
    /// For a file that isn't recognised; `None` when the user has to tell.
    Domain::DataFormat defaultFormat = Domain::DataFormat::None;
    std::optional<P1FileAddedAgain> addedAgain = {}; ///< asks for the change

    std::string FullPathName() const;
};

/// What became of one file.
struct P1ScanResult {
    enum class Outcome { Read, Rejected, NeedsFormat, Compared };

    Outcome outcome = Outcome::Read;
    P1ScanRequest request;
    Domain::P1FileDetails details; ///< when read
    std::string reason;            ///< when rejected
};

struct P1ScanOptions {
    bool readToEnd = true; ///< for the last shot
    bool allowMissingFiles = false;
    App::SeqParms seqParms;
    std::vector<std::string> folderMasks; ///< which files of a folder are meant
    bool acceptP294 = false;
};

using P1ScanQueue = BackgroundQueue<P1ScanRequest, P1ScanResult>;

/// Recognises a file and reads its details. Folders and archives become requests for what they hold.
void ScanP1File(const P1ScanRequest &request, const P1ScanOptions &options, P1ScanQueue::Worker &worker);

} // namespace Gui
