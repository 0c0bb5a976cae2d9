#pragma once

#include "foundation/streams/input_file.h"
#include "foundation/text/date_time.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace App {

/// Reads a file line by line or byte by byte, from any position; see `CreateStreamSource`. Lines end with LF or CR LF.
/// A file without a line feed in its first 1000 bytes consists of 80-character records, which are handed out padded. A
/// source belongs to one thread. A source that can't be opened or has failed looks finished: ask `Failed()` at the end.
/// A line above 64 MB is a failure, too.
class IStreamSource : public IInputFile {
  public:
    virtual bool IsOpen() const = 0;

    virtual std::int64_t Size() const = 0;
    /// Of the next byte to be read; after a line the exact start of the next one.
    virtual std::int64_t Position() const = 0;
    virtual bool Seek(std::int64_t position) = 0;
    virtual bool IsValidPosition(std::int64_t position) const = 0;
    virtual bool IsEof() const = 0;

    /// The next line without its end, false when there is none. The view is good until the next call. The fast way.
    virtual bool ReadLineView(std::string_view &line) = 0;
    /// The line that ends just before the position; moves the position to its start. Walks a file backwards.
    virtual bool ReadPreviousLineView(std::string_view &line) = 0;
    /// The next line as a text of its own, empty at the end.
    virtual std::string ReadLine() = 0;
    /// One record of `count` characters, padded with blanks.
    virtual std::string ReadChars(int count) = 0;
    virtual int ReadBytes(void *destination, int count) = 0;

    /// Line feeds in a range; -1 for bad bounds. Cheap for ranges that were read before.
    virtual int CountLines(std::int64_t from, std::int64_t to) = 0;
    virtual int CountLinesTo(std::int64_t position) = 0;
    /// From 1, also for files of 80-character records; 0 when it can't be told.
    virtual int LineNumberAt(std::int64_t position) = 0;
    /// -1 when there is none before the position.
    virtual std::int64_t FindPreviousLineFeed(std::int64_t position) = 0;
    /// -1 in the first line.
    virtual std::int64_t LineStartAt(std::int64_t position) = 0;

    /// Lines read since the start or since the last `Seek(0)`.
    virtual int LinesRead() const = 0;
    virtual bool HasLineBreaks() const = 0;
    /// For formats that never come as 80-character records: only a line feed ends a line, however long the first is.
    virtual void SetHasLineBreaks() = 0;
    /// Lines lose a leading byte-order mark.
    virtual void SetStripBOM() = 0;
    virtual DateTime FileDateTime() const = 0;
    /// For `Checksum` of a plain file, to be called when it is opened: what passes by counts at once, and `VerifyMore`
    /// reads the rest.
    virtual void KeepChecksum() = 0;
    /// The CRC-32 of all its bytes; none until all of them have been seen. Archives have that of a member.
    virtual std::optional<std::uint32_t> Checksum() const = 0;
    /// Writes every line to a text file with CR LF; the target is replaced only by a complete file.
    virtual bool SaveAs(const std::string &fileName) = 0;
};

/// A plain file, or a member of a zip archive ("archive.zip > member"; "line.p190.zip" alone means its member
/// "line.p190"). Null for an empty path; a source that can't be opened says so in `IsOpen` and `ErrorText`.
std::unique_ptr<IStreamSource> CreateStreamSource(const std::string &path);

} // namespace App
