#include "gui/base/drawing.h"

#include "foundation/app_constants.h"

#include <cstdint>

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

Colour InterpolateColour(Colour first, Colour second, float t) {
    if (first == 0) {
        first = 1;
    }
    if (second == 0) {
        second = 1;
    }
    if (t <= 0) {
        return first;
    }
    if (t >= 1) {
        return second;
    }
    Colour result = 0;
    for (const int shift : {0, 8, 16}) {
        const auto a = static_cast<double>(first >> shift & 0xFF);
        const auto b = static_cast<double>(second >> shift & 0xFF);
        result |= static_cast<Colour>(a + (b - a) * t + 0.5) << shift;
    }
    return result;
}

Colour ContrastingTextColour(Colour background) {
    return static_cast<std::int32_t>(background) >= 0x7FFFFF ? App::Colours::Black : App::Colours::White;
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
