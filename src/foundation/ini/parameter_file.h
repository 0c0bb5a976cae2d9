#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace App {

/// Ask this before a file that the user has named goes to `IniSettings`, which takes any file, and would add its keys
/// to a survey file. True for a file that begins with a section heading, blank lines and comments apart, or holds
/// nothing else. Any other is refused after its first block, however long it is; so is one that can't be read.
/// With `requiredSection`, which tells one tool's files from another's, that section has to be somewhere in the file.
/// `reason` gets a sentence for the user that doesn't name the file.
bool IsParameterFile(const std::string &fileName, std::string_view requiredSection = {}, std::string *reason = nullptr);
/// The lines of such a file, as `IniSettings` takes them; none of any other.
std::vector<std::string> ReadParameterFile(const std::string &fileName, std::string_view requiredSection,
                                           std::string *reason = nullptr);

} // namespace App
