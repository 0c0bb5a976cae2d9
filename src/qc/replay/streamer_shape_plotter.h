#pragma once

#include "qc/replay/picture_geometry.h"
#include "qc/replay/streamer_shape_data.h"

#include <bitset>
#include <span>
#include <string>
#include <vector>

namespace Gui {

/// The slots that a plot shows.
struct StreamerShapeSelection {
    std::bitset<Domain::StreamerShapeData::MostVessels> Vessels;
    std::bitset<Domain::StreamerShapeData::MostStreamers> Streamers;
    std::bitset<Domain::StreamerShapeData::MostTailbuoys> Tailbuoys;
    bool operator==(const StreamerShapeSelection &) const = default;
};

struct StreamerShapePlotParms {
    std::string FileName; ///< without its folder, for titles
    bool SPNumbers = false;
    int SPInterval = 0;    ///< labels at every n-th plotted shot; below 1 only at the first
    int ShotIncrement = 1; ///< every n-th shot of the range is plotted
    bool RcvrNumbers = false;
    int RcvrInterval = 0;
    bool Source = false;
    int FirstShot = 0; ///< indexes, both included
    int LastShot = -1;
    StreamerShapeSelection Selection;
    int Rotation = 0; ///< that the streamers of the data have, in degrees clockwise; for the printed header
};

/// Of all that is selected in the range, whatever the increment.
App::BoundingBox ComputeExtents(const Domain::StreamerShapeData &data, const StreamerShapePlotParms &parms);
/// "Aspect 1:2.5"
std::string AspectText(const PictureGeometry &geometry);

/// One drawing of the streamer shapes, in pieces of a streamer each: first the shapes of all shots, then the labels
/// over them. The data must not change meanwhile.
///     for (StreamerShapePlotter plotter(data, parms, geometry, Target::Screen); plotter.DrawMore(canvas);) {}
class StreamerShapePlotter {
  public:
    enum class Target { Screen, Printer };

    StreamerShapePlotter(const Domain::StreamerShapeData &data, StreamerShapePlotParms parms,
                         const PictureGeometry &geometry, Target target);

    /// False when nothing was left to draw.
    bool DrawMore(PlotterCanvas &canvas);
    /// Only labels are left.
    bool IsLabelling() const { return isLabelling_; }

  private:
    using Data = Domain::StreamerShapeData;

    void DrawNodes(PlotterCanvas &canvas, const Data::Shot &shot);
    void DrawStreamer(PlotterCanvas &canvas, const Data::Shot &shot, const Data::Streamer &streamer);
    bool PlaceReceivers(const Data::Streamer &streamer);
    void DrawRun(PlotterCanvas &canvas, std::span<const PixelPoint> points);
    void LabelReceivers(PlotterCanvas &canvas, const std::vector<int> &numbers);
    bool Label(PlotterCanvas &canvas, PixelPoint at, int halfLinesUp, int number, App::Colour colour);

    bool TakeSpot(PixelPoint corner);
    void NextShot();
    bool IsNearView(const PixelRect &rect) const;
    PixelPoint ToPixel(App::Coord2D plotted) const { return geometry_.ToPixel(plotted.x, plotted.y); }

    const Data &data_;
    const StreamerShapePlotParms parms_;
    const PictureGeometry geometry_;
    const Target target_;
    const App::Colour vesselColour_;
    bool isLabelling_ = false;
    long long shot_;
    std::size_t piece_ = 0; ///< of the shot: its single nodes, then each streamer
    std::vector<PixelPoint> pixels_;
    std::vector<PixelPoint> corners_;
    double halfLine_ = 0;
    std::vector<std::vector<bool>> labelledSpots_; ///< on paper, row by row
};

/// A whole page: header, frame, footer, and the extent inside the frame. The shapes of very many receivers go into an
/// image, under their labels.
void DrawStreamerShapePage(PlotterCanvas &canvas, const PixelRect &page, const Domain::StreamerShapeData &data,
                           const StreamerShapePlotParms &parms, const App::BoundingBox &extent, bool trueScale,
                           const DrawAsImage &drawAsImage = {});

} // namespace Gui
