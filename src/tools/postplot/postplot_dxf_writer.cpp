/*
 * Draws the records of a run into one DXF map by turning each into symbols, labels or polyline
 * vertices for `processor_`, which holds the drawing until `Close` finishes it. `BeginFile` notes
 * the state to return to and prepares rotation or waypoints, `BeginShot` sets the vessel and
 * source that the shot's records are related to, and `WriteRecord` plots. `EndFile` adds what
 * needs the whole file: the last polyline and the line names, placed from `outline_`. `DropFile`
 * goes back to the noted state instead.
 */
#include "tools/postplot/postplot_dxf_writer.h"

#include "foundation/math/math_utils.h"
#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"
#include "p1/reader/p1_reader.h"
#include "tools/postplot/map_geodesy.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>
#include <utility>

namespace Domain {

using App::DXF_Vertex;
using App::Pi;
using Utils::RoundToDecimals;

namespace {

// A null record and one without a grid position give the same empty result, so callers can pass on
// a failed search.
std::optional<DXF_Vertex> PositionOf(const P1Record *record) {
    return record && record->HasGrid() ? std::optional(DXF_Vertex{record->easting, record->northing}) : std::nullopt;
}

/// Degrees; from the first node that has a position in both of the file's first two shots.
std::optional<double> BearingAtStart(IP1Reader &reader) {
    // This consumes shots of the reader. The run begins at the first one afterwards, so calling it
    // from `BeginFile` loses none.
    const P1ShotPtr first = reader.GetFirstShot();
    const P1ShotPtr second = first ? reader.GetNextShot() : nullptr;
    if (!second) {
        return {};
    }
    for (const P1Record &from : first->GetRecords()) {
        for (const P1Record &to : second->GetRecords()) {
            if (from.IsSameNode(to) && from.HasGrid() && to.HasGrid()) {
                // Easting goes first, so the angle counts clockwise from north: a step of 100 east
                // and 0 north gives 90, one of 0 and 100 gives 0.
                return Utils::SafeAtan2(to.easting - from.easting, to.northing - from.northing) * App::RadToDeg;
            }
        }
    }
    return {};
}

/// The rotation of an upright text that runs along this bearing; both in degrees.
double RotationAlong(double bearing) {
    // One turn is added at most, so the bearing must not be below -360. The caller's `bearing -
    // 90` reaches -270 at the lowest.
    bearing += bearing < 0 ? 360 : 0;
    // Opposite bearings share a rotation, which keeps the text from standing on its head: 90 and
    // 270 both give 0, 20 and 200 both give 70.
    return 90 - (bearing > 180 ? bearing - 180 : bearing);
}

} // namespace

void PostplotDXFWriter::LineOutline::Add(const DXF_Vertex &at, bool isVessel) {
    // Once a vessel is known, other nodes no longer move the ends; otherwise `last` would be
    // whichever node happened to be plotted last.
    if (isVessel || !vessel) {
        first = first.value_or(at);
        last = at;
    }
    if (isVessel) {
        vessel = at;
    }
    // Pairs the point with the vessel's position now, because the vessel will have moved on by the
    // time the names are placed.
    const PostPlotPoint point{at, vessel.value_or(at)};
    // The first point fills all four extremes, whatever they held. Later ones must lie strictly
    // beyond, so of equal points the earliest stays.
    const bool isFirst = !std::exchange(extremesSet, true);
    const auto keepIf = [&](bool isBeyond, PostPlotPoint &extreme) {
        if (isFirst || isBeyond) {
            extreme = point;
        }
    };
    keepIf(at.x > maxEast.at.x, maxEast);
    keepIf(at.x < minEast.at.x, minEast);
    keepIf(at.y > maxNorth.at.y, maxNorth);
    keepIf(at.y < minNorth.at.y, minNorth);
}

PostplotDXFWriter::PostplotDXFWriter(const PostplotProcessParms &parms, std::string outputPath)
    : PostplotShotWriter("DXF", parms, std::move(outputPath)), processor_(parms.postplot, *parms.geodesy) {
    hasVesselNode_ = std::ranges::any_of(parms.nodes, [](const P1Node &node) { return node.Is(NodeType::Vessel); });
    BuildNodePlotParms();
}

bool PostplotDXFWriter::Open() {
    if (!processor_.Open(GetOutputPath())) {
        AddError("unable to open file" + processor_.ErrorText());
    }
    return !HasErrors();
}

bool PostplotDXFWriter::BeginFile(IP1Reader &reader) {
    // These copies are what `DropFile` restores, so they must be taken before anything of this
    // file is drawn.
    fileStart_ = processor_.GetMark();
    outermostAtFileStart_ = outermost_;
    // Must come before any position is recorded, since positions refer to their file by
    // `fileNames_.size() - 1`.
    fileNames_.push_back(reader.GetDataFileName());
    bearingAtFileStart_ = runLineBearing_;
    outline_ = {};
    if (!parms_.postplot.IsPreplot()) {
        pointLabelRotation_ = ComputePointLabelRotation(reader);
        return true;
    }
    drawsWaypoints_ = reader.GetGeneralInfo(false).dataFormat == DataFormat::P111;
    // Such a file is drawn completely here, and `WriteRecord` then ignores its records. Other
    // preplots are drawn from their records.
    if (drawsWaypoints_) {
        DrawWaypointLines(reader);
    }
    return true;
}

void PostplotDXFWriter::BeginShot(const P1Shot &shot) {
    // Drawing calls don't report failure themselves, so it is picked up once per shot. The base
    // class stops at the next shot.
    if (!processor_.IsOk()) {
        AddError(processor_.ErrorText());
    }
    // A shot without a vessel position keeps the previous one, whereas `source_` is replaced even
    // by nothing, so that no midpoint is computed with the source of another shot.
    if (const auto vessel = PositionOf(hasVesselNode_ ? shot.FindVesselRecord() : nullptr)) {
        outline_.vessel = vessel;
    }
    source_ = PositionOf(shot.FindFiringSourceRecord());
}

void PostplotDXFWriter::WriteRecord(const P1Record &record, std::size_t node) {
    const OutermostPosition::Position position{record.easting, record.northing, fileNames_.size() - 1, record.sp, node};
    if (parms_.postplot.IsPreplot()) {
        if (!drawsWaypoints_) {
            AddLineVertex(record.GetLineName(), position);
        }
    } else if (nodePlotParms_[node]) {
        // Nodes that aren't drawn must not count here, as the position is reported as the
        // outermost of the map.
        outermost_.Add(position);
        PlotRecord(record, *nodePlotParms_[node]);
    }
}

void PostplotDXFWriter::EndFile() {
    // The last polyline has no following name that would flush it. A postplot collects no
    // vertices, so `WriteLine` is handed an empty polyline as well.
    FlushLine();
    WriteLineNameLabels();
}

void PostplotDXFWriter::DropFile() {
    // The name of the dropped file stays in `fileNames_`: the restored `outermost_` refers to
    // earlier entries, and the next file is appended behind it. The vertices are cleared rather
    // than flushed, or half a line would turn up in the next file.
    processor_.CutBackTo(fileStart_);
    outermost_ = outermostAtFileStart_;
    runLineBearing_ = bearingAtFileStart_;
    linePolyline_.vertices.clear();
}

void PostplotDXFWriter::Close() {
    if (!processor_.HasData()) {
        AddError("Could not write map info. No data to write");
        AddError("The DXF map was not written: " + GetOutputPath());
        return;
    }
    if (std::vector<std::string> warnings = processor_.WriteMapInfo(); !warnings.empty()) {
        AppendWarnings(std::move(warnings));
        AddWarning(DescribeOutermost());
    }
    processor_.UpdateViewport();
    if (!processor_.Finish()) {
        AddError(processor_.ErrorText());
    }
}

/// Of several entries for one node the first counts, but one for its CMPs goes before.
void PostplotDXFWriter::BuildNodePlotParms() {
    std::unordered_map<std::string_view, const NodePlotParm *> byName;
    for (const NodePlotParm &entry : parms_.nodePlotParms) {
        // A reference into the map, so the assignment below stores the choice. For entries A
        // without, B with and C with a CMP name, B replaces A and C is ignored.
        const NodePlotParm *&chosen = byName[entry.GetConfiguredName()];
        if (!entry.NodeName.empty() && (!chosen || (chosen->CMPName.empty() && !entry.CMPName.empty()))) {
            chosen = &entry;
        }
    }
    for (const P1Node &node : parms_.nodes) {
        // One element for each node, null where no entry matches, because `WriteRecord` looks up
        // by node index. The pointers lead into `parms_`, which must not change meanwhile.
        nodePlotParms_.push_back(byName[node.GetName()]);
    }
}

/// Left to themselves, labels stand across the line.
double PostplotDXFWriter::ComputePointLabelRotation(IP1Reader &reader) const {
    if (!parms_.postplot.AutoPointLabelDir) {
        return RotationAlong(parms_.postplot.PointLabelDir);
    }
    const std::optional<double> bearing = BearingAtStart(reader);
    // An eastbound line, 90, gives text along 0, which is a rotation of 90; a northbound one gives
    // rotation 0. Without a bearing the labels stay horizontal.
    return bearing ? RotationAlong(*bearing - 90) : 0;
}

void PostplotDXFWriter::PlotRecord(const P1Record &record, const NodePlotParm &node) {
    if (node.CMPName.empty()) {
        const DXF_Vertex at{record.easting, record.northing};
        const bool hasDepth = !record.hasBlankDepth && record.depth != NoValue;
        // The first vessel that is plotted leads for the rest of the file. Records of other
        // vessels still widen the extremes, but don't move the ends of the line.
        if (record.IsVessel() && !outline_.leader) {
            outline_.leader = &node;
        }
        outline_.Add(at, record.IsVessel() && &node == outline_.leader);
        PlotPoint(record, node, at, hasDepth ? std::optional(record.depth) : std::nullopt);
    } else if (source_) {
        // The midpoint between source and receiver: eastings of 1000 and 1300.4 give 1150.2.
        // Without a source position the record is not drawn.
        const DXF_Vertex at{RoundToDecimals((record.easting + source_->x) / 2, 1),
                            RoundToDecimals((record.northing + source_->y) / 2, 1)};
        outline_.Add(at, false);
        PlotPoint(record, node, at, {});
    }
}

void PostplotDXFWriter::PlotPoint(const P1Record &record, const NodePlotParm &node, DXF_Vertex at,
                                  std::optional<double> depth) {
    const PostPlotParms &settings = parms_.postplot;
    const int sp = Utils::SaturatedToInt(record.sp);
    const auto isOnInterval = [&](std::int64_t number) {
        // The test for 0 must precede the remainder, which would divide by zero. With an interval
        // of 10, number 1230 is on it and 1235 is not, unless it is the first shot of the file.
        return firstShot_ || node.LabelInt == 0 || number % node.LabelInt == 0;
    };
    // Depth counts downwards and the map's height upwards, hence the sign: a depth of 52.3 becomes
    // -52.3, a missing one 0.
    at = {RoundToDecimals(at.x, 1), RoundToDecimals(at.y, 1), RoundToDecimals(-depth.value_or(0), 1)};

    const int size = MapSize(node.SymbolSize);
    processor_.WriteSymbol(record.GetLineName(), node, at,
                           isOnInterval(sp) ? Utils::SaturatedToInt(size * settings.AnnotatedPointScale) : size);

    const int height = MapSize(node.LabelSize);
    // Either the SP number or the running count of shots decides about the label. The count goes
    // on across files, but the first shot of each is labelled anyway.
    if (isOnInterval(settings.UseModulusInterval ? sp : shotCounter_)) {
        label_.Clear();
        if (settings.OutputSPNumber) {
            label_.AddFixed(sp, 0);
        }
        if (settings.OutputWD && depth) {
            label_.AddBlanks(settings.OutputSPNumber ? 2 : 0);
            label_.AddFixed(RoundToDecimals(*depth, 1), 1);
        }
        processor_.WritePointLabel(label_.Text(), record.GetLineName(), node, at, pointLabelRotation_, height);
    }
    // Leaves a margin of one label height on each side: a height of 20 at easting 1000 covers 980
    // to 1020.
    processor_.AddExtents(at.x - height, at.y - height, at.x + height, at.y + height);
}

std::string PostplotDXFWriter::DescribeOutermost() const {
    const OutermostPosition::Position &position = outermost_.Get();
    const std::string record =
        position.sp == NoValue ? "a planned line"
                               : parms_.nodes[position.node].GetName() + " at SP " + Utils::FormatGeneral(position.sp);
    return "The outermost position of the map is that of " + record + " in " + fileNames_[position.file] + ": E " +
           Utils::FormatFixed(position.x, 1) + ", N " + Utils::FormatFixed(position.y, 1);
}

void PostplotDXFWriter::WriteLineNameLabels() {
    if (!outline_.first) {
        return;
    }
    double bearing = Utils::SafeAtan2(outline_.last.x - outline_.first->x, outline_.last.y - outline_.first->y);
    // The first named line sets the direction for the run. With 45 degrees there, a line at 50
    // gets its names at 45 too, and one at 60 keeps its own.
    runLineBearing_ = runLineBearing_.value_or(bearing);
    if (std::abs(bearing - *runLineBearing_) < 10 * App::DegToRad) {
        bearing = *runLineBearing_;
    }
    // Picks the extremes by the quarter that the line heads for: south, west, north, else east. A
    // bearing of 100 degrees is east, so the line starts at its westernmost point.
    const auto [start, end] = bearing < -3 * Pi / 4 || bearing >= 3 * Pi / 4
                                  ? std::pair(outline_.maxNorth, outline_.minNorth)
                              : bearing < -Pi / 4 ? std::pair(outline_.maxEast, outline_.minEast)
                              : bearing < Pi / 4  ? std::pair(outline_.minNorth, outline_.maxNorth)
                                                  : std::pair(outline_.minEast, outline_.maxEast);

    const auto writeAt = [&](const PostPlotPoint &point, PostplotDXFProcessor::LineEnd which) {
        // Halfway between the point and the vessel's track.
        const double rightX = std::cos(bearing), rightY = -std::sin(bearing);
        // The offset from the vessel, measured to the right of the bearing only. Heading north
        // with the vessel at easting 1000 and the point at 1400, it is 400, so the anchor lies at
        // 1200 and keeps the point's northing.
        const double across = (point.at.x - point.vessel.x) * rightX + (point.at.y - point.vessel.y) * rightY;
        const DXF_Vertex anchor{point.at.x - rightX * across / 2, point.at.y - rightY * across / 2};
        for (const NodePlotParm *node : nodePlotParms_) {
            if (node) {
                processor_.WriteLineName(lineName_, *node, anchor, which, bearing,
                                         MapSize(parms_.postplot.LineLabelSize));
            }
        }
    };
    writeAt(start, PostplotDXFProcessor::LineEnd::First);
    writeAt(end, PostplotDXFProcessor::LineEnd::Last);
}

void PostplotDXFWriter::DrawWaypointLines(IP1Reader &reader) {
    const P1Waypoint blank;
    const std::vector<P1Waypoint> waypoints = reader.GetJoinedWaypoints();
    int leftOut = 0;
    for (const P1Waypoint &waypoint : waypoints) {
        // One missing coordinate is enough to leave the waypoint out; the polyline then runs
        // straight between its neighbours.
        if (waypoint.easting == blank.easting || waypoint.northing == blank.northing) {
            ++leftOut;
        } else {
            AddLineVertex(waypoint.name, {waypoint.easting, waypoint.northing, fileNames_.size() - 1});
        }
    }
    if (waypoints.empty()) {
        AddWarning(reader.GetDataFileName() + ": no preplot lines to draw in the DXF map");
    } else if (leftOut > 0) {
        AddWarning(reader.GetDataFileName() + ": " + Utils::FormatCount(leftOut, "waypoint") +
                   " without easting and northing left out of the DXF map");
    }
}

void PostplotDXFWriter::AddLineVertex(std::string_view lineName, OutermostPosition::Position position) {
    // Only a change of name ends a polyline, so the vertices of a line must come one after
    // another. The flush has to precede the assignment, as it writes under the old name.
    if (lineName != polylineName_) {
        FlushLine();
        polylineName_ = lineName;
    }
    outermost_.Add(position);
    const DXF_Vertex at{RoundToDecimals(position.x, 1), RoundToDecimals(position.y, 1)};
    processor_.AddExtents(at.x, at.y, at.x, at.y);
    linePolyline_.vertices.push_back(at);
}

void PostplotDXFWriter::FlushLine() {
    processor_.WriteLine(linePolyline_, polylineName_);
    linePolyline_.vertices.clear();
}

int PostplotDXFWriter::MapSize(double size) const {
    // The factor is the length of a grid unit in metres: with 0.5, a size of 10 becomes 20.
    return Utils::SaturatedToInt(size / parms_.geodesy->summary.linearUnitFactor);
}

} // namespace Domain
