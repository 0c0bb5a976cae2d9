#pragma once

#include "foundation/streams/stream_filter.h"
#include "foundation/streams/zip_archive.h"

#include <memory>
#include <vector>

#include <zlib.h>

namespace App {

/// One member of a zip archive. Packed data can only be read forwards, so the state of the decoder is kept every few
/// megabytes, and a step back starts from there. The checksum is tested as soon as the whole member has been seen.
class ZlibStreamFilter : public IStreamFilter {
  public:
    ZlibStreamFilter(const std::string &archive, const std::string &member);
    ~ZlibStreamFilter() override;
    ZlibStreamFilter(const ZlibStreamFilter &) = delete;
    ZlibStreamFilter &operator=(const ZlibStreamFilter &) = delete;

    bool IsOpen() const override { return isOpen_; }
    std::int64_t Size() const override { return isOpen_ ? member_.size : -1; }
    std::int64_t Read(std::int64_t position, char *buffer, std::int64_t count) override;
    DateTime FileDateTime() const override { return isOpen_ ? member_.modified : DateTime(); }
    const std::string &ErrorText() const override { return error_; }
    bool HasChanged() const override { return archive_.HasChanged(); }
    std::optional<std::uint32_t> Checksum() const override {
        return isOpen_ ? std::optional(member_.crc) : std::nullopt;
    }
    bool IsVerified() const override { return checkedBytes_ >= Size(); }
    bool VerifyNextPiece() override;

  private:
    struct Checkpoint;

    /// Empty when the member can be read.
    std::string Open(const std::string &archive, const std::string &member);
    bool Fail(const std::string &reason);
    bool MoveTo(std::int64_t position, char *scratch, std::int64_t scratchSize);
    bool Restore(Checkpoint &checkpoint);
    void KeepCheckpoint();
    bool Unpack(char *buffer, std::int64_t count);
    bool ReadInput();
    bool TestChecksum(std::int64_t position, const char *bytes, std::int64_t count);

    ZipMember member_;
    std::string error_;
    bool isOpen_ = false;
    UncompressedStreamFilter archive_;
    std::int64_t dataStart_ = 0; ///< of the packed bytes in the archive

    z_stream decoder_{};
    std::unique_ptr<char[]> input_;
    std::int64_t inputPosition_ = 0;  ///< packed bytes handed to the decoder
    std::int64_t outputPosition_ = 0; ///< bytes that came out of it
    std::vector<std::unique_ptr<Checkpoint>> checkpoints_;
    std::int64_t checkpointDistance_ = 0;

    std::int64_t checkedBytes_ = 0; ///< from the start, without a gap; `crc_` is theirs
    std::uint32_t crc_ = 0;
};

} // namespace App
