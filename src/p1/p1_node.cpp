/*
 * Builds the names of nodes from their type and numbers, makes the text keys that tell nodes
 * apart, and puts lists of nodes in order. The constructor for readers stores the numbers first,
 * derives the short name from them and then the full name, which for several types is the short
 * name itself. Keys serve AddNodeIfNew, which keeps a list free of duplicates, while Matches
 * compares type and numbers without any name.
 */
#include "p1/p1_node.h"

#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"

#include <algorithm>
#include <array>
#include <tuple>

namespace Domain {

namespace {

std::string NameFromNumbers(char letter, int vessel, std::string_view rest) {
    return letter + std::to_string(vessel).append(rest);
}

// Reads the type and numbers of the node, so the constructor may call it only after storing them.
std::string ShortNameOf(const P1Node &node) {
    const P1NodeAttributes &numbers = node.attributes;
    const int id = node.GetIdNumber();
    const char letter = node.GetTypeLetter();
    std::string rest;
    switch (node.type) {
    case NodeType::Receiver:
        return ReceiverName(numbers.streamerNumber, numbers.receiverNumber);
    case NodeType::Other:
        // Here the id comes before the vessel: id 7 on vessel 1 gives the type letter and 701.
        return letter + std::to_string(id) + NumberWithZeros(numbers.vesselNumber, 2);
    case NodeType::Vessel:
        break;
    case NodeType::CMP:
        rest = {Utils::DigitToChar(numbers.sourceNumber), Utils::DigitToChar(numbers.streamerNumber)};
        break;
    case NodeType::Gun:
        // Source 2 with id 5 on vessel 1 gives the type letter and 1205; with id 0 the last two
        // digits are left out, giving 12.
        rest = std::to_string(numbers.sourceNumber) + (id == 0 ? "" : NumberWithZeros(id, 2));
        break;
    case NodeType::NFH:
        rest = Utils::DigitToChar(id) + NumberWithZeros(numbers.sourceNumber, 2);
        break;
    case NodeType::Tailbuoy:
        // Source 0 is left out, so that the vessel number is followed by the id alone.
        rest = (numbers.sourceNumber > 0 ? std::to_string(numbers.sourceNumber) : "") + Utils::DigitToChar(id);
        break;
    default:
        rest = Utils::DigitToChar(id);
    }
    return NameFromNumbers(letter, numbers.vesselNumber, rest);
}

std::string NameOf(const P1Node &node) {
    const P1NodeAttributes &attributes = node.attributes;
    const int id = node.GetIdNumber();
    switch (node.type) {
    case NodeType::Receiver:
        return ReceiverName(attributes.streamerNumber, attributes.receiverNumber);
    case NodeType::Vessel:
    case NodeType::CMP:
    case NodeType::Gun:
    case NodeType::NFH:
    case NodeType::Other:
        // Needs the short name to be in place already, which is why the constructor sets that one
        // first.
        return attributes.shortName;
    default:
        // An id of 0 is left out here, though the short names of most of these types keep its
        // digit.
        return NameFromNumbers(node.GetTypeLetter(), attributes.vesselNumber,
                               id == 0 ? "" : std::string(1, Utils::DigitToChar(id)));
    }
}

int SortPriority(NodeType type) {
    constexpr std::array Order = {NodeType::Vessel,   NodeType::Echo,     NodeType::FiringSource,
                                  NodeType::Source,   NodeType::Tailbuoy, NodeType::Antenna,
                                  NodeType::Streamer, NodeType::CMP,      NodeType::Other};
    if (type == NodeType::Receiver) {
        return static_cast<int>(Order.size()) + 1;
    }
    // A type missing from Order gets 9, the size of the array, which puts it after Other at 8 and
    // before receivers at 10.
    return static_cast<int>(std::find(Order.begin(), Order.end(), type) - Order.begin());
}

bool ReceiverComesBefore(const P1Node &a, const P1Node &b, bool descendingReceivers) {
    // The larger offset1 comes first. Streamers that share an offset other than 0 are not
    // separated by number, so their receivers mix in order of receiver number.
    if (a.offset1 != b.offset1) {
        return a.offset1 > b.offset1;
    }
    // Without offsets in the header all streamers lie at 0.
    if (a.offset1 == 0 && a.GetStreamerNumber() != b.GetStreamerNumber()) {
        return a.GetStreamerNumber() < b.GetStreamerNumber();
    }
    return descendingReceivers ? a.GetReceiverNumber() > b.GetReceiverNumber()
                               : a.GetReceiverNumber() < b.GetReceiverNumber();
}

bool ComesBefore(const P1Node &a, const P1Node &b, bool descendingReceivers) {
    if (a.type != b.type) {
        // The type itself breaks the tie between types of equal priority, such as all those
        // missing from Order, and so keeps nodes of one type together.
        return std::tuple(SortPriority(a.type), a.type) < std::tuple(SortPriority(b.type), b.type);
    }
    if (a.IsReceiver()) {
        return ReceiverComesBefore(a, b, descendingReceivers);
    }
    if (a.Is(NodeType::Streamer)) {
        return a.offset1 > b.offset1;
    }
    const bool isNamed = !a.GetShortName().empty();
    // True when exactly one of the two has a short name; the named one then comes first.
    if (isNamed == b.GetShortName().empty()) {
        return isNamed;
    }
    if (isNamed) {
        // Compares text and not numbers, so a name ending in 10 sorts before the same name ending
        // in 2.
        return a.GetShortName() < b.GetShortName();
    }
    return a.offset1 != b.offset1 ? a.offset1 > b.offset1 : a.offset2 < b.offset2;
}

} // namespace

std::string StreamerShortName(int streamer) { return "S" + NumberWithZeros(streamer, 2); }

std::string ReceiverName(int streamer, int receiver) {
    return StreamerShortName(streamer) + " R" + NumberWithZeros(receiver, 5);
}

bool IsToldApartByName(NodeType type, const P1NodeNumbers &numbers) {
    switch (type) {
    case NodeType::GunString:
    case NodeType::Gun:
    case NodeType::Other:
    case NodeType::NFH:
    case NodeType::UserDefined:
        return true;
    default:
        // The vessel number is left out of this test: nodes with no other number need the short
        // name even when the vessel is known.
        return numbers.sourceNumber == 0 && numbers.streamerNumber == 0 && NodeIdNumber(type, numbers) == 0 &&
               numbers.receiverNumber == 0;
    }
}

// Receiver 12 of streamer 3 on vessel 1, with source and id 0, gives the type letter and
// _1_0_3_0_12. No name follows, since its numbers suffice. Where the name counts, an underscore is
// added even if the name is empty.
std::string NodeKeyText(NodeType type, const P1NodeNumbers &numbers, std::string_view shortName) {
    std::string key =
        Utils::StrFormat("%c_%d_%d_%d_%d_%d", NodeTypeLetter(type), numbers.vesselNumber, numbers.sourceNumber,
                         numbers.streamerNumber, NodeIdNumber(type, numbers), numbers.receiverNumber);
    if (IsToldApartByName(type, numbers)) {
        key.append("_").append(shortName);
    }
    return key;
}

P1Node::P1Node(NodeType nodeType, DataFormat fileFormat, std::string shortName, std::string nodeDescription,
               const P1NodeNumbers &numbers, double offsetAcross, double offsetAlong, double offsetAbove)
    : type(nodeType), description(std::move(nodeDescription)), formatCode(fileFormat), offset1(offsetAcross),
      offset2(offsetAlong), offset3(offsetAbove) {
    SetVesselNumber(numbers.vesselNumber);
    SetSourceNumber(numbers.sourceNumber);
    SetStreamerNumber(numbers.streamerNumber);
    SetNodeNumber(numbers.nodeNumber);
    SetReceiverNumber(numbers.receiverNumber);

    // Only P1/11 files supply names; for other formats the shortName argument is ignored.
    // Receivers get a full name built from their numbers in either case.
    const bool namedByFile = formatCode == DataFormat::P111;
    attributes.shortName = namedByFile ? std::move(shortName) : ShortNameOf(*this);
    attributes.name = namedByFile && !IsReceiver() ? attributes.shortName : NameOf(*this);
    // Marks the full name only, so the short name, and with it the key, stays free of the suffix.
    if (Is(NodeType::FiringSource)) {
        attributes.name += " Fired";
    }
}

P1Node::P1Node(NodeType nodeType, DataFormat fileFormat, P1NodeAttributes nodeAttributes, std::string nodeDescription,
               double offsetAcross, double offsetAlong, double offsetAbove)
    : type(nodeType), description(std::move(nodeDescription)), formatCode(fileFormat), offset1(offsetAcross),
      offset2(offsetAlong), offset3(offsetAbove), attributes(std::move(nodeAttributes)) {}

bool P1Node::IsSameNode(const P1Node &other) const { return Matches(other.type, other.attributes); }

bool P1Node::Matches(NodeType otherType, const P1NodeNumbers &numbers) const {
    // Names the operator of the base class so that only the numbers are compared. The node number
    // is taken as stored, without NodeIdNumber.
    return type == otherType && attributes.P1NodeNumbers::operator==(numbers);
}

bool P1Node::IsEmpty() const {
    // The type, description and offsets do not count, so a node with nothing but those is still
    // empty.
    return attributes.name.empty() && attributes.shortName.empty() && attributes.vesselNumber == 0 &&
           attributes.sourceNumber == 0 && attributes.streamerNumber == 0 && GetIdNumber() == 0 &&
           attributes.receiverNumber == 0;
}

std::string P1Node::GetShortNameTag() const {
    return Is(NodeType::FiringSource) ? attributes.shortName + "_S1" : attributes.shortName;
}

void P1Node::SortNodes(std::vector<P1Node> &nodes, bool descendingReceivers) {
    // A stable sort leaves nodes that compare as equal in the order in which they were added.
    std::stable_sort(nodes.begin(), nodes.end(), [descendingReceivers](const P1Node &a, const P1Node &b) {
        return ComesBefore(a, b, descendingReceivers);
    });
}

void AddNodeIfNew(std::vector<P1Node> &nodes, const P1Node &node, SeenNodes &seen) {
    // The short name is added to the key even where NodeKeyText leaves it out, so nodes with equal
    // numbers but different names are both kept. The first of equal nodes stays. The same set has
    // to go with the list from call to call, because the list itself is not searched.
    if (!node.IsEmpty() && seen.insert(node.GetKeyText() + "_" + node.GetShortName()).second) {
        nodes.push_back(node);
    }
}

} // namespace Domain
