/*
 * Sorts paths by the format found inside the files, not by their names.
 */
#include "p1/files/format_filter.h"

#include "foundation/text/string_utils.h"
#include "p1/files/p1_file.h"

#include <algorithm>
#include <utility>

namespace Domain {

bool IsFileOfFormat(const std::string &path, const std::vector<DataFormat> &formats) {
    return std::ranges::find(formats, GetP1FileFormat(path, DataFormat::None)) != formats.end();
}

void FilterFilesByFormat(std::vector<std::string> &files, const std::vector<DataFormat> &formats,
                         std::vector<std::string> &rejected) {
    // `files` is emptied first and refilled from its old content; only the kept ones lose their
    // duplicates, `rejected` may hold some.
    for (const std::string &file : std::exchange(files, {})) {
        (IsFileOfFormat(file, formats) ? files : rejected).push_back(file);
    }
    Utils::RemoveDuplicates(files);
}

} // namespace Domain
