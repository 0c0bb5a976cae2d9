/*
 * Builds the record for one line by offering MakeOneOf three candidate classes, P1, R1 and S1.
 */
#include "px11/checks/checks_p1.h"
#include "px11/record_makers.h"

namespace Domain {

std::unique_ptr<PxRecord> MakeP1Record(Px11::RecordType type, const Px11::SharedText &line, int lineNumber) {
    return MakeOneOf<PxRecord_P1, PxRecord_R1, PxRecord_S1>(type, line, lineNumber);
}

} // namespace Domain
