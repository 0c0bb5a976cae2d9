#pragma once

#include "tools/postplot/node_plot_parm.h"
#include "tools/postplot/postplot_parms.h"

namespace App {
class IniSettings;
}

namespace Domain {

/// The text of a parameter set of the postplot tool, "NAME.pdx".
struct PostPlotParmsFile {
    static constexpr const char *MainSection = "P12DXF_Parms";
    static constexpr int TableRows = 11; ///< of general information and of revisions; no more are read

    /// Returns why it can't, or nothing. Then nothing changes.
    static std::string Read(const App::IniSettings &file, PostPlotParms &parms, std::vector<NodePlotParm> &nodes);
    static void Write(App::IniSettings &file, PostPlotParms parms, std::vector<NodePlotParm> nodes);
};

} // namespace Domain
