/*
 * Drives a Gui::PictureView with mouse, wheel and button events and checks the extent that
 * results. The fixture is also the content of the view: the view asks it for the extent, hands it
 * a new one after a zoom or pan, and calls it to draw, so the tests read the outcome from its
 * fields. One pixel is one metre at the start, which lets the expected extents be worked out from
 * pixel distances.
 */
#include "gui/controls/status_panels.h"
#include "qc_gui/replay/picture_view.h"

#include <QApplication>
#include <QTest>
#include <QToolButton>
#include <gtest/gtest.h>

namespace {

// 400 by 200 pixels inside the margins, at first a metre each.
class PictureViewTest : public testing::Test, public Gui::PictureContent {
  protected:
    static constexpr App::BoundingBox Home{1000, 1400, 5000, 5200};

    PictureViewTest() {
        // The margins take 50 pixels on each side, so pixel (50, 50) is the top left corner of the
        // extent: x 100 lies at 1050 m and y 60 at 5190 m.
        view.ImageBase->setFixedSize(500, 300);
        view.show();
        view.Redraw();
    }

    std::optional<App::BoundingBox> GetExtent() const override { return extent; }
    void SetUserExtent(const App::BoundingBox &wanted) override { extent = wanted; }
    void FitExtent() override { extent = Home; }
    void Draw(Gui::PlotterCanvas &, const Gui::PictureGeometry &) override { ++drawings; }
    // True only during the drawing numbered endlessDrawing, which then never finishes by itself;
    // -1 matches none, as drawings counts up from 0.
    bool DrawMore(Gui::PlotterCanvas &) override { return drawings == endlessDrawing; }
    void OnMeasure(App::Coord2D difference) override { view.ShowMeasurement(0, "dX", "dY", difference); }
    void OnHold(bool isHeld) override { holds.push_back(isHeld); }

    void Drag(Qt::MouseButton button, QPoint from, QPoint to) {
        QTest::mousePress(view.ImageBase, button, {}, from);
        QTest::mouseMove(view.ImageBase, to);
        QTest::mouseRelease(view.ImageBase, button, {}, to);
    }

    App::BoundingBox extent = Home;
    int drawings = 0;
    int endlessDrawing = -1;
    std::vector<bool> holds;
    // Declared last because it calls back into this object: the fields above exist before it and
    // outlive it.
    Gui::PictureView view{nullptr, *this};
};

} // namespace

TEST_F(PictureViewTest, TheMouseZoomsPansAndFits) {
    // A window 9 pixels wide is ignored; the next one, 10 by 10, is taken.
    Drag(Qt::LeftButton, {100, 60}, {109, 260});
    EXPECT_EQ(extent, Home);
    Drag(Qt::LeftButton, {110, 70}, {100, 60});
    EXPECT_EQ(extent, (App::BoundingBox{1050, 1060, 5180, 5190}));
    QTest::mouseClick(view.ImageBase, Qt::MiddleButton);
    EXPECT_EQ(extent, Home);

    view.PanBtn->click();
    Drag(Qt::LeftButton, {100, 100}, {130, 120});
    EXPECT_EQ(extent, (App::BoundingBox{970, 1370, 5020, 5220}));
    EXPECT_EQ(holds, (std::vector{true, false, true, false, true, false, true, false}));

    // One notch at the bottom left corner of the plot: that corner stays put while 400 m shrink to
    // 360 and 200 to 180.
    QWheelEvent wheel({50, 250}, {}, {}, {0, 120}, {}, {}, Qt::NoScrollPhase, false);
    QApplication::sendEvent(view.ImageBase, &wheel);
    EXPECT_EQ(extent, (App::BoundingBox{970, 1330, 5020, 5200}));
}

TEST_F(PictureViewTest, APanWithShiftZoomsInUpwards) {
    view.PanBtn->click();
    QTest::mousePress(view.ImageBase, Qt::LeftButton, {}, {100, 100});
    // Built by hand because QTest::mouseMove takes no modifiers. The 10 pixels upwards take a
    // tenth off both ranges about the centre; the 30 sideways have no effect.
    QMouseEvent move(QEvent::MouseMove, {130, 90}, QPointF(), Qt::NoButton, Qt::LeftButton, Qt::ShiftModifier);
    QApplication::sendEvent(view.ImageBase, &move);
    QTest::mouseRelease(view.ImageBase, Qt::LeftButton, {}, {130, 90});
    EXPECT_EQ(extent, (App::BoundingBox{1020, 1380, 5010, 5190}));
}

TEST_F(PictureViewTest, MeasuresInWorldUnitsAtUnequalScales) {
    extent = {0, 800, 0, 100};
    // A pixel is 2 m across and 0.5 m up, so 15 pixels left and 80 down are -30 and -40 m.
    Drag(Qt::RightButton, {200, 100}, {185, 180});
    std::string readouts;
    for (int panel = 0; panel < 4; ++panel) {
        readouts += view.StatusBar->GetPanelText(panel) + "|";
    }
    EXPECT_EQ(readouts, "dX: -30.0|dY: -40.0|Dist: 50.0|Azimuth: 216.9|");
}

TEST_F(PictureViewTest, AZoomButtonStepsAtOnceAndGoesOnWhileHeld) {
    view.ZoomOutBtn->click();
    EXPECT_EQ(extent, (App::BoundingBox{980, 1420, 4990, 5210}));
    QTest::mousePress(view.ZoomInBtn, Qt::LeftButton);
    EXPECT_TRUE(QTest::qWaitFor([&] { return extent.xMax - extent.xMin < 330; }, 60'000));
    QTest::mouseRelease(view.ZoomInBtn, Qt::LeftButton);
    EXPECT_FALSE(view.IsHeld());

    // A tenth off 1000 times over would leave far less than a double can resolve near 1200, so the
    // zooming has to stop while neighbouring pixels still differ.
    for (int step = 0; step < 1000; ++step) {
        view.ZoomInBtn->click();
    }
    EXPECT_LT(view.GetGeometry().ToWorld(Gui::PixelPoint{100, 0}).x,
              view.GetGeometry().ToWorld(Gui::PixelPoint{101, 0}).x);
}

TEST_F(PictureViewTest, ANewerDrawingOrClosingAbandonsOneThatWouldNeverEnd) {
    endlessDrawing = drawings + 1;
    view.Redraw();
    QApplication::processEvents();
    EXPECT_TRUE(view.IsDrawing());
    view.ZoomInBtn->click();
    EXPECT_TRUE(QTest::qWaitFor([&] { return !view.IsDrawing(); }, 60'000));

    endlessDrawing = drawings + 1;
    view.Redraw();
    view.close();
    EXPECT_FALSE(view.IsDrawing());
}
