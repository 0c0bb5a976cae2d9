/*
 * Holds what all kinds of entity share: running kept statements, writing inside a savepoint,
 * finding codes and their neighbours, and building summary lists. Table and column names come from
 * the kind's `EntityTableInfo` and are joined into the text, while values are bound to question
 * marks. Reads let SQLite's exceptions through; `Write` turns them into false and leaves the
 * reason in the database object.
 */
#include "epsg/database/epsg_dao.h"

#include "epsg/database/epsg_db.h"
#include "epsg/database/statement_cache.h"

#include <atomic>

namespace Domain::EPSG {

namespace {

// Codes of the published dataset are below and above.
constexpr int FirstUserCode = 33000;
// Not a user code itself, and for CRSs `IsLastCode` skips this code and the last one too.
constexpr int FirstCodeAboveUsers = 60000000;
constexpr int LastCodeAboveUsers = 70000000;

std::string Join(std::initializer_list<std::string_view> parts) {
    std::string text;
    for (const std::string_view part : parts) {
        text += part;
    }
    return text;
}

} // namespace

// The table info is kept by reference and must outlive this object.
EPSG_DAO::EPSG_DAO(EPSG_DB &database, EntityType type, const EntityTableInfo &info)
    : database_(database), type_(type), info_(info) {}

EPSG_DAO::~EPSG_DAO() = default;

DB::SQLite &EPSG_DAO::Connection() const { return *database_.connection_; }

DB::SQLiteQuery &EPSG_DAO::Ready(const std::string &sql) const { return database_.statements_->Ready(sql); }

std::vector<int> EPSG_DAO::ReadCodes(const std::string &sql, std::initializer_list<Value> values) const {
    DB::SQLiteQuery &query = Ready(sql);
    for (const Value &value : values) {
        std::visit([&](auto bound) { query.Bind(bound); }, value);
    }
    std::vector<int> codes;
    if (auto row = Connection().QueryPrepared(query)) {
        do {
            codes.push_back(row->GetInt(0));
        } while (row->Next());
        row->RaiseIfFailed();
    }
    return codes;
}

int EPSG_DAO::ReadCode(const std::string &sql, std::initializer_list<Value> values) const {
    const std::vector<int> codes = ReadCodes(sql, values);
    return codes.empty() ? 0 : codes.front();
}

void EPSG_DAO::Execute(const std::string &sql, std::initializer_list<Value> values) const {
    DB::SQLiteQuery &query = Ready(sql);
    for (const Value &value : values) {
        std::visit([&](auto bound) { query.Bind(bound); }, value);
    }
    Connection().ExecuteQuery(query);
}

bool EPSG_DAO::Write(const std::function<bool()> &changes) const {
    try {
        DB::Transaction transaction(Connection());
        if (!changes()) {
            // Leaving without `Commit` undoes the changes, those of a nested `Write` included.
            return false;
        }
        transaction.Commit();
        return true;
    } catch (const DB::SQLiteException &error) {
        // The first reason is kept, so a failure that follows from it can't replace it.
        if (database_.writeError_.empty()) {
            database_.writeError_ = error.Reason;
        }
        return false;
    }
}

template <class Object> void EPSG_DAO::ResolveUsage(Object &object) const {
    const std::string_view table = database_.DAO<Object>().GetTableInfo().table;
    object.extent = nullptr; // a copy from another database points there
    object.scope = nullptr;
    object.areaOfUse = nullptr;
    // From data model 10 on, usages tie an object to its extent and scope; before that its own row
    // names an area of use. Only one way is taken, so the pointers of the other stay null.
    if (database_.IsDataModelV10OrLater()) {
        object.extent = database_.DAO<Extent>().GetExtentForObject(table, object.code);
        object.scope = database_.DAO<Scope>().GetScopeForObject(table, object.code);
    } else {
        object.areaOfUse = database_.DAO<Area>().GetByCode(object.areaOfUseCode);
    }
}

// The body is known only here, so a further kind with usages needs its own line, or linking fails.
template void EPSG_DAO::ResolveUsage(CoordOp &) const;
template void EPSG_DAO::ResolveUsage(CoordRefSys &) const;
template void EPSG_DAO::ResolveUsage(Datum &) const;

void EPSG_DAO::DeleteUsages(int objectCode) {
    if (database_.IsDataModelV10OrLater()) {
        // The table name is part of the condition because codes are unique only within a table: a
        // datum may have the code of a CRS.
        Execute("delete from epsg_usage where object_code = ? and object_table_name = ?", {objectCode, info_.table});
        database_.DAO<Usage>().ClearCache();
    }
}

void EPSG_DAO::NotifyChanged() { database_.NotifyChanged(type_); }

bool EPSG_DAO::IsFirstCode(int code) {
    return ReadCode(Join({"select min(", info_.keyColumn, ") from ", info_.table}), {}) == code;
}

bool EPSG_DAO::IsLastCode(int code) {
    std::string sql = Join({"select max(", info_.keyColumn, ") from ", info_.table});
    if (type_ != EntityType::CoordRefSys) {
        return ReadCode(sql, {}) == code;
    }
    // With the codes 4326, 33001 and 60000005, the last CRS is 33001.
    sql += Join({" where ", info_.keyColumn, " not between ? and ?"});
    return ReadCode(sql, {FirstCodeAboveUsers, LastCodeAboveUsers}) == code;
}

// `code` needn't have a row itself, so this works from a deleted entity too.
int EPSG_DAO::GetNextCode(int code) {
    return ReadCode(Join({"select min(", info_.keyColumn, ") from ", info_.table, " where ", info_.keyColumn, " > ?"}),
                    {code});
}

int EPSG_DAO::GetPreviousCode(int code) {
    return ReadCode(Join({"select max(", info_.keyColumn, ") from ", info_.table, " where ", info_.keyColumn, " < ?"}),
                    {code});
}

int EPSG_DAO::GetHighestUserCode() {
    return ReadCode(Join({"select max(", info_.keyColumn, ") from ", info_.table, " where ", info_.keyColumn,
                          " >= ? and ", info_.keyColumn, " < ?"}),
                    {FirstUserCode, FirstCodeAboveUsers});
}

int EPSG_DAO::NextUserCode() {
    const int highest = GetHighestUserCode();
    // With 33004 as the highest, the next is 33005; gaps below it aren't filled.
    return highest == 0 ? info_.firstUserCode : highest + 1;
}

bool EPSG_DAO::Exists(int code) {
    return ReadCode(Join({"select count(*) from ", info_.table, " where ", info_.keyColumn, " = ?"}), {code}) > 0;
}

std::uint64_t EPSG_DAO::GetIdentity(int code) {
    static std::atomic<std::uint64_t> lastIdentity = 0;
    // One counter serves all kinds and databases, so no number is given to two rows. `try_emplace`
    // keeps a known code's number, though the counter still moves on: a second call may draw 2 and
    // return 1. The entry must go when the row is deleted, or the next row with that code would
    // inherit the identity.
    return Exists(code) ? identities_.try_emplace(code, ++lastIdentity).first->second : 0;
}

std::string EPSG_DAO::BuildListQuery(std::string_view whereClause) const {
    const auto columnOr = [](std::string_view column, std::string_view otherwise) {
        return column.empty() ? otherwise : column;
    };
    // Missing columns become constants, since `GetSummaryList` reads the four by position.
    return Join({"select ", info_.keyColumn, ", ", columnOr(info_.nameColumn, "''"), ", ",
                 info_.hasDeprecated ? "deprecated" : "0", ", ", columnOr(info_.descriptionColumn, "''"), " from ",
                 info_.table, whereClause, " order by ", info_.keyColumn});
}

void EPSG_DAO::GetSummaryList(std::vector<EntitySummary> &summaries, const Filter &filter) {
    // Cleared before the test for a key column, so a kind without one gives an empty list, not the
    // caller's old one.
    summaries.clear();
    if (info_.keyColumn.empty()) {
        return;
    }
    // The text varies with the filter, so this statement lives for one call and isn't kept. The
    // filter that wrote the question marks also binds them.
    DB::SQLiteQuery query = Connection().Prepare(BuildListQuery(filter.GetWhereClause()));
    filter.BindTo(query);
    if (auto row = Connection().QueryPrepared(query)) {
        do {
            EntitySummary &summary = summaries.emplace_back();
            summary.code = row->GetInt(0);
            summary.name = row->GetString(1);
            summary.deprecated = row->GetBool(2);
            summary.description = row->GetString(3);
        } while (row->Next());
        row->RaiseIfFailed();
    }
}

} // namespace Domain::EPSG
