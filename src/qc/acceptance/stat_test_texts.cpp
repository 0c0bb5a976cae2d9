/*
 * Puts acceptance tests, their kinds and their states into words. The two criteria functions look
 * up the prefix for the type of data, let LongText or ShortText pick the sentence for the kind of
 * test, and append the signed limits on request. The captions for dialogs come from a separate
 * switch, which has to agree with those sentences on what parm1 and parm2 mean. Nothing here keeps
 * state, and a number outside the enums ends in an empty text, not in an error.
 */
#include "qc/acceptance/stat_test_texts.h"

#include "foundation/text/string_utils.h"

#include <algorithm>
#include <cmath>

namespace Domain {

namespace {

using Utils::FormatGeneral;
using Utils::StrFormat;

// The enum's number is the index, so each list must follow the order of its enum without holes. A
// negative number turns into a huge one in the cast, so the single comparison with Count catches
// it too.
template <class Enum, std::size_t Count> std::string_view TextOf(Enum value, const std::string_view (&texts)[Count]) {
    const auto index = static_cast<std::size_t>(value);
    return index < Count ? texts[index] : std::string_view();
}

// In the out-of-spec kinds parm1 is the most that is allowed and parm2, where used, the window; in
// the averages over points or distance parm1 is the window itself.
std::string LongText(const StatTest &test, const char *prefix, const char *units) {
    // The band is given in magnitudes with the smaller one first, so limits of -5 and 3 read as
    // ">= 3 & <= 5".
    const double a = std::abs(test.min), b = std::abs(test.max);
    const std::string band = "must be >= " + FormatGeneral(std::min(a, b)) + " & <= " + FormatGeneral(std::max(a, b));
    switch (test.type) {
    case StatTestType::TotalOutOfSpec:
        return StrFormat("%s Total out of spec for whole dataset must be <= %0.0f", prefix, test.parm1);
    case StatTestType::PercentOutOfSpec:
        return StrFormat("%s Percent out of spec for whole dataset must be <= %0.1f", prefix, test.parm1);
    case StatTestType::ConsecutiveOutOfSpec:
        return StrFormat("%s No. of consecutive out of spec must be <= %0.0f", prefix, test.parm1);
    case StatTestType::OutOfSpecInPoints:
        return StrFormat("%s No. out of spec in %0.0f points must be <= %0.0f", prefix, test.parm2, test.parm1);
    case StatTestType::OutOfSpecOverDistance:
        return StrFormat("%s No. out of spec over %0.1f %s must be <= %0.0f", prefix, test.parm2, units, test.parm1);
    case StatTestType::AbsAverageInPoints:
        return StrFormat("%s Abs. average in %0.0f points ", prefix, test.parm1) + band;
    case StatTestType::AbsAverageOverDistance:
        return StrFormat("%s Abs. average over %0.1f %s ", prefix, test.parm1, units) + band;
    case StatTestType::AbsAverageWholeDataset:
        return StrFormat("%s Abs. average for whole dataset ", prefix) + band;
    }
    // Reached for a number that is no kind. Without a default label above, compilers can warn when
    // a new kind is left out.
    return {};
}

std::string ShortText(const StatTest &test, const char *prefix, const char *suffix) {
    switch (test.type) {
    case StatTestType::TotalOutOfSpec:
        return StrFormat("%s Total out spec <= %0.0f", prefix, test.parm1);
    case StatTestType::PercentOutOfSpec:
        return StrFormat("%s Percent out spec must be <= %0.1f", prefix, test.parm1);
    case StatTestType::ConsecutiveOutOfSpec:
        // The prefix stands inside this sentence and brings its own trailing blank: "No. consec
        // Delta out spec <= 3", or "No. consec out spec <= 3" for plain values, which so get no
        // leading blank here.
        return StrFormat("No. consec %sout spec <= %0.0f", prefix, test.parm1);
    case StatTestType::OutOfSpecInPoints:
        return StrFormat("%s No. out spec in %0.0f points <= %0.0f", prefix, test.parm2, test.parm1);
    case StatTestType::OutOfSpecOverDistance:
        return StrFormat("%s No. out spec over %0.1f%s <= %0.0f", prefix, test.parm2, suffix, test.parm1);
    case StatTestType::AbsAverageInPoints:
        return StrFormat("%s Abs. mean in %0.0f points in spec", prefix, test.parm1);
    case StatTestType::AbsAverageOverDistance:
        return StrFormat("%s Abs. mean over %0.1f%s in spec", prefix, test.parm1, suffix);
    case StatTestType::AbsAverageWholeDataset:
        return StrFormat("%s Abs. mean for all in spec", prefix);
    }
    return {};
}

} // namespace

StatTestTypeDetails GetStatTestTypeDetails(StatTestType type, const std::string &gridUnits) {
    const std::string distance = "Distance (" + gridUnits + ")";
    // Whether a parameter is asked for follows from its caption, so a kind can't claim one without
    // naming it.
    const auto kind = [](const char *name, const std::string &first = {}, const std::string &second = {}) {
        return StatTestTypeDetails{name, !first.empty(), !second.empty(), first, second};
    };
    switch (type) {
    case StatTestType::TotalOutOfSpec:
        return kind("Total out of spec for whole dataset", "Maximum No.");
    case StatTestType::PercentOutOfSpec:
        return kind("Percent out of spec for whole dataset", "Maximum %");
    case StatTestType::ConsecutiveOutOfSpec:
        return kind("No. of consecutive out of spec for whole dataset", "Maximum No.");
    case StatTestType::OutOfSpecInPoints:
        return kind("No. out of spec in specified no. of points", "Maximum No.", "No. Points");
    case StatTestType::OutOfSpecOverDistance:
        return kind("No. out of spec over specified distance", "Maximum No.", distance);
    case StatTestType::AbsAverageInPoints:
        return kind("Abs. average out of spec in specified no. of points", "No. Points");
    case StatTestType::AbsAverageOverDistance:
        return kind("Abs. average out of spec over specified distance", distance);
    case StatTestType::AbsAverageWholeDataset:
        return kind("Abs. average out of spec for whole dataset");
    }
    return {};
}

std::string_view StatTestStateText(StatTestState state) {
    return TextOf(state, {"Not Done", "Pass", "Fail", "Distance", "Window"});
}

std::string_view StatTestDataValueTypePrefix(StatTestDataValueType type) {
    return TextOf(type, {"", "Delta ", "RoC "});
}

std::string StatTestCriteriaText(const StatTest &test, const std::string &gridUnits, bool withLimits) {
    // The views are copied into strings because the formatting needs a terminated text, which a
    // string_view doesn't promise.
    const std::string prefix(StatTestDataValueTypePrefix(test.data_value_type));
    return LongText(test, prefix.c_str(), gridUnits.c_str()) +
           (withLimits ? "; Min=" + FormatGeneral(test.min) + ",Max=" + FormatGeneral(test.max) : "");
}

std::string StatTestShortCriteriaText(const StatTest &test, const std::string &gridUnits, bool withLimits) {
    const std::string prefix(StatTestDataValueTypePrefix(test.data_value_type));
    const std::string unit = Utils::LowerCase(Utils::Trim(gridUnits));
    // Trimming and lower case serve the comparison alone; other units are shown as given. A
    // distance of 12.5 reads "12.5m" for " Metres", but "12.5 feet" for "feet".
    const std::string suffix = unit == "metre" || unit == "metres" ? "m" : " " + gridUnits;
    return ShortText(test, prefix.c_str(), suffix.c_str()) +
           (withLimits ? "; " + FormatGeneral(test.min) + "<x<" + FormatGeneral(test.max) : "");
}

} // namespace Domain
