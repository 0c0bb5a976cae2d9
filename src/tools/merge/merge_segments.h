#pragma once

#include "tools/merge/merge_analysis.h"

#include <string>
#include <vector>

namespace Domain {

/// What one line gives to an output.
struct MergeSegment {
    int line = 0;
    std::vector<MergeShot> shots; ///< in the order of writing; at least one
};

struct MergeChoice {
    std::vector<MergeSegment> segments;
    std::vector<std::string> warnings;
    std::string error; ///< why the group gets no file
};

/// The output of one group of overlaps, in rising order: each line from behind the last SP written up to its tie point
/// with the next. Shots without the merge record go with those around them.
MergeChoice SelectSegments(const MergeAnalysis &analysis, const std::vector<MergeOverlap> &group);

} // namespace Domain
