/*
 * Converts between the numbered kinds and types of the dataset and their texts, reads and writes
 * its dates, and tells codes and names of CRSs apart. The constant tables hold the texts by
 * enumerator number, so one pair of templates does all lookups, by position in one direction and
 * by search in the other. Dates pass through one check on their way in, whether they come as text
 * or as numbers. Nothing here changes state.
 */
#include "epsg/entities/epsg_definitions.h"

#include "foundation/text/string_utils.h"

#include <algorithm>
#include <stdexcept>

namespace Domain::EPSG {

namespace {

// Each text stands at the number of its enumerator.
struct EntityNames {
    std::string_view name;
    std::string_view shortName;
};
// The order is that of `EntityType`: `EntityType::UOM` is 15 and finds "Unit of Measure" and
// "UOM". A surplus row doesn't compile, but a missing one leaves empty texts at the end without an
// error.
constexpr EntityNames EntityTypes[EntityTypeCount] = {
    {"Area", "Area"},
    {"Coordinate Axis", "CoordAxis"},
    {"Coordinate Axis Name", "CoordAxisName"},
    {"Coordinate Operation", "CoordOp"},
    {"Coordinate Operation Method", "CoordOpMethod"},
    {"Coordinate Operation Parameter", "CoordOpParm"},
    {"Coordinate Operation Parameter Value", "CoordOpParmVal"},
    {"Coordinate Reference System", "CRS"},
    {"Coordinate System", "CoordSys"},
    {"Datum", "Datum"},
    {"DatumEnsembleMember", "DatumEnsembleMember"},
    {"Ellipsoid", "Ellipsoid"},
    {"Extent", "Extent"},
    {"Prime Meridian", "PM"},
    {"Scope", "Scope"},
    {"Unit of Measure", "UOM"},
    {"Usage", "Usage"},
};
constexpr std::string_view CoordOpTypes[] = {"conversion", "transformation", "concatenated operation",
                                             "point motion operation"};
constexpr std::string_view CoordSysTypes[] = {"cartesian",    "oblique cartesian", "projected", "ellipsoidal",
                                              "spherical",    "gravity-related",   "polar",     "cylindrical",
                                              "multi-linear", "vertical",          "ordinal",   "affine"};
constexpr std::string_view CRSKinds[] = {"compound", "engineering", "geocentric", "geographic 2D", "geographic 3D",
                                         "image",    "projected",   "vertical",   "derived"};
constexpr std::string_view DatumTypes[] = {"geodetic", "vertical", "engineering", "ensemble", "dynamic geodetic"};
constexpr std::string_view UOMTypes[] = {"length", "angle", "scale", "time", "other"};

// `Unknown` is -1 and becomes the largest `std::size_t`, so the one comparison rejects it along
// with numbers past the end. `Row()` then holds empty texts.
template <class Row, std::size_t Size, class Enum> Row NameOf(const Row (&names)[Size], Enum value) {
    const auto number = static_cast<std::size_t>(value);
    return number < Size ? names[number] : Row();
}

// The position of the match is the enumerator's number: "projected" stands at 6 in `CRSKinds` and
// gives `CRSKind::Projected`, but at 2 in `CoordSysTypes`. `Enum` occurs only in the result, so
// callers must name it.
template <class Enum> Enum FromName(std::span<const std::string_view> names, std::string_view name) {
    const auto found = std::find_if(names.begin(), names.end(),
                                    [name](std::string_view known) { return Utils::SameText(known, name); });
    return found == names.end() ? Enum::Unknown : static_cast<Enum>(found - names.begin());
}

} // namespace

std::string_view EntityTypeName(EntityType type) { return NameOf(EntityTypes, type).name; }
std::string_view EntityTypeShortName(EntityType type) { return NameOf(EntityTypes, type).shortName; }

std::string_view CoordOpTypeName(CoordOpType type) { return NameOf(CoordOpTypes, type); }
CoordOpType CoordOpTypeFromName(std::string_view name) { return FromName<CoordOpType>(CoordOpTypes, name); }

std::string_view CoordSysTypeName(CoordSysType type) { return NameOf(CoordSysTypes, type); }
CoordSysType CoordSysTypeFromName(std::string_view name) { return FromName<CoordSysType>(CoordSysTypes, name); }
// The span views a constant that lives as long as the program, so it may be kept. An index into it
// is the number of the enumerator.
std::span<const std::string_view> CoordSysTypeNames() { return CoordSysTypes; }

std::string_view CRSKindName(CRSKind kind) { return NameOf(CRSKinds, kind); }
CRSKind CRSKindFromName(std::string_view name) { return FromName<CRSKind>(CRSKinds, name); }
std::span<const std::string_view> CRSKindNames() { return CRSKinds; }

std::string_view DatumTypeName(DatumType type) { return NameOf(DatumTypes, type); }
DatumType DatumTypeFromName(std::string_view name) { return FromName<DatumType>(DatumTypes, name); }
std::span<const std::string_view> DatumTypeNames() { return DatumTypes; }

std::string_view UOMTypeName(UOMType type) { return NameOf(UOMTypes, type); }
UOMType UOMTypeFromName(std::string_view name) { return FromName<UOMType>(UOMTypes, name); }
std::span<const std::string_view> UOMTypeNames() { return UOMTypes; }

App::DateTime EncodeEpsgDate(int year, int month, int day) {
    // A day number of 0 marks an impossible date, such as 2023-02-29; it is refused before
    // anything is encoded.
    if (Utils::DayOfYear(year, month, day) == 0) {
        throw std::invalid_argument(Utils::StrFormat("There is no date %04d-%02d-%02d", year, month, day));
    }
    return App::DateTime::Encode(year, month, day);
}

std::string FormatEpsgDate(App::DateTime date) {
    if (date.IsNone()) {
        return {};
    }
    const App::DateTimeFields fields = date.Decode();
    return Utils::StrFormat("%04d-%02d-%02d", fields.year, fields.month, fields.day);
}

App::DateTime ParseEpsgDate(std::string_view text) {
    // `substr` throws when the start lies past the end, hence the test; a piece cut short at the
    // end is fine. "2015-06" has no character at 8, so its day becomes 1 and the date 2015-06-01.
    const auto piece = [text](std::size_t start, std::size_t length) {
        return Utils::TextToIntDef(start < text.size() ? text.substr(start, length) : std::string_view(), 1);
    };
    // Pieces are taken by position, and the separators at 4 and 7 are not looked at. An empty text
    // gives the first day of year 1, not a missing date, so callers must test for it themselves.
    return EncodeEpsgDate(piece(0, 4), piece(5, 2), piece(8, 2));
}

// The bounds themselves are excluded: 32999 belongs to the dataset, 33000 doesn't.
bool IsEpsgCode(int code) { return (code != 0 && code < 33000) || (code > 60000000 && code < 70000000); }

bool IsWGS84Geographic2DCode(int crsCode) {
    constexpr int Codes[] = {4326, 8888, 9053, 9054, 9055, 9056, 9057, 9755, 10606};
    return std::find(std::begin(Codes), std::end(Codes), crsCode) != std::end(Codes);
}

bool IsWGS84Geographic3DCode(int crsCode) {
    constexpr int Codes[] = {4979, 7657, 7659, 7661, 7663, 7665, 7816, 9754, 10605};
    return std::find(std::begin(Codes), std::end(Codes), crsCode) != std::end(Codes);
}

bool IsWGS84GeographicCode(int crsCode) { return IsWGS84Geographic2DCode(crsCode) || IsWGS84Geographic3DCode(crsCode); }

// The name counts only when the code isn't listed, which lets a copy under a user's own code be
// recognised.
bool IsWGS84(int crsCode, std::string_view name) {
    if (IsWGS84GeographicCode(crsCode)) {
        return true;
    }
    if (!Utils::BeginsWithText(name, "WGS")) {
        return false;
    }
    name.remove_prefix(3);
    // At most one separator is dropped: "wgs_84 (3)" leaves "84 (3)", which is accepted, while two
    // spaces before "84" leave one and fail. The copy's number has a single digit, so "WGS 84
    // (12)" is refused, as is a longer name like "WGS 84 / UTM zone 33N".
    if (!name.empty() && std::string_view(" -_/\\").find(name[0]) != std::string_view::npos) {
        name.remove_prefix(1);
    }
    // What may follow is the number of a copy: "WGS 84 (3)".
    return name == "84" || (name.size() == 6 && name.starts_with("84 (") && Utils::IsDigit(name[4]) && name[5] == ')');
}

} // namespace Domain::EPSG
