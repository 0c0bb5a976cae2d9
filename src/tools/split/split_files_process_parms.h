#pragma once

#include "foundation/app_types.h"
#include "foundation/files/output_check.h"
#include "graphics/epsg_coord_converter.h"
#include "p1/files/p1_file_details.h"
#include "project/reader_parms.h"
#include "tools/split/split_files_parms.h"

#include <functional>
#include <future>
#include <memory>
#include <optional>

namespace Domain {

namespace EPSG {
class CoordRefSys;
class Projection;
} // namespace EPSG

/// All that the split window hands to a run.
struct SplitFilesProcessParms : SplitFilesParms {
    P1ReaderParms ReaderParms;
    std::vector<P1FileDetails> Files;
    std::vector<std::vector<ExdatData>> Polygon; ///< ring by ring
    std::vector<std::string> PolygonMessages;    ///< of its reader, for the log
    std::string CRSName;
    std::shared_ptr<const EPSG::Projection> Projection; ///< for what comes in degrees; null when there is none
    std::string ProjectionError;
    /// Has the user asked for the number of a node of a P2/94 file; he may give none. Called on the worker, which goes
    /// on answering Stop while it waits.
    std::function<std::future<std::optional<int>>(const std::string &prompt)> AskForNode;
    /// One for all outputs, so that their headers agree.
    App::DateTime StampTime = App::DateTime::Now();

    /// Sets the name and the projection; the CRS isn't needed afterwards.
    void SetProjectedCRS(const EPSG::CoordRefSys &crs);
    /// False for a point that the projection can't convert, or without one. Latitude and longitude are radians.
    bool ToGrid(double latitude, double longitude, App::Coord2D &point) const;
    /// Names both grids where the .prj file of a shapefile says that the polygon has another one than the lines.
    std::string OtherGridWarning() const;

  private:
    App::MapCRS map_;
};

/// What a run works out before it starts.
struct SplitPlan {
    /// The outputs are the inside and the outside file of each input, unless there is only a report; then the report.
    App::OutputCheck check;
    std::vector<std::vector<App::Coord2D>> gridPolygon;
};

/// Also makes the output folders, unless the polygon keeps the run from starting. A given folder takes both sides.
SplitPlan PlanSplit(const SplitFilesProcessParms &parms, const std::string &folder = {});

/// "line.IN.p190"
std::string SplitOutputName(const P1FileDetails &input, const std::string &modifier);

} // namespace Domain
