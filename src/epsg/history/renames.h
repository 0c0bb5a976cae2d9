#pragma once

#include "epsg/epsg_version.h"
#include "epsg/history/value_baselines.h"

#include <string_view>

namespace Domain::EPSG {

/// Of many changes to the dataset we know the wording and the version, but not all records that they touched. True when
/// some of those between the two versions, made or taken back, turn one value into the other, whatever the case.
/// Numbers are expected in general form, and change only as a whole.
bool IsRenamed(HistoryColumn column, std::string_view from, const FullVersion &fromVersion, std::string_view to,
               const FullVersion &toVersion);

} // namespace Domain::EPSG
