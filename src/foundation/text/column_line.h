#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace Utils {

/// Puts a line of fixed columns together. A field always takes exactly its width, so that no value moves its
/// neighbours: a longer text is cut. Survey files have millions of numbers, so they are not printed with `printf`, but
/// look as if they were. Widths count bytes, those of numbers go up to 16. Lines with delimiters have `AddFixed`.
class ColumnLine {
  public:
    void Clear() { size_ = 0; }
    /// Good until the next change.
    std::string_view Text() const { return {buffer_.data(), size_}; }

    void Add(char character) { *Extend(1) = character; }
    void Add(std::string_view text) {
        if (text.size() == 1) { // a delimiter
            Add(text[0]);
        } else {
            text.copy(Extend(text.size()), text.size());
        }
    }
    void AddBlanks(int count) { AddFill(count, ' '); }
    /// Cuts or fills the whole line.
    void Fit(int width);
    /// As "%-12s" and "%12s".
    void AddLeft(std::string_view text, int width);
    void AddRight(std::string_view text, int width);

    /// As "%6d", or "%06d" with `fill` '0'. False when the number has no room: the field is blank then.
    bool AddInteger(std::int64_t value, int width, char fill = ' ');
    /// As "%9.1f", or "%09.1f" with `fill` '0'. A number that has no room with its decimals goes without; false when
    /// that doesn't help: the field is blank then.
    bool AddNumber(double value, int width, int decimals, char fill = ' ');
    /// As "%.1f", in as many columns as the number needs. Up to 16 decimals.
    void AddFixed(double value, int decimals);

  private:
    bool PutDigits(std::int64_t digits, int decimals, bool negative, int width, char fill);
    void AddFill(int count, char fill);
    /// Makes the line longer; returns where the new characters go.
    char *Extend(std::size_t count) {
        const std::size_t begin = size_;
        size_ += count;
        if (size_ > buffer_.size()) {
            Grow();
        }
        return buffer_.data() + begin;
    }
    void Grow();

    std::string buffer_; ///< longer than the line
    std::size_t size_ = 0;
};

} // namespace Utils
