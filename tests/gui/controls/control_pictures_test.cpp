/*
 * Lays out a set of controls twice in one window, enabled on the left and disabled on the right,
 * and saves a picture for each control that can take the focus. Both columns come from the same
 * factory functions, so they differ just in their enabled state. The test shrinks the window, then
 * gives the focus to one control after another and checks that Tab leads out of it.
 */
#include "gui/base/icons.h"
#include "gui/controls/colour_button.h"
#include "gui/controls/image_widget.h"
#include "gui/controls/status_panels.h"
#include "gui/controls/string_grid.h"
#include "gui/controls/tag_combo.h"
#include "gui/controls/tag_list.h"
#include "gui/controls/virtual_list.h"
#include "tests/support/test_desktop.h"

#include <QGridLayout>
#include <QHeaderView>
#include <QTest>
#include <gtest/gtest.h>

namespace {

// One of each, side by side enabled and disabled, in a window as small as it gets.
class Gallery : public QWidget {
  public:
    Gallery() {
        auto *layout = new QGridLayout(this);
        for (const bool enabled : {true, false}) {
            // The position in this list is both the layout row and the index used for focusable
            // below, so a control inserted before the image shifts those indexes.
            std::vector<QWidget *> controls = {Combo(), Colour(), List(), Files(), Grid(), Image(), Panels()};
            int row = 0;
            for (QWidget *control : controls) {
                control->setEnabled(enabled);
                // Adding a control to the layout makes the gallery its parent, which later deletes
                // it. The factories can therefore return bare pointers.
                layout->addWidget(control, row++, enabled ? 0 : 1);
            }
            if (enabled) {
                // Image and panels, at 5 and 6, are left out. Disabled controls are too, because
                // Qt gives them no focus.
                focusable = {controls[0], controls[1], controls[2], controls[3], controls[4]};
            }
        }
    }

    std::vector<QWidget *> focusable;

  private:
    static QWidget *Combo() {
        auto *combo = new Gui::TagCombo;
        // The first text is too long on purpose, so that the picture shows how the control deals
        // with it when there is little room.
        combo->SetItems({"Monthly, with a text that is longer than the control", "Never"});
        combo->SetItemIndex(0);
        return combo;
    }
    static QWidget *Colour() { return new Gui::ColourButton(App::Colours::Red); }
    static QWidget *List() {
        auto *list = new Gui::TagList(Gui::TagList::Style::CheckList);
        for (const char *text : {"Radial", "Crossline", "Inline", "Azimuth"}) {
            list->AddItem(text, 0);
        }
        list->item(1)->setCheckState(Qt::Checked);
        // The checked item is also the selected one, so the picture shows both marks together.
        list->SetItemIndex(1);
        return list;
    }
    static QWidget *Files() {
        auto *list = new Gui::VirtualList;
        list->AddColumn("File", 0, 0);
        list->AddColumn("Seq", 50, 1, Qt::AlignRight);
        // The second argument is the tag given to AddColumn, not the column's position. Row 1
        // gives "VL1001P1.p190" for tag 0 and "2" for tag 1.
        list->CellText = [](int row, int tag) {
            return tag == 0 ? "VL100" + std::to_string(row) + "P1.p190" : std::to_string(row + 1);
        };
        list->CellIcon = [](int row, int tag) { return tag == 0 && row == 1 ? Gui::Icon("warning") : QIcon(); };
        list->SetItemCount(20);
        list->ShowSortColumn(1, false);
        return list;
    }
    static QWidget *Grid() {
        auto *grid = new Gui::StringGrid(3);
        grid->AddColumn("File", 70);
        grid->AddColumn("Colour", 60);
        grid->AddColumn("Plot", 40);
        grid->SetRowSelect(true, true);
        grid->SetRowCount(4);
        // The row count includes the header as row 0, so a count of 4 leaves rows 1 to 3 to fill.
        for (int row = 1; row < 4; ++row) {
            grid->SetRowTexts(row, "coast.dxf");
            grid->SetCellControl(1, row, new Gui::ColourButton(App::Colours::Blue));
            // Only row 2 is checked, the same row that is selected below.
            grid->AddCheckBox(2, row, row == 2);
        }
        grid->SelectRow(2);
        return grid;
    }
    static QWidget *Image() {
        auto *widget = new Gui::ImageWidget;
        widget->SetImage(Gui::Icon("map").pixmap(48).toImage());
        return widget;
    }
    static QWidget *Panels() {
        auto *panels = new Gui::StatusPanels(2);
        panels->SetPanelText(0, "Line:");
        panels->SetPanelText(1, "VL1001P1");
        return panels;
    }
};

} // namespace

TEST(Controls, AreReadableInASmallWindow) {
    Gallery gallery;
    // This is the smallest size the layout asks for, so a control that demands the full width of
    // its text would push the window over the limit of 500.
    gallery.resize(gallery.minimumSizeHint());
    gallery.show();
    // Qt gives the keyboard focus to a widget only in the active window. Without this wait
    // hasFocus could still be false.
    ASSERT_TRUE(QTest::qWaitForWindowActive(&gallery));
    EXPECT_LT(gallery.width(), 500);
    int picture = 0;
    for (QWidget *control : gallery.focusable) {
        control->setFocus(Qt::TabFocusReason);
        EXPECT_TRUE(control->hasFocus());
        // Numbers start at 1 and follow the order of focusable: controls_1 has the focus on the
        // combo, controls_5 on the grid.
        TestDesktop::SavePicture(gallery, "controls_" + std::to_string(++picture));
        // Whatever has the focus lets Tab go on.
        QTest::keyClick(control, Qt::Key_Tab);
        EXPECT_FALSE(control->hasFocus());
    }
}
