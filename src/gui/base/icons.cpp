/*
 * Makes icons that draw themselves from SVG text. `Icon` reads the drawing from the program's
 * resources and gives it to an engine, which at each paint puts in the palette's colour for the
 * icon's mode and renders at the size asked for. The engine keeps no colour or bitmap, so a
 * changed palette shows at the next paint.
 */
#include "gui/base/icons.h"

#include "gui/base/text.h"

#include <stdexcept>
#include <string>
#include <utility>

#include <QFile>
#include <QGuiApplication>
#include <QIconEngine>
#include <QPainter>
#include <QPalette>
#include <QPixmap>
#include <QSvgRenderer>

// Outside of any namespace, as Qt wants it. A static library's resources are only linked when somebody asks for them.
static void LoadResources() { Q_INIT_RESOURCE(icons); }

namespace Gui {

namespace {

class PaletteIconEngine : public QIconEngine {
  public:
    explicit PaletteIconEngine(QByteArray svg) : svg_(std::move(svg)) {}

    void paint(QPainter *painter, const QRect &rect, QIcon::Mode mode, QIcon::State) override {
        // The largest centred square, so that a wide or tall rectangle doesn't distort the
        // drawing.
        const int side = qMin(rect.width(), rect.height());
        QRect square(0, 0, side, side);
        square.moveCenter(rect.center());
        // A copy, as the stored text must keep its "black" for the next mode. A drawing without
        // that word keeps its own colours.
        QByteArray svg = svg_;
        svg.replace("black", ColourOf(mode).name().toLatin1());
        QSvgRenderer(svg).render(painter, square);
    }

    QPixmap pixmap(const QSize &size, QIcon::Mode mode, QIcon::State state) override {
        QPixmap pixmap(size);
        // A new pixmap's contents are undefined until filled.
        pixmap.fill(Qt::transparent);
        QPainter painter(&pixmap);
        paint(&painter, QRect(QPoint(0, 0), size), mode, state);
        return pixmap;
    }

    QIconEngine *clone() const override { return new PaletteIconEngine(svg_); }

  private:
    static QColor ColourOf(QIcon::Mode mode) {
        const QPalette palette = QGuiApplication::palette();
        if (mode == QIcon::Disabled) {
            return palette.color(QPalette::Disabled, QPalette::ButtonText);
        }
        return palette.color(QPalette::Active,
                             mode == QIcon::Selected ? QPalette::HighlightedText : QPalette::ButtonText);
    }

    QByteArray svg_;
};

} // namespace

QIcon Icon(std::string_view name) {
    LoadResources();
    QFile file(":/icons/" + q(name) + ".svg");
    if (!file.open(QIODevice::ReadOnly)) {
        throw std::logic_error("there is no icon \"" + std::string(name) + "\"");
    }
    // The `QIcon` takes ownership of the engine.
    return QIcon(new PaletteIconEngine(file.readAll()));
}

} // namespace Gui
