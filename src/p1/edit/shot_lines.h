#pragma once

#include "foundation/streams/stream_source.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace Domain {

/// Where a shot, or a range of shots, stands in its file: see `P1Shot::GetFilePosition` and `GetEndFilePosition`.
struct ShotPlace {
    std::int64_t begin = 0;
    std::int64_t end = 0;
};

/// All lines of shots as they stand in the file, also those that a reader makes no record of:
///
///     ShotLines lines(path);
///     lines.Select({shot->GetFilePosition(), shot->GetEndFilePosition()});
///     for (std::string_view line; lines.Next(line);) { ... }
///
/// Places may be selected in any order. At the end verify it like any input: it has also failed when the file can't be
/// opened, or ends within a place.
class ShotLines final : public App::IInputFile {
  public:
    explicit ShotLines(const std::string &path);

    void Select(ShotPlace place);
    /// Without its line end, and good until the next call. False behind the place's last line.
    bool Next(std::string_view &line);
    /// For copies: the next megabyte or so, with the file's own line ends. Lines that have none get CR LF: the file's
    /// last one, and 80-byte records. Not to be mixed with `Next` within a place.
    bool NextBlock(std::string_view &bytes);
    std::int64_t Position() const { return position_; }

    bool VerifyMore() override { return source_ && source_->VerifyMore(); }
    bool Failed() const override { return isCut_ || source_->Failed(); }
    std::string ErrorText() const override;

  private:
    std::string path_;
    std::unique_ptr<App::IStreamSource> source_;
    std::int64_t position_ = 0;
    std::int64_t end_ = 0;
    bool isCut_;
    std::string block_;
};

} // namespace Domain
