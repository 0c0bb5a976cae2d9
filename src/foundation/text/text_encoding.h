#pragma once

#include <cstddef>
#include <span>
#include <string>
#include <string_view>

/// Survey files hold 8-bit text (Windows-1252), everything else in the program is UTF-8.
namespace Utils {

bool IsValidUtf8(std::string_view text);
/// Bytes of the character that the text begins with; 0 when they are no UTF-8.
std::size_t Utf8CharacterSize(std::string_view text);
/// Valid UTF-8 stays; anything else is read as Windows-1252.
std::string ToUtf8(std::string_view bytes);
/// The text of a whole file: its mark decides and is taken off (UTF-8 or UTF-16); without one as `ToUtf8`.
std::string FileTextToUtf8(std::string_view bytes);
/// UTF-8 to Windows-1252, with "?" for a character that has no place there; `lossless` is false when that happened.
/// A text that isn't UTF-8 counts as Windows-1252 already and stays.
std::string ToAnsi(std::string_view text, bool *lossless = nullptr);
/// For binary records with a name of 64 bytes: Windows-1252, cut to 63 bytes, the rest zero bytes.
void CopyToFixedText64(std::span<char, 64> field, std::string_view text);

} // namespace Utils
