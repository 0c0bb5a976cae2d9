#pragma once

#include "project/qc_parms.h"

#include <string>
#include <vector>

namespace Domain {

/// The nominal depths of a streamer depth profile (SDP file), in the order of its receivers. The file has a value on
/// each line, or up to six in the columns of "R" records; they are heights over the nominal depth, depths below it or
/// depths as such. None when the parameters use no file, or it can't be read. `error` names a value that is no number.
std::vector<double> ReadSDPFile(const QCStreamerDepthParms &parms, std::string &error);

} // namespace Domain
