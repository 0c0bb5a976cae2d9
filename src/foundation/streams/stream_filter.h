#pragma once

#include "foundation/text/date_time.h"

#include <cstdint>
#include <ctime>
#include <memory>
#include <optional>
#include <string>

namespace App {

/// The bytes behind a stream source, at any position.
class IStreamFilter {
  public:
    virtual ~IStreamFilter() = default;

    virtual bool IsOpen() const = 0;
    /// -1 when not open.
    virtual std::int64_t Size() const = 0;
    /// Returns the number of bytes read. Less than asked for, inside the size, is a failure that `ErrorText` explains.
    virtual std::int64_t Read(std::int64_t position, char *buffer, std::int64_t count) = 0;
    virtual DateTime FileDateTime() const = 0;
    virtual const std::string &ErrorText() const = 0;

    /// The open file's size or modification time is not what it was on opening, or once wasn't. Renaming it, deleting
    /// it and giving its name to another file are no change.
    virtual bool HasChanged() const = 0;
    /// The CRC-32 that an archive has of its member; none for a plain file.
    virtual std::optional<std::uint32_t> Checksum() const { return {}; }
    /// False while there is a checksum that hasn't been tested.
    virtual bool IsVerified() const { return true; }
    /// Reads some of the bytes that this test still lacks. False is a failure that `ErrorText` explains.
    virtual bool VerifyNextPiece() { return true; }
};

/// For a plain file or a zip path; null for an empty path.
std::unique_ptr<IStreamFilter> CreateStreamFilter(const std::string &path);

/// A file opened for reading, of the size that it had then. No `mmap`: it may lie on a network drive that goes away.
class UncompressedStreamFilter : public IStreamFilter {
  public:
    explicit UncompressedStreamFilter(const std::string &path);
    ~UncompressedStreamFilter() override;
    UncompressedStreamFilter(const UncompressedStreamFilter &) = delete;
    UncompressedStreamFilter &operator=(const UncompressedStreamFilter &) = delete;

    bool IsOpen() const override { return file_ >= 0; }
    std::int64_t Size() const override { return size_; }
    std::int64_t Read(std::int64_t position, char *buffer, std::int64_t count) override;
    DateTime FileDateTime() const override;
    const std::string &ErrorText() const override { return error_; }
    bool HasChanged() const override;

  private:
    std::string path_;
    std::string error_;
    std::int64_t size_ = -1;
    std::timespec modified_{};
    mutable bool hasChanged_ = false;
    int file_ = -1;
};

} // namespace App
