/*
 * Works out where a window fits on a screen, frame included, and moves or shrinks it accordingly.
 * The placing functions differ in the corner they ask for; `PlaceForm` passes it with the window's
 * size to `FitIntoWorkArea`, which picks the screen and clamps the place. The closing functions go
 * through owned windows from the innermost outwards, or wait until no dialog or popup is open.
 */
#include "gui/base/forms.h"

#include <algorithm>

#include <QApplication>
#include <QPointer>
#include <QScreen>
#include <QTimer>
#include <QWidget>
#include <QWindow>

namespace Gui {

namespace {

/// What the frame adds to a window's size. One that isn't shown yet has none, and will get one like the others.
QSize FrameSize(const QWidget *form) {
    constexpr QSize UsualFrame(8, 40);
    // Equal sizes mean that the frame isn't known yet, so the other windows are asked.
    if (form->isVisible() && form->frameSize() != form->size()) {
        return form->frameSize() - form->size();
    }
    QSize frame(0, 0);
    for (const QWindow *window : QGuiApplication::topLevelWindows()) {
        if (window->isVisible()) {
            // Takes the largest width and the largest height, which may come from different
            // windows.
            frame = frame.expandedTo(window->frameGeometry().size() - window->size());
        }
    }
    return frame.isNull() ? UsualFrame : frame;
}

/// Of the screen that shows most of the place.
QRect WorkAreaAt(const QRect &place) {
    const auto shownPart = [&](const QScreen *screen) {
        const QRect part = screen->geometry() & place;
        return part.width() * part.height();
    };
    const QScreen *best = QGuiApplication::primaryScreen();
    for (const QScreen *screen : QGuiApplication::screens()) {
        // Only a larger part wins, so a place off every screen goes to the primary one.
        if (shownPart(screen) > shownPart(best)) {
            best = screen;
        }
    }
    return best->availableGeometry();
}

/// Also before the window is shown.
QSize SizeOf(const QWidget *form) {
    // An unshown window that nobody has resized doesn't have its real size yet; its size hint
    // stands in.
    const bool hasSize = form->isVisible() || form->testAttribute(Qt::WA_Resized) || !form->sizeHint().isValid();
    return hasSize ? form->size().expandedTo(form->minimumSizeHint()) : form->sizeHint();
}

void PlaceForm(QWidget *form, const QPoint &corner) {
    const QSize size = SizeOf(form);
    const QRect place = FitIntoWorkArea(form, {corner, size});
    if (place.size() != size) {
        form->resize(place.size().expandedTo(form->minimumSizeHint())); // else it grows later, and loses its place
    }
    // A hidden window is moved even if it is there already, since without an explicit move the
    // window system may choose the place.
    if (!form->isVisible() || place.topLeft() != form->pos()) {
        form->move(place.topLeft());
    }
}

} // namespace

QRect FitIntoWorkArea(const QWidget *form, const QRect &place) {
    const QRect area = WorkAreaAt(place);
    const QSize room = area.size() - FrameSize(form);
    // Never more than the room, so `play` can't be negative and the bounds of `clamp` stay in
    // order.
    const QSize size = place.size().boundedTo(room);
    const QSize play = room - size;
    // With an area 1920 wide from 0, a frame of 8 and a window of 800, `play` is 1112: an x of
    // 1500 becomes 1112, and -50 becomes 0.
    return {QPoint(area.x() + std::clamp(place.x() - area.x(), 0, play.width()),
                   area.y() + std::clamp(place.y() - area.y(), 0, play.height())),
            size};
}

void PlaceFormInWorkArea(QWidget *form, int x, int y) {
    if (form) {
        PlaceForm(form, QGuiApplication::primaryScreen()->availableGeometry().topLeft() + QPoint(x, y));
    }
}

void PlaceFormRelativeTo(QWidget *form, const QWidget *reference, int dx, int dy) {
    if (form && reference) {
        PlaceForm(form, reference->pos() + (dx == 0 && dy == 0 ? QPoint(20, 60) : QPoint(dx, dy)));
    }
}

void PlaceFormRightOf(QWidget *form, const QWidget *reference, int dx, int dy) {
    if (form && reference) {
        PlaceForm(form, reference->pos() + QPoint(reference->width() + dx, dy));
    }
}

void CentreFormOver(QWidget *form, const QWidget *reference, int dx, int dy) {
    if (form && reference) {
        // Negative when the form is the larger one: 600 over 400 starts 100 to the left, and
        // sticks out equally on both sides.
        const QSize play = reference->size() - SizeOf(form);
        PlaceForm(form, reference->pos() + QPoint(play.width() / 2 + dx, play.height() / 2 + dy));
    }
}

void CentreFormOnScreen(QWidget *form) {
    if (form) {
        const QRect area = (form->parentWidget() ? form->parentWidget() : form)->screen()->availableGeometry();
        // The corner is that of the frame, so the frame counts in the centring too.
        const QSize play = area.size() - SizeOf(form) - FrameSize(form);
        PlaceForm(form, area.topLeft() + QPoint(play.width() / 2, play.height() / 2));
    }
}

void KeepFormInWorkArea(QWidget *form) {
    if (form) {
        PlaceForm(form, form->pos());
    }
}

bool CloseOwnedForms(QWidget *owner) {
    QList<QPointer<QWidget>> owned; // closing one may end others
    for (QWidget *child : owner->findChildren<QWidget *>()) {
        // `findChildren` goes all the way down, so windows owned by other windows are left out
        // here and reached by the recursion.
        if (child->isWindow() && child->isVisible() && child->parentWidget()->window() == owner) {
            owned.append(child);
        }
    }
    for (const QPointer<QWidget> &form : owned) {
        // Closing the inner windows may delete this one, hence the second test; a form that is
        // gone counts as closed.
        if (form && !(CloseOwnedForms(form) && (!form || form->close()))) {
            return false;
        }
    }
    return true;
}

void CloseWhenFree(QWidget *window) {
    if (QApplication::activeModalWidget() || QApplication::activePopupWidget()) {
        // Looks again every 50 ms while the event loop runs on. With the window as context, the
        // timer does nothing once the window is destroyed.
        QTimer::singleShot(50, window, [window] { CloseWhenFree(window); });
    } else {
        window->close();
    }
}

} // namespace Gui
