#pragma once

#include "foundation/text/date_time.h"

#include <atomic>
#include <cstdint>
#include <string>
#include <string_view>

#include <QString>

class QFont;
class QTextDocument;

namespace Gui {

class LogEdit;

/// The file behind a text that the user looks at or edits. Remembers its encoding and line ends, so that an edited text
/// comes back in the same form.
class TextFile {
  public:
    enum class Encoding { Utf8, Utf8WithMark, Utf16LittleEndian, Utf16BigEndian, Windows1252 };

    enum class Outcome {
        Loaded,
        Missing,
        TooLarge,    ///< above the limit
        EndlessLine, ///< one of more than a megabyte, too long for the control
        Failed,      ///< as `ErrorText` tells
        Cancelled
    };

    /// A worker reads the file into the control, if it has at most `largest` bytes. Otherwise control and this stay as
    /// they were.
    Outcome Load(const std::string &path, LogEdit &edit, std::int64_t largest);
    /// The same for any size. It takes memory and time, so the user is asked about a file above `askAbove` bytes, with
    /// the purpose, "edit" or "show". `TooLarge` and `EndlessLine` are failures here.
    Outcome LoadAll(const std::string &path, LogEdit &edit, std::int64_t askAbove, const char *purpose);

    /// False when the file's encoding has no place for a character of the text. `Save` refuses such a text, too.
    bool CanHold(const QTextDocument &text);
    bool Save(const std::string &path, const QTextDocument &text);

    /// True for what would not come back byte for byte, such as mixed line ends: show it read-only.
    bool IsReadOnly() const { return readOnly_; }
    /// True when somebody else has written the file since it was loaded or saved here, or found missing.
    bool HasChangedOnDisk(const std::string &path) const;
    const std::string &ErrorText() const { return error_; }

  private:
    struct Content;

    /// On a worker.
    static Content Read(const std::string &path, std::int64_t largest, const QFont &font,
                        const std::atomic<bool> &stop);
    /// A line without its end.
    bool Encode(const QString &line, std::string &bytes) const;
    std::string Encoded(std::string_view ascii) const;
    bool ComesBackSame(const QTextDocument &text, std::string_view bytes) const;

    Encoding encoding_ = Encoding::Utf8;
    std::string lineEnd_ = "\r\n"; ///< as everywhere in files that the program writes
    bool readOnly_ = false;
    App::DateTime modified_; ///< the file's time when it was last read or written here
    std::int64_t size_ = 0;  ///< of the file that `Load` was last asked for
    std::string error_;
};

} // namespace Gui
