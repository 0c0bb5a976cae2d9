#pragma once

#include "foundation/text/date_time.h"
#include "p1/p1_types.h"
#include "project/qc_type.h"
#include "px11/values/px11_revision.h"

#include <array>
#include <cstdint>
#include <optional>
#include <string>

namespace Domain {

/// First or last time of a file: a date and time, or a day of the year with or without a year.
class P1FileTime {
  public:
    void SetDateTime(App::DateTime time);
    void SetDayOfYear(int day, int hour, int minute, int second);
    /// 0 takes the year off a day of the year and changes no date.
    void SetYear(int year);
    int GetYear() const;
    /// The shots tell the year, too.
    bool HasDate() const { return isDateTime_ && !dateTime_.IsNone(); }
    int GetDayOfYear() const;
    int GetHour() const;
    std::string ToText() const;
    /// A day of the year without one is taken in the year that brings it nearest to `middle`.
    App::DateTime GetDate(App::DateTime middle) const;
    /// `middle` is that of the times to be put in order.
    bool IsBefore(const P1FileTime &other, App::DateTime middle) const {
        return GetDate(middle) < other.GetDate(middle);
    }

  private:
    bool isDateTime_ = true;
    App::DateTime dateTime_;
    int year_ = 0; ///< known without a date, too: the QC database keeps nothing else of the time
    int dayOfYear_ = 1;
    int hour_ = 0;
    int minute_ = 0;
    int second_ = 0;
};

/// What QC said of a file, for each check: 0 not run, 1 it or its acceptance tests failed, 2 passed, 3 could not run.
/// The index is the number of the QC type; those without a status stay 0.
using P1FileQCStatuses = std::array<int, QCTypeNumbers>;

/// `Unfinished` while QC runs, and after a run that was cut short or could not store everything.
enum class P1ProcessingStatus { None = 0, QCFound = 1, Superseded = 2, ChecksumFailed = 3, Unfinished = 4 };

/// Which version of a file QC has read to its end, with the size in the file's row.
struct CheckedVersion {
    App::DateTime modifiedUtc;
    std::uint32_t checksum = 0; ///< CRC-32
};

/// The summary of one input file: file lists show it, tools copy it, the QC database keeps a row of it. A plain value.
struct P1FileDetails {
    DataFormat dataFormat = DataFormat::None;
    Px11Revision revision = Px11Revision::Version11;
    std::string lineName;
    int sequenceNumber = 0;
    int firstSP = 0;
    int lastSP = 0;
    int firstGoodSP = 0; ///< set by the user; 0 when not
    int lastGoodSP = 0;
    std::int64_t size = 0;
    App::DateTime modified;
    std::string filePath;   ///< of the archive when the file is a member of one
    std::string memberName; ///< name inside the archive

    int id = 0; ///< row in the QC database
    P1FileTime firstTime;
    P1FileTime lastTime;
    int azimuth = 0;        ///< whole degrees, from the first to the last position
    int spsRecordKind = -1; ///< 0 S, 1 R, 2 X
    double firstEasting = 0;
    double firstNorthing = 0;
    double lastEasting = 0;
    double lastNorthing = 0;
    bool hasFirstPosition = false;
    bool hasLastPosition = false;
    bool hasBrokenPositionsOnly = false; ///< none of those at its beginning can be read

    P1ProcessingStatus processingStatus = P1ProcessingStatus::None;
    P1FileQCStatuses qcStatuses{};
    std::optional<CheckedVersion> checkedVersion; ///< unknown for rows of older versions
    App::DateTime lastProcessed;
    int numShots = 0;
    std::string lineNumber;
    std::string lineType;
    std::string lineTypeName;
    double lineLength = 0;
    double preplotAzimuth = 0;

    void SetFilePath(std::string path, std::string member = {});
    /// From "archive.zip > member" or a plain path.
    void SetFullPathName(const std::string &path);
    bool IsFileInZipFile() const { return !memberName.empty(); }
    bool HasFilePath() const { return !filePath.empty(); }
    std::string GetDataFormatName() const;
    const std::string &GetFilePath() const { return filePath; }
    const std::string &GetFileInZipFileName() const { return memberName; }
    std::string GetFileName() const;
    std::string GetFullPathName() const;
    std::string GetFileDisplayName() const;
    /// Names for outputs, with the archive's name in front of the member's.
    std::string GetFlatFileName() const;
    std::string GetFlatFilePath() const;

    int GetFirstGoodSP() const { return firstGoodSP != 0 ? firstGoodSP : firstSP; }
    int GetLastGoodSP() const { return lastGoodSP != 0 ? lastGoodSP : lastSP; }
    bool HasLastGoodSP() const { return GetLastGoodSP() != lastSP; }
    void ClearGoodSPs();
    /// The user's choice, 0 for none. QC has checked the shots of the former range: it is due again for another one.
    void ChooseGoodSPs(int first, int last);
    /// The user's good SPs and year of another version of the file, as far as they fit this one.
    void KeepChoicesOf(const P1FileDetails &other);
    bool IsSPInFile(int sp) const;
    /// 0 for a type without a status.
    int GetQCStatus(QCType type) const;
    void SetQCStatus(QCType type, int value);
    bool HasAnyQCStatus() const { return qcStatuses != P1FileQCStatuses(); }
    /// A file can have a row in the QC database before: Compare hangs its results there, a list keeps good SPs, and a
    /// run may have been killed.
    bool HasBeenChecked() const { return HasAnyQCStatus() || numShots > 0; }
    /// What automatic processing makes up for.
    bool IsCheckDue() const { return !HasBeenChecked() || processingStatus == P1ProcessingStatus::Unfinished; }
    bool IsSuperseded() const { return processingStatus == P1ProcessingStatus::Superseded; }
    bool IsChecksumFailed() const { return processingStatus == P1ProcessingStatus::ChecksumFailed; }
    bool IsP190() const { return dataFormat == DataFormat::P190; }
    bool IsP111() const { return dataFormat == DataFormat::P111; }
};

} // namespace Domain
