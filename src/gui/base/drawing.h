#pragma once

#include "foundation/app_types.h"

#include <QColor>

class QPainter;
class QString;

/// Small helpers for plots and maps, which hold their colours as settings and project files store them.
namespace Gui {

QColor ToQColor(App::Colour colour);
App::Colour FromQColor(const QColor &colour);

/// Text whose top left corner lies at (x, y), turned around that corner by degrees, counter-clockwise.
void TextOutRotated(QPainter &painter, int x, int y, const QString &text, int angle);
/// The outline of an ellipse: `a` lies along the azimuth, radians clockwise from up, `b` across it.
void DrawRotatedEllipse(QPainter &painter, int centreX, int centreY, double a, double b, double azimuth);

} // namespace Gui
