#pragma once

#include "foundation/streams/stream_filter.h"

#include <algorithm>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace App {

/// A part of a stream with the places of its line feeds. Finding them all at once is faster than a search per line, and
/// makes counting lines and stepping back cheap.
struct StreamBlock {
    static constexpr std::int64_t Size = 1024 * 1024;

    std::int64_t start = 0;
    std::int64_t length = 0;
    char *bytes = nullptr;          ///< owned by `StreamBlocks`
    std::uint32_t *feeds = nullptr; ///< owned by `StreamBlocks`; offsets in the block, ascending
    std::uint32_t feedCount = 0;

    std::int64_t End() const { return start + length; }
    bool Holds(std::int64_t position) const { return position >= start && position < End(); }
    /// What the block has of a range of the stream that begins in it.
    std::string_view View(std::int64_t from, std::int64_t to) const {
        return {bytes + (from - start), static_cast<std::size_t>(std::min(to, End()) - from)};
    }
    const std::uint32_t *FeedsBegin() const { return feeds; }
    const std::uint32_t *FeedsEnd() const { return feeds + feedCount; }
    /// The first line feed at or after a position.
    const std::uint32_t *FindFeed(std::int64_t position) const {
        return std::lower_bound(FeedsBegin(), FeedsEnd(), static_cast<std::uint32_t>(position - start));
    }
};

/// Cuts a stream into blocks at multiples of their size and keeps the last two, so that a step back over a block's
/// start costs nothing. Remembers the number of line feeds of every block seen, and its checksum when asked to.
class StreamBlocks {
  public:
    explicit StreamBlocks(std::unique_ptr<IStreamFilter> filter);

    const IStreamFilter &Filter() const { return *filter_; }
    /// Where the data end: the size, or the place of the first failure.
    std::int64_t End() const { return end_; }
    /// Why the stream ended early; empty when it didn't.
    const std::string &ErrorText() const { return error_; }
    /// From now on the data end at a position, for a reason.
    void GiveUp(std::int64_t position, const std::string &reason);
    /// Has the filter verify one more piece, or reads a block that the checksum lacks. False when none is left or the
    /// stream has failed.
    bool VerifyMore();
    void KeepChecksum();
    std::optional<std::uint32_t> Checksum() const;

    /// The block that holds a position; null at the end. Good until the next but one call.
    const StreamBlock *At(std::int64_t position) {
        return blocks_[latest_].Holds(position) ? &blocks_[latest_] : FindOrLoad(position);
    }
    /// Line feeds in a range; -1 when it can't be read.
    std::int64_t CountFeeds(std::int64_t from, std::int64_t to);
    /// The last line feed before a position, but not before `lowest`; -1 when there is none.
    std::int64_t FindFeedBefore(std::int64_t position, std::int64_t lowest = 0);

  private:
    const StreamBlock *FindOrLoad(std::int64_t position);
    void AddToChecksum(const StreamBlock &block);
    /// -1 when the block hasn't been seen yet.
    int KnownFeedCount(std::int64_t blockStart) const;

    std::unique_ptr<IStreamFilter> filter_;
    std::int64_t end_;
    std::string error_;
    std::unique_ptr<char[]> bytes_;
    std::unique_ptr<std::uint32_t[]> feeds_;
    StreamBlock blocks_[2];
    int latest_ = 1; ///< the next block to load goes to the other place, the only one of a small file
    std::vector<int> feedCounts_;
    std::vector<std::optional<std::uint32_t>> checksums_; ///< of each block; empty unless they are kept
    std::size_t firstUnseen_ = 0;                         ///< all blocks before it have theirs
};

} // namespace App
