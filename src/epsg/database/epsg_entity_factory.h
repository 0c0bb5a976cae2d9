#pragma once

#include "epsg/entities/epsg_entities.h"

#include <string>

namespace Domain::EPSG {

class EPSG_DB;

/// Adds axes, coordinate systems and units that the dataset lacks to a database, in one call each. Code 0 takes the
/// next user code. The results belong to the database; null when it refused the row.
class EPSG_EntityFactory {
  public:
    explicit EPSG_EntityFactory(EPSG_DB &database) : database_(database) {}

    /// The unit 9122, a degree in any notation, becomes the plain degree.
    CoordAxis *CreateCoordAxis(int code, int coordSysCode, int axisNameCode, const std::string &orientation,
                               const std::string &abbreviation, int uomCode, int order);
    CoordSys *CreateCoordSys(int code, const std::string &name, CoordSysType type, int dimension,
                             const EntityMetaData &metaData);
    UOM *CreateUOM(int code, const std::string &name, UOMType type, int targetUOMCode, double factorB, double factorC,
                   const EntityMetaData &metaData);

  private:
    EPSG_DB &database_;
};

} // namespace Domain::EPSG
