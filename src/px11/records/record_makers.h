#pragma once

#include "px11/records/record.h"

#include <memory>

namespace Domain {

/// The records of one family, made where its entities and checks are known. Null for types of other families.
std::unique_ptr<PxRecord> MakeCommonRecord(Px11::RecordType type, const Px11::SharedText &line, int lineNumber);
std::unique_ptr<PxRecord> MakeP1Record(Px11::RecordType type, const Px11::SharedText &line, int lineNumber);
std::unique_ptr<PxRecord> MakeP2Record(Px11::RecordType type, const Px11::SharedText &line, int lineNumber);
std::unique_ptr<PxRecord> MakeP6Record(Px11::RecordType type, const Px11::SharedText &line, int lineNumber);

/// Parts of families that are too large to compile as one. `MakeCommonRecord` asks the first, `MakeP2Record` the
/// others.
std::unique_ptr<PxRecord> MakeCRSRecord(Px11::RecordType type, const Px11::SharedText &line, int lineNumber);
std::unique_ptr<PxRecord> MakeP2VesselRecord(Px11::RecordType type, const Px11::SharedText &line, int lineNumber);
std::unique_ptr<PxRecord> MakeP2PositioningRecord(Px11::RecordType type, const Px11::SharedText &line, int lineNumber);
std::unique_ptr<PxRecord> MakeP2DataRecord(Px11::RecordType type, const Px11::SharedText &line, int lineNumber);

/// Tries the record classes one by one.
template <class... Records>
std::unique_ptr<PxRecord> MakeOneOf(Px11::RecordType type, const Px11::SharedText &line, int lineNumber) {
    std::unique_ptr<PxRecord> record;
    ((type == Records::RecordType && (record = std::make_unique<Records>(line, lineNumber))) || ...);
    return record;
}

} // namespace Domain
