/*
 * Tells ini files from other files before their content is used. One check yields an objection,
 * empty for an acceptable file, and both public functions rest on it: one turns it into a bool and
 * an optional reason, the other reads the lines when there is none. The look at the first block
 * comes before the whole file is loaded to search for a section.
 */
#include "foundation/ini/parameter_file.h"

#include "foundation/files/file_utils.h"
#include "foundation/ini/ini_settings.h"
#include "foundation/text/string_utils.h"
#include "foundation/text/text_encoding.h"

#include <algorithm>

namespace App {

namespace {

constexpr std::size_t BlockSize = 64 * 1024;

// The first line that is neither blank nor a ';' comment decides; a NUL in it or in a line before
// it means refusal.
bool BeginsWithHeading(std::string_view text, bool isWholeFile) {
    while (!text.empty()) {
        const std::string_view line = text.substr(0, text.find('\n'));
        if (line.find('\0') != line.npos) {
            return false;
        }
        const std::string_view trimmed = Utils::Trim(line);
        if (!trimmed.empty() && trimmed.front() != ';') {
            return trimmed.starts_with('[') && trimmed.ends_with(']');
        }
        // A last line without a line break has no extra character to remove: for "; a" the sum is
        // 4 but just 3 are left, and removing more than that is undefined.
        text.remove_prefix(std::min(line.size() + 1, text.size()));
    }
    return isWholeFile;
}

std::string FindObjection(const std::string &fileName, std::string_view requiredSection) {
    std::string start;
    if (!Utils::ReadFileStart(fileName, BlockSize, start)) {
        return "The file is missing or can't be read.";
    }
    // A start of exactly 65536 bytes counts as cut off, so comments alone don't suffice there.
    if (!BeginsWithHeading(Utils::FileTextToUtf8(start), start.size() < BlockSize)) {
        return "This is another kind of file: it doesn't begin with a [section] heading.";
    }
    if (!requiredSection.empty() && !IniSettings(fileName, true).SectionExists(requiredSection)) {
        return "This is another kind of file: it has no section [" + std::string(requiredSection) + "].";
    }
    return {};
}

} // namespace

bool IsParameterFile(const std::string &fileName, std::string_view requiredSection, std::string *reason) {
    const std::string objection = FindObjection(fileName, requiredSection);
    if (reason && !objection.empty()) {
        *reason = objection;
    }
    return objection.empty();
}

std::vector<std::string> ReadParameterFile(const std::string &fileName, std::string_view requiredSection,
                                           std::string *reason) {
    return IsParameterFile(fileName, requiredSection, reason) ? IniSettings(fileName, true).Lines()
                                                              : std::vector<std::string>();
}

} // namespace App
