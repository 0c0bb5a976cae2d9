#include "qc/config/missing_nodes.h"

#include "foundation/text/first_names.h"
#include "qc/config/node_finder.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace Domain {

std::vector<P1Node> FindMissingConfigNodes(const std::vector<P1Node> &fileNodes,
                                           const std::vector<P1Node> &configuredNodes) {
    const NodeFinder finder(fileNodes);
    std::vector<P1Node> missing;
    std::copy_if(configuredNodes.begin(), configuredNodes.end(), std::back_inserter(missing),
                 [&](const P1Node &node) { return finder.Find(node.type, node.attributes) < 0; });
    return missing;
}

std::vector<std::string> MissingConfigNodesReport(const std::string &heading, const std::vector<P1Node> &missingNodes) {
    if (missingNodes.empty()) {
        return {};
    }
    std::vector<std::string> lines = {"", "The following nodes from the config were not found in the P1 file:", ""};
    if (!heading.empty()) {
        lines.push_back("    " + heading);
        lines.emplace_back();
    }
    for (const P1Node &node : missingNodes) {
        lines.push_back(node.GetName());
    }
    lines.emplace_back();
    return lines;
}

std::string MissingConfigNodesSummary(const std::vector<P1Node> &missingNodes) {
    std::vector<std::string> names;
    for (const P1Node &node : missingNodes) {
        names.push_back(node.GetName());
    }
    return MissingConfigNodesSummary(std::move(names));
}

std::string MissingConfigNodesSummary(std::vector<std::string> names) {
    return "Nodes from the config that were not found in this file: " + Utils::FirstNames(std::move(names));
}

bool IsMissedWithoutPosition(const P1Node &node, const std::vector<P1Node> &nodes) {
    const auto isSameSource = [&node](const P1Node &other) {
        return other.Is(NodeType::FiringSource) && other.GetVesselNumber() == node.GetVesselNumber() &&
               other.GetIdNumber() == node.GetIdNumber();
    };
    return !node.Is(NodeType::Streamer) && !(node.Is(NodeType::Source) && std::ranges::any_of(nodes, isSameSource));
}

} // namespace Domain
