#pragma once

#include "p1/files/p1_file_details.h"
#include "p1/reader/p1_waypoints_manager.h"
#include "project/qc_parms.h"
#include "qc/run/qc_process_configs.h"
#include "qc/view/summary_table.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

/// What the QC window needs from survey files, reports and databases. All of it is for a worker.
namespace Domain {

namespace EPSG {
class EPSG_DB;
class EPSG_IntegrityChecker;
} // namespace EPSG

/// Of the file that is selected.
struct QCCurrentFile {
    bool isOpen = false;
    P1AllWaypoints waypoints;
    std::shared_ptr<EPSG::EPSG_DB> geodesy; ///< null when the header has none
    /// The check has left its findings in the entities of `geodesy`.
    std::shared_ptr<EPSG::EPSG_DB> reference;
    std::shared_ptr<EPSG::EPSG_IntegrityChecker> checker;
};
QCCurrentFile ReadCurrentFile(const QCParms &parms, const P1FileDetails &file);

/// "metres" and "feet" for the EPSG names of these two; others stay as they are.
std::string DistanceUnitText(const std::string &unitName);

/// What one page shows of a line.
struct QCPageResults {
    QCSummaryTable summary;
    std::optional<std::vector<std::string>> report;
    std::vector<std::string> acceptanceReport; ///< says so when there is none
};
struct QCPageRequest {
    P1FileDetails line;
    QCType type = QCType::None;
    QCType summaryType = QCType::None; ///< none without a summary
    bool withReport = false;
    bool withAcceptanceReport = false;
    std::string databaseFolder;
    std::string reportFolder;
};
QCPageResults ReadPageResults(const QCPageRequest &request);

/// What a run goes by beside its parameters.
struct QCRunStart {
    std::vector<QCType> missingTests; ///< checks whose acceptance tests are switched on, but have no current set
    bool lacksSdpFile = false;
    std::vector<P1FileDetails> rows; ///< of those files that have one
    QCProcessConfigs configs;
    std::string configsError; ///< they can't be read
};
QCRunStart ReadRunStart(QCParms parms, const std::vector<P1FileDetails> &files);

} // namespace Domain
