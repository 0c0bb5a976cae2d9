/*
 * Makes the records of format 0 for `CreateRecord`: first from the list here, then through
 * `MakeCRSRecord`, which is asked only when nothing here fits.
 */
#include "px11/checks/checks_hc.h"
#include "px11/records/record_makers.h"

namespace Domain {

std::unique_ptr<PxRecord> MakeCommonRecord(Px11::RecordType type, const Px11::SharedText &line, int lineNumber) {
    std::unique_ptr<PxRecord> record =
        MakeOneOf<PxRecord_IOGP, PxRecord_OGP, PxRecord_CC, PxRecord_CC000, PxRecord_CC100, PxRecord_HC000,
                  PxRecord_HC010, PxRecord_HC020, PxRecord_HC030, PxRecord_HC040, PxRecord_HC050, PxRecord_HC060,
                  PxRecord_HC070, PxRecord_HC080, PxRecord_HC090, PxRecord_HC100, PxRecord_HC110, PxRecord_HC111,
                  PxRecord_HC120, PxRecord_HC121, PxRecord_HC200, PxRecord_HC210, PxRecord_HC211, PxRecord_HC212,
                  PxRecord_HC213, PxRecord_HC220, PxRecord_HC221, PxRecord_HC230, PxRecord_HC231>(type, line,
                                                                                                  lineNumber);
    // Null from both makes the factory fall back to a record of type `Unknown`. The move is needed
    // because a `unique_ptr` can't be copied into the result.
    return record ? std::move(record) : MakeCRSRecord(type, line, lineNumber);
}

} // namespace Domain
