#include "p1/edit/file_layout.h"

#include "p1/edit/p111_notes.h"
#include "p1/p111/p111_line_decoder.h"
#include "p1/p190/p190_lines.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace Domain {

namespace {

bool HasPosition(P190LineKind kind) { return kind == P190LineKind::Data || kind == P190LineKind::Receivers; }

/// Nothing for other lines, and for those that name no shot point.
std::optional<ShotNote> NoteOf(std::string_view text) {
    if (IsP111PreplotLine(text)) {
        return ShotNote{.isPreplot = true};
    }
    const std::optional<NamedShots> shots = ShotsOfNote(text);
    return shots ? std::optional(ShotNote{.lowestSP = shots->lowestSP, .highestSP = shots->highestSP}) : std::nullopt;
}

} // namespace

bool IsP111PreplotLine(std::string_view line) { return line.starts_with("N1,") || line.starts_with("H2,0,2,"); }

FileLayout::FileLayout(std::string path, DataFormat format) : path_(std::move(path)), format_(format) {
    const auto source = App::CreateStreamSource(path_);
    source->SetStripBOM();
    if (format_ == DataFormat::P111) {
        source->SetHasLineBreaks();
    }
    ReadHeader(*source);
    FindEnd(*source);
    if (!source->IsOpen() || source->Failed()) {
        error = source->ErrorText();
    }
}

void FileLayout::ReadHeader(App::IStreamSource &source) {
    const bool isP111 = format_ == DataFormat::P111;
    std::size_t count = 0;
    bool isInNotes = false; // which belong to the data unless more of the header follows
    int lineNumber = 0;
    for (std::string_view line; source.ReadLineView(line);) {
        ++lineNumber;
        if (isP111 ? IsP111DataLine(line) : HasPosition(KindOfLine(line))) {
            break;
        }
        const bool isBlank = IsBlankLine(line);
        if (!isBlank && (isP111 || KindOfLine(line) != P190LineKind::EndOfFile)) {
            header.push_back({std::string(line), format_, {}, lineNumber});
        }
        isInNotes = isP111 && (IsP111Note(line) || (isInNotes && (isBlank || line.starts_with('C'))));
        if (!isInNotes) {
            count = header.size();
            data.begin = source.Position();
        }
    }
    header.resize(count);
}

void FileLayout::FindEnd(App::IStreamSource &source) {
    data.end = source.Size();
    if (format_ == DataFormat::P111) {
        return;
    }
    source.Seek(data.end);
    for (std::string_view line; source.ReadPreviousLineView(line) && !HasPosition(KindOfLine(line));) {
        if (KindOfLine(line) == P190LineKind::EndOfFile) {
            data.end = source.Position();
        }
    }
}

void FileLayout::FindNotes() {
    if (format_ != DataFormat::P111) {
        return;
    }
    ShotLines lines(path_);
    lines.Select(data);
    std::optional<int> lastSP;
    std::size_t placed = 0; // the notes behind these have no position line behind them yet
    std::int64_t begin = data.begin;
    for (std::string_view line; lines.Next(line); begin = lines.Position()) {
        if (IsP111DataLine(line)) {
            const std::optional<int> sp = ShotPointOfP111Line(line);
            for (; placed < notes.size(); ++placed) {
                if (sp && notes[placed].SpeaksOf(*sp) && !(lastSP && notes[placed].SpeaksOf(*lastSP))) {
                    earlierBegins_.emplace(begin, notes[placed].place.begin);
                }
            }
            lastSP = sp ? sp : lastSP;
        } else if (const std::optional<ShotNote> note = NoteOf(line)) {
            notes.emplace_back(*note).place = {begin, lines.Position()};
        }
    }
    if (lines.Failed()) {
        error = lines.ErrorText();
    }
}

std::int64_t FileLayout::BeginOfShot(std::int64_t position) const {
    const auto earlier = earlierBegins_.find(position);
    return earlier == earlierBegins_.end() ? position : earlier->second;
}

} // namespace Domain
