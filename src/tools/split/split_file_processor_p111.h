#pragma once

#include "tools/split/split_file_processor_p1.h"

namespace Domain {

/// Cuts P1/11 files. The first receiver of an R1 line has more fields than the others: one that takes this place in a
/// cut line gets its latitude and longitude, where the header tells how to compute them.
class SplitFileProcessorP111 final : public SplitFileProcessorP1 {
  public:
    explicit SplitFileProcessorP111(SplitJob job);
    ~SplitFileProcessorP111() override;

  protected:
    void TakeLaterHeader(const std::vector<P1HeaderRecord> &header) override;
    bool MayLackRecords(std::size_t count) const override { return count == 0; }
    void FindReceivers(std::string_view line, std::span<const P1Record> records,
                       std::vector<Receiver> &receivers) const override;
    std::string CutLine(std::string_view line, const std::vector<Receiver> &receivers, Sides side) override;

  private:
    class BaseCoordinates;

    /// The fields of a further receiver as those of a first one.
    std::string AsFirstReceiver(std::string_view line, const Receiver &receiver);

    std::unique_ptr<BaseCoordinates> baseCoordinates_; ///< made when it is needed
};

} // namespace Domain
