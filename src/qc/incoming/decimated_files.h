#pragma once

#include "qc/incoming/p1_decimator_process.h"
#include "qc/incoming/watched_folder.h"

#include <map>
#include <memory>
#include <string>

namespace Domain {

/// Takes the decimated files of a folder to full ones that a scan finds:
///
///     L1.p190.~decimated_v1  ->  L1.p190.~undecimated.zip  ->  L1.p190.zip
///
/// An original is deleted only when all that it holds has gone this whole way, and it hasn't changed meanwhile.
class DecimatedFiles {
  public:
    explicit DecimatedFiles(WatchedFolder &folder) : folder_(folder) {}

    /// Not while an undecimation runs. Names the file to undecimate next; without one it renames and deletes.
    WatchReport Step(WatchedFolder::Clock::time_point now);
    /// What the caller runs for that file.
    static std::unique_ptr<P1DecimatorProcess> MakeProcess(const std::string &path);

  private:
    bool ChooseNext(WatchedFolder::Clock::time_point now, WatchReport &report);
    void RenameUndecimatedFiles(WatchedFolder::Clock::time_point now, WatchReport &report);
    void DeleteOldDecimatedFiles(WatchReport &report);
    bool IsDone(const std::string &path) const;

    struct Started {
        FileStamp stamp;
        bool renamed = false;
    };

    WatchedFolder &folder_;
    std::map<std::string, Started> started_;
};

} // namespace Domain
