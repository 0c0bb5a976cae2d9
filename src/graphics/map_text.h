#pragma once

#include <string>
#include <string_view>

namespace Utils {
class ColumnLine;
}

/// Names and numbers as the files of map programs take them.
namespace App {

/// Valid UTF-8, with a blank for each control character.
std::string PrintableText(std::string_view text);
/// As `AddFixed`, but never "-0.0".
void AddMapNumber(Utils::ColumnLine &line, double value, int decimals);

} // namespace App
