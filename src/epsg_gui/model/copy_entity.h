#pragma once

#include "epsg/manager/crs_manager.h"
#include "epsg_gui/model/epsg_names.h"

#include <string>

namespace Gui {

struct CopyResult {
    int code = 0;       ///< in the target; 0 when nothing was copied
    std::string reason; ///< for that, where the database gave one
};

/// Copies an entity with all its parts, or nothing. The target's observers hear of it when the manager's log has it.
CopyResult CopyEntity(EPSG::CRSManager &manager, EPSG_DB &source, EPSG_DB &target, EntityType type, int code);

} // namespace Gui
