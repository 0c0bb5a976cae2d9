#pragma once

#include "epsg/database/epsg_filters.h"
#include "epsg/entities/epsg_entities.h"

#include <cstdint>
#include <functional>
#include <initializer_list>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <variant>
#include <vector>

namespace DB {
class SQLite;
class SQLiteQuery;
} // namespace DB

/// Table access of an EPSG database: one object per kind of entity, made and owned by `EPSG_DB`.
///
/// Entities that it hands out are its own: callers keep pointers as long as the database is open and never delete them.
/// After a change notice they should ask again by code, since an entity that has left the cache is no longer updated.
/// Reads raise `DB::SQLiteException`, writes answer false.
namespace Domain::EPSG {

class EPSG_DB;

/// How a kind's table is read and numbered.
struct EntityTableInfo {
    std::string_view table;
    std::string_view keyColumn = {};         ///< empty when rows have no code of their own
    std::string_view nameColumn = {};        ///< empty for none
    std::string_view descriptionColumn = {}; ///< empty for none; shown in lists; the kind of a CRS
    std::string_view orderColumn = {};       ///< of `Select`; empty for the key
    bool hasDeprecated = true;
    bool isReadOnly = false; ///< rows are written with those of another kind, or not at all
    int firstUserCode = 0;   ///< of the first entity that a user adds
};

/// What works without knowing the kind: navigation, codes, lists, and entities by their base class.
class EPSG_DAO {
  public:
    virtual ~EPSG_DAO();
    EPSG_DAO(const EPSG_DAO &) = delete;
    EPSG_DAO &operator=(const EPSG_DAO &) = delete;

    EntityType GetEntityType() const { return type_; }
    const EntityTableInfo &GetTableInfo() const { return info_; }

    bool IsFirstCode(int code);
    /// For CRSs the codes from 60000000 to 70000000 don't count.
    bool IsLastCode(int code);
    /// 0 when there is none.
    int GetNextCode(int code);
    int GetPreviousCode(int code);
    int GetFirstUserCode() const { return info_.firstUserCode; }
    /// 0 when the table holds no user's entity.
    int GetHighestUserCode();
    /// Not reserved: two callers that ask before either saves get the same.
    int NextUserCode();
    bool Exists(int code);
    /// Tells the row from every other that the program has seen: from that of the same code in another database, and
    /// from one that gets the code after this one was deleted. 0 when there is no such row.
    std::uint64_t GetIdentity(int code);

    void GetAllSummaries(std::vector<EntitySummary> &summaries) { GetSummaryList(summaries, NoFilter()); }
    /// In order of the code.
    void GetSummaryList(std::vector<EntitySummary> &summaries, const Filter &filter);

    /// The same as the typed operations of `EPSG_Entity_DAO`, for code that serves every kind.
    virtual std::unique_ptr<Entity> NewEntity() const = 0;
    virtual Entity *GetEntity(int code) = 0;
    virtual Entity *AddEntity(std::unique_ptr<Entity> entity) = 0;
    virtual bool SaveEntity(const Entity &entity) = 0;
    /// False when there is no such row or the database refuses.
    virtual bool Delete(int code) = 0;

    /// Entities read from now on are read anew. Those handed out stay alive until the database closes.
    virtual void ClearCache() = 0;
    /// While off, entities that aren't in the cache yet are made anew at every read, and saves resolve no references:
    /// for filling a database in bulk.
    void EnableCache() { caching_ = true; }
    void DisableCache() { caching_ = false; }

  protected:
    /// A value for a "?".
    using Value = std::variant<int, std::string_view>;

    EPSG_DAO(EPSG_DB &database, EntityType type, const EntityTableInfo &info);

    /// The select behind the summary lists: code, name, deprecated, description.
    virtual std::string BuildListQuery(std::string_view whereClause) const;
    /// The first column of each row. This and the next keep the compiled statement for later calls.
    std::vector<int> ReadCodes(const std::string &sql, std::initializer_list<Value> values) const;
    /// The first of them, 0 for none.
    int ReadCode(const std::string &sql, std::initializer_list<Value> values) const;
    void Execute(const std::string &sql, std::initializer_list<Value> values) const;
    /// Runs the changes as one savepoint; false when they say so or SQLite refuses, and then nothing has changed.
    bool Write(const std::function<bool()> &changes) const;
    /// Sets where a CRS, datum or operation applies, and for what.
    template <class Object> void ResolveUsage(Object &object) const;
    /// What ties an object of this table to its extents and scopes goes with the object.
    void DeleteUsages(int objectCode);
    void NotifyChanged();
    DB::SQLite &Connection() const;
    /// The kept statement of this text, to bind and to run to its end.
    DB::SQLiteQuery &Ready(const std::string &sql) const;

    EPSG_DB &database_;
    bool caching_ = true;
    std::unordered_map<int, std::uint64_t> identities_; ///< by code, of the rows that somebody has asked about

  private:
    EntityType type_;
    const EntityTableInfo &info_;
};

/// Reads, caches and writes the entities of one kind. The cache makes every row exist once in memory, so entities can
/// point at one another. Bodies are in epsg_entity_dao.cpp, instantiated there for the seventeen kinds.
template <class T> class EPSG_Entity_DAO : public EPSG_DAO {
  public:
    explicit EPSG_Entity_DAO(EPSG_DB &database);
    ~EPSG_Entity_DAO() override;

    /// With all that it refers to. Null for code 0 and for a code without a row.
    T *GetByCode(int code);
    /// Null when it hasn't been read yet.
    T *FindCached(std::int64_t key) const;
    void Select(std::vector<T *> &entities, const Filter &filter = NoFilter());

    /// Writes a new entity and returns the cached one; null when writing fails. An entity of code 0 gets the next user
    /// code, and without an entity an empty one is made.
    T *Add(std::unique_ptr<T> entity = nullptr);
    /// Writes the row, new or not, and brings the cached entity of that code up to date. The given one may be the
    /// cached one after a change, or the caller's own. False for code 0.
    bool Save(const T &entity);

    std::unique_ptr<Entity> NewEntity() const override;
    Entity *GetEntity(int code) override { return GetByCode(code); }
    Entity *AddEntity(std::unique_ptr<Entity> entity) override;
    bool SaveEntity(const Entity &entity) override;
    bool Delete(int code) override;
    void ClearCache() override;

  protected:
    /// Sets all pointers of the entity from its codes. The entity is in the cache already, so a reference that leads
    /// back to it ends there.
    virtual void ResolveReferences(T &) {}
    /// Write and delete what belongs to the entity in other tables, inside the savepoint that holds its own row.
    virtual bool SaveDependentRows(const T &) { return true; }
    virtual bool DeleteDependentRows(int) { return true; }
    /// For cached entities that find this one by a query, not by a code in their own row: they have to look again.
    virtual void UpdateReferrers(const T &) {}
    /// More than the code where several rows share one.
    virtual std::int64_t GetKey(const T &entity) const { return entity.GetCode(); }

  private:
    struct Statements;
    const Statements &GetStatements();
    bool WriteRow(const T &entity);
    /// The cached entity of the same key, or else this one, cached and resolved.
    T *Adopt(std::unique_ptr<T> entity);
    void AnnounceSaved(const T &entity);
    void Resolve(T &entity);
    void UpdateCached(const T &saved);
    /// Takes an entity out of the cache; others may still point at it.
    void Retire(std::int64_t key);

    std::unique_ptr<Statements> statements_; ///< made at the first use, when the tables have their final columns
    std::unordered_map<std::int64_t, std::unique_ptr<T>> cache_;
    std::vector<std::unique_ptr<T>> retired_; ///< out of the cache, perhaps still pointed at
};

class CoordAxis_EPSG_DAO : public EPSG_Entity_DAO<CoordAxis> {
  public:
    using EPSG_Entity_DAO::EPSG_Entity_DAO;
    /// The order counts from 1 to 3; null for none.
    CoordAxis *GetAxisByOrder(int coordSysCode, int order);

  protected:
    std::string BuildListQuery(std::string_view whereClause) const override;
    void ResolveReferences(CoordAxis &axis) override;
    void UpdateReferrers(const CoordAxis &axis) override;
};

/// Writes an operation with its parameter values and steps, all or nothing.
class CoordOp_EPSG_DAO : public EPSG_Entity_DAO<CoordOp> {
  public:
    using EPSG_Entity_DAO::EPSG_Entity_DAO;
    /// Operations from or to the CRS, by code.
    void GetSummariesForCRS(int crsCode, std::vector<EntitySummary> &summaries, bool includeDeprecated);
    /// What may follow in a concatenated operation that has come to this CRS; every transformation for code 0.
    void GetStepCandidates(int crsCode, std::vector<EntitySummary> &summaries, bool includeDeprecated);
    /// Operations that lead from one to the other, those stored the other way round only when they are reversible.
    void GetOperationsBetween(int sourceCRSCode, int targetCRSCode, std::vector<CoordOp *> &operations);

  protected:
    void ResolveReferences(CoordOp &operation) override;
    bool SaveDependentRows(const CoordOp &operation) override;
    bool DeleteDependentRows(int code) override;
};

/// Saving a method writes its own row alone; `CoordOpParm_EPSG_DAO::SaveMethodParameters` writes its parameters.
class CoordOpMethod_EPSG_DAO : public EPSG_Entity_DAO<CoordOpMethod> {
  public:
    using EPSG_Entity_DAO::EPSG_Entity_DAO;

  protected:
    void ResolveReferences(CoordOpMethod &method) override;
};

/// Parameters are written with a method only, never by `Save` or `Add`.
class CoordOpParm_EPSG_DAO : public EPSG_Entity_DAO<CoordOpParm> {
  public:
    using EPSG_Entity_DAO::EPSG_Entity_DAO;
    /// In the method's order, with the method's sign reversals.
    std::vector<CoordOpParm> LoadMethodParameters(int methodCode);
    /// Adds the parameters that the table lacks and replaces the method's list, in the cached method too.
    bool SaveMethodParameters(int methodCode, std::span<const CoordOpParm> parameters);
    bool DeleteParameterUsages(int methodCode);
};

/// Values belong to their operation and are read and written with it; the operations by code answer null and false.
class CoordOpParmVal_EPSG_DAO : public EPSG_Entity_DAO<CoordOpParmVal> {
  public:
    using EPSG_Entity_DAO::EPSG_Entity_DAO;
    bool HasValues(int operationCode);
    /// In the order of the method's parameters, with their units.
    std::vector<CoordOpParmVal> LoadValues(int operationCode, int methodCode);
    /// Replaces all values of the operation.
    bool SaveValues(int operationCode, int methodCode, std::span<const CoordOpParmVal> values);
    bool DeleteValues(int operationCode);

  protected:
    void ResolveReferences(CoordOpParmVal &value) override;
    std::int64_t GetKey(const CoordOpParmVal &value) const override;
};

/// Members are keyed by ensemble and datum; by code alone `GetByCode` finds one of the datum's memberships and `Delete`
/// ends them all.
class DatumEnsembleMember_EPSG_DAO : public EPSG_Entity_DAO<DatumEnsembleMember> {
  public:
    using EPSG_Entity_DAO::EPSG_Entity_DAO;
    /// In their sequence.
    std::vector<DatumEnsembleMember *> GetMembers(int ensembleCode);
    bool HasMembers(int ensembleCode);
    bool Delete(int code) override;

  protected:
    std::int64_t GetKey(const DatumEnsembleMember &member) const override;
};

/// The object is a CRS, a datum or an operation, named by its table and code; null when no usage names it. Of several
/// usages the first counts, for extent and scope alike. Not for databases of data model 9.
class Extent_EPSG_DAO : public EPSG_Entity_DAO<Extent> {
  public:
    using EPSG_Entity_DAO::EPSG_Entity_DAO;
    Extent *GetExtentForObject(std::string_view objectTableName, int objectCode);
};

class Scope_EPSG_DAO : public EPSG_Entity_DAO<Scope> {
  public:
    using EPSG_Entity_DAO::EPSG_Entity_DAO;
    Scope *GetScopeForObject(std::string_view objectTableName, int objectCode);
};

class Usage_EPSG_DAO : public EPSG_Entity_DAO<Usage> {
  public:
    using EPSG_Entity_DAO::EPSG_Entity_DAO;
    /// The first of several; null for none.
    const Usage *FindObjectUsage(std::string_view objectTableName, int objectCode);
    /// To change and `Save`: a copy of the one that is stored, or a new one with the next user code.
    Usage GetCRSUsage(int crsCode);
    Usage GetDatumUsage(int datumCode);
    Usage GetCoordOpUsage(int operationCode);

  protected:
    void UpdateReferrers(const Usage &usage) override;

  private:
    Usage GetObjectUsage(std::string_view objectTableName, int objectCode);
};

/// The table access class of an entity class.
template <class T> struct DAOOf { using Type = EPSG_Entity_DAO<T>; };
template <> struct DAOOf<CoordAxis> { using Type = CoordAxis_EPSG_DAO; };
template <> struct DAOOf<CoordOp> { using Type = CoordOp_EPSG_DAO; };
template <> struct DAOOf<CoordOpMethod> { using Type = CoordOpMethod_EPSG_DAO; };
template <> struct DAOOf<CoordOpParm> { using Type = CoordOpParm_EPSG_DAO; };
template <> struct DAOOf<CoordOpParmVal> { using Type = CoordOpParmVal_EPSG_DAO; };
template <> struct DAOOf<DatumEnsembleMember> { using Type = DatumEnsembleMember_EPSG_DAO; };
template <> struct DAOOf<Extent> { using Type = Extent_EPSG_DAO; };
template <> struct DAOOf<Scope> { using Type = Scope_EPSG_DAO; };
template <> struct DAOOf<Usage> { using Type = Usage_EPSG_DAO; };

/// The table access of a kind, for the database that owns it.
std::unique_ptr<EPSG_DAO> NewDAO(EPSG_DB &database, EntityType type);

} // namespace Domain::EPSG
