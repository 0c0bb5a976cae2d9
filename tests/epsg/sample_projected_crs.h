/*
 * Builds projected CRSs from an ellipsoid row, a method code and a list of parameter numbers,
 * without a database. The rows at the top hold the ellipsoids and DMS turns published angles into
 * degrees. ProjectedCRS links its own members into a chain from ellipsoid to grid, and gives each
 * parameter a unit chosen by its code.
 */
#pragma once

#include "tests/epsg/sample_entities.h"

namespace Samples {

inline UOM ClarkesLink = Unit(9039, "Clarke's link", UOMType::Length, 9001, 0.201166195164, 1);

// The fifth value is the inverse flattening. Where it is 0, as for the two Clarke ellipsoids, the
// semi-minor axis follows and gives the shape instead.
inline constexpr EllipsoidRow GRS80{7019, "", 6378137, 9001, 298.257222101};
inline constexpr EllipsoidRow Airy1830{7001, "", 6377563.396, 9001, 299.3249646};
// The axes are published in Clarke's feet, so both are multiplied by 0.3047972654 to get metres:
// 20926348 feet become about 6378293.645 m.
inline constexpr EllipsoidRow Clarke1858{7007, "", 20926348 * 0.3047972654, 9001, 0, 20855233 * 0.3047972654};
inline constexpr EllipsoidRow Everest1967{7016, "", 6377298.556, 9001, 300.8017};
inline constexpr EllipsoidRow Clarke1866{7008, "", 6378206.4, 9001, 0, 6356583.8};
inline constexpr EllipsoidRow Bessel1841{7004, "", 6377397.155, 9001, 299.1528128};
inline constexpr EllipsoidRow Krassowsky1940{7024, "", 6378245, 9001, 298.3};
inline constexpr EllipsoidRow International1924{7022, "", 6378388, 9001, 297};
inline constexpr EllipsoidRow WGS84{7030, "", 6378137, 9001, 298.257223563};

// Degrees, minutes and seconds as degrees.
constexpr double DMS(double degrees, double minutes, double seconds = 0) {
    // Minutes and seconds are added whatever the sign of the degrees, so a southern or western
    // angle is negated as a whole: -DMS(76, 56) is about -76.93, but DMS(-76, 56) would be about
    // -75.07.
    return degrees + minutes / 60 + seconds / 3600;
}

// A projected CRS on a datum of its own. Parameters are degrees, factors, and lengths in the unit of the grid.
struct ProjectedCRS {
    Ellipsoid ellipsoid;
    PrimeMeridian greenwich;
    Datum datum;
    CoordRefSys base;
    CoordOpMethod method;
    CoordOp conversion;
    CoordAxis axis;
    CoordSys coordSys;
    CoordRefSys crs;

    // The grid unit is kept by address in the axis and in the length parameters, so it must
    // outlive this object.
    ProjectedCRS(const EllipsoidRow &ellipsoidRow, int methodCode,
                 const std::vector<std::pair<int, double>> &parameters, UOM &gridUnit = Metre) {
        ellipsoid.GetRow() = ellipsoidRow;
        ellipsoid.uom = &Metre;
        greenwich.uom = &Degree;
        datum.ellipsoid = &ellipsoid;
        datum.primeMeridian = &greenwich;
        base.kind = CRSKind::Geographic2D;
        base.datum = &datum;
        method.code = methodCode;
        method.name = "method";
        conversion.name = "conversion";
        conversion.method = &method;
        for (const auto &[code, value] : parameters) {
            // A code in neither list is taken as an angle in degrees. A method with another factor
            // or length parameter needs its code added here, or its value would be converted as an
            // angle.
            const bool isFactor =
                code == ParmCode::ScaleFactorAtNaturalOrigin || code == ParmCode::ScaleFactorOnInitialLine;
            const bool isLength = code == ParmCode::FalseEasting || code == ParmCode::FalseNorthing ||
                                  code == ParmCode::EastingAtProjectionCentre ||
                                  code == ParmCode::NorthingAtProjectionCentre ||
                                  code == ParmCode::EastingAtFalseOrigin || code == ParmCode::NorthingAtFalseOrigin;
            conversion.parmValues.push_back(Value(code, value, isFactor ? Unity : isLength ? gridUnit : Degree));
        }
        axis.uom = &gridUnit;
        coordSys.axis1 = &axis;
        crs.code = 33000;
        crs.name = "crs";
        crs.kind = CRSKind::Projected;
        crs.baseCRS = &base;
        crs.coordSys = &coordSys;
        crs.projection = &conversion;
    }
    // The members point to one another, so a copy would refer back to the original.
    ProjectedCRS(const ProjectedCRS &) = delete;
};

} // namespace Samples
