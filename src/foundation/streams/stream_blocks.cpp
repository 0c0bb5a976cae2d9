/*
 * Serves a filter's bytes through at most two cached blocks and indexes the line feeds of each
 * block as it is loaded. `FindOrLoad` does the loading: it fills the older block, notes its feed
 * count and, once `KeepChecksum` has been called, its CRC. Counts and checksums outlast the
 * blocks, so later searches can pass over known blocks and `Checksum` can join the parts without
 * reading again. A short read lowers `end_` and sets the error.
 */
#include "foundation/streams/stream_blocks.h"

#include <bit>
#include <cstring>

#include <zlib.h>

#ifdef __SSE2__
#include <emmintrin.h>
#endif

namespace App {

namespace {

// Writes the offsets in ascending order and returns how many there are. `feeds` needs room for
// `length` entries, since the room isn't tested.
std::uint32_t FindAllFeeds(const char *bytes, std::uint32_t length, std::uint32_t *feeds) {
    std::uint32_t count = 0;
    std::uint32_t offset = 0;
#ifdef __SSE2__
    const auto feed = _mm_set1_epi8('\n');
    for (; offset + 64 <= length; offset += 64) {
        std::uint64_t found = 0; // a bit for each of 64 bytes
        for (int part = 0; part < 4; ++part) {
            const auto *sixteen = reinterpret_cast<const __m128i *>(bytes + offset + 16 * part);
            const auto equal = _mm_movemask_epi8(_mm_cmpeq_epi8(_mm_loadu_si128(sixteen), feed));
            found |= static_cast<std::uint64_t>(equal) << (16 * part);
        }
        // Each round clears the lowest set bit: with offset 64 and bits 3 and 10 set, it stores 67
        // and then 74.
        for (; found != 0; found &= found - 1) {
            feeds[count++] = offset + static_cast<std::uint32_t>(std::countr_zero(found));
        }
    }
#endif
    // Takes the tail of fewer than 64 bytes, or the whole block without SSE2.
    while (const void *found = std::memchr(bytes + offset, '\n', length - offset)) {
        feeds[count++] = static_cast<std::uint32_t>(static_cast<const char *>(found) - bytes);
        offset = feeds[count - 1] + 1;
    }
    return count;
}

} // namespace

StreamBlocks::StreamBlocks(std::unique_ptr<IStreamFilter> filter)
    : filter_(std::move(filter)), end_(filter_->Size()), error_(filter_->ErrorText()) {
    // Few allocations, and small ones for small files: programs open thousands of them.
    const auto room = static_cast<std::size_t>(std::clamp<std::int64_t>(end_, 0, StreamBlock::Size));
    const std::size_t count = end_ > StreamBlock::Size ? 2 : 1;
    bytes_ = std::make_unique_for_overwrite<char[]>(count * room);
    feeds_ = std::make_unique_for_overwrite<std::uint32_t[]>(count * room);
    for (std::size_t i = 0; i < count; ++i) {
        blocks_[i].bytes = bytes_.get() + i * room;
        blocks_[i].feeds = feeds_.get() + i * room;
    }
}

// The end only ever moves down, and the first reason is the one that stays.
void StreamBlocks::GiveUp(std::int64_t position, const std::string &reason) {
    end_ = std::min(end_, position);
    if (error_.empty()) {
        error_ = reason;
    }
}

bool StreamBlocks::VerifyMore() {
    const auto hasMore = [this] { return !filter_->IsVerified() || firstUnseen_ < checksums_.size(); };
    if (error_.empty() && hasMore()) {
        // The filter's own check goes first, a piece per call; after that each call loads one
        // block that still has no checksum.
        if (filter_->IsVerified()) {
            FindOrLoad(static_cast<std::int64_t>(firstUnseen_) * StreamBlock::Size);
        } else if (!filter_->VerifyNextPiece()) {
            GiveUp(end_, filter_->ErrorText());
        }
    }
    return error_.empty() && hasMore();
}

void StreamBlocks::KeepChecksum() {
    if (!filter_->Checksum() && checksums_.empty() && end_ > 0) {
        checksums_.resize(static_cast<std::size_t>((end_ - 1) / StreamBlock::Size) + 1);
        // Blocks in memory may be served without another load, so they are added here; those
        // already replaced are left to `VerifyMore`.
        for (const StreamBlock &block : blocks_) {
            AddToChecksum(block);
        }
    }
}

void StreamBlocks::AddToChecksum(const StreamBlock &block) {
    const auto index = static_cast<std::size_t>(block.start / StreamBlock::Size);
    if (block.length == 0 || index >= checksums_.size() || checksums_[index]) {
        return;
    }
    checksums_[index] = static_cast<std::uint32_t>(
        crc32_z(0, reinterpret_cast<const Bytef *>(block.bytes), static_cast<z_size_t>(block.length)));
    // Blocks may arrive out of order: with 0 and 2 done this stays at 1, and once 1 is done it
    // moves on to 3.
    while (firstUnseen_ < checksums_.size() && checksums_[firstUnseen_]) {
        ++firstUnseen_;
    }
}

std::optional<std::uint32_t> StreamBlocks::Checksum() const {
    if (const auto known = filter_->Checksum()) {
        return known;
    }
    // Without a checksum for every block up to an undamaged end there is no result; an empty file
    // needs none and gives 0.
    if (!filter_->IsOpen() || !error_.empty() || firstUnseen_ < checksums_.size() || (checksums_.empty() && end_ > 0)) {
        return {};
    }
    uLong checksum = 0;
    for (std::int64_t start = 0; start < end_; start += StreamBlock::Size) {
        const auto &ofBlock = checksums_[static_cast<std::size_t>(start / StreamBlock::Size)];
        // Combining needs the length of the part that is appended, which for the last block is
        // only what remains up to `end_`.
        checksum = crc32_combine(checksum, *ofBlock, std::min(StreamBlock::Size, end_ - start));
    }
    return static_cast<std::uint32_t>(checksum);
}

std::int64_t StreamBlocks::CountFeeds(std::int64_t from, std::int64_t to) {
    std::int64_t count = 0;
    while (from < to) {
        const auto blockStart = from / StreamBlock::Size * StreamBlock::Size;
        const auto blockEnd = blockStart + StreamBlock::Size;
        const int known = KnownFeedCount(blockStart);
        // A count of 0 holds for any part of a block, but another count only when the range covers
        // the block up to its end or the file's.
        if (known == 0 || (known > 0 && from == blockStart && to >= std::min(blockEnd, end_))) {
            count += known;
        } else if (const auto *block = At(from)) {
            count += block->FindFeed(std::min(to, block->End())) - block->FindFeed(from);
        } else {
            return -1;
        }
        from = blockEnd;
    }
    // Tested last because a load in the loop may have lowered `end_`.
    return to <= end_ ? count : -1;
}

// Searches backwards from just before `position` down to and including `lowest`. -1 stands for no
// feed as well as for a failed read.
std::int64_t StreamBlocks::FindFeedBefore(std::int64_t position, std::int64_t lowest) {
    while (position > lowest) {
        // With `position` on a block boundary, the byte before it belongs to the previous block,
        // hence the - 1.
        const auto blockStart = (position - 1) / StreamBlock::Size * StreamBlock::Size;
        if (KnownFeedCount(blockStart) != 0) {
            const auto *block = At(position - 1);
            if (!block) {
                return -1;
            }
            const auto *next = block->FindFeed(position);
            if (next != block->FeedsBegin()) {
                const auto found = block->start + next[-1];
                return found >= lowest ? found : -1;
            }
        }
        position = blockStart;
    }
    return -1;
}

const StreamBlock *StreamBlocks::FindOrLoad(std::int64_t position) {
    const int other = 1 - latest_;
    if (blocks_[other].Holds(position)) {
        latest_ = other;
        return &blocks_[other];
    }
    if (position < 0 || position >= end_) {
        return nullptr;
    }
    auto &block = blocks_[other];
    const auto index = position / StreamBlock::Size;
    block.start = index * StreamBlock::Size;
    const auto wanted = std::min(StreamBlock::Size, end_ - block.start);
    // A negative result counts as nothing read and so takes the path of a short read.
    block.length = std::clamp<std::int64_t>(filter_->Read(block.start, block.bytes, wanted), 0, wanted);
    if (block.length < wanted) {
        GiveUp(block.End(), filter_->ErrorText());
    }
    block.feedCount = FindAllFeeds(block.bytes, static_cast<std::uint32_t>(block.length), block.feeds);
    if (feedCounts_.size() <= static_cast<std::size_t>(index)) {
        // -1 marks blocks not loaded yet, as 0 means that a block has no feeds.
        feedCounts_.resize(static_cast<std::size_t>(index) + 1, -1);
    }
    feedCounts_[static_cast<std::size_t>(index)] = static_cast<int>(block.feedCount);
    AddToChecksum(block);
    latest_ = other;
    // After a short read the block may end before `position`.
    return block.Holds(position) ? &block : nullptr;
}

int StreamBlocks::KnownFeedCount(std::int64_t blockStart) const {
    const auto index = static_cast<std::size_t>(blockStart / StreamBlock::Size);
    return index < feedCounts_.size() ? feedCounts_[index] : -1;
}

} // namespace App
