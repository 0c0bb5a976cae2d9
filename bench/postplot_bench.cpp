/*
 * Times the post-plot process as it writes shapefiles, KMZ files and drawings for receivers, next
 * to baselines that write similar records directly with the shapefile library or fprintf.
 * ReceiversOf prepares the parameters, the switches in each benchmark choose the formats, and Run
 * makes a new process for each iteration and reports one that fails. The input lines are ready
 * before the timed loop. WholeLine changes a limit of the whole program and is registered last, so
 * that the others have run by then in the usual order.
 */
#include "bench/large_line.h"
#include "tests/tools/postplot/postplot_run.h"

#include <cstdio>
#include <filesystem>

#include <benchmark/benchmark.h>
#include <shapefil.h>
#include <sys/resource.h>

namespace {

// Shared by each benchmark and its baseline, so that both keep to the same number of shots.
constexpr int NodesShots = 300;
constexpr int DrawingShots = 100;

// With all receivers configured.
Domain::PostplotProcessParms ReceiversOf(const std::string &path, const TempFolder &maps) {
    Domain::PostplotProcessParms parms = PostplotParmsOf({path});
    // The other nodes go, so that maps are written for receivers alone.
    std::erase_if(parms.nodes, [](const Domain::P1Node &node) { return !node.IsReceiver(); });
    parms.postplot.OutputFolder = maps.Path();
    return parms;
}

// Only the number of shots differs from the large line. The file lasts as long as the caller's
// folder, which has to outlive the run.
std::string WriteShots(const TempFolder &folder, int shots) {
    Survey::LineParms line = LargeLineParms();
    line.shots = shots;
    Survey::WriteLargeP190(folder.Path("line.p190"), line);
    return folder.Path("line.p190");
}

void Run(benchmark::State &state, const Domain::PostplotProcessParms &parms) {
    for (auto _ : state) {
        // Made within the loop, so its construction and destruction count towards the time.
        Domain::PostplotFileWriterProcess process(parms);
        process.RunToEnd();
        // There is one input file, so anything but one completed file is a failure even if no
        // error was recorded.
        if (process.HasErrors() || process.FilesCompleted() != 1) {
            state.SkipWithError(("no maps: " + process.GetErrorText()).c_str());
        }
    }
}

// A point shapefile and a KMZ file for each receiver.
void Nodes(benchmark::State &state) {
    const TempFolder folder;
    Domain::PostplotProcessParms parms = ReceiversOf(WriteShots(folder, NodesShots), folder);
    parms.postplot.OutputDXF = false;
    Run(state, parms);
}

// As many points into one shapefile, by the library's plain calls.
void PlainShapefile(benchmark::State &state) {
    const TempFolder folder;
    const Survey::LineParms line = LargeLineParms();
    for (auto _ : state) {
        const SHPHandle shapes = SHPCreate(folder.Path("a.shp").c_str(), SHPT_POINTZ);
        const DBFHandle table = DBFCreate(folder.Path("a.dbf").c_str());
        // The order of these calls gives the column numbers used below: Record 0, LineName 1, the
        // three IDs 2 to 4, SP 5, Easting 6, Northing 7, WaterDepth 8, DayofYear 9 and Time 10.
        DBFAddField(table, "Record", FTString, 1, 0);
        DBFAddField(table, "LineName", FTString, 12, 0);
        for (const char *name : {"VesselID", "SourceID", "OtherID"}) {
            DBFAddField(table, name, FTInteger, 2, 0);
        }
        DBFAddField(table, "SP", FTDouble, 11, 3);
        DBFAddField(table, "Easting", FTDouble, 11, 1);
        DBFAddField(table, "Northing", FTDouble, 11, 1);
        DBFAddField(table, "WaterDepth", FTDouble, 6, 1);
        DBFAddField(table, "DayofYear", FTInteger, 3, 0);
        DBFAddField(table, "Time", FTString, 8, 0);
        for (int row = 0; row < NodesShots * line.streamers * line.groups; ++row) {
            const double x = line.grid.easting + row * 0.003, y = line.grid.northing + row * 0.004, z = 7.1;
            // An integer division, so the value rises once all receivers have had a row: with 10
            // streamers of 600 groups, rows 0 to 5999 give 1001 and row 6000 gives 1002.
            const double sp = 1001 + row / (line.streamers * line.groups);
            SHPObject *const shape = SHPCreateObject(SHPT_POINTZ, row, 0, nullptr, nullptr, 1, &x, &y, &z, &sp);
            // An entity number of -1 appends the shape, which keeps shapes and table rows in step.
            SHPWriteObject(shapes, -1, shape);
            // The library allocates each object, and the caller has to free it.
            SHPDestroyObject(shape);
            DBFWriteStringAttribute(table, row, 0, "R");
            DBFWriteStringAttribute(table, row, 1, "L1001P1001");
            for (const int field : {2, 3, 4, 9}) {
                DBFWriteIntegerAttribute(table, row, field, 1);
            }
            int field = 5;
            // Fills columns 5 to 8, so the values must stay in the order of the fields.
            for (const double value : {sp, x, y, z}) {
                DBFWriteDoubleAttribute(table, row, field++, value);
            }
            DBFWriteStringAttribute(table, row, 10, "01:02:03");
        }
        // Closing completes the files and their headers, so it belongs in the timed loop.
        SHPClose(shapes);
        DBFClose(table);
    }
}

// A circle and a label for each position of each receiver.
void Drawing(benchmark::State &state) {
    const TempFolder folder;
    Domain::PostplotProcessParms parms = ReceiversOf(WriteShots(folder, DrawingShots), folder);
    // Leaves the drawing as the output, the counterpart of Nodes.
    parms.postplot.OutputShapeFilePointZ = parms.postplot.OutputKML = false;
    Run(state, parms);
}

// As many circles and texts, with one call for each group.
void PlainDrawing(benchmark::State &state) {
    const TempFolder folder;
    const Survey::LineParms line = LargeLineParms();
    for (auto _ : state) {
        FILE *const file = std::fopen(folder.Path("a.dxf").c_str(), "w");
        // A group of a DXF file is a line with its code and a line with its value; the three
        // helpers differ only in the type of the value.
        const auto text = [=](int code, const char *value) { std::fprintf(file, " %d\r\n%s\r\n", code, value); };
        const auto whole = [=](int code, int value) { std::fprintf(file, " %d\r\n%d\r\n", code, value); };
        const auto real = [=](int code, double value) { std::fprintf(file, " %d\r\n%f\r\n", code, value); };
        for (int point = 0; point < DrawingShots * line.streamers * line.groups; ++point) {
            const double x = line.grid.easting + point * 0.1, y = line.grid.northing + point * 0.1;
            text(0, "CIRCLE");
            text(8, "S01 R00001");
            whole(62, 2);
            // The circle takes the even number and its text the odd one after it, so none is used
            // twice: point 3 gives 6 and 7.
            whole(5, 2 * point);
            real(10, x);
            real(20, y);
            real(30, -7.1);
            real(40, 1);
            real(39, 0);

            text(0, "TEXT");
            text(8, "S01 R00001");
            whole(62, 2);
            whole(73, 1);
            whole(72, 1);
            whole(5, 2 * point + 1);
            real(10, x);
            // The label sits one unit north of the centre of its circle, and codes 11 and 21
            // repeat the place for the aligned text.
            real(20, y + 1);
            real(11, x);
            real(21, y + 1);
            whole(40, 1);
            text(1, "1001");
            real(50, -32);
        }
        std::fclose(file);
    }
}

// Shapefiles of both kinds and a KMZ file for each receiver of the whole line, with 256 open files at most. For its
// peak of memory, run it alone with the baseline, whose work is a tenth of its points.
void WholeLine(benchmark::State &state) {
    const TempFolder maps;
    Domain::PostplotProcessParms parms = ReceiversOf(LargeP190Line(), maps);
    parms.postplot.OutputDXF = false;
    parms.postplot.OutputShapeFilePolylineM = true;
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    // Lowers only the soft limit, and has to come before the run. It stays in force for the
    // program afterwards.
    files.rlim_cur = 256;
    setrlimit(RLIMIT_NOFILE, &files);
    Run(state, parms);

    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    // Linux gives ru_maxrss in kilobytes, so 2097152 becomes 2048. It is the peak since the
    // program started, which is why earlier benchmarks would show in it.
    state.counters["peak_MB"] = static_cast<double>(usage.ru_maxrss) / 1024;
    for (const auto &entry : std::filesystem::directory_iterator(maps.Path())) {
        // A counter starts at zero when first named, and adds up the sizes in units of 1048576
        // bytes: a file of 3145728 bytes adds 3.
        state.counters["disk_MB"] += static_cast<double>(entry.file_size()) / (1 << 20);
    }
}

} // namespace

BENCHMARK(PlainShapefile)->Name("baseline")->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(Nodes)->Name("postplot_nodes")->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(PlainDrawing)->Name("postplot_dxf_baseline")->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(Drawing)->Name("postplot_dxf")->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(WholeLine)->Name("postplot_whole_line")->UseRealTime()->Unit(benchmark::kMillisecond);
