#pragma once

#include "p1/p111/crs_summary.h"
#include "p1/p111/object_summary.h"
#include "p1/p111/trs_summary.h"

#include <array>
#include <map>
#include <vector>

namespace Domain {

/// What the type number of a data record tells about it: H1,1,0,0 for P1 and S1, H1,2,0,0 for R1.
struct P111RecordType {
    bool isDefined = false; ///< in the header; without that, records have neither position nor time
    /// CRS A and B, null for one that the header doesn't define.
    std::array<const CRSSummary *, 2> crs{};
    /// Which of them, 0 or 1, has the grid position and which latitude and longitude; -1 for none.
    int projected = -1;
    int geographic = -1;
    TRSSummary timeSystem;

    /// One of the record's additional data fields.
    struct Extension {
        int index = -1; ///< among the values of the field; -1 when the records have none
        int number = 0; ///< the first one that its definition lists: the CRS of a depth
    };
    Extension waterDepth;
    Extension pointDepth;
    Extension tide;
};

/// The answers to the numbers by which data lines refer to the header, worked out once.
class P111RefCache {
  public:
    P111RefCache(const Px11Header &header, PxRecordsVariantData &dataTypes, Px11Revision revision);
    P111RefCache(const P111RefCache &) = delete;
    P111RefCache &operator=(const P111RefCache &) = delete;

    /// Null for a number that the header doesn't define, as is `FindObject`.
    const CRSSummary *FindCRS(int number) const;
    /// The one that grid positions are in; null for a header without one.
    const CRSSummary *GridCRS() const;
    const std::vector<ObjectSummary> &Objects() const { return objects_; }
    const ObjectSummary *FindObject(int reference) const;
    /// One that isn't defined for such a number.
    const P111RecordType &PositionType(int number) const { return Find(positionTypes_, number); }
    const P111RecordType &ReceiverType(int number) const { return Find(receiverTypes_, number); }

  private:
    static const P111RecordType &Find(const std::map<int, P111RecordType> &types, int number);
    P111RecordType MakeRecordType(int crsA, int crsB, int timeSystem) const;

    std::map<int, CRSSummary> crss_;
    std::map<int, TRSSummary> timeSystems_;
    std::vector<ObjectSummary> objects_;
    std::map<int, std::size_t> objectIndexes_;
    std::map<int, P111RecordType> positionTypes_;
    std::map<int, P111RecordType> receiverTypes_;
};

} // namespace Domain
