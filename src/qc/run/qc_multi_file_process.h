#pragma once

#include "foundation/process/multi_file_process.h"
#include "p1/files/p1_file_details.h"
#include "project/qc_parms.h"
#include "qc/run/qc_process_configs.h"
#include "qc/store/run_mark.h"

#include <optional>
#include <string>
#include <vector>

namespace Domain {

class QCSingleFileProcess;

/// A QC run: the checks that the parameters switch on, over a list of P1 files. The results go to the project's
/// databases (see `QCResults`), CSV files and reports to its folders. The run's errors are the files and writes that
/// have failed; what a check says of a line is in the statuses of the file's row.
///
/// Files that have a row are run as that says: the good SPs of a list must be stored before. An automatic run leaves
/// out what another computer has taken a moment ago.
class QCMultiFileProcess final : public App::MultiFileProcess {
  public:
    QCMultiFileProcess(const QCParms &parms, const QCProcessConfigs &configs, std::vector<P1FileDetails> files,
                       bool isAutomatic = false);

    /// Without those that were left out.
    const std::vector<P1FileDetails> &GetFiles() const { return files_; }
    bool CanCancel() override;

  private:
    bool Initialise() override;
    void LeaveOutTakenFiles();
    void SetupFile(int index) override;
    void Finish() override;
    std::string InputFileName(int index) const override { return FileAt(index).GetFileDisplayName(); }
    std::string FileDetail(int index) const override { return FileAt(index).lineName; }
    int FileCount() const override { return static_cast<int>(files_.size()); }

    const P1FileDetails &FileAt(int index) const { return files_.at(static_cast<std::size_t>(index)); }
    QCSingleFileProcess &SingleFile();

    std::vector<P1FileDetails> files_;
    const std::string databaseFolder_;
    const bool isAutomatic_;
    std::optional<QCRunMark> mark_;
};

} // namespace Domain
