#pragma once

#include "qc/config/config_nodes.h"

#include <string>
#include <vector>

/// Turns configured pairs into positions in lists of the nodes that the files hold, as processors need them.
namespace Domain {

struct ResolvedMappings {
    std::vector<P1Node> usedNodes;         ///< each once
    std::vector<P1Node> usedNodes2;        ///< of the second file, if there is one
    std::vector<P1NodeRange> ranges;       ///< a pair's positions in `usedNodes`, or the second one in `usedNodes2`
    std::vector<std::string> missingNames; ///< configured names of what the files lack; such pairs are left out
};

ResolvedMappings ResolveMappings(const ConfigNodeMappingSet &set, const std::vector<P1Node> &fileNodes);

/// Node 1 comes from the first file, node 2 from the second. Nodes take the depth source of the first pair that uses
/// them.
ResolvedMappings ResolveMappingsBetweenFiles(const ConfigNodeMappingSet &set, const std::vector<P1Node> &file1Nodes,
                                             const std::vector<P1Node> &file2Nodes);

} // namespace Domain
