/*
 * Turns the object definitions of a header into summaries with a node type, identifying numbers,
 * names and offsets. FindObjects makes a short-lived ObjectReader, whose constructor settles which
 * definition counts for a reference and numbers the objects type by type; Read then makes one
 * summary for each object kept. Types and the vessel, streamer and source numbers depend on
 * following the references to towing objects. The reader holds pointers into the header, so the
 * header must stay unchanged while it works; the summaries hold copies.
 */
#include "p1/p111/object_summary.h"

#include "p1/p1_node.h"
#include "px11/entities/entities_hc.h"
#include "px11/header.h"
#include "px11/values/code_tables.h"

#include <algorithm>
#include <map>
#include <set>

namespace Domain {

namespace {

using Definition = Px11::HC_ObjectSummaryInformation;

/// The formats' type codes that have a meaning here.
constexpr int VesselCode = 1;
constexpr int StreamerCode = 2;
constexpr int GunStringCode = 9;
constexpr int FloatCode = 10;
constexpr int EchoSounderCode = 11;
constexpr int MidPointCode = 12;

/// Objects may name each other in a circle.
constexpr std::size_t LongestTow = 1000;

double OffsetOrZero(double offset) { return offset == Px11::NullReal ? 0 : offset; }

class ObjectReader {
  public:
    ObjectReader(const Px11Header &header, Px11Revision revision);
    std::vector<ObjectSummary> Read() const;

  private:
    const Definition *Find(int reference) const;
    bool IsSource(const Definition &object) const {
        return IsSourceObjectType(object.ObjectTypeReferenceCode, revision_) ||
               MatchesSourceTypeCode(object.ObjectTypeReferenceCode, object.ObjectType);
    }
    NodeType TypeOf(const Definition &object) const;
    P1NodeNumbers NumbersOf(const Definition &object, NodeType type) const;
    int OwnNumber(const Definition *object) const;
    void NumberObjects(int typeCode, const std::vector<const Definition *> &objects);

    /// The nearest object of a type in the tow that an object hangs on; null for none.
    const Definition *FindTowing(const Definition &object, int typeCode) const;
    const Definition *FindVessel(const Definition &object) const;

    Px11Revision revision_;
    std::vector<const Definition *> objects_;
    std::map<int, const Definition *> byReference_;
    std::map<int, int> ownNumbers_; ///< by reference
};

// The first pass leaves out negative references and lets a later definition replace an earlier
// one. The second keeps the definitions that won, in header order: of references 5, 7, 5 the first
// is dropped, which leaves 7, 5. Comparing addresses needs All to give the same stored objects in
// both passes. Numbering comes last, as it takes the complete list of a type to tell whether
// numbers repeat.
ObjectReader::ObjectReader(const Px11Header &header, Px11Revision revision) : revision_(revision) {
    for (const Definition &object : header.All<Definition>()) {
        if (object.ObjectReferenceNumber >= 0) {
            byReference_[object.ObjectReferenceNumber] = &object;
        }
    }
    std::map<int, std::vector<const Definition *>> byType;
    for (const Definition &object : header.All<Definition>()) {
        if (Find(object.ObjectReferenceNumber) == &object) {
            objects_.push_back(&object);
            byType[object.ObjectTypeReferenceCode].push_back(&object);
        }
    }
    for (const auto &[typeCode, objects] : byType) {
        NumberObjects(typeCode, objects);
    }
}

/// "G1" is number 1. Of "Gun 1-2" and "Gun 1-3" all digits are needed, 12 and 13. Receivers are known by the numbers of
/// their streamers: where names don't tell these apart, the reference numbers do.
void ObjectReader::NumberObjects(int typeCode, const std::vector<const Definition *> &objects) {
    // Numbers all objects of the type, overwriting an earlier attempt, and tells whether the
    // numbers differ. Numbers 1, 2, 2 leave two entries in the set for three objects, which gives
    // false.
    const auto numberAll = [&](auto numberOf) {
        std::set<int> used;
        for (const Definition *object : objects) {
            const int number = numberOf(*object);
            ownNumbers_[object->ObjectReferenceNumber] = number;
            used.insert(number);
        }
        return used.size() == objects.size();
    };
    const auto fromName = [&](bool allDigits) {
        // The captures are by value because allDigits is gone by the time the returned function
        // runs.
        return [typeCode, allDigits](const Definition &object) {
            const int number = NumberInText(object.ObjectShortName, allDigits);
            // Without a positive number in its name a streamer gets its reference number and any
            // other object 1, so two floats without numbers both get 1.
            return number > 0 ? number : typeCode == StreamerCode ? object.ObjectReferenceNumber : 1;
        };
    };
    // An attempt is made only when the one before left duplicates. Types other than streamers keep
    // the second attempt even if numbers repeat, so their own number is no unique key.
    if (!numberAll(fromName(false)) && !numberAll(fromName(true)) && typeCode == StreamerCode) {
        numberAll([](const Definition &object) { return object.ObjectReferenceNumber; });
    }
}

const Definition *ObjectReader::Find(int reference) const {
    const auto found = byReference_.find(reference);
    return found == byReference_.end() ? nullptr : found->second;
}

// Searches breadth first: the list starts with the direct towing objects and grows at its end by
// theirs, so nearer ones are tested before farther ones. Unknown references are passed over.
const Definition *ObjectReader::FindTowing(const Definition &object, int typeCode) const {
    std::vector<int> references = object.TowedByObjectRefNumbers;
    // The loop goes by index because the insert below may move the list's memory. If two objects
    // tow each other, the list would grow without end but for the limit on references looked at.
    for (std::size_t i = 0; i < std::min(references.size(), LongestTow); ++i) {
        const Definition *towing = Find(references[i]);
        if (towing && towing->ObjectTypeReferenceCode == typeCode) {
            return towing;
        }
        if (towing) {
            const auto &further = towing->TowedByObjectRefNumbers;
            references.insert(references.end(), further.begin(), further.end());
        }
    }
    return nullptr;
}

// Unlike FindTowing, this follows just the first towing reference at each step. A vessel is its
// own result; an empty list or an unknown reference ends the walk with null.
const Definition *ObjectReader::FindVessel(const Definition &object) const {
    const Definition *vessel = &object;
    for (std::size_t i = 0; i < LongestTow && vessel && vessel->ObjectTypeReferenceCode != VesselCode; ++i) {
        vessel = vessel->TowedByObjectRefNumbers.empty() ? nullptr : Find(vessel->TowedByObjectRefNumbers.front());
    }
    // In a circle the walk stops at the limit while on some other type, so the type is tested once
    // more.
    return vessel && vessel->ObjectTypeReferenceCode == VesselCode ? vessel : nullptr;
}

NodeType ObjectReader::TypeOf(const Definition &object) const {
    // Tested before the user-defined types, so an object that passes both tests is a Source.
    if (IsSource(object)) {
        return NodeType::Source;
    }
    if (IsUserDefinedObjectType(object.ObjectTypeReferenceCode, revision_)) {
        return NodeType::UserDefined;
    }
    switch (object.ObjectTypeReferenceCode) {
    case VesselCode:
        return NodeType::Vessel;
    case StreamerCode:
        return NodeType::Streamer;
    case GunStringCode:
        return NodeType::GunString;
    case FloatCode: // a blank offset is far below 0, and a tail buoy's is often blank
        // With an along offset of -6000 and a streamer in its tow this is a Tailbuoy; with an
        // offset of 50, or without a streamer, it stays a Float.
        return object.AlongOffset < 0 && FindTowing(object, StreamerCode) ? NodeType::Tailbuoy : NodeType::Float;
    case EchoSounderCode:
        return NodeType::Echo;
    case MidPointCode:
        return NodeType::CMP;
    default:
        return NodeType::Other;
    }
}

int ObjectReader::OwnNumber(const Definition *object) const {
    // The call to at() throws for an unnumbered object. That can't happen with pointers from
    // objects_ or Find, as the constructor has numbered all of these.
    return object ? ownNumbers_.at(object->ObjectReferenceNumber) : 0;
}

P1NodeNumbers ObjectReader::NumbersOf(const Definition &object, NodeType type) const {
    P1NodeNumbers numbers;
    const Definition *vessel = FindVessel(object);
    // Without a vessel in the tow the number is 1, not the 0 that OwnNumber gives for null.
    numbers.vesselNumber = vessel ? OwnNumber(vessel) : 1;
    numbers.nodeNumber = OwnNumber(&object);
    if (type == NodeType::Source) {
        numbers.sourceNumber = numbers.nodeNumber;
    } else if (type == NodeType::Streamer) {
        numbers.streamerNumber = numbers.nodeNumber;
    } else if (type == NodeType::Tailbuoy) {
        // TypeOf chose Tailbuoy by this same search, so the streamer is there.
        numbers.streamerNumber = OwnNumber(FindTowing(object, StreamerCode));
    } else if (type == NodeType::CMP) { // between a source and a streamer, which are named as if they towed it
        numbers.nodeNumber = 0;
        // If several sources or several streamers are named, the last of each counts.
        for (const int reference : object.TowedByObjectRefNumbers) {
            const Definition *end = Find(reference);
            if (end && IsSource(*end)) {
                numbers.sourceNumber = OwnNumber(end);
            } else if (end && end->ObjectTypeReferenceCode == StreamerCode) {
                numbers.streamerNumber = OwnNumber(end);
            }
        }
    }
    return numbers;
}

std::vector<ObjectSummary> ObjectReader::Read() const {
    std::vector<ObjectSummary> objects;
    for (const Definition *definition : objects_) {
        ObjectSummary &object = objects.emplace_back();
        object.reference = definition->ObjectReferenceNumber;
        object.nodeType = TypeOf(*definition);
        object.numbers = NumbersOf(*definition, object.nodeType);
        object.name = definition->ObjectFullName;
        // Needs the type and numbers set above: a streamer without a short name is named after its
        // number, other objects after their reference.
        object.shortName = !definition->ObjectShortName.empty()    ? definition->ObjectShortName
                           : object.nodeType == NodeType::Streamer ? StreamerShortName(object.numbers.nodeNumber)
                                                                   : std::to_string(object.reference);
        object.typeName = definition->ObjectType;
        // Blank offsets become 0 only now, after TypeOf has judged the raw value.
        object.across = OffsetOrZero(definition->AcrossOffset);
        object.along = OffsetOrZero(definition->AlongOffset);
        object.above = OffsetOrZero(definition->AboveOffset);
    }
    return objects;
}

} // namespace

std::vector<ObjectSummary> FindObjects(const Px11Header &header, Px11Revision revision) {
    return ObjectReader(header, revision).Read();
}

} // namespace Domain
