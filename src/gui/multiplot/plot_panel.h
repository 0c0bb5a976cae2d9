#pragma once

#include "gui/multiplot/single_plot.h"

#include <memory>
#include <optional>

#include <QImage>
#include <QWidget>

namespace Gui {

/// Shows a `SinglePlot`, or of a wide one the part in view, and its value labels in a strip beside it. Draws only when
/// it is painted, so that changes that pile up cost one drawing. Crosshair and band lie over the picture, not in it.
class PlotPanel : public QWidget {
    Q_OBJECT

  public:
    PlotPanel(std::unique_ptr<SinglePlot> plot, QWidget *plotBox, QWidget *ordinatePanel);
    ~PlotPanel() override;

    SinglePlot &Plot() { return *plot_; }
    void Place(int top, int visibleWidth, int height);
    /// Takes it off the screen for good, ahead of `deleteLater`.
    void Retire();
    /// The plot's pixel column at the left edge.
    void ScrollTo(int left);
    void Redraw();
    /// A position in the widget as one in the plot.
    PixelPoint ToPlot(QPointF position) const { return {position.x() + left_, position.y()}; }

    /// Nothing shows for a point outside the plot's area.
    void DrawCursor(PixelPoint point, bool vertical, bool horizontal);
    void HideCursor() { DrawCursor({}, false, false); }
    /// From the corner where the drag began, so its sides are in any order.
    void SetBand(const std::optional<PixelRect> &band);
    const std::optional<PixelRect> &Band() const { return band_; }
    /// Whose line passes within two pixels: 0 for the plot, from 1 on for its overlays, -1 for none.
    int OverlayAt(PixelPoint point, int overlayCount);
    /// Also what is out of view.
    QImage WholePicture() const;

  signals:
    void MouseMoved(Gui::PixelPoint point);
    void MousePressed(Qt::MouseButton button, Gui::PixelPoint point);
    void MouseReleased(Qt::MouseButton button, Gui::PixelPoint point);
    void MouseLeft();

  protected:
    void paintEvent(QPaintEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void leaveEvent(QEvent *event) override;

  private:
    void DrawInto(QImage &image, int left, int width) const;
    const QImage &Picture();

    std::unique_ptr<SinglePlot> plot_;
    std::unique_ptr<QWidget> ordinate_;
    QImage picture_;
    bool drawn_ = false;
    int left_ = 0;
    QRect verticalHair_; ///< empty when there is none
    QRect horizontalHair_;
    std::optional<PixelRect> band_;
};

} // namespace Gui
