#include "p1/lines/p1_lines.h"

#include "foundation/text/string_utils.h"
#include "p1/p190/p190_lines.h"

#include <algorithm>
#include <limits>
#include <optional>
#include <stdexcept>
#include <utility>

namespace Domain {

namespace {

constexpr std::int64_t BlockSize = 1 << 20;
constexpr std::int64_t EndOfFile = std::numeric_limits<std::int64_t>::max();

/// "REMARKS" begins like the receivers of P1/90.
bool EndsHeader(DataFormat format, P1LineKind kind, std::string_view text) {
    return kind == P1LineKind::Position || kind == P1LineKind::OtherLetter || kind == P1LineKind::EndOfFile ||
           (kind == P1LineKind::Receivers && (format != DataFormat::P190 || ColumnInt(text, 2, 4) != -1));
}

/// All lines before the first position, blank ones too. `recordCount` is the number of those up to `end`.
P1Header ReadUpToData(App::IStreamSource &source, DataFormat format, std::size_t &recordCount) {
    constexpr std::size_t MostBytes = 64 * 1024 * 1024;
    constexpr std::size_t BytesOfOddLine = 512; // a reader may keep messages on each
    P1Header header{.end = source.Position(), .notes = source.Position()};
    std::size_t bytes = 0;
    bool isInNotes = false; // P1/11: they belong to the data unless more of the header follows
    bool isBehind = false;  // P1/90: so do texts of other kinds
    recordCount = 0;
    std::string_view line;
    for (std::int64_t start = header.end; bytes < MostBytes && source.ReadLineView(line); start = source.Position()) {
        const P1LineKind kind = KindOfLine(format, line);
        if (EndsHeader(format, kind, line)) {
            source.Seek(start);
            break;
        }
        const bool isBlank = kind == P1LineKind::Blank;
        const bool isOdd = kind == P1LineKind::Other || kind == P1LineKind::Receivers;
        header.records.push_back({std::string(line), format, {}, static_cast<int>(header.records.size()) + 1});
        bytes += line.size() + (isOdd ? BytesOfOddLine : sizeof(P1HeaderRecord));
        isInNotes = kind == P1LineKind::Note || (isInNotes && (isBlank || line.starts_with('C')));
        isBehind = format == DataFormat::P190 && (isOdd || (isBehind && isBlank));
        if (!isBehind) {
            header.end = source.Position();
            recordCount = header.records.size();
        }
        if (!isInNotes) {
            header.notes = header.end;
            header.recordsBeforeNotes = recordCount;
        }
    }
    header.isWhole = bytes < MostBytes;
    return header;
}

/// Whether the last line of a file lacks a part, as an earlier one shows; nothing when that is of another kind.
std::optional<bool> IsP111LineCut(std::string_view last, std::string_view earlier) {
    if (earlier.substr(0, 2) != last.substr(0, 2) ||
        std::ranges::count(earlier, ',') != std::ranges::count(last, ',')) {
        return {};
    }
    const auto lastField = [](std::string_view text) { return text.substr(text.find_last_of(",;") + 1); };
    return !IsBlankLine(lastField(last)) &&
           Utils::CountDecimalsInText(lastField(earlier)) > Utils::CountDecimalsInText(lastField(last));
}

std::optional<bool> IsP190LineCut(std::string_view last, std::string_view earlier) {
    constexpr std::size_t EndOfTime = 79;
    constexpr std::size_t Width = 80;
    if (earlier.substr(0, 1) != last.substr(0, 1)) {
        return {};
    }
    if (last.size() >= EndOfTime || last.size() >= earlier.size()) {
        return false;
    }
    // Where trailing blanks were cut, a line may well end behind its positions or their depths.
    const std::size_t inGroup = (last.size() - 1) % 26;
    const bool endsWithValue =
        last[0] == 'R' ? inGroup == 0 || inGroup == 22 : last.size() == 46 || last.size() == 64 || last.size() == 70;
    return earlier.size() >= Width || !endsWithValue;
}

} // namespace

P1Header ReadP1Header(App::IStreamSource &source, DataFormat format) {
    std::size_t recordCount = 0;
    P1Header header = ReadUpToData(source, format, recordCount);
    header.endLine = static_cast<int>(recordCount) + 1;
    header.records.resize(recordCount);
    const auto isBlank = [](const P1HeaderRecord &record) { return IsBlankLine(record.text); };
    const auto notes = header.records.begin() + static_cast<std::ptrdiff_t>(header.recordsBeforeNotes);
    header.recordsBeforeNotes -= static_cast<std::size_t>(std::count_if(header.records.begin(), notes, isBlank));
    std::erase_if(header.records, isBlank);
    source.Seek(header.end);
    return header;
}

std::vector<P1HeaderRecord> ReadLinesBeforeData(App::IStreamSource &source, DataFormat format) {
    std::size_t recordCount = 0;
    P1Header header = ReadUpToData(source, format, recordCount);
    return header.isWhole ? std::move(header.records)
                          : throw std::runtime_error("no position in 64 MB: this is no survey file");
}

P1Lines::P1Lines(const std::string &path, DataFormat format)
    : path_(path), format_(format), source_(App::CreateStreamSource(path)), end_(EndOfFile) {
    if (source_) {
        source_->SetStripBOM(); // editors write one
        if (format == DataFormat::P111) {
            source_->SetHasLineBreaks();
        }
    }
}

const P1Header &P1Lines::Header() {
    if (!header_) {
        header_ = std::make_unique<P1Header>();
        if (IsOpen()) {
            source_->Seek(0);
            *header_ = ReadP1Header(*source_, format_);
        }
        position_ = header_->end;
        lineNumber_ = header_->endLine;
    }
    return *header_;
}

bool P1Lines::Next(P1Line &line) {
    line.position = position_;
    if (position_ >= end_ || !source_->ReadLineView(line.text)) {
        isCut_ = isCut_ || (isSelection_ && position_ < end_);
        return false;
    }
    position_ = source_->Position();
    line.number = lineNumber_ > 0 ? lineNumber_++ : -1;
    line.kind = KindOfLine(format_, line.text);
    line.isOpen = position_ - line.position == std::ssize(line.text) && source_->IsEof();
    return true;
}

bool P1Lines::Previous(P1Line &line) {
    if (!source_->ReadPreviousLineView(line.text)) {
        return false;
    }
    position_ = source_->Position();
    lineNumber_ = 0;
    line = {line.text, position_, -1, KindOfLine(format_, line.text)};
    return true;
}

std::string P1Lines::CutOffText() {
    constexpr int MostLines = 1000;
    const int endLine = lineNumber_; // 0 behind a selection
    std::int64_t lastPosition = 0;
    const auto isCutAs = format_ == DataFormat::P111 ? IsP111LineCut : IsP190LineCut;
    P1Line line;
    MoveToEnd();
    bool isCut = false;
    if (Previous(line) && HasPositions(line.kind) && line.position + std::ssize(line.text) == Size()) {
        const std::string last(line.text);
        lastPosition = line.position;
        std::optional<bool> answer;
        for (int i = 0; i < MostLines && !answer && Previous(line); ++i) {
            answer = isCutAs(last, line.text);
        }
        isCut = answer.value_or(false);
    }
    const int lastLine = endLine > 0 || !isCut ? endLine - 1 : LineNumberAt(lastPosition);
    MoveTo(Size(), endLine);
    return isCut ? "The file seems to be cut off within line " + std::to_string(lastLine) + "." : "";
}

void P1Lines::MoveTo(std::int64_t position, int lineNumber) {
    source_->Seek(position);
    position_ = source_->Position();
    lineNumber_ = std::max(lineNumber, 0);
    isSelection_ = false;
    end_ = EndOfFile;
}

void P1Lines::Select(ShotPlace place) {
    isCut_ = isCut_ || !IsOpen() || (position_ != place.begin && !source_->Seek(place.begin));
    position_ = place.begin;
    lineNumber_ = 0;
    isSelection_ = true;
    end_ = isCut_ ? 0 : place.end;
}

bool P1Lines::NextBlock(std::string_view &bytes) {
    if (isCut_ || position_ >= end_) {
        return false;
    }
    if (source_->HasLineBreaks()) {
        const int size = static_cast<int>(std::min(BlockSize, end_ - position_));
        block_.resize(static_cast<std::size_t>(size));
        isCut_ = source_->ReadBytes(block_.data(), size) != size;
        position_ += size;
        if (position_ == end_ && !block_.ends_with('\n')) {
            block_ += block_.ends_with('\r') ? "\n" : "\r\n";
        }
    } else {
        block_.clear();
        for (P1Line line; std::ssize(block_) < BlockSize && Next(line);) {
            block_.append(line.text).append("\r\n");
        }
    }
    bytes = block_;
    return !isCut_;
}

std::string P1Lines::ErrorText() const {
    const std::string reason = source_ ? source_->ErrorText() : std::string();
    return reason.empty() && isCut_ ? path_ + ": the file has lost shots since it was first read" : reason;
}

} // namespace Domain
