/*
 * Keeps a list of codes per entity type in an INI file, each type in its own section. A change
 * reads the whole list, edits it, writes it back and saves at once.
 */
#include "epsg/database/epsg_recent_codes.h"

#include "foundation/files/paths.h"
#include "foundation/ini/ini_settings.h"

#include <algorithm>

namespace Domain::EPSG {

namespace {

constexpr std::size_t MaxCodes = 100;
constexpr std::string_view Key = "Codes";

// A code that isn't in the list leaves it unchanged.
void EraseFirst(std::vector<int> &codes, int code) {
    if (const auto found = std::find(codes.begin(), codes.end(), code); found != codes.end()) {
        codes.erase(found);
    }
}

} // namespace

RecentCodes::RecentCodes(const std::string &filePath, EntityType entityType) : entityType_(entityType) {
    Utils::ForceFolderExists(Utils::ExtractFileDir(filePath));
    settings_ = std::make_unique<App::IniSettings>(filePath, false, static_cast<int>(MaxCodes));
}

// Defined here because the header only declares IniSettings, and `unique_ptr` needs the complete
// type to delete it.
RecentCodes::~RecentCodes() = default;

std::string RecentCodes::GetSectionName() const { return "RECENT_" + std::string(EntityTypeShortName(entityType_)); }

std::vector<int> RecentCodes::GetCodes() const { return settings_->ReadIntList(GetSectionName(), Key); }

void RecentCodes::AddCode(int code) {
    std::vector<int> codes = GetCodes();
    // Removing the code first avoids duplicates: adding 5 to 7, 5, 9 gives 5, 7, 9.
    EraseFirst(codes, code);
    codes.insert(codes.begin(), code);
    // Drops the oldest code once there are 101. The minimum keeps `resize` from padding a shorter
    // list with zeros.
    codes.resize(std::min(codes.size(), MaxCodes));
    WriteCodes(codes);
}

void RecentCodes::RemoveCode(int code) {
    std::vector<int> codes = GetCodes();
    EraseFirst(codes, code);
    WriteCodes(codes);
}

void RecentCodes::WriteCodes(const std::vector<int> &codes) {
    settings_->WriteIntList(GetSectionName(), Key, codes);
    settings_->Save();
}

} // namespace Domain::EPSG
