#include "bench/large_line.h"
#include "bench/read_all_shots.h"
#include "gui/base/application_data.h"
#include "gui/base/qt_ui_services.h"
#include "gui/base/text.h"
#include "qc_gui/replay/streamer_shape_form.h"
#include "qc_gui/replay/streamer_shape_image_form.h"

#include <fstream>

#include <QApplication>
#include <QLineEdit>
#include <QToolButton>
#include <benchmark/benchmark.h>

namespace {

// The window of the streamer shapes with the large line chosen.
struct ShapeWindow {
    Gui::QtUiServices services;
    App::ApplicationData appData;
    Gui::TStreamerShape form{nullptr, &appData};

    ShapeWindow() {
        form.P1File->insert(q(LargeP190Line()));
        form.ImageForm().ImageBase->setFixedSize(1600, 900);
        form.show();
    }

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
    std::ifstream status("/proc/self/status");
    double kilobytes = 0;
    for (std::string word; status >> word && word != "VmHWM:";) {
    }
    status >> kilobytes;
    std::ofstream("/proc/self/clear_refs") << "5";
    return kilobytes * 1024 / 1e6;
}

void ShapeBaseline(benchmark::State &state) { ReadAllShots(state, LargeP190Line()); }

void ShapeRead(benchmark::State &state) {
    ShapeWindow window;
    PeakMegabytes();
    for (auto _ : state) {
        window.Read(state);
    }
    state.counters["peak_MB"] = PeakMegabytes();
}

void ShapeDraw(benchmark::State &state) {
    ShapeWindow window;
    window.Read(state);
    PeakMegabytes();
    for (auto _ : state) {
        window.form.PlotBtn->click();
        do {
            QApplication::processEvents();
        } while (window.form.ImageForm().IsDrawing());
    }
    state.counters["peak_MB"] = PeakMegabytes();
}

void InMilliseconds(benchmark::internal::Benchmark *figure) { figure->UseRealTime()->Unit(benchmark::kMillisecond); }

} // namespace

BENCHMARK(ShapeBaseline)->Name("shape_read_baseline")->Apply(InMilliseconds);
BENCHMARK(ShapeRead)->Name("shape_read")->Apply(InMilliseconds);
BENCHMARK(ShapeBaseline)->Name("shape_draw_baseline")->Apply(InMilliseconds);
BENCHMARK(ShapeDraw)->Name("shape_draw")->Apply(InMilliseconds);
