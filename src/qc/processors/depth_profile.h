#pragma once

#include "project/qc_parms.h"

#include <vector>

namespace Domain {

/// The nominal depths of a streamer depth profile (SDP file), in the order of its receivers. The file has a value on
/// each line, or up to six in the columns of "R" records; they are heights over the nominal depth, depths below it or
/// depths as such. None when the parameters use no file, or it can't be read.
std::vector<double> ReadSDPFile(const QCStreamerDepthParms &parms);

} // namespace Domain
