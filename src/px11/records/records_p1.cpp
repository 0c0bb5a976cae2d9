/*
 * Makes the record for a type of format 1, or returns null when none of the listed classes has
 * that type.
 */
#include "px11/checks/checks_p1.h"
#include "px11/records/record_makers.h"

namespace Domain {

std::unique_ptr<PxRecord> MakeP1Record(Px11::RecordType type, const Px11::SharedText &line, int lineNumber) {
    // The comparisons stop at the first match: for the type of `PxRecord_H1000` the second one
    // makes the record and the rest are skipped.
    return MakeOneOf<PxRecord_C1, PxRecord_H1000, PxRecord_H1010, PxRecord_H1020, PxRecord_H1100, PxRecord_H1101,
                     PxRecord_H1200, PxRecord_H1201, PxRecord_H1220, PxRecord_H1300, PxRecord_H1400, PxRecord_H1401,
                     PxRecord_H1410, PxRecord_H1500, PxRecord_H1501, PxRecord_H1600, PxRecord_A1, PxRecord_D1,
                     PxRecord_K10, PxRecord_K11, PxRecord_M1, PxRecord_N10, PxRecord_N11, PxRecord_N12, PxRecord_N13,
                     PxRecord_N14, PxRecord_N15, PxRecord_N16, PxRecord_P1, PxRecord_R1, PxRecord_S1, PxRecord_X10,
                     PxRecord_X11>(type, line, lineNumber);
}

} // namespace Domain
