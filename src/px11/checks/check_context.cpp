/*
 * Carries out the steps that the Check functions share: looking up numbers and names, giving
 * variants their data types, and keeping what later records need in `refs` and `types`. Tests that
 * can name a field run quietly first, without a place and with false as the last argument; if that
 * fails, they run again with the field's place. Data types go into a variant before it is tested,
 * and come from tables that the definition records must have filled by then.
 */
#include "px11/checks/check_context.h"

#include "foundation/text/number_text.h"
#include "px11/values/code_tables.h"

#include <algorithm>

namespace Domain::Px11 {

namespace {

/// One number for the extension fields of a preplot type's record. Only absurd type numbers share one.
std::int32_t PreplotExtensionNumber(std::int32_t preplotType, std::int32_t record) {
    // Type 3 with record 2 gives 32, and type 4 with record 1 gives 41. With records 1 to 6 the
    // last digit keeps the types apart. The product is formed in 64 bits because a large type
    // number from a file could overflow 32.
    return static_cast<std::int32_t>(std::int64_t{preplotType} * 10 + record);
}

} // namespace

void CheckContext::UseCode(RefType kind, std::int32_t code, const std::string &name) {
    Use(kind, code);
    refs.CheckReferenceName(kind, code, name);
}

// The name has to be the entity's own member, as its address leads to the place in the line; a
// copy would have no place there.
void CheckContext::Name(RefType kind, std::int32_t number, const std::string &name) {
    // Finding the field's place takes a walk over the entity: only where there is something to report.
    if (!refs.CheckName(kind, number, name, {}, false)) {
        refs.CheckName(kind, number, name, PlaceOf(name));
    }
}

// The code is a reference for the sake of its address, which PlaceOf needs. A blank code is passed
// over without a finding.
void CheckContext::EPSGCodeIfGiven(RefType kind, std::int32_t number, const std::int32_t &code) {
    if (code != NullInteger && !refs.CheckEPSGCode(kind, number, code, {}, false)) {
        refs.CheckEPSGCode(kind, number, code, PlaceOf(code));
    }
}

void CheckContext::UseUnit(std::int32_t unit, const std::string &unitName) {
    Use(RefType::UNITREF, unit);
    Name(RefType::UNITREF, unit, unitName);
}

// Number and short name are looked up separately before they are compared as a pair, so a known
// name beside the wrong number is caught too.
void CheckContext::UseObject(std::int32_t object, const std::string &shortName) {
    Use(RefType::OBJREF, object);
    refs.CheckTextReference(RefType::OBJNAME, shortName);
    refs.CheckObjectName(object, shortName);
}

bool CheckContext::Mandatory(const std::string &text, std::string_view label) {
    // The right side runs only if the quiet test fails, so the label and place are worked out just
    // for a finding. The result tells the caller whether the value is there.
    return refs.CheckMandatoryText(text, {}, false) || refs.CheckMandatoryText(text, Labelled(&text, label));
}

bool CheckContext::Mandatory(const double &value, std::string_view label) {
    return refs.CheckMandatoryReal(value, {}, false) || refs.CheckMandatoryReal(value, Labelled(&value, label));
}

bool CheckContext::Mandatory(const App::DateTime &date, std::string_view label) {
    return refs.CheckMandatoryDate(date, {}, false) || refs.CheckMandatoryDate(date, Labelled(&date, label));
}

void CheckContext::ShouldBeBlank(const double &value, std::string_view label) {
    if (!refs.CheckShouldBeBlank(value, {}, false)) {
        refs.CheckShouldBeBlank(value, Labelled(&value, label));
    }
}

void CheckContext::ShouldBeBlankOrZero(const double &value) {
    // Zero is accepted here, because ShouldBeBlank alone would test it as a given value.
    if (value != 0) {
        ShouldBeBlank(value);
    }
}

void CheckContext::TypeTime(Variant &time, VariantDataType type) {
    // Comes before the test, which gets nothing but the variant and so has to find the type in it.
    time.SetDataType(type);
    if (!refs.CheckTimeFormat(time, {}, false)) {
        refs.CheckTimeFormat(time, PlaceOf(time));
    }
}

void CheckContext::TypeCoordinates(std::int32_t crs, Variant &first, Variant &second, Variant &third) {
    // Stays 0 for a blank CRS number, which makes the test expect no coordinates; the variants
    // then keep the types they had.
    std::int32_t dimensions = 0;
    if (crs != NullInteger) {
        dimensions = types.CRSDimension.Get(crs);
        first.SetDataType(types.GetCRSCoordinateDataType(crs, 1));
        second.SetDataType(types.GetCRSCoordinateDataType(crs, 2));
        third.SetDataType(types.GetCRSCoordinateDataType(crs, 3));
    }
    if (!refs.CheckCoordinates(dimensions, {first, {}}, {second, {}}, {third, {}}, false)) {
        refs.CheckCoordinates(dimensions, {first, PlaceOf(first)}, {second, PlaceOf(second)}, {third, PlaceOf(third)});
    }
}

void CheckContext::TypeAttribute(Variant &value, std::int32_t units, const std::string &unitName) {
    // Without a unit there is no data type to look up, and the unit's name isn't compared either.
    if (units == 0 || units == NullInteger) {
        value.SetDataType(VariantDataType::Text);
        return;
    }
    UseUnit(units, unitName);
    TypeByUnit(value, units);
}

void CheckContext::DefineExtensions(RefType kind, std::int32_t number, std::int32_t declaredCount,
                                    const std::vector<REFDefinition> &definitions, RefType identifierKind) {
    refs.DefineExtensionFields(kind, number, declaredCount, definitions);
    if (identifierKind != RefType::Unknown) {
        refs.CheckExtensionFieldIdentifiers(identifierKind, declaredCount, definitions);
    }
}

void CheckContext::DefineReceiverGroups(Variant &first, Variant &last, VariantDataType type) {
    // Kept for UseReceiverGroup, which gives it to the groups that other records name.
    types.ReceiverGroupNumberType.Set(type);
    first.SetDataType(type);
    last.SetDataType(type);
    if (first.HasValue() && last.HasValue()) {
        // Groups may count down: first 120 and last 101 are entered as 101 to 120. The braces
        // matter, since minmax returns copies for a list but references to the two temporaries for
        // plain arguments.
        const auto [lowest, highest] =
            std::minmax({Utils::SaturatedToInt(first.GetValue()), Utils::SaturatedToInt(last.GetValue())});
        refs.AddReferences({RefType::GROUPREF, lowest, highest});
    }
}

void CheckContext::UseReceiverGroup(Variant &group) {
    group.SetDataType(types.ReceiverGroupNumberType.Get());
    // Groups of a type that isn't numeric have no number to look up in the ranges.
    if (IsNumericDataType(group.GetDataType())) {
        Use(RefType::GROUPREF, Utils::SaturatedToInt(group.GetValue()));
    }
}

void CheckContext::DefinePreplotExtensions(std::int32_t preplotType, std::int32_t record, std::int32_t declaredCount,
                                           const std::vector<REFDefinition> &definitions) {
    refs.DefineExtensionFields(RefType::PreplotTypeExtension, PreplotExtensionNumber(preplotType, record),
                               declaredCount, definitions);
}

void CheckContext::PreplotExtensions(std::int32_t preplotType, std::int32_t record, REF &values) {
    const std::int32_t number = PreplotExtensionNumber(preplotType, record);
    // For type 3 and record 2, number 32 is tried first; if nothing is defined there, the fields
    // of preplot type 3 itself apply.
    if (refs.HasExtensionFields(RefType::PreplotTypeExtension, number)) {
        Extensions(RefType::PreplotTypeExtension, number, values);
    } else {
        Extensions(RefType::PREPLOTTYPEREF, preplotType, values);
    }
}

FieldPlace CheckContext::Labelled(const void *member, std::string_view label) const {
    FieldPlace place = record_.PlaceOf(member);
    place.name = label.empty() ? place.name : label;
    return place;
}

} // namespace Domain::Px11
