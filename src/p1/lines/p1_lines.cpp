/*
 * Reads a survey file line by line, first its header and then the data behind it, a chosen range
 * of bytes, or backwards from a place. `P1Lines` keeps its own copy of the source's position and a
 * line count, which each move has to bring up to date together. Moving to a bare position or
 * walking back gives up the count, and selecting a range does too. A range that can't be read in
 * full sets `isCut_`, which stays set and makes the whole input fail.
 */
#include "p1/lines/p1_lines.h"

#include "foundation/text/string_utils.h"
#include "p1/edit/p111_line.h"
#include "p1/p190/p190_lines.h"

#include <algorithm>
#include <limits>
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
    // `start` is where the line just read begins, so that the source can go back to it when it
    // turns out to be data.
    for (std::int64_t start = header.end; bytes < MostBytes && source.ReadLineView(line); start = source.Position()) {
        const P1LineKind kind = KindOfLine(format, line);
        if (EndsHeader(format, kind, line)) {
            source.Seek(start);
            break;
        }
        const bool isBlank = kind == P1LineKind::Blank;
        const bool isOdd = kind == P1LineKind::Other || kind == P1LineKind::Receivers;
        // Numbered with blank lines counted, so that the numbers still hold after `ReadP1Header`
        // has removed those.
        header.records.push_back({std::string(line), format, {}, static_cast<int>(header.records.size()) + 1});
        bytes += line.size() + (isOdd ? BytesOfOddLine : sizeof(P1HeaderRecord));
        isInNotes = kind == P1LineKind::Note || (isInNotes && (isBlank || line.starts_with('C')));
        // Such texts are held back until a further header line proves that they stand within the
        // header. With two header lines, an odd text, a blank line and a header line,
        // `recordCount` stays 2 and then jumps to 5. If a position comes instead of the last one,
        // it stays 2 and the data begin at the odd text.
        isBehind = format == DataFormat::P190 && (isOdd || (isBehind && isBlank));
        if (!isBehind) {
            header.end = source.Position();
            recordCount = header.records.size();
        }
        // Outside notes both marks move along with the end. Within them they stand still at the
        // first note, until another header line shows that the notes were not the last of the
        // header.
        if (!isInNotes) {
            header.notes = header.end;
            header.recordsBeforeNotes = recordCount;
        }
    }
    // A file that ends below the limit without a position counts as whole too, so a header without
    // data is accepted.
    header.isWhole = bytes < MostBytes;
    return header;
}

/// The last line of a file without the blanks that its source adds to an 80-character record that was cut off.
/// Positions lose nothing with their last column.
std::string_view WithoutFilling(std::string_view text, std::int64_t size) {
    // `size` is what the line takes up in the file. A position cut after 60 bytes comes padded to
    // 80 characters and is taken back to 60.
    constexpr std::int64_t EndOfPosition = 79;
    return size >= EndOfPosition && !text.starts_with('R') ? text : text.substr(0, static_cast<std::size_t>(size));
}

/// Whether a file's last line, as far as it goes, tells of the same objects as another, as those of different shots do.
bool AreAlike(DataFormat format, std::string_view last, std::string_view other) {
    if (format != DataFormat::P111) {
        const std::size_t size = last.starts_with('R') ? 5 : 1; // with the number of the first receiver
        return other.starts_with(last.substr(0, size));
    }
    constexpr int RecordObjectTypeAndReceiver[] = {1, 9, 11, 12};
    return std::ranges::all_of(RecordObjectTypeAndReceiver,
                               [&](int field) { return TrimmedField(last, field) == TrimmedField(other, field); });
}

/// Whether a file's last line ends earlier than another one, blanks at the end aside. A number with fewer decimals is
/// no shorter where the file leaves out zeros, as the first coordinates show.
bool IsShorter(DataFormat format, std::string_view last, std::string_view other) {
    if (format != DataFormat::P111) {
        return last.size() < other.find_last_not_of(' ') + 1;
    }
    constexpr int FirstCoordinate = 13;
    const auto lastNumber = [](std::string_view text) { return text.substr(text.find_last_of(",;") + 1); };
    const auto moreDecimals = [](std::string_view a, std::string_view b) {
        return Utils::CountDecimalsInText(a) - Utils::CountDecimalsInText(b);
    };
    // With as many fields, the last number decides: 12.3 against 12.45 is shorter if the first
    // coordinates have equally many decimals. If those differ as well, the file drops zeros and
    // nothing is proved. An empty last field proves nothing either.
    const auto moreFields = std::ranges::count(other, ',') - std::ranges::count(last, ',');
    return moreFields > 0 ||
           (moreFields == 0 && !IsBlankLine(lastNumber(last)) &&
            moreDecimals(lastNumber(other), lastNumber(last)) > 0 &&
            moreDecimals(TrimmedField(other, FirstCoordinate), TrimmedField(last, FirstCoordinate)) == 0);
}

} // namespace

P1Header ReadP1Header(App::IStreamSource &source, DataFormat format) {
    std::size_t recordCount = 0;
    P1Header header = ReadUpToData(source, format, recordCount);
    header.endLine = static_cast<int>(recordCount) + 1;
    header.records.resize(recordCount);
    const auto isBlank = [](const P1HeaderRecord &record) { return IsBlankLine(record.text); };
    const auto notes = header.records.begin() + static_cast<std::ptrdiff_t>(header.recordsBeforeNotes);
    // Blank records ahead of the notes are counted before they are erased, or the index would
    // point too far back in the shortened list. `endLine` was set earlier for the same reason: 40
    // lines with 3 blank ones give 41, but 37 records.
    header.recordsBeforeNotes -= static_cast<std::size_t>(std::count_if(header.records.begin(), notes, isBlank));
    std::erase_if(header.records, isBlank);
    // The source stands at the first position, which may lie behind texts that were held back.
    // These belong to the data and have to be read again.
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
    const std::int64_t size = position_ - line.position;
    // A line end makes `size` larger than the text. Records of 80 bytes without line ends pass
    // this test throughout the file, so the end of the file is asked for as well.
    line.isOpen = size <= std::ssize(line.text) && source_->IsEof();
    if (line.isOpen) {
        line.text = WithoutFilling(line.text, size);
    }
    line.number = lineNumber_ > 0 ? lineNumber_++ : -1;
    line.kind = KindOfLine(format_, line.text);
    return true;
}

bool P1Lines::Previous(P1Line &line) {
    const std::int64_t end = position_;
    if (!source_->ReadPreviousLineView(line.text)) {
        return false;
    }
    position_ = source_->Position();
    if (end == Size()) {
        line.text = WithoutFilling(line.text, end - position_);
    }
    // The count runs forwards only; 0 makes `Next` give -1 until `MoveTo` sets a number again.
    lineNumber_ = 0;
    line = {line.text, position_, -1, KindOfLine(format_, line.text)};
    return true;
}

bool P1Lines::IsCutOff(std::string_view last) {
    constexpr std::int64_t FarBack = 16 << 20;
    constexpr int EnoughLines = 50;
    if (format_ == DataFormat::P111) {
        P111Line fields;
        fields.Assign(last);
        if (IsBroken(fields)) {
            return true;
        }
    }
    // One similar line that is no longer than the last shows that the last may be whole, and ends
    // the search. Otherwise up to 50 longer ones within 16 MB are the evidence; without any
    // similar line nothing is claimed.
    int longerLines = 0;
    for (P1Line line; longerLines < EnoughLines && Size() - position_ < FarBack && Previous(line);) {
        if (AreAlike(format_, last, line.text)) {
            if (!IsShorter(format_, last, line.text)) {
                return false;
            }
            ++longerLines;
        }
    }
    return longerLines > 0;
}

std::string P1Lines::CutOffText() {
    const int endLine = lineNumber_;
    std::string text;
    MoveToEnd();
    // The text is copied because `IsCutOff` walks back through earlier lines, and `line.text` is
    // good only until the next one is read.
    if (P1Line line; Previous(line) && HasPositions(line.kind) && line.position + std::ssize(line.text) == Size() &&
                     IsCutOff(std::string(line.text))) {
        const int number = endLine > 0 ? endLine - 1 : LineNumberAt(line.position); // a selection counts no lines
        text = "The file seems to be cut off within line " + std::to_string(number) + ".";
    }
    MoveTo(Size(), endLine);
    return text;
}

bool P1Lines::FollowLaterHeader(const P1Line &line, std::vector<P1HeaderRecord> &header) const {
    if (line.kind == P1LineKind::Header && !line.text.starts_with('C')) {
        header.push_back({std::string(line.text), format_, {}, line.number});
    }
    // Nothing is remembered here: the caller has to empty `header` after a true result, or the
    // next position gives true again.
    return !header.empty() && HasPositions(line.kind) && EndsHeader(format_, line.kind, line.text);
}

void P1Lines::MoveTo(std::int64_t position, int lineNumber) {
    source_->Seek(position);
    position_ = source_->Position();
    lineNumber_ = std::max(lineNumber, 0);
    isSelection_ = false;
    end_ = EndOfFile;
}

void P1Lines::Select(ShotPlace place) {
    // Shots that follow each other need no seek. This relies on `position_` being where the source
    // stands.
    isCut_ = isCut_ || !IsOpen() || (position_ != place.begin && !source_->Seek(place.begin));
    position_ = place.begin;
    lineNumber_ = 0;
    isSelection_ = true;
    // An end of 0 makes `Next` and `NextBlock` stop before they touch the source, which may be
    // null here.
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
        // Blocks may end in mid-line, so a missing line end is added only where the selection
        // ends. A lone CR there gets just its LF.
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
