/*
 * Checks the arithmetic between world and pixel coordinates and the division of scale strips,
 * mostly without showing a window. MapCoordinates ties a setup to a widget and an image; a test
 * sets an extent, zooms, drags or turns it and compares the mapping with numbers worked out by
 * hand or with a rule that must hold for random views. The strip tests first check the calculated
 * divisions and labels and then where a recording canvas receives them.
 */
#include "gui/plot/painter_canvas.h"
#include "gui/plot/plot_image_setup.h"
#include "gui/plot/scale_strip.h"
#include "tests/support/recording_canvas.h"

#include <cmath>
#include <random>

#include <QImage>
#include <QWidget>
#include <gtest/gtest.h>

using namespace Gui;
using App::BoundingBox;

namespace {

// The setup is built before the constructor's body resizes the box, so it must read the size
// later, when an extent is set. Margins of 23 and 17 pixels leave 424 x 310 for the extent.
struct MapCoordinates : testing::Test {
    QWidget box;
    QImage image;
    PlotImageSetup setup{box, image};

    MapCoordinates() { box.resize(470, 344); }
};

} // namespace

TEST_F(MapCoordinates, TheExtentLiesInTheBottomLeftOfTheMiddleView) {
    // The width allows 424 / 848 = 0.5 pixels a unit and the height 3.1. Equal scales take the
    // smaller, so the 100 units of height fill just 50 pixels above the bottom margin.
    setup.SetExtent(0, 848, 0, 100);
    EXPECT_EQ(setup.GetVisiblePixelRect(), (PixelRect{470, 344, 940, 688}));
    // The image is one view in size although its pixel coordinates start at (470, 344); whoever
    // reads it must subtract that offset.
    EXPECT_EQ(image.deviceIndependentSize(), QSizeF(470, 344));
    EXPECT_EQ(setup.WorldToPixel(0, 0), (PixelPoint{493, 671}));
    EXPECT_EQ(setup.WorldToPixel(848, 100), (PixelPoint{917, 621}));
    // The exact place is (493.5, 670.5), and the fractions are cut off.
    EXPECT_EQ(setup.WorldToPixelInt(1, 1), (PixelPoint{493, 670}));
    EXPECT_EQ(setup.WorldUnitsPerPixel(), 2);
    EXPECT_EQ(setup.GetVisibleWorldRect(), (BoundingBox{-46, 894, -34, 654}));

    setup.equalScales = false;
    // An empty range and one with NAN are both ignored. The extent of 848 x 100 stays, and with
    // free scales its height now fills all 310 pixels: 671 - 310 = 361.
    setup.SetExtent(5, 5, 0, 1);
    setup.SetExtent(0, NAN, 0, 1);
    setup.Recalculate();
    EXPECT_EQ(setup.WorldToPixel(848, 100), (PixelPoint{917, 361}));

    // Built from a plain size, the setup has no views around it and its pixels start at (0, 0).
    PlotImageSetup page(1000, 700);
    page.SetExtent(0, 900, 0, 630);
    EXPECT_EQ(page.GetVisiblePixelRect(), (PixelRect{0, 0, 1000, 700}));
    EXPECT_EQ(page.WorldToPixel(0, 630), (PixelPoint{50, 35}));
}

TEST_F(MapCoordinates, ZoomsPansAndTurns) {
    setup.SetExtent(0, 100, 0, 100);
    setup.ZoomIn();
    // A zoom step takes a twentieth of the range off each side, and zooming out adds as much.
    EXPECT_EQ(setup.GetExtent(), (BoundingBox{5, 95, 5, 95}));
    setup.ZoomExtents();
    setup.ZoomOut();
    EXPECT_EQ(setup.GetExtent(), (BoundingBox{-5, 105, -5, 105}));

    setup.SetExtent(0, 212, 0, 155);
    // The scale is 2 pixels a unit and drags add up: (100, 10) pixels are 50 units in x and 5 in
    // y.
    setup.DragImage(60, 0);
    setup.DragImage(40, 10);
    setup.CommitDrag();
    EXPECT_EQ(setup.GetExtent(), (BoundingBox{-50, 162, 5, 160}));
    // Pixel x 593 is 100 right of the margin, so 50 units above -50, which is 0; y runs from 5 at
    // pixel 671 to 55 at 571.
    setup.ZoomToPixelRect(593, 571, 613, 671);
    EXPECT_EQ(setup.GetExtent(), (BoundingBox{0, 10, 5, 55}));

    setup.SetOrientation(PlotOrientationMode::Right, 0);
    // Turns about (106, 77.5), the middle of the extent last given to SetExtent and not of the
    // zoomed one. The point one unit above it goes one unit to the right.
    EXPECT_NEAR(setup.Rotate(106, 78.5, false).x, 107, 1e-9);
    setup.SetOrientation(PlotOrientationMode::Up, 45);
    EXPECT_NEAR(setup.Rotate(107, 78.5, false).x, 106, 1e-9);
    EXPECT_NEAR(setup.Rotate(107, 78.5, false).y, 77.5 + std::sqrt(2), 1e-9);
}

TEST_F(MapCoordinates, ThePointUnderTheWheelStaysInEveryView) {
    std::mt19937 random(1);
    const auto any = [&](double low, double high) { return std::uniform_real_distribution(low, high)(random); };
    for (int view = 0; view < 200; ++view) {
        setup.equalScales = view % 2 == 0;
        setup.SetOrientation(static_cast<PlotOrientationMode>(view % 3), any(0, 360));
        // The ranges for the lower and upper bounds don't overlap, so each extent is one that
        // SetExtent accepts.
        setup.SetExtent(any(0, 4e5), any(5e5, 6e5), any(-7e6, 0), any(1, 7e6));
        for (int step = 0; step < 10; ++step) {
            setup.DragImage(any(-300, 300), any(-300, 300));
            setup.CommitDrag();
            const PixelPoint mouse{any(470, 940), any(344, 688)};
            const App::Coord2D world = setup.PixelToWorld(mouse.x, mouse.y);
            setup.ZoomAt(mouse.x, mouse.y, random() % 2 == 0);
            ASSERT_NEAR(setup.WorldToPixel(world.x, world.y).x, mouse.x, 1e-6);
            ASSERT_NEAR(setup.WorldToPixel(world.x, world.y).y, mouse.y, 1e-6);
        }
    }
}

TEST_F(MapCoordinates, ALineKeepsItsPlaceAtAZoomOfABillionAndZoomingEnds) {
    setup.zoomDivisor = 5;
    setup.SetExtent(0, 1000, 0, 1000);
    const PixelPoint centre = setup.WorldToPixel(500, 500);
    // Each step leaves 0.6 of the range, and 0.6 to the power of 41 is about one part in 1.25
    // billion.
    for (int step = 0; step < 41; ++step) {
        setup.ZoomIn();
    }
    const PixelPoint from = setup.WorldToPixel(0, 250);
    const PixelPoint to = setup.WorldToPixel(1000, 750);
    // The ends lie further out than a 32-bit integer can count, yet the visible piece must be
    // exact.
    ASSERT_GT(to.x - from.x, 310e9);
    const auto canvas = CreatePlotterCanvasNormal(image);
    canvas->MoveTo(from.x, from.y);
    canvas->LineTo(to.x, to.y);
    // The line rises 500 over 1000 and runs through the centre, which zooming doesn't move. So 100
    // pixels to the right it is 50 higher, which means a smaller y.
    for (const int dx : {-100, 0, 100}) {
        const QPointF pixel = QPointF(centre.x + dx, centre.y - dx / 2) - image.offset();
        EXPECT_EQ(image.pixelColor((pixel * image.devicePixelRatio()).toPoint()), QColor(Qt::white)) << dx;
    }

    for (const bool out : {false, true}) {
        // Without a limit, 3000 steps of 0.6 would fall below the smallest double, and
        // neighbouring pixels would get the same world value.
        for (int step = 0; step < 3000; ++step) {
            setup.ZoomAt(600, 500, out);
        }
        EXPECT_LT(setup.PixelToWorldX(600), setup.PixelToWorldX(601));
        EXPECT_TRUE(std::isfinite(setup.GetVisibleWorldRect().xMax));
        EXPECT_EQ(setup.WorldUnitsPerPixel() > 1, out);
    }
}

TEST(ScaleStrip, DividesARange) {
    // Except in the last row, the division width times the number of labels plus the two end
    // pieces gives the strip's width: 5 x 88.89 + 2 x 27.78 = 500. An input of 0 divisions gives
    // an empty result.
    const std::pair<ScaleCalculatorInput, ScaleCalculatorResult> cases[] = {
        {{500, 0, 1000, 5}, {100, 0, 0, 0, 0, {100, 300, 500, 700, 900}}},
        {{500, 50, 1050, 5}, {88.89, 27.78, 0, 27.78, 1100, {200, 400, 600, 700, 900}}},
        {{600, 0, 3.5, 10}, {250, 0, 0, 100, 4, {1, 2}}},
        {{500, 2, 2.4, 5}, {500, 0, 0, 0, 0, {2.2}}},
        {{280, 0.1, 2.9, 9}, {100, 90, 0.5, 90, 2.5, {1.5}}},
        {{500, 0, 305, 3}, {163.89, 0, 0, 8.33, 350, {50, 150, 250}}},
        {{500, 2.01, 2.03, 5}, {500, 0, 0, 0, 0, {2}}},
        {{500, 7, 9, 1}, {500, 0, 0, 0, 0, {7}}},
        {{500, 7, 9, 0}, {}},
    };
    for (const auto &[input, expected] : cases) {
        SCOPED_TRACE(input.to);
        const ScaleCalculatorResult result = CalculateScale(input);
        EXPECT_EQ(result.labels, expected.labels);
        // The expected widths are rounded to two decimals, hence the tolerance; the labels must
        // match exactly.
        EXPECT_NEAR(result.divisionWidth, expected.divisionWidth, 0.005);
        EXPECT_NEAR(result.leadWidth, expected.leadWidth, 0.005);
        EXPECT_NEAR(result.trailWidth, expected.trailWidth, 0.005);
        EXPECT_EQ(result.leadLabel, expected.leadLabel);
        EXPECT_EQ(result.trailLabel, expected.trailLabel);
    }
}

TEST(ScaleStrip, LabelsStandAtTheirValuesWhichRiseToTheRightAndUpwards) {
    for (const bool horizontal : {true, false}) {
        ScalePlotter strip({.horizontal = horizontal, .fontSize = 8, .leftMargin = horizontal ? 60.0 : 0});
        strip.SetSize(horizontal ? 330 : 60, horizontal ? 24 : 90);
        RecordingCanvas canvas;
        strip.Plot(&canvas);
        // Until a range is set, the strip draws nothing.
        EXPECT_TRUE(canvas.figures.empty());

        strip.SetRange(0, 1000);
        strip.Plot(&canvas);
        ASSERT_EQ(canvas.Texts(), (std::vector<std::string>{"100", "300", "500", "700", "900"}));
        const PixelPoint corner = canvas.Of(RecordingCanvas::Kind::Text)[0].points[0];
        // Lying, 330 - 60 = 270 pixels make five divisions of 54, the first centred at 60 + 27.
        // Standing, they are 18 high and the first is at the bottom, centred at 90 - 9. The text's
        // corner is a further 9 left and 6 up, half its size.
        EXPECT_EQ(corner, (horizontal ? PixelPoint{60 + 27 - 9, 6} : PixelPoint{30 - 9, 90 - 9 - 6}));
        EXPECT_EQ(canvas.Of(RecordingCanvas::Kind::Rectangle)[0].state.brushColour, 0x808080u);
        EXPECT_EQ(canvas.Of(RecordingCanvas::Kind::Rectangle)[1].state.brushColour, 0u);
    }
}
