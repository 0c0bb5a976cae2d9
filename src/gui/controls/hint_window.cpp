/*
 * Floats a few lines of text near the mouse, sized to them and kept on the screen under it. The
 * size has to be settled before the position, which depends on it.
 */
#include "gui/controls/hint_window.h"

#include "gui/base/text.h"

#include <algorithm>

#include <QGuiApplication>
#include <QScreen>
#include <QToolTip>

namespace Gui {

namespace {

constexpr int Distance = 10; ///< from the mouse

/// Before the point, or behind it where there is no room.
int Place(int point, int size, int screenStart, int screenSize) {
    // With the mouse at 500 and a size of 100 the text starts at 390. At 50 it would start at -60,
    // so it goes behind the mouse, at 70.
    if (point - Distance - size >= screenStart) {
        return point - Distance - size;
    }
    // The outer limit puts the start of the screen first when both can't be met.
    return std::max(std::min(point + 2 * Distance, screenStart + screenSize - size), screenStart);
}

} // namespace

HintWindow::HintWindow(QWidget *owner)
    : QLabel(owner, Qt::ToolTip | Qt::FramelessWindowHint | Qt::WindowTransparentForInput) {
    setPalette(QToolTip::palette());
    setForegroundRole(QPalette::ToolTipText);
    setBackgroundRole(QPalette::ToolTipBase);
    setFrameStyle(QFrame::Box | QFrame::Plain);
    setMargin(3);
}

void HintWindow::ShowLines(const QPoint &point, const std::vector<std::string> &lines) {
    QStringList texts;
    for (const std::string &line : lines) {
        texts.append(q(line));
    }
    setText(texts.join('\n'));
    const QScreen *screen = QGuiApplication::screenAt(point);
    // A point between two screens belongs to neither; the primary one serves then.
    const QRect area = (screen ? screen : QGuiApplication::primaryScreen())->geometry();
    resize(sizeHint().boundedTo(area.size() - QSize(Distance, Distance)));
    move(Place(point.x(), width(), area.x(), area.width()), Place(point.y(), height(), area.y(), area.height()));
    show();
}

} // namespace Gui
