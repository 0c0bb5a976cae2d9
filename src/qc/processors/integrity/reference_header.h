#pragma once

#include "p1/p1_header_record.h"
#include "project/qc_parms.h"

#include <string>
#include <vector>

namespace Domain {

/// The header that all lines of a project should have, but for what belongs to one line or one file: its waypoints,
/// its date of issue and, unless asked for, comments.
class ReferenceHeader {
  public:
    /// Reads that of the parameters' reference file.
    explicit ReferenceHeader(const QCParms &parms);

    bool IsRead() const { return isRead_; }
    /// As `Utils::CompareTexts` lists them, the reference first; none for an equal header.
    std::vector<std::string> FindDifferences(const std::vector<P1HeaderRecord> &header) const;

  private:
    std::string ComparedText(const std::vector<P1HeaderRecord> &header) const;

    bool withComments_;
    bool isRead_ = false;
    std::string text_;
};

} // namespace Domain
