#pragma once

#include "epsg_gui/model/epsg_names.h"

#include <optional>
#include <string>
#include <vector>

namespace Gui {

/// Finds CRSs or coordinate operations in one database, by an entry of a short list (a kind, "RECENTLY USED" or "ALL"),
/// an extent and a part of the name or code. It begins on "RECENTLY USED".
class EntitySearch {
  public:
    EntitySearch(EPSG::CRSSearchKind kind, EPSG_DB &database, bool showDeprecated);
    EntitySearch(EPSG::CoordOpSearchKind kind, EPSG_DB &database, bool showDeprecated);

    EPSG_DB &GetDatabase() const { return *database_; }
    EntityType GetEntityType() const { return type_; }
    std::string GetTitle() const { return std::string(EPSG::EntityTypeName(type_)); }

    std::vector<std::string> GetSelectionEntries() const;
    int GetSelection() const { return selection_; }
    void SetSelection(int index) { selection_ = index; }
    int GetRecentlyUsedIndex() const { return static_cast<int>(kinds_.size()); }
    int GetAllIndex() const { return GetRecentlyUsedIndex() + 1; }

    /// From now on only these are searched, whatever their kind and whether deprecated or not.
    void SetCandidates(EntitySummaries candidates) { candidates_ = std::move(candidates); }
    /// Extent 0 and an empty text leave out nothing. By code; recently used ones newest first.
    EntitySummaries Search(int extentCode, const std::string &text) const;
    void AddRecentCode(int code) const;

  private:
    struct KindEntry {
        std::string text;
        CannedFilter filter;
    };

    EntitySummaries Query(const EPSG::Filter &filter) const;
    EPSG::Filter ExtentFilter(int extentCode) const;
    EntitySummaries RecentlyUsed(const EPSG::Filter &filter) const;

    EPSG_DB *database_;
    EntityType type_;
    bool showDeprecated_;
    EPSG::Filter admitted_;
    std::vector<KindEntry> kinds_;
    int selection_ = 0;
    std::optional<EntitySummaries> candidates_;
};

} // namespace Gui
