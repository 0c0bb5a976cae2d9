/*
 * Covers the conversions between UTF-8 inside the program and Windows-1252 or marked Unicode text
 * in files. Text that is already in the wanted encoding passes through unchanged, so validity as
 * UTF-8 decides what happens to unmarked bytes. Converting there and back has to keep each of the
 * 256 byte values.
 */
#include "foundation/text/text_encoding.h"

#include <array>

#include <gtest/gtest.h>

using namespace Utils;

TEST(TextEncoding, TellsUtf8FromOtherBytes) {
    for (const char *text : {"", "plain text of some length", "10\u00B0 Tromsø", "twelve bytes€", "\U0001F6A2"}) {
        EXPECT_TRUE(IsValidUtf8(text)) << text;
    }
    const char *invalid[] = {
        "Troms\xF8",        // Windows-1252
        "12345678\xC3",     // cut off
        "\xC0\xAF",         // longer than needed
        "\xE0\x80\xAF",     // the same in three bytes
        "\xED\xA0\x80",     // half of a pair
        "\xF4\x90\x80\x80", // beyond the last character
        "\xB0",
    };
    for (const char *text : invalid) {
        EXPECT_FALSE(IsValidUtf8(text)) << text;
    }
}

TEST(TextEncoding, ConvertsBetweenSurveyFilesAndTheProgram) {
    EXPECT_EQ(ToUtf8("Troms\xF8 \x80 10\xB0"), "Tromsø € 10°");
    EXPECT_EQ(ToAnsi("Tromsø € 10°"), "Troms\xF8 \x80 10\xB0");
    EXPECT_EQ(ToUtf8("Tromsø"), "Tromsø");
    EXPECT_EQ(ToAnsi("Troms\xF8"), "Troms\xF8");

    bool lossless = false;
    EXPECT_EQ(ToAnsi("Ž–Ÿ", &lossless), "\x8E\x96\x9F");
    EXPECT_TRUE(lossless);
    // A character that Windows-1252 lacks becomes one question mark, and the flag is the only sign
    // of the loss.
    EXPECT_EQ(ToAnsi("船 A", &lossless), "? A");
    EXPECT_FALSE(lossless);
}

TEST(TextEncoding, KeepsEveryByteOnTheWayThereAndBack) {
    std::string bytes;
    for (int byte = 0; byte < 256; ++byte) {
        bytes += static_cast<char>(byte);
    }
    EXPECT_TRUE(IsValidUtf8(ToUtf8(bytes)));
    // Windows-1252 leaves five byte values undefined, such as 0x81; they too must map to something
    // that leads back to them.
    EXPECT_EQ(ToAnsi(ToUtf8(bytes)), bytes);
}

TEST(TextEncoding, TheMarkOfAFileDecides) {
    using namespace std::string_literals;
    const std::string text = "a\u00E6\u20AC\U0001F30A\n";
    EXPECT_EQ(Utils::FileTextToUtf8(text), text);
    EXPECT_EQ(Utils::FileTextToUtf8("\xEF\xBB\xBF" + text), text);
    // The suffix s keeps the zero bytes, where a plain C string would end at the first. D83C and
    // DF0A are the surrogate pair of U+1F30A.
    EXPECT_EQ(Utils::FileTextToUtf8("\xFF\xFE"
                                    "a\0\xE6\0\xAC\x20\x3C\xD8\x0A\xDF\n\0"s),
              text);
    EXPECT_EQ(Utils::FileTextToUtf8("\xFE\xFF"
                                    "\0a\0\xE6\x20\xAC\xD8\x3C\xDF\x0A\0\n"s),
              text);
    EXPECT_EQ(Utils::FileTextToUtf8("a\xE6\x80\n"), "a\u00E6\u20AC\n");
    // The first half of a pair is followed by an ordinary letter and becomes U+FFFD, while the
    // single byte left at the end is dropped.
    EXPECT_EQ(Utils::FileTextToUtf8("\xFF\xFE\x3C\xD8"
                                    "a\0b"s),
              "\uFFFDa")
        << "cut off in the middle";
}

TEST(TextEncoding, FitsNamesIntoFixedFields) {
    std::array<char, 64> field;
    // Old content shows whether the rest of the field is really cleared.
    field.fill('x');
    CopyToFixedText64(field, "Ø1");
    EXPECT_EQ(std::string(field.data(), 64), "\xD8\x31" + std::string(62, '\0'));
    // Only 63 of the 70 characters are kept, because the last byte stays zero.
    CopyToFixedText64(field, std::string(70, 'a'));
    EXPECT_EQ(std::string(field.data(), 64), std::string(63, 'a') + '\0');
}
