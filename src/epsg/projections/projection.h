#pragma once

#include "epsg/entities/epsg_entities.h"

#include <map>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace Domain::EPSG {

struct GeographicPoint {
    double latitude = 0;  ///< radians
    double longitude = 0; ///< radians from the prime meridian of the base CRS
};

struct GridPoint {
    double easting = 0;
    double northing = 0;
};

/// The point that a projection is built around, and the false coordinates of its grid.
struct ProjectionOrigin {
    double latitude = 0;  ///< radians
    double longitude = 0; ///< radians
    double easting = 0;   ///< metres
    double northing = 0;  ///< metres
};

/// How the grid lies at a point.
struct GridFactors {
    double convergence = 0; ///< radians, positive west of the central meridian in the northern hemisphere
    double pointScale = 1;
};

/// The map projection of a projected CRS, ready to convert any number of points from any thread.
///
///     std::string errorText;
///     const auto projection = CreateProjection(crs, errorText);
///     if (projection && projection->GeographicToGrid(latitude, longitude, easting, northing)) ...
///
/// Angles are radians. Grid coordinates are in the unit of the CRS's first axis where a name says "Grid", and metres
/// everywhere else. What converts a point answers false when the point can't be converted, and leaves the results
/// alone. A projection copies all it needs and may outlive the CRS.
class Projection {
  public:
    virtual ~Projection() = default;
    Projection(const Projection &) = delete;
    Projection &operator=(const Projection &) = delete;

    virtual std::string GetMethodName() const = 0;
    double GetOriginLatitude() const { return origin_.latitude; }
    double GetOriginLongitude() const { return origin_.longitude; }

    bool GeographicToGrid(double latitude, double longitude, double &easting, double &northing) const;
    bool GeographicToGridEx(double latitude, double longitude, double &easting, double &northing, double &convergence,
                            double &pointScale) const;
    bool GridToGeographic(double easting, double northing, double &latitude, double &longitude) const;

    /// Many points in place, the fastest way: eastings take the place of latitudes, northings that of longitudes. Both
    /// values of a point that can't be converted become NaN, and so do those of a point that comes with a NaN.
    void GeographicToGrid(std::span<double> latitudes, std::span<double> longitudes) const;
    void GridToGeographic(std::span<double> eastings, std::span<double> northings) const;

    bool ForwardNoThrow(double latitude, double longitude, double &easting, double &northing) const;
    bool ForwardNoThrow(double latitude, double longitude, double &easting, double &northing, double &convergence,
                        double &pointScale) const;
    bool InverseNoThrow(double easting, double northing, double &latitude, double &longitude) const;

    virtual bool PointScaleAndConvergence(double easting, double northing, double &convergence,
                                          double &pointScale) const;
    /// Grid distance over ellipsoidal distance.
    virtual double LineScaleFactor(double easting1, double northing1, double easting2, double northing2) const;

    /// Where a meridian meets a northing, in the unit of the grid: the latitude holds a first guess.
    bool FindPointOnMeridianAtNorthing(double longitude, double northing, double &latitude, double &easting) const;
    /// Where a parallel meets an easting, in metres: the longitude holds a first guess.
    bool FindPointOnParallelAtEasting(double latitude, double easting, double &longitude, double &northing) const;

    bool HasParameter(int parameterCode) const { return definition_.parameters.contains(parameterCode); }
    /// In the standard unit; 0 when the CRS's conversion has no such parameter.
    double GetParameterValue(int parameterCode) const { return definition_[parameterCode]; }
    /// Values as stored. The units belong to the CRS's database.
    const std::vector<ParmDetail> &GetParmDetails() const { return definition_.parmDetails; }

    /// What a projection is made of.
    struct Definition {
        int methodCode = 0;
        std::map<int, double> parameters; ///< by parameter code, in metres, radians and unity
        std::vector<ParmDetail> parmDetails;
        EllipsoidConstants ellipsoid;
        double metresPerUnit = 1; ///< of the grid coordinates

        /// The parameter of this code, 0 when there is none.
        double operator[](int parameterCode) const;
        ProjectionOrigin GetNaturalOrigin() const;
        ProjectionOrigin GetFalseOrigin() const;
    };

  protected:
    Projection(const Definition &definition, const ProjectionOrigin &origin)
        : origin_(origin), definition_(definition) {}

    /// The formulas, in metres. A point outside their domain gives results that aren't finite.
    virtual GridPoint Forward(GeographicPoint point) const = 0;
    virtual GeographicPoint Inverse(GridPoint point) const = 0;
    virtual GridFactors FactorsAt(GeographicPoint point) const = 0;

    /// Many points in place, see `GeographicToGrid`.
    virtual void ForwardAll(std::span<double> latitudes, std::span<double> longitudes) const = 0;
    virtual void InverseAll(std::span<double> eastings, std::span<double> northings) const = 0;

    double PointScaleAt(GridPoint point) const { return FactorsAt(Inverse(point)).pointScale; }
    /// By Simpson's rule from the point scales at the ends and halfway.
    double SimpsonLineScaleFactor(double easting1, double northing1, double easting2, double northing2) const;

    const EllipsoidConstants &GetEllipsoid() const { return definition_.ellipsoid; }
    double GetMetresPerUnit() const { return definition_.metresPerUnit; }
    double GetUnitsPerMetre() const { return 1 / definition_.metresPerUnit; }

    const ProjectionOrigin origin_;

  private:
    Definition definition_;
};

/// Null with a text when the CRS isn't projected, lacks something, or its method isn't supported.
std::unique_ptr<Projection> CreateProjection(const CoordRefSys *crs, std::string &errorText);

} // namespace Domain::EPSG
