/*
 * Loads a text file into a `LogEdit` and writes it back in the same encoding and with the same
 * line ends. `Load` has a worker run `Read`, which decodes the bytes, builds the document and
 * tests whether saving would give the same bytes again; the document and the file's properties are
 * then taken over together. `LoadAll` adds a question for large files. `Save` and `CanHold` work
 * with the encoding and line end of the last successful load, and `HasChangedOnDisk` with the time
 * noted by the last load or save.
 */
#include "gui/log/text_file.h"

#include "foundation/files/file_utils.h"
#include "foundation/files/paths.h"
#include "foundation/files/safe_file.h"
#include "foundation/text/string_utils.h"
#include "foundation/text/text_encoding.h"
#include "gui/base/message_boxes.h"
#include "gui/base/text.h"
#include "gui/base/wait_cursor.h"
#include "gui/frames/wait_for_worker.h"
#include "gui/log/log_edit.h"

#include <cstdint>
#include <limits>
#include <memory>
#include <utility>

#include <QCoreApplication>
#include <QStringEncoder>
#include <QTextBlock>

namespace Gui {

namespace {

using Encoding = TextFile::Encoding;

/// Bytes of memory for each byte of a survey file with lines of 80 characters, while it is being loaded.
constexpr std::int64_t MemoryFactor = 8;
/// Positions in a QTextDocument are of type int.
constexpr std::int64_t LargestFile = std::numeric_limits<int>::max();

// Encodings without a mark give an empty view. Every text starts with that, so `EncodingOf` must
// not try them in its loop.
std::string_view MarkOf(Encoding encoding) {
    switch (encoding) {
    case Encoding::Utf8WithMark:
        return "\xEF\xBB\xBF";
    case Encoding::Utf16LittleEndian:
        return "\xFF\xFE";
    case Encoding::Utf16BigEndian:
        return "\xFE\xFF";
    default:
        return {};
    }
}

// A mark decides. Otherwise valid UTF-8 is taken as such, which includes plain ASCII; a lone byte
// E9 at the end of a word isn't valid and leads to Windows-1252.
Encoding EncodingOf(std::string_view bytes) {
    for (const Encoding encoding : {Encoding::Utf8WithMark, Encoding::Utf16LittleEndian, Encoding::Utf16BigEndian}) {
        if (bytes.starts_with(MarkOf(encoding))) {
            return encoding;
        }
    }
    return Utils::IsValidUtf8(bytes) ? Encoding::Utf8 : Encoding::Windows1252;
}

/// The first one counts.
std::string LineEndOf(const QString &text) {
    // "a\r\nb\n" gives "\r\n"; `ComesBackSame` then finds the other kind and makes the file
    // read-only. A text of a single line gets "\r\n" for lines added later.
    const qsizetype lineFeed = text.indexOf('\n');
    if (lineFeed >= 0) {
        return lineFeed > 0 && text[lineFeed - 1] == '\r' ? "\r\n" : "\n";
    }
    return text.contains('\r') ? "\r" : "\r\n";
}

/// Qt lays out a line as a whole: one of 30 MB takes half a minute, one of 80 MB ends the program.
bool HasEndlessLine(const QString &text, const std::atomic<bool> &stop) {
    constexpr qsizetype Longest = 1 << 20;
    qsizetype length = 0;
    // Has to end as soon as the limit is passed, because the next line end would set `length` back
    // to 0.
    for (qsizetype i = 0; i < text.size() && length <= Longest && !stop; ++i) {
        length = text[i] == '\n' || text[i] == '\r' ? 0 : length + 1;
    }
    return length > Longest;
}

/// Piece by piece, so that it can be stopped. Lines aren't split: a line end may have two characters.
void AppendText(QTextDocument &document, const QString &text, const std::atomic<bool> &stop) {
    constexpr qsizetype Piece = 1 << 20;
    QTextCursor cursor(&document);
    for (qsizetype start = 0; start < text.size() && !stop;) {
        // Looks for a line feed only after a full piece, so each piece but the last has more than
        // 1,048,576 characters and ends behind a "\n". Past the end of the text nothing is found,
        // and the rest goes in at once.
        const qsizetype lineFeed = text.indexOf('\n', start + Piece);
        const qsizetype end = lineFeed < 0 ? text.size() : lineFeed + 1;
        cursor.insertText(text.mid(start, end - start));
        start = end;
    }
}

// After a cancelled load, the worker may be the one that drops the document, which by then belongs
// to the window's thread. `deleteLater` has it deleted there.
struct DeleteOnItsThread {
    void operator()(QTextDocument *document) const { document->deleteLater(); }
};

} // namespace

// What the worker hands over. `document` is set only when `outcome` is `Loaded`; after `Failed`,
// `file` carries just the error text.
struct TextFile::Content {
    Outcome outcome;
    std::int64_t size = 0;
    TextFile file;
    std::unique_ptr<QTextDocument, DeleteOnItsThread> document;
};

// Runs on the worker and fills only its own `Content`, never the `TextFile` that the window is
// using. Once `stop` is set, the loops end early and the unfinished result is thrown away by
// whoever holds it.
TextFile::Content TextFile::Read(const std::string &path, std::int64_t largest, const QFont &font,
                                 const std::atomic<bool> &stop) {
    if (!Utils::FileExists(path)) {
        return {Outcome::Missing};
    }
    const std::int64_t size = Utils::FileSizeOfPath(path);
    if (size > largest) {
        return {Outcome::TooLarge, size};
    }
    Content content{Outcome::Loaded, size};
    TextFile &file = content.file;
    // Noted before reading: if another program writes during the read, the time on disk differs
    // later and Save asks.
    file.modified_ = Utils::GetFileModifiedTime(path);
    std::string bytes;
    if (!Utils::ReadWholeFile(path, bytes)) {
        content.outcome = Outcome::Failed;
        file.error_ = "Unable to open file:\n\n" + path;
        return content;
    }
    file.encoding_ = EncodingOf(bytes);
    QString text = q(Utils::FileTextToUtf8(bytes));
    if (HasEndlessLine(text, stop)) {
        content.outcome = Outcome::EndlessLine;
        return content;
    }
    file.lineEnd_ = LineEndOf(text);
    content.document.reset(LogEdit::NewDocument(font));
    AppendText(*content.document, text, stop);
    // Frees the memory of the decoded text before the layout takes more.
    text.clear();
    for (QTextBlock line = content.document->begin(); line.isValid() && !stop; line = line.next()) {
        line.layout(); // made here rather than by the control, which would hold up the window
    }
    content.document->setModified(false);
    // `bytes` has been kept for this comparison. A stopped load has an incomplete document, for
    // which it would mean nothing.
    file.readOnly_ = !stop && !file.ComesBackSame(*content.document, bytes);
    // The last step on the document: afterwards it belongs to the thread of the window.
    content.document->moveToThread(QCoreApplication::instance()->thread());
    return content;
}

TextFile::Outcome TextFile::Load(const std::string &path, LogEdit &edit, std::int64_t largest) {
    // Shared, because after a cancel the worker may still be running when this call has returned.
    // For the same reason the task has its own copies of path and font.
    const auto stop = std::make_shared<std::atomic<bool>>(false);
    auto content = WaitForValue(edit.window(), "Reading " + path,
                                [path, largest, font = edit.font(), stop] { return Read(path, largest, font, *stop); });
    if (!content) {
        *stop = true;
        return Outcome::Cancelled;
    }
    // `LoadAll` needs the size when the file was too large.
    size_ = content->size;
    if (content->outcome == Outcome::Loaded) {
        *this = std::move(content->file);
        edit.SetDocument(content->document.release());
    } else {
        // Only the message is taken over. The old text is still in the control, so its encoding
        // and line end have to stay.
        error_ = content->file.error_;
    }
    return content->outcome;
}

// The first try ends before reading when the file is above `askAbove`; only after a Yes does a
// second one read it, up to the limit of a document. A file of 100 MB is announced with about 800
// MB of memory.
TextFile::Outcome TextFile::LoadAll(const std::string &path, LogEdit &edit, std::int64_t askAbove,
                                    const char *purpose) {
    const std::string name = '"' + Utils::ExtractFileName(path) + '"';
    // Callers have no other way to show such a file here, so it becomes a failure with a message.
    const auto refuseEndlessLine = [&](Outcome result) {
        if (result != Outcome::EndlessLine) {
            return result;
        }
        error_ = std::string("Unable to ") + purpose + " the file " + name + ": it has a line of more than 1 MB.";
        return Outcome::Failed;
    };
    const Outcome outcome = refuseEndlessLine(Load(path, edit, askAbove));
    if (outcome != Outcome::TooLarge) {
        return outcome;
    }
    const std::string size = Utils::FormatFileSize(size_);
    if (size_ > LargestFile) {
        error_ = std::string("Unable to ") + purpose + " the file " + name + ": it has " + size +
                 ", which is too large for that.";
        return Outcome::Failed;
    }
    if (ShowWarningBox(std::string("To ") + purpose + " the file " + name + ", all of its " + size +
                           " have to be loaded, which takes about " + Utils::FormatFileSize(size_ * MemoryFactor) +
                           " of memory.\n\nLoad it?",
                       App::MessageButtons::NoYes) != App::MessageResult::Yes) {
        return Outcome::Cancelled;
    }
    return refuseEndlessLine(Load(path, edit, LargestFile));
}

bool TextFile::CanHold(const QTextDocument &text) {
    error_.clear();
    if (readOnly_) {
        error_ = "Saving would change the file: it has mixed line ends, or characters that would not come back.";
        return false;
    }
    std::string bytes;
    // Of the encodings, only Windows-1252 can lack a character, so the loop ends at once for the
    // others.
    for (QTextBlock line = text.begin(); line.isValid() && encoding_ == Encoding::Windows1252; line = line.next()) {
        if (!Encode(line.text(), bytes)) {
            error_ = "The file's encoding, Windows-1252, has no place for a character in line " +
                     std::to_string(line.blockNumber() + 1) + ":\n\n" + s(line.text().trimmed());
            return false;
        }
    }
    return true;
}

bool TextFile::Save(const std::string &path, const QTextDocument &text) {
    const TWaitCursor wait;
    if (!CanHold(text)) {
        return false;
    }
    App::SafeFile file(path);
    file.Write(MarkOf(encoding_));
    const std::string lineEnd = Encoded(lineEnd_);
    std::string bytes;
    for (QTextBlock line = text.begin(); line.isValid(); line = line.next()) {
        Encode(line.text(), bytes);
        // Line ends go between blocks only. "a\n" is loaded as the blocks "a" and "", so its last
        // line end comes back without a special case.
        if (line.next().isValid()) {
            bytes += lineEnd;
        }
        file.Write(bytes);
    }
    if (!file.Commit()) {
        error_ = file.ErrorText();
        return false;
    }
    // Otherwise the next save would take this one for a change by another program.
    modified_ = Utils::GetFileModifiedTime(path);
    return true;
}

bool TextFile::HasChangedOnDisk(const std::string &path) const {
    return Utils::FileExists(path) && Utils::GetFileModifiedTime(path) != modified_;
}

// Replaces the content of `bytes`, so callers can use one string for all lines. The byte order
// mark isn't included; it belongs once at the start of the file.
bool TextFile::Encode(const QString &line, std::string &bytes) const {
    bool lossless = true;
    switch (encoding_) {
    case Encoding::Utf8:
    case Encoding::Utf8WithMark:
        bytes = s(line);
        break;
    case Encoding::Windows1252:
        bytes = Utils::ToAnsi(s(line), &lossless);
        break;
    case Encoding::Utf16LittleEndian:
    case Encoding::Utf16BigEndian:
        const QByteArray encoded =
            QStringEncoder(encoding_ == Encoding::Utf16BigEndian ? QStringEncoder::Utf16BE : QStringEncoder::Utf16LE)
                .encode(line);
        bytes.assign(encoded.constData(), static_cast<std::size_t>(encoded.size()));
    }
    return lossless;
}

// In UTF-16 a line end has two bytes per character: "\r\n" becomes 0D 00 0A 00 in little endian.
std::string TextFile::Encoded(std::string_view ascii) const {
    std::string bytes;
    Encode(q(ascii), bytes);
    return bytes;
}

// Goes through the same steps as `Save`, so both have to change together, but compares each line
// with the file's bytes. For "a\r\nb\nc" the first line matches; the second would be written as
// "b\r\n", which the file doesn't have, so the result is false.
bool TextFile::ComesBackSame(const QTextDocument &text, std::string_view bytes) const {
    const std::string lineEnd = Encoded(lineEnd_);
    bytes.remove_prefix(MarkOf(encoding_).size());
    std::string expected;
    for (QTextBlock line = text.begin(); line.isValid(); line = line.next()) {
        Encode(line.text(), expected);
        if (line.next().isValid()) {
            expected += lineEnd;
        }
        if (!bytes.starts_with(expected)) {
            return false;
        }
        bytes.remove_prefix(expected.size());
    }
    // Bytes left over would be missing after a save.
    return bytes.empty();
}

} // namespace Gui
