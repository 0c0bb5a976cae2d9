#pragma once

#include "foundation/text/date_time.h"

#include <string>
#include <string_view>

#include <QString>

class QTextDocument;

namespace Gui {

class LogEdit;

/// The file behind a text that the user looks at or edits. Remembers its encoding and line ends, so that an edited text
/// comes back in the same form.
class TextFile {
  public:
    enum class Encoding { Utf8, Utf8WithMark, Utf16LittleEndian, Utf16BigEndian, Windows1252 };

    /// Reads the file into the control. False when it can't be read (`ErrorText` says why), or when the user, asked
    /// about a very large file, decides against it (no `ErrorText` then). The control and this stay as they were.
    bool Load(const std::string &path, LogEdit &edit);
    /// The first step of `Load`, for those who read by themselves: refuses a huge file, and asks about a very large
    /// one.
    bool MayShow(const std::string &path);
    /// False when the file's encoding has no place for a character of the text. `Save` refuses such a text, too.
    bool CanHold(const QTextDocument &text);
    bool Save(const std::string &path, const QTextDocument &text);

    /// True for what would not come back byte for byte, such as mixed line ends: show it read-only.
    bool IsReadOnly() const { return readOnly_; }
    /// True when somebody else has written the file since it was loaded or saved here, or found missing.
    bool HasChangedOnDisk(const std::string &path) const;
    const std::string &ErrorText() const { return error_; }

  private:
    /// A line without its end.
    bool Encode(const QString &line, std::string &bytes) const;
    std::string Encoded(std::string_view ascii) const;
    bool ComesBackSame(const QTextDocument &text, std::string_view bytes) const;

    Encoding encoding_ = Encoding::Utf8;
    std::string lineEnd_ = "\r\n"; ///< as everywhere in files that the program writes
    bool readOnly_ = false;
    App::DateTime modified_; ///< the file's time when it was last read or written here
    std::string error_;
};

} // namespace Gui
