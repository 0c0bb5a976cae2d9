#pragma once

#include "foundation/process/progress_tracker.h"
#include "foundation/process/threadable_process.h"
#include "qc/acceptance/acceptance_test_processor.h"
#include "qc/store/db/db_access.h"

#include <optional>
#include <string>
#include <vector>

namespace Domain {

/// The acceptance tests of one QC type over processed lines, a plot at each step. A line without results is skipped,
/// and named in the errors.
class AcceptanceTestProcess : public App::ThreadableProcess, public AcceptanceTestProcessorObserver {
  public:
    AcceptanceTestProcess(const std::string &databaseFolder, const std::string &reportFolder, QCType type,
                          const std::string &gridUnits, const QCProcessPlotStatTestSet &set,
                          std::vector<P1FileDetails> lines);

    void Begin() override;
    void Step() override;
    void End() override;
    bool CanCancel() override;
    void ProgressChanged(int plotIndex, int plotCount) override;

    QCType GetQCType() const { return type_; }
    /// After the run: the text reports of all lines, each followed by an entry of three line feeds.
    const std::vector<std::string> &GetReportLines() const { return reportLines_; }

  private:
    const QCType type_;
    const std::vector<P1FileDetails> lines_;
    AcceptanceTestProcessor processor_;
    App::ProgressTracker tracker_;
    std::vector<std::string> reportLines_;
    std::optional<DB::KeepOpen> databases_; ///< of the line at hand
    int lineIndex_ = 0;
    bool testing_ = false;
};

} // namespace Domain
