#pragma once

#include "foundation/text/date_time.h"
#include "px11/values/references.h"
#include "px11/values/variant.h"

#include <cstdint>
#include <limits>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace Domain::Px11 {

/// What blank and unreadable fields leave in integer and real members. Dates have `App::DateTime()`, and a `Variant`
/// has `App::NullValue`: the three are never equal.
inline constexpr std::int32_t NullInteger = std::numeric_limits<std::int32_t>::min();
inline constexpr double NullReal = NullInteger;

enum class FieldKind {
    Integer = 0,
    Float = 1,
    Character = 2,
    Date = 3, ///< yyyy:mm:dd
    Time = 4, ///< hh:mm:ss with up to three decimals
    Text = 5,
    RawText = 6,
    Description = 7,
    FixedDescription = 8, ///< a text whose wording the format fixes
    Comment = 9,          ///< the rest of the line, commas included
    Variant = 10,
    REFDefinition = 11, ///< all fields from here to the end of the line
    REF = 12,
    DummyField = 13, ///< a field that nobody reads
    IntegerList = 14,
    FloatList = 15,
    TextList = 16
};

/// "Integer", as the error report names it.
std::string_view FieldKindName(FieldKind kind);

/// Of a record or of a field.
enum class RecordStatus {
    Ok = 0,
    NotInitialised = 1,
    UnknownRecord = 2,
    TooFewFields = 3,
    TooManyFields = 4,
    MandatoryFieldMissing = 5,
    ReservedCharacter = 6,
    IllegalCharacter = 7,
    InvalidData = 8,
    InvalidField = 9,
    InvalidFields = 10,
    IncorrectValue = 11
};

/// "record contains too few fields"
std::string_view RecordStatusText(RecordStatus status);

/// The member of an entity that a field fills.
using FieldValue = std::variant<std::monostate, std::int32_t *, double *, char *, App::DateTime *, std::string *,
                                Variant *, REF *, std::vector<std::int32_t> *, std::vector<double> *,
                                std::vector<std::string> *, std::vector<REFDefinition> *>;

/// Where a field stands, for messages.
struct FieldPlace {
    int number = 0; ///< in the line, from 1; 0 for none
    std::string_view name;

    /// `Field 10 "CRS Name" `, with the blank.
    std::string Label() const;
};

/// One field of a record type, as its entity describes it.
struct Field {
    FieldKind kind = FieldKind::DummyField;
    FieldPlace place;
    FieldValue value;
    unsigned options = 0;      ///< see fields.h
    std::string_view expected; ///< wording of a fixed description
};

/// Reads the text of a field into its member. A blank text leaves the member alone. A wrong date or wording is no error
/// of the field but a `warning`.
RecordStatus ReadField(const Field &field, std::string_view text, std::string &warning);
/// The member as a field of a file, in a form that `ReadField` reads; a `REFDefinition` list gives several.
std::string WriteField(const Field &field);

} // namespace Domain::Px11
