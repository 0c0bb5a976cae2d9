#include "p1/edit/file_layout.h"

#include "p1/edit/p111_notes.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace Domain {

namespace {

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

FileLayout::FileLayout(const std::string &path, DataFormat format) : format_(format), lines_(path, format) {
    if (lines_.IsOpen()) {
        const P1Header &all = lines_.Header();
        header.assign(all.records.begin(), all.records.begin() + static_cast<std::ptrdiff_t>(all.recordsBeforeNotes));
        data = {all.notes, lines_.Size()};
        FindEnd();
    }
    error = lines_.ErrorText();
}

void FileLayout::FindEnd() {
    if (format_ == DataFormat::P111) {
        return;
    }
    lines_.MoveToEnd();
    for (P1Line line; lines_.Previous(line) && !HasPositions(line.kind);) {
        if (line.kind == P1LineKind::EndOfFile) {
            data.end = line.position;
        }
    }
}

void FileLayout::FindNotes() {
    if (format_ != DataFormat::P111) {
        return;
    }
    std::optional<int> lastSP;
    std::size_t placed = 0; // the notes behind these have no position line behind them yet
    lines_.Select(data);
    for (P1Line line; lines_.Next(line);) {
        if (HasPositions(line.kind)) {
            const std::optional<int> sp = HeadOfP111Line(line.text).sp;
            for (; placed < notes.size(); ++placed) {
                if (sp && notes[placed].SpeaksOf(*sp) && !(lastSP && notes[placed].SpeaksOf(*lastSP))) {
                    earlierBegins_.emplace(line.position, notes[placed].place.begin);
                }
            }
            lastSP = sp ? sp : lastSP;
        } else if (const std::optional<ShotNote> note = NoteOf(line.text)) {
            notes.emplace_back(*note).place = {line.position, lines_.Position()};
        }
    }
    error = lines_.ErrorText();
}

std::int64_t FileLayout::BeginOfShot(std::int64_t position) const {
    const auto earlier = earlierBegins_.find(position);
    return earlier == earlierBegins_.end() ? position : earlier->second;
}

} // namespace Domain
