#pragma once

#include "p1/p1_record.h"

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace Domain {

/// All position records of one shot point, in file order. Readers hand shots out as `P1ShotPtr`; a shot outlives its
/// reader.
class P1Shot {
  public:
    std::vector<P1Record> &GetRecords() { return records_; }
    const std::vector<P1Record> &GetRecords() const { return records_; }
    void SetFilePosition(std::int64_t position) { filePosition_ = position; }
    void SetEndFilePosition(std::int64_t position) { endFilePosition_ = position; }
    /// Of the shot's first line, and just after its last.
    std::int64_t GetFilePosition() const { return filePosition_; }
    std::int64_t GetEndFilePosition() const { return endFilePosition_; }

    /// Of the first record; `NoValue` without records.
    double GetSP() const;
    /// Truncated toward zero.
    int GetSPNumber() const;
    std::string GetLineName() const;
    /// Of the first record that is no receiver.
    int GetDay() const;
    App::DateTime GetTime() const;
    std::string GetTimeText() const;
    ShotTime GetShotTime(const ShotTime *previous) const;
    bool HasReceivers() const;

    /// Null when there is none; good while the shot lives.
    const P1Record *FindVesselRecord() const;
    const P1Record *FindFirstNonFiringRecord() const;
    /// The last one of the shot.
    const P1Record *FindFiringSourceRecord() const;
    /// The vessel, else the first record that is no firing source, else the first.
    const P1Record *GetReferenceRecord() const;

    /// Gives CMP records without a source number that of the source that fired.
    void CompleteCMPRecords();
    bool IsInSPRange(int direction, int firstSP, int lastSP) const;

  private:
    friend class P1ShotFiller;
    std::vector<P1Record> records_;
    std::shared_ptr<std::string> text_; ///< of the records, which hold it too
    std::int64_t filePosition_ = -1;
    std::int64_t endFilePosition_ = -1;
};

using P1ShotPtr = std::shared_ptr<P1Shot>;

/// Where a shot stands in its file, and when it was fired.
struct ShotSummary {
    std::int64_t filePosition = 0;
    int lineNumber = 0;
    App::DateTime time;
    int day = 0;
    bool timeSet = false;

    bool HasDate() const { return time.Days() >= 1; }
    void SetTime(App::DateTime newTime, int newDay);
    std::string GetTimeText() const;
    /// Without dates by day of the year, across New Year too.
    bool IsAtOrAfter(App::DateTime otherTime, int otherDay) const;
};

/// A reader's index of the shots that it has seen, by whole SP.
class ShotsInfo {
  public:
    void AddShot(int sp, std::int64_t position, int lineNumber);
    void AddShotWithTime(int sp, std::int64_t position, int lineNumber, App::DateTime time, int day);
    void SetShotTime(int sp, App::DateTime time, int day);
    /// -1 when the SP isn't known.
    std::int64_t GetFilePosition(int sp) const;
    int GetLineNumber(int sp) const;
    int FindSPBefore(int sp) const;
    /// One message for each shot at which the order of the times turns round.
    std::vector<std::string> CheckTimeOrder() const;
    const std::map<int, ShotSummary> &All() const { return shots_; }

  private:
    std::map<int, ShotSummary> shots_;
};

} // namespace Domain
