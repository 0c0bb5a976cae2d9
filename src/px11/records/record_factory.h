#pragma once

#include "px11/records/record.h"

#include <memory>
#include <string_view>

namespace Domain {

/// The type of a line in a file of this revision. Comments ("CC") of every form have one type in revisions 1.0 and 1.1.
Px11::RecordType RecordTypeOfLine(std::string_view line, Px11Revision revision);

/// Makes the records of one file. A file begins as revision 1.1, until its identification record tells better.
class PxRecordFactory {
  public:
    explicit PxRecordFactory(Px11Revision revision = Px11Revision::Version11) : revision_(revision) {}

    void SetRevision(Px11Revision revision) { revision_ = revision; }
    /// Parsed, but not checked. Never null: a line that the revision doesn't know becomes a record of type `Unknown`.
    std::unique_ptr<PxRecord> CreateRecord(Px11::SharedText line, int lineNumber, bool full = true) const;

  private:
    Px11Revision revision_;
};

} // namespace Domain
