/*
 * Builds the titles, item names and file names for trends and tests, and lists the plots that a QC
 * type offers. The plots come from node pairs, single nodes or the reference streamers, and the
 * type alone decides which. Each call that needs the database opens its own access by path, so no
 * state is shared between calls.
 */
#include "qc/acceptance/taste_names.h"

#include "p1/p1_streamers.h"
#include "qc/acceptance/taste_config.h"
#include "qc/config/config_node_store.h"
#include "qc/store/qc_series.h"

namespace Domain {

std::string TrendPlotTitle(QCType type) {
    const char *word = QCInfo(type).trendWord;
    return word ? std::string(word) + " Trends" : std::string();
}

// Trend configurations store this text and TrendProcess finds its series by comparing it whole, so
// a change to the blanks would leave stored items without a match.
std::string TrendItemName(std::string_view plotName, std::string_view seriesName) {
    return std::string(plotName).append("  ").append(seriesName);
}

std::string AcceptanceTestTypeName(QCType type) {
    const QCTypeInfo &info = QCInfo(type);
    // The word for tests serves just as a flag here; the name itself is the caption.
    return info.testsWord ? info.caption : "";
}

std::string AcceptanceTestReportFileName(const P1FileDetails &file, QCType type, std::string_view folder) {
    return QCOutputFileName(file, type, folder, "acc_test.txt");
}

// Has to name the same types as the branches in ReadPlotConfigNames and ReadPlotNames, so a new
// type with configurations needs all three changed.
bool HasPlotConfigs(QCType type) { return type == QCType::Offsets || type == QCType::Nodes || type == QCType::Compare; }

std::vector<std::string> ReadPlotConfigNames(QCType type, const std::string &qcParmsDbPath) {
    ConfigNodeDBManager configs(type, qcParmsDbPath);
    if (type == QCType::Offsets || type == QCType::Compare) {
        return configs.ReadConfigNodeMappingSetNames();
    }
    return type == QCType::Nodes ? configs.ReadConfigNodeSetNames() : std::vector<std::string>();
}

std::vector<std::string> ReadConfigNodeNames(QCType type, const std::string &qcParmsDbPath,
                                             const std::string &setName) {
    ConfigNodeSet set;
    // The result isn't checked, since a set that wasn't filled simply yields no names.
    ConfigNodeDBManager(type, qcParmsDbPath).ReadConfigNodeSet(setName, set);
    std::vector<std::string> names;
    for (const ConfigNode &node : set.nodes) {
        names.push_back(node.attributes.name);
    }
    return names;
}

std::vector<std::string> ReadConfigNodePairNames(QCType type, const std::string &qcParmsDbPath,
                                                 const std::string &setName) {
    ConfigNodeMappingSet set;
    ConfigNodeDBManager(type, qcParmsDbPath).ReadConfigNodeMappingSet(setName, set);
    std::vector<std::string> names;
    for (const ConfigNodeMapping &pair : set.mappings) {
        names.push_back(pair.DisplayName());
    }
    return names;
}

std::vector<std::string> ReadPlotNames(QCType type, const std::string &qcParmsDbPath, const std::string &setName) {
    if (type == QCType::Offsets || type == QCType::Compare) {
        return ReadConfigNodePairNames(type, qcParmsDbPath, setName);
    }
    if (type == QCType::Nodes) {
        return ReadConfigNodeNames(type, qcParmsDbPath, setName);
    }
    // The remaining types ignore setName.
    P1Streamers streamers;
    TasteConfig(qcParmsDbPath).ReadStreamerConfig(streamers);
    return streamers.BuildStreamersInfo().names;
}

} // namespace Domain
