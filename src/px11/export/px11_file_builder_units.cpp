/*
 * Finds or adds the unit-of-measure records of a Px11 header and answers with their numbers. A
 * unit comes in either as an EPSG unit or as an entry of the built-in table; both ways first look
 * for a record that already stands for it, then settle the base unit, and only then append the
 * unit itself. New records take shape in one shared method, and the callers fill in factors and
 * source afterwards. The last two methods serve the use of units: one reads back a unit's name and
 * data type, the other writes a value in such a type.
 */
#include "epsg/entities/epsg_entities.h"
#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"
#include "px11/entities/entities_hc.h"
#include "px11/export/px11_file_builder.h"
#include "px11/values/code_tables.h"
#include "px11/values/decimal_text.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

namespace Domain {

using namespace Px11;

namespace {

namespace UnitCode = EPSG::UnitCode;
using UnitRecords = std::vector<HC_UnitsofMeasureDefinition>;

// Decides the source fields of a new record: `Epsg` gives "EPSG" with the version of the database,
// `Posc` the POSC dictionary, and `None` "N/A" for both description and version.
enum class Source { Epsg, Posc, None };

/// A value x of the unit is (a + b * x) / c of its base.
struct StandardUnit {
    std::string_view quantity;
    Source source;
    std::string_view sourceCode;
    // 0 where the unit has no EPSG code. `FindByCode` never matches 0, so such a unit is found
    // again only through the number remembered in `numbers_`.
    int epsgCode = 0;
    // Empty for a unit without a base; its record then gets a null base number and `SetFactors`
    // leaves its factors alone.
    std::optional<StandardUOM> base = {};
    // Degrees Fahrenheit show all three at work: 32 gives (2298.35 + 5 * 32) / 9 = 273.15 kelvin.
    double a = 0, b = 1, c = 1;
    std::string_view description = {}; ///< where it isn't the name
    // Tells apart entries that share a code: the three for seconds all have 1040 and differ only
    // here.
    VariantDataType type = VariantDataType::FloatingPoint;
};

using enum StandardUOM;

/// In the order of `StandardUOM`.
constexpr StandardUnit StandardUnits[] = {
    {"length", Source::Epsg, "9001", 9001},
    {"angle", Source::Epsg, "9101", 9101},
    {"angle", Source::Epsg, "9102", 9102, Radian, 0, 3.14159265358979, 180},
    {"scale", Source::Epsg, "9201", 9201},
    {"time", Source::Epsg, "s", 1040},
    {"time", Source::Epsg, "s", 1040, {}, 0, 1, 1, {}, VariantDataType::RelativeTime},
    {"time", Source::Epsg, "s", 1040, {}, 0, 1, 1, {}, VariantDataType::JulianDayAndTime},
    {"time", Source::Posc, "ms", 0, Second, 0, 0.001, 1},
    {"length", Source::Epsg, "9003", 9003, Metre, 0, 12, 39.37},
    {"angle", Source::Epsg, "9104", 9104, Radian, 0, std::numbers::pi, 648000},
    {"length", Source::Epsg, "m/s", 1026},
    {"length", Source::None, "N/A", 0, MetrePerSecond, 0, 12, 39.37},
    {"pressure", Source::Posc, "Pa"},
    {"pressure", Source::Posc, "lbfPin2", 0, Pascal, 0, 6894.757, 1, "pounds force/square inch"},
    {"pressure", Source::Posc, "kgf/cm2", 0, Pascal, 0, 9.80665, 0.0001, "kgf/cm2"},
    {"temperature", Source::Posc, "K"},
    {"temperature", Source::Posc, "degC", 0, Kelvin, 273.15, 1, 1},
    {"temperature", Source::Posc, "degF", 0, Kelvin, 2298.35, 5, 9},
    {"thousandth", Source::None, "N/A", 0, {}, 0, 1, 1, "Thousandth part"},
    {"conductivity", Source::Posc, "SPm"},
    {"conductivity", Source::None, "N/A", 0, SiemensPerMetre, 0, 0.1, 1, "mmho/cm"},
};

// Codes that are missing here get `FloatingPoint` from `DataTypeOfUnit`, so only units with a
// notation of their own need a row.
constexpr std::pair<int, VariantDataType> DataTypesOfUnits[] = {
    {UnitCode::DegreeMinuteSecond, VariantDataType::DegreeMinuteSecond},
    {UnitCode::DegreeMinuteSecondHemisphere, VariantDataType::DegreeMinuteSecondHemisphere},
    {UnitCode::SexagesimalDMS, VariantDataType::SexagesimalDMS},
    {UnitCode::SexagesimalDM, VariantDataType::SexagesimalDM},
    {UnitCode::DegreeMinute, VariantDataType::DegreeMinute},
    {UnitCode::DegreeHemisphere, VariantDataType::DegreeHemisphere},
    {UnitCode::HemisphereDegree, VariantDataType::HemisphereDegree},
    {UnitCode::DegreeMinuteHemisphere, VariantDataType::DegreeMinuteHemisphere},
    {UnitCode::HemisphereDegreeMinute, VariantDataType::HemisphereDegreeMinute},
    {UnitCode::HemisphereDegreeMinuteSecond, VariantDataType::HemisphereDegreeMinuteSecond},
    {UnitCode::SexagesimalDMSs, VariantDataType::SexagesimalDMSS},
    {UnitCode::Coefficient, VariantDataType::Engineering},
};

VariantDataType DataTypeOfUnit(int code) {
    const auto *found = std::ranges::find(DataTypesOfUnits, code, &std::pair<int, VariantDataType>::first);
    return found == std::end(DataTypesOfUnits) ? VariantDataType::FloatingPoint : found->second;
}

/// Whether values of this data type can stand under the record. A header may define one unit several times, as degrees
/// with decimals and with minutes and seconds.
bool Takes(const HC_UnitsofMeasureDefinition &record, VariantDataType type) {
    // Plain and engineering notation both hold an ordinary real number, so either may stand in for
    // the other. Any other type has to match exactly.
    const auto isReal = [](VariantDataType one) {
        return one == VariantDataType::FloatingPoint || one == VariantDataType::Engineering;
    };
    const auto own = VariantDataType(record.DataTypeReference);
    return own == type || (isReal(own) && isReal(type));
}

/// The last such record; null for none.
const HC_UnitsofMeasureDefinition *FindByCode(const UnitRecords &records, int code, VariantDataType type) {
    // Walks backwards, so that a later definition wins over an earlier one with the same code. The
    // pointer leads into the header's list, and appending a unit may invalidate it.
    const auto found = std::find_if(records.rbegin(), records.rend(), [&](const auto &record) {
        return code > 0 && record.EPSGUnitCode == code && Takes(record, type);
    });
    return found == records.rend() ? nullptr : &*found;
}

const HC_UnitsofMeasureDefinition *FindByNumber(const UnitRecords &records, int number) {
    const auto found = std::ranges::find(records, number, &HC_UnitsofMeasureDefinition::UnitNumber);
    return found == records.end() ? nullptr : &*found;
}

/// Without an EPSG code, a record under a unit's reserved number is that unit unless its size says otherwise.
bool IsStandardUnit(const HC_UnitsofMeasureDefinition &record, const StandardUnit &unit) {
    if (record.EPSGUnitCode > 0) {
        return record.EPSGUnitCode == unit.epsgCode && Takes(record, unit.type);
    }
    // Compares sizes as a ratio, since files round their factors differently. A degree given as
    // 0.0174532925 / 1 yields 0.0174532925 * 180 / 3.14159265358979, which is 1 within the limit
    // of one millionth. A record without a base counts as size 1.
    const double size = record.BaseUnitNumber > 0 ? record.ConversionFactorB / record.ConversionFactorC : 1;
    return Takes(record, unit.type) && std::abs(size * unit.c / unit.b - 1) < 1e-6 &&
           Utils::ContainsText(record.QuantityTypeName, unit.quantity, true);
}

// Without a base there is nothing to convert to, so the factors stay as the record had them.
void SetFactors(HC_UnitsofMeasureDefinition &record, double a, double b, double c) {
    if (record.BaseUnitNumber != NullInteger) {
        record.ConversionFactorA = a;
        record.ConversionFactorB = b;
        record.ConversionFactorC = c;
        record.ConversionFactorD = 0;
    }
}

} // namespace

int Px11FileBuilder::GetUnitNumber(const EPSG::UOM *unit) { return unit ? FindOrAddUnit(*unit, 0) : NullInteger; }

// Gives the number of the unit's record, adding it and its bases where needed. The header is
// searched before `unitNumbers_`, so a record that came with the input is reused.
int Px11FileBuilder::FindOrAddUnit(const EPSG::UOM &unit, int depth) {
    if (const auto *record = FindByCode(header_.All<UnitRecord>(), unit.code, DataTypeOfUnit(unit.code))) {
        return record->UnitNumber;
    }
    // These four have reserved numbers, which only `GetStandardUnitNumber` hands out; the general
    // path below would number them from 5 on.
    for (const StandardUOM reserved : {Metre, Radian, Degree, Unity}) {
        if (unit.code == StandardUnits[static_cast<int>(reserved)].epsgCode) {
            return GetStandardUnitNumber(reserved);
        }
    }
    if (!unitNumbers_.contains(unit.code)) {
        constexpr int MostBases = 8; // a user's units may stand on each other
        // The depth ends the recursion even if units refer to each other in a circle: a unit
        // reached at depth 8 is written without a base.
        const bool hasBase = !unit.IsStandardUnit() && unit.targetUOM && depth < MostBases;
        // The base goes first because the unit's record needs its number, and because the next
        // free number depends on what has been appended by then.
        const int base = hasBase ? FindOrAddUnit(*unit.targetUOM, depth + 1) : NullInteger;
        AddEPSGUnitOfMeasure(unit, base);
    }
    return unitNumbers_[unit.code];
}

void Px11FileBuilder::AddEPSGUnitOfMeasure(const EPSG::UOM &unit, int baseUnitNumber) {
    UnitRecord &record = AddUnitOfMeasure(numbers_.NextUOMNumber(), unit.name, EPSG::UOMTypeName(unit.type),
                                          DataTypeOfUnit(unit.code), baseUnitNumber);
    const bool hasFactors = unit.factorB != 0 && unit.factorC != 0; // notations of degrees have none
    // The offset is 0, so these units only scale. Missing factors become 1 / 1, which also avoids
    // a zero divisor in the file.
    SetFactors(record, 0, hasFactors ? unit.factorB : 1, hasFactors ? unit.factorC : 1);
    if (EPSG::IsEpsgCode(unit.code)) {
        record.EPSGUnitCode = EpsgCodeOrNull(unit.code);
        record.SourceDescription = "EPSG";
        record.SourceVersionDetails = GetEPSGDatabaseVersion().version;
        record.SourceUnitCode = Variant(unit.code, VariantDataType::Integer);
    } else {
        record.SourceDescription = "N/A";
        record.SourceVersionDetails = unit.metaData.dataSource.empty() ? "N/A" : unit.metaData.dataSource;
        record.SourceUnitCode = Variant("N/A", VariantDataType::Text);
    }
    // A unit without a true EPSG code can't be found by code in the header, so this entry is what
    // keeps it from being added twice.
    unitNumbers_[unit.code] = record.UnitNumber;
}

// Tries, in this order, the reserved number, any record with the unit's code and data type, and
// the number remembered from an earlier call; only then does it add a record. A value outside the
// table gives 0.
int Px11FileBuilder::GetStandardUnitNumber(StandardUOM which) {
    const auto index = static_cast<std::size_t>(which);
    if (index >= std::size(StandardUnits)) {
        return 0;
    }
    const StandardUnit &unit = StandardUnits[index];
    const UnitRecords &records = header_.All<UnitRecord>();
    const int reserved = Px11FileRefManager::GetReservedUOMNumber(which);
    const UnitRecord *holder = reserved ? FindByNumber(records, reserved) : nullptr;
    // The input may have used a reserved number for something else, such as feet under 1, so the
    // holder has to prove itself by code or by size and quantity.
    if (holder && IsStandardUnit(*holder, unit)) {
        return reserved;
    }
    if (const UnitRecord *record = FindByCode(records, unit.epsgCode, unit.type)) {
        return record->UnitNumber;
    }
    // Spares units without an EPSG code, such as milliseconds, a second record. Reserved units all
    // have a code, so the two checks above already find theirs.
    if (const int known = numbers_.GetStandardUOMNumber(which); known && !reserved) {
        return known;
    }
    // Has to be settled before the next line, which may append the base and leave `holder`
    // dangling.
    const bool isReservedFree = reserved && !holder;
    // Asked before the unit's own number is drawn. With no units in the header, milliseconds first
    // add seconds as 5 and then become 6 with base 5.
    const int base = unit.base ? GetStandardUnitNumber(*unit.base) : NullInteger;
    UnitRecord &record = AddUnitOfMeasure(isReservedFree ? reserved : numbers_.NextUOMNumber(),
                                          StandardUOMName(static_cast<int>(which)), unit.quantity, unit.type, base);
    SetFactors(record, unit.a, unit.b, unit.c);
    if (!unit.description.empty()) {
        record.UnitDescription = unit.description;
    }
    record.EPSGUnitCode = EpsgCodeOrNull(unit.epsgCode);
    if (unit.source == Source::Epsg) {
        record.SourceDescription = "EPSG";
        record.SourceVersionDetails = GetEPSGDatabaseVersion().version;
    } else {
        record.SourceDescription = unit.source == Source::Posc ? "POSC UOM Dictionary" : "N/A";
        record.SourceVersionDetails = unit.source == Source::Posc ? "2.2" : "N/A";
    }
    record.SourceUnitCode = Variant(std::string(unit.sourceCode), VariantDataType::Text);
    numbers_.SetStandardUOMNumber(which, record.UnitNumber);
    return record.UnitNumber;
}

// The returned reference is for filling in the rest at once; it may not outlive the next unit that
// is added. The base must already be in the header for its quantity name to be taken over.
Px11FileBuilder::UnitRecord &Px11FileBuilder::AddUnitOfMeasure(int number, std::string_view name,
                                                               std::string_view quantity, VariantDataType type,
                                                               int baseUnitNumber) {
    UnitRecord record;
    record.UnitNumber = number;
    record.UnitName = name;
    record.UnitDescription = name;
    record.DataTypeReference = static_cast<int>(type);
    record.BaseUnitNumber = baseUnitNumber;
    // A unit has to name its quantity as its base does, which may be the input's: "plane angle".
    const UnitRecord *base = baseUnitNumber > 0 ? FindByNumber(header_.All<UnitRecord>(), baseUnitNumber) : nullptr;
    record.QuantityTypeName = base ? std::string_view(base->QuantityTypeName) : quantity;
    return Append<UnitRecord>() = std::move(record);
}

// A number that no record defines is kept, with an empty name and plain floating point, so a
// caller always gets a usable data type.
Px11FileBuilder::UnitUse Px11FileBuilder::UseUnit(int number) const {
    const UnitRecord *record = number == NullInteger ? nullptr : FindByNumber(header_.All<UnitRecord>(), number);
    return record ? UnitUse{number, record->UnitName, VariantDataType(record->DataTypeReference)}
                  : UnitUse{number, {}, VariantDataType::FloatingPoint};
}

Variant Px11FileBuilder::MakeValue(double value, VariantDataType type, Hemisphere hemisphere) {
    if (type == VariantDataType::FloatingPoint || IsSexagesimalDataType(type)) { // those are packed already
        return {FormatAllDigits(value), type};
    }
    if (type == VariantDataType::Engineering) {
        // The usual text is kept only if it reads back as exactly the same number. Otherwise 15
        // significant digits are written: 1234.5 would become 1.23450000000000E+03.
        const Variant usual(Variant(value, type).GetText(), type);
        return usual.GetValue() == value ? usual : Variant(Utils::StrFormat("%.14E", value), type);
    }
    return {value, type, hemisphere};
}

} // namespace Domain
