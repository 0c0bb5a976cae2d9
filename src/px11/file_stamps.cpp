#include "px11/file_stamps.h"

#include "foundation/number_text.h"
#include "foundation/string_utils.h"
#include "foundation/version_info.h"

namespace Domain {

std::string MakeFileWrittenByComment(std::string_view moduleName, bool withColon, App::DateTime time) {
    const App::DateTimeFields now = time.Decode();
    return "File written by Velkor Tarvomi " + Utils::GetProgramVersion() + ' ' +
           Utils::TruncateText(moduleName, 17, false) + " module " +
           Utils::StrFormat("%02d/%02d/%02d %02d%s%02d", now.day, now.month, now.year % 100, now.hour,
                            withColon ? ":" : "", now.minute);
}

} // namespace Domain
