/*
 * Stores the geodetics of one file as linked entities of an EPSG database. `MapGeodetics` goes
 * from the bottom up, because each entity refers to others by code: ellipsoid and datum come
 * before the geographic CRS, units and axes before the projected CRS, which is added last. On the
 * way, `MapGeographicCRS` decides whether a stored CRS can be shared or a new one is needed, and
 * adds the shift to WGS 84. Refusals by the database turn into exceptions in `Require`, which
 * leave `MapGeodetics` before its commit.
 */
#include "epsg/ukooa/ukooa_to_epsg_mapper.h"

#include "epsg/database/epsg_db.h"
#include "epsg/database/epsg_db_populator.h"
#include "epsg/database/epsg_entity_factory.h"
#include "epsg/manager/crs_identifier.h"
#include "epsg/ukooa/ukooa_operations.h"
#include "foundation/sqlite/sqlite.h"
#include "foundation/text/string_utils.h"
#include "foundation/text/text_encoding.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace Domain {

using namespace EPSG;

namespace {

constexpr int Greenwich = 8901;
constexpr int WGS84Ensemble = 6326;
constexpr int LatitudeLongitudeSystem = 6422;
constexpr int EastingNorthingSystem = 4400; ///< in metres

// The user's name comes first, trimmed; one that is blank counts as missing.
std::string NameOr(const std::string &name, std::string otherwise) {
    const std::string_view trimmed = Utils::Trim(name);
    return trimmed.empty() ? otherwise : std::string(trimmed);
}

/// "UTM zone 31N", where a header says "UTM North" for all zones.
std::string NameOfProjection(const projection_struct &projection) {
    // Type 2 with zone 23 gives "UTM zone 23S". Zone 0 means that none was given, and the
    // projection's own name is used.
    const bool isSouth = projection.type == ProjectionType::UtmSouth;
    const bool isUTM = isSouth || projection.type == ProjectionType::UtmNorth;
    return isUTM && projection.zone != 0 ? "UTM zone " + std::to_string(projection.zone) + (isSouth ? "S" : "N")
                                         : projection.GetName();
}

/// Headers count longitudes from Greenwich, also those of a datum that they call "NTF (Paris)".
bool CountsFromGreenwich(const CRS_Summary &crs) {
    constexpr std::string_view Others[] = {"(Athens)", "(Bern)",   "(Bogota)", "(Brussels)", "(Ferro)", "(Jakarta)",
                                           "(Lisbon)", "(Madrid)", "(Oslo)",   "(Paris)",    "(Rome)",  "(Stockholm)"};
    // Only the end of the name counts, where the prime meridian stands in brackets. An empty name
    // passes.
    return std::ranges::none_of(Others, [&](std::string_view meridian) { return crs.name.ends_with(meridian); });
}

} // namespace

// Every entity that others refer to by code goes through here or `Add`, so a null pointer ends the
// mapping before a broken reference can be stored.
template <class T> const T &UkooaToEPSGMapper::Require(const T *entity) {
    if (!entity) {
        throw DB::SQLiteException("the EPSG database can't store the file's " + std::string(EntityTypeName(T::Type)));
    }
    return *entity;
}

// The entity passed in is given away. Callers have to take the code from the returned reference.
template <class T> const T &UkooaToEPSGMapper::Add(std::unique_ptr<T> entity) {
    return Require(database_.DAO<T>().Add(std::move(entity)));
}

int UkooaToEPSGMapper::MapGeodetics(const datum_struct &datum, const projection_struct &projection) {
    if (datum.GetName().empty() && projection.GetName().empty()) {
        return 0;
    }
    // Runs before the transaction is opened, so the base tables are filled outside of it.
    EPSG_DB_Populator(database_).PopulateBaseTables();
    EPSG_Transaction transaction(database_);
    const CoordRefSys &base = MapGeographicCRS(datum);
    const double unit = projection.grid_unit_factor;
    // Any other factor, such as 0.3048, needs a length unit and a coordinate system of its own,
    // since the predefined one is in metres.
    const bool isMetric = unit == 1 || unit == 0; // 0 is "not given"
    const int unitCode = isMetric ? UnitCode::Metre : AddLengthUnit("Non-metric", unit);

    auto crs = std::make_unique<CoordRefSys>();
    // "ED50" and UTM zone 31 north give "ED50 / UTM zone 31N", unless the user has chosen a name.
    crs->name = NameOr(names_.projectedCRS, base.name + " / " + NameOfProjection(projection));
    crs->kind = CRSKind::Projected;
    crs->coordSysCode = isMetric ? EastingNorthingSystem : AddGridSystem(unitCode);
    crs->baseCRSCode = base.code;
    // Stays 0 for a projection without a method; the CRS is stored all the same.
    crs->projectionCode = AddConversion(projection, unitCode);
    const int code = Add(std::move(crs)).code;
    transaction.Commit();
    return code;
}

const CoordRefSys &UkooaToEPSGMapper::MapGeographicCRS(const datum_struct &datum) {
    const CRS_Summary named = CRSIdentifier().IdentifyGeographicCRS(datum.GetName(), datum.semi_major_axis,
                                                                    datum.inverse_flattening, IsNAD83Datum(datum));
    // A CRS that counts from another meridian is dropped for an empty summary, and the datum is
    // then treated as unknown. Taking "NTF (Paris)" as it is would move longitudes by about 2.34
    // degrees.
    const CRS_Summary known = CountsFromGreenwich(named) ? named : CRS_Summary();
    if (known.datumCode == WGS84Ensemble) {
        // For WGS 84 neither the file's shift nor the user's name for the geographic CRS is used.
        return Require(database_.EnsureWGS84Definitions(false));
    }

    // Under another name it isn't the CRS of the dataset any more, and from one with another shift none leads to this.
    const std::string name = NameOr(names_.geographicCRS, datum.GetName());
    const CoordRefSys *const stored = database_.DAO<CoordRefSys>().GetByCode(known.code);
    const bool isKnownByName = name == Utils::Trim(datum.GetName()) || name == Utils::Trim(known.name);
    // Sharing needs a stored CRS, a fitting name and no conflicting shift. `HasOtherShift` has to
    // stay last, as it is handed the dereferenced pointer.
    if (stored && (isKnownByName || name == stored->name) && !HasOtherShift(datum, *stored)) {
        AddShift(datum, *stored);
        return *stored;
    }

    const Datum *crsDatum = database_.DAO<Datum>().GetByCode(known.datumCode);
    if (!crsDatum) {
        // The datum below refers to Greenwich by code, so the meridian has to be there first.
        database_.EnsureGreenwich();
        auto added = std::make_unique<Datum>();
        added->code = known.datumCode;
        // A recognised datum gets the dataset's name, even where the CRS goes by the user's.
        added->name = known.code != 0 ? std::string(known.datumName) : datum.GetName();
        added->publicationDate = known.publicationDate;
        added->ellipsoidCode = MapEllipsoid(datum, known).code;
        added->primeMeridianCode = Greenwich;
        crsDatum = &Add(std::move(added));
    }

    auto crs = std::make_unique<CoordRefSys>();
    // The EPSG code is given only to a CRS that goes by its known name and isn't stored yet. If it
    // is stored with another shift, or the user renamed it, the new one starts from 0 and doesn't
    // clash with the original.
    crs->code = isKnownByName && !stored ? known.code : 0;
    crs->name = name;
    crs->kind = CRSKind::Geographic2D;
    crs->coordSysCode = LatitudeLongitudeSystem;
    crs->datumCode = crsDatum->code;
    const CoordRefSys &added = Add(std::move(crs));
    AddShift(datum, added);
    return added;
}

const Ellipsoid &UkooaToEPSGMapper::MapEllipsoid(const datum_struct &datum, const CRS_Summary &known) {
    // Several datums can share an ellipsoid, so one already stored under the dataset's code is
    // reused.
    if (const Ellipsoid *stored = database_.DAO<Ellipsoid>().GetByCode(known.ellipsoidCode)) {
        return *stored;
    }
    auto ellipsoid = std::make_unique<Ellipsoid>();
    if (known.code != 0) {
        // For a recognised datum the dataset's figures are stored, not those of the file.
        ellipsoid->GetRow() = {known.ellipsoidCode, std::string(known.ellipsoidName), known.semiMajorAxis,
                               known.ellipsoidUOMCode, known.inverseFlattening};
    } else {
        ellipsoid->name = NameOr(names_.ellipsoid, Utils::ToUtf8(Utils::Trim(datum.spheroid)));
        ellipsoid->semiMajorAxis = datum.semi_major_axis;
        ellipsoid->inverseFlattening = datum.inverse_flattening;
        // The axis is kept in the file's unit and not converted; the new unit carries the metres.
        if (datum.axis_unit_factor != 1) {
            ellipsoid->uomCode = AddLengthUnit("Non-metric datum 1", datum.axis_unit_factor);
        }
    }
    // An inverse flattening of 0 stands for a sphere, whose axes are equal. This applies to both
    // branches above.
    ellipsoid->isEllipsoid = ellipsoid->inverseFlattening != 0;
    if (!ellipsoid->isEllipsoid) {
        ellipsoid->semiMinorAxis = ellipsoid->semiMajorAxis;
    }
    return Add(std::move(ellipsoid));
}

bool UkooaToEPSGMapper::HasOtherShift(const datum_struct &datum, const CoordRefSys &crs) {
    const CoordRefSys &wgs84 = Require(database_.EnsureWGS84Definitions(false));
    std::vector<CoordOp *> operations;
    database_.DAO<CoordOp>().GetOperationsBetween(crs.code, wgs84.code, operations);
    // Without any operation there is nothing to contradict the file, so the stored CRS can be
    // shared.
    if (operations.empty()) {
        return false;
    }
    const CoordOp &used = *operations.front();
    // A method without seven parameters can't be compared below, so it counts as another shift.
    if (!used.method || !used.method->IsRot7Method()) {
        return true;
    }
    // On the ground, since the dataset may have the same shift by another method.
    const Rot7Parms stored = used.GetPositionVector(used.sourceCRSCode == wgs84.code);
    // Both sides are compared as shifts towards WGS 84. A file that states dx = 87 from WGS 84 is
    // therefore compared as -87.
    const double direction = datum.shift_reference != 0 ? -1 : 1;
    const double translation = std::hypot(stored.dx - direction * datum.dx, stored.dy - direction * datum.dy,
                                          stored.dz - direction * datum.dz);
    const double rotation = std::hypot(stored.rx - direction * datum.rx, stored.ry - direction * datum.ry,
                                       stored.rz - direction * datum.rz);
    // The stored scale is in ppm, the file's is a factor; both become plain fractions here, 1.2
    // ppm being 0.0000012.
    const double scale = std::abs(stored.scale / 1e6 - direction * (datum.scale - 1));
    // Multiplying by the semi-major axis in metres turns radians and fractions into metres on the
    // ground, with 1 mm as the limit. A rotation that differs by 0.0001 arc-seconds already makes
    // 3 mm.
    return translation + (rotation + scale) * datum.semi_major_axis * datum.axis_unit_factor > 0.001;
}

void UkooaToEPSGMapper::AddShift(const datum_struct &datum, const CoordRefSys &crs) {
    // Also without a shift: whoever asks for a way to WGS 84 is to hear that there is none.
    const CoordRefSys &wgs84 = Require(database_.EnsureWGS84Definitions(false));
    if (datum.shift_type == ShiftType::Unknown) {
        return;
    }
    const bool fromWGS84 = datum.shift_reference != 0;
    // The direction is expressed by swapping the two ends, while the parameter values keep the
    // signs of the file.
    const CoordRefSys &source = fromWGS84 ? wgs84 : crs;
    const CoordRefSys &target = fromWGS84 ? crs : wgs84;
    UkooaOperation shift = TransformationOfDatum(datum);

    auto transformation = std::make_unique<CoordOp>();
    transformation->name = NameOr(names_.transformation, "From " + source.name + " to " + target.name);
    transformation->type = CoordOpType::Transformation;
    transformation->sourceCRSCode = source.code;
    transformation->targetCRSCode = target.code;
    transformation->methodCode = shift.methodCode;
    transformation->sourceDiffUOMCode = UnitCode::Radian;
    transformation->targetDiffUOMCode = UnitCode::Radian;
    transformation->parmValues = std::move(shift.parmValues);
    Add(std::move(transformation));
}

int UkooaToEPSGMapper::AddLengthUnit(const std::string &name, double metres) {
    return Require(EPSG_EntityFactory(database_).CreateUOM(0, name, UOMType::Length, UnitCode::Metre, metres, 1, {}))
        .code;
}

int UkooaToEPSGMapper::AddGridSystem(int unitCode) {
    EPSG_EntityFactory factory(database_);
    // The system has to exist before its axes, which refer to its code. Easting is axis 1 and
    // northing axis 2, both in the given unit.
    const int code = Require(factory.CreateCoordSys(0,
                                                    "Cartesian 2D CS. Axes: easting, northing (E,N). Orientations: "
                                                    "east, north. UoM: non-metric",
                                                    CoordSysType::Cartesian, 2, {}))
                         .code;
    Require(factory.CreateCoordAxis(0, code, 9906, "east", "E", unitCode, 1));
    Require(factory.CreateCoordAxis(0, code, 9907, "north", "N", unitCode, 2));
    return code;
}

int UkooaToEPSGMapper::AddConversion(const projection_struct &projection, int unitCode) {
    UkooaOperation operation = ConversionOfProjection(projection, unitCode);
    // Nothing is stored without a method, and the 0 becomes the projection code of the CRS.
    if (operation.methodCode == 0) {
        return 0;
    }
    auto conversion = std::make_unique<CoordOp>();
    conversion->name = NameOfProjection(projection);
    conversion->type = CoordOpType::Conversion;
    conversion->methodCode = operation.methodCode;
    conversion->parmValues = std::move(operation.parmValues);
    return Add(std::move(conversion)).code;
}

} // namespace Domain
