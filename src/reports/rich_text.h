#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace App {

bool IsRichText(std::string_view bytes);
/// The paragraphs of an RTF document in UTF-8, without its fonts, pictures and properties.
std::vector<std::string> PlainLinesOfRichText(std::string_view bytes);

} // namespace App
