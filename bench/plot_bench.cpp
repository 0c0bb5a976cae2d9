/*
 * Times drawing, panning, zooming and hovering in shown Qt widgets, next to baselines that draw
 * plain polylines into an image. Each benchmark builds its own Map or Multiplot ahead of the timed
 * loop, so that creating the data, the window and its first paint is not measured. In the loop, a
 * redraw, a page change or a synthetic mouse event is followed by Repaint, which brings the
 * painting into the measured time. The widgets need a QApplication to exist before the first
 * benchmark runs.
 */
#include "bench/plain_map.h"
#include "gui/multiplot/multiplot.h"
#include "gui/multiplot/plot_panel.h"
#include "gui/plot/painter_canvas.h"
#include "gui/plot/plot_image_frame.h"
#include "tests/gui/multiplot/demo_plots.h"
#include "tests/gui/plot/survey_layer.h"
#include "tests/support/temp_folder.h"

#include <QApplication>
#include <QMouseEvent>
#include <QPainter>
#include <QToolButton>
#include <benchmark/benchmark.h>

namespace {

constexpr QSize WindowSize(1600, 900);
// The centre of WindowSize, 1600 / 2 by 900 / 2, written out by hand: both have to change
// together.
constexpr QPointF Middle(800, 450);

/// Until what was put off is drawn, and shown.
void Repaint() {
    // What the first pass handles can ask for further work, which is left to the second.
    QApplication::processEvents();
    QApplication::processEvents();
}

// Delivered by sendEvent past the queue, so the handler has run on return. `button` is the one
// that changed and `held` are those down meanwhile: a drag has no button, but holds the left one.
void SendMouse(QWidget &widget, QEvent::Type type, QPointF at, Qt::MouseButton button, Qt::MouseButtons held) {
    QMouseEvent event(type, at, widget.mapToGlobal(at), button, held, {});
    QApplication::sendEvent(&widget, &event);
}

// Qt counts 120 for a notch of the wheel, so steps of -1 give an angle of -120.
void SendWheel(QWidget &widget, QPointF at, int steps, Qt::KeyboardModifiers keys = {}) {
    QWheelEvent event(at, widget.mapToGlobal(at), {}, {0, 120 * steps}, {}, keys, Qt::NoScrollPhase, false);
    QApplication::sendEvent(&widget, &event);
}

struct Map {
    // Declared ahead of the frame, which is handed its address, so that it is destroyed after the
    // frame.
    SurveyLayer layer;
    Gui::TPlotImageFrame frame{
        nullptr, nullptr, {}, std::make_unique<Gui::DefaultPlotImageMouseHandlerFactory>(), nullptr};

    Map() {
        frame.resize(WindowSize);
        frame.show();
        frame.AddPlotter(&layer)->FitExtentsPass();
        frame.Redraw();
        // Gets the first paint over with before any timing starts.
        Repaint();
    }
};

void MapBaseline(benchmark::State &state) {
    Map map;
    DrawPlainMap(state, map.frame, map.layer.lines, std::identity(),
                 [](const auto &shot) { return std::pair(shot.x, shot.y); });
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
        // The button is never released, so each move continues one drag. The offset runs 1, 2, up
        // to 19, then 0 and again 1: the pointer has moved in every iteration, yet stays near the
        // middle.
        SendMouse(*map.frame.ImageBase, QEvent::MouseMove, Middle + QPointF(++step % 20, 0), {}, Qt::LeftButton);
        Repaint();
    }
}

void MapZoom(benchmark::State &state) {
    Map map;
    Gui::PlotImageSetup &setup = map.frame.GetSetup();
    const App::BoundingBox all = setup.GetExtent();
    const App::Coord2D centre{(all.xMin + all.xMax) / 2, (all.yMin + all.yMax) / 2};
    // The view becomes a thirtieth of the full height in both directions: a height of 6000 gives a
    // half of 100, and a view of 200 by 200.
    const double half = (all.yMax - all.yMin) / 60;
    for (auto _ : state) {
        // Set anew each time, or the wheel steps would add up and every iteration would draw a
        // smaller view than the last.
        setup.SetExtent(centre.x - half, centre.x + half, centre.y - half, centre.y + half);
        SendWheel(*map.frame.ImageBase, Middle, 1);
        Repaint();
    }
}

/// Two pages of ten plots.
struct Multiplot {
    static constexpr int Panels = 10;
    // Outlives the window, whose settings file lies in it.
    TempFolder folder;
    TMultiplot window{nullptr};

    Multiplot() {
        auto parms = DemoPlots::Receivers(2 * Panels, 100'000);
        // NumVizPlots has to agree with Panels, as the benchmarks reckon with pages of that size.
        parms.parms_file = folder.Write("multiplt.prm", "[MULTIPLOT]\nNumVizPlots=10\nListShowing=0\n");
        window.SetParms(std::move(parms));
        window.resize(WindowSize);
        window.show();
        Repaint();
    }
};

void MultiplotBaseline(benchmark::State &state) {
    Multiplot plots;
    QImage image = Gui::CreateCanvasImage(WindowSize.width(), WindowSize.height(), plots.window.devicePixelRatioF());
    QPolygonF points;
    for (auto _ : state) {
        image.fill(Qt::black);
        QPainter painter(&image);
        painter.setPen(QPen(Qt::white, 0));
        for (int index = 0; index < Multiplot::Panels; ++index) {
            Gui::PlotPanel &panel = *plots.window.PanelOf(index);
            const Gui::PlotPoints &values = panel.Plot().Points();
            const Gui::PlotTransform transform = panel.Plot().Transform();
            // The transform gives pixels within the panel, so the panel's top is added to stack
            // all ten in one image: 20 in a panel that starts at 180 is drawn at 200.
            const int top = panel.y();
            // Sized before the raw pointer is taken, since the loop below writes exactly Count()
            // points through it.
            points.resize(values.Count());
            QPointF *point = points.data();
            for (int i = 0; i < values.Count(); ++i) {
                const Gui::PixelPoint pixel = transform.WorldToPixel(values.x[i], values.series[0][i]);
                *point++ = {pixel.x, pixel.y + top};
            }
            painter.drawPolyline(points);
        }
    }
}

void MultiplotDraw(benchmark::State &state) {
    Multiplot plots;
    for (auto _ : state) {
        // Goes back and forth between plot 0 and plot 19, which lie on different pages, so that no
        // iteration finds its page already there.
        plots.window.SelectPlot(plots.window.CurrentPlot() == 0 ? 2 * Multiplot::Panels - 1 : 0);
        Repaint();
        // processEvents leaves objects given to deleteLater alone, so they would pile up over the
        // iterations unless sent their event here.
        QApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
}

void MultiplotZoom(benchmark::State &state) {
    Multiplot plots;
    int steps = -1;
    for (auto _ : state) {
        // Turns 1, -1, 1 and so on, so that zooming in is undone by the next iteration and the
        // range does not drift.
        SendWheel(plots.window, Middle, steps = -steps, Qt::ControlModifier);
        Repaint();
    }
}

void MultiplotHover(benchmark::State &state) {
    Multiplot plots;
    int step = 0;
    for (auto _ : state) {
        // Moves a pixel at a time with no button held, from 101 to 1099, then back to 100.
        SendMouse(*plots.window.PanelOf(4), QEvent::MouseMove, QPointF(100 + ++step % 1000, 35), {}, {});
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
// Registered under three names, so that drawing, zooming and hovering each have a baseline beside
// them.
BENCHMARK(MultiplotBaseline)->Name("multiplot_draw_baseline")->Apply(InMilliseconds);
BENCHMARK(MultiplotDraw)->Name("multiplot_draw")->Apply(InMilliseconds);
BENCHMARK(MultiplotBaseline)->Name("multiplot_zoom_baseline")->Apply(InMilliseconds);
BENCHMARK(MultiplotZoom)->Name("multiplot_zoom")->Apply(InMilliseconds);
BENCHMARK(MultiplotBaseline)->Name("multiplot_hover_baseline")->Apply(InMilliseconds);
BENCHMARK(MultiplotHover)->Name("multiplot_hover")->Apply(InMilliseconds);
