#pragma once

#include "px11/values/field_kinds.h"
#include "px11/values/px11_revision.h"
#include "px11/values/record_types.h"

#include <span>
#include <string>
#include <string_view>
#include <vector>

/// The fields of a record type, told once by its entity:
///
///     void Fields(auto &f) {
///         f.Fixed(Description);
///         f("CRS Number", CRSNumber);
///         f("EPSG CRS Code", EPSGCRSCode, MayBeBlank);
///     }
///
/// Field numbers follow from the order. The visitors below count, read, find and write the fields.
namespace Domain::Px11 {

/// Options of a field. A field without `MayBeBlank` is mandatory.
inline constexpr unsigned MayBeBlank = 1;
inline constexpr unsigned FirstItemOnly = 2; ///< in a repeated group: the further items lack this field
inline constexpr unsigned FullOnly = 4;      ///< the quick reading of position records skips it
/// How a field is written. Without these, reals have up to six decimals and typed values keep their text.
inline constexpr unsigned TwoDecimals = 8;
inline constexpr unsigned AllDigits = 16;
inline constexpr unsigned WholeSeconds = 32;

/// What `f` is. A line is visited in passes: the fields before the repeated group, then the group once per item, so
/// that each pass may go to an entity of its own. Without a group the first pass is all.
class FieldVisitor {
  public:
    virtual ~FieldVisitor() = default;

    const Px11Revision revision;

    /// The kind of field follows from the member's type. A list of definitions takes all fields that are left, if any.
    void operator()(std::string_view name, auto &member, unsigned options = 0) {
        Add(DefaultKind(&member), name, &member, options);
    }
    void Time(std::string_view name, App::DateTime &member, unsigned options = 0);
    void Description(std::string_view name, std::string &member, unsigned options = 0);
    /// A text of any characters.
    void RawText(std::string_view name, std::string &member, unsigned options = 0);
    /// The description that the format fixes: `expected`, or else the member's preset.
    void Fixed(std::string &description, std::string_view expected = {});
    void Comment(std::string &member, unsigned options = 0);
    /// A field that has no member.
    void Skip(std::string_view name);
    /// Here the repeated group begins. It ends with the line.
    void Group();

    /// While reading: whether the line has a text in this field. For descriptions that depend on a later field.
    virtual bool HasText([[maybe_unused]] int fieldNumber) const { return false; }

    template <class Entity> void VisitStart(Entity &entity) {
        BeginPass(Pass::Start);
        next_ = FirstFieldNumber(Entity::type);
        groupStart_ = 0;
        VisitFields(entity);
    }
    /// The next item of the group; nothing happens without a group.
    template <class Entity> void VisitItem(Entity &entity) {
        BeginPass(pass_ == Pass::Start ? Pass::FirstItem : Pass::FurtherItem);
        VisitFields(entity);
    }

  protected:
    explicit FieldVisitor(Px11Revision formatRevision) : revision(formatRevision) {}

    virtual void Visit(const Field &field) = 0;
    int NextFieldNumber() const { return next_; }
    /// Number of the group's first field, 0 before it was seen.
    int GroupStart() const { return groupStart_; }

  private:
    enum class Pass { Start, FirstItem, FurtherItem };

    static constexpr FieldKind DefaultKind(const std::int32_t *) { return FieldKind::Integer; }
    static constexpr FieldKind DefaultKind(const double *) { return FieldKind::Float; }
    static constexpr FieldKind DefaultKind(const char *) { return FieldKind::Character; }
    static constexpr FieldKind DefaultKind(const App::DateTime *) { return FieldKind::Date; }
    static constexpr FieldKind DefaultKind(const std::string *) { return FieldKind::Text; }
    static constexpr FieldKind DefaultKind(const Variant *) { return FieldKind::Variant; }
    static constexpr FieldKind DefaultKind(const REF *) { return FieldKind::REF; }
    static constexpr FieldKind DefaultKind(const std::vector<REFDefinition> *) { return FieldKind::REFDefinition; }
    static constexpr FieldKind DefaultKind(const std::vector<std::int32_t> *) { return FieldKind::IntegerList; }
    static constexpr FieldKind DefaultKind(const std::vector<double> *) { return FieldKind::FloatList; }
    static constexpr FieldKind DefaultKind(const std::vector<std::string> *) { return FieldKind::TextList; }

    /// Compiled once for all visitors: with 163 record types, inlining takes minutes.
    template <class Entity> [[gnu::noinline]] void VisitFields(Entity &entity) { entity.Fields(*this); }
    void BeginPass(Pass pass);
    void Add(FieldKind kind, std::string_view name, FieldValue value, unsigned options, std::string_view expected = {});

    Pass pass_ = Pass::Start;
    bool inGroup_ = false;
    int next_ = 0;
    int groupStart_ = 0;
};

/// How many fields the lines of a record type have.
struct FieldLayout {
    int fieldCount = 0;    ///< of a line with one item, the identifier's parts included
    int firstRepeated = 0; ///< number of the group's first field; 0 without a group
    int firstItemOnly = 0; ///< fields of the group that only the first item has
    bool isList = false;   ///< the group is a list of definitions: no items, and it may be empty
    bool isOpen = false;   ///< ends with a comment, which may hold commas

    int GroupSize() const { return firstRepeated ? fieldCount - firstRepeated - firstItemOnly + 1 : 0; }
    /// Number of entities in a line; an incomplete last item counts.
    int ItemCount(int fieldsInLine) const;
    RecordStatus CheckCount(int fieldsInLine) const;
    bool operator==(const FieldLayout &) const = default;
};

class FieldCounter final : public FieldVisitor {
  public:
    explicit FieldCounter(Px11Revision formatRevision) : FieldVisitor(formatRevision) {}
    FieldLayout Layout() const;

  private:
    void Visit(const Field &field) override;

    FieldLayout layout_;
};

template <class Entity> FieldLayout LayoutOf(Px11Revision revision) {
    FieldCounter counter(revision);
    Entity entity;
    counter.VisitStart(entity);
    counter.VisitItem(entity);
    return counter.Layout();
}

/// What reading a line found out about its fields.
struct FieldFindings {
    struct BadField {
        FieldPlace place;
        FieldKind kind;
        RecordStatus status;
        std::string text;
    };
    std::vector<BadField> badFields;
    std::vector<FieldPlace> blankFields; ///< mandatory ones
    std::vector<std::string> warnings;
};

/// Reads the fields of a line into entities.
class FieldReader final : public FieldVisitor {
  public:
    /// `texts` are the fields of `line`. Without `full` the fields marked `FullOnly` keep their blank value.
    FieldReader(Px11Revision formatRevision, std::string_view line, std::span<const std::string_view> texts, bool full,
                FieldFindings &findings);
    bool HasText(int fieldNumber) const override;

  private:
    void Visit(const Field &field) override;
    std::string_view TextOf(int fieldNumber) const;

    std::string_view line_;
    std::span<const std::string_view> texts_;
    bool full_;
    FieldFindings &findings_;
};

/// Finds the field that fills a member.
class FieldLocator final : public FieldVisitor {
  public:
    FieldLocator(Px11Revision formatRevision, const void *member) : FieldVisitor(formatRevision), member_(member) {}
    const FieldPlace &Place() const { return place_; }

  private:
    void Visit(const Field &field) override;

    const void *member_;
    FieldPlace place_;
};

/// In a repeated group the place that the field has in the first item.
template <class Entity> FieldPlace PlaceOf(Entity &entity, const void *member, Px11Revision revision) {
    FieldLocator locator(revision, member);
    locator.VisitStart(entity);
    locator.VisitItem(entity);
    return locator.Place();
}

/// Writes entities as a line.
class FieldWriter final : public FieldVisitor {
  public:
    FieldWriter(Px11Revision formatRevision, RecordType type);
    const std::string &Line() const { return line_; }

  private:
    void Visit(const Field &field) override;

    RecordType type_;
    std::string line_;
};

/// The line that holds the given items, one for record types without a repeated group. Empty for a record that the
/// revision lacks.
template <class Entity> std::string WriteLine(std::vector<Entity> items, Px11Revision revision) {
    if (!ExistsInRevision(Entity::type, revision)) {
        return {};
    }
    FieldWriter writer(revision, Entity::type);
    writer.VisitStart(items.at(0));
    for (Entity &item : items) {
        writer.VisitItem(item);
    }
    return writer.Line();
}

} // namespace Domain::Px11
