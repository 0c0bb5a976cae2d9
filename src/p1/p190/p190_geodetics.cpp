/*
 * Turns the value lines of a P1/90 header into a datum, a projection and units, which belong to
 * the caller and are filled in place. Read passes once over the records and hands those with a
 * value to ReadRecord, which chooses the columns by the record's code. Order matters: angles are
 * read in the unit that H2002 has set by then, and H2100 looks at the projection type from H1800.
 * Projection values go through Set, which lists them in given_, so that CompleteProjection can
 * fill gaps and HasAllValues can find what is still missing.
 */
#include "p1/p190/p190_geodetics.h"

#include "epsg/manager/crs_identifier.h"
#include "epsg/ukooa/ukooa_operations.h"
#include "foundation/app_constants.h"
#include "foundation/math/angles.h"
#include "foundation/text/string_utils.h"
#include "p1/p190/p190_lines.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <cmath>
#include <limits>

namespace Domain {

namespace {

constexpr int NamedProjection = 999; ///< known by its text

using P = projection_struct;

constexpr std::string_view Digits = "0123456789";
// Three columns of degrees, two of minutes, six of seconds and the hemisphere letter:
// "0513000.000N" is 51° 30' north. Four such angles fill columns 33 to 80 exactly, so a line
// padded by FullLine has room for them.
constexpr std::size_t AngleWidth = 12;
// Marks a value that stands in the header but can't be understood. It counts as given, so no
// default replaces it, and HasAllValues objects to it only if the projection uses it.
constexpr double Unreadable = std::numeric_limits<double>::quiet_NaN();

// Columns count from 1. A field that reaches beyond the end of the line comes from ColumnText as
// an empty text.
double Number(std::string_view line, int first, int width) {
    return Utils::LeadingDouble(ColumnText(line, first, width));
}

/// Headers are forms: lines that don't apply stay in them, blank or with "N/A".
bool HasValue(std::string_view line) {
    // The values begin in column 33, which is index 32. The line has to be padded by FullLine
    // first, since substr throws when it starts beyond the end.
    const std::string_view value = Utils::Trim(line.substr(32));
    return !value.empty() && !Utils::ContainsText(value, "N/A", true);
}

bool HasDigit(std::string_view text) { return text.find_first_of(Digits) != std::string_view::npos; }

/// Whether "N", "S", "E" or "W" stands among an angle's digits, or behind the column that is meant for it. The text
/// begins with the angle.
bool HasStrayLetter(std::string_view text, std::size_t letterIndex) {
    constexpr std::string_view Letters = "NSEWnsew";
    for (std::size_t i = text.find_first_of(Letters); i != std::string_view::npos;
         i = text.find_first_of(Letters, i + 1)) {
        // With letterIndex 11, "0513000.000N" is in order, while an "N" at index 9, or at index 12
        // behind a digit, is astray. Behind the letter's column, the "e" of "metres" is passed
        // over because it follows another letter. The first test also keeps text[i - 1] from being
        // read at index 0.
        if (i <= letterIndex || !std::isalpha(static_cast<unsigned char>(text[i - 1]))) { // not inside a remark's word
            return i != letterIndex;
        }
    }
    return false;
}

std::string UnreadableText(std::string_view line) {
    return "The header record can't be read: \"" + std::string(Utils::TrimRight(line)) + "\"";
}

std::string MissingText(const char *code, const char *name) {
    return std::string("The header lacks record ") + code + ", the " + name;
}

// Ties a value of the projection to the header record that brings it, for the fault text of
// HasAllValues. A value without an entry is reported as H2506.
struct RecordOfValue {
    double P::*value;
    const char *code;
    const char *name;
};
constexpr RecordOfValue RecordsOfValues[] = {{&P::origin_latitude, "H2301", "grid origin"},
                                             {&P::origin_longitude, "H2200", "central meridian"},
                                             {&P::false_easting, "H2302", "grid coordinates at the origin"},
                                             {&P::false_northing, "H2302", "grid coordinates at the origin"},
                                             {&P::scale_factor, "H2401", "scale factor"},
                                             {&P::angle_1, "H2100", "latitude of standard parallels"}};

/// The code of the datum's geographic CRS; 0 for an unknown one.
int Identify(const datum_struct &datum) {
    return EPSG::CRSIdentifier()
        .IdentifyGeographicCRS(datum.GetName(), datum.semi_major_axis, datum.inverse_flattening, true)
        .code;
}

/// The geographic CRSs that have the axis of WGS 84 and yet lie far from it: GGRS87, Israel 1993, NGN, KUDAMS,
/// ST87 Ouvea, VN-2000, CGRS93 and the intermediate ones of IG05 and IG05/12.
bool IsFarFromWGS84(int crsCode) {
    constexpr std::array Codes = {4121, 4141, 4318, 4319, 4750, 4756, 6311, 6983, 6990};
    return std::ranges::find(Codes, crsCode) != Codes.end();
}

/// Modern datums lie within a metre or so of WGS 84; of others, nothing can be assumed.
bool NeedsShift(const datum_struct &datum) {
    // WGS 84 and GRS 80 share this axis. A datum that has it but isn't identified gets code 0,
    // which is not among the far ones, so it counts as needing no shift.
    return datum.semi_major_axis != 6378137 || IsFarFromWGS84(Identify(datum));
}

/// Whether the shift of a header's former datum holds for its next one. An unknown name may be another spelling.
bool SharesShift(const datum_struct &former, const datum_struct &next) {
    if (former.semi_major_axis != next.semi_major_axis) {
        return false;
    }
    const int formerCode = Identify(former);
    const int nextCode = Identify(next);
    // Two near datums share a shift, but WGS 84 followed by GGRS87 (4121) doesn't, although the
    // axes are equal. An unknown next datum passes behind any former one with its axis, whereas an
    // unknown former one passes only if the next isn't far.
    return nextCode == formerCode || nextCode == 0 || !(IsFarFromWGS84(formerCode) || IsFarFromWGS84(nextCode));
}

} // namespace

bool P190ReaderGeodetics::Read(const std::vector<P1HeaderRecord> &header) {
    projection_.grid_unit_factor = 1;
    projection_.variant = 0;
    // The remark is just noted during the loop, because a later datum record may still replace the
    // datum that it has to be checked against.
    bool namesNadcon = false;
    for (const P1HeaderRecord &record : header) {
        const std::string line = FullLine(record.text);
        const std::string_view code = std::string_view(line).substr(0, 5);
        if (code == "H2600") {
            namesNadcon = namesNadcon || line.find("Transformation type: NADCON") != std::string::npos;
        } else if (code >= "H1400" && HasValue(line) && !ReadRecord(code, line)) {
            // ReadRecord fails only for a datum or a projection type that can't be used. Other bad
            // values are stored as they are and left to HasAllValues.
            fault_ = UnreadableText(line);
            return false;
        }
    }
    // The grids lead away from Clarke 1866. On another ellipsoid the comment tells how the positions came there.
    constexpr double Clarke1866Axis = 6378206.4;
    // The tolerance of a metre lets a rounded axis such as 6378206 pass.
    if (namesNadcon && std::abs(datum_.semi_major_axis - Clarke1866Axis) < 1) {
        datum_.shift_type = ShiftType::Nadcon;
    }
    if (!projectionRead_) {
        fault_ = MissingText("H1800", "projection");
        return false;
    }
    // This has to follow the NADCON test, as a datum that goes by grids needs no parameters. For
    // others, Unknown keeps a shift that the header didn't state from being taken for a stated
    // one.
    if (!shiftRead_ && datum_.shift_type == ShiftType::PositionVector && NeedsShift(datum_)) {
        datum_.shift_type = ShiftType::Unknown;
    }
    // Comes before the check of the datum, so that the projection is stored with its defaults even
    // when Read then fails.
    CompleteProjection();
    if (!datumRead_) {
        fault_ = MissingText("H1400", "datum");
        return false;
    }
    // The constants of the New Zealand Map Grid are set directly and not listed in given_, so
    // HasAllValues can't be asked about them.
    return projection_.type == ProjectionType::NewZealandMapGrid || HasAllValues();
}

bool P190ReaderGeodetics::ReadRecord(std::string_view code, std::string_view line) {
    if (code == "H1400" || code == "H1500") { // as surveyed, as plotted: the last one counts
        return ReadDatum(line);
    }
    if (code == "H1800") {
        return ReadProjectionType(line);
    }
    if (code == "H1401" || code == "H1501") {
        ReadDatumShift(line);
    } else if (code == "H1900") { // "  31", "31N", "ZONE 31 NORTH"
        // The search starts at column 33; if it finds no digit, the cut at the line's end leaves
        // an empty text. A zone outside 1 to 60 becomes 0, for which CompleteProjection derives no
        // central meridian.
        const int zone = Utils::LeadingInt(line.substr(std::min(line.find_first_of(Digits, 32), line.size())));
        projection_.zone = zone >= 1 && zone <= 60 ? zone : 0;
    } else if (code == "H2000") {
        projection_.grid_unit_factor = ReadUnitFactor(line, units_.gridUnitCode);
    } else if (code == "H2001") {
        // Just the code of the height unit is kept; its factor is dropped.
        ReadUnitFactor(line, units_.heightUnitCode);
    } else if (code == "H2002") {
        units_.angularUnitCode = Utils::LeadingInt(ColumnText(line, 33, 1));
    } else if (code == "H2100") {
        // A standard parallel selects the other variant of these two projections. Their type must
        // be known by now, so H1800 has to come before H2100.
        if (projection_.type == ProjectionType::Mercator || projection_.type == ProjectionType::Stereographic) {
            projection_.variant = 1;
        }
        ReadAngles({&P::angle_1, &P::angle_2}, line);
    } else if (code == "H2200") {
        ReadAngles({&P::origin_longitude}, line);
    } else if (code == "H2301") {
        ReadAngles({&P::origin_latitude, &P::origin_longitude}, line);
    } else if (code == "H2302") {
        // Each number has 11 columns with a letter behind it. An "N" in column 44 says that the
        // northing comes first, and the two fields change places.
        const bool northingFirst = std::toupper(static_cast<unsigned char>(line[43])) == 'N';
        ReadNumber(&P::false_easting, line, northingFirst ? 45 : 33, 11);
        ReadNumber(&P::false_northing, line, northingFirst ? 33 : 45, 11);
    } else if (code == "H2401" && Number(line, 33, 12) > 0) {
        ReadNumber(&P::scale_factor, line, 33, 12);
    } else if (code == "H2402" && projection_.type != ProjectionType::LambertTwoParallels) {
        ReadAngles({&P::angle_2, &P::angle_4}, line);
    } else if (code == "H2506") {
        projection_.variant = 0;
        // The record gives one point after the other, so the first fills angle_1 and angle_3, the
        // second angle_2 and angle_4.
        ReadAngles({&P::angle_1, &P::angle_3, &P::angle_2, &P::angle_4}, line);
    } else if (code == "H2507") {
        // A bearing takes the place of the two points. If a header has both, the later record
        // decides the variant.
        projection_.variant = 1;
        ReadBearing(&P::angle_5, line);
    } else if (code == "H2508") {
        projection_.variant = 1;
        ReadQuadrantBearing(line);
    } else if (code == "H2509") {
        ReadBearing(&P::angle_6, line);
    }
    return true;
}

bool P190ReaderGeodetics::ReadDatum(std::string_view line) {
    const auto readInto = [line](datum_struct &datum) {
        datum.name = ColumnText(line, 33, 12);
        datum.spheroid = ColumnText(line, 45, 12);
        datum.axis_unit_factor = 1;
        datum.semi_major_axis = Number(line, 57, 12);
        datum.inverse_flattening = Number(line, 69, 12);
    };
    // The new datum is read aside first, because SharesShift has to compare it with the former one
    // before that is overwritten.
    datum_struct next;
    readInto(next);
    if (datumRead_ && !SharesShift(datum_, next)) {
        // The former shift belongs to a different datum. Replacing the whole struct drops its
        // parameters, just the kind of shift is carried over, and clearing shiftRead_ lets Read
        // ask again whether a shift is lacking.
        next.shift_type = datum_.shift_type;
        datum_ = next;
        shiftRead_ = false;
    } else {
        // Replaces name and ellipsoid but leaves the shift, which also keeps one from an H1401
        // that came ahead of the first datum.
        readInto(datum_);
    }
    datumRead_ = ComputeEllipsoidConstants(datum_);
    return datumRead_;
}

void P190ReaderGeodetics::ReadDatumShift(std::string_view line) {
    datum_.dx = Number(line, 33, 6);
    datum_.dy = Number(line, 39, 6);
    datum_.dz = Number(line, 45, 6);
    datum_.SetRotationX(Number(line, 51, 6));
    datum_.SetRotationY(Number(line, 57, 6));
    datum_.SetRotationZ(Number(line, 63, 6));
    // Parts per million become a factor: 1.2 gives 1.0000012.
    datum_.scale = Number(line, 69, 10) / 1000000 + 1;
    shiftRead_ = true;
}

bool P190ReaderGeodetics::ReadProjectionType(std::string_view line) {
    projection_.type = Utils::LeadingInt(ColumnText(line, 33, 4));
    projection_.name = ColumnText(line, 37, 44);
    // The number 999 leaves it to the name to tell the projection. American polyconic is the one
    // name that is recognised here; with another, the type stays 999 and Read gives up at this
    // record.
    if (projection_.type == NamedProjection && Utils::ContainsText(projection_.name, "american", true) &&
        Utils::ContainsText(projection_.name, "polyconic", true)) {
        projection_.type = ProjectionType::AmericanPolyconic;
    }
    projectionRead_ =
        (projection_.type >= ProjectionType::UtmNorth && projection_.type <= ProjectionType::NewZealandMapGrid) ||
        projection_.type == ProjectionType::AmericanPolyconic;
    return projectionRead_;
}

double P190ReaderGeodetics::ReadUnitFactor(std::string_view line, int &unitCode) {
    const double factor = Number(line, 58, 15);
    // A factor of 0.3048 gives code 2 and is returned as it is. One that isn't positive is taken
    // as metres, with code 1 and factor 1, so later divisions by the grid factor can't meet a
    // zero.
    unitCode = factor == 1 || factor <= 0 ? 1 : 2;
    return factor > 0 ? factor : 1;
}

void P190ReaderGeodetics::CompleteProjection() {
    switch (projection_.type) {
    case ProjectionType::UtmNorth:
    case ProjectionType::UtmSouth:
        if (projection_.zone != 0) {
            // The middle of the six degrees of the zone: 31 gives 3° E, 1 gives 177° W.
            SetDefault(&P::origin_longitude, (projection_.zone * 6 - 183) * App::DegToRad);
        }
        SetDefault(&P::scale_factor, 0.9996);
        // These defaults are known in metres but stored in grid units: with 0.3048 metres to the
        // unit, 500000 becomes about 1640420.
        SetDefault(&P::false_easting, 500000 / projection_.grid_unit_factor);
        SetDefault(&P::false_northing,
                   projection_.type == ProjectionType::UtmSouth ? App::TenMillion / projection_.grid_unit_factor : 0);
        [[fallthrough]];
    case ProjectionType::TransverseMercator:
    case ProjectionType::TransverseMercatorSouth:
        SetDefault(&P::origin_latitude, 0); // a central meridian alone counts from the equator
        break;
    case ProjectionType::Mercator:
        SetDefault(&P::origin_latitude, 0);
        if (Has(&P::angle_1)) { // the scale is true on a standard parallel
            SetDefault(&P::scale_factor, 1);
        }
        break;
    case ProjectionType::NewZealandMapGrid:
        SetNewZealandMapGrid();
        break;
    }
}

bool P190ReaderGeodetics::HasAllValues() {
    std::vector<Value> used = ValuesOfConversion(projection_);
    if (used.empty()) { // an oblique projection without a bearing is defined by two points
        used = {&P::angle_1,      &P::angle_2,       &P::angle_3,       &P::angle_4,
                &P::scale_factor, &P::false_easting, &P::false_northing};
    }
    for (const Value value : used) {
        if (Has(value) && !std::isnan(projection_.*value)) {
            // A value that was given as NaN gets past the test for missing ones, so the fault text
            // that ReadAngles or ReadQuadrantBearing left is kept.
            continue;
        }
        if (!Has(value)) {
            const auto *record = std::ranges::find(RecordsOfValues, value, &RecordOfValue::value);
            fault_ = record == std::end(RecordsOfValues) ? MissingText("H2506", "points or parallels of the projection")
                                                         : MissingText(record->code, record->name);
        }
        return false; // one that can't be read has said so
    }
    return true;
}

void P190ReaderGeodetics::SetNewZealandMapGrid() {
    constexpr int NZGD49 = 4272;
    // Has to be found out before the datum is overwritten below. A shift that the header states
    // for another datum doesn't hold for NZGD49, so it gives way to the constants.
    const bool statesShift = shiftRead_ && Identify(datum_) == NZGD49;
    datum_.name = "NZGD49";
    datum_.spheroid = "International";
    datum_.axis_unit_factor = 1;
    datum_.semi_major_axis = 6378388;
    datum_.inverse_flattening = 297;
    ComputeEllipsoidConstants(datum_);
    if (!statesShift) {
        datum_.shift_type = ShiftType::PositionVector;
        datum_.dx = 59.5;
        datum_.dy = -5.0;
        datum_.dz = 187.4;
        datum_.SetRotationX(0.47);
        datum_.SetRotationY(-0.1);
        datum_.SetRotationZ(1.024);
        datum_.SetScalePpm(-4.5993);
    }
    // Whatever the header said about these values is overwritten, including the grid unit.
    projection_.grid_unit_factor = 1;
    projection_.origin_latitude = -41 * App::DegToRad;
    projection_.origin_longitude = 173 * App::DegToRad;
    projection_.false_easting = 2510000;
    projection_.false_northing = 6023150;
}

bool P190ReaderGeodetics::Has(Value value) const { return std::ranges::find(given_, value) != given_.end(); }

// Takes defaults and NaN as well as numbers from the header. A repeated record overwrites the
// number, while given_ holds the value once.
void P190ReaderGeodetics::Set(Value value, double number) {
    projection_.*value = number;
    if (!Has(value)) {
        given_.push_back(value);
    }
}

void P190ReaderGeodetics::SetDefault(Value value, double number) {
    if (!Has(value)) {
        Set(value, number);
    }
}

void P190ReaderGeodetics::ReadNumber(Value value, std::string_view line, int column, int width) {
    // Without this test, blank columns would mark the value as given and keep its default away.
    if (HasDigit(ColumnText(line, column, width))) {
        Set(value, Number(line, column, width));
    }
}

void P190ReaderGeodetics::ReadAngles(std::initializer_list<Value> values, std::string_view line) {
    std::string_view rest = line.substr(32);
    std::size_t left = values.size();
    for (const Value value : values) {
        // A letter that has slipped to the right is looked for up to the column of the next angle's own.
        const std::string_view reach = --left == 0 ? rest : rest.substr(0, 2 * AngleWidth - 1);
        const std::string_view field = rest.substr(0, AngleWidth);
        // For the last angle, a digit anywhere in the rest of the line counts as an attempt at it.
        // One that has slid out of its columns thus becomes unreadable instead of missing.
        if (HasDigit(left == 0 ? rest : field)) {
            const bool isReadable = HasDigit(field) && !HasStrayLetter(reach, AngleWidth - 1);
            fault_ = isReadable ? fault_ : UnreadableText(line);
            Set(value, isReadable ? Angle(field) : Unreadable);
        }
        rest.remove_prefix(AngleWidth);
    }
}

void P190ReaderGeodetics::ReadBearing(Value value, std::string_view line) {
    if (HasDigit(ColumnText(line, 33, 12))) {
        Set(value, Bearing(line, 33, 3, 12));
    }
}

/// "N 45° W"
void P190ReaderGeodetics::ReadQuadrantBearing(std::string_view line) {
    if (!HasDigit(ColumnText(line, 34, 10))) {
        return;
    }
    // The text begins at column 34, so index 10 is column 44, where the "E" or "W" belongs.
    const bool isReadable = !HasStrayLetter(line.substr(33), 10);
    fault_ = isReadable ? fault_ : UnreadableText(line);
    const double angle = isReadable ? Bearing(line, 34, 2, 10) : Unreadable;
    const bool south = std::toupper(static_cast<unsigned char>(line[32])) == 'S';
    const bool west = std::toupper(static_cast<unsigned char>(line[43])) == 'W';
    // Turns the quadrant into a bearing clockwise from north: for 45°, "N E" gives 45°, "S E"
    // 135°, "S W" 225° and "N W" 315°.
    Set(&P::angle_5, south ? App::Pi + (west ? angle : -angle) : west ? 2 * App::Pi - angle : angle);
}

double P190ReaderGeodetics::Angle(std::string_view field) const {
    if (units_.angularUnitCode == 2) {
        return Utils::DMSToDegrees(Number(field, 1, 11), 0, 0, field[11]) * App::GradToRad;
    }
    return Utils::DMSToRadians(Number(field, 1, 3), Number(field, 4, 2), Number(field, 6, 6), field[11]);
}

double P190ReaderGeodetics::Bearing(std::string_view line, int column, int degreeColumns, int width) const {
    if (units_.angularUnitCode == 2) {
        return Number(line, column, width) * App::GradToRad;
    }
    // The sign is taken off and put back at the end, so that minutes add to the size: -45 degrees
    // and 30 minutes make -45.5°, not -44.5°.
    const double degrees = Number(line, column, degreeColumns);
    const int minuteColumn = column + degreeColumns;
    const double size = Utils::DMSToRadians(std::abs(degrees), Number(line, minuteColumn, 2),
                                            Number(line, minuteColumn + 2, width - degreeColumns - 2), ' ');
    return degrees < 0 ? -size : size;
}

} // namespace Domain
