/*
 * Splits semicolon-separated field texts into their parts in the constructors and joins them again
 * in ToText.
 */
#include "px11/values/references.h"

#include "foundation/text/string_utils.h"

namespace Domain::Px11 {

REFDefinition::REFDefinition(std::string_view text) {
    const std::vector<std::string> parts = Utils::SplitString(text, ';', true);
    // With any other count the fields keep their defaults and ToText gives an empty text.
    if (parts.size() == 4) {
        number = Utils::TextToIntDef(parts[0], 0);
        Utils::SplitIntegerList(parts[1], list);
        name = parts[2];
        code = Utils::TextToIntDef(parts[3], 0);
        set = true;
    }
}

std::string REFDefinition::ToText() const {
    return set ? Utils::Int64ToText(number) + ';' + Utils::JoinIntegerList(list) + ';' + name + ';' +
                     Utils::Int64ToText(code)
               : std::string();
}

REF::REF(std::string_view text) {
    if (!text.empty()) {
        for (std::string &part : Utils::SplitString(text, ';', true)) {
            values.emplace_back(std::move(part), VariantDataType::None);
        }
    }
}

std::string REF::ToText() const {
    std::string text;
    for (const Variant &value : values) {
        // Only the first value, known by its address, goes without a separator, so an empty text
        // followed by "3" still gives ";3".
        text += (&value == values.data() ? "" : ";") + value.GetText();
    }
    return text;
}

} // namespace Domain::Px11
