#pragma once

#include "epsg/entities/geodesics.h"
#include "epsg/transformations/coordinate_transformation.h"

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace Domain::EPSG {

class Projection;

/// Converts points from any CRS to any other: geographic, projected, compound or a seismic bin grid. The way there is
/// planned once, from the operations that the caller offers: the fewest steps, and among equals the earliest in the
/// list.
///
///     const CustomConcatenatedOperation chain(operations, source, target, dataFolder);
///     if (chain.HasError()) ... chain.GetErrorText()
///     chain.TransformAll(eastings, northings);
///
/// Angles are radians, heights metres, grid coordinates in the unit of their CRS. A chain copies all it needs and may
/// outlive operations and CRSs. To copy a chain costs next to nothing.
class CustomConcatenatedOperation {
  public:
    /// `viaWGS84` is for two CRSs with the same base: it asks for the way to WGS 84 and back by exactly two operations.
    CustomConcatenatedOperation(const std::vector<CoordOp *> &operations, const CoordRefSys *sourceCRS,
                                const CoordRefSys *targetCRS, const std::string &dataFolder, bool viaWGS84 = false);
    ~CustomConcatenatedOperation();
    CustomConcatenatedOperation(const CustomConcatenatedOperation &) = default;
    CustomConcatenatedOperation &operator=(const CustomConcatenatedOperation &) = delete;

    /// Many points in place, the fastest way, from any thread. Coordinates of the source CRS become those of the target
    /// CRS: latitude and longitude, easting and northing, or I and J. Heights may be left out and count as 0. All
    /// values of a point that can't be converted become NaN. Returns how many points were converted.
    std::size_t TransformAll(std::span<double> first, std::span<double> second, std::span<double> heights = {}) const;
    /// The same, and the points on the base geographic CRS of the target; these mean nothing where a point fails.
    std::size_t TransformAll(std::span<double> first, std::span<double> second, std::span<double> heights,
                             std::span<double> latitudes, std::span<double> longitudes) const;

    /// Single points, of one thread. Of a projected CRS, easting and northing are read and written, of all others
    /// latitude and longitude, which hold I and J of a bin grid. With a projected target, latitude and longitude tell
    /// the point on its base CRS. False records an error and leaves the values alone.
    bool Transform(double &latitude, double &longitude);
    bool TransformEx(double &latitude, double &longitude, double &easting, double &northing);
    /// The height becomes 0 when one of the CRSs is a compound one.
    bool TransformWithHeight(double &latitude, double &longitude, double &height, double &easting, double &northing);
    /// Also for geocentric CRSs, which are read from and written to x, y and z. Easting and northing are x and y here.
    bool TransformToGeocentric(double &latitude, double &longitude, double &height, double &x, double &y, double &z);

    /// When the coordinates were measured, a decimal year. Until it is set, the epoch of the parameters is assumed.
    void SetCoordinateEpoch(double decimalYear) { MoveToEpoch(steps_, decimalYear); }
    /// None when time makes no difference.
    std::optional<double> GetParameterEpoch() const { return FindParameterEpoch(steps_); }

    /// Set when planning failed, which is final, and by each single point that couldn't be converted.
    bool HasError() const { return hasError_; }
    const std::string &GetErrorText() const { return errorText_; }
    void SetError(std::string text);
    void ClearError();

    /// The steps between the two datums; those of a concatenated operation follow it.
    const std::vector<TransformationSummary> &GetTransformationSummaries() const { return summaries_; }

  private:
    /// What leads from one of the two CRSs to its base geographic CRS, or back on the target's side.
    struct Side {
        std::shared_ptr<const CoordinateTransformation> binGrid; ///< between a bin grid and its projected CRS
        std::shared_ptr<const Projection> projection;
        std::optional<GeocentricFrame> geocentric; ///< only of a geocentric CRS
    };

    void Plan(const std::vector<CoordOp *> &operations, const CoordRefSys *sourceCRS, const CoordRefSys *targetCRS,
              const std::string &dataFolder, bool viaWGS84);
    /// What becomes of a height: a missing one stays missing, and those of compound CRSs aren't converted.
    double ConvertedHeight(double height, double newHeight) const;

    Side source_;
    TransformationSteps steps_;
    Side target_;
    std::vector<TransformationSummary> summaries_;
    bool isPlanned_ = false;
    bool hasCompound_ = false;
    bool readsGrid_ = false; ///< the source CRS is projected
    bool hasError_ = false;
    std::string errorText_;
};

} // namespace Domain::EPSG
