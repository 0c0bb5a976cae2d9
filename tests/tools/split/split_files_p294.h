/*
 * Builds P2/94 text for the split tests, one line per call with CR LF at its end. A test joins
 * header lines first, then each Event with the Position lines that belong to it.
 */
#pragma once

#include "foundation/text/number_text.h"

#include <string>

// The lines of P2/94 files, as far as a split looks at them.
namespace P294 {

// Columns count from 1: At("ab", 5, "x") gives "ab  x". A line that is already longer is cut to
// make room, and column 0 would wrap round to a huge size.
inline std::string At(std::string line, std::size_t column, const std::string &text) {
    line.resize(column - 1, ' ');
    return line + text;
}

inline std::string Name(const std::string &name, int sequence) {
    return At(At("H0000Line Name:", 29, name), 46, Utils::StrFormat("%4d\r\n", sequence));
}
inline std::string Vessel(int number) { return At("H0211 Surveyor", 43, Utils::StrFormat("%2d\r\n", number)); }
inline std::string Source(int number) { return Utils::StrFormat("H3110 %3d gun array\r\n", number); }
inline std::string Node(int number, int owner, double offset) {
    return At(Utils::StrFormat("H5110 %4d node", number), 29,
              Utils::StrFormat("%3d %7.1f %7.1f\r\n", owner, 0.0, offset));
}
inline std::string Event(int sp, int source = 301) {
    return At(At("E1000 RAW7", 24, Utils::StrFormat("%8d", sp)), 68, Utils::StrFormat("%3d\r\n", source));
}
inline std::string Position(int node, double easting, double northing) {
    return Utils::StrFormat("E1210 1%4d1%11.2fN%11.2fE\r\n", node, northing, easting);
}

} // namespace P294
