#pragma once

#include "qc/store/qc_parms_records.h"

#include <string>
#include <vector>

/// A set of acceptance tests in memory, as plain values. Names count to the letter. An index or a name that doesn't
/// exist gives false, 0 or an empty text, and changes nothing.
namespace Domain {

/// The tests of one item, which is named after a plot of the QC results: a node, a pair, a streamer.
struct QCProcessPlotStatTestSeries {
    std::string name;
    std::vector<std::vector<QCProcessStatTest>> seriesTests; ///< for each series of the QC type

    QCProcessPlotStatTestSeries() = default;
    QCProcessPlotStatTestSeries(QCType type, std::string itemName);

    int SeriesCount() const { return static_cast<int>(seriesTests.size()); }
    int TestCount(int series) const;
    bool GetTests(int series, std::vector<QCProcessStatTest> &tests) const;
    bool GetTest(int series, int position, QCProcessStatTest &test) const;
    /// These two give the tests the item's name.
    bool SetTests(int series, std::vector<QCProcessStatTest> tests);
    bool AddTest(int series, QCProcessStatTest test);
    void StampItemName();
    /// A line for each test, with its limits.
    std::string CriteriaText(int series, const std::string &gridUnits) const;
    std::string ShortCriteriaText(int series, const std::string &gridUnits) const;
    bool operator==(const QCProcessPlotStatTestSeries &) const = default;
};

struct QCProcessPlotStatTestSet {
    QCType qcType = QCType::Offsets;
    std::string name;
    std::vector<QCProcessPlotStatTestSeries> items;

    QCProcessPlotStatTestSet() = default;
    explicit QCProcessPlotStatTestSet(QCType type) : qcType(type) {}

    int ItemCount() const { return static_cast<int>(items.size()); }
    int SeriesCount() const;
    /// All but the QC type.
    void Clear() { *this = QCProcessPlotStatTestSet(qcType); }
    void ClearItems() { items.clear(); }
    /// Unless there is one of that name.
    void AddItem(const std::string &itemName);
    bool HasItem(const std::string &itemName) const { return IndexOf(itemName) >= 0; }
    /// -1 without one.
    int IndexOf(const std::string &itemName) const;
    std::string ItemName(int item) const;
    std::vector<std::string> ItemNames() const;
    bool GetItem(int item, QCProcessPlotStatTestSeries &copy) const;
    void RemoveItems(const std::vector<std::string> &itemNames);

    bool AddTest(const std::string &itemName, int series, const QCProcessStatTest &test);
    bool GetSeriesTests(const std::string &itemName, int series, std::vector<QCProcessStatTest> &tests) const;
    bool GetSeriesTests(int item, int series, std::vector<QCProcessStatTest> &tests) const;
    bool SetSeriesTests(int item, int series, const std::vector<QCProcessStatTest> &tests);
    std::string CriteriaText(int item, int series, const std::string &gridUnits) const;
    std::string ShortCriteriaText(int item, int series, const std::string &gridUnits) const;
    /// By item, series and position.
    std::vector<int> TestIds() const;
    bool operator==(const QCProcessPlotStatTestSet &) const = default;
};

} // namespace Domain
