/*
 * Replaces the header of P1 files by writing new files, one input at a time. BeginRun reads the
 * new header once and works out the output paths, which are then looked up by file index. For each
 * input, BeginFile checks the format, opens the output and has ReplaceHeader write the part before
 * the data; ReadMore copies the rest from where that left the source. EndFile keeps the output
 * only if no record types were lost.
 */
#include "tools/header_update/update_header_process.h"

#include "foundation/files/paths.h"
#include "foundation/files/zip_path.h"
#include "p1/edit/stamped_header.h"
#include "p1/lines/p1_lines.h"

#include <set>
#include <utility>

namespace Domain {

App::OutputCheck CheckUpdatedFiles(const UpdateHeaderOptions &options, const std::string &folder) {
    std::vector<std::string> inputs = options.InputFiles;
    std::vector<std::string> outputs;
    for (const std::string &input : inputs) {
        outputs.push_back(
            Utils::ExpandFullPath(UpdateHeaderProcess::MakeOutputFileName(input, options.OutputFileNameModifier)));
    }
    // Added after the outputs are made, so the header file gets no output of its own but is still
    // checked against them as an input.
    inputs.push_back(options.HeaderFile);
    App::OutputCheck check = App::CheckOutputs(inputs, outputs, folder);
    check.lines = options.LineNames;
    return check;
}

UpdateHeaderProcess::UpdateHeaderProcess(UpdateHeaderOptions options)
    : LineFilesProcess(options.InputFiles), options_(std::move(options)) {}

std::string UpdateHeaderProcess::MakeOutputFileName(const std::string &inputPath, const std::string &modifier) {
    if (inputPath.empty()) {
        return {};
    }
    std::string stem = Utils::RemoveFileExt(App::GetZipArchivePath(inputPath));
    std::string name = inputPath;
    if (App::IsZipPath(inputPath)) {
        // A member's name in an archive may hold characters, such as folder separators, that can't
        // stand in a file name, so it is cleaned before it joins the stem.
        name = Utils::MakeValidFileName(App::GetZipMemberName(inputPath), "_");
        stem += '.' + Utils::RemoveFileExt(name);
    }
    // The extension comes from the member and not from the archive. With an empty modifier both
    // dots remain, so L1.p190 gives L1..p190, which still differs from the input.
    return stem + '.' + (modifier.empty() ? "" : Utils::MakeValidFileName(modifier, "_")) + '.' +
           Utils::ExtractFileExtNoDot(name);
}

void UpdateHeaderProcess::BeginRun() {
    // For a header inside an archive, it is the archive that must exist on disk.
    if (!Utils::FileExists(App::GetZipArchivePath(options_.HeaderFile))) {
        return AddError("Unable to find file:\n" + options_.HeaderFile);
    }
    header_ = ReadHeaderFile(options_.HeaderFile);
    if (!header_.error.empty()) {
        return AddError(header_.error);
    }
    // Repeats the check with the folder chosen for this run, as that decides the paths that
    // BeginFile uses.
    App::OutputCheck check = CheckUpdatedFiles(options_, GetOutputChoice().folder);
    outputPaths_ = std::move(check.outputs);
    AppendErrors(std::move(check.problems));
    AppendWarnings(std::move(check.notes));
}

std::string UpdateHeaderProcess::UnableToOpenText(const std::string &path) const {
    return "Unable to find input file:\n" + path;
}

bool UpdateHeaderProcess::BeginFile(App::IStreamSource &source) {
    FileProcess().SetDetailText(Paths()[FileIndex()]);
    const DataFormat format = FormatOfLines(source);
    if (format != DataFormat::P190 && format != DataFormat::P111) {
        return Fail("This is no P1/90 or P1/11 file.");
    }
    // Both formats are accepted, but not mixed: a P1/11 file is refused when the header was read
    // from a P1/90 file. This comes before the output is begun, so a refused file begins none.
    if (format != header_.format) {
        const std::string name = format == DataFormat::P111 ? "P1/11" : "P1/90";
        return Fail("This is a " + name + " file, but the header file has no " + name + " header.");
    }
    file_ = output_.Begin(outputPaths_[FileIndex()]);
    if (!file_) {
        return Fail(output_.ErrorText());
    }
    ReplaceHeader(source, format);
    return true;
}

void UpdateHeaderProcess::ReplaceHeader(App::IStreamSource &source, DataFormat format) {
    const HeaderStamp stamp{.module = "Update Header",
                            .outputPath = file_->FileName(),
                            .inputPaths = {Paths()[FileIndex()]},
                            .namesArchives = true,
                            .time = options_.StampTime};
    const std::vector<std::string> lines = StampedHeader(format, header_.lines, stamp);
    for (const std::string &line : lines) {
        file_->WriteLine(line);
    }
    // Views into the lines above, which therefore have to outlive this set and stay unchanged.
    const std::set<std::string_view> written(lines.begin(), lines.end());
    const std::vector<P1HeaderRecord> oldLines = ReadLinesBeforeData(source, format);
    lostTypes_ = {oldLines, header_.lines};
    for (const P1HeaderRecord &line : oldLines) {
        // Old header lines are dropped. Other old lines stay unless the new header has just
        // written the same text, which would otherwise stand in the output twice.
        if (KindOfLine(format, line.text) != P1LineKind::Header && !written.contains(line.text)) {
            file_->WriteLine(line.text);
        }
    }
}

bool UpdateHeaderProcess::ReadMore(App::IStreamSource &source) {
    bool hasData = false;
    bool hasLaterHeader = false;
    // Copies the whole remainder in one call. The writer is asked for errors first, so no further
    // line is read once writing has failed.
    for (std::string_view line; !file_->HasErrors() && source.ReadLineView(line);) {
        file_->WriteLine(line);
        // A single line that doesn't begin with EOF counts as data, so a rest of just "EOF" leads
        // to the warning below.
        hasData |= !line.starts_with("EOF");
        hasLaterHeader |= BeginsHeader(header_.format, line);
        // The flag is updated before this test, so the first line of a later header is already
        // left out, as are the lines after it.
        if (!hasLaterHeader && header_.format == DataFormat::P111) {
            lostTypes_.Follow(line);
        }
    }
    // After a write error the loop may have stopped before it reached the data, so their absence
    // proves nothing.
    if (!hasData && !file_->HasErrors()) {
        AddWarning(App::GetZipDisplayName(Paths()[FileIndex()]) + ": The file has no positions. Is it a P1 file?");
    }
    if (hasLaterHeader) {
        AddWarning(App::GetZipDisplayName(Paths()[FileIndex()]) +
                   ": Only the first header was replaced; another begins between the shots. Split the file by line "
                   "name first.");
    }
    return false;
}

bool UpdateHeaderProcess::EndFile() {
    // Asked before the output is kept, since the answer is complete only when the data lines have
    // been followed.
    if (const std::string error = lostTypes_.ErrorText(); !error.empty()) {
        return Fail(error);
    }
    return output_.Keep() || Fail(output_.ErrorText());
}

} // namespace Domain
