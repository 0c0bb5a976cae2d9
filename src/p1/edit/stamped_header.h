#pragma once

#include "foundation/text/date_time.h"
#include "p1/p1_header_record.h"

#include <string>
#include <string_view>
#include <vector>

namespace Domain {

/// What a tool says of itself in a header that it copies.
struct HeaderStamp {
    std::string module;                       ///< "Extract"
    std::string outputPath;                   ///< P1/11 names the file in its first line
    std::vector<std::string> inputPaths = {}; ///< P1/11 has an "Original File" for each
    bool p111TimeWithColon = false;
    bool namesArchives = false; ///< an input in a zip archive is "archive.zip > member", else the member alone
    App::DateTime time = App::DateTime::Now();
};

/// The lines of a copied header, and the stamps behind them. P1/90 gets one comment, filled to 80 columns. P1/11 gets
/// its identification record restamped, a line of processing details, and the names of the inputs.
std::vector<std::string> StampedHeader(DataFormat format, const std::vector<P1HeaderRecord> &header,
                                       const HeaderStamp &stamp);

} // namespace Domain
