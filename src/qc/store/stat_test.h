#pragma once

namespace Domain {

enum class StatTestType {
    TotalOutOfSpec = 0,
    PercentOutOfSpec = 1,
    ConsecutiveOutOfSpec = 2,
    OutOfSpecInPoints = 3,
    OutOfSpecOverDistance = 4,
    AbsAverageInPoints = 5,
    AbsAverageOverDistance = 6,
    AbsAverageWholeDataset = 7
};

/// What a test is applied to.
enum class StatTestDataValueType { Value = 0, Delta = 1, RateOfChange = 2 };

/// The criteria of one acceptance test. Members are named like the columns that store them.
struct StatTest {
    StatTestType type = StatTestType::TotalOutOfSpec;
    double min = 0; ///< values beyond these are out of spec
    double max = 0;
    double parm1 = 0; ///< their meaning depends on the type
    double parm2 = 0;
    double parm3 = 0;
    double parm4 = 0;
    bool val_is_num_missed = false; ///< the values are counts of missed items themselves
    int precision = 1;              ///< decimals to which values are rounded first
    StatTestDataValueType data_value_type = StatTestDataValueType::Value;

    bool IsDistanceTest() const {
        return type == StatTestType::OutOfSpecOverDistance || type == StatTestType::AbsAverageOverDistance;
    }
    bool IsPercentTest() const { return type == StatTestType::PercentOutOfSpec; }
    bool IsCountTest() const {
        return type >= StatTestType::TotalOutOfSpec && type <= StatTestType::OutOfSpecOverDistance && !IsPercentTest();
    }
    bool operator==(const StatTest &) const = default;
};

/// `Distance` and `Window`: the line is too short for the test.
enum class StatTestState { NotDone = 0, Pass = 1, Fail = 2, Distance = 3, Window = 4 };

/// What one acceptance test found.
struct StatTestResult {
    StatTestState state = StatTestState::NotDone;
    double value = 0; ///< a count, a percentage or a number of failing windows, by the type of the test

    bool IsFail() const { return state == StatTestState::Fail; }
    bool operator==(const StatTestResult &) const = default;
};

} // namespace Domain
