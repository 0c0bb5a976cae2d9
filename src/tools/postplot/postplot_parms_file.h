#pragma once

#include "tools/postplot/node_plot_parm.h"
#include "tools/postplot/postplot_parms.h"

namespace Domain {

/// A parameter set of the postplot tool, "NAME.pdx". Neither call touches a file that is something else.
class PostPlotParmsFile {
  public:
    static constexpr const char *MainSection = "P12DXF_Parms";
    static constexpr int TableRows = 11; ///< of general information and of revisions; no more are read

    explicit PostPlotParmsFile(std::string path) : path_(std::move(path)) {}

    /// Changes nothing when it fails.
    bool Read(PostPlotParms &parms, std::vector<NodePlotParm> &nodes);
    bool Write(PostPlotParms parms, std::vector<NodePlotParm> nodes);
    const std::string &ErrorText() const { return error_; }

  private:
    std::string path_;
    std::string error_;
};

} // namespace Domain
