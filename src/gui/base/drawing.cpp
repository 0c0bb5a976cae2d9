#include "gui/base/drawing.h"

#include "foundation/app_constants.h"

#include <QPainter>
#include <QString>

namespace Gui {

using App::Colour;

QColor ToQColor(Colour colour) {
    return QColor(static_cast<int>(colour & 0xFF), static_cast<int>(colour >> 8 & 0xFF),
                  static_cast<int>(colour >> 16 & 0xFF));
}

Colour FromQColor(const QColor &colour) {
    return static_cast<Colour>(colour.red() | colour.green() << 8 | colour.blue() << 16);
}

void TextOutRotated(QPainter &painter, int x, int y, const QString &text, int angle) {
    painter.save();
    painter.translate(x, y);
    painter.rotate(-angle);
    painter.drawText(0, painter.fontMetrics().ascent(), text);
    painter.restore();
}

void DrawRotatedEllipse(QPainter &painter, int centreX, int centreY, double a, double b, double azimuth) {
    if (a < 0.001) {
        return;
    }
    painter.save();
    painter.translate(centreX, centreY);
    painter.rotate(azimuth * App::RadToDeg);
    painter.setBrush(Qt::NoBrush);
    painter.drawEllipse(QPointF(0, 0), b, a);
    painter.restore();
}

} // namespace Gui
