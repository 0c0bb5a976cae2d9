/*
 * Finds where a P1/11 header refers to a vertical CRS and redirects those references to another
 * one. `FindVerticalCRS` yields the set of numbers that the other functions search for,
 * `FindVerticalFields` reports the places of the values per record type, and `DefineVerticalCRS`
 * supplies the number that `ReplaceVerticalCRS` then writes. Look fields up before replacing them:
 * afterwards the old numbers no longer lead to the water depths, unless the new number is one of
 * them. The header is the only state, and all functions work directly on its records.
 */
#include "tools/tide/vertical_crs_editing.h"

#include "epsg/database/epsg_db.h"
#include "epsg/entities/epsg_entities.h"
#include "foundation/text/string_utils.h"
#include "p1/p111/crs_summary.h"
#include "p1/reader/p1_reader.h"
#include "px11/entities/entities_crs.h"
#include "px11/entities/entities_hc.h"
#include "px11/entities/entities_p1_definitions.h"
#include "px11/entities/entities_preplot.h"
#include "px11/export/px11_file_builder.h"

#include <algorithm>
#include <stdexcept>

namespace Domain {

namespace {

using namespace Px11;
using PositionType = P1_P1S1PositionRecordTypeDefinitions;
using ReceiverType = P1_R1ReceiverRecordTypeDefinition;

constexpr int WaterDepthIdentifier = 1;
constexpr int PointDepthIdentifier = 3;

/// 0 when the header gives the CRS no axis.
int UnitNumberOf(const Px11Header &header, int crs) {
    const auto &axes = header.All<HC_CoordinateAxisDetails>();
    const auto axis = std::ranges::find(axes, crs, &HC_CoordinateAxisDetails::CRSNumber);
    return axis == axes.end() ? 0 : axis->UnitCode;
}

HeightUnit UnitOfNumber(const Px11Header &header, int number) {
    const auto &units = header.All<HC_UnitsofMeasureDefinition>();
    const auto unit = std::ranges::find(units, number, &HC_UnitsofMeasureDefinition::UnitNumber);
    // A number that the header does not define gives a default `HeightUnit` and no error; this
    // includes the 0 of a CRS without an axis.
    return unit == units.end() ? HeightUnit() : HeightUnit{unit->UnitName, MetresPerUnit(header, number)};
}

bool IsVerticalCRSReference(const Px11Header &header, const CRSNumbers &vertical, int crs) {
    // A compound CRS counts through its vertical part, any other by its own number. With 3 in
    // `vertical`, both CRS 3 and a compound CRS whose vertical part is 3 match.
    return vertical.contains(header.IsCompoundCRS(crs) ? header.FindCompoundVerticalCRSNumber(crs) : crs);
}

// A field that refers to several CRSs is left out, even if one of them is vertical: with 3 in
// `vertical`, the list {3} matches but {1, 3} does not.
bool RefersOnlyTo(const REFDefinition &field, const CRSNumbers &vertical) {
    return field.list.size() == 1 && vertical.contains(field.list.front());
}

bool IsHeightField(const REFDefinition &field, const CRSNumbers &vertical) {
    return field.number == WaterDepthIdentifier && RefersOnlyTo(field, vertical);
}

/// A depth may well be described as "tide corrected".
bool IsTideField(const REFDefinition &field, const CRSNumbers &vertical) {
    // There is no identifier to go by for a tide, so the name decides. Both depth identifiers are
    // ruled out first, since a depth whose name mentions the tide would pass for one.
    return field.number != WaterDepthIdentifier && field.number != PointDepthIdentifier &&
           RefersOnlyTo(field, vertical) &&
           (Utils::ContainsText(field.name, "tide", true) || Utils::ContainsText(field.name, "tidal", true));
}

template <class Type>
VerticalFields FieldsOfType(const Px11Header &header, const CRSNumbers &vertical, const Type &type) {
    VerticalFields fields;
    fields.coordinates = {IsVerticalCRSReference(header, vertical, type.CRSNumberA),
                          IsVerticalCRSReference(header, vertical, type.CRSNumberB),
                          IsVerticalCRSReference(header, vertical, type.CRSNumberC)};
    int place = 0;
    for (const REFDefinition &field : type.RecordExtensionFieldDefinitions) {
        if (IsHeightField(field, vertical)) {
            fields.heights.push_back(place);
        } else if (std::is_same_v<Type, PositionType> && IsTideField(field, vertical)) {
            // Only position records can get here, so receivers keep -1. If several fields qualify,
            // the last one stays.
            fields.tide = place;
        }
        // Every field advances the place, matching or not, because places index the full list of
        // extension fields. Callers use them as subscripts without a check.
        ++place;
    }
    return fields;
}

void CheckUnit(const Px11Header &header, const REFDefinition &field) {
    const HeightUnit own = UnitOfNumber(header, field.code);
    // `RefersOnlyTo` has let this field through, so its list has exactly one entry.
    const HeightUnit ofCRS = UnitOfVerticalCRS(header, field.list.front());
    if (own.Differs(ofCRS)) {
        throw std::runtime_error("The header defines the field \"" + field.name + "\" in the unit " + own.name +
                                 ", but its CRS in the unit " + ofCRS.name + ". Mend the header first.");
    }
}

void RenameCompoundCRS(Px11Header &header, int number, const std::string &name) {
    const auto rename = [&](auto &records) {
        for (auto &crs : records) {
            if (crs.CRSNumber == number) {
                crs.CRSName = name;
                // The code stood for the former pair of CRSs and would contradict the new name.
                crs.EPSGCRSCode = NullInteger;
            }
        }
    };
    rename(header.All<HC_CoordinateReferenceSystemImplicitIdentification>());
    rename(header.All<HC_CoordinateReferenceSystemDetails_ExplicitDefinition>());
}

} // namespace

CRSNumbers FindVerticalCRS(IP1Reader &reader, const EPSG::CoordRefSys &crs) {
    CRSNumbers numbers;
    EPSG::EPSG_DB *const database = reader.GetEPSGDB();
    for (const auto &[number, code] : reader.GetRefCodeMap()) {
        const EPSG::CoordRefSys *const own = database ? database->DAO<EPSG::CoordRefSys>().GetByCode(code) : nullptr;
        // With an EPSG code the codes alone are compared, which works without a database.
        // Otherwise the name must match that of a vertical CRS in the reader's database, and
        // without a database nothing is found.
        if (EPSG::IsEpsgCode(crs.code) ? code == crs.code : own && own->IsVertical() && own->name == crs.name) {
            numbers.insert(number);
        }
    }
    return numbers;
}

HeightUnit UnitOfVerticalCRS(const Px11Header &header, int number) {
    return UnitOfNumber(header, UnitNumberOf(header, number));
}

bool HasOtherDirection(const Px11Header &header, const CRSNumbers &numbers, const EPSG::CoordRefSys &crs) {
    if (!crs.coordSys || !crs.coordSys->axis1) {
        return false;
    }
    // Any orientation but "up" is taken for down, so the search is then for an axis that points
    // up.
    const char *const other = Utils::SameText(crs.coordSys->axis1->orientation, "up") ? "down" : "up";
    return std::ranges::any_of(header.All<HC_CoordinateAxisDetails>(), [&](const HC_CoordinateAxisDetails &axis) {
        return numbers.contains(axis.CRSNumber) && Utils::SameText(axis.AxisOrientation, other);
    });
}

VerticalTypes FindVerticalFields(const Px11Header &header, const CRSNumbers &vertical, FieldChanges changes) {
    const auto find = [&](const auto &types) {
        std::map<int, VerticalFields> found;
        for (const auto &type : types) {
            const VerticalFields fields = FieldsOfType(header, vertical, type);
            std::vector<int> changing;
            // Water depths stay as they are only when the run replaces just the tide and this type
            // has a tide field. A type without one, such as a receiver type, has its depths
            // changed instead, so their units are checked.
            if (!changes.replacesTide || changes.replacesCRS || fields.tide >= 0) {
                changing = fields.heights;
            }
            if (changes.replacesTide && fields.tide >= 0) {
                changing.push_back(fields.tide);
            }
            for (const int place : changing) {
                CheckUnit(header, type.RecordExtensionFieldDefinitions[static_cast<std::size_t>(place)]);
            }
            // Types without vertical values get an entry as well, so a missing number means that
            // the header does not define the type.
            found[type.RecordTypeNumber] = fields;
        }
        return found;
    };
    return {find(header.All<PositionType>()), find(header.All<ReceiverType>())};
}

int DefineVerticalCRS(const Px11Header &header, Px11FileBuilder &builder, const EPSG::CoordRefSys &crs,
                      const CRSNumbers &known) {
    const EPSG::CoordAxis *const axis = crs.coordSys ? crs.coordSys->axis1 : nullptr;
    // The unit has no name here, only its length in metres, such as 0.3048 for a foot; 0 stands
    // for a CRS without an axis or unit.
    const HeightUnit unit{{}, axis && axis->uom ? axis->uom->ToStandardUnit(1) : 0};
    // The same CRS may be defined under several numbers with different units. The lowest number
    // with a known unit of the right length is reused, which avoids a second definition.
    const auto same = std::ranges::find_if(known, [&](int number) {
        const HeightUnit defined = UnitOfVerticalCRS(header, number);
        return defined.IsKnown() && !defined.Differs(unit);
    });
    return same == known.end() ? builder.AddVerticalCRS(&crs) : *same;
}

void ReplaceVerticalCRS(Px11Header &header, const CRSNumbers &old, int number, bool withTideFields) {
    const std::string name = header.FindCRSName(number);
    const auto *const identification = header.FindImplicitCRS(number);
    for (auto &part : header.All<HC_CompoundCRSVerticalCRSIdentification>()) {
        if (old.contains(part.VerticalCRSNumber)) {
            part.VerticalCRSNumber = number;
            part.VerticalCRSName = name;
            // Only an implicitly identified CRS has a code to copy; for one defined explicitly the
            // field is emptied, so that no code of the old CRS remains.
            part.EPSGVerticalCRSCode = identification ? identification->EPSGCRSCode : NullInteger;
            // The compound name is built anew from both parts, as in "WGS 84 / UTM zone 31N + MSL
            // height".
            const int horizontal = header.FindCompoundHorizontalCRSNumber(part.CompoundCRSNumber);
            RenameCompoundCRS(header, part.CompoundCRSNumber, header.FindCRSName(horizontal) + " + " + name);
        }
    }
    const auto replaceIn = [&](auto &types) {
        for (auto &type : types) {
            // Only the places of the extension fields are used from this result. Its `coordinates`
            // no longer tell about compound CRSs, since the loop above has already redirected
            // them.
            const VerticalFields fields = FieldsOfType(header, old, type);
            const auto refer = [&](int place) -> REFDefinition & {
                REFDefinition &field = type.RecordExtensionFieldDefinitions[static_cast<std::size_t>(place)];
                field.list = {number};
                // The unit follows the CRS, as `CheckUnit` expects the two to agree.
                field.code = UnitNumberOf(header, number);
                return field;
            };
            for (const int place : fields.heights) {
                // A water depth field takes the name of its CRS, escaped for the header. A tide
                // field keeps its own name, by which `IsTideField` recognises it.
                refer(place).name = Utils::EncodeUnicodeEscapes(name);
            }
            if (withTideFields && fields.tide >= 0) {
                refer(fields.tide);
            }
            // This covers direct references to the vertical CRS. Compound numbers are not
            // replaced, as their definitions were edited above.
            for (int *crs : {&type.CRSNumberA, &type.CRSNumberB, &type.CRSNumberC}) {
                *crs = old.contains(*crs) ? number : *crs;
            }
        }
    };
    replaceIn(header.All<PositionType>());
    replaceIn(header.All<ReceiverType>());
}

bool HasPlannedHeights(const Px11Header &header, const CRSNumbers &vertical) {
    const auto isInCompound = [&](const auto &type) {
        // Only CRS A and B are looked at, and only as compounds, so a direct reference to the
        // vertical CRS does not count.
        return vertical.contains(header.FindCompoundVerticalCRSNumber(type.CRSNumberA)) ||
               vertical.contains(header.FindCompoundVerticalCRSNumber(type.CRSNumberB));
    };
    return std::ranges::any_of(header.All<P1_N1PreplotRecordTypeDefinition>(), isInCompound) ||
           std::ranges::any_of(header.All<P1_M1SurveyPerimeterDefinition>(), isInCompound);
}

} // namespace Domain
