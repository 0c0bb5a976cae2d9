/*
 * Runs the merge in small steps, between which it can show progress and be stopped. Begin decides
 * whether an earlier analysis is used. Step then reads the files one after the other into line_,
 * which moves to analysis_ when it is complete, lets EndAnalysis find the overlaps and fill
 * planned_, and works through that list with WriteMore. Step finds its place from reader_,
 * isAtEnd_, filesRead_, isAnalysed_ and written_, so a method that leaves one of them wrong
 * repeats or skips work. An error in one file doesn't keep the others from being read, but it
 * prevents the writing.
 */
#include "tools/merge/merge_process.h"

#include "foundation/text/number_text.h"
#include "p1/shared_header.h"

#include <algorithm>
#include <utility>

namespace Domain {

// registry_ reads the member parms_, as the argument has been moved from by then; parms_ must
// therefore stay declared before registry_.
MergeProcess::MergeProcess(MergeParms parms, std::vector<P1FileDetails> files, MergeGoal goal, MergeAnalysis earlier)
    : parms_(std::move(parms)), files_(std::move(files)), goal_(goal),
      registry_(std::vector{parms_.mergeRecord.ToP1Node()}), analysis_(std::move(earlier)) {}

void MergeProcess::Begin() {
    if (const std::string &folder = GetOutputChoice().folder; !folder.empty()) {
        parms_.outputFolder = folder;
    }
    if (std::ranges::any_of(analysis_.lines, &MergeLine::HasFileChanged)) {
        LogWarning("A file has changed: the lines are analysed anew, and all tie points are reset.");
        analysis_ = {};
    }
    isReused_ = !analysis_.lines.empty();
    // Counting all files as read sends Step straight to EndAnalysis.
    filesRead_ = isReused_ ? files_.size() : 0;
}

// The order of the tests matters: an open reader comes before the next file. A file that can't be
// opened leaves reader_ empty, so the next call goes on to the file after it. With the goal
// Analyse, planned_ stays empty and the call after EndAnalysis finishes the run.
void MergeProcess::Step() {
    if (reader_ && !isAtEnd_) {
        ReadShot();
    } else if (reader_) {
        CloseFile();
    } else if (filesRead_ < files_.size()) {
        OpenFile();
    } else if (!isAnalysed_) {
        EndAnalysis();
    } else if (written_ < planned_.size()) {
        WriteMore();
    } else {
        SetFinished();
    }
}

void MergeProcess::End() {
    reader_.reset();
    output_.reset();
    // Lines from a reading that failed or was stopped are incomplete and are dropped; a reused
    // analysis stays, even if the run stops before EndAnalysis.
    if (!isAnalysed_ && !isReused_) {
        analysis_ = {};
    }
    LogOutcome(goal_ == MergeGoal::Write ? "Processing complete." : "Analysis complete.");
}

void MergeProcess::OpenFile() {
    // Clears what the previous file left, whether it was moved from or rejected. ReadShot relies
    // on empty shots to ask for the first shot.
    line_ = {};
    line_.details = files_[filesRead_++];
    line_.stamp = StampOf(line_.details.GetFullPathName());
    std::string reason;
    reader_ = OpenP1Reader(parms_.readerParms, line_.details.GetFullPathName(), &reason);
    if (!reader_) {
        Report("Cannot open " + line_.details.GetFullPathName() + " (" + reason + ")");
        return;
    }
    const P1GeneralInfo info = reader_->GetGeneralInfo(false);
    line_.lineName = info.lineName;
    line_.details.dataFormat = info.dataFormat;
    line_.metresPerUnit = info.gridUnitFactor;
    line_.sequence = reader_->GetSequenceNumber(parms_.seqParms);
    // The previous file left isAtEnd_ true, with which Step would close this one unread.
    isAtEnd_ = hasSeveralLines_ = false;
    SetDetailText(line_.lineName);
}

void MergeProcess::ReadShot() {
    const P1ShotPtr shot = line_.shots.empty() ? reader_->GetFirstShot() : reader_->GetNextShot();
    isAtEnd_ = !shot;
    if (!shot) {
        return;
    }
    hasSeveralLines_ = hasSeveralLines_ || shot->GetLineName() != line_.lineName;
    const auto record = std::ranges::find_if(
        shot->GetRecords(), [this](const P1Record &any) { return registry_.GetNodeIndex(any) >= 0 && any.HasGrid(); });
    if (record != shot->GetRecords().end()) {
        // Stores the index that the shot is about to get in line_.shots, so the point must be
        // added before the shot: for the third shot it is 2. A shot without a matching record gets
        // no point but is kept.
        line_.points.push_back({record->sp, record->easting, record->northing, static_cast<int>(line_.shots.size())});
    }
    line_.shots.push_back({shot->GetSP(), {shot->GetFilePosition(), shot->GetEndFilePosition()}});

    const double ofFile = static_cast<double>(shot->GetFilePosition()) / static_cast<double>(reader_->GetFileSize());
    // filesRead_ already counts the open file. Halfway through the third of four files, the share
    // is (2 + 0.5) / 4 = 0.625, shown as 62.5 percent, or as 31.25 when writing takes the second
    // half.
    const double share = (static_cast<double>(filesRead_ - 1) + ofFile) / static_cast<double>(files_.size());
    SetPercent(share * (goal_ == MergeGoal::Write ? 50 : 100));
    SetCurrentShot(shot->GetSPNumber());
}

void MergeProcess::CloseFile() {
    // While there is more to verify, reader_ stays set and isAtEnd_ true, so the next Step comes
    // back here.
    if (reader_->VerifyMore()) {
        return;
    }
    const auto reader = std::move(reader_);
    if (const std::string skipped = reader->GetSkippedLinesText(); !skipped.empty()) {
        LogWarning(line_.details.GetFileDisplayName() + ", in the search for tie points: " + skipped);
    }
    if (hasSeveralLines_) {
        LogWarning(line_.details.GetFileDisplayName() + " has several lines, which are taken as one, " +
                   line_.lineName + ". Part it with Split by Line Name first.");
    }
    line_.hasEOFRecord = reader->HasEOFRecord();
    // ReadLayout looks at the first shot, which a line with points is sure to have. The branches
    // below report the first reason that applies, and a line that passes them has both shots and
    // points.
    const std::string error = reader->Failed() ? reader->ErrorText() : line_.points.empty() ? "" : ReadLayout(*reader);
    if (!error.empty()) {
        Report(error);
    } else if (line_.shots.empty()) {
        Report("No shots found in file " + line_.details.GetFullPathName());
    } else if (line_.points.empty()) {
        Report("Line " + line_.lineName + " has no matching records (" + line_.details.GetFileDisplayName() + ")");
    } else if (parms_.merge && !analysis_.lines.empty() &&
               analysis_.Line(0).details.dataFormat != line_.details.dataFormat) {
        Report(line_.details.GetFullPathName() + " has another format than the first file");
    } else {
        analysis_.lines.push_back(std::move(line_));
    }
}

std::string MergeProcess::ReadLayout(IP1Reader &reader) {
    FileLayout layout(line_.details.GetFullPathName(), line_.details.dataFormat);
    if (line_.details.IsP111()) {
        if (!reader.GetSkippedLinesText().empty() || layout.data.begin < line_.shots.front().place.begin) {
            layout.FindNotes();
        }
        reader.GetWaypoints(); // may add the preplot lines behind the data to its header
        // Header lines up to this number are in the layout already, so just later ones are added;
        // with an empty header, the 0 lets all positive numbers through.
        const int lastLine = layout.header.empty() ? 0 : layout.header.back().lineNumber;
        for (const P1HeaderRecord &record : reader.GetHeaderRecords()) {
            if (record.lineNumber > lastLine && IsP111PreplotLine(record.text)) {
                layout.header.push_back(record);
            }
        }
    }
    const std::string error = reader.Failed() ? reader.ErrorText() : layout.error;
    line_.TakeLayout(std::move(layout));
    return error;
}

void MergeProcess::EndAnalysis() {
    if (HasErrors()) {
        SetFinished();
        return;
    }
    isAnalysed_ = true;
    if (!isReused_) {
        analysis_.FindOverlaps(parms_);
    }
    for (const std::string &text : CheckSPIntervals(analysis_, parms_.spIntervalTolerance)) {
        LogInfo(text);
    }
    if (goal_ == MergeGoal::Analyse) {
        return;
    }
    if (parms_.merge) {
        PlanMergedFiles();
        return;
    }
    LogInfo("\nProcess files without merge");
    for (int line = 0; line < std::ssize(analysis_.lines); ++line) {
        planned_.emplace_back().segments.push_back({line, analysis_.Line(line).shots});
    }
}

void MergeProcess::PlanMergedFiles() {
    LogOverlaps();
    if (analysis_.overlaps.empty()) {
        const std::string names = parms_.parseLineName ? " and the parsed part of their names" : "";
        Report("Nothing was merged: no two lines share two shot points or more" + names +
               ". Join parts that only follow each other with Concatenate.");
    }
    for (const std::vector<MergeOverlap> &group : analysis_.GroupOverlaps()) {
        MergeChoice choice = SelectSegments(analysis_, group);
        if (!choice.error.empty()) {
            Report(choice.error);
            continue;
        }
        const MergeLine &first = analysis_.Line(choice.segments.front().line);
        // The header of the first segment's line is the measure for the others. Differences are
        // kept as warnings of the choice, and LogMergedFile logs them once the file is written.
        const SharedHeader header(first.details.dataFormat, first.header);
        for (const MergeSegment &segment : choice.segments) {
            const MergeLine &line = analysis_.Line(segment.line);
            if (const std::string warning = header.Compare(line.header); !warning.empty()) {
                choice.warnings.push_back(line.details.GetFileDisplayName() + ": " + warning);
            }
        }
        planned_.push_back(std::move(choice));
    }
    if (planned_.empty() && !analysis_.overlaps.empty()) {
        LogInfo("No matching lines found.");
    }
}

void MergeProcess::LogOverlaps() {
    LogInfo("\nOverlaps:");
    if (analysis_.overlaps.empty()) {
        LogInfo("No overlaps found");
        return;
    }
    LogInfo(Utils::StrFormat("%32s%32s%12s%12s%12s", "Line1", "Line2", "FSP overlap", "LSP overlap", "Tie SP"));
    std::vector<bool> overlaps(analysis_.lines.size());
    for (const MergeOverlap &overlap : analysis_.overlaps) {
        const MergeLine &line = analysis_.Line(overlap.side1.line);
        LogInfo(Utils::StrFormat("%32s%32s%12.0f%12.0f%12.0f", line.lineName.c_str(),
                                 analysis_.Line(overlap.side2.line).lineName.c_str(),
                                 line.Point(overlap.side1.first).sp, line.Point(overlap.side1.last).sp, overlap.tieSP));
        overlaps[static_cast<std::size_t>(overlap.side1.line)] = true;
        overlaps[static_cast<std::size_t>(overlap.side2.line)] = true;
    }
    for (std::size_t i = 0; i < overlaps.size(); ++i) {
        if (!overlaps[i]) {
            LogWarning(analysis_.lines[i].details.GetFileDisplayName() + " overlaps no other line and is left out.");
        }
    }
}

// Each call writes a part of one output, and output_ lives from the first call for that output to
// the last. An output that fails is reported, and the next one is still begun.
void MergeProcess::WriteMore() {
    const MergeChoice &choice = planned_[written_];
    if (!output_) {
        output_.emplace(parms_, analysis_, choice.segments, startTime_);
    }
    const bool hasMore = output_->WriteMore();
    SetDetailText(output_->Line().lineName);
    SetCurrentShot(Utils::SaturatedToInt(output_->SP()));
    // With one of three outputs written and the second half done, this is 50 + 50 * 1.5 / 3 = 75.
    SetPercent(50 +
               50 * (static_cast<double>(written_) + output_->ShareWritten()) / static_cast<double>(planned_.size()));
    if (hasMore) {
        return;
    }
    if (!output_->ErrorText().empty()) {
        Report(output_->ErrorText());
    } else if (parms_.merge) {
        LogMergedFile();
    } else {
        LogInfo("\nInput file: " + output_->Line().details.GetFileDisplayName());
        LogInfo("Output file: " + output_->Path());
    }
    output_.reset();
    // Comes last, because LogMergedFile takes the warnings from planned_[written_].
    ++written_;
}

void MergeProcess::LogMergedFile() {
    LogInfo("\nOutput\nFile name: " + output_->Path());
    LogInfo(Utils::StrFormat("\n%32s%12s%12s", "Line", "FSP", "LSP"));
    for (const MergeSegment &segment : output_->Segments()) {
        // front and back need a shot in each segment; SelectSegments leaves out empty ones.
        LogInfo(Utils::StrFormat("%32s%12.0f%12.0f", analysis_.Line(segment.line).lineName.c_str(),
                                 segment.shots.front().sp, segment.shots.back().sp));
    }
    for (const std::string &warning : planned_[written_].warnings) {
        LogWarning(warning);
    }
    LogInfo("");
}

void MergeProcess::Report(const std::string &error) {
    AddError(error);
    LogError(error);
}

} // namespace Domain
