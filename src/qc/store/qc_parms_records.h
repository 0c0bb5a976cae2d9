#pragma once

#include "project/qc_type.h"
#include "qc/store/stat_test.h"

#include <string>

/// Rows of the QC parameters database that belong to acceptance tests and trend plots. Members are named like their
/// columns.
namespace Domain {

struct QCProcessStatTestSet {
    int id = 0;
    QCType qc_type = QCType::Offsets;
    std::string name;
    bool operator==(const QCProcessStatTestSet &) const = default;
};

/// A series that a set of tests looks at; set and name are its key.
struct QCProcessStatTestItem {
    int set_id = 0;
    std::string name;
    int sort_order = 0;
    bool operator==(const QCProcessStatTestItem &) const = default;
};

struct QCProcessStatTest {
    int id = 0;
    int set_id = 0;
    std::string item_name;
    int series_idx = 0;
    StatTest test;
    std::string description;
    int sort_order = 0;

    bool HasItemName() const { return !item_name.empty(); }
    bool IsDistanceTest() const { return test.IsDistanceTest(); }
    bool operator==(const QCProcessStatTest &) const = default;
};

/// A series that can be tested; QC type and index are its key.
struct QCProcessStatTestSeries {
    QCType qc_type = QCType::Offsets;
    int idx = 0;
    std::string name;
    std::string uom;
    bool operator==(const QCProcessStatTestSeries &) const = default;
};

struct QCProcessTrendConfigSet {
    int id = 0;
    QCType qc_type = QCType::Offsets;
    std::string name;
    bool operator==(const QCProcessTrendConfigSet &) const = default;
};

struct QCProcessTrendConfigItem {
    int id = 0;
    int set_id = 0;
    std::string config;
    int sort_order = 0;
    bool operator==(const QCProcessTrendConfigItem &) const = default;
};

/// The kinds of named sets of which each QC type has a current one.
enum class QCParmsSetMode { TrendConfig = 0, AcceptanceTests = 1, NodePairs = 3 };

/// Mode and QC type are its key.
struct QCParmsCurrentSet {
    int id = 0;
    QCParmsSetMode mode = QCParmsSetMode::AcceptanceTests;
    QCType qc_type = QCType::Offsets;
    std::string set_name;
    bool operator==(const QCParmsCurrentSet &) const = default;
};

} // namespace Domain
