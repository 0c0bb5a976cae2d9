/*
 * Writes and recognizes the marks that tell which program made a file and when. A copied header
 * can have its old stamps picked out, its identification record renewed and a fresh comment added.
 */
#include "px11/file_stamps.h"

#include "foundation/app_constants.h"
#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"
#include "foundation/version_info.h"

#include <vector>

namespace Domain {

std::string MakeFileWrittenByComment(std::string_view moduleName, bool withColon, App::DateTime time) {
    const App::DateTimeFields now = time.Decode();
    return "File written by Velkor Tarvomi " + Utils::GetProgramVersion() + ' ' +
           Utils::TruncateText(moduleName, 17, false) + " module " +
           Utils::StrFormat("%02d/%02d/%02d %02d%s%02d", now.day, now.month, now.year % 100, now.hour,
                            withColon ? ":" : "", now.minute);
}

bool IsP111StampRecord(std::string_view line) {
    // The prefix fills fields 0 to 3 and the description field 4, so the value is field 5. The
    // size check has to come before it is read.
    constexpr int ValueField = 5;
    constexpr std::string_view OriginalFileAttribute = "2";
    const std::vector<std::string> fields = Utils::SplitString(line, ',', true);
    return fields.size() > ValueField &&
           ((line.starts_with("H1,0,1,0,") && fields[ValueField].starts_with("File written by ")) ||
            (line.starts_with("H1,0,2,0,") && fields[ValueField] == OriginalFileAttribute));
}

std::string RestampFileIdentificationRecord(std::string_view line, std::string_view outputFileName,
                                            App::DateTime time) {
    std::vector<std::string> fields = Utils::SplitString(line, ',');
    // Field 8 is the last one replaced, so at least nine are needed; shorter records would be
    // indexed past their end.
    if (!(line.starts_with("IOGP") || line.starts_with("OGP")) || fields.size() < 9) {
        return std::string(line);
    }
    const App::DateTimeFields now = time.Decode();
    // Fields 5 to 8 are replaced in place; those before and after go back as they were split.
    fields[5] = Utils::StrFormat("%04d:%02d:%02d", now.year, now.month, now.day);
    fields[6] = Utils::StrFormat("%02d:%02d:%02d", now.hour, now.minute, now.second);
    fields[7] = Utils::EncodeUnicodeEscapes(outputFileName);
    fields[8] = App::MakerFullName;
    return Utils::JoinStrings(fields, ",");
}

} // namespace Domain
