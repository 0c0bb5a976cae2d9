/*
 * Fills a datum and a projection from the lines of a text file, each value picked by its position.
 * Read loads the lines once, and ReadDatum and ReadProjection then fetch them through Text,
 * Integer, Angle and Number, which turn a missing line into an empty text or 0. Line indices in
 * the code count from 0. For the projection, the type decides what the lines from index 20 on
 * mean.
 */
#include "epsg/ukooa/geo_file_reader.h"

#include "foundation/files/file_utils.h"
#include "foundation/math/angles.h"
#include "foundation/text/decimal_text.h"
#include "foundation/text/string_utils.h"

#include <algorithm>
#include <array>
#include <string_view>

namespace Domain {

namespace {

// The highest index in use is 32, the scale factor of the oblique Mercator. Reading a later line
// needs a higher count here, or that line would count as missing.
constexpr std::size_t LineCount = 33; ///< of the projection that has most

/// By the number that the file gives.
constexpr std::array<std::string_view, 54> EllipsoidNames = {
    "CGCS2000",
    "Airy 1830",
    "Airy Modified 1849",
    "Australian National Spheroid",
    "Bessel 1841",
    "Bessel Modified",
    "Bessel Namibia",
    "Clarke 1858",
    "Clarke 1866",
    "Clarke 1866 Michigan",
    "Clarke 1880 (Benoit)",
    "Clarke 1880 (IGN)",
    "Clarke 1880 (RGS)",
    "Clarke 1880 (Arc)",
    "Clarke 1880 (SGA 1922)",
    "Everest 1830 (1937 Adjustment)",
    "Everest 1830 (1967 Definition)",
    "Everest 1830 Modified",
    "GRS 1980",
    "Helmert 1906",
    "Indonesian National Spheroid",
    "International 1924",
    "Krassowsky 1940",
    "NWL 9D",
    "Plessis 1817",
    "Struve 1860",
    "War Office",
    "WGS 84",
    "GEM 10C",
    "OSU86F",
    "OSU91A",
    "Clarke 1880",
    "Sphere",
    "GRS 1967",
    "Average Terrestrial System 1977",
    "Everest (1830 Definition)",
    "WGS 72",
    "Everest 1830 (1962 Definition)",
    "Everest 1830 (1975 Definition)",
    "Bessel Namibia (GLM)",
    "GRS 1980 Authalic Sphere",
    "GRS 1980 Authalic Sphere",
    "IAG 1975",
    "GRS 1967 Modified",
    "Danish 1876",
    "Clarke 1866 Authalic Sphere",
    "Hough 1960",
    "PZ-90",
    "Clarke 1880 (international foot)",
    "Everest 1830 (RSO 1969)",
    "International 1924 Authalic Sphere",
    "Hughes 1980",
    "Popular Visualisation Sphere",
    "International",
};

// Anything but 1, negative values included, counts as 0.
int ZeroOrOne(int value) { return value == 1 ? 1 : 0; }

} // namespace

bool GeoFileReader::Read(const std::string &path, datum_struct &datum, projection_struct &projection) {
    // Both are emptied first so that one reader can serve several files without carrying over
    // lines or a message.
    lines_.clear();
    unreadable_.clear();
    if (!Utils::ReadFirstTextLines(path, LineCount, lines_)) {
        return false;
    }
    ReadDatum(datum);
    ReadProjection(projection);
    return true;
}

// The bounds check lets the callers ask for any line of a short file.
std::string GeoFileReader::Text(std::size_t line) const { return line < lines_.size() ? lines_[line] : std::string(); }
// Unlike Number, this leaves no message when the text is no integer.
int GeoFileReader::Integer(std::size_t line) const { return Utils::TextToIntDef(Text(line), 0); }
double GeoFileReader::Angle(std::size_t line) const { return Utils::ParseDMSTextToRadians(Text(line)); }

double GeoFileReader::Number(std::size_t line) {
    const std::string text(Utils::Trim(Text(line)));
    double value = 0;
    if (!text.empty() && !Utils::ParseDecimal(text, value) && unreadable_.empty()) {
        unreadable_ = "line " + std::to_string(line + 1) + ": " + Utils::Quoted(text) + " is no number";
    }
    return value;
}

void GeoFileReader::ReadDatum(datum_struct &datum) {
    datum.SetName(Text(11));
    // A negative number becomes a huge one by the cast, so the single comparison below catches
    // both ends of the range and leaves the name empty.
    const auto ellipsoid = static_cast<std::size_t>(Integer(12));
    datum.spheroid = ellipsoid < EllipsoidNames.size() ? EllipsoidNames[ellipsoid] : std::string_view();
    datum.semi_major_axis = Number(8);
    datum.inverse_flattening = Number(9);
    datum.dx = Number(1);
    datum.dy = Number(2);
    datum.dz = Number(3);
    datum.SetRotationX(Number(4));
    datum.SetRotationY(Number(5));
    datum.SetRotationZ(Number(6));
    datum.SetScalePpm(Number(7));
    datum.shift_reference = Integer(10);
}

void GeoFileReader::ReadProjection(projection_struct &projection) {
    // Kept as it stands in the file, because the record's variant loses the sign: -1 would pass
    // for 0 in the tests below.
    const int variant = Integer(16);
    projection.name = Text(19);
    projection.grid_unit_factor = Number(15);
    // The file counts types from 0 and the record from 1, which leaves 0 for a projection that
    // can't be taken over. So 3 becomes 4, and -5 is raised to 0 and becomes 1.
    projection.type = std::clamp(Integer(14), 0, 998) + 1;
    projection.variant = std::max(variant, 0);
    // The same line also serves as the zone, counted from 0 in the file: 30 becomes zone 31, and
    // -1 or less becomes 0.
    projection.zone = std::clamp(variant, -1, 998) + 1;
    // Each case sets the fields that its type has in the file. The others keep what the caller's
    // record held before.
    switch (projection.type) {
    case ProjectionType::UtmNorth:
    case ProjectionType::UtmSouth:
    case ProjectionType::TransverseMercator:
        projection.origin_longitude = Angle(20);
        projection.origin_latitude = Angle(21);
        projection.false_easting = Number(22);
        projection.false_northing = Number(23);
        projection.scale_factor = Number(24);
        break;
    case ProjectionType::LambertOneParallel:
        projection.angle_1 = Angle(20);
        projection.origin_longitude = Angle(22);
        projection.false_easting = Number(23);
        projection.false_northing = Number(24);
        projection.scale_factor = Number(26);
        break;
    case ProjectionType::LambertTwoParallels:
        projection.angle_1 = Angle(20);
        projection.angle_2 = Angle(21);
        projection.origin_longitude = Angle(22);
        projection.false_easting = Number(23);
        projection.false_northing = Number(24);
        projection.origin_latitude = Angle(25);
        projection.scale_factor = Number(26);
        break;
    case ProjectionType::Mercator:
        // Variant 0 is defined by a scale factor and variant 1 by a latitude, each on a line of
        // its own; the lines after them are shared.
        if (variant == 0) {
            projection.scale_factor = Number(20);
        } else if (variant == 1) {
            projection.origin_latitude = Angle(21);
        } else {
            // The type is cleared and the rest of the parameters left unread.
            projection.type = 0;
            break;
        }
        projection.false_easting = Number(22);
        projection.false_northing = Number(23);
        projection.origin_longitude = Angle(24);
        break;
    case ProjectionType::ObliqueMercator:
        if (variant == 1) {
            projection.angle_2 = Angle(20);
            projection.angle_4 = Angle(21);
            projection.angle_6 = Angle(22);
            projection.angle_5 = Angle(23);
            projection.sub_variant = ZeroOrOne(Integer(29));
            projection.false_easting = Number(30);
            projection.false_northing = Number(31);
            projection.scale_factor = Number(32);
        }
        break;
    case ProjectionType::Stereographic:
        projection.origin_latitude = Angle(20);
        projection.scale_factor = Number(21);
        projection.origin_longitude = Angle(22);
        projection.false_easting = Number(23);
        projection.false_northing = Number(24);
        // Replaces the variant set from index 16 above, as this projection has its own line for
        // it. The zone still comes from index 16.
        projection.variant = ZeroOrOne(Integer(25));
        break;
    case ProjectionType::NewZealandMapGrid:
        projection.origin_longitude = Angle(20);
        projection.origin_latitude = Angle(21);
        projection.false_easting = Number(22);
        projection.false_northing = Number(23);
        break;
    case ProjectionType::AmericanPolyconic:
        projection.origin_latitude = Angle(20);
        projection.origin_longitude = Angle(21);
        projection.false_easting = Number(22);
        projection.false_northing = Number(23);
        break;
    default:
        // Name, unit factor, variant and zone are already set by now, so a caller has to go by the
        // type to tell that the parameters are missing.
        projection.type = 0;
    }
}

} // namespace Domain
