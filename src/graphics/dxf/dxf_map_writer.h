#pragma once

#include "foundation/log/module_error_handler.h"
#include "graphics/dxf/dxf_file_writer.h"
#include "graphics/dxf/dxf_map_parms.h"

#include <initializer_list>
#include <string>

namespace App {

/// Draws a map sheet around the data of an open drawing, from the inside out: margins, a frame with the graticules of
/// grid and geography, an outer frame, the information block with its scale bars, a footer. Coordinates are those of
/// the grid. It draws all that it can; what it can't is among its warnings afterwards.
class DXFMapWriter : public ModuleErrorHandler {
  public:
    /// The corners are those of the data.
    DXFMapWriter(DXFFileWriter &dxfWriter, DxfMapParms parms, const DXF_Vertex &lowerLeft,
                 const DXF_Vertex &upperRight);

    /// Once.
    void DrawMap();

    /// The largest of 1,000,000, 500,000, 250,000, 100,000 ... that is not above the limit; the first for a limit of 0.
    static double RoundLengthWithin(double limit);

  private:
    enum class Edge { Top, Bottom, Right, Left };
    struct Graticule;
    struct InfoLayout;

    double Width() const { return sheetMax_.x - sheetMin_.x; }
    double Height() const { return sheetMax_.y - sheetMin_.y; }
    void UseLayer(std::string layer);
    void DrawLine(std::initializer_list<DXF_Vertex> vertices, int flags = DXF_Polyline::Open, double width = 0);
    void Align(DXF_Text::Horizontal horizontal, DXF_Text::Vertical vertical);
    /// In the height and alignment that `text_` has.
    void DrawText(std::string text, double x, double y);

    void AddMargins();
    void LimitAspectRatio();
    void ExpandSheet(double amount);
    void DrawFrame(std::string layer);
    void DrawProjectedGraticule();
    void DrawFooter();

    // dxf_map_graticule.cpp
    void DrawGeographicGraticule();
    /// These three do what they can, and answer false when something couldn't be computed.
    bool MeasureGraticule(Graticule &graticule) const;
    bool LabelMeridians(const Graticule &graticule);
    bool LabelParallels(const Graticule &graticule);
    void DrawGraticuleLabel(double x, double y, std::string label, Edge edge);
    void DrawGraticuleCross(double latitude, double longitude);

    // dxf_map_info.cpp
    void DrawMapInfo();
    bool IsInfoAtSide() const;
    void LayOutAtSide(InfoLayout &layout);
    void LayOutAtBottom(InfoLayout &layout);
    void WriteInfoTexts(const InfoLayout &layout);
    void DrawScaleBars(const InfoLayout &layout);
    void DrawScaleBar(double x, double bottom, double length, double height);
    void LabelScaleBar(double x, double y, double length, double lastValue);

    DXFFileWriter &dxfWriter_;
    DxfMapParms parms_;
    DXF_Vertex sheetMin_; ///< moves outwards step by step
    DXF_Vertex sheetMax_; ///< moves outwards step by step
    DXF_Defaults defaults_{{}, 250, {}};
    DXF_Text text_;
};

} // namespace App
