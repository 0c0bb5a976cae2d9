/*
 * Works a multiplot window by mouse, keys, wheel and menu and reads the effect from its labels,
 * its data, pictures of its panels and the files it writes. The fixture's Open replaces the window
 * but keeps the folder with the parameter file, so a second window in one test sees the settings
 * of the first. Dialogs are answered by what was queued in the desktop, which therefore has to
 * happen before the click that opens them. Most tests plot Ramps, whose means and differences can
 * be worked out by hand.
 */
#include "gui/base/forms.h"
#include "gui/base/list_dialog.h"
#include "gui/multiplot/data_table.h"
#include "gui/multiplot/legend.h"
#include "gui/multiplot/multiplot.h"
#include "gui/multiplot/plot_panel.h"
#include "gui/multiplot/print_plot.h"
#include "gui/multiplot/series_check_box.h"
#include "tests/gui/multiplot/demo_plots.h"
#include "tests/support/full_disk.h"
#include "tests/support/pdf_file.h"
#include "tests/support/print_server.h"
#include "tests/support/temp_folder.h"
#include "tests/support/test_desktop.h"

#include <QClipboard>
#include <QComboBox>
#include <QLabel>
#include <QListWidget>
#include <QMenu>
#include <QRadioButton>
#include <QSpinBox>
#include <QTableView>
#include <QToolButton>

using namespace Gui;

namespace {

// Series s of plot p is 1000 p + 100 s + the point's index.
multiplot_parms_struct Ramps(int plots, int points = 50) {
    return DemoPlots::Line("QC", plots, {"A", "B", "C"}, points,
                           [](int plot, int series, int point) { return 1000 * plot + 100 * series + point; });
}

class MultiplotWindow : public testing::Test {
  protected:
    TestDesktop desktop;
    TempFolder folder;
    QWidget owner;
    QPointer<TMultiplot> window;

    void Open(multiplot_parms_struct parms) {
        // A window that has already destroyed itself leaves the QPointer null, and deleting null
        // does nothing.
        delete window;
        window = new TMultiplot(&owner);
        // Keeps the settings inside the test's folder, where the next window of the same test
        // finds them.
        parms.parms_file = folder.Path("multiplt.prm");
        window->SetParms(std::move(parms));
        window->resize(1300, 650);
        window->show();
        // Lets the layout settle, as the clicks and pixel positions in the tests depend on the
        // final sizes.
        QApplication::processEvents();
    }
    // The window has to be open and own a child with this name and type, since the result is
    // dereferenced at once.
    template <class Control = QAbstractButton> Control &The(const char *name) {
        return *window->findChild<Control *>(name);
    }
    std::string Text(const char *label) { return s(The<QLabel>(label).text()); }
    void Click(const char *button) { QTest::mouseClick(&The(button), Qt::LeftButton); }
    void Key(Qt::Key key) { QTest::keyClick(window->focusWidget(), key); }
    SinglePlot &Plot(int plot) { return window->PanelOf(plot)->Plot(); }
    std::pair<int, int> Place() { return {window->CurrentPlot(), window->FirstVisiblePlot()}; }
    // Sends its own event because QTest::mouseMove has no parameter for held buttons, which a drag
    // needs.
    void Move(int plot, QPointF at, Qt::MouseButtons held = {}) {
        QMouseEvent event(QEvent::MouseMove, at, window->PanelOf(plot)->mapToGlobal(at), Qt::NoButton, held, {});
        QApplication::sendEvent(window->PanelOf(plot), &event);
    }
    // The event goes to the window and not to the panel, so the panel's position is translated to
    // the window's coordinates. An angle of 120 is one notch.
    void Wheel(int plot, int angle, Qt::KeyboardModifiers keys, QPointF at = {300, 40}) {
        const QPointF global = window->PanelOf(plot)->mapToGlobal(at);
        QWheelEvent event(window->mapFromGlobal(global), global, {}, {0, angle}, {}, keys, Qt::NoScrollPhase, false);
        QApplication::sendEvent(window, &event);
    }
    // Queues the choice for the next list dialog. The rows are copied, as the function runs after
    // this call has returned.
    void Choose(std::vector<int> rows, bool ok = true) {
        desktop.Use<TListDialog>("a list", [=](TListDialog &dialog) {
            dialog.ListBox->clearSelection();
            for (const int row : rows) {
                dialog.ListBox->item(row)->setSelected(true);
            }
            ok ? dialog.accept() : dialog.reject();
        });
    }
    // At x = 6 the click lands on the tick box and switches the series on or off. Further right,
    // at 60, it makes the series the active one and leaves the tick as it is.
    void ClickSeries(int series, int x = 6) {
        QTest::mouseClick(window->findChildren<MultiplotSeriesCheckBox *>()[series], Qt::LeftButton, {}, {x, 8});
    }
};

TEST_F(MultiplotWindow, KeysWheelAndListTurnThePages) {
    Open(Ramps(25));
    Click("PlotPointsBtn");
    // The pairs are the current plot and the first visible one, with four plots on the screen.
    // Page Down moves the view from 0 to 4 and makes the last visible plot, 7, current; Page Up
    // goes from 21 to 17 and takes the first.
    const std::pair<Qt::Key, std::pair<int, int>> steps[] = {{Qt::Key_Down, {1, 0}},   {Qt::Key_PageDown, {7, 4}},
                                                             {Qt::Key_End, {24, 21}},  {Qt::Key_PageUp, {17, 17}},
                                                             {Qt::Key_Left, {16, 16}}, {Qt::Key_Home, {0, 0}}};
    for (const auto &[key, place] : steps) {
        Key(key);
        EXPECT_EQ(Place(), place) << key;
    }
    // Half a notch must not turn the page, but it has to be remembered: the second half completes
    // the step.
    Wheel(0, -60, {});
    EXPECT_EQ(Place(), std::pair(0, 0));
    Wheel(0, -60, {});
    EXPECT_EQ(Place(), std::pair(7, 4));
    window->SetPlotsPerScreen(2);
    // The current plot stays 7, and the first visible one moves from 4 to 6 to keep it on the
    // screen.
    EXPECT_EQ(Place(), std::pair(7, 6));
    window->SelectPlot(24);
    // Selecting the current plot again must change nothing.
    window->SelectPlot(24);
    EXPECT_EQ(Place(), std::pair(24, 23));

    auto &list = The<TPlotListWindow>("PlotListWindow");
    // The second round clicks the same row after Home has gone elsewhere, and the click has to
    // work again.
    for (int time = 0; time < 2; ++time) {
        Key(Qt::Key_Home);
        QTest::mouseClick(list.List->viewport(), Qt::LeftButton, {},
                          list.List->visualItemRect(list.List->item(3)).center());
        EXPECT_EQ(window->CurrentPlot(), 3);
    }
    list.SearchString->setText("NODE 2");
    EXPECT_EQ(window->CurrentPlot(), 3);
    // Typing alone doesn't move; Return starts the search. It ignores case and goes on from plot
    // 3, so it passes by Node 2 and finds Node 20, which is plot 19.
    QTest::keyClick(list.SearchString, Qt::Key_Return);
    EXPECT_EQ(window->CurrentPlot(), 19);
}

TEST_F(MultiplotWindow, ZoomsTheWidthUpToFivePixelsAPoint) {
    // 40 points at five pixels are 200, less than the plot is wide already, so zooming in has no
    // effect.
    Open(Ramps(2, 40));
    const double whole = Plot(0).Panel().Width();
    EXPECT_EQ(whole, The<QWidget>("PlotBox").width() - 5);
    Click("ZoomInBtn");
    EXPECT_EQ(Plot(0).Panel().Width(), whole);

    Open(Ramps(2, 600));
    const double before = Plot(0).Panel().Width();
    // 600 points allow 3000 pixels. The first click doubles the width, the second is held at 3000
    // and not four times the start, and zooming out halves that.
    for (const auto &[button, width] :
         {std::pair{"ZoomInBtn", 2 * before}, {"ZoomInBtn", 3000}, {"ZoomOutBtn", 1500}}) {
        Click(button);
        EXPECT_EQ(Plot(1).Panel().Width(), width);
    }
    desktop.ChooseFile(folder.Path("plot"));
    The<QAction>("MainMenuFileSavePlotBitmap").trigger();
    // The bitmap covers the plot's full 1500 pixels, not just the part in view, in device pixels.
    EXPECT_EQ(QImage(q(folder.Path("plot.bmp"))).width(), 1500 * window->devicePixelRatioF());
    Click("ZoomOutBtn");
    // Half of 1500 would be narrower than the window's plot area, so the width stops at the
    // original one.
    EXPECT_EQ(Plot(1).Panel().Width(), before);
    EXPECT_FALSE(The("ZoomOriginalBtn").isEnabled());
}

TEST_F(MultiplotWindow, BandAndCrosshairLeaveThePictureAsItWas) {
    Open(Ramps(2));
    PlotPanel *panel = window->PanelOf(0);
    Click("ZoomWindowBtn");
    // Taken after the click on the button, so the later comparisons differ in the crosshair and
    // the band alone.
    const QImage before = panel->grab().toImage();
    Move(0, {300, 50});
    EXPECT_NE(panel->grab().toImage(), before);
    // Moving over another plot has to wipe the crosshair from this one.
    Move(1, {300, 50});
    EXPECT_EQ(panel->grab().toImage(), before);

    const auto drag = [&](QPoint to) {
        QTest::mousePress(panel, Qt::LeftButton, {}, {300, 40});
        Move(0, to, Qt::LeftButton);
        EXPECT_NE(panel->grab().toImage(), before);
        QTest::mouseRelease(panel, Qt::LeftButton, {}, to);
    };
    // A band just 8 pixels wide is taken for a slip and doesn't zoom.
    drag({308, 140});
    EXPECT_EQ(panel->grab().toImage(), before);
    const PlotTransform whole = Plot(0).Transform();
    // Drawn from right to left, yet the range has to run from low to high. For y, pixel 140 gives
    // the lower limit, as pixels count downwards.
    drag({100, 140});
    EXPECT_EQ(Plot(0).Transform().x, (AxisRange{whole.PixelToWorldX(100), whole.PixelToWorldX(300), true}));
    EXPECT_EQ(Plot(0).Transform().y, (AxisRange{whole.PixelToWorldY(140), whole.PixelToWorldY(40), true}));
    // A middle click takes the zoom back, down to the same picture.
    QTest::mouseClick(panel, Qt::MiddleButton);
    EXPECT_EQ(panel->grab().toImage(), before);
}

TEST_F(MultiplotWindow, SeriesAndScalesApplyToOnePlotOrAll) {
    Open(Ramps(6));
    const MultiplotData &data = window->Data();
    EXPECT_EQ(data.plots[5].attributes.series, (std::vector{0, 1, 2}));
    ClickSeries(2);
    ClickSeries(2);
    // The first click switches C off and the second on again, which makes it active. Its values
    // run from 200 to 249, with a mean of 224.5.
    EXPECT_EQ(Text("SeriesType") + Text("Mean"), "C224.5");
    ClickSeries(2);
    ClickSeries(1, 60);
    // The deviation divides by the number of points: 50 steps of 1 give 14.431, while dividing by
    // 49 would give 14.577.
    EXPECT_EQ(Text("SeriesType") + " " + Text("Stdev"), "B 14.431");
    Click("ApplySeriesAllBtn");
    EXPECT_EQ(data.plots[5].attributes.series, (std::vector{0, 1}));
    EXPECT_EQ(data.plots[5].active_series, 1);

    QTest::keyClick(&The<QComboBox>("ScaleBy"), Qt::Key_Down);
    // The limits are entered the wrong way round and with a decimal comma; both have to be put
    // right, so 100.1 ends up as the maximum.
    The<QLineEdit>("ScaleMin").setText("100,1");
    The<QLineEdit>("ScaleMax").setText("-5");
    QTest::keyClick(&The<QLineEdit>("ScaleMax"), Qt::Key_Return);
    EXPECT_EQ(The<QLineEdit>("ScaleMax").text(), "100.1");
    // The limits are kept as float, and 100.1f widened to double isn't equal to 100.1, hence the
    // suffix.
    EXPECT_EQ(Plot(0).Transform().y, (AxisRange{-5, 100.1f}));
    // The mode has reached plot 5 before the button is clicked; the click brings the limits as
    // well.
    EXPECT_EQ(data.plots[5].attributes.scale.scale_mode, 3);
    Click("ApplyScaleAllBtn");
    EXPECT_EQ(data.plots[5].attributes.scale, data.plots[0].attributes.scale);
}

TEST_F(MultiplotWindow, ComparesOverlaysAndResets) {
    Open(Ramps(60));
    Choose({2});
    Click("DeltaABBtn");
    // Series A of plot 0 less that of plot 2 is -2000 at each point.
    EXPECT_EQ(Text("Label0") + Text("Info0") + Text("Mean"), "VsL1001 Node 3-2000.0");
    Click("ROCBtn");
    Click("DeltaBtn");
    // The difference is the same at each point, so its change is 0, whatever the value itself.
    EXPECT_EQ(Text("SeriesType") + Text("Mean"), "Delta A0.0000");
    Click("DeltaBtn");
    The<QAction>("Reset1").trigger();
    EXPECT_EQ(Text("Label0") + Text("SeriesType") + Text("Mean"), "A24.5");

    // A cancelled dialog must not add the rows marked in it.
    Choose({3, 4}, false);
    Click("OverlayBtn");
    EXPECT_TRUE(window->Data().overlay_lists[0].empty());
    std::vector<int> all(60);
    std::iota(all.begin(), all.end(), 0);
    Choose(all);
    Click("OverlayBtn");
    // The legend stops at 51 entries although 60 rows were chosen.
    EXPECT_EQ(The<TPlotLegend>("PlotLegend").List->count(), 51);
    // With overlays already there, the button also asks a question before the new choice counts.
    desktop.Answer(App::MessageResult::Yes);
    Choose({4});
    Click("OverlayBtn");
    // Point 20 of the overlaid plot 4: x is 200 at ten seconds a point, and series A has the value
    // 4020. Twenty pixels lower there is nothing to hit.
    const PixelPoint onOverlay = Plot(0).Transform().WorldToPixel(200, 4020);
    EXPECT_EQ(window->PanelOf(0)->OverlayAt(onOverlay, 1), 1);
    EXPECT_EQ(window->PanelOf(0)->OverlayAt({onOverlay.x, onOverlay.y + 20}, 1), -1);
}

TEST_F(MultiplotWindow, TheTableIsASnapshotToCopyAndSave) {
    auto parms = Ramps(1, 3);
    parms.point_status = {{3, 2, 3}};
    Open(parms);
    Click("Shot_TimeBtn");
    window->ShowDataTable();
    // Changes the window after the table was opened; the values checked below are still those from
    // before.
    Click("DeltaBtn");
    auto &table = The<TDataTable>("DataTable");
    const QAbstractItemModel &model = *table.Grid->model();
    // Two cells at opposite corners are selected, and copying takes the whole rectangle between
    // them, so 36020.0 comes along. The empty cell belongs to the point with state 2.
    table.Grid->selectionModel()->select({model.index(1, 1), model.index(2, 2)}, QItemSelectionModel::Select);
    table.Copy();
    EXPECT_EQ(s(QApplication::clipboard()->text()), "36010.0\t\r\n36020.0\t2.0\r\n");
    folder.Write("table.csv", "old");
    desktop.ChooseFile(folder.Path("table"));
    desktop.Answer(App::MessageResult::Yes);
    table.SaveFile();
    EXPECT_EQ(folder.Read("table.csv"),
              "Point,Secs,A,B,C\r\n0,36000.0,0.0,100.0,200.0\r\n1,36010.0,,,\r\n2,36020.0,2.0,102.0,202.0\r\n");
}

TEST_F(MultiplotWindow, ExportsTheCurrentPlotUnlessOthersAreChosenAndTellsOfAFullDisk) {
    Open(Ramps(3, 3));
    window->SelectPlot(1);
    const auto save = [&] {
        // Accepts the list as it opens, which shows that the current plot is marked to begin with.
        desktop.Use<TPlotListWindow>("the plots", [](TPlotListWindow &list) { list.accept(); });
        desktop.ChooseFile(folder.Path("out"));
        The<QAction>("MainMenuFileSavePlotstoCSV").trigger();
    };
    {
        const FullDisk full(10);
        // Both writes fail while the disk is full, and each has to tell the user once, hence two
        // messages.
        save();
        window->SavePalette(folder.Path("a.pal"));
    }
    ASSERT_EQ(desktop.messages.size(), 2u);
    EXPECT_TRUE(desktop.messages[0].text.starts_with("Unable to write to file:\n\n" + folder.Path("out.csv")));
    save();
    EXPECT_TRUE(folder.Read("out.csv").starts_with("Plot Name,SP,Time,A,B,C\r\nL1001 Node 2,1001,36000.0,1000.0,"));
}

TEST_F(MultiplotWindow, PrintsPagesOnWhichNothingOverlaps) {
    auto parms = DemoPlots::Nodes(5, 200);
    // Makes the first name long enough to run into its neighbour if it weren't fitted into its
    // cell.
    parms.plot_names[0] += " of " + parms.title;
    Open(parms);
    for (const auto &[rows, landscape] : {std::pair{2, false}, {4, false}, {4, true}}) {
        // Adding the flag gives the names 2, 4 and 5, so no run overwrites the file of another.
        const std::string path = folder.Path(std::to_string(rows + landscape) + ".pdf");
        desktop.Use<TPrintPlot>("the layout", [rows = rows, landscape = landscape](TPrintPlot &dialog) {
            dialog.Rows->setValue(rows);
            dialog.Cols->setValue(2);
            dialog.Landscape->setChecked(landscape);
            dialog.accept();
        });
        desktop.ChooseFile(path);
        The<QAction>("MainMenuFilePrint").trigger();
        const PdfFile pdf(path);
        // Two rows of two columns hold four plots, so the fifth needs a second page; four rows
        // hold all five.
        ASSERT_EQ(pdf.pages.size(), rows == 2 ? 2u : 1u);
        EXPECT_EQ(pdf.FindOverlap(), "");
        const auto count = [&](const PdfFile::Page &page, const char *word) {
            return std::ranges::count(page.words, word, &PdfFile::Word::text);
        };
        // A plot prints a mean for each of its ten series. The last page has one plot in the first
        // case and five in the others.
        EXPECT_EQ(count(pdf.pages.back(), "Mean:"), rows == 2 ? 10 : 50);
        // 200 shots from 1001 on end at 1200, which is printed once for each plot.
        EXPECT_EQ(count(pdf.pages.back(), "1200"), rows == 2 ? 1 : 5);
        EXPECT_EQ(count(pdf.pages.front(), "L1001_onboard_2024.p111"), 2);
        for (const PdfFile::Word &word : pdf.pages.front().words) {
            EXPECT_TRUE(word.left > 0 && word.right < pdf.pages[0].width && word.bottom < pdf.pages[0].height)
                << word.text;
        }
    }
    desktop.Use<TPrintPlot>("the layout", [](TPrintPlot &dialog) {
        // With no plot chosen there is nothing to print, so the dialog must not lead on to a file
        // name.
        dialog.ListBox->clearSelection();
        dialog.accept();
    });
    The<QAction>("MainMenuFilePrint").trigger(); // asks for no file
}

TEST_F(MultiplotWindow, PrintsOnThePrintersOwnPaper) {
    if (!PrintServer::IsInstalled()) {
        GTEST_SKIP() << "CUPS is not installed";
    }
    const PrintServer server;
    server.AddPrinter("Bridge", "Letter");
    ChoosePrinter("Bridge");
    Open(DemoPlots::Nodes(5, 200));
    The<QAction>("MainMenuFilePrintCurrent").trigger();
    const PdfFile pdf(server.Printed("Bridge"));
    ASSERT_EQ(pdf.pages.size(), 1u);
    // Letter paper is 612 by 792 points. Comparing the sum leaves the orientation open.
    EXPECT_NEAR(pdf.pages[0].width + pdf.pages[0].height, 612 + 792, 1);
    EXPECT_EQ(pdf.FindOverlap(), "");
    EXPECT_EQ(std::ranges::count(pdf.pages[0].words, "Mean:", &PdfFile::Word::text), 10);
}

TEST_F(MultiplotWindow, KeepsItsSettingsAlsoWhenItsOwnerCloses) {
    // The caller has counted the window in advance; the window takes itself off when it goes,
    // which brings 1 down to 0.
    int open = 1;
    auto parms = Ramps(8);
    parms.open_counter = &open;
    Open(parms);
    window->SetPlotsPerScreen(6);
    window->ShowDataTable();
    ASSERT_TRUE(CloseOwnedForms(&owner));
    // Carries out the deferred deletion, so the counter is read after the window is gone.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    EXPECT_EQ(open, 0);
    Open(Ramps(8));
    EXPECT_EQ(window->PlotsPerScreen(), 6);
    EXPECT_TRUE(The("ViewListBtn").isChecked());
    Click("ViewListBtn");
    // Open deletes the former window without closing it, and the hidden list has to be remembered
    // even so.
    Open(Ramps(8));
    EXPECT_FALSE(The("ViewListBtn").isChecked());
    Open(Ramps(1));
    Open(Ramps(8));
    EXPECT_EQ(window->PlotsPerScreen(), 6) << "a window with one plot is no choice of the user's";

    // Ten series are accepted, as the printing tests show; eleven are refused before a plot is
    // made.
    EXPECT_THROW(Open({.num_series = 11}), std::invalid_argument);
}

TEST_F(MultiplotWindow, UnderRandomUseShowsTheCurrentPlotAndNamesThePointUnderTheMouse) {
    // The fixed seed makes a failing run repeat itself step by step.
    std::minstd_rand random(1);
    const auto below = [&](int limit) { return static_cast<int>(random() % limit); };
    for (const int count : {0, 1, 5, 25}) {
        auto parms = Ramps(count, 400);
        // Leaves half the plots and one series without a name, which the window has to cope with.
        parms.plot_names.resize(count / 2);
        parms.series_names.pop_back();
        parms.plot_kinds = {PlotKind::Line, PlotKind::ValueBars, PlotKind::Line, PlotKind::FlagBars};
        for (int plot = 1; plot < count; ++plot) {
            // Makes the lists disagree in length: plot 4 gets no x values and plot 8 one, while
            // plot 5 gets 395. The number of series varies from 0 to 3 in the same way, so plot 4
            // has no data at all.
            parms.x_values[plot].resize(plot % 4 == 0 ? plot / 8 : 400 - plot);
            parms.y_values[plot].resize(plot % 4);
            parms.point_status.emplace_back(below(500), below(2) + 3);
        }
        Open(parms);
        QList<QAbstractButton *> buttons = window->centralWidget()->findChildren<QAbstractButton *>();
        // DeltaABBtn and OverlayBtn open a list that needs a queued choice, and Shot_TimeBtn would
        // replace the shot numbers that are compared below.
        buttons.removeIf([](QAbstractButton *button) {
            return QStringList{"DeltaABBtn", "OverlayBtn", "PrintBtn", "CloseBtn", "Shot_TimeBtn"}.contains(
                button->objectName());
        });
        const Qt::Key keys[] = {Qt::Key_Up, Qt::Key_Down, Qt::Key_PageUp, Qt::Key_PageDown, Qt::Key_Home, Qt::Key_End};
        for (int step = 0; step < 150; ++step) {
            QTest::mouseClick(buttons[below(buttons.size())], Qt::LeftButton, {}, {6, 8});
            Key(keys[below(6)]);
            if (step % 15 == 0) {
                window->resize(900 + below(500), 300 + below(500));
                // Also asks for 0 and for more plots than there are. The window has to bring that
                // into range: 0 would make the division in below fail, and too many would lead to
                // a panel that doesn't exist.
                window->SetPlotsPerScreen(below(13));
                QApplication::processEvents();
            }
            if (count == 0) {
                continue;
            }
            ASSERT_NE(window->PanelOf(window->CurrentPlot()), nullptr);
            // Turns by up to three notches either way. The factors 0 to 3 give no key, Shift,
            // Control, or both, as the two flags are neighbouring bits.
            Wheel(window->CurrentPlot(), 120 * (below(7) - 3), Qt::KeyboardModifiers(below(4) * Qt::ShiftModifier));
            const int plot = window->FirstVisiblePlot() + below(window->PlotsPerScreen());
            const QPoint at(20 + below(700), 25);
            QTest::mouseClick(window->PanelOf(plot), below(2) ? Qt::LeftButton : Qt::MiddleButton, {}, at);
            ASSERT_EQ(window->CurrentPlot(), plot);
            Move(plot, at);
            if (const int points = Plot(plot).Points().Count(); points > 300 && !parms.x_values[plot].empty()) {
                const double x = Plot(plot).Transform().PixelToWorldX(window->PanelOf(plot)->ToPlot(at).x);
                // Points are 10 apart, so x = 123 rounds to point 12. Positions beyond either end
                // belong to the first or last point.
                const int point = std::clamp(static_cast<int>(std::floor(x / 10 + 0.5)), 0, points - 1);
                // The labels have to name the same point twice, by its index and by its shot
                // number.
                ASSERT_EQ(Text("Info5") + " " + Text("Xcoord"),
                          std::to_string(point) + " " + std::to_string(1001 + point));
            }
        }
    }
}

} // namespace
