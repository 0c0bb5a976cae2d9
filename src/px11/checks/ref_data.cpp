/*
 * Keeps what the header records of a file define and checks later records against it. Definitions
 * enter through the Define, Set and Add methods and are stored by reference kind and number; the
 * Check methods look them up, return whether the data fits and add a finding if not. Many take a
 * report flag, so that a caller can ask without leaving a finding. The order of calls matters: a
 * definition has to be stored before a record uses it, and SetFormatVersion has to come before
 * checks that depend on the revision, such as those of type names.
 */
#include "px11/checks/ref_data.h"

#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"
#include "px11/checks/variant_data.h"
#include "px11/values/code_tables.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Domain {

using enum Px11::RefType;
using Px11::NullInteger;
using Px11::RecordType;
using Px11::RefType;
using Px11::Variant;
using Px11::VariantDataType;

namespace {

/// The codes that the formats define themselves.
constexpr PxRecordsRefData::CodeRange BuiltInCodes[] = {
    {DATATYPEREF, 1, 4}, {DATATYPEREF, 10, 12}, {DATATYPEREF, 20, 30}, {TIMEREF, 1, 4},     {CRSTYPEREF, 1, 7},
    {CSTYPEREF, 1, 5},   {PSATTREF, 1, 20},     {RXATTREF, 1, 8},      {OBJTYPEREF, 1, 53}, {OBJTYPEREF, 60, 62},
    {OBJATTREF, 1, 42},  {FORMATREF, 0, 2},     {FORMATREF, 6, 6},     {OBSTYPEREF, 1, 2},  {OBSTYPEREF, 4, 4},
    {OBSTYPEREF, 6, 39}, {OBSDATATYPE, 1, 2},   {ATTREF, 1, 8}};
// Added to the built-in codes, not in place of them, once SetFormatVersion sees a version 2
// revision.
constexpr PxRecordsRefData::CodeRange CodesOfVersion20[] = {
    {FORMATREF, 7, 7},      {TIMEREF, 5, 5},         {CRSTYPEREF, 8, 12},      {CSTYPEREF, 6, 6},
    {RXTYPEREF, 1, 12},     {PPTYPEATTREF, 1, 8},    {PPTYPEATTREF, 21, 34},   {PPTYPEATTREF, 41, 62},
    {PPTYPEATTREF, 71, 83}, {PPTYPEATTREF, 91, 108}, {PPTYPEATTREF, 121, 123}, {PERIMATTREF, 1, 5}};

/// Codes from 100 on are the user's own and need no definition.
bool HasUserCodes(RefType kind) {
    return kind == OBSTYPEREF || kind == RXATTREF || kind == OBJATTREF || kind == ATTREF || kind == PERIMATTREF;
}

/// Which names of codes are compared: those below the user's own.
struct NamedCodes {
    // With NullInteger as its first user code a kind has no codes of the user's own, and the name
    // is compared for every number.
    RefType kind;
    std::int32_t firstUserCode;
    std::string_view (*name)(int code);
};
// A kind that is missing here has no names to compare and passes CheckReferenceName. CRSTYPEREF
// and OBJTYPEREF are handled there directly, since their names also depend on the revision.
constexpr NamedCodes NamesOfCodes[] = {{ATTREF, 100, GeneralAttributeName},
                                       {BINGRIDATTREF, 100, BinGridAttributeName},
                                       {BinNodePositionExtension, 100, BinNodePositionExtensionName},
                                       {CSTYPEREF, NullInteger, CSTypeName},
                                       {EventAttributeExtension, 100, EventAttributeExtensionName},
                                       {OBJATTREF, 100, ObjectAttributeName},
                                       {ObservationDataExtension, 100, ObservationDataExtensionName},
                                       {OBSTYPEREF, 100, ObservationTypeName},
                                       {PositionRecordExtension, 100, PositionRecordExtensionName},
                                       {PERIMATTREF, 100, PerimeterAttributeName},
                                       {PERIMETER_TYPE, 7, PerimeterTypeName},
                                       {PositionDataExtension, 100, PositionDataExtensionName},
                                       {PPTYPEATTREF, 1000, PreplotTypeAttributeName},
                                       {PreplotPositionExtension, 100, PreplotPositionExtensionName},
                                       {PSATTREF, 100, PSAttributeName},
                                       {RXATTREF, 100, ReceiverAttributeName},
                                       {RXTYPEREF, 100, ReceiverTypeName},
                                       {ShotEventExtension, 100, ShotEventExtensionName},
                                       {TIMEREF, NullInteger, TimeReferenceName}};

/// Common header records that P6/11 files don't have.
constexpr RecordType NotInP6[] = {RecordType::HC_0_2_0, RecordType::HC_0_5_0, RecordType::HC_0_6_0,
                                  RecordType::HC_0_7_0};

std::string Number(std::int32_t number) { return Utils::Int64ToText(number); }
std::string KindName(RefType kind) { return std::string(RefTypeName(kind)); }

std::string Difference(std::string_view expected, std::string_view found) {
    return "\n    expected: " + Utils::Quoted(expected) + "\n    found:    " + Utils::Quoted(found);
}

// Returns a copy, so the result stays valid when the map changes. The fallback takes its type from
// the map, which lets callers pass {} for an empty text.
template <class Map, class Key> auto ValueOr(const Map &map, const Key &key, typename Map::mapped_type fallback) {
    const auto found = map.find(key);
    return found == map.end() ? fallback : found->second;
}

// Two different values mark a blank number, and both have to be tested.
bool IsBlank(double value) { return value == Px11::NullReal || value == App::NullValue; }

/// "23:59:60.5", which has no value of its own. In other time zones it is another hour.
bool IsLeapSecond(const Variant &time) {
    // For "23:59:60.5" the seconds start at 6 and the first 8 characters end with ":59:60". The
    // text then becomes "23:59:59.5", and if that can be read, the rest of the time is right as
    // well. Without a colon rfind gives npos, which plus 1 is 0, and the two characters left
    // cannot match.
    std::string text = time.GetText();
    const std::size_t seconds = text.rfind(':') + 1;
    if (!text.substr(0, seconds + 2).ends_with(":59:60")) {
        return false;
    }
    text.replace(seconds, 2, "59");
    return Variant(std::move(text), time.GetDataType()).HasValue();
}

} // namespace

PxRecordsRefData::PxRecordsRefData(int fileType) : fileType_(fileType) {
    for (const CodeRange &range : BuiltInCodes) {
        AddReferences(range);
    }
}

// Codes are only ever added here. Setting the same version again changes nothing, because
// AddReferences merges ranges that overlap.
void PxRecordsRefData::SetFormatVersion(double version) {
    revision_ = Px11VersionToRevision(version);
    if (IsPx11Version2(revision_)) {
        for (const CodeRange &range : CodesOfVersion20) {
            AddReferences(range);
        }
    }
}

bool PxRecordsRefData::CheckRecordFileType(RecordType type) {
    // A record with file format 0 is common to the formats and passes this first test in a file of
    // any type.
    const int recordFileType = RecordTypeFileFormat(type);
    if (recordFileType != 0 && recordFileType != fileType_) {
        AddFinding("File format is " + std::string(FormatRefName(fileType_)) + " but this record is from " +
                   std::string(FormatRefName(recordFileType)));
        return false;
    }
    // The comparison relies on the order of the enumerators: those between HC_2_0_0 and HC_2_3_1
    // have to be the survey records and nothing else.
    const bool isSurveyRecord = type >= RecordType::HC_2_0_0 && type <= RecordType::HC_2_3_1;
    const bool isRefused =
        isSurveyRecord || std::find(std::begin(NotInP6), std::end(NotInP6), type) != std::end(NotInP6);
    if (fileType_ == 6 && isRefused) {
        AddFinding(
            "Header record " +
            Utils::Quoted(std::string(RecordTypeIdentifier(type)) + ": " + std::string(RecordTypeDescription(type))) +
            " is not allowed in P6/11 files");
        return false;
    }
    return true;
}

void PxRecordsRefData::DefineReference(RefType kind, std::int32_t number) {
    // The lookup is silent because an unknown number is the normal case here; it is the known one
    // that becomes a finding.
    if (!CheckReference(kind, number, false)) {
        AddReference(kind, number);
    } else {
        AddFinding("Reference " + KindName(kind) + " value " + Number(number) + " already defined");
    }
}

// Ranges are stored as {kind, first} -> last, and those of one kind never overlap, which is what
// IsDefined relies on. With 1 to 4 and 10 to 12 stored, adding 3 to 10 first moves the start back
// to 1, because 4 reaches 3. The loop then removes both old ranges, raising the end to 12, and 1
// to 12 is stored.
void PxRecordsRefData::AddReferences(const CodeRange &range) {
    auto [kind, first, last] = range;
    auto known = numbers_.upper_bound({kind, first});
    if (known != numbers_.begin() && std::prev(known)->first.first == kind && std::prev(known)->second >= first) {
        --known;
        first = known->first.second;
    }
    // Ranges that merely touch stay apart: 5 to 9 beside 1 to 4 remains an entry of its own, which
    // makes no difference to a lookup.
    while (known != numbers_.end() && known->first.first == kind && known->first.second <= last) {
        last = std::max(last, known->second);
        known = numbers_.erase(known);
    }
    numbers_[{kind, first}] = last;
}

// Only the last range that starts at or before the number can contain it. With 1 to 4 and 10 to 12
// stored, 11 finds the range from 10, whose end 12 is large enough; 7 finds the range from 1,
// which ends at 4, and is not defined.
bool PxRecordsRefData::IsDefined(RefType kind, std::int32_t number) const {
    const auto next = numbers_.upper_bound({kind, number});
    return next != numbers_.begin() && std::prev(next)->first.first == kind && std::prev(next)->second >= number;
}

// A repeated object name is worded as a recommendation, other repeated texts as an error. A blank
// text is never found by the lookup, so repeating it gives no finding here.
void PxRecordsRefData::DefineUniqueTextReference(RefType kind, const std::string &text) {
    if (!CheckTextReference(kind, text, false)) {
        AddTextReference(kind, text);
    } else if (kind == ObjectFullName || kind == OBJNAME) {
        AddFinding(KindName(kind) + ' ' + Utils::Quoted(text) + " is not unique (not mandatory but recommended)");
    } else {
        AddFinding("Reference " + KindName(kind) + " value " + text + " already defined");
    }
}

void PxRecordsRefData::AddTextReference(RefType kind, const std::string &text) { texts_.emplace(kind, text); }

// A blank number is never defined, whatever has been stored, and gets its own wording. For kinds
// with user codes a number from 100 on passes without a definition.
bool PxRecordsRefData::CheckReference(RefType kind, std::int32_t number, bool report) {
    const bool isBlank = number == NullInteger;
    if (!isBlank && (IsDefined(kind, number) || (number >= 100 && HasUserCodes(kind)))) {
        return true;
    }
    if (report) {
        AddFinding("Reference " + KindName(kind) +
                   (isBlank ? " is blank" : " value " + Number(number) + " is not defined"));
    }
    return false;
}

bool PxRecordsRefData::CheckReferenceList(RefType kind, std::span<const std::int32_t> numbers) {
    bool ok = true;
    for (const std::int32_t number : numbers) {
        // The check stands before "&& ok" so that it also runs after a failure; the other way
        // round, only the first undefined number would be reported.
        ok = CheckReference(kind, number) && ok;
    }
    return ok;
}

bool PxRecordsRefData::CheckOptionalReference(RefType kind, std::int32_t number) {
    return number == NullInteger || CheckReference(kind, number);
}

bool PxRecordsRefData::CheckReferenceInEither(RefType first, RefType second, std::int32_t number) {
    // Both lookups are silent, so a number missing from both kinds gives one finding that names
    // the two, and one found in the second leaves no trace of the first.
    if (CheckReference(first, number, false) || CheckReference(second, number, false)) {
        return true;
    }
    AddFinding("References " + KindName(first) + " and " + KindName(second) + " do not contain value " +
               Number(number));
    return false;
}

bool PxRecordsRefData::CheckOptionalReferenceInEither(RefType first, RefType second, std::int32_t number) {
    return number == NullInteger || CheckReferenceInEither(first, second, number);
}

bool PxRecordsRefData::CheckTextReference(RefType kind, const std::string &text, bool report) {
    if (!text.empty() && texts_.contains({kind, text})) {
        return true;
    }
    if (report) {
        AddFinding("Reference " + KindName(kind) + (text.empty() ? " is blank" : " value " + text + " is not defined"));
    }
    return false;
}

bool PxRecordsRefData::CheckTextReferenceList(RefType kind, std::span<const std::string> texts) {
    bool ok = true;
    for (const std::string &text : texts) {
        // As with the numbers, the check comes first so that each undefined text is reported.
        ok = CheckTextReference(kind, text) && ok;
    }
    return ok;
}

// Compares the name given for a code with the one the format has for it. Where there is nothing to
// compare, as for user codes and kinds without a table, the result is true even if the name is
// blank.
bool PxRecordsRefData::CheckReferenceName(RefType kind, std::int32_t number, std::string_view name) {
    std::string_view expected;
    if (kind == CRSTYPEREF) {
        expected = CRSTypeName(number, revision_);
        if (number == 11 && Utils::SameText(name, "Cynamic Geocentric")) { // a misprint that files have copied
            return true;
        }
    } else if (kind == OBJTYPEREF) {
        if (IsUserDefinedObjectType(number, revision_)) {
            return true;
        }
        expected = ObjectTypeName(number, revision_);
    } else {
        const auto *names = std::find_if(std::begin(NamesOfCodes), std::end(NamesOfCodes),
                                         [&](const NamedCodes &codes) { return codes.kind == kind; });
        // The table's limit is the first number that is not compared: for PERIMETER_TYPE, 6 is
        // still compared and 7 passes with any name.
        if (names == std::end(NamesOfCodes) ||
            (names->firstUserCode != NullInteger && number >= names->firstUserCode)) {
            return true;
        }
        expected = names->name(number);
    }
    const std::string reference = "Reference " + KindName(kind) + ' ' + Number(number) + ' ';
    if (kind == ATTREF) {
        // Of the general attributes, P6/11 files may use only the numbers up to 2, so a larger one
        // fails before its name is looked at.
        if (fileType_ == 6 && number > 2) {
            AddFinding(reference + std::string(expected) + " is not allowed in P6/11 files");
            return false;
        }
        // Cutting the name to the length of the expected one means that only its beginning has to
        // match. A shorter name stays whole and then fails the comparison.
        name = name.substr(0, expected.size()); // more may follow
    }
    if (name.empty()) {
        AddFinding(reference + "name is blank");
        return false;
    }
    if (!Utils::SameText(expected, name)) {
        AddFinding(reference + "name:" + Difference(expected, name));
        return false;
    }
    return true;
}

void PxRecordsRefData::DefineName(RefType kind, std::int32_t number, const std::string &name) {
    // try_emplace keeps the first name. Defining the same one again is accepted, while a different
    // one is a finding and is not stored, so later checks go on comparing with the first.
    const auto [known, isNew] = names_.try_emplace({kind, number}, name);
    if (!isNew && known->second != name) {
        AddFinding(KindName(kind) + ' ' + Utils::Quoted(Number(number)) + " already has different name " +
                   Utils::Quoted(known->second));
    }
}

bool PxRecordsRefData::CheckName(RefType kind, std::int32_t number, const std::string &name, const FieldPlace &field,
                                 bool report) {
    // A number without a stored name counts as having an empty one, so an empty name passes and
    // any other is a finding.
    const std::string expected = ValueOr(names_, Key(kind, number), {});
    if (expected == name) {
        return true;
    }
    if (report) {
        AddFinding(field.Label() + ", name for " + KindName(kind) + ' ' + Number(number) + " :" +
                   Difference(expected, name));
    }
    return false;
}

void PxRecordsRefData::DefineEPSGCode(RefType kind, std::int32_t number, std::int32_t code) {
    // As with names, the first code stays and a different one is only reported.
    const auto [known, isNew] = epsgCodes_.try_emplace({kind, number}, code);
    if (!isNew && known->second != code) {
        AddFinding(KindName(kind) + ' ' + Utils::Quoted(Number(number)) + " already has different EPSG code " +
                   Utils::Quoted(Number(known->second)));
    }
}

bool PxRecordsRefData::CheckEPSGCode(RefType kind, std::int32_t number, std::int32_t code, const FieldPlace &field,
                                     bool report) {
    const std::int32_t expected = ValueOr(epsgCodes_, Key(kind, number), 0);
    if (expected == code) {
        return true;
    }
    if (report) {
        const auto text = [](std::int32_t value) { return value == NullInteger ? "<none>" : Number(value); };
        AddFinding(field.Label() + ", EPSG code for " + KindName(kind) + ' ' + Number(number) + " :" +
                   Difference(text(expected), text(code)));
    }
    return false;
}

// Unlike DefineName, this replaces an earlier name without a finding, as the other Set methods do
// with their values.
void PxRecordsRefData::SetQuantityTypeName(std::int32_t unit, const std::string &name) {
    quantityTypeNames_[unit] = name;
}

std::string PxRecordsRefData::GetQuantityTypeName(std::int32_t unit) const {
    return ValueOr(quantityTypeNames_, unit, {});
}

bool PxRecordsRefData::CheckQuantityTypeName(std::int32_t unit, const std::string &name) {
    const std::string expected = GetQuantityTypeName(unit);
    if (expected != name) {
        AddFinding("Quantity type name " + Utils::Quoted(name) + " does not match name " + Utils::Quoted(expected) +
                   " of UNITREF " + Number(unit));
    }
    return expected == name;
}

void PxRecordsRefData::SetObjectName(std::int32_t object, const std::string &name) { objectNames_[object] = name; }

bool PxRecordsRefData::CheckObjectName(std::int32_t object, const std::string &name) {
    const std::string expected = ValueOr(objectNames_, object, {});
    if (expected != name) {
        AddFinding("OBJREF " + Number(object) + " does not match object name " + Utils::Quoted(name) + ", expected " +
                   Utils::Quoted(expected));
    }
    return expected == name;
}

void PxRecordsRefData::SetObjectType(std::int32_t object, std::int32_t typeCode) { objectTypes_[object] = typeCode; }

void PxRecordsRefData::SetObjectTypeName(std::int32_t typeCode, const std::string &name) {
    objectTypeNames_[typeCode] = name;
}

void PxRecordsRefData::SetTowingObject(std::int32_t object, std::int32_t towingObject) {
    towingObjects_[object] = towingObject;
}

// Walks up from an object to the one that tows it until it meets type 1, a vessel. If 5 is towed
// by 3 and 3 by 1, and 1 is a vessel, the result for 5 is 1; a vessel gives itself. An object
// without a towing object leads to 0, which ends the loop, and 0 is also the result when no vessel
// is found.
std::int32_t PxRecordsRefData::FindVesselObject(std::int32_t object) const {
    std::set<std::int32_t> visited; // objects that tow each other have no vessel
    while (object > 0 && visited.insert(object).second) {
        if (ValueOr(objectTypes_, object, 0) == 1) {
            return object;
        }
        object = ValueOr(towingObjects_, object, 0);
    }
    return 0;
}

void PxRecordsRefData::CheckSourceObject(std::int32_t object) {
    const std::int32_t type = ValueOr(objectTypes_, object, 0);
    // A user-defined type can count as a source only before version 2, and then by the name stored
    // for that type; in version 2 it is refused. An object whose type was never set is looked up
    // as type 0.
    const bool isSource =
        IsUserDefinedObjectType(type, revision_)
            ? !IsPx11Version2(revision_) && MatchesSourceTypeCode(type, ValueOr(objectTypeNames_, type, {}))
            : IsSourceObjectType(type, revision_);
    if (!isSource) {
        AddFinding("Source Ref. Number must refer to an object that has a source type");
    }
}

// Stores the definitions of the additional fields for one reference and returns whether they agree
// with the declared count. CheckAdditionalFields later finds them under the same kind and number.
bool PxRecordsRefData::DefineExtensionFields(RefType kind, std::int32_t number, std::int32_t declaredCount,
                                             const std::vector<Px11::REFDefinition> &definitions) {
    const auto given = static_cast<std::int32_t>(definitions.size());
    if (declaredCount == 0 || declaredCount == NullInteger) {
        // One definition that is not set counts as none, so a record that declares no fields may
        // still carry a single empty one.
        if (definitions.empty() || (given == 1 && !definitions.front().set)) {
            return true;
        }
        AddFinding("No extension field definitions expected but " + (given == 1 ? "one" : Number(given)) + " given");
        return false;
    }
    // Stored before the count is compared, so the data is later measured against what was given,
    // not what was declared. With 3 declared and 2 given there is a finding here, but records with
    // 2 additional fields still have the expected number. Invalid definitions stay in the list as
    // well, which keeps the positions of those after them.
    extensionFields_[{kind, number}] = definitions;
    const std::string expected = Number(declaredCount) + " extension field definitions ";
    if (given != declaredCount) {
        AddFinding(expected + "expected but " + Number(given) + " given");
        return false;
    }
    const auto invalid =
        std::count_if(definitions.begin(), definitions.end(), [](const auto &one) { return !one.set; });
    if (invalid) {
        AddFinding(expected + "given but " + Utils::Int64ToText(invalid) + " are invalid");
    }
    return invalid == 0;
}

void PxRecordsRefData::CheckExtensionFieldIdentifiers(RefType identifierKind, std::int32_t declaredCount,
                                                      const std::vector<Px11::REFDefinition> &definitions) {
    // Stops at the smaller of the two counts, since a mismatch between them is the concern of
    // DefineExtensionFields.
    for (std::size_t i = 0; i < definitions.size() && static_cast<std::int32_t>(i) < declaredCount; ++i) {
        CheckReferenceName(identifierKind, definitions[i].number, definitions[i].name);
    }
}

// Gives the additional values of a record their data types, matching values and definitions by
// position. A record without additional values passes even if fields are defined for it.
bool PxRecordsRefData::CheckAdditionalFields(RefType kind, std::int32_t number, PxRecordsVariantData &variantData,
                                             std::vector<Variant> &values) {
    if (values.empty()) {
        return true;
    }
    const auto known = extensionFields_.find({kind, number});
    const std::size_t expected = known == extensionFields_.end() ? 0 : known->second.size();
    // This test also guards the use of known below: values is not empty here, so equal sizes mean
    // that definitions were found.
    if (expected != values.size()) {
        AddFinding(std::to_string(expected) + " additional fields expected but " + std::to_string(values.size()) +
                   " given");
        return false;
    }
    bool ok = true;
    for (std::size_t i = 0; i < values.size(); ++i) {
        const Px11::REFDefinition &definition = known->second[i];
        if (!definition.set) {
            // The position in the finding counts from 0, so the first additional field is reported
            // as 0.
            AddFinding("Could not decode additional field " + std::to_string(i) + ", definition is not valid");
            ok = false;
            continue;
        }
        // A field whose unit code is below 1 has no unit to take a type from and is kept as text.
        // If the unit has no data type, the result is false, this method adds no finding of its
        // own and the value keeps the type it had.
        const VariantDataType type =
            definition.code < 1 ? VariantDataType::Text : variantData.UnitDataType.Get(definition.code);
        if (type == VariantDataType::None) {
            ok = false;
        } else {
            values[i].SetDataType(type);
        }
    }
    return ok;
}

void PxRecordsRefData::SetCoordinateSystemType(std::int32_t crs, std::int32_t typeCode) {
    coordinateSystemTypes_[crs] = typeCode;
}

std::int32_t PxRecordsRefData::GetCoordinateSystemType(std::int32_t crs) const {
    return ValueOr(coordinateSystemTypes_, crs, 0);
}

void PxRecordsRefData::SetMaxReceiversPerRecord(std::int32_t receiverRecordType, std::int32_t maximum) {
    receiversPerRecord_[receiverRecordType] = maximum;
}

bool PxRecordsRefData::CheckReceiversPerRecord(std::int32_t receiverRecordType, std::int32_t found) {
    // 0 stands for a maximum that was never set, so a stored 0 is reported as not defined too.
    const std::int32_t maximum = ValueOr(receiversPerRecord_, receiverRecordType, 0);
    const std::string type = "P1RXTYPEREF " + Number(receiverRecordType);
    if (maximum == 0) {
        AddFinding("Max number of receivers per record not defined for " + type);
    } else if (maximum < found) {
        AddFinding("Max number of receivers per record for " + type + " is " + Number(maximum) + " but found " +
                   Number(found));
    }
    return maximum != 0 && maximum >= found;
}

// Checks that exactly the coordinates a CRS needs are given. With 0 dimensions none may be given,
// with 1 only the third, with 2 only the first two, and with 3 all are required. A number outside
// 0 to 3 returns false without a finding.
bool PxRecordsRefData::CheckCoordinates(std::int32_t dimensions, const Coordinate &first, const Coordinate &second,
                                        const Coordinate &third, bool report) {
    constexpr std::string_view missing = " is not given but the referenced CRS requires it";
    bool ok = dimensions >= 0 && dimensions <= 3;
    const auto check = [&](const Coordinate &coordinate, bool isRequired, std::string_view notAllowed) {
        // The two cases ask different questions. A required coordinate has to have a readable
        // value, while one that is not allowed must not be set at all, so unreadable content fails
        // in both.
        if (isRequired ? coordinate.value.HasValue() : !coordinate.value.IsSet()) {
            return;
        }
        ok = false;
        if (report) {
            AddFinding(coordinate.field.Label() + std::string(isRequired ? missing : notAllowed));
        }
    };
    if (!ok) {
        return false;
    }
    // With 3 dimensions this text is chosen but not used, because then each coordinate is
    // required.
    const std::string_view notAllowed = dimensions == 0 ? " is given but this CRS is not being used"
                                        : dimensions == 1
                                            ? " is given but the referenced CRS requires only Coordinate 3"
                                            : " is given but the referenced CRS only has 2 dimensions";
    check(first, dimensions >= 2, notAllowed);
    check(second, dimensions >= 2, notAllowed);
    check(third, dimensions == 1 || dimensions == 3, notAllowed);
    return ok;
}

// The shared end of the checks for mandatory fields. The result does not depend on report, which
// only decides whether a blank field leaves a finding.
bool PxRecordsRefData::CheckNotBlank(bool isBlank, const FieldPlace &field, bool report) {
    if (isBlank && report) {
        AddFinding("Mandatory " + field.Label() + " is blank");
    }
    return !isBlank;
}

bool PxRecordsRefData::CheckMandatoryReal(double value, const FieldPlace &field, bool report) {
    return CheckNotBlank(IsBlank(value), field, report);
}

bool PxRecordsRefData::CheckMandatoryText(std::string_view text, const FieldPlace &field, bool report) {
    return CheckNotBlank(text.empty(), field, report);
}

bool PxRecordsRefData::CheckMandatoryDate(App::DateTime date, const FieldPlace &field, bool report) {
    return CheckNotBlank(date.IsNone(), field, report);
}

bool PxRecordsRefData::CheckShouldBeBlank(double value, const FieldPlace &field, bool report) {
    const bool isBlank = IsBlank(value);
    if (!isBlank && report) {
        AddFinding(field.Label() + " should be blank but was not");
    }
    return isBlank;
}

bool PxRecordsRefData::CheckValidDate(App::DateTime date, std::string_view what) {
    if (date.IsNone()) {
        AddFinding(std::string(what) + " does not contain a valid date");
    }
    return !date.IsNone();
}

bool PxRecordsRefData::CheckRange(double value, double minimum, double maximum, std::string_view what) {
    // The null value is tested by itself, so that it fails even if it lies between the limits.
    // Both limits belong to the range, and a NaN fails because its comparisons are false.
    const bool ok = value != Px11::NullReal && value >= minimum && value <= maximum;
    if (!ok) {
        AddFinding(std::string(what) + " has value " + Utils::FormatGeneral(value) + " but should be between " +
                   Utils::FormatGeneral(minimum) + " and " + Utils::FormatGeneral(maximum) + " (inclusive)");
    }
    return ok;
}

bool PxRecordsRefData::CheckPropagationSpeed(std::int32_t observationType, std::int32_t unit, double speed) {
    // Only observation types 1 and 13 count as ranges here. For them the speed may be missing
    // unless the unit measures time: type 1 with a unit of quantity "time" and no speed is a
    // finding, the same with another quantity is not.
    const bool isRange = observationType == 1 || observationType == 13;
    const bool ok = !isRange || speed != Px11::NullReal || !Utils::SameText(GetQuantityTypeName(unit), "time");
    if (!ok) {
        AddFinding(FieldPlace{19, "Propagation Speed used"}.Label() + " must be given for time based range obs");
    }
    return ok;
}

// Checks the layout of a time in its text and then whether it can be read. False does not always
// come with a finding: an empty text and a value that is not of a time type also return false, and
// of these only a numeric one with unreadable text is reported.
bool PxRecordsRefData::CheckTimeFormat(const Variant &value, const FieldPlace &field, bool report) {
    const std::string &text = value.GetText();
    if (text.empty() || !value.IsTimeType()) {
        if (report && !text.empty() && IsNumericDataType(value.GetDataType()) && !value.HasValue()) {
            AddFinding(field.Label() + " badly formatted time, should be a number");
        }
        return false;
    }
    std::vector<std::size_t> colons;
    // Stops before the last character, so a colon at the very end is not counted and the seconds
    // after the last counted colon have at least one character.
    for (std::size_t i = 0; i + 1 < text.size(); ++i) {
        if (text[i] == ':') {
            colons.push_back(i);
        }
    }
    // The widths of the parts between colons; days have any, days of the year one to three digits.
    const auto isWidth = [&](std::size_t part, std::size_t width) {
        return colons[part] - colons[part - 1] == width + 1;
    };
    bool hasLayout = false;
    std::string_view example;
    switch (value.GetDataType()) {
    case VariantDataType::RelativeTime:
        // The number of colons has to be tested first, as isWidth reads them by index. In
        // "10:23:34:12.22" they stand at 2, 5 and 8, and each distance of 3 means a part of two
        // digits. The days before the first colon are not measured.
        hasLayout = colons.size() == 3 && isWidth(1, 2) && isWidth(2, 2);
        example = " relative time, should be like \"10:23:34:12.22\"";
        break;
    case VariantDataType::DateAndTime:
        // The first colon at 4 means a year of four characters. In "2010:04:20:23:34:12.22" the
        // others follow at 7, 10, 13 and 16.
        hasLayout =
            colons.size() == 5 && colons[0] == 4 && isWidth(1, 2) && isWidth(2, 2) && isWidth(3, 2) && isWidth(4, 2);
        example = " date and time, should be like \"2010:04:20:23:34:12.22\"";
        break;
    default:
        hasLayout = colons.size() == 4 && colons[0] == 4 && (isWidth(1, 1) || isWidth(1, 2) || isWidth(1, 3)) &&
                    isWidth(2, 2) && isWidth(3, 2);
        example = " julian day and time, should be like \"2010:134:23:34:12.22\"";
    }
    // A leap second has no value of its own but is accepted if its layout is right. The finding
    // tells the two failures apart: "badly formatted" for a wrong layout, "impossible" for a right
    // layout that cannot be read as a time.
    const bool ok = hasLayout && (value.HasValue() || IsLeapSecond(value));
    if (!ok && report) {
        AddFinding(field.Label() + (hasLayout ? " impossible" : " badly formatted") + std::string(example));
    }
    return ok;
}

void PxRecordsRefData::CheckPreplotDataType(std::int32_t value) {
    // Both ends are allowed: 1 and 6 pass, 0 and 7 are findings.
    if (value < 1 || value > 6) {
        AddFinding(FieldPlace{7, "Preplot Data Type"}.Label() + " must contain a value between 1 and 6");
    }
}

} // namespace Domain
