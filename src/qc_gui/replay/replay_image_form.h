#pragma once

#include "qc/replay/replay_geodesy.h"
#include "qc/replay/replay_plotter.h"
#include "qc_gui/replay/picture_view.h"

#include <functional>

namespace Gui {

class HintWindow;

/// The window in which a replay is seen. It holds what is drawn and the view; the replay window hands it the frames,
/// and connects the run buttons and Print.
class TReplayImageForm : private PictureContent, public PictureView {
  public:
    struct Events {
        std::function<void()> holdChanged; ///< see `IsHeld`
        std::function<void()> closed;
    };

    TReplayImageForm(QWidget *owner, Events events);

    /// Before the first frame of each run.
    void Begin(const Domain::ReplayGeodesy &geodesy, const std::vector<Domain::P1Waypoint> &waypoints,
               bool hasSameFiles);
    /// Paints it before it returns.
    void ShowShot(Domain::ReplayFrame frame, bool steppingBack);
    void SetOptions(const Domain::ReplayOptions &options);
    void SetOverlays(Domain::ReplayOverlays overlays, bool isLoading);
    void ShowElapsedTime(int seconds);
    /// The shot on the screen, after the print dialog; nothing without one.
    void PrintShot();

    const Domain::ReplayData &GetData() const { return data_; }

    QToolButton *const RunBtn;
    QToolButton *const PauseBtn;
    QToolButton *const BackBtn; ///< Q and the left arrow click it
    QToolButton *const StepBtn; ///< W and the right arrow
    QToolButton *const OrientUpBtn;
    QToolButton *const OrientRightBtn;
    QToolButton *const HintBtn;

  private:
    std::optional<App::BoundingBox> GetExtent() const override { return data_.GetExtent(); }
    void SetUserExtent(const App::BoundingBox &extent) override { data_.SetUserExtent(extent); }
    void FitExtent() override { data_.FitExtent(); }
    void Draw(PlotterCanvas &canvas, const PictureGeometry &geometry) override;
    void OnMouseAt(PixelPoint pixel, App::Coord2D world, bool isDragging) override;
    void OnMouseLeave() override;
    void OnMeasure(App::Coord2D difference) override;
    void OnHold(bool isHeld) override;

    void keyPressEvent(QKeyEvent *event) override;
    void closeEvent(QCloseEvent *event) override;
    void OrientBtnClick();

    const Events events_;
    Domain::ReplayData data_;
    Domain::ReplayOverlays overlays_;
    Domain::ReplayGeodesy geodesy_;
    HintWindow *const hintWindow_;
};

} // namespace Gui
