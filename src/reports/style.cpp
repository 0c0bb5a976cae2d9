/*
 * Looks a font name up in a short table, where upper and lower case must match. A name that isn't
 * listed comes back as it is.
 */
#include "reports/style.h"

#include <utility>

namespace App {

std::string InstalledFontFamily(std::string_view fontName) {
    static constexpr std::pair<std::string_view, std::string_view> Families[] = {{"Arial", "Liberation Sans"},
                                                                                 {"Consolas", "Liberation Mono"}};
    for (const auto &[name, family] : Families) {
        if (name == fontName) {
            return std::string(family);
        }
    }
    return std::string(fontName);
}

} // namespace App
