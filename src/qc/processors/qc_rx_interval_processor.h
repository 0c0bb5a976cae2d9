#pragma once

#include "qc/run/qc_processor.h"

#include <vector>

namespace Domain {

/// Measures at every shot the distances between neighbouring receivers, on the grid, and fails a line with any that is
/// too far from the nominal interval, or that no shot gives. The neighbours are those of the first shots together.
/// Where a shot lacks a receiver, the interval before it reaches to the next one, and its own has no value. A streamer
/// with a single receiver has no interval: a warning and the report name it.
class QCRxIntervalProcessor final : public QCProcessor {
  public:
    explicit QCRxIntervalProcessor(QCProcessData &processData) : QCProcessor(QCType::ReceiverInterval, processData) {}

    QCStatus Finalise(IP1Reader &reader) override;
    void WriteOutputs() override;

  private:
    /// A receiver that takes part, in the order of the layout.
    struct Link {
        std::size_t slot = 0;
        int item = -1; ///< the interval that begins here; none at the end of a streamer
    };
    struct Extreme {
        double distance = NoValue;
        int sp = -1; ///< at which it was first reached
    };

    bool Initialise(IP1Reader &reader) override;
    void BuildIntervals();
    void ProcessShot(int shotIndex, const QCShot &shot) override;
    void AddDistance(int item, double distance, int sp);
    QCFileWriter MakeCsv() const;
    void WriteReport(App::ReportWriter &writer) const;

    RxIntervalResults results_;
    std::vector<Link> links_;
    std::vector<std::string> unmeasured_; ///< names of intervals
    std::vector<std::string> singles_;    ///< receivers that are alone on their streamers
    double lowerLimit_ = 0;
    double upperLimit_ = 0;
    Extreme shortest_;
    Extreme longest_;
};

} // namespace Domain
