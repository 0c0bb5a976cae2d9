#pragma once

#include "gui/plot/painter_canvas.h"
#include "gui/plot/plot_image_frame.h"

#include <functional>

#include <QPainter>
#include <benchmark/benchmark.h>

// The baseline of a map: clears an image of the frame's size, and draws one polyline for each line.
// `positionsOf` gives the positions of a line, and `gridOf` easting and northing of one of these.
void DrawPlainMap(benchmark::State &state, Gui::TPlotImageFrame &frame, const auto &lines, auto positionsOf,
                  auto gridOf) {
    const Gui::PlotImageSetup &setup = frame.GetSetup();
    const Gui::PixelRect view = setup.GetVisiblePixelRect();
    QImage image = Gui::CreateCanvasImage(frame.width(), frame.height(), frame.devicePixelRatioF());
    QPolygonF points;
    for (auto _ : state) {
        image.fill(Qt::black);
        QPainter painter(&image);
        painter.setPen(QPen(Qt::white, 0));
        for (const auto &line : lines) {
            const auto &positions = std::invoke(positionsOf, line);
            points.resize(std::ssize(positions));
            QPointF *point = points.data();
            for (const auto &position : positions) {
                const auto [x, y] = gridOf(position);
                *point++ = {setup.WorldToPixelX(x) - view.left, setup.WorldToPixelY(y) - view.top};
            }
            painter.drawPolyline(points);
        }
    }
}
