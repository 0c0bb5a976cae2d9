#pragma once

#include "gui/plot/wheel_steps.h"
#include "tools/merge/merge_analysis.h"

#include <functional>
#include <string>
#include <vector>

#include <QPixmap>
#include <QWidget>

namespace Gui {

class HintWindow;

/// The map of a merge: the points of each line in its colour, the tie points in yellow, and what the mouse does there.
/// The wheel zooms, the right button measures, the middle one shows everything, the left one uses the tool.
class MergePlotFrame : public QWidget {
  public:
    enum class Tool { None, ZoomWindow, Pan, Select };
    struct View {
        double west = 0;
        double east = 1;
        double south = 0;
        double north = 1;
    };

    /// The analysis has to outlive this; call `RefreshPlot` when it has changed.
    explicit MergePlotFrame(const Domain::MergeAnalysis &analysis);

    void RefreshPlot();
    void ZoomExtents();
    void ZoomToArea(const View &view);
    /// -1 for the previous view, 1 for the next.
    void GoToView(int delta);
    bool HasView(int delta) const { return viewIndex_ + delta >= 0 && viewIndex_ + delta < std::ssize(views_); }
    bool ShowsExtents() const { return !viewFixed_; }
    QPointF PixelOf(const Domain::MergePoint &point) const;

    Tool CurrentTool = Tool::ZoomWindow;
    bool ShowLabels = false;
    bool ShowHints = false;
    /// All three must be set.
    std::function<void(int line, int point)> OnPointPicked;
    std::function<void(int panel, const std::string &text)> OnStatus;
    std::function<void()> OnViewChanged;

  protected:
    void paintEvent(QPaintEvent *) override;
    void resizeEvent(QResizeEvent *) override { RefreshPlot(); }
    void wheelEvent(QWheelEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void leaveEvent(QEvent *) override;

  private:
    enum class Drag { None, Measure, ZoomWindow, Pan };
    struct Hit {
        int line;
        int point;
    };

    void ComputeExtents();
    void SaveCurrentView();
    QPointF WorldOf(QPointF pixel) const;
    void DrawPlot();
    void DrawLine(QPainter &painter, const Domain::MergeLine &line) const;
    void DrawTiePoint(QPainter &painter, const Domain::MergeOverlap &overlap) const;
    std::vector<Hit> FindPointsNear(QPoint pixel, int reach) const;
    void ShowMeasure();
    void ShowHint();

    const Domain::MergeAnalysis &analysis_;
    HintWindow *hintWindow_;
    QPixmap picture_; ///< without rubber bands; reaches beyond the edges during a pan
    View view_;
    bool viewFixed_ = false;
    QPointF origin_;   ///< the pixel of the view's south-west corner
    double scale_ = 1; ///< pixels per unit
    std::vector<View> views_;
    int viewIndex_ = 0;
    bool browsingViews_ = false;
    bool saveViewArmed_ = true; ///< wheel steps within a second are one entry of the history
    WheelSteps wheel_;
    Drag drag_ = Drag::None;
    QPoint down_;
    QPoint last_;
};

} // namespace Gui
