/*
 * Runs the tool in small steps, so that progress and a cancel can get in between. Begin checks the
 * output path, each Step does one piece of work, and End writes the report. The steps first open,
 * read and close one file after the other and gather their lines in `lines_`; only then do they
 * intersect the lines pair by pair. Which piece is next follows from `fileIndex_`, `reader_`,
 * `line1_` and `line2_` alone.
 */
#include "tools/intersect/intersect_process.h"

#include "p1/reader/header_geodetics.h"
#include "p1/shared_header.h"
#include "tools/intersect/intersect_report.h"

#include <iterator>
#include <utility>

namespace Domain {

IntersectProcess::IntersectProcess(IntersectProcessParms parms) : parms_(std::move(parms)) {}

// After a failed check `started_` stays false, so the first Step finishes the run without reading
// anything.
void IntersectProcess::Begin() {
    LogInfo("");
    App::OutputCheck check = CheckIntersect(parms_);
    AppendErrors(std::move(check.problems));
    started_ = !HasErrors();
    if (started_) {
        outputPath_ = check.outputs.front();
        LogInfo("Output file: " + outputPath_);
    }
    SetFileCount(static_cast<int>(parms_.files.size()));
}

void IntersectProcess::Step() {
    if (started_ && fileIndex_ < parms_.files.size()) {
        // No reader means that the file at the index isn't open yet. A file takes one step to
        // open, one or more to read, and the step in which ReadPoints returns false also closes
        // it.
        if (!reader_) {
            OpenFile();
        } else if (!reader_->ReadPoints()) {
            CloseFile();
        }
    } else if (started_ && line2_ < lines_.size()) {
        IntersectPair();
    } else {
        SetFinished();
    }
    SetPercent(Percent());
}

void IntersectProcess::OpenFile() {
    const P1FileDetails &file = parms_.files[fileIndex_];
    SetInputFile(static_cast<int>(fileIndex_), file.GetFileDisplayName());
    SetDetailText(file.lineName);
    SetStatusText("Reading file");
    LogInfo("Reading file: " + file.GetFileDisplayName());
    std::string reason;
    reader_ = OpenTrackReader(parms_, file, reason);
    if (!reader_) {
        Fail("Cannot open " + reason);
        // Without this the next step would try the same file again.
        ++fileIndex_;
    }
}

void IntersectProcess::CloseFile() {
    // The member must be empty for the next step to open the next file, while the local pointer
    // keeps the reader alive until its lines are moved out below.
    const auto reader = std::exchange(reader_, nullptr);
    ++fileIndex_;
    if (const std::string skipped = reader->SkippedText(); !skipped.empty()) {
        LogWarning(skipped);
    }
    if (const std::string error = reader->ErrorText(); !error.empty()) {
        Fail(error);
        // The points read before the error are dropped with the reader; the other files still
        // count.
        return;
    }
    if (reader->Lines().empty()) {
        LogWarning("no points found for selected record");
        ++filesWithoutPoints_;
    } else {
        CompareGrids(reader->Header());
    }
    for (LineSummary &line : reader->Lines()) {
        line.MakeBoxes();
        lines_.push_back(std::move(line));
    }
}

void IntersectProcess::CompareGrids(const std::vector<P1HeaderRecord> &header) {
    // CloseFile has already moved the index on.
    const DataFormat format = parms_.files[fileIndex_ - 1].dataFormat;
    if (firstHeader_.empty()) {
        firstHeader_ = header;
        return;
    }
    if (SharedHeader(format, firstHeader_).Compare(header).empty()) {
        return;
    }
    // No value means that the grids can't be compared, false that they differ.
    const auto isSame = DefineSameGrid(firstHeader_, header, parms_.reader.DatabasesFolder);
    if (!isSame) {
        LogWarning("The grid of this file can't be compared with that of the first one. No coordinates are converted, "
                   "so crossings between the two are right only where both are in one grid.");
    } else if (!*isSame) {
        LogWarning("The header of this file doesn't define the same grid as that of the first one. No coordinates "
                   "are converted, so crossings between the two are wrong.");
    }
}

// Takes each pair once. Three lines give (0,1), (0,2) and (1,2); then `line2_` is 3, which ends
// the pairs in Step.
void IntersectProcess::IntersectPair() {
    if (line2_ == line1_ + 1) {
        LogLine();
    }
    SetExtraText(lines_[line2_].name);
    if (auto crossing = IntersectLines(lines_[line1_], lines_[line2_])) {
        crossings_.push_back(std::move(*crossing));
    }
    if (++line2_ == lines_.size()) {
        ++line1_;
        line2_ = line1_ + 1;
    }
}

/// One line of the log for all pairs that a line is the first of: 500 lines make 125,000 pairs.
void IntersectProcess::LogLine() {
    const std::string &name = lines_[line1_].name;
    const std::size_t others = lines_.size() - line2_;
    SetInputFile(-1, {});
    SetDetailText(name);
    SetStatusText("Processing lines");
    LogInfo("Processing lines: " + name + " and " +
            (others == 1 ? lines_[line2_].name : std::to_string(others) + " others"));
}

/// Reading takes the first half.
double IntersectProcess::Percent() const {
    if (fileIndex_ < parms_.files.size()) {
        const double done = static_cast<double>(fileIndex_) + (reader_ ? reader_->Progress() : 0);
        return 50 * done / static_cast<double>(parms_.files.size());
    }
    const auto pairsOf = [](std::size_t lines) {
        return static_cast<double>(lines) * (static_cast<double>(lines) - 1);
    };
    // Twice the number of pairs, but the factor cancels out. With 5 lines and the first one done,
    // 12 of 20 remain: 100 - 50 * 12 / 20 = 70. Fewer than two lines have no pairs and give 100.
    const double all = pairsOf(lines_.size());
    return all > 0 ? 100 - 50 * pairsOf(lines_.size() - line1_) / all : 100;
}

void IntersectProcess::End() {
    // After a cancel a half-read file may still be open; its lines never got into `lines_`.
    reader_.reset();
    if (IsFinished() && !HasErrors() && lines_.empty()) {
        Fail("None of the files has positions of the chosen record.");
    }
    // Without results a failed or stopped run leaves the old report.
    const bool hasReport = IsFinished() ? !lines_.empty() : !crossings_.empty();
    if (hasReport) {
        const IntersectParms &parms = parms_.intersect;
        const auto format = static_cast<IntersectFormat>(parms.intersect_output_format);
        std::string error = GetOutputChoice().FindObstacle(outputPath_);
        if (error.empty()) {
            error = WriteIntersectReport(outputPath_, crossings_, format, parms.intersect_include_reverse);
        }
        if (error.empty()) {
            // Set only after the writing succeeded, as GetReportFile promises.
            reportFile_ = outputPath_;
            LogInfo("Crossings found: " + std::to_string(crossings_.size()));
        } else {
            Fail(error);
        }
    }
    if (filesWithoutPoints_ > 0 && !lines_.empty()) {
        LogWarning("Files left out because they have no points for the selected record: " +
                   std::to_string(filesWithoutPoints_) + " of " + std::to_string(parms_.files.size()));
    }
    LogInfo("");
    LogOutcome("Processing complete.");
}

void IntersectProcess::Fail(const std::string &reason) {
    AddError(reason);
    LogError(reason);
}

} // namespace Domain
