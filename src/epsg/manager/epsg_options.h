#pragma once

#include "epsg/entities/epsg_definitions.h"
#include "epsg/entities/epsg_entity.h"

#include <map>
#include <string>
#include <vector>

/// What a wizard or a converter asks the CRS manager to create. The manager copies the entities that are named here
/// into the target database first, where they come from another one.
namespace Domain::EPSG {

class CoordOp;
class CoordRefSys;
class EPSG_DB;

/// A chosen entity and the database in which it was found.
struct EntitySource {
    explicit EntitySource(std::string role) : label(std::move(role)) {}
    EntitySource(int entityCode, EPSG_DB *foundIn) : code(entityCode), database(foundIn) {}

    int code = 0;
    EPSG_DB *database = nullptr;
    std::string label; ///< its role, for messages: "CRS extent"
    const std::string &GetLabel() const { return label; }
};

/// The value of a parameter as it was typed, and its unit.
struct ParmOptions {
    std::string value;
    int uomCode = 0;
};
/// By parameter code.
using ParmOptionsMap = std::map<int, ParmOptions>;

struct ProjectionOptions {
    std::string name;
    EntitySource method{"projection method"};
    EntitySource extent{"projection extent"};
    std::string scope;
    ParmOptionsMap parameters;
    EntityMetaData metaData;
};

struct TransformationOptions {
    CoordOpType type = CoordOpType::Transformation;
    std::string name;
    EntitySource sourceCRS{"source CRS"};
    EntitySource targetCRS{"target CRS"};
    EntitySource method{"transformation method"};
    std::vector<EntitySource> steps; ///< of a concatenated operation
    EntitySource extent{"transformation extent"};
    std::string scope;
    ParmOptionsMap parameters;
    EntityMetaData metaData;
    CoordOp *newTransformation = nullptr; ///< the result, of the target database
};

/// The kind says which of the sources count: a compound CRS has horizontal and vertical CRS; the others a coordinate
/// system with a datum, a projected one with a base CRS and a projection, chosen or new.
struct CRSOptions {
    CRSKind kind = CRSKind::Projected;
    std::string name;
    EntityMetaData metaData;
    EntitySource extent{"CRS extent"};
    std::string scope;
    EntitySource coordinateSystem{"CRS coordinate system"};
    EntitySource horizontalCRS{"CRS horizontal CRS"};
    EntitySource verticalCRS{"CRS vertical CRS"};
    EntitySource geodeticDatum{"CRS geodetic datum"};
    EntitySource baseCRS{"CRS base crs"};
    bool newProjection = false; ///< create one from the options instead of taking `projection`
    EntitySource projection{"CRS projection"};
    ProjectionOptions projectionOptions;
    EntitySource verticalDatum{"CRS vertical datum"};
    EntitySource engineeringDatum{"CRS engineering datum"};
    CoordRefSys *newCRS = nullptr; ///< the result, of the target database
};

} // namespace Domain::EPSG
