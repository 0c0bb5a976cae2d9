/*
 * Times map projections both ways and a datum shift between two grids, each next to PROJ on the
 * same million points. NorthSea makes the points once; each benchmark copies them, or a grid
 * derived from them, at the start of an iteration, because the transformations overwrite their
 * input. Projections and chains are built before the loops, so that only copying and transforming
 * are timed.
 */
#include "epsg/projections/projection.h"
#include "epsg/transformations/custom_concatenated_operation.h"
#include "foundation/app_constants.h"
#include "tests/epsg/transformations/sample_transformations.h"

#include <random>

#include <benchmark/benchmark.h>
#include <proj.h>

// A million points through a map projection or from one datum's grid to another's, and PROJ doing the same.

namespace {

// One projection described twice: by EPSG codes and values for our own code, and as text for PROJ.
// The two must agree, or the times compare different work. For UTM zone 31 the text implies the
// longitude 31 * 6 - 183 = 3, the scale 0.9996 and the easting 500000 that the parameters spell
// out.
struct Case {
    int methodCode;
    std::vector<std::pair<int, double>> parameters;
    const char *projText;
};

const Case Utm31 = {
    9807, {{8801, 0}, {8802, 3}, {8805, 0.9996}, {8806, 500000}, {8807, 0}}, "+proj=utm +zone=31 +ellps=WGS84"};
// The last parameter, 0, has no counterpart in the text, where PROJ's default for y_0 is the same.
const Case NorthSeaLambert = {9802,
                              {{8821, 55}, {8822, 4}, {8823, 52}, {8824, 60}, {8826, 500000}, {8827, 0}},
                              "+proj=lcc +lat_0=55 +lon_0=4 +lat_1=52 +lat_2=60 +x_0=500000 +ellps=WGS84"};

// Two vectors of equal length, in which one index means one point. After a projection they hold
// grid coordinates in spite of their names.
struct Points {
    std::vector<double> latitudes;
    std::vector<double> longitudes;
};

const Points &NorthSea() {
    static const Points points = [] {
        Points result;
        // The fixed seed gives the same points in each run, which keeps times comparable.
        std::mt19937 random(1);
        // The angles are in radians, as PROJ expects them too. The longitudes, 0 to 6 degrees,
        // span just UTM zone 31.
        std::uniform_real_distribution<double> latitude(51 * App::DegToRad, 62 * App::DegToRad);
        std::uniform_real_distribution<double> longitude(0, 6 * App::DegToRad);
        for (int i = 0; i < 1000000; ++i) {
            result.latitudes.push_back(latitude(random));
            result.longitudes.push_back(longitude(random));
        }
        return result;
    }();
    return points;
}

// The CRS is a local that ends with this call, so the projection must not refer to it later. The
// error text is dropped.
std::unique_ptr<Domain::EPSG::Projection> Ours(const Case &method) {
    const Samples::ProjectedCRS crs(Samples::WGS84, method.methodCode, method.parameters);
    std::string errorText;
    return Domain::EPSG::CreateProjection(&crs.crs, errorText);
}

// Each run starts from the same points; copying them is a hundredth of the work.
void Forward(benchmark::State &state, const Case &method) {
    const auto projection = Ours(method);
    // Kept outside the loop, so that later copies can reuse its memory.
    Points points;
    for (auto _ : state) {
        points = NorthSea();
        projection->GeographicToGrid(points.latitudes, points.longitudes);
        benchmark::DoNotOptimize(points.latitudes.data());
    }
}

void Inverse(benchmark::State &state, const Case &method) {
    const auto projection = Ours(method);
    Points grid = NorthSea();
    // Projects once before the timing, so that the inverse starts from grid coordinates that
    // belong to real points.
    projection->GeographicToGrid(grid.latitudes, grid.longitudes);
    Points points;
    for (auto _ : state) {
        points = grid;
        projection->GridToGeographic(points.latitudes, points.longitudes);
        benchmark::DoNotOptimize(points.latitudes.data());
    }
}

// Works in place on two separate arrays, with a stride of one double. The null pointers with
// counts of zero leave out height and time.
void Transform(PJ *projection, PJ_DIRECTION direction, std::vector<double> &x, std::vector<double> &y) {
    proj_trans_generic(projection, direction, x.data(), sizeof(double), x.size(), y.data(), sizeof(double), y.size(),
                       nullptr, 0, 0, nullptr, 0, 0);
}

void ProjForward(benchmark::State &state, const Case &method) {
    PJ *const projection = proj_create(nullptr, method.projText);
    Points points;
    for (auto _ : state) {
        points = NorthSea();
        // A projection made from such a text takes the longitude as x and the latitude as y, so
        // the vectors are passed in that order.
        Transform(projection, PJ_FWD, points.longitudes, points.latitudes);
        benchmark::DoNotOptimize(points.latitudes.data());
    }
    proj_destroy(projection);
}

void ProjInverse(benchmark::State &state, const Case &method) {
    PJ *const projection = proj_create(nullptr, method.projText);
    Points grid = NorthSea();
    Transform(projection, PJ_FWD, grid.longitudes, grid.latitudes);
    Points points;
    for (auto _ : state) {
        points = grid;
        Transform(projection, PJ_INV, points.longitudes, points.latitudes);
        benchmark::DoNotOptimize(points.latitudes.data());
    }
    proj_destroy(projection);
}

// ED50 / UTM zone 31N to WGS 84 / UTM zone 31N by a shift with seven parameters.
constexpr char ProjChain[] = "+proj=pipeline +step +inv +proj=utm +zone=31 +ellps=intl +step +proj=cart +ellps=intl "
                             "+step +proj=helmert +x=-82.981 +y=-99.719 +z=-110.709 +rx=-0.5076 +ry=0.1503 +rz=0.3898 "
                             "+s=-0.3143 +convention=position_vector "
                             "+step +inv +proj=cart +ellps=WGS84 +step +proj=utm +zone=31 +ellps=WGS84";

// The same points in UTM zone 31 on the ellipsoid of ED50, as the common start for Chain and
// ProjChainOfSteps.
Points Ed50Grid() {
    Points grid = NorthSea();
    const Samples::ProjectedCRS crs(Samples::International1924, Utm31.methodCode, Utm31.parameters);
    std::string errorText;
    Domain::EPSG::CreateProjection(&crs.crs, errorText)->GeographicToGrid(grid.latitudes, grid.longitudes);
    return grid;
}

void Chain(benchmark::State &state) {
    Samples::ProjectedCRS ed50(Samples::International1924, Utm31.methodCode, Utm31.parameters);
    Samples::ProjectedCRS wgs84(Samples::WGS84, Utm31.methodCode, Utm31.parameters);
    // The codes are set before the bases are handed to the operation and the chain below.
    ed50.base.code = 4230;
    wgs84.base.code = 4326;
    // These seven values and the method, a position vector transformation, must match the Helmert
    // step in ProjChain.
    Samples::Operation shift(1, 9606, ed50.base, wgs84.base,
                             Samples::SevenParameters(-82.981, -99.719, -110.709, -0.5076, 0.1503, 0.3898, -0.3143));
    // The chain gets pointers to the operation and both CRSs, which are declared before it and so
    // outlive it.
    const Domain::EPSG::CustomConcatenatedOperation chain({&shift}, &ed50.crs, &wgs84.crs, "");
    const Points grid = Ed50Grid();
    Points points;
    for (auto _ : state) {
        points = grid;
        // The result is compared with the number of points, so that a single lost point fails the
        // benchmark.
        if (chain.TransformAll(points.latitudes, points.longitudes) != points.latitudes.size()) {
            state.SkipWithError("points were lost");
        }
    }
}

void ProjChainOfSteps(benchmark::State &state) {
    PJ *const pipeline = proj_create(nullptr, ProjChain);
    const Points grid = Ed50Grid();
    Points points;
    for (auto _ : state) {
        points = grid;
        // The pipeline begins by undoing a UTM projection, so its x is an easting. This relies on
        // Ed50Grid leaving eastings in latitudes; the calls for map projections pass the
        // longitudes first.
        Transform(pipeline, PJ_FWD, points.latitudes, points.longitudes);
        benchmark::DoNotOptimize(points.latitudes.data());
    }
    proj_destroy(pipeline);
}

} // namespace

BENCHMARK_CAPTURE(Forward, utm, Utm31)->Name("utm_forward")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ProjForward, utm, Utm31)->Name("utm_forward_baseline")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Inverse, utm, Utm31)->Name("utm_inverse")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ProjInverse, utm, Utm31)->Name("utm_inverse_baseline")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Forward, lambert, NorthSeaLambert)->Name("lambert_forward")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ProjForward, lambert, NorthSeaLambert)
    ->Name("lambert_forward_baseline")
    ->Unit(benchmark::kMillisecond);
BENCHMARK(Chain)->Name("chain")->Unit(benchmark::kMillisecond);
BENCHMARK(ProjChainOfSteps)->Name("chain_baseline")->Unit(benchmark::kMillisecond);
