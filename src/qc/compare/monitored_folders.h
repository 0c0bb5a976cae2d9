#pragma once

#include "foundation/app_types.h"
#include "qc/incoming/watched_folder.h"
#include "qc/store/qc_results.h"

#include <array>
#include <map>
#include <optional>
#include <set>
#include <stop_token>
#include <string>
#include <vector>

namespace Domain {

/// Finds the next two files of one line to compare, one in each of two folders, and watches them until they have
/// stopped changing. Those that were compared come again when the content of one has changed. A file is opened once for
/// each of its states. For one worker at a time.
class MonitoredFolders {
  public:
    struct Request {
        std::array<std::string, 2> folders;
        std::string databaseFolder; ///< a file of the first folder that has results there is not new
        App::SeqParms seqParms;
        std::set<std::string> failedLines; ///< by name; they are left alone
        std::stop_token stop = {};         ///< ends a long tick soon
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

    QCResults &ResultsOf(const Request &request);
    void FindNewFilePair(const Request &request, Report &report);
    /// False for a line that the other folder lacks.
    bool MonitorPairOf(const MonitoredFile &file1, const std::vector<MonitoredFile> &files2, const Request &request,
                       Report &report);
    /// Since they were compared. Only files that have settled count.
    bool HaveChanged(QCComparedFiles &files, const Request &request, QCResults &results);
    std::vector<MonitoredFile> ListMonitoredFolder(const std::string &folder, const std::stop_token &stop);
    const std::string &LineNameOf(const MonitoredFile &file, Report &report);
    bool MonitoredFilesUnchanged();
    void HandOut(const Request &request, Report &report);

    int tick_ = 0;
    std::map<std::string, QCResults> results_; ///< by the databases' folder; they know what they have read
    std::map<std::string, WatchedFolder> folders_;
    std::map<std::string, SeenFile> seen_; ///< by path
    std::set<std::string> handedOut_;      ///< paths
    std::optional<std::array<MonitoredFile, 2>> monitored_;
    std::optional<QCComparedFiles> former_; ///< when these were compared before
};

} // namespace Domain
