#pragma once

#include "p1/reader/p1_format_checker.h"

namespace Domain {

/// Checks P1/90 lines column by column. It names the columns of what it finds in the messages of the line's record.
class P190FormatChecker : public P1FormatChecker {
  public:
    using P1FormatChecker::P1FormatChecker;

    void CheckHeaderRecord(P1HeaderRecord &record) override;
    void CheckDataRecord(P1Record &record) override;
    /// Names the mandatory records that the header hasn't.
    std::vector<std::string> GetHeaderMessages(const std::vector<P1HeaderRecord> &header) override;
    void CheckShot(const P1Shot &) override {}
    std::vector<std::string> GetMissingRecordKinds() const override { return {}; }
};

} // namespace Domain
