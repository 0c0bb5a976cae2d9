/*
 * Translates a projection or a datum shift into an EPSG method code with its parameter values. For
 * projections, `MethodOf` picks the method and a table that pairs each parameter code with a
 * member of `projection_struct`; `SourceOf` may then redirect to another member where one was left
 * out. `ConversionOfProjection` and `ValuesOfConversion` walk the same table through the same
 * redirection, so the members reported are those whose values are used. `TransformationOfDatum`
 * works without tables, by shift type, and leaves the direction of the shift to its caller.
 */
#include "epsg/ukooa/ukooa_operations.h"

#include "epsg/transformations/ed87_polynomial.h"
#include "foundation/app_constants.h"
#include "foundation/math/math_utils.h"

#include <cmath>
#include <span>

namespace Domain {

using namespace EPSG;

namespace {

CoordOpParmVal Value(int parameterCode, double value, int uomCode) {
    CoordOpParmVal parmValue;
    parmValue.code = parameterCode;
    parmValue.value = value;
    parmValue.uomCode = uomCode;
    return parmValue;
}

// A file parameter carries a name in place of a number, so value and unit keep their defaults.
CoordOpParmVal File(int parameterCode, const char *name) {
    CoordOpParmVal parmValue;
    parmValue.code = parameterCode;
    parmValue.fileRef = name;
    return parmValue;
}

// Holds a pointer to a member rather than a value, so that the tables can be constant and serve
// any projection.
struct Parameter {
    int code;
    ProjectionValue field;
};
using P = projection_struct;

// The order of a table's rows is the order of the values in the result.
constexpr Parameter NaturalOrigin[] = {{ParmCode::LatitudeOfNaturalOrigin, &P::origin_latitude},
                                       {ParmCode::LongitudeOfNaturalOrigin, &P::origin_longitude},
                                       {ParmCode::FalseEasting, &P::false_easting},
                                       {ParmCode::FalseNorthing, &P::false_northing}};
constexpr Parameter ScaledNaturalOrigin[] = {{ParmCode::LatitudeOfNaturalOrigin, &P::origin_latitude},
                                             {ParmCode::LongitudeOfNaturalOrigin, &P::origin_longitude},
                                             {ParmCode::ScaleFactorAtNaturalOrigin, &P::scale_factor},
                                             {ParmCode::FalseEasting, &P::false_easting},
                                             {ParmCode::FalseNorthing, &P::false_northing}};
// The latitude is read from `angle_1`, the parallel, and only through `SourceOf` from the latitude
// of the origin.
constexpr Parameter LambertOneParallel[] = {{ParmCode::LatitudeOfNaturalOrigin, &P::angle_1},
                                            {ParmCode::LongitudeOfNaturalOrigin, &P::origin_longitude},
                                            {ParmCode::ScaleFactorAtNaturalOrigin, &P::scale_factor},
                                            {ParmCode::FalseEasting, &P::false_easting},
                                            {ParmCode::FalseNorthing, &P::false_northing}};
constexpr Parameter LambertTwoParallels[] = {
    {ParmCode::LatitudeOfFalseOrigin, &P::origin_latitude}, {ParmCode::LongitudeOfFalseOrigin, &P::origin_longitude},
    {ParmCode::LatitudeOfStandardParallel1, &P::angle_1},   {ParmCode::LatitudeOfStandardParallel2, &P::angle_2},
    {ParmCode::EastingAtFalseOrigin, &P::false_easting},    {ParmCode::NorthingAtFalseOrigin, &P::false_northing}};
// There is no scale factor in this table, so `MethodOf` chooses it only when the projection's
// factor is 1 and nothing gets lost.
constexpr Parameter MercatorParallel[] = {{ParmCode::LatitudeOfStandardParallel1, &P::angle_1},
                                          {ParmCode::LongitudeOfNaturalOrigin, &P::origin_longitude},
                                          {ParmCode::FalseEasting, &P::false_easting},
                                          {ParmCode::FalseNorthing, &P::false_northing}};
constexpr Parameter StereographicParallel[] = {{ParmCode::LatitudeOfStandardParallel, &P::angle_1},
                                               {ParmCode::LongitudeOfOrigin, &P::origin_longitude},
                                               {ParmCode::FalseEasting, &P::false_easting},
                                               {ParmCode::FalseNorthing, &P::false_northing}};
constexpr Parameter ObliqueFromOrigin[] = {
    {ParmCode::LatitudeOfProjectionCentre, &P::angle_2},    {ParmCode::LongitudeOfProjectionCentre, &P::angle_4},
    {ParmCode::AzimuthOfInitialLine, &P::angle_5},          {ParmCode::AngleFromRectifiedToSkewGrid, &P::angle_6},
    {ParmCode::ScaleFactorOnInitialLine, &P::scale_factor}, {ParmCode::FalseEasting, &P::false_easting},
    {ParmCode::FalseNorthing, &P::false_northing}};
// Reads the same members as `ObliqueFromOrigin`, but the false coordinates go out under the codes
// for the projection centre. Choosing the wrong table of the two would shift the whole grid.
constexpr Parameter ObliqueFromCentre[] = {{ParmCode::LatitudeOfProjectionCentre, &P::angle_2},
                                           {ParmCode::LongitudeOfProjectionCentre, &P::angle_4},
                                           {ParmCode::AzimuthOfInitialLine, &P::angle_5},
                                           {ParmCode::AngleFromRectifiedToSkewGrid, &P::angle_6},
                                           {ParmCode::ScaleFactorOnInitialLine, &P::scale_factor},
                                           {ParmCode::EastingAtProjectionCentre, &P::false_easting},
                                           {ParmCode::NorthingAtProjectionCentre, &P::false_northing}};

// The default, code 0 with no parameters, means that there is no method; loops over it then do
// nothing. The span only refers to the constant tables above, so copies of a `Method` stay valid.
struct Method {
    int code = 0;
    std::span<const Parameter> parameters = {};
};

/// Only around a pole is a stereographic projection a polar one.
bool IsPole(double latitude) { return std::abs(std::abs(latitude) - App::Pi / 2) < 1e-6; }

/// The member that stands in for one which may be left out; else that one itself.
ProjectionValue SourceOf(ProjectionValue field, const projection_struct &projection) {
    // The only parallel may be given as the latitude of the origin.
    if (field == &P::angle_1 && projection.angle_1 == 0 && projection.type != ProjectionType::LambertTwoParallels) {
        // Zero counts as "not given". A Lambert projection with one parallel, `angle_1` 0 and an
        // origin latitude of 0.8 thus takes 0.8 radians. With two parallels a zero is kept, as the
        // origin latitude is a parameter of its own there.
        return &P::origin_latitude;
    }
    // Without a centre of its own, an oblique projection has it at the origin of the grid.
    if (projection.type == ProjectionType::ObliqueMercator && projection.angle_2 == 0 && projection.angle_4 == 0) {
        // Both members have to be 0 for this. A centre on the equator with a longitude other than
        // 0 is taken as stated, and so is one at longitude 0 off the equator.
        return field == &P::angle_2 ? &P::origin_latitude : field == &P::angle_4 ? &P::origin_longitude : field;
    }
    return field;
}

Method MethodOf(const projection_struct &projection) {
    switch (projection.type) {
    // UTM is handled as a plain Transverse Mercator and the zone isn't read, so central meridian,
    // scale factor and false coordinates must already be filled in.
    case ProjectionType::UtmNorth:
    case ProjectionType::UtmSouth:
    case ProjectionType::TransverseMercator:
        return {MethodCode::TransverseMercator, ScaledNaturalOrigin};
    case ProjectionType::TransverseMercatorSouth:
        return {MethodCode::TransverseMercatorSouthOrientated, ScaledNaturalOrigin};
    case ProjectionType::LambertOneParallel:
        return {MethodCode::LambertConic1SP, LambertOneParallel};
    case ProjectionType::LambertTwoParallels:
        return {MethodCode::LambertConic2SP, LambertTwoParallels};
    case ProjectionType::Mercator:
        // Variant B needs a parallel other than 0, which may come from the origin latitude by way
        // of `SourceOf`. A projection with `variant` 1 and a factor of 0.9996 still becomes
        // variant A, whose table has room for the factor.
        return projection.variant == 1 && projection.*SourceOf(&P::angle_1, projection) != 0 &&
                       projection.scale_factor == 1
                   ? Method{MethodCode::MercatorB, MercatorParallel}
                   : Method{MethodCode::MercatorA, ScaledNaturalOrigin};
    case ProjectionType::CassiniSoldner:
        return {MethodCode::CassiniSoldner, NaturalOrigin};
    case ProjectionType::ObliqueMercator:
        // Any other `variant` has no method here, and the result is code 0 with no values.
        return projection.variant != 1       ? Method()
               : projection.sub_variant == 1 ? Method{MethodCode::HotineObliqueMercatorA, ObliqueFromOrigin}
                                             : Method{MethodCode::HotineObliqueMercatorB, ObliqueFromCentre};
    case ProjectionType::Stereographic:
        // `variant` 1 decides before the latitude is looked at. Otherwise an origin within
        // 0.000001 radians of either pole, about 0.2 arc-seconds, selects the polar method.
        return projection.variant == 1              ? Method{MethodCode::PolarStereographicB, StereographicParallel}
               : IsPole(projection.origin_latitude) ? Method{MethodCode::PolarStereographicA, ScaledNaturalOrigin}
                                                    : Method{MethodCode::ObliqueStereographic, ScaledNaturalOrigin};
    case ProjectionType::NewZealandMapGrid:
        return {MethodCode::NewZealandMapGrid, NaturalOrigin};
    case ProjectionType::AmericanPolyconic:
        return {MethodCode::AmericanPolyconic, NaturalOrigin};
    }
    // `ProjectionType::Other` and numbers outside the list end up here.
    return {};
}

// The parameter's default unit only tells what kind of quantity it is. Lengths go out in the
// grid's unit, ratios without one, and everything else is taken for an angle in degrees.
int UnitOf(int parameterCode, int gridUnitCode) {
    switch (ParameterDefaultUOMCode(parameterCode)) {
    case UnitCode::Metre:
        return gridUnitCode;
    case UnitCode::Unity:
        return UnitCode::Unity;
    }
    return UnitCode::Degree;
}

} // namespace

std::vector<ProjectionValue> ValuesOfConversion(const projection_struct &projection) {
    std::vector<ProjectionValue> values;
    for (const Parameter &parameter : MethodOf(projection).parameters) {
        values.push_back(SourceOf(parameter.field, projection));
    }
    return values;
}

UkooaOperation ConversionOfProjection(const projection_struct &projection, int gridUnitCode) {
    const Method method = MethodOf(projection);
    UkooaOperation conversion{method.code, {}};
    for (const Parameter &parameter : method.parameters) {
        const int uomCode = UnitOf(parameter.code, gridUnitCode);
        // False coordinates are already in grid units, so they pass unscaled and only get the
        // grid's unit code.
        double value = projection.*SourceOf(parameter.field, projection);
        if (uomCode == UnitCode::Degree) {
            value *= App::RadToDeg;
        }
        if (parameter.code == ParmCode::AngleFromRectifiedToSkewGrid) {
            // Has to follow the conversion to degrees, because 360 is a full turn only there:
            // 306.87 becomes 53.13, and 0 becomes 360.
            value = 360 - value; // given from the skew grid to the rectified one
        }
        conversion.parmValues.push_back(Value(parameter.code, value, uomCode));
    }
    return conversion;
}

// The values stay as stated whichever way the shift leads; the caller has to order source and
// target by `shift_reference`. A type without a case, such as `ShiftType::Unknown`, gives method 0
// and no values.
UkooaOperation TransformationOfDatum(const datum_struct &datum) {
    // Rounding removes the noise of the way through radians, so that a stated 0.554 comes back as
    // 0.554. The last digit kept is worth about 0.03 mm on the ground.
    const auto arcSeconds = [](double radians) { return Utils::RoundToDecimals(radians * App::RadToArcSec, 6); };
    UkooaOperation transformation;
    std::vector<CoordOpParmVal> &values = transformation.parmValues;
    switch (datum.shift_type) {
    case ShiftType::PositionVector:
    case ShiftType::CoordinateFrame:
        // The two methods take rotations of opposite sign for the same shift, so the type has to
        // select the method while the numbers stay untouched.
        transformation.methodCode = datum.shift_type == ShiftType::PositionVector ? MethodCode::PositionVectorGeog2D
                                                                                  : MethodCode::CoordinateFrameGeog2D;
        values = {Value(ParmCode::XTranslation, datum.dx, UnitCode::Metre),
                  Value(ParmCode::YTranslation, datum.dy, UnitCode::Metre),
                  Value(ParmCode::ZTranslation, datum.dz, UnitCode::Metre),
                  Value(ParmCode::XRotation, arcSeconds(datum.rx), UnitCode::ArcSecond),
                  Value(ParmCode::YRotation, arcSeconds(datum.ry), UnitCode::ArcSecond),
                  Value(ParmCode::ZRotation, arcSeconds(datum.rz), UnitCode::ArcSecond),
                  Value(ParmCode::ScaleDifference, Utils::RoundToDecimals((datum.scale - 1) * 1000000, 7),
                        UnitCode::PartsPerMillion)};
        break;
    case ShiftType::ED50ToED87:
    case ShiftType::ED87ToED50:
        transformation.methodCode = MethodCode::ReversiblePolynomialDegree4;
        // This assignment replaces the whole vector, so the coefficients can only be appended
        // after it. Both directions share the evaluation points and the scaling.
        values = {Value(ParmCode::EvaluationPoint1, 55, UnitCode::Degree),
                  Value(ParmCode::EvaluationPoint2, 0, UnitCode::Degree),
                  Value(ParmCode::CoordDifferenceScaling, 1, UnitCode::Unity)};
        AppendFixedPolynomialCoefficients(values, datum.shift_type == ShiftType::ED87ToED50);
        break;
    case ShiftType::Nadcon:
        transformation.methodCode = MethodCode::Nadcon;
        // The shift lies entirely in the two grid files; translations, rotations and scale of the
        // datum aren't used.
        values = {File(ParmCode::LatitudeDifferenceFile, "conus.las"),
                  File(ParmCode::LongitudeDifferenceFile, "conus.los")};
        break;
    }
    return transformation;
}

} // namespace Domain
