/*
 * Hands out lines, 80-character records or bytes from blocks of a file that carry the offsets of
 * their line feeds. While `nextFeed_` and `lastFeed_` differ, `ReadLineView` cuts lines straight
 * out of the current block; `ReadLineOfNextBlock` prepares the next feeds and joins a line that
 * crosses a block's end in `text_`. Seeking, counting, searching and verifying empty the range of
 * feeds with `MoveTo`, because only the last two blocks stay in memory and a pointer into an older
 * one would go stale. A failure looks like the end of the data to a reader, and `Failed` and
 * `ErrorText` tell the two apart.
 */
#include "foundation/streams/stream_source.h"

#include "foundation/files/safe_file.h"
#include "foundation/streams/stream_blocks.h"
#include "foundation/text/string_utils.h"

#include <algorithm>
#include <cstring>
#include <limits>

namespace App {

namespace {

constexpr std::int64_t LongestLine = 64 * 1024 * 1024;
/// Without a line feed in so many bytes a file consists of records.
constexpr std::int64_t LineFeedProbe = 1000;
constexpr int RecordLength = 80;

std::string_view StripBOM(std::string_view line) {
    if (line.starts_with("\xEF\xBB\xBF")) {
        line.remove_prefix(3);
    }
    if (line.starts_with("\xFE\xFF") || line.starts_with("\xFF\xFE")) {
        line.remove_prefix(2);
    }
    return line;
}

} // namespace

/// The one stream source: lines, records and bytes over the blocks of a file or zip member.
class StreamSource final : public IStreamSource {
  public:
    StreamSource(const std::string &path, std::unique_ptr<IStreamFilter> filter);

    bool IsOpen() const override { return blocks_.Filter().IsOpen(); }
    bool VerifyMore() override;
    bool Failed() const override { return HasEndedEarly() || blocks_.Filter().HasChanged(); }
    std::string ErrorText() const override;

    std::int64_t Size() const override { return blocks_.Filter().Size(); }
    std::int64_t Position() const override { return position_; }
    bool Seek(std::int64_t position) override;
    bool IsValidPosition(std::int64_t position) const override { return position >= 0 && position <= Size(); }
    bool IsEof() const override { return position_ >= blocks_.End(); }

    bool ReadLineView(std::string_view &line) override;
    bool ReadPreviousLineView(std::string_view &line) override;
    std::string ReadLine() override;
    std::string ReadChars(int count) override;
    int ReadBytes(void *destination, int count) override;

    int CountLines(std::int64_t from, std::int64_t to) override;
    int CountLinesTo(std::int64_t position) override { return CountLines(0, position); }
    int LineNumberAt(std::int64_t position) override;
    std::int64_t FindPreviousLineFeed(std::int64_t position) override;
    std::int64_t LineStartAt(std::int64_t position) override;

    int LinesRead() const override { return linesRead_; }
    bool HasLineBreaks() const override { return hasLineBreaks_; }
    void SetHasLineBreaks() override { hasLineBreaks_ = true; }
    void SetStripBOM() override { stripBOM_ = true; }
    DateTime FileDateTime() const override { return blocks_.Filter().FileDateTime(); }
    void KeepChecksum() override { blocks_.KeepChecksum(); }
    std::optional<std::uint32_t> Checksum() const override { return blocks_.Checksum(); }
    bool SaveAs(const std::string &fileName) override;

  private:
    bool HasEndedEarly() const { return !blocks_.ErrorText().empty(); }
    void MoveTo(std::int64_t position);
    void PrepareLines(const StreamBlock &block);
    bool ReadLineOfNextBlock(std::string_view &line);
    bool ReadPreviousRecord(std::string_view &line);
    /// Puts a line that no single block has into `text_`. Where that fails, the reading ends.
    bool Collect(std::int64_t from, std::int64_t to);
    /// Returns the number of bytes that could be read.
    std::int64_t Copy(std::int64_t from, std::int64_t to, char *destination);
    /// 0 at the end.
    char ByteAt(std::int64_t position);
    /// A line as it is handed out; a complete one is one that a line feed has ended.
    std::string_view FinishLine(std::string_view line, bool complete = true) const {
        // A CR belongs to the line end only in front of a line feed: "ab" CR LF gives "ab", while
        // a last line "ab" CR without a line feed keeps its CR.
        if (complete && line.ends_with('\r')) {
            line.remove_suffix(1);
        }
        return stripBOM_ ? StripBOM(line) : line;
    }

    std::string path_;
    StreamBlocks blocks_;
    std::int64_t position_ = 0;
    int linesRead_ = 0;
    bool hasLineBreaks_ = false;
    bool stripBOM_ = false;
    int recordStep_ = RecordLength; ///< from one record to the next in a file without line feeds

    // The lines of the current block that come next. Empty after any movement but that from line to line.
    const StreamBlock *block_ = nullptr;
    const std::uint32_t *nextFeed_ = nullptr;
    const std::uint32_t *lastFeed_ = nullptr;

    std::string text_; ///< holds a line that no single block has
};

StreamSource::StreamSource(const std::string &path, std::unique_ptr<IStreamFilter> filter)
    : path_(path), blocks_(std::move(filter)) {
    if (const auto *first = blocks_.At(0)) {
        hasLineBreaks_ = first->feedCount > 0 && first->feeds[0] < LineFeedProbe;
        // A CR LF here would have put a line feed at offset 81, below the probe's limit, so this
        // CR stands alone and records lie 81 bytes apart.
        if (!hasLineBreaks_ && ByteAt(RecordLength) == '\r') {
            recordStep_ = RecordLength + 1;
        }
    }
}

std::string StreamSource::ErrorText() const {
    // The change comes first: it explains whatever else went wrong.
    if (blocks_.Filter().HasChanged()) {
        return path_ + ": the file was changed while it was read; try again when nothing writes to it any more";
    }
    return HasEndedEarly() ? path_ + ": " + blocks_.ErrorText() : std::string();
}

bool StreamSource::VerifyMore() {
    const bool hasMore = blocks_.VerifyMore();
    MoveTo(position_);
    return hasMore;
}

bool StreamSource::Seek(std::int64_t position) {
    if (!IsValidPosition(position)) {
        return false;
    }
    MoveTo(position);
    if (position == 0) {
        linesRead_ = 0;
    }
    return true;
}

void StreamSource::MoveTo(std::int64_t position) {
    position_ = position;
    nextFeed_ = nullptr;
    lastFeed_ = nullptr;
}

void StreamSource::PrepareLines(const StreamBlock &block) {
    block_ = &block;
    nextFeed_ = block.FindFeed(position_);
    lastFeed_ = block.FeedsEnd();
}

bool StreamSource::ReadLineView(std::string_view &line) {
    // Also true after `MoveTo`, when both are null, so `block_` is never used without feeds
    // prepared for it.
    if (nextFeed_ == lastFeed_) {
        return ReadLineOfNextBlock(line);
    }
    // In a block that starts at 1048576, position 1048580 and a feed at offset 10 give 6 bytes
    // from offset 4, and the next line starts at 1048587.
    const auto start = position_ - block_->start;
    const std::int64_t end = *nextFeed_++;
    line = FinishLine({block_->bytes + start, static_cast<std::size_t>(end - start)});
    position_ = block_->start + end + 1;
    ++linesRead_;
    return true;
}

bool StreamSource::ReadLineOfNextBlock(std::string_view &line) {
    const auto *block = IsEof() ? nullptr : blocks_.At(position_);
    if (!block) {
        return false;
    }
    if (!hasLineBreaks_) {
        text_ = ReadChars(RecordLength);
        line = text_;
        linesRead_ += line.empty() ? 0 : 1;
        return !line.empty();
    }
    PrepareLines(*block);
    if (nextFeed_ != lastFeed_) {
        return ReadLineView(line);
    }

    // The line goes on in the next block, seldom in more than that.
    auto end = block->End();
    // Stops at the block with the first line feed, at the end of the data, or once the line is too
    // long, which `Collect` then refuses. `end` is taken from each block before `At` is asked for
    // the next.
    while ((block = blocks_.At(end)) && block->feedCount == 0 && end - position_ <= LongestLine) {
        end = block->End();
    }
    const bool complete = block && block->feedCount > 0;
    if (!complete && HasEndedEarly()) {
        MoveTo(end);
        return false; // what is there of the line looks like a whole one
    }
    // `end` becomes the place of the line feed. Without one it is the end of the data, and what is
    // left is the last line, unless it is too long.
    end += complete ? block->feeds[0] : 0;
    if (!Collect(position_, end)) {
        return false;
    }
    line = FinishLine(text_, complete);
    MoveTo(complete ? end + 1 : end);
    ++linesRead_;
    return true;
}

bool StreamSource::Collect(std::int64_t from, std::int64_t to) {
    // Tested before the resize, so that a binary file without line feeds doesn't claim its whole
    // size in memory.
    if (to - from > LongestLine) {
        blocks_.GiveUp(position_, "a line is longer than 64 MB: this is no text file");
        return false;
    }
    text_.resize(static_cast<std::size_t>(to - from));
    if (Copy(from, to, text_.data()) < to - from) {
        // The reason stays the same, but the end of the data moves to `position_`, where the
        // reader stands, so that `IsEof` becomes true.
        blocks_.GiveUp(position_, blocks_.ErrorText());
        return false;
    }
    return true;
}

// Looks for the line feed before the line's own one and takes what lies between, as a view into
// one block or, across blocks, as a copy in `text_`. `linesRead_` stays as it is.
bool StreamSource::ReadPreviousLineView(std::string_view &line) {
    MoveTo(position_);
    if (position_ == 0 || !blocks_.At(position_ - 1)) {
        return false;
    }
    if (!hasLineBreaks_) {
        return ReadPreviousRecord(line);
    }
    // Without a line feed in front, the position lies inside a line or after a last line that has
    // no end. The part of the line before it is handed out, and a CR there is kept.
    const bool complete = ByteAt(position_ - 1) == '\n';
    const auto end = complete ? position_ - 1 : position_;
    // The search goes back one byte more than the longest line, to find the feed before a line of
    // exactly 64 MB. None gives -1, hence a start of 0: either the first line, or a stretch that
    // `Collect` finds too long.
    const auto start = blocks_.FindFeedBefore(end, std::max<std::int64_t>(0, end - LongestLine - 1)) + 1;
    const auto *block = blocks_.At(start);
    if (block && end <= block->End()) {
        line = block->View(start, end);
    } else if (Collect(start, end)) {
        line = text_;
    } else {
        return false;
    }
    line = FinishLine(line, complete);
    MoveTo(start);
    return true;
}

bool StreamSource::ReadPreviousRecord(std::string_view &line) {
    auto end = position_;
    if (ByteAt(end - 1) == '\n') {
        end -= ByteAt(end - 2) == '\r' ? 2 : 1;
    }
    // Records are counted from the last line feed; where there is none far and wide, from the start of the file.
    const auto first = blocks_.FindFeedBefore(end, std::max<std::int64_t>(0, end - StreamBlock::Size)) + 1;
    // Finds the last record start below `end`: with `first` 0 and a step of 80, an `end` of 240
    // gives 239 / 80 * 80 = 160. Without the -1 it would give 240 again, and the walk backwards
    // would stand still.
    const auto start = first + std::max<std::int64_t>(0, end - first - 1) / recordStep_ * recordStep_;
    MoveTo(start);
    text_ = ReadChars(RecordLength);
    MoveTo(start);
    line = text_;
    return !line.empty();
}

std::string StreamSource::ReadLine() {
    std::string_view line;
    if (!ReadLineView(line)) {
        ++linesRead_;
        return {};
    }
    return std::string(line);
}

// Gathers bytes until the width is full or a line feed comes, then skips one line end and pads
// with blanks. A line feed at once gives a record of blanks, so for a positive `count` an empty
// result means that no record is left or the reading has failed.
std::string StreamSource::ReadChars(int count) {
    std::string record;
    const auto width = static_cast<std::size_t>(std::max(0, count));
    auto next = position_;
    bool ended = false;
    while (!ended && record.size() < width) {
        const auto *block = blocks_.At(next);
        if (!block) {
            break;
        }
        const auto most = next + static_cast<std::int64_t>(width - record.size());
        const auto *feed = block->FindFeed(next);
        ended = feed != block->FeedsEnd() && block->start + *feed < most;
        const auto part = block->View(next, ended ? block->start + *feed : most);
        record.append(part);
        next += static_cast<std::int64_t>(part.size());
    }
    // A short last record is padded like the others, but after a failure it would pass for a whole
    // one and is dropped.
    const bool cutOff = !ended && record.size() < width;
    if (cutOff && (record.empty() || HasEndedEarly())) {
        MoveTo(next);
        return {};
    }
    if (ByteAt(next) == '\r') {
        next += ByteAt(next + 1) == '\n' ? 2 : 1;
    } else if (ByteAt(next) == '\n') {
        ++next;
    }
    MoveTo(next);
    // The bytes before a line feed may include its CR: "abc" CR LF leaves "abc" CR here. Two CRs
    // at most are taken away; further ones count as data.
    for (int lineEnd = 0; lineEnd < 2 && record.ends_with('\r'); ++lineEnd) {
        record.pop_back();
    }
    if (stripBOM_) {
        record = StripBOM(record);
    }
    record.resize(width, ' ');
    return record;
}

int StreamSource::ReadBytes(void *destination, int count) {
    if (!destination || count <= 0) {
        return 0;
    }
    const auto copied = Copy(position_, position_ + count, static_cast<char *>(destination));
    MoveTo(position_ + copied);
    return static_cast<int>(copied);
}

std::int64_t StreamSource::Copy(std::int64_t from, std::int64_t to, char *destination) {
    auto next = from;
    while (next < to) {
        const auto *block = blocks_.At(next);
        if (!block) {
            break;
        }
        const auto part = block->View(next, to);
        std::memcpy(destination + (next - from), part.data(), part.size());
        next += static_cast<std::int64_t>(part.size());
    }
    return next - from;
}

char StreamSource::ByteAt(std::int64_t position) {
    const auto *block = blocks_.At(position);
    return block ? block->View(position, position + 1).front() : '\0';
}

int StreamSource::CountLines(std::int64_t from, std::int64_t to) {
    if (!IsValidPosition(from) || !IsValidPosition(to) || to < from || from == Size()) {
        return -1;
    }
    const auto count = blocks_.CountFeeds(from, to);
    MoveTo(position_);
    // A count of -1 passes through; large ones are cut to what an `int` holds.
    return static_cast<int>(std::min<std::int64_t>(count, std::numeric_limits<int>::max()));
}

int StreamSource::LineNumberAt(std::int64_t position) {
    if (!hasLineBreaks_) {
        // With a step of 81, positions 81 to 161 give 2.
        return IsValidPosition(position) ? static_cast<int>(position / recordStep_) + 1 : 0;
    }
    return CountLinesTo(position) + 1;
}

std::int64_t StreamSource::FindPreviousLineFeed(std::int64_t position) {
    if (position < 0 || position >= Size()) {
        return -1;
    }
    const auto found = blocks_.FindFeedBefore(position);
    MoveTo(position_);
    return found;
}

std::int64_t StreamSource::LineStartAt(std::int64_t position) {
    const auto feed = FindPreviousLineFeed(position);
    return feed < 0 ? -1 : feed + 1;
}

bool StreamSource::SaveAs(const std::string &fileName) {
    SafeFile file(fileName);
    Seek(0);
    std::string_view line;
    while (ReadLineView(line)) {
        if (!file.Write(line) || !file.Write("\r\n")) {
            return false;
        }
    }
    // Both reading and verifying can fail, so `Failed` is asked only after the last piece, and the
    // target is committed only if it says no.
    while (VerifyMore()) {
    }
    return !Failed() && file.Commit();
}

std::unique_ptr<IStreamSource> CreateStreamSource(const std::string &path) {
    if (path.empty()) {
        return nullptr;
    }
    return std::make_unique<StreamSource>(path, CreateStreamFilter(path));
}

} // namespace App
