#pragma once

#include "p1/p1_node.h"

#include <vector>

namespace Domain {

/// The node configurations of one QC run. The lists of a check that doesn't run stay empty.
struct QCProcessConfigs {
    std::vector<P1Node> offsetsNodes;      ///< each node of the pairs once
    std::vector<P1NodeRange> offsetsPairs; ///< places in `offsetsNodes`
    std::vector<P1Node> nodesNodes;
};

} // namespace Domain
