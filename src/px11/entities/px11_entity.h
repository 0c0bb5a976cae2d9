#pragma once

#include "px11/records/fields.h"
#include "px11/values/field_kinds.h"
#include "px11/values/record_types.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace Domain {
template <class Entity> class PxRecordOf;
}

namespace Domain::Px11 {

/// A text that never changes, held once by all its copies: a line is shared by its record and all entities read from
/// it.
class SharedText {
  public:
    SharedText() = default;
    SharedText(std::string text) : text_(std::make_shared<const std::string>(std::move(text))) {}

    const std::string &Text() const;
    operator const std::string &() const { return Text(); }

  private:
    std::shared_ptr<const std::string> text_;
};

/// What one line says, or one item of a line with repeated fields: a plain value with a member per field. Builders of
/// headers make entities too; those have no line.
struct Px11Entity {
    RecordType EntityType;
    SharedText RecordLine;
    std::int32_t LineNumber = 0;
    /// The CRS that the record belongs to, for reports about it.
    std::int32_t ContextCRSNumber = 0;
    std::string ContextCRSName;
    /// EPSG dataset version that a geodetic definition refers to, once the header has been checked.
    std::string EPSGVersion;

    /// The EPSG code that the entity carries, 0 for most types.
    virtual std::int32_t GetRefNumber() const { return 0; }

    virtual ~Px11Entity() = default;
    Px11Entity(const Px11Entity &) = default;
    Px11Entity(Px11Entity &&) = default;
    Px11Entity &operator=(const Px11Entity &) = default;
    Px11Entity &operator=(Px11Entity &&) = default;

  protected:
    explicit Px11Entity(RecordType type) : EntityType(type) {}
};

/// Base of the entity of one record type. The entity lists its fields once, in the order of the line, in a member
/// template `Fields`; see fields.h for what can stand there.
template <RecordType Type> struct EntityOf : Px11Entity {
    static constexpr RecordType type = Type;

    EntityOf() : Px11Entity(Type) {}
};

/// A comment about a record, which I, J and K name: CC,1,3,0 is about HC,1,3,0.
template <RecordType Type> struct RecordCommentEntityOf : EntityOf<Type> {
    std::int32_t I = NullInteger;
    std::int32_t J = NullInteger;
    std::int32_t K = NullInteger;
    std::string Comment;

    void Fields(auto &f) {
        f("i", I, Type == RecordType::CC ? 0 : MayBeBlank);
        f("j", J);
        f("k", K);
        f.Comment(Comment);
    }
};

} // namespace Domain::Px11
