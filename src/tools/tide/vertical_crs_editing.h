#pragma once

#include "tools/tide/height_unit.h"

#include <array>
#include <map>
#include <set>
#include <string>
#include <vector>

/// What a P1/11 header says about the values in one vertical CRS, and how it gets another.
namespace Domain {

class IP1Reader;
class Px11FileBuilder;
class Px11Header;

namespace EPSG {
class CoordRefSys;
}

/// The numbers under which a header defines one CRS; nearly always one.
using CRSNumbers = std::set<int>;

/// By its EPSG code; one without is found by its name, since each file numbers those anew. Empty when the reader's
/// header lacks it.
CRSNumbers FindVerticalCRS(IP1Reader &reader, const EPSG::CoordRefSys &crs);
HeightUnit UnitOfVerticalCRS(const Px11Header &header, int number);
/// Whether the header's own axis for one of these numbers points up and that of the CRS down, or the reverse.
bool HasOtherDirection(const Px11Header &header, const CRSNumbers &numbers, const EPSG::CoordRefSys &crs);

/// Where the lines of one record type have values in the vertical CRS.
struct VerticalFields {
    std::array<bool, 3> coordinates{}; ///< the third of CRS A, B and C
    std::vector<int> heights;          ///< places among the extension values, from 0: the water depths
    int tide = -1;                     ///< receivers have none

    bool HasDepths() const { return coordinates[0] || coordinates[1] || coordinates[2] || !heights.empty(); }
};

/// By record type number, for all that the header defines.
struct VerticalTypes {
    std::map<int, VerticalFields> positions;
    std::map<int, VerticalFields> receivers;
};

/// What a run does with the extension fields.
struct FieldChanges {
    bool replacesTide = false;
    bool replacesCRS = false;
};

/// Raises a `std::runtime_error` when a field that changes has a unit of another length than the CRS.
VerticalTypes FindVerticalFields(const Px11Header &header, const CRSNumbers &vertical, FieldChanges changes);

/// Adds the CRS unless the header has it under one of the `known` numbers. Returns its number, 0 when it lacks a unit.
int DefineVerticalCRS(const Px11Header &header, Px11FileBuilder &builder, const EPSG::CoordRefSys &crs,
                      const CRSNumbers &known);

/// Compound CRSs, record types and their height fields refer to the new number from now on, and on request the tide
/// fields. The old definition stays, for what still refers to it.
void ReplaceVerticalCRS(Px11Header &header, const CRSNumbers &old, int number, bool withTideFields);

/// Whether preplot or perimeter points are given in a compound CRS of which this one is a part.
bool HasPlannedHeights(const Px11Header &header, const CRSNumbers &vertical);

} // namespace Domain
