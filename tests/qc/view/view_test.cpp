#include "foundation/sqlite/sqlite.h"
#include "qc/acceptance/taste_names.h"
#include "qc/acceptance/trend_process.h"
#include "qc/store/qc_results_summary.h"
#include "qc/view/map_data.h"
#include "qc/view/plot_data.h"
#include "qc/view/summary_table.h"
#include "tests/qc/run/qc_project.h"
#include "tests/qc/view/stored_results.h"

#include <cmath>
#include <random>

#include <gtest/gtest.h>

using namespace Domain;
using Texts = std::vector<std::string>;

TEST(QCSummaryTable, HasOneColumnForTheNominalAndLeavesNonValuesOut) {
    QCResultsSummary summary(QCType::ReceiverDepth);
    summary.plots.resize(3);
    summary.plots[0].name = "A";
    summary.plots[0].seriesSummaries = {{0, 0, -0.001, 2e10, App::NullValue}, {0, 1, 8, 7, 9.126}, {0, 2, 8, 1, 1}};
    summary.plots[1].name = "B";
    summary.plots[1].seriesSummaries = {{0, 0, 1, 2e10, 3}};
    const QCSummaryTable table = MakeSummaryTable(summary);
    EXPECT_EQ(table.headings, (Texts{"Node", "Mean Delta Depth", "Min Delta Depth", "Max Delta Depth", "Mean Depth",
                                     "Min Depth", "Max Depth", "Nominal"}));
    EXPECT_EQ(table.rows, (std::vector<Texts>{{"A", "0.00", "", "", "8.00", "7.00", "9.13", "8.00"},
                                              {"B", "1.00", "", "3.00", "", "", "", ""},
                                              Texts(8),
                                              {"Mean:", "0.50", "", "3.00", "8.00", "7.00", "9.13", "8.00"},
                                              {"Min:", "0.00", "", "3.00", "8.00", "7.00", "9.13", "8.00"},
                                              {"Max:", "1.00", "", "3.00", "8.00", "7.00", "9.13", "8.00"}}));
}

TEST(QCSummaryTable, TellsASeriesWithoutValuesFromAPerfectOne) {
    StoredResults stored;
    std::vector<P1FileDetails> lines;
    for (const double depth : {9.0, App::NullValue, 8.0}) { // of the first receiver; the second is always at 10 m
        lines.push_back(stored.AddLine("L" + std::to_string(lines.size()), static_cast<int>(lines.size())));
        stored.AddDepths(lines.back(), 1, 2, 3, [depth](int plot, int) { return plot == 0 ? depth : 10; });
    }
    const auto rows = [&](int line) {
        return ReadSummaryTable(stored.folder.Path(), lines[line], QCType::ReceiverDepth).rows;
    };
    EXPECT_EQ(rows(1).at(0), (Texts{"S01 R00001", "", "", "", "", "", "", "8.00"}));
    EXPECT_EQ(rows(1).at(2), (Texts{"Mean:", "2.00", "2.00", "2.00", "10.00", "10.00", "10.00", "8.00"}));
    EXPECT_EQ(rows(2).at(0).at(1), "0.00");

    TrendProcess trend(QCType::ReceiverDepth, stored.folder.Path(), stored.folder.Path("output"), lines,
                       {TrendItemName("S01 R00001", "Delta Depth")}, true);
    trend.RunToEnd();
    const TrendSeries series = trend.TakePlotData().series.at(0);
    EXPECT_EQ(series.values[0], (std::vector{1., NoValue, 0.}));
    EXPECT_EQ(series.statuses, (std::vector{3, 0, 3}));

    // Other programs go on finding zeros, and their files, which lack the marks, can still be read.
    DB::SQLite database(stored.store.QCDBPath());
    EXPECT_EQ(database.ExecuteScalar("select count(*) from series_summary where mean < 0 or min < 0 or sd < 0"), 0);
    database.Execute("drop table empty_series");
    EXPECT_EQ(rows(1).at(0).at(1), "0.00");
    stored.AddDepths(lines[1], 1, 2, 3, [](int, int) { return App::NullValue; });
    EXPECT_EQ(rows(1).at(2).at(1), "");
}

TEST(QCViews, ShowWhatARunHasStored) {
    QCProject project;
    project.parms.integrity.run = false;
    project.parms.attributes.shotInterval = 1;
    const std::string path = project.AddLine(Ruler());
    project.Run({path});
    const std::string &folder = project.parms.databaseFolder;
    const P1FileDetails line = project.Details(path);

    const QCSummaryTable feather = ReadSummaryTable(folder, line, QCType::Feather);
    ASSERT_EQ(feather.rows.size(), 2u + 3);
    EXPECT_NEAR(std::abs(std::stod(feather.rows[0][1])), 2, 0.06);
    EXPECT_TRUE(ReadSummaryTable(folder, line, QCType::Compare).IsEmpty());

    EXPECT_EQ(ReadReceiverList(folder, line, QCType::ReceiverDepth).receivers.size(), 24u);
    const QCLinePlots streamers = ReadLinePlots({folder, line, QCType::StreamerDepth});
    ASSERT_EQ(streamers.error, "");
    EXPECT_EQ(streamers.data.points.at(1).values.at(0), std::vector<double>(12, -8));
    EXPECT_EQ(PlotTitle(streamers.data.header), "P1_Streamer_depths 1001P001.p190 LINE: 1001P001");

    const Gui::QCMapContent map = Gui::LoadPlotData(folder);
    EXPECT_EQ(map.error, "");
    EXPECT_EQ(map.preplotLines.size(), 1u);
    ASSERT_EQ(map.nodePositions.at(0).positions.size(), 12u);
    EXPECT_NEAR(map.nodePositions[0].positions[0].E - map.preplotLines[0].points[0].E, Ruler::Offline, 0.06);
}

TEST(QCLinePlots, TurnsDepthsDownButNotMissingOnes) {
    StoredResults stored;
    const P1FileDetails line = stored.AddLine("L1", 1);
    stored.AddDepths(line, 1, 2, 3, [](int, int shot) { return shot == 1 ? App::NullValue : 5; });
    QCPlotSelection selection{stored.folder.Path(), line, QCType::ReceiverDepth, {false, true}, {false, true}};
    const QCLinePlots plots = ReadLinePlots(selection);
    EXPECT_EQ(plots.data.plotNames, Texts{"S01 R00002"});
    EXPECT_EQ(plots.data.points.at(0).values.at(0), (std::vector<double>{-5, App::NullValue, -5}));

    selection.plots = {false, false};
    EXPECT_EQ(ReadLinePlots(selection).error, "There are no points to plot");
    selection.type = QCType::Offsets;
    EXPECT_EQ(ReadLinePlots(selection).error, "Unable to read database for: L1.p190");
    EXPECT_EQ(PlotTitle({"7", 1, QCType::Compare, "/a/x.zip > m.p190", "/b/y.p111"}),
              "P1_Compare x.zip > m.p190 Vs. y.p111 LINE: 7");
}

TEST(QCMapData, RoundsTheAttributeRangeOutwards) {
    const struct {
        std::vector<double> values;
        double min, max;
    } cases[] = {{{3.2, 3.2}, 3, 4}, {{5}, 5, 5}, {{-3.2}, -4, -3}, {{}, 0, 0}, {{App::NullValue, 1.5}, 1, 2}};
    for (const auto &one : cases) {
        Gui::QCMapAttributeValues values{1, {{1}}};
        for (const double value : one.values) {
            values.lines[0].values.push_back({{}, value});
        }
        Gui::QCMapData data;
        data.SetAttributeValues(values);
        EXPECT_EQ(std::pair(data.AttributeMin(), data.AttributeMax()), std::pair(one.min, one.max));
    }
}

TEST(QCMapData, FitsALineDueNorthAndFindsItBetweenItsPoints) {
    Gui::QCMapData data;
    EXPECT_FALSE(data.GetExtents());
    data.SetContent({.preplotLines = {{.line_name = "P", .points = {{.E = 500, .N = 0}, {.E = 500, .N = 1000}}}}});
    EXPECT_EQ(data.GetExtents(), (App::BoundingBox{0, 1000, 0, 1000}));

    data.FindObject(508, 400, 10);
    EXPECT_EQ(data.summary, (Gui::PlotObjectSummary{true, "P"}));
    data.FindObject(511, 400, 10);
    EXPECT_FALSE(data.summary.found);
    data.FindObject(500, 1010, 10);
    EXPECT_EQ(data.summary.position, (App::Coord2D{500, 1000}));
    EXPECT_EQ(data.summary.HintText(), "Line P");
    EXPECT_EQ((Gui::PlotObjectSummary{true, "L1", {}, 1001.5, -0.5}).HintText(), "Line L1, SP 1001.5, Val=-.50");
}

TEST(QCMapData, FindsWhatAPlainSearchFinds) {
    std::minstd_rand random;
    const auto below = [&](int limit) { return static_cast<double>(random() % limit); }; // whole, so that ties occur
    Gui::QCMapContent content;
    Gui::QCMapAttributeValues values;
    for (int id = 1; id <= 12; ++id) {
        content.lines.push_back({.lineName = "L" + std::to_string(id), .id = id});
        auto &track = content.nodePositions.emplace_back(id).positions;
        auto &coloured = values.lines.emplace_back(id).values;
        const double east = below(150), north = below(150);
        for (int shot = 0; shot < 40; ++shot) {
            track.push_back({shot, 1000.0 + shot, east + below(50), north + below(50)});
            if (shot % 2 == 0) {
                coloured.push_back({track.back(), below(100)});
            }
        }
    }
    Gui::QCMapData data;
    data.SetContent(content);
    data.SetAttributeValues(values);

    int found = 0;
    for (int trial = 0; trial < 1500; ++trial) {
        const double x = below(220) - 10, y = below(220) - 10, radius = below(12);
        data.settings.MapPlotPostplotLines = trial % 4 != 0;
        data.settings.MapPlotLineAttributes = trial % 3 != 0;
        Gui::PlotObjectSummary expected;
        double nearest = radius;
        const auto look = [&](int id, const QCProcessLineAttributeReadNodePos &point, std::optional<double> value) {
            if (const double distance = std::hypot(x - point.E, y - point.N); distance <= nearest) {
                nearest = distance;
                expected = {true, "L" + std::to_string(id), App::Coord2D{point.E, point.N}, point.sp, value};
            }
        };
        for (int line = 0; line < 12 && data.settings.MapPlotPostplotLines; ++line) {
            for (const auto &point : content.nodePositions[line].positions) {
                look(line + 1, point, {});
            }
        }
        for (int line = 0; line < 12 && data.settings.MapPlotLineAttributes; ++line) {
            for (const auto &point : values.lines[line].values) {
                look(line + 1, point, point.val);
            }
        }
        data.FindObject(x, y, radius);
        ASSERT_EQ(data.summary, expected) << x << " " << y << " " << radius;
        found += expected.found;
    }
    EXPECT_GT(found, 200);
}
