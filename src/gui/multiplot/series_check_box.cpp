/*
 * Splits a check box in two: a press on the tick or colour goes on to Qt and toggles, while one on
 * the name only emits `CaptionPressed`. `hitButton()` draws the border between them.
 */
#include "gui/multiplot/series_check_box.h"

#include "gui/base/drawing.h"
#include "gui/base/text.h"

#include <QMouseEvent>
#include <QPainter>
#include <QStyle>

namespace Gui {

MultiplotSeriesCheckBox::MultiplotSeriesCheckBox(const std::string &caption, int index)
    : QCheckBox(LiteralCaption(caption)), series_index(index) {
    setFocusPolicy(Qt::NoFocus);
    setIconSize({12, 12});
    setToolTip("Tick to draw the series; click its name to make it the active one");
}

void MultiplotSeriesCheckBox::SetColour(App::Colour colour) { setIcon(ColourSwatch(colour)); }

bool MultiplotSeriesCheckBox::hitButton(const QPoint &position) const {
    // Style sizes of 13 and 6 with the icon's 12 make x 30 a hit and 31 part of the name.
    const int boxWidth =
        style()->pixelMetric(QStyle::PM_IndicatorWidth) + style()->pixelMetric(QStyle::PM_CheckBoxLabelSpacing);
    return rect().contains(position) && position.x() < boxWidth + iconSize().width();
}

void MultiplotSeriesCheckBox::mousePressEvent(QMouseEvent *event) {
    if (hitButton(event->pos())) {
        QCheckBox::mousePressEvent(event);
    } else {
        // The base class isn't told, so the tick stays as it is.
        emit CaptionPressed();
    }
}

QIcon ColourSwatch(App::Colour colour) {
    QPixmap square(48, 48);
    square.fill(Qt::darkGray);
    QPainter(&square).fillRect(3, 3, 42, 42, ToQColor(colour));
    return square;
}

// "A&B" becomes "A&&B", which Qt shows as "A&B".
QString LiteralCaption(const std::string &text) { return q(text).replace('&', "&&"); }

} // namespace Gui
