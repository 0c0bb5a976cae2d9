#pragma once

#include "tests/survey/survey_line.h"

#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace Survey {

// What P1/90 files of the same line differ in.
struct P190Layout {
    std::string lineEnd = "\n"; // empty: records of 80 bytes without line feeds
    bool lastLineEnd = true;
    bool trimmed = false;      // no blanks at the ends of lines
    bool comments = false;     // comments and an empty line between shots
    bool microseconds = false; // data lines of 86 bytes
    // Leading zeros, seconds padded with a blank, values missing in the header, comments anywhere in it, bytes that
    // are no ASCII, receivers without a position, offsets of things that have no records, "EOF" without blanks. Goes
    // well with `LineParms::mixedOrder`.
    bool careless = false;
    bool eofRecord = true;
    // Eastings and northings for the header, in place of the ends of the track that `MakeLine` gives.
    std::optional<std::vector<std::pair<double, double>>> waypoints;
};

std::string P190Text(const Line &line, const P190Layout &layout = {});
// The same shot by shot, for lines that don't fit into memory. Raises an exception when the file can't be written.
void WriteLargeP190(const std::string &path, const LineParms &parms);

} // namespace Survey
