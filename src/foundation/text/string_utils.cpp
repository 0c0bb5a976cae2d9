/*
 * Searches, cuts, splits, joins, pads and escapes text. Functions that return a view point into
 * the caller's text, which must outlive the result; those that return a string make a copy.
 * Lengths and positions count characters through CharacterSize, except in FitBytes, while letter
 * case is changed and compared for ASCII only. Splitting goes through ForEachField and single
 * fields through FindField, both of which count empty fields. Number readers replace an unreadable
 * text by a default instead of reporting it, apart from TryTextToFloat.
 */
#include "foundation/text/string_utils.h"

#include "foundation/app_constants.h"
#include "foundation/text/text_encoding.h"

#include <algorithm>
#include <charconv>
#include <set>

namespace Utils {

namespace {

// Control characters count as blanks, too. The cast keeps bytes from 0x80 up, the parts of
// multi-byte characters, from looking negative and so blank.
bool IsBlank(char c) { return static_cast<unsigned char>(c) <= ' '; }
char ToUpper(char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c; }
char ToLower(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c; }
bool SameLetter(char a, char b) { return ToLower(a) == ToLower(b); }

/// Bytes of the character at the offset.
std::size_t CharacterSize(std::string_view text, std::size_t offset) {
    const bool isAscii = static_cast<unsigned char>(text[offset]) < 0x80;
    // At least one byte, so that the loops that step by this size come to an end.
    return isAscii ? 1 : std::max<std::size_t>(1, Utf8CharacterSize(text.substr(offset)));
}

/// Byte offset of the character at a position, at most the text's size.
std::size_t OffsetOf(std::string_view text, std::int64_t position) {
    // A position of 0 or less gives offset 0.
    std::size_t offset = 0;
    for (; position > 0 && offset < text.size(); --position) {
        offset += CharacterSize(text, offset);
    }
    return offset;
}

/// Calls take(field) for every field; a text without delimiter is one field.
template <typename Take> void ForEachField(std::string_view text, char delimiter, Take take) {
    // An empty text still yields one empty field, and "a," yields two.
    for (;;) {
        const std::size_t end = text.find(delimiter);
        take(text.substr(0, end));
        if (end == text.npos) {
            return;
        }
        text.remove_prefix(end + 1);
    }
}

/// The field with its place in the text; a null view when there are fewer.
std::string_view FindField(std::string_view text, int field, char delimiter) {
    for (; field > 0; --field) {
        const std::size_t end = text.find(delimiter);
        if (end == text.npos) {
            return {};
        }
        text.remove_prefix(end + 1);
    }
    // The view keeps its place in `text`, which lets SetDelimitedField work out an offset. An
    // empty field has a data pointer, a missing one has none.
    return field < 0 ? std::string_view() : text.substr(0, text.find(delimiter));
}

struct Escape {
    std::string_view character;
    std::string_view code;
};
// Read in both directions, by EncodeUnicodeEscapes and DecodeUnicodeEscapes. The doubled backslash
// makes each code six plain characters.
constexpr Escape Escapes[] = {
    {",", "\\u002C"}, {";", "\\u003B"}, {":", "\\u003A"}, {"&", "\\u0026"}, {"\u00B0", "\\u00B0"}};

} // namespace

std::string_view Trim(std::string_view text) { return TrimLeft(TrimRight(text)); }

std::string_view TrimLeft(std::string_view text) {
    while (!text.empty() && IsBlank(text.front())) {
        text.remove_prefix(1);
    }
    return text;
}

std::string_view TrimRight(std::string_view text) {
    while (!text.empty() && IsBlank(text.back())) {
        text.remove_suffix(1);
    }
    return text;
}

std::string UpperCase(std::string_view text) {
    std::string result(text);
    std::transform(result.begin(), result.end(), result.begin(), ToUpper);
    return result;
}

std::string LowerCase(std::string_view text) {
    std::string result(text);
    std::transform(result.begin(), result.end(), result.begin(), ToLower);
    return result;
}

bool SameText(std::string_view a, std::string_view b) {
    // The sizes must be compared first, as std::equal reads as many characters from `b` as `a`
    // has.
    return a.size() == b.size() && std::equal(a.begin(), a.end(), b.begin(), SameLetter);
}

bool BeginsWithText(std::string_view text, std::string_view start) {
    // A text shorter than `start` fails on its size; an empty `start` fits any text.
    return SameText(text.substr(0, start.size()), start);
}

bool ContainsText(std::string_view text, std::string_view part, bool ignoreCase) {
    if (!ignoreCase) {
        return text.find(part) != text.npos;
    }
    // The empty part needs its own test: in an empty text std::search returns the end, which would
    // read as "not found".
    return part.empty() || std::search(text.begin(), text.end(), part.begin(), part.end(), SameLetter) != text.end();
}

std::size_t TextLength(std::string_view text) {
    std::size_t length = 0;
    for (std::size_t offset = 0; offset < text.size(); offset += CharacterSize(text, offset)) {
        ++length;
    }
    return length;
}

std::string_view SubText(std::string_view text, std::int64_t start, std::int64_t count) {
    // The start is cut off first, so `count` is measured from there. Values beyond the text stop
    // at its end, and a negative count gives an empty view.
    text.remove_prefix(OffsetOf(text, start));
    return text.substr(0, OffsetOf(text, count));
}

double TextToFloatDef(std::string_view text, double defaultValue) {
    // The result can be ignored, since ParseDouble leaves the default alone when it fails.
    ParseDouble(text, defaultValue);
    return defaultValue;
}

double TextToFloatClamped(std::string_view text, double minimum, double maximum) {
    // An unreadable text counts as 0 and is then clamped: between 5 and 10 it gives 5.
    const double value = TextToFloatDef(text, 0);
    return value < minimum ? minimum : std::min(value, maximum);
}

bool TryTextToFloat(std::string_view text, double &value) {
    // On failure the value is overwritten with App::NullValue, unlike in ParseDouble, which leaves
    // it alone.
    value = TextToFloatDef(text, App::NullValue);
    return value != App::NullValue;
}

int TextToIntDef(std::string_view text, int defaultValue) {
    int value = defaultValue;
    // Decimal comes first; "0x1F" fails here because reading stops at the "x".
    if (ParseInt(text, value)) {
        return value;
    }
    text = Trim(text);
    if (text.size() > 2 && SameText(text.substr(0, 2), "0x")) {
        // Read as unsigned so that all 32 bits can be given: "0xFFFFFFFF" becomes -1. The prefix
        // is skipped by hand, as std::from_chars doesn't accept it.
        std::uint32_t bits = 0;
        const char *end = text.data() + text.size();
        const auto result = std::from_chars(text.data() + 2, end, bits, 16);
        if (result.ec == std::errc() && result.ptr == end) {
            return static_cast<int>(bits);
        }
    }
    return defaultValue;
}

int TrailingNumber(std::string_view text) {
    std::size_t start = text.size();
    while (start > 0 && IsDigit(text[start - 1])) {
        --start;
    }
    // "G11" gives 11. Without digits at the end the text is empty and gives -1, as does a number
    // too large for an int.
    return TextToIntDef(text.substr(start), -1);
}

std::string KeepDigits(std::string_view text) {
    std::string digits;
    std::copy_if(text.begin(), text.end(), std::back_inserter(digits), IsDigit);
    return digits;
}

int CountDecimalsInText(std::string_view text) {
    const std::size_t point = text.find('.');
    return point == text.npos ? 0 : static_cast<int>(TextLength(text.substr(point + 1)));
}

std::vector<std::string> SplitString(std::string_view text, char delimiter, bool trim) {
    std::vector<std::string> fields;
    // One field more than there are delimiters, so the vector grows only once.
    fields.reserve(std::count(text.begin(), text.end(), delimiter) + 1);
    ForEachField(text, delimiter, [&](std::string_view field) { fields.emplace_back(trim ? Trim(field) : field); });
    return fields;
}

std::vector<std::string> SplitCommaList(std::string_view text, bool trim) { return SplitString(text, ',', trim); }

std::vector<std::string> SplitStringFirstFields(std::string_view text, char delimiter, int n, bool trim) {
    // Looks for the n-th delimiter and splits only what stands before it: for "a,b,c,d" and 2 the
    // cut is at offset 3, which leaves "a,b". With fewer delimiters the cut stays at npos and the
    // whole text is split.
    std::size_t cut = text.npos;
    for (int found = 0; found < n; ++found) {
        cut = text.find(delimiter, found == 0 ? 0 : cut + 1);
        if (cut == text.npos) {
            break;
        }
    }
    return SplitString(cut == 0 ? text : text.substr(0, cut), delimiter, trim);
}

void SplitAtFirstDelimiter(std::string_view text, std::string &left, std::string &right, char delimiter, bool trim) {
    // Later delimiters stay in the right part: "a=b=c" gives "a" and "b=c". Without a delimiter
    // the right part is empty.
    const std::size_t end = text.find(delimiter);
    const std::string_view head = text.substr(0, end);
    const std::string_view tail = end == text.npos ? std::string_view() : text.substr(end + 1);
    // The text may be one of the outputs.
    std::string newLeft(trim ? Trim(head) : head);
    std::string newRight(trim ? Trim(tail) : tail);
    left = std::move(newLeft);
    right = std::move(newRight);
}

std::vector<int> SplitToIntegers(std::string_view text, char delimiter) {
    std::vector<int> values;
    ForEachField(text, delimiter, [&](std::string_view field) {
        // Blank fields are left out, so an index in the result needn't match the field's: "1,,3"
        // gives 1 and 3. A field that isn't a number still counts as 0.
        if (!Trim(field).empty()) {
            values.push_back(TextToIntDef(field, 0));
        }
    });
    return values;
}

std::vector<double> SplitToDoubles(std::string_view text, char delimiter) {
    std::vector<double> values;
    ForEachField(text, delimiter, [&](std::string_view field) {
        if (!Trim(field).empty()) {
            values.push_back(TextToFloatDef(field, 0));
        }
    });
    return values;
}

void SplitIntegerList(std::string_view text, std::vector<int> &values) {
    values.clear();
    // Without this test an empty text would give one 0. Unlike in SplitToIntegers, blank fields
    // keep their place: "1&&3" gives 1, 0 and 3.
    if (!text.empty()) {
        ForEachField(text, '&', [&](std::string_view field) { values.push_back(TextToIntDef(field, 0)); });
    }
}

std::string JoinIntegerList(const std::vector<int> &values) {
    std::string text;
    for (const int value : values) {
        // Every number adds at least one character, so an empty text means the first value.
        text.append(text.empty() ? "" : "&").append(Int64ToText(value));
    }
    return text;
}

std::string JoinStrings(const std::vector<std::string> &items, std::string_view separator, bool trim) {
    std::string text;
    for (std::size_t i = 0; i < items.size(); ++i) {
        // Decided by index, not by an empty text as in JoinIntegerList, because the first items
        // may be empty and still need their separators.
        text.append(i == 0 ? std::string_view() : separator).append(trim ? Trim(items[i]) : items[i]);
    }
    return text;
}

void RemoveDuplicates(std::vector<std::string> &texts) {
    // Lives outside the predicate, which std::remove_if may copy. The first of equal texts stays,
    // and the order is kept.
    std::set<std::string> seen;
    texts.erase(std::remove_if(texts.begin(), texts.end(),
                               [&seen](const std::string &text) { return !seen.insert(text).second; }),
                texts.end());
}

std::string GetDelimitedField(std::string_view text, int field, char delimiter) {
    return std::string(FindField(text, field, delimiter));
}

std::string SetDelimitedField(std::string_view text, int field, std::string_view value, char delimiter) {
    const std::string_view old = FindField(text, field, delimiter);
    std::string result(text);
    // A missing field leaves the text unchanged, and so does an empty text. The offset is taken
    // within `text` but holds for `result`, its copy: field 1 of "a;b;c" set to "xy" gives
    // "a;xy;c".
    if (!text.empty() && old.data()) {
        result.replace(old.data() - text.data(), old.size(), value);
    }
    return result;
}

// Offset and length are in characters, not bytes. For "ab", a tab and "c", the field ends are 2
// and 4, so field 1 has offset 3 and length 1.
void FieldSpanInLine(std::string_view line, std::string_view separator, bool colonToo, int first, int last, int &offset,
                     int &length) {
    offset = 0;
    length = 0;
    if (line.empty() || first < 0 || last < 0) {
        return;
    }
    // "^t" is the written form of a tab in a separator.
    const std::string mark = ReplaceText(separator, "^t", "\t");
    std::vector<int> fieldEnds;
    int position = 0;
    for (std::size_t i = 0; i < line.size(); i += CharacterSize(line, i), ++position) {
        if ((!mark.empty() && line.substr(i).starts_with(mark)) || (colonToo && line[i] == ':')) {
            fieldEnds.push_back(position);
        }
    }
    // The end of the line closes the last field, so the list is never empty.
    fieldEnds.push_back(position);

    const int lastField = static_cast<int>(fieldEnds.size()) - 1;
    // Fields beyond the last one mean the last one.
    first = std::min(first, lastField);
    last = std::min(last, lastField);
    offset = first == 0 ? 0 : fieldEnds[first - 1] + static_cast<int>(TextLength(mark));
    // A last field before the first would give a negative length.
    length = std::max(0, fieldEnds[last] - offset);
}

// A new field begins wherever the template's character changes. In "AABBC", start 1 and width 3
// cover "ABB", which gives fields 0 to 1. An empty template leaves both outputs as they were.
void FieldRangeOfColumns(std::string_view fieldTemplate, int start, int width, int &firstField, int &lastField) {
    if (fieldTemplate.empty()) {
        return;
    }
    const int size = static_cast<int>(fieldTemplate.size());
    start = std::clamp(start, 0, size - 1);
    width = std::min(width, size - start);
    // Compares each column with the one before it, so `from` must be at least 1.
    const auto countChanges = [&](int from, int to) {
        int changes = 0;
        for (int i = from; i < to; ++i) {
            changes += fieldTemplate[i] != fieldTemplate[i - 1];
        }
        return changes;
    };
    firstField = countChanges(1, start + 1);
    // Goes on counting after the start column; a width of 1 or less gives the first field again.
    lastField = firstField + countChanges(start + 1, start + width);
}

std::string ReplaceText(std::string_view text, std::string_view oldPart, std::string_view newPart, bool all) {
    std::string result;
    // An empty old part would be found everywhere without end, so it replaces nothing.
    std::size_t found = oldPart.empty() ? text.npos : text.find(oldPart);
    while (found != text.npos) {
        result.append(text, 0, found).append(newPart);
        // The search goes on behind the replaced part, so a new part that contains the old one
        // isn't replaced again.
        text.remove_prefix(found + oldPart.size());
        found = all ? text.find(oldPart) : text.npos;
    }
    return result.append(text);
}

std::string RemoveText(std::string_view text, std::string_view part, bool all) {
    return ReplaceText(text, part, {}, all);
}

std::string ReplaceCharacters(std::string_view text, std::string_view characters, std::string_view replacement) {
    std::string result(text);
    while (!characters.empty()) {
        const std::size_t size = CharacterSize(characters, 0);
        // One pass over the whole result for each character, taken with all its bytes. A
        // replacement that holds a later character is changed by that character's pass.
        result = ReplaceText(result, characters.substr(0, size), replacement);
        characters.remove_prefix(size);
    }
    return result;
}

std::string Quoted(std::string_view text) { return '"' + std::string(text) + '"'; }

std::string TruncateText(std::string_view text, int width, bool ellipsis) {
    // The sign is tested first, since a negative width would become a huge number in the cast.
    if (width >= 0 && TextLength(text) <= static_cast<std::size_t>(width)) {
        return std::string(text);
    }
    // The dots count toward the width: "abcdefgh" cut to 6 gives "abc...". A width of 3 or less
    // has no room for them and text.
    if (ellipsis && width > 3) {
        return std::string(SubText(text, 0, width - 3)) + "...";
    }
    return std::string(SubText(text, 0, width));
}

std::string PadText(std::string_view text, int width, bool inFront) {
    // Counts characters, so a text with multi-byte characters lines up with others. One that is
    // too long isn't cut.
    const int missing = width - static_cast<int>(TextLength(text));
    std::string result(text);
    if (missing > 0) {
        result.insert(inFront ? 0 : result.size(), missing, ' ');
    }
    return result;
}

std::string PadTextTo50(std::string_view text, bool inFront) { return PadText(text, 50, inFront); }

// Cuts, then pads. PadText builds a new string before the assignment, so the view into `text`
// stays valid long enough.
void FitTextLength(std::string &text, int width) { text = PadText(SubText(text, 0, width), width); }

// Counts bytes, unlike FitTextLength, and cuts or fills the line at its end.
void FitBytes(std::string &line, std::size_t width) { line.resize(width, ' '); }

// Case matters here, and an empty suffix is never found, unlike an empty start in BeginsWithText.
bool EndsWithText(std::string_view text, std::string_view suffix) { return !suffix.empty() && text.ends_with(suffix); }

std::string EncodeUnicodeEscapes(std::string_view original) {
    // Converted first, so that the degree sign has the same bytes as in the table. The string must
    // outlive the view taken from it below.
    const std::string utf8 = ToUtf8(original);
    std::string_view text = utf8;
    std::string result;
    while (!text.empty()) {
        const std::string_view character = text.substr(0, CharacterSize(text, 0));
        const auto *escape =
            std::find_if(std::begin(Escapes), std::end(Escapes), [&](auto &e) { return e.character == character; });
        if (escape != std::end(Escapes)) {
            result += escape->code;
        } else if (character.size() == 1 && static_cast<unsigned char>(character[0]) < 127) {
            result += character;
        }
        text.remove_prefix(character.size());
    }
    return result;
}

std::string DecodeUnicodeEscapes(std::string_view text) {
    if (!ContainsText(text, "\\u")) {
        return std::string(text);
    }
    std::string result;
    while (!text.empty()) {
        const auto *escape = std::find_if(std::begin(Escapes), std::end(Escapes),
                                          [&](auto &e) { return SameText(e.code, text.substr(0, e.code.size())); });
        const bool found = escape != std::end(Escapes);
        // An unknown escape is copied byte by byte and so stays as it was.
        result += found ? escape->character : text.substr(0, 1);
        text.remove_prefix(found ? escape->code.size() : 1);
    }
    return result;
}

std::string ChooseNounForm(int count, std::string_view singular, std::string_view plural) {
    // An empty singular gives an empty noun, whatever the plural is.
    if (count == 1 || singular.empty()) {
        return std::string(singular);
    }
    // Any count but 1 takes the plural, so 0 does, too; without one an "s" is added.
    return plural.empty() ? std::string(singular) + "s" : std::string(plural);
}

std::string FormatCount(int count, std::string_view singular, std::string_view plural) {
    const std::string number = Int64ToText(count);
    return singular.empty() ? number : number + " " + ChooseNounForm(count, singular, plural);
}

char DigitCharAt(unsigned value) {
    constexpr std::string_view Digits = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";
    // 10 gives "A", 36 gives "a" and 61 gives "z"; anything above gives a blank.
    return value < Digits.size() ? Digits[value] : ' ';
}

char DigitToChar(int value) { return value < 0 ? ' ' : DigitCharAt(static_cast<unsigned>(value)); }

int CharToDigit(char character) {
    if (IsDigit(character)) {
        return character - '0';
    }
    if (character >= 'A' && character <= 'Z') {
        return character - 'A' + 10;
    }
    // The reverse of DigitCharAt, but a character that is no digit gives 0, the same as "0"
    // itself.
    return character >= 'a' && character <= 'z' ? character - 'a' + 36 : 0;
}

} // namespace Utils
