/*
 * Fills the bar above a map with its buttons and turns clicks into changes of the view.
 * CreateButtons has to run before ConnectButtons and GetButtonStates, which use the button
 * pointers it stores. Clicks that change the view alter setup_ or tell observer_, and then the map
 * is redrawn; the PDF and print buttons go to their own handlers. The options decide which buttons
 * are visible, but a hidden button is created all the same, so its pointer can still be used.
 */
#include "gui/base/icons.h"
#include "gui/base/named.h"
#include "gui/base/text.h"
#include "gui/plot/plot_image_frame.h"
#include "gui/plot/view_button.h"

#include <QHBoxLayout>
#include <QToolButton>

namespace Gui {

namespace {

/// A group of buttons, which takes no room when none of them is shown.
class ButtonPanel {
  public:
    // The bar must already have its layout. Adding the panel to that layout makes it a child of
    // the bar, so Qt deletes it, and this object may go out of scope before it.
    ButtonPanel(const char *name, QWidget &bar) : panel_(Named<QWidget>(name)) {
        auto *layout = new QHBoxLayout(panel_);
        // The gap of 8 pixels to the next group belongs to the panel, so it vanishes together with
        // a hidden panel.
        layout->setContentsMargins(0, 0, 8, 0);
        layout->setSpacing(0);
        bar.layout()->addWidget(panel_);
        panel_->hide();
    }

    QToolButton *Add(const char *name, const QIcon &icon, const QString &hint, Press press, bool isShown = true) {
        QToolButton *button = MakeViewButton(name, icon, hint, press);
        panel_->layout()->addWidget(button);
        // Visibility is set after the button has joined the layout: a widget shown without a
        // parent would open as a window of its own.
        button->setVisible(isShown);
        if (isShown) {
            panel_->show();
        }
        return button;
    }

  private:
    QWidget *panel_;
};

} // namespace

void TPlotImageFrame::CreateButtons() {
    using enum Press;
    ImageControlButtonsFlowPanel = Named<QWidget>("ImageControlButtonsFlowPanel", this);
    QWidget &bar = *ImageControlButtonsFlowPanel;
    bar.setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    // Needed before the first ButtonPanel, which adds itself through bar.layout().
    auto *row = new QHBoxLayout(&bar);
    row->setContentsMargins(1, 1, 1, 1);
    row->setSpacing(0);

    ButtonPanel other("OtherButtonsPanel", bar);
    PDFButton = other.Add("PDFButton", Icon("pdf"), "Print to PDF", Returns, options_.showPDFButton);
    PrintButton = other.Add("PrintButton", Icon("print"), "Print", Returns, options_.showPrintButton);
    TrueScaleButton = other.Add("TrueScaleButton", Icon("true_scale"), "Both axes same scale", StaysDown,
                                options_.showEqualScalesButton);
    // Matches the initial value of equalScales in PlotImageSetup.
    TrueScaleButton->setChecked(true);

    ButtonPanel zoom("ZoomButtonsPanel", bar);
    PanButton = zoom.Add("PanButton", Icon("pan"), "Pan", StaysDown);
    ZoomWindowButton = zoom.Add("ZoomWindowButton", Icon("zoom_window"), "Zoom Window", StaysDown);
    // Auto-exclusive works among buttons with the same parent, so these two must stay in one
    // panel. One of them is then down at any time, and a click on that one doesn't release it.
    PanButton->setAutoExclusive(true);
    ZoomWindowButton->setAutoExclusive(true);
    ZoomWindowButton->setChecked(true);
    ZoomInButton = zoom.Add("ZoomInButton", Icon("zoom_in"), "Zoom In", Returns);
    ZoomOutButton = zoom.Add("ZoomOutButton", Icon("zoom_out"), "Zoom Out", Returns);
    ZoomExtentsButton = zoom.Add("ZoomExtentsButton", Icon("zoom_extents"), "Zoom Extents", Returns);

    ButtonPanel orientation("OrientationButtonsPanel", bar);
    const bool turns = options_.showOrientationButtons;
    OrientUpButton = orientation.Add("OrientUpButton", Icon("orient_up"), "Orient Up", StaysDown, turns);
    OrientRightButton = orientation.Add("OrientRightButton", Icon("orient_right"), "Orient Right", StaysDown, turns);
    // Unlike pan and zoom window, both of these may be up, which ConnectButtons takes as no
    // orientation.
    ReleaseEachOther(OrientUpButton, OrientRightButton);

    ButtonPanel extra("ExtraButtonsPanel", bar);
    ShowHintsButton = extra.Add("ShowHintsButton", Icon("hints"), "Show hints", StaysDown, options_.showHintsButton);
    ShowHintsButton->setChecked(options_.hintsOn);
    constexpr const char *ExtraNames[] = {"ExtraButton1", "ExtraButton2", "ExtraButton3"};
    for (std::size_t i = 0; i < ExtraButtons.size(); ++i) {
        const PlotImageFrameButton &options = options_.extraButtons[i];
        // The icon is left empty here; SetupExtraButton sets either an icon or a text.
        ExtraButtons[i] = extra.Add(ExtraNames[i], {}, q(options.hint), StaysDown, options.visible);
        SetupExtraButton(*ExtraButtons[i], options);
    }
    if (options_.exclusiveExtraButtons) {
        ReleaseEachOther(ExtraButtons[0], ExtraButtons[1]);
    }
    row->addStretch();
}

void TPlotImageFrame::SetupExtraButton(QToolButton &button, const PlotImageFrameButton &options) {
    // An index outside the list falls back to the caption: with two images, 2 or -1 shows the
    // text.
    if (options.useImage && options.imageIndex >= 0 && options.imageIndex < std::ssize(options_.imageList)) {
        button.setIcon(options_.imageList[options.imageIndex]);
    } else {
        button.setText(q(options.caption));
    }
}

void TPlotImageFrame::ConnectButtons() {
    connect(PDFButton, &QToolButton::clicked, this, &TPlotImageFrame::PDFButtonClick);
    connect(PrintButton, &QToolButton::clicked, this, &TPlotImageFrame::PrintButtonClick);

    // Listens to clicked, which setChecked doesn't emit, so setting a button from code neither
    // runs the change nor redraws. The change comes first, for the redraw to show it.
    const auto changesView = [this](QToolButton *button, std::function<void(bool down)> change) {
        connect(button, &QToolButton::clicked, this, [this, change = std::move(change)](bool down) {
            change(down);
            Redraw();
        });
    };
    using enum PlotOrientationMode;
    // Only sets the field; the scales follow at the next Recalculate of the setup.
    changesView(TrueScaleButton, [this](bool down) { setup_.equalScales = down; });
    changesView(ZoomInButton, [this](bool) { setup_.ZoomIn(); });
    changesView(ZoomOutButton, [this](bool) { setup_.ZoomOut(); });
    changesView(ZoomExtentsButton, [this](bool) { setup_.ZoomExtents(); });
    changesView(OrientUpButton, [this](bool down) { Orient(down ? Up : None); });
    changesView(OrientRightButton, [this](bool down) { Orient(down ? Right : None); });
    for (int i = 0; i < std::ssize(ExtraButtons); ++i) {
        changesView(ExtraButtons[i], [this, i](bool down) { observer_.OnExtraButtonClick(i + 1, down); });
    }
}

// The observer gets the resulting rotation, not the bearing: Right with a reference bearing of 30
// reports 60. It hears of it before the redraw.
void TPlotImageFrame::Orient(PlotOrientationMode mode) {
    setup_.SetOrientation(mode, referenceBearing_);
    observer_.OnOrientationChanged(setup_.GetRotation());
}

PlotImageFrameButtonStates TPlotImageFrame::GetButtonStates() const {
    return {TrueScaleButton->isChecked(), PanButton->isChecked(), ExtraButtons[0]->isChecked(),
            ExtraButtons[1]->isChecked()};
}

} // namespace Gui
