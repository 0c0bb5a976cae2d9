/*
 * Tests small display controls by their texts and geometry: a row of status texts, a hint placed
 * near the mouse and an image fitted into its widget. Out-of-range panels, the edges of the screen
 * and a widget smaller than its image are the cases that matter. No user input is needed, since
 * the tests call the controls directly.
 */
#include "gui/controls/hint_window.h"
#include "gui/controls/image_widget.h"
#include "gui/controls/status_panels.h"
#include "tests/support/test_desktop.h"

#include <QScreen>
#include <QTest>
#include <gtest/gtest.h>

using Gui::HintWindow;
using Gui::ImageWidget;
using Gui::StatusPanels;

TEST(StatusPanels, IgnoresPanelsThatAreNotThere) {
    StatusPanels bar(2);
    bar.SetStatusBarFirstPanelText("ready");
    // Two panels have the indexes 0 and 1. Writing to 2 or -1 does nothing, and reading 2 gives an
    // empty text.
    bar.SetPanelText(2, "lost");
    bar.SetPanelWidth(-1, 10);
    EXPECT_EQ(bar.GetPanelText(0), "ready");
    EXPECT_EQ(bar.GetPanelText(2), "");
    bar.EnsurePanels(3);
    EXPECT_EQ(bar.GetPanelText(0), "ready");
    // Unlike EnsurePanels, which keeps the texts while it grows to three panels, setting the count
    // starts again with empty ones.
    bar.SetPanelCount(1);
    EXPECT_EQ(bar.GetPanelText(0), "");
    EXPECT_EQ(bar.GetPanelCount(), 1);
}

TEST(StatusPanels, LongTextsDoNotWidenTheWindow) {
    StatusPanels bar(1);
    const int width = bar.minimumSizeHint().width();
    bar.SetPanelText(0, std::string(500, 'x'));
    EXPECT_EQ(bar.minimumSizeHint().width(), width);
}

TEST(HintWindow, StaysOnTheScreen) {
    const QRect screen = QGuiApplication::primaryScreen()->geometry();
    QWidget owner;
    HintWindow hint(&owner);
    // The centre has room on all sides, while the two corners force the hint to be moved. At the
    // bottom right it has to go above and to the left of the mouse.
    for (const QPoint &mouse : {screen.center(), screen.topLeft() + QPoint(30, 5), screen.bottomRight()}) {
        hint.ShowLines(mouse, {"SP 1024", "Crossline 4.2 m & rising"});
        EXPECT_TRUE(hint.isVisible());
        EXPECT_TRUE(screen.contains(hint.geometry()));
        EXPECT_FALSE(hint.geometry().contains(mouse));
        EXPECT_GE(hint.width(), hint.fontMetrics().horizontalAdvance("Crossline 4.2 m & rising")) << "nothing is cut";
    }
    // The hint is still where the last round put it, at the bottom right corner.
    EXPECT_LT(hint.geometry().bottom(), screen.bottom() - 5) << "above the mouse";
    EXPECT_LT(hint.geometry().right(), screen.right() - 5);
    TestDesktop::SavePicture(hint, "hint_window");
    const int twoLines = hint.height();
    hint.ShowText(screen.center(), "");
    EXPECT_LT(hint.height(), twoLines);
    hint.Hide();
    EXPECT_FALSE(hint.isVisible());
}

TEST(ImageWidget, ShowsTheWholeImageUndistorted) {
    QImage image(200, 100, QImage::Format_RGB32);
    image.fill(Qt::red);
    ImageWidget widget;
    widget.resize(300, 300);
    EXPECT_TRUE(widget.ImageRect().isEmpty());
    widget.SetImage(image);
    // An image smaller than the widget isn't enlarged: 200 by 100 stays so in 300 by 300.
    EXPECT_EQ(widget.ImageRect().size(), image.size());
    widget.resize(100, 100);
    // The width halves the scale, giving 100 by 50, and (100 - 50) / 2 leaves 25 pixels above.
    EXPECT_EQ(widget.ImageRect(), QRect(0, 25, 100, 50));
    EXPECT_EQ(widget.ToImage({50, 50}), QPoint(100, 50));
    // Points outside the image aren't clamped: (24 - 25) * 2 is -2, just as (50 - 25) * 2 gave 50
    // above.
    EXPECT_EQ(widget.ToImage({0, 24}).y(), -2) << "above the image";
    const QImage picture = widget.grab().toImage();
    // The middle is taken from the picture's own size, because a grab can have more pixels than
    // the widget has units.
    EXPECT_EQ(picture.pixelColor(picture.width() / 2, picture.height() / 2), QColor(Qt::red));
    EXPECT_NE(picture.pixelColor(picture.width() / 2, 4), QColor(Qt::red));
}
