#pragma once

#include "foundation/text/text_encoding.h"

#include <string_view>

namespace App {

struct Character {
    char32_t code;
    std::string_view bytes;
};

/// Takes the first character off a text that is UTF-8 and not empty.
inline Character TakeCharacter(std::string_view &text) {
    const std::string_view bytes = text.substr(0, text[0] & 0x80 ? Utils::Utf8CharacterSize(text) : 1);
    text.remove_prefix(bytes.size());
    char32_t code = bytes[0] & (bytes.size() == 1 ? 0x7F : 0x7F >> bytes.size());
    for (const char byte : bytes.substr(1)) {
        code = code << 6 | (byte & 0x3F);
    }
    return {code, bytes};
}

} // namespace App
