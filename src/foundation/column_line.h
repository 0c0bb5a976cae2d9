#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace Utils {

/// Puts a line of fixed columns together. A field always takes exactly its width, so that no value moves its
/// neighbours: a longer text is cut. Survey files have millions of numbers, so they are not printed with `printf`, but
/// look as if they were. Widths count bytes, those of numbers go up to 16.
class ColumnLine {
  public:
    void Clear() { text_.clear(); }
    const std::string &Text() const { return text_; }

    void Add(char character) { text_ += character; }
    void Add(std::string_view text) { text_ += text; }
    void AddBlanks(int count) { text_.append(static_cast<std::size_t>(count), ' '); }
    /// Cuts or fills the whole line.
    void Fit(int width) { text_.resize(static_cast<std::size_t>(width), ' '); }
    /// As "%-12s" and "%12s".
    void AddLeft(std::string_view text, int width);
    void AddRight(std::string_view text, int width);

    /// As "%6d", or "%06d" with `fill` '0'. False when the number has no room: the field is blank then.
    bool AddInteger(std::int64_t value, int width, char fill = ' ');
    /// As "%9.1f", or "%09.1f" with `fill` '0'. A number that has no room with its decimals goes without; false when
    /// that doesn't help: the field is blank then.
    bool AddNumber(double value, int width, int decimals, char fill = ' ');

  private:
    bool PutDigits(std::int64_t digits, int decimals, bool negative, int width, char fill);

    std::string text_;
};

} // namespace Utils
