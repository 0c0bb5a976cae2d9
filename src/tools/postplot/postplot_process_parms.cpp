/*
 * Answers, before a run starts, whether its parameters suffice and where each output goes.
 * Problems are gathered as texts, so that the user sees several at once instead of one after the
 * other. One function names the outputs for the check here and for the writers later, so both
 * apply the same folder and CRS rules.
 */
#include "tools/postplot/postplot_process_parms.h"

#include "foundation/files/output_check.h"
#include "foundation/files/paths.h"
#include "tools/postplot/map_geodesy.h"

#include <algorithm>

namespace Domain {

// Without files `all_of` holds, so a plain DXF preplot needs no nodes then.
bool PostplotProcessParms::NeedsNodes() const {
    return postplot.WritesGISFiles() || !postplot.IsPreplot() || !std::ranges::all_of(files, &P1FileDetails::IsP111);
}

std::vector<std::string> CheckPostplot(const PostplotProcessParms &parms) {
    std::vector<std::string> problems;
    if (!parms.postplot.OutputDXF && !parms.postplot.WritesGISFiles()) {
        problems.emplace_back("Please choose one or more kinds of output.");
    }
    if (!parms.geodesy) {
        problems.emplace_back("Please choose the projected CRS of the maps.");
    }
    if (parms.nodes.empty() && parms.NeedsNodes()) {
        problems.emplace_back("The node configuration has no nodes, please add those to plot.");
    }
    if (parms.postplot.OutputFileRootName.empty()) {
        problems.emplace_back("Please give a root name for the output files.");
    } else if (!parms.files.empty()) {
        // The check takes the first input, so an empty list has to be ruled out before.
        const App::OutputCheck check = App::CheckOutputs({parms.files.front().GetFullPathName()},
                                                         {MakeOutputFileName(parms, nullptr, nullptr, ".dxf")});
        problems.insert(problems.end(), check.problems.begin(), check.problems.end());
    }
    return problems;
}

std::string MakeOutputFileName(const PostplotProcessParms &parms, const P1FileDetails *input, const P1Node *node,
                               std::string_view suffix) {
    const PostPlotParms &options = parms.postplot;
    const std::string stem = input ? input->GetFlatFileName() : options.OutputFileRootName;
    // A stem "north/map" with CRS "UTM", node tag "S1" and suffix ".dxf" becomes "map_UTM_S1.dxf"
    // in the subfolder "north" of the output folder.
    std::string name = Utils::ExtractFileName(stem);
    if (options.IncludeCRSInFileName && parms.geodesy && !parms.geodesy->summary.crs.name.empty()) {
        name += '_' + parms.geodesy->summary.crs.name;
    }
    if (node) {
        name += '_' + node->GetShortNameTag();
    }
    const std::string folder = Utils::CombinePath(options.OutputFolder, Utils::ExtractFileDir(stem));
    return Utils::CombinePath(folder, Utils::MakeValidFileName(name.append(suffix), "_"));
}

} // namespace Domain
