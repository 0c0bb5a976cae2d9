#pragma once

#include "epsg/database/epsg_filters.h"
#include "epsg/domain_summaries.h"
#include "epsg/entities/epsg_entity.h"

namespace Domain::EPSG {
class EPSG_DB;
}

/// The names of `epsg/` that nearly every CRS window spells.
namespace Gui {

namespace EPSG = Domain::EPSG;
using Domain::EPSGDatabaseKind;
using EPSG::CannedFilter;
using EPSG::EntityType;
using EPSG::EPSG_DB;
using EntitySummaries = std::vector<EPSG::EntitySummary>;

} // namespace Gui
