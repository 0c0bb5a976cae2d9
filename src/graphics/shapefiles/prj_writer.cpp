/*
 * Writes a projection summary as well-known text in two stages: `MakeProjectionText` builds a tree
 * of elements, then `Append` prints it recursively, on one line or indented. Names pass through
 * `Name`, which keeps quotation marks from breaking the syntax, and methods and parameters get
 * their spelling from the functions of prj_names.h. The order of the children matters to
 * `ReadProjectionText`, which tells the angular UNIT from the linear one by its place before or
 * behind PROJECTION.
 */
#include "graphics/shapefiles/prj_writer.h"

#include "epsg/entities/epsg_codes.h"
#include "foundation/math/math_utils.h"
#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"
#include "foundation/text/text_encoding.h"
#include "graphics/map_text.h"
#include "graphics/shapefiles/prj_names.h"

#include <algorithm>
#include <vector>

namespace App::Shapefiles {

namespace {

/// KEYWORD[values,children ...]
struct Element {
    std::string keyword;
    // Finished text with its quotation marks and inner commas, printed unchanged; `Append` adds
    // the comma before the children.
    std::string values;
    std::vector<Element> children;
};

// Prints an element and its children. The comma behind the closing bracket depends on `isLast`,
// which the caller must know; the root counts as last.
void Append(std::string &text, const Element &element, std::size_t depth, bool isLast, bool multiLine) {
    const auto add = [&](std::size_t level, const std::string &piece) {
        text += multiLine ? std::string(4 * level, ' ') + piece + "\r\n" : piece;
    };
    add(depth, element.keyword);
    add(depth, "[");
    add(depth + 1, element.values + (element.children.empty() ? "" : ","));
    for (const Element &child : element.children) {
        // Compares addresses, since two children could have the same content.
        Append(text, child, depth + 1, &child == &element.children.back(), multiLine);
    }
    add(depth, isLast ? "]" : "],");
}

// A quotation mark inside would end the name early, so it becomes an apostrophe.
std::string Name(std::string_view name) { return '"' + Utils::ReplaceText(PrintableText(name), "\"", "'") + '"'; }

std::string Numbers(std::initializer_list<double> numbers) {
    std::string text;
    for (const double number : numbers) {
        // The comparison also holds for negative zero, which would otherwise be printed as "-0".
        // Twelve digits keep 298.257223563 whole.
        text += (text.empty() ? "" : ",") + Utils::StrFormat("%.12g", number == 0 ? 0 : number);
    }
    return text;
}

Element Datum(const Domain::ProjectionSummary &crs, const std::optional<Domain::Rot7Parms> &shift) {
    const Domain::SpheroidSummary &spheroid = crs.ellipsoid;
    Element datum{"DATUM", Name(crs.datum.name), {}};
    datum.children.push_back(
        {"SPHEROID",
         Name(spheroid.ellipsoid.name) + ',' + Numbers({spheroid.semiMajorAxis, spheroid.inverseFlattening}),
         {}});
    if (shift) {
        // Turns radians back into the arc seconds of the format. Rounding to six decimals removes
        // the noise of the conversion.
        const auto seconds = [](double radians) { return Utils::RoundToDecimals(radians * 206264.8067191503, 6); };
        datum.children.push_back({"TOWGS84",
                                  Numbers({shift->dx, shift->dy, shift->dz, seconds(shift->rx), seconds(shift->ry),
                                           seconds(shift->rz), shift->scale}),
                                  {}});
    }
    return datum;
}

// Tells the pole for `EsriMethodName`. Values are text, so the sign is read from the first
// character: "-71" means south.
bool HasSouthernParallel(const Domain::ProjectionSummary &crs) {
    return std::ranges::any_of(crs.parameters, [](const Domain::ParmSummary &row) {
        return row.parameter.code == Domain::EPSG::ParmCode::LatitudeOfStandardParallel && row.value.starts_with('-');
    });
}

} // namespace

std::string MakeProjectionText(const Domain::ProjectionSummary &crs, const std::optional<Domain::Rot7Parms> &toWGS84,
                               bool multiLine) {
    const Domain::PmSummary &meridian = crs.primeMeridian;
    // The angular unit is fixed, so angles among the parameters must be given in degrees.
    const Element geographic{
        "GEOGCS",
        Name(crs.baseCrs.name),
        {Datum(crs, toWGS84),
         {"PRIMEM", Name(meridian.primeMeridian.name) + ',' + Utils::FormatGeneral(meridian.longitude), {}},
         {"UNIT", Name("Degree") + ",0.0174532925199433", {}}}};

    Element projected{"PROJCS", Name(crs.crs.name), {geographic}};
    projected.children.push_back(
        {"PROJECTION", Name(EsriMethodName(crs.method.name, crs.method.code, HasSouthernParallel(crs))), {}});
    for (const Domain::ParmSummary &row : crs.parameters) {
        projected.children.push_back(
            {"PARAMETER", Name(EsriParameterName(row.parameter.name, row.parameter.code)) + ',' + row.value, {}});
    }
    // Has to follow PROJECTION, because the reader takes the first UNIT behind it as the linear
    // one.
    projected.children.push_back(
        {"UNIT",
         Name(crs.linearUnitFactor == 1 ? "Meter" : "Other_unit") + ',' + Utils::FormatGeneral(crs.linearUnitFactor),
         {}});

    std::string text;
    Append(text, projected, 0, true, multiLine);
    // Converted once, after the whole text has been put together.
    return Utils::ToAnsi(text);
}

} // namespace App::Shapefiles
