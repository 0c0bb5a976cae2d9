/*
 * Stores a window's position and size in a settings file and restores them. An event filter on the
 * window drives this: showing it calls `Load`, hiding it calls `Save`, and moves or resizes start
 * a timer that saves after a pause. `shown_` holds back the timer until the stored placement has
 * been applied. The free functions at the end do the reading and applying for windows without a
 * mediator, and `Apply` goes through them too.
 */
#include "gui/base/window_placement.h"

#include "foundation/ini/ini_settings.h"
#include "gui/base/forms.h"

#include <algorithm>
#include <utility>

#include <QEvent>
#include <QGuiApplication>
#include <QScreen>
#include <QWidget>
#include <QWindow>

namespace Gui {

namespace {

constexpr int SmallestSize = 10;

bool IsNormal(const QWidget *form) { return !form->isMinimized() && !form->isMaximized() && !form->isFullScreen(); }

void SetGeometry(QWidget *form, const QRect &place) {
    const QPoint position = place.topLeft();
    form->resize(place.size());
    form->move(position);
    // A window about to be shown has no frame yet: `move` would place its inner area there, and it would climb by the
    // height of its title bar each time it is opened.
    if (QWindow *window = form->windowHandle(); window && !window->isVisible()) {
        window->resize(form->size()); // which showing would do, and forget the position
        window->setFramePosition(position);
    }
}

} // namespace

WinParmsMediator::WinParmsMediator(QWidget *form, std::string key, std::string iniFile)
    : form_(form), key_(std::move(key)), iniFile_(std::move(iniFile)) {
    saveTimer_.setSingleShot(true);
    // Each further move or resize starts the half second anew, so a drag ends in one write instead
    // of hundreds.
    saveTimer_.setInterval(500);
    connect(&saveTimer_, &QTimer::timeout, this, &WinParmsMediator::Save);
    form_->installEventFilter(this);
}

// The filter goes first, so that no event reaches a mediator that is being destroyed. A window
// that was never shown isn't saved, or its initial geometry would replace the user's.
WinParmsMediator::~WinParmsMediator() {
    form_->removeEventFilter(this);
    if (shown_) {
        Save();
    }
}

// Call it before the window is first shown: `Load` reads the number only when this is enabled.
void WinParmsMediator::EnableSplitterPos(int defaultValue) {
    splitterEnabled_ = true;
    splitterDefault_ = defaultValue;
}

bool WinParmsMediator::HasSavedPlacement() const {
    return App::IniSettings(iniFile_, true).WinParmsExist(section_, key_);
}

void WinParmsMediator::CentreIfNotSaved(const QWidget *other) {
    if (HasSavedPlacement()) {
        return;
    }
    CentreFormOver(form_, other, 0, 0);
    // Saved at once, so that the `Load` on showing finds this place.
    Save();
}

void WinParmsMediator::Load() {
    const App::IniSettings settings(iniFile_, true);
    // Kept beside the placement under a derived key: "QCForm" gives "QCForm_SplitterPos".
    if (splitterEnabled_) {
        splitterPos_ = settings.ReadInteger(section_, key_ + "_SplitterPos", splitterDefault_);
    }
    // Its owner may have placed a new window, but before it had a frame: see `SetGeometry`.
    Apply(settings.ReadWinParms(section_, key_, form_->testAttribute(Qt::WA_Moved) ? GetPlacement() : App::WinParms()));
}

void WinParmsMediator::Save() {
    // This save covers the one that may be pending.
    saveTimer_.stop();
    // A maximised window has the geometry of the screen; writing it would lose the size to return
    // to.
    if (!IsNormal(form_)) {
        return;
    }
    App::IniSettings settings(iniFile_);
    settings.WriteWinParms(section_, key_, GetPlacement());
    if (splitterEnabled_) {
        settings.WriteInteger(section_, key_ + "_SplitterPos", splitterPos_);
    }
}

void WinParmsMediator::Apply(const App::WinParms &placement) { ApplyWinParms(form_, placement); }

App::WinParms WinParmsMediator::GetPlacement() const {
    return {.top = form_->y(), .left = form_->x(), .height = form_->height(), .width = form_->width()};
}

bool WinParmsMediator::IsOnAnyMonitor() const { return Gui::IsOnAnyMonitor(form_); }

bool WinParmsMediator::eventFilter(QObject *watched, QEvent *event) {
    // Spontaneous shows and hides are those of minimising and restoring.
    switch (event->type()) {
    case QEvent::Show:
        if (!event->spontaneous()) {
            Load();
            // Set after `Load`, so that the moves and resizes of the first restoring don't start
            // the timer.
            shown_ = true;
        }
        break;
    case QEvent::Hide:
        if (!event->spontaneous()) {
            Save();
        }
        break;
    case QEvent::Move:
    case QEvent::Resize:
        if (shown_ && form_->isVisible()) {
            saveTimer_.start();
        }
        break;
    default:
        break;
    }
    return QObject::eventFilter(watched, event);
}

App::WinParms GetWinParms(const QWidget *form) {
    if (!form) {
        return {};
    }
    // 0 is normal, 1 minimised, 2 maximised; full screen counts as 0. The list below is
    // positional, with `y` before `x` and height before width.
    const int state = form->isMinimized() ? 1 : form->isMaximized() ? 2 : 0;
    return {form->y(), form->x(), form->height(), form->width(), state, form->isVisible()};
}

void ApplyWinParms(QWidget *form, const App::WinParms &placement) {
    if (!form || placement.height < SmallestSize || placement.width < SmallestSize) {
        return;
    }
    // Enlarged before fitting, so that the fitted rectangle is the one the window will take: a
    // stored 300 x 200 with a minimum of 400 x 150 becomes 400 x 200.
    const QSize size = QSize(placement.width, placement.height).expandedTo(form->minimumSize());
    SetGeometry(form, FitIntoWorkArea(form, {QPoint(placement.left, placement.top), size}));
}

// A single shared pixel is enough. False means that the window lies wholly outside, as after a
// monitor has been unplugged.
bool IsOnAnyMonitor(const QWidget *form) {
    const QList<QScreen *> screens = QGuiApplication::screens();
    return std::any_of(screens.begin(), screens.end(), [frame = form->frameGeometry()](const QScreen *screen) {
        return screen->geometry().intersects(frame);
    });
}

} // namespace Gui
