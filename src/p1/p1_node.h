#pragma once

#include "p1/p1_types.h"

#include <set>
#include <string>
#include <vector>

namespace Domain {

/// "S03"
std::string StreamerShortName(int streamer);
/// "S03 R00012"
std::string ReceiverName(int streamer, int receiver);
/// Whether type and numbers may leave nodes of one kind alike, so that the short name tells them apart.
bool IsToldApartByName(NodeType type, const P1NodeNumbers &numbers);
/// Identity of a node or record as text: type letter and numbers, and the short name where it counts.
std::string NodeKeyText(NodeType type, const P1NodeNumbers &numbers, std::string_view shortName);

/// One positioned object of a survey file: a vessel, a source, a receiver group, a buoy.
class P1Node {
  public:
    P1Node() = default;
    /// As readers build nodes: negative numbers count as 0, and the names follow from type and numbers.
    P1Node(NodeType nodeType, DataFormat fileFormat, std::string shortName, std::string nodeDescription,
           const P1NodeNumbers &numbers, double offsetAcross = 0, double offsetAlong = 0, double offsetAbove = 0);
    /// As configurations build them: everything as given.
    P1Node(NodeType nodeType, DataFormat fileFormat, P1NodeAttributes nodeAttributes, std::string nodeDescription = {},
           double offsetAcross = 0, double offsetAlong = 0, double offsetAbove = 0);

    NodeType type = NodeType::Unknown;
    std::string description;
    DataFormat formatCode = DataFormat::None; ///< of the file it came from; None for configured nodes
    int objectReference = 0;                  ///< P1/11 object reference number
    double offset1 = 0;
    double offset2 = 0;
    double offset3 = 0;
    DepthSource depthSource = DepthSource::Default;
    P1NodeAttributes attributes;

    const std::string &GetName() const { return attributes.name; }
    const std::string &GetShortName() const { return attributes.shortName; }
    void SetName(std::string name) { attributes.name = std::move(name); }
    void SetShortName(std::string name) { attributes.shortName = std::move(name); }
    /// Negative numbers change nothing.
    void SetVesselNumber(int number) { StoreNodeNumber(attributes.vesselNumber, number); }
    void SetSourceNumber(int number) { StoreNodeNumber(attributes.sourceNumber, number); }
    void SetStreamerNumber(int number) { StoreNodeNumber(attributes.streamerNumber, number); }
    void SetNodeNumber(int number) { StoreNodeNumber(attributes.nodeNumber, number); }
    void SetReceiverNumber(int number) { StoreNodeNumber(attributes.receiverNumber, number); }
    int GetVesselNumber() const { return attributes.vesselNumber; }
    int GetSourceNumber() const { return attributes.sourceNumber; }
    int GetStreamerNumber() const { return attributes.streamerNumber; }
    int GetReceiverNumber() const { return attributes.receiverNumber; }
    int GetIdNumber() const { return NodeIdNumber(type, attributes); }
    std::string GetStreamerName() const { return StreamerShortName(attributes.streamerNumber); }
    const P1NodeAttributes &GetAttributes() const { return attributes; }

    bool IsSameNode(const P1Node &other) const;
    bool Matches(NodeType otherType, const P1NodeNumbers &numbers) const;
    bool IsEmpty() const;
    bool Is(NodeType other) const { return type == other; }
    bool IsReceiver() const { return type == NodeType::Receiver; }
    char GetTypeLetter() const { return NodeTypeLetter(type); }
    std::string GetKeyText() const { return NodeKeyText(type, attributes, attributes.shortName); }
    /// For names of output files.
    std::string GetShortNameTag() const;

    /// Vessel first, receivers last.
    static void SortNodes(std::vector<P1Node> &nodes, bool descendingReceivers);
};

/// Keys of the nodes that a list holds already; see `AddNodeIfNew`.
using SeenNodes = std::set<std::string>;
void AddNodeIfNew(std::vector<P1Node> &nodes, const P1Node &node, SeenNodes &seen);

/// Two nodes taken together, for offsets and separations.
struct P1NodePair {
    P1Node first;
    P1Node second;
};

} // namespace Domain
