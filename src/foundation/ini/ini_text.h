#pragma once

#include <cstddef>
#include <list>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace App {

/// The text of an ini file, changed key by key while everything else in it stays: comments, unread lines, their order.
/// Names don't tell upper from lower case. Of a repeated section or key only the first counts.
class IniText {
  public:
    IniText() : IniText(std::string_view()) {}
    explicit IniText(std::string_view text);
    IniText(IniText &&) = default;
    IniText &operator=(IniText &&) = default;

    std::string Text() const;
    std::vector<std::string> AllLines() const;

    bool HasSection(std::string_view section) const;
    std::size_t KeyCount(std::string_view section) const;
    /// What stands after "=" with its blanks.
    std::optional<std::string_view> Find(std::string_view section, std::string_view key) const;
    /// Blanks around the stored value don't matter.
    bool Holds(std::string_view section, std::string_view key, std::string_view value) const;

    /// These tell whether the text is another one now. A new key goes to the end of its section, a new section to the
    /// end of the file; line breaks become blanks.
    bool Set(std::string_view section, std::string_view key, std::string_view value);
    bool EraseKey(std::string_view section, std::string_view key);
    bool EraseSection(std::string_view section);

  private:
    using Lines = std::list<std::string>;

    struct Section {
        std::string name;   ///< in lower case
        std::string header; ///< the whole line; empty above the first section and after erasing
        Lines lines;
        Lines tail; ///< what follows the first blank line below the last key; new keys stand before it
        std::unordered_map<std::string, Lines::iterator> keys;
        std::unordered_multimap<std::string, Lines::iterator> repeatedKeys;
    };

    Section &AddSection(std::string_view name, std::string_view header);
    Section &AppendSection(std::string_view name);
    static void AddLine(Section &section, std::string_view line);
    static void AddKey(Section &section, std::string_view key, std::string_view line);
    Section *FindSection(std::string_view name) const;

    std::list<Section> sections_;
    std::unordered_map<std::string, Section *> byName_; ///< points into `sections_`
    std::string lineEnd_ = "\n";
};

} // namespace App
