/*
 * Takes one line at a time through loading, testing and storing. LoadLine clears the state of the
 * line before and reads the averages, the plot data and the track of a reference node; TestLine
 * then goes one plot further at each call. TestPlot reads the points of that plot, and TestSeries
 * adds a row to testResults_ for each test that it can compute. After the last plot FinishLine
 * writes the reports and saves the rows. Errors in reading, computing and saving go through Fail,
 * which clears whole_, so a line can reach its end without being whole.
 */
#include "qc/acceptance/acceptance_test_processor.h"

#include "foundation/files/paths.h"
#include "foundation/math/math_utils.h"
#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"
#include "qc/acceptance/acceptance_test_report.h"
#include "qc/acceptance/stat_test_manager.h"
#include "qc/acceptance/stat_test_texts.h"
#include "qc/acceptance/taste_names.h"
#include "qc/run/qc_outputs.h"
#include "qc/store/qc_series.h"

#include <algorithm>
#include <cmath>

namespace Domain {

namespace {

/// The lower, the better a node tells how far the line has come.
constexpr int UnfitAsReference = 4;
int RankAsReference(const QCProcessLineNode &node) {
    switch (node.node_type) {
    case NodeType::Vessel:
        return 0;
    case NodeType::Source:
        return 1;
    case NodeType::Streamer:
        return 2;
    case NodeType::Float:
    case NodeType::Tailbuoy:
        return 3;
    default:
        return UnfitAsReference;
    }
}

/// The shot of each point. Older files don't tell it: their points take the shots in turn, as far as those go.
std::vector<shot_summary_struct> ShotsOfPoints(const QCResultsPlotData &data) {
    const QCPlotPoints &points = data.points.front();
    std::vector<shot_summary_struct> shots;
    for (int i = 0; i < points.Count(); ++i) {
        const int index = points.shotIndexes.empty() ? i : points.shotIndexes[i];
        // An index past the last shot is left out, so there can be fewer shots than points.
        if (index < std::ssize(data.shots)) {
            shots.push_back(MakeShotSummary(data.shots[index]));
        }
    }
    return shots;
}

/// Where the reference node has no position, the next point makes up for the distance.
void SetDistances(std::vector<StatTestVal> &series, const std::vector<shot_summary_struct> &shots,
                  const std::map<int, double> &track) {
    // The first point found on the track keeps distance 0. With a track of 0 at SP 100, 12.5 at
    // 101 and 37.5 at 103, the points 100 to 103 get 0, 12.5, 0 and 25: nothing at the gap, and
    // the whole way at the point after it.
    auto before = track.end();
    for (std::size_t i = 0; i < shots.size(); ++i) {
        if (const auto here = track.find(shots[i].pointNumber); here != track.end()) {
            if (before != track.end()) {
                series[i].distance = Utils::RoundToDecimals(std::abs(here->second - before->second), 2);
            }
            before = here;
        }
    }
}

} // namespace

AcceptanceTestProcessor::AcceptanceTestProcessor(const std::string &databaseFolder, std::string reportFolder,
                                                 QCType type, std::string gridUnits, QCProcessPlotStatTestSet set,
                                                 AcceptanceTestProcessorObserver *observer)
    : results_(databaseFolder), reportFolder_(std::move(reportFolder)), type_(type), gridUnits_(std::move(gridUnits)),
      set_(std::move(set)), observer_(observer), summary_(type) {
    results_.SetOutputFolders(reportFolder_, {});
}

bool AcceptanceTestProcessor::LoadLine(const P1FileDetails &file) {
    line_ = file;
    summary_ = QCResultsSummary(type_);
    plotData_ = {};
    track_.clear();
    testResults_.clear();
    outputFiles_.clear();
    plotIndex_ = testedPlots_ = 0;
    finished_ = false;
    // Must be set before ReadLine, where Fail clears it for whatever can't be read.
    whole_ = true;
    reportFileName_ = AcceptanceTestReportFileName(file, type_, reportFolder_);
    loaded_ = ReadLine();
    // Files of one name share their reports as they share their database: one without results leaves both alone.
    if (loaded_ || !Utils::FileExists(results_.ProcessDBPath(file, type_))) {
        results_.DeleteTestReports(file, type_);
    }
    // The base of GetProgressPercent, which can only be counted once the plot names are read.
    // Plots that the set doesn't name are left out.
    plotsWithTests_ = static_cast<int>(
        std::ranges::count_if(plotData_.plotNames, [this](const std::string &name) { return set_.HasItem(name); }));
    return loaded_;
}

bool AcceptanceTestProcessor::ReadLine() {
    const auto unableToRead = [this](const char *what) {
        return Fail("Unable to read " + std::string(ProcessTypeName(type_)) + what + line_.GetFileDisplayName());
    };
    if (!results_.ReadLineSummary(line_, summary_)) {
        return unableToRead(" averages for: ");
    }
    if (!results_.ReadPlotData(line_, type_, plotData_)) {
        return unableToRead(" database for: ");
    }
    if (type_ != QCType::StreamerDepth) { // whose points are receivers, not shots
        ReadTrack();
    }
    return true;
}

void AcceptanceTestProcessor::ReadTrack() {
    std::vector<QCProcessLineNode> nodes;
    std::vector<QCProcessLineNodePos> positions;
    results_.ReadLineNodes(line_, nodes);
    // Among nodes of equal rank the first one wins. When no node is fit, or there are none, the
    // track stays empty and the points keep distance 0.
    const auto reference = std::ranges::min_element(nodes, {}, RankAsReference);
    if (reference != nodes.end() && RankAsReference(*reference) != UnfitAsReference) {
        results_.ReadNodePositions(line_, *reference, positions);
    }
    // This marks the line as not whole but doesn't stop it: ReadLine still returns true, because
    // most kinds of test need no distance.
    if (!results_.LastError().empty()) {
        Fail("Unable to read the positions of: " + line_.GetFileDisplayName());
    }
    double travelled = 0;
    for (std::size_t i = 0; i < positions.size(); ++i) {
        // The first position is compared with itself, which gives 0. Positions (0, 0), (3, 4) and
        // (3, 10) give a track of 0, 5 and 11.
        const QCProcessLineNodePos &here = positions[i], &before = positions[i > 0 ? i - 1 : 0];
        travelled += Utils::RoundToDecimals(std::hypot(here.E - before.E, here.N - before.N), 2);
        // When an SP comes twice, emplace keeps the first distance, while the way to the second
        // position still counts for those after it.
        track_.emplace(Utils::SaturatedToInt(here.sp), travelled);
    }
}

// Returns early as long as there are plots left. The call that tests the last plot also finishes
// the line, and clearing loaded_ keeps a later call from testing or saving anything again. After a
// failed LoadLine a call does no more than mark the line finished.
void AcceptanceTestProcessor::TestLine() {
    if (loaded_) {
        TestPlot();
        if (++plotIndex_ < std::ssize(plotData_.plotNames) && !cancelled_) {
            return;
        }
        // Looked at after the plot, so the plot in progress is still tested in full. Without
        // FinishLine nothing is written or saved.
        if (cancelled_) {
            whole_ = false;
        } else {
            FinishLine();
        }
    }
    loaded_ = false;
    finished_ = true;
    plotData_ = {};
}

void AcceptanceTestProcessor::TestPlot() {
    const std::string name = plotData_.plotNames[plotIndex_];
    // Told before the set is asked, so plots without tests move the observer's progress too, in
    // step with an index over all plots.
    if (observer_) {
        observer_->ProgressChanged(plotIndex_, static_cast<int>(plotData_.plotNames.size()));
    }
    if (!set_.HasItem(name)) {
        return;
    }
    // Counted before the read, so a plot that can't be read still brings the progress forward.
    ++testedPlots_;
    const std::string errorReading = "Error reading line " + plotData_.header.line_name;
    if (!results_.ReadPlotDataWithMask(line_, type_, plotData_, plotIndex_)) {
        Fail(errorReading + " plot data for " + name);
    } else if (plotIndex_ >= std::ssize(summary_.plots) || summary_.plots[plotIndex_].seriesSummaries.empty()) {
        Fail(errorReading + " plot summaries for " + name);
    } else {
        for (int series = 0; series < std::ssize(plotData_.seriesNames); ++series) {
            // A known series without tests gives true and an empty list, hence both checks.
            if (std::vector<QCProcessStatTest> tests; set_.GetSeriesTests(name, series, tests) && !tests.empty()) {
                TestSeries(series, tests);
            }
        }
    }
}

void AcceptanceTestProcessor::TestSeries(int series, const std::vector<QCProcessStatTest> &tests) {
    const QCPlotPoints &points = plotData_.points.front();
    const std::string &name = plotData_.seriesNames[series];
    // For these series only the size of the offset matters: -3.2 is tested as 3.2, and is out of
    // spec with a maximum of 3.
    const bool isAbsolute = IsXlineSeriesName(name) || IsInlineSeriesName(name);
    // One entry for each point. If the series holds fewer values than that, the rest stay gaps.
    std::vector<StatTestVal> values(points.x.size(), {NoValue, 0});
    for (std::size_t i = 0; i < points.values[series].size(); ++i) {
        const double value = points.values[series][i];
        // NoValue must pass unchanged, or a gap could be taken for a measured value.
        values[i].value = isAbsolute && value != NoValue ? std::abs(value) : value;
    }
    const std::vector<shot_summary_struct> shots = ShotsOfPoints(plotData_);
    SetDistances(values, shots, track_);

    for (int position = 0; position < std::ssize(tests); ++position) {
        const StatTest &test = tests[position].test;
        // A test without an item name is passed over, but it still takes up a position, so the
        // stored position remains the index in the set's list.
        if (!tests[position].HasItemName()) {
            continue;
        }
        try {
            StatTestManager manager(gridUnits_);
            StatTestResult result;
            if (test.data_value_type == StatTestDataValueType::RateOfChange) {
                manager.RunRateTest(test, values, shots, result);
            } else {
                manager.RunTest(test, values, result);
            }
            // A row is added even when the manager leaves the result untouched, as it does for a
            // series of gaps only. That keeps the test in the report and among those without a
            // verdict.
            testResults_.push_back({0, plotIndex_, series, test, result, StatTestCriteriaText(test, gridUnits_, false),
                                    position, tests[position].id});
        } catch (const std::exception &) {
            // Costs only this test: the loop goes on with the next one, but the line is no longer
            // whole.
            Fail("Error computing line " + plotData_.header.line_name + " for " + plotData_.plotNames[plotIndex_]);
        }
    }
}

void AcceptanceTestProcessor::FinishLine() {
    QCOutputs outputs;
    outputs.WriteReports(reportFileName_, QCReportFormats::TextAndHtml, [this](App::ReportWriter &writer) {
        WriteAcceptanceTestReport(writer, type_, plotData_, set_.name, testResults_);
    });
    // Doesn't go through Fail, so trouble with the reports leaves whole_ as it is. The results are
    // saved below in either case.
    Merge(outputs, false);
    outputFiles_ = outputs.GetOutputFiles();

    std::vector<QCProcessStatTestSummary> summaries;
    for (const QCProcessStatTestResult &row : testResults_) {
        summaries.push_back({row.test_id, line_.id, row.result.state, row.result.value});
    }
    if (!results_.SaveStatTestResults(line_, type_, testResults_, summaries)) {
        Fail("Unable to save the acceptance test results of: " + line_.GetFileDisplayName());
    }
}

bool AcceptanceTestProcessor::HasFailures() const {
    return std::ranges::any_of(testResults_, [](const auto &row) { return row.result.IsFail(); });
}

int AcceptanceTestProcessor::CountTestsWithoutVerdict() const {
    return static_cast<int>(std::ranges::count_if(
        testResults_, [](const auto &row) { return row.result.state != StatTestState::Pass && !row.result.IsFail(); }));
}

std::string AcceptanceTestProcessor::GetUntestedText() const {
    // Must come first: without rows the count below is 0 too, which would look as if every test
    // had a verdict.
    if (testResults_.empty()) {
        return "The current set has no tests for these " +
               std::string(type_ == QCType::Compare || type_ == QCType::Offsets ? "pairs" : "plots") +
               ", so nothing is tested.";
    }
    const int open = CountTestsWithoutVerdict();
    return open == 0 ? std::string()
                     : "No verdict for " + Utils::FormatCount(open, "test") + ", see report for details:\n    " +
                           reportFileName_;
}

int AcceptanceTestProcessor::CountLinePlots(const P1FileDetails &file) {
    std::vector<std::string> names;
    results_.ReadLinePlots(file, type_, names);
    return static_cast<int>(names.size());
}

bool AcceptanceTestProcessor::Fail(const std::string &text) {
    AddError(text);
    if (!results_.LastError().empty()) {
        AddError(results_.LastError());
    }
    // Assigns and returns false in one, so that a caller can write `return Fail(...)`.
    return whole_ = false;
}

} // namespace Domain
