#pragma once

#include <string>

/// Files can have a row in "qc.db" before QC has run on them: a comparison hangs its results on one, and the QC window
/// keeps good SPs there. The program remembers those rows until it ends, so that the folder watch still takes their
/// files for new. For any thread; files go by `P1FileDetails::GetFullPathName`.
namespace Domain::UncheckedRows {

/// Call it before the row is inserted, and only when the file has none.
void Remember(const std::string &databaseFolder, const std::string &file);
/// When QC has run the file, or its row is gone.
void Forget(const std::string &databaseFolder, const std::string &file);
bool Contains(const std::string &databaseFolder, const std::string &file);

} // namespace Domain::UncheckedRows
