#pragma once

#include "foundation/text/date_time.h"

#include <compare>
#include <string>
#include <string_view>

namespace Domain::EPSG {

/// None for a release that isn't listed. `EPSG_DB::GetVersionDate` asks the reference database as well.
App::DateTime EPSGVersionDate(std::string_view version);

/// "9.8" of "Dataset 2012 (9.8)": the first number with a dot, else the first that is no year. Empty for none.
std::string_view FindVersionNumber(std::string_view text);

/// The dataset version that a text names, for comparing: "10.082" is 10, 82, 0. The text takes no part.
struct FullVersion {
    FullVersion() = default;
    explicit FullVersion(std::string_view versionText);

    int major = 0;
    int minor = 0;
    int patch = 0;
    std::string text;

    bool operator==(const FullVersion &other) const { return (*this <=> other) == 0; }
    std::strong_ordering operator<=>(const FullVersion &other) const;
};

} // namespace Domain::EPSG
