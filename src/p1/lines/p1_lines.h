#pragma once

#include "foundation/streams/stream_source.h"
#include "p1/lines/p1_line.h"
#include "p1/p1_header_record.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Domain {

/// A range of lines by their bytes, such as a shot: see `P1Shot::GetFilePosition` and `GetEndFilePosition`.
struct ShotPlace {
    std::int64_t begin = 0;
    std::int64_t end = 0;
};

/// The header of a survey file: what stands before its first position, up to the last line that describes the survey.
/// Blank lines and texts of other kinds don't end it. Behind that, such a text may be a broken position and belongs to
/// the data.
struct P1Header {
    std::vector<P1HeaderRecord> records; ///< all its lines but blank ones
    std::int64_t end = 0;                ///< where the data begin
    int endLine = 1;
    /// The last records of P1/11 may be notes on the first shots. Who copies shots takes these as theirs.
    std::size_t recordsBeforeNotes = 0;
    std::int64_t notes = 0; ///< where they begin; `end` without any
    bool isWhole = true;    ///< false when 64 MB, more than any header has, brought no position
};

/// Reads the header that begins at the source's position, and leaves the source at the data. Lines are numbered from 1.
P1Header ReadP1Header(App::IStreamSource &source, DataFormat format);
/// For tools that replace the header, or have one without data: all lines before the first position or "EOF", whatever
/// they are, of SPS files too. Raises when there is none in 64 MB.
std::vector<P1HeaderRecord> ReadLinesBeforeData(App::IStreamSource &source, DataFormat format);

/// A P1/90 or P1/11 file as lines, with all that readers make no record of. For a whole file:
///
///     P1Lines lines(path, format);
///     const P1Header &header = lines.Header();
///     for (P1Line line; lines.Next(line);) { ... } // all behind the header
///
/// For shots, in any order:
///
///     lines.Select({shot->GetFilePosition(), shot->GetEndFilePosition()});
///     for (P1Line line; lines.Next(line);) { ... }
///
/// At the end verify it like any input: it has also failed when the file can't be opened, or ends within a selection.
class P1Lines final : public App::IInputFile {
  public:
    P1Lines(const std::string &path, DataFormat format);

    bool IsOpen() const { return source_ && source_->IsOpen(); }
    std::int64_t Size() const { return IsOpen() ? source_->Size() : -1; }

    /// Read on the first call, which moves to the data.
    const P1Header &Header();
    /// False behind the last line of the file or of the selection.
    bool Next(P1Line &line);
    /// The line before; for walking back from a place.
    bool Previous(P1Line &line);

    /// For each line behind the header, where another may follow, as in files that were joined. Adds the line to that,
    /// unless it is a comment. True for the position that ends it.
    bool FollowLaterHeader(const P1Line &line, std::vector<P1HeaderRecord> &header) const;

    void MoveTo(std::int64_t position, int lineNumber = 0);
    void MoveToEnd() { MoveTo(Size()); }
    void Select(ShotPlace place);
    /// For copies: the next megabyte or so, with the file's own line ends. Lines that have none get CR LF: the file's
    /// last one, and 80-byte records. Not to be mixed with `Next` within a selection.
    bool NextBlock(std::string_view &bytes);

    /// Of the next line.
    std::int64_t Position() const { return position_; }
    int LineNumber() const { return lineNumber_; } ///< 0 when it isn't known
    /// For the log, where a file was cut off: it has no last line end, and earlier lines of that kind are longer. Empty
    /// for all others. To be asked behind the last line.
    std::string CutOffText();
    int LineNumberAt(std::int64_t position) { return source_->LineNumberAt(position); }
    bool IsAtEnd() const { return source_->IsEof(); }

    /// These two are the source's.
    void KeepChecksum() { source_->KeepChecksum(); }
    std::optional<std::uint32_t> Checksum() const { return source_->Checksum(); }

    bool VerifyMore() override { return source_ && source_->VerifyMore(); }
    bool Failed() const override { return isCut_ || !source_ || source_->Failed(); }
    std::string ErrorText() const override;

  private:
    /// Of the file's last line, with the position at its start.
    bool IsCutOff(std::string_view last);

    const std::string path_;
    const DataFormat format_;
    std::unique_ptr<App::IStreamSource> source_;
    std::unique_ptr<P1Header> header_; ///< once it is read
    std::int64_t position_ = 0;        ///< of the source, which takes longer to ask
    int lineNumber_ = 1;
    std::int64_t end_; ///< of the selection
    bool isSelection_ = false;
    bool isCut_ = false; ///< within a selection
    std::string block_;
};

} // namespace Domain
