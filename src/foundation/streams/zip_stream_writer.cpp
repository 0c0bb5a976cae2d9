#include "foundation/files/paths.h"
#include "foundation/files/zip_path.h"
#include "foundation/streams/file_stream_writer.h"
#include "foundation/text/date_time.h"
#include "foundation/text/text_encoding.h"

#include <algorithm>
#include <cstdint>

#include <zlib.h>

namespace App {

namespace {

constexpr std::size_t PackAtOnce = 256 * 1024;
constexpr std::size_t LongestName = 0xFFFF;
constexpr std::uint64_t Large = 0xFFFFFFFF; ///< in a field of 4 bytes: look into the one of 8
constexpr int PlainVersion = 20;
constexpr int LargeVersion = 45;
/// `unzip` takes the names in an archive from DOS for that system's code page, even when they are marked as UTF-8.
constexpr int MadeOnUnix = 3 << 8;
constexpr std::uint64_t OrdinaryFile = std::uint64_t{0100644} << 16; ///< type and mode
constexpr int SizesFollow = 0x0008;
constexpr int NameIsUtf8 = 0x0800;

/// A record of the zip format: little-endian numbers and texts without gaps.
class Record {
  public:
    Record &Add(std::uint64_t value, int bytes) {
        for (; bytes > 0; --bytes, value >>= 8) {
            text_.push_back(static_cast<char>(value & 0xFF));
        }
        return *this;
    }
    Record &Add(std::string_view text) {
        text_.append(text);
        return *this;
    }
    const std::string &Text() const { return text_; }

  private:
    std::string text_;
};

/// The date in the upper two bytes, the time in the lower ones.
std::uint64_t DosTimeNow() {
    const auto now = DateTime::Now().Decode();
    const int date = (std::max(now.year, 1980) - 1980) << 9 | now.month << 5 | now.day;
    const int time = now.hour << 11 | now.minute << 5 | now.second / 2;
    return static_cast<std::uint64_t>(date) << 16 | static_cast<std::uint64_t>(time);
}

} // namespace

/// A zip archive with one member whose lines end with LF. It is written from front to back, so the sizes follow the
/// data; from 4 GB on the larger records of the format are used.
class ZipStreamWriter final : public FileStreamWriter {
  public:
    ZipStreamWriter(const std::string &archivePath, const std::string &memberName, Packing packing)
        : FileStreamWriter(archivePath, "Unable to open output zip file: "), member_(memberName) {
        if (!file_.IsOk()) {
            return;
        }
        const int level = packing == Packing::Quick ? Z_BEST_SPEED : Z_DEFAULT_COMPRESSION;
        // Negative: bare deflate data without a header. 8 is the usual use of memory.
        if (member_.empty() || member_.size() > LongestName ||
            deflateInit2(&encoder_, level, Z_DEFLATED, -MAX_WBITS, 8, Z_DEFAULT_STRATEGY) != Z_OK) {
            AddError("Unable to open file in zip file: " + member_);
            file_.Discard();
            return;
        }
        isOpen_ = true;
        Write(Record().Add(0x04034b50, 4).Add(Description(PlainVersion)).Add(0, 12).Text());
        Write(Record().Add(member_.size(), 2).Add(0, 2).Add(member_).Text());
    }
    ~ZipStreamWriter() override { deflateEnd(&encoder_); }
    ZipStreamWriter(const ZipStreamWriter &) = delete;
    ZipStreamWriter &operator=(const ZipStreamWriter &) = delete;

    void WriteLine(std::string_view line) override {
        if (isOpen_) {
            WritePartOfLine(line);
            lines_.push_back('\n');
        }
    }

    void WritePartOfLine(std::string_view text) override {
        if (!isOpen_) {
            return;
        }
        lines_.append(text);
        if (lines_.size() >= PackAtOnce) {
            Pack(Z_NO_FLUSH);
        }
    }

  private:
    void WriteEnd() override {
        if (isOpen_) {
            isOpen_ = false;
            Pack(Z_FINISH);
            WriteDirectory();
        }
    }

    void Pack(int flush) {
        crc_ = crc32_z(crc_, reinterpret_cast<const Bytef *>(lines_.data()), lines_.size());
        size_ += lines_.size();
        encoder_.next_in = reinterpret_cast<Bytef *>(lines_.data());
        encoder_.avail_in = static_cast<uInt>(lines_.size());
        do {
            char packed[32 * 1024];
            encoder_.next_out = reinterpret_cast<Bytef *>(packed);
            encoder_.avail_out = sizeof packed;
            deflate(&encoder_, flush);
            const auto count = sizeof packed - encoder_.avail_out;
            Write({packed, count});
            packedSize_ += count;
        } while (encoder_.avail_out == 0);
        lines_.clear();
    }

    /// Version, flags, method and time, which stand before the data and in the directory.
    std::string Description(int version) const {
        const int flags = SizesFollow | (Utils::IsValidUtf8(member_) ? NameIsUtf8 : 0);
        return Record().Add(version, 2).Add(flags, 2).Add(Z_DEFLATED, 2).Add(dosTime_, 4).Text();
    }

    void WriteDirectory() {
        const bool large = std::max(size_, packedSize_) + LongestName >= Large;
        const int version = large ? LargeVersion : PlainVersion;
        const int width = large ? 8 : 4;
        const auto shown = [large](std::uint64_t value) { return large ? Large : value; };
        Write(Record().Add(0x08074b50, 4).Add(crc_, 4).Add(packedSize_, width).Add(size_, width).Text());

        const auto start = static_cast<std::uint64_t>(file_.Position());
        Record entry;
        entry.Add(0x02014b50, 4).Add(MadeOnUnix | version, 2).Add(Description(version)).Add(crc_, 4);
        entry.Add(shown(packedSize_), 4).Add(shown(size_), 4).Add(member_.size(), 2).Add(large ? 20 : 0, 2);
        entry.Add(0, 6).Add(OrdinaryFile, 4).Add(0, 4).Add(member_); // no comment, on the first disk at its start
        if (large) {
            entry.Add(1, 2).Add(16, 2).Add(size_, 8).Add(packedSize_, 8);
        }
        Write(entry.Text());
        const auto length = entry.Text().size();
        if (large) {
            Record end;
            end.Add(0x06064b50, 4).Add(44, 8).Add(MadeOnUnix | version, 2).Add(version, 2).Add(0, 8);
            end.Add(1, 8).Add(1, 8).Add(length, 8).Add(start, 8);
            end.Add(0x07064b50, 4).Add(0, 4).Add(start + length, 8).Add(1, 4);
            Write(end.Text());
        }
        Write(Record()
                  .Add(0x06054b50, 4)
                  .Add(0, 4)
                  .Add(1, 2)
                  .Add(1, 2)
                  .Add(length, 4)
                  .Add(shown(start), 4)
                  .Add(0, 2)
                  .Text());
    }

    std::string member_;
    std::uint64_t dosTime_ = DosTimeNow();
    bool isOpen_ = false;
    z_stream encoder_{};
    std::string lines_; ///< not yet packed
    unsigned long crc_ = 0;
    std::uint64_t size_ = 0;
    std::uint64_t packedSize_ = 0;
};

std::unique_ptr<FileStreamWriter> CreateZipFileWriter(const std::string &archivePath, const std::string &memberName,
                                                      Packing packing) {
    return std::make_unique<ZipStreamWriter>(archivePath, memberName, packing);
}

std::unique_ptr<StreamWriter> CreateZipStreamWriter(const std::string &archivePath, const std::string &memberName) {
    return CreateZipFileWriter(archivePath, memberName, Packing::Usual);
}

std::unique_ptr<StreamWriter> CreateZipStreamWriterFromPath(const std::string &zipPath) {
    const auto archive = GetZipArchivePath(zipPath);
    return CreateZipStreamWriter(archive,
                                 IsZipPath(zipPath) ? GetZipMemberName(zipPath) : Utils::ExtractFileStem(archive));
}

} // namespace App
