#pragma once

#include <string>

namespace App {

/// Tells whether the computer still counts local time as it did when the text was stored: "Europe/Oslo +60 +120", with
/// the minutes to UTC in winter and summer.
std::string LocalTimeZone();

} // namespace App
