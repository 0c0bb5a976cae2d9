#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>

namespace Domain::EPSG {

/// Turns the bytes of each number round.
template <class Number> void SwapBytes(std::span<Number> numbers) {
    for (Number &number : numbers) {
        std::ranges::reverse(std::as_writable_bytes(std::span(&number, 1)));
    }
}

/// Reads numbers from any place of a file, from any thread.
class NTv2BinaryFile {
  public:
    explicit NTv2BinaryFile(const std::string &path);
    ~NTv2BinaryFile();
    NTv2BinaryFile(const NTv2BinaryFile &) = delete;
    NTv2BinaryFile &operator=(const NTv2BinaryFile &) = delete;

    bool IsOpen() const { return file_ >= 0; }
    std::int64_t GetSize() const { return size_; }
    /// The file's numbers have the other byte order than the machine's.
    void SetSwapped(bool isSwapped) { isSwapped_ = isSwapped; }
    bool IsSwapped() const { return isSwapped_; }

    /// False when the file doesn't hold them all.
    template <class Number> bool Read(std::int64_t position, std::span<Number> numbers) const {
        if (!ReadBytes(position, std::as_writable_bytes(numbers))) {
            return false;
        }
        if (isSwapped_) {
            SwapBytes(numbers);
        }
        return true;
    }

  private:
    bool ReadBytes(std::int64_t position, std::span<std::byte> bytes) const;

    int file_ = -1;
    std::int64_t size_ = 0;
    bool isSwapped_ = false;
};

} // namespace Domain::EPSG
