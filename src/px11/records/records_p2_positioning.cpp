/*
 * Makes the records from `PxRecord_H2500` to `PxRecord_H2662`, as the second maker that
 * `MakeP2Record` asks; null lets it go on to `MakeP2DataRecord`.
 */
#include "px11/checks/checks_p2.h"
#include "px11/records/record_makers.h"

namespace Domain {

std::unique_ptr<PxRecord> MakeP2PositioningRecord(Px11::RecordType type, const Px11::SharedText &line, int lineNumber) {
    return MakeOneOf<PxRecord_H2500, PxRecord_H2510, PxRecord_H2520, PxRecord_H2530, PxRecord_H2540, PxRecord_H2541,
                     PxRecord_H2542, PxRecord_H2543, PxRecord_H2544, PxRecord_H2550, PxRecord_H2600, PxRecord_H2610,
                     PxRecord_H2620, PxRecord_H2650, PxRecord_H2651, PxRecord_H2660, PxRecord_H2661, PxRecord_H2662>(
        type, line, lineNumber);
}

} // namespace Domain
