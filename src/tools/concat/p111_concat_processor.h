#pragma once

#include "tools/concat/concat_file_info.h"

#include <vector>

/// What joining P1/11 files does with their headers.
namespace Domain::P111ConcatProcessor {

/// The candidate's first line that the reference lacks, apart from those that differ from file to file anyway. Null
/// when the two can be joined.
const P1HeaderRecord *CompareHeaders(const ConcatFileInfo &reference, const ConcatFileInfo &candidate);
/// The first file's header, with an extent that covers all files and with the "Original File" lines of all.
std::vector<P1HeaderRecord> JoinHeaders(const std::vector<ConcatFileInfo> &files);

} // namespace Domain::P111ConcatProcessor
