/*
 * Each method builds one entity, fills its row from a brace list and moves it into the matching
 * DAO of the database. What `Add` returns goes straight to the caller.
 */
#include "epsg/database/epsg_entity_factory.h"

#include "epsg/database/epsg_db.h"

namespace Domain::EPSG {

CoordAxis *EPSG_EntityFactory::CreateCoordAxis(int code, int coordSysCode, int axisNameCode,
                                               const std::string &orientation, const std::string &abbreviation,
                                               int uomCode, int order) {
    auto axis = std::make_unique<CoordAxis>();
    // The values go in by the position of the row's members. Several neighbours are plain ints, so
    // a swapped pair would still compile and store wrong codes.
    axis->GetRow() = {code,        coordSysCode, axisNameCode,
                      orientation, abbreviation, uomCode == UnitCode::DegreeAnyNotation ? UnitCode::Degree : uomCode,
                      order};
    return database_.DAO<CoordAxis>().Add(std::move(axis));
}

CoordSys *EPSG_EntityFactory::CreateCoordSys(int code, const std::string &name, CoordSysType type, int dimension,
                                             const EntityMetaData &metaData) {
    auto coordSys = std::make_unique<CoordSys>();
    coordSys->GetRow() = {code, name, type, dimension};
    // The metadata isn't part of the row, so it is set separately, before the move below leaves
    // the local pointer empty.
    coordSys->metaData = metaData;
    return database_.DAO<CoordSys>().Add(std::move(coordSys));
}

UOM *EPSG_EntityFactory::CreateUOM(int code, const std::string &name, UOMType type, int targetUOMCode, double factorB,
                                   double factorC, const EntityMetaData &metaData) {
    auto uom = std::make_unique<UOM>();
    uom->GetRow() = {code, name, type, targetUOMCode, factorB, factorC};
    uom->metaData = metaData;
    return database_.DAO<UOM>().Add(std::move(uom));
}

} // namespace Domain::EPSG
