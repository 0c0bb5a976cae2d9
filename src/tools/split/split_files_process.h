#pragma once

#include "foundation/math/prepared_polygon.h"
#include "foundation/process/multi_file_process.h"
#include "foundation/streams/stream_writer.h"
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

    bool Initialise() override;
    void SetupFile(int) override {}
    void Finish() override;
    std::string InputFileName(int index) const override;
    int FileCount() const override;

    const P1FileDetails &CurrentFile() const { return parms_.Files[static_cast<std::size_t>(CurrentFileIndex())]; }
    void WriteLogHeader(const std::vector<std::string> &polygonLines);
    void OpenReport(const std::vector<std::string> &polygonLines);

    const SplitFilesProcessParms parms_;
    std::vector<std::string> outputPaths_;
    std::optional<Utils::PreparedPolygon> polygon_; ///< once the run has started
    std::unique_ptr<App::StreamWriter> report_;
};

} // namespace Domain
