#pragma once

#include "qc/config/config_nodes.h"

namespace Domain {

/// The node configurations of one QC run, as they are stored: which of their nodes a file has is found out for each.
/// That of a check that doesn't run stays empty.
struct QCProcessConfigs {
    ConfigNodeMappingSet pairs; ///< of Offsets
    ConfigNodeSet nodes;        ///< of Nodes
};

} // namespace Domain
