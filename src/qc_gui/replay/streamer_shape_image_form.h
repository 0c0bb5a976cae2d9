#pragma once

#include "qc/replay/streamer_shape_plotter.h"
#include "qc_gui/replay/picture_view.h"

#include <functional>
#include <optional>

namespace Gui {

/// The window in which the streamer shapes are seen, measured and printed.
class TStreamerShapeImageForm : private PictureContent, public PictureView {
  public:
    /// The data stays the owner's. The selection is asked for at each drawing.
    TStreamerShapeImageForm(QWidget *owner, const Domain::StreamerShapeData &shapes,
                            std::function<StreamerShapeSelection()> getSelection);

    /// Comes to the front and shows the whole range.
    void Plot(const StreamerShapePlotParms &parms);
    /// Before the data is replaced.
    void Clear();
    void PrintPlot();

  private:
    std::optional<App::BoundingBox> GetExtent() const override;
    void SetUserExtent(const App::BoundingBox &extent) override;
    void FitExtent() override;
    void Draw(PlotterCanvas &canvas, const PictureGeometry &geometry) override;
    bool DrawMore(PlotterCanvas &canvas) override;
    void OnMouseAt(PixelPoint pixel, App::Coord2D world, bool isDragging) override;
    void OnMeasure(App::Coord2D difference) override;

    void FollowSelection();

    const Domain::StreamerShapeData &data_;
    const std::function<StreamerShapeSelection()> getSelection_;
    std::optional<StreamerShapePlotParms> parms_;
    App::BoundingBox extent_;
    bool isZoomed_ = false;
    bool isPlaced_ = false;
    std::optional<StreamerShapePlotter> plotter_;
};

/// For Plot and Print without anything to show.
void WarnOfNoShots();

} // namespace Gui
