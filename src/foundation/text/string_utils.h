#pragma once

#include "foundation/text/number_text.h"

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

/// Operations on texts. Texts are UTF-8 unless said otherwise; widths and positions count characters, and a byte that
/// is no UTF-8 counts as one, so the functions serve lines of survey files too.
namespace Utils {

inline bool IsDigit(char character) { return character >= '0' && character <= '9'; }
/// Without the characters up to 32 at both ends.
std::string_view Trim(std::string_view text);
std::string_view TrimLeft(std::string_view text);
std::string_view TrimRight(std::string_view text);
/// ASCII letters only, like every comparison here that ignores case.
std::string UpperCase(std::string_view text);
std::string LowerCase(std::string_view text);
bool SameText(std::string_view a, std::string_view b);
/// Whatever the case, as `SameText`.
bool BeginsWithText(std::string_view text, std::string_view start);
bool ContainsText(std::string_view text, std::string_view part, bool ignoreCase = false);
/// Number of characters.
std::size_t TextLength(std::string_view text);
/// At most `count` characters from position `start`, counted from 0; a start before the text is its first character.
std::string_view SubText(std::string_view text, std::int64_t start, std::int64_t count);

double TextToFloatDef(std::string_view text, double defaultValue);
/// What is no number counts as 0.
double TextToFloatClamped(std::string_view text, double minimum, double maximum);
/// False when the text is no number, or spells the null value; the value is `App::NullValue` then.
bool TryTextToFloat(std::string_view text, double &value);
/// Accepts "+", outer blanks and "0x" up to FFFFFFFF, as colours in settings need.
int TextToIntDef(std::string_view text, int defaultValue);
/// The digits that end the text as a number, -1 without.
int TrailingNumber(std::string_view text);
std::string KeepDigits(std::string_view text);
int CountDecimalsInText(std::string_view text);

std::vector<std::string> SplitString(std::string_view text, char delimiter, bool trim = false);
std::vector<std::string> SplitCommaList(std::string_view text, bool trim = false);
/// Splits only what stands before the n-th delimiter.
std::vector<std::string> SplitStringFirstFields(std::string_view text, char delimiter, int n, bool trim = false);
void SplitAtFirstDelimiter(std::string_view text, std::string &left, std::string &right, char delimiter,
                           bool trim = false);
std::vector<int> SplitToIntegers(std::string_view text, char delimiter);
std::vector<double> SplitToDoubles(std::string_view text, char delimiter);
/// "1&2&3", as headers and settings hold lists of numbers.
void SplitIntegerList(std::string_view text, std::vector<int> &values);
std::string JoinIntegerList(const std::vector<int> &values);
std::string JoinStrings(const std::vector<std::string> &items, std::string_view separator, bool trim = false);
/// The first of equal texts stays, the order too.
void RemoveDuplicates(std::vector<std::string> &texts);

/// Field number from 0; empty when there are fewer.
std::string GetDelimitedField(std::string_view text, int field, char delimiter);
std::string SetDelimitedField(std::string_view text, int field, std::string_view value, char delimiter);
/// The characters that the fields `first` to `last` of a delimited line take up; "^t" in the separator is a tab.
void FieldSpanInLine(std::string_view line, std::string_view separator, bool colonToo, int first, int last, int &offset,
                     int &length);
/// Which fields a column range covers, in a template that shows each field as a run of one character.
void FieldRangeOfColumns(std::string_view fieldTemplate, int start, int width, int &firstField, int &lastField);

std::string ReplaceText(std::string_view text, std::string_view oldPart, std::string_view newPart, bool all = true);
std::string RemoveText(std::string_view text, std::string_view part, bool all = true);
std::string ReplaceCharacters(std::string_view text, std::string_view characters, std::string_view replacement);
/// In double quotes, for messages and for names in SQL.
std::string Quoted(std::string_view text);
std::string TruncateText(std::string_view text, int width, bool ellipsis);
std::string PadText(std::string_view text, int width, bool inFront = false);
std::string PadTextTo50(std::string_view text, bool inFront = false);
/// Cuts or fills with blanks to exactly `width` characters.
void FitTextLength(std::string &text, int width);
/// The same in bytes, for fixed columns of survey lines.
void FitBytes(std::string &line, std::size_t width);
bool EndsWithText(std::string_view text, std::string_view suffix);

/// Separators in header fields as "\u002C" and the like; what isn't ASCII afterwards is dropped.
std::string EncodeUnicodeEscapes(std::string_view text);
std::string DecodeUnicodeEscapes(std::string_view text);

std::string ChooseNounForm(int count, std::string_view singular, std::string_view plural = {});
/// "1 file", "2 files"
std::string FormatCount(int count, std::string_view singular = {}, std::string_view plural = {});

/// Single-character object numbers of P1/90 records: 0-9, A-Z, a-z; a blank for what has none.
char DigitCharAt(unsigned value);
char DigitToChar(int value);
/// 0 for a character that is no such digit.
int CharToDigit(char character);

} // namespace Utils
