#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// The numbers of palette and attributes files: four bytes, the lowest first.
namespace Gui {

inline void AppendWord(std::string &bytes, std::uint32_t word) {
    for (int shift = 0; shift < 32; shift += 8) {
        bytes += static_cast<char>(word >> shift);
    }
}

/// Off the front of at least four bytes.
inline std::uint32_t TakeWord(std::string_view &bytes) {
    std::uint32_t word = 0;
    for (int i = 3; i >= 0; --i) {
        word = word << 8 | static_cast<unsigned char>(bytes[i]);
    }
    bytes.remove_prefix(4);
    return word;
}

} // namespace Gui
