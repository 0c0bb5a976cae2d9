/*
 * Makes a record from the single list here and asks no other maker; a type outside the list gives
 * null.
 */
#include "px11/checks/checks_hc.h"
#include "px11/record_makers.h"

namespace Domain {

std::unique_ptr<PxRecord> MakeCommonRecord(Px11::RecordType type, const Px11::SharedText &line, int lineNumber) {
    return MakeOneOf<PxRecord_IOGP, PxRecord_OGP, PxRecord_HC130, PxRecord_HC140, PxRecord_HC141, PxRecord_HC142,
                     PxRecord_HC144, PxRecord_HC160, PxRecord_HC230>(type, line, lineNumber);
}

} // namespace Domain
