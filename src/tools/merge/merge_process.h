#pragma once

#include "foundation/process/threadable_process.h"
#include "p1/reader/p1_reader.h"
#include "tools/merge/merge_output.h"

#include <memory>
#include <optional>
#include <vector>

namespace Domain {

enum class MergeGoal { Analyse, Write };

/// A run of the merge tool. It reads the files and finds their overlaps and tie points, logs the check of the SP
/// intervals, and on request writes the outputs.
class MergeProcess final : public App::ThreadableProcess {
  public:
    /// An earlier analysis of these files is used as it is, with the user's tie points, unless a file has changed.
    MergeProcess(MergeParms parms, std::vector<P1FileDetails> files, MergeGoal goal, MergeAnalysis earlier = {});

    void Begin() override;
    void Step() override;
    void End() override;

    /// Without lines when the reading has failed or was stopped.
    const MergeAnalysis &Analysis() const { return analysis_; }

  private:
    void OpenFile();
    void ReadShot();
    void CloseFile();
    /// Returns why it failed.
    std::string ReadLayout(IP1Reader &reader);
    void EndAnalysis();
    void PlanMergedFiles();
    void LogOverlaps();
    void WriteMore();
    void LogMergedFile();
    void Report(const std::string &error);

    MergeParms parms_;
    const std::vector<P1FileDetails> files_;
    const MergeGoal goal_;
    const P1NodeRegistry registry_;
    MergeAnalysis analysis_;
    std::size_t filesRead_ = 0;
    bool isReused_ = false;
    bool isAnalysed_ = false;
    std::unique_ptr<IP1Reader> reader_;
    MergeLine line_; ///< that is being read
    bool isAtEnd_ = false;
    bool hasSeveralLines_ = false;     ///< so has the open file
    std::vector<MergeChoice> planned_; ///< one for each output
    std::size_t written_ = 0;
    const App::DateTime startTime_ = App::DateTime::Now(); ///< stamps all outputs, so that their headers agree
    std::optional<MergeOutput> output_;
};

} // namespace Domain
