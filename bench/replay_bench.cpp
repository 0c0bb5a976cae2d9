/*
 * Measures how fast the replay and the streamer shape windows work on one large line, each beside
 * a plainer task registered with "baseline" in its name. Two small structs set up real windows at
 * a fixed picture size; the benchmark functions then drive them through their buttons and the
 * event loop, or hand them frame after frame. What a round must not pay for, such as opening files
 * or building the overlay, happens before the timed loop. The shape benchmarks also report the
 * peak memory of the process, which PeakMegabytes reads and resets in one call.
 */
#include "bench/large_line.h"
#include "bench/read_all_shots.h"
#include "graphics/graphics_file.h"
#include "gui/base/application_data.h"
#include "gui/base/qt_ui_services.h"
#include "gui/base/text.h"
#include "qc/replay/replay_start.h"
#include "qc/replay/replay_stepper.h"
#include "qc_gui/replay/replay_image_form.h"
#include "qc_gui/replay/streamer_shape_form.h"
#include "qc_gui/replay/streamer_shape_image_form.h"

#include <cmath>
#include <fstream>

#include <QApplication>
#include <QLineEdit>
#include <QPainter>
#include <QToolButton>
#include <benchmark/benchmark.h>

namespace {

// The window of the streamer shapes with the large line chosen.
struct ShapeWindow {
    // Members are built from top to bottom and destroyed in reverse, so services and appData are
    // there before the form and outlast it. The form holds a pointer to appData.
    Gui::QtUiServices services;
    App::ApplicationData appData;
    Gui::TStreamerShape form{nullptr, &appData};

    ShapeWindow() {
        form.P1File->insert(q(LargeP190Line()));
        form.ImageForm().ImageBase->setFixedSize(1600, 900);
        form.show();
    }

    // Runs the reading to its end through the same button as a user. The event loop sleeps until
    // something arrives, so waiting takes no processor time from the reading. An enabled PlotBtn
    // is taken as the sign of success.
    void Read(benchmark::State &state) {
        form.RunBtn->click();
        while (form.IsReading()) {
            QApplication::processEvents(QEventLoop::WaitForMoreEvents);
        }
        if (!form.PlotBtn->isEnabled()) {
            state.SkipWithError("the line could not be read");
        }
    }
};

// Of the whole program, since the last call.
double PeakMegabytes() {
    // Skips word by word to the label, after which the next word is the number in kB. Without the
    // file or the label the result stays 0.
    std::ifstream status("/proc/self/status");
    double kilobytes = 0;
    for (std::string word; status >> word && word != "VmHWM:";) {
    }
    status >> kilobytes;
    // Writing 5 here sets the kernel's peak back to the memory in use now, not to zero. What is
    // already held therefore still counts in the next peak.
    std::ofstream("/proc/self/clear_refs") << "5";
    // The kernel's kB are 1024 bytes and the result is in millions of bytes: 250,000 kB give 256
    // MB.
    return kilobytes * 1024 / 1e6;
}

void ShapeBaseline(benchmark::State &state) { ReadAllShots(state, LargeP190Line()); }

void ShapeRead(benchmark::State &state) {
    ShapeWindow window;
    // The result is dropped: the call is for its reset, so that a higher peak from before the loop
    // isn't reported.
    PeakMegabytes();
    for (auto _ : state) {
        window.Read(state);
    }
    state.counters["peak_MB"] = PeakMegabytes();
}

void ShapeDraw(benchmark::State &state) {
    ShapeWindow window;
    // Plotting needs a line that has been read; doing it here keeps the reading out of the figure.
    window.Read(state);
    PeakMegabytes();
    for (auto _ : state) {
        window.form.PlotBtn->click();
        // Events are handled at least once before IsDrawing is asked, so that work the click has
        // queued gets its turn.
        do {
            QApplication::processEvents();
        } while (window.form.ImageForm().IsDrawing());
    }
    state.counters["peak_MB"] = PeakMegabytes();
}

// The image window of a replay of the large line, without the timer and without reading ahead.
struct ReplayWindow {
    // The order counts: position is taken from the stepper in start, and the constructor body
    // needs all three members.
    const Domain::ReplayStart start = Domain::OpenReplayFiles({.files = {LargeP190Line(), ""}});
    std::int64_t position = start.stepper->GetStartPosition();
    Gui::TReplayImageForm form{nullptr, {[] {}, [] {}}};

    ReplayWindow() {
        form.ImageBase->setFixedSize(1600, 900);
        form.show();
        // Lets the window handle its show and resize events before the first frame is drawn.
        QApplication::processEvents();
        form.Begin(start.geodesy, start.waypoints.waypoints, false);
        ShowNextShot();
    }

    // Steps one shot on from the last position. When no frame comes back it goes on from the start
    // position, so a benchmark may ask for more shots than the line has. If there is no frame
    // there either, value() throws.
    void ShowNextShot() {
        auto frame = start.stepper->Move(position, {1}).frame;
        if (!frame) {
            frame = start.stepper->Move(start.stepper->GetStartPosition(), {}).frame;
        }
        // Taken before the next line, which moves the frame away.
        position = frame.value().position;
        form.ShowShot(std::move(*frame), false);
    }
};

// 1,000 rings of 1,000 vertices, half of them filled, so far apart around the line that ten are in the view.
std::shared_ptr<App::GraphicsFile> MakeOverlay(const ReplayWindow &window) {
    // The scale has to be that of a shown shot, so the window must have drawn one; its constructor
    // sees to that.
    const Gui::PictureGeometry geometry = window.form.GetGeometry();
    // A tenth of the view's area in pixels is the share of one ring, its root the side of that
    // square, and the scale turns pixels into grid units. A view of 1600 by 900 would give 144,000
    // square pixels and a side of about 379.
    const double spacing = std::sqrt(geometry.view.Width() * geometry.view.Height() / 10) / geometry.xScale;
    const auto &ends = window.start.waypoints.waypoints;
    const auto file = std::make_shared<App::GraphicsFile>("field.shp", App::Colours::Blue, App::Colours::Blue, true,
                                                          App::BoundingBox(), nullptr);
    file->ShapeReader = std::make_unique<App::Shapefiles::ShapeFileReader>("field.shp");
    for (int shape = 0; shape < 1000; ++shape) {
        // The rings lie in rows of 32 around the middle between the first and last waypoint. Shape
        // 500 gets column 20 - 16 = 4 and row 15 - 16 = -1.
        const double x = (ends.front().easting + ends.back().easting) / 2 + (shape % 32 - 16) * spacing;
        const double y = (ends.front().northing + ends.back().northing) / 2 + (shape / 32 - 16) * spacing;
        auto &ring = (shape % 2 ? file->ShapeReader->Polygons : file->ShapeReader->Polylines).emplace_back();
        ring.parts = {0};
        for (int vertex = 0; vertex < 1000; ++vertex) {
            // Dividing by 999 rather than 1000 brings the last vertex round to the first, which
            // closes the ring.
            const double angle = 2 * App::Pi * vertex / 999;
            // The edge waves 40 times between 0.18 and 0.22 of the spacing, so a ring is at most
            // 0.44 of it wide and can't touch its neighbour.
            const double radius = spacing * (0.2 + 0.02 * std::sin(40 * angle));
            ring.points.push_back({x + radius * std::sin(angle), y + radius * std::cos(angle)});
        }
    }
    file->ShapesChanged();
    return file;
}

// Works out the marks of the receivers beforehand from the frame that the window shows. The loop
// then times nothing but filling an image and drawing small ellipses.
void ReplayBaseline(benchmark::State &state) {
    const ReplayWindow window;
    std::vector<QRect> marks;
    for (const Domain::ReplayPoint &point : window.form.GetData().GetFrame().points[0]) {
        if (point.IsReceiver()) {
            const Gui::PixelPoint at = window.form.GetGeometry().ToPixel(point.grid.x, point.grid.y);
            // A square of 4 pixels around the rounded point: x = 100.6 gives 101, so the mark
            // starts at 99.
            marks.emplace_back(qRound(at.x) - 2, qRound(at.y) - 2, 4, 4);
        }
    }
    QImage image(1600, 900, QImage::Format_RGB32);
    for (auto _ : state) {
        image.fill(Qt::black);
        QPainter painter(&image);
        painter.setPen(Qt::green);
        for (const QRect &mark : marks) {
            painter.drawEllipse(mark);
        }
    }
}

void ReplayFrames(benchmark::State &state, bool withOverlay) {
    ReplayWindow window;
    if (withOverlay) {
        // Comes after the window is built, since the overlay is laid out by the geometry of its
        // first shot.
        window.form.SetOverlays({MakeOverlay(window)}, false);
    }
    for (auto _ : state) {
        window.ShowNextShot();
    }
}

// Wall time, because the processor time of the main thread would leave out waiting and the work of
// other threads.
void InMilliseconds(benchmark::internal::Benchmark *figure) { figure->UseRealTime()->Unit(benchmark::kMillisecond); }

} // namespace

BENCHMARK(ReplayBaseline)->Name("replay_frame_baseline")->Apply(InMilliseconds);
BENCHMARK_CAPTURE(ReplayFrames, , false)->Name("replay_frame")->Apply(InMilliseconds);
// The same function as for replay_frame, registered again so that each figure has a baseline under
// its own name.
BENCHMARK(ReplayBaseline)->Name("replay_overlay_baseline")->Apply(InMilliseconds);
BENCHMARK_CAPTURE(ReplayFrames, , true)->Name("replay_overlay")->Apply(InMilliseconds);
BENCHMARK(ShapeBaseline)->Name("shape_read_baseline")->Apply(InMilliseconds);
BENCHMARK(ShapeRead)->Name("shape_read")->Apply(InMilliseconds);
BENCHMARK(ShapeBaseline)->Name("shape_draw_baseline")->Apply(InMilliseconds);
BENCHMARK(ShapeDraw)->Name("shape_draw")->Apply(InMilliseconds);
