/*
 * Makes the `E2` and `T2` records. It is the last maker that `MakeP2Record` asks, so null from
 * here means that no P2 class fits the type.
 */
#include "px11/checks/checks_t2.h"
#include "px11/records/record_makers.h"

namespace Domain {

std::unique_ptr<PxRecord> MakeP2DataRecord(Px11::RecordType type, const Px11::SharedText &line, int lineNumber) {
    return MakeOneOf<PxRecord_E2100, PxRecord_E2101, PxRecord_T2052, PxRecord_T2110, PxRecord_T2112, PxRecord_T2113,
                     PxRecord_T2114, PxRecord_T2330, PxRecord_T2331, PxRecord_T2540, PxRecord_T2541, PxRecord_T2542,
                     PxRecord_T2550, PxRecord_T2651, PxRecord_T2662>(type, line, lineNumber);
}

} // namespace Domain
