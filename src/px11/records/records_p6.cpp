/*
 * Makes the records for every format that `CreateRecord` doesn't handle as 0, 1 or 2; a type not
 * listed gives null.
 */
#include "px11/checks/checks_p6.h"
#include "px11/records/record_makers.h"

namespace Domain {

std::unique_ptr<PxRecord> MakeP6Record(Px11::RecordType type, const Px11::SharedText &line, int lineNumber) {
    return MakeOneOf<PxRecord_C6, PxRecord_H6000, PxRecord_H6010, PxRecord_H6020, PxRecord_H6100, PxRecord_H6200,
                     PxRecord_H6300, PxRecord_B6, PxRecord_M6>(type, line, lineNumber);
}

} // namespace Domain
