#include "gui/log/text_file.h"

#include "foundation/files/file_utils.h"
#include "foundation/files/paths.h"
#include "foundation/files/safe_file.h"
#include "foundation/text/string_utils.h"
#include "foundation/text/text_encoding.h"
#include "gui/base/message_boxes.h"
#include "gui/base/text.h"
#include "gui/base/wait_cursor.h"
#include "gui/log/log_edit.h"

#include <cstdint>
#include <limits>

#include <QStringEncoder>
#include <QTextBlock>

namespace Gui {

namespace {

using Encoding = TextFile::Encoding;

constexpr std::int64_t AskAbove = 100 << 20;
/// Bytes of memory for each byte of a survey file with lines of 80 characters, while it is being loaded.
constexpr std::int64_t MemoryFactor = 8;
/// Positions in a QTextDocument are of type int.
constexpr std::int64_t LargestFile = std::numeric_limits<int>::max();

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
    const qsizetype lineFeed = text.indexOf('\n');
    if (lineFeed >= 0) {
        return lineFeed > 0 && text[lineFeed - 1] == '\r' ? "\r\n" : "\n";
    }
    return text.contains('\r') ? "\r" : "\r\n";
}

/// The user may decide against a file that takes much memory.
bool AgreeToSize(const std::string &path, std::int64_t size) {
    if (size <= AskAbove) {
        return true;
    }
    return ShowWarningBox("The file \"" + Utils::ExtractFileName(path) + "\" has " + Utils::FormatFileSize(size) +
                              ". To show it takes about " + Utils::FormatFileSize(size * MemoryFactor) +
                              " of memory.\n\nOpen it?",
                          App::MessageButtons::YesNo) == App::MessageResult::Yes;
}

} // namespace

bool TextFile::MayShow(const std::string &path) {
    error_.clear();
    const std::int64_t size = Utils::FileSizeOfPath(path);
    if (size > LargestFile) {
        error_ = path + "\n\nThe file is too large to be shown: it has " + Utils::FormatFileSize(size) + ".";
        return false;
    }
    return AgreeToSize(path, size);
}

bool TextFile::Load(const std::string &path, LogEdit &edit) {
    if (!MayShow(path)) {
        return false;
    }
    const TWaitCursor wait;
    const App::DateTime modified = Utils::GetFileModifiedTime(path);
    std::string bytes;
    if (!Utils::ReadWholeFile(path, bytes)) {
        error_ = "Unable to open file:\n\n" + path;
        return false;
    }
    encoding_ = EncodingOf(bytes);
    modified_ = modified;
    QString text = q(Utils::FileTextToUtf8(bytes));
    lineEnd_ = LineEndOf(text);
    edit.SetText(text);
    text.clear();
    readOnly_ = !ComesBackSame(*edit.Document(), bytes);
    return true;
}

bool TextFile::CanHold(const QTextDocument &text) {
    error_.clear();
    if (readOnly_) {
        error_ = "Saving would change the file: it has mixed line ends, or characters that would not come back.";
        return false;
    }
    std::string bytes;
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
        if (line.next().isValid()) {
            bytes += lineEnd;
        }
        file.Write(bytes);
    }
    if (!file.Commit()) {
        error_ = file.ErrorText();
        return false;
    }
    modified_ = Utils::GetFileModifiedTime(path);
    return true;
}

bool TextFile::HasChangedOnDisk(const std::string &path) const {
    return Utils::FileExists(path) && Utils::GetFileModifiedTime(path) != modified_;
}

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

std::string TextFile::Encoded(std::string_view ascii) const {
    std::string bytes;
    Encode(q(ascii), bytes);
    return bytes;
}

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
    return bytes.empty();
}

} // namespace Gui
