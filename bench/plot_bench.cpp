#include "gui/plot/painter_canvas.h"
#include "gui/plot/plot_image_frame.h"
#include "tests/gui/plot/survey_layer.h"

#include <QApplication>
#include <QMouseEvent>
#include <QPainter>
#include <QToolButton>
#include <benchmark/benchmark.h>

namespace {

constexpr QSize WindowSize(1600, 900);
constexpr QPointF Middle(800, 450);

/// Until what was put off is drawn, and shown.
void Repaint() {
    QApplication::processEvents();
    QApplication::processEvents();
}

void SendMouse(QWidget &widget, QEvent::Type type, QPointF at, Qt::MouseButton button, Qt::MouseButtons held) {
    QMouseEvent event(type, at, widget.mapToGlobal(at), button, held, {});
    QApplication::sendEvent(&widget, &event);
}

void SendWheel(QWidget &widget, QPointF at, int steps) {
    QWheelEvent event(at, widget.mapToGlobal(at), {}, {0, 120 * steps}, {}, {}, Qt::NoScrollPhase, false);
    QApplication::sendEvent(&widget, &event);
}

struct Map {
    SurveyLayer layer;
    Gui::TPlotImageFrame frame{
        nullptr, nullptr, {}, std::make_unique<Gui::DefaultPlotImageMouseHandlerFactory>(), nullptr};

    Map() {
        frame.resize(WindowSize);
        frame.show();
        frame.AddPlotter(&layer)->FitExtentsPass();
        frame.Redraw();
        Repaint();
    }
};

void MapBaseline(benchmark::State &state) {
    Map map;
    const Gui::PlotImageSetup &setup = map.frame.GetSetup();
    const Gui::PixelRect view = setup.GetVisiblePixelRect();
    QImage image = Gui::CreateCanvasImage(WindowSize.width(), WindowSize.height(), map.frame.devicePixelRatioF());
    QPolygonF points;
    for (auto _ : state) {
        image.fill(Qt::black);
        QPainter painter(&image);
        painter.setPen(QPen(Qt::white, 0));
        for (const auto &line : map.layer.lines) {
            points.resize(std::ssize(line));
            QPointF *point = points.data();
            for (const SurveyLayer::Shot &shot : line) {
                *point++ = {setup.WorldToPixelX(shot.x) - view.left, setup.WorldToPixelY(shot.y) - view.top};
            }
            painter.drawPolyline(points);
        }
    }
}

void MapDraw(benchmark::State &state, bool withMarks) {
    Map map;
    map.layer.coloured = map.layer.marked = withMarks;
    for (auto _ : state) {
        map.frame.Redraw();
        Repaint();
    }
}

void MapPan(benchmark::State &state) {
    Map map;
    map.frame.PanButton->click();
    SendMouse(*map.frame.ImageBase, QEvent::MouseButtonPress, Middle, Qt::LeftButton, Qt::LeftButton);
    int step = 0;
    for (auto _ : state) {
        SendMouse(*map.frame.ImageBase, QEvent::MouseMove, Middle + QPointF(++step % 20, 0), {}, Qt::LeftButton);
        Repaint();
    }
}

void MapZoom(benchmark::State &state) {
    Map map;
    Gui::PlotImageSetup &setup = map.frame.GetSetup();
    const App::BoundingBox all = setup.GetExtent();
    const App::Coord2D centre{(all.xMin + all.xMax) / 2, (all.yMin + all.yMax) / 2};
    const double half = (all.yMax - all.yMin) / 60;
    for (auto _ : state) {
        setup.SetExtent(centre.x - half, centre.x + half, centre.y - half, centre.y + half);
        SendWheel(*map.frame.ImageBase, Middle, 1);
        Repaint();
    }
}

void InMilliseconds(benchmark::internal::Benchmark *figure) { figure->UseRealTime()->Unit(benchmark::kMillisecond); }

} // namespace

BENCHMARK(MapBaseline)->Name("baseline")->Apply(InMilliseconds);
BENCHMARK_CAPTURE(MapDraw, lines, false)->Name("map_draw")->Apply(InMilliseconds);
BENCHMARK_CAPTURE(MapDraw, marks, true)->Name("map_marks")->Apply(InMilliseconds);
BENCHMARK(MapPan)->Name("map_pan")->Apply(InMilliseconds);
BENCHMARK(MapZoom)->Name("map_zoom")->Apply(InMilliseconds);
