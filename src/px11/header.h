#pragma once

#include "px11/values/record_types.h"

#include <array>
#include <cstddef>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace Domain {

namespace Px11 {
struct HC_CoordinateReferenceSystemImplicitIdentification;
struct HC_ObjectSummaryInformation;
} // namespace Px11

/// The decoded header of a file: for every record type the entities of all its lines, in the order of the file. Whoever
/// reads or builds a header appends to `All`. Where a file repeats a number, the look-ups answer from the first record.
class Px11Header {
  public:
    template <class Entity> std::vector<Entity> &All() {
        auto &list = lists_.at(static_cast<std::size_t>(Entity::type));
        if (!list) {
            list = std::make_unique<ListOf<Entity>>();
        }
        return static_cast<ListOf<Entity> &>(*list).entities;
    }
    template <class Entity> const std::vector<Entity> &All() const {
        static const std::vector<Entity> none;
        const auto &list = lists_.at(static_cast<std::size_t>(Entity::type));
        return list ? static_cast<const ListOf<Entity> &>(*list).entities : none;
    }
    void Clear();

    /// Empty for a number that no HC,1,3,0 defines.
    std::string FindCRSName(int crs) const;
    /// Null when there is none.
    const Px11::HC_CoordinateReferenceSystemImplicitIdentification *FindImplicitCRS(int crs) const;
    bool HasCRSOfType(int typeCode, int crs) const;
    bool IsCompoundCRS(int crs) const;
    /// Each `Find...` gives 0 when there is none.
    int FindCompoundHorizontalCRSNumber(int compoundCRS) const;
    int FindCompoundVerticalCRSNumber(int compoundCRS) const;
    int FindCoordinateSystemDimension(int crs) const;
    /// 2.0 for a header that begins with "IOGP", else 1.1.
    Px11Revision FormatRevision() const;
    /// From the last HC,2,3,0 with that number; null when there is none. Valid until the header changes.
    const Px11::HC_ObjectSummaryInformation *GetObjectSummary(int objectNumber) const;

  private:
    struct List {
        virtual ~List() = default;
    };
    template <class Entity> struct ListOf final : List { std::vector<Entity> entities; };

    std::array<std::unique_ptr<List>, static_cast<std::size_t>(Px11::RecordType::M6) + 1> lists_;
};

} // namespace Domain
