#pragma once

#include <string>
#include <string_view>
#include <vector>

/// What this user has said Yes to and needn't be asked again. It stands in his own settings file, never in a project,
/// since others may have written that. `question` is a key of ours, `facts` are all that he saw when he agreed: the
/// project file, folders, addresses. With any other fact he hasn't agreed.
namespace App {

bool HasAgreed(std::string_view question, const std::vector<std::string> &facts);
/// False when it could not be stored: he will be asked again.
bool RememberAgreement(std::string_view question, const std::vector<std::string> &facts);

} // namespace App
