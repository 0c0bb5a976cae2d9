/*
 * Turns the bytes of an RTF document into plain UTF-8 lines in one pass from front to back. Read
 * takes bytes off the front of rest_: braces change the stack of groups, a backslash starts a
 * control, and other bytes are text. Text gathers in line_ until a line end moves it to lines_.
 * The innermost group decides whether text and line ends count or are dropped.
 */
#include "reports/rich_text.h"

#include "foundation/text/text_encoding.h"

#include <algorithm>
#include <charconv>
#include <utility>

namespace App {

namespace {

// Control words that hide the group they stand in. "fldinst" is the instruction of a field; the
// result that the field shows has a group of its own and stays.
constexpr std::string_view GroupsWithoutText[] = {"fonttbl", "colortbl", "stylesheet", "info",   "pict",
                                                  "object",  "header",   "footer",     "fldinst"};
constexpr std::string_view LineEnds[] = {"par", "line", "row", "page", "sect"};
constexpr std::pair<std::string_view, char16_t> NamedCharacters[] = {
    {"tab", u'\t'},   {"cell", u'\t'},  {"emdash", u'—'},    {"endash", u'–'},   {"bullet", u'•'},
    {"lquote", u'‘'}, {"rquote", u'’'}, {"ldblquote", u'“'}, {"rdblquote", u'”'}};

class RichTextReader {
  public:
    explicit RichTextReader(std::string_view bytes) : rest_(bytes) {}

    std::vector<std::string> Read() {
        while (!rest_.empty()) {
            const char byte = Take();
            if (byte == '{') {
                // A group starts with the state of the one around it, so whatever stands inside a
                // hidden group is hidden too, and the closing brace brings the old state back.
                groups_.push_back(groups_.back());
            } else if (byte == '}') {
                // The first group stays even after one closing brace too many, because the other
                // methods call groups_.back() without a test.
                groups_.resize(std::max<std::size_t>(groups_.size() - 1, 1));
                substitutesLeft_ = 0;
            } else if (byte == '\\') {
                ReadControl();
            } else if (byte != '\r' && byte != '\n' && byte != 0) {
                AddByte(byte);
            }
        }
        if (!line_.empty()) {
            EndLine();
        }
        return std::move(lines_);
    }

  private:
    struct Group {
        bool hidden = false;
        int substitutes = 1; ///< bytes after a Unicode character, for readers that don't know it
    };

    char Take() {
        const char byte = rest_.front();
        rest_.remove_prefix(1);
        return byte;
    }

    // Stops at the first character that is no digit of the base; a leading minus counts. Without
    // digits it takes nothing and returns 0, and a number too large for an int is taken but gives
    // 0 as well.
    int TakeNumber(std::size_t mostDigits, int base) {
        int number = 0;
        const char *end =
            std::from_chars(rest_.data(), rest_.data() + std::min(mostDigits, rest_.size()), number, base).ptr;
        rest_.remove_prefix(static_cast<std::size_t>(end - rest_.data()));
        return number;
    }

    void ReadControl() {
        const auto isLetter = [](char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); };
        const std::string_view word(rest_.begin(), std::ranges::find_if_not(rest_, isLetter));
        if (!word.empty()) {
            rest_.remove_prefix(word.size());
            const int number = TakeNumber(rest_.size(), 10);
            // One space after a control word is its end and not text: "\tab x" gives a tab and
            // "x".
            if (rest_.starts_with(' ')) {
                Take();
            }
            Obey(word, number);
        } else if (!rest_.empty()) {
            ObeySymbol(Take());
        }
    }

    void ObeySymbol(char symbol) {
        switch (symbol) {
        case '\'':
            return AddByte(static_cast<char>(TakeNumber(2, 16)));
        case '*':
            groups_.back().hidden = true;
            return;
        case '\r':
        case '\n':
            // A backslash before a line break means the same as "\par". Of CR LF the LF is left to
            // Read, which drops it, so the pair ends one line.
            return EndLine();
        case '~':
            return AddByte(' ');
        case '_':
            return AddByte('-');
        case '\\':
        case '{':
        case '}':
            return AddByte(symbol);
        default:
            return;
        }
    }

    void Obey(std::string_view word, int number) {
        const auto named = std::ranges::find(NamedCharacters, word, [](const auto &entry) { return entry.first; });
        if (named != std::end(NamedCharacters)) {
            Add(named->second);
        } else if (std::ranges::count(LineEnds, word)) {
            EndLine();
        } else if (std::ranges::count(GroupsWithoutText, word)) {
            groups_.back().hidden = true;
        } else if (word == "uc") {
            groups_.back().substitutes = number;
        } else if (word == "u") {
            // RTF writes the unit as a signed 16-bit number: -3913 becomes 0xF0B7.
            Add(static_cast<char16_t>(number));
            substitutesLeft_ = groups_.back().substitutes;
        } else if (word == "bin") {
            // Raw data may contain braces and backslashes, so it is skipped by its length, held
            // between 0 and what is left.
            rest_.remove_prefix(std::min(static_cast<std::size_t>(std::max(number, 0)), rest_.size()));
        }
    }

    void AddByte(char byte) {
        if (substitutesLeft_ > 0) {
            --substitutesLeft_;
        } else if (!groups_.back().hidden) {
            EndUnicode();
            line_ += Utils::ToUtf8(std::string_view(&byte, 1));
        }
    }

    void Add(char16_t unit) {
        if (groups_.back().hidden) {
            return;
        }
        // Low byte first, to suit the FF FE mark that EndUnicode puts in front.
        unicode_ += {static_cast<char>(unit & 0xFF), static_cast<char>(unit >> 8)};
        // A character beyond 16 bits comes as two units: 0xD83D waits here until 0xDE00 has joined
        // it, as half a pair can't be converted.
        const bool firstOfTwo = (unit & 0xFC00) == 0xD800;
        if (!firstOfTwo) {
            EndUnicode();
        }
    }

    void EndUnicode() {
        if (!unicode_.empty()) {
            line_ += Utils::FileTextToUtf8("\xFF\xFE" + std::exchange(unicode_, {}));
        }
    }

    void EndLine() {
        if (!groups_.back().hidden) {
            lines_.push_back(std::exchange(line_, {}));
        }
    }

    std::string_view rest_;
    // One group from the start, for bytes before the first brace.
    std::vector<Group> groups_{1};
    int substitutesLeft_ = 0;
    std::string unicode_; ///< UTF-16 that waits for the second half of its character
    std::string line_;
    std::vector<std::string> lines_;
};

} // namespace

bool IsRichText(std::string_view bytes) { return bytes.starts_with("{\\rtf"); }

std::vector<std::string> PlainLinesOfRichText(std::string_view bytes) { return RichTextReader(bytes).Read(); }

} // namespace App
