#include "qc/store/qc_parms_db.h"

#include "qc/store/qc_parms_tables.h"

#include <algorithm>

namespace DB {

namespace {

constexpr int CurrentVersion = 9;

/// What files of older versions lose: the layout of these tables changed beyond adding columns.
constexpr struct {
    int belowVersion;
    std::string_view statement;
} Migrations[] = {
    {3, "drop table if exists config_node_set"},
    {3, "drop table if exists config_node_mapping_set"},
    {5, "drop table if exists config_node_mapping"},
    {9, "drop table if exists streamer_config"},
};

/// The nodes of dropped sets stay; no new set may take over their ids.
constexpr std::string_view KeepSetIdsApart =
    "insert into sqlite_sequence (name, seq) select 'config_node_set', highest from "
    "(select ifnull(max(set_id), 0) as highest from config_node) "
    "where not exists (select 1 from sqlite_sequence where name = 'config_node_set')";

int StoredNumber(auto value) { return static_cast<int>(value); }

} // namespace

QCParmsDB::QCParmsDB(const std::string &path, OpenMode mode) : SQLiteDB(path, mode, Durability::UserData) {
    if (HasErrors()) {
        return;
    }
    ForEachQCParmsTable([this](const auto &table, auto) { AddTable(table); });
    if (!IsReadOnly()) {
        BringToCurrentVersion();
    }
    if (!HasErrors()) {
        ForEachQCParmsTable([this](const auto &table, auto member) { this->*member = AddDao(table); });
    }
}

/// Files of newer versions keep their number.
void QCParmsDB::BringToCurrentVersion() {
    if (GetUserVersion() >= CurrentVersion) {
        CreateSchema(GetUserVersion());
        return;
    }
    // Has no effect inside the transaction, where dropping a table would delete the rows that refer to it.
    DisableForeignKeys();
    bool isOldFile = false;
    {
        Transaction transaction(*Connection());
        const int version = GetUserVersion(); // another thread may have been faster
        isOldFile = version > 0 && version < CurrentVersion;
        if (isOldFile) {
            for (const auto &migration : Migrations) {
                if (version < migration.belowVersion) {
                    Connection()->Execute(migration.statement);
                }
            }
        }
        CreateSchema(std::max(version, CurrentVersion));
        ForEachQCParmsTable([this](const auto &table, auto) { AddMissingColumns(table); });
        if (isOldFile) {
            Connection()->Execute(KeepSetIdsApart);
        }
        if (!HasErrors()) {
            transaction.Commit();
        }
    }
    ApplyDefaultPragmas();
    if (isOldFile) {
        Execute("vacuum");
    }
}

QCTypeFilter::QCTypeFilter(Domain::QCType qcType) : SQLiteDBFilter("where qc_type = ?", {StoredNumber(qcType)}) {}

ConfigSetFilter::ConfigSetFilter(Domain::QCType qcType, const std::string &name)
    : SQLiteDBFilter("where qc_type = ? and name = ?", {StoredNumber(qcType), name}) {}

ConfigSetIdFilter::ConfigSetIdFilter(int setId) : SQLiteDBFilter("where set_id = ?", {setId}) {}

QCParmsCurrentSetFilter::QCParmsCurrentSetFilter(Domain::QCParmsSetMode mode, Domain::QCType qcType)
    : SQLiteDBFilter("where mode = ? and qc_type = ?", {StoredNumber(mode), StoredNumber(qcType)}) {}

} // namespace DB
