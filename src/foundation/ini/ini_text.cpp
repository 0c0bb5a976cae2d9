#include "foundation/ini/ini_text.h"

#include "foundation/text/string_utils.h"

namespace App {

namespace {

bool IsHeader(std::string_view trimmed) {
    return trimmed.size() > 1 && trimmed.front() == '[' && trimmed.back() == ']';
}

std::string_view KeyOf(std::string_view line) { return Utils::Trim(line.substr(0, line.find('='))); }

std::string_view ValueOf(std::string_view line) {
    const std::size_t equals = line.find('=');
    return equals == line.npos ? std::string_view() : line.substr(equals + 1);
}

std::string MapKey(std::string_view name) { return Utils::LowerCase(Utils::Trim(name)); }

std::string OnOneLine(std::string_view text) {
    std::string line;
    line.reserve(text.size());
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '\n' && i > 0 && text[i - 1] == '\r') {
            continue;
        }
        line += text[i] == '\n' || text[i] == '\r' ? ' ' : text[i];
    }
    return line;
}

} // namespace

IniText::IniText(std::string_view text) {
    Section *section = &AddSection({}, {});
    if (const std::size_t end = text.find('\n'); end != text.npos && end > 0 && text[end - 1] == '\r') {
        lineEnd_ = "\r\n";
    }
    while (!text.empty()) {
        const std::size_t end = text.find('\n');
        std::string_view line = text.substr(0, end);
        text.remove_prefix(end == text.npos ? text.size() : end + 1);
        if (line.ends_with('\r')) {
            line.remove_suffix(1);
        }
        const std::string_view trimmed = Utils::Trim(line);
        if (IsHeader(trimmed)) {
            section = &AddSection(Utils::Trim(trimmed.substr(1, trimmed.size() - 2)), line);
        } else {
            AddLine(*section, line);
        }
    }
}

IniText::Section &IniText::AddSection(std::string_view name, std::string_view header) {
    Section &section = sections_.emplace_back();
    section.name = MapKey(name);
    section.header = header;
    if (!header.empty()) {
        byName_.try_emplace(section.name, &section);
    }
    return section;
}

void IniText::AddLine(Section &section, std::string_view line) {
    const std::string_view trimmed = Utils::Trim(line);
    if (!trimmed.empty() && trimmed.front() != ';') {
        section.lines.splice(section.lines.end(), section.tail);
        AddKey(section, KeyOf(line), line);
    } else if (trimmed.empty() || !section.tail.empty()) {
        section.tail.emplace_back(line);
    } else {
        section.lines.emplace_back(line);
    }
}

void IniText::AddKey(Section &section, std::string_view key, std::string_view line) {
    const auto position = section.lines.emplace(section.lines.end(), line);
    std::string name = MapKey(key);
    if (!section.keys.try_emplace(name, position).second) {
        section.repeatedKeys.emplace(std::move(name), position);
    }
}

std::string IniText::Text() const {
    std::string text;
    for (const std::string &line : AllLines()) {
        text.append(line).append(lineEnd_);
    }
    return text;
}

std::vector<std::string> IniText::AllLines() const {
    std::vector<std::string> lines;
    for (const Section &section : sections_) {
        if (!section.header.empty()) {
            lines.push_back(section.header);
        }
        lines.insert(lines.end(), section.lines.begin(), section.lines.end());
        lines.insert(lines.end(), section.tail.begin(), section.tail.end());
    }
    return lines;
}

IniText::Section *IniText::FindSection(std::string_view name) const {
    const auto found = byName_.find(MapKey(name));
    return found == byName_.end() ? nullptr : found->second;
}

bool IniText::HasSection(std::string_view section) const { return FindSection(section); }

std::size_t IniText::KeyCount(std::string_view section) const {
    const Section *inSection = FindSection(section);
    return inSection ? inSection->keys.size() : 0;
}

std::optional<std::string_view> IniText::Find(std::string_view section, std::string_view key) const {
    const Section *inSection = FindSection(section);
    if (!inSection) {
        return {};
    }
    const auto found = inSection->keys.find(MapKey(key));
    if (found == inSection->keys.end()) {
        return {};
    }
    return ValueOf(*found->second);
}

bool IniText::Holds(std::string_view section, std::string_view key, std::string_view value) const {
    const auto stored = Find(section, key);
    return stored && (*stored == value || Utils::Trim(*stored) == value);
}

IniText::Section &IniText::AppendSection(std::string_view name) {
    Section &last = sections_.back();
    const bool atStart = sections_.size() == 1 && last.lines.empty() && last.tail.empty();
    if (!atStart && (last.tail.empty() || !Utils::Trim(last.tail.back()).empty())) {
        last.tail.emplace_back();
    }
    const std::string text = OnOneLine(Utils::Trim(name));
    Section &section = AddSection(text, "[" + text + "]");
    section.tail.emplace_back();
    return section;
}

bool IniText::Set(std::string_view section, std::string_view key, std::string_view value) {
    const std::string text = OnOneLine(value);
    if (Holds(section, key, text)) {
        return false;
    }
    Section *inSection = FindSection(section);
    if (!inSection) {
        inSection = &AppendSection(section);
    }
    const auto found = inSection->keys.find(MapKey(key));
    if (found != inSection->keys.end()) {
        std::string &line = *found->second;
        line = std::string(KeyOf(line)) + "=" + text;
    } else {
        const std::string name = OnOneLine(Utils::Trim(key));
        AddKey(*inSection, name, name + "=" + text);
    }
    return true;
}

bool IniText::EraseKey(std::string_view section, std::string_view key) {
    Section *inSection = FindSection(section);
    if (!inSection) {
        return false;
    }
    const auto found = inSection->keys.find(MapKey(key));
    if (found == inSection->keys.end()) {
        return false;
    }
    // A repetition left behind would count the next time the file is read.
    const auto [first, last] = inSection->repeatedKeys.equal_range(found->first);
    for (auto repeated = first; repeated != last; ++repeated) {
        inSection->lines.erase(repeated->second);
    }
    inSection->repeatedKeys.erase(first, last);
    inSection->lines.erase(found->second);
    inSection->keys.erase(found);
    return true;
}

bool IniText::EraseSection(std::string_view section) {
    if (!FindSection(section)) {
        return false;
    }
    const std::string name = MapKey(section);
    for (Section &each : sections_) {
        if (each.name != name || each.header.empty()) {
            continue;
        }
        each.header.clear();
        each.lines.clear();
        each.keys.clear();
        each.repeatedKeys.clear();
        // Comments behind the blank line belong to the section that follows.
        if (!each.tail.empty()) {
            each.tail.pop_front();
        }
    }
    byName_.erase(name);
    return true;
}

} // namespace App
