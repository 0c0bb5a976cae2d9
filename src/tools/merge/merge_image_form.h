#pragma once

#include "tools/merge/merge_plot_frame.h"

class QToolButton;

namespace Gui {

class StatusPanels;

/// The plot window of the merge tool: the map with its buttons and status bar. Closing hides it.
class TMergeImageForm : public QWidget {
  public:
    /// The owner sets `Image->OnPointPicked`.
    TMergeImageForm(QWidget *owner, const Domain::MergeAnalysis &analysis);

    MergePlotFrame *Image;
    StatusPanels *StatusBar;
    QToolButton *ZoomWindowBtn;
    QToolButton *PanBtn;
    QToolButton *ZoomExtentsBtn;
    QToolButton *PreviousViewBtn;
    QToolButton *NextViewBtn;
    QToolButton *LabelsBtn;
    QToolButton *HintBtn;
    QToolButton *SelectBtn;

  private:
    void ConnectTool(QToolButton *button, MergePlotFrame::Tool tool);
};

} // namespace Gui
