#include "gui/base/forms.h"

#include <algorithm>

#include <QGuiApplication>
#include <QPointer>
#include <QScreen>
#include <QWidget>

namespace Gui {

void PlaceFormInWorkArea(QWidget *form, int x, int y) {
    if (form) {
        form->move(QGuiApplication::primaryScreen()->availableGeometry().topLeft() + QPoint(x, y));
    }
}

void PlaceFormRelativeTo(QWidget *form, const QWidget *reference, int dx, int dy) {
    if (form && reference) {
        form->move(reference->pos() + (dx == 0 && dy == 0 ? QPoint(20, 60) : QPoint(dx, dy)));
    }
}

void PlaceFormRightOf(QWidget *form, const QWidget *reference, int dx, int dy) {
    if (!form || !reference) {
        return;
    }
    int left = reference->x() + reference->width() + dx;
    const int overflow = left + form->width() - QGuiApplication::primaryScreen()->virtualSize().width();
    if (overflow > 0) {
        left -= std::min(overflow, std::max(left, 0));
    }
    form->move(left, reference->y() + dy);
}

void CentreFormOver(QWidget *form, const QWidget *reference, int dx, int dy) {
    if (form && reference) {
        form->move(reference->x() + (reference->width() - form->width()) / 2 + dx,
                   reference->y() + (reference->height() - form->height()) / 2 + dy);
    }
}

bool CloseOwnedForms(QWidget *owner) {
    QList<QPointer<QWidget>> owned; // closing one may end others
    for (QWidget *child : owner->findChildren<QWidget *>()) {
        if (child->isWindow() && child->isVisible() && child->parentWidget()->window() == owner) {
            owned.append(child);
        }
    }
    for (const QPointer<QWidget> &form : owned) {
        if (form && !(CloseOwnedForms(form) && (!form || form->close()))) {
            return false;
        }
    }
    return true;
}

} // namespace Gui
