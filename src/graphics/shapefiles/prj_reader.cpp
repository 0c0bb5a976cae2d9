/*
 * Reads a projection from well-known text by searching for keywords, without parsing the nesting
 * of brackets. `ReadProjectionText` fills the summary step by step, from names and ellipsoid
 * through prime meridian and datum shift to the projection, and stops at the first part it can't
 * use; what was stored before stays. `FindElement` takes the first match, so which part of the
 * text it is given decides, for instance, whether it meets the angular or the linear UNIT.
 * `ReadProjection` then settles the method before it can assign codes and units to the parameters.
 */
#include "graphics/shapefiles/prj_reader.h"

#include "epsg/entities/epsg_codes.h"
#include "foundation/app_constants.h"
#include "foundation/text/string_utils.h"
#include "graphics/shapefiles/prj_names.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

namespace App::Shapefiles {

namespace {

using namespace Domain::EPSG;

/// KEYWORD["name",number,number ...
struct Element {
    // This and `rest` are views of the caller's text, so an element must not outlive it.
    std::string_view name;
    std::vector<double> numbers;
    std::string_view rest; ///< the text behind the name

    double Number(std::size_t index, double otherwise = 0) const {
        return index < numbers.size() ? numbers[index] : otherwise;
    }
};

/// The numbers between commas that the text begins with, up to the end of their element.
std::vector<double> LeadingNumbers(std::string_view text) {
    std::vector<double> numbers;
    // Cutting at the first bracket keeps numbers of later elements out. From
    // "6378137,298.25,AUTHORITY[" remain three fields, of which the first two are numbers.
    for (const std::string &field : Utils::SplitString(text.substr(0, text.find_first_of("[]")), ',', true)) {
        double number = 0;
        if (!Utils::ParseDouble(field, number) || !std::isfinite(number)) {
            // Stops instead of skipping, so that an index still tells the position in the file.
            break;
        }
        numbers.push_back(number);
    }
    return numbers;
}

std::optional<Element> FindElement(std::string_view text, std::string_view keyword) {
    // The keyword must be in capitals and be followed at once by a bracket and a quotation mark.
    const std::string opening = std::string(keyword) + "[\"";
    const std::size_t found = text.find(opening);
    if (found == text.npos) {
        return std::nullopt;
    }
    text.remove_prefix(found + opening.size());
    const std::size_t quote = text.find('"');
    if (quote == text.npos) {
        return std::nullopt;
    }
    // `rest` runs on to the end of the text, past the element's own closing bracket. That lets a
    // caller continue the search from there.
    Element element{text.substr(0, quote), {}, Utils::TrimLeft(text.substr(quote + 1))};
    if (element.rest.starts_with(',')) {
        element.numbers = LeadingNumbers(element.rest.substr(1));
    }
    return element;
}

void ReadDatumShift(std::string_view text, GraphicsFileCRS &crs) {
    // This element has numbers but no quoted name, so `FindElement` can't find it.
    constexpr std::string_view Opening = "TOWGS84[";
    const std::size_t found = text.find(Opening);
    if (found == text.npos) {
        return;
    }
    std::vector<double> values = LeadingNumbers(text.substr(found + Opening.size()));
    crs.HasDatumShift = values.size() == 3 || values.size() == 7;
    if (crs.HasDatumShift) {
        // A shift of three values gets zero rotations and a zero scale. Rotations are in arc
        // seconds in the file and in radians in the summary.
        values.resize(7);
        crs.Projection.datumShift = {
            values[0], values[1], values[2], values[3] * ArcSecToRad, values[4] * ArcSecToRad, values[5] * ArcSecToRad,
            values[6]};
    }
}

/// GIS programs add parameters that the EPSG method lacks. Mostly they change nothing; where one does, the file means
/// another method.
bool ChangesMethod(int methodCode, const Element &parameter, const std::vector<Element> &all) {
    // A parameter that belongs to the method can't contradict it.
    if (GetParameterCode(methodCode, parameter.name) != 0) {
        return false;
    }
    // A scale factor of 1 has no effect. One of 0.9996 does, and a method without such a parameter
    // would silently drop it.
    if (IsParameterName(ParmCode::ScaleFactorAtNaturalOrigin, parameter.name)) {
        return parameter.Number(0) != 1;
    }
    // With one parallel, the standard parallel must equal the latitude of origin: 46.5 beside 46.5
    // is a mere repetition, 46.5 beside 46 is a different projection.
    return methodCode == MethodCode::LambertConic1SP &&
           IsParameterName(ParmCode::LatitudeOfStandardParallel1, parameter.name) &&
           std::ranges::any_of(all, [&](const Element &other) {
               return IsParameterName(ParmCode::LatitudeOfNaturalOrigin, other.name) &&
                      std::abs(other.Number(0) - parameter.Number(0)) > 1e-8;
           });
}

void ReadProjection(const Element &projection, double degreesPerUnit, Domain::ProjectionSummary &summary) {
    // The search starts behind the projection's name, so it passes over the angular UNIT of the
    // GEOGCS, which stands before it.
    const std::optional<Element> unit = FindElement(projection.rest, "UNIT");
    summary.linearUnitFactor = unit ? unit->Number(0) : 1;

    std::vector<Element> parameters;
    std::vector<std::string_view> names;
    for (auto one = FindElement(projection.rest, "PARAMETER"); one; one = FindElement(one->rest, "PARAMETER")) {
        if (!one->numbers.empty()) {
            parameters.push_back(*one);
            names.push_back(one->name);
        }
    }
    // Needs all parameter names at once, so they are collected before any parameter gets its code.
    int method = GetMethodCode(projection.name, names);
    if (std::ranges::any_of(parameters, [&](const Element &one) { return ChangesMethod(method, one, parameters); })) {
        // From here on no parameter gets a code or a unit, and the values stay as the file has
        // them.
        method = 0;
    }
    summary.method = {method, std::string(projection.name)};

    for (const Element &parameter : parameters) {
        const int code = GetParameterCode(method, parameter.name);
        const int unitCode = GetParameterUnitCode(code);
        // Brings angles to degrees and lengths to metres: an azimuth of 50 grads becomes 45, a
        // false easting of 1000 at 0.3048 metres a unit becomes 304.8. Scale factors and unknown
        // parameters keep their value.
        const double factor = unitCode == UnitCode::Degree  ? degreesPerUnit
                              : unitCode == UnitCode::Metre ? summary.linearUnitFactor
                                                            : 1;
        summary.parameters.push_back(
            {{code, Utils::LowerCase(parameter.name)}, Utils::FormatGeneral(parameter.Number(0) * factor), unitCode});
    }
    summary.projectionKnown = true;
}

/// Files round the factors of degree and grad, which would put a pole a little beyond 90 degrees.
double DegreesPerUnit(double radiansPerUnit) {
    // With 0.01745329252 for a degree, a latitude of 90 would come out as about 90.0000000003.
    // Within 1e-7 the factor is therefore taken as exactly 1, or 0.9 for grads.
    const double degrees = radiansPerUnit * RadToDeg;
    return std::abs(degrees - 1) < 1e-7 ? 1 : std::abs(degrees - 0.9) < 1e-7 ? 0.9 : degrees;
}

} // namespace

std::string ReadProjectionText(std::string_view text, GraphicsFileCRS &crs) {
    Domain::ProjectionSummary &summary = crs.Projection;
    const auto named = [text](std::string_view keyword, Domain::EntitySummary &entity) {
        std::optional<Element> element = FindElement(text, keyword);
        if (element) {
            entity.name = element->name;
        }
        return element;
    };

    // The result isn't tested, because a geographic CRS has no PROJCS.
    named("PROJCS", summary.crs);
    if (!named("GEOGCS", summary.baseCrs)) {
        return "No GEOGCS";
    }
    if (!named("DATUM", summary.datum)) {
        return "No datum";
    }
    const std::optional<Element> spheroid = named("SPHEROID", summary.ellipsoid.ellipsoid);
    if (!spheroid) {
        return "No spheroid";
    }
    const double axis = summary.ellipsoid.semiMajorAxis = spheroid->Number(0);
    // Also catches a missing number, which reads as 0, and an axis that isn't in metres.
    if (axis < 6'360'000 || axis > 6'380'000) {
        return "No semi-major axis";
    }
    const double inverseFlattening = summary.ellipsoid.inverseFlattening = spheroid->Number(1);
    // A sphere written with 0 ends here as well.
    if (inverseFlattening < 290 || inverseFlattening > 310) {
        return "No inverse flattening";
    }
    const std::optional<Element> meridian = named("PRIMEM", summary.primeMeridian.primeMeridian);
    if (!meridian || meridian->numbers.empty()) {
        return "No prime meridian";
    }
    summary.primeMeridian.longitude = meridian->Number(0);
    // Cut off before the projection, so that the linear UNIT isn't taken for a missing angular
    // one. Without a projection `find` gives npos and the whole rest is searched.
    const std::optional<Element> unit =
        FindElement(meridian->rest.substr(0, meridian->rest.find("PROJECTION[")), "UNIT");
    crs.AngularUnit = unit ? unit->Number(0, 1) : 1;
    // Set before the projection is looked for, so a geographic CRS keeps this mark although it
    // returns "No projection".
    summary.geodeticPartKnown = true;
    ReadDatumShift(text, crs);

    const std::optional<Element> projection = FindElement(text, "PROJECTION");
    if (!projection) {
        return "No projection";
    }
    // Without a UNIT the parameters' angles count as degrees.
    ReadProjection(*projection, unit ? DegreesPerUnit(unit->Number(0, DegToRad)) : 1, summary);
    return {};
}

} // namespace App::Shapefiles
