/*
 * Rewrites the CRS definitions of a parsed header so that they fit the converted coordinates,
 * while coordinates that stay as they are keep a definition of their old CRS. FindHeaderCRSNumbers
 * finds the numbers at stake, FindConvertedTypes uses them to decide which record types are
 * converted, and ReplaceHeaderCRS takes both results and edits the header in place. The new CRSs
 * take over the numbers of the old ones, so converted record types need no change. The old
 * definitions move to free numbers and go once nothing needs them.
 */
#include "tools/convert/header_crs_editing.h"

#include "epsg/entities/epsg_entities.h"
#include "epsg/multi_crs_selection.h"
#include "px11/entities/entities_crs.h"
#include "px11/entities/entities_p1_definitions.h"
#include "px11/entities/entities_preplot.h"
#include "px11/export/px11_file_builder.h"
#include "px11/mapping/axis_order.h"

#include <algorithm>
#include <functional>
#include <set>

namespace Domain {

namespace {

using namespace Px11;
using CRSDetails = HC_CoordinateReferenceSystemDetails_ExplicitDefinition;
using CRSIdentification = HC_CoordinateReferenceSystemImplicitIdentification;
using TransformationEnds = HC_CoordinateTransformationDetails;
using Visit = std::function<void(int &number)>;

constexpr int ProjectedType = 1;
constexpr int Geographic2DType = 2;
constexpr int WGS84Code = 4326;
constexpr int Geographic3DTo2DMethod = 9659;

template <class... Entity> void ForEachList(Px11Header &header, auto visit) { (visit(header.All<Entity>()), ...); }

// Removing, renumbering and sorting all rely on this list: a record type that is missing here
// would stay behind under its old number. It covers the number of the CRS that a record belongs
// to; references to other CRSs, such as the BaseCRSNumber, are visited separately.
void ForEachCRSList(Px11Header &header, auto visit) {
    ForEachList<CRSIdentification, CRSDetails, HC_CompoundCRSHorizontalCRSIdentification,
                HC_CompoundCRSVerticalCRSIdentification, HC_BaseCRSDetails, HC_GeodeticDatumDetails,
                HC_PrimeMeridianDetails, HC_EllipsoidDetails, HC_VerticalDatumDetails, HC_EngineeringDatumDetails,
                HC_ProjectionConversionDetails, HC_ProjectionConversionMethodDetails,
                HC_ProjectionConversionParameterDetails, HC_CoordinateSystemDetails, HC_CoordinateAxisDetails>(header,
                                                                                                               visit);
}

void ForEachTransformationList(Px11Header &header, auto visit) {
    ForEachList<HC_CoordinateTransformationImplicitIdentification, HC_CoordinateTransformationName, TransformationEnds,
                HC_CoordinateTransformationMethodDetails, HC_TransformationParameterFileDetails,
                HC_TransformationParameterDetails>(header, visit);
}

/// Of the CRS that a record helps to define.
constexpr auto NumberOf = [](auto &record) -> auto & {
    // Parts of a compound CRS belong to the compound, not to the CRS they name. The result is a
    // reference, because MoveAside assigns the new number through it.
    if constexpr (requires { record.CompoundCRSNumber; }) {
        return record.CompoundCRSNumber;
    } else {
        return record.CRSNumber;
    }
};

/// Where definitions name a CRS for its datum, whatever its axes.
void ForEachDatumReference(Px11Header &header, const Visit &visit) {
    for (auto &base : header.All<HC_BaseCRSDetails>()) {
        visit(base.BaseCRSNumber);
    }
    for (auto &ends : header.All<TransformationEnds>()) {
        visit(ends.SourceCRSNumber);
        visit(ends.TargetCRSNumber);
    }
}

/// Where the CRS of coordinates is named that stay as they are.
void ForEachUnconvertedReference(Px11Header &header, const ConvertedTypes &converted, const Visit &visit) {
    const auto visitType = [&](auto &type, bool isConverted) {
        // CRS A and B of a converted type are passed over on purpose: they keep their numbers,
        // under which the new definitions will stand. CRS C is visited in either case, as
        // FindConvertedTypes judges a type by A and B alone.
        if (!isConverted) {
            visit(type.CRSNumberA);
            visit(type.CRSNumberB);
        }
        if constexpr (requires { type.CRSNumberC; }) {
            visit(type.CRSNumberC);
        }
    };
    for (auto &type : header.All<P1_P1S1PositionRecordTypeDefinitions>()) {
        // Throws for a type number that the map lacks, so `converted` must come from
        // FindConvertedTypes for this same header.
        visitType(type, converted.positions.at(type.RecordTypeNumber));
    }
    for (auto &type : header.All<P1_R1ReceiverRecordTypeDefinition>()) {
        visitType(type, converted.receivers.at(type.RecordTypeNumber));
    }
    for (auto &type : header.All<P1_N1PreplotRecordTypeDefinition>()) {
        visitType(type, converted.preplots.at(type.PreplotTypeReferenceNumber));
    }
    for (auto &type : header.All<P2_PreplotRecordTypeDefinition>()) {
        visitType(type, converted.p2Preplots.at(type.PreplotTypeReferenceNumber));
    }
    for (auto &type : header.All<P1_M1SurveyPerimeterDefinition>()) {
        visitType(type, converted.perimeters.at(type.PerimeterNumber));
    }
    for (auto &type : header.All<P1_D1CurrentPredictionRecordDefinition>()) {
        visit(type.CRSNumber);
    }
}

Visit Renumbering(int from, int to) {
    return [from, to](int &number) { number = number == from ? to : number; };
}

void RemoveCRSRecords(Px11Header &header, int number) {
    ForEachCRSList(header, [&](auto &list) { std::erase_if(list, [&](auto &r) { return NumberOf(r) == number; }); });
}

void RemoveTransformationsIf(Px11Header &header, auto hasEnds) {
    // The numbers are gathered before anything is erased, since the list of ends is itself among
    // those that lose records. A transformation without a record of its ends is never matched.
    std::set<int> removed;
    for (const auto &ends : header.All<TransformationEnds>()) {
        if (hasEnds(ends.SourceCRSNumber, ends.TargetCRSNumber)) {
            removed.insert(ends.CoordinateTransformationNumber);
        }
    }
    ForEachTransformationList(header, [&](auto &list) {
        std::erase_if(list, [&](auto &record) { return removed.contains(record.CoordinateTransformationNumber); });
    });
}

void RemoveTransformationsOfCRS(Px11Header &header, int number) {
    RemoveTransformationsIf(header, [=](int source, int target) { return source == number || target == number; });
}

/// Those without HC,1,8,1 come last.
void RenumberTransformations(Px11Header &header) {
    std::map<int, int> numbers;
    const auto newNumber = [&](int old) {
        // The size is read before the insertion, so the first number becomes 1, and emplace leaves
        // a known number as it is. Ends in the order 5, 2 and a name record for 9 give 5 to 1, 2
        // to 2 and 9 to 3.
        return numbers.emplace(old, static_cast<int>(numbers.size()) + 1).first->second;
    };
    for (const auto &ends : header.All<TransformationEnds>()) {
        newNumber(ends.CoordinateTransformationNumber);
    }
    ForEachTransformationList(header, [&](auto &list) {
        for (auto &record : list) {
            record.CoordinateTransformationNumber = newNumber(record.CoordinateTransformationNumber);
        }
    });
}

void SortCRSRecords(Px11Header &header) {
    // Stable, so that records of one CRS, such as its parameters, keep their order among
    // themselves.
    ForEachCRSList(header, [](auto &list) { std::ranges::stable_sort(list, {}, NumberOf); });
}

/// Blank for a CRS without one.
int EPSGCodeOf(const Px11Header &header, int number) {
    const CRSIdentification *const crs = header.FindImplicitCRS(number);
    const int code = crs ? crs->EPSGCRSCode : NullInteger;
    // A header may name WGS 84 without giving its code. The name is accepted only for a 2D
    // geographic CRS, so that a 3D one isn't taken for 4326.
    const bool isNamedWGS84 = crs && header.HasCRSOfType(Geographic2DType, number) && EPSG::IsWGS84(0, crs->CRSName);
    return EPSG::IsEpsgCode(code) ? code : isNamedWGS84 ? WGS84Code : NullInteger;
}

// Compares direction and unit at each place in the order; axis names count only through the
// direction. Latitude before longitude differs from longitude before latitude, and degrees differ
// from radians. Two CRSs without axis records count as the same.
bool HaveSameAxes(const Px11Header &header, int one, int other) {
    const auto axesOf = [&](int number) {
        std::map<int, std::pair<bool, int>> axes;
        for (const auto &axis : header.All<HC_CoordinateAxisDetails>()) {
            if (axis.CRSNumber == number) {
                axes[axis.CoordinateOrder] = {PointsNorth(axis.AxisName, axis.AxisOrientation), axis.UnitCode};
            }
        }
        return axes;
    };
    return axesOf(one) == axesOf(other);
}

/// First the old definitions make room, then the new ones come, then those of the old go that nothing needs.
class CRSReplacement {
  public:
    CRSReplacement(Px11Header &header, const ConvertedTypes &converted) : header_(header), converted_(converted) {}

    // Gives the old definition another number and takes along whatever must go on meaning the old
    // CRS. With number 1 and free number 6, an unconverted type with CRS A 1 now has 6, while a
    // converted one keeps 1 and so gets the definition that is added next. Call it before that
    // definition is added, or the new records would be moved too.
    void MoveAside(int number, int freeNumber) {
        const Visit renumber = Renumbering(number, freeNumber);
        ForEachCRSList(header_, [&](auto &list) {
            for (auto &record : list) {
                renumber(NumberOf(record));
            }
        });
        for (auto &part : header_.All<HC_CompoundCRSHorizontalCRSIdentification>()) {
            renumber(part.HorizontalCRSNumber);
        }
        for (auto &version : header_.All<HC_CoordinateReferenceSystemRelatedFileVersion>()) {
            std::ranges::for_each(version.CRSNumbers, renumber);
        }
        ForEachDatumReference(header_, renumber);
        ForEachUnconvertedReference(header_, converted_, renumber);
        old_.insert(freeNumber);
    }

    /// Other definitions of the CRS that has just been added hand their references over to it.
    void Supersede(int newNumber) {
        const int code = EPSGCodeOf(header_, newNumber);
        for (const CRSIdentification &crs : std::vector(header_.All<CRSIdentification>())) {
            // Two CRSs without a code must not pass for the same one, hence the test for
            // NullInteger.
            if (code == NullInteger || crs.CRSNumber == newNumber || EPSGCodeOf(header_, crs.CRSNumber) != code) {
                continue;
            }
            // Shifts of other CRSs may lead to WGS 84, so its transformations are kept and their
            // ends redirected below.
            if (code != WGS84Code) { // the new definition brings its own shift
                RemoveTransformationsOfCRS(header_, crs.CRSNumber);
            }
            // Must run before the next step, which knows such transformations by their equal ends:
            // with 8 superseded by 3, one from 8 to 3 becomes one from 3 to 3.
            ForEachDatumReference(header_, Renumbering(crs.CRSNumber, newNumber));
            RemoveTransformationsIf(header_, std::equal_to()); // that lay between two definitions of one CRS
            // Unconverted coordinates are still written in the old axis order and units. If these
            // differ, the references stay, and RemoveUnneeded then keeps the old definition.
            if (HaveSameAxes(header_, crs.CRSNumber, newNumber)) {
                ForEachUnconvertedReference(header_, converted_, Renumbering(crs.CRSNumber, newNumber));
            }
            old_.insert(crs.CRSNumber);
        }
    }

    void RemoveUnneeded() {
        // A compound CRS holds its projected one, and that its base.
        for (bool removed = true; removed;) {
            // Found anew in each round, as a removal can free further CRSs. With compound 9 on
            // projected 7 on base 6, all old and not referred to elsewhere, the rounds remove 9,
            // then 7, then 6, and a fourth finds nothing and ends the loop.
            const std::set<int> needed = NeededNumbers();
            // The predicate also does the work: it removes the records, and its result then drops
            // the number from `old_`. Remove must therefore leave `old_` alone.
            removed = std::erase_if(old_, [&](int number) {
                          if (!needed.contains(number)) {
                              Remove(number);
                          }
                          return !needed.contains(number);
                      }) > 0;
        }
    }

  private:
    // The ends of transformations don't count as a need. An old CRS that only a transformation
    // names is removed, and Remove takes the transformation with it.
    std::set<int> NeededNumbers() {
        std::set<int> needed;
        ForEachUnconvertedReference(header_, converted_, [&](int &number) { needed.insert(number); });
        for (const auto &part : header_.All<HC_CompoundCRSHorizontalCRSIdentification>()) {
            needed.insert(part.HorizontalCRSNumber);
        }
        for (const auto &base : header_.All<HC_BaseCRSDetails>()) {
            needed.insert(base.BaseCRSNumber);
        }
        return needed;
    }

    void Remove(int number) {
        RemoveCRSRecords(header_, number);
        RemoveTransformationsOfCRS(header_, number);
        std::erase_if(header_.All<HC_CoordinateReferenceSystemRelatedFileVersion>(), [&](auto &version) {
            // Drops an entry only when this number was its last; one that listed no CRS to begin
            // with stays.
            return std::erase(version.CRSNumbers, number) > 0 && version.CRSNumbers.empty();
        });
    }

    Px11Header &header_;
    const ConvertedTypes &converted_;
    // Candidates for removal: the numbers that MoveAside gave out and those of superseded
    // definitions. A CRS that isn't in here is never removed, even if nothing refers to it.
    std::set<int> old_;
};

struct CompoundCRSDetails {
    int number;
    int horizontal;
    int vertical;
};

std::vector<CompoundCRSDetails> FindCompoundCRSs(const Px11Header &header, const HeaderCRSNumbers &numbers) {
    std::vector<CompoundCRSDetails> compounds;
    for (const CRSDetails &crs : header.All<CRSDetails>()) {
        const int horizontal = header.FindCompoundHorizontalCRSNumber(crs.CRSNumber);
        if (header.IsCompoundCRS(crs.CRSNumber) && (horizontal == numbers.projected || horizontal == numbers.base)) {
            compounds.push_back({crs.CRSNumber, horizontal, header.FindCompoundVerticalCRSNumber(crs.CRSNumber)});
        }
    }
    return compounds;
}

/// The realization that CRS B lies on, or that its shift leads to.
const EPSG::CoordRefSys *FindWGS84(const MultiCRSSelectionEPSGParms &selection) {
    const EPSG::CoordOp *const shift = selection.OutputWGS84Op;
    for (const EPSG::CoordRefSys *crs :
         {selection.OutputGeogCRS, shift ? shift->targetCRS : nullptr, shift ? shift->sourceCRS : nullptr}) {
        if (crs && crs->IsWGS84()) {
            return crs;
        }
    }
    // Can be null, which ReplaceHeaderCRS allows for by adding no WGS 84 definition.
    return selection.OutputWGS84CRS;
}

} // namespace

HeaderCRSNumbers FindHeaderCRSNumbers(const Px11Header &header, const std::map<int, int> &crsCodes, int projectedCode,
                                      int baseCode) {
    const auto findCRSNumber = [&](auto fits) {
        // The map is ordered by number, so the lowest fitting CRS wins; -1 stands for none.
        const auto found = std::ranges::find_if(crsCodes, [&](auto &crs) { return fits(crs.first, crs.second); });
        return found == crsCodes.end() ? -1 : found->first;
    };
    HeaderCRSNumbers numbers;
    numbers.projected = findCRSNumber(
        [&](int number, int code) { return code == projectedCode && header.HasCRSOfType(ProjectedType, number); });
    const auto &bases = header.All<HC_BaseCRSDetails>();
    const auto base = std::ranges::find(bases, numbers.projected, &HC_BaseCRSDetails::CRSNumber);
    // The base that the projected CRS itself names has priority, whatever its code. `baseCode`
    // decides only when there is no such record.
    numbers.base = findCRSNumber([&](int number, int code) {
        return number != numbers.projected && (base == bases.end() ? code == baseCode : number == base->BaseCRSNumber);
    });
    numbers.wgs84 = findCRSNumber([&](int number, int) { return EPSGCodeOf(header, number) == WGS84Code; });
    return numbers;
}

ConvertedTypes FindConvertedTypes(const Px11Header &header, const HeaderCRSNumbers &numbers,
                                  std::vector<std::string> &warnings) {
    const auto warnRecordTypeCRS = [&](const std::string &name, int typeNumber, const auto &type) {
        const auto fits = [&](int reference, int wanted, const char *what) {
            // A compound CRS is judged by its horizontal part: if 5 is a compound on 1 and the
            // projected CRS is 1, a type with CRS A 5 fits.
            const int horizontal =
                header.IsCompoundCRS(reference) ? header.FindCompoundHorizontalCRSNumber(reference) : reference;
            if (horizontal != wanted) {
                warnings.push_back("Warning: " + name + " record type " + std::to_string(typeNumber) +
                                   " does not contain the " + what +
                                   ", coordinates will not be converted for this record type");
            }
            return horizontal == wanted;
        };
        // Kept in a variable so that CRS B is checked even when CRS A has failed, and both
        // warnings are given.
        const bool gridFits = fits(type.CRSNumberA, numbers.projected, "projected CRS in CRS A");
        return fits(type.CRSNumberB, numbers.base, "geographic CRS in CRS B") && gridFits;
    };
    ConvertedTypes types;
    for (const auto &type : header.All<P1_P1S1PositionRecordTypeDefinitions>()) {
        types.positions[type.RecordTypeNumber] = warnRecordTypeCRS("Position", type.RecordTypeNumber, type);
    }
    for (const auto &type : header.All<P1_R1ReceiverRecordTypeDefinition>()) {
        types.receivers[type.RecordTypeNumber] = warnRecordTypeCRS("Receiver", type.RecordTypeNumber, type);
    }
    for (const auto &type : header.All<P1_N1PreplotRecordTypeDefinition>()) {
        const int number = type.PreplotTypeReferenceNumber;
        types.preplots[number] = warnRecordTypeCRS("Preplot", number, type);
    }
    for (const auto &type : header.All<P2_PreplotRecordTypeDefinition>()) {
        const int number = type.PreplotTypeReferenceNumber;
        types.p2Preplots[number] = warnRecordTypeCRS("Preplot", number, type);
    }
    for (const auto &type : header.All<P1_M1SurveyPerimeterDefinition>()) {
        types.perimeters[type.PerimeterNumber] = warnRecordTypeCRS("Perimeter", type.PerimeterNumber, type);
    }
    return types;
}

int ReplaceHeaderCRS(Px11Header &header, Px11FileBuilder &builder, const MultiCRSSelectionEPSGParms &selection,
                     const HeaderCRSNumbers &numbers, const ConvertedTypes &converted,
                     std::vector<std::string> &warnings) {
    const EPSG::CoordRefSys *const wgs84 = FindWGS84(selection);
    const bool baseIsWGS84 = wgs84 && wgs84->code == selection.OutputGeogCRS->code;
    const bool hasOwnNumber = numbers.wgs84 != -1 && numbers.wgs84 != numbers.base;
    int freeNumber = Px11FileRefManager(header).NextCRSNumber();
    // With base 2, WGS 84 under 3 and 5 as the next free number, the result is 2 if CRS B's base
    // is the chosen WGS 84, else 3. Had the header no WGS 84, it would be 5, and the free numbers
    // would go on from 6.
    const int wgs84Number = baseIsWGS84 ? numbers.base : hasOwnNumber ? numbers.wgs84 : freeNumber++;
    // Taken before the moves, which change the horizontal numbers that are needed to build the
    // compounds again.
    const std::vector<CompoundCRSDetails> compounds = FindCompoundCRSs(header, numbers);

    CRSReplacement replacement(header, converted);
    replacement.MoveAside(numbers.base, freeNumber++);
    replacement.MoveAside(numbers.projected, freeNumber++);
    // Moved even when CRS B's base is WGS 84 and no separate definition follows: Supersede then
    // hands its references to the new base.
    if (hasOwnNumber && wgs84) {
        replacement.MoveAside(numbers.wgs84, freeNumber++);
    }
    for (const CompoundCRSDetails &compound : compounds) {
        replacement.MoveAside(compound.number, freeNumber++);
    }

    // Each definition is superseded right after it is added, since Supersede looks its code up in
    // the header. The projected CRS comes second because it names the base.
    replacement.Supersede(builder.AddGeographicCRS(numbers.base, selection.OutputGeogCRS));
    replacement.Supersede(builder.AddProjectedCRS(numbers.projected, numbers.base, selection.OutputCRS));
    if (wgs84 && !baseIsWGS84) {
        replacement.Supersede(builder.AddGeographicCRS(wgs84Number, wgs84));
    }
    // The compounds return under their old numbers, now on the new horizontal CRS. Their vertical
    // CRS was never moved, so its number still holds.
    for (const CompoundCRSDetails &compound : compounds) {
        builder.AddCompoundCRS(compound.number, compound.horizontal, compound.vertical);
    }
    replacement.RemoveUnneeded();

    builder.RegisterHeaderCRSNumbers();
    if (selection.OutputWGS84Op) {
        // A transformation that can't be added costs only a warning; the CRS definitions stay
        // replaced.
        if (const std::string error = builder.AddTransformation(*selection.OutputWGS84Op); !error.empty()) {
            warnings.push_back("Warning: " + error);
        }
    }
    if (selection.Geog3DTo2DOp &&
        std::ranges::none_of(header.All<HC_CoordinateTransformationMethodDetails>(), [](const auto &method) {
            return method.CoordinateOperationMethodCode == Geographic3DTo2DMethod;
        })) {
        builder.AddTransformation(*selection.Geog3DTo2DOp); // where the header has WGS 84 in 3D
    }
    // Waits until transformations have been both removed and added, so that the numbers run from 1
    // without gaps.
    RenumberTransformations(header);
    SortCRSRecords(header);
    // The example points were worked out for the old CRSs and would contradict the new
    // definitions.
    header.All<HC_ExamplePointConversion>().clear();
    header.All<HC_Examplepointconversion_involvingadynamicCRS>().clear();
    return wgs84Number;
}

} // namespace Domain
