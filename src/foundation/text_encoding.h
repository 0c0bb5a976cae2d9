#pragma once

#include <string>
#include <string_view>

/// Survey files hold 8-bit text (Windows-1252), everything else in the program is UTF-8.
namespace Utils {

bool IsValidUtf8(std::string_view text);
/// Valid UTF-8 stays; anything else is read as Windows-1252.
std::string ToUtf8(std::string_view bytes);
/// UTF-8 to Windows-1252; "?" for a character that has no place there. `lossless` tells whether that happened.
std::string ToAnsi(std::string_view text, bool *lossless = nullptr);

} // namespace Utils
