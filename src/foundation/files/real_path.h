#pragma once

#include <string>
#include <string_view>

namespace Utils {

/// One text for each place, whatever links, letter case, ".." or a "/" at the end make of its name. Of what doesn't
/// exist, the folders that do are followed. A path of another system stays as it is.
std::string RealPath(std::string_view path);
/// By their real paths, which cost several accesses: equal texts need none.
bool IsSamePlace(std::string_view path1, std::string_view path2);

} // namespace Utils
