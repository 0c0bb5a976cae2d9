#pragma once

#include "px11/entities/px11_entity.h"
#include "px11/header.h"
#include "px11/records/fields.h"

#include <array>
#include <functional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Domain {

class PxRecordsRefData;
class PxRecordsVariantData;

namespace Px11 {
class CheckContext;
}

/// One line of a P1/11, P2/11 or P6/11 file: split, decoded into entities (see `PxRecordOf`) and checked against what
/// the file's header defines. Bad input never throws; it becomes a status and texts for the user. `PxRecordFactory`
/// makes the records. This class itself is the record of a line of unknown type.
class PxRecord {
  public:
    PxRecord(Px11::RecordType type, Px11::SharedText line, int lineNumber);
    virtual ~PxRecord() = default;
    PxRecord(const PxRecord &) = delete;
    PxRecord &operator=(const PxRecord &) = delete;

    /// Once, right after construction. Without `full`, position records leave out what shots don't need.
    void Parse(Px11Revision revision, bool full);
    /// Checks the record against the definitions so far and adds its own; the findings join the error report.
    void RunChecks(PxRecordsRefData &refData, PxRecordsVariantData &variantData, bool reportBlankFields);
    /// The second pass over a header, which knows all definitions. For records with `HasDefinitions`.
    void RegisterDefinitions(PxRecordsRefData &refData, PxRecordsVariantData &variantData);
    virtual bool HasDefinitions() const { return false; }
    /// Does nothing for records of the data section.
    virtual void CopyToHeader(Px11Header &) const {}

    /// The CRS that a CRS definition record belongs to; 0 for other records.
    virtual int DefinedCRSNumber() const { return 0; }
    /// Names that CRS in all entities, for reports about them.
    virtual void SetCRS(int /*number*/, const std::string & /*name*/) {}

    Px11::RecordType Type() const { return type_; }
    const Px11::SharedText &Line() const { return line_; }
    int LineNumber() const { return lineNumber_; }
    Px11::RecordStatus Status() const { return status_; }
    /// The line has the right number of fields, and each could be read.
    bool IsDecoded() const { return status_ == Px11::RecordStatus::Ok; }
    /// Whether all values are known: names may have characters that the format doesn't allow, and the line may end with
    /// more commas than it should.
    bool IsReadable() const;
    /// What the format expects of a line of this type.
    const Px11::FieldLayout &Layout() const { return layout_; }
    /// All that is wrong with the line; empty for a good one.
    std::vector<std::string> ErrorReport() const;

    /// The entities of the line, one per item of a repeated group; null when the record is of another type.
    template <class Entity> std::vector<Entity> *EntitiesOf();
    /// The field that fills a member of one of the record's entities.
    virtual Px11::FieldPlace PlaceOf(const void * /*member*/) { return {}; }

  protected:
    Px11Revision Revision() const { return revision_; }

  private:
    virtual Px11::FieldLayout LayoutIn(Px11Revision) const { return {}; }
    virtual void DecodeFields(Px11::FieldReader &, std::size_t /*itemCount*/) {}
    virtual void CheckFields(Px11::CheckContext &) {}
    virtual void RegisterReferenceDefinitions(Px11::CheckContext &) {}
    void SplitFields();
    /// Without blank fields at the end of the line that the format doesn't have.
    int FieldCountWithoutSurplus() const;
    void TakeFindings(PxRecordsRefData &refData, PxRecordsVariantData &variantData);

    Px11::RecordType type_;
    Px11::SharedText line_;
    int lineNumber_;
    Px11Revision revision_ = Px11Revision::Version11;
    Px11::RecordStatus status_ = Px11::RecordStatus::NotInitialised;
    Px11::FieldLayout layout_;
    bool hasAllFields_ = false;            ///< and no more but blank ones
    std::vector<std::string_view> fields_; ///< views into the line, without outer blanks
    Px11::FieldFindings fieldFindings_;
    bool reportBlankFields_ = false;
    std::vector<std::string> referenceFindings_;
    std::vector<std::string> dataTypeFindings_;
};

/// The record of one type. Its checks are functions beside the entity, in checks/, and are found by their name:
/// `Check(Entity &, CheckContext &)`, called for each entity, or `Check(std::vector<Entity> &, CheckContext &)` where
/// the line is checked as a whole. `Register`, in the same two forms, exists where the second pass has something to do.
/// Only records_*.cpp make these records: they know the checks.
template <class Entity> class PxRecordOf final : public PxRecord {
  public:
    static constexpr Px11::RecordType RecordType = Entity::type;

    PxRecordOf(Px11::SharedText line, int lineNumber) : PxRecord(Entity::type, std::move(line), lineNumber) {}

    std::vector<Entity> entities;

    bool HasDefinitions() const override {
        return requires(Entity & one, Px11::CheckContext & context) { Register(one, context); }
        || requires(std::vector<Entity> & all, Px11::CheckContext & context) { Register(all, context); };
    }

    void CopyToHeader(Px11Header &header) const override {
        if (!IsDataRecordType(Entity::type)) {
            for (const Entity &entity : entities) {
                header.All<Entity>().push_back(entity);
            }
        }
    }

    int DefinedCRSNumber() const override {
        if (!entities.empty() && IsCRSDefinitionRecordType(Entity::type)) {
            const Entity &entity = entities.front();
            if constexpr (requires { entity.CompoundCRSNumber; }) {
                return entity.CompoundCRSNumber;
            } else if constexpr (requires { entity.CRSNumber; }) {
                return entity.CRSNumber;
            }
        }
        return 0;
    }

    void SetCRS(int number, const std::string &name) override {
        if (IsCRSDefinitionRecordType(Entity::type)) {
            for (Entity &entity : entities) {
                entity.ContextCRSNumber = number;
                entity.ContextCRSName = name;
            }
        }
    }

    Px11::FieldPlace PlaceOf(const void *member) override {
        const std::less<const void *> isBefore;
        for (Entity &entity : entities) {
            if (!isBefore(member, &entity) && isBefore(member, &entity + 1)) {
                return Px11::PlaceOf(entity, member, Revision());
            }
        }
        return {};
    }

  private:
    Px11::FieldLayout LayoutIn(Px11Revision revision) const override {
        static const std::array layouts = [] {
            std::array<Px11::FieldLayout, 3> all;
            for (std::size_t i = 0; i < all.size(); ++i) {
                all[i] = Px11::LayoutOf<Entity>(Px11Revision(i));
            }
            return all;
        }();
        return layouts.at(static_cast<std::size_t>(revision));
    }

    void DecodeFields(Px11::FieldReader &reader, std::size_t itemCount) override {
        Entity first;
        first.RecordLine = Line();
        first.LineNumber = LineNumber();
        reader.VisitStart(first);
        entities.reserve(itemCount);
        while (entities.size() < itemCount) {
            entities.push_back(first);
            reader.VisitItem(entities.back());
        }
    }

    void CheckFields(Px11::CheckContext &context) override {
        if constexpr (requires { Check(entities, context); }) {
            Check(entities, context);
        } else {
            for (Entity &entity : entities) {
                Check(entity, context);
            }
        }
    }

    void RegisterReferenceDefinitions([[maybe_unused]] Px11::CheckContext &context) override {
        if constexpr (requires { Register(entities, context); }) {
            Register(entities, context);
        } else if constexpr (requires(Entity & entity) { Register(entity, context); }) {
            for (Entity &entity : entities) {
                Register(entity, context);
            }
        }
    }
};

template <class Entity> std::vector<Entity> *PxRecord::EntitiesOf() {
    return type_ == Entity::type ? &static_cast<PxRecordOf<Entity> *>(this)->entities : nullptr;
}

} // namespace Domain
