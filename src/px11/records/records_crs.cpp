/*
 * Makes the records from `PxRecord_HC130` to `PxRecord_HC191`; for other types it returns null,
 * which `MakeCommonRecord` passes on.
 */
#include "px11/checks/checks_hc.h"
#include "px11/records/record_makers.h"

namespace Domain {

std::unique_ptr<PxRecord> MakeCRSRecord(Px11::RecordType type, const Px11::SharedText &line, int lineNumber) {
    // A class missing from the makers' lists isn't made: its lines become records of type
    // `Unknown` in `CreateRecord`.
    return MakeOneOf<PxRecord_HC130, PxRecord_HC131, PxRecord_HC140, PxRecord_HC141, PxRecord_HC142, PxRecord_HC143,
                     PxRecord_HC144, PxRecord_HC145, PxRecord_HC146, PxRecord_HC147, PxRecord_HC148, PxRecord_HC150,
                     PxRecord_HC151, PxRecord_HC152, PxRecord_HC160, PxRecord_HC161, PxRecord_HC170, PxRecord_HC180,
                     PxRecord_HC181, PxRecord_HC182, PxRecord_HC183, PxRecord_HC184, PxRecord_HC190, PxRecord_HC191>(
        type, line, lineNumber);
}

} // namespace Domain
