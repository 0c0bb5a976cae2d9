/*
 * Turns the figures of a header into the units that `datum_struct` stores, derives the ellipsoid's
 * constants and recognises WGS 84 and NAD 83 by name and figure together.
 * `ComputeEllipsoidConstants` reads only the semi-major axis, the inverse flattening and the
 * spheroid text, so it has to run after these are set, and again when they change; no setter here
 * refreshes the derived members.
 */
#include "epsg/ukooa/ukooa_datum.h"

#include "foundation/app_constants.h"
#include "foundation/math/math_utils.h"
#include "foundation/text/string_utils.h"
#include "foundation/text/text_encoding.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Domain {

namespace {

/// Names copied from header columns are still the bytes of the file.
std::string NameText(const std::string &name) { return Utils::ToUtf8(Utils::Trim(name)); }

/// Whether the datum is called like "WGS 84" with any of the usual separators, and has this ellipsoid.
bool IsDatum(const datum_struct &datum, std::string_view letters, std::string_view year, double inverseFlattening,
             int decimals) {
    // The comparison is exact, case included: "WGS84", "WGS 84" and "WGS_84" match, "wgs 84" and
    // "WGS 1984" don't.
    constexpr std::array<std::string_view, 6> Separators = {"", " ", "-", "_", "/", "\\"};
    const std::string name = datum.GetName();
    const bool hasName = std::ranges::any_of(Separators, [&](std::string_view separator) {
        return name == std::string(letters).append(separator).append(year);
    });
    // Rounding first accepts headers with more digits than the constant: 298.257223563 becomes
    // 298.257224 at 6 decimals. GRS 80's 298.257222101 stays 0.000002 away there, but at 5
    // decimals both give 298.25722, so for NAD 83 the name has to tell them apart.
    const double difference = Utils::RoundToDecimals(datum.inverse_flattening, decimals) - inverseFlattening;
    return hasName && datum.semi_major_axis == 6378137.0 && std::abs(difference) < std::pow(10.0, -decimals);
}

} // namespace

std::string datum_struct::GetName() const { return NameText(name); }

void datum_struct::SetName(std::string_view text) { name = Utils::SubText(text, 0, 18); }

void datum_struct::SetRotationX(double rotation) { rx = rotation * App::ArcSecToRad; }

void datum_struct::SetRotationY(double rotation) { ry = rotation * App::ArcSecToRad; }

void datum_struct::SetRotationZ(double rotation) { rz = rotation * App::ArcSecToRad; }

// Ten decimals of the factor keep 0.0001 ppm: 1.23456 ppm is stored as 1.0000012346 and reads back
// as 1.2346 ppm.
void datum_struct::SetScalePpm(double ppm) { scale = Utils::RoundToDecimals(ppm / 1000000 + 1, 10); }

std::string projection_struct::GetName() const { return NameText(name); }

bool IsGeographicDatum(const datum_struct &datum) {
    constexpr std::array<std::string_view, 4> Others = {"COMPOUND", "VERTICAL", "ENGINEERING", "GEOCENTRIC"};
    // An exact match in capitals; any other text, also an empty one, counts as geographic.
    return std::ranges::find(Others, datum.spheroid) == Others.end();
}

bool IsWGS84Datum(const datum_struct &datum) { return IsDatum(datum, "WGS", "84", 298.257224, 6); }

bool IsNAD83Datum(const datum_struct &datum) { return IsDatum(datum, "NAD", "83", 298.25722, 5); }

bool ComputeEllipsoidConstants(datum_struct &datum) {
    if (!IsGeographicDatum(datum) || datum.inverse_flattening == 0) {
        return false;
    }
    // Impossible ellipsoids show up as a division by zero or the root of a negative number.
    const auto store = [](double &member, double value) {
        // A value that isn't finite leaves the member as it was and ends the `&&` chain below, but
        // members stored before it stay changed. Callers can't rely on the constants after a
        // false.
        if (std::isfinite(value)) {
            member = value;
        }
        return std::isfinite(value);
    };
    const double a2 = datum.semi_major_axis * datum.semi_major_axis;
    // `b` and `n` have to be references: the chain below reads them after its own earlier steps
    // have written the members.
    const double &b = datum.semi_minor_axis;
    const double &n = datum.n;
    // The order matters, since e2 needs the new semi-minor axis, e needs e2, and the meridian
    // terms need n. For 6378137 and 298.257223563 the axis becomes about 6356752.314 and n about
    // 0.001679. An inverse flattening of 1 gives an axis of 0 and stops at ep2; a negative one
    // makes e2 negative and stops at its root.
    return store(datum.semi_minor_axis, (1 - 1 / datum.inverse_flattening) * datum.semi_major_axis) &&
           store(datum.e2, (a2 - b * b) / a2) && store(datum.e, std::sqrt(datum.e2)) &&
           store(datum.ep2, a2 / (b * b) - 1) && store(datum.n, 1 / (2 * datum.inverse_flattening - 1)) &&
           store(datum.meridian_a0, std::pow(n, 4) / 64 + (n * n / 4 + 1)) &&
           store(datum.meridian_a2, (n - std::pow(n, 3) / 8) * 1.5) &&
           store(datum.meridian_a4, (n * n - std::pow(n, 4) / 4) * 0.9375) &&
           store(datum.meridian_a6, std::pow(n, 3) * 0.7291666666666666) &&
           store(datum.meridian_a8, std::pow(n, 4) * 0.615234375);
}

std::string_view UkooaProjectionTypeName(int type) {
    constexpr std::array<std::string_view, 14> Names = {"",
                                                        "UTM North",
                                                        "UTM South",
                                                        "TM North Oriented",
                                                        "TM South Oriented",
                                                        "Lambert conic 1 parallel",
                                                        "Lambert conic 2 parallels",
                                                        "Mercator",
                                                        "Cassini-Soldner",
                                                        "Skew Orthomorphic",
                                                        "Stereographic",
                                                        "New Zealand Map Grid",
                                                        "Other",
                                                        "American Polyconic"};
    // A negative type wraps to a huge index, so the one comparison catches both ends. The names
    // stand in the order of the `ProjectionType` numbers.
    const auto index = static_cast<std::size_t>(type);
    return index < Names.size() ? Names[index] : std::string_view();
}

} // namespace Domain
