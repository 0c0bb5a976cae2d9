#pragma once

#include "p1/reader/p1_format_checker.h"

#include <string>
#include <vector>

namespace Domain {

/// Checks the header of a P1/11 file as a whole, and notes which of P1, S1 and R1 records the shots have. What is wrong
/// with a single line, the reader finds itself.
class P111FormatChecker : public P1FormatChecker {
  public:
    /// With an empty folder, nothing is compared with the EPSG dataset and no position is converted.
    P111FormatChecker(std::string databasesFolder, const P1FormatCheckParms &parms, Px11Revision revision);

    void CheckHeaderRecord(P1HeaderRecord &) override {}
    void CheckDataRecord(P1Record &) override {}
    /// The integrity report, made anew at each call: a text of several lines for each finding.
    std::vector<std::string> GetHeaderMessages(const std::vector<P1HeaderRecord> &header) override;
    void CheckShot(const P1Shot &shot) override;
    std::vector<std::string> GetMissingRecordKinds() const override { return missingRecordKinds_; }

  private:
    std::string databasesFolder_;
    Px11Revision revision_;
    std::vector<std::string> missingRecordKinds_;
};

} // namespace Domain
