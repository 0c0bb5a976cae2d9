/*
 * Opens the QC parameters database at version 9 and builds the filters for its rows. The
 * constructor hands SetUp a walk over the table list, which serves to create tables, add columns
 * and fill in the DAO members.
 */
#include "qc/store/qc_parms_db.h"

#include "qc/store/qc_parms_tables.h"

namespace DB {

namespace {

// A table goes when the file's version is below the number. From version 4, `config_node_mapping`
// and `streamer_config` are dropped and made anew, while both set tables stay.
constexpr Schema::Drop Drops[] = {
    {3, "config_node_set"},
    {3, "config_node_mapping_set"},
    {5, "config_node_mapping"},
    {9, "streamer_config"},
};

/// The nodes of dropped sets stay; no new set may take over their ids.
constexpr std::string_view KeepSetIdsApart =
    "insert into sqlite_sequence (name, seq) select 'config_node_set', highest from "
    "(select ifnull(max(set_id), 0) as highest from config_node) "
    "where not exists (select 1 from sqlite_sequence where name = 'config_node_set')";

int StoredNumber(auto value) { return static_cast<int>(value); }

} // namespace

QCParmsDB::QCParmsDB(const std::string &path, OpenMode mode) : VersionedDB(path, mode) {
    SetUp({.version = 9, .drops = Drops, .afterMigration = KeepSetIdsApart}, [this](auto take) {
        // `this->*member` is the member itself and no copy, so the DAO that SetUp assigns arrives
        // in this object.
        ForEachQCParmsTable([&](const auto &table, auto member) { take(table, this->*member); });
    });
}

QCTypeFilter::QCTypeFilter(Domain::QCType qcType) : SQLiteDBFilter("where qc_type = ?", {StoredNumber(qcType)}) {}

ConfigSetFilter::ConfigSetFilter(Domain::QCType qcType, const std::string &name)
    : SQLiteDBFilter("where qc_type = ? and name = ?", {StoredNumber(qcType), name}) {}

ConfigSetIdFilter::ConfigSetIdFilter(int setId) : SQLiteDBFilter("where set_id = ?", {setId}) {}

QCParmsCurrentSetFilter::QCParmsCurrentSetFilter(Domain::QCParmsSetMode mode, Domain::QCType qcType)
    : SQLiteDBFilter("where mode = ? and qc_type = ?", {StoredNumber(mode), StoredNumber(qcType)}) {}

} // namespace DB
