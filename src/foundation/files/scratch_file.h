#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>

namespace App {

/// Room on the disk for what is too much for the memory. The file has no name, and is gone with this object or with the
/// program, however that ends. Nothing is buffered: hand over large blocks. Several threads may read at once.
/// Failures, a full disk among them, raise `std::system_error` with a text that names the folder.
class ScratchFile {
  public:
    /// The folder decides which disk is used; it must exist.
    explicit ScratchFile(const std::string &folder);
    ~ScratchFile();
    ScratchFile(const ScratchFile &) = delete;
    ScratchFile &operator=(const ScratchFile &) = delete;

    /// Returns the position at which `Read` finds the bytes.
    std::int64_t Append(std::span<const std::byte> bytes);
    /// Fills all of `bytes`.
    void Read(std::int64_t position, std::span<std::byte> bytes) const;
    std::int64_t Size() const { return size_; }

  private:
    [[noreturn]] void Fail(const char *action) const;

    std::string folder_;
    std::int64_t size_ = 0;
    int file_ = -1;
};

} // namespace App
