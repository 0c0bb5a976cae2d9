/*
 * Builds one transformation out of the steps of a concatenated operation and runs them in turn
 * over the same arrays. The constructor checks nesting, presence of steps and gaps first, then
 * creates each step through `CreateCoordinateTransformation`, which may come back here for a step
 * that is concatenated itself. Direction is settled during construction, so running is a plain
 * loop.
 */
#include "epsg/transformations/operation_path.h"
#include "epsg/transformations/transformation_method.h"

#include <algorithm>

namespace Domain::EPSG {

namespace {

/// Steps that are concatenated themselves nest no deeper; a user's data may lead back to where it began.
constexpr int MaxDepth = 5;

// A plain operation has depth 1, a concatenation of plain steps depth 2. The descent ends at level
// 6, which is already more than `MaxDepth`, so steps that lead back to their own operation end in
// an error and not in endless recursion.
int DepthOf(const CoordOp &operation, int level = 1) {
    int depth = level;
    if (level <= MaxDepth && operation.IsConcatenated()) {
        for (const CoordOp *const step : operation.steps) {
            depth = std::max(depth, step ? DepthOf(*step, level + 1) : level);
        }
    }
    return depth;
}

} // namespace

/// Runs the steps of a concatenated operation one after the other.
class Concatenated_CoordinateTransformation final : public CoordinateTransformation {
  public:
    explicit Concatenated_CoordinateTransformation(const TransformationDefinition &definition) {
        const CoordOp &operation = definition.operation;
        // Has to come before the steps are created, since creating them recurses in the same way.
        if (DepthOf(operation) > MaxDepth) {
            throw TransformationError(operation.name + "\n\nConcatenated operations are nested too deeply");
        }
        if (operation.steps.empty()) {
            throw TransformationError(operation.name + "\n\nConcatenated operation without steps");
        }
        // A copy with other ends has new ones on purpose.
        if (const std::string gap = operation.inverseSteps.empty() ? FindGap(operation) : ""; !gap.empty()) {
            throw TransformationError(operation.name + "\n\n" + gap);
        }
        for (const auto &[step, inverse] : GetSteps(operation)) {
            std::string errorText;
            // Two inversions cancel out: a step stored as inverse runs forwards when the whole
            // operation is inverted.
            steps_.push_back(
                CreateCoordinateTransformation(step, definition.inverse != inverse, errorText, definition.dataFolder));
            if (!steps_.back()) {
                throw TransformationError("Unable to create step " + std::to_string(steps_.size()) +
                                          " for concatenated operation " + operation.name + "\n\n" + errorText);
            }
        }
        // The steps already have their inverted directions, so only the order is left: A, B
        // becomes B, A. Doing it last keeps the step numbers in error texts in stored order.
        if (definition.inverse) {
            std::ranges::reverse(steps_);
        }
    }

    std::optional<double> GetParameterEpoch() const override { return FindParameterEpoch(steps_); }

    // The copy shares its steps with this object; `MoveToEpoch` replaces pointers in the copy
    // only.
    std::unique_ptr<CoordinateTransformation> AtEpoch(double decimalYear) const override {
        auto dated = std::make_unique<Concatenated_CoordinateTransformation>(*this);
        return MoveToEpoch(dated->steps_, decimalYear) ? std::move(dated) : nullptr;
    }

  protected:
    void TransformAll(std::span<double> latitudes, std::span<double> longitudes,
                      std::span<double> heights) const override {
        for (const auto &step : steps_) {
            step->TransformLatLon(latitudes, longitudes, heights);
        }
    }

  private:
    TransformationSteps steps_; ///< in the order in which they are run
};

std::unique_ptr<CoordinateTransformation>
MakeConcatenated_CoordinateTransformation(const TransformationDefinition &definition) {
    return std::make_unique<Concatenated_CoordinateTransformation>(definition);
}

} // namespace Domain::EPSG
