#pragma once

#include "qc/store/stat_test.h"

#include <string>
#include <string_view>

/// Acceptance tests in words. Numbers that stand for no kind or state give empty texts.
namespace Domain {

inline constexpr int StatTestTypeCount = 8;

/// What a dialog asks for a kind of test.
struct StatTestTypeDetails {
    std::string name;
    bool hasParm1 = false;
    bool hasParm2 = false;
    std::string parm1Caption;
    std::string parm2Caption;
};

StatTestTypeDetails GetStatTestTypeDetails(StatTestType type, const std::string &gridUnits);
std::string_view StatTestStateText(StatTestState state);
/// "", "Delta " or "RoC "
std::string_view StatTestDataValueTypePrefix(StatTestDataValueType type);

/// For reports, hints and stored descriptions. Begins with a blank for a test of plain values.
std::string StatTestCriteriaText(const StatTest &test, const std::string &gridUnits, bool withLimits);
/// For cells and lists.
std::string StatTestShortCriteriaText(const StatTest &test, const std::string &gridUnits, bool withLimits);

} // namespace Domain
