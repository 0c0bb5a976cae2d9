#pragma once

#include "epsg/entities/geodesics.h"

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace Domain::EPSG {

/// A stored coordinate operation in one of its two directions, ready to convert any number of points from any thread.
///
///     std::string errorText;
///     const auto toWGS84 = CreateCoordinateTransformation(operation, false, errorText, dataFolder);
///     if (toWGS84 && toWGS84->TransformLatLon(latitude, longitude)) ...
///
/// What converts a point answers false when the point can't be converted, and leaves its values alone. A transformation
/// copies all it needs and may outlive the operation.
class CoordinateTransformation {
  public:
    virtual ~CoordinateTransformation() = default;
    CoordinateTransformation &operator=(const CoordinateTransformation &) = delete;

    /// Between any two CRSs: a point of a geocentric CRS is read from and written to x, y and z.
    bool TransformNoThrow(double &latitude, double &longitude, double &height, double &x, double &y, double &z) const;
    /// At height 0. Of a geocentric CRS, as in the next function, these are the coordinates on its ellipsoid.
    bool TransformLatLon(double &latitude, double &longitude) const;
    /// Many points in place, the fastest way. All values of a point that can't be converted become NaN.
    void TransformLatLon(std::span<double> latitudes, std::span<double> longitudes, std::span<double> heights) const;

    /// The epoch of time-dependent parameters, a decimal year: the coordinates are taken as measured then. None when
    /// time makes no difference.
    virtual std::optional<double> GetParameterEpoch() const { return {}; }
    /// The same transformation for coordinates that were measured at another time; null when that makes no difference.
    virtual std::unique_ptr<CoordinateTransformation> AtEpoch(double /*decimalYear*/) const { return nullptr; }

    /// Values as stored. The units belong to the operation's database.
    const std::vector<ParmDetail> &GetParmDetails() const { return parmDetails_; }

  protected:
    CoordinateTransformation() = default;
    CoordinateTransformation(const CoordinateTransformation &) = default;

    /// See `TransformLatLon`.
    virtual void TransformAll(std::span<double> latitudes, std::span<double> longitudes,
                              std::span<double> heights) const = 0;

  private:
    friend std::unique_ptr<CoordinateTransformation> CreateCoordinateTransformation(const CoordOp *operation,
                                                                                    bool inverse,
                                                                                    std::string &errorText,
                                                                                    const std::string &dataFolder);

    std::vector<ParmDetail> parmDetails_;
    /// Only of geocentric CRSs.
    std::optional<GeocentricFrame> geocentricInput_;
    std::optional<GeocentricFrame> geocentricOutput_;
};

/// They run one after the other. Copies share them.
using TransformationSteps = std::vector<std::shared_ptr<const CoordinateTransformation>>;

/// Of the first step that has one.
std::optional<double> FindParameterEpoch(const TransformationSteps &steps);
/// False when that makes no difference to any step.
bool MoveToEpoch(TransformationSteps &steps, double decimalYear);

/// From the operation's source CRS to its target CRS, or back when `inverse`. Grid files are looked for in the data
/// folder. Null with a text when the operation lacks something or its method isn't supported.
std::unique_ptr<CoordinateTransformation> CreateCoordinateTransformation(const CoordOp *operation, bool inverse,
                                                                         std::string &errorText,
                                                                         const std::string &dataFolder);

} // namespace Domain::EPSG
