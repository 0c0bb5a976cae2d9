/*
 * Keeps the tests of a set in nested lists, by item, then series, then position. The set finds an
 * item by name or index and hands the work to it, and the item does the same for its series. Each
 * index goes through Has before it is used, so calls can be chained without checks in between.
 * Tests that are set or added through these methods get the name of their item, which the test run
 * looks for.
 */
#include "qc/acceptance/plot_stat_test_set.h"

#include "foundation/text/string_utils.h"
#include "qc/acceptance/stat_test_texts.h"
#include "qc/store/qc_series.h"

#include <algorithm>
#include <utility>

namespace Domain {

namespace {

bool Has(const auto &list, int index) { return index >= 0 && index < std::ssize(list); }

// On false the caller's copy keeps what it had.
template <class T> bool CopyOf(const std::vector<T> &list, int index, T &copy) {
    if (Has(list, index)) {
        copy = list[index];
    }
    return Has(list, index);
}

// Both kinds of text share this loop and differ only in the function passed. An unknown series has
// a test count of 0, so it is never indexed and the text is empty.
std::string TextOfTests(const QCProcessPlotStatTestSeries &item, int series, const std::string &gridUnits,
                        decltype(StatTestCriteriaText) *textOf) {
    std::vector<std::string> lines;
    for (int i = 0; i < item.TestCount(series); ++i) {
        lines.push_back(textOf(item.seriesTests[series][i].test, gridUnits, true));
    }
    return Utils::JoinStrings(lines, "\n");
}

} // namespace

QCProcessPlotStatTestSeries::QCProcessPlotStatTestSeries(QCType type, std::string itemName)
    : name(std::move(itemName)), seriesTests(SeriesOfQCType(type).size()) {}

int QCProcessPlotStatTestSeries::TestCount(int series) const {
    return Has(seriesTests, series) ? static_cast<int>(seriesTests[series].size()) : 0;
}

// True says that the series exists, not that it has tests: the list can be empty.
bool QCProcessPlotStatTestSeries::GetTests(int series, std::vector<QCProcessStatTest> &tests) const {
    return CopyOf(seriesTests, series, tests);
}

bool QCProcessPlotStatTestSeries::GetTest(int series, int position, QCProcessStatTest &test) const {
    return Has(seriesTests, series) && CopyOf(seriesTests[series], position, test);
}

// Replaces the whole list of the series; an empty list removes its tests.
bool QCProcessPlotStatTestSeries::SetTests(int series, std::vector<QCProcessStatTest> tests) {
    if (!Has(seriesTests, series)) {
        return false;
    }
    seriesTests[series] = std::move(tests);
    StampItemName();
    return true;
}

bool QCProcessPlotStatTestSeries::AddTest(int series, QCProcessStatTest test) {
    if (!Has(seriesTests, series)) {
        return false;
    }
    seriesTests[series].push_back(std::move(test));
    StampItemName();
    return true;
}

// Goes over all tests of the item, not just the new ones. After a direct change of `name` the
// tests keep the old one until this runs again.
void QCProcessPlotStatTestSeries::StampItemName() {
    for (std::vector<QCProcessStatTest> &tests : seriesTests) {
        for (QCProcessStatTest &test : tests) {
            test.item_name = name;
        }
    }
}

std::string QCProcessPlotStatTestSeries::CriteriaText(int series, const std::string &gridUnits) const {
    return TextOfTests(*this, series, gridUnits, StatTestCriteriaText);
}

std::string QCProcessPlotStatTestSeries::ShortCriteriaText(int series, const std::string &gridUnits) const {
    return TextOfTests(*this, series, gridUnits, StatTestShortCriteriaText);
}

int QCProcessPlotStatTestSet::SeriesCount() const { return SeriesCountForQCType(qcType); }

void QCProcessPlotStatTestSet::AddItem(const std::string &itemName) {
    if (!HasItem(itemName)) {
        items.emplace_back(qcType, itemName);
    }
}

// The first match counts if a name occurs twice. Has turns down the -1, so the result can be
// passed on unchecked, as GetSeriesTests does.
int QCProcessPlotStatTestSet::IndexOf(const std::string &itemName) const {
    const auto found = std::ranges::find(items, itemName, &QCProcessPlotStatTestSeries::name);
    return found == items.end() ? -1 : static_cast<int>(found - items.begin());
}

std::string QCProcessPlotStatTestSet::ItemName(int item) const { return Has(items, item) ? items[item].name : ""; }

std::vector<std::string> QCProcessPlotStatTestSet::ItemNames() const {
    std::vector<std::string> names;
    for (const QCProcessPlotStatTestSeries &item : items) {
        names.push_back(item.name);
    }
    return names;
}

bool QCProcessPlotStatTestSet::GetItem(int item, QCProcessPlotStatTestSeries &copy) const {
    return CopyOf(items, item, copy);
}

void QCProcessPlotStatTestSet::RemoveItems(const std::vector<std::string> &itemNames) {
    // Names that aren't in the set are ignored. Items behind a removed one move up, so indexes
    // taken before are no longer valid.
    std::erase_if(items, [&](const auto &item) { return std::ranges::count(itemNames, item.name) > 0; });
}

bool QCProcessPlotStatTestSet::AddTest(const std::string &itemName, int series, const QCProcessStatTest &test) {
    const int item = IndexOf(itemName);
    return Has(items, item) && items[item].AddTest(series, test);
}

bool QCProcessPlotStatTestSet::GetSeriesTests(const std::string &itemName, int series,
                                              std::vector<QCProcessStatTest> &tests) const {
    return GetSeriesTests(IndexOf(itemName), series, tests);
}

// Here and in the methods like it, Has must stand on the left: it keeps items[item] from being
// reached with a bad index.
bool QCProcessPlotStatTestSet::GetSeriesTests(int item, int series, std::vector<QCProcessStatTest> &tests) const {
    return Has(items, item) && items[item].GetTests(series, tests);
}

bool QCProcessPlotStatTestSet::SetSeriesTests(int item, int series, const std::vector<QCProcessStatTest> &tests) {
    return Has(items, item) && items[item].SetTests(series, tests);
}

std::string QCProcessPlotStatTestSet::CriteriaText(int item, int series, const std::string &gridUnits) const {
    return Has(items, item) ? items[item].CriteriaText(series, gridUnits) : "";
}

std::string QCProcessPlotStatTestSet::ShortCriteriaText(int item, int series, const std::string &gridUnits) const {
    return Has(items, item) ? items[item].ShortCriteriaText(series, gridUnits) : "";
}

// An id that occurs more than once in the set is listed as often.
std::vector<int> QCProcessPlotStatTestSet::TestIds() const {
    std::vector<int> ids;
    for (const QCProcessPlotStatTestSeries &item : items) {
        for (const std::vector<QCProcessStatTest> &tests : item.seriesTests) {
            for (const QCProcessStatTest &test : tests) {
                ids.push_back(test.id);
            }
        }
    }
    return ids;
}

} // namespace Domain
