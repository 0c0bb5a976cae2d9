/*
 * Stores named lists of trend items per QC type, the name of the current list, and one list of
 * reference streamers. Each operation hands a lambda to Read or Write of the base class, which
 * supply the database, so the lambdas hold just the row handling. Order is stored as a number with
 * each row and restored on reading, since both lists depend on it.
 */
#include "qc/acceptance/taste_config.h"

#include "qc/store/db/db_access.h"
#include "qc/store/db/qc_filters.h"
#include "qc/store/qc_parms_db.h"

#include <algorithm>

namespace Domain {

using DB::QCParmsDB;

bool TasteConfig::SaveTrendConfigSet(QCType type, const std::string &name, const std::vector<std::string> &items) {
    return Write([&](QCParmsDB &database) {
        DB::Delete(database.trendConfigSetDao, DB::ConfigSetFilter(type, name));
        // The new row goes in with id 0, and the id that Insert returns ties the items to it, so
        // the set must be inserted before them.
        const int setId = DB::Insert(database.trendConfigSetDao, {0, type, name});
        for (int position = 0; position < std::ssize(items); ++position) {
            DB::Insert(database.trendConfigItemDao, {0, setId, items[position], position});
        }
    });
}

bool TasteConfig::DeleteTrendConfigSet(QCType type, const std::string &name) {
    return Write([&](QCParmsDB &database) { DB::Delete(database.trendConfigSetDao, DB::ConfigSetFilter(type, name)); });
}

bool TasteConfig::TrendConfigSetExists(QCType type, const std::string &name) {
    // A database that can't be read gives no names, so false doesn't prove that the set is
    // missing.
    return std::ranges::count(ReadTrendConfigSetNames(type), name) > 0;
}

bool TasteConfig::ReadTrendConfigItems(QCType type, const std::string &name, std::vector<std::string> &items) {
    return Read([&](QCParmsDB &database) {
        const auto set = DB::ReadFirst(database.trendConfigSetDao, DB::ConfigSetFilter(type, name));
        // Cleared inside the lambda, so that the caller's list survives when the lambda doesn't
        // run. A set without items gives true and an empty list, a missing set false.
        items.clear();
        if (!set) {
            return false;
        }
        auto rows = DB::ReadAll(database.trendConfigItemDao, DB::ConfigSetIdFilter(set->id));
        std::ranges::stable_sort(rows, {}, &QCProcessTrendConfigItem::sort_order);
        for (const QCProcessTrendConfigItem &row : rows) {
            items.push_back(row.config);
        }
        return true;
    });
}

std::vector<std::string> TasteConfig::ReadTrendConfigSetNames(QCType type) {
    std::vector<std::string> names;
    Read([&](QCParmsDB &database) {
        for (const QCProcessTrendConfigSet &set : DB::ReadAll(database.trendConfigSetDao, DB::QCTypeFilter(type))) {
            names.push_back(set.name);
        }
        return true;
    });
    return names;
}

bool TasteConfig::SetCurrentTrendConfigSet(QCType type, const std::string &name) {
    return WriteCurrentName(QCParmsSetMode::TrendConfig, type, name);
}

std::string TasteConfig::ReadCurrentTrendConfigSetName(QCType type) {
    return ReadCurrentName(QCParmsSetMode::TrendConfig, type);
}

bool TasteConfig::HasStreamerConfig() {
    P1Streamers streamers;
    return ReadStreamerConfig(streamers);
}

bool TasteConfig::SaveStreamerConfig(P1Streamers &streamers) {
    int position = 0;
    // Numbered from 0 in the caller's own list before the write, so the new numbers remain there
    // even if the write fails.
    for (P1Streamer &streamer : streamers.GetStreamers()) {
        streamer.idx = position++;
    }
    return Write([&](QCParmsDB &database) { DB::ReplaceAll(database.streamerConfigDao, streamers.GetStreamers()); });
}

bool TasteConfig::ReadStreamerConfig(P1Streamers &streamers) {
    // Cleared before the database is tried, unlike the trend items, so old streamers can't be
    // taken for stored ones.
    streamers.Clear();
    return Read([&](QCParmsDB &database) {
        streamers.GetStreamers() = DB::ReadAll(database.streamerConfigDao, DB::OrderFilter("idx"));
        return streamers.HasStreamers();
    });
}

bool TasteConfig::MatchesStreamerConfig(const P1Streamers &streamers) {
    P1Streamers reference;
    // The result can be ignored: after a failed read the comparison is with an empty list.
    ReadStreamerConfig(reference);
    return reference == streamers;
}

} // namespace Domain
