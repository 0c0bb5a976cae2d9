#include "qc/run/qc_outputs.h"

#include "foundation/files/file_utils.h"
#include "foundation/files/output_check.h"
#include "foundation/files/paths.h"
#include "foundation/files/safe_file.h"
#include "qc/run/qc_file_writer.h"

namespace Domain {

void QCOutputs::WriteCsv(const QCFileWriter &csv, const std::string &path, const std::string &userFile) {
    if (!csv.Write(path)) {
        AddError("Unable to save CSV file: " + path);
        return;
    }
    AddOutputFile(path);
    CopyOutputFile(path, userFile);
}

void QCOutputs::Reset() {
    Clear();
    files_.clear();
}

void QCOutputs::CopyOutputFile(const std::string &writtenFile, const std::string &userFile) {
    if (userFile.empty() || Utils::ExpandFullPath(userFile) == writtenFile) {
        return;
    }
    std::string bytes;
    std::string reason;
    if (const App::OutputCheck check = App::CheckOutputs(inputs_, {userFile}); !check.problems.empty()) {
        reason = check.problems.front();
    } else if (!Utils::ReadWholeFile(writtenFile, bytes)) {
        reason = "it can't be read";
    } else if (App::SafeFile::WriteAll(userFile, bytes, &reason)) {
        AddOutputFile(userFile);
        return;
    }
    AddError("Unable to copy " + writtenFile + ": " + reason);
}

} // namespace Domain
