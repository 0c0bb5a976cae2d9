/*
 * Checks the map in two ways: the plotter alone, by the pen colours it leaves on a recording
 * canvas, and the whole form, by its labels, its settings and the pixels of its picture. The form
 * reads its tracks from a stored database in the background, so a test opens it, waits for the
 * reading and the redraw after it, and then looks. Mouse events are given in map coordinates and
 * converted with the form's current setup, which therefore has to be settled first.
 */
#include "foundation/sqlite/sqlite.h"
#include "gui/base/application_data.h"
#include "gui/controls/colour_button.h"
#include "gui/controls/hint_window.h"
#include "gui/controls/status_panels.h"
#include "gui/controls/tag_list.h"
#include "gui/plot/plot_image_frame.h"
#include "qc_gui/map/colour_gradient_frame.h"
#include "qc_gui/map/map_form.h"
#include "qc_gui/map/map_plot_options_form.h"
#include "tests/qc/view/stored_results.h"
#include "tests/support/recording_canvas.h"
#include "tests/support/test_desktop.h"

#include <QCheckBox>
#include <QPushButton>

using Kind = RecordingCanvas::Kind;
using Colours = std::vector<App::Colour>;

namespace {

// Returns one colour for each figure of the given kind, in drawing order. The extents have to be
// fitted before plotting, as they decide how the map lies on the page.
Colours PensOf(Gui::QCMapData &data, Kind kind) {
    Gui::PlotImageSetup page(1000, 1000);
    Gui::QCMapPlotter layer(data);
    layer.SetSetup(&page);
    layer.FitExtentsPass();
    RecordingCanvas canvas;
    layer.Plot(&canvas);
    Colours pens;
    for (const RecordingCanvas::Figure &figure : canvas.Of(kind)) {
        pens.push_back(figure.state.penColour);
    }
    return pens;
}

// Two lines due north, 200 m apart, of 21 shots.
class QCMapForm : public testing::Test {
  protected:
    QCMapForm() {
        stored.AddTrack(stored.AddLine("L1", 1), 1000, 21);
        stored.AddTrack(stored.AddLine("L2", 2), 1200, 21);
    }
    // The new form is built before the old one is destroyed, so two exist for a moment when a test
    // opens twice.
    void Open() {
        form = std::make_unique<Gui::TQCMapForm>(nullptr, &appData, stored.folder.Path());
        form->show();
    }
    // The result tells whether the reading ended in time, so callers assert it.
    bool Settle() {
        const bool isRead = QTest::qWaitFor([this] { return !form->IsReading(); }, 60'000);
        for (int round = 0; round < 5; ++round) { // layouts, and the redraw that follows them
            QApplication::processEvents();
        }
        return isRead;
    }
    // The image widget shows just the visible part of the page, so its corner is subtracted: page
    // pixel 350 with a left edge of 100 is widget pixel 250. For a move, pass the button as held
    // and leave the changed button empty.
    void Mouse(QEvent::Type type, double east, double north, Qt::MouseButton button = {}, Qt::MouseButtons held = {}) {
        const Gui::PlotImageSetup &setup = form->PlotFrame->GetSetup();
        const Gui::PixelPoint pixel = setup.WorldToPixel(east, north);
        const QPointF at(pixel.x - setup.GetVisiblePixelRect().left, pixel.y - setup.GetVisiblePixelRect().top);
        QMouseEvent event(type, at, form->PlotFrame->ImageBase->mapToGlobal(at), button, held, {});
        QApplication::sendEvent(form->PlotFrame->ImageBase, &event);
    }
    // A deep copy, so that later redraws cannot alter a picture kept for comparison.
    QImage Picture() const { return form->PlotFrame->GetSetup().GetImage()->copy(); }

    TestDesktop desktop;
    StoredResults stored;
    App::ApplicationData appData;
    std::unique_ptr<Gui::TQCMapForm> form;
};

} // namespace

TEST(QCMapPlotter, DrawsTheLayersThatAreOnForTheSelectedLines) {
    Gui::QCMapData data;
    data.SetContent({.lines = {{.id = 1}, {.id = 2}},
                     .preplotLines = {{.points = {{.E = 0, .N = 0}, {.E = 0, .N = 100}}}, {.points = {{.E = 9}}}},
                     .nodePositions = {{1, {{0, 1, 5, 0}, {1, 2, 5, 50}}}, {2, {{0, 1, 20, 0}, {1, 2, 20, 50}}}}});
    data.SetAttributeValues({1, {{1, {{{0, 1, 5, 0}, 0}, {{1, 2, 5, 50}, 5}, {{2, 3, 5, 99}, 10}}}}});
    // This is an index and not an id: 0 selects the line with id 1.
    data.SetSelectedLines({0});
    // Blue sits in the high byte and red in the low one. On a scale from 0 to 10, the value 5 is
    // half of each, hence 0x800080.
    constexpr App::Colour Grey = 0x808080, White = 0xFFFFFF, Halfway = 0x800080, Blue = 0xFF0000;
    EXPECT_EQ(PensOf(data, Kind::Polyline), Colours{Grey});
    EXPECT_EQ(PensOf(data, Kind::Ellipse), Colours{});

    data.settings.MapPlotPostplotLines = data.settings.MapPlotLineAttributes = data.settings.MapShowSP = true;
    EXPECT_EQ(PensOf(data, Kind::Polyline), (Colours{Grey, White}));
    // Each segment takes the colour of its end: from 0 to 5 is halfway, from 5 to 10 is blue.
    EXPECT_EQ(PensOf(data, Kind::Line), (Colours{Halfway, Blue}));
    EXPECT_EQ(PensOf(data, Kind::Ellipse), (Colours{Grey, Grey, Grey, White, White, Halfway, Halfway, Blue}));

    data.SetSelectedLines({});
    data.settings.MapPlotPreplotLines = false;
    EXPECT_EQ(PensOf(data, Kind::Ellipse), Colours{});
}

TEST_F(QCMapForm, ColoursTheTracksAndAnswersTheMouse) {
    appData.Settings.QCSettings.MapHintsButtonDown = true;
    Open();
    ASSERT_TRUE(Settle());
    EXPECT_EQ(form->LineList->GetSelectedIndexes(), (std::vector{0, 1}));
    EXPECT_FALSE(form->AttributesList->isEnabled());
    form->PlotLineAttributes->click();
    // The later choice must win, even if the first reading ends after it was made.
    form->AttributesList->SetItemIndex(1); // while the first is still being read
    ASSERT_TRUE(Settle());
    EXPECT_EQ(s(form->ColourScale->Caption->text()), "Water Depth");
    EXPECT_EQ(s(form->ColourScale->FromLabel->text() + " " + form->ColourScale->ToLabel->text()), "100 120");

    const QImage plain = Picture();
    Mouse(QEvent::MouseMove, 1202, 251);
    // Values run from 100 to 120 over 21 shots, one per shot, so 110 belongs to the middle one.
    EXPECT_EQ(s(form->Hint->text()), "Line L2, SP 1011, Val=110.00");
    EXPECT_NEAR(std::stod(form->StatusBar->GetPanelText(0).substr(3)), 1202, 1.5);
    EXPECT_NE(Picture(), plain) << "the ring shows on black";
    // Midway between the tracks at 1000 and 1200, too far from both for a hint. The ring must
    // vanish without a trace.
    Mouse(QEvent::MouseMove, 1100, 250);
    EXPECT_FALSE(form->Hint->isVisible());
    EXPECT_EQ(Picture(), plain);

    Mouse(QEvent::MouseButtonPress, 1000, 0, Qt::RightButton, Qt::RightButton);
    Mouse(QEvent::MouseMove, 1300, 400, {}, Qt::RightButton);
    QTest::qWait(1);
    EXPECT_TRUE(form->StatusBarMeasure->isVisible());
    // The drag goes 300 east and 400 north: the distance is 500 and the bearing from north is 36.9
    // degrees, the angle whose tangent is 300 / 400. The tolerances allow for rounding to pixels.
    EXPECT_NEAR(std::stod(form->StatusBarMeasure->GetPanelText(2).substr(6)), 500, 3);
    EXPECT_NEAR(std::stod(form->StatusBarMeasure->GetPanelText(3).substr(4)), 36.9, 0.4);
    TestDesktop::SavePicture(*form, "qc_map");
    Mouse(QEvent::MouseButtonRelease, 1300, 400, Qt::RightButton);

    form->SelectNoLinesButton->click();
    QImage empty = plain;
    empty.fill(Qt::black);
    EXPECT_EQ(Picture(), empty);
    // Guards the test itself: if the first picture had been blank, the comparison with black would
    // prove nothing.
    EXPECT_NE(plain, empty);
}

TEST_F(QCMapForm, KeepsItsLookButNotTheSettingsOfOthers) {
    appData.Settings.QCSettings.MapLeftPanelWidth = 400;
    Open();
    form->ShowSP->click();
    desktop.Use<Gui::TQCMapPlotOptionsForm>("the colours", [](Gui::TQCMapPlotOptionsForm &options) {
        options.findChild<Gui::ColourButton *>("PreplotLineColour")->SetColour(0x123456);
        // The reset has to undo the colour set before it, while the background chosen after it is
        // kept.
        options.ResetDefaultsButton->click();
        options.findChild<Gui::ColourButton *>("BackgroundColour")->SetColour(0xFFFFFF);
        TestDesktop::SavePicture(options, "qc_map_options");
        options.accept();
    });
    form->PlotOptionsButton->click();
    ASSERT_TRUE(Settle());
    // Changed elsewhere while the form is open. On closing, the form may save its own fields but
    // not write back an old copy of this one.
    appData.Settings.QCSettings.P1PanelHeight = 77;
    form->CloseButton->click();
    // Compares the whole structure. Fields not named here have their defaults, so a stray change
    // to another setting fails too.
    EXPECT_EQ(appData.Settings.QCSettings,
              (App::TarvomiQCSettings{
                  .P1PanelHeight = 77, .MapShowSP = true, .MapBackgroundColour = 0xFFFFFF, .MapLeftPanelWidth = 400}));
}

TEST_F(QCMapForm, OpensAndClosesWhileTheDatabaseIsLocked) {
    DB::SQLite lock(stored.store.QCDBPath());
    lock.Execute("begin exclusive");
    Open();
    form->PlotPostplotLines->click();
    // Closed while its reading is still held up by the lock, then replaced by a second form.
    form->close();
    Open();
    EXPECT_TRUE(form->IsReading());
    // Posted, so that the lock is released from the event loop inside Settle, after the form was
    // seen reading.
    QTimer::singleShot(0, [&] { lock.Execute("rollback"); });
    ASSERT_TRUE(Settle());
    EXPECT_EQ(form->Data().Content().nodePositions.at(1).positions.size(), 21u);
}

TEST_F(QCMapForm, SaysWhyTracksAreMissing) {
    // The third line gets a feather but no track, which makes it the 1 of 3 in the message.
    stored.AddFeather(stored.AddLine("L3", 3));
    Open();
    ASSERT_TRUE(Settle());
    EXPECT_TRUE(form->MessageLabel->text().startsWith("No track for 1 of 3 lines"));
    // Not a SQLite file, so the second form cannot read the attributes and has to name the file.
    stored.folder.Write("qc_line_attributes.db", std::string(5000, 'x'));
    Open();
    ASSERT_TRUE(Settle());
    EXPECT_TRUE(form->MessageLabel->text().contains("qc_line_attributes.db")) << s(form->MessageLabel->text());
}

TEST_F(QCMapForm, SaysWhatToTickWhileItIsBlank) {
    Open();
    ASSERT_TRUE(Settle());
    EXPECT_TRUE(form->MessageLabel->text().startsWith("No preplot has been imported. Tick"));
    form->PlotPostplotLines->click();
    // The hint disappears with the click itself, without waiting for another reading.
    EXPECT_EQ(s(form->MessageLabel->text()), "");
}
