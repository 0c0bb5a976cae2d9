/*
 * Builds working databases holding a user's own rows, for tests that need stored definitions. Add
 * stores one row of whatever entity type it is given and returns the stored entity. AddUsage and
 * AddLocalCRS are chains of such calls. Rows refer to each other by code, so a referenced row goes
 * in first and its code is read back from the returned pointer.
 */
#pragma once

#include "epsg/database/epsg_db.h"

#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>

// Databases in memory with a user's own definitions.
namespace Samples {

using namespace Domain::EPSG;

// A database that failed to open throws its own error text, so a test stops there instead of
// failing later for a less clear reason.
inline std::unique_ptr<EPSG_DB> WorkingDB() {
    auto database = EPSG_DB::NewWorkingDB("");
    if (database->HasFailed()) {
        throw std::runtime_error(database->GetErrorText());
    }
    return database;
}

// A row, and a usage with a scope of its own.
template <class T> T *Add(EPSG_DB &database, const typename T::Row &row) {
    auto entity = std::make_unique<T>();
    entity->GetRow() = row;
    entity->metaData.dataSource = "EPSG";
    return database.DAO<T>().Add(std::move(entity));
}

// The extent and scope are given no codes here. The usage takes theirs from the entities that Add
// returns, so it has to come last.
inline void AddUsage(EPSG_DB &database, std::string_view table, int objectCode, std::string_view extentName) {
    const Extent *extent = Add<Extent>(database, {.name = std::string(extentName)});
    const Scope *scope = Add<Scope>(database, {.name = "Positioning."});
    Add<Usage>(database, {.objectTableName = std::string(table),
                          .objectCode = objectCode,
                          .extentCode = extent->code,
                          .scopeCode = scope->code});
}

// A user's geographic CRS with a datum, ellipsoid and coordinate system of its own.
inline CoordRefSys *AddLocalCRS(EPSG_DB &database, int code = 0) {
    Add<UOM>(database, {9001, "metre", UOMType::Length, 9001, 1, 1});
    Add<UOM>(database, {9101, "radian", UOMType::Angle, 9101, 1, 1});
    // Two factors make up the size: a degree is 3.14159265358979 / 180 of the target unit 9101,
    // the radian. The metre and radian are their own targets with 1 / 1.
    Add<UOM>(database, {9102, "degree", UOMType::Angle, 9101, 3.14159265358979, 180});
    Add<PrimeMeridian>(database, {8901, "Greenwich", 0, 9102});
    Add<CoordAxisName>(database, {9901, "Geodetic latitude", ""});
    Add<CoordAxisName>(database, {9902, "Geodetic longitude", ""});
    const Ellipsoid *ellipsoid = Add<Ellipsoid>(database, {0, "Local", 6378300, 9001, 297, 0, true});
    const Datum *datum = Add<Datum>(
        database,
        {.name = "Local datum", .ellipsoidCode = ellipsoid->code, .primeMeridianCode = 8901, .anchorEpoch = 1998.5});
    const CoordSys *coordSys = Add<CoordSys>(database, {0, "Latitude and longitude", CoordSysType::Ellipsoidal, 2});
    Add<CoordAxis>(database, {0, coordSys->code, 9901, "north", "Lat", 9102, 1});
    Add<CoordAxis>(database, {0, coordSys->code, 9902, "east", "Lon", 9102, 2});
    CoordRefSys *crs = Add<CoordRefSys>(database, {.code = code,
                                                   .name = "Local",
                                                   .kind = CRSKind::Geographic2D,
                                                   .coordSysCode = coordSys->code,
                                                   .datumCode = datum->code});
    // This comes after the CRS is stored because the usage refers to it by crs->code, which the
    // caller may have left at 0 in the row.
    AddUsage(database, "epsg_coordinatereferencesystem", crs->code, "Block 9");
    return crs;
}

} // namespace Samples
