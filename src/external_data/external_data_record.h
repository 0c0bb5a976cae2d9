#pragma once

#include "external_data/external_data_format.h"

#include <string_view>
#include <vector>

namespace Domain {

/// What one line of a text file says, before it is compared with the lines before it.
struct ExdatRecord {
    ExdatData data;
    bool isUnreadable = false; ///< a number is none, or one that is needed is blank
    bool hasWords = false;     ///< in place of numbers
    bool hasBlanks = false;    ///< parts of a time or an angle are blank, and count as 0
    bool hasTime = false;      ///< `data.Time` is "none" all the same when the time is impossible
    bool hasShotPoint = false;
};

/// `texts` has one for each field of the format. The default year serves records without a year or a century.
ExdatRecord ReadExdatRecord(const ExternalDataFormat &format, const std::vector<std::string_view> &texts,
                            int defaultYear);

} // namespace Domain
