/*
 * Builds a separate window around a MergePlotFrame and wires its buttons and status bar to it.
 * Control runs both ways: the buttons call the frame or set its flags, and the frame answers
 * through two callbacks, one that fills the status panels and one that enables the view buttons.
 * The three tool buttons share one handler that keeps at most one of them down. The widgets are
 * made without a parent and belong to the window once their layouts are attached to it.
 */
#include "tools/merge/merge_image_form.h"

#include "gui/base/icons.h"
#include "gui/base/named.h"
#include "gui/controls/status_panels.h"

#include <QBoxLayout>
#include <QToolButton>

namespace Gui {

TMergeImageForm::TMergeImageForm(QWidget *owner, const Domain::MergeAnalysis &analysis)
    : QWidget(owner, Qt::Window), Image(new MergePlotFrame(analysis)), StatusBar(Named<StatusPanels>("StatusBar", 7)) {
    setObjectName("MergeImageForm");
    auto *buttons = new QHBoxLayout;
    const auto add = [buttons](const char *name, const char *icon, const char *hint, bool checkable) {
        auto *button = Named<QToolButton>(name);
        button->setIcon(icon ? Icon(icon) : QIcon());
        button->setIconSize({20, 20});
        button->setFixedSize(30, 30);
        button->setToolTip(hint);
        button->setAutoRaise(true);
        button->setCheckable(checkable);
        buttons->addWidget(button);
        return button;
    };
    ZoomWindowBtn = add("ZoomWindowBtn", "zoom_window", "Zoom Window", true);
    PanBtn = add("PanBtn", "pan", "Pan", true);
    ZoomExtentsBtn = add("ZoomExtentsBtn", "zoom_extents", "Zoom Extents", false);
    PreviousViewBtn = add("PreviousViewBtn", "undo", "Previous View", false);
    NextViewBtn = add("NextViewBtn", "redo", "Next View", false);
    LabelsBtn = add("LabelsBtn", nullptr, "Labels", true);
    HintBtn = add("HintBtn", "hints", "Show Hints", true);
    buttons->addSpacing(5);
    SelectBtn = add("SelectBtn", "edit", "Select / Deselect", true);
    buttons->addStretch();
    LabelsBtn->setText("L");
    // This shows the tool as pressed and no more: setChecked emits no clicked signal, so the
    // frame's CurrentTool is not set here.
    ZoomWindowBtn->setChecked(true);
    for (int panel = 0; panel < StatusBar->GetPanelCount(); ++panel) {
        StatusBar->SetPanelWidth(panel, panel == 0 ? 4 : 120);
    }
    auto *column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(0);
    column->addLayout(buttons);
    column->addWidget(Image, 1);
    column->addWidget(StatusBar);
    resize(980, 568);

    ConnectTool(ZoomWindowBtn, MergePlotFrame::Tool::ZoomWindow);
    ConnectTool(PanBtn, MergePlotFrame::Tool::Pan);
    ConnectTool(SelectBtn, MergePlotFrame::Tool::Select);
    connect(ZoomExtentsBtn, &QToolButton::clicked, this, [this] { Image->ZoomExtents(); });
    connect(PreviousViewBtn, &QToolButton::clicked, this, [this] { Image->GoToView(-1); });
    connect(NextViewBtn, &QToolButton::clicked, this, [this] { Image->GoToView(1); });
    connect(HintBtn, &QToolButton::toggled, this, [this](bool on) { Image->ShowHints = on; });
    connect(LabelsBtn, &QToolButton::toggled, this, [this](bool on) {
        // The flag has to be set before the refresh, or the plot would be drawn with the old
        // value.
        Image->ShowLabels = on;
        Image->RefreshPlot();
    });
    Image->OnStatus = [this](int panel, const std::string &text) { StatusBar->SetPanelText(panel, text); };
    Image->OnViewChanged = [this] {
        ZoomExtentsBtn->setEnabled(!Image->ShowsExtents());
        PreviousViewBtn->setEnabled(Image->HasView(-1));
        NextViewBtn->setEnabled(Image->HasView(1));
    };
}

void TMergeImageForm::ConnectTool(QToolButton *button, MergePlotFrame::Tool tool) {
    // The signal is clicked and not toggled because setChecked emits toggled too, and the loop
    // below would then set off the other buttons' handlers. The button has already changed when
    // this runs: pressing Pan gives true and releases the other two, pressing it again gives
    // false, releases all three and leaves Tool::None.
    connect(button, &QToolButton::clicked, this, [this, button, tool](bool down) {
        for (QToolButton *other : {ZoomWindowBtn, PanBtn, SelectBtn}) {
            other->setChecked(down && other == button);
        }
        Image->CurrentTool = down ? tool : MergePlotFrame::Tool::None;
    });
}

} // namespace Gui
