#pragma once

#include <string>

namespace Domain {

class Px11HeaderDecoder;

/// For a header whose grid can't be computed with: names the record that can't be read, is missing, or asks for what
/// the header lacks. The header must have been decoded with `keepRecords`. `crsNumber` is that of the grid, 0 when it
/// isn't known. Empty for a header that defines no grid, or when every record seems right.
std::string FindGridFault(const Px11HeaderDecoder &decoded, int crsNumber);

} // namespace Domain
