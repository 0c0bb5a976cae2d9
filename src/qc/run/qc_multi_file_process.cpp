#include "qc/run/qc_multi_file_process.h"

#include "qc/run/qc_single_file_process.h"

#include <utility>

namespace Domain {

QCMultiFileProcess::QCMultiFileProcess(const QCParms &parms, const QCProcessConfigs &configs,
                                       std::vector<P1FileDetails> files)
    : MultiFileProcess(std::make_unique<QCSingleFileProcess>(parms, configs)), files_(std::move(files)),
      databaseFolder_(parms.databaseFolder) {}

QCSingleFileProcess &QCMultiFileProcess::SingleFile() { return static_cast<QCSingleFileProcess &>(FileProcess()); }

bool QCMultiFileProcess::CanCancel() {
    SingleFile().Stop();
    return true;
}

bool QCMultiFileProcess::Initialise() {
    LogInfo("");
    if (files_.empty()) {
        LogInfo("No files to process.");
        return false;
    }
    LogInfo("The following QC operations will be run:");
    for (const QCType type : SingleFile().GetQCTypes()) {
        LogInfo("    " + std::string(ProcessTypeName(type)));
    }
    LogInfo("");
    if (files_.size() > 1) {
        LogInfo("More than one file to process, auto-naming will be applied to all output files.");
        LogInfo("");
    }
    LogInfo("Starting file processing.");
    mark_.emplace(databaseFolder_);
    SingleFile().BeginRun(files_);
    return true;
}

void QCMultiFileProcess::SetupFile(int index) { SingleFile().SetFileDetails(FileAt(index)); }

void QCMultiFileProcess::Finish() {
    mark_.reset();
    if (files_.empty()) {
        return;
    }
    AppendErrors(SingleFile().GetFailures());
    LogInfo("");
    LogOutcome("All processing complete.");
    LogInfo("");
}

} // namespace Domain
