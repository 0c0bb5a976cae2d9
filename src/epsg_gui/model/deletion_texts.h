#pragma once

#include "epsg/manager/crs_manager.h"
#include "epsg_gui/model/epsg_names.h"

#include <string>
#include <vector>

/// Parts of the questions that are asked before something is deleted.
namespace Gui {

/// One line for each, with its line feed.
std::string UsageLines(const std::vector<EPSG::UsageSummary> &entities);

/// For the end of a question: a paragraph that names the operations that go with a CRS. Empty when none does.
std::string OperationsDeletedWith(EPSG_DB &database, EntityType type, int code);

} // namespace Gui
