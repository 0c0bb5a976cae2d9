#pragma once

#include "px11/checks/ref_data.h"
#include "px11/checks/variant_data.h"
#include "px11/records/record.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Domain::Px11 {

/// What a `Check` function works with: the file's definitions, and a line per rule.
///
///     void Check(HC_EllipsoidDetails &e, CheckContext &c) {
///         c.Use(CRSREF, e.CRSNumber);
///         c.UseUnit(e.UnitCode, e.UnitsOfMeasureName);
///     }
///
/// Pass the entity's members themselves: a finding names the field by the member's place in the line. Rules that only
/// one record type has are written with `refs` and `types`.
class CheckContext {
  public:
    CheckContext(PxRecord &record, PxRecordsRefData &refData, PxRecordsVariantData &variantData)
        : refs(refData), types(variantData), record_(record) {}

    PxRecordsRefData &refs;
    PxRecordsVariantData &types;

    Px11Revision Revision() const { return refs.Revision(); }
    FieldPlace PlaceOf(const auto &member) const { return record_.PlaceOf(&member); }

    /// The number is defined here; a second definition is a finding.
    void Define(RefType kind, std::int32_t number) { refs.DefineReference(kind, number); }
    /// The number must have been defined.
    bool Use(RefType kind, std::int32_t number) { return refs.CheckReference(kind, number); }
    bool Use(RefType kind, const std::vector<std::int32_t> &numbers) { return refs.CheckReferenceList(kind, numbers); }
    bool UseIfGiven(RefType kind, std::int32_t number) { return refs.CheckOptionalReference(kind, number); }
    /// A code of the formats with the name that they give it.
    void UseCode(RefType kind, std::int32_t code, const std::string &name);
    /// A number of the file with the name that its definition gave it.
    void Name(RefType kind, std::int32_t number, const std::string &name);
    void EPSGCodeIfGiven(RefType kind, std::int32_t number, const std::int32_t &code);
    /// A unit and its name.
    void UseUnit(std::int32_t unit, const std::string &unitName);
    /// An object's number with its short name.
    void UseObject(std::int32_t object, const std::string &shortName);

    /// The label stands in the finding in place of the field's name.
    bool Mandatory(const std::string &text, std::string_view label = {});
    bool Mandatory(const double &value, std::string_view label = {});
    bool Mandatory(const App::DateTime &date, std::string_view label = {});
    void ShouldBeBlank(const double &value, std::string_view label = {});
    void ShouldBeBlankOrZero(const double &value);

    void TypeByUnit(Variant &value, std::int32_t unit) { value.SetDataType(types.UnitDataType.Get(unit)); }
    /// Gives a time its type and checks it where it is given.
    void TypeTime(Variant &time, VariantDataType type);
    void TypeTimeByTRS(Variant &time, std::int32_t trs) { TypeTime(time, types.TRSDataType.Get(trs)); }
    /// Gives the coordinates the types of the CRS's axes and checks that those are given that the CRS has. A blank CRS
    /// number means that the position has no CRS: nothing may be given.
    void TypeCoordinates(std::int32_t crs, Variant &first, Variant &second, Variant &third);

    /// The same for CRS A and B, which `crs` has for the key at positions 1 and 2.
    void TypeCoordinatesAB(auto &e, const ReferenceTable &crs, std::int32_t key) {
        TypeCoordinates(crs.Get(key, 1), e.CoordinateA1, e.CoordinateA2, e.CoordinateA3);
        TypeCoordinates(crs.Get(key, 2), e.CoordinateB1, e.CoordinateB2, e.CoordinateB3);
    }

    /// The value of an attribute record. Its units may be 0 or blank: the value is a text then.
    void TypeAttribute(Variant &value, std::int32_t units, const std::string &unitName);

    /// Extension fields of a record type: their definitions, and their values in a data record.
    void DefineExtensions(RefType kind, std::int32_t number, std::int32_t declaredCount,
                          const std::vector<REFDefinition> &definitions, RefType identifierKind = RefType::Unknown);
    void Extensions(RefType kind, std::int32_t number, REF &values) {
        refs.CheckAdditionalFields(kind, number, types, values.values);
    }

    /// The receiver groups of a section, numbered from its first to its last. Their numbers tell the type that others
    /// have which refer to them.
    void DefineReceiverGroups(Variant &first, Variant &last, VariantDataType type);
    void UseReceiverGroup(Variant &group);

    /// Extension fields of the points and segments of preplot lines. From version 2.0 on their records, 1 to 6, can
    /// have fields of their own; without these they have the fields of the preplot type.
    void DefinePreplotExtensions(std::int32_t preplotType, std::int32_t record, std::int32_t declaredCount,
                                 const std::vector<REFDefinition> &definitions);
    void PreplotExtensions(std::int32_t preplotType, std::int32_t record, REF &values);

  private:
    FieldPlace Labelled(const void *member, std::string_view label) const;

    PxRecord &record_;
};

} // namespace Domain::Px11
