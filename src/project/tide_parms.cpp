/*
 * Turns the numbers of tide operations and vertical references into texts, and sorts the
 * operations into those that change the depth and those that replace the tide. The two text
 * functions take their strings from constant tables at the enumerator's own number.
 */
#include "project/tide_parms.h"

#include <array>

namespace Domain {

namespace {

// In the order of the enumerators' numbers, since the text is found by index: a new operation
// needs its line at the matching place and a higher TideOperationCount.
constexpr std::array<std::string_view, TideOperationCount> TideOperationTexts = {
    "Subtract data from recorded depth (data is a reduction)",
    "Add tide data to recorded depth (data is a correction)",
    "Replace recorded depth",
    "Replace tide with data (data is a reduction)",
    "Replace tide with data (data is a correction)",
};

struct ReferenceNames {
    std::string_view full;
    std::string_view abbreviation;
};

constexpr std::array<ReferenceNames, VerticalReferenceCount> VerticalReferences = {{
    {"Lowest astronomical tide", "LAT"},
    {"Mean sea level", "MSL"},
    {"Sea level", "SL"},
    {"Echosounder", "ES"},
}};

} // namespace

std::string_view TideOperationText(TideOperation operation) {
    // A negative number becomes a huge one here, so the single comparison below catches both ends.
    const auto index = static_cast<std::size_t>(operation);
    return index < TideOperationTexts.size() ? TideOperationTexts[index] : std::string_view();
}

std::string VerticalReferenceName(VerticalReference reference, bool longForm, bool withAbbreviation) {
    const auto index = static_cast<std::size_t>(reference);
    // An unknown reference gets two empty names.
    const ReferenceNames names = index < VerticalReferences.size() ? VerticalReferences[index] : ReferenceNames{};
    std::string text(longForm ? names.full : names.abbreviation);
    if (withAbbreviation) {
        text.append("  (").append(names.abbreviation).append(")");
    }
    return text;
}

bool TideParms::OperationChangesDepth() const {
    // Relies on the three depth operations being numbered without a gap, 0 to 2.
    return tide_operation >= TideOperation::SubtractFromDepth && tide_operation <= TideOperation::ReplaceDepth;
}

bool TideParms::OperationReplacesTide() const {
    return tide_operation == TideOperation::ReplaceTideByReduction ||
           tide_operation == TideOperation::ReplaceTideByCorrection;
}

} // namespace Domain
