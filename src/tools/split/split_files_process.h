#pragma once

#include "foundation/process/multi_file_process.h"
#include "tools/split/split_files_process_parms.h"

namespace Domain {

/// The run of the split tool: cuts each file into what lies inside a polygon and what lies outside, and lists the SP
/// ranges of both sides in the log and in a report. The report has the files that were completed; without any, an old
/// report stays.
class SplitFilesProcess final : public App::MultiFileProcess {
  public:
    explicit SplitFilesProcess(SplitFilesProcessParms parms);
    ~SplitFilesProcess() override;

  private:
    class FileWork;
    struct Shared;

    explicit SplitFilesProcess(std::shared_ptr<Shared> shared);

    bool Initialise() override;
    void SetupFile(int index) override;
    void Finish() override;
    std::string InputFileName(int index) const override;
    int FileCount() const override;

    void WriteLogHeader(const std::vector<std::string> &polygonLines);
    void OpenReport(const std::vector<std::string> &polygonLines);

    std::shared_ptr<Shared> run_; ///< with the work on the files
};

} // namespace Domain
