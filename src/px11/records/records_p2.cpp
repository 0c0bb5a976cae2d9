/*
 * Makes the records of format 2 by trying the list here and then up to three further makers, until
 * one returns a record.
 */
#include "px11/checks/checks_p2.h"
#include "px11/records/record_makers.h"

namespace Domain {

std::unique_ptr<PxRecord> MakeP2Record(Px11::RecordType type, const Px11::SharedText &line, int lineNumber) {
    std::unique_ptr<PxRecord> record =
        MakeOneOf<PxRecord_C2, PxRecord_H2000, PxRecord_H2001, PxRecord_H2010, PxRecord_H2011, PxRecord_H2012,
                  PxRecord_H2020, PxRecord_H2021, PxRecord_H2022, PxRecord_H2023, PxRecord_H2024, PxRecord_H2026,
                  PxRecord_H2030, PxRecord_H2031, PxRecord_H2032, PxRecord_H2040, PxRecord_H2041, PxRecord_H2050,
                  PxRecord_H2051, PxRecord_H2052>(type, line, lineNumber);
    for (const auto make : {MakeP2VesselRecord, MakeP2PositioningRecord, MakeP2DataRecord}) {
        // Keeps a later maker from replacing the record: a `PxRecord_H2100` comes from the first
        // maker, and the other two aren't called.
        if (!record) {
            record = make(type, line, lineNumber);
        }
    }
    return record;
}

} // namespace Domain
