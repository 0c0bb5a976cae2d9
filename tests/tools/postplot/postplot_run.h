#pragma once

#include "epsg/epsg_module_data.h"
#include "p1/reader/p1_reader.h"
#include "tests/tools/tool_run.h"
#include "tools/postplot/map_geodesy.h"
#include "tools/postplot/postplot_process.h"

#include <string>
#include <vector>

// As the picker of a window gives it.
inline std::shared_ptr<const Domain::MapGeodesy> GeodesyOf(Domain::EPSG::EPSG_DB *database, int code) {
    Domain::EPSG::EPSG_ModuleData module(code, "");
    module.DisablePopulate();
    module.OpenWorkingDb(database);
    module.LoadCoordinateObjects();
    return Domain::MapGeodesy::Of(&module);
}

// The default settings with the CRS and all nodes of the first file. The outputs are "map..." beside that file, without
// the CRS in their names.
inline Domain::PostplotProcessParms PostplotParmsOf(const std::vector<std::string> &paths) {
    Domain::PostplotProcessParms parms;
    parms.files = ListFiles(paths);
    parms.postplot.OutputFileRootName = "map";
    parms.postplot.IncludeCRSInFileName = false;
    if (const auto reader = Domain::OpenP1Reader({}, paths.at(0))) {
        parms.nodes = reader->GetNodes();
        parms.geodesy = GeodesyOf(reader->GetEPSGDB(), reader->GetProjectedCRSCode());
    }
    for (const Domain::P1Node &node : parms.nodes) {
        parms.nodePlotParms.emplace_back(node.GetName(), node.type);
    }
    return parms;
}

struct PostplotRun {
    explicit PostplotRun(Domain::PostplotProcessParms parms, int steps = std::numeric_limits<int>::max()) {
        Domain::PostplotFileWriterProcess process(std::move(parms));
        log = RunTool(process, steps);
        errors = process.GetErrors();
        isFinished = process.IsFinished();
    }

    bool Says(const std::string &text) const { return log.find(text) != log.npos; }

    std::string log;
    std::vector<std::string> errors;
    bool isFinished;
};
