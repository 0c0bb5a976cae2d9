#pragma once

#include "foundation/streams/stream_source.h"

#include <atomic>
#include <compare>
#include <cstdint>
#include <limits>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include <QString>
#include <QTextDocument>

/// What a worker reads for `LargeTextView`: pieces of a text file whose size is no matter. Lines are known by the
/// position of their first byte.
namespace Gui {

struct TextPosition {
    std::int64_t line = 0;
    int column = 0;
    auto operator<=>(const TextPosition &) const = default;
};

/// Also of a file whose size isn't known yet.
inline constexpr TextPosition EndOfText{std::numeric_limits<std::int64_t>::max(), 0};

/// Some lines that follow each other.
struct TextPiece {
    struct Line {
        std::int64_t start;
        QString text; ///< a very long one is cut, and ends in dots
    };
    std::vector<Line> lines;
    std::int64_t end = 0;  ///< where the next line begins
    std::int64_t size = 0; ///< of the file
    std::string error;
};

/// Told to stop by whoever no longer waits for the answer.
using StopSign = std::shared_ptr<std::atomic<bool>>;

/// Raises the reason when the file can't be shown in pieces: it can't be read, or is in UTF-16.
std::unique_ptr<App::IStreamSource> OpenText(const std::string &path);

/// The line at the position, and a few thousand before and after it.
TextPiece ReadPieceAround(App::IStreamSource &file, std::int64_t position);
/// The lines from the start of one, some megabytes of them.
TextPiece ReadPieceFrom(App::IStreamSource &file, std::int64_t start);

/// The text between two positions. Raises what is too much for the clipboard.
QString ReadSelection(App::IStreamSource &file, TextPosition from, TextPosition to);

/// Looks for a text in single lines, as the editor does.
class LineSearch {
  public:
    LineSearch(const QString &text, QTextDocument::FindFlags options);

    /// The first column from `from` on, or backward the last one before it; -1 without.
    int Find(const QString &line, qsizetype from) const;
    /// Whether the text stands anywhere in the line, as part of a word too. Fast.
    bool IsIn(std::string_view line) const;

    /// The next hit after the position, or backward the one before.
    std::optional<TextPosition> FindInFile(App::IStreamSource &file, TextPosition from, const StopSign &stop) const;

  private:
    const QString text_;
    const std::string bytes_; ///< of a text in ASCII, else empty
    const QTextDocument::FindFlags options_;
};

/// These write a whole file, or raise the reason why not.
void WriteLinesWith(const LineSearch &search, App::IStreamSource &from, const std::string &to, const StopSign &stop);
void CopyFileTo(const std::string &to, const std::string &path, const StopSign &stop);

} // namespace Gui
