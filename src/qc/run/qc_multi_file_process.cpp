/*
 * Runs the single-file process over a list of P1 files and frames the run with its log messages.
 * `Initialise` sets the run's mark, thins out the list of an automatic run and begins the run;
 * `SetupFile` hands over one file at a time; `Finish` releases the mark and collects the failures.
 */
#include "qc/run/qc_multi_file_process.h"

#include "qc/run/qc_single_file_process.h"

#include <utility>

namespace Domain {

QCMultiFileProcess::QCMultiFileProcess(const QCParms &parms, const QCProcessConfigs &configs,
                                       std::vector<P1FileDetails> files, bool isAutomatic)
    : MultiFileProcess(std::make_unique<QCSingleFileProcess>(parms, configs)), files_(std::move(files)),
      databaseFolder_(parms.databaseFolder), isAutomatic_(isAutomatic) {}

// The cast holds because the constructor gives the base class a `QCSingleFileProcess`.
QCSingleFileProcess &QCMultiFileProcess::SingleFile() { return static_cast<QCSingleFileProcess &>(FileProcess()); }

bool QCMultiFileProcess::CanCancel() {
    SingleFile().Stop();
    return true;
}

bool QCMultiFileProcess::Initialise() {
    const DB::KeepOpen databases;
    // Must come before `LeaveOutTakenFiles`, which asks the mark for company.
    mark_.emplace(databaseFolder_);
    if (mark_->FollowsAnother()) {
        QCResults(databaseFolder_).ClearAwayUnfinishedFiles();
    }
    if (isAutomatic_) {
        LeaveOutTakenFiles();
    }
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
    SingleFile().BeginRun(files_);
    return true;
}

void QCMultiFileProcess::LeaveOutTakenFiles() {
    // The row is a copy, so reading the stored one into it leaves the list as it was. A file
    // without a stored row stays in; one whose check is due is left out only when the mark has
    // company.
    std::erase_if(files_, [&](P1FileDetails row) {
        const bool isTaken = QCResults(databaseFolder_).ReadP1File(row) && (!row.IsCheckDue() || mark_->HasCompany());
        if (isTaken) {
            LogInfo("Another computer is checking this file: " + row.GetFileDisplayName());
        }
        return isTaken;
    });
}

void QCMultiFileProcess::SetupFile(int index) { SingleFile().SetFileDetails(FileAt(index)); }

void QCMultiFileProcess::Finish() {
    // Mark and run are ended for an empty list too; only the closing messages are skipped.
    mark_.reset();
    SingleFile().EndRun();
    if (files_.empty()) {
        return;
    }
    AppendErrors(SingleFile().GetFailures());
    LogInfo("");
    LogOutcome("All processing complete.");
    LogInfo("");
}

} // namespace Domain
