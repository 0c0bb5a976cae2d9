#pragma once

#include "qc/store/file_change.h"

#include <chrono>
#include <map>
#include <optional>
#include <set>
#include <stop_token>
#include <string>
#include <utility>
#include <vector>

namespace Domain {

/// What a look at the folder has to tell.
struct WatchReport {
    std::string file; ///< the one to work on next; empty for none
    std::vector<std::string> log;
    std::vector<P1FileDetails> updatedRows; ///< of "qc.db": stored, changed or, with the id 0, removed
};

/// By its name, which may be that of an archive's member. An archive counts, too: only one that can't be read is
/// listed.
bool MayBeP1File(const std::string &path);

/// The files that arrive in a folder, with what is remembered of each until it changes. A path may name a member of an
/// archive. For one thread at a time. A look costs one access a file, and more only for those that are new or changed.
class WatchedFolder {
  public:
    using Clock = std::chrono::steady_clock;

    WatchedFolder(std::string folder, std::string databaseFolder);

    /// After a project was copied, comparing its files with their rows may take hours: so often new ones are looked for
    /// in between.
    static constexpr std::chrono::seconds LongestComparison{30};

    /// So long size and time must stand still before a file counts as wholly there.
    Clock::duration settleTime = std::chrono::seconds(2);

    /// Ends the look at hand soon; what it hasn't come to is left to the next. Set it before `List`.
    std::stop_token stop;

    /// See `QCResults::SetOutputFolders`.
    std::string reportFolder;
    std::string outputFolder;

    const std::string &DatabaseFolder() const { return databaseFolder_; }
    /// Mask by mask, the oldest first. An archive gives its members, or itself when it can't be read. The calls below
    /// go by the state in which this one has found the files. Nothing when it was to stop.
    std::vector<std::string> List(const std::vector<std::string> &masks, Clock::time_point now);
    /// The same for all that `MayBeP1File`.
    std::vector<std::string> ListP1Files(Clock::time_point now);
    FileStamp ListedStamp(const std::string &path) { return StateOf(path).stamp; }
    bool Lists(const std::string &path) const;
    bool HasSettled(const std::string &path);
    /// `Domain::FindChange` of a listed file, which is read only once for each of its states: the row may not get the
    /// new time, or another computer see another one.
    FileChange FindChange(P1FileDetails &row);

    /// True the first time that this is asked for the topic, and again when the file has changed.
    bool IsNews(const std::string &path, const std::string &topic);
    /// In silence without a reason.
    void PassOver(const std::string &path, const std::string &reason, WatchReport &report);
    bool IsPassedOver(const std::string &path);

    /// Against the checksum file of the file or its archive. One that fails gets a row that says so and one warning,
    /// and is hashed again only when one of the two files has changed; the row goes once it passes.
    bool VerifyChecksum(const std::string &path, WatchReport &report);

  private:
    struct State {
        FileStamp stamp;
        Clock::time_point since;
        std::vector<std::string> paths;                     ///< of its members
        std::set<std::pair<std::string, std::string>> told; ///< path and topic
        std::map<std::string, bool> hasChanged;             ///< by path and version of the row
        std::optional<FileStamp> failedChecksum;            ///< of the checksum file that the file doesn't match
        bool hasFailureRow = false;
    };
    State &StateOf(const std::string &path);

    const std::string folder_;
    const std::string databaseFolder_;
    std::map<std::string, State> states_;
    Clock::time_point now_;
};

} // namespace Domain
