#pragma once

#include "gui/plot/wheel_steps.h"
#include "qc/replay/picture_geometry.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include <QImage>
#include <QTimer>
#include <QWidget>

class QHBoxLayout;
class QToolButton;

namespace Gui {

class StatusPanels;

/// What a `PictureView` shows. It keeps the extent, so that it can move it by itself, as the replay does.
class PictureContent {
  public:
    virtual ~PictureContent() = default;

    /// None while there is nothing to show: the picture is black, and mouse and zoom buttons do nothing.
    virtual std::optional<App::BoundingBox> GetExtent() const = 0;
    /// The user has zoomed or panned. A drawing follows this and the next.
    virtual void SetUserExtent(const App::BoundingBox &extent) = 0;
    /// Zoom Extents, or the middle button.
    virtual void FitExtent() = 0;

    /// On black, between `BeginDraw` and `EndDraw`, from the canvas's default state.
    virtual void Draw(PlotterCanvas &canvas, const PictureGeometry &geometry) = 0;
    /// For a drawing that may take long: adds a small piece to what `Draw` began, and says whether there is more. The
    /// window answers the user between pieces, and a newer drawing abandons the rest.
    virtual bool DrawMore(PlotterCanvas &) { return false; }

    /// Not during a pan. `isDragging` while the user measures or draws a zoom window.
    virtual void OnMouseAt(PixelPoint /*pixel*/, App::Coord2D /*world*/, bool /*isDragging*/) {}
    virtual void OnMouseLeave() {}
    /// From where the right button went down to the mouse, in world units.
    virtual void OnMeasure(App::Coord2D /*difference*/) {}
    /// True when a mouse button goes down on the picture or on a zoom button, false when it is let go.
    virtual void OnHold(bool /*isHeld*/) {}
};

/// The image window of the replay and of the streamer shapes: a row of buttons, the picture, and 11 status panels.
/// The left button zooms to a window or pans (with Shift it zooms), the right one measures, the middle one fits, and
/// the wheel zooms. A window derives from it and from `PictureContent`:
///     TImageForm::TImageForm(QWidget *owner) : PictureView(owner, *this) {
///         ButtonRow->insertWidget(0, RunBtn);
///         connect(PrintBtn, &QToolButton::clicked, this, [this] { Print(title, 1, drawPage); });
///     }
/// and calls `Redraw` whenever its data has changed; a resize needs no call. Closing hides it.
class PictureView : public QWidget {
  public:
    using DrawPage = std::function<void(PlotterCanvas &canvas, const PixelRect &page, const DrawAsImage &)>;

    PictureView(QWidget *owner, PictureContent &content);
    ~PictureView() override;

    /// Draws now; the screen follows with the next paint event, or with `ImageBase->repaint()`.
    void Redraw();
    /// Something of the last drawing is still to come.
    bool IsDrawing() const { return redrawTimer_.isActive() || drawMoreTimer_.isActive(); }
    bool IsHeld() const { return isHeld_; }
    /// Of the content's extent as it is now, in the pixels of `ImageBase`.
    PictureGeometry GetGeometry() const;
    const QImage &GetImage() const { return image_; }

    /// Twice as wide as the owner and to its right, as far as the screen allows.
    void PlaceBesideOwner();
    /// Four panels from `firstPanel` on: the two differences under their names, distance and azimuth.
    void ShowMeasurement(int firstPanel, const char *xName, const char *yName, App::Coord2D difference);
    /// One page on the printer in use, lying or standing like the picture. A failure is shown in an error box.
    void Print(const std::string &title, int copies, const DrawPage &drawPage);

    QHBoxLayout *const ButtonRow;    ///< ends in a stretch
    QToolButton *const PrintBtn;     ///< for the window to connect
    QToolButton *const TrueScaleBtn; ///< up at first
    QToolButton *const PanBtn;
    QToolButton *const ZoomWindowBtn;
    QToolButton *const ZoomInBtn;
    QToolButton *const ZoomOutBtn;
    QToolButton *const ZoomExtentsBtn;
    QWidget *const ImageBase; ///< shows the picture
    StatusPanels *const StatusBar;

  protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

  private:
    enum class Drag { None, ZoomWindow, Pan, Measure, Fit };

    void LayOut();
    void ConnectZoomButton(QToolButton *button, int divisor);
    void ContinueDrawing(int milliseconds);
    void Paint();
    bool HasChangedSize() const;

    void ImageMouseDown(Qt::MouseButton button, PixelPoint pixel);
    void ImageMouseMove(PixelPoint pixel, bool withShift);
    void ImageMouseUp(Qt::MouseButton button, PixelPoint pixel);
    void PanTo(PixelPoint pixel, bool withShift);
    void EndDrag();
    void Hold(bool isHeld);

    /// About the middle, without a pixel.
    void Zoom(int divisor, std::optional<PixelPoint> about = {});
    void ShowExtent(const App::BoundingBox &extent);
    void ZoomExtents();

    PictureContent &content_;
    QImage image_;
    std::unique_ptr<PlotterCanvas> canvas_;
    QSize drawnSize_;
    QTimer redrawTimer_; ///< draws once for all the moves, zoom steps and resizes that have piled up
    QTimer drawMoreTimer_;

    Drag drag_ = Drag::None;
    Qt::MouseButton dragButton_ = Qt::NoButton;
    App::Coord2D dragStart_; ///< in the world, since the wheel may zoom meanwhile
    PixelPoint lastPixel_;
    WheelSteps wheel_;
    bool isHeld_ = false;
};

} // namespace Gui
