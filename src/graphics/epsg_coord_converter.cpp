/*
 * Takes points from a file's coordinate system to the map's. `Setup` turns the file's description
 * into a `Source`: its ellipsoid, its projection if it has one, and a shift to WGS 84 where one is
 * needed. `Convert` then takes a point back to latitude and longitude in radians, moves it to the
 * map's datum or prime meridian, and projects it onto the map's grid or leaves it in degrees.
 * `Setup` has to run after the description is filled in and before the first `Convert`, which
 * refuses every point until `Ready` is set.
 */
#include "graphics/epsg_coord_converter.h"

#include "epsg/projections/projection_from_definition.h"
#include "epsg/transformations/cartesian_coordinate_transformation.h"
#include "foundation/app_constants.h"
#include "foundation/text/string_utils.h"
#include "graphics/shapefiles/prj_names.h"

#include <cmath>
#include <optional>

namespace App {

namespace EPSG = Domain::EPSG;

namespace {

constexpr int WGS84DatumCode = 6326;
constexpr MapCRS WGS84;

// The axis is in metres and the meridian in degrees, which become radians here. Only the computed
// constants go into the result; the ellipsoid, which points at a local unit, ends with the call.
EPSG::GeocentricFrame MakeFrame(double semiMajorAxis, double inverseFlattening, double primeMeridian) {
    EPSG::UOM metre;
    metre.code = EPSG::UnitCode::Metre;
    metre.factorB = metre.factorC = 1;
    EPSG::Ellipsoid ellipsoid;
    ellipsoid.uom = &metre;
    ellipsoid.semiMajorAxis = semiMajorAxis;
    ellipsoid.inverseFlattening = inverseFlattening;
    ellipsoid.ComputeConstants();
    return {ellipsoid.constants, primeMeridian * DegToRad};
}

} // namespace

struct EPSGGraphicsFileCoordConverter::Source {
    EPSG::GeocentricFrame frame;
    EPSG::GeocentricFrame wgs84 = MakeFrame(WGS84.semiMajorAxis, WGS84.inverseFlattening, 0);
    std::unique_ptr<EPSG::Projection> projection;
    std::optional<EPSG::GeocentricShift> toWGS84; ///< none where points go to the map unshifted

    // Goes through earth-centred coordinates, with the point taken to be at height 0 on the file's
    // ellipsoid. `toWGS84` must hold a shift, which `Convert` checks first.
    void ShiftToWGS84(double &latitude, double &longitude, double &height) const {
        std::array<double, 3> from{};
        EPSG::GeographicToGeocentric(frame, latitude, longitude, 0, from[0], from[1], from[2]);
        std::array<double, 3> to = toWGS84->offset;
        for (std::size_t axis = 0; axis < to.size(); ++axis) {
            const auto &row = toWGS84->matrix[axis];
            to[axis] += row[0] * from[0] + row[1] * from[1] + row[2] * from[2];
        }
        // The way back from earth-centred coordinates loses whole turns. If 181 degrees from
        // Greenwich comes back as -179, the difference of -360 has a remainder of 0 and the result
        // is 181 again.
        const double before = longitude + frame.greenwichLongitude;
        EPSG::GeocentricToGeographic(wgs84, to[0], to[1], to[2], latitude, longitude, height);
        longitude = before + std::remainder(longitude - before, 2 * Pi); // a shape across 180 degrees stays whole
    }
};

MapCRS MapCRS::Of(const Domain::ProjectionSummary &crs, const EPSG::Projection *projection,
                  const EPSG::CoordinateTransformation *fromWGS84) {
    // A datum that is merely near WGS 84 counts as WGS 84 only without a transformation; with one,
    // `Convert` applies it for the better result.
    return {projection,
            fromWGS84,
            crs.datum.code == WGS84DatumCode || Shapefiles::IsWGS84DatumName(crs.datum.name) ||
                (!fromWGS84 && Shapefiles::IsNearWGS84DatumName(crs.datum.name)),
            crs.ellipsoid.semiMajorAxis,
            crs.ellipsoid.inverseFlattening,
            crs.primeMeridian.longitude};
}

GraphicsFileCRS WGS84Degrees() {
    GraphicsFileCRS crs;
    crs.Projection.geodeticPartKnown = true;
    // `SetUpShift` goes by the name of the datum, not by its code.
    crs.Projection.datum = {WGS84DatumCode, "WGS 84"};
    crs.Projection.ellipsoid.semiMajorAxis = WGS84.semiMajorAxis;
    crs.Projection.ellipsoid.inverseFlattening = WGS84.inverseFlattening;
    crs.AngularUnit = DegToRad;
    return crs;
}

EPSGGraphicsFileCoordConverter::EPSGGraphicsFileCoordConverter(const MapCRS &map) : map_(map) {}

// Defined here because deleting `source_` needs the complete `Source`.
EPSGGraphicsFileCoordConverter::~EPSGGraphicsFileCoordConverter() = default;

void EPSGGraphicsFileCoordConverter::Setup() {
    Ready = false;
    ErrorText.clear();
    // A name without a known projection still means grid coordinates. Taking those for degrees
    // would be wrong, so the converter stays unready, without an error text.
    const bool isProjected = Projection.projectionKnown || !Projection.crs.name.empty();
    if (!Projection.geodeticPartKnown || (isProjected && !Projection.projectionKnown)) {
        return;
    }
    source_ = std::make_unique<Source>();
    source_->frame = MakeFrame(Projection.ellipsoid.semiMajorAxis, Projection.ellipsoid.inverseFlattening,
                               Projection.primeMeridian.longitude);
    // The projection is built from the ellipsoid's constants, so it is tried only once these are
    // computed.
    Ready = source_->frame.ellipsoid.computed && (!isProjected || SetUpProjection());
    if (Ready) {
        SetUpShift();
    }
}

bool EPSGGraphicsFileCoordConverter::SetUpProjection() {
    const std::string name = Utils::Quoted(Projection.method.name);
    EPSG::Projection::Definition definition;
    definition.methodCode = Projection.method.code;
    definition.ellipsoid = source_->frame.ellipsoid;
    definition.metresPerUnit = Projection.linearUnitFactor;
    if (definition.methodCode == 0) {
        ErrorText = "Unknown projection " + name;
        return false;
    }
    // The negation also catches a factor that is not a number.
    if (!(definition.metresPerUnit > 0)) {
        ErrorText = "The projection " + name + " has no unit of length";
        return false;
    }
    for (const Domain::ParmSummary &parameter : Projection.parameters) {
        // A value that can't be read as a number is passed over here and, if the method requires
        // it, reported by the loop below. Degrees become radians: 180 is stored as 3.14159. Other
        // units go through unchanged.
        if (double value = 0; Utils::ParseDouble(parameter.value, value)) {
            definition.parameters[parameter.parameter.code] =
                parameter.unitCode == EPSG::UnitCode::Degree ? value * DegToRad : value;
        }
    }
    for (const int code : Shapefiles::GetMethodParameters(definition.methodCode)) {
        if (!definition.parameters.contains(code)) {
            ErrorText =
                "The projection " + name + " has no value for " + Utils::Quoted(EPSG::ParameterNameFromCode(code));
            return false;
        }
    }
    source_->projection = EPSG::CreateProjection(definition, Projection.method.name, 0, ErrorText);
    return source_->projection != nullptr;
}

void EPSGGraphicsFileCoordConverter::SetUpShift() {
    // Close enough for values that a file has rounded, and still tells GRS 1980 from WGS 84.
    const bool sameEllipsoid = std::abs(Projection.ellipsoid.semiMajorAxis - map_.semiMajorAxis) < 0.01 &&
                               std::abs(Projection.ellipsoid.inverseFlattening - map_.inverseFlattening) < 1e-6;
    const bool sameMeridian = std::abs(Projection.primeMeridian.longitude - map_.primeMeridian) < 1e-6;
    const std::string unknown = "The datum shift of " + Utils::Quoted(Projection.datum.name);
    const std::string effect = " is unknown: the shapes may lie hundreds of metres from their true place";

    // The order of the cases matters. Without a way from WGS 84 to the map's datum, even the
    // file's own shift is of no use, so `toWGS84` stays empty and `Convert` corrects only the
    // prime meridian.
    if (!map_.onWGS84 && !map_.fromWGS84) {
        if (!sameEllipsoid) {
            ErrorText = unknown + " to the datum of the map" + effect;
        }
    } else if (HasDatumShift) {
        const Domain::Rot7Parms &shift = Projection.datumShift;
        // The scale is given in parts per million: 2.5 becomes 0.0000025. The offset has to
        // follow, since this assignment replaces the whole shift.
        source_->toWGS84 = EPSG::GeocentricShift::Rotation(shift.rx, shift.ry, shift.rz, shift.scale * 1e-6);
        source_->toWGS84->offset = {shift.dx, shift.dy, shift.dz};
    } else if (Shapefiles::IsWGS84DatumName(Projection.datum.name)) {
        source_->toWGS84.emplace();
    } else if (map_.onWGS84 || !sameEllipsoid || !sameMeridian) {
        source_->toWGS84.emplace();
        if (!Shapefiles::IsNearWGS84DatumName(Projection.datum.name)) {
            ErrorText = unknown + effect;
        }
    }
}

bool EPSGGraphicsFileCoordConverter::Convert(double &x, double &y) {
    if (!Ready) {
        return false;
    }
    double latitude = y * AngularUnit;
    double longitude = x * AngularUnit;
    if (source_->projection && !source_->projection->GridToGeographic(x, y, latitude, longitude)) {
        return false;
    }
    // The small tolerance admits a pole that rounding has pushed over 90 degrees. Longitudes may
    // run to two full turns, and the negation turns away values that are not numbers.
    if (!(std::abs(latitude) <= Pi / 2 + 1e-9 && std::abs(longitude) <= 4 * Pi)) {
        return false;
    }
    if (source_->toWGS84) {
        double height = 0; // goes along, since a few hundred metres of it make centimetres in the second shift
        source_->ShiftToWGS84(latitude, longitude, height);
        if (map_.fromWGS84) {
            map_.fromWGS84->TransformLatLon({&latitude, 1}, {&longitude, 1}, {&height, 1});
        }
        // A latitude that is not a number marks a point that the shift or the transformation
        // couldn't compute.
        if (std::isnan(latitude)) {
            return false;
        }
    } else {
        // Without a shift only the zero line differs: 10 degrees from a meridian at 2.5 is 12.5
        // degrees on a map that counts from Greenwich.
        longitude += (Projection.primeMeridian.longitude - map_.primeMeridian) * DegToRad;
    }
    if (map_.projection) {
        return map_.projection->GeographicToGrid(latitude, longitude, x, y);
    }
    x = longitude * RadToDeg;
    y = latitude * RadToDeg;
    return true;
}

} // namespace App
