/*
 * Draws the icons of the source folder and checks that they are visible, take their colour from
 * the palette and are refused when the name is unknown. A picture of all of them on one sheet is
 * saved for a look by eye.
 */
#include "gui/base/icons.h"
#include "gui/base/text.h"
#include "tests/support/test_desktop.h"

#include <filesystem>
#include <stdexcept>

#include <QGridLayout>
#include <QToolButton>
#include <gtest/gtest.h>

namespace {

// An icon that failed to draw is fully transparent and counts 0.
int CountVisiblePixels(const QImage &image) {
    int count = 0;
    for (int y = 0; y < image.height(); ++y) {
        for (int x = 0; x < image.width(); ++x) {
            count += qAlpha(image.pixel(x, y)) > 0;
        }
    }
    return count;
}

} // namespace

TEST(Icons, EveryFileIsAnIcon) {
    QWidget sheet;
    auto *layout = new QGridLayout(&sheet);
    int count = 0;
    // A relative path, so the tests have to run from the root of the source tree.
    for (const auto &file : std::filesystem::directory_iterator("src/gui/base/icons")) {
        const std::string name = file.path().stem();
        const QIcon icon = Gui::Icon(name);
        EXPECT_GT(CountVisiblePixels(icon.pixmap(24).toImage()), 10) << name;
        auto *button = new QToolButton;
        button->setIcon(icon);
        button->setIconSize({24, 24});
        button->setText(q(name));
        button->setToolButtonStyle(Qt::ToolButtonTextUnderIcon);
        button->setMinimumWidth(70);
        button->setEnabled(name != "cut");
        // Eight to a row: count 9 goes to row 1, column 1.
        layout->addWidget(button, count / 8, count % 8);
        ++count;
    }
    EXPECT_GT(count, 20);
    sheet.show();
    TestDesktop::SavePicture(sheet, "icons");
    EXPECT_THROW(Gui::Icon("nonsense"), std::logic_error);
}

TEST(Icons, FollowThePalette) {
    const QIcon icon = Gui::Icon("stop");
    const auto colourOfLine = [&icon] {
        const QImage image = icon.pixmap(24).toImage(); // larger on a screen of twice the scale
        return image.pixelColor(image.width() / 4, image.height() / 2);
    };
    const QPalette before = QApplication::palette();
    QPalette palette = before;
    palette.setColor(QPalette::ButtonText, Qt::yellow);
    QApplication::setPalette(palette);
    EXPECT_EQ(colourOfLine(), QColor(Qt::yellow));
    // The palette belongs to the whole application, so it is put back for later tests. The same
    // QIcon must follow both changes, which a pixmap kept from the first drawing would not.
    QApplication::setPalette(before);
    EXPECT_EQ(colourOfLine(), before.color(QPalette::ButtonText));
}
