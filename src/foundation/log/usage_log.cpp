/*
 * Appends one fixed-size record to a usage file: the time, the program's name and a feature tag.
 * The record is completed in memory and handed over in one write; a failure at any step gives
 * false.
 */
#include "foundation/log/usage_log.h"

#include "foundation/files/paths.h"
#include "foundation/text/date_time.h"

#include <algorithm>
#include <bit>
#include <cstdint>
#include <iterator>

#include <fcntl.h>
#include <unistd.h>

namespace App {

namespace {

constexpr std::int32_t TagOffset = 5309;

struct UsageRecord {
    double days = 0;
    char program[16] = {};
    std::int32_t tag[16] = {}; ///< last character first, each with the offset added
};
// The struct goes to the file as raw bytes, so its size must be 8 + 16 + 64.
static_assert(sizeof(UsageRecord) == 88 && std::endian::native == std::endian::little, "the file's own layout");

} // namespace

bool AppendUsageRecord(std::string_view programName, std::string_view featureTag) {
    UsageRecord record;
    record.days = DateTime::Now().Days();
    // Cuts the name after 15 characters, so that a zero byte ends it.
    programName.copy(record.program, std::size(record.program) - 1);
    const auto count = std::min(featureTag.size(), std::size(record.tag));
    // A tag longer than 16 characters keeps its last 16. 'A' (65) is stored as 5374; unused places
    // stay 0.
    std::transform(featureTag.rbegin(), featureTag.rbegin() + count, record.tag,
                   [](char c) { return static_cast<signed char>(c) + TagOffset; });

    const std::string folder = Utils::GetDataFolder();
    if (!Utils::ForceFolderExists(folder)) {
        return false;
    }
    const std::string path = Utils::NativePath(Utils::CombinePath(folder, "uselog.dat"));
    const int file = open(path.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0666);
    if (file < 0) {
        return false;
    }
    const bool written = write(file, &record, sizeof record) == sizeof record;
    // `close` comes first in the condition, so that the file is closed after a failed write too.
    return close(file) == 0 && written;
}

} // namespace App
