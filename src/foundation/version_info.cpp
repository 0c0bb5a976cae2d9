/*
 * Puts together the texts with which the program names itself, and brings version texts into a
 * form with two-digit minor numbers.
 */
#include "foundation/version_info.h"

#include "foundation/app_constants.h"
#include "foundation/text/string_utils.h"

namespace Utils {

std::string GetProgramName() { return "Tarvomi"; }

std::string GetProgramVersion() { return TARVOMI_VERSION; }

std::string GetProgramNameAndVersion() { return GetProgramName() + " " + GetProgramVersion(); }

std::string GetApplicationTitle(std::string_view subtitle) {
    // Without a subtitle its leading blank goes too, which leaves no double blank before the dash.
    return std::string(App::MakerName) + " - " + GetProgramName() + (subtitle.empty() ? "" : " ") +
           std::string(subtitle) + " - " + GetProgramVersion();
}

std::string FormatVersionText(std::string_view text) {
    const std::vector<std::string> fields = SplitString(text, '.', true);
    // Further fields are ignored: "15.7.3" gives "15.07". A field that is no number counts as 0.
    return StrFormat("%d.%02d", TextToIntDef(fields[0], 0), fields.size() > 1 ? TextToIntDef(fields[1], 0) : 0);
}

std::string GetLegalText() { return std::string("Copyright © ") + App::MakerFullName; }

} // namespace Utils
