#pragma once

#include "px11/checks/finding_list.h"
#include "px11/values/field_kinds.h"
#include "px11/values/px11_revision.h"
#include "px11/values/record_types.h"
#include "px11/values/references.h"

#include <cstdint>
#include <map>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Domain {

class PxRecordsVariantData;

/// What one file has defined so far, and the findings of the record that is being checked: every number and name that
/// may be referred to, with the facts that later records must agree with. Made before the first line of a file. The
/// checks answer whether a use is right and, unless `report` is off, add a finding when it isn't.
class PxRecordsRefData {
  public:
    using RefType = Px11::RefType;
    using FieldPlace = Px11::FieldPlace;

    struct CodeRange {
        RefType kind;
        std::int32_t first;
        std::int32_t last;
    };

    /// The file's FORMATREF code: 1 for P1/11, 2 for P2/11, 6 for P6/11.
    explicit PxRecordsRefData(int fileType);

    Px11Revision Revision() const { return revision_; }
    int FileType() const { return fileType_; }
    /// From the file's identification record; 2.0 has more codes of its own than the earlier versions.
    void SetFormatVersion(double version);
    /// Whether a file of this format may have such a record.
    bool CheckRecordFileType(Px11::RecordType type);

    /// The first definition of a number stays.
    void DefineReference(RefType kind, std::int32_t number);
    void AddReference(RefType kind, std::int32_t number) { AddReferences({kind, number, number}); }
    void AddReferences(const CodeRange &range);
    void DefineUniqueTextReference(RefType kind, const std::string &text);
    void AddTextReference(RefType kind, const std::string &text);

    bool CheckReference(RefType kind, std::int32_t number, bool report = true);
    bool CheckReferenceList(RefType kind, std::span<const std::int32_t> numbers);
    bool CheckOptionalReference(RefType kind, std::int32_t number);
    bool CheckReferenceInEither(RefType first, RefType second, std::int32_t number);
    bool CheckOptionalReferenceInEither(RefType first, RefType second, std::int32_t number);
    bool CheckTextReference(RefType kind, const std::string &text, bool report = true);
    bool CheckTextReferenceList(RefType kind, std::span<const std::string> texts);
    /// The name given with a code of the formats must be the formats' own.
    bool CheckReferenceName(RefType kind, std::int32_t number, std::string_view name);

    /// Names and EPSG codes of defined numbers. The first definition stays, a different later one is a finding.
    void DefineName(RefType kind, std::int32_t number, const std::string &name);
    bool CheckName(RefType kind, std::int32_t number, const std::string &name, const FieldPlace &field,
                   bool report = true);
    void DefineEPSGCode(RefType kind, std::int32_t number, std::int32_t code);
    bool CheckEPSGCode(RefType kind, std::int32_t number, std::int32_t code, const FieldPlace &field,
                       bool report = true);
    void SetQuantityTypeName(std::int32_t unit, const std::string &name);
    std::string GetQuantityTypeName(std::int32_t unit) const;
    bool CheckQuantityTypeName(std::int32_t unit, const std::string &name);

    /// Objects, by their OBJREF number.
    void SetObjectName(std::int32_t object, const std::string &name);
    bool CheckObjectName(std::int32_t object, const std::string &name);
    void SetObjectType(std::int32_t object, std::int32_t typeCode);
    void SetObjectTypeName(std::int32_t typeCode, const std::string &name);
    void SetTowingObject(std::int32_t object, std::int32_t towingObject);
    /// The object itself, or the vessel at the end of its tow; 0 for none.
    std::int32_t FindVesselObject(std::int32_t object) const;
    void CheckSourceObject(std::int32_t object);

    /// Extension fields: what a record type defines, and the values that a data record of that type has. Values get
    /// their data types here.
    bool DefineExtensionFields(RefType kind, std::int32_t number, std::int32_t declaredCount,
                               const std::vector<Px11::REFDefinition> &definitions);
    bool HasExtensionFields(RefType kind, std::int32_t number) const {
        return extensionFields_.contains({kind, number});
    }
    void CheckExtensionFieldIdentifiers(RefType identifierKind, std::int32_t declaredCount,
                                        const std::vector<Px11::REFDefinition> &definitions);
    bool CheckAdditionalFields(RefType kind, std::int32_t number, PxRecordsVariantData &variantData,
                               std::vector<Px11::Variant> &values);

    void SetCoordinateSystemType(std::int32_t crs, std::int32_t typeCode);
    std::int32_t GetCoordinateSystemType(std::int32_t crs) const;
    void SetMaxReceiversPerRecord(std::int32_t receiverRecordType, std::int32_t maximum);
    bool CheckReceiversPerRecord(std::int32_t receiverRecordType, std::int32_t found);
    struct Coordinate {
        const Px11::Variant &value;
        FieldPlace field;
    };
    /// 0 dimensions: no CRS is in use. A vertical CRS has one and uses the third coordinate.
    bool CheckCoordinates(std::int32_t dimensions, const Coordinate &first, const Coordinate &second,
                          const Coordinate &third, bool report = true);

    bool CheckMandatoryReal(double value, const FieldPlace &field, bool report = true);
    bool CheckMandatoryText(std::string_view text, const FieldPlace &field, bool report = true);
    bool CheckMandatoryDate(App::DateTime date, const FieldPlace &field, bool report = true);
    bool CheckShouldBeBlank(double value, const FieldPlace &field, bool report = true);
    bool CheckValidDate(App::DateTime date, std::string_view what);
    bool CheckRange(double value, double minimum, double maximum, std::string_view what);
    bool CheckPropagationSpeed(std::int32_t observationType, std::int32_t unit, double speed);
    /// A time that can be, in the layout of its data type. False without a finding for a blank one.
    bool CheckTimeFormat(const Px11::Variant &value, const FieldPlace &field, bool report = true);
    void CheckPreplotDataType(std::int32_t value);

    void AddFinding(std::string text) { findings_.Add(std::move(text)); }
    /// Moves the findings to the end of the list.
    void TakeFindings(std::vector<std::string> &list) { findings_.MoveTo(list); }

  private:
    using Key = std::pair<RefType, std::int32_t>;

    bool IsDefined(RefType kind, std::int32_t number) const;
    bool CheckNotBlank(bool isBlank, const FieldPlace &field, bool report);

    int fileType_;
    Px11Revision revision_ = Px11Revision::Version11;
    FindingList findings_;
    std::map<Key, std::int32_t> numbers_; ///< ranges that don't overlap: the last number by the first
    std::set<std::pair<RefType, std::string>> texts_;
    std::map<Key, std::string> names_;
    std::map<Key, std::int32_t> epsgCodes_;
    std::map<Key, std::vector<Px11::REFDefinition>> extensionFields_;
    std::map<std::int32_t, std::string> quantityTypeNames_;
    std::map<std::int32_t, std::string> objectNames_;
    std::map<std::int32_t, std::int32_t> objectTypes_;
    std::map<std::int32_t, std::string> objectTypeNames_;
    std::map<std::int32_t, std::int32_t> towingObjects_;
    std::map<std::int32_t, std::int32_t> receiversPerRecord_;
    std::map<std::int32_t, std::int32_t> coordinateSystemTypes_;
};

} // namespace Domain
