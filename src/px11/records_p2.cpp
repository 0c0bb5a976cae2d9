/*
 * Provides a record maker that ignores its arguments and always returns null.
 */
#include "px11/record_makers.h"

namespace Domain {

std::unique_ptr<PxRecord> MakeP2Record(Px11::RecordType, const Px11::SharedText &, int) { return nullptr; }

} // namespace Domain
