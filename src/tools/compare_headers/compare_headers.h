#pragma once

#include "project/reader_parms.h"

#include <string>
#include <vector>

/// These open survey files: not for the UI thread.
namespace Domain {

struct HeaderText {
    std::vector<std::string> lines;
    std::string error; ///< why there are none
};

/// The header records as a reader finds them.
HeaderText ReadHeaderRecords(const P1ReaderParms &parms, const std::string &path);

/// One block of the report: the two names, the differences of the headers or why they can't be told, two empty lines.
/// A header is all that stands before the first data line. Both files are read in the format of the first.
std::string CompareP1Headers(const std::string &file1, const std::string &file2, bool ignoreComments);

} // namespace Domain
