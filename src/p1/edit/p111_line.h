#pragma once

#include "foundation/text/number_text.h"
#include "p1/plain_number.h"

#include <algorithm>
#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

namespace Domain {

/// A line of a P1/11 file whose fields can be changed; all others keep their bytes. Fields count from 1. One object
/// serves line after line without allocating:
///
///     line.Assign(text);
///     line.Set(3, name);
///     line.AppendTo(output);
class P111Line {
  public:
    /// The text has to stay as it is while the line is in use.
    void Assign(std::string_view text);
    int FieldCount() const { return static_cast<int>(ends_.size()); }
    /// As it was read; empty beyond the last.
    std::string_view Field(int number) const;
    /// Does nothing beyond the last field.
    void Set(int number, std::string_view text);
    /// Without a line end.
    void AppendTo(std::string &output) const;
    std::string Text() const;
    std::string_view OriginalText() const { return text_; }

  private:
    struct Change {
        int field;
        std::size_t begin; ///< in `newTexts_`
        std::size_t size;
    };
    std::size_t BeginOf(int number) const { return number == 1 ? 0 : EndOf(number - 1) + 1; }
    std::size_t EndOf(int number) const { return ends_[static_cast<std::size_t>(number - 1)]; }

    std::string_view text_;
    std::vector<std::size_t> ends_;
    std::vector<Change> changes_; ///< by field
    std::string newTexts_;
};

/// Of an R1 line.
constexpr int FieldsBeforeReceivers = 11;
constexpr int FieldsOfFirstReceiver = 16;
constexpr int FieldsOfFurtherReceiver = 10;

/// Whether values were lost or stand in other fields than their own: a position lacks coordinates, receivers end within
/// one, one has a position but no number, or there are zero bytes. Blank fields may follow the last receiver in any
/// number.
bool IsBroken(const P111Line &line);

/// Takes so many fields, or all that are left, off the front of a line. Most fields are empty, so looking at each
/// character is quicker than `find`.
inline std::string_view TakeFields(std::string_view &line, int count) {
    std::size_t end = 0;
    while (end < line.size() && (line[end] != ',' || --count > 0)) {
        ++end;
    }
    const std::string_view fields = line.substr(0, end);
    line.remove_prefix(std::min(end + 1, line.size()));
    return fields;
}

/// Counted from 1; empty beyond the last.
std::string_view TrimmedField(std::string_view line, int number);

/// False for a text that is no number, an empty one too.
inline bool ReadFieldNumber(std::string_view text, double &number) {
    const char *const end = text.data() + text.size();
    return !text.empty() && (ReadPlainNumber(text.data(), end, number) == end || Utils::ParseDouble(text, number));
}

/// One of the receivers of an R1 line.
struct P111Receiver {
    bool isFirst;
    bool isReadable; ///< false when there is a number that is none; readers leave such a receiver out
    int number;      ///< 0 when blank, -1 when it can't be read
    std::string_view numberText;
    std::string_view values; ///< with the comma ahead of them
};

void ForEachReceiver(std::string_view line, auto take) {
    TakeFields(line, FieldsBeforeReceivers);
    for (bool isFirst = true; !line.empty(); isFirst = false) {
        const std::string_view fields = TakeFields(line, isFirst ? FieldsOfFirstReceiver : FieldsOfFurtherReceiver);
        const std::string_view text = fields.substr(0, fields.find(','));
        double number = 0;
        const bool isReadable = ReadFieldNumber(text, number) || text.find_first_not_of(' ') == text.npos;
        take(P111Receiver{isFirst, isReadable, isReadable ? Utils::SaturatedToInt(number) : -1, text,
                          fields.substr(text.size())});
    }
}

} // namespace Domain
