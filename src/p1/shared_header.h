#pragma once

#include "p1/p1_header_record.h"

#include <string>
#include <vector>

namespace Domain {

/// The header of an output that takes the data lines of several P1 files: it comes from the first of them, so the
/// others should define the same. That is what the numbers in data lines stand for: datum, projection and units in
/// P1/90 and SPS; reference systems, objects and record types in P1/11.
class SharedHeader {
  public:
    SharedHeader() = default;
    SharedHeader(DataFormat format, const std::vector<P1HeaderRecord> &first);

    /// A warning for the log when another file of this format defines something else; empty when it doesn't.
    std::string Compare(const std::vector<P1HeaderRecord> &other) const;

  private:
    std::vector<std::string> FindDefinitions(const std::vector<P1HeaderRecord> &header) const;

    DataFormat format_ = DataFormat::None;
    std::vector<std::string> definitions_;
};

} // namespace Domain
