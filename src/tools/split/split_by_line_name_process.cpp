/*
 * Cuts survey files into one part for each run of lines with the same line name, reading them as a
 * stream. For an input, BeginFile settles folder, extension and format and reads the header,
 * ReadMore passes lines to TakeLine in steps, and EndFile closes the last part; DropFile removes
 * what was made of it. TakeLine asks LineNameOf for a name and calls BeginPart when it changes.
 * Notes of P1/11 on another line wait in input_.waiting, and those meant for the old part must be
 * written before CompletePart closes it. A header in mid-file goes through ReadHeader again.
 */
#include "tools/split/split_by_line_name_process.h"

#include "foundation/files/paths.h"
#include "foundation/files/real_path.h"
#include "foundation/files/zip_path.h"
#include "foundation/text/string_utils.h"
#include "foundation/text/text_encoding.h"
#include "p1/edit/file_header.h"
#include "p1/edit/p111_line.h"
#include "p1/edit/p111_notes.h"
#include "p1/edit/stamped_header.h"
#include "p1/files/format_detection.h"
#include "p1/files/p1_file.h"
#include "p1/lines/p1_lines.h"
#include "p1/p111/p111_line_decoder.h"
#include "p1/p190/p190_lines.h"

#include <algorithm>
#include <filesystem>
#include <functional>
#include <set>
#include <utility>

namespace Domain {

namespace {

constexpr int LinesOfStep = 1000;
constexpr std::size_t MostWaitingLines = 100'000;

bool IsNoteOn(std::string_view line, std::string_view lineName) {
    // Field 0 means that the line has no field for a line name, so it is a note on none.
    const int field = LineNameFieldOfNote(line);
    return field != 0 && TrimmedField(line, field) == lineName;
}

bool IsEOFRecord(DataFormat format, std::string_view line) {
    return format != DataFormat::P111 && KindOfLine(format, line) == P1LineKind::EndOfFile;
}

// Members of an archive get a folder named after the archive, while the extension of their parts
// comes from the member.
std::string PartsFolderOf(const std::string &path) {
    return Utils::RemoveFileExt(App::GetZipArchivePath(path)) + "_lines";
}

/// With its dot.
std::string PartsExtensionOf(const std::string &path) {
    const std::string extension = Utils::ExtractFileExtNoDot(App::IsZipPath(path) ? App::GetZipMemberName(path) : path);
    return extension.empty() ? "" : '.' + Utils::MakeValidFileName(extension, "_");
}

bool IsVersion2(const std::vector<P1HeaderRecord> &header) {
    // A missing or unreadable number counts as 0, and so as an earlier version.
    return !header.empty() && Utils::TextToFloatDef(Utils::GetDelimitedField(header.front().text, 3, ','), 0) >= 2;
}

} // namespace

App::OutputCheck ListPartsIn(const std::string &watchedFolder, const std::vector<std::string> &paths) {
    App::OutputCheck parts;
    for (const std::string &path : paths) {
        const std::string folder = PartsFolderOf(path);
        if (!Utils::FolderExists(folder) || !Utils::IsSamePlace(folder, watchedFolder)) {
            continue;
        }
        const DataFormat format = GetP1FileFormat(path, DataFormat::None);
        P1Lines lines(path, format);
        std::set<std::string, std::less<>> names;
        for (P1Line line; lines.Next(line);) {
            const LineHead head = HasPositions(line.kind) ? HeadOfLine(format, line.text) : LineHead();
            // A line name that comes back later in the same file is listed once, with the number
            // 0.
            if (!head.lineName.empty() && !names.contains(head.lineName)) {
                const std::string &name = *names.emplace(head.lineName).first;
                parts.lines.push_back(name);
                parts.outputs.push_back(Utils::CombinePath(folder, Utils::MakeValidFileName(name, "_") + ".0") +
                                        PartsExtensionOf(path));
            }
        }
    }
    return parts;
}

// The counts are sized by Paths(), because the argument has been moved from by then.
SplitByLineNameProcess::SplitByLineNameProcess(std::vector<std::string> paths)
    : LineFilesProcess(std::move(paths)), outputCounts_(Paths().size()) {}

bool SplitByLineNameProcess::BeginFile(App::IStreamSource &source) {
    const std::string &path = Paths()[FileIndex()];
    const std::string &chosen = GetOutputChoice().folder;
    // The fresh Input also clears the header, parser, waiting notes and part numbers of the file
    // before.
    input_ = {.folder = chosen.empty() ? PartsFolderOf(path) : chosen, .extension = PartsExtensionOf(path)};
    input_.format = FormatOfLines(source);
    return ReadHeader(source);
}

bool SplitByLineNameProcess::ReadHeader(App::IStreamSource &source) {
    if (IsSPSFormat(input_.format)) { // each header tells its version
        const std::int64_t start = source.Position();
        const DataFormat format = DetectFormat(source).value_or(DataFormat::None);
        // A header that isn't recognised as SPS leaves the format found so far in force.
        input_.format = IsSPSFormat(format) ? format : input_.format;
        source.Seek(start);
    }
    // What waits came under the earlier header, so it goes to the open part before the new header
    // is read.
    WriteWaiting();
    input_.header = ReadLinesBeforeData(source, input_.format);
    for (const P1HeaderRecord &line : input_.header) {
        input_.parser.TakeHeaderLine(line.text);
    }
    const std::optional<std::string> name = NextLineName(source);
    if (name && input_.format == DataFormat::P111) { // other lines have no use for the notes on this one
        // The order within both groups is kept. Of a header H1, note on A, H2, note on B, with A
        // as the next line, H1, H2 and the note on B remain; the note on A waits and is written
        // behind the header of A's part.
        const auto notes = std::ranges::stable_partition(
            input_.header, [&](const P1HeaderRecord &line) { return !IsNoteOn(line.text, *name); });
        std::ranges::transform(notes, std::back_inserter(input_.waiting), &P1HeaderRecord::text);
        input_.header.erase(notes.begin(), notes.end());
    }
    // A new header alone doesn't begin a part: the line name has to differ as well, or no part may
    // be open yet.
    if (name && (!part_ || *name != input_.lineName)) {
        return BeginPart(*name);
    }
    if (part_) { // the line goes on, under this header
        for (const P1HeaderRecord &line : input_.header) {
            part_->WriteLine(line.text);
        }
    }
    return true;
}

std::optional<std::string> SplitByLineNameProcess::NextLineName(App::IStreamSource &source) {
    constexpr std::int64_t LongestShot = 64 * 1024 * 1024;
    const std::int64_t start = source.Position();
    std::optional<std::string> name;
    // LineNameOfP111Line tells a name only where a shot begins. Clearing the shot before the
    // search makes the first position count as a beginning, and clearing it afterwards lets
    // ReadMore meet the same shot as a new one.
    input_.shot.reset();
    std::string_view line;
    while (!name && source.Position() - start < LongestShot && source.ReadLineView(line) &&
           !BeginsHeader(input_.format, line)) {
        name = LineNameOf(line);
    }
    input_.shot.reset();
    source.Seek(start);
    return name;
}

bool SplitByLineNameProcess::ReadMore(App::IStreamSource &source) {
    for (int count = 0; count < LinesOfStep; ++count) {
        const std::int64_t start = source.Position();
        std::string_view line;
        if (!source.ReadLineView(line)) {
            return false;
        }
        if (BeginsHeader(input_.format, line)) {
            // ReadHeader reads this first line itself.
            source.Seek(start);
            return ReadHeader(source);
        }
        if (IsSPSFormat(input_.format) && line.starts_with('X')) {
            return Fail("A relation file (X records) can't be split by line name.");
        }
        if (IsEOFRecord(input_.format, line)) {
            // Not copied where it stands: EndFile writes one EOF at the end of the last part.
            input_.hasEOF = true;
            continue;
        }
        if (!TakeLine(line)) {
            return false;
        }
    }
    // Write errors are looked for once in a step, not at each line.
    return !part_ || output_.IsGood() || FailOutput();
}

bool SplitByLineNameProcess::TakeLine(std::string_view line) {
    const std::optional<std::string_view> name = LineNameOf(line);
    // The first line that isn't blank opens a part even without a name; after that, only a changed
    // name does. Names A, none, A, B open parts at the first A and at B.
    const bool beginsPart = part_ ? name && *name != input_.lineName : !IsBlankLine(line);
    if (beginsPart && !BeginPart(name.value_or(""))) {
        return false;
    }
    if (!part_) {
        return true;
    }
    const bool isOnOtherLine =
        input_.format == DataFormat::P111 && IsP111Note(line) && !IsNoteOn(line, input_.lineName);
    // Once a note on another line waits, later lines wait too, which keeps their order. The next
    // data line settles it: if it changed the line name, BeginPart has already shared out the
    // waiting lines, and the rest are written here ahead of it. Beyond MostWaitingLines,
    // everything goes to the part at hand.
    if ((isOnOtherLine || !input_.waiting.empty()) && !IsP111DataLine(line) &&
        input_.waiting.size() < MostWaitingLines) {
        input_.waiting.emplace_back(line);
    } else {
        WriteWaiting();
        part_->WriteLine(line);
    }
    return true;
}

void SplitByLineNameProcess::WriteWaiting(std::optional<std::string_view> upToLine) {
    auto line = input_.waiting.begin();
    // With waiting notes on C, on B and a comment, and B as the line, the note on C goes to the
    // old part while the note on B and the comment stay for the new one. Without a note on B, all
    // are written.
    for (; line != input_.waiting.end() && !(upToLine && IsNoteOn(*line, *upToLine)); ++line) {
        part_->WriteLine(*line);
    }
    input_.waiting.erase(input_.waiting.begin(), line);
}

std::optional<std::string_view> SplitByLineNameProcess::LineNameOf(std::string_view line) {
    if (input_.format == DataFormat::P111) {
        return LineNameOfP111Line(line);
    }
    if (!IsSPSFormat(input_.format)) {
        const P1LineKind kind = KindOfLine(input_.format, line);
        // A position from which the parser can't tell a shot gives no name, so that misplaced text
        // doesn't begin a part.
        return (kind == P1LineKind::OtherLetter || kind == P1LineKind::Position) && input_.parser.TellsShot(line)
                   ? std::optional(LineNameOfLine(line))
                   : std::nullopt;
    }
    // The line name is 16 characters wide in SPS 1.0 and 10 in SPS 2.1.
    const std::string_view name = ColumnText(line, 2, input_.format == DataFormat::SPS10 ? 16 : 10);
    const bool isPoint = line.starts_with('S') || line.starts_with('R');
    return isPoint && !name.empty() ? std::optional(Utils::Trim(name)) : std::nullopt;
}

std::optional<std::string_view> SplitByLineNameProcess::LineNameOfP111Line(std::string_view line) {
    const LineHead head = HeadOfLine(DataFormat::P111, line);
    if (!HasPositions(head.owner) || !head.sp) {
        return std::nullopt;
    }
    const bool beginsShot = !input_.shot || input_.shot->IsEndedBy(head);
    (beginsShot ? input_.shot.emplace() : *input_.shot).Add(head);
    // Further positions of the same shot return nothing, so a shot isn't cut in the middle.
    return beginsShot ? std::optional(head.lineName) : std::nullopt;
}

bool SplitByLineNameProcess::BeginPart(std::string_view lineName) {
    // Must come before CompletePart, while the old part can still take lines. Where no part is
    // open yet, any waiting notes are on this very line, so none is written through the null
    // part_.
    WriteWaiting(lineName);
    if (!CompletePart()) {
        return false;
    }
    input_.lineName = lineName;
    if (!Utils::ForceFolderExists(input_.folder)) {
        return Fail("OUTPUT FILE ERROR\n\nUnable to create the folder " + input_.folder);
    }
    part_ = output_.Begin(NextPartPath());
    if (!part_) {
        return FailOutput();
    }
    if (IsSPSFormat(input_.format)) {
        for (const P1HeaderRecord &line : input_.header) {
            part_->WriteLine(line.text);
        }
        return true;
    }
    const HeaderStamp stamp{.module = input_.format == DataFormat::P111 ? "Split By Line Name" : "SplitByLineName",
                            .outputPath = part_->FileName(),
                            .inputPaths = {Paths()[FileIndex()]},
                            .p111TimeWithColon = IsVersion2(input_.header),
                            .time = startTime_};
    for (const std::string &line : StampedHeader(input_.format, input_.header, stamp)) {
        part_->WriteLine(line);
    }
    return true;
}

std::string SplitByLineNameProcess::NextPartPath() {
    constexpr int LongestName = 60; // characters; the number and the extension need room, too
    const std::string name =
        Utils::MakeValidFileName(Utils::SubText(Utils::ToUtf8(input_.lineName), 0, LongestName), "_");
    // The key is the shortened name, so long names with the same first 60 characters share a
    // counter. With A.0.p190 already on disk, the first part of A becomes A.1.p190 and its next
    // one A.2.p190.
    int &number = input_.nextNumbers[name];
    std::string path;
    do {
        path = Utils::CombinePath(input_.folder, name + '.' + std::to_string(number++) + input_.extension);
    } while (Utils::FileExists(path) || Utils::FolderExists(path));
    return path;
}

bool SplitByLineNameProcess::CompletePart() {
    if (!part_) {
        return true;
    }
    // The path is read and part_ cleared before Keep, so that no pointer to a finished writer is
    // left even when that fails.
    const std::string path = std::exchange(part_, nullptr)->FileName();
    if (!output_.Keep()) {
        return FailOutput();
    }
    input_.completeParts.push_back(path);
    return true;
}

bool SplitByLineNameProcess::EndFile() {
    WriteWaiting();
    if (part_ && input_.hasEOF) {
        part_->WriteLine(FullLine("EOF"));
    }
    if (!CompletePart()) {
        return false;
    }
    outputCounts_[FileIndex()] = static_cast<int>(input_.completeParts.size());
    return true;
}

void SplitByLineNameProcess::DropFile() {
    part_ = nullptr;
    output_.TakeBack();
    std::error_code error;
    // Parts already kept are beyond the reach of TakeBack, so they are removed one by one.
    for (const std::string &path : std::exchange(input_.completeParts, {})) {
        if (!std::filesystem::remove(Utils::NativePath(path), error)) {
            AddError("Unable to remove " + path + ", a part of a file that was not split to its end.");
        }
    }
    // A folder that the user chose stays. The status is taken without following links, so a
    // symbolic link in the folder's place is left alone, too.
    if (const auto folder = Utils::NativePath(input_.folder);
        GetOutputChoice().folder.empty() &&
        std::filesystem::is_directory(std::filesystem::symlink_status(folder, error))) {
        std::filesystem::remove(folder, error); // only an empty one goes
    }
}

} // namespace Domain
