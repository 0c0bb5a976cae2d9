#pragma once

#include "qc/store/cloud_qc_records.h"

#include <vector>

namespace Domain {

struct ConfigNodeMappingSet;
struct ConfigNodeSet;
class P1Streamers;

/// The views that the cloud QC service offers from the start. All ids are 0.
struct HalvoDefaultConfigs {
    std::vector<HalvoDefaultConfig> configs;     ///< those of single lines, then the same as trends
    std::vector<HalvoDefaultConfigGroup> groups; ///< as they first appear
};

/// From the configurations of the nodes and offsets checks and the reference streamers. What they lack gives no view.
HalvoDefaultConfigs BuildHalvoDefaultConfigs(const ConfigNodeSet &nodes, const ConfigNodeMappingSet &pairs,
                                             const P1Streamers &streamers);

} // namespace Domain
