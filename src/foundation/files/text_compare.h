#pragma once

#include <string>
#include <string_view>

/// Lists the differences of two texts line by line: "< " stands before a line of the first, "> " before one of the
/// second, an empty line before each block; "No differences." when there are none. Line ends may differ.
namespace Utils {

std::string CompareTexts(std::string_view first, std::string_view second);
/// False when either file can't be read.
bool CompareTextFiles(std::string_view firstPath, std::string_view secondPath, std::string &listing);

} // namespace Utils
