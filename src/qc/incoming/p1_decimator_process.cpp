/*
 * Copies a P1 file line by line, handing each receiver line to a processor that shortens it or
 * restores it. Begin picks that processor by format and mode and opens both files, Step works
 * through a batch of lines, and Finish settles whether the output counts as complete. A file that
 * can't be opened or isn't P1 ends the run in Begin, so Step can rely on the source, writer and
 * processor being there. End releases all three.
 */
#include "qc/incoming/p1_decimator_process.h"

#include "foundation/files/output_check.h"
#include "foundation/files/paths.h"
#include "foundation/files/zip_path.h"
#include "foundation/text/string_utils.h"
#include "p1/files/p1_file.h"

#include <algorithm>

namespace Domain {

namespace {

constexpr int LinesPerStep = 500;

std::string Without(const char *mark, const std::string &path) {
    return Utils::HasFileExt(path, mark) ? Utils::RemoveFileExt(path) : path;
}

/// A member's folders don't count: they could lead anywhere.
std::string PlainInputPath(const std::string &input) {
    if (!App::IsZipPath(input)) {
        return input;
    }
    // Member "sub/L1.p190" of "/data/a.zip" is treated as "/data/L1.p190", so the output lands
    // beside the archive.
    return Utils::CombinePath(Utils::ExtractFileDir(Utils::ExpandFullPath(App::GetZipArchivePath(input))),
                              Utils::ExtractFileName(App::GetZipMemberName(input)));
}

} // namespace

P1DecimatorProcess::P1DecimatorProcess(std::string input, DecimatorMode mode) : input_(std::move(input)), mode_(mode) {}

std::string P1DecimatorProcess::GetOutputFileName() const {
    std::string unmarked = PlainInputPath(input_);
    std::string name = Utils::EnsureFileExt(unmarked, DecimatedMark);
    if (mode_ == DecimatorMode::Undecimate) {
        // "L1.p190.~decimated_v1" gives "L1.p190" here, and the output is then
        // "L1.p190.~undecimated" or, without MarkUndecimated, "L1.p190".
        const std::string full = Without(DecimatedMark, unmarked);
        name = MarkUndecimated ? Utils::EnsureFileExt(full, UndecimatedMark) : full;
        unmarked = Without(UndecimatedMark, full);
    }
    const bool markMember = MarkZipMember && (mode_ == DecimatorMode::Decimate || MarkUndecimated);
    return ZipOutput ? App::MakeZipPath(name + ".zip", Utils::ExtractFileName(markMember ? name : unmarked)) : name;
}

void P1DecimatorProcess::Begin() {
    const DataFormat format = GetP1FileFormat(input_, DataFormat::None);
    processor_ = MakeDecimatorProcessor(format, mode_);
    if (!processor_) {
        AddError("File is not a P1 file and will not be processed");
    }
    if (!processor_ || !OpenFiles()) {
        SetFinished();
        return;
    }
    if (format == DataFormat::P111) {
        source_->SetHasLineBreaks();
    }
    const std::string name = App::GetZipMemberName(input_);
    SetInputFile(0, name);
    SetStatusText(std::string(mode_ == DecimatorMode::Decimate ? "Decimating " : "Undecimating ") +
                  (format == DataFormat::P190 ? "P190" : "P111") + " File: " + name + " to " +
                  App::GetZipMemberName(GetOutputFileName()));
}

bool P1DecimatorProcess::OpenFiles() {
    source_ = App::CreateStreamSource(input_);
    if (!source_ || !source_->IsOpen()) {
        AddError("Unable to open input file: " + input_);
        return false;
    }
    const std::string output = GetOutputFileName();
    // Has to come before a writer is made, so that none is opened for a refused output. With
    // ZipOutput it is the archive's path that is checked, as the member is no file of its own.
    AppendErrors(App::CheckOutputs({input_}, {Utils::ExpandFullPath(App::GetZipArchivePath(output))}).problems);
    if (!HasErrors()) {
        writer_ = ZipOutput ? App::CreateZipStreamWriterFromPath(output) : App::CreateTextStreamWriter(output);
    }
    if (writer_) {
        Merge(*writer_, false);
    } else {
        AddError("Unable to open output file: " + output);
    }
    return !HasErrors();
}

void P1DecimatorProcess::Step() {
    std::string_view line;
    int lines = 0;
    for (; lines < LinesPerStep && source_->ReadLineView(line); ++lines) {
        ProcessLine(line);
    }
    SetPercent(static_cast<double>(source_->Position() * 100 / std::max<std::int64_t>(source_->Size(), 1)));
    // A short batch isn't taken for the end, only an empty one is: 1200 lines take steps of 500,
    // 500, 200 and 0.
    if (writer_->HasErrors() || (lines == 0 && !source_->VerifyMore())) {
        Finish();
    }
}

void P1DecimatorProcess::ProcessLine(std::string_view line) {
    if (line.starts_with('R')) {
        processor_->ProcessReceiverLine(line, afterReceiverLine_, *writer_);
    } else {
        // Receivers held back from the lines before must be written first, or they would end up
        // behind this line.
        processor_->Flush(*writer_);
        writer_->WriteLine(line);
    }
    // Set after the call above, which needs to know about the line before this one.
    afterReceiverLine_ = line.starts_with('R');
}

void P1DecimatorProcess::Finish() {
    processor_->Flush(*writer_);
    if (source_->Failed()) {
        AddError(source_->ErrorText());
    }
    // Close comes last in the chain, so it isn't reached after an error in reading or writing. The
    // Merge below then also picks up what Close itself reports.
    complete_ = !HasErrors() && !writer_->HasErrors() && writer_->Close();
    Merge(*writer_, false);
    if (const int copied = processor_->CopiedLineCount(); complete_ && copied > 0) {
        AddWarning("Not in the expected form, and copied unchanged: " + Utils::FormatCount(copied, "receiver line") +
                   ".");
    }
    SetFinished();
}

void P1DecimatorProcess::End() {
    writer_.reset();
    source_.reset();
    processor_.reset();
}

} // namespace Domain
