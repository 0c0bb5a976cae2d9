#pragma once

#include "graphics/dxf/dxf_file_writer.h"
#include "tools/postplot/node_plot_parm.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Domain {

class MapGeodesy;
struct PostPlotParms;

/// Draws what `PostplotDXFWriter` has decided on: symbols, labels and named lines, and at the end the sheet around
/// them. Positions and sizes are in grid units, rotations in degrees counter-clockwise.
///
///     Open, then AddExtents, WriteSymbol ... in any order, then WriteMapInfo, UpdateViewport, Finish
class PostplotDXFProcessor {
  public:
    enum class LineEnd { First, Last };
    struct Extents {
        App::DXF_Vertex minCorner;
        App::DXF_Vertex maxCorner;
    };
    /// How far the drawing had come.
    struct Mark {
        std::int64_t position = 0;
        std::optional<Extents> extents;
    };

    /// Both outlive the processor.
    PostplotDXFProcessor(const PostPlotParms &parms, const MapGeodesy &geodesy);

    bool Open(const std::string &fileName);
    /// The sheet will surround this box. It is 500 units wide and high at least.
    void AddExtents(double x1, double y1, double x2, double y2);
    /// These two draw on each layer of the node, in its colour.
    void WriteSymbol(std::string_view lineName, const NodePlotParm &node, const App::DXF_Vertex &at, int size);
    void WritePointLabel(std::string_view label, std::string_view lineName, const NodePlotParm &node,
                         const App::DXF_Vertex &at, double rotation, int height);
    /// Likewise; the name reads upright and continues a line of this bearing (radians) beyond its end.
    void WriteLineName(std::string_view lineName, const NodePlotParm &node, const App::DXF_Vertex &at, LineEnd end,
                       double bearing, int height);
    /// A planned line, with its name at both ends where it has a direction.
    void WriteLine(const App::DXF_Polyline &polyline, std::string_view lineName);

    Mark GetMark() const { return {dxfWriter_.Position(), extents_}; }
    void CutBackTo(const Mark &mark);

    bool HasData() const { return extents_.has_value(); }
    /// Draws the sheet, for which there has to be data. Returns what the user should know of it.
    std::vector<std::string> WriteMapInfo();
    void UpdateViewport();
    /// Only now does the file appear.
    bool Finish() { return dxfWriter_.Close(); }

    bool IsOk() const { return dxfWriter_.IsOk(); }
    /// The path and the reason.
    std::string ErrorText() const { return dxfWriter_.ErrorText(); }

  private:
    void SetDefaultColour(int colour);
    void WriteOutline(std::string_view lineName, const NodePlotParm &node,
                      std::initializer_list<App::DXF_Vertex> vertices);
    template <class Entity>
    void WriteOnLayers(void (App::DXFFileWriter::*write)(const Entity &), Entity &entity, const NodePlotParm &node,
                       std::string_view lineName);

    const PostPlotParms &parms_;
    const MapGeodesy &geodesy_;
    App::DXFFileWriter dxfWriter_;
    App::DXF_Defaults defaults_;
    std::optional<Extents> extents_;

    // Used again and again, so that a point costs no allocation.
    App::DXF_Text label_;
    App::DXF_Polyline polyline_;
    App::DXF_Circle circle_;
    App::DXF_Point point_;
};

} // namespace Domain
