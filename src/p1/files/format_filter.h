#pragma once

#include "p1/p1_types.h"

#include <string>
#include <vector>

/// These open the files: not for the UI thread.
namespace Domain {

/// A file that can't be opened or isn't recognised has the format none.
bool IsFileOfFormat(const std::string &path, const std::vector<DataFormat> &formats);
/// Keeps the files of these formats, in their order and each once, and appends the others to `rejected`.
void FilterFilesByFormat(std::vector<std::string> &files, const std::vector<DataFormat> &formats,
                         std::vector<std::string> &rejected);

} // namespace Domain
