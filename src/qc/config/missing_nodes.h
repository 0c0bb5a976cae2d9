#pragma once

#include "p1/p1_node.h"

#include <string>
#include <vector>

/// Warns that a file lacks nodes of the configuration that is used with it.
namespace Domain {

/// Names don't count: see `ConfigNode`.
std::vector<P1Node> FindMissingConfigNodes(const std::vector<P1Node> &fileNodes,
                                           const std::vector<P1Node> &configuredNodes);
/// The lines for a log or a window; none when nothing is missing. The heading, usually the file, may be empty.
std::vector<std::string> MissingConfigNodesReport(const std::string &heading, const std::vector<P1Node> &missingNodes);
/// The same in one line, with the first names only, for logs of many files. Not for an empty list.
std::string MissingConfigNodesSummary(const std::vector<P1Node> &missingNodes);
std::string MissingConfigNodesSummary(std::vector<std::string> names);
/// Whether a node without any position is missed. Not a streamer: it is a thing of P1/11 headers, of which only the
/// receivers have some. Nor a source that is also in the list as a firing one: some files record no others.
bool IsMissedWithoutPosition(const P1Node &node, const std::vector<P1Node> &nodes);

} // namespace Domain
