#pragma once

#include "foundation/ui_services.h"

#include <string>

/// Every message and every question to the user. They return when the user has answered:
///     if (Gui::ShowWarningBox("Replace the file?", App::MessageButtons::YesNo) != App::MessageResult::Yes) return;
/// Escape means No, or Cancel where there is such a button.
namespace Gui {

App::MessageResult ShowInformationBox(const std::string &text, App::MessageButtons buttons = App::MessageButtons::Ok);
App::MessageResult ShowWarningBox(const std::string &text, App::MessageButtons buttons = App::MessageButtons::Ok);
App::MessageResult ShowErrorBox(const std::string &text, App::MessageButtons buttons = App::MessageButtons::Ok);

} // namespace Gui
