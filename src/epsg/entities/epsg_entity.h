#pragma once

#include "epsg/entities/epsg_definitions.h"
#include "foundation/text/date_time.h"

#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

namespace Domain::EPSG {

class Entity;

/// The outcome of the last integrity check; never stored.
enum class IntegrityStatus {
    NotChecked = 0,
    MatchesReference = 1, ///< an entity of the dataset that agrees with the reference database
    ValidUserEntity = 2,
    HasErrors = 3
};

/// Where a row comes from and how it stands, the same for every kind.
struct EntityMetaData {
    EntityMetaData();

    std::string remarks;
    std::string informationSource;
    std::string dataSource = "USER";
    App::DateTime revisionDate; ///< a day without a time; today for a new entity
    std::string changeId;
    bool deprecated = false;
    IntegrityStatus integrityStatus = IntegrityStatus::NotChecked;
    std::vector<std::string> errors;

    /// "11.031" of "EPSG (11.031)".
    std::string DataSourceVersion() const;
};

/// A row of a pick list or a search.
struct EntitySummary {
    int code = 0;
    std::string name;
    std::string description; ///< of CRSs their kind, "projected"
    bool deprecated = false;
    int listIndex = 0; ///< written by the lists that show the row
    IntegrityStatus integrityStatus = IntegrityStatus::NotChecked;

    /// As `Entity::GetDisplayName`.
    std::string GetDisplayName(std::string_view separator) const;
    bool IsWGS84() const { return EPSG::IsWGS84(code, name); }
    /// "proj", "2D", "geoc" ... for narrow columns.
    std::string GetCRSKindAbbreviation() const;
};

/// The findings of one entity in a report over all that it refers to.
struct IntegrityError {
    EntitySummary summary; ///< code and name
    std::vector<std::string> errors;
    int depth = 0;
};

/// The integrity checker, as entities see it.
class EntityObserver {
  public:
    /// Imports the entity again from the reference database and checks it again.
    virtual void ReloadEntity(Entity &entity) = 0;

  protected:
    ~EntityObserver() = default;
};

/// What the seventeen kinds of entity have in common.
///
/// An entity holds a row of its table and points to the entities that the row's codes name. Those pointers are null
/// where there is none, lead to entities of the same database, and own nothing. Entities that a database handed out are
/// its own and live until it closes; after its caches were cleared they no longer follow what is stored. C++ copies of
/// an entity keep its pointers.
class Entity {
  public:
    virtual ~Entity() = default;

    EntityMetaData metaData;

    virtual int GetCode() const = 0;
    virtual void SetCode(int code) = 0;
    virtual std::string GetName() const = 0;
    virtual void SetName(std::string_view name) = 0;

    EntityType GetEntityType() const { return type_; }
    std::string_view GetEntityTypeName() const { return EntityTypeName(type_); }
    std::string GetCodeText() const;
    int GetEpsgCodeOrZero() const;
    /// "4326: WGS 84" for ": ".
    std::string GetCodeAndName(std::string_view separator) const;
    /// The same, but the name alone for a user's own entity.
    std::string GetDisplayName(std::string_view separator) const;
    /// "WGS 84 (4326)" for a blank; the name alone for a user's own entity.
    std::string GetNameWithCode(std::string_view separator) const;

    /// Appends "level,label,item,value" lines for the entity and, a level deeper, for those it refers to.
    virtual void DumpText(std::vector<std::string> &lines, int level) const = 0;
    std::vector<std::string> GetDumpLines() const;

    /// Copies the row, not the pointers. Raises `std::bad_cast` when the other entity is of another kind.
    virtual void Assign(const Entity &other) = 0;
    /// Copies metadata and row. Of an entity of another kind only the metadata is taken.
    void CopyFrom(const Entity &other);

    /// Adds an error for each part that the entity lacks.
    virtual void Validate() {}
    IntegrityStatus GetIntegrityStatus() const { return metaData.integrityStatus; }
    void SetIntegrityStatus(IntegrityStatus status) { metaData.integrityStatus = status; }
    void AddError(std::string message) { metaData.errors.push_back(std::move(message)); }
    const std::vector<std::string> &GetErrors() const { return metaData.errors; }
    bool HasErrors() const { return !metaData.errors.empty(); }
    /// Also resets the integrity status.
    void ClearErrors();
    /// The checker must take itself back with null before it is gone.
    void SetIntegrityChecker(EntityObserver *checker) { integrityChecker_ = checker; }
    const EntityObserver *GetIntegrityChecker() const { return integrityChecker_; }
    /// Does nothing when no checker has seen the entity.
    void ReloadFromReference();
    /// The findings of this entity, then those of all it refers to, depth first. What is referred to twice comes twice.
    void CollectIntegrityErrors(std::vector<IntegrityError> &found, int depth) const;

  protected:
    explicit Entity(EntityType type) : type_(type) {}
    Entity(const Entity &) = default;
    Entity &operator=(const Entity &) = default;

    /// For `Validate`: adds the message when the part isn't there.
    void RequirePart(const Entity *part, const char *message);

    /// The entities that this one refers to; null where there is none.
    virtual std::vector<const Entity *> GetReferences() const { return {}; }

    /// Dumps referenced entities. Null is skipped, and so is an entity that is being dumped already: a user's data may
    /// lead back to where it began.
    static void DumpReferences(std::initializer_list<const Entity *> references, std::vector<std::string> &lines,
                               int level);

  private:
    class Visit;

    EntityType type_;
    EntityObserver *integrityChecker_ = nullptr;
    mutable bool visiting_ = false;
};

} // namespace Domain::EPSG
