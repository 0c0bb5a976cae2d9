#pragma once

#include <string>
#include <string_view>

#include <QString>

namespace Gui {

/// How a text file holds its text, so that an edited one comes back in the same form.
class TextFileFormat {
  public:
    enum class Encoding { Utf8, Utf8WithMark, Utf16LittleEndian, Utf16BigEndian, Windows1252 };

    /// Of new files.
    TextFileFormat() = default;
    static TextFileFormat Of(std::string_view bytes);

    /// The bytes at the start that tell the encoding.
    std::string_view Mark() const;
    std::string_view LineEnd() const { return lineEnd_; }
    /// A text without line ends. False when the encoding has no place for a character of it.
    bool Encode(const QString &text, std::string &bytes) const;
    std::string EncodingName() const;

  private:
    Encoding encoding_ = Encoding::Utf8;
    std::string lineEnd_ = "\r\n";
};

} // namespace Gui
