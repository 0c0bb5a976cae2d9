/*
 * Gathers what the QC window needs, in three separate reads: the selected file with its geodesy,
 * the results on a page, and what has to be known before a run. Each returns a plain struct and
 * puts up with missing pieces, leaving members empty or setting a text or flag. The structs own
 * what they hold, so they can outlast the readers and databases used here.
 */
#include "qc/view/window_reads.h"

#include "epsg/epsg_paths.h"
#include "epsg/manager/epsg_integrity_checker.h"
#include "foundation/files/file_utils.h"
#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"
#include "p1/reader/p1_reader.h"
#include "qc/acceptance/acceptance_test_parms.h"
#include "qc/acceptance/taste_names.h"
#include "qc/config/config_node_store.h"
#include "qc/preplot/qc_preplot_manager.h"
#include "qc/store/qc_results.h"
#include "qc/store/qc_series.h"

namespace Domain {

namespace {

// Without a file there is no value; a file that can't be read gives a message in place of its
// lines. Callers can so tell the two apart.
std::optional<std::vector<std::string>> ReadReport(const std::string &path) {
    if (!Utils::FileExists(path)) {
        return {};
    }
    std::vector<std::string> lines;
    if (!Utils::ReadTextFileLines(path, lines)) {
        lines = {"Unable to read the report file:", path};
    }
    return lines;
}

} // namespace

QCCurrentFile ReadCurrentFile(const QCParms &parms, const P1FileDetails &file) {
    QCCurrentFile current;
    const auto reader = file.HasFilePath() ? OpenP1Reader(parms.readerParms, file.GetFullPathName()) : nullptr;
    if (!reader) {
        return current;
    }
    current.isOpen = true;
    QCPreplotManager preplot(parms.databaseFolder);
    current.waypoints =
        P1WaypointsManager(&preplot, parms.lineNumberParms).GetAllWaypoints(*reader, !file.IsFileInZipFile());
    // The reader ends with this function, so the geodesy is taken from it for the caller to keep.
    current.geodesy = reader->ReleaseEPSGDB();
    if (!current.geodesy) {
        return current;
    }
    const std::string &folder = parms.readerParms.DatabasesFolder;
    current.reference = EPSG::EPSG_DB::NewReferenceDB(EPSG::ReferenceDbPath(folder), folder);
    if (!current.reference->HasFailed()) {
        // The checker gets bare pointers to both databases, so these have to live as long as it
        // does. `QCCurrentFile` holds all three and declares the checker last, so it is destroyed
        // first. When the reference has failed, the checker stays null.
        current.checker = std::make_shared<EPSG::EPSG_IntegrityChecker>(current.reference.get(), current.geodesy.get());
        current.checker->CheckAll();
    }
    return current;
}

std::string DistanceUnitText(const std::string &unitName) {
    // A missing unit name counts as metres.
    if (unitName.empty() || Utils::SameText(unitName, "metre")) {
        return "metres";
    }
    return Utils::SameText(unitName, "foot") ? "feet" : unitName;
}

QCPageResults ReadPageResults(const QCPageRequest &request) {
    QCPageResults results;
    if (request.summaryType != QCType::None) {
        results.summary = ReadSummaryTable(request.databaseFolder, request.line, request.summaryType);
    }
    if (request.withReport) {
        results.report = ReadReport(QCOutputFileName(request.line, request.type, request.reportFolder, "txt"));
    }
    if (request.withAcceptanceReport) {
        const std::string path = AcceptanceTestReportFileName(request.line, request.type, request.reportFolder);
        // Only a missing file leads to this text; a report that can't be read already brings its
        // own message.
        results.acceptanceReport =
            ReadReport(path).value_or(std::vector<std::string>{"Acceptance test report file not found:", path});
    }
    return results;
}

QCRunStart ReadRunStart(QCParms parms, const std::vector<P1FileDetails> &files) {
    QCRunStart start;
    AcceptanceTestParms tests(parms.qcParmsDbPath, parms.gridUnits);
    for (const QCTypeInfo &info : QCTypes) {
        const QCCheckOptions options = info.options ? info.options(parms) : QCCheckOptions();
        // `acceptanceTests` is checked for null before it is followed, but `run` isn't: options
        // that have the one must have the other. The database is asked last, only for checks that
        // will run with their tests on.
        if (options.acceptanceTests && *options.run && *options.acceptanceTests &&
            !tests.StatTestSetExists(info.type, tests.ReadCurrentSetName(info.type))) {
            start.missingTests.push_back(info.type);
        }
    }
    const QCStreamerDepthParms &depths = parms.streamerDepths;
    // The file matters only when the depth check runs and uses it.
    start.lacksSdpFile = depths.run && depths.useSdp && !Utils::FileExists(depths.sdpFile);
    start.rows = QCResults(parms.databaseFolder).ReadRowsOf(files);
    ConfigNodeDBManager pairs(QCType::Offsets, parms.qcParmsDbPath);
    // The configuration is read only when its check is to run, so a bad one that isn't needed
    // can't hold up a run.
    if (parms.offsets.run && !pairs.ReadConfigNodeMappingSet(parms.offsets.configName, start.configs.pairs)) {
        start.configsError = pairs.LastError();
    }
    ConfigNodeDBManager nodes(QCType::Nodes, parms.qcParmsDbPath);
    // After an error with the pairs the nodes aren't read at all, so the first error is the one
    // that stays.
    if (parms.nodes.run && start.configsError.empty() &&
        !nodes.ReadConfigNodeSet(parms.nodes.configName, start.configs.nodes)) {
        start.configsError = nodes.LastError();
    }
    return start;
}

} // namespace Domain
