/*
 * Converts text between UTF-8, UTF-16 and Windows-1252. One strict decoder, FirstCharacter, serves
 * validation, character sizes and the way to ANSI, and AppendUtf8 is its counterpart wherever
 * UTF-8 is built. Input without a mark is judged as a whole: a single malformed sequence makes the
 * entire text count as Windows-1252. The functions share only a constant table and depend on no
 * order of calls.
 */
#include "foundation/text/text_encoding.h"

#include <algorithm>
#include <cstdint>
#include <cstring>

namespace Utils {

namespace {

/// Windows-1252 differs from Latin-1 in 0x80 to 0x9F only; its five unused bytes stand for themselves.
constexpr char16_t AnsiSpecials[32] = {0x20AC, 0x0081, 0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021,
                                       0x02C6, 0x2030, 0x0160, 0x2039, 0x0152, 0x008D, 0x017D, 0x008F,
                                       0x0090, 0x2018, 0x2019, 0x201C, 0x201D, 0x2022, 0x2013, 0x2014,
                                       0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x009D, 0x017E, 0x0178};

// Outside 0x80 to 0x9F a byte equals its code; 0x80 itself gives 0x20AC, the euro sign.
char32_t AnsiToCode(unsigned char byte) { return byte >= 0x80 && byte < 0xA0 ? AnsiSpecials[byte - 0x80] : byte; }

/// -1 for a character that Windows-1252 lacks.
int CodeToAnsi(char32_t code) {
    if (code < 0x80 || (code >= 0xA0 && code <= 0xFF)) {
        return static_cast<int>(code);
    }
    // The unused bytes are in the table too, so 0x81 finds its way back to 0x81.
    const auto *found = std::find(std::begin(AnsiSpecials), std::end(AnsiSpecials), code);
    return found == std::end(AnsiSpecials) ? -1 : 0x80 + static_cast<int>(found - AnsiSpecials);
}

struct Character {
    char32_t code = 0;
    std::size_t size = 0; ///< in bytes; 0 when these are no UTF-8
};

// A size of 0 stands for an empty text as well as a malformed one, so a caller must check it
// before stepping on by it.
Character FirstCharacter(std::string_view text) {
    if (text.empty()) {
        return {};
    }
    const auto lead = static_cast<unsigned char>(text[0]);
    if (lead < 0x80) {
        return {lead, 1};
    }
    const std::size_t size = lead >= 0xF0 ? 4 : lead >= 0xE0 ? 3 : 2;
    // 0x80 to 0xC1 either continue a character or could only begin an overlong form, and above
    // 0xF4 the code would pass 0x10FFFF. The length test keeps the loop below inside the text.
    if (lead < 0xC2 || lead > 0xF4 || text.size() < size) {
        return {};
    }
    // Keeps the lead byte's share of the code: for three bytes the mask is 0x0F, so E2 82 AC grows
    // from 2 over 0x82 to 0x20AC.
    char32_t code = lead & (0x7F >> size);
    for (std::size_t i = 1; i < size; ++i) {
        const auto byte = static_cast<unsigned char>(text[i]);
        if ((byte & 0xC0) != 0x80) {
            return {};
        }
        code = code << 6 | (byte & 0x3F);
    }
    // Indexed by size: the lowest code that needs that many bytes. E0 80 80 gets this far with
    // code 0 and is refused, as is ED A0 80, the surrogate 0xD800.
    constexpr char32_t Smallest[] = {0, 0, 0x80, 0x800, 0x10000};
    const bool isSurrogate = code >= 0xD800 && code < 0xE000;
    if (code < Smallest[size] || code > 0x10FFFF || isSurrogate) {
        return {};
    }
    return {code, size};
}

// Writes the highest bits first; the last line adds the final byte of all forms longer than one.
// The code isn't checked, so callers must have replaced surrogates and stay within 0x10FFFF.
void AppendUtf8(std::string &text, char32_t code) {
    if (code < 0x80) {
        text += static_cast<char>(code);
        return;
    }
    if (code < 0x800) {
        text += static_cast<char>(0xC0 | code >> 6);
    } else {
        if (code < 0x10000) {
            text += static_cast<char>(0xE0 | code >> 12);
        } else {
            text += static_cast<char>(0xF0 | code >> 18);
            text += static_cast<char>(0x80 | (code >> 12 & 0x3F));
        }
        text += static_cast<char>(0x80 | (code >> 6 & 0x3F));
    }
    text += static_cast<char>(0x80 | (code & 0x3F));
}

/// Half a surrogate pair becomes U+FFFD.
std::string Utf16ToUtf8(std::string_view bytes, bool bigEndian) {
    const auto unitAt = [&](std::size_t i) -> char32_t {
        // Zero past the end is no low surrogate, so a high one that ends the text finds no
        // partner.
        if (i + 1 >= bytes.size()) {
            return 0;
        }
        const auto first = static_cast<unsigned char>(bytes[i]);
        const auto second = static_cast<unsigned char>(bytes[i + 1]);
        return bigEndian ? first << 8 | second : second << 8 | first;
    };
    std::string text;
    text.reserve(bytes.size() / 2);
    for (std::size_t i = 0; i + 1 < bytes.size(); i += 2) {
        char32_t code = unitAt(i);
        if (code >= 0xD800 && code < 0xE000) {
            const char32_t low = unitAt(i + 2);
            const bool isPair = code < 0xDC00 && low >= 0xDC00 && low < 0xE000;
            // D83D DE00 gives 0x10000 + 0xF400 + 0x200 = 0x1F600, and the second unit is skipped.
            // After a lone half the next unit is still decoded by itself.
            code = isPair ? 0x10000 + ((code - 0xD800) << 10) + (low - 0xDC00) : 0xFFFD;
            i += isPair ? 2 : 0;
        }
        AppendUtf8(text, code);
    }
    return text;
}

/// Number of ASCII characters that the text begins with, counted in steps of eight.
std::size_t AsciiPrefix(std::string_view text) {
    std::size_t length = 0;
    for (std::uint64_t block; length + sizeof block <= text.size(); length += sizeof block) {
        std::memcpy(&block, text.data() + length, sizeof block);
        // Tests the top bits of eight bytes at once, whatever the byte order. The result is a
        // multiple of eight and may fall short: ten ASCII letters give 8.
        if (block & 0x8080808080808080u) {
            break;
        }
    }
    return length;
}

} // namespace

std::size_t Utf8CharacterSize(std::string_view text) { return FirstCharacter(text).size; }

bool IsValidUtf8(std::string_view text) {
    text.remove_prefix(AsciiPrefix(text));
    while (!text.empty()) {
        const std::size_t size = Utf8CharacterSize(text);
        if (size == 0) {
            return false;
        }
        text.remove_prefix(size);
        // After a single ASCII character another try would be in vain: the byte that stopped the
        // block test is still within reach, or fewer than eight bytes are left.
        if (size > 1) {
            text.remove_prefix(AsciiPrefix(text));
        }
    }
    return true;
}

std::string ToUtf8(std::string_view bytes) {
    if (IsValidUtf8(bytes)) {
        return std::string(bytes);
    }
    std::string text;
    text.reserve(bytes.size() + bytes.size() / 8);
    for (const char byte : bytes) {
        AppendUtf8(text, AnsiToCode(static_cast<unsigned char>(byte)));
    }
    return text;
}

std::string FileTextToUtf8(std::string_view bytes) {
    if (bytes.starts_with("\xEF\xBB\xBF")) {
        // What follows a UTF-8 mark is taken over without validation.
        return std::string(bytes.substr(3));
    }
    if (bytes.starts_with("\xFF\xFE") || bytes.starts_with("\xFE\xFF")) {
        return Utf16ToUtf8(bytes.substr(2), bytes[0] == '\xFE');
    }
    return ToUtf8(bytes);
}

std::string ToAnsi(std::string_view text, bool *lossless) {
    if (lossless) {
        *lossless = true;
    }
    if (!IsValidUtf8(text)) {
        return std::string(text);
    }
    std::string bytes;
    bytes.reserve(text.size());
    while (!text.empty()) {
        // The text has passed validation, so the size is at least 1 and the loop comes to its end.
        const Character character = FirstCharacter(text);
        const int byte = CodeToAnsi(character.code);
        bytes += byte < 0 ? '?' : static_cast<char>(byte);
        if (byte < 0 && lossless) {
            *lossless = false;
        }
        text.remove_prefix(character.size);
    }
    return bytes;
}

void CopyToFixedText64(std::span<char, 64> field, std::string_view text) {
    std::ranges::fill(field, '\0');
    // `copy` adds no terminator; the zero fill and the limit of 63 provide it. Cutting after the
    // conversion, at one byte per character, can't split a character.
    ToAnsi(text).copy(field.data(), field.size() - 1);
}

} // namespace Utils
