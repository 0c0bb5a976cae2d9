/*
 * Supplies units, parameter values, methods and a complete projected CRS as plain objects, linked
 * by pointers in place of database lookups. Unit makes the shared units, Value ties a number to
 * one of them, and Method lists the parameters a method takes. Lambert93 joins such pieces into
 * one graph, from ellipsoid to projected CRS. Nothing here owns what it points to, so units and
 * members must outlive the objects that refer to them.
 */
#pragma once

#include "epsg/entities/epsg_entities.h"

#include <memory>
#include <string>
#include <utility>
#include <vector>

// Entities without a database, for tests of what they compute.
namespace Samples {

using namespace Domain::EPSG;

constexpr double Pi = 3.14159265358979; // as the dataset has it

// The size in the target unit is factorB / factorC. Both stay 0 for a unit whose values cannot be
// converted by one factor, such as the sexagesimal ones below.
inline UOM Unit(int code, std::string name, UOMType type, int target = 0, double factorB = 0, double factorC = 0) {
    UOM unit;
    unit.GetRow() = {code, std::move(name), type, target, factorB, factorC};
    return unit;
}

// The units are variables rather than constants because Value takes a non-const reference and
// stores its address. All tests in a program share them, so a test that changed one would affect
// the others.
inline UOM Metre = Unit(9001, "metre", UOMType::Length, 9001, 1, 1);
inline UOM Kilometre = Unit(9036, "kilometre", UOMType::Length, 9001, 1000, 1);
inline UOM Foot = Unit(9002, "foot", UOMType::Length, 9001, 0.3048, 1);
// 12 / 39.37 is about 0.3048006 m, against exactly 0.3048 m for the foot above.
inline UOM SurveyFoot = Unit(9003, "US survey foot", UOMType::Length, 9001, 12, 39.37);
inline UOM Degree = Unit(9102, "degree", UOMType::Angle, 9101, Pi, 180);
inline UOM Grad = Unit(9105, "grad", UOMType::Angle, 9101, Pi, 200);
// Half a circle has 180 * 3600 = 648000 arc-seconds, and a thousand times as many
// milliarc-seconds.
inline UOM ArcSecond = Unit(9104, "arc-second", UOMType::Angle, 9101, Pi, 648000);
inline UOM MilliarcSecond = Unit(1031, "milliarc-second", UOMType::Angle, 9101, Pi, 648000000);
inline UOM DMSH = Unit(9108, "degree minute second hemisphere", UOMType::Angle, 9102);
inline UOM SexagesimalDMS = Unit(9110, "sexagesimal DMS", UOMType::Angle, 9102);
inline UOM Unity = Unit(9201, "unity", UOMType::Scale, 9201, 1, 1);
inline UOM PartsPerBillion = Unit(1028, "parts per billion", UOMType::Scale, 9201, 1, 1e9);

// The result keeps a pointer to the unit, so a unit local to a test must live as long as the
// value. The non-const reference also stops a temporary from being passed.
inline CoordOpParmVal Value(int parameterCode, double value, UOM &unit) {
    CoordOpParmVal result;
    result.code = parameterCode;
    result.value = value;
    result.uomCode = unit.code;
    result.uom = &unit;
    return result;
}

// A method that takes the parameters of these codes, named as the dataset names them.
inline CoordOpMethod Method(int code, std::string name, const std::vector<int> &parameterCodes) {
    CoordOpMethod method;
    method.code = code;
    method.name = std::move(name);
    method.reversible = true;
    for (const int parameterCode : parameterCodes) {
        CoordOpParm &parameter = method.parameters.emplace_back();
        parameter.code = parameterCode;
        parameter.name = ParameterNameFromCode(parameterCode);
    }
    return method;
}

// RGF93 / Lambert-93, whose angles the dataset gives in sexagesimal degrees.
struct Lambert93 {
    Ellipsoid grs80;
    PrimeMeridian greenwich;
    Datum rgf93;
    CoordRefSys rgf93Geographic;
    // The codes stand in the same order as the values given to the projection in the constructor.
    CoordOpMethod method = Method(9802, "Lambert Conic Conformal (2SP)", {8821, 8822, 8823, 8824, 8826, 8827});
    CoordOp projection;
    CoordAxisName easting;
    CoordAxis axis;
    CoordSys coordSys;
    CoordRefSys crs;

    Lambert93() {
        grs80.GetRow() = {7019, "GRS 1980", 6378137, 9001, 298.257222101, 0, true};
        grs80.uom = &Metre;
        greenwich.GetRow() = {8901, "Greenwich", 0, 9102};
        greenwich.uom = &Degree;
        rgf93.code = 6171;
        rgf93.name = "Reseau Geodesique Francais 1993";
        rgf93.ellipsoid = &grs80;
        // From here on the links go from datum to base CRS to projected CRS, each to a member of
        // this same object.
        rgf93.primeMeridian = &greenwich;
        rgf93Geographic.code = 4171;
        rgf93Geographic.name = "RGF93";
        rgf93Geographic.kind = CRSKind::Geographic2D;
        rgf93Geographic.datum = &rgf93;
        projection.code = 18085;
        projection.name = "Lambert-93";
        projection.method = &method;
        // Sexagesimal values carry the minutes as decimals: 46.3 means 46°30', which is 46.5
        // degrees, not 46.3. The standard parallels 49 and 44 are whole degrees and read the same
        // either way.
        projection.parmValues = {Value(8821, 46.3, SexagesimalDMS), Value(8822, 3, SexagesimalDMS),
                                 Value(8823, 49, SexagesimalDMS),   Value(8824, 44, SexagesimalDMS),
                                 Value(8826, 700000, Metre),        Value(8827, 6600000, Metre)};
        easting.name = "Easting";
        axis.axisName = &easting;
        axis.orientation = "east";
        axis.abbreviation = "X";
        axis.uom = &Metre;
        coordSys.code = 4499;
        coordSys.dimension = 2;
        // The dimension is 2, but only the first axis is linked. It carries the unit of the grid.
        coordSys.axis1 = &axis;
        crs.code = 2154;
        crs.name = "RGF93 / Lambert-93";
        crs.kind = CRSKind::Projected;
        crs.baseCRS = &rgf93Geographic;
        crs.coordSys = &coordSys;
        crs.projection = &projection;
    }
    // A copy would still point to the members of the object it was copied from, and would dangle
    // once that one is gone.
    Lambert93(const Lambert93 &) = delete;
};

} // namespace Samples
