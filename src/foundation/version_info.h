#pragma once

#include <string>
#include <string_view>

/// The program's name and version as titles, reports and output files show them, and the texts of the about box.
namespace Utils {

std::string GetProgramName();
/// "15.70"
std::string GetProgramVersion();
std::string GetProgramNameAndVersion();
/// "Velkor - Tarvomi QC - 15.70"
std::string GetApplicationTitle(std::string_view subtitle = {});
/// Brings version texts into one form: "15.7" gives "15.07", "16" gives "16.00".
std::string FormatVersionText(std::string_view text);

/// "Copyright © Velkor Limited"
std::string GetLegalText();

} // namespace Utils
