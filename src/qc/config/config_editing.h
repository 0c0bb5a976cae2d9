#pragma once

#include "qc/config/config_node_manager.h"

#include <string>
#include <vector>

/// What the editors of node configurations do apart from their windows. Before one opens, its manager is filled from
/// the stored configuration and from the nodes of a file. On OK the window saves what the manager holds then.
namespace Domain {

/// A file's nodes as a configuration has them: with depth sources that suit their types, and the first and last
/// receiver of each streamer marked.
ConfigNodeSet BuildNodeSetFromFile(const std::vector<P1Node> &fileNodes);

/// Fills both lists. `missing` takes the configured nodes that the file lacks.
void StartEditingNodes(ConfigNodeManager &manager, ConfigNodeSet configured, NodeSelectionMode mode,
                       const std::vector<P1Node> &fileNodes, std::vector<P1Node> &missing);

/// Makes the manager's set of that name the current one. Both lists may show the same file.
void StartEditingPairs(ConfigNodeManager &manager, const std::string &name, const std::vector<P1Node> &file1Nodes,
                       const std::vector<P1Node> &file2Nodes, std::vector<P1Node> &missingFrom,
                       std::vector<P1Node> &missingTo);

/// The pairs that a selection in both lists stands for: each with each for offsets, side by side for a comparison.
std::vector<ConfigNodeMapping> PairSelectedNodes(QCType qcType, const std::vector<ConfigNode> &from,
                                                 const std::vector<ConfigNode> &to);
/// Tells how many of the selected pairs were there before; empty for none.
std::string RefusedPairsText(int count);

} // namespace Domain
