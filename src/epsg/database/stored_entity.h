#pragma once

#include "epsg/entities/epsg_entity.h"

#include <memory>

namespace Domain::EPSG {

class EPSG_DB;

/// A copy of an entity for changing and saving, as its tables have it: without what the cached one has worked out for
/// itself, such as the third value of an ellipsoid or what an ensemble takes from its first member. An operation comes
/// with its values and steps; all other pointers are null. Null when there is no such entity.
std::unique_ptr<Entity> ReadStoredEntity(EPSG_DB &database, EntityType type, int code);

} // namespace Domain::EPSG
