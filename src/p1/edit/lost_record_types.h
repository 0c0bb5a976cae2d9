#pragma once

#include "p1/p1_header_record.h"

#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Domain {

/// For data lines of P1/11 that get the header of another file. They name their record types by number, and nothing
/// reads the position of a type that the header doesn't define.
class LostRecordTypes {
  public:
    LostRecordTypes() = default;
    LostRecordTypes(const std::vector<P1HeaderRecord> &ownHeader, const std::vector<P1HeaderRecord> &newHeader);

    /// At a line that is written.
    void Follow(std::string_view line);
    /// Names the types that the lines so far have lost; empty when there are none.
    std::string ErrorText() const;

  private:
    /// "P1/S1" or "R1", and the number.
    using RecordType = std::pair<std::string_view, int>;

    static std::set<RecordType> TypesOf(const std::vector<P1HeaderRecord> &header);

    bool isDefined_ = true; ///< each type of the own header is
    std::set<RecordType> ownTypes_;
    std::set<RecordType> newTypes_;
    std::set<RecordType> lostTypes_;
};

} // namespace Domain
