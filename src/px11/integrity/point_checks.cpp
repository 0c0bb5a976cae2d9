/*
 * Recomputes the coordinate pairs that a header gives for one point in two CRSs and reports those
 * that don't agree. Example conversions are first grouped by point number, with one source point
 * and the conversions from it; M1 positions are compared record by record, between CRS A and CRS
 * B. Both ways read the points, optionally turn the direction round, get a chain from the mapped
 * header and leave the comparison to ComparePointConversion(). The header must have been mapped
 * before any CRS is looked up.
 */
#include "foundation/text/string_utils.h"
#include "px11/checks/variant_data.h"
#include "px11/entities/entities_hc.h"
#include "px11/entities/entities_p1.h"
#include "px11/integrity/header_geodesy.h"
#include "px11/integrity/point_comparison.h"
#include "px11/integrity/px11_integrity_checker.h"
#include "px11/mapping/axis_order.h"

#include <utility>

namespace Domain {

namespace {

using namespace EPSG;
using namespace Px11;

constexpr char BadCoordinates[] = "point conversion: one or more coordinates are missing or badly formatted";

bool HasTwoAxes(const CoordRefSys *crs) {
    // Judged by the horizontal part, so that a compound CRS passes when that part has two axes. A
    // null CRS fails.
    const CoordRefSys *part = crs ? HorizontalPart(*crs) : nullptr;
    return part && part->coordSys && part->coordSys->axis1 && part->coordSys->axis2;
}

/// The points change places; their records stay where they are.
void TakeMostGeographicAsSource(PointConversionExample &example) {
    for (PointConversionExample::Conversion &other : example.conversions) {
        // Equal ranks don't swap, so the earlier point stays the source. With a projected, a
        // geographic and a geocentric point in this order, the first comparison swaps and the
        // second doesn't.
        if (!IsPreferredSourceCRS(*example.point.crs, *other.point.crs)) {
            std::swap(example.point, other.point);
        }
    }
}

std::string FromToLines(const std::string &sourceName, const std::string &targetName) {
    return "\n    from: \"" + sourceName + "\"\n    to:   \"" + targetName + "\"";
}

} // namespace

// Needs mapped_ to be set. A record that can't be used gives a finding and is left out, so the
// source is the first usable record of its point number.
Px11IntegrityChecker::PointExamples Px11IntegrityChecker::BuildPointConversionExamples() {
    PointExamples examples;
    const auto &records = header_.All<HC_ExamplePointConversion>();
    for (int index = 0; index < std::ssize(records); ++index) {
        const auto &record = records[index];
        const CoordRefSys *crs = mapped_->CRS(record.CRSNumber);
        if (!HasTwoAxes(crs)) {
            findings_.AddError("Unable to check example point conversion: CRS incomplete", record);
        } else if (!record.Coordinate1.HasValue() || !record.Coordinate2.HasValue()) {
            // The third coordinate isn't asked for, as a point may be given without a height.
            findings_.AddError(std::string("Unable to check example ") + BadCoordinates, record);
        } else {
            const HeaderPoint point = ReadHeaderPoint(*crs, record.Coordinate1, record.Coordinate2, record.Coordinate3);
            PointConversionExample &example = examples[record.PointNumber];
            // A null crs marks an entry that operator[] has just created. Three usable records for
            // point 1 thus give one source and two conversions.
            if (example.point.crs) {
                example.conversions.push_back({record.CRSNumber, index, point});
            } else {
                example = {record.PointNumber, index, record.CRSNumber, point, {}};
            }
        }
    }
    return examples;
}

void Px11IntegrityChecker::CheckExamplePointConversions() {
    for (auto &[number, example] : BuildPointConversionExamples()) {
        if (options_.preferGeographicExampleSource) {
            TakeMostGeographicAsSource(example);
        }
        CheckPointConversionExample(example);
    }
}

void Px11IntegrityChecker::CheckPointConversionExample(const PointConversionExample &example) {
    const auto &records = header_.All<HC_ExamplePointConversion>();
    const std::string prefix = "Example point conversion number " + std::to_string(example.pointNumber) + ", ";
    // Each conversion starts at the same source point, not at the result of the one before. An
    // example with a source alone gives no finding.
    for (const PointConversionExample::Conversion &conversion : example.conversions) {
        const CoordRefSys &source = *example.point.crs;
        const CoordRefSys &target = *conversion.point.crs;
        CustomConcatenatedOperation &chain = mapped_->GetConcatenatedOperation(source, target);
        // Chains are kept and used again, but a comparison clears the errors it causes, so an
        // error here means that no way was found between the two CRSs.
        if (chain.HasError()) {
            findings_.AddError(prefix + "error in conversion:\n    " +
                                   Utils::ReplaceText(chain.GetErrorText(), "\n\n", ", ", false) +
                                   FromToLines(source.GetNameWithCode(" "), target.GetNameWithCode(" ")),
                               records[conversion.recordIndex]);
        } else if (const std::string text = ComparePointConversion(chain, example.point, conversion.point);
                   !text.empty()) {
            findings_.AddError(prefix + text, records[example.recordIndex]);
        }
    }
}

void Px11IntegrityChecker::CheckM1PositionConversions() {
    for (const auto &position : header_.All<P1_SurveyPerimeterPositions>()) {
        // Asked within the loop, so a header without positions opens no databases here. The
        // mapping is attempted just once, however many positions there are.
        if (MapHeaderToEPSG()) {
            CheckM1PositionConversion(position);
        }
        // Stops after the first record, even when that one couldn't be compared.
        if (options_.checkFirstM1PositionOnly) {
            break;
        }
    }
}

void Px11IntegrityChecker::CheckM1PositionConversion(const P1_SurveyPerimeterPositions &position) {
    const CoordRefSys *crsA = mapped_->CRS(variantData_.SurveyPerimeterCRS.Get(position.PerimeterNumber, 1));
    const CoordRefSys *crsB = mapped_->CRS(variantData_.SurveyPerimeterCRS.Get(position.PerimeterNumber, 2));
    // Without both CRSs there is nothing to convert between, and the position is passed over
    // without a finding.
    if (!crsA || !crsB) {
        return;
    }
    const std::string prefix = "M1 position coordinates: ";
    if (!position.CoordinateA1.HasValue() || !position.CoordinateA2.HasValue()) {
        findings_.AddError(prefix + "Unable to check " + BadCoordinates, position);
        return;
    }
    // Looks at the text, not the value: both must be empty to be passed over. When only B2 is
    // blank, the position goes on and is reported below.
    if (position.CoordinateB1.GetText().empty() && position.CoordinateB2.GetText().empty()) {
        return; // as the further nodes of a line may be
    }

    HeaderPoint source = ReadHeaderPoint(*crsA, position.CoordinateA1, position.CoordinateA2, position.CoordinateA3);
    // The values of B may still be unusable here; they are tested before the comparison uses them.
    HeaderPoint target = ReadHeaderPoint(*crsB, position.CoordinateB1, position.CoordinateB2, position.CoordinateB3);
    // True only when B ranks above A: with A projected and B geographic the check runs from B to
    // A, with equal ranks from A to B.
    const bool isFromB = options_.preferGeographicPositionSource && !IsPreferredSourceCRS(*crsA, *crsB);
    if (isFromB) {
        // Must come before the chain is fetched, since a chain belongs to one direction.
        std::swap(source, target);
    }
    const std::string heading = prefix + (isFromB ? " Checking CRS B to CRS A: " : " Checking CRS A to CRS B: ");
    CustomConcatenatedOperation &chain = mapped_->GetConcatenatedOperation(*source.crs, *target.crs);
    if (chain.HasError()) {
        findings_.AddError((isFromB ? "" : heading) + prefix + "error in conversion: " + chain.GetErrorText() +
                               FromToLines(source.crs->name, target.crs->name),
                           position);
    } else if (!position.CoordinateB1.HasValue() || !position.CoordinateB2.HasValue()) {
        findings_.AddError(heading + "Unable to check " + BadCoordinates, position);
    } else if (const std::string text = ComparePointConversion(chain, source, target); !text.empty()) {
        findings_.AddError(heading + text, position);
    }
}

} // namespace Domain
