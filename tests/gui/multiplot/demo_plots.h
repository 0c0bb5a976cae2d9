/*
 * Builds parameter sets that multiplot windows can show without real survey files. Line lays the
 * common ground: one shot list for all plots, the x values, and y values that a callback computes.
 * The other functions call it with their own formula and then add what their case is about, such
 * as point states, limits, nominals or markers. Noise draws from one generator with a fixed seed,
 * so the values repeat from run to run but depend on how many were drawn before.
 */
#pragma once

#include "foundation/text/number_text.h"
#include "gui/multiplot/records.h"

#include <functional>
#include <random>

// Made-up content for multiplot windows.
namespace DemoPlots {

// Shots from 1001 on, ten seconds apart from ten o'clock on.
inline Gui::multiplot_parms_struct Line(const std::string &title, int plots, std::vector<std::string> series,
                                        int points,
                                        const std::function<double(int plot, int series, int point)> &value) {
    Gui::multiplot_parms_struct parms{
        .title = title, .num_plots = plots, .num_series = static_cast<int>(series.size())};
    // num_series is set above, before the names are moved away; afterwards the vector's size could
    // no longer be relied on.
    parms.series_names = std::move(series);
    parms.shared_shot_list = parms.series_checked = parms.bright_palette = parms.show_time = true;
    // The x values count from this offset while the shot list holds full seconds: point 2 has x =
    // 20 and xValue = 36020.
    parms.x_offsets = {36000};
    parms.x_extent = 10.0 * (points - 1);
    parms.shot_lists.resize(1);
    std::vector<double> x;
    for (int point = 0; point < points; ++point) {
        // Point 2 gives 36020 and "10:00:20". The remainder by 24 lets long lines run past
        // midnight: point 5040 is "00:00:00".
        const int seconds = 36000 + 10 * point;
        x.push_back(10.0 * point);
        parms.shot_lists[0].push_back(
            {.pointNumber = 1001 + point,
             .xValue = static_cast<double>(seconds),
             .description = Utils::StrFormat("%02d:%02d:%02d", seconds / 3600 % 24, seconds / 60 % 60, seconds % 60)});
    }
    for (int plot = 0; plot < plots; ++plot) {
        parms.plot_names.push_back("L1001 Node " + std::to_string(plot + 1));
        parms.x_values.push_back(x);
        // Indexed by plot, then series, then point. The reference is good for this round, as the
        // next emplace_back may move the elements.
        auto &all = parms.y_values.emplace_back(parms.num_series, std::vector<double>(points));
        for (int one = 0; one < parms.num_series; ++one) {
            for (int point = 0; point < points; ++point) {
                all[one][point] = value(plot, one, point);
            }
        }
    }
    return parms;
}

// From -1 to 1.
inline double Noise() {
    static std::minstd_rand random;
    // The remainder runs from 0 to 2000, so 500 becomes -0.5.
    return static_cast<double>(random() % 2001) / 1000 - 1;
}

inline Gui::multiplot_parms_struct Nodes(int plots = 5, int points = 2000) {
    auto parms = Line("L1001_final_2024.p190 Vs. L1001_onboard_2024.p111 Nodes", plots,
                      {"Easting", "Northing", "Depth", "Delta Easting", "Delta Northing", "Distance Along",
                       "Distance Across", "Course Made Good", "Speed", "SMA"},
                      points, [](int plot, int series, int point) {
                          // A slow wave with noise of up to 0.2. Point 700 stands out by 6 in the
                          // series after the first two, which gives a spike to look for.
                          const double wave = std::sin(point / 90.0 + plot + series) + Noise() / 5;
                          return series == 0   ? 505281.4 + 30 * wave
                                 : series == 1 ? 6707123.9 + 18.75 * point + wave
                                               : 3 * series + wave + (point == 700 ? 6 : 0);
                      });
    parms.point_status.assign(plots, std::vector(points, Gui::AcceptedPoint));
    for (std::vector<int> &states : parms.point_status) {
        // With 2000 points, 1000 to 1099 lose their accepted state, and then 1050 gets it back: a
        // single point with a gap on both sides.
        std::fill_n(states.begin() + points / 2, points / 20, 0);
        states[points / 2 + points / 40] = Gui::AcceptedPoint;
    }
    return parms;
}

inline Gui::multiplot_parms_struct Receivers(int plots = 6000, int points = 1000) {
    auto parms = Line("L1001 Receiver Depths", plots, {"Depth"}, points, [](int plot, int, int point) {
        // Ranges from 7.3 to 8.7, so some depths fall outside the limits of 7.5 and 8.5 set below.
        return 8 + std::sin(point / 60.0 + plot / 3.0) / 2 + Noise() / 5;
    });
    parms.plot_specs.assign(plots, {{7.5, 8.5}});
    return parms;
}

inline Gui::multiplot_parms_struct Trend() {
    auto parms = Line("P1 Offset Trends", 3, {"Mean", "Min", "Max"}, 4, [](int plot, int series, int) {
        // The noise is at most 1 and the distance 3, so Min stays below Mean and Mean below Max.
        return 150 + plot + (series == 0 ? 0 : series == 1 ? -3 : 3) + Noise();
    });
    parms.x_label = "Sequence:";
    parms.nominals = {150, 151, 152};
    return parms;
}

inline Gui::multiplot_parms_struct Bars() {
    // Repeats 0, 2, 4, 1, 3, so zero bars occur among the others.
    auto parms = Line("Bars", 2, {"Missed shots"}, 30, [](int, int, int point) { return point * 7 % 5; });
    parms.plot_kinds = {Gui::PlotKind::ValueBars, Gui::PlotKind::FlagBars};
    parms.plain_frames = {false, true};
    // The points are 10 apart, so a marker at 45 falls midway between two of them.
    parms.markers.assign(
        2,
        {{45, "Run-in"}, {145, "Turn", Gui::MarkerAlign::Centred}, {245, "Run-out", Gui::MarkerAlign::StartsAtLine}});
    return parms;
}

} // namespace DemoPlots
