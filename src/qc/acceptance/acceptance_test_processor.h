#pragma once

#include "foundation/log/module_error_handler.h"
#include "qc/acceptance/plot_stat_test_set.h"
#include "qc/store/qc_results.h"
#include "qc/store/qc_results_summary.h"

#include <atomic>
#include <map>
#include <string>
#include <vector>

namespace Domain {

class AcceptanceTestProcessorObserver {
  public:
    virtual ~AcceptanceTestProcessorObserver() = default;
    virtual void ProgressChanged(int plotIndex, int plotCount) = 0;
};

/// Runs a set of acceptance tests over the stored results of lines, stores the verdicts and writes a text and an HTML
/// report for each line. It sets no status of the line. The errors are those of all lines so far.
///
///     if (processor.LoadLine(file)) {
///         while (!processor.IsFinished()) { processor.TestLine(); }
///         ... processor.HasFailures(), processor.IsWhole() ...
///     }
class AcceptanceTestProcessor : public App::ModuleErrorHandler {
  public:
    /// The observer is not owned.
    AcceptanceTestProcessor(const std::string &databaseFolder, std::string reportFolder, QCType type,
                            std::string gridUnits, QCProcessPlotStatTestSet set,
                            AcceptanceTestProcessorObserver *observer = nullptr);

    /// Deletes the line's old reports, but not a namesake's. False, with an error, when it has no results that can be
    /// read.
    bool LoadLine(const P1FileDetails &file);
    /// Tests one plot, and after the last one finishes the line.
    void TestLine();
    bool IsFinished() const { return finished_; }
    /// A line that is too short for a test has not failed it.
    bool HasFailures() const;
    /// At least one test was passed or failed.
    bool HasVerdicts() const { return CountTestsWithoutVerdict() < std::ssize(testResults_); }
    /// A warning about tests without a verdict, or that the set has no test for this line; else empty.
    std::string GetUntestedText() const;
    /// All that the tests needed could be read, and the verdicts are stored. A report that fails doesn't change that.
    bool IsWhole() const { return finished_ && whole_; }
    int GetProgressPercent() const { return plotsWithTests_ > 0 ? testedPlots_ * 100 / plotsWithTests_ : 100; }
    /// From any thread, and for good: the line ends without report, and its old verdicts stay.
    void Cancel() { cancelled_ = true; }

    /// Leaves the current line alone.
    int CountLinePlots(const P1FileDetails &file);
    const std::string &GetReportFileName() const { return reportFileName_; }
    /// The reports of the current line that were written.
    const std::vector<std::string> &GetOutputFiles() const { return outputFiles_; }

  private:
    bool ReadLine();
    void ReadTrack();
    void TestPlot();
    void TestSeries(int series, const std::vector<QCProcessStatTest> &tests);
    void FinishLine();
    /// Neither passed nor failed: there were no values, too few, or no track to measure a distance along.
    int CountTestsWithoutVerdict() const;
    /// Adds the error with the reason that the store gives, and returns false.
    bool Fail(const std::string &text);

    QCResults results_;
    const std::string reportFolder_;
    const QCType type_;
    const std::string gridUnits_;
    const QCProcessPlotStatTestSet set_;
    AcceptanceTestProcessorObserver *const observer_;
    std::atomic<bool> cancelled_ = false;

    P1FileDetails line_;
    std::string reportFileName_;
    std::vector<std::string> outputFiles_;
    QCResultsSummary summary_;
    QCResultsPlotData plotData_;  ///< with the points of one plot
    std::map<int, double> track_; ///< by SP: how far the reference node is, along its track, from the lowest SP
    std::vector<QCProcessStatTestResult> testResults_;
    int plotIndex_ = 0;
    int plotsWithTests_ = 0;
    int testedPlots_ = 0;
    bool loaded_ = false;
    bool finished_ = false;
    bool whole_ = false;
};

} // namespace Domain
