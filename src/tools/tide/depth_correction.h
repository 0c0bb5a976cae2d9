#pragma once

#include "project/tide_parms.h"

#include <cmath>
#include <optional>

namespace Domain {

/// All arithmetic of the tide tool. The unit is converted first, so tides, draft and datum correction count in the
/// unit of the output. No sign depends on the way that an axis points: the user chooses it with the operation.
class DepthCorrection {
  public:
    explicit DepthCorrection(const TideParms &parms)
        : operation_(parms.tide_operation), usesTide_(parms.apply_tidal_reduction),
          scales_(parms.apply_scale_correction), scale_(parms.scale_correction), draft_(std::abs(parms.draft)),
          datum_(parms.apply_datum_correction ? parms.datum_correction : 0) {}

    /// Both in metres.
    void SetUnits(double input, double output) { unitFactor_ = input / output; }
    bool ChangesUnit() const { return unitFactor_ != 1; }
    bool UsesTide() const { return usesTide_; }
    /// More than a change of the unit.
    bool Corrects() const { return usesTide_ || scales_ || datum_ != 0; }
    bool ReplacesDepth() const { return usesTide_ && operation_ == TideOperation::ReplaceDepth; }
    bool ReplacesTide() const { return usesTide_ && operation_ > TideOperation::ReplaceDepth; }

    double ConvertUnit(double depth) const { return depth * unitFactor_; }
    /// Unless `ReplacesTide`. Without a tide the other corrections are made all the same.
    double CorrectDepth(double depth, std::optional<double> tide) const {
        depth = tide && ReplacesDepth() ? *tide : ConvertUnit(depth);
        if (scales_) { // the transducer's depth isn't measured by sound
            depth = (depth - draft_) * scale_ + draft_;
        }
        depth += datum_;
        if (!tide || ReplacesDepth()) {
            return depth;
        }
        return operation_ == TideOperation::AddToDepth ? depth + *tide : depth - *tide;
    }
    /// When `ReplacesTide`. The recorded tide counts as a reduction, whatever the new one is.
    double ReplaceTideInDepth(double depth, double recordedTide, double tide) const {
        return recordedTide + depth + (operation_ == TideOperation::ReplaceTideByCorrection ? tide : -tide);
    }

  private:
    TideOperation operation_;
    bool usesTide_;
    bool scales_;
    double scale_;
    double draft_;
    double datum_;
    double unitFactor_ = 1;
};

} // namespace Domain
