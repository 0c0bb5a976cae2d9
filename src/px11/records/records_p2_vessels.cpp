/*
 * Makes the records from `PxRecord_H2100` to `PxRecord_H2310`. `MakeP2Record` asks this maker
 * first after its own list, and null sends it on to the next one.
 */
#include "px11/checks/checks_p2.h"
#include "px11/records/record_makers.h"

namespace Domain {

std::unique_ptr<PxRecord> MakeP2VesselRecord(Px11::RecordType type, const Px11::SharedText &line, int lineNumber) {
    return MakeOneOf<PxRecord_H2100, PxRecord_H2110, PxRecord_H2111, PxRecord_H2112, PxRecord_H2113, PxRecord_H2114,
                     PxRecord_H2115, PxRecord_H2120, PxRecord_H2130, PxRecord_H2200, PxRecord_H2201, PxRecord_H2210,
                     PxRecord_H2220, PxRecord_H2300, PxRecord_H2310>(type, line, lineNumber);
}

} // namespace Domain
