#pragma once

#include "foundation/text/date_time.h"

#include <string>

namespace Domain {

/// Which edition of an EPSG database something came from.
struct DBVersion {
    std::string version; ///< the dataset's number, "USER" or "WORKING"
    App::DateTime date;
    std::string source; ///< "EPSG" for the reference dataset

    bool IsSet() const { return !version.empty(); }
    bool operator==(const DBVersion &) const = default;
};

} // namespace Domain
