#pragma once

#include "project/tarvomi_project.h"

#include <optional>
#include <string>

namespace App {

/// What a project does without being told while QC or Compare is open. Anybody may have written the project, so it
/// needs the word of this user on this computer: for that project file, with these folders or addresses. What he
/// switches on himself has it; about the rest the window asks once.
enum class AutomaticWork { QC, Compare, StatusMail };

bool IsSwitchedOn(AutomaticWork work, const TarvomiProject &project);
/// None until he has been asked.
std::optional<bool> IsAllowed(AutomaticWork work, const TarvomiProject &project, const std::string &projectFile);
/// False when it could not be stored: he will be asked again.
bool SetAllowed(AutomaticWork work, const TarvomiProject &project, const std::string &projectFile, bool allowed);
/// For the question, with all folders or addresses.
std::string Describe(AutomaticWork work, const TarvomiProject &project);

/// The user has made this project, or looked through its folders and addresses.
void AllowAll(const TarvomiProject &project, const std::string &projectFile);
/// The project has got other folders or another name from him: what he had allowed before stays so.
void KeepAllowed(const TarvomiProject &before, const std::string &fileBefore, const TarvomiProject &project,
                 const std::string &projectFile);

} // namespace App
