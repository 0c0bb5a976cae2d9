/*
 * Works out record numbers by scanning the header's present records at each call, so there is no
 * counter to keep in step with them. Only the numbers of standard units are remembered, and those
 * aren't checked against the header.
 */
#include "px11/export/px11_file_ref_manager.h"

#include "px11/entities/entities_hc.h"
#include "px11/header.h"

#include <algorithm>
#include <limits>

namespace Domain {

namespace {

constexpr int ReservedUnits = 4;

// With units 1, 2 and 9 and a lowest of 5 the answer is 10; with 1 and 2 alone it stays 5.
template <class Entity> int NextNumber(const Px11Header &header, std::int32_t Entity::*number, int lowest) {
    int next = lowest;
    for (const Entity &entity : header.All<Entity>()) {
        if (entity.*number < std::numeric_limits<int>::max()) { // nothing comes behind that one
            next = std::max(next, entity.*number + 1);
        }
    }
    return next;
}

} // namespace

int Px11FileRefManager::GetReservedUOMNumber(StandardUOM unit) {
    // Relies on these four being the first enumerators, 0 to 3, in this order.
    return unit >= StandardUOM::Metre && unit <= StandardUOM::Unity ? static_cast<int>(unit) + 1 : 0;
}

int Px11FileRefManager::GetStandardUOMNumber(StandardUOM unit) const {
    const auto found = standardUnits_.find(unit);
    return found == standardUnits_.end() ? 0 : found->second;
}

int Px11FileRefManager::NextUOMNumber() const {
    return NextNumber(header_, &Px11::HC_UnitsofMeasureDefinition::UnitNumber, ReservedUnits + 1);
}

int Px11FileRefManager::NextCRSNumber() const {
    return NextNumber(header_, &Px11::HC_CoordinateReferenceSystemImplicitIdentification::CRSNumber, 1);
}

int Px11FileRefManager::NextTransformationNumber() const {
    return NextNumber(header_, &Px11::HC_CoordinateTransformationImplicitIdentification::CoordinateTransformationNumber,
                      1);
}

} // namespace Domain
