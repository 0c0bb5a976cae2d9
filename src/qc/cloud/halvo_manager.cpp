/*
 * Fills the tables that the cloud QC service reads and mails the daily status report. Both saves
 * do their work in a function handed to `Write`, which gives them the open database; one writes
 * the program version and the check types, the other builds the default views from stored
 * configurations and replaces the old ones. The mail goes another way: it reads the lines from the
 * results database, keeps those of the day before and passes them to `HalvoStatusReport`. The date
 * of the last report is what stops a second one on the same day.
 */
#include "qc/cloud/halvo_manager.h"

#include "foundation/text/string_utils.h"
#include "foundation/version_info.h"
#include "qc/acceptance/taste_config.h"
#include "qc/cloud/halvo_config_builder.h"
#include "qc/cloud/halvo_status_report.h"
#include "qc/config/config_node_store.h"
#include "qc/store/db/db_access.h"
#include "qc/store/qc_parms_db.h"
#include "qc/store/qc_results.h"
#include "qc/store/qc_series.h"

#include <cmath>

namespace Domain {

namespace {

/// Of the checks and their results; tools have no caption.
std::vector<CloudQCTypeConfig> TypeConfigs(const std::string &unit, const CloudQCTypeSelection &selection) {
    std::vector<CloudQCTypeConfig> rows;
    for (const QCTypeInfo &info : QCTypes) {
        const bool hasPlots = !info.series.empty();
        // A type with an owner takes the owner's status column, one without uses its own. Types
        // that have neither plots nor a status column get no row.
        const char *status = (info.owner == QCType::None ? info : QCInfo(info.owner)).statusColumn;
        if (!hasPlots && !status) {
            continue;
        }
        // `testsInCloud` and `inCloud` are pointers to members of the selection and may be null.
        // Without the first, a type has tests if it has a word for them; without the second, it is
        // in use whatever the user has selected.
        const bool hasTests = info.testsInCloud ? selection.*info.testsInCloud : info.testsWord != nullptr;
        rows.push_back({.qc_type = info.type,
                        .name = info.caption,
                        .filename_modifier = Utils::LowerCase(info.word),
                        .label_x = !hasPlots                            ? ""
                                   : info.type == QCType::StreamerDepth ? "Receiver"
                                                                        : "SP",
                        .label_y = hasPlots ? SeriesUnitForName(info.series.front(), unit) : "",
                        .main_db_status_field = status ? status : "",
                        .has_process_db = hasPlots,
                        .has_category_qc = true,
                        .has_category_qc_trend = info.trendWord != nullptr,
                        .has_category_acc_test = hasTests,
                        .has_category_acc_test_trend = hasTests,
                        .in_use = !info.inCloud || selection.*info.inCloud});
    }
    return rows;
}

// The loop copies each part because the list is constant and the id of its configuration is known
// only after that has been inserted.
template <class Part> void InsertParts(DB::EntityDao<Part> *dao, const std::vector<Part> &parts, int configId) {
    for (Part part : parts) {
        part.cloudqc_user_config_default_id = configId;
        DB::Insert(dao, part);
    }
}

// Deletes the parts before the configurations and these before the groups, and inserts in the
// opposite order, so that no part is ever stored without its configuration.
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
        // The id comes from the database and ties the three lists of parts to this row; it is not
        // the `idx` that the builder has set.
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
    // The errors are looked at after all three reads, and the first one in the order nodes,
    // offsets, streamers is raised. An empty text means that the read had no error.
    for (const std::string &error : {nodeSets.LastError(), pairSets.LastError(), reference.LastError()}) {
        if (!error.empty()) {
            throw std::runtime_error(error);
        }
    }
    return BuildHalvoDefaultConfigs(nodes, pairs, streamers);
}

// Days are counted as a number whose fraction is the time of day, so rounding down gives the start
// of the day: 45000.75 becomes 45000.
App::DateTime Midnight(App::DateTime time) { return App::DateTime(std::floor(time.Days())); }

} // namespace

// The base class is initialised first and takes the path before the last initialiser moves it
// away.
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
        // The new views are complete before `ReplaceDefaults` starts to delete. If reading raises
        // an error, the old rows have not been touched.
        ReplaceDefaults(database, BuildFromStored(qcParmsDbPath_, nodesConfigName, offsetsConfigName));
    });
}

bool HalvoManager::IsStatusReportDue(const HalvoParms &parms, App::DateTime today) {
    // Compares whole days for inequality, so a stored date later than `today` makes a report due
    // as well.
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
    // The report gets the number of all lines, so it must be made before the list is cut down to
    // yesterday's.
    HalvoStatusReport report(parms.projectTitle, parms.projectName, parms.recipients, projectFolder_,
                             static_cast<int>(lines.size()));
    report.SetStopTest(isStopped);
    // With `today` at 45000, a line processed at 44999.9 stays and one at 45000.1 goes. The list
    // may end up empty; the mail is sent even so and says that no lines were processed.
    std::erase_if(lines, [&](const P1FileDetails &line) { return Midnight(line.lastProcessed) != yesterday; });
    if (!report.SendReport(HalvoStatusReport::DateText(yesterday), lines, HalvoStatusReport::Way::Smtp, error)) {
        return false;
    }
    // Set only after the mail has gone out, so a failed or stopped attempt stays due and can be
    // repeated on the same day.
    parms.lastSentDate = today;
    return true;
}

} // namespace Domain
