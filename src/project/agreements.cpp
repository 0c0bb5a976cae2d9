#include "project/agreements.h"

#include "foundation/ini/ini_settings.h"

#include <algorithm>

namespace App {

namespace {

constexpr std::string_view Section = "AGREED";

/// Each fact behind its length, so that no two lists make the same entry, whatever characters names have.
std::string Entry(const std::vector<std::string> &facts) {
    std::string entry = std::to_string(facts.size());
    for (const std::string &fact : facts) {
        entry.append("|").append(std::to_string(fact.size())).append(":").append(fact);
    }
    return entry + "|"; // a fact's last blank isn't the line's
}

} // namespace

bool HasAgreed(std::string_view question, const std::vector<std::string> &facts) {
    const IniSettings settings({}, true);
    return std::ranges::count(settings.ReadStringList(Section, question), Entry(facts)) > 0;
}

bool RememberAgreement(std::string_view question, const std::vector<std::string> &facts) {
    if (HasAgreed(question, facts)) {
        return true;
    }
    IniSettings settings({}, true);
    std::vector<std::string> entries = settings.ReadStringList(Section, question);
    entries.push_back(Entry(facts));
    settings.WriteStringList(Section, question, entries);
    return settings.IsOk() && settings.Save();
}

} // namespace App
