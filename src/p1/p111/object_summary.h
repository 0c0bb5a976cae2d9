#pragma once

#include "p1/p1_types.h"
#include "px11/values/px11_revision.h"

#include <string>
#include <vector>

namespace Domain {

class Px11Header;

/// A positioned object (HC,2,3,0). Nodes and records both have their identity from here, so that they match.
struct ObjectSummary {
    int reference = 0;
    NodeType nodeType = NodeType::Other;
    P1NodeNumbers numbers;
    std::string name;
    std::string shortName;
    std::string typeName;
    double across = 0;
    double along = 0;
    double above = 0;
};

/// In the order of the header. Where it repeats a reference number, the last definition counts.
std::vector<ObjectSummary> FindObjects(const Px11Header &header, Px11Revision revision);

} // namespace Domain
