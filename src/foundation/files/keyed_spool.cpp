/*
 * Gathers bytes in one buffer per key until their sum exceeds the memory limit, then writes all
 * buffers in key order as one tile and fills them anew. Without tiles a read hands out the buffer
 * itself; otherwise it joins the key's share of each tile, oldest first, with what is still held.
 * Shares are loaded for a range of keys at once, and a new tile makes that range void.
 */
#include "foundation/files/keyed_spool.h"

#include "foundation/files/scratch_file.h"

namespace App {

namespace {

constexpr std::size_t WriteBlockSize = 1 << 20;

} // namespace

KeyedSpool::KeyedSpool(std::string folder, std::size_t memory) : folder_(std::move(folder)), memory_(memory) {}

KeyedSpool::~KeyedSpool() = default;

void KeyedSpool::Append(std::size_t key, std::span<const std::byte> bytes) {
    if (key >= held_.size()) {
        held_.resize(key + 1);
    }
    std::vector<std::byte> &held = held_[key];
    const std::size_t size = held.size() + bytes.size();
    if (size > held.capacity()) {
        // With 100 bytes held and 20 to come, 120 + 30 = 150 are reserved.
        held.reserve(size + size / 4); // doubling could take twice the memory that was granted
    }
    held.insert(held.end(), bytes.begin(), bytes.end());
    heldSize_ += bytes.size();
    if (heldSize_ > memory_) {
        Spill();
    }
}

void KeyedSpool::Spill() {
    if (!file_) {
        file_ = std::make_unique<ScratchFile>(folder_);
    }
    Tile tile;
    std::vector<std::byte> block;
    for (const std::vector<std::byte> &held : held_) {
        // What is still in the block counts too: 1000 bytes in the file and 24 waiting give 1024.
        // A key without bytes starts where the next one does.
        tile.starts.push_back(file_->Size() + static_cast<std::int64_t>(block.size()));
        block.insert(block.end(), held.begin(), held.end());
        if (block.size() >= WriteBlockSize) {
            file_->Append(block);
            block.clear();
        }
    }
    file_->Append(block);
    // This closing entry ends the last key, and gives keys that are new since this tile an empty
    // share of it.
    tile.starts.push_back(file_->Size());
    tiles_.push_back(std::move(tile));

    for (std::vector<std::byte> &held : held_) {
        if (held.size() < held.capacity() / 2) {
            held.shrink_to_fit(); // a key that has fallen silent gives its room back
        }
        held.clear();
    }
    heldSize_ = 0;
    // An empty range makes the next `Read` load again; `ahead_` lacks the new tile.
    aheadEnd_ = aheadBegin_;
}

/// Takes many keys from each tile at once: one key's share of a tile is too little for a disk.
void KeyedSpool::ReadAhead(std::size_t firstKey) {
    // The range stays empty until all tiles are read, so a failure on the way leaves no
    // half-loaded range behind.
    aheadBegin_ = aheadEnd_ = firstKey;
    std::size_t end = firstKey;
    std::size_t size = 0;
    do {
        for (const Tile &tile : tiles_) {
            size += static_cast<std::size_t>(tile.StartOf(end + 1) - tile.StartOf(end));
        }
        // One key is taken whatever its size. With the default of 32 MiB, the range ends at the
        // key that brings it to 8 MiB.
        ++end;
    } while (end < KeyCount() && size < memory_ / 4);

    ahead_.clear();
    for (const Tile &tile : tiles_) {
        const auto length = static_cast<std::size_t>(tile.StartOf(end) - tile.StartOf(firstKey));
        file_->Read(tile.StartOf(firstKey), ahead_.emplace_back(length));
    }
    aheadEnd_ = end;
}

std::span<const std::byte> KeyedSpool::Read(std::size_t key) {
    if (key >= KeyCount()) {
        return {};
    }
    if (!HasSpilled()) {
        return held_[key];
    }
    if (key < aheadBegin_ || key >= aheadEnd_) {
        ReadAhead(key);
    }
    joined_.clear();
    for (std::size_t i = 0; i < tiles_.size(); ++i) {
        const auto at = [&](std::size_t k) {
            // File positions become positions in the buffer: if the range starts at 500 and the
            // key at 620, its bytes begin at 120.
            return ahead_[i].begin() + (tiles_[i].StartOf(k) - tiles_[i].StartOf(aheadBegin_));
        };
        joined_.insert(joined_.end(), at(key), at(key + 1));
    }
    joined_.insert(joined_.end(), held_[key].begin(), held_[key].end());
    return joined_;
}

} // namespace App
