#pragma once

#include "p1/files/file_stamp.h"
#include "p1/files/p1_file_details.h"
#include "p1/lines/p1_lines.h"
#include "p1/p1_header_record.h"

#include <vector>

namespace Domain {

/// An input that has been accepted for the joined file.
struct ConcatFileInfo {
    P1FileDetails details;
    FileStamp stamp; ///< when the shots were found
    std::vector<P1HeaderRecord> headerRecords;
    ShotPlace shots; ///< those to copy
};

} // namespace Domain
