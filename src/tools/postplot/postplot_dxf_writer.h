#pragma once

#include "foundation/text/column_line.h"
#include "tools/postplot/outermost_position.h"
#include "tools/postplot/postplot_dxf_processor.h"
#include "tools/postplot/postplot_file_writer.h"

#include <optional>
#include <string>
#include <vector>

namespace Domain {

/// Draws all inputs of a run into one DXF map. A postplot gets a symbol for each record of a node that has plot
/// parameters, labels at chosen shots, and the line's name at both ends of each file. A preplot gets one named
/// polyline for each line: through the records of a P1/90 file, through the waypoints of a P1/11 file.
///
/// Errors of the sheet arise in `CloseOutput`; like all others they leave the old map in its place.
class PostplotDXFWriter : public PostplotShotWriter {
  public:
    PostplotDXFWriter(const PostplotProcessParms &parms, std::string outputPath);

  private:
    struct PostPlotPoint {
        App::DXF_Vertex at;
        App::DXF_Vertex vessel; ///< where that was at the time; the point itself without one
    };
    /// What places the names of a file's line.
    struct LineOutline {
        const NodePlotParm *leader = nullptr;  ///< of the first vessel; others may be kilometres away
        std::optional<App::DXF_Vertex> first;  ///< of the vessel, or of any node until a vessel is seen
        App::DXF_Vertex last;                  ///< of the vessel, or of any node until a vessel is seen
        std::optional<App::DXF_Vertex> vessel; ///< the latest
        bool extremesSet = false;
        PostPlotPoint maxEast, minEast, maxNorth, minNorth;

        void Add(const App::DXF_Vertex &at, bool isVessel);
    };

    bool Open() override;
    bool BeginFile(IP1Reader &reader) override;
    void BeginShot(const P1Shot &shot) override;
    void WriteRecord(const P1Record &record, std::size_t node) override;
    void EndFile() override;
    void DropFile() override;
    void Close() override;

    void BuildNodePlotParms();
    double ComputePointLabelRotation(IP1Reader &reader) const;
    void PlotRecord(const P1Record &record, const NodePlotParm &node);
    void PlotPoint(const P1Record &record, const NodePlotParm &node, App::DXF_Vertex at, std::optional<double> depth);
    std::string DescribeOutermost() const;
    void WriteLineNameLabels();
    void DrawWaypointLines(IP1Reader &reader);
    void AddLineVertex(std::string_view lineName, OutermostPosition::Position position);
    void FlushLine();
    /// From metres to whole grid units.
    int MapSize(double size) const;

    PostplotDXFProcessor processor_;
    std::vector<const NodePlotParm *> nodePlotParms_; ///< by the index of the node; null for one that isn't drawn
    bool hasVesselNode_ = false;
    std::optional<double> runLineBearing_; ///< of the first line with names; those nearly parallel take it over

    std::vector<std::string> fileNames_; ///< for `outermost_`
    OutermostPosition outermost_;

    PostplotDXFProcessor::Mark fileStart_;
    OutermostPosition outermostAtFileStart_;
    std::optional<double> bearingAtFileStart_;
    bool drawsWaypoints_ = false;
    double pointLabelRotation_ = 0;
    LineOutline outline_;
    std::optional<App::DXF_Vertex> source_; ///< that fired in this shot
    Utils::ColumnLine label_;

    App::DXF_Polyline linePolyline_; ///< the planned line that is being collected
    std::string polylineName_;
};

} // namespace Domain
