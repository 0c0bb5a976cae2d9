/*
 * Times the conversion of the large P1/90 and P1/11 lines, files included, against PROJ working on
 * points in memory. Both formats go through Convert, which prepares the parameters once and builds
 * a new process in each iteration.
 */
#include "bench/large_line.h"
#include "p1/files/p1_file.h"
#include "tests/tools/convert/conversion.h"

#include <filesystem>

#include <benchmark/benchmark.h>
#include <proj.h>

namespace {

// From WGS 84 to ED50 by seven parameters, reading and writing included.
void Convert(benchmark::State &state, const std::string &path) {
    const Conversions conversions;
    Domain::ConvertCoordsProcessParms parms = conversions.Parms(32631, 23031, 1311);
    parms.Files = {Domain::OpenP1File(path, false)->GetDetails()};
    for (auto _ : state) {
        Domain::ConvertCoordsProcess process(parms);
        process.RunToEnd();
        if (process.HasErrors() || process.FilesCompleted() != 1) {
            state.SkipWithError("nothing was converted");
        }
    }
    // The name of the output comes from CheckConvert, so it need not be repeated here.
    std::filesystem::remove(CheckConvert(parms).outputs.at(0));
}

void ConvertP190(benchmark::State &state) { Convert(state, LargeP190Line()); }
void ConvertP111(benchmark::State &state) { Convert(state, LargeP111Line()); }

// PROJ on one core, merely transforming as many points, a shot at a time.
void Proj(benchmark::State &state) {
    // The Helmert values lead from ED50 to WGS 84, hence the +inv on that step, which turns them
    // round.
    PJ *const chain = proj_create(nullptr, "+proj=pipeline +step +inv +proj=utm +zone=31 +ellps=WGS84 "
                                           "+step +proj=cart +ellps=WGS84 +step +inv +proj=helmert +x=-89.5 +y=-93.8 "
                                           "+z=-123.1 +rz=-0.156 +s=1.2 +convention=position_vector "
                                           "+step +inv +proj=cart +ellps=intl +step +proj=utm +zone=31 +ellps=intl");
    const Survey::LineParms line = LargeLineParms();
    // Holds one shot, 10 * 600 = 6000 points, and is refilled for each shot because PROJ
    // overwrites it with the results.
    std::vector<PJ_COORD> points(static_cast<std::size_t>(line.streamers * line.groups));
    for (auto _ : state) {
        for (int shot = 0; shot < line.shots; ++shot) {
            double along = shot * 18.75;
            for (PJ_COORD &point : points) {
                // Receivers trail behind the shot: the first one of shot 1 lies at 18.75 - 1.25 =
                // 17.5 north and 8.75 east of the grid's origin.
                along -= 1.25;
                point = proj_coord(line.grid.easting + along / 2, line.grid.northing + along, 0, 0);
            }
            proj_trans_array(chain, PJ_FWD, points.size(), points.data());
        }
    }
    proj_destroy(chain);
}

} // namespace

BENCHMARK(Proj)->Name("baseline")->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(ConvertP190)->Name("convert_p190")->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(ConvertP111)->Name("convert_p111")->UseRealTime()->Unit(benchmark::kMillisecond);
