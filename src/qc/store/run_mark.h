#pragma once

#include <string>

namespace Domain {

/// Tells other computers that QC is checking lines of a project: a line without results isn't left over from a killed
/// run then. It goes when the program ends, however that comes about. Where the server knows no locks, none is seen.
class QCRunMark {
  public:
    explicit QCRunMark(const std::string &databaseFolder);
    ~QCRunMark();
    QCRunMark(const QCRunMark &) = delete;
    QCRunMark &operator=(const QCRunMark &) = delete;

    /// Also by a run of this program.
    static bool IsSet(const std::string &databaseFolder);
    /// Another run has one, too.
    bool HasCompany() const;
    /// Another run had one when this began, or was killed: it may have left unfinished files.
    bool FollowsAnother() const { return followsAnother_; }

  private:
    const std::string path_;
    const bool followsAnother_;
    const int file_;
};

} // namespace Domain
