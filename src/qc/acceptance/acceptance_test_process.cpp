/*
 * Runs the tests over a list of lines in small steps, so that the caller gets control back after
 * each plot. A step either loads the next line or tests one plot of the line at hand: testing_
 * tells which, and lineIndex_ moves on when a line is finished or couldn't be loaded. The
 * processor reports its plots back through ProgressChanged, and End passes its errors on.
 */
#include "qc/acceptance/acceptance_test_process.h"

#include "foundation/files/file_utils.h"

namespace Domain {

// The processor gets `this` before tracker_ is constructed, so its constructor may store the
// observer but not call it.
AcceptanceTestProcess::AcceptanceTestProcess(const std::string &databaseFolder, const std::string &reportFolder,
                                             QCType type, const std::string &gridUnits,
                                             const QCProcessPlotStatTestSet &set, std::vector<P1FileDetails> lines)
    : type_(type), lines_(std::move(lines)), processor_(databaseFolder, reportFolder, type, gridUnits, set, this) {}

void AcceptanceTestProcess::Begin() { tracker_.Start(static_cast<int>(lines_.size())); }

void AcceptanceTestProcess::Step() {
    if (testing_) {
        processor_.TestLine();
        if (processor_.IsFinished()) {
            testing_ = false;
            ++lineIndex_;
            if (!processor_.GetOutputFiles().empty()) {
                Utils::ReadTextFileLines(processor_.GetReportFileName(), reportLines_);
            }
            reportLines_.emplace_back("\n\n\n");
        }
    } else if (lineIndex_ < std::ssize(lines_)) {
        const P1FileDetails &line = lines_[lineIndex_];
        databases_.emplace();
        tracker_.StartStep(lineIndex_, processor_.CountLinePlots(line));
        SetDetailText(line.lineName);
        testing_ = processor_.LoadLine(line);
        lineIndex_ += testing_ ? 0 : 1;
    } else {
        SetFinished();
    }
    SetPercent(tracker_.GetPercent());
}

void AcceptanceTestProcess::End() {
    databases_.reset();
    if (processor_.HasErrors()) {
        AddError(processor_.GetErrorText());
    }
}

bool AcceptanceTestProcess::CanCancel() {
    processor_.Cancel();
    return true;
}

void AcceptanceTestProcess::ProgressChanged(int plotIndex, int) { tracker_.SetSubStep(plotIndex); }

} // namespace Domain
