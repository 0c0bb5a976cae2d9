#include "qc/view/window_reads.h"

#include "epsg/epsg_paths.h"
#include "epsg/manager/epsg_integrity_checker.h"
#include "foundation/files/file_utils.h"
#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"
#include "p1/reader/p1_file_outline.h"
#include "qc/acceptance/taste_names.h"
#include "qc/config/config_node_store.h"
#include "qc/config/missing_nodes.h"
#include "qc/config/resolve_pairs.h"
#include "qc/preplot/qc_preplot_manager.h"
#include "qc/store/qc_series.h"

namespace Domain {

namespace {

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
    current.geodesy = reader->ReleaseEPSGDB();
    if (!current.geodesy) {
        return current;
    }
    const std::string &folder = parms.readerParms.DatabasesFolder;
    current.reference = EPSG::EPSG_DB::NewReferenceDB(EPSG::ReferenceDbPath(folder), folder);
    if (!current.reference->HasFailed()) {
        current.checker = std::make_shared<EPSG::EPSG_IntegrityChecker>(current.reference.get(), current.geodesy.get());
        current.checker->CheckAll();
    }
    return current;
}

std::string DistanceUnitText(const std::string &unitName) {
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
        results.acceptanceReport =
            ReadReport(path).value_or(std::vector<std::string>{"Acceptance test report file not found:", path});
    }
    return results;
}

QCRunNodes ReadRunNodes(const QCParms &parms, const std::vector<P1FileDetails> &files) {
    QCRunNodes result;
    if (!parms.offsets.run && !parms.nodes.run) {
        return result;
    }
    P1FileOutline outline;
    std::string fileName;
    for (auto file = files.begin(); file != files.end() && outline.nodes.empty(); ++file) {
        fileName = file->GetFullPathName();
        outline = ReadP1FileOutline(parms.readerParms, fileName);
    }
    const auto reportMissing = [&](const std::vector<P1Node> &configured) {
        const auto lines = MissingConfigNodesReport(fileName, FindMissingConfigNodes(outline.nodes, configured));
        result.report.insert(result.report.end(), lines.begin(), lines.end());
    };
    if (parms.offsets.run) {
        ConfigNodeDBManager store(QCType::Offsets, parms.qcParmsDbPath);
        ConfigNodeMappingSet pairs;
        if (!store.ReadConfigNodeMappingSet(parms.offsets.configName, pairs)) {
            result.error = store.LastError();
        }
        ResolvedMappings resolved = ResolveMappings(pairs, outline.nodes);
        result.configs.offsetsNodes = std::move(resolved.usedNodes);
        result.configs.offsetsPairs = std::move(resolved.ranges);
        reportMissing(MappingNodesToP1Nodes(pairs, MappingSide::Node1));
        reportMissing(MappingNodesToP1Nodes(pairs, MappingSide::Node2));
    }
    if (parms.nodes.run && result.error.empty()) {
        ConfigNodeDBManager store(QCType::Nodes, parms.qcParmsDbPath);
        ConfigNodeSet nodes;
        if (!store.ReadConfigNodeSet(parms.nodes.configName, nodes)) {
            result.error = store.LastError();
        }
        result.configs.nodesNodes = ConfigNodesToP1Nodes(nodes);
        reportMissing(result.configs.nodesNodes);
    }
    return result;
}

} // namespace Domain
