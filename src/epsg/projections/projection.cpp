/*
 * Builds projections from the definitions of coordinate reference systems and wraps their raw
 * formulas for callers. One CreateProjection checks a CRS and collects its parameters, the other
 * finds the method in a table and constructs the projection. The wrappers convert between metres
 * and the unit of the grid where needed and turn results that aren't finite into a return value of
 * false. Searches along a meridian or parallel run on top of these wrappers.
 */
#include "epsg/projections/projection.h"

#include "epsg/entities/geodesics.h"
#include "epsg/projections/projection_from_definition.h"
#include "epsg/projections/projection_method.h"
#include "foundation/app_constants.h"
#include "foundation/math/math_error.h"

#include <algorithm>
#include <cassert>
#include <cmath>

namespace Domain::EPSG {

namespace {

/// The most passes that a search for a point takes.
constexpr int MaxPasses = 101;
/// In metres or the unit of the grid.
constexpr double SearchTolerance = 0.001;

// Several codes can share one maker, whose class then tells them apart by the methodCode of the
// definition.
struct SupportedMethod {
    int code;
    std::size_t parameterCount;
    std::unique_ptr<Projection> (*make)(const Projection::Definition &definition);
};

// A method without a row here is refused by both CreateProjection functions. The count has to
// match the parameter values of a conversion exactly.
constexpr SupportedMethod SupportedMethods[] = {
    {MethodCode::LambertConic1SP, 5, MakeLambert_Projection},
    {MethodCode::LambertConic2SP, 6, MakeLambert_Projection},
    {MethodCode::MercatorA, 5, MakeMercator_Projection},
    {MethodCode::MercatorB, 4, MakeMercator_Projection},
    {MethodCode::CassiniSoldner, 4, MakeCS_Projection},
    {MethodCode::TransverseMercator, 5, MakeTM_Projection},
    {MethodCode::TransverseMercatorSouthOrientated, 5, MakeTM_Projection},
    {MethodCode::ObliqueStereographic, 5, MakeOS_Projection},
    {MethodCode::PolarStereographicA, 5, MakePS_Projection},
    {MethodCode::PolarStereographicB, 4, MakePS_Projection},
    {MethodCode::PolarStereographicC, 4, MakePS_Projection},
    {MethodCode::NewZealandMapGrid, 4, MakeNZMG_Projection},
    {MethodCode::HotineObliqueMercatorA, 7, MakeOM_Projection},
    {MethodCode::HotineObliqueMercatorB, 7, MakeOM_Projection},
    {MethodCode::AmericanPolyconic, 4, MakeAmPoly_Projection},
    {MethodCode::LambertAzimuthalEqualArea, 4, MakeLambert_Az_EA_Projection},
    {MethodCode::AlbersEqualArea, 6, MakeAlbers_EA_Projection},
};

// The result points into the static table, so it stays valid and isn't to be freed; it is null for
// an unknown code.
const SupportedMethod *FindMethod(int code) {
    const auto *const found = std::ranges::find(SupportedMethods, code, &SupportedMethod::code);
    return found == std::end(SupportedMethods) ? nullptr : found;
}

/// The values are taken over only when both are numbers.
bool Take(double value1, double value2, double &result1, double &result2) {
    // Refuses NaN as well as infinity, such as the northing of a pole in Mercator. The caller's
    // variables then keep their old values.
    if (!std::isfinite(value1) || !std::isfinite(value2)) {
        return false;
    }
    result1 = value1;
    result2 = value2;
    return true;
}

/// Moves the angle by Newton's method until it converts to the wanted coordinate, which works at any convergence short
/// of a right angle. The last call of `convert` is for the angle that was found.
bool SearchAngle(double wanted, double &angle, const auto &convert) {
    // In radians, about 0.6 m on the ground along a meridian.
    constexpr double Nudge = 1e-7;
    for (int pass = 0; pass < MaxPasses; ++pass) {
        double beside = 0;
        double reached = 0;
        // The order matters: `convert` also writes the other coordinate of the point into the
        // caller's variable, and that has to belong to the angle itself, not to the one beside it.
        if (!convert(angle + Nudge, beside) || !convert(angle, reached)) {
            return false;
        }
        if (std::abs(reached - wanted) <= SearchTolerance) {
            return true;
        }
        // The slope comes from the two conversions. If the nudge moves the coordinate from 1000 to
        // 1000.5 and 1100 is wanted, the step is 100 * 1e-7 / 0.5 = 2e-5 radians.
        angle += (wanted - reached) * Nudge / (beside - reached);
    }
    // After a failure the angle holds the last try, not the value it started from.
    return false;
}

} // namespace

// An absent parameter reads as 0, so a projection can't tell it from one that was given as 0.
double Projection::Definition::operator[](int parameterCode) const {
    const auto found = parameters.find(parameterCode);
    return found == parameters.end() ? 0 : found->second;
}

ProjectionOrigin Projection::Definition::GetNaturalOrigin() const {
    const Definition &values = *this;
    return {values[ParmCode::LatitudeOfNaturalOrigin], values[ParmCode::LongitudeOfNaturalOrigin],
            values[ParmCode::FalseEasting], values[ParmCode::FalseNorthing]};
}

// Read by the Lambert projection with two parallels, whose false coordinates belong to this point
// and not to a natural origin.
ProjectionOrigin Projection::Definition::GetFalseOrigin() const {
    const Definition &values = *this;
    return {values[ParmCode::LatitudeOfFalseOrigin], values[ParmCode::LongitudeOfFalseOrigin],
            values[ParmCode::EastingAtFalseOrigin], values[ParmCode::NorthingAtFalseOrigin]};
}

// Works in metres, whereas GeographicToGrid gives the unit of the grid.
bool Projection::ForwardNoThrow(double latitude, double longitude, double &easting, double &northing) const {
    const GridPoint point = Forward({latitude, longitude});
    return Take(point.easting, point.northing, easting, northing);
}

bool Projection::ForwardNoThrow(double latitude, double longitude, double &easting, double &northing,
                                double &convergence, double &pointScale) const {
    const GridFactors factors = FactorsAt({latitude, longitude});
    // The factors are checked before the coordinates are written, so either all four results are
    // set or none is.
    return std::isfinite(factors.convergence) && std::isfinite(factors.pointScale) &&
           ForwardNoThrow(latitude, longitude, easting, northing) &&
           Take(factors.convergence, factors.pointScale, convergence, pointScale);
}

bool Projection::InverseNoThrow(double easting, double northing, double &latitude, double &longitude) const {
    const GeographicPoint point = Inverse({easting, northing});
    return Take(point.latitude, point.longitude, latitude, longitude);
}

bool Projection::GeographicToGrid(double latitude, double longitude, double &easting, double &northing) const {
    const GridPoint point = Forward({latitude, longitude});
    // The check comes after the conversion of units, so a product that overflows is refused, too.
    return Take(point.easting * GetUnitsPerMetre(), point.northing * GetUnitsPerMetre(), easting, northing);
}

bool Projection::GeographicToGridEx(double latitude, double longitude, double &easting, double &northing,
                                    double &convergence, double &pointScale) const {
    // Only the coordinates need the conversion below; an angle and a ratio don't depend on the
    // unit of length.
    if (!ForwardNoThrow(latitude, longitude, easting, northing, convergence, pointScale)) {
        return false;
    }
    easting *= GetUnitsPerMetre();
    northing *= GetUnitsPerMetre();
    return true;
}

bool Projection::GridToGeographic(double easting, double northing, double &latitude, double &longitude) const {
    // With 0.3048 metres per unit, an easting of 1000 goes into the inverse as 304.8.
    return InverseNoThrow(easting * GetMetresPerUnit(), northing * GetMetresPerUnit(), latitude, longitude);
}

// The results replace the input in the same two spans, and there is no report on single points.
// The assertion on the lengths is gone in builds with NDEBUG.
void Projection::GeographicToGrid(std::span<double> latitudes, std::span<double> longitudes) const {
    assert(latitudes.size() == longitudes.size());
    ForwardAll(latitudes, longitudes);
}

void Projection::GridToGeographic(std::span<double> eastings, std::span<double> northings) const {
    assert(eastings.size() == northings.size());
    InverseAll(eastings, northings);
}

bool Projection::PointScaleAndConvergence(double easting, double northing, double &convergence,
                                          double &pointScale) const {
    // The coordinates go straight into the inverse, so they have to be in metres. The factors are
    // functions of the geographic position, hence the way back to the ellipsoid first.
    const GridFactors factors = FactorsAt(Inverse({easting, northing}));
    return Take(factors.convergence, factors.pointScale, convergence, pointScale);
}

// Divides the length on the grid by that of the geodesic between the same points: 1000 m over
// 1000.4 m gives 0.9996. The coordinates are in metres. A projection can override this with an
// average of point scales.
double Projection::LineScaleFactor(double easting1, double northing1, double easting2, double northing2) const {
    const GeographicPoint point1 = Inverse({easting1, northing1});
    const GeographicPoint point2 = Inverse({easting2, northing2});
    double distance = 0;
    double forwardAzimuth = 0;
    double backAzimuth = 0;
    if (!VincentyInverse(GetEllipsoid(), point1.latitude, point1.longitude, point2.latitude, point2.longitude, distance,
                         forwardAzimuth, backAzimuth)) {
        // Without a distance there is no ratio, so callers have to test for this value before they
        // use the result.
        return App::NullValue;
    }
    // A line without length has the scale of its point.
    return distance == 0 ? FactorsAt(point1).pointScale
                         : std::hypot(easting2 - easting1, northing2 - northing1) / distance;
}

double Projection::SimpsonLineScaleFactor(double easting1, double northing1, double easting2, double northing2) const {
    const double scale1 = PointScaleAt({easting1, northing1});
    const double middle = PointScaleAt({(easting1 + easting2) / 2, (northing1 + northing2) / 2});
    const double scale2 = PointScaleAt({easting2, northing2});
    // Simpson's rule with weights 1, 4 and 1 on the reciprocals, because a piece of the line on
    // the ground is its length on the grid divided by the scale. Scales of 1, 2 and 1 give 6 / (1
    // + 2 + 1) = 1.5, not the 1.67 of a plain weighted mean.
    return 6 / (1 / scale1 + 4 / middle + 1 / scale2);
}

// The latitude is the start of the search on entry and its result on return, so it has to be set
// by the caller. Both grid coordinates are in the unit of the grid.
bool Projection::FindPointOnMeridianAtNorthing(double longitude, double northing, double &latitude,
                                               double &easting) const {
    return SearchAngle(northing, latitude, [&](double tried, double &reached) {
        // Each try overwrites the easting; the last one is at the latitude that was found.
        return GeographicToGrid(tried, longitude, easting, reached);
    });
}

bool Projection::FindPointOnParallelAtEasting(double latitude, double easting, double &longitude,
                                              double &northing) const {
    return SearchAngle(easting, longitude, [&](double tried, double &reached) {
        // This search runs in metres, for the wanted easting as well as the northing it leaves
        // behind, unlike the one along a meridian.
        return ForwardNoThrow(latitude, tried, reached, northing);
    });
}

// Returns null and sets the error text at the first check that fails; on success the text is left
// alone. The order of the checks matters, as each pointer is tested before a later step follows
// it.
std::unique_ptr<Projection> CreateProjection(const CoordRefSys *crs, std::string &errorText) {
    // Returns a null pointer constant, so that `return fail(...)` converts to the empty unique_ptr
    // of the function.
    const auto fail = [&errorText](std::string text) {
        errorText = std::move(text);
        return nullptr;
    };
    if (!crs) {
        return fail("Invalid CRS");
    }
    const std::string crsText = crs->GetCodeAndName(" ");
    if (!crs->IsProjected()) {
        return fail("CRS " + crsText + " is not a projected CRS");
    }
    const CoordOp *const conversion = crs->projection;
    if (!conversion) {
        return fail("CRS " + crsText + " does not have a projection operation");
    }
    if (!conversion->method) {
        return fail("Unable to find projection method for CRS " + crsText);
    }
    const SupportedMethod *const method = FindMethod(conversion->method->code);
    if (!method) {
        return fail(conversion->method->name + "\n\nMethod not supported - please contact " + App::MakerName);
    }
    const CoordRefSys *const base = crs->GetBaseGeographicCRS();
    // The chain stops at the first missing link, so no null pointer is followed on the way to the
    // later ones.
    const char *const missing = !base                         ? "Base Geographic CRS"
                                : !base->datum                ? "Datum"
                                : !base->datum->ellipsoid     ? "Ellipsoid"
                                : !base->datum->primeMeridian ? "Prime meridian"
                                                              : nullptr;
    if (missing) {
        return fail(crs->name + "\n\n" + missing + " undefined");
    }
    // This is the ellipsoid of the CRS itself, not a copy. Its constants are copied into the
    // definition only after the computation has succeeded.
    Ellipsoid &ellipsoid = *base->datum->ellipsoid;
    if (!ellipsoid.ComputeConstants()) {
        return fail(crs->name + "\n\nCannot compute Ellipsoid constants");
    }
    // Reading an absent parameter gives 0 without any complaint, so the count is compared here:
    // two-parallel Lambert with 5 values instead of 6 ends with an error text.
    if (conversion->parmValues.size() != method->parameterCount) {
        return fail(conversion->name + "\n" + conversion->method->name +
                    "\n\nParameters required: " + std::to_string(method->parameterCount) +
                    "\nParameters found: " + std::to_string(conversion->parmValues.size()));
    }

    Projection::Definition definition;
    definition.methodCode = method->code;
    for (const CoordOpParmVal &value : conversion->parmValues) {
        // The projections hand angles directly to std::sin and std::cos and treat lengths as
        // metres, so radians and metres are needed here.
        definition.parameters[value.code] = value.GetStandardValue();
    }
    definition.parmDetails = conversion->GetParmDetails();
    definition.ellipsoid = ellipsoid.constants;
    definition.metresPerUnit = crs->GetLinearUnitFactor();
    // Written as a negation to catch NaN along with zero and negative factors.
    if (!(definition.metresPerUnit > 0)) {
        return fail(crs->name + "\n\nUnit of the coordinates undefined");
    }
    // A separate string, so that the name of the CRS can go in front of the reason.
    std::string reason;
    std::unique_ptr<Projection> projection =
        CreateProjection(definition, conversion->method->name, conversion->code, reason);
    if (!projection) {
        return fail(crs->name + "\n\n" + reason);
    }
    return projection;
}

// Can be called without a CRS, hence its own search for the method. The method's name and the
// conversion code serve only the error reports.
std::unique_ptr<Projection> CreateProjection(const Projection::Definition &definition, const std::string &methodName,
                                             int conversionCode, std::string &errorText) {
    const SupportedMethod *const method = FindMethod(definition.methodCode);
    if (!method) {
        errorText = methodName + ": method not supported";
        return nullptr;
    }
    try {
        // Parameters without a solution, such as the equator as the only standard parallel of a cone.
        Utils::ClearMathErrors();
        // The flags were cleared just before, so an error found afterwards stems from this
        // constructor and not from earlier calculations.
        std::unique_ptr<Projection> projection = method->make(definition);
        // For a one-parallel cone at latitude 0, n_ is sin(0) = 0 and the constructor divides by
        // it without throwing. The error surfaces here, and the unique_ptr frees the unusable
        // projection when the exception leaves the block.
        Utils::RaiseMathErrors(methodName.c_str(), conversionCode);
        return projection;
    } catch (const Utils::X_EMathError &error) {
        // Only mathematical errors become a text; other exceptions, such as a failed allocation,
        // pass on to the caller.
        errorText = error.what();
        return nullptr;
    }
}

} // namespace Domain::EPSG
