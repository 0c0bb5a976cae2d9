/*
 * Searches the CRSs or the coordinate operations of one database. The constructor fixes the entity
 * type and the kinds on offer; the selection index then stands for a kind, the recently used codes
 * or everything. `Search` combines this with the extent, reads the rows through `Query` or
 * `RecentlyUsed`, and drops those without the text. Where candidates are set, they take the place
 * of the kind and deprecation filters.
 */
#include "epsg_gui/model/entity_search.h"

#include "epsg/database/epsg_db.h"
#include "epsg/database/epsg_recent_codes.h"
#include "foundation/text/string_utils.h"

#include <algorithm>
#include <set>

using namespace Domain::EPSG;

namespace Gui {

EntitySearch::EntitySearch(CRSSearchKind kind, EPSG_DB &database, bool showDeprecated)
    : database_(&database), type_(EntityType::CoordRefSys), showDeprecated_(showDeprecated),
      admitted_(FilterCRS(kind)) {
    const std::pair<CRSKind, KindEntry> entries[] = {
        {CRSKind::Geographic2D, {"GEOGRAPHIC 2D", CannedFilter::Geographic2DCRS}},
        {CRSKind::Geographic3D, {"GEOGRAPHIC 3D", CannedFilter::Geographic3DCRS}},
        {CRSKind::Projected, {"PROJECTED", CannedFilter::ProjectedCRS}},
        {CRSKind::Compound, {"COMPOUND", CannedFilter::CompoundCRS}},
        {CRSKind::Vertical, {"VERTICAL", CannedFilter::VerticalCRS}},
        {CRSKind::Engineering, {"ENGINEERING", CannedFilter::EngineeringCRS}}};
    // A sample CRS is given each kind in turn, so the kinds offered follow the same rule as the
    // search kind. `ProjectedGeographicOrGeocentric` gets none of them, which leaves "RECENTLY
    // USED" at 0 and "ALL" at 1.
    CoordRefSys sample;
    for (const auto &[crsKind, entry] : entries) {
        sample.kind = crsKind;
        if (kind != CRSSearchKind::ProjectedGeographicOrGeocentric && sample.MatchesKindFilter(kind)) {
            kinds_.push_back(entry);
        }
    }
    // Has to follow the filling of `kinds_`, whose size is this index: with three kinds it is 3,
    // and "ALL" is 4.
    selection_ = GetRecentlyUsedIndex();
}

EntitySearch::EntitySearch(CoordOpSearchKind kind, EPSG_DB &database, bool showDeprecated)
    : database_(&database), type_(EntityType::CoordOp), showDeprecated_(showDeprecated),
      admitted_(FilterCoordOp(kind)) {
    if (kind == CoordOpSearchKind::Any) {
        kinds_.push_back({"CONVERSION", CannedFilter::Conversions});
    }
    if (kind == CoordOpSearchKind::Any || kind == CoordOpSearchKind::TransformationOrConcatenated) {
        kinds_.push_back({"TRANSFORMATION", CannedFilter::Transformations});
        kinds_.push_back({"CONCATENATED", CannedFilter::ConcatenatedOperations});
    }
    selection_ = GetRecentlyUsedIndex();
}

// The order must match the indexes: the kinds, then "RECENTLY USED", then "ALL".
std::vector<std::string> EntitySearch::GetSelectionEntries() const {
    std::vector<std::string> texts;
    for (const KindEntry &entry : kinds_) {
        texts.push_back(entry.text);
    }
    texts.insert(texts.end(), {"RECENTLY USED", "ALL"});
    return texts;
}

EntitySummaries EntitySearch::Search(int extentCode, const std::string &text) const {
    const bool isRecent = selection_ == GetRecentlyUsedIndex();
    const Filter extent = ExtentFilter(extentCode);
    EntitySummaries rows;
    if (candidates_) {
        // The query only tells which codes fit. The rows themselves come from the candidates and
        // keep their order.
        std::set<int> codes;
        for (const EPSG::EntitySummary &row : isRecent ? RecentlyUsed(extent) : Query(extent)) {
            codes.insert(row.code);
        }
        std::ranges::copy_if(*candidates_, std::back_inserter(rows),
                             [&](const EPSG::EntitySummary &row) { return codes.contains(row.code); });
    } else {
        // "ALL", or an index outside the list such as -1, falls back to everything that the search
        // kind admits.
        const bool isKind = selection_ >= 0 && selection_ < GetRecentlyUsedIndex();
        const CombinedFilter filter(isKind ? SimpleFilter(kinds_[selection_].filter) : admitted_, extent,
                                    SimpleFilter(showDeprecated_ ? CannedFilter::None : CannedFilter::NotDeprecated));
        rows = isRecent ? RecentlyUsed(filter) : Query(filter);
    }
    // The text may be part of the code or of the name: "326" finds code 32633 whatever its name.
    std::erase_if(rows, [&](const EPSG::EntitySummary &row) {
        return !text.empty() && !Utils::ContainsText(std::to_string(row.code), text) &&
               !Utils::ContainsText(row.name, text, true);
    });
    return rows;
}

void EntitySearch::AddRecentCode(int code) const { RecentCodes(database_->GetRecentCodesPath(), type_).AddCode(code); }

EntitySummaries EntitySearch::Query(const Filter &filter) const {
    EntitySummaries rows;
    database_->GetDAO(type_)->GetSummaryList(rows, filter);
    return rows;
}

// Databases with data model 10 or later are filtered by extent, older ones by area.
Filter EntitySearch::ExtentFilter(int extentCode) const {
    if (extentCode == 0) {
        return NoFilter();
    }
    if (type_ == EntityType::CoordRefSys) {
        return database_->IsDataModelV10OrLater() ? Filter(FilterCRSByExtent(extentCode)) : FilterCRSByArea(extentCode);
    }
    return database_->IsDataModelV10OrLater() ? Filter(FilterCoordOpByExtent(extentCode))
                                              : FilterCoordOpByArea(extentCode);
}

EntitySummaries EntitySearch::RecentlyUsed(const Filter &filter) const {
    EPSG_DAO &dao = *database_->GetDAO(type_);
    RecentCodes recent(database_->GetRecentCodesPath(), type_);
    EntitySummaries rows;
    // One query for each code keeps the order of the recent list, which a single query for all of
    // them would lose.
    for (const int code : recent.GetCodes()) {
        const EntitySummaries found =
            Query(CombinedFilter(FilterFieldByCode(dao.GetTableInfo().keyColumn, code), filter));
        rows.insert(rows.end(), found.begin(), found.end());
        // Reference and user database share the list, so what one of them lacks may well be in the other.
        if (!IsEpsgCode(code) && !database_->IsReference() && !dao.Exists(code)) {
            // Only a user code that a database other than the reference lacks is forgotten. One
            // that the filter merely leaves out stays in the list.
            recent.RemoveCode(code);
        }
    }
    return rows;
}

} // namespace Gui
