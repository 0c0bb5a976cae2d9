/*
 * Describes the local time zone by its name and its offsets at two moments half a year apart, so a
 * change in any of them changes the text.
 */
#include "foundation/text/time_zone.h"

#include <cstdlib>
#include <ctime>
#include <filesystem>

namespace App {

std::string LocalTimeZone() {
    constexpr std::time_t Winter = 1'735'689'600; // 2025-01-01
    constexpr std::time_t Summer = 1'751'328'000; // 2025-07-01
    std::string zone;
    if (const char *chosen = std::getenv("TZ")) {
        zone = chosen;
    } else {
        std::error_code error; // where the file is a copy, the minutes have to do
        zone = std::filesystem::read_symlink("/etc/localtime", error).string();
        // "/usr/share/zoneinfo/Europe/Oslo" becomes "Europe/Oslo".
        if (const auto end = zone.find("zoneinfo/"); end != std::string::npos) {
            zone.erase(0, end + 9);
        }
    }
    for (const std::time_t moment : {Winter, Summer}) {
        std::tm local = {};
        localtime_r(&moment, &local);
        // A negative number brings its own sign: -18000 seconds give " -300".
        zone += (local.tm_gmtoff < 0 ? " " : " +") + std::to_string(local.tm_gmtoff / 60);
    }
    return zone;
}

} // namespace App
