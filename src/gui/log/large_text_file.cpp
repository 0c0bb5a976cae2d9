/*
 * Reads, searches and copies text files without holding them whole in memory. OpenText prepares a
 * source that the reading functions then move about in, so each of them seeks to its own start
 * first. Lines are named by the position of their first byte, which spares counting them. Pieces
 * are limited by lines and by bytes, and very long lines are cut for display, while searching,
 * filtering and copying use the full line. Failures are raised as exceptions, except in a piece,
 * which carries its error beside the lines read so far.
 */
#include "gui/log/large_text_file.h"

#include "foundation/files/file_utils.h"
#include "foundation/files/safe_file.h"
#include "foundation/streams/stream_filter.h"
#include "foundation/text/string_utils.h"
#include "gui/base/text.h"

#include <algorithm>
#include <stdexcept>

namespace Gui {

namespace {

/// On each side of the line that was asked for, whichever is reached first.
constexpr int LinesAround = 3000;
// In 64 bits like the file positions they are reckoned with: 1 << 20 is 1,048,576 bytes, and 4 <<
// 20 is 4,194,304.
constexpr std::int64_t BytesAround = 1 << 20;
constexpr std::int64_t BytesAtOnce = 4 << 20;

/// What is longer isn't text to read, and would take long to draw.
constexpr qsizetype LongestShown = 20'000;

/// The bytes of a line that count: past an endless one there are others to show.
std::string_view ShownPart(std::string_view line) { return line.substr(0, 4 * LongestShown); }

// ShownPart leaves up to 80,000 bytes. UTF-8 takes at most three bytes for one QChar, so a line
// cut there still has more than 20,000 of them and gets its dots.
QString ShownText(std::string_view line) {
    QString text = q(ShownPart(line));
    if (text.size() > LongestShown) {
        text.truncate(LongestShown);
        text += " ...";
    }
    return text;
}

/// Why a file gives no more lines; empty at its end, also where it has grown meanwhile.
std::string ReasonOfEnd(const App::IStreamSource &file) {
    return file.Position() < file.Size() ? file.ErrorText() : "";
}

void RaiseReasonOfEnd(const App::IStreamSource &file) {
    if (const std::string reason = ReasonOfEnd(file); !reason.empty()) {
        throw std::runtime_error(reason);
    }
}

/// Reads on until there are that many lines or bytes.
void ReadLines(App::IStreamSource &file, std::size_t count, std::int64_t bytes, TextPiece &piece) {
    std::string_view line;
    // The budget is checked before a line is read, so the last line may overrun it.
    while (piece.lines.size() < count && bytes > 0) {
        const std::int64_t start = file.Position();
        if (!file.ReadLineView(line)) {
            piece.error = ReasonOfEnd(file);
            break;
        }
        piece.lines.push_back({start, ShownText(line)});
        // A line costs what is shown of it, and one for its break. One of 100 MB takes 80,001 from
        // the budget, and an empty one still takes 1.
        bytes -= std::ssize(ShownPart(line)) + 1;
    }
    piece.end = file.Position();
    piece.size = file.Size();
}

bool IsAscii(const QString &text) {
    return std::ranges::all_of(text, [](QChar character) { return character.unicode() < 0x80; });
}

bool IsWordAt(const QString &line, qsizetype start, qsizetype length) {
    // Places outside the line don't join. An underscore doesn't either: "shot" is a word in
    // "shot_2", but not in "shots".
    const auto joins = [&line](qsizetype i) { return i >= 0 && i < line.size() && line[i].isLetterOrNumber(); };
    return !joins(start - 1) && !joins(start + length);
}

} // namespace

std::unique_ptr<App::IStreamSource> OpenText(const std::string &path) {
    auto file = App::CreateStreamSource(path);
    if (!file || !file->IsOpen()) {
        throw std::runtime_error("Unable to open file:\n\n" + path);
    }
    // Filled with zeros, so that a file of fewer than two bytes matches neither mark.
    char mark[2] = {};
    file->ReadBytes(mark, 2);
    if (const std::string_view start(mark, 2); start == "\xFF\xFE" || start == "\xFE\xFF") {
        throw std::runtime_error(path + " is in UTF-16.");
    }
    file->Seek(0);
    file->SetHasLineBreaks();
    file->SetStripBOM();
    return file;
}

TextPiece ReadPieceAround(App::IStreamSource &file, std::int64_t position) {
    // The position may lie within a line or far behind the end, as EndOfText does; size - 1 brings
    // it to the last byte. For an empty file that is -1, and the result is kept from falling below
    // 0.
    const std::int64_t line = std::max<std::int64_t>(file.LineStartAt(std::min(position, file.Size() - 1)), 0);
    file.Seek(line);
    std::string_view before;
    int count = 0;
    std::int64_t bytes = 0;
    // Going backward leaves the file at the start of the earliest line, from where ReadLines goes
    // forward through the same lines again. They are added to its limits: with 500 lines before
    // the position, up to 3,500 are read.
    while (count < LinesAround && bytes < BytesAround && file.ReadPreviousLineView(before)) {
        ++count;
        bytes += std::ssize(ShownPart(before)) + 1;
    }
    TextPiece piece;
    ReadLines(file, static_cast<std::size_t>(count + LinesAround), bytes + BytesAround, piece);
    return piece;
}

TextPiece ReadPieceFrom(App::IStreamSource &file, std::int64_t start) {
    file.Seek(start);
    TextPiece piece;
    // A line costs at least one byte of the budget, so the same number as line count never stops
    // the reading earlier.
    ReadLines(file, BytesAtOnce, BytesAtOnce, piece);
    return piece;
}

QString ReadSelection(App::IStreamSource &file, TextPosition from, TextPosition to) {
    constexpr std::int64_t Most = 256 << 20;
    // Measured between the starts of the first and last line, before anything is read. EndOfText
    // is brought down to the file size first.
    const std::int64_t size = std::min(to.line, file.Size()) - from.line;
    if (size > Most) {
        throw std::runtime_error("The selection has " + Utils::FormatFileSize(size) +
                                 ": too much for the clipboard. Save As writes the whole file.");
    }
    QString text;
    std::string_view line;
    file.Seek(from.line);
    // With EndOfText, start never equals to.line, so the reading goes on to the end of the file
    // and adds a break after each line.
    for (std::int64_t start = from.line; start <= to.line && file.ReadLineView(line); start = file.Position()) {
        QString part = q(line);
        // Columns come from the view, where long lines are cut. One at or behind the cut means the
        // end of the full line.
        const auto columnOf = [&part](int column) { return column < LongestShown ? column : part.size(); };
        // The end is cut before the start, while the columns still fit: within one line, columns 3
        // to 7 give four characters.
        if (start == to.line) {
            part.truncate(columnOf(to.column));
        }
        text += start == from.line ? part.mid(columnOf(from.column)) : part;
        text += start == to.line ? "" : "\n";
    }
    return text;
}

LineSearch::LineSearch(const QString &text, QTextDocument::FindFlags options)
    : text_(text), bytes_(IsAscii(text) ? s(text) : ""), options_(options) {}

int LineSearch::Find(const QString &line, qsizetype from) const {
    const Qt::CaseSensitivity sensitivity =
        options_ & QTextDocument::FindCaseSensitively ? Qt::CaseSensitive : Qt::CaseInsensitive;
    const bool backward = options_ & QTextDocument::FindBackward;
    // A backward hit has to end at or before the column: with 4 characters and column 10 the
    // search begins at 6. The loop stops below zero, because lastIndexOf would take a negative
    // start as counted from the end. A hit that isn't a whole word moves the start on by one.
    for (from = backward ? from - text_.size() : from; from >= 0; from += backward ? -1 : 1) {
        from = backward ? line.lastIndexOf(text_, from, sensitivity) : line.indexOf(text_, from, sensitivity);
        if (from < 0 || !(options_ & QTextDocument::FindWholeWords) || IsWordAt(line, from, text_.size())) {
            return static_cast<int>(from);
        }
    }
    return -1;
}

bool LineSearch::IsIn(std::string_view line) const {
    if (text_.isEmpty()) {
        return false;
    }
    const bool anyCase = !(options_ & QTextDocument::FindCaseSensitively);
    // A text in ASCII is compared with the bytes of the line, which needn't be converted. For
    // others Qt compares the characters, so that their case is matched too.
    return bytes_.empty() ? q(line).contains(text_, anyCase ? Qt::CaseInsensitive : Qt::CaseSensitive)
                          : Utils::ContainsText(line, bytes_, anyCase);
}

std::optional<TextPosition> LineSearch::FindInFile(App::IStreamSource &file, TextPosition from,
                                                   const StopSign &stop) const {
    const bool backward = options_ & QTextDocument::FindBackward;
    std::int64_t start = std::min(from.line, file.Size());
    file.Seek(start);
    std::string_view line;
    // Behind the last line there is none, but others before it.
    for (bool isFirst = true, more = file.ReadLineView(line) || backward; more && !*stop; isFirst = false) {
        // Sorts out most lines cheaply; Find then decides about the column and whole words.
        if (IsIn(line)) {
            const QString text = q(line);
            // The caret's column counts in the first line alone. Others are searched from their
            // start, or backward from their end.
            const int column = Find(text, isFirst ? from.column : backward ? text.size() : 0);
            if (column >= 0) {
                return TextPosition{start, column};
            }
        }
        if (backward) {
            // Reading the line has moved the file behind it, so it goes back before the previous
            // one is read. Afterwards the position is the start of that one.
            file.Seek(start);
            more = file.ReadPreviousLineView(line);
            start = file.Position();
        } else {
            start = file.Position();
            more = file.ReadLineView(line);
        }
    }
    // A read that broke off must not pass for a search without a hit.
    if (!backward && !*stop) {
        RaiseReasonOfEnd(file);
    }
    return std::nullopt;
}

void WriteLinesWith(const LineSearch &search, App::IStreamSource &from, const std::string &to, const StopSign &stop) {
    App::SafeFile file(to);
    from.Seek(0);
    std::string_view line;
    while (from.ReadLineView(line) && !*stop) {
        if (search.IsIn(line)) {
            file.Write(line);
            file.Write("\n");
        }
    }
    // Commit is reached only when the source was read to its end without a stop or an error.
    if (*stop) {
        return;
    }
    RaiseReasonOfEnd(from);
    if (!file.Commit()) {
        throw std::runtime_error(file.ErrorText());
    }
}

void CopyFileTo(const std::string &to, const std::string &path, const StopSign &stop) {
    App::UncompressedStreamFilter from(path);
    App::SafeFile file(to);
    std::string block(BytesAtOnce, '\0');
    for (std::int64_t position = 0; position < from.Size() && !*stop; position += BytesAtOnce) {
        // The last block may be shorter: 10 MiB are copied as 4, 4 and 2.
        const std::int64_t count = std::min(BytesAtOnce, from.Size() - position);
        if (from.Read(position, block.data(), count) < count) {
            throw std::runtime_error(path + ": " + from.ErrorText());
        }
        file.Write(std::string_view(block).substr(0, static_cast<std::size_t>(count)));
    }
    // Asked before Commit, so that a source that couldn't be opened doesn't leave an empty copy as
    // a success.
    if (!from.IsOpen()) {
        throw std::runtime_error("Unable to open file:\n\n" + path);
    }
    if (!*stop && !file.Commit()) {
        throw std::runtime_error(file.ErrorText());
    }
}

} // namespace Gui
