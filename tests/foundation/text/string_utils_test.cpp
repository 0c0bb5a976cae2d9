/*
 * Fixes the behaviour of the string helpers: trimming, comparing, lenient number reading,
 * splitting and joining, fields in delimited lines, cutting and padding, and escaping. Much of it
 * turns on UTF-8, since lengths and offsets count characters while a stray byte that is not valid
 * UTF-8 counts as one. Each test stands alone, though some reuse a variable from one call to the
 * next to show what happens to its old content. Out-of-range positions and unreadable numbers give
 * defaults or empty results.
 */
#include "foundation/app_constants.h"
#include "foundation/text/string_utils.h"

#include <climits>

#include <gtest/gtest.h>

using namespace Utils;

using Texts = std::vector<std::string>;

TEST(StringUtils, TrimsBlanksAndControlCharacters) {
    EXPECT_EQ(Trim(" \t a b\r\n"), "a b");
    EXPECT_EQ(TrimLeft(" a "), "a ");
    EXPECT_EQ(TrimRight(" a "), " a");
    EXPECT_EQ(Trim(" \r "), "");
    // Bytes above 0x7F are negative where char is signed, so a plain comparison with the blank
    // would trim them as control characters.
    EXPECT_EQ(Trim("ø\xF8"), "ø\xF8");
}

TEST(StringUtils, IgnoresTheCaseOfAsciiLettersOnRequest) {
    EXPECT_EQ(UpperCase("Line 1zø"), "LINE 1Zø");
    EXPECT_EQ(LowerCase("LINE 1ZØ"), "line 1zØ");
    EXPECT_TRUE(SameText("Dxf", "dXF"));
    // These two differ by 0x20, just like an upper and lower case letter, so folding by that bit
    // alone would make them equal.
    EXPECT_FALSE(SameText("[", "{"));
    EXPECT_FALSE(SameText("dxf", "dx"));
    EXPECT_TRUE(BeginsWithText("Eof  ", "EOF"));
    EXPECT_FALSE(BeginsWithText("EO", "EOF"));
    EXPECT_TRUE(ContainsText("Survey Line", "LINE", true));
    EXPECT_FALSE(ContainsText("Survey Line", "LINE"));
}

TEST(StringUtils, ReadsNumbersOrTakesTheDefault) {
    EXPECT_EQ(TextToFloatDef(" 1.5 ", 7), 1.5);
    EXPECT_EQ(TextToFloatDef("1,5", 7), 7);

    double value = 1;
    EXPECT_TRUE(TryTextToFloat("-2", value));
    EXPECT_EQ(value, -2);
    // This text is a readable number but still counts as no value. Unlike ParseDouble, a failure
    // overwrites the output, so the -2 read before is replaced by App::NullValue.
    EXPECT_FALSE(TryTextToFloat("-999999999.9", value));
    EXPECT_FALSE(TryTextToFloat("x", value));
    EXPECT_EQ(value, App::NullValue);

    // Hexadecimal needs the 0x prefix and is taken as a 32-bit pattern, so eight F digits give -1
    // and 0x80000000 gives INT_MIN. A ninth significant digit, a sign behind the prefix or no
    // digits at all lead to the default.
    const struct {
        const char *text;
        int value;
    } integers[] = {
        {" +12 ", 12},
        {"-12", -12},
        {"0x00FF8000", 0xFF8000},
        {" 0XffffFFFF ", -1},
        {"0x80000000", INT_MIN},
        {"0x1FFFFFFFF", 7},
        {"0x", 7},
        {"0x-1", 7},
        {"FF", 7},
        {"1.0", 7},
        {"", 7},
    };
    for (const auto &[text, expected] : integers) {
        EXPECT_EQ(TextToIntDef(text, 7), expected) << text;
    }
}

TEST(StringUtils, ClampsNumbers) {
    EXPECT_EQ(TextToFloatClamped("2.5", 1, 3), 2.5);
    EXPECT_EQ(TextToFloatClamped("0.5", 1, 3), 1);
    EXPECT_EQ(TextToFloatClamped("3.5", 1, 3), 3);
    EXPECT_EQ(TextToFloatClamped("x", 1, 3), 1);
    // Unreadable text counts as 0 before the limits apply, which is why the line above gives 1 and
    // this one 0.
    EXPECT_EQ(TextToFloatClamped("x", -1, 3), 0);
}

TEST(StringUtils, FindsDigitsInTexts) {
    EXPECT_EQ(TrailingNumber("line12"), 12);
    EXPECT_EQ(TrailingNumber("012"), 12);
    EXPECT_EQ(TrailingNumber("12a"), -1);
    EXPECT_EQ(TrailingNumber(""), -1);
    // Too large a number gives -1, the same as a text that does not end in a digit.
    EXPECT_EQ(TrailingNumber("L99999999999"), -1);
    EXPECT_EQ(KeepDigits("S1-\u0130 2/3"), "123"); // the letter's code ends in that of a digit
    EXPECT_EQ(CountDecimalsInText("12.340"), 3);
    EXPECT_EQ(CountDecimalsInText("12"), 0);
}

TEST(StringUtils, SplitsTexts) {
    // The number of fields is one more than that of the delimiters, so an empty text still has one
    // empty field.
    EXPECT_EQ(SplitString("", ','), Texts{""});
    EXPECT_EQ(SplitString(",a,, b,", ','), (Texts{"", "a", "", " b", ""}));
    EXPECT_EQ(SplitCommaList(" a , , b c ", true), (Texts{"a", "", "b c"}));
    EXPECT_EQ(SplitString("ø;Å", ';'), (Texts{"ø", "Å"}));

    // The limit drops the fields behind it instead of leaving the rest in the last one, and 0
    // means no limit. With a limit of 1, ",a" still gives both fields, so the empty field in front
    // does not end the list.
    EXPECT_EQ(SplitStringFirstFields("a,b,c,d", ',', 2), (Texts{"a", "b"}));
    EXPECT_EQ(SplitStringFirstFields("a,b", ',', 2), (Texts{"a", "b"}));
    EXPECT_EQ(SplitStringFirstFields("a,b", ',', 0), (Texts{"a", "b"}));
    EXPECT_EQ(SplitStringFirstFields(",a", ',', 1), (Texts{"", "a"}));

    // Empty and unreadable parts become 0 and are not left out, so the later numbers keep their
    // positions.
    EXPECT_EQ(SplitToIntegers("1,,x, 3", ','), (std::vector{1, 0, 3}));
    EXPECT_EQ(SplitToDoubles("1.5; ;x", ';'), (std::vector{1.5, 0.0}));
}

TEST(StringUtils, SplitsAtTheFirstDelimiter) {
    // The old contents show that the right part is cleared when there is no delimiter.
    std::string left = "old", right = "old";
    SplitAtFirstDelimiter("key", left, right, '=');
    EXPECT_EQ(left + "|" + right, "key|");
    SplitAtFirstDelimiter("key = a=b ", left, right, '=', true);
    EXPECT_EQ(left + "|" + right, "key|a=b");
    // Input and one output are the same string here, so the function must not write to it before
    // both parts have been taken out.
    SplitAtFirstDelimiter(right, right, left, '='); // the text itself as output
    EXPECT_EQ(right + "|" + left, "a|b");
}

TEST(StringUtils, KeepsListsInOneText) {
    // The 9 must be gone afterwards: the list is replaced, not added to.
    std::vector<int> values{9};
    SplitIntegerList("1&&3", values);
    EXPECT_EQ(values, (std::vector{1, 0, 3}));
    EXPECT_EQ(JoinIntegerList({1, -2, 3}), "1&-2&3");
    // Unlike SplitString, which gives one empty field, an empty text here is an empty list.
    SplitIntegerList("", values);
    EXPECT_TRUE(values.empty());
    EXPECT_EQ(JoinIntegerList(values), "");
    EXPECT_EQ(JoinStrings({"", " a", "b "}, ", "), ",  a, b ");
    EXPECT_EQ(JoinStrings({"", " a", "b "}, ", ", true), ", a, b");
    std::vector<std::string> texts = {"b", "a", "b", "B", "a", "c"};
    RemoveDuplicates(texts);
    // The first of equal texts stays in its place, and upper and lower case count as different.
    EXPECT_EQ(texts, (std::vector<std::string>{"b", "a", "B", "c"}));
}

TEST(StringUtils, ReadsAndReplacesDelimitedFields) {
    EXPECT_EQ(GetDelimitedField("a;b;c", 0, ';'), "a");
    EXPECT_EQ(GetDelimitedField("a;b;c", 2, ';'), "c");
    EXPECT_EQ(GetDelimitedField("a;b;c", 3, ';'), "");
    EXPECT_EQ(GetDelimitedField("a;b;c", -1, ';'), "");

    // A field that is not there leaves the text as it is; none are added. An empty field can be
    // filled, as in "a,", but an empty text has no field to replace.
    const struct {
        const char *text;
        int field;
        const char *expected;
    } cases[] = {{"a,b,c", 0, "X,b,c"},  {"a,b,c", 1, "a,X,c"}, {"a,b,c", 2, "a,b,X"}, {"a,b,c", 5, "a,b,c"},
                 {"a,b,c", -1, "a,b,c"}, {"a,,c", 1, "a,X,c"},  {"a,", 1, "a,X"},      {"", 0, ""}};
    for (const auto &[text, field, expected] : cases) {
        EXPECT_EQ(SetDelimitedField(text, field, "X", ','), expected) << text << " " << field;
    }
}

TEST(StringUtils, FindsTheCharactersOfFields) {
    // First and last are both included, as are the separators between them: fields 0 to 1 of
    // "ab,cde,f" cover six characters. A last field past the end is brought back to the final one,
    // and a last before the first gives length 0. "^t" stands for a tab. Offsets count characters,
    // so the two-byte Å moves the next field by one only.
    const struct {
        const char *line, *separator;
        bool colonToo;
        int first, last, offset, length;
    } cases[] = {
        {"ab,cde,f", ",", false, 0, 0, 0, 2}, {"ab,cde,f", ",", false, 1, 1, 3, 3},
        {"ab,cde,f", ",", false, 0, 1, 0, 6}, {"ab,cde,f", ",", false, 2, 9, 7, 1},
        {"ab,cde,f", ",", false, 2, 1, 7, 0}, {"ab,cde,f", ",", false, -1, 1, 0, 0},
        {"ab\tcde", "^t", false, 1, 1, 3, 3}, {"12:30,x", ",", true, 1, 1, 3, 2},
        {"12:30,x", ",", false, 0, 0, 0, 5},  {"Å,ø\xF8,x", ",", false, 1, 1, 2, 2},
        {"", ",", false, 0, 0, 0, 0},
    };
    for (const auto &c : cases) {
        int offset = -1, length = -1;
        FieldSpanInLine(c.line, c.separator, c.colonToo, c.first, c.last, offset, length);
        EXPECT_EQ(offset, c.offset) << c.line << " " << c.first << " " << c.last;
        EXPECT_EQ(length, c.length) << c.line << " " << c.first << " " << c.last;
    }
}

TEST(StringUtils, FindsTheFieldsOfColumns) {
    const struct {
        int start, width, first, last;
    } cases[] = {{0, 1, 0, 0}, {0, 3, 0, 1}, {2, 3, 1, 1}, {4, 2, 1, 2}, {1, 99, 0, 2}, {99, 1, 2, 2}, {5, 0, 2, 2}};
    for (const auto &c : cases) {
        int first = -1, last = -1;
        // Each digit is the field number of its column: field 0 has columns 0 and 1, field 1 has 2
        // to 4 and field 2 has 5. Start 4 with width 2 therefore touches fields 1 and 2. Columns
        // past the end count as the last one, and width 0 still gives the field at the start.
        FieldRangeOfColumns("001112", c.start, c.width, first, last);
        EXPECT_EQ(first, c.first) << c.start << " " << c.width;
        EXPECT_EQ(last, c.last) << c.start << " " << c.width;
    }
    int first = 5, last = 6;
    FieldRangeOfColumns("", 0, 1, first, last);
    // Without columns there is no field to give, so 5 and 6 stay untouched.
    EXPECT_EQ(first + last, 11);
}

TEST(StringUtils, ReplacesParts) {
    EXPECT_EQ(ReplaceText("a.b.c", ".", ".."), "a..b..c");
    // The last argument limits the change to the first match.
    EXPECT_EQ(ReplaceText("a.b.c", ".", "", false), "ab.c");
    EXPECT_EQ(ReplaceText("abc", "", "x"), "abc");
    EXPECT_EQ(RemoveText("aXbXc", "X"), "abc");
    // The ø is two bytes in UTF-8 but gives a single underscore, so the set is matched by
    // character.
    EXPECT_EQ(ReplaceCharacters("a/b\\ø", "/ø", "_"), "a_b\\_");
    EXPECT_EQ(ReplaceCharacters("a", "ab", "b-"), "b--"); // what came in for "a" is replaced again
    EXPECT_TRUE(EndsWithText("line.p190", ".p190"));
    EXPECT_FALSE(EndsWithText("p190", ".p190"));
    EXPECT_FALSE(EndsWithText("line", ""));
}

TEST(StringUtils, CutsAndFillsToCharacters) {
    EXPECT_EQ(TextLength("Tromsø €\xF8"), 9u);
    EXPECT_EQ(SubText("Tromsø €", 5, 2), "ø ");
    // A negative start is moved to 0 without shortening the requested length.
    EXPECT_EQ(SubText("abc", -1, 2), "ab");
    EXPECT_EQ(SubText("abc", 3, 2), "");
    EXPECT_EQ(SubText("abc", 1, -1), "");

    EXPECT_EQ(TruncateText("abcdef", 6, true), "abcdef");
    // The dots count towards the limit, so five characters leave two of the text. With a limit of
    // 3 there would be none left, and the text is simply cut.
    EXPECT_EQ(TruncateText("abcdef", 5, true), "ab...");
    EXPECT_EQ(TruncateText("abcdef", 3, true), "abc");
    EXPECT_EQ(TruncateText("abcdef", 5, false), "abcde");
    EXPECT_EQ(TruncateText("øøøøø", 4, true), "ø...");
    EXPECT_EQ(TruncateText("abc", -1, true), "");

    EXPECT_EQ(PadText("aø", 5, true), "   aø");
    EXPECT_EQ(PadText("aø", 5), "aø   ");
    // Padding does not cut, whereas FitTextLength and FitBytes below do both.
    EXPECT_EQ(PadText("abcdef", 5), "abcdef");
    EXPECT_EQ(PadTextTo50("ø"), "ø" + std::string(49, ' '));

    std::string text = "Tromsø";
    FitTextLength(text, 7);
    EXPECT_EQ(text, "Tromsø ");
    FitTextLength(text, 6);
    EXPECT_EQ(text, "Tromsø");
    // The ø takes two bytes, so the text already has seven and gets only three blanks.
    FitBytes(text, 10);
    EXPECT_EQ(text, "Tromsø   ");
    FitBytes(text, 2);
    EXPECT_EQ(text, "Tr");
}

TEST(StringUtils, EscapesSeparatorsOfHeaderFields) {
    const std::string escaped = "1\\u002C2\\u003B3\\u003A4\\u00265\\u00B0";
    EXPECT_EQ(EncodeUnicodeEscapes("1,2;3:4&5°"), escaped);
    // A lone 0xB0 is not valid UTF-8, but it gets the same escape as the degree sign above.
    EXPECT_EQ(EncodeUnicodeEscapes("5\xB0"), "5\\u00B0");
    EXPECT_EQ(DecodeUnicodeEscapes(escaped), "1,2;3:4&5°");
    EXPECT_EQ(EncodeUnicodeEscapes("caf\u00E9 \u0141\u4E41~\x7F"), "caf ~"); // codes that end in those of letters
    // Either case of the letter and of the hex digits is accepted, and an escape that is cut short
    // stays as text. The path below also stays unchanged, although it contains a complete escape.
    EXPECT_EQ(DecodeUnicodeEscapes("\\u002c\\U003b\\u00"), ",;\\u00");
    EXPECT_EQ(DecodeUnicodeEscapes("C:\\U002C"), "C:\\U002C");
}

TEST(StringUtils, CountsThings) {
    EXPECT_EQ(FormatCount(1, "file"), "1 file");
    EXPECT_EQ(FormatCount(0, "file"), "0 files");
    EXPECT_EQ(FormatCount(2, "entry", "entries"), "2 entries");
    EXPECT_EQ(FormatCount(2), "2");
    // An empty singular gives no noun at all, even where a plural is passed.
    EXPECT_EQ(ChooseNounForm(2, "", "files"), "");
}

TEST(StringUtils, WritesObjectNumbersAsOneCharacter) {
    // The 62 values run through 0-9, A-Z and a-z, and each must survive the round trip. Going
    // back, an unknown character gives 0 and so cannot be told from the digit 0.
    for (int value = 0; value < 62; ++value) {
        EXPECT_EQ(CharToDigit(DigitToChar(value)), value);
    }
    EXPECT_EQ(DigitToChar(10), 'A');
    EXPECT_EQ(DigitToChar(61), 'z');
    EXPECT_EQ(DigitToChar(62), ' ');
    EXPECT_EQ(DigitToChar(-1), ' ');
    EXPECT_EQ(CharToDigit('*'), 0);
}
