/*
 * Checks SinglePlot and its derived series by feeding in small tables of numbers and comparing
 * values, ranges, labels and figures with results worked out by hand. The Plots fixture builds
 * MultiplotData with one series per plot and puts the plot at index 0 on a known area. Tests
 * change data, options or ranges and then go through Prepared, Drawn or Shown, which run Prepare
 * first so that the change is taken in before results are read. Figures go to a RecordingCanvas
 * and are picked by kind and pen colour. Where x spans 100 and y spans 60, one unit is one pixel.
 */
#include "gui/multiplot/plot_attributes.h"
#include "gui/multiplot/single_plot.h"
#include "tests/support/recording_canvas.h"

#include <limits>

#include <gtest/gtest.h>

using namespace Gui;

namespace {

using Numbers = std::vector<double>;
using Texts = std::vector<std::string>;
using Pixels = std::vector<PixelPoint>;
using Kind = RecordingCanvas::Kind;
// Stands for a missing value, both in the input and in the expected results.
constexpr double Null = App::NullValue;

// One plot's input. In the cases below states 3 and 4 count as accepted while 1 and 2 do not, and
// an empty list of states leaves the points accepted.
struct Series {
    Numbers x;
    Numbers y;
    std::vector<int> states;
};

// Plots of one series without shots. The first has an area of 100 by 60 pixels, from (15, 20) to (115, 80).
struct Plots {
    // The plot works on this object, so it is filled before the plot is made, and later edits such
    // as a new overlay list show up after the next Prepare.
    MultiplotData data;
    PlotOptions options;
    std::unique_ptr<SinglePlot> plot;

    // The counts and the per-plot lists have to agree, so they are derived from the number of
    // series given. Other settings come in through parms and are kept.
    explicit Plots(const std::vector<Series> &all, multiplot_parms_struct parms = {}) {
        parms.num_plots = static_cast<int>(all.size());
        parms.num_series = 1;
        parms.shot_lists.resize(all.size());
        for (const Series &series : all) {
            parms.x_values.push_back(series.x);
            parms.y_values.push_back({series.y});
            parms.point_status.push_back(series.states);
        }
        data = MultiplotData(std::move(parms));
        PlotAttributesManager(data).Load("");
        options.plotNames = false;
        plot = std::make_unique<SinglePlot>(data, 0);
        plot->PlaceOnScreen(135, 98, true);
    }
    // Replaces the range found from the values by fixed limits. Equal limits are still widened: 5
    // and 5 give 4 to 6.
    void Scale(float min, float max) { data.plots[0].attributes.scale = {2, min, max}; }
    // Prepares anew on each call, because tests alter options, data and ranges between two reads.
    SinglePlot &Prepared() {
        plot->Prepare(options);
        return *plot;
    }
    RecordingCanvas Drawn() {
        RecordingCanvas canvas;
        Prepared().Draw(canvas, plot->Panel());
        return canvas;
    }
    // `Null` where nothing is shown.
    Numbers Shown() {
        const PlotPoints &points = Prepared().Points();
        Numbers values;
        for (int i = 0; i < points.Count(); ++i) {
            // A rejected point and a missing value both come out as Null, so a test that must tell
            // them apart has to look at the states.
            values.push_back(points.states[i] >= AcceptedPoint ? points.series[0][i] : Null);
        }
        return values;
    }
};

// Keeps the order of drawing, which the expected lists rely on.
std::vector<Pixels> PointsOf(const RecordingCanvas &canvas, Kind kind, App::Colour colour) {
    std::vector<Pixels> found;
    for (const auto &figure : canvas.Of(kind)) {
        if (figure.state.penColour == colour) {
            found.push_back(figure.points);
        }
    }
    return found;
}

const App::Colour SeriesColour = MultiplotPalette().series[0];

// Rates divide by the step in x: (6 - 2) / (2 - 1) = 4, and a step of zero gives 0. Accelerations
// are rates of rates: 1, 3, 5 give 2, 2. A Null, NaN or rejected point blanks itself and the
// results that need it as neighbour. The polynomial view leaves three points unchanged. With 900
// rejected, the values 1, 3, 1, 3 are fitted by their mean 2, which leaves -1, 1, -1, 1. Six
// points at one x allow no fit and come out as Null.
TEST(DerivedSeries, FollowFromNeighboursAndLeaveGapsOpen) {
    const double nan = std::numeric_limits<double>::quiet_NaN();
    const struct {
        DerivedFlags view;
        Series series;
        Numbers shown;
    } cases[] = {
        {{.roc = true}, {{0, 1, 2}, {0, 2, 6}}, {Null, 2, 4}},
        {{.roc = true}, {{0, 0, 2}, {0, 2, 6}}, {Null, 0, 2}},
        {{.acc = true}, {{0, 1, 2, 3}, {0, 1, 4, 9}}, {Null, Null, 2, 2}},
        {{.acc = true}, {{0, 1, 2, 3, 4}, {0, Null, 4, 9, 16}}, {Null, Null, Null, Null, 2}},
        {{.delta = true}, {{0, 1, 2}, {5, 7, 4}}, {Null, 2, -3}},
        {{.delta = true}, {{0, 1, 2, 3}, {5, nan, 4, 6}}, {Null, Null, Null, 2}},
        {{.delta = true}, {{0, 1, 2, 3}, {5, 7, 4, 6}, {3, 2, 3, 4}}, {Null, Null, Null, 2}},
        {{.poly_delta = true}, {{0, 1, 2}, {5, 7, 4}}, {5, 7, 4}},
        {{.poly_delta = true}, {{0, 1, 2, 3, 4}, {1, 3, 1, 3, 900}, {3, 3, 3, 3, 1}}, {-1, 1, -1, 1, Null}},
        {{.poly_delta = true}, {{1, 1, 1, 1, 1, 1}, {1, 2, 3, 4, 5, 6}}, Numbers(6, Null)},
    };
    for (const auto &each : cases) {
        Plots plots({each.series});
        plots.options.derived = each.view;
        EXPECT_EQ(plots.Shown(), each.shown) << each.view.Name();
        // Switching the view off must bring the original values back, so deriving may not
        // overwrite the data.
        plots.options.derived = {};
        EXPECT_EQ(plots.Shown().front(), each.series.y.front());
    }
}

// The first point has no neighbour before it and gets 0. The last one is accepted with 4, but its
// neighbour is rejected with 2, so the difference is rejected too. The 5 of the third point
// becomes 4.
TEST(DerivedSeries, KeepMarksButNotAcrossRejectedPoints) {
    const Plots plots({{{0, 1, 2, 3, 4}, Numbers(5), {3, 4, 5, 2, 4}}});
    EXPECT_EQ(ComputeDelta(plots.data.Points(0)).states, (std::vector{0, 4, 4, 2, 2}));
}

// The partner is interpolated at the plot's own x and subtracted. In the first case the partner is
// x - 5, so x = 0 gives 1 - (-5) = 6: before the partner's first point its line is extended. Past
// its last accepted point the result is Null instead, as at x = 30 in the second case. A Null
// inside the partner blanks the span between its neighbours, here x = 1 to 3.
TEST(DerivedSeries, ComparisonEndsWithThePartner) {
    const struct {
        Series own, partner;
        Numbers shown;
    } cases[] = {
        {{{0, 10, 20}, {1, 1, 1}}, {{5, 15, 25}, {0, 10, 20}}, {6, -4, -14}},
        {{{0, 10, 20, 30}, {1, 1, 1, 1}}, {{0, 10, 20}, {0, 10, 20}}, {1, -9, -19, Null}},
        {{{0, 1, 2, 3, 5}, {7, 9, 11, 13, 17}}, {{0, 4}, {7, 15}}, {0, 0, 0, 0, Null}},
        {{{0, 1, 2, 3, 4}, {1, 1, 1, 1, 1}}, {{0, 2, 4}, {0, Null, 0}}, {1, Null, Null, Null, 1}},
        {{{0, 1, 2, 3}, {1, 1, 1, 1}}, {{0, 2, 4}, {0, 0, 0}, {3, 3, 2}}, {1, 1, 1, Null}},
    };
    for (const auto &each : cases) {
        Plots plots({each.own, each.partner});
        // Names the partner by its index in the data, here the second plot.
        plots.data.comparison_partners[0] = 1;
        EXPECT_EQ(plots.Shown(), each.shown);
    }
}

// The values follow a polynomial of degree 24, so a fit of order 25 must leave practically
// nothing. The x values run from 20000 to 44000, whose high powers would swamp the precision of a
// double if the fit used them unscaled.
TEST(DerivedSeries, TheHighestOrderFitsItsPolynomialAlsoWithHalfTheValuesMissing) {
    // Nothing missing, each second value missing, and the whole second half missing. The last
    // leaves the fit with points on one side of t = 0 only.
    const std::function<bool(int)> missing[] = {[](int) { return false; }, [](int i) { return i % 2 == 1; },
                                                [](int i) { return i > 300; }};
    for (const auto &isMissing : missing) {
        Series series;
        for (int i = 0; i <= 600; ++i) {
            const double t = i / 300.0 - 1;
            series.x.push_back(20000 + 40 * i);
            series.y.push_back(isMissing(i) ? Null : std::pow(t, 24) - std::pow(t, 7) + t); // a range of over 1
        }
        Plots plots({series});
        plots.options = {.derived = {.poly_delta = true}, .polyOrder = 25};
        const Numbers shown = plots.Shown();
        for (int i = 0; i <= 600; ++i) {
            // Missing values must stay Null and not be filled in from the fit.
            ASSERT_NEAR(shown[i], isMissing(i) ? Null : 0, 1e-6) << i;
        }
    }
}

// Equal values would give a range without height, so it is widened: 200 by a hundredth to 198 and
// 202, zeros to -1 and 1. The same happens without values. Otherwise the range is the exact
// minimum and maximum. ValueText formats the same number 1 in each case, so the texts differ just
// in their decimals.
TEST(SinglePlot, RangeAndDecimalsFollowTheValues) {
    const struct {
        Numbers y;
        double min, max;
        const char *text;
    } cases[] = {{{0, 0, 0}, -1, 1, "1.0000"},         {{200, 200, 200}, 198, 202, "1.0"},
                 {{3, 120, Null}, 3, 120, "1.0"},      {{0, 0.05, 0}, 0, 0.05, "1.000000"},
                 {{0, 0.95, 0}, 0, 0.95, "1.000"},     {{-30, 0, 0}, -30, 0, "1.00"},
                 {{Null, Null, Null}, -1, 1, "1.0000"}};
    for (const auto &each : cases) {
        Plots plots({{{}, each.y}});
        const SinglePlot &plot = plots.Prepared();
        EXPECT_EQ(plot.Transform().y, (AxisRange{each.min, each.max}));
        EXPECT_EQ(plot.ValueText(1), each.text) << each.max;
        // The flag tells whether there are values to calculate from. Only the last case starts
        // with Null, and it holds nothing else.
        EXPECT_EQ(plot.Statistics(0).flag, each.y[0] != Null);
    }
    Plots fixed({{{}, {1, 2, 3}}});
    fixed.Scale(5, 5);
    EXPECT_EQ(fixed.Prepared().Transform().y, (AxisRange{4, 6}));
}

// In view from 1 to 4 lie 2, 4, 77 and 6, and 77 is rejected. The mean is 4 and the deviation
// divides by the count: sqrt((4 + 0 + 4) / 3). The values of 100 outside the view do not stretch
// the range.
TEST(SinglePlot, StatisticsAndFitFollowTheAcceptedPointsInViewAndTheOverlays) {
    Plots plots({{{0, 1, 2, 3, 4, 5}, {100, 2, 4, 77, 6, 100}, {3, 3, 4, 2, 3, 3}}, {{0, 2, 3, 6}, {-50, 1, 3, -50}}});
    // The empty second range leaves y to follow the values in view.
    plots.Prepared().SetRanges({{1, 4, true}, {}});
    const App::SeriesStatValues stats = plots.Prepared().Statistics(0);
    EXPECT_DOUBLE_EQ(stats.mean, 4);
    EXPECT_DOUBLE_EQ(stats.stdDev, std::sqrt(8.0 / 3));
    EXPECT_EQ(plots.plot->Transform().y, (AxisRange{2, 6}));
    plots.data.overlay_lists[0] = {1};
    // The overlay adds 1 and 3, which lowers the minimum to 1. Its -50 values lie outside the x
    // view and do not count.
    EXPECT_EQ(plots.Prepared().Transform().y, (AxisRange{1, 6}));
}

// At x = 5 the points at 0 and 10 are equally near, and the one with the higher index wins in both
// plots. The Null among the unsorted x values is not chosen.
TEST(SinglePlot, FindsTheNearestPointWhetherOrNotXRises) {
    Plots rising({{{0, 10, 20}, Numbers(3)}});
    Plots mixed({{{20, Null, 0, 10}, Numbers(4)}});
    for (const auto &[x, inRising, inMixed] : {std::tuple{-3.0, 0, 2}, {5.0, 1, 3}, {14.0, 1, 3}, {99.0, 2, 0}}) {
        EXPECT_EQ(rising.plot->NearestIndex(x), inRising);
        EXPECT_EQ(mixed.plot->NearestIndex(x), inMixed);
    }
}

TEST(SinglePlot, AxisButtonsStayInsideTheData) {
    const struct {
        AxisRange before;
        AxisAction action;
        AxisRange after;
    } cases[] = {{{0, 8, true}, AxisAction::ZoomInX, {0, 8, true}},
                 {{0, 80, true}, AxisAction::ZoomInX, {10, 70, true}},
                 {{10, 70, true}, AxisAction::ZoomOutX, {0, 75, false}},
                 {{0.5, 50.5, true}, AxisAction::PanLeft, {0, 50, true}},
                 {{25, 75, true}, AxisAction::PanRight, {25, 75, true}}};
    for (const auto &each : cases) {
        Plots plots({{{0, 30, 75}, {1, 2, 3}}});
        plots.Prepared().SetRanges({each.before, {}});
        plots.Prepared().ZoomOrPan(each.action);
        EXPECT_EQ(plots.Prepared().Transform().x, each.after);
    }
}

// Pixel (40, 35) is a quarter along x, thus 25, and 45 of 60 pixels up, thus 6707045. Both must
// stay there while zooming.
TEST(SinglePlot, TheWheelKeepsThePointUnderItAndEndsBeforeNumbersDo) {
    Plots plots({{{0, 50, 100}, {6707000, 6707060, 6707030}}});
    for (int step = 0; step < 500; ++step) {
        plots.Prepared().WheelZoom(AxisAction::ZoomIn, {40, 35});
    }
    const PlotTransform &transform = plots.Prepared().Transform();
    EXPECT_NEAR(transform.PixelToWorldX(40), 25, 1e-6);
    EXPECT_NEAR(transform.PixelToWorldY(35), 6707045, 1e-6);
    // The span gets very small, yet zooming has to stop while neighbouring labels still differ.
    // Near 6.7 million, doubles are about 1e-9 apart.
    EXPECT_LT(transform.y.Span(), 1e-5);
    const Texts labels = plots.plot->ValueLabels();
    EXPECT_NE(labels[0], labels[1]);
    EXPECT_EQ(plots.plot->ValueText(6707045), "6707045.0");
    for (int step = 0; step < 5000; ++step) {
        plots.Prepared().WheelZoom(AxisAction::ZoomOutY, {40, 35});
    }
    // Without a limit, thousands of enlargements would overflow to infinity.
    EXPECT_TRUE(std::isfinite(plots.Prepared().Transform().y.Span()));
}

// The rejected point at 20 and the Null at 40 split the line into runs, and the accepted point at
// 30 between them remains as a run of one point. The last point, with state 4, is not part of a
// run in the series' colour.
TEST(SinglePlot, DrawsAxesRunsAndLonePoints) {
    Plots plots({{{0, 10, 20, 30, 40, 50, 60, 100}, {0, 60, 9, 30, Null, 10, 20, 9}, {3, 3, 2, 3, 3, 3, 3, 4}}},
                {.x_offsets = {500}});
    plots.options.gridLines = false;
    RecordingCanvas canvas = plots.Drawn();
    EXPECT_EQ(PointsOf(canvas, Kind::Polyline, SeriesColour),
              (std::vector<Pixels>{{{15, 80}, {25, 20}}, {{45, 50}}, {{65, 70}, {75, 60}}}));
    // Without grid lines the middle positions get ticks of 5 pixels, while both ends keep full
    // lines that frame the area.
    EXPECT_EQ(PointsOf(canvas, Kind::Line, PlotColours::Grey), (std::vector<Pixels>{{{15, 80}, {15, 20}},
                                                                                    {{65, 80}, {65, 75}},
                                                                                    {{115, 80}, {115, 20}},
                                                                                    {{15, 80}, {115, 80}},
                                                                                    {{15, 50}, {20, 50}},
                                                                                    {{15, 20}, {115, 20}}}));
    EXPECT_EQ(canvas.Texts(), (Texts{"0", "50", "100"}));
    // The offset of 500 is added to the x labels only when x is a time.
    plots.options.xIsTime = true;
    EXPECT_EQ(plots.Drawn().Texts(), (Texts{"500", "550", "600"}));

    canvas = {};
    plots.plot->DrawValueLabels(canvas, 0, 60, 0);
    EXPECT_EQ(canvas.Texts(), (Texts{"0.00", "30.00", "60.00"}));
    EXPECT_EQ(canvas.figures[1].points[0], (PixelPoint{27, 44}));
}

// With an overlay the plot's own line turns red. The overlay is drawn at its own x values, so its
// three points end at pixel 35 and are not spread over the four of the plot.
TEST(SinglePlot, OverlaysHaveTheirOwnColoursAndPoints) {
    Plots plots({{{0, 50, 60, 100}, {0, 0, 0, 0}}, {{0, 10, 20}, {60, 60, 60}}});
    plots.data.overlay_lists[0] = {1};
    plots.Scale(0, 60);
    const RecordingCanvas canvas = plots.Drawn();
    EXPECT_EQ(PointsOf(canvas, Kind::Polyline, App::Colours::Red).at(0).size(), 4u);
    EXPECT_EQ(PointsOf(canvas, Kind::Polyline, PlotColours::Lime),
              (std::vector<Pixels>{{{15, 20}, {25, 20}, {35, 20}}}));
}

// Values from -30 to 30 put y at 50 - value. The nominal 10 and its mirror image -10 land at 40
// and 60, the limit -20 at 70. The limit 99 is outside the range and gets neither line nor label,
// nor does it widen the range.
TEST(SinglePlot, DrawsMarkersNominalsAndSpecifications) {
    Plots plots({{{0, 50, 100}, {-30, 0, 30}}}, {.markers = {{{50, "ab"}, {70, "cd", MarkerAlign::Centred}}},
                                                 .nominals = {10},
                                                 .mirror_nominal = true,
                                                 .plot_specs = {{{-20, 99}}}});
    plots.options.nominal = true;
    const RecordingCanvas canvas = plots.Drawn();
    EXPECT_EQ(PointsOf(canvas, Kind::Line, App::Colours::Red),
              (std::vector<Pixels>{{{15, 40}, {115, 40}}, {{15, 60}, {115, 60}}, {{15, 70}, {115, 70}}}));
    EXPECT_EQ(PointsOf(canvas, Kind::Line, App::Colours::White),
              (std::vector<Pixels>{{{65, 20}, {65, 80}}, {{85, 20}, {85, 80}}}));
    EXPECT_EQ(canvas.Texts(), (Texts{"0", "50", "100", "ab", "cd", "-20.0"}));
    // The centred "cd" starts 6 pixels left of its line at 85, so two letters are 12 wide. "ab"
    // starts 14 left of its line at 65 and so ends 2 pixels before it.
    EXPECT_EQ(canvas.Of(Kind::Text)[3].points[0], (PixelPoint{51, 65}));
    EXPECT_EQ(canvas.Of(Kind::Text)[4].points[0], (PixelPoint{79, 65}));
}

TEST(SinglePlot, BarsAreHalfAsWideAsTheirSpacing) {
    const Series series{{0, 1}, {6, 0}};
    Plots values({series}, {.plot_kinds = {PlotKind::ValueBars}});
    const auto bars = values.Drawn().Of(Kind::Rectangle);
    // Points 1 apart get bars 0.5 wide, so the range grows by 0.25 on both sides to hold the outer
    // halves.
    EXPECT_EQ(values.plot->Transform().x, (AxisRange{-0.25, 1.25}));
    ASSERT_EQ(bars.size(), 1u);
    // The bar spans -0.25 to 0.25, that is pixels 15 to 48.33, and is drawn 1.5 pixels narrower on
    // either side. The value 0 gets no bar here.
    EXPECT_NEAR(bars[0].points[0].x, 16.5, 0.01);
    EXPECT_NEAR(bars[0].points[1].x, 46.83, 0.01);
    EXPECT_EQ(bars[0].points[1].y, 21);

    Plots flags({series}, {.plot_kinds = {PlotKind::FlagBars}, .plain_frames = {true}});
    // Flag bars are drawn for both points, in two colours, even where the value is 0.
    EXPECT_EQ(PointsOf(flags.Drawn(), Kind::Rectangle, PlotColours::Lime).size(), 1u);
    EXPECT_EQ(PointsOf(flags.Drawn(), Kind::Rectangle, App::Colours::Red).size(), 1u);
    EXPECT_TRUE(flags.plot->ValueLabels().empty());
    EXPECT_EQ(Plots({series}).Drawn().Texts().back(), "AUTO-REJECTED - LESS THAN THREE POINTS TO PLOT");
}

// The data start at x = 10, which lands on pixel 25, so the axis runs from 0 to 100 like the
// segment. Accepted points at 50 and 80 stay unconnected, as they are 30 apart and the segment has
// 25.
TEST(SinglePlot, EditModeDrawsLeadsMarksAndGaps) {
    Plots plots({{{10, 20, 30, 40, 50, 80, 90, 100}, Numbers(8, 30), {3, 3, 4, 2, 3, 3, 3, 0}}}, {.edit_mode = true});
    single_plot_parms_struct &parms = plots.data.plots[0];
    parms.segments = {{0, 100, 25, 5}};
    parms.lead_in_intercept = 60;
    parms.line_status = 3;
    plots.options.palette.interpolation = App::Colours::Blue;
    plots.Scale(0, 60);
    const RecordingCanvas canvas = plots.Drawn();
    // The leads reach 5 beyond the outer accepted points: from 60 at x = 5 to the first, and from
    // the last to 0 at x = 95. Between them is the step to the point with state 4, which is drawn
    // in this colour as well.
    EXPECT_EQ(PointsOf(canvas, Kind::Polyline, App::Colours::Blue),
              (std::vector<Pixels>{{{20, 20}, {25, 50}}, {{35, 50}, {45, 50}}, {{105, 50}, {110, 80}}}));
    EXPECT_EQ(PointsOf(canvas, Kind::Polyline, SeriesColour),
              (std::vector<Pixels>{{{25, 50}, {35, 50}}, {{65, 50}}, {{95, 50}, {105, 50}}}));
    // These marks begin 3 pixels before and end 6 after what they cover: the rejected point at
    // pixel 55, and the gap from 65 to 95.
    EXPECT_EQ(PointsOf(canvas, Kind::Line, App::Colours::Red),
              (std::vector<Pixels>{{{52, 80}, {61, 80}}, {{62, 80}, {101, 80}}}));
    EXPECT_EQ(canvas.Texts().back(), "Globally Rejected");
}

// After 50, the point 45.1 is less than 5 away and is skipped. Going on to 40 fixes the direction,
// so 60 is refused. With 30 the path has the 3 points passed as its limit, and 20 is no longer
// added.
TEST(SinglePlot, APathGoesOneWayInStepsOfFive) {
    Plots plots({{{0, 50, 100}, {0, 1, 60}}});
    for (const double x : {50.0, 45.1, 40.0, 60.0, 30.0, 20.0}) {
        plots.Prepared().AddPathPoint({15 + x, 50}, 3, App::Colours::Blue);
    }
    EXPECT_EQ(plots.plot->Path(), (std::vector<App::Coord2D>{{50, 30}, {40, 30}, {30, 30}}));
}

} // namespace
