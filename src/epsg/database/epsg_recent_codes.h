#pragma once

#include "epsg/entities/epsg_definitions.h"

#include <memory>
#include <string>
#include <vector>

namespace App {
class IniSettings;
}

namespace Domain::EPSG {

/// The entities of one kind that the user picked last, newest first, at most 100. Make one for each operation, with the
/// path that `EPSG_DB::GetRecentCodesPath` gives. Without a writable file the lists are empty and changes are lost.
class RecentCodes {
  public:
    RecentCodes(const std::string &filePath, EntityType entityType);
    ~RecentCodes();

    std::vector<int> GetCodes() const;
    /// Puts the code first.
    void AddCode(int code);
    void RemoveCode(int code);

  private:
    std::string GetSectionName() const;
    void WriteCodes(const std::vector<int> &codes);

    std::unique_ptr<App::IniSettings> settings_;
    EntityType entityType_;
};

} // namespace Domain::EPSG
