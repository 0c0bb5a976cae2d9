/*
 * Works the colour palette by key and mouse as a user would, and checks which colour a button or a
 * set of buttons ends up with. The helpers open the popup with Space and click an entry by its
 * object name. In the test of the set, the answer to the colour dialog is prepared before the
 * click that opens it. Colours are numbers with blue in the high byte and red in the low one, so
 * 0xFF7D7D is a light blue.
 */
#include "gui/controls/colour_button.h"
#include "gui/controls/colour_selection_set.h"
#include "tests/support/test_desktop.h"

#include <QColorDialog>
#include <QTest>
#include <gtest/gtest.h>

using Gui::ColourButton;
using Gui::ColourSelectionSet;

namespace {

QWidget *OpenPalette(ColourButton &button) {
    QTest::keyClick(&button, Qt::Key_Space);
    return QApplication::activePopupWidget();
}

// Names of colours are written red first, unlike the numbers: "#ff0000" is the entry that gives
// Colours::Red. Other entries have names such as DefaultColour and OtherColour.
void Choose(ColourButton &button, const char *name) {
    QTest::mouseClick(OpenPalette(button)->findChild<QAbstractButton *>(name), Qt::LeftButton);
}

struct CountingObserver : ColourSelectionSet::Observer {
    int changes = 0;
    void OnColourChanged() override { ++changes; }
};

} // namespace

TEST(ColourButton, OffersCommonColours) {
    ColourButton button(App::Colours::Blue);
    button.show();
    QWidget *palette = OpenPalette(button);
    ASSERT_TRUE(palette);
    // This button was given no default colour, so its palette must not offer one. Buttons added to
    // a set below do have the entry.
    EXPECT_FALSE(palette->findChild<QWidget *>("DefaultColour"));
    TestDesktop::SavePicture(*palette, "colour_palette");
    QTest::keyClick(palette->focusWidget(), Qt::Key_Down); // from blue to a lighter one
    QTest::keyClick(palette->focusWidget(), Qt::Key_Return);
    EXPECT_FALSE(QApplication::activePopupWidget());
    EXPECT_EQ(button.GetColour(), 0xFF7D7Du);
    Choose(button, "#ff0000");
    EXPECT_EQ(button.GetColour(), App::Colours::Red);
}

TEST(ColourSelectionSet, KeepsColoursDefaultsAndCustomColours) {
    TestDesktop desktop;
    CountingObserver observer;
    ColourSelectionSet set({"ColorA=112233", "ColorC=nonsense"}, &observer);
    ColourButton background, line;
    background.show();
    line.show();
    // After the button come its current colour, its default and the index it is asked for by. The
    // indexes may have gaps: 3 has no button and reads as black.
    set.AddSelector(&background, App::Colours::Blue, App::Colours::Black, 0);
    set.AddSelector(&line, App::Colours::Red, App::Colours::White, 4);
    EXPECT_EQ(set.GetColour(0), App::Colours::Blue);
    EXPECT_EQ(set.GetColour(4, true), App::Colours::White);
    EXPECT_EQ(set.GetColour(3), App::Colours::Black);

    Choose(line, "DefaultColour");
    EXPECT_EQ(set.GetColour(4), App::Colours::White);
    EXPECT_EQ(observer.changes, 1);

    desktop.Use<QColorDialog>("the colour dialog", [](QColorDialog &dialog) {
        // The text 112233 is in the same order as the numbers: 11 is blue and 33 is red.
        EXPECT_EQ(QColorDialog::customColor(0), QColor(0x33, 0x22, 0x11));
        EXPECT_EQ(dialog.currentColor(), QColor(Qt::blue));
        dialog.setCurrentColor(Qt::green);
        QColorDialog::setCustomColor(1, Qt::red);
        dialog.reject();
    });
    Choose(background, "OtherColour");
    // Rejecting the dialog must leave the colour, the stored texts, even the unreadable one, and
    // the count of changes as they were.
    EXPECT_EQ(set.GetColour(0), App::Colours::Blue);
    EXPECT_EQ(set.GetCustomColours(), (std::vector<std::string>{"ColorA=112233", "ColorC=nonsense"}));
    EXPECT_EQ(observer.changes, 1);

    desktop.Use<QColorDialog>("the colour dialog", [](QColorDialog &dialog) {
        EXPECT_EQ(QColorDialog::customColor(1), QColor(Qt::white)) << "what was cancelled is forgotten";
        dialog.setCurrentColor(Qt::green);
        QColorDialog::setCustomColor(1, Qt::red);
        dialog.accept();
    });
    Choose(background, "OtherColour");
    EXPECT_EQ(set.GetColour(0), 0x00FF00u);
    // Accepting stores all 16 custom colours of Qt's dialog, not just the changed one. Red in the
    // second place becomes ColorB=0000FF.
    ASSERT_EQ(set.GetCustomColours().size(), 16u);
    EXPECT_EQ(set.GetCustomColours()[0], "ColorA=112233");
    EXPECT_EQ(set.GetCustomColours()[1], "ColorB=0000FF");

    set.ResetColour(0);
    set.ResetColour(99);
    EXPECT_EQ(set.GetColour(0), App::Colours::Black);
    // The two changes are the default chosen for the line and the accepted dialog. Resetting from
    // code tells the observer nothing, and the unknown index 99 is ignored.
    EXPECT_EQ(observer.changes, 2);
}
