#pragma once

#include "gui/plot/mouse_handlers.h"
#include "gui/plot/plotter.h"

#include <optional>
#include <vector>

namespace Gui {

class QCMapData;
struct LineAttributeValsForLine;

/// The one layer of the QC map: the preplot, above it the tracks of the selected lines, and on top these in the colours
/// of an attribute. The data must outlive it.
class QCMapPlotter : public Plotter {
  public:
    explicit QCMapPlotter(const QCMapData &data) : data_(data) {}

  protected:
    void DrawLayer() override;
    void ApplyExtents() override;

  private:
    /// Fills `pixels_` and `indexes_`.
    template <class Point> void Project(const std::vector<Point> &points);
    void DrawPlainLine();
    void DrawColouredLine(const LineAttributeValsForLine &line);
    void DrawMark(PixelPoint at);

    const QCMapData &data_;
    std::vector<PixelPoint> pixels_;   ///< of one line, without the points that later ones would cover
    std::vector<std::size_t> indexes_; ///< of these points in the line
};

/// Keeps a ring around the point that the map data has found under the mouse.
class NearestSPMouseHandler : public PlotImageMouseHandler {
  public:
    explicit NearestSPMouseHandler(const QCMapData &data) : data_(data) {}
    ~NearestSPMouseHandler() override { FlipRing(); }

    void OnCancel() override { marked_.reset(); }

  protected:
    void OnDrag() override;

  private:
    void FlipRing();

    const QCMapData &data_;
    std::optional<App::Coord2D> marked_;
};

class QCMapMouseHandlerFactory : public DefaultPlotImageMouseHandlerFactory {
  public:
    explicit QCMapMouseHandlerFactory(const QCMapData &data) : data_(data) {}

  protected:
    std::unique_ptr<PlotImageMouseHandler> CreateHoverHandler() override {
        return std::make_unique<NearestSPMouseHandler>(data_);
    }

  private:
    const QCMapData &data_;
};

} // namespace Gui
