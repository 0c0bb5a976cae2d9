/*
 * Answers questions about a decoded header by going through its record lists from one end. Nothing
 * is indexed or cached, so an answer reflects whatever has been appended by then. Numbers link the
 * records: a CRS number leads from one list to the matching entry of another.
 */
#include "px11/header.h"

#include "px11/entities/entities_hc.h"

#include <algorithm>

namespace Domain {

namespace {

/// The first entity whose member has the value; null for none.
template <class Entity> const Entity *FindFirst(const Px11Header &header, std::int32_t Entity::*member, int value) {
    const auto &all = header.All<Entity>();
    const auto found = std::find_if(all.begin(), all.end(), [&](const Entity &e) { return e.*member == value; });
    // Points into the header's own list, so it holds only until that list grows or is cleared.
    return found == all.end() ? nullptr : &*found;
}

} // namespace

// Frees the lists, so references and pointers taken from them dangle. The next non-const `All`
// makes a new list.
void Px11Header::Clear() {
    for (auto &list : lists_) {
        list.reset();
    }
}

const Px11::HC_CoordinateReferenceSystemImplicitIdentification *Px11Header::FindImplicitCRS(int crs) const {
    return FindFirst(*this, &Px11::HC_CoordinateReferenceSystemImplicitIdentification::CRSNumber, crs);
}

std::string Px11Header::FindCRSName(int crs) const {
    const auto *found = FindImplicitCRS(crs);
    return found ? found->CRSName : std::string();
}

// Looks at all records with the number, not just the first, so a repeated CRS matches if one of
// them has the type.
bool Px11Header::HasCRSOfType(int typeCode, int crs) const {
    const auto &all = All<Px11::HC_CoordinateReferenceSystemDetails_ExplicitDefinition>();
    return std::any_of(all.begin(), all.end(),
                       [&](const auto &e) { return e.CRSNumber == crs && e.CRSTypeCode == typeCode; });
}

bool Px11Header::IsCompoundCRS(int crs) const { return HasCRSOfType(7, crs); }

int Px11Header::FindCompoundHorizontalCRSNumber(int compoundCRS) const {
    const auto *found =
        FindFirst(*this, &Px11::HC_CompoundCRSHorizontalCRSIdentification::CompoundCRSNumber, compoundCRS);
    return found ? found->HorizontalCRSNumber : 0;
}

int Px11Header::FindCompoundVerticalCRSNumber(int compoundCRS) const {
    const auto *found =
        FindFirst(*this, &Px11::HC_CompoundCRSVerticalCRSIdentification::CompoundCRSNumber, compoundCRS);
    return found ? found->VerticalCRSNumber : 0;
}

int Px11Header::FindCoordinateSystemDimension(int crs) const {
    const auto *found = FindFirst(*this, &Px11::HC_CoordinateSystemDetails::CRSNumber, crs);
    return found ? found->Dimension : 0;
}

// Goes by the presence of a version 2 identification record, so an empty header counts as 1.1.
Px11Revision Px11Header::FormatRevision() const {
    return All<Px11::HC_FileIdentificationRecordv2>().empty() ? Px11Revision::Version11 : Px11Revision::Version20;
}

const Px11::HC_ObjectSummaryInformation *Px11Header::GetObjectSummary(int objectNumber) const {
    const auto &all = All<Px11::HC_ObjectSummaryInformation>();
    // Searches from the end, so a later summary of the same object replaces an earlier one.
    const auto found =
        std::find_if(all.rbegin(), all.rend(), [&](const auto &e) { return e.ObjectReferenceNumber == objectNumber; });
    return found == all.rend() ? nullptr : &*found;
}

} // namespace Domain
