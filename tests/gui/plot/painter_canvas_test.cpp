/*
 * Checks the painter canvases pixel by pixel on small images, and the clipping and thinning of
 * polylines that go with them. Drawings are passed as functions, so that the same one can run at
 * several scales and on a page painter. Results are read back either as a text picture of the
 * pixels, as the box around what was drawn, or as a comparison with a second image drawn in a
 * simpler way. The expected pixels fix the edge rules: a line omits its end pixel, and a rectangle
 * its right and bottom border.
 */
#include "graphics/canvas_geometry.h"
#include "gui/plot/painter_canvas.h"
#include "gui/plot/plot_image_setup.h"

#include <cmath>
#include <functional>
#include <random>

#include <QImage>
#include <QPainter>
#include <gtest/gtest.h>

using namespace Gui;
using namespace App::Colours;

namespace {

QImage Blank(int width, int height, double scale = 1, QColor colour = Qt::black) {
    QImage image = CreateCanvasImage(width, height, scale);
    image.fill(colour);
    return image;
}

// '#' white, 'r' red, '.' black, the rows joined by blanks.
std::string Picture(const QImage &image) {
    std::string text;
    for (int y = 0; y < image.height(); ++y) {
        text += y == 0 ? "" : " ";
        for (int x = 0; x < image.width(); ++x) {
            const QRgb pixel = image.pixel(x, y);
            // A blended colour shows as '?', so smoothed edges make a comparison fail.
            text += pixel == 0xFFFFFFFF ? '#' : pixel == 0xFFFF0000 ? 'r' : pixel == 0xFF000000 ? '.' : '?';
        }
    }
    return text;
}

// The smallest rectangle around the pixels that are not opaque black, or a null one if there are
// none. A null within means the whole image.
QRect InkedBox(const QImage &image, QRect within = {}) {
    within = within.isNull() ? image.rect() : within;
    QRect box;
    for (int y = within.top(); y <= within.bottom(); ++y) {
        for (int x = within.left(); x <= within.right(); ++x) {
            box |= image.pixel(x, y) == 0xFF000000 ? QRect() : QRect(x, y, 1, 1);
        }
    }
    return box;
}

void Line(PlotterCanvas &canvas, double x1, double y1, double x2, double y2) {
    canvas.MoveTo(x1, y1);
    canvas.LineTo(x2, y2);
}

using Drawing = std::function<void(PlotterCanvas &)>;

} // namespace

TEST(PainterCanvas, FiguresCoverTheirPixels) {
    // Coordinates are rounded: a line from (0.6, 1.4) to (4, 1) covers pixels 1 to 3 of row 1.
    // Huge coordinates must still give the visible part, and NaN draws nothing. Corners may come
    // in either order.
    const std::pair<Drawing, const char *> cases[] = {
        {[](auto &c) { Line(c, 0.6, 1.4, 4, 1); }, "..... .###. ..... ..... ....."},
        {[](auto &c) { Line(c, 4, 4, 1, 1); }, "..... ..... ..#.. ...#. ....#"},
        {[](auto &c) { Line(c, -1e13, -1e13, 1e13, 1e13); }, "#.... .#... ..#.. ...#. ....#"},
        {[](auto &c) { Line(c, 2, 2, 1e300, 2); }, "..... ..... ..### ..... ....."},
        {[](auto &c) { Line(c, NAN, 1, INFINITY, 2); }, "..... ..... ..... ..... ....."},
        {[](auto &c) {
             // Unlike a single line, a polyline includes its last pixel. The NaN splits it, and
             // the lone point after it is still drawn.
             c.Polyline(std::vector<PixelPoint>{{0, 0}, {2, 0}, {3, NAN}, {4, 4}});
         },
         "###.. ..... ..... ..... ....#"},
        {[](auto &c) { c.Rectangle(4, 4, 0, 1); }, "..... ####. #rr#. ####. ....."},
        {[](auto &c) { c.Rectangle(-1e200, 3, 1e200, 1e200); }, "..... ..... ..... ##### rrrrr"},
        {[](auto &c) { c.Ellipse(0, 0, 5, 5); }, ".###. #rrr# #rrr# #rrr# .###."},
        {[](auto &c) {
             // Filled without an outline, and without the right and bottom edge: two pixels in one
             // row.
             c.FillRect({1, 1, 3, 2});
         },
         "..... .rr.. ..... ..... ....."},
        {[](auto &c) {
             c.Polygon(std::vector<PixelPoint>{{0, 0}, {4, 0}, {0, 4}});
         },
         "##### #rr#. #r#.. ##... #...."},
        {[](auto &c) { c.SetPixel(3, 0, Red); }, "...r. ..... ..... ..... ....."},
        {[](auto &c) { c.SetPenStyle(PenStyle::Dot), Line(c, -4, 0, 9, 0); }, ".##.. ..... ..... ..... ....."},
        {[](auto &c) { c.SetPenWidth(3), Line(c, -4, 2, 9, 2); }, "..... ##### ##### ##### ....."},
        {[](auto &c) { c.SetClipRect(1, 1, 3, 4), c.Rectangle(-9, -9, 9, 9); }, "..... .rr.. .rr.. .rr.. ....."},
    };
    for (const auto &[draw, expected] : cases) {
        QImage image = Blank(5, 5);
        const auto canvas = CreatePlotterCanvasNormal(image);
        // The pen keeps its default, white, so outlines and fillings can be told apart.
        canvas->SetBrushColour(Red);
        draw(*canvas);
        EXPECT_EQ(Picture(image), expected);
    }
}

TEST(PainterCanvas, FiguresKeepPlaceAndSizeAtEveryScaleAndOnAPage) {
    // The line from 150 to 120 omits its end and covers 121 to 150, which is 21 to 50 after the
    // offset of 100. The arc runs counterclockwise from the right to the top, so its box is the
    // upper right quarter. A quarter turn lays the ellipse's radius of 30 along x.
    const std::pair<Drawing, QRect> cases[] = {
        {[](auto &c) { Line(c, 150, 230, 120, 230); }, {21, 30, 30, 1}},
        {[](auto &c) { c.Ellipse(110, 210, 114, 214); }, {10, 10, 4, 4}},
        {[](auto &c) { c.Ellipse(110, 210, 190, 250); }, {10, 10, 80, 40}},
        {[](auto &c) { c.Rectangle(110, 210, 120, 250); }, {10, 10, 10, 40}},
        {[](auto &c) { c.Arc(110, 210, 191, 291, 999, 250.5, 150.5, 0); }, {50, 10, 41, 41}},
        {[](auto &c) { c.DrawRotatedEllipse(150, 250, 30, 10, M_PI / 2); }, {20, 40, 61, 21}},
        {[](auto &c) {
             // The logo stays square: 40 pixels high, centred in a width of 80, hence starting at
             // 10 + 20.
             c.DrawLogo({110, 210, 190, 250});
         },
         {30, 10, 40, 40}},
    };
    for (const auto &[draw, expected] : cases) {
        for (const int scale : {1, 2, 3}) {
            QImage image = Blank(100, 100, scale);
            // The offset is subtracted from the coordinates before scaling, so the expected box is
            // simply multiplied by the scale.
            image.setOffset({100, 200});
            draw(*CreatePlotterCanvasNormal(image));
            const QRect box = InkedBox(image);
            EXPECT_EQ(box, QRect(expected.topLeft() * scale, expected.size() * scale))
                << expected.width() << " at " << scale << ": " << box.x() << " " << box.y() << " " << box.width() << " "
                << box.height();
        }
        QImage page = Blank(100, 100);
        QPainter painter(&page);
        // A page gets its shift from the painter instead, and its edges may differ by a little, so
        // two pixels are tolerated.
        painter.translate(-100, -200);
        draw(*CreatePlotterCanvasNormal(painter));
        const QRect box = InkedBox(page);
        EXPECT_LE((box.topLeft() - expected.topLeft()).manhattanLength(), 2) << expected.width();
        EXPECT_LE((box.bottomRight() - expected.bottomRight()).manhattanLength(), 2) << expected.width();
    }
}

TEST(PainterCanvas, AThinnedSeriesLosesNoPixel) {
    std::mt19937 random(1);
    std::normal_distribution<double> noise(50, 4);
    std::vector<PixelPoint> points;
    // About 91 points share a pixel column. The data hold single gaps, long gaps with lone points
    // inside, and spikes that partly leave the image, since these are the cases where thinning
    // could lose a pixel.
    for (int i = 0; i < 20000; ++i) {
        const bool gap = random() % 300 == 0 || (i / 1000 % 5 == 1 && i % 500 != 250);
        points.push_back({i * 0.011 - 10, gap ? NAN : noise(random) + (random() % 500 == 0 ? 45 - i % 2 * 200 : 0)});
    }
    // The points cover about 220 columns, so this allows between five and six points per column.
    EXPECT_LT(std::ranges::count_if(ThinToColumns(points, 1), IsFinite), 1200);
    for (const double scale : {1.0, 1.5, 2.0}) {
        QImage quick = Blank(200, 100, scale);
        CreatePlotterCanvasNormal(quick)->Polyline(points);
        QImage plain = Blank(200, 100, scale);
        const auto canvas = CreatePlotterCanvasNormal(plain);
        for (std::size_t i = 0; i < points.size(); ++i) {
            // LineTo omits its end pixel and a lone point has no line, so the reference sets each
            // point separately.
            canvas->SetPixel(points[i].x, points[i].y, White);
            if (i > 0 && IsFinite(points[i - 1]) && IsFinite(points[i])) {
                Line(*canvas, points[i - 1].x, points[i - 1].y, points[i].x, points[i].y);
            }
        }
        EXPECT_TRUE(quick == plain) << scale;
    }
}

// The two patterns contain the four possible pairs of a pen bit and a pixel bit, so four result
// bits identify a mode completely. Entry 14, for example, is 1100 xor 1010 = 0110.
TEST(PainterCanvas, PenModesMixPenAndPixelBitByBit) {
    // The pen's bits 1100 on the pixel's 1010, in the order of the modes.
    const int expected[] = {0b0000, 0b1111, 0b1010, 0b0101, 0b1100, 0b0011, 0b1101, 0b0100,
                            0b1011, 0b0010, 0b1110, 0b0001, 0b1000, 0b0111, 0b0110, 0b1001};
    for (int mode = 0; mode < 16; ++mode) {
        QImage image = Blank(2, 1, 1, QColor(0b1010, 0, 0));
        const auto canvas = CreatePlotterCanvasNormal(image);
        canvas->SetPenColour(0b1100);
        canvas->SetPenMode(static_cast<PenMode>(mode));
        Line(*canvas, 0, 0, 2, 0);
        // Modes that invert also change the upper four bits, which are masked out here.
        EXPECT_EQ(qRed(image.pixel(0, 0)) & 15, expected[mode]) << mode;
    }
}

TEST(PainterCanvas, TextsAreCentredAndTurnedClockwise) {
    QImage image = Blank(200, 200);
    const auto canvas = CreatePlotterCanvasNormal(image);
    canvas->SetBrushColour(Red);
    canvas->TextOut(100, 100, "6707123.9", true);
    const double width = canvas->TextWidth("6707123.9");
    EXPECT_NEAR(InkedBox(image).left(), 100 - width / 2, 1);
    EXPECT_NEAR(InkedBox(image).top(), 100 - canvas->TextHeight("X") / 2, 1);

    image = Blank(200, 200, 2); // the canvas goes on with the new image
    canvas->TextOutRotated(100, 100, "6707123.9", 90);
    // Turned by 90 degrees, the text runs down from its anchor and its height extends to the left.
    // At scale 2 the anchor is at pixel 200, and the length doubles with it.
    EXPECT_NEAR(InkedBox(image).right(), 200, 2);
    EXPECT_NEAR(InkedBox(image).bottom(), 200 + 2 * width, 2);

    // Drawing on an empty image must do no harm, and texts can still be measured.
    image = QImage();
    canvas->TextOut(0, 0, "nowhere");
    canvas->Rectangle(0, 0, 5, 5);
    canvas->SetFontSize(16);
    EXPECT_NEAR(canvas->TextWidth("6707123.9"), 2 * width, 6);
}

// Pixel 50 of 100 is halfway, so its blue is about half of 255. Different rows are read, as the
// colour must not depend on the height.
TEST(PainterCanvas, AGradientRunsFromLeftToRight) {
    QImage image = Blank(100, 3);
    CreatePlotterCanvasNormal(image)->GradientFill({0, 0, 100, 3}, Red, Blue);
    EXPECT_EQ(image.pixelColor(0, 2), QColor(Qt::red));
    EXPECT_NEAR(qBlue(image.pixel(50, 1)), 128, 3);
    EXPECT_EQ(image.pixelColor(99, 0), QColor(Qt::blue));
}

// A second Xor line would erase the first, clipping would shorten it, and the gradient would leave
// red; the picture shows none of these. The last pixel stays black because the canvas was given a
// width of 4.
TEST(PainterCanvas, TheSecondKindHasGeometriesButNoModesGradientsOrClipping) {
    QImage image = Blank(5, 2);
    const auto canvas = CreatePlotterCanvasDirect2D(image, {0, 0, 4, 2});
    canvas->SetPenMode(PenMode::Xor);
    canvas->SetClipRect(0, 0, 1, 1);
    canvas->GradientFill({0, 0, 5, 2}, Red, Red);
    Line(*canvas, 0, 0, 9, 0);
    Line(*canvas, 0, 0, 9, 0);
    EXPECT_EQ(Picture(image), "####. .....");

    PlotImageSetup setup(100, 100);
    setup.SetExtent(0, 90, 0, 90);
    const std::vector<App::Coord2D> corners{{0, 0}, {90, 0}, {0, 90}};
    // An extent of 90 in 100 pixels leaves a margin of 5 on each side, and y is turned over: (0,
    // 0) becomes (5, 95). Two corners enclose no area and give an empty figure.
    EXPECT_EQ(canvas->CreatePathGeometry(corners, setup)->figure, (std::vector<PixelPoint>{{5, 95}, {95, 95}, {5, 5}}));
    EXPECT_TRUE(canvas->CreatePathGeometry(std::span(corners).first(2), setup)->figure.empty());
    EXPECT_EQ(CreatePlotterCanvasNormal(image)->CreatePathGeometry(corners, setup), nullptr);
}

// Pieces are cut exactly at the border: the line enters at (0, 5) and leaves at (5, 10) on its way
// to 1e30. The NaN ends the second piece, and the lone point after it forms a piece of its own.
TEST(CanvasGeometry, APolylineIsCutIntoThePiecesInside) {
    const std::vector<PixelPoint> points{{-10, 5}, {5, 5}, {5, 1e30}, {8, 20}, {8, 0}, {0, NAN}, {1, 1}};
    const std::vector<std::vector<PixelPoint>> expected{{{0, 5}, {5, 5}, {5, 10}}, {{8, 10}, {8, 0}}, {{1, 1}}};
    EXPECT_EQ(ClipPolyline(points, {0, 0, 10, 10}), expected);
}
