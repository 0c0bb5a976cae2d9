/*
 * Prepares what a split needs before any file is read: the projection of the chosen CRS, the
 * polygon in grid coordinates and the list of output paths. PlanSplit is called by the form to
 * check and by the process to run, so both work from the same rules. Problems are returned as
 * texts in the plan, and a plan with polygon problems has no outputs. The order of its outputs,
 * two per file and then the report, is what the process indexes by.
 */
#include "tools/split/split_files_process_parms.h"

#include "epsg/entities/epsg_entities.h"
#include "epsg/projections/projection.h"
#include "foundation/app_constants.h"
#include "foundation/files/paths.h"
#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"
#include "graphics/shapefiles/companion_files.h"
#include "graphics/shapefiles/shape_file_reader.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace Domain {

namespace {

/// Returns what is wrong with the polygon; nothing when it is good.
std::string BuildPolygonNodes(const SplitFilesProcessParms &parms, std::vector<std::vector<App::Coord2D>> &rings) {
    // Runs on over all rings, so that messages number the nodes from 1 through the whole polygon:
    // after a first ring of 4 nodes, the second ring starts with node 5.
    int count = 0;
    for (const std::vector<ExdatData> &corners : parms.Polygon) {
        std::vector<App::Coord2D> &ring = rings.emplace_back();
        for (const ExdatData &corner : corners) {
            ++count;
            if (corner.IsGeographic && !parms.Projection) {
                return "The polygon is in latitudes and longitudes, which can't be converted to the grid.\n" +
                       parms.ProjectionError;
            }
            App::Coord2D &node = ring.emplace_back(App::Coord2D{corner.X, corner.Y});
            // Corners in degrees have the longitude in X and the latitude in Y, and ToGrid wants
            // radians, latitude first. Grid corners skip the conversion but must be finite too.
            if ((corner.IsGeographic && !parms.ToGrid(corner.Y * App::DegToRad, corner.X * App::DegToRad, node)) ||
                !std::isfinite(node.x) || !std::isfinite(node.y)) {
                return Utils::StrFormat("Node %d of the polygon is no position in the selected CRS.", count);
            }
        }
    }
    return count < 3 ? "Polygon has less than 3 nodes" : "";
}

// The data files come first, as PlanSplit resolves relative folders against the first entry. The
// polygon and its companion files are listed so that outputs are checked against them as well.
std::vector<std::string> InputPaths(const SplitFilesProcessParms &parms) {
    std::vector<std::string> paths;
    for (const P1FileDetails &file : parms.Files) {
        paths.push_back(file.GetFullPathName());
    }
    const std::string &polygon = parms.PolyfileParms.DataFilePath;
    if (!polygon.empty()) {
        paths.push_back(polygon);
    }
    std::ranges::move(App::Shapefiles::CompanionFiles(polygon), std::back_inserter(paths));
    return paths;
}

} // namespace

// A failed projection is not fatal here: ProjectionError keeps the reason, and a polygon already
// in grid coordinates can still be used.
void SplitFilesProcessParms::SetProjectedCRS(const EPSG::CoordRefSys &crs) {
    std::string reason;
    CRSName = crs.name;
    Projection = EPSG::CreateProjection(&crs, reason);
    // Needs the projection made in the line above, whose pointer it is given.
    map_ = App::MapCRS::Of(crs.GetProjectionSummary(), Projection.get(), nullptr);
    ProjectionError =
        Projection ? "" : "Unable to create projection from EPSG database" + (reason.empty() ? "" : "\n\n" + reason);
}

bool SplitFilesProcessParms::ToGrid(double latitude, double longitude, App::Coord2D &point) const {
    return Projection && Projection->GeographicToGrid(latitude, longitude, point.x, point.y);
}

// Converts each corner from the grid named by the shapefile to that of the lines and warns if one
// of them moves by 1 unit or more. A shift of 0.4 and 0.3 is a distance of 0.5 and counts as the
// same grid. A corner that can't be converted counts as moved.
std::string SplitFilesProcessParms::OtherGridWarning() const {
    if (!App::IsShapefileName(PolyfileParms.DataFilePath) || !Projection) {
        return {};
    }
    App::EPSGGraphicsFileCoordConverter toLines(map_);
    toLines.Describe(App::Shapefiles::ShapeFileReader(PolyfileParms.DataFilePath));
    toLines.HasDatumShift = false; // what the file says of it changes no grid
    toLines.Setup();
    const auto stays = [&](const ExdatData &corner) {
        constexpr double Near = 1;
        double x = corner.X;
        double y = corner.Y;
        return toLines.Convert(x, y) && std::hypot(x - corner.X, y - corner.Y) < Near;
    };
    // If the conversion can't be set up, nothing can be said about the grids, so there is no
    // warning.
    if (!toLines.Ready ||
        std::ranges::all_of(Polygon, [&](const auto &ring) { return std::ranges::all_of(ring, stays); })) {
        return {};
    }
    const ProjectionSummary &found = toLines.Projection;
    return "The .prj file of the polygon names the grid " +
           Utils::Quoted(found.crs.name.empty() ? found.baseCrs.name : found.crs.name) + ", but the lines are in " +
           Utils::Quoted(CRSName) + ". The corners are taken as they stand.";
}

// With the modifier IN, "line1.p190" becomes "line1.IN.p190", and "line1" without an extension
// becomes "line1.IN".
std::string SplitOutputName(const P1FileDetails &input, const std::string &modifier) {
    const std::string name = input.GetFlatFileName();
    const std::string extension = Utils::ExtractFileExtNoDot(input.GetFileName());
    return (extension.empty() ? name : Utils::ExtractFileStem(name)) + '.' +
           (modifier.empty() ? "" : Utils::MakeValidFileName(modifier, "_")) +
           (extension.empty() ? "" : '.' + extension);
}

// Creates the inside and outside folders as it goes, so even a mere check may leave new folders on
// disk.
SplitPlan PlanSplit(const SplitFilesProcessParms &parms, const std::string &folder) {
    SplitPlan plan;
    std::vector<std::string> &problems = plan.check.problems;
    if (const std::string problem = BuildPolygonNodes(parms, plan.gridPolygon); !problem.empty()) {
        problems.push_back(problem);
    }
    if (!problems.empty() || parms.Files.empty()) {
        return plan;
    }

    const std::vector<std::string> inputs = InputPaths(parms);
    std::vector<std::string> outputs;
    std::vector<std::string> lines;
    if (!parms.ReportOnly) {
        const bool isGiven = !folder.empty();
        // A folder given by the caller replaces both configured ones; the two sides then differ
        // only by the modifiers in their names. An empty result means the folder of each input.
        const std::string inside = App::ResolveOutputPath(isGiven ? folder : parms.InsideFolder, inputs.front());
        const std::string outside = App::ResolveOutputPath(isGiven ? folder : parms.OutsideFolder, inputs.front());
        for (const std::string &side : {inside, outside}) {
            if (!side.empty() && !Utils::ForceFolderExists(side)) {
                problems.push_back("Cannot create the folder " + side);
                return plan;
            }
        }
        for (const P1FileDetails &file : parms.Files) {
            const std::string own = Utils::ExtractFileDir(Utils::ExpandFullPath(file.GetFilePath()));
            outputs.push_back(
                Utils::CombinePath(inside.empty() ? own : inside, SplitOutputName(file, parms.InsideName)));
            outputs.push_back(
                Utils::CombinePath(outside.empty() ? own : outside, SplitOutputName(file, parms.OutsideName)));
            // Two entries per file keep this list in step with the outputs; the report has no
            // entry.
            lines.insert(lines.end(), 2, file.lineName);
        }
    }
    if (!parms.ReportFile.empty()) {
        outputs.push_back(parms.ReportFile);
    }
    // Replaces the whole check, so the lines can be put in only afterwards.
    plan.check = App::CheckOutputs(inputs, outputs);
    plan.check.lines = std::move(lines);
    return plan;
}

} // namespace Domain
