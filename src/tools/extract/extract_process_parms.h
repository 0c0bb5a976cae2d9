#pragma once

#include "foundation/files/output_check.h"
#include "p1/files/p1_file_details.h"
#include "p1/p1_node.h"
#include "project/extract_parms.h"
#include "project/reader_parms.h"

#include <vector>

namespace Domain {

/// All that the extract window hands to a run.
struct ExtractProcessParms {
    ExtractParms extract;
    P1ReaderParms reader;
    std::vector<P1FileDetails> files;
    int fromSP = 0; ///< 0 for no bound
    int toSP = 0;
    bool include = true;       ///< extract the range, else leave it out
    std::vector<P1Node> nodes; ///< of the node configuration
    /// One for all outputs, so that their headers agree.
    App::DateTime stampTime = App::DateTime::Now();
};

/// Names of the outputs, one for each file or one for all, and whatever keeps the run from starting. The window asks
/// before a run, and offers to edit the configuration when it has no nodes.
App::OutputCheck CheckExtract(const ExtractProcessParms &parms, const std::string &folder = {});

} // namespace Domain
