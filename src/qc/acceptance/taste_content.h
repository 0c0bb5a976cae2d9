#pragma once

#include "qc/acceptance/plot_stat_test_set.h"

#include <map>
#include <string>
#include <vector>

namespace Domain {

/// The current set of trend plots of a QC type, and the plots that it can be made of.
struct TrendContent {
    std::string setName;
    bool isStored = false;
    std::vector<std::string> items;
    std::vector<std::string> plots;
};

/// The current set of acceptance tests of a QC type; `error` when it can't be read.
struct TestsContent {
    std::string setName;
    bool isStored = false;
    QCProcessPlotStatTestSet set;
    std::string error;
};

/// What the window of trends and acceptance tests shows at first.
struct TasteContent {
    std::map<QCType, TrendContent> trends;
    std::map<QCType, TestsContent> tests;
    std::string error; ///< why default sets couldn't be saved
};

inline constexpr char DefaultTasteSet[] = "default";

/// Not for the UI thread. Types without a default set of tests get one, with the plots of their node configuration.
TasteContent ReadTasteContent(const std::string &qcParmsDbPath, const std::string &gridUnits,
                              const std::map<QCType, std::string> &configNames);

} // namespace Domain
