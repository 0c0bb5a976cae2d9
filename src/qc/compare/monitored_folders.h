#pragma once

#include "foundation/app_types.h"
#include "qc/incoming/watched_folder.h"

#include <array>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

namespace Domain {

/// Finds the next two files of one line to compare, one in each of two folders, and watches them until they have
/// stopped changing. A file is opened once for each of its states. For one worker at a time.
class MonitoredFolders {
  public:
    struct Request {
        std::array<std::string, 2> folders;
        std::string databaseFolder; ///< a file of the first folder that has results there is not new
        App::SeqParms seqParms;
        std::set<std::string> failedLines; ///< by name; they are left alone
    };
    struct Report {
        std::vector<std::string> log;
        std::optional<std::array<P1FileDetails, 2>> files; ///< to be compared now
    };

    /// One tick. A pair is never handed out by the tick that finds it.
    Report CheckMonitoredFolders(const Request &request);

  private:
    struct MonitoredFile {
        std::string path;
        FileStamp stamp;
    };
    struct SeenFile {
        FileStamp stamp;
        std::string lineName; ///< empty for what is no survey line
        int tick = 0;         ///< that opened it
        bool isReported = false;
    };

    void FindNewFilePair(const Request &request, Report &report);
    std::vector<MonitoredFile> ListMonitoredFolder(const std::string &folder);
    const std::string &LineNameOf(const MonitoredFile &file, Report &report);
    bool MonitoredFilesUnchanged();
    void HandOut(const Request &request, Report &report);

    int tick_ = 0;
    std::map<std::string, WatchedFolder> folders_;
    std::map<std::string, SeenFile> seen_; ///< by path, as the next
    std::set<std::string> handedOut_;
    std::optional<std::array<MonitoredFile, 2>> monitored_;
};

} // namespace Domain
