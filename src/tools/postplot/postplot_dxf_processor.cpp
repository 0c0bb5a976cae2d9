/*
 * Turns symbols, labels and lines into DXF entities, which go straight to one file writer.
 * Meanwhile the box around the data grows by AddExtents alone; drawing doesn't enlarge it, so
 * callers have to report what the sheet is to surround. Entities of a node are repeated on each of
 * its layers, while planned lines are written once. The box finally sets the size of the sheet and
 * the viewport, and a mark holds it together with the file position so that both can be taken
 * back.
 */
#include "tools/postplot/postplot_dxf_processor.h"

#include "foundation/app_constants.h"
#include "foundation/math/math_utils.h"
#include "foundation/text/number_text.h"
#include "graphics/dxf/dxf_map_writer.h"
#include "tools/postplot/map_geodesy.h"
#include "tools/postplot/postplot_parms.h"

#include <algorithm>
#include <cmath>

namespace Domain {

using App::DXF_Text;
using App::DXF_Vertex;
using App::DXFFileWriter;

namespace {

constexpr int PreplotLineColour = 250;
constexpr int PreplotNameColour = 0;
constexpr double SmallestExtent = 500;

/// The blanks keep the name clear of the line.
DXF_Text NameAtLineEnd(std::string_view name, std::size_t blanks, const DXF_Vertex &at,
                       PostplotDXFProcessor::LineEnd end, double bearing) {
    // Bearings run clockwise from north, text rotations counter-clockwise from east. Bearings of
    // -180° to 180° give rotations of 270 to -90; those above 90 would stand on their head and are
    // turned by 180.
    const double rotation = Utils::RoundToDecimals(90 - bearing * App::RadToDeg, 1);
    const bool turned = rotation > 90;
    DXF_Text text;
    text.text.append(blanks, ' ').append(name).append(blanks, ' ');
    text.rotation = turned ? rotation - 180 : rotation;
    // The anchor keeps the name outside the line, and turning the text swaps the sides. A line
    // heading west has a bearing of -90°, hence a rotation of 180, turned to 0. At its first end
    // the text is then left-aligned and runs east, away from the line.
    text.horizontal = (end == PostplotDXFProcessor::LineEnd::First) != turned ? DXF_Text::Right : DXF_Text::Left;
    text.x = at.x;
    text.y = at.y;
    return text;
}

// The easting difference comes first, which makes the angle count from north instead of from the x
// axis.
double Bearing(const DXF_Vertex &from, const DXF_Vertex &to) { return Utils::SafeAtan2(to.x - from.x, to.y - from.y); }

} // namespace

PostplotDXFProcessor::PostplotDXFProcessor(const PostPlotParms &parms, const MapGeodesy &geodesy)
    : parms_(parms), geodesy_(geodesy) {
    // The layer must be set before the call below, which hands all defaults to the writer and does
    // so only when the colour changes.
    defaults_.layer = parms.IsPreplot() ? "PREPLOT" : "";
    SetDefaultColour(PreplotLineColour);
}

bool PostplotDXFProcessor::Open(const std::string &fileName) { return dxfWriter_.Open(fileName, {}, {}); }

void PostplotDXFProcessor::AddExtents(double x1, double y1, double x2, double y2) {
    if (!extents_) {
        // Only the first box is widened, by half of what its longer side lacks of 500, in whole
        // units: a single point grows by 250 to each side, a box 600 long not at all. Later boxes
        // just extend the result. The corners must come in rising order, since `x1` and `y1` are
        // compared with the minimum only.
        const double more = std::max(0.0, std::trunc((SmallestExtent - std::max(x2 - x1, y2 - y1)) / 2));
        extents_ = {{x1 - more, y1 - more}, {x2 + more, y2 + more}};
    }
    auto &[min, max] = *extents_;
    min = {std::min(min.x, x1), std::min(min.y, y1)};
    max = {std::max(max.x, x2), std::max(max.y, y2)};
}

void PostplotDXFProcessor::WriteSymbol(std::string_view lineName, const NodePlotParm &node, const DXF_Vertex &at,
                                       int size) {
    // Outlines take their colour from the defaults, so this has to precede them.
    SetDefaultColour(node.DXFColour);
    const auto [x, y, z] = at;
    const double s = size;
    switch (node.Symbol) {
    case PlotSymbol::Circle:
        circle_.x = x;
        circle_.y = y;
        circle_.z = z;
        circle_.radius = s;
        WriteOnLayers(&DXFFileWriter::WriteCircle, circle_, node, lineName);
        break;
    case PlotSymbol::Square:
        WriteOutline(lineName, node, {{x - s, y + s, z}, {x + s, y + s, z}, {x + s, y - s, z}, {x - s, y - s, z}});
        break;
    case PlotSymbol::Triangle: {
        // All three corners lie at the distance `s` from the position, which makes the sides
        // equal. With a size of 10 the top is 10 above it, the base 5 below, and half a side is
        // 8.66.
        const double halfSide = s * std::cos(App::Pi / 6);
        WriteOutline(lineName, node, {{x, y + s, z}, {x + halfSide, y - s / 2, z}, {x - halfSide, y - s / 2, z}});
        break;
    }
    case PlotSymbol::Plus:
        WriteOutline(lineName, node, {{x, y + s, z}, {x, y - s, z}});
        WriteOutline(lineName, node, {{x - s, y, z}, {x + s, y, z}});
        break;
    case PlotSymbol::Cross:
        WriteOutline(lineName, node, {{x - s, y + s, z}, {x + s, y - s, z}});
        WriteOutline(lineName, node, {{x + s, y + s, z}, {x - s, y - s, z}});
        break;
    case PlotSymbol::Point:
        point_.x = x;
        point_.y = y;
        point_.z = z;
        point_.thickness = s;
        WriteOnLayers(&DXFFileWriter::WritePoint, point_, node, lineName);
        break;
    }
}

void PostplotDXFProcessor::WritePointLabel(std::string_view label, std::string_view lineName, const NodePlotParm &node,
                                           const DXF_Vertex &at, double rotation, int height) {
    const int halfHeight = height / 2;
    // Half the height is a whole number, so a height of 5 and a symbol size of 3 give 2 + 3 = 5
    // units. The shift follows the grid axes, whatever the rotation of the label.
    const double offset = std::trunc(halfHeight + node.SymbolSize);
    const auto place = [&](int right, int up, DXF_Text::Horizontal horizontal, DXF_Text::Vertical vertical) {
        label_.x = at.x + right * offset;
        label_.y = at.y + up * offset;
        label_.horizontal = horizontal;
        label_.vertical = vertical;
    };
    switch (node.LabelPos) {
    case LabelPosition::Left:
        place(-1, 0, DXF_Text::Right, DXF_Text::Middle);
        break;
    case LabelPosition::Bottom:
        place(0, -1, DXF_Text::Centre, DXF_Text::Top);
        break;
    case LabelPosition::Right:
        place(1, 0, DXF_Text::Left, DXF_Text::Middle);
        break;
    // Any other value puts the label above the point.
    default:
        place(0, 1, DXF_Text::Centre, DXF_Text::Bottom);
    }
    label_.text = label;
    label_.colour = node.DXFColour;
    label_.height = height;
    label_.rotation = Utils::RoundToDecimals(rotation, 1);
    WriteOnLayers(&DXFFileWriter::WriteText, label_, node, lineName);
}

void PostplotDXFProcessor::WriteLineName(std::string_view lineName, const NodePlotParm &node, const DXF_Vertex &at,
                                         LineEnd end, double bearing, int height) {
    // The bearing is that of the line's direction at both ends; NameAtLineEnd works out the side
    // from `end`.
    DXF_Text text = NameAtLineEnd(lineName, 3, at, end, bearing);
    text.colour = node.DXFColour;
    text.height = height;
    WriteOnLayers(&DXFFileWriter::WriteText, text, node, lineName);
}

void PostplotDXFProcessor::WriteLine(const App::DXF_Polyline &polyline, std::string_view lineName) {
    dxfWriter_.WritePolyline(polyline);
    // Called with forward iterators for the first end and reverse ones for the last, so that
    // `next` is the nearest vertex inwards that lies elsewhere.
    const auto writeName = [&](auto end, auto limit, LineEnd which) {
        // Several records may stand on the same spot.
        const auto next = std::find_if(end, limit, [&](const DXF_Vertex &v) { return v.x != end->x || v.y != end->y; });
        // Without such a vertex there is no direction and no name. This also covers an empty
        // polyline, where `end` is never dereferenced.
        if (next != limit) {
            // Seen from the last end, `next` comes earlier in the line, so the arguments change
            // places to keep the bearing in the line's direction.
            const double bearing = which == LineEnd::First ? Bearing(*end, *next) : Bearing(*next, *end);
            DXF_Text text = NameAtLineEnd(lineName, 1, *end, which, bearing);
            text.colour = PreplotNameColour;
            text.height = parms_.LineLabelSize;
            dxfWriter_.WriteText(text);
        }
    };
    writeName(polyline.vertices.begin(), polyline.vertices.end(), LineEnd::First);
    writeName(polyline.vertices.rbegin(), polyline.vertices.rend(), LineEnd::Last);
}

void PostplotDXFProcessor::CutBackTo(const Mark &mark) {
    dxfWriter_.CutBackTo(mark.position);
    // The box goes back with the file, or the sheet would surround drawings that are gone. If the
    // mark had no box, HasData is false again and the next box counts as the first.
    extents_ = mark.extents;
}

std::vector<std::string> PostplotDXFProcessor::WriteMapInfo() {
    // The sheet is drawn through the same writer, so this has to come before Finish. `extents_` is
    // used unchecked; ask HasData first.
    App::DXFMapWriter sheet(dxfWriter_,
                            {.title = "POSTPLOT MAP",
                             .leftMargin = parms_.LMargin,
                             .rightMargin = parms_.RMargin,
                             .topMargin = parms_.TMargin,
                             .bottomMargin = parms_.BMargin,
                             .outputBorder = parms_.OutputBorder,
                             .outputGeogGraticule = parms_.OutputGeographicGraticule,
                             .outputGridGraticule = parms_.OutputGridGraticule,
                             .outputMapInfo = parms_.OutputInfoBar,
                             .outputVersion = false,
                             .infoPosition = parms_.InfoPos,
                             .gridSpacing = parms_.GridSpacing,
                             .metric = parms_.Metric,
                             .gridToMetric = geodesy_.summary.linearUnitFactor,
                             .gridUnitName = geodesy_.unitName,
                             .generalInfo = parms_.MapInfo,
                             .projectionSummary = geodesy_.summary,
                             .transformations = geodesy_.transformations,
                             .projection = geodesy_.projection.get()},
                            extents_->minCorner, extents_->maxCorner);
    sheet.DrawMap();
    return sheet.GetWarnings();
}

void PostplotDXFProcessor::UpdateViewport() {
    // Without data this does nothing, so it may be called for an empty drawing too.
    if (extents_) {
        dxfWriter_.UpdateViewport(extents_->minCorner, extents_->maxCorner);
    }
}

/// The vertices of a polyline have no other colour.
void PostplotDXFProcessor::SetDefaultColour(int colour) {
    // Runs of symbols in one colour pass the defaults on only once.
    if (defaults_.colour != colour) {
        defaults_.colour = colour;
        dxfWriter_.SetDefaults(defaults_);
    }
}

void PostplotDXFProcessor::WriteOutline(std::string_view lineName, const NodePlotParm &node,
                                        std::initializer_list<DXF_Vertex> vertices) {
    polyline_.vertices = vertices;
    // Three or more corners are closed without repeating the first, while the strokes of a plus or
    // cross stay open. The flag is set each time because `polyline_` is reused.
    polyline_.flags = vertices.size() > 2 ? App::DXF_Polyline::Closed : App::DXF_Polyline::Open;
    WriteOnLayers(&DXFFileWriter::WritePolyline, polyline_, node, lineName);
}

template <class Entity>
void PostplotDXFProcessor::WriteOnLayers(void (DXFFileWriter::*write)(const Entity &), Entity &entity,
                                         const NodePlotParm &node, std::string_view lineName) {
    // The entity is written once for each layer that applies: a node with both layers and a user
    // layer gets three copies. If none applies, nothing is drawn. The entity keeps the last layer,
    // which does no harm to the next use because the layer is set before every write.
    const auto writeOn = [&](std::string_view layer) {
        entity.layer = layer;
        (dxfWriter_.*write)(entity);
    };
    if (node.Layer == PlotLayer::Node || node.Layer == PlotLayer::Both) {
        writeOn(node.NodeName);
    }
    if (node.Layer == PlotLayer::Line || node.Layer == PlotLayer::Both) {
        writeOn(lineName);
    }
    if (node.UserLayer && !node.UserLayerString.empty()) {
        writeOn(node.UserLayerString);
    }
}

} // namespace Domain
