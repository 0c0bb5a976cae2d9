/*
 * Hands the full paths of all input files and the one report path to the common output check.
 */
#include "tools/intersect/intersect_process_parms.h"

namespace Domain {

App::OutputCheck CheckIntersect(const IntersectProcessParms &parms) {
    std::vector<std::string> inputs;
    for (const P1FileDetails &file : parms.files) {
        inputs.push_back(file.GetFullPathName());
    }
    return App::CheckOutputs(inputs, {parms.intersect.intersect_output_file_path});
}

} // namespace Domain
