#pragma once

#include <string>

namespace Domain {

/// What is wrong with the first and last good SP that the user has set for a file, a line feed behind each complaint.
/// The direction is above 0 where SPs rise along the file; -1 stands for an SP that isn't known.
std::string CheckSPRange(int direction, int firstGoodSP, int lastGoodSP, int fileFirstSP, int fileLastSP);

} // namespace Domain
