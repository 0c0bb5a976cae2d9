#pragma once

#include "foundation/process/threadable_process.h"
#include "p1/p1_header_record.h"
#include "tools/intersect/intersect_process_parms.h"
#include "tools/intersect/track_reader.h"

#include <cstddef>
#include <memory>
#include <string>
#include <vector>

namespace Domain {

/// The run of the intersect tool: reads all lines, finds where they cross, each with each, and writes a report. After a
/// cancel the report has the crossings found so far.
class IntersectProcess final : public App::ThreadableProcess {
  public:
    explicit IntersectProcess(IntersectProcessParms parms);

    void Begin() override;
    void Step() override;
    void End() override;

    /// Empty when the run hasn't written any.
    const std::string &GetReportFile() const { return reportFile_; }

  private:
    void OpenFile();
    void CloseFile();
    void CompareGrids(const std::vector<P1HeaderRecord> &header);
    void IntersectPair();
    void LogLine();
    double Percent() const;
    void Fail(const std::string &reason);

    const IntersectProcessParms parms_;
    bool started_ = false;
    std::size_t fileIndex_ = 0;
    std::unique_ptr<TrackReader> reader_; ///< of the file at the index, once it is open
    std::vector<LineSummary> lines_;
    std::size_t line1_ = 0; ///< the next pair
    std::size_t line2_ = 1;
    std::vector<IntersectSummary> crossings_;
    std::vector<P1HeaderRecord> firstHeader_; ///< of the files with points
    int filesWithoutPoints_ = 0;
    std::string outputPath_;
    std::string reportFile_;
};

} // namespace Domain
