#pragma once

#include "project/qc_type.h"

#include <string>
#include <string_view>
#include <vector>

/// Names for acceptance tests and trends. What doesn't exist gives an empty text or list.
namespace Domain {

struct P1FileDetails;

/// "Offset Trends"
std::string TrendPlotTitle(QCType type);
/// An item of a trend configuration: plot and series, two blanks apart.
std::string TrendItemName(std::string_view plotName, std::string_view seriesName);
/// "Offsets"; feather has trends, but no tests.
std::string AcceptanceTestTypeName(QCType type);
/// The full path of "L1001.p190.offsets.acc_test.txt"; the HTML report differs in its extension.
std::string AcceptanceTestReportFileName(const P1FileDetails &file, QCType type, std::string_view folder);

/// Where false, the plots are those of the reference streamers.
bool HasPlotConfigs(QCType type);
/// The node configurations of a QC type, and the names of the plots that one of them gives.
std::vector<std::string> ReadPlotConfigNames(QCType type, const std::string &qcParmsDbPath);
std::vector<std::string> ReadConfigNodeNames(QCType type, const std::string &qcParmsDbPath, const std::string &setName);
std::vector<std::string> ReadConfigNodePairNames(QCType type, const std::string &qcParmsDbPath,
                                                 const std::string &setName);
/// Whichever suits the type: its pairs, its nodes, or the reference streamers, which need no configuration.
std::vector<std::string> ReadPlotNames(QCType type, const std::string &qcParmsDbPath, const std::string &setName);

} // namespace Domain
