#pragma once

#include <string>

/// A comparison hangs its results on a row of "qc.db", and inserts one for a file that QC hasn't seen yet. The program
/// remembers those rows until it ends, so that the folder watch still takes their files for new. For any thread; files
/// go by `P1FileDetails::GetFullPathName`.
namespace Domain::CompareRows {

/// Call it before the row is inserted, and only when the file has none.
void Remember(const std::string &databaseFolder, const std::string &file);
/// When QC has run the file, or its row is gone.
void Forget(const std::string &databaseFolder, const std::string &file);
bool Contains(const std::string &databaseFolder, const std::string &file);

} // namespace Domain::CompareRows
