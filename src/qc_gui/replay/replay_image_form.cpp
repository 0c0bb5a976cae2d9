/*
 * Shows one shot of a replay at a time, with overlays, status readouts, hints at the mouse and
 * printing. `Begin` prepares the data for a run, then each `ShowShot` replaces the frame and
 * paints it at once. Changes of options, overlays or orientation go into the same stored data and
 * redraw the shot that is there. Screen and paper both go through `DrawReplay` with `data_` and
 * `overlays_`, so a print shows what the window shows. The step keys click the buttons instead of
 * doing the work themselves.
 */
#include "qc_gui/replay/replay_image_form.h"

#include "foundation/files/paths.h"
#include "foundation/math/angles.h"
#include "foundation/text/number_text.h"
#include "gui/base/icons.h"
#include "gui/base/text.h"
#include "gui/controls/hint_window.h"
#include "gui/controls/status_panels.h"
#include "gui/plot/view_button.h"
#include "gui/reports/printer_setup.h"

#include <QHBoxLayout>
#include <QKeyEvent>
#include <QToolButton>

namespace Gui {

namespace {

// Indexes of the status bar's panels, in the order of the widths in `FitPanels`. The measurement
// takes four panels, 5 to 8, so `Loading` is 9 and `Elapsed` is 10.
enum Panel { SP, Easting, Northing, Latitude, Longitude, Measurement, Loading = Measurement + 4, Elapsed };

// A dense spot can have far more points under the mouse than fit on a screen.
constexpr std::size_t MostHintLines = 30;

QToolButton *MakeRunButton(const char *name, const char *caption, const char *hint, int width) {
    QToolButton *button = MakeViewButton(name, {}, hint, Press::Returns);
    button->setText(caption);
    button->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    button->setFixedWidth(width); // so that it stays under the mouse when its caption changes
    return button;
}

/// In a smaller font, so that all readouts are whole beside the replay window on a small screen.
void FitPanels(StatusPanels &panels) {
    QFont font = panels.font();
    // QFontInfo gives the size really used, also for a font set in points, whose own `pixelSize`
    // is -1. The division is whole: 12 pixels become 11, and 16 become 14.
    font.setPixelSize(QFontInfo(font).pixelSize() * 11 / 12);
    panels.setFont(font);
    int panel = 0;
    for (const char *widest : {"SP 000000", "E: 0000000.0", "N: 00000000.0", "000° 00' 00.000\"N", "000° 00' 00.000\"W",
                               "dE: -00000.0", "dN: -00000.0", "Dist: 00000.0", "Azimuth: 000.0", "", "000:00"}) {
        // The empty text of the `Loading` panel leaves it just 9 pixels until `SetOverlays` sets
        // its width.
        panels.SetPanelWidth(panel++, QFontMetrics(font).horizontalAdvance(q(widest)) + 9);
    }
}

} // namespace

TReplayImageForm::TReplayImageForm(QWidget *owner, Events events)
    : PictureView(owner, *this), RunBtn(MakeRunButton("RunBtn", "Start", "Start/Stop", 72)),
      PauseBtn(MakeRunButton("PauseBtn", "Pause", "Pause/Resume", 88)),
      BackBtn(MakeRunButton("BackBtn", "<", "Step Backward (Q)", 28)),
      StepBtn(MakeRunButton("StepBtn", ">", "Step Forward (W)", 28)),
      OrientUpBtn(MakeViewButton("OrientUpBtn", Icon("orient_up"), "Orient Up", Press::StaysDown)),
      OrientRightBtn(MakeViewButton("OrientRightBtn", Icon("orient_right"), "Orient Right", Press::StaysDown)),
      HintBtn(MakeViewButton("HintBtn", Icon("hints"), "Show Hints", Press::StaysDown)), events_(std::move(events)),
      hintWindow_(new HintWindow(this)) {
    setObjectName("ReplayImageForm");
    int place = 0;
    for (QToolButton *button : {RunBtn, PauseBtn, BackBtn, StepBtn}) {
        ButtonRow->insertWidget(place++, button);
    }
    // `place` is 4 by now, so the gap comes right behind the run buttons.
    ButtonRow->insertSpacing(place, 8);
    for (QToolButton *button : {OrientUpBtn, OrientRightBtn, HintBtn}) {
        // Inserting before the last item keeps that item at the end of the row and these three in
        // the order given.
        ButtonRow->insertWidget(ButtonRow->count() - 1, button);
    }
    FitPanels(*StatusBar);
    TrueScaleBtn->setChecked(true);
    HintBtn->setChecked(true);
    ReleaseEachOther(OrientUpBtn, OrientRightBtn);
    for (QToolButton *button : {OrientUpBtn, OrientRightBtn}) {
        connect(button, &QToolButton::clicked, this, &TReplayImageForm::OrientBtnClick);
    }
    setFocusPolicy(Qt::StrongFocus);
}

void TReplayImageForm::Begin(const Domain::ReplayGeodesy &geodesy, const std::vector<Domain::P1Waypoint> &waypoints,
                             bool hasSameFiles) {
    geodesy_ = geodesy;
    data_.Begin(geodesy.DensifyWaypoints(waypoints), hasSameFiles);
    // Stops short of `Loading` and `Elapsed`: these two don't belong to a shot and have their own
    // setters.
    for (int panel = SP; panel < Loading; ++panel) {
        StatusBar->SetPanelText(panel, {});
    }
    Redraw();
}

void TReplayImageForm::ShowShot(Domain::ReplayFrame frame, bool steppingBack) {
    // The SP must be read before the frame is moved away below.
    StatusBar->SetPanelText(SP, "SP " + std::to_string(frame.sp));
    // The hints name points of the frame that is about to go.
    hintWindow_->Hide();
    data_.Show(std::move(frame), steppingBack);
    Redraw();
    // `repaint` paints now. A queued update could be merged with the next one, and a fast replay
    // would then skip shots on the screen.
    ImageBase->repaint();
}

void TReplayImageForm::SetOptions(const Domain::ReplayOptions &options) {
    data_.SetOptions(options);
    Redraw();
}

void TReplayImageForm::SetOverlays(Domain::ReplayOverlays overlays, bool isLoading) {
    overlays_ = std::move(overlays);
    StatusBar->SetPanelWidth(Loading, isLoading ? 70 : 0);
    StatusBar->SetPanelText(Loading, isLoading ? "Loading..." : "");
    Redraw();
}

void TReplayImageForm::ShowElapsedTime(int seconds) {
    // Minutes run on past the hour: 3725 seconds show as 62:05.
    StatusBar->SetPanelText(Elapsed, Utils::StrFormat("%02d:%02d", seconds / 60, seconds % 60));
}

void TReplayImageForm::PrintShot() {
    int copies = 1;
    // Without an extent there is no shot, and the dialog doesn't even open.
    if (!data_.GetExtent() || !ShowPrintDialog(this, copies)) {
        return;
    }
    Print(Utils::MakeValidFileName(s(windowTitle()), "_"), copies,
          [this](PlotterCanvas &canvas, const PixelRect &page, const DrawAsImage &) {
              canvas.SetClipRect(page.left, page.top, page.right, page.bottom);
              DrawReplay(data_, overlays_, canvas, GetGeometry().OnPaper(page, TrueScaleBtn->isChecked()),
                         Domain::ReplayMedium::Paper);
          });
}

void TReplayImageForm::Draw(PlotterCanvas &canvas, const PictureGeometry &geometry) {
    DrawReplay(data_, overlays_, canvas, geometry);
}

void TReplayImageForm::OnMouseAt(PixelPoint pixel, App::Coord2D world, bool isDragging) {
    using namespace Utils;
    const App::Coord2D grid = data_.ToGrid(world);
    StatusBar->SetPanelText(Easting, "E: " + FormatFixed(grid.x, 1));
    StatusBar->SetPanelText(Northing, "N: " + FormatFixed(grid.y, 1));
    const auto degrees = geodesy_.ToDegrees(grid);
    // Where the grid position has no geographic equivalent, both panels are blanked, so that they
    // don't keep the values of an earlier position.
    StatusBar->SetPanelText(Latitude, degrees ? FormatDMS(degrees->y, AngleKind::Latitude, DMSStyle::Symbols) : "");
    StatusBar->SetPanelText(Longitude, degrees ? FormatDMS(degrees->x, AngleKind::Longitude, DMSStyle::Symbols) : "");

    std::vector<std::string> hints;
    // While the mouse drags, `hints` stays empty, which hides the window below.
    if (!isDragging && HintBtn->isChecked()) {
        hints = FindPointsAt(data_, GetGeometry(), pixel);
    }
    if (hints.empty()) {
        return hintWindow_->Hide();
    }
    // `count` is taken before the list is cut: of 42 points 30 are listed, and the last line says
    // that 12 more follow.
    if (const std::size_t count = hints.size(); count > MostHintLines) {
        hints.resize(MostHintLines);
        hints.push_back("... and " + std::to_string(count - MostHintLines) + " more");
    }
    hintWindow_->ShowLines(ImageBase->mapToGlobal(QPointF(pixel.x, pixel.y).toPoint()), hints);
}

void TReplayImageForm::OnMouseLeave() { hintWindow_->Hide(); }

void TReplayImageForm::OnMeasure(App::Coord2D difference) {
    // The difference goes through the same conversion as a position. That relies on `ToGrid`
    // having no offset, which would be added to the distance.
    ShowMeasurement(Measurement, "dE", "dN", data_.ToGrid(difference));
}

// The new state isn't passed on; the receiver asks `IsHeld` for it.
void TReplayImageForm::OnHold(bool) { events_.holdChanged(); }

void TReplayImageForm::keyPressEvent(QKeyEvent *event) {
    // `click` does nothing on a disabled button, so the keys obey the same states as the mouse.
    if (event->key() == Qt::Key_Q || event->key() == Qt::Key_Left) {
        BackBtn->click();
    } else if (event->key() == Qt::Key_W || event->key() == Qt::Key_Right) {
        // A key that is held down to the end of the line shall not start it again.
        if (!event->isAutoRepeat() || PauseBtn->isEnabled()) {
            StepBtn->click();
        }
    } else {
        PictureView::keyPressEvent(event);
    }
}

void TReplayImageForm::closeEvent(QCloseEvent *event) {
    PictureView::closeEvent(event);
    events_.closed();
}

void TReplayImageForm::OrientBtnClick() {
    using enum Domain::ReplayOrientation;
    // With neither button down, north is up.
    data_.SetOrientation(OrientRightBtn->isChecked() ? LineRight : OrientUpBtn->isChecked() ? LineUp : NorthUp);
    Redraw();
}

} // namespace Gui
