#pragma once

#include "tools/split/split_file_processor_p1.h"

namespace Domain {

/// Cuts P1/90 files. In an R line that is cut the groups of a side move to the left.
class SplitFileProcessorP190 final : public SplitFileProcessorP1 {
  public:
    using SplitFileProcessorP1::SplitFileProcessorP1;

  protected:
    bool MayLackRecords(std::size_t count) const override;
    void FindReceivers(std::string_view line, std::span<const P1Record> records,
                       std::vector<Receiver> &receivers) const override;
    std::string CutLine(std::string_view line, const std::vector<Receiver> &receivers, Sides side) override;
};

} // namespace Domain
