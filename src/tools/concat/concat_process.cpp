/*
 * Joins P1 files in small steps, so that a run advances by one file or one block per call. Begin
 * checks the paths and opens the output; Step first prepares every input, then writes one header,
 * then copies the shots block by block, and commits last. The inputs that pass are kept in
 * accepted_ with their byte ranges, and the first of them sets the format and the header for the
 * rest. The counters prepared_ and copied_ say how far the run is, and End lets go of both files.
 */
#include "tools/concat/concat_process.h"

#include "foundation/text/number_text.h"
#include "p1/edit/file_layout.h"
#include "p1/edit/stamped_header.h"
#include "p1/reader/header_geodetics.h"
#include "p1/shared_header.h"
#include "tools/concat/p111_concat_processor.h"

#include <algorithm>
#include <utility>

namespace Domain {

namespace {

std::vector<std::string> PathsOf(const std::vector<P1FileDetails> &files) {
    std::vector<std::string> paths;
    for (const P1FileDetails &file : files) {
        paths.push_back(file.GetFullPathName());
    }
    return paths;
}

/// -1 for an end whose SP the file lacks. A range that reaches beyond the file ends with it.
ShotPlace FindRange(IP1Reader &reader, FileLayout &layout, const P1FileDetails &file) {
    // Starts from the whole data part and narrows it. An SP of 0 sets no limit at that end, so two
    // zeros leave it as it is.
    ShotPlace place = layout.data;
    if (file.firstGoodSP == 0 && file.lastGoodSP == 0) {
        return place;
    }
    layout.FindNotes();
    const P1GeneralInfo info = reader.GetGeneralInfo(true);
    // The sign makes "beyond the file" work for lines shot downwards, too. In a file from 1200 to
    // 1000, a first SP of 1300 gives (1300 - 1200) * -1 = -100, so the range begins with the file;
    // a missing 1100 gives 100 and counts as not found.
    const int direction = info.lastSP < info.firstSP ? -1 : 1;
    // A first SP equal to the file's own keeps the start of the data part, with whatever stands
    // there ahead of the first shot.
    if (file.firstGoodSP != 0 && file.firstGoodSP != Utils::SaturatedToInt(info.firstSP)) {
        const std::int64_t begin = reader.GetShotStartPosition(file.firstGoodSP);
        if (begin >= 0 || (file.firstGoodSP - info.firstSP) * direction > 0) {
            place.begin = layout.BeginOfShot(begin);
        }
    }
    if (file.lastGoodSP != 0) {
        const std::int64_t end = reader.GetShotEndPosition(file.lastGoodSP);
        if (end >= 0 || (info.lastSP - file.lastGoodSP) * direction > 0) {
            place.end = layout.BeginOfShot(end);
        }
    }
    return place;
}

/// A header has several, so that one is whole in a block.
bool HasGeodeticLine(std::string_view bytes, bool isP111) {
    const std::string_view start = isP111 ? "HC,1," : "H1"; // line names may have that
    std::size_t place = bytes.find(start);
    // A match counts only at the start of the bytes or behind a line feed; others are passed over.
    while (place != bytes.npos && place > 0 && bytes[place - 1] != '\n') {
        place = bytes.find(start, place + 1);
    }
    return place != bytes.npos;
}

} // namespace

// Called by the window before the run and again by Begin. The line name shown is that of the first
// file alone, and an empty list gives none.
App::OutputCheck CheckConcat(const std::vector<P1FileDetails> &files, const std::string &output,
                             const std::string &folder) {
    App::OutputCheck check = App::CheckOutputs(PathsOf(files), {output}, folder);
    if (!files.empty()) {
        check.lines = {files.front().lineName};
    }
    return check;
}

ConcatProcess::ConcatProcess(std::vector<P1FileDetails> files, P1ReaderParms readerParms, std::string outputFileName)
    : files_(std::move(files)), readerParms_(std::move(readerParms)), outputPath_(std::move(outputFileName)) {}

void ConcatProcess::Begin() {
    LogInfo("");
    LogInfo("");
    SetFileCount(static_cast<int>(files_.size()));
    App::OutputCheck check = CheckConcat(files_, outputPath_, GetOutputChoice().folder);
    AppendErrors(std::move(check.problems));
    if (HasErrors()) {
        SetFinished();
        return;
    }
    // From here on the path is the one the check worked out, which may lie in the chosen folder.
    // The header stamp names it as well.
    outputPath_ = check.outputs.front();
    LogInfo("Output file: " + outputPath_);
    if (const std::string obstacle = GetOutputChoice().FindObstacle(outputPath_); !obstacle.empty()) {
        Abandon(obstacle);
    } else if (!output_.emplace(outputPath_).IsOk()) {
        Abandon("Unable to open output file: " + output_->ErrorText());
    }
}

// Does one piece of work per call, in the order of the branches. A position of 0 in the output
// means that the header is still due, which is why WriteHeader goes straight on to the first
// block: an input without header records would leave the position at 0 otherwise.
void ConcatProcess::Step() {
    if (prepared_ < files_.size()) {
        PrepareFile(files_[prepared_++]);
    } else if (accepted_.empty()) {
        SetFinished();
    } else if (output_->Position() == 0) {
        WriteHeader();
    } else if (copied_ < accepted_.size()) {
        CopyBlock();
    } else {
        // Reached when every accepted file has been copied in full. A failure of the commit itself
        // is caught by the check below.
        output_->Commit();
        SetFinished();
    }
    // One check covers header, block and commit. Abandon may have dropped the output in this same
    // step, hence the first test.
    if (output_ && !output_->IsOk()) {
        Abandon("Unable to write output file: " + output_->ErrorText());
    }
}

void ConcatProcess::End() {
    input_.reset();
    output_.reset();
    LogInfo("");
    LogOutcome("Processing complete.");
}

void ConcatProcess::PrepareFile(const P1FileDetails &file) {
    ShowFile(file, "Preparing file");
    P1FileDetails details = file;
    // Taken before the file is opened, so that a change at any later time, even while the shots
    // are being looked for, shows when CopyBlock compares the stamps.
    const FileStamp stamp = StampOf(file.GetFullPathName());
    std::string reason;
    const auto reader = OpenP1Reader(readerParms_, file.GetFullPathName(), &reason);
    if (!reader) {
        Report("Cannot open " + file.GetFullPathName() + " (" + reason + ")");
        return;
    }
    details.dataFormat = reader->GetGeneralInfo(false).dataFormat;
    std::optional<ConcatFileInfo> info = FindShots(*reader, details);
    if (info && IsHeaderCompatible(*info)) {
        info->stamp = stamp;
        // Counts the shot ranges without the header, so the quotient in CopyBlock can pass 100.
        bytesToCopy_ += info->shots.end - info->shots.begin;
        accepted_.push_back(*info);
    }
}

// Returns nothing for a refused file, after reporting why; the run then goes on with the next one.
// The "No shots" text stands until a first shot is found and the layout's own error, mostly empty,
// takes its place.
std::optional<ConcatFileInfo> ConcatProcess::FindShots(IP1Reader &reader, const P1FileDetails &file) {
    const std::string path = file.GetFullPathName();
    ConcatFileInfo info = {.details = file, .stamp = {}, .headerRecords = {}, .shots = {}};
    std::string error = "No shots found in file " + path;
    const auto reportMissing = [&](const std::string &missing) {
        const std::string skipped = reader.GetSkippedLinesText();
        Report(missing + (skipped.empty() ? "" : "\n" + skipped));
    };
    if (reader.GetFirstShot()) {
        FileLayout layout(path, file.dataFormat);
        info.shots = FindRange(reader, layout, file);
        // The layout is used up here, so this has to follow FindRange, which still works with it.
        info.headerRecords = std::move(layout.header);
        error = layout.error;
    }
    if (reader.Failed() || !error.empty()) {
        reader.Failed() ? Report(reader.ErrorText()) : reportMissing(error);
    } else if (info.shots.begin < 0) {
        reportMissing("Cannot find FSP in file " + path + " FSP=" + std::to_string(file.firstSP));
    } else if (info.shots.end < 0) {
        reportMissing("Cannot find LSP in file " + path + " LSP=" + std::to_string(file.lastSP));
    } else if (info.shots.end <= info.shots.begin) {
        // Both ends exist but in the wrong order, as with 1200 to 1100 in a file whose SPs rise.
        Report("Invalid SP range in file " + path);
    } else {
        return info;
    }
    return std::nullopt;
}

// Measures against the first accepted file, which need not be the first in the list. A different
// format or a P1/11 line that the reference lacks refuses the candidate; differences between P1/90
// headers give a warning and let it through.
bool ConcatProcess::IsHeaderCompatible(const ConcatFileInfo &candidate) {
    if (accepted_.empty()) {
        return true;
    }
    const ConcatFileInfo &reference = accepted_.front();
    std::string difference;
    if (candidate.details.dataFormat != reference.details.dataFormat) {
        difference = "It has another format than the first file.";
    } else if (reference.details.IsP111()) {
        if (const P1HeaderRecord *line = P111ConcatProcessor::CompareHeaders(reference, candidate)) {
            difference = "The first file lacks its line " + std::to_string(line->lineNumber) + ": " + line->text;
        }
    } else if (const std::string warning =
                   SharedHeader(DataFormat::P190, reference.headerRecords).Compare(candidate.headerRecords);
               !warning.empty()) {
        LogWarning(warning);
    }
    if (!difference.empty()) {
        Report("Header is too different from first, file will not be processed: " +
               candidate.details.GetFullPathName());
        LogInfo(difference);
    }
    return difference.empty();
}

void ConcatProcess::WriteHeader() {
    const ConcatFileInfo &reference = accepted_.front();
    if (!reference.headerRecords.empty()) {
        HeaderStamp stamp = {"Concatenate", outputPath_};
        for (const ConcatFileInfo &file : accepted_) {
            stamp.inputPaths.push_back(file.details.GetFullPathName());
        }
        const auto header =
            reference.details.IsP111() ? P111ConcatProcessor::JoinHeaders(accepted_) : reference.headerRecords;
        // The header lines carry no line ends of their own, unlike the copied blocks, which go out
        // as they were read.
        for (const std::string &line : StampedHeader(reference.details.dataFormat, header, stamp)) {
            output_->Write(line + "\r\n");
        }
    }
    CopyBlock();
}

// Opens the current input on the first call, copies a block on each further one, and closes the
// input when no block is left. The file counts as copied only after the tests for read errors and
// for a changed stamp.
void ConcatProcess::CopyBlock() {
    const ConcatFileInfo &file = accepted_[copied_];
    if (!input_) {
        ShowFile(file.details, "Copying file");
        hasOtherCRS_ = false;
        input_.emplace(file.details.GetFullPathName(), file.details.dataFormat).Select(file.shots);
    }
    const std::int64_t begin = input_->Position();
    if (std::string_view bytes; input_->NextBlock(bytes)) {
        output_->Write(bytes);
        if (!hasOtherCRS_ && HasGeodeticLine(bytes, file.details.IsP111())) {
            LookForOtherCRS(begin);
        }
        // Stays at 99 at most, as the output position includes the header: 2000 bytes of header
        // and 100000 of shots would end at 102.
        SetPercent(std::min(99.0, 100 * static_cast<double>(output_->Position()) / static_cast<double>(bytesToCopy_)));
    } else if (input_->VerifyMore()) {
        // The input stays open, so the next step comes back to it.
        return;
    } else if (input_->Failed()) {
        Abandon("No output file was written: " + input_->ErrorText());
    } else if (file.stamp != StampOf(file.details.GetFullPathName())) {
        Abandon("No output file was written: " + file.details.GetFullPathName() +
                ": the file was changed while it was read");
    } else {
        // Its bytes are sound, but what they say may not be.
        if (const std::string cut = file.shots.end == input_->Size() ? input_->CutOffText() : ""; !cut.empty()) {
            // A cut-off line can be among the copied bytes only if the range reaches the end of
            // the file, so other ranges give no warning.
            LogWarning(file.details.GetFileDisplayName() + ": " + cut + " That line was copied as it is.");
        }
        input_.reset();
        ++copied_;
    }
}

// Reads the block a second time, line by line. It first backs up to the last position ahead of the
// block, so that a header split between two blocks is seen from its start.
void ConcatProcess::LookForOtherCRS(std::int64_t begin) {
    const ConcatFileInfo &file = accepted_[copied_];
    const std::int64_t end = input_->Position();
    const P1Geodetics geodetics = MapHeaderGeodetics(input_->Header().records, readerParms_.DatabasesFolder);
    P1Line line;
    input_->MoveTo(begin);
    while (input_->Previous(line) && line.kind != P1LineKind::Position) { // the header may begin ahead of the block
    }
    // Sets the line number along with the place, as the warning quotes the number of the header's
    // first line.
    input_->MoveTo(input_->Position(), input_->LineNumberAt(input_->Position()));
    std::vector<P1HeaderRecord> header;
    // The end of the block is the limit until a header has begun; after that the reading may run
    // to the end of the range to see the positions behind it.
    while (!hasOtherCRS_ && input_->Position() < (header.empty() ? end : file.shots.end) && input_->Next(line)) {
        if (input_->FollowLaterHeader(line, header)) {
            hasOtherCRS_ = ChangesCRS(header, geodetics.PositionsCRS(), readerParms_.DatabasesFolder);
            if (hasOtherCRS_) {
                LogWarning(file.details.GetFileDisplayName() + ": " + OtherCRSText(header.front().lineNumber));
            }
            header.clear();
        }
    }
    // Puts the input back to where the block ended. Without it the next block would skip or repeat
    // bytes.
    input_->Select({end, file.shots.end});
}

// Looks the file up in files_, because indexes into accepted_ shift when an input is refused: with
// the second of three left out, accepted_[1] is the third in the list.
void ConcatProcess::ShowFile(const P1FileDetails &file, const std::string &status) {
    const auto listed = std::ranges::find(files_, file.GetFullPathName(), &P1FileDetails::GetFullPathName);
    SetInputFile(static_cast<int>(listed - files_.begin()), file.GetFileDisplayName());
    SetDetailText(file.GetFilePath());
    SetStatusText(status);
    LogInfo(status + ": " + file.GetFileDisplayName());
}

void ConcatProcess::Report(const std::string &error) {
    AddError(error);
    LogError(error);
}

// Ends the whole run, whereas Report alone lets it go on with the other inputs.
void ConcatProcess::Abandon(const std::string &error) {
    Report(error);
    output_.reset();
    SetFinished();
}

} // namespace Domain
