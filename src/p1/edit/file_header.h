#pragma once

#include "foundation/streams/stream_source.h"
#include "p1/p1_header_record.h"

#include <string>
#include <vector>

namespace Domain {

/// Also of a header alone, or a part of one; P1/90 when no line tells. Leaves the source at its start.
DataFormat FormatOfLines(App::IStreamSource &source);

/// What the user has chosen as the header of other files.
struct HeaderFile {
    DataFormat format = DataFormat::None;
    std::vector<P1HeaderRecord> lines;
    std::string error; ///< when it can't be read, or holds no header
};

/// Every line of a file that is only a header; of one with positions its header lines. Of a zip archive the first
/// member.
HeaderFile ReadHeaderFile(const std::string &path);

} // namespace Domain
