#pragma once

#include <string>
#include <vector>

namespace Utils {

/// "V1, G11, and 7 more", each name once: for messages that may have thousands to name.
std::string FirstNames(std::vector<std::string> names);

} // namespace Utils
