/*
 * Builds lookup tables from the header, so that a data line's numbers lead straight to its CRS,
 * time system, object and record type. The constructor does all the work and its order matters:
 * CRSs and time systems must be there before the record types, which point to the former and copy
 * the latter. After that the tables don't change, which keeps the pointers handed out good for as
 * long as the cache lives.
 */
#include "p1/p111/p111_ref_cache.h"

#include "foundation/text/string_utils.h"
#include "px11/checks/variant_data.h"
#include "px11/entities/entities_hc.h"
#include "px11/entities/entities_p1_definitions.h"
#include "px11/header.h"

#include <algorithm>

namespace Domain {

namespace {

using Px11::REFDefinition;
using Extension = P111RecordType::Extension;

/// The first field that meets the condition.
Extension FindExtension(const std::vector<REFDefinition> &definitions, auto condition) {
    // Definitions that aren't set are passed over but still count in the index, which must match
    // the place of the value in the data: if only the second is set, the index is 1.
    const auto found = std::ranges::find_if(
        definitions, [&](const REFDefinition &definition) { return definition.set && condition(definition); });
    if (found == definitions.end()) {
        return {};
    }
    return {static_cast<int>(found - definitions.begin()), found->list.empty() ? 0 : found->list.front()};
}

Extension FindDepth(const std::vector<REFDefinition> &definitions, int identifier) {
    return FindExtension(definitions, [identifier](const REFDefinition &definition) {
        // A depth needs a listed CRS number; a tide is accepted without one and then gets number
        // 0.
        return definition.number == identifier && !definition.list.empty();
    });
}

bool IsTide(const REFDefinition &definition) {
    // Both words are needed, as "tidal" doesn't contain "tide".
    return Utils::ContainsText(definition.name, "tide", true) || Utils::ContainsText(definition.name, "tidal", true);
}

} // namespace

P111RefCache::P111RefCache(const Px11Header &header, PxRecordsVariantData &dataTypes, Px11Revision revision)
    : crss_(FindCRSs(header, dataTypes)), objects_(FindObjects(header, revision)) {
    for (std::size_t i = 0; i < objects_.size(); ++i) {
        // If a reference occurs twice, the last object with it is the one found.
        objectIndexes_[objects_[i].reference] = i;
    }
    for (const auto &system : header.All<Px11::HC_TimeReferenceSystem>()) {
        // Only a relative time system keeps its reference date; others get a default one.
        timeSystems_[system.TRSNumber] = {dataTypes.TRSDataType.Get(system.TRSNumber),
                                          system.RelativeFlag == 1 ? system.ReferenceDate : App::DateTime()};
    }
    for (const auto &type : header.All<Px11::P1_P1S1PositionRecordTypeDefinitions>()) {
        P111RecordType &position = positionTypes_[type.RecordTypeNumber];
        position = MakeRecordType(type.CRSNumberA, type.CRSNumberB, type.TRSNumber);
        position.waterDepth = FindDepth(type.RecordExtensionFieldDefinitions, 1);
        position.pointDepth = FindDepth(type.RecordExtensionFieldDefinitions, 3);
        position.tide = FindExtension(type.RecordExtensionFieldDefinitions, IsTide);
    }
    for (const auto &type : header.All<Px11::P1_R1ReceiverRecordTypeDefinition>()) {
        receiverTypes_[type.RecordTypeNumber] = MakeRecordType(type.CRSNumberA, type.CRSNumberB, type.TRSNumber);
    }
}

P111RecordType P111RefCache::MakeRecordType(int crsA, int crsB, int timeSystem) const {
    P111RecordType type{.isDefined = true};
    const int numbers[] = {crsA, crsB};
    for (int i = 0; i < 2; ++i) {
        const CRSSummary *crs = FindCRS(numbers[i]);
        type.crs[static_cast<std::size_t>(i)] = crs;
        // The first CRS of a kind wins. Geographic A with projected B gives `geographic` 0 and
        // `projected` 1; two projected ones give `projected` 0 and leave `geographic` at -1.
        if (crs && crs->kind == CRSSummary::Kind::Projected && type.projected < 0) {
            type.projected = i;
        } else if (crs && crs->kind == CRSSummary::Kind::Geographic && type.geographic < 0) {
            type.geographic = i;
        }
    }
    if (const auto found = timeSystems_.find(timeSystem); found != timeSystems_.end()) {
        type.timeSystem = found->second;
    }
    return type;
}

const CRSSummary *P111RefCache::FindCRS(int number) const {
    const auto found = crss_.find(number);
    return found == crss_.end() ? nullptr : &found->second;
}

const CRSSummary *P111RefCache::GridCRS() const {
    // P1 and S1 types go before R1 types, each in ascending order of type number, and the first
    // with a projected CRS decides.
    for (const auto *types : {&positionTypes_, &receiverTypes_}) {
        for (const auto &[number, type] : *types) {
            if (type.projected >= 0) {
                return type.crs[static_cast<std::size_t>(type.projected)];
            }
        }
    }
    return nullptr;
}

const ObjectSummary *P111RefCache::FindObject(int reference) const {
    const auto found = objectIndexes_.find(reference);
    return found == objectIndexes_.end() ? nullptr : &objects_[found->second];
}

const P111RecordType &P111RefCache::Find(const std::map<int, P111RecordType> &types, int number) {
    // Static, because a reference to it is returned; it stands in for each unknown number.
    static const P111RecordType None;
    const auto found = types.find(number);
    return found == types.end() ? None : found->second;
}

} // namespace Domain
