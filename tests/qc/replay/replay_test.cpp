/*
 * Writes made-up survey lines to temporary files, opens them as a replay, steps through the shots
 * and checks the SPs, texts, extents and figures that result. The fixture carries the state
 * between those steps: opening fills the start data and shows a first frame, each move asks the
 * stepper for the next frame from the position shown last, and the replay data turns that frame
 * into a picture. Drawing goes to a recording canvas, so the tests compare pens, points and texts
 * rather than pixels. A picture needs an extent, so a file must be opened before anything is drawn
 * or converted between world and pixels.
 */
#include "qc/replay/replay_plotter.h"
#include "qc/replay/replay_start.h"
#include "qc/replay/replay_stepper.h"
#include "tests/support/recording_canvas.h"
#include "tests/support/temp_folder.h"
#include "tests/survey/line_faults.h"
#include "tests/survey/p111_text.h"
#include "tests/survey/p190_text.h"

#include <algorithm>
#include <cmath>

#include <gtest/gtest.h>

using namespace Domain;
using Gui::PixelPoint;
using Kind = RecordingCanvas::Kind;
using SPs = std::vector<int>;

namespace {

// Pen colours that tell the files apart: nodes of file 1 are looked up in Green, those of file 2
// in Red.
constexpr App::Colour Green = 0x00FF00;
constexpr App::Colour Red = 0x0000FF;

// Both ends are included, so Range(1003, 1017) gives 15 SPs; a first above last gives none.
SPs Range(int first, int last) {
    SPs sps;
    while (first <= last) {
        sps.push_back(first++);
    }
    return sps;
}

// Returns a reference into the shot, so that a test can alter the node before the line is written.
// The node must exist. Streamer and receiver count for kind 'R' alone; for other kinds the first
// match is taken.
Survey::Position &PositionOf(Survey::Shot &shot, char kind, int streamer = 0, int receiver = 0) {
    return *std::ranges::find_if(shot.positions, [=](const Survey::Position &position) {
        return position.node.kind == kind &&
               (kind != 'R' || (position.node.streamer == streamer && position.node.receiver == receiver));
    });
}

// gtest builds a new fixture for each test, so file numbers restart at 1. Within a test Open may
// run repeatedly, and options set before it are expected to hold afterwards.
class ReplayTest : public testing::Test {
  protected:
    // The number goes up with each call, so several files of one test stay side by side; the first
    // is 1.p190.
    std::string Write(const Survey::Line &line) {
        return folder.Write(std::to_string(++fileCount) + ".p190", Survey::P190Text(line));
    }
    // An empty file2 means a replay of one file, and sp 0 starts at the first shot that can be
    // shown.
    void Open(const std::string &file1, const std::string &file2 = {}, int sp = 0) {
        start = OpenReplayFiles({.files = {file1, file2}, .sp = sp});
        // A fatal assertion leaves just this function; the calling test carries on after it.
        ASSERT_TRUE(start.stepper) << start.errorText;
        data.Begin(start.geodesy.DensifyWaypoints(start.waypoints.waypoints), false);
        shownAt = start.stepper->GetStartPosition();
        // The default move shows the frame at the start position itself. It may yield no frame, as
        // when two files share no SP; step.errorText then tells why.
        Go({});
    }
    // The SP that is shown then; 0 at the end.
    int Go(ReplayMove move) {
        // Without a frame, shownAt and data stay as they are, so after the end of the line the
        // last shot is still shown and a move back starts from there.
        step = start.stepper->Move(shownAt, move);
        if (!step.frame) {
            return 0;
        }
        shownAt = step.frame->position;
        data.Show(*step.frame, move.shots < 0);
        return step.frame->sp;
    }
    // Begins with the frame already shown and moves on until Go returns 0, so it must follow Open,
    // and a real SP must not be 0. With shots 1001 to 1009 and interval 3 it gives 1001, 1004,
    // 1007; the next move would pass the end.
    SPs Play(int interval) {
        SPs sps = {data.GetFrame().sp};
        while (const int sp = Go({interval})) {
            sps.push_back(sp);
        }
        return sps;
    }
    // Worked out anew from the current extent at each call, so a result taken before a move or a
    // change of options may differ from one taken after it.
    Gui::PictureGeometry Geometry() const { return Gui::PictureGeometry::OnScreen(*data.GetExtent(), 900, 700, true); }
    RecordingCanvas Draw(ReplayMedium medium = ReplayMedium::Screen) const {
        RecordingCanvas canvas;
        DrawReplay(data, {}, canvas, Geometry(), medium);
        return canvas;
    }
    // Assigning through the base class clears the display flags but leaves the other options, such
    // as those declared in the derived type, untouched. Flags wanted in addition must be set after
    // this call, or it clears them.
    void ShowOnly(bool ReplayDisplayFlags::*flag) {
        static_cast<ReplayDisplayFlags &>(data.Options) = {false, false, false, false, false, false, false, false,
                                                           false, false, false, false, false, false, false};
        data.Options.*flag = true;
    }
    // An ellipse is recorded by two opposite corners, so their mean is the node's centre. The
    // centres come in drawing order, which lets a test address the vessel as the first one.
    std::vector<PixelPoint> Circles(App::Colour colour) const {
        std::vector<PixelPoint> centres;
        for (const auto &circle : Draw().Of(Kind::Ellipse)) {
            if (circle.state.penColour == colour) {
                centres.push_back(
                    {(circle.points[0].x + circle.points[1].x) / 2, (circle.points[0].y + circle.points[1].y) / 2});
            }
        }
        return centres;
    }
    // Degrees clockwise from up, of the bows of all hulls.
    std::vector<double> Headings() const {
        std::vector<double> headings;
        for (const auto &hull : Draw().Of(Kind::Polyline)) {
            // Point 0 is the bow and points 3 and 4 are the two stern corners, so the vector runs
            // from the middle of the stern to the bow.
            const double x = hull.points[0].x - (hull.points[3].x + hull.points[4].x) / 2;
            const double y = hull.points[0].y - (hull.points[3].y + hull.points[4].y) / 2;
            // Pixel y grows downwards, hence -y. A bow 10 pixels above the stern gives atan2(0,
            // 10) = 0 degrees, one 10 pixels to the right gives 90.
            headings.push_back(std::atan2(x, -y) / App::DegToRad);
        }
        return headings;
    }

    TempFolder folder;
    int fileCount = 0;
    ReplayStart start;
    // Result of the latest move, kept even when it has no frame, so that its texts can be checked
    // after the end.
    ReplayStep step;
    ReplayData data;
    // Position of the last frame shown, from which the next move counts; Open sets it to the start
    // position.
    std::int64_t shownAt = -1;
};

} // namespace

// Plays each case forwards and then back over the same SPs. In "a wide gap" the shots present are
// 1001, 1002, 1018, 1019 and 1020, so two shots on from 1001 is 1018, and two back from 1018 is
// 1001: the interval counts shots, not SP numbers. In "gaps in both" an SP missing from either
// file drops out, which leaves 1001, 1004, 1006 and 1007.
TEST_F(ReplayTest, ShowsTheShotsThatBothFilesHave) {
    const struct {
        const char *name;
        Survey::LineParms file1;
        std::optional<Survey::LineParms> file2;
        int startSP;
        int interval;
        SPs shown;
    } cases[] = {
        {"interval 3", {.shots = 9}, {}, 0, 3, {1001, 1004, 1007}},
        {"falling", {.shots = 6, .spStep = -2}, {}, 998, 1, {997, 995, 993, 991}},
        {"a wide gap", {.shots = 20, .missingSPs = Range(1003, 1017)}, {}, 0, 2, {1001, 1018, 1020}},
        {"repeated SPs", {.shots = 2, .names = {"A", "B"}}, {{.shots = 2}}, 0, 1, {1001, 1002, 1001, 1002}},
        {"gaps in both",
         {.shots = 7, .missingSPs = {1005}},
         {{.shots = 9, .missingSPs = {1002, 1003}}},
         0,
         1,
         {1001, 1004, 1006, 1007}},
        {"a late and short file 2", {.shots = 30}, {{.shots = 2, .firstSP = 1020}}, 0, 1, {1020, 1021}},
        {"file 2 the other way", {.shots = 3}, {{.shots = 3, .firstSP = 1003, .spStep = -1}}, 0, 1, Range(1001, 1003)},
    };
    for (const auto &[name, file1, file2, startSP, interval, shown] : cases) {
        SCOPED_TRACE(name);
        Open(Write(Survey::MakeLine(file1)), file2 ? Write(Survey::MakeLine(*file2)) : "", startSP);
        // Expected in the case where file 2 begins at 1020, since the first SP of file 1, 1001, is
        // not in it.
        EXPECT_EQ(start.isSPMissingInFile2, file2 && file2->firstSP == 1020);
        EXPECT_EQ(Play(interval), shown);
        EXPECT_EQ(step.errorText + step.skippedLinesText, "");

        // Play ended on a move without a frame, so the data still hold the last SP shown, and the
        // way back starts there.
        SPs back = {data.GetFrame().sp};
        while (back.size() < shown.size()) {
            back.insert(back.begin(), Go({-interval, true}));
        }
        EXPECT_EQ(back, shown);
    }
}

// The files share 1002 to 1004 and 1021 to 1029. Start SP 1015 lies in the gap, so the replay
// begins at 1021, and one shot back crosses the gap to 1004. With true as its second value, a move
// that would overshoot stops at the outermost common shot: -50 gives 1002 and 50 gives 1029. The
// ends differ: a further step back shows 1002 again, but a step on from 1029 gives no frame.
TEST_F(ReplayTest, StepsStopAtTheEndsAndGoBackBeforeTheStart) {
    const Survey::Line line = Survey::MakeLine({.shots = 30, .missingSPs = Range(1005, 1020)});
    for (const std::string &file : {Write(line), folder.Write("line.p111", Survey::P111Text(line))}) {
        Open(file, Write(Survey::MakeLine({.shots = 28, .firstSP = 1002})), 1015);
        EXPECT_EQ(data.GetFrame().sp, 1021);
        EXPECT_EQ(Go({-1, true}), 1004);
        EXPECT_EQ(Go({-50, true}), 1002);
        EXPECT_EQ(Go({-1, true}), 1002);
        EXPECT_EQ(Go({50, true}), 1029);
        EXPECT_EQ(Go({1, true}), 0);
    }
}

TEST_F(ReplayTest, SaysWhyItCannotStart) {
    const std::string file = Write(Survey::MakeLine({.shots = 3}));
    const std::string text = folder.Read("1.p190");
    // Cut just behind the line break before the first vessel record, which leaves a file that has
    // a header but no shot.
    const std::string header = folder.Write("header.p190", text.substr(0, text.find("\nV") + 1));
    const std::string missing = folder.Path("missing.p190");
    EXPECT_EQ(OpenReplayFiles({.files = {missing, ""}}).errorText, "Please select one or two files.");
    EXPECT_TRUE(OpenReplayFiles({.files = {file, missing}}).errorText.starts_with("Cannot open file:\n\n" + missing));
    EXPECT_EQ(OpenReplayFiles({.files = {header, ""}}).errorText, "Unable to find first shot in file " + header);

    // SP 990 lies before the line. This is no error: there is no stepper and no text, but start.sp
    // offers the first SP, 1001.
    start = OpenReplayFiles({.files = {file, ""}, .sp = 990});
    EXPECT_FALSE(start.stepper);
    EXPECT_EQ(start.errorText, "");
    EXPECT_EQ(start.sp, 1001);

    // Both files open, so a stepper exists and Open's assertion holds; the lack of a common SP
    // comes to light in the first move.
    Open(file, Write(Survey::MakeLine({.shots = 3, .firstSP = 5000})));
    EXPECT_EQ(step.errorText, "From the start SP on, the two files have no shotpoint in common.");

    // A missing file 1 does not prevent a replay of file 2, which keeps its own colour.
    Open(missing, file);
    EXPECT_TRUE(Circles(Green).empty());
    EXPECT_FALSE(Circles(Red).empty());
}

TEST_F(ReplayTest, TakesWaypointsFromTheUserTheHeaderOrTheRecords) {
    const Survey::Line line = Survey::MakeLine({.shots = 3});
    const std::string planned =
        folder.Write("planned.p190", Survey::P190Text(line, {.waypoints = {{{5e5, 67e5}, {5e5, 6725e3}}}}));
    // The explicit empty list yields a header without waypoints.
    const std::string bare =
        folder.Write("bare.p190", Survey::P190Text(line, {.waypoints = std::vector<std::pair<double, double>>()}));
    // File 1 is the bare one in each call, so header waypoints can come from file 2 alone. The
    // result also stays in start, whose geodesy is used further down.
    const auto chosen = [&](const std::string &file2, const char *lines) {
        start = OpenReplayFiles(
            {.files = {bare, file2}, .waypoints = {WaypointSource::UserDefined, ParseWaypointLines(lines)}});
        return std::pair(start.waypoints.source, FormatWaypointLines(start.waypoints.waypoints));
    };
    // User lines win over the header of file 2. Spaces around a number do no harm, but the five
    // lines leave just two points: even the well-formed 7,8 behind the line without a comma is not
    // among them.
    EXPECT_EQ(chosen(planned, " 1.5 ,2\n3, 4x\n3, 4\n5 6\n7,8"),
              std::pair(WaypointSource::UserDefined, std::string("1.5, 2\n3, 4")));
    const Survey::Position &first = line.shots.front().Vessel();
    const Survey::Position &last = line.shots.back().Vessel();
    EXPECT_EQ(chosen("", ""),
              std::pair(WaypointSource::FirstAndLastRecords,
                        FormatWaypointLines({{first.easting, first.northing}, {last.easting, last.northing}})));
    // This text gives no usable pair of user waypoints, so the header of file 2 is next in turn.
    EXPECT_EQ(chosen(planned, "\n1,2"),
              std::pair(WaypointSource::Preplot, std::string("500000, 6700000\n500000, 6725000")));

    // On its central meridian UTM has the scale 0.9996.
    const std::vector<P1Waypoint> dense = start.geodesy.DensifyWaypoints(start.waypoints.waypoints);
    // The planned line is 25 km long. Points 10 km apart on the ground are 9996 m apart on the
    // grid, so the third northing is 6700000 + 2 * 9996 = 6719992. The flag marks the given
    // waypoints at the ends, not the points put in between.
    ASSERT_EQ(dense.size(), 4u);
    EXPECT_NEAR(dense[2].northing, 6719992, 0.01);
    EXPECT_TRUE(dense[0].flag && !dense[1].flag && dense[3].flag);
    // The limits are in degrees and reach one degree beyond the waypoints: easting 500000 is the
    // central meridian, here 3 degrees, so xMin is 2.
    const App::BoundingBox limits = start.geodesy.GetLimitsAround(start.waypoints.waypoints);
    EXPECT_NEAR(limits.xMin, 2, 1e-6);
    EXPECT_NEAR(limits.yMax, Survey::ToLatLon({}, 5e5, 6725e3).latitude / App::DegToRad + 1, 1e-6);
}

TEST_F(ReplayTest, TheViewFitsFollowsOrStaysInEachOrientation) {
    enum View { Fitted, LineRelative, Zoomed, Frozen };
    const Survey::Line line = Survey::MakeLine({.shots = 10});
    const std::string file = Write(line);
    const Survey::Position &first = line.shots.front().Vessel();
    // The line runs from the first vessel position to the last; dE and dN give its direction and
    // length for all expectations below.
    const double dE = line.shots.back().Vessel().easting - first.easting;
    const double dN = line.shots.back().Vessel().northing - first.northing;
    const double length = std::hypot(dE, dN);
    const struct {
        ReplayOrientation orientation;
        // Unit vector of the sailing direction in pixels, with north negated because pixel y grows
        // downwards.
        PixelPoint ahead; // on the screen
    } orientations[] = {{ReplayOrientation::NorthUp, {dE / length, -dN / length}},
                        {ReplayOrientation::LineUp, {0, -1}},
                        {ReplayOrientation::LineRight, {1, 0}}};
    for (const auto &[orientation, ahead] : orientations) {
        for (const View view : {Fitted, LineRelative, Zoomed, Frozen}) {
            SCOPED_TRACE(std::to_string(static_cast<int>(orientation)) + ", view " + std::to_string(view));
            ShowOnly(&ReplayDisplayFlags::vessels);
            data.Options.lineRelative = view == LineRelative;
            data.Options.freezeGrid = view == Frozen;
            Open(file);
            data.SetOrientation(orientation);
            if (view == Zoomed) {
                // An extent set by the user, larger than the 900 by 700 window, takes the place of
                // the fitted one.
                data.SetUserExtent(Geometry().ToWorld(Gui::PixelRect{0, 0, 2000, 1000}));
            }
            // Scale and vessel position are taken before playing, to be compared with those after
            // the last shot.
            const double scale = Geometry().xScale;
            const PixelPoint before = Circles(Green).at(0);
            EXPECT_EQ(Play(3), SPs({1001, 1004, 1007, 1010}));
            EXPECT_NEAR(Headings().at(0), std::atan2(ahead.x, -ahead.y) / App::DegToRad, 2);

            if (view != Fitted) {
                // A frozen view stays put, so the vessel travels the whole line across the screen.
                // The line-relative and zoomed views move along with it, so it stays where it was.
                const double moved = view == Frozen ? length * scale : 0;
                EXPECT_NEAR(Geometry().xScale, scale, 1e-6);
                EXPECT_NEAR(Circles(Green).at(0).x, before.x + moved * ahead.x, 1);
                EXPECT_NEAR(Circles(Green).at(0).y, before.y + moved * ahead.y, 1);
                continue;
            }
            // Every receiver lies where it was from the vessel, and all are in view.
            ReplayOptions options = data.Options;
            options.receivers = true;
            // SetOptions fits the extent to the receivers too, which the check of the margins
            // below relies on.
            data.SetOptions(options);
            const std::vector<PixelPoint> circles = Circles(Green);
            // Circle 0 is the vessel; the receivers follow in the order of the records.
            std::size_t index = 1;
            for (const Survey::Position &receiver : line.shots.back().positions) {
                if (receiver.node.kind == 'R') {
                    const double east = receiver.easting - first.easting - dE;
                    const double north = receiver.northing - first.northing - dN;
                    // The offset from the vessel is split into a part along the line and a part to
                    // its right. On the screen, right of (x, y) is (-y, x): with ahead (0, -1),
                    // line up, that is (1, 0). The same sums thus serve all three orientations.
                    const double along = (east * dE + north * dN) / length * Geometry().xScale;
                    const double right = (east * dN - north * dE) / length * Geometry().xScale;
                    const PixelPoint at = circles.at(index++);
                    EXPECT_NEAR(at.x, circles[0].x + along * ahead.x - right * ahead.y, 1);
                    EXPECT_NEAR(at.y, circles[0].y + along * ahead.y + right * ahead.x, 1);
                    EXPECT_TRUE(at.x >= 50 && at.x <= 850 && at.y >= 50 && at.y <= 650);
                }
            }
        }
    }
}

TEST_F(ReplayTest, TheViewFitsWhatIsDrawnAndShowsItInTheMiddle) {
    Survey::Line line = Survey::MakeLine({.shots = 2});
    for (Survey::Shot &shot : line.shots) {
        // Puts one tail buoy 530 km to the east, so that the width of the extent shows whether
        // buoys were counted.
        PositionOf(shot, 'T').easting += 530'000;
    }
    const std::string file = Write(line);
    ShowOnly(&ReplayDisplayFlags::vessels);
    Open(file);
    const auto hull = Draw().Of(Kind::Polyline).at(0);
    for (const PixelPoint corner : hull.points) {
        EXPECT_TRUE(corner.x >= 0 && corner.x <= 900 && corner.y >= 0 && corner.y <= 700);
    }
    // The far buoy is not drawn, so it must not widen the view.
    EXPECT_LT(data.GetExtent()->xMax - data.GetExtent()->xMin, 1000);

    ReplayOptions options = data.Options;
    options.buoys = true;
    data.SetOptions(options);
    EXPECT_GT(data.GetExtent()->xMax - data.GetExtent()->xMin, 500'000);
    const App::BoundingBox &wide = *data.GetExtent();
    // Half the window height of 700 is 350; the easting does not matter to y in a view with north
    // up.
    EXPECT_NEAR(Geometry().ToPixel(0, (wide.yMin + wide.yMax) / 2).y, 350, 1);
    // With both files switched off there is nothing to fit, yet an extent must remain, because
    // Geometry dereferences it.
    options.files = {false, false};
    data.SetOptions(options);
    EXPECT_TRUE(data.GetExtent());
}

TEST_F(ReplayTest, MissingAndBlankRecordsSpoilNeitherHeadingsNorTheView) {
    Survey::Line line = Survey::MakeLine({.shots = 4});
    const Survey::NodeId buoy = PositionOf(line.shots[1], 'T').node;
    // The second shot loses one of its two tail buoys.
    std::erase_if(line.shots[1].positions, [&](const Survey::Position &position) { return position.node == buoy; });
    std::string text = Survey::P190Text(line);
    std::size_t vessel = 0;
    // Each search starts behind the previous hit, so vessel ends at the line break before the
    // third shot's vessel record.
    for (int shot = 0; shot < 3; ++shot) {
        vessel = text.find("\nV", vessel + 1);
    }
    // As vessel points at the line break, adding 47 gives column 47 of the record. The 18 blanks
    // wipe out its grid easting and northing and keep the record's length.
    text.replace(vessel + 47, 18, 18, ' ');
    const std::string file = folder.Write("blank.p190", text);

    ShowOnly(&ReplayDisplayFlags::buoys);
    Open(file);
    // Buoys expected at shots 2, 3 and 4. The gap at shot 2 must not turn the hulls away from the
    // line's direction of about 32 degrees, nor stretch the view.
    for (const std::size_t buoys : {1, 2, 2}) {
        Go({1});
        ASSERT_EQ(Headings().size(), buoys);
        for (const double heading : Headings()) {
            EXPECT_NEAR(heading, 32, 10);
        }
        EXPECT_LT(data.GetExtent()->xMax - data.GetExtent()->xMin, 1000);
    }

    ShowOnly(&ReplayDisplayFlags::vessels);
    data.Options.lineRelative = true;
    Open(file);
    const PixelPoint before = Circles(Green).at(0);
    // The third shot has no vessel position, so no circle is drawn. At the fourth the vessel must
    // be back at its old place on the screen.
    Go({2});
    EXPECT_TRUE(Circles(Green).empty());
    Go({1});
    EXPECT_NEAR(Circles(Green).at(0).x, before.x, 1);
    EXPECT_NEAR(Circles(Green).at(0).y, before.y, 1);
}

// Receivers are joined where their numbers differ by the streamer's usual step, and labels stand
// at the ends of each joined run. For 30, 20, 10, 40 the step is 10, so 10 and 40 stay apart: two
// segments, and labels at 30, 10 and 40. For 1, 2, 2, 3 the repeated number splits the streamer,
// but where all numbers are 7 it is joined throughout.
TEST_F(ReplayTest, StreamersJoinOnlyNeighbouringReceivers) {
    const struct {
        SPs numbers;
        std::size_t segments;
        std::vector<std::string> labels;
    } cases[] = {{{1, 2, 3, 4}, 3, {"R1 S01", "R4 S01"}},
                 {{30, 20, 10, 40}, 2, {"R30 S01", "R10 S01", "R40 S01"}},
                 {{1, 2, 2, 3}, 2, {"R1 S01", "R2 S01", "R2 S01", "R3 S01"}},
                 {{7, 7, 7, 7}, 3, {"R7 S01", "R7 S01"}}};
    for (const auto &[numbers, segments, labels] : cases) {
        Survey::Line line = Survey::MakeLine({.streamers = 1, .groups = 4, .shots = 2});
        auto number = numbers.begin();
        // One streamer of four groups has four receivers, just as many as there are numbers in a
        // case.
        for (Survey::Position &position : line.shots[0].positions) {
            position.node.receiver = position.node.kind == 'R' ? *number++ : 0;
        }
        ShowOnly(&ReplayDisplayFlags::streamers);
        data.Options.labels = true;
        Open(Write(line));
        EXPECT_EQ(Draw().Of(Kind::Line).size(), segments);
        const std::vector<std::string> texts = Draw().Texts();
        EXPECT_EQ(std::vector(texts.begin() + 1, texts.end()), labels); // behind the title
    }
}

TEST_F(ReplayTest, DrawsDepthColoursEllipsesAndHints) {
    Survey::Line line = Survey::MakeLine({.shots = 2});
    // Receiver 7 of streamer 2 goes to depth 30, the top of the colour range set below, and so
    // turns blue; the other 23 of the 24 receivers stay red.
    Survey::DeepenReceiver(line, 2, 7, 1001, 30);
    ShowOnly(&ReplayDisplayFlags::receivers);
    data.Options.plotStreamerDepths = data.Options.errorEllipses = true;
    data.Options.depthMin = 15;
    data.Options.depthMax = 30;
    Open(folder.Write("line.p111", Survey::P111Text(line, {.errorEllipses = true})));
    EXPECT_EQ(Circles(App::Colours::Red).size(), 23u);
    const std::vector<PixelPoint> deep = Circles(App::Colours::Blue);
    ASSERT_EQ(deep.size(), 1u);
    const Survey::Position &receiver = PositionOf(line.shots[0], 'R', 2, 7);
    EXPECT_NEAR(Geometry().ToWorld(deep[0]).y, receiver.northing, 1);

    // An offset of 3 pixels both ways is a hit although it is 4.2 pixels away, while 4 pixels
    // sideways is a miss: the reach is measured per axis, not as a radius.
    const auto hints = FindPointsAt(data, Geometry(), {deep[0].x + 3, deep[0].y - 3});
    ASSERT_EQ(hints.size(), 1u);
    EXPECT_TRUE(hints[0].starts_with("R7 ") && hints[0].ends_with(" (sma=3.2)")) << hints[0];
    EXPECT_TRUE(FindPointsAt(data, Geometry(), {deep[0].x + 4, deep[0].y}).empty());

    data.SetOrientation(ReplayOrientation::LineUp);
    const auto ellipse = Draw().Of(Kind::RotatedEllipse).at(0);
    // For a rotated ellipse the second point holds the half axes in pixels; dividing by the scale
    // gives metres again.
    EXPECT_NEAR(ellipse.points[1].x / Geometry().xScale, 2.6, 1e-6);
    EXPECT_NEAR(ellipse.points[1].y / Geometry().xScale, 1.5, 1e-6);
    // Turning the picture line up takes the line's direction off the ellipse's angle: 47.3 - 32 =
    // 15.3 degrees.
    EXPECT_NEAR(ellipse.angle / App::DegToRad, 47.3 - 32, 2);
}

// P1/90 text carries no ellipse here, so the hint is the bare node name without the "(sma=...)"
// part.
TEST_F(ReplayTest, AHintGivesNoAxisWhereTheFileHasNoEllipse) {
    const Survey::Line line = Survey::MakeLine({.shots = 2});
    Open(Write(line));
    const Survey::Position &vessel = line.shots[0].Vessel();
    EXPECT_EQ(FindPointsAt(data, Geometry(), Geometry().ToPixel(vessel.easting, vessel.northing)).at(0), "V1");
}

TEST_F(ReplayTest, NoLabelHidesANode) {
    const Survey::Line line = Survey::MakeLine({.shots = 2});
    // The same line in both files puts their nodes on top of each other, the most crowded case for
    // labels.
    Open(Write(line), Write(line));
    data.Options.labels = true;
    const RecordingCanvas canvas = Draw();
    const auto firstNode =
        std::ranges::find(canvas.figures, Green, [](const auto &figure) { return figure.state.penColour; });
    // Makes sure that there are plenty of labels, or the count of zero below would prove nothing.
    // Later figures cover earlier ones, so no text may follow the first node.
    EXPECT_GT(canvas.Texts().size(), 48u);
    EXPECT_EQ(std::ranges::count(firstNode, canvas.figures.end(), Kind::Text, &RecordingCanvas::Figure::kind), 0);
}

TEST_F(ReplayTest, ThePageHasRoomForTheBow) {
    // A relative path, so the test must run from the folder that contains examples.
    Open("examples/survey/1001P001.p190");
    ShowOnly(&ReplayDisplayFlags::vessels);
    RecordingCanvas page;
    DrawReplay(data, {}, page, Geometry().OnPaper({0, 0, 1075, 745}, true), ReplayMedium::Paper);
    // The bow must lie on the page, within 100 units of its upper edge.
    const PixelPoint bow = page.Of(Kind::Polyline).back().points.at(0);
    EXPECT_TRUE(bow.y > 0 && bow.y < 100) << bow.y;
}

TEST_F(ReplayTest, PlannedWaypointsWithoutGridCoordinatesAreNotUsed) {
    std::string text = Survey::P111Text(Survey::MakeLine({.shots = 2}));
    // Writes the current text at each call, so the change below takes effect in the second one.
    const auto source = [&] {
        return OpenReplayFiles({.files = {folder.Write("line.p111", text)}, .waypoints = {}}).waypoints.source;
    };
    EXPECT_EQ(source(), WaypointSource::Preplot);
    const std::size_t points = text.find("\nN1,1,") + 1;
    // Replaces the whole record between its line breaks. The new one has two points with latitude
    // and longitude but empty grid fields, so the waypoints fall back to the vessel records.
    text.replace(points, text.find('\n', points) - points, "N1,1,1,1,1001,,,,60.5,3.1,,1002,,,,60.6,3.1,");
    EXPECT_EQ(source(), WaypointSource::FirstAndLastRecords);
}

TEST_F(ReplayTest, LabelsTheGridUnlessTurnedAndPrintsInBlack) {
    Open(Write(Survey::MakeLine({.shots = 2})));
    data.Options.gridE = 100;
    // Grid lines just 4 m apart leave no room for labels, so no northing, which would begin with
    // 67, may appear, while eastings every 100 m are labelled.
    data.Options.gridN = 4;
    const RecordingCanvas page = Draw(ReplayMedium::Paper);
    const auto texts = page.Of(Kind::Text);
    const auto label = std::ranges::find(texts, "505200", &RecordingCanvas::Figure::text);
    ASSERT_NE(label, texts.end());
    // The label starts 2 pixels to the right of its grid line.
    EXPECT_NEAR(label->points[0].x, Geometry().ToPixel(505200, 0).x + 2, 1);
    for (const auto &text : texts) {
        EXPECT_FALSE(text.text.starts_with("67"));
        EXPECT_EQ(text.state.fontColour, App::Colours::Black);
        EXPECT_EQ(text.state.brushStyle, Gui::BrushStyle::Clear);
    }
    EXPECT_EQ(page.Of(Kind::Polyline).at(0).state.penColour, App::Colours::Black);

    // In a turned view the grid labels are left out, and the title is the one text that remains.
    data.SetOrientation(ReplayOrientation::LineRight);
    EXPECT_EQ(Draw().Texts(), std::vector<std::string>{"Velkor Limited - Tarvomi   "});
}
