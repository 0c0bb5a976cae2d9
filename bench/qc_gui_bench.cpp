/*
 * Times what the QC windows do with stored results: loading and drawing a map, preparing the plot
 * of one receiver, and comparing two lines. The baselines run bare queries, draw plain polylines
 * or just read the lines. Tracks and DepthLine fill result folders with made-up values, and Stored
 * builds each of them once for all benchmarks that use it. Every benchmark checking its result
 * does so within the loop, so that a failed load or run is not taken for a fast one.
 */
#include "bench/large_line.h"
#include "bench/plain_map.h"
#include "bench/read_all_shots.h"
#include "foundation/sqlite/sqlite.h"
#include "gui/plot/painter_canvas.h"
#include "gui/plot/plot_image_frame.h"
#include "p1/files/p1_file.h"
#include "qc/compare/qc_compare_process.h"
#include "qc/store/db/qc_process_db.h"
#include "qc/view/map_data.h"
#include "qc/view/plot_data.h"
#include "qc_gui/map/map_plotter.h"
#include "qc_gui/results/multiplot_content.h"
#include "tests/qc/view/stored_results.h"

#include <numeric>

#include <QApplication>
#include <QPainter>
#include <benchmark/benchmark.h>

namespace {

constexpr int MapLines = 250;
constexpr int MapShots = 4000;
constexpr int Receivers = 6000;
constexpr int PlotShots = 500;
// An index from 0, which has to stay below Receivers.
constexpr int PlottedReceiver = 3210;
constexpr QSize WindowSize(1600, 900);

struct Tracks : StoredResults {
    Tracks() {
        for (int line = 0; line < MapLines; ++line) {
            // Each line lies 500 further along than the one before, so the last of the 250 is at
            // 124500. Together they hold a million shots.
            AddTrack(AddLine("L" + std::to_string(1000 + line), line), 500.0 * line, MapShots);
        }
    }
};

struct DepthLine : StoredResults {
    // Initialised after the base class and before the constructor's body, which needs the line to
    // add its depths.
    const Domain::P1FileDetails line = AddLine("L1", 1);
    DepthLine() {
        // Values cycle through 8.0 to 8.8, shifted by one from plot to plot: plot 3210 and shot 4
        // give 3214 % 9 = 1, and so 8.1. The receivers are split evenly over 10 streamers.
        AddDepths(line, 10, Receivers / 10, PlotShots, [](int plot, int shot) { return 8 + (plot + shot) % 9 / 10.0; });
    }
};

// One instance for each type, built on the first call and shared until the program ends, so users
// may only read it. It is asked for ahead of the timed loops, which keeps the slow filling out of
// the figures.
template <class Data> const Data &Stored() {
    static const Data data;
    return data;
}

void SelectAll(const std::string &path, std::initializer_list<std::string> queries) {
    // Opened on each call, so the baselines pay for opening the database too.
    DB::SQLite database(path, DB::OpenMode::ReadOnly);
    for (const std::string &sql : queries) {
        std::vector<double> values;
        auto row = database.Query(sql);
        // The query already stands on its first row, so that is read before Next is called. Each
        // query therefore has to find at least one row.
        do {
            for (int column = 0; column < row.value().ColumnCount(); ++column) {
                // Text columns are fetched as numbers as well: the point is to touch every value,
                // not to use it.
                values.push_back(row->GetDouble(column));
            }
        } while (row->Next());
        // Keeps the compiler from dropping the reading, as nobody looks at the values.
        benchmark::DoNotOptimize(values);
    }
}

Gui::QCMapData LoadMap(const std::string &folder) {
    Gui::QCMapData data;
    data.SetContent(Gui::LoadPlotData(folder));
    // Needs the content set above, whose lines and first attribute say what to load. The baseline
    // picks the attribute with the lowest id.
    data.SetAttributeValues(Gui::LoadAttributeValues(folder, data.Content().lines, data.Content().attributes.at(0).id));
    return data;
}

void MapLoadBaseline(benchmark::State &state) {
    const std::string path = Stored<Tracks>().store.LineAttributesDBPath();
    for (auto _ : state) {
        SelectAll(path, {"select id, p1_file_id, idx, sp from shot", "select id, shot_id, E, N from node_pos",
                         "select node_pos_id, val from attribute_val where attr_id = (select min(id) from attribute)"});
    }
}

void MapLoad(benchmark::State &state) {
    const std::string folder = Stored<Tracks>().folder.Path();
    for (auto _ : state) {
        // Looks at the last line, number 249, which has to have all of its 4000 values.
        if (LoadMap(folder).AttributeValues().at(MapLines - 1).values.size() != MapShots) {
            state.SkipWithError("the map could not be read");
        }
    }
}

struct Map {
    // The order matters: the layer is built on the data and the frame is handed the layer, so they
    // are destroyed the other way round.
    Gui::QCMapData data = LoadMap(Stored<Tracks>().folder.Path());
    Gui::QCMapPlotter layer{data};
    Gui::TPlotImageFrame frame{nullptr, nullptr, {}, nullptr, nullptr};

    Map() {
        std::vector<int> rows(MapLines);
        // Selects rows 0 to 249, which is every line, so that the map draws as many positions as
        // its baseline.
        std::iota(rows.begin(), rows.end(), 0);
        data.SetSelectedLines(rows);
        data.settings.MapPlotLineAttributes = data.settings.MapShowSP = true;
        frame.resize(WindowSize);
        frame.show();
        // Lets the window settle at its size before the extents are fitted to it.
        QApplication::processEvents();
        frame.AddPlotter(&layer)->FitExtentsPass();
        frame.Redraw();
    }
};

void MapDrawBaseline(benchmark::State &state) {
    Map map;
    DrawPlainMap(state, map.frame, map.data.Content().nodePositions, &Gui::NodePositionsForLine::positions,
                 [](const auto &position) { return std::pair(position.E, position.N); });
}

void MapDraw(benchmark::State &state) {
    Map map;
    for (auto _ : state) {
        // No events are processed here, so the figure covers what Redraw does before it returns.
        map.frame.Redraw();
    }
}

void PlotOneBaseline(benchmark::State &state) {
    const DepthLine &stored = Stored<DepthLine>();
    const std::string path = stored.store.ProcessDBPath(stored.line, Domain::QCType::ReceiverDepth);
    std::string keys;
    for (int series = 0; series < 3; ++series) {
        // Joins the keys of the three series with commas for the SQL list, with none before the
        // first.
        keys += (series > 0 ? "," : "") + std::to_string(DB::QCProcessDB::SeriesKey(PlottedReceiver, series));
    }
    for (auto _ : state) {
        SelectAll(path, {"select idx, name from plot", "select idx, sp, day, time from shot",
                         "select shot_idx from plot_shot where plot_idx = " + std::to_string(PlottedReceiver),
                         "select point_idx, val from series_data where plot_series_hash in (" + keys + ")"});
    }
}

void PlotOne(benchmark::State &state) {
    const DepthLine &stored = Stored<DepthLine>();
    for (auto _ : state) {
        Domain::QCPlotSelection selection{stored.folder.Path(), stored.line, Domain::QCType::ReceiverDepth};
        // One flag for each stored receiver, of which only one is then set. Reading the list is
        // part of the measured work.
        selection.plots.resize(
            Domain::ReadReceiverList(selection.databaseFolder, stored.line, selection.type).receivers.size());
        selection.plots.at(PlottedReceiver) = true;
        // A single count of 500 is expected, which proves both that one plot was made and that it
        // has all its shots.
        if (Gui::MakeMultiplotContent(Domain::ReadLinePlots(selection).data, "").parms.point_counts !=
            std::vector{PlotShots}) {
            state.SkipWithError("the plot could not be read");
        }
    }
}

const std::string &SecondLargeLine() {
    static const TempFolder folder;
    static const std::string path = [] {
        Survey::LineParms line = LargeLineParms();
        // Another seed, so that the line to compare with has the same shape but is generated
        // separately.
        line.seed = 2;
        Survey::WriteLargeP190(folder.Path("again.p190"), line);
        return folder.Path("again.p190");
    }();
    return path;
}

void CompareBaseline(benchmark::State &state) {
    const std::string paths[] = {LargeP190Line(), SecondLargeLine()};
    for (auto _ : state) {
        for (const std::string &path : paths) {
            ReadAllShotsOnce(state, path);
        }
    }
}

void Compare(benchmark::State &state) {
    using Domain::NodeType;
    Domain::QCCompareProcessParms parms;
    parms.files1 = {Domain::OpenP1File(LargeP190Line(), true)->GetDetails()};
    parms.files2 = {Domain::OpenP1File(SecondLargeLine(), true)->GetDetails()};
    for (const Domain::P1Node &node : Domain::OpenP1Reader({}, LargeP190Line())->GetNodes()) {
        // Other nodes get 0 and are taken by their type alone; of each streamer only the first and
        // the last receiver are compared.
        const int receiver = node.IsReceiver() ? node.GetReceiverNumber() : 0;
        if (node.Is(NodeType::Vessel) || node.Is(NodeType::Source) || node.Is(NodeType::FiringSource) ||
            receiver == 1 || receiver == LargeLineParms().groups) {
            const Domain::ConfigNode configured(node);
            // Each node is paired with itself, so the same node is compared across the two files.
            parms.pairs.mappings.emplace_back(configured, configured);
        }
    }
    for (auto _ : state) {
        const TempFolder folder;
        parms.databaseFolder = parms.outputFolder = folder.Path();
        parms.qcParmsDbPath = folder.Path("qc_parms.db");
        Domain::QCCompareProcess run(parms, {});
        run.RunToEnd();
        // One file on either side makes one stored pair, however many node pairs are configured.
        if (run.HasErrors() || run.StoredPairCount() != 1) {
            state.SkipWithError(("the run has failed: " + run.GetErrorText()).c_str());
        }
    }
}

void InMilliseconds(benchmark::internal::Benchmark *figure) { figure->UseRealTime()->Unit(benchmark::kMillisecond); }

} // namespace

BENCHMARK(MapLoadBaseline)->Name("qc_map_load_baseline")->Apply(InMilliseconds);
BENCHMARK(MapLoad)->Name("qc_map_load")->Apply(InMilliseconds);
BENCHMARK(MapDrawBaseline)->Name("qc_map_draw_baseline")->Apply(InMilliseconds);
BENCHMARK(MapDraw)->Name("qc_map_draw")->Apply(InMilliseconds);
BENCHMARK(PlotOneBaseline)->Name("qc_plot_one_baseline")->Apply(InMilliseconds);
BENCHMARK(PlotOne)->Name("qc_plot_one")->Apply(InMilliseconds);
BENCHMARK(CompareBaseline)->Name("qc_compare_baseline")->Apply(InMilliseconds);
BENCHMARK(Compare)->Name("qc_compare")->Apply(InMilliseconds);
