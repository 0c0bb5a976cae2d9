#pragma once

#include <string_view>

namespace App {

/// Adds to "uselog.dat" in the data folder that a feature of the program was used now: one record of 88 bytes. Callers
/// may ignore the result; false means that nothing was recorded. UI thread only.
bool AppendUsageRecord(std::string_view programName, std::string_view featureTag);

} // namespace App
