#pragma once

#include "p1/p1_node_registry.h"
#include "qc/run/qc_shot.h"

#include <vector>

namespace Domain {

/// Finds the configured nodes of a check in each shot.
class NodeLocator {
  public:
    explicit NodeLocator(std::vector<P1Node> nodes);

    const std::vector<P1Node> &Nodes() const { return nodes_; }
    const P1NodeRegistry &Registry() const { return registry_; }
    /// For each node its last record with a position, null without any. Good until the next call.
    const std::vector<const P1Record *> &Locate(const QCShot &shot);

  private:
    std::vector<P1Node> nodes_;
    P1NodeRegistry registry_;
    std::vector<std::size_t> lastEqual_; ///< of a node that is listed twice the registry knows one place only
    std::vector<const P1Record *> records_;
};

} // namespace Domain
