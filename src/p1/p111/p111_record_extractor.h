#pragma once

#include "p1/p111/p111_ref_cache.h"
#include "p1/p1_shot_filler.h"

#include <array>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Domain {

class PxRecord;

namespace Px11 {
struct P1_ReceiverPositionRecord;
}

/// The texts of a data line, those of an R1 line up to its first receiver.
struct P111Fields {
    char kind = ' '; ///< P, S or R
    std::string_view lineName;
    std::string_view preplotLineName;
    std::string_view preplotPoint;
    int index = -1;
    std::string_view time;
    int object = -1; ///< the first one
    bool hasSeveralObjects = false;
    std::string_view objectNames; ///< joined where there are several
    int recordType = -1;
    std::string_view receiver;                   ///< its number
    std::array<std::string_view, 6> coordinates; ///< CRS A 1 to 3, CRS B 1 to 3
    std::string_view additionalData;             ///< of P1 and S1 lines
};

/// Makes the records of a shot from data lines and what the header says about them.
class P111ReaderRecordExtractor {
  public:
    /// `refs` must live as long.
    explicit P111ReaderRecordExtractor(const P111RefCache &refs) : refs_(refs) {}

    /// Any line that was decoded: one record for a P1 or S1 line, one for each receiver of an R1 line, or for its first
    /// only. None when no receiver has a number that can be read.
    void AddRecords(PxRecord &line, const P1LinePlace &place, bool firstOnly, bool withErrorEllipses,
                    P1ShotFiller &shot);

    /// Grows with each position that has an unreadable coordinate, and with each receiver left out for its number.
    int UnreadableCount() const { return unreadableCount_; }
    /// "R1 record type 7", each with the first line that has it.
    const std::map<std::string, int> &UndefinedTypes() const { return undefinedTypes_; }

    /// The first record of a line. Returns its extras, which the line's further records share.
    P1RecordExtras &AddRecord(const P111Fields &fields, const P1LinePlace &place, P1ShotFiller &shot);
    /// `ellipses` has one for each record of the line.
    static void SetErrorEllipses(std::span<const ErrorEllipse> ellipses, P1RecordExtras &extras);
    /// A further receiver of an R1 line has its number and CRS A coordinates; `NoValue` for a blank one.
    struct Receiver {
        double number = 0;
        std::array<double, 3> coordinates{};
    };
    /// `first` is a copy of the line's first record, `index` counts from there.
    static void SetReceiver(const Receiver &receiver, const P1Record &first, int index, const P111RecordType &type,
                            P1Record &record);

  private:
    template <class Entity>
    void AddNodeRecord(const Entity &entity, const P1LinePlace &place, bool withErrorEllipses, P1ShotFiller &shot);
    void AddReceivers(const std::vector<Px11::P1_ReceiverPositionRecord> &receivers, const P1LinePlace &place,
                      bool firstOnly, bool withErrorEllipses, P1ShotFiller &shot);
    const P111Time &ReadTime(std::string_view text, const TRSSummary &system);
    void SetNode(const P111Fields &fields, P1RecordExtras &extras, P1Record &record) const;

    const P111RefCache &refs_;
    int unreadableCount_ = 0;
    std::map<std::string, int> undefinedTypes_;
    // Nearly all lines of a shot have the same time.
    std::string timeText_;
    TRSSummary timeSystem_;
    P111Time time_;
};

} // namespace Domain
