/*
 * Draws the geographic graticule of a map: a labelled tick where a meridian or parallel meets an
 * edge of the sheet, and a small cross where two of them meet inside. `DrawGeographicGraticule`
 * sets the text height first, as ticks and crosses are measured by it, and then lets
 * `MeasureGraticule` choose the lines that the later steps read. Angles are in radians, positions
 * in grid units. `DrawMapInfo` moves the corners of the sheet, so the graticule has to be drawn
 * before it. Failures in measuring and labelling are gathered into a single warning.
 */
#include "epsg/projections/projection.h"
#include "foundation/app_constants.h"
#include "foundation/math/angles.h"
#include "foundation/math/math_utils.h"
#include "foundation/text/number_text.h"
#include "graphics/dxf/dxf_map_writer.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

namespace App {

namespace {

constexpr double Second = DegToRad / 3600;

/// In seconds of arc: the largest of 10°, 5°, 2.5°, 1°, 30', 15', 10', 5' ... that is not above the limit.
double RoundAngleWithin(double limit) {
    // One round of the six divides by 60, so the same steps serve degrees, minutes and seconds. A
    // limit of 0.6° stops at 30': 10°, 5°, 2.5°, 1°, 30'.
    constexpr std::array Divisors{2.0, 2.0, 2.5, 2.0, 2.0, 1.5};
    double seconds = 36000;
    // A limit of 0, as from a single corner, would never be reached; 10° stays then.
    for (std::size_t step = 0; limit > 0 && seconds * Second > limit; ++step) {
        seconds /= Divisors[step % Divisors.size()];
    }
    return seconds;
}

/// The multiples of the interval that lie strictly between the smallest and the largest of the angles.
std::vector<double> GraticuleValues(const std::vector<double> &angles, double interval) {
    const auto [least, most] = std::ranges::minmax(angles);
    std::vector<double> values;
    // Adding 1 to the floor skips a multiple that equals the smallest angle. With angles from 9.2°
    // to 10.8° and an interval of 0.5° the first is 19, which gives 9.5°, 10° and 10.5°. Each is
    // multiplied anew, so that rounding errors don't add up.
    const double first = std::floor(least / interval) + 1;
    for (int i = 0; (first + i) * interval < most; ++i) {
        values.push_back((first + i) * interval);
    }
    return values;
}

double Span(const std::vector<double> &angles) { return std::ranges::max(angles) - std::ranges::min(angles); }

/// Above -180° and up to 180°, which counts as east whatever the rounding.
double OnGlobe(double longitude) {
    // 181°, from longitudes that count on, becomes -179°.
    const double wrapped = std::remainder(longitude, 2 * Pi);
    return wrapped < -Pi + 1e-12 ? Pi : wrapped;
}

std::string AngleLabel(double angle, Utils::AngleKind kind, int decimals) {
    Utils::DMS dms = Utils::RadiansToDMS(angle, kind);
    // Carried before printing, or seconds just below 60 could be rounded to "60".
    Utils::CarryDMS(dms, decimals);
    return Utils::StrFormat("%0*d° %02d' %0*.*f\" %c", kind == Utils::AngleKind::Longitude ? 3 : 2, dms.degrees,
                            dms.minutes, decimals > 0 ? 3 + decimals : 2, decimals, dms.seconds, dms.letter);
}

/// How the meridian leans from the y axis, clockwise and within a right angle. Measured, since not every projection
/// has a formula for it.
double Convergence(const Domain::EPSG::Projection &projection, double latitude, double longitude) {
    // Two points, a second of arc south and north of the place, show the direction. One of 135°
    // folds to -45°, which is the same line. If either point can't be converted, 0 lets the line
    // follow the grid.
    double x1 = 0, y1 = 0, x2 = 0, y2 = 0;
    const bool converted = projection.GeographicToGrid(latitude - Second, longitude, x1, y1) &&
                           projection.GeographicToGrid(latitude + Second, longitude, x2, y2);
    return converted ? std::remainder(std::atan2(x2 - x1, y2 - y1), Pi) : 0;
}

/// So far from a point in a direction that counts clockwise from grid north.
DXF_Vertex Towards(double x, double y, double direction, double distance) {
    return {Utils::RoundToDecimals(x + distance * std::sin(direction), 1),
            Utils::RoundToDecimals(y + distance * std::cos(direction), 1)};
}

} // namespace

struct DXFMapWriter::Graticule {
    std::vector<double> latitudes;
    std::vector<double> longitudes;
    int decimals = 0;                    ///< of the seconds in labels
    Domain::EPSG::GeographicPoint guess; ///< a corner, from which the searches along the edges start
};

void DXFMapWriter::DrawGeographicGraticule() {
    if (!parms_.projection) {
        AddWarning("No projection found, unable to output geographic graticule");
        return;
    }
    UseLayer("Geographic Graticule");
    text_.height = Utils::SaturatedToInt(1.5 * std::min(Width(), Height()) / 250);

    Graticule graticule;
    bool converted = MeasureGraticule(graticule);
    // `&=` instead of `&&`: the labels are drawn even if a corner failed.
    converted &= LabelMeridians(graticule);
    converted &= LabelParallels(graticule);
    for (const double latitude : graticule.latitudes) {
        for (const double longitude : graticule.longitudes) {
            DrawGraticuleCross(latitude, longitude);
        }
    }
    if (!converted) {
        AddWarning("The geographic graticule is incomplete: parts of the map lie where its CRS can't be computed.");
    }
}

bool DXFMapWriter::MeasureGraticule(Graticule &graticule) const {
    std::vector<double> latitudes, longitudes;
    for (std::size_t corner = 0; corner < 4; ++corner) {
        double latitude = 0, longitude = 0;
        if (parms_.projection->GridToGeographic(corner < 2 ? sheetMin_.x : sheetMax_.x,
                                                corner % 2 == 0 ? sheetMin_.y : sheetMax_.y, latitude, longitude) &&
            std::abs(latitude) <= Pi / 2) {
            graticule.guess = {latitude, longitude};
            latitudes.push_back(latitude);
            // Longitudes count on across 180°.
            const double first = longitudes.empty() ? longitude : longitudes.front();
            // After 179° a corner at -179° counts as 181°, so the span is 2° and not 358°.
            longitudes.push_back(first + std::remainder(longitude - first, 2 * Pi));
        }
    }
    if (latitudes.empty()) {
        return false;
    }
    // The larger span is divided into five intervals or more; 3° gives 30'.
    const double seconds = RoundAngleWithin(std::max(Span(latitudes), Span(longitudes)) / 5);
    graticule.latitudes = GraticuleValues(latitudes, seconds * Second);
    graticule.longitudes = GraticuleValues(longitudes, seconds * Second);
    std::ranges::transform(graticule.longitudes, graticule.longitudes.begin(), OnGlobe);
    // Rounding first sheds the error of the divisions, which would count as decimals. An interval
    // of 2.5" needs one.
    graticule.decimals = Utils::CountDecimalPlaces(Utils::RoundToDecimals(seconds, 3));
    return latitudes.size() == 4;
}

bool DXFMapWriter::LabelMeridians(const Graticule &graticule) {
    bool converted = true;
    double latitude = graticule.guess.latitude;
    for (const double longitude : graticule.longitudes) {
        for (const auto &[edge, y] : {std::pair(Edge::Top, sheetMax_.y), std::pair(Edge::Bottom, sheetMin_.y)}) {
            double x = 0;
            if (!parms_.projection->FindPointOnMeridianAtNorthing(longitude, y, latitude, x)) {
                converted = false;
            } else if (x > sheetMin_.x && x < sheetMax_.x) {
                DrawGraticuleLabel(x, y, AngleLabel(longitude, Utils::AngleKind::Longitude, graticule.decimals), edge);
            }
        }
    }
    return converted;
}

bool DXFMapWriter::LabelParallels(const Graticule &graticule) {
    bool converted = true;
    double longitude = graticule.guess.longitude;
    for (const double latitude : graticule.latitudes) {
        for (const auto &[edge, x] : {std::pair(Edge::Left, sheetMin_.x), std::pair(Edge::Right, sheetMax_.x)}) {
            double metres = 0;
            // This search works in metres, unlike the one for meridians: with feet of 0.3048 m, x
            // = 1000000 goes in as 304800, and the result is divided back.
            if (!parms_.projection->FindPointOnParallelAtEasting(latitude, x * parms_.gridToMetric, longitude,
                                                                 metres)) {
                converted = false;
                continue;
            }
            const double y = metres / parms_.gridToMetric;
            if (y > sheetMin_.y && y < sheetMax_.y) {
                DrawGraticuleLabel(x, y, AngleLabel(latitude, Utils::AngleKind::Latitude, graticule.decimals), edge);
            }
        }
    }
    return converted;
}

/// The label stands outside the edge, and a tick points from it into the map, along the meridian or parallel.
void DXFMapWriter::DrawGraticuleLabel(double x, double y, std::string label, Edge edge) {
    static constexpr struct {
        int right; ///< where the label stands, in lengths of a tick
        int up;    ///< where the label stands, in lengths of a tick
        DXF_Text::Horizontal horizontal;
        DXF_Text::Vertical vertical;
        double inwards;
    } Edges[] = {{0, 1, DXF_Text::Centre, DXF_Text::Bottom, Pi},
                 {0, -1, DXF_Text::Centre, DXF_Text::Top, 0},
                 {2, 0, DXF_Text::Left, DXF_Text::Middle, -Pi / 2},
                 {-2, 0, DXF_Text::Right, DXF_Text::Middle, Pi / 2}};
    // The rows serve the top, bottom, right and left edge in turn and are picked by the value of
    // `Edge`, so the two orders have to change together.
    const auto &place = Edges[static_cast<int>(edge)];
    const double tick = 2.0 * text_.height;
    x = Utils::RoundToDecimals(x, 1);
    y = Utils::RoundToDecimals(y, 1);

    double latitude = 0, longitude = 0;
    if (parms_.projection->GridToGeographic(x, y, latitude, longitude)) {
        // At the top a convergence of 2° gives 182°: down into the map, leaning with the meridian.
        DrawLine({{x, y}, Towards(x, y, Convergence(*parms_.projection, latitude, longitude) + place.inwards, tick)});
    }
    Align(place.horizontal, place.vertical);
    DrawText(std::move(label), x + place.right * tick, y + place.up * tick);
}

void DXFMapWriter::DrawGraticuleCross(double latitude, double longitude) {
    double x = 0, y = 0;
    // The lines span the range of angles at the corners, so with a tilted graticule some crossings
    // lie off the sheet. That isn't reported.
    if (parms_.projection->GeographicToGrid(latitude, longitude, x, y) && x > sheetMin_.x && x < sheetMax_.x &&
        y > sheetMin_.y && y < sheetMax_.y) {
        const double convergence = Convergence(*parms_.projection, latitude, longitude);
        const double arm = 2.0 * text_.height;
        // The parallel is taken to be at right angles to the meridian. With a text height of 300
        // each line is 1200 long, 600 to either side.
        for (const double direction : {convergence, convergence + Pi / 2}) {
            DrawLine({Towards(x, y, direction, arm), Towards(x, y, direction, -arm)});
        }
    }
}

} // namespace App
