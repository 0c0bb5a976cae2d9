#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace App {

class ScratchFile;

/// Turns data that arrive shot by shot into data node by node, in bounded memory: `Append` bytes under keys in any
/// order, then `Read` all of a key, in the order in which they came. Whenever the memory is full it goes to a scratch
/// file, as one tile sorted by key. Failures of that file raise `std::system_error`.
class KeyedSpool {
  public:
    static constexpr std::size_t DefaultMemory = 32 << 20;

    /// The folder must exist when the first tile is written.
    explicit KeyedSpool(std::string folder, std::size_t memory = DefaultMemory);
    ~KeyedSpool();

    /// Keys count from 0, without large gaps.
    void Append(std::size_t key, std::span<const std::byte> bytes);
    /// Valid until the next call. Quickest with rising keys.
    std::span<const std::byte> Read(std::size_t key);

    /// One more than the highest key.
    std::size_t KeyCount() const { return held_.size(); }
    bool HasSpilled() const { return !tiles_.empty(); }

  private:
    /// Where each key begins in the file, and where the last one ends.
    struct Tile {
        std::vector<std::int64_t> starts;

        std::int64_t StartOf(std::size_t key) const { return key < starts.size() ? starts[key] : starts.back(); }
    };

    void Spill();
    void ReadAhead(std::size_t firstKey);

    std::string folder_;
    std::size_t memory_;
    std::vector<std::vector<std::byte>> held_;
    std::size_t heldSize_ = 0;
    std::unique_ptr<ScratchFile> file_;
    std::vector<Tile> tiles_;

    std::vector<std::vector<std::byte>> ahead_; ///< of each tile, the keys from `aheadBegin_` up to `aheadEnd_`
    std::size_t aheadBegin_ = 0;
    std::size_t aheadEnd_ = 0;
    std::vector<std::byte> joined_;
};

} // namespace App
