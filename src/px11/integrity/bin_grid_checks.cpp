/*
 * Checks the bin grids of a header against the transformation that ties each to its projected CRS.
 * One check compares the axis orientations stated in the bin grid attributes with the bearings
 * that follow from the transformation; the other compares the transformation's J bearing with one
 * measured between example points. Both find the transformation through the mapped CRSs and
 * operations, so the header must have been mapped before, and both leave their results in the
 * findings.
 */
#include "epsg/transformations/operation_path.h"
#include "foundation/math/angles.h"
#include "foundation/math/series_stats.h"
#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"
#include "px11/entities/entities_hc.h"
#include "px11/entities/entities_p6.h"
#include "px11/integrity/header_geodesy.h"
#include "px11/integrity/px11_integrity_checker.h"

#include <algorithm>
#include <cmath>

namespace Domain {

namespace {

using namespace EPSG;
using namespace Px11;

constexpr int EngineeringType = 6;
constexpr int IOrientationAttribute = 3;
constexpr int JOrientationAttribute = 6;

/// The shorter way round, in degrees.
double AngleBetween(double bearing1, double bearing2) { return std::abs(std::remainder(bearing1 - bearing2, 360)); }

/// Degrees from grid north; none when the transformation doesn't tell.
std::optional<double> BearingOfAxis(const CoordOp &transformation, bool ofI) {
    const CoordOpParmVal *bearingJ = transformation.FindParmValue(ParmCode::BinGridBearingJ);
    if (!bearingJ || !IsBinGridMethod(transformation.methodCode)) {
        return std::nullopt;
    }
    const double turn = !ofI ? 0 : transformation.methodCode == MethodCode::BinGridLeftHanded ? -90 : 90;
    return Utils::NormaliseDegrees360(Utils::RoundToDecimals(bearingJ->GetStandardValue() / App::DegToRad + turn, 3));
}

/// The two corners on the side of the least I.
struct RectangleSide {
    const PointConversionExample *leastJ = nullptr;
    const PointConversionExample *mostJ = nullptr;
};

/// None unless the examples have the four corners and the middle of a rectangle of bins.
std::optional<RectangleSide> FindRectangle(const std::vector<const PointConversionExample *> &examples, int binGrid) {
    Utils::SeriesStatsXY bins;
    for (const PointConversionExample *example : examples) {
        bins.Add(example->GetCoordinates(binGrid).x, example->GetCoordinates(binGrid).y);
    }
    const App::Coord2D places[] = {{bins.MinX(), bins.MinY()},
                                   {bins.MinX(), bins.MaxY()},
                                   {bins.MaxX(), bins.MinY()},
                                   {bins.MaxX(), bins.MaxY()},
                                   {(bins.MinX() + bins.MaxX()) / 2, (bins.MinY() + bins.MaxY()) / 2}};
    const PointConversionExample *found[std::size(places)] = {};
    for (const PointConversionExample *example : examples) {
        const App::Coord2D bin = example->GetCoordinates(binGrid);
        // An example counts for a place when it is less than one bin away in both directions,
        // which leaves room for a middle that falls between bins. Examples elsewhere are ignored,
        // and of two at the same place the later one stays.
        const auto place = std::ranges::find_if(
            places, [&](App::Coord2D other) { return std::abs(bin.x - other.x) < 1 && std::abs(bin.y - other.y) < 1; });
        if (place != std::end(places)) {
            found[place - places] = example;
        }
    }
    // A single empty place is enough to refuse the rectangle.
    return std::ranges::count(found, nullptr) == 0 ? std::optional(RectangleSide{found[0], found[1]}) : std::nullopt;
}

} // namespace

void Px11IntegrityChecker::CheckBinGridAxisOrientation() {
    for (const auto &record : header_.All<HC_CoordinateReferenceSystemDetails_ExplicitDefinition>()) {
        if (record.CRSTypeCode != EngineeringType) {
            continue;
        }
        const CoordRefSys *crs = mapped_->CRS(record.CRSNumber);
        // A CRS that isn't mapped or has no bin grid operation leaves this empty, and the
        // orientation attributes below are then reported, not skipped.
        const auto step = crs ? FindBinGridOperation(mapped_->Operations(), crs->code) : std::nullopt;
        for (const auto &attribute : header_.All<P6_BinGridAttributes>()) {
            const bool isI = attribute.UniqueAttributeNumber == IOrientationAttribute;
            if (attribute.CRSNumber != record.CRSNumber ||
                (!isI && attribute.UniqueAttributeNumber != JOrientationAttribute)) {
                continue;
            }
            const Variant &stated = attribute.AttributeValue;
            // Both sides are rounded to three decimals before they are compared. A stated 120.001
            // against an expected 120 passes, 120.002 is an error, and so is an attribute without
            // a value.
            const auto expected = step ? BearingOfAxis(*step->operation, isI) : std::nullopt;
            if (!expected) {
                findings_.AddError(
                    "Unable to find bin grid transformation for CRSREF " + std::to_string(record.CRSNumber), attribute);
            } else if (!stated.HasValue() || // a thousandth passes, two don't
                       AngleBetween(Utils::RoundToDecimals(stated.GetValue(), 3), *expected) > 0.0015) {
                findings_.AddError(
                    std::string(isI ? "I" : "J") +
                        " axis orientation does not match bin grid transformation parameters, expected " +
                        Utils::FormatGeneral(*expected) + " but found " + stated.GetText(),
                    attribute);
            }
        }
    }
}

void Px11IntegrityChecker::CheckBinGrids() {
    const PointExamples examples = BuildPointConversionExamples();
    for (const auto &[number, crs] : mapped_->CRSs()) {
        const auto step = crs->IsEngineering() ? FindBinGridOperation(mapped_->Operations(), crs->code) : std::nullopt;
        if (!step) {
            continue;
        }
        // The projected CRS is at the far end of the operation as seen from the bin grid: its
        // target when the step runs forward, its source when the step is inverse.
        if (const CoordRefSys *projected = step->inverse ? step->operation->sourceCRS : step->operation->targetCRS) {
            CheckBinGridExamplePoints(number, mapped_->NumberOf(projected), mapped_->NumberOf(projected->baseCRS),
                                      *step->operation, examples);
        }
    }
}

// Goes from the number of usable examples to their layout and then to the bearing, each step
// needing the one before, so a bin grid gets at most one finding here.
void Px11IntegrityChecker::CheckBinGridExamplePoints(int binGridNumber, int projectedNumber, int geographicNumber,
                                                     const CoordOp &transformation, const PointExamples &examples) {
    std::vector<const PointConversionExample *> complete;
    for (const auto &[number, example] : examples) {
        // An example is of use only with coordinates in all three CRSs; one that lacks the
        // geographic CRS doesn't count, though the bearing is worked out without it.
        if (example.HasCRS(binGridNumber) && example.HasCRS(projectedNumber) && example.HasCRS(geographicNumber)) {
            complete.push_back(&example);
        }
    }
    // Four corners and a middle take five examples, so fewer can't form the rectangle looked for
    // next.
    if (complete.size() < 5) {
        AddBinGridFinding(binGridNumber,
                          "A bin grid CRS should have at least 5 example point conversions in bin/grid/geog CRS, but " +
                              Utils::FormatCount(static_cast<int>(complete.size()), "was", "were") + " found");
        return;
    }
    const auto side = FindRectangle(complete, binGridNumber);
    if (!side) {
        AddBinGridFinding(binGridNumber,
                          "Bin grid example points do not form a rectangular perimeter and middle point");
        return;
    }
    const auto given = BearingOfAxis(transformation, false);
    if (!given) {
        AddBinGridFinding(binGridNumber, "Unknown bin grid operation method, cannot check bin grid azimuth");
        return;
    }
    // Both corners have the least I, so the line from the least to the most J runs along the J
    // axis, and its grid bearing can be compared with the given one.
    const App::Coord2D from = side->leastJ->GetCoordinates(projectedNumber);
    const App::Coord2D to = side->mostJ->GetCoordinates(projectedNumber);
    // The difference is taken the shorter way round: 359.6 given and 0.2 derived are 0.6 apart and
    // pass. The negated comparison also reports a bearing that is not a number, which a plain test
    // for 1 or more would let through.
    if (const double derived = Utils::GridBearingDegrees(from.x, from.y, to.x, to.y);
        !(AngleBetween(*given, derived) < 1)) {
        AddBinGridFinding(binGridNumber, "Bin grid azimuth given as " + Utils::FormatFixed(*given, 1) +
                                             " but azimuth derived from example points is " +
                                             Utils::FormatFixed(derived, 1));
    }
}

// The finding goes to the record that identifies the bin grid CRS, or to the header as a whole if
// there is no such record.
void Px11IntegrityChecker::AddBinGridFinding(int binGridNumber, std::string message) {
    if (const auto *record = header_.FindImplicitCRS(binGridNumber)) {
        findings_.AddError(std::move(message), *record);
    } else {
        findings_.AddGeneralError(std::move(message));
    }
}

} // namespace Domain
