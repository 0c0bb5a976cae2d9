#pragma once

#include "foundation/files/output_check.h"
#include "p1/files/p1_file_details.h"
#include "project/tide_parms.h"

#include <string>
#include <vector>

/// What can be said of a tide run before it starts.
namespace Domain {

/// Appends a line for each thing that keeps the run from starting; true without any.
bool ValidateTideParms(const TideParms &parms, std::string &messages);

/// One line for each change, for the log and the headers. This and the questions below want valid parameters.
std::vector<std::string> BuildTideComments(const TideParms &parms);

/// What to ask the user when the numbers may be heights instead of depths; empty when there is no reason.
std::string AxisDirectionQuestion(const TideParms &parms);

/// For the log, when the tide data are by shot point and two of the lines have the same ones; else empty.
std::string SharedShotPointsWarning(const TideParms &parms, const std::vector<P1FileDetails> &files);

/// One output beside each file, or all in a folder, none of which may be an input or the tide table.
App::OutputCheck CheckTideOutputs(const TideParms &parms, const std::vector<P1FileDetails> &files,
                                  const std::string &folder = {});

} // namespace Domain
