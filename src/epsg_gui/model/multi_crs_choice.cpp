/*
 * Works out what a conversion between two CRSs needs, and turns the choices made into a selection
 * that can be run. The `Needs` and `Offers` methods and the filters serve the choosing;
 * `MakeSelection` then checks the choice, adapts the transformation and plans the chain. Stored
 * entities aren't altered: where an end or a code has to differ, a copy is made and kept in the
 * selection's `Copies`. The order in `MakeSelection` matters, as the bases must have distinct
 * codes before anything is placed between them.
 */
#include "epsg_gui/model/multi_crs_choice.h"

#include "epsg/epsg_module_data.h"
#include "epsg/projections/projection.h"
#include "epsg/transformations/custom_concatenated_operation.h"
#include "epsg/transformations/operation_path.h"
#include "epsg/wgs84_shift.h"
#include "foundation/app_constants.h"

#include <algorithm>
#include <cmath>
#include <limits>

using namespace Domain::EPSG;

namespace Gui {

namespace {

using Selection = Domain::MultiCRSSelectionEPSGParms;

// `Neither` also stands for a missing operation or a CRS without a base.
enum class End { Neither, Source, Target };

/// The end of the operation at which this CRS lies: its base, or one that positions are the same in.
End FindEnd(const Picked &operation, const Picked &crs) {
    const CoordOp *stored = operation.GetOperation();
    const Picked base = crs.GetBase();
    const CoordRefSys *baseCRS = base.GetCRS();
    if (!stored || !baseCRS) {
        return End::Neither;
    }
    // Both ends are compared by identity before either is compared by frame. An operation whose
    // source merely shares the frame of the base, but whose target is the base itself, thus gives
    // `Target`.
    const auto isBase = [&](int code) { return base.IsSameAs({operation.database, code}); };
    const auto isLikeBase = [&](const CoordRefSys *end) { return end && HaveSameFrame(*baseCRS, *end); };
    return isBase(stored->sourceCRSCode)   ? End::Source
           : isBase(stored->targetCRSCode) ? End::Target
           : isLikeBase(stored->sourceCRS) ? End::Source
           : isLikeBase(stored->targetCRS) ? End::Target
                                           : End::Neither;
}

// Either direction counts. The transformation must exist, as it is dereferenced unchecked. Its end
// codes are looked at within its own database, so an equal user code from another database is no
// match.
bool LiesBetweenBases(const MultiCRSChoice &choice) {
    const Picked &operation = choice.transformation;
    const CoordOp &stored = *operation.GetOperation();
    const Picked ends[] = {{operation.database, stored.sourceCRSCode}, {operation.database, stored.targetCRSCode}};
    const Picked input = choice.input.GetBase();
    const Picked output = choice.output.GetBase();
    return (input.IsSameAs(ends[0]) && output.IsSameAs(ends[1])) ||
           (input.IsSameAs(ends[1]) && output.IsSameAs(ends[0]));
}

// The selection shares ownership of the copy, so the plain pointer stays good for as long as
// `Copies` holds it, even when the vector grows.
template <class T> T *AddCopy(Selection &selection, const T &entity) {
    const auto copy = std::make_shared<T>(entity);
    selection.Copies.push_back(copy);
    return copy.get();
}

CoordOp *AddCopyBetween(Selection &selection, const CoordOp &operation, CoordRefSys *source, CoordRefSys *target) {
    CoordOp *copy = AddCopy(selection, operation);
    copy->metaData.dataSource = EntityMetaData().dataSource; // the dataset has it between other CRSs
    // The directions of the steps are read from the original, not from the copy, whose new ends
    // may match none of its steps.
    copy->inverseSteps.clear();
    for (const OperationStep &step : GetSteps(operation)) {
        copy->inverseSteps.push_back(step.inverse);
    }
    // Pointer and code must change together, since the code here compares sometimes one and
    // sometimes the other.
    copy->sourceCRS = source;
    copy->sourceCRSCode = source->code;
    copy->targetCRS = target;
    copy->targetCRSCode = target->code;
    return copy;
}

/// The planner knows CRSs by their codes alone, and would take two bases of one code for the same.
void SeparateBases(const MultiCRSChoice &choice, Selection &selection) {
    // Only different bases with one code need separating, such as two user CRSs from different
    // databases.
    if (selection.InputGeogCRS->code != selection.OutputGeogCRS->code ||
        choice.input.GetBase().IsSameAs(choice.output.GetBase())) {
        return;
    }
    // The larger of the two next codes is used, so that it is new to both databases. With 7 and 12
    // the output base becomes 12, and the output CRS 13 if its own code equals that of the input
    // CRS.
    const int freeCode = std::max(choice.input.database->DAO<CoordRefSys>().NextUserCode(),
                                  choice.output.database->DAO<CoordRefSys>().NextUserCode());
    selection.OutputGeogCRS = AddCopy(selection, *selection.OutputGeogCRS);
    selection.OutputGeogCRS->code = freeCode;
    // The CRS is copied too, as it has to point to the renumbered base.
    selection.OutputCRS = AddCopy(selection, *selection.OutputCRS);
    selection.OutputCRS->baseCRS = selection.OutputGeogCRS;
    selection.OutputCRS->baseCRSCode = freeCode;
    if (selection.OutputCRS->code == selection.InputCRS->code) {
        selection.OutputCRS->code = freeCode + 1;
    }
}

/// The chosen transformation, or a copy that lies between the two bases where it doesn't.
CoordOp *AdaptTransformation(const MultiCRSChoice &choice, Selection &selection) {
    CoordOp *chosen = choice.transformation.GetOperation();
    if (LiesBetweenBases(choice)) {
        return chosen;
    }
    // If the input base lies at the target of the operation, or the output base at its source, the
    // copy runs from output to input. For an operation from ED50 to WGS 84 with an input on WGS
    // 84, the source of the copy is the output base. Where neither end is recognized, the user's
    // link decides.
    const End inputEnd = FindEnd(choice.transformation, choice.input);
    const End outputEnd = FindEnd(choice.transformation, choice.output);
    const bool fromOutput =
        inputEnd == End::Target || outputEnd == End::Source || (choice.NeedsLink() && choice.sourceLinksToOutput);
    CoordRefSys *source = fromOutput ? selection.OutputGeogCRS : selection.InputGeogCRS;
    CoordRefSys *target = fromOutput ? selection.InputGeogCRS : selection.OutputGeogCRS;
    CoordOp *copy = AddCopyBetween(selection, *chosen, source, target);
    copy->name = "From " + source->name + " to " + target->name;
    return copy;
}

/// A copy that leads to or from WGS 84 in place of a CRS that differs from it by its name alone.
CoordOp *AddCopyToWGS84(Selection &selection, const CoordOp &operation, int otherCode, CoordRefSys *wgs84) {
    const auto replace = [=](CoordRefSys *crs) { return crs && crs->code == otherCode ? wgs84 : crs; };
    CoordOp *copy = AddCopyBetween(selection, operation, replace(operation.sourceCRS), replace(operation.targetCRS));
    copy->name = "From " + copy->sourceCRS->name + " to " + copy->targetCRS->name;
    // Runs backwards so that erasing a step doesn't shift those still to be visited.
    for (std::ptrdiff_t i = std::ssize(copy->steps) - 1; i >= 0; --i) {
        CoordOp *&step = copy->steps[static_cast<std::size_t>(i)];
        const bool isSource = step->sourceCRSCode == otherCode;
        // The far end of the step, seen from the replaced CRS. Take a chain from A to WGS 84 and
        // on to X, with X replaced: the second step would lead from WGS 84 to itself, so it is
        // dropped and the first one remains.
        const CoordRefSys *const joint = isSource ? step->targetCRS : step->sourceCRS;
        if (!isSource && step->targetCRSCode != otherCode) {
            continue;
        }
        if (joint && joint->IsWGS84()) { // the chain comes from there, or has arrived before
            copy->steps.erase(copy->steps.begin() + i);
            // Steps and directions are parallel lists and must lose the same entry.
            copy->inverseSteps.erase(copy->inverseSteps.begin() + i);
        } else {
            // `step` refers to the entry in the copy, so the original chain keeps its own step.
            step = AddCopyToWGS84(selection, *step, otherCode, wgs84);
        }
    }
    return copy;
}

/// In radians from Greenwich.
std::vector<GeographicPoint> PlacesOf(const std::vector<GridPoint> &points, const Selection &selection) {
    // Longitudes of the projection count from the datum's prime meridian; adding that meridian's
    // longitude refers them to Greenwich. Without a frame nothing is added.
    const auto frame = GetGeocentricFrame(selection.InputGeogCRS->GetDatum());
    std::vector<GeographicPoint> places;
    for (const auto &[easting, northing] : points) {
        constexpr double FarSouth = -80 * App::DegToRad;
        GeographicPoint place;
        // Fills `place` anew on each call, so a second try replaces the first result. A northing
        // of 50 000 in a grid with ten million at the equator lands near the south pole, beyond
        // the limit, and is tried again as 10 050 000, just north of the equator. Points that
        // can't be converted are left out.
        const auto convert = [&](double from) {
            return selection.InputProjection->GridToGeographic(easting, from, place.latitude, place.longitude);
        };
        // P1/90 files begin anew with 0 where a southern grid crosses the equator.
        if (convert(northing) && (place.latitude > FarSouth || convert(northing + App::TenMillion))) {
            place.longitude += frame ? frame->greenwichLongitude : 0;
            places.push_back(place);
        }
    }
    return places;
}

/// The shifts to WGS 84 that headers state.
void SetWGS84Operations(const MultiCRSChoice &choice, EPSG_DB *reference, Selection &selection) {
    // With legs, the two operations are the shifts themselves, input first.
    if (selection.ThroughWGS84) {
        selection.InputWGS84Op = selection.Operations.front();
        selection.OutputWGS84Op = selection.Operations.back();
        return;
    }
    // Without legs there is at most one operation, the transformation between the bases.
    CoordOp *const applied = selection.Operations.empty() ? nullptr : selection.Operations.front();
    const std::vector<GeographicPoint> places = PlacesOf(choice.lineEnds, selection);
    const auto otherEnd = [](const CoordOp &shift, int code) {
        return shift.sourceCRSCode == code ? shift.targetCRS : shift.sourceCRS;
    };
    // WGS 84 where the datum has a zero shift. Files may state zeros for one that they don't know.
    const auto findEqualWGS84 = [&](const Picked &base) -> CoordRefSys * {
        // EPSG codes are looked up in the reference database if there is one, user codes in the
        // database they were picked from.
        EPSG_DB &database = reference && IsEpsgCode(base.code) ? *reference : *base.database;
        const CoordOp *const shift = FindShiftToWGS84(database, base.code, {});
        return shift && IsZeroShift(*shift) ? otherEnd(*shift, base.code) : nullptr;
    };
    const auto find = [&](const Picked &base, CoordRefSys *crs, const Picked &otherBase,
                          const CoordRefSys *other) -> CoordOp * {
        // The cases go from the plainest to the least certain: WGS 84 itself needs no shift, an
        // applied operation that ends there serves as it is, one that ends at an equal of WGS 84
        // is copied, and only then is a stored shift looked up. This keeps the stated shift in
        // line with the one applied.
        if (crs->IsWGS84()) {
            return nullptr;
        }
        if (applied && other->IsWGS84()) {
            return applied;
        }
        // An example is ED50 to ETRS89: if a zero shift leads from ETRS89 to WGS 84, the input
        // gets the applied operation, copied as one from ED50 to WGS 84. Operations that use files
        // aren't copied this way.
        if (applied && !UsesFiles(*applied) && !findEqualWGS84(base)) {
            if (CoordRefSys *wgs84 = findEqualWGS84(otherBase)) {
                return AddCopyToWGS84(selection, *applied, other->code, wgs84);
            }
        }
        CoordOp *const shift = FindShiftToWGS84(*base.database, base.code, places);
        // The codes differ when `SeparateBases` has renumbered this base. The shift then has to
        // name the renumbered CRS, so a copy is made.
        if (!shift || crs->code == base.code) {
            return shift;
        }
        CoordRefSys *const wgs84 = otherEnd(*shift, base.code);
        // The copy keeps the direction of the stored shift, as its parameters hold for that
        // direction only.
        const bool leavesBase = shift->targetCRS == wgs84;
        return AddCopyBetween(selection, *shift, leavesBase ? crs : wgs84, leavesBase ? wgs84 : crs);
    };
    const Picked input = choice.input.GetBase();
    const Picked output = choice.output.GetBase();
    selection.InputWGS84Op = find(input, selection.InputGeogCRS, output, selection.OutputGeogCRS);
    // With one base at both ends, a shift found for the input serves the output as well, without
    // another search.
    selection.OutputWGS84Op = selection.InputWGS84Op && input.IsSameAs(output)
                                  ? selection.InputWGS84Op
                                  : find(output, selection.OutputGeogCRS, input, selection.InputGeogCRS);
}

/// Metres; not a number for none.
double SemiMajorAxisOf(const CoordRefSys *crs) {
    // An unknown axis makes the comparisons in `DescribeMisfit` false, so a CRS without a frame is
    // never reported as a misfit.
    const auto frame = GetGeocentricFrame(crs ? crs->GetDatum() : nullptr);
    return frame ? frame->ellipsoid.a : std::numeric_limits<double>::quiet_NaN();
}

/// Why the chosen transformation can't be used with these ends; empty when it can. What leads to WGS 84 doesn't lead to
/// another name of ED50.
std::string DescribeMisfit(const MultiCRSChoice &choice, const CoordOp &used) {
    const CoordOp &chosen = *choice.transformation.GetOperation();
    // Headers have another of Everest's ellipsoids than the dataset, metres apart, where WGS 84 is 800 m away.
    const double tolerance =
        std::max(1.0, std::abs(SemiMajorAxisOf(chosen.sourceCRS) - SemiMajorAxisOf(chosen.targetCRS)) / 10);
    // The tolerance is a tenth of the difference between the operation's own axes, and at least 1
    // m. ED50 and WGS 84 differ by 251 m, which allows about 25 m: another ED50 passes, while WGS
    // 84 in the place of ED50 doesn't. If an axis is unknown, `std::max` returns its first
    // argument, so 1.0 has to stay first.
    for (const auto &[end, base] : {std::pair(chosen.sourceCRS, used.sourceCRS), {chosen.targetCRS, used.targetCRS}}) {
        if (std::abs(SemiMajorAxisOf(end) - SemiMajorAxisOf(base)) > tolerance) {
            return chosen.GetCodeAndName(" ") + " can't be used: " + end->name + " has another ellipsoid than " +
                   base->name + ".\n\nPlease choose " +
                   (IsEpsgCode(choice.input.GetBase().code) ? "" : "the input CRS from the EPSG database, or ") +
                   "another transformation" +
                   (choice.NeedsLink() ? ", or link its source and target CRS the other way." : ".");
        }
    }
    return {};
}

/// Why the chain couldn't be planned.
std::string DescribeFailure(const MultiCRSChoice &choice, const Selection &selection) {
    std::string text = "Unable to convert between CRS " + choice.input.GetCRS()->GetCodeAndName(" ") + " and CRS " +
                       choice.output.GetCRS()->GetCodeAndName(" ") + "\n\n" + selection.ConcatenatedOp->GetErrorText();
    // A single operation is the transformation; two are legs, to which the hint below doesn't
    // apply.
    const CoordOp *applied = selection.Operations.size() == 1 ? selection.Operations.front() : nullptr;
    // An operation that arrives at the input base would have to run backwards, which explains the
    // failure if it isn't reversible.
    if (applied && applied->targetCRSCode == selection.InputGeogCRS->code && !applied->IsReversible()) {
        text += "\n\n" + choice.transformation.GetOperation()->GetCodeAndName(" ") +
                " leads the other way and can't be run backwards.";
    }
    return text;
}

} // namespace

CoordRefSys *Picked::GetCRS() const { return database ? database->DAO<CoordRefSys>().GetByCode(code) : nullptr; }

CoordOp *Picked::GetOperation() const { return database ? database->DAO<CoordOp>().GetByCode(code) : nullptr; }

// The base is looked up in the same database as the CRS. Without one the result is empty, and
// `IsSameAs` matches it with nothing.
Picked Picked::GetBase() const {
    const CoordRefSys *crs = GetCRS();
    return crs && crs->baseCRS ? Picked{database, crs->baseCRSCode} : Picked();
}

// An EPSG code means the same CRS in any database, a user code only in its own. Code 0 isn't the
// same as anything, not even another 0.
bool Picked::IsSameAs(const Picked &other) const {
    return code != 0 && code == other.code && (IsEpsgCode(code) || database == other.database);
}

bool MultiCRSChoice::NeedsTransformation() const {
    // While a CRS is still missing, no transformation is asked for, unless one always is.
    if (alwaysNeedsTransformation || !input.GetCRS() || !output.GetCRS()) {
        return alwaysNeedsTransformation;
    }
    const CoordRefSys *from = input.GetBase().GetCRS();
    const CoordRefSys *to = output.GetBase().GetCRS();
    // Different bases with the same frame need none either. If a base is missing, the frames can't
    // be compared and a transformation is needed.
    return !input.GetBase().IsSameAs(output.GetBase()) && !(from && to && HaveSameFrame(*from, *to));
}

// Legs are only offered for a common base, where no transformation is needed and the way through
// WGS 84 is an extra.
bool MultiCRSChoice::OffersLegs() const {
    return !alwaysNeedsTransformation && input.GetBase().IsSameAs(output.GetBase());
}

// The user has to link the ends only if neither base is found at either end. An operation that
// can't be reversed raises no such question.
bool MultiCRSChoice::NeedsLink() const {
    const CoordOp *operation = transformation.GetOperation();
    return NeedsTransformation() && operation && operation->IsReversible() && input.GetBase().code != 0 &&
           output.GetBase().code != 0 && FindEnd(transformation, input) == End::Neither &&
           FindEnd(transformation, output) == End::Neither;
}

// One unrecognized end is enough here, while `NeedsLink` requires two. User bases are left out, as
// the dataset's operations don't name them.
bool MultiCRSChoice::IsTransformationForeign() const {
    return NeedsTransformation() && transformation.GetOperation() && IsEpsgCode(input.GetBase().code) &&
           IsEpsgCode(output.GetBase().code) &&
           (FindEnd(transformation, input) == End::Neither || FindEnd(transformation, output) == End::Neither);
}

Filter MultiCRSChoice::GetTransformationFilter(bool showAll) const {
    const int from = input.GetBase().code;
    const int to = output.GetBase().code;
    Filter matching;
    // EPSG codes on both sides ask for operations between the two, a single one for operations
    // that have it at either end. With two user bases, or with `showAll`, the filter stays open
    // and only the kinds below narrow the list.
    if (!showAll && NeedsTransformation()) {
        if (IsEpsgCode(from) && IsEpsgCode(to)) {
            matching = FilterCoordOpBySourceAndTargetCRS(from, to);
        } else if (IsEpsgCode(from) || IsEpsgCode(to)) {
            matching = FilterCoordOpBySourceOrTargetCRS(IsEpsgCode(from) ? from : to);
        }
    }
    return CombinedFilter(matching, SimpleFilter(CannedFilter::AllTransformations),
                          SimpleFilter(CannedFilter::NotBinGrid));
}

Filter MultiCRSChoice::GetLegFilter(const EPSG_DB *database) const {
    constexpr int WGS84 = 4326;
    if (!UsesLegs()) {
        return FilterCoordOpBySourceOrTargetCRS(WGS84); // hidden, the list only has to hold the choice
    }
    const Picked base = input.GetBase();
    // A user code may belong to another CRS in a different database, so there the condition "0"
    // leaves the list empty.
    const bool knowsBase = IsEpsgCode(base.code) || base.database == database;
    return knowsBase ? Filter(FilterCoordOpBySourceAndTargetCRS(base.code, WGS84)) : Filter("0");
}

bool MultiCRSChoice::MakeSelection(EPSG_ModuleData &module, Selection &selection, std::string &message) const {
    const auto fail = [&message](std::string text) {
        message = std::move(text);
        return false;
    };
    // Everything is gathered in `made` and moved over at the end, so a failure leaves the caller's
    // selection as it was.
    Selection made;
    made.InputCRS = input.GetCRS();
    made.OutputCRS = output.GetCRS();
    if (!made.InputCRS) {
        return fail("Please select the existing CRS.");
    }
    if (!made.OutputCRS) {
        return fail("Please select the new CRS.");
    }
    if (NeedsTransformation() && !transformation.GetOperation()) {
        return fail("Please select the transformation.");
    }
    std::string reason;
    made.InputProjection = CreateProjection(made.InputCRS, reason);
    if (!made.InputProjection) {
        return fail("Unable to create projection from input CRS.");
    }
    made.OutputProjection = CreateProjection(made.OutputCRS, reason);
    if (!made.OutputProjection) {
        return fail("Unable to create projection from output CRS.");
    }
    made.InputGeogCRS = made.InputCRS->baseCRS;
    made.OutputGeogCRS = made.OutputCRS->baseCRS;
    // Has to come before the transformation is adapted and the chain planned, since both go by the
    // codes of the bases.
    SeparateBases(*this, made);

    made.ThroughWGS84 = UsesLegs();
    if (made.ThroughWGS84) {
        // Both entries are stored before they are checked; a null leg ends in a message before
        // anything uses it.
        made.Operations = {inputLeg.GetOperation(), outputLeg.GetOperation()};
        if (!made.Operations.front()) {
            return fail("Please select the Input WGS84 transformation");
        }
        if (!made.Operations.back()) {
            return fail("Please select the Output WGS84 transformation");
        }
    } else if (NeedsTransformation()) {
        // A copy that lies between the two bases would hide it.
        const CoordOp &chosen = *transformation.GetOperation();
        if (const std::string gap = chosen.IsConcatenated() ? FindGap(chosen) : ""; !gap.empty()) {
            return fail(chosen.GetCodeAndName(" ") + " can't be used.\n\n" + gap);
        }
        // The misfit is judged on the adapted operation, because only its ends show which base
        // takes the place of which original CRS.
        CoordOp *const used = AdaptTransformation(*this, made);
        if (const std::string misfit = DescribeMisfit(*this, *used); !misfit.empty()) {
            return fail(misfit);
        }
        made.Operations = {used};
    }
    // `Operations` is empty when the bases need no transformation.
    made.ConcatenatedOp = std::make_shared<CustomConcatenatedOperation>(made.Operations, made.InputCRS, made.OutputCRS,
                                                                        module.GetDataFolder(), made.ThroughWGS84);
    if (made.ConcatenatedOp->HasError()) {
        return fail(DescribeFailure(*this, made));
    }

    SetWGS84Operations(*this, module.GetReferenceDb(), made);
    // Comes before the lookup of the WGS 84 CRS that follows.
    module.LoadWGS84();
    made.InputWGS84CRS = made.OutputWGS84CRS = module.GetWGS84Geographic2D();
    made.Geog3DTo2DOp = module.FindGeographic3DTo2DOperation();
    made.OutputUnitFactor = made.OutputCRS->GetLinearUnitFactor();
    // Without a reference database the former version is carried over, as the move below would
    // otherwise overwrite it.
    made.ReferenceDBVersion =
        module.GetReferenceDb() ? module.GetReferenceDb()->GetDBVersion() : selection.ReferenceDBVersion;
    selection = std::move(made);
    return true;
}

} // namespace Gui
