#pragma once

#include <string_view>

/// Whether the desktop starts this program when the user logs on: an entry "NAME.desktop" in the user's autostart
/// folder.
namespace App::Autostart {

/// False as well for an entry that the desktop's own settings have switched off.
bool IsStartedAtLogOn(std::string_view name);
/// Writes the entry with the running program's path, or removes it. False when that failed.
bool SetStartAtLogOn(std::string_view name, bool on);

} // namespace App::Autostart
