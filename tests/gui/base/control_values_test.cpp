/*
 * Checks the helpers between controls, colours and drawing. Numbers go into edits and lists and
 * are read back under a German locale, where the decimal sign would be a comma. Colours are
 * blended, contrasted and converted to Qt and back. Ellipses and texts are painted on a white
 * image and judged by where the ink lies.
 */
#include "graphics/colours.h"
#include "gui/base/control_values.h"
#include "gui/base/drawing.h"
#include "gui/base/text.h"
#include "tests/support/german_locale.h"

#include <QComboBox>
#include <QImage>
#include <QLineEdit>
#include <QPainter>
#include <gtest/gtest.h>

TEST(ControlValues, ReadAndWriteNumbersWithAPoint) {
    const GermanLocale german;
    QLineEdit edit;
    Gui::SetControlTextFloat(&edit, 3.14159, 2);
    EXPECT_EQ(edit.text(), "3.14");
    Gui::SetControlTextFloat(&edit, 3.14159);
    EXPECT_EQ(edit.text(), "3.14159");
    edit.setText(" 12.5 ");
    EXPECT_EQ(Gui::ControlTextToFloatDef(&edit, 7), 12.5);
    // 12.5 is no whole number, so the default is returned and not 12.
    EXPECT_EQ(Gui::ControlTextToIntDef(&edit, 7), 7);
    EXPECT_EQ(Gui::ControlTextToFloatClamped(&edit, 0, 10), 10);
    edit.setText("none");
    EXPECT_EQ(Gui::ControlTextToFloatDef(&edit, 7), 7);
    // Text that is no number gives the lower bound, here 3.
    EXPECT_EQ(Gui::ControlTextToFloatClamped(&edit, 3, 10), 3);

    QComboBox combo;
    combo.addItems({"5", "10"});
    // The entry is chosen by its text, so 10 selects index 1.
    Gui::SetControlTextInt(&combo, 10);
    EXPECT_EQ(combo.currentIndex(), 1);
    EXPECT_EQ(Gui::ControlTextToIntDef(&combo, 0), 10);
    // A null control in the list is passed over.
    Gui::SetControlsEnabled({&edit, nullptr, &combo}, false);
    EXPECT_FALSE(combo.isEnabled());
}

TEST(Drawing, BlendsAndContrastsColours) {
    // Halfway is 127.5 in each channel and rounds up to 0x80.
    EXPECT_EQ(Gui::InterpolateColour(0x000000, 0xFFFFFF, 0.5f), 0x808080u);
    // A black result comes back as 1, not 0.
    EXPECT_EQ(Gui::InterpolateColour(0x000000, 0xFFFFFF, 0), 1u);
    EXPECT_EQ(Gui::InterpolateColour(0x0000FF, 0xFF0000, 1), 0xFF0000u);
    // Two neighbouring values pin down where the text changes from white to black.
    EXPECT_EQ(Gui::ContrastingTextColour(0x7FFFFE), 0xFFFFFFu);
    EXPECT_EQ(Gui::ContrastingTextColour(0x7FFFFF), 0u);
    // Red is in the lowest byte, the reverse of the usual RRGGBB order.
    EXPECT_EQ(Gui::ToQColor(0x0000FF), QColor(Qt::red));
    EXPECT_EQ(Gui::FromQColor(Gui::ToQColor(0x123456)), 0x123456u);
}

TEST(Drawing, TurnsEllipsesAndTexts) {
    // Returns the smallest rectangle around all pixels that are not white.
    const auto extent = [](const auto &draw) {
        QImage image(200, 200, QImage::Format_RGB32);
        image.fill(Qt::white);
        QPainter painter(&image);
        draw(painter);
        painter.end();
        QRect inked;
        for (int y = 0; y < image.height(); ++y) {
            for (int x = 0; x < image.width(); ++x) {
                if (image.pixelColor(x, y) != Qt::white) {
                    inked |= QRect(x, y, 1, 1);
                }
            }
        }
        return inked;
    };
    const auto near = [](const QRect &is, const QRect &should) {
        // Each corner may be off by 4 pixels in x and y together, which leaves room for the pen
        // width.
        return (is.topLeft() - should.topLeft()).manhattanLength() <= 4 &&
               (is.bottomRight() - should.bottomRight()).manhattanLength() <= 4;
    };
    // The half axes are 50 and 20, and azimuth 0 points up, so the first ellipse is 40 wide and
    // 100 high.
    const auto ellipse = [&](double azimuth) {
        return extent([azimuth](QPainter &p) { Gui::DrawRotatedEllipse(p, 100, 100, 50, 20, azimuth); });
    };
    EXPECT_TRUE(near(ellipse(0), QRect(80, 50, 40, 100)));
    EXPECT_TRUE(near(ellipse(App::Pi / 2), QRect(50, 80, 100, 40)));
    // Clockwise: the long axis ends at the upper right.
    QImage image(200, 200, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    Gui::DrawRotatedEllipse(painter, 100, 100, 50, 5, App::Pi / 4);
    painter.end();
    // The axis runs through about 130, 70, inside the right-hand square, while the left-hand one
    // stays blank.
    EXPECT_NE(image.copy(120, 60, 20, 20), image.copy(60, 60, 20, 20));

    // At 90 degrees the text rises from its anchor at 100, 100, with one pixel allowed on either
    // side.
    const QRect upwards = extent([](QPainter &p) { Gui::TextOutRotated(p, 100, 100, "Streamer", 90); });
    EXPECT_GT(upwards.height(), upwards.width());
    EXPECT_LE(upwards.bottom(), 101);
    EXPECT_GE(upwards.left(), 99);
}
