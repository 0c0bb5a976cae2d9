/*
 * Builds survey lines whose node positions follow a formula, writes them as P1/90 or P1/11 text,
 * reads them back and compares the outcome with the formula. The positions are turned and shifted
 * into grid coordinates on the way out, so a reading agrees only if it finds the origin and
 * heading of the line again. StraightLine and Remove make and spoil a line, Reading runs the read
 * process on its text to the end, and Drawn passes the data through the plotter onto a canvas that
 * records the figures. Expected values further down, even those in pixels, can be worked out from
 * Truth.
 */
#include "qc/replay/streamer_shape_plotter.h"
#include "qc/replay/streamer_shape_reader.h"
#include "tests/support/recording_canvas.h"
#include "tests/support/temp_folder.h"
#include "tests/survey/p111_text.h"
#include "tests/survey/p190_text.h"
#include "tests/survey/survey_files.h"

#include <algorithm>
#include <cmath>
#include <functional>

#include <gtest/gtest.h>

namespace {

using Data = Domain::StreamerShapeData;
using Kind = RecordingCanvas::Kind;
using Texts = std::vector<std::string>;

// Seen from the first vessel position with the line pointing up. The streamers drift to starboard by 1 in 25.
App::Coord2D Truth(const Survey::NodeId &node, int shot) {
    // Shots lie 20 m apart. Source and vessel stay on the middle line, the source 50 m behind, and
    // the first receivers follow 100 m behind the vessel at x = -100, 0 and 100 for streamers 1 to
    // 3.
    const double ahead = 20.0 * shot;
    if (node.kind != 'R' && node.kind != 'T') {
        return {0, node.kind == 'V' ? ahead : ahead - 50};
    }
    // A tail buoy counts as a receiver 60 group lengths behind the first one. For streamer 3 in
    // shot 0 that gives x = 100 + 30 = 130 and y = -100 - 750 = -850, the corner that several
    // extents below rest on.
    const int groups = node.kind == 'T' ? 60 : node.receiver - 1;
    return {100.0 * node.streamer - 200 + 0.5 * groups, ahead - 100 - 12.5 * groups};
}

// Heads 3 east to 4 north, so that a file's decimetres hold every position exactly.
Survey::Line StraightLine(const Survey::LineParms &parms = {.streamers = 3, .shots = 6}) {
    // The vessel's 20 m between two shots become 12 m east and 16 m north, and a step to starboard
    // goes 0.8 east and 0.6 south. Changing these factors, or the spacings in Truth, can bring in
    // rounding that ExpectAt then has to absorb.
    Survey::Line line = Survey::MakeLine(parms);
    for (int shot = 0; shot < std::ssize(line.shots); ++shot) {
        for (Survey::Position &position : line.shots[shot].positions) {
            const App::Coord2D truth = Truth(position.node, shot);
            position.easting = 505000 + 0.8 * truth.x + 0.6 * truth.y;
            position.northing = 6707000 - 0.6 * truth.x + 0.8 * truth.y;
        }
    }
    return line;
}

// 0 stands for any streamer or receiver.
void Remove(Survey::Shot &shot, char kind, int streamer = 0, int receiver = 0) {
    // With both numbers left at 0 all nodes of the kind go. A receiver number without a streamer
    // number takes that receiver from each streamer, as in Remove(s[0], 'R', 0, 12).
    std::erase_if(shot.positions, [=](const Survey::Position &position) {
        const Survey::NodeId &node = position.node;
        return node.kind == kind && (!streamer || node.streamer == streamer) &&
               (!receiver || node.receiver == receiver);
    });
}

struct Reading {
    Data data;
    std::string messages;

    // The process has to run to its end before its data is taken. Messages stay empty unless there
    // were errors or warnings, so a test can compare them with "" to ask for a clean reading.
    static Reading OfPath(const std::string &path) {
        Domain::StreamerShapeFileReadProcess process(path, {});
        process.RunToEnd();
        return {process.TakeData(), process.HasErrorsOrWarnings() ? process.GetAllText() : ""};
    }
    // The temporary folder object lives until the end of the return statement, which is after
    // OfPath has finished with the file.
    static Reading Of(const std::string &text) { return OfPath(TempFolder().Write("line.p1", text)); }
};

// Drops the messages, so a test that cares about warnings has to use Reading itself.
Data Read(const Survey::Line &line) { return Reading::Of(Survey::P190Text(line)).data; }

// The tolerance is 1 cm of distance, not of each coordinate. A NaN fails too, since no comparison
// with it is true.
void ExpectAt(App::Coord2D found, App::Coord2D expected) {
    EXPECT_LT(std::hypot(found.x - expected.x, found.y - expected.y), 0.01)
        << found.x << ", " << found.y << " for " << expected.x << ", " << expected.y;
}

// LastShot is an index and is included, hence the minus one; data without shots gives -1. The
// selections are bit masks with one bit for each slot, and ~0ul sets them all.
Gui::StreamerShapePlotParms Everything(const Data &data) {
    return {.Source = true, .LastShot = static_cast<int>(data.Shots.size()) - 1, .Selection = {~0ul, ~0ul, ~0ul}};
}

// Without an extent the plot is fitted to the selected data. The plotter works in portions, so
// DrawMore is called until it reports that nothing is left; stopping earlier would lose figures
// drawn late, such as the labels.
RecordingCanvas Drawn(const Data &data, const Gui::StreamerShapePlotParms &parms,
                      const std::optional<App::BoundingBox> &extent = {}) {
    RecordingCanvas canvas;
    const auto geometry =
        Gui::PictureGeometry::OnScreen(extent.value_or(Gui::ComputeExtents(data, parms)), 900, 900, false);
    Gui::StreamerShapePlotter plotter(data, parms, geometry, Gui::StreamerShapePlotter::Target::Screen);
    while (plotter.DrawMore(canvas)) {
    }
    return canvas;
}

} // namespace

TEST(StreamerShapes, AStraightLinePointsUpAndShowsItsFeatherWhateverIsMissing) {
    using Shots = std::vector<Survey::Shot>;
    // Each case takes nodes out of some shots but leaves them in others. Slots, counts and heading
    // must therefore come from the whole line: the first shot may lack a streamer, and the last
    // may lack the vessel.
    const std::pair<const char *, std::function<void(Shots &)>> cases[] = {
        {"nothing", [](Shots &) {}},
        {"the middle streamer and its buoy", [](Shots &s) { Remove(s[2], 'R', 2), Remove(s[2], 'T', 2); }},
        {"the last streamer in the first shot", [](Shots &s) { Remove(s[0], 'R', 3), Remove(s[0], 'T', 3); }},
        {"receivers", [](Shots &s) { Remove(s[0], 'R', 0, 12), Remove(s[3], 'R', 1, 1), Remove(s[4], 'R', 2, 5); }},
        {"the last vessel", [](Shots &s) { Remove(s.back(), 'V'); }},
    };
    for (const auto &[missing, spoil] : cases) {
        Survey::Line line = StraightLine();
        spoil(line.shots);
        for (const std::string &text : {Survey::P190Text(line), Survey::P111Text(line)}) {
            SCOPED_TRACE(std::string(missing) + " missing in " + text.substr(0, 5));
            const auto [data, messages] = Reading::Of(text);
            // Nodes missing from single shots are ordinary in such files and must not raise a
            // message.
            EXPECT_EQ(messages, "");
            ASSERT_EQ(data.Shots.size(), 6);
            EXPECT_EQ(std::tuple(data.VesselCount, data.StreamerCount, data.TailbuoyCount, data.MinReceiverStep),
                      std::tuple(1, 3, 3, 1));
            for (int i = 0; i < 6; ++i) {
                const Data::Shot &shot = data.Shots[i];
                // Starts at 1 for the source, which each shot must have, as value() throws without
                // one. The receivers are added in the loop below.
                std::size_t count = 1 + shot.vessels.size() + shot.tailbuoys.size();
                ExpectAt(data.PlotPosition(shot.source.value()), Truth({'S'}, i));
                for (const Data::Node &vessel : shot.vessels) {
                    ExpectAt(data.PlotPosition(vessel.position), Truth({'V'}, i));
                }
                for (const Data::Node &buoy : shot.tailbuoys) {
                    // Slots count from 0 and streamer numbers from 1. The sum holds even in the
                    // case where the first shot lacks streamer 3 and its buoy.
                    ExpectAt(data.PlotTailbuoy(shot, buoy), Truth({.kind = 'T', .streamer = buoy.slot + 1}, i));
                }
                for (const Data::Streamer &streamer : shot.streamers) {
                    for (std::size_t r = 0; r < streamer.offsets.size(); ++r, ++count) {
                        ExpectAt(data.PlotReceiver(streamer, streamer.offsets[r]),
                                 Truth({'R', 1, 0, streamer.slot + 1, 0, streamer.receiverNumbers->at(r)}, i));
                    }
                }
                // Comparing positions alone would miss nodes that were dropped, so the number
                // found must equal the number of vessel, source, tail buoy and receiver positions
                // written for the shot.
                EXPECT_EQ(count, std::ranges::count_if(line.shots[i].positions, [](const Survey::Position &p) {
                              return std::string_view("VSTR").find(p.node.kind) != std::string_view::npos;
                          }));
            }
        }
    }
}

TEST(StreamerShapes, WithoutAVesselTheFirstReceiverGivesTheHeading) {
    Survey::Line line = StraightLine();
    for (Survey::Shot &shot : line.shots) {
        Remove(shot, 'V');
    }
    // The last shot now lacks receiver 1 of streamer 1, and its source must still plot straight
    // up.
    Remove(line.shots.back(), 'R', 1, 1);
    const Data data = Read(line);
    // With no vessel the first source becomes the origin, so the source of shot 5 lies at 5 * 20 =
    // 100.
    ExpectAt(data.PlotPosition(data.Shots.at(0).source.value()), {0, 0});
    ExpectAt(data.PlotPosition(data.Shots.at(5).source.value()), {0, 100});
}

TEST(StreamerShapes, ABuoyTurnsWithTheStreamerWhoseNumberItCarries) {
    Survey::Line line = StraightLine();
    Remove(line.shots[0], 'T', 1); // so the buoy of streamer 2 gets the first slot
    // Shot 1 keeps the buoy of streamer 2 but has no streamer for it to turn with.
    Remove(line.shots[1], 'R', 2);
    for (const std::string &text : {Survey::P190Text(line), Survey::P111Text(line)}) {
        Data data = Reading::Of(text).data;
        // Rotations add up, so these two make 90 degrees clockwise about the first receiver, which
        // takes an offset (x, y) to (y, -x).
        data.RotateStreamers(100);
        data.RotateStreamers(-10);
        const Data::Shot &shot = data.Shots.at(0);
        // Index 10 is receiver 11, at an offset of (5, -125) from the head at (0, -100). Turned,
        // the offset is (-125, -5), which gives (-125, -105).
        ExpectAt(data.PlotReceiver(shot.streamers.at(1), shot.streamers[1].offsets.at(10)), {-125, -105});
        // The buoy's offset (30, -750) becomes (-750, -30). Had it been paired by slot it would
        // have turned about the head of streamer 1, at x = -100.
        ExpectAt(data.PlotTailbuoy(shot, shot.tailbuoys.at(0)), {-750, -130});
        ExpectAt(data.PlotTailbuoy(data.Shots[1], data.Shots[1].tailbuoys.at(0)), {30, -830}); // has no streamer
    }
}

TEST(StreamerShapes, FloatsStandInOnlyWhereThereAreNoTailBuoys) {
    Survey::Line line = StraightLine({.streamers = 2, .shots = 3, .smallObjects = true});
    EXPECT_EQ(Read(line).TailbuoyCount, 2);
    for (Survey::Shot &shot : line.shots) {
        Remove(shot, 'T');
    }
    // One entry is left, with 0 for its streamer.
    EXPECT_EQ(Read(line).TailbuoyStreamers, std::vector{0});
}

TEST(StreamerShapes, BlankPositionsAndOddSPsSpoilNothing) {
    Survey::Line line = StraightLine();
    // SPs start at 1001 here, so shot 3 would carry 1004. It now repeats the SP of shot 1 and runs
    // backwards, while shot 5 jumps far ahead.
    line.shots[3].sp = 1002;
    line.shots[5].sp = 999999;
    for (Survey::Position &position : line.shots[5].positions) {
        position.easting = position.northing = 0;
    }
    const Data data = Read(line);
    ASSERT_EQ(data.Shots.size(), 6);
    const App::BoundingBox extent = Gui::ComputeExtents(data, Everything(data));
    // The blank shot must count as a shot but not stretch the extent. The top is the vessel of
    // shot 4 at 4 * 20 = 80 rather than 100, and the bottom is the buoys of shot 0 at -850.
    ExpectAt({extent.xMin, extent.yMin}, {-100, -850});
    ExpectAt({extent.xMax, extent.yMax}, {130, 80});
}

TEST(StreamerShapes, WhatCannotBeReadIsNamed) {
    const TempFolder folder;
    EXPECT_TRUE(Reading::OfPath(folder.Path("none.p190")).messages.starts_with("Could not create reader for file:"));

    // Large enough that the zip made from it below is longer than the 2000 bytes counted back from
    // its end.
    const std::string text = Survey::P190Text(Survey::MakeLine({.groups = 200, .shots = 200}));
    EXPECT_TRUE(
        Reading::Of(text.substr(0, text.find("\nV") + 1)).messages.starts_with("Could not find first shot in file:"));

    // Cuts the text within the vessel record of the last shot, so 199 of the 200 shots are whole.
    // Those must be kept and the loss reported.
    const Reading cut = Reading::Of(text.substr(0, text.rfind("\nV") + 30));
    EXPECT_EQ(cut.data.Shots.size(), 199);
    EXPECT_NE(cut.messages, "");

    const std::string zip = folder.Path("line.zip");
    Survey::WriteZip(zip, {{"line.p190", text}});
    std::string bytes = folder.Read("line.zip");
    // Flips bits of one byte within the archive, so that reading starts well and fails on the way.
    // The message must then name the SP up to which the data is good.
    bytes[bytes.size() - 2000] ^= 0x55;
    folder.Write("line.zip", bytes);
    EXPECT_TRUE(Reading::OfPath(zip + " > line.p190").messages.starts_with("Could not read beyond SP "));

    // Streamers beyond the twentieth are left out together with their buoys, and this is said in a
    // message.
    const Reading wide = Reading::Of(Survey::P111Text(Survey::MakeLine({.streamers = 24, .groups = 2, .shots = 2})));
    EXPECT_EQ(wide.data.StreamerCount, 20);
    EXPECT_EQ(wide.data.TailbuoyCount, 20);
    EXPECT_NE(wide.messages.find("Only the first 20 streamers"), std::string::npos);
}

TEST(StreamerShapes, TheRangeFollowsTheFileAndEndsInsideGaps) {
    // Expected are the two SPs, then the first and last shot index. SPs beyond the file move to
    // its ends and swapped ones take the order of the file, so 30 to 5 becomes 10 to 20. An SP
    // inside a gap stays as asked while the shots shrink to those within: 12 to 19 gives indices 2
    // and 3, and 12 to 14 gives 0 and -1, an empty range. Repeated SPs are taken in whole, even if
    // that includes the 12 lying between two runs of 10 and 11.
    const struct {
        std::vector<int> sps;
        int from, to;
        std::tuple<int, int, int, int> expected;
    } cases[] = {
        {{10, 11, 15, 16, 20}, 30, 5, {10, 20, 0, 4}},  {{10, 11, 15, 16, 20}, 16, 11, {11, 16, 1, 3}},
        {{10, 11, 15, 16, 20}, 12, 19, {12, 19, 2, 3}}, {{10, 11, 15, 16, 20}, 12, 14, {12, 14, 0, -1}},
        {{20, 16, 15, 11, 10}, 10, 20, {20, 10, 0, 4}}, {{20, 16, 15, 11, 10}, 12, 19, {19, 12, 1, 2}},
        {{10, 11, 11, 12, 12}, 11, 12, {11, 12, 1, 4}}, {{10, 11, 12, 10, 11}, 10, 11, {10, 11, 0, 4}},
    };
    for (const auto &[sps, from, to, expected] : cases) {
        Data data;
        for (const int sp : sps) {
            data.Shots.push_back({.sp = sp});
        }
        const Domain::ShotRange range = Domain::FindShotRange(data, from, to);
        EXPECT_EQ(std::tuple(range.fromSP, range.toSP, range.firstShot, range.lastShot), expected);
    }
}

TEST(StreamerShapePlotter, AStraightTrackIsNotBlownUpToItsRoundingErrors) {
    const Data data = Read(StraightLine());
    const App::BoundingBox extent = Gui::ComputeExtents(data, {.LastShot = 5, .Selection = {.Vessels = 1}});
    // The pair is no point; this checks both limits of x at once. The vessel track has a length of
    // 100 m and no width, and without a least width the plot would enlarge the centimetres of
    // rounding to its full size.
    ExpectAt({extent.xMin, extent.xMax}, {-5, 5});
}

TEST(StreamerShapePlotter, LabelsEveryNthPlottedShotAndSkipsWhatIsOutOfView) {
    const Data data = Read(StraightLine({.streamers = 1, .groups = 2, .shots = 25}));
    // An increment of -2 plots each second shot, as 2 would: indices 0 to 24 make 13 lines. The SP
    // interval counts plotted shots, so labels are 5 * 2 = 10 shots apart.
    Gui::StreamerShapePlotParms parms{
        .SPNumbers = true, .SPInterval = 5, .ShotIncrement = -2, .LastShot = 24, .Selection = {.Streamers = 1}};
    EXPECT_EQ(Drawn(data, parms).Texts(), (Texts{"1001", "1011", "1021"}));
    EXPECT_EQ(Drawn(data, parms).Of(Kind::Polyline).size(), 13);
    EXPECT_EQ(Drawn(data, parms).figures.at(13).text, "1001"); // over all lines

    // The box runs from -110 to -90 in x and from 90 to 110 in y. Streamer 1 has its head at x =
    // -100 and y = 20 * shot - 100, so of the plotted shots only index 10, SP 1011, comes inside.
    const RecordingCanvas zoomed = Drawn(data, parms, App::BoundingBox{-110, -90, 90, 110});
    EXPECT_EQ(zoomed.Texts(), Texts{"1011"});
    EXPECT_EQ(zoomed.Of(Kind::Polyline).size(), 1);

    // Without an interval the first plotted shot alone is labelled, here index 3.
    parms.SPInterval = 0;
    parms.FirstShot = 3;
    EXPECT_EQ(Drawn(data, parms).Texts(), Texts{"1004"});
}

TEST(StreamerShapePlotter, AMissingReceiverLeavesALabelledGapAndAStrayOneACorner) {
    Survey::Line line = StraightLine({.streamers = 2, .groups = 50, .shots = 2});
    Remove(line.shots[0], 'R', 2, 7);
    for (Survey::Position &position : line.shots[0].positions) {
        // 0.1 m to the east is 0.08 m across and 0.06 m along the line once it points up.
        position.easting += position.node.receiver == 15 ? 0.1 : 0;
    }
    for (Survey::Position &position : line.shots[1].positions) {
        // Shot 1 isn't drawn, so the repeated number can do harm only through values taken over
        // the whole file, such as the smallest receiver step.
        position.node.receiver -= position.node.receiver == 2; // twice the same number
    }
    const Data data = Read(line);
    const RecordingCanvas canvas =
        Drawn(data, {.RcvrNumbers = true, .RcvrInterval = 20, .LastShot = 0, .Selection = {.Streamers = 2}});
    // The interval of 20 gives 1, 21 and 41. The receivers on both sides of the gap, 6 and 8, are
    // labelled as well.
    EXPECT_EQ(canvas.Texts(), (Texts{"1", "6", "8", "21", "41"}));

    const auto lines = canvas.Of(Kind::Polyline);
    ASSERT_EQ(lines.size(), 2);
    EXPECT_EQ(lines[0].state.penColour, 0x00FF00);
    // Looks at the points of the polyline, not at the stretches between them, so a hit proves a
    // corner there. The 49 steps between 50 receivers fill 800 of the 900 pixels in both
    // directions, with 50 left at each edge.
    const auto passes = [](const RecordingCanvas::Figure &figure, double receiver, double aside = 0) {
        const double along = (receiver - 1) * 800 / 49;
        return std::ranges::any_of(figure.points, [=](Gui::PixelPoint point) {
            return std::hypot(point.x - 50 - along - aside, point.y - 50 - along) < 0.2;
        });
    };
    EXPECT_TRUE(passes(lines[0], 1) && passes(lines[0], 6) && passes(lines[1], 8) && passes(lines[1], 50));
    // 24.5 m of width fill the 800 pixels, so 0.08 m are 2.6 pixels aside, well beyond the 0.2
    // allowed. The shift along the line is below 0.1 pixel.
    EXPECT_TRUE(passes(lines[1], 15, 0.08 * 800 / 24.5));
}

TEST(StreamerShapePlotter, ThePageHoldsThePlotInsideItsFrame) {
    const Data data = Read(StraightLine());
    Gui::StreamerShapePlotParms parms = Everything(data);
    parms.FileName = std::string(60, 'x');
    parms.Rotation = -5;
    RecordingCanvas canvas;
    // The data itself isn't turned in this test, so the extent stays that of the straight line: x
    // from -100 to 130 and y from -850 to 100. The aspect is (950 / 609) / (230 / 940) = 6.375,
    // shown as 6.4.
    Gui::DrawStreamerShapePage(canvas, {0, 0, 1100, 800}, data, parms, Gui::ComputeExtents(data, parms), false);

    // 940 by 609 pixels for 230 by 950 m
    EXPECT_EQ(canvas.Texts().at(1), "Strmr rotate: -5° Aspect 1:6.4");
    const auto texts = canvas.Of(Kind::Text);
    // Takes 0.75 of the font size as the width of a character, so that the long text must end
    // before the next one begins.
    EXPECT_LT(texts[2].points[0].x + texts[2].text.size() * texts[2].state.fontSize * 0.75, texts[1].points[0].x);
    for (const RecordingCanvas::Figure &figure : canvas.Of(Kind::Ellipse)) {
        const Gui::PixelRect frame = figure.clip.value();
        EXPECT_NE(figure.state.penColour, App::Colours::White);
        EXPECT_TRUE(figure.points[0].x > frame.left && figure.points[0].y > frame.top &&
                    figure.points[1].x < frame.right && figure.points[1].y < frame.bottom);
    }
}

TEST(StreamerShapePlotter, APageLeavesOutLabelsThatWouldLieOnOthers) {
    const Data data = Read(StraightLine());
    Gui::StreamerShapePlotParms parms = Everything(data);
    parms.RcvrNumbers = true;
    parms.RcvrInterval = 1;
    const auto labelCount = [&](const App::BoundingBox &extent) {
        RecordingCanvas canvas;
        Gui::DrawStreamerShapePage(canvas, {0, 0, 1100, 800}, data, parms, extent, false);
        // Four texts on the page are not receiver labels.
        return canvas.Texts().size() - 4;
    };
    EXPECT_EQ(labelCount(Gui::ComputeExtents(data, parms)), 3 * 11);
    // The whole line of 950 m shrinks to less than a pixel here, so nearly all labels fall on one
    // another.
    EXPECT_LE(labelCount({-1e6, 1e6, -1e6, 1e6}), 4);
}
