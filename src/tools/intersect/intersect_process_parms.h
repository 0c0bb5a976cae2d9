#pragma once

#include "foundation/files/output_check.h"
#include "p1/files/p1_file_details.h"
#include "project/reader_parms.h"
#include "project/utility_parms.h"

#include <vector>

namespace Domain {

/// All that the intersect window hands to a run.
struct IntersectProcessParms {
    IntersectParms intersect;
    P1ReaderParms reader;
    std::vector<P1FileDetails> files;
};

/// Whatever keeps the run from starting, and whether it replaces a file.
App::OutputCheck CheckIntersect(const IntersectProcessParms &parms);

} // namespace Domain
