#pragma once

#include "p1/files/p1_file_details.h"
#include "p1/p1_node.h"
#include "project/reader_parms.h"
#include "tools/postplot/node_plot_parm.h"
#include "tools/postplot/postplot_parms.h"

#include <cstddef>
#include <memory>
#include <string>
#include <vector>

namespace Domain {

class MapGeodesy;

/// All that the postplot window hands to a run. The run's writers share it.
struct PostplotProcessParms {
    PostPlotParms postplot;
    std::vector<NodePlotParm> nodePlotParms;
    P1ReaderParms reader;
    std::vector<P1FileDetails> files;
    std::vector<P1Node> nodes;                 ///< of the node configuration
    std::shared_ptr<const MapGeodesy> geodesy; ///< `MapGeodesy::Of(picker->GetModuleData())`
    std::size_t trackMemory = 32 << 20;        ///< bytes of positions beyond which they wait on the disk

    /// False only for a DXF preplot of P1/11 files and nothing else. Where they are needed and missing, the window
    /// offers to edit the configuration.
    bool NeedsNodes() const;
};

/// Whatever keeps the run from starting. Quick enough for the UI thread. Old maps are no problem: the window asks about
/// them.
std::vector<std::string> CheckPostplot(const PostplotProcessParms &parms);

/// The path of an output: root name or input, the CRS where it is wanted, the node, the suffix. Input and node are null
/// for an output that all of them share.
std::string MakeOutputFileName(const PostplotProcessParms &parms, const P1FileDetails *input, const P1Node *node,
                               std::string_view suffix);

} // namespace Domain
