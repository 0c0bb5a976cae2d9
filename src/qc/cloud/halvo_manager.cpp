#include "qc/cloud/halvo_manager.h"

#include "foundation/version_info.h"
#include "qc/acceptance/taste_config.h"
#include "qc/cloud/halvo_config_builder.h"
#include "qc/cloud/halvo_status_report.h"
#include "qc/config/config_node_store.h"
#include "qc/store/db/db_access.h"
#include "qc/store/qc_parms_db.h"
#include "qc/store/qc_results.h"

#include <cmath>

namespace Domain {

namespace {

std::vector<CloudQCTypeConfig> TypeConfigs(const std::string &unit, const CloudQCTypeSelection &run) {
    std::vector<CloudQCTypeConfig> rows;
    const auto add = [&](QCType type, const char *name, const char *modifier, const std::string &x,
                         const std::string &y, const char *status, bool hasTrend, bool hasTests, bool inUse) {
        const bool hasPlots = !x.empty();
        rows.push_back({0, type, name, modifier, x, y, status, hasPlots, true, hasTrend, hasTests, hasTests, inUse});
    };
    using enum QCType;
    add(CRS, "CRS", "crs", "", "", "status_integrity", false, false, true);
    add(Integrity, "Integrity", "integrity", "", "", "status_integrity", false, false, run.integrity);
    add(Offsets, "Offsets", "offsets", "SP", unit, "status_offsets", true, run.offsetsAcceptanceTests, run.offsets);
    add(Nodes, "Nodes", "nodes", "SP", unit, "status_nodes", true, run.nodesAcceptanceTests, run.nodes);
    add(ReceiverDepth, "Receiver Depths", "rcvr_depth", "SP", unit, "status_streamer_depth", false, false,
        run.streamerDepths);
    add(StreamerDepth, "Streamer Depths", "strmr_depth", "Receiver", unit, "status_streamer_depth", true,
        run.streamerDepthsAcceptanceTests, run.streamerDepths);
    add(ReceiverInterval, "Receiver Interval", "rcvr_int", "SP", unit, "status_rx_interval", false, false,
        run.receiverInterval);
    add(Feather, "Feather", "feather", "SP", "Degrees", "status_feather", true, false, run.feather);
    add(Compare, "Comparison", "compare", "SP", unit, "", true, true, run.comparison);
    return rows;
}

template <class Part> void InsertParts(DB::EntityDao<Part> *dao, const std::vector<Part> &parts, int configId) {
    for (Part part : parts) {
        part.cloudqc_user_config_default_id = configId;
        DB::Insert(dao, part);
    }
}

void ReplaceDefaults(DB::QCParmsDB &database, const HalvoDefaultConfigs &defaults) {
    DB::Delete(database.defaultConfigMeasurementDao);
    DB::Delete(database.defaultConfigItemDao);
    DB::Delete(database.defaultConfigSeriesDao);
    DB::Delete(database.defaultConfigDao);
    DB::Delete(database.defaultConfigGroupDao);
    for (const HalvoDefaultConfigGroup &group : defaults.groups) {
        DB::Insert(database.defaultConfigGroupDao, group);
    }
    for (const HalvoDefaultConfig &config : defaults.configs) {
        const int id = DB::Insert(database.defaultConfigDao, config);
        InsertParts(database.defaultConfigItemDao, config.items, id);
        InsertParts(database.defaultConfigSeriesDao, config.series, id);
        InsertParts(database.defaultConfigMeasurementDao, config.measurements, id);
    }
}

/// Raises for what can't be read, which must not pass for what is missing.
HalvoDefaultConfigs BuildFromStored(const std::string &path, const std::string &nodesName,
                                    const std::string &pairsName) {
    ConfigNodeDBManager nodeSets(QCType::Nodes, path);
    ConfigNodeDBManager pairSets(QCType::Offsets, path);
    TasteConfig reference(path);
    ConfigNodeSet nodes;
    ConfigNodeMappingSet pairs;
    P1Streamers streamers;
    nodeSets.ReadConfigNodeSet(nodesName, nodes);
    pairSets.ReadConfigNodeMappingSet(pairsName, pairs);
    reference.ReadStreamerConfig(streamers);
    for (const std::string &error : {nodeSets.LastError(), pairSets.LastError(), reference.LastError()}) {
        if (!error.empty()) {
            throw std::runtime_error(error);
        }
    }
    return BuildHalvoDefaultConfigs(nodes, pairs, streamers);
}

App::DateTime Midnight(App::DateTime time) { return App::DateTime(std::floor(time.Days())); }

} // namespace

HalvoManager::HalvoManager(std::string projectFolder, std::string databaseFolder, std::string qcParmsDbPath)
    : QCParmsAccess(qcParmsDbPath), projectFolder_(std::move(projectFolder)),
      databaseFolder_(std::move(databaseFolder)), qcParmsDbPath_(std::move(qcParmsDbPath)) {}

bool HalvoManager::SaveCloudQCConfig(const std::string &gridUnit, const CloudQCTypeSelection &inUse) {
    return Write([&](DB::QCParmsDB &database) {
        DB::ReplaceAll(database.cloudQCConfigValDao, {{"tarvomi_version", Utils::GetProgramNameAndVersion()}});
        DB::ReplaceAll(database.cloudQCTypeConfigDao, TypeConfigs(gridUnit, inUse));
    });
}

bool HalvoManager::SaveDefaultUserConfigs(const std::string &nodesConfigName, const std::string &offsetsConfigName) {
    return Write([&](DB::QCParmsDB &database) {
        ReplaceDefaults(database, BuildFromStored(qcParmsDbPath_, nodesConfigName, offsetsConfigName));
    });
}

bool HalvoManager::IsStatusReportDue(const HalvoParms &parms, App::DateTime today) {
    return parms.apply && parms.sendStatusReport && Midnight(parms.lastSentDate) != Midnight(today);
}

bool HalvoManager::SendDailyStatusReport(HalvoParms &parms, App::DateTime today, std::string &error,
                                         const std::function<bool()> &isStopped) {
    if (!IsStatusReportDue(parms, today)) {
        return true;
    }
    today = Midnight(today);
    const App::DateTime yesterday(today.Days() - 1);
    QCResults results(databaseFolder_);
    std::vector<P1FileDetails> lines;
    if (!results.ReadP1Files(lines)) {
        error = results.LastError();
        return false;
    }
    HalvoStatusReport report(parms.projectTitle, parms.projectName, parms.recipients, projectFolder_,
                             static_cast<int>(lines.size()));
    report.SetStopTest(isStopped);
    std::erase_if(lines, [&](const P1FileDetails &line) { return Midnight(line.lastProcessed) != yesterday; });
    if (!report.SendReport(HalvoStatusReport::DateText(yesterday), lines, HalvoStatusReport::Way::Smtp, error)) {
        return false;
    }
    parms.lastSentDate = today;
    return true;
}

} // namespace Domain
