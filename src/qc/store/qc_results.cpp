/*
 * Turns an exception from database work into false and a text in `lastError_`, and works out where
 * the databases lie. Their paths are built from `folder_` and come out empty without one. Listing
 * goes the other way, from the folder to the process databases of one type.
 */
#include "qc/store/qc_results.h"

#include "foundation/files/file_utils.h"
#include "foundation/files/paths.h"
#include "foundation/files/unfinished_files.h"
#include "foundation/text/string_utils.h"
#include "qc/store/db/db_access.h"
#include "qc/store/qc_series.h"
#include "qc/store/survey_move.h"

#include <algorithm>
#include <utility>

namespace Domain {

bool QCResults::Try(const char *action, const std::string &path, const std::function<void()> &work) {
    // Only the outermost call drops the last error and the cached places; nested calls share both.
    if (tryDepth_++ == 0) {
        lastError_.clear();
        places_.reset();
    }
    // Set aside so that this work is judged by itself: after A has failed, a following B can still
    // return true. A's text then comes back below, so the call around both returns false.
    const std::string earlierError = std::exchange(lastError_, {});
    try {
        work();
    } catch (...) {
        lastError_ = DB::CurrentFailureText(action, path);
    }
    --tryDepth_;
    const bool succeeded = lastError_.empty();
    if (!earlierError.empty()) {
        lastError_ = earlierError;
    }
    return succeeded;
}

/// Empty without a folder, so that nothing lands where the program happens to run.
std::string QCResults::PathInFolder(const std::string &name) const {
    return folder_.empty() ? std::string() : Utils::ExpandFullPath(Utils::CombinePath(folder_, name));
}

std::string QCResults::QCDBPath() const { return PathInFolder("qc.db"); }

std::string QCResults::LineAttributesDBPath() const { return PathInFolder("qc_line_attributes.db"); }

std::string QCResults::LineDBPath(const P1FileDetails &file) const {
    return PathInFolder(file.GetFileName() + ".line.db");
}

std::string QCResults::ProcessDBPath(const P1FileDetails &file, QCType type) const {
    return folder_.empty() ? std::string() : QCOutputFileName(file, type, folder_, "db");
}

/// By the end of the name alone: a survey file may well be called "1001.compare.p190".
std::map<std::string, FileStamp> QCResults::ListProcessDatabases(QCType type) const {
    const std::string ending = '.' + Utils::LowerCase(ProcessTypeName(type)) + ".db";
    std::map<std::string, FileStamp> databases;
    for (const Utils::FileAttr &entry : Utils::ListFolder(folder_, '*' + ending)) {
        if (!entry.isFolder && entry.extension == "db") {
            // Size and times make the stamp that tells a later call whether the database has
            // changed.
            databases[PathInFolder(entry.name)] = {entry.size, entry.modified, entry.modifiedUtc};
        }
    }
    return databases;
}

void QCResults::ClearAwayUnfinishedFiles() {
    if (Utils::FolderExists(folder_)) {
        App::ClearAwayLeftovers(Utils::ExistingPath(folder_));
    }
}

} // namespace Domain
