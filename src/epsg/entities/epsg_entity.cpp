/*
 * Formats codes and names for display, copies rows between entities, and walks from an entity to
 * those it refers to, either to write dump lines or to gather integrity errors. Both walks share
 * one flag per entity, which a scope guard holds for as long as the entity is on the current path,
 * so that data leading back to its start ends the walk instead of recursing forever. The dump
 * writer at the end puts the same level and label before each line.
 */
#include "epsg/entities/epsg_entity.h"

#include "epsg/entities/entity_dump.h"
#include "foundation/text/string_utils.h"

#include <cmath>

namespace Domain::EPSG {

// The floor drops the time of day and leaves today's date alone.
EntityMetaData::EntityMetaData() : revisionDate(std::floor(App::DateTime::Now().Days())) {}

std::string EntityMetaData::DataSourceVersion() const {
    std::string version = dataSource;
    // "IOGP" has to go before "OGP": the other way round, "IOGP (9.8)" would end as "I 9.8".
    for (const std::string_view word : {"EPSG", "IOGP", "OGP", "USER", "(", ")"}) {
        version = Utils::RemoveText(version, word);
    }
    return std::string(Utils::Trim(version));
}

std::string EntitySummary::GetDisplayName(std::string_view separator) const {
    return IsEpsgCode(code) ? std::to_string(code).append(separator) + name : name;
}

std::string EntitySummary::GetCRSKindAbbreviation() const {
    switch (CRSKindFromName(description)) {
    case CRSKind::Projected:
        return "proj";
    case CRSKind::Geographic2D:
        return "2D";
    case CRSKind::Geographic3D:
        return "3D";
    case CRSKind::Geocentric:
        return "geoc";
    case CRSKind::Vertical:
        return "vert";
    case CRSKind::Compound:
        return "comp";
    case CRSKind::Engineering:
        return "eng";
    default:
        return description;
    }
}

/// Marks an entity while its references are followed.
class Entity::Visit {
  public:
    // The entity must not be marked yet, since the destructor clears the flag and doesn't restore
    // an earlier state. The walks test the flag before they descend.
    explicit Visit(const Entity &entity) : entity_(entity) { entity_.visiting_ = true; }
    ~Visit() { entity_.visiting_ = false; }

  private:
    const Entity &entity_;
};

std::string Entity::GetCodeText() const { return std::to_string(GetCode()); }

int Entity::GetEpsgCodeOrZero() const { return IsEpsgCode(GetCode()) ? GetCode() : 0; }

std::string Entity::GetCodeAndName(std::string_view separator) const {
    return GetCodeText().append(separator) + GetName();
}

std::string Entity::GetDisplayName(std::string_view separator) const {
    return IsEpsgCode(GetCode()) ? GetCodeAndName(separator) : GetName();
}

std::string Entity::GetNameWithCode(std::string_view separator) const {
    return IsEpsgCode(GetCode()) ? GetName().append(separator) + "(" + GetCodeText() + ")" : GetName();
}

std::vector<std::string> Entity::GetDumpLines() const {
    std::vector<std::string> lines;
    // Going through `DumpReferences` marks the starting entity as well, so a reference back to it
    // is skipped.
    DumpReferences({this}, lines, 0);
    return lines;
}

void Entity::CopyFrom(const Entity &other) {
    // Errors and integrity status are part of the metadata and come along, whatever the kind of
    // the other entity.
    metaData = other.metaData;
    if (other.type_ == type_) {
        Assign(other);
    }
}

void Entity::ClearErrors() {
    metaData.errors.clear();
    metaData.integrityStatus = IntegrityStatus::NotChecked;
}

void Entity::ReloadFromReference() {
    if (integrityChecker_) {
        integrityChecker_->ReloadEntity(*this);
    }
}

void Entity::RequirePart(const Entity *part, const char *message) {
    if (!part) {
        AddError(message);
    }
}

void Entity::CollectIntegrityErrors(std::vector<IntegrityError> &found, int depth) const {
    // The recursion below appends to the same vector, which may move its elements, so this
    // reference must not be used after the loop has begun.
    IntegrityError &own = found.emplace_back();
    own.summary.code = GetCode();
    own.summary.name = GetName();
    own.errors = metaData.errors;
    own.depth = depth;
    const Visit visit(*this);
    for (const Entity *reference : GetReferences()) {
        if (reference && !reference->visiting_) {
            reference->CollectIntegrityErrors(found, depth + 1);
        }
    }
}

void Entity::DumpReferences(std::initializer_list<const Entity *> references, std::vector<std::string> &lines,
                            int level) {
    for (const Entity *reference : references) {
        if (reference && !reference->visiting_) {
            const Visit visit(*reference);
            reference->DumpText(lines, level);
        }
    }
}

// Level 1 and label "Area" give the prefix "1,Area,", to which `Add` appends item and value, as in
// "1,Area,name,Germany".
EntityDump::EntityDump(std::vector<std::string> &lines, int level, std::string_view label)
    : lines_(lines), prefix_(std::to_string(level).append(",").append(label) + ",") {}

void EntityDump::Add(std::string_view item, std::string_view value) {
    lines_.push_back(std::string(prefix_).append(item).append(",").append(value));
}

void EntityDump::Add(std::string_view item, double value) { Add(item, Utils::FormatGeneral(value)); }

} // namespace Domain::EPSG
