#pragma once

#include "tests/survey/survey_line.h"

#include <string>

namespace Survey {

// What P1/11 files of the same line differ in.
struct P111Layout {
    int version = 11; // or 10, 20
    std::string lineEnd = "\n";
    bool lastLineEnd = true;
    int receiversPerLine = 0;   // 0: those of a streamer in one line
    bool comments = false;      // comments, other records and an empty line between shots
    bool relativeTimes = false; // in seconds
    // Northings before eastings, degrees with minutes and seconds, shot points with decimals.
    bool otherNotations = false;
    // Blanks around values, leading zeros, receiver lines without a shot point, a name that is no ASCII. Goes well
    // with `LineParms::mixedOrder`.
    bool careless = false;
    // Each position has one: 2.5 m plus a tenth of its receiver number by 1.5 m, at 47.3 degrees, 0.8 m in height.
    bool errorEllipses = false;
};

// With a complete header: whatever the version's format demands.
std::string P111Text(const Line &line, const P111Layout &layout = {});
// The same shot by shot, for lines that don't fit into memory. Raises an exception when the file can't be written.
void WriteLargeP111(const std::string &path, const LineParms &parms, const P111Layout &layout = {});

} // namespace Survey
