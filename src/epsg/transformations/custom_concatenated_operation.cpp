/*
 * Plans the way between two CRSs and converts points along it, singly or in blocks. The
 * constructor plans once and stores up to five stages that run in fixed order: source bin grid to
 * projected CRS, projected to geographic, the datum steps, geographic to projected, and projected
 * to target bin grid. A stage that isn't needed stays empty and is skipped. A failed plan leaves
 * an error text and `isPlanned_` false, which both ways of converting test before they trust the
 * stages. Single points report errors through the same text, while blocks mark failed points with
 * NaN.
 */
#include "epsg/transformations/custom_concatenated_operation.h"

#include "epsg/projections/projection.h"
#include "epsg/transformations/coordinate_transformation.h"
#include "epsg/transformations/operation_path.h"
#include "foundation/app_constants.h"

#include <algorithm>
#include <array>
#include <cassert>
#include <cmath>
#include <limits>
#include <stdexcept>

namespace Domain::EPSG {

namespace {

constexpr char TransformationFailed[] = "Unable to compute coordinate transformation";
constexpr char InverseProjectionFailed[] = "Unable to compute projection from grid to geog coordinates";
constexpr char ForwardProjectionFailed[] = "Unable to compute projection from geog to grid coordinates";

constexpr double NoNumber = std::numeric_limits<double>::quiet_NaN();

// The null marker is an ordinary number, so it must not enter the formulas as a height.
double HeightOrZero(double height) { return height == App::NullValue ? 0 : height; }

/// Why there is no way between two CRSs, for the user.
class PlanningError : public std::runtime_error {
  public:
    using std::runtime_error::runtime_error;
};

/// One of the two CRSs during planning.
struct PlannedCRS {
    std::string label; ///< "source CRS 4230"
    const CoordRefSys *crs = nullptr;
    const CoordRefSys *projected = nullptr; ///< the CRS itself, or the one that a bin grid is laid out on
    std::optional<OperationStep> binGrid;   ///< from the bin grid

    // Reduces a compound CRS to its horizontal part and finds the projected CRS behind it, if
    // there is one. Throws a `PlanningError` when the way to a geographic CRS would be missing.
    PlannedCRS(const char *role, const CoordRefSys *given, const std::vector<CoordOp *> &operations)
        : label(std::string(role) + " CRS " + given->GetCodeText()),
          crs(given->IsCompound() ? given->horizontalCRS : given) {
        if (given->IsProjected() && !given->GetBaseGeographicCRS()) {
            throw PlanningError("Invalid " + label);
        }
        if (!crs) {
            throw PlanningError("Invalid " + label + ", invalid compound horizontal component");
        }
        projected = crs->IsProjected() ? crs : nullptr;
        if (crs->IsEngineering()) {
            binGrid = FindBinGridOperation(operations, crs->code);
            // The projected CRS is at the far end of the step that leads away from the bin grid.
            // If the operation is stored from projected CRS to bin grid, that step is inverse, so
            // the far end is the operation's source.
            projected = !binGrid           ? nullptr
                        : binGrid->inverse ? binGrid->operation->sourceCRS
                                           : binGrid->operation->targetCRS;
            if (!projected) {
                throw PlanningError("Unable to find projected CRS for bin grid transformation for " + label);
            }
        }
    }

    // Null when the projected CRS has no base; the planner turns that into code 0.
    const CoordRefSys *GetGeographic() const { return projected ? projected->GetBaseGeographicCRS() : crs; }

    // Null means that no projection is needed. One that is needed but can't be created throws.
    std::unique_ptr<Projection> MakeProjection() const {
        if (!projected) {
            return nullptr;
        }
        std::string errorText;
        auto projection = CreateProjection(projected, errorText);
        if (!projection) {
            throw PlanningError("Unable to create projection " + (binGrid ? "" : "for " + label) + ": " + errorText);
        }
        return projection;
    }
};

// Turns the error text into an exception, so that planning stops at the first step that can't be
// created.
std::unique_ptr<CoordinateTransformation> MakeTransformation(const OperationStep &step, const std::string &dataFolder) {
    std::string errorText;
    auto transformation = CreateCoordinateTransformation(step.operation, step.inverse, errorText, dataFolder);
    if (!transformation) {
        throw PlanningError(errorText);
    }
    return transformation;
}

} // namespace

CustomConcatenatedOperation::CustomConcatenatedOperation(const std::vector<CoordOp *> &operations,
                                                         const CoordRefSys *sourceCRS, const CoordRefSys *targetCRS,
                                                         const std::string &dataFolder, bool viaWGS84) {
    // A planning error doesn't leave the constructor; it is kept as the object's error text.
    // Members filled before the failure stay, but `isPlanned_` remains false.
    try {
        Plan(operations, sourceCRS, targetCRS, dataFolder, viaWGS84);
        isPlanned_ = true;
    } catch (const PlanningError &error) {
        SetError(error.what());
    }
}

CustomConcatenatedOperation::~CustomConcatenatedOperation() = default;

void CustomConcatenatedOperation::Plan(const std::vector<CoordOp *> &operations, const CoordRefSys *sourceCRS,
                                       const CoordRefSys *targetCRS, const std::string &dataFolder, bool viaWGS84) {
    if (!sourceCRS || !targetCRS) {
        throw PlanningError("Invalid source or target CRS");
    }
    const PlannedCRS source("source", sourceCRS, operations);
    const PlannedCRS target("target", targetCRS, operations);
    hasCompound_ = sourceCRS->IsCompound() || targetCRS->IsCompound();
    // Tells later which pair of arguments holds a single input point. A bin grid isn't projected,
    // so its coordinates come in as latitude and longitude.
    readsGrid_ = source.crs->IsProjected();
    if (source.binGrid) {
        source_.binGrid = MakeTransformation(*source.binGrid, dataFolder);
    }
    if (target.binGrid) {
        // The step was found as leading from the bin grid; here the way goes to it, so the
        // direction is flipped.
        target_.binGrid = MakeTransformation({target.binGrid->operation, !target.binGrid->inverse}, dataFolder);
    }
    // With both sides on the same projected CRS the way neither needs projections nor datum steps.
    // Two bin grids on that CRS are simply run one after the other. The plan counts as complete.
    if ((source.binGrid || target.binGrid) && source.projected && target.projected &&
        source.projected->code == target.projected->code) {
        return; // the bin grid is laid out on the other CRS
    }
    source_.projection = source.MakeProjection();
    target_.projection = target.MakeProjection();

    // The frames serve only `TransformToGeocentric`; the other functions take a geocentric CRS by
    // its latitude and longitude.
    if (source.crs->IsGeocentric()) {
        source_.geocentric = GetGeocentricFrame(source.crs->datum);
    }
    if (target.crs->IsGeocentric()) {
        target_.geocentric = GetGeocentricFrame(target.crs->datum);
    }

    const CoordRefSys *const sourceBase = source.GetGeographic();
    const CoordRefSys *const targetBase = target.GetGeographic();
    // Code 0 stands for no geographic CRS.
    const int from = sourceBase ? sourceBase->code : 0;
    const int to = targetBase ? targetBase->code : 0;
    OperationPath path;
    // Equal codes need no datum steps. Two codes of 0 without a projected CRS don't prove that the
    // CRSs are the same, so they take this branch and are refused.
    if (from != to || (from == 0 && !source.projected && !target.projected)) {
        const auto found =
            from == 0 || to == 0 ? std::nullopt : FindOperationPath(operations, *sourceBase, *targetBase);
        if (!found) {
            throw PlanningError("Unable to find operations to convert between " + source.label + " and " +
                                target.label);
        }
        // Reached only when both sides have the same geographic CRS; between different ones
        // `viaWGS84` has no effect.
        path = *found;
    } else if (viaWGS84) {
        const auto found = FindWGS84RoundTrip(operations, from);
        if (!found) {
            throw PlanningError("Must have exactly two WGS84 operations for " + std::to_string(from));
        }
        path = *found;
    }
    for (const OperationStep &step : path) {
        steps_.push_back(MakeTransformation(step, dataFolder));
        summaries_.push_back(step.operation->GetTransformationSummary());
        // The parts of a concatenated operation follow its own summary, so there may be more
        // summaries than steps: a plain operation and a concatenation of two give 2 steps and 4
        // summaries.
        for (const CoordOp *const part : step.operation->steps) {
            summaries_.push_back(part->GetTransformationSummary());
        }
    }
}

std::size_t CustomConcatenatedOperation::TransformAll(std::span<double> first, std::span<double> second,
                                                      std::span<double> heights) const {
    return TransformAll(first, second, heights, {}, {});
}

// Converts in place and returns the number of points that succeeded. `latitudes` and `longitudes`,
// unless empty, get the geographic coordinates in the target's datum and must have room for as
// many points as `first`; the assertion doesn't cover them.
std::size_t CustomConcatenatedOperation::TransformAll(std::span<double> first, std::span<double> second,
                                                      std::span<double> heights, std::span<double> latitudes,
                                                      std::span<double> longitudes) const {
    assert(first.size() == second.size() && (heights.empty() || heights.size() == first.size()));
    // So many points stay in the processor's cache from the first stage to the last.
    constexpr std::size_t BlockSize = 512;
    std::array<double, BlockSize> blockHeights;
    std::size_t converted = 0;
    // 1300 points run as blocks of 512, 512 and 276.
    for (std::size_t start = 0; start < first.size(); start += BlockSize) {
        const std::size_t count = std::min(BlockSize, first.size() - start);
        const std::span<double> a = first.subspan(start, count);
        const std::span<double> b = second.subspan(start, count);
        const std::span<double> h = std::span(blockHeights).first(count);
        // Heights are worked on in the block's own array, because the caller's may be absent and
        // their old values are needed at the end.
        for (std::size_t i = 0; i < count; ++i) {
            h[i] = heights.empty() ? 0 : HeightOrZero(heights[start + i]);
            // NaN keeps the null marker from being taken for a coordinate. Without a plan this
            // applies to all points, so none is counted as converted.
            if (!isPlanned_ || a[i] == App::NullValue || b[i] == App::NullValue) {
                a[i] = b[i] = NoNumber;
            }
        }
        if (source_.binGrid) {
            source_.binGrid->TransformLatLon(a, b, h);
        }
        if (source_.projection) {
            source_.projection->GridToGeographic(a, b);
        }
        for (const auto &step : steps_) {
            step->TransformLatLon(a, b, h);
        }
        // Has to happen between the datum steps and the target projection, which overwrites the
        // angles with grid coordinates.
        if (!latitudes.empty()) {
            std::ranges::copy(a, latitudes.subspan(start).begin());
            std::ranges::copy(b, longitudes.subspan(start).begin());
        }
        if (target_.projection) {
            target_.projection->GeographicToGrid(a, b);
        }
        if (target_.binGrid) {
            target_.binGrid->TransformLatLon(a, b, h);
        }
        // A point counts only if both coordinates are finite; otherwise both become NaN, so no
        // half result remains.
        for (std::size_t i = 0; i < count; ++i) {
            const bool isConverted = std::isfinite(a[i]) && std::isfinite(b[i]);
            converted += isConverted;
            if (!isConverted) {
                a[i] = b[i] = NoNumber;
            }
            if (!heights.empty()) {
                heights[start + i] = isConverted ? ConvertedHeight(heights[start + i], h[i]) : NoNumber;
            }
        }
    }
    return converted;
}

// The null test comes first, so a missing height stays missing even with a compound CRS, where a
// given height of 100 becomes 0.
double CustomConcatenatedOperation::ConvertedHeight(double height, double newHeight) const {
    return height == App::NullValue ? height : hasCompound_ ? 0 : newHeight;
}

// The grid coordinates start at 0 and their results are dropped.
bool CustomConcatenatedOperation::Transform(double &latitude, double &longitude) {
    double easting = 0;
    double northing = 0;
    return TransformEx(latitude, longitude, easting, northing);
}

// The point is taken at height 0, and the new height is dropped.
bool CustomConcatenatedOperation::TransformEx(double &latitude, double &longitude, double &easting, double &northing) {
    double height = 0;
    return TransformWithHeight(latitude, longitude, height, easting, northing);
}

// Runs the same stages as `TransformAll` on one point, with copies of the arguments, so a failure
// at any stage leaves the caller's values alone.
bool CustomConcatenatedOperation::TransformWithHeight(double &latitude, double &longitude, double &height,
                                                      double &easting, double &northing) {
    const auto fail = [this](const char *text) {
        SetError(text);
        return false;
    };
    if (!isPlanned_) {
        // Keeps the text from planning, which tells more than the general one. The general text is
        // set only after `ClearError` has removed it.
        return hasError_ ? false : fail(TransformationFailed);
    }
    if ((readsGrid_ ? easting : latitude) == App::NullValue || (readsGrid_ ? northing : longitude) == App::NullValue) {
        return fail(TransformationFailed);
    }
    double newLatitude = latitude;
    double newLongitude = longitude;
    double newHeight = HeightOrZero(height);
    double newEasting = easting;
    double newNorthing = northing;
    // All values of a failed point are NaN, so testing the first is enough.
    const auto run = [&newHeight](const CoordinateTransformation &transformation, double &first, double &second) {
        transformation.TransformLatLon({&first, 1}, {&second, 1}, {&newHeight, 1});
        return std::isfinite(first);
    };

    // Bin grid coordinates travel in latitude and longitude. The result goes to easting and
    // northing, where the projection below, or the target bin grid when planning ended early,
    // picks it up.
    if (source_.binGrid) {
        newEasting = latitude;
        newNorthing = longitude;
        if (!run(*source_.binGrid, newEasting, newNorthing)) {
            return fail(TransformationFailed);
        }
    }
    if (source_.projection &&
        !source_.projection->GridToGeographic(newEasting, newNorthing, newLatitude, newLongitude)) {
        return fail(InverseProjectionFailed);
    }
    for (const auto &step : steps_) {
        if (!run(*step, newLatitude, newLongitude)) {
            return fail(TransformationFailed);
        }
    }
    if (target_.projection &&
        !target_.projection->GeographicToGrid(newLatitude, newLongitude, newEasting, newNorthing)) {
        return fail(ForwardProjectionFailed);
    }
    // Easting and northing come from the projection just above or, without one, from the source
    // side.
    if (target_.binGrid) {
        newLatitude = newEasting;
        newLongitude = newNorthing;
        if (!run(*target_.binGrid, newLatitude, newLongitude)) {
            return fail(TransformationFailed);
        }
    }
    // Without a grid on either side, easting and northing get back the values they came with.
    latitude = newLatitude;
    longitude = newLongitude;
    height = ConvertedHeight(height, newHeight);
    easting = newEasting;
    northing = newNorthing;
    return true;
}

// A geocentric source is read from x, y and z, and latitude, longitude and height are then
// ignored. With a geocentric target these three aren't written.
bool CustomConcatenatedOperation::TransformToGeocentric(double &latitude, double &longitude, double &height, double &x,
                                                        double &y, double &z) {
    double newLatitude = latitude;
    double newLongitude = longitude;
    double newHeight = height;
    if (source_.geocentric) {
        GeocentricToGeographic(*source_.geocentric, x, y, z, newLatitude, newLongitude, newHeight);
    }
    // x and y double as easting and northing here, so a projected CRS is read from and written to
    // them. They keep their values on failure.
    if (!TransformWithHeight(newLatitude, newLongitude, newHeight, x, y)) {
        return false;
    }
    if (target_.geocentric) {
        GeographicToGeocentric(*target_.geocentric, newLatitude, newLongitude, newHeight, x, y, z);
    } else {
        latitude = newLatitude;
        longitude = newLongitude;
        height = newHeight;
    }
    return true;
}

// A later success doesn't remove the error; it stays until `ClearError` or the next error.
void CustomConcatenatedOperation::SetError(std::string text) {
    hasError_ = true;
    errorText_ = std::move(text);
}

// Doesn't make up for a failed plan: conversions go on failing.
void CustomConcatenatedOperation::ClearError() {
    hasError_ = false;
    errorText_.clear();
}

} // namespace Domain::EPSG
