/*
 * Drives a plot frame with synthetic mouse, wheel and button events and compares what it reports,
 * shows and writes with values worked out by hand. SquareLayer supplies a picture of known
 * geometry, and BoxOf finds its coloured parts again in a screen grab or a rendered page. MapFrame
 * is both the fixture and the frame's observer: Open builds the frame and clears the records, the
 * senders act on its image widget, and the callbacks append to events. Redraws may wait for the
 * event loop, so a test calls Settle or Picture before it judges the screen.
 */
#include "foundation/text/number_text.h"
#include "gui/plot/plot_image_frame.h"
#include "gui/plot/plotter.h"
#include "reports/report_writer_factory.h"
#include "tests/support/full_disk.h"
#include "tests/support/pdf_file.h"
#include "tests/support/print_server.h"
#include "tests/support/recording_canvas.h"
#include "tests/support/temp_folder.h"
#include "tests/support/test_desktop.h"

#include <filesystem>
#include <random>
#include <utility>
#include <vector>

#include <QMenu>
#include <QSpinBox>
#include <QToolButton>

using namespace Gui;
using namespace App::Colours;
using App::BoundingBox;
using Events = std::vector<std::string>;

namespace {

// A green square of 100 x 100 with a red disc in its north-west quarter, in an extent of 360 x 270.
struct SquareLayer : Plotter {
    // Counts the real drawing passes, which shows whether several requests were merged into one.
    // Open sets it back to 0.
    int drawings = 0;

    // In a view of 400 x 300 this leaves a margin of 5 percent, 20 and 15 pixels, on each side and
    // gives a scale of 1.
    void ApplyExtents() override { setup_->SetExtent(0, 360, 0, 270); }
    // Ends with a red pen, a red brush and italics still set, which lets a test see whether Plot
    // puts the canvas back in order.
    void DrawLayer() override {
        ++drawings;
        canvas_->SetPenColour(0x00FF00);
        MoveTo(130, 85);
        for (const auto &[x, y] : {std::pair(230, 85), {230, 185}, {130, 185}, {130, 85}}) {
            LineTo(x, y);
        }
        canvas_->SetPenColour(Red);
        canvas_->SetBrushColour(Red);
        canvas_->SetFontItalic(true);
        Circle(150, 175, 4);
    }
};

// Returns the smallest box around the pixels of roughly this colour, in logical pixels like those
// of the mouse events. Without such a pixel the box is empty and its width 0.
QRectF BoxOf(const QImage &picture, Qt::GlobalColor colour) {
    const QImage image = picture.convertToFormat(QImage::Format_RGB32);
    // Compares just the top bit of each channel, so that blended edge pixels count too: 0x20C010
    // passes for green 0x00FF00, as no channel lies on the other side of 128.
    const auto isNear = [wanted = QColor(colour).rgb()](QRgb pixel) { return ((pixel ^ wanted) & 0x808080) == 0; };
    QRect box;
    for (int y = 0; y < image.height(); ++y) {
        const auto *row = reinterpret_cast<const QRgb *>(image.constScanLine(y));
        for (int x = 0, width = image.width(); x < width; ++x) {
            if (isNear(row[x])) {
                box |= QRect(x, y, 1, 1);
            }
        }
    }
    // A grab on a high-density screen has more pixels than the widget has units; dividing by the
    // ratio makes the results the same on each screen.
    const double scale = picture.devicePixelRatio();
    return {QPointF(box.topLeft()) / scale, QSizeF(box.size()) / scale};
}

// The view is 400 x 300, so that a pixel is a world unit and the widget's (20, 285) the origin.
struct MapFrame : testing::Test, PlotImageFrameObserver {
    TestDesktop desktop;
    TempFolder folder;
    SquareLayer layer;
    QWidget bar;
    // Declared after layer and bar, both of which it is given by address, so that it is destroyed
    // before them.
    std::unique_ptr<TPlotImageFrame> frame;
    Events events;
    // Handed over by CreateReport, which leaves it null. A test that wants its own report must set
    // it again before each output.
    std::unique_ptr<PlotImageReport> report;

    MapFrame() { Open({.title = "Postplot", .subHeader = "Block 7"}); }

    // Replaces the frame by one with these options. The first redraw is settled before the records
    // are cleared, so a test sees just the events and drawings it causes itself.
    void Open(const PlotImageFrameOptions &options) {
        frame = std::make_unique<TPlotImageFrame>(nullptr, &bar, options,
                                                  std::make_unique<DefaultPlotImageMouseHandlerFactory>(), this);
        frame->resize(400, 300);
        frame->show();
        frame->AddPlotter(&layer)->FitExtentsPass();
        frame->Redraw();
        Settle();
        events.clear();
        layer.drawings = 0;
    }

    void Note(const char *what, App::Coord2D at) { events.push_back(Utils::StrFormat("%s %g %g", what, at.x, at.y)); }
    void OnMouseDown(MouseButton, PixelPoint, App::Coord2D at) override { Note("down", at); }
    void OnMouseUpAfterDrag(MouseButton, PixelPoint, App::Coord2D at) override { Note("up", at); }
    void OnClick(MouseButton, PixelPoint, App::Coord2D at) override { Note("click", at); }
    // Keeps the signs: a drag to the left gives a negative width and one downwards a negative
    // height, as world y rises upwards.
    void OnRectangle(double x1, double x2, double y1, double y2) override { Note("measure", {x2 - x1, y2 - y1}); }
    void OnBeforeRedraw() override { events.push_back("before"); }
    void OnAfterRedraw() override { events.push_back("after"); }
    // Note takes a pair of numbers, so the 0 after the angle is just filler: a right turn reads
    // "turn 90 0".
    void OnOrientationChanged(double degrees) override { Note("turn", {degrees, 0}); }
    void OnExtraButtonClick(int number, bool down) override { Note("extra", {1.0 * number, 1.0 * down}); }
    std::unique_ptr<PlotImageReport> CreateReport(PlotImageSetup &) override { return std::move(report); }

    // Handling one event may post another, for instance a repaint after a resize; the second round
    // delivers that one.
    static void Settle() {
        QApplication::processEvents();
        QApplication::processEvents();
    }
    // Delivers the event at once, without the event loop. Moves carry no button, so the frame has
    // to remember from the presses which drag is under way.
    void Send(QEvent::Type type, Qt::MouseButton button, QPointF at) {
        QMouseEvent event(type, at, at, button, button, {});
        QApplication::sendEvent(frame->ImageBase, &event);
    }
    void Press(Qt::MouseButton button, QPointF at) { Send(QEvent::MouseButtonPress, button, at); }
    void Move(QPointF to) { Send(QEvent::MouseMove, Qt::NoButton, to); }
    void Release(Qt::MouseButton button, QPointF at) { Send(QEvent::MouseButtonRelease, button, at); }
    void Drag(Qt::MouseButton button, QPointF from, QPointF to) {
        Press(button, from);
        Move((from + to) / 2);
        Move(to);
        Release(button, to);
    }
    // The angle is in Qt's eighths of a degree, where 120 is one notch of a usual wheel.
    void Wheel(QPointF at, int angle) {
        QWheelEvent event(at, at, {}, {0, angle}, {}, {}, Qt::NoScrollPhase, false);
        QApplication::sendEvent(frame->ImageBase, &event);
    }
    QImage Picture() {
        Settle();
        return frame->ImageBase->grab().toImage();
    }
    BoundingBox Extent() { return frame->GetSetup().GetExtent(); }
    // Renders a page at 96 dots per inch, so that a pixel is 1/96 inch. Each call overwrites
    // page.ppm, but the image returned earlier is already loaded and stays as it was.
    QImage Page(const std::string &name) {
        OutputOf("pdftoppm -r 96 -singlefile '" + folder.Path(name) + "' '" + folder.Path("page") + "'");
        return QImage(q(folder.Path("page.ppm")));
    }
};

constexpr BoundingBox Home{0, 360, 0, 270};

} // namespace

TEST(MapLayer, LeavesItsOwnColoursAndTheDefaultPens) {
    PlotImageSetup setup(400, 300);
    SquareLayer layer;
    layer.SetSetup(&setup);
    layer.SetBackgroundColour(Blue);
    layer.FitExtentsPass();
    RecordingCanvas canvas;
    // Without a canvas nothing is drawn: the count of 1 further down comes from the next call
    // alone.
    layer.Plot(nullptr);
    layer.Plot(&canvas);
    // The disc is drawn last. Its centre (150, 175) falls on pixel (20 + 150, 285 - 175) = (170,
    // 110), and a radius of 4 gives these corners.
    EXPECT_EQ(canvas.figures.back().points, (std::vector<PixelPoint>{{166, 106}, {174, 114}}));
    EXPECT_EQ(canvas.GetDrawingState(), PlotterDrawingState{.brushColour = Blue});

    layer.SetEnabled(false);
    layer.Plot(&canvas);
    EXPECT_EQ(layer.drawings, 1);
    EXPECT_EQ(canvas.drawsBegun, 1);
    EXPECT_EQ(canvas.drawsEnded, 1);
}

TEST_F(MapFrame, ABandZoomsUnlessItIsNarrowAndTheMiddleButtonReturns) {
    Press(Qt::LeftButton, {120, 185});
    Release(Qt::LeftButton, {120, 185});
    // This band is 100 pixels high but just 9 wide, too narrow to zoom. It still causes a redraw,
    // and it ends with "up" and not with "click".
    Drag(Qt::LeftButton, {120, 185}, {129, 85});
    EXPECT_EQ(events, (Events{"down 100 100", "click 100 100", "down 100 100", "before", "after", "up 109 200"}));
    EXPECT_EQ(Extent(), Home);

    // Dragged from right to left, yet the extent has to come out with its lower bounds first.
    Drag(Qt::LeftButton, {220, 185}, {120, 85});
    EXPECT_EQ(Extent(), (BoundingBox{100, 200, 100, 200}));
    Press(Qt::MiddleButton, {5, 5});
    Release(Qt::MiddleButton, {5, 5});
    EXPECT_EQ(Extent(), Home);
}

TEST_F(MapFrame, APanFollowsTheMouseAndDrawsOnceForMovesThatPileUp) {
    frame->PanButton->click();
    EXPECT_FALSE(frame->ZoomWindowButton->isChecked());
    Press(Qt::LeftButton, {120, 185});
    EXPECT_EQ(frame->ImageBase->cursor().shape(), Qt::SizeAllCursor);
    for (int i = 1; i <= 10; ++i) {
        // No event loop runs between the moves, so all ten are waiting when Picture settles, and
        // one drawing has to serve them.
        Move({120.0 + 10 * i, 185.0 + 2 * i});
    }
    const QImage during = Picture();
    // The last move is (100, 20) away from the press, which takes the disc's centre from (170,
    // 110) to (270, 130).
    EXPECT_EQ(BoxOf(during, Qt::red).center(), QPointF(270, 130));
    EXPECT_EQ(layer.drawings, 1);

    Release(Qt::LeftButton, {220, 205});
    // The release reports the same world point as the press, since a pan keeps the grabbed point
    // under the mouse: x is -100 + 200 and y is 20 + 80 in the new extent.
    EXPECT_EQ(events, (Events{"down 100 100", "before", "after", "up 100 100"}));
    EXPECT_EQ(Extent(), (BoundingBox{-100, 260, 20, 290}));
    EXPECT_TRUE(Picture() == during);
    EXPECT_EQ(frame->ImageBase->cursor().shape(), Qt::ArrowCursor);
}

TEST_F(MapFrame, BandAndLineAreOutlinesThatLeaveThePictureAsItWas) {
    for (const App::Colour background : {Black, White}) {
        frame->SetBackgroundColour(background);
        frame->Redraw();
        const QImage before = Picture();
        for (const Qt::MouseButton button : {Qt::LeftButton, Qt::RightButton}) {
            Press(button, {100, 50});
            Move({300, 250});
            const QImage during = Picture();
            EXPECT_FALSE(during == before);
            // Inside the band but well off the diagonal line, so neither outline may touch it. The
            // pixel is looked up in device pixels, hence the ratio.
            const QPoint inside = QPoint(280, 70) * before.devicePixelRatio();
            EXPECT_EQ(during.pixel(inside), before.pixel(inside));
            Move({20, 20});
            // Ends 5 pixels from the start, too narrow for the left button's band to zoom, so the
            // picture must come back unchanged.
            Move({105, 250});
            Release(button, {105, 250});
            EXPECT_TRUE(Picture() == before);
        }
    }
    // The last round uses the right button. It starts at world (80, 235), and the moves to (0,
    // 265) and (85, 35) give these differences; the release measures once more before "up".
    EXPECT_EQ(Events(events.end() - 4, events.end()),
              (Events{"measure -80 30", "measure 5 -200", "measure 5 -200", "up 85 35"}));
}

TEST_F(MapFrame, ADragThatASecondButtonDropsLeavesNeitherBandNorCursor) {
    const QImage before = Picture();
    for (const bool pans : {false, true}) {
        (pans ? frame->PanButton : frame->ZoomWindowButton)->click();
        Press(Qt::LeftButton, {100, 50});
        Move({300, 250});
        Press(Qt::RightButton, {300, 250});
        Release(Qt::RightButton, {300, 250});
        Release(Qt::LeftButton, {300, 250});
        // Dropping a band changes nothing, but a dropped pan keeps the distance covered so far.
        EXPECT_EQ(Picture() == before, !pans);
        EXPECT_EQ(frame->ImageBase->cursor().shape(), Qt::ArrowCursor);
    }
    // The pan had moved by (200, 200) pixels when the second button came: x falls by 200 and y
    // rises by 200 from Home.
    EXPECT_EQ(Extent(), (BoundingBox{-200, 160, 200, 470}));
}

TEST_F(MapFrame, SmallTurnsOfTheWheelAddUpAndLeadToOneRedraw) {
    for (int i = 0; i < 7; ++i) {
        // Seven turns of 40 make 280, which is two notches of 120 and a rest of 40 that doesn't
        // zoom yet. Each notch leaves 0.6 of the scale, so 0.6 x 0.6 = 0.36.
        Wheel({170, 110}, 40);
    }
    EXPECT_LE(QLineF(BoxOf(Picture(), Qt::red).center(), {170, 110}).length(), 0.1);
    EXPECT_NEAR(frame->WorldUnitsPerPixel(), 0.36, 1e-9);
    EXPECT_EQ(events, (Events{"before", "after"}));
}

TEST_F(MapFrame, AMeasurementKeepsItsStartWhenTheWheelZooms) {
    Press(Qt::RightButton, {120, 185});
    Move({220, 85});
    // Zooming out moves the pixel where the measurement began. The result stays 100 x 100 only if
    // the start is held in world units.
    Wheel({220, 85}, -120);
    Settle();
    Release(Qt::RightButton, {220, 85});
    EXPECT_EQ(events.end()[-2], "measure 100 100");
    const QImage after = Picture();
    // A full redraw serves as the reference: if it changes anything, the measuring line had left
    // marks.
    frame->Redraw();
    EXPECT_TRUE(Picture() == after);
}

TEST_F(MapFrame, RedrawsAfterAResizeUnlessTheOwnerHas) {
    frame->resize(800, 600);
    // Twice the size doubles the scale, so the side of 100 becomes 200 pixels, and the pen adds
    // one.
    EXPECT_NEAR(BoxOf(Picture(), Qt::green).width(), 201, 0.1);
    frame->resize(400, 300);
    frame->Redraw();
    Settle();
    // One drawing for each resize. The second was followed by the owner's own Redraw, after which
    // the frame must not draw again.
    EXPECT_EQ(layer.drawings, 2);
}

TEST_F(MapFrame, ButtonsFollowTheOptionsAndReleaseEachOther) {
    QMenu menu;
    Open({.showPrintButton = false,
          .hintsOn = true,
          .extraButtons = {{{true, "A"}, {true, "B"}}},
          .exclusiveExtraButtons = true,
          .popupMenu = &menu});
    // The bar itself is never shown, so isVisible would be false for each button; isVisibleTo asks
    // whether it would appear along with the bar.
    EXPECT_TRUE(frame->PDFButton->isVisibleTo(&bar) && frame->ShowHintsOn());
    EXPECT_FALSE(frame->PrintButton->isVisibleTo(&bar) || frame->ExtraButtons[2]->isVisibleTo(&bar));

    frame->OrientRightButton->click();
    // The disc lies 30 left of and 40 above the view's centre (200, 150). A quarter turn to the
    // right puts it 40 right and 30 above, at (240, 120).
    EXPECT_LE(QLineF(BoxOf(Picture(), Qt::red).center(), {240, 120}).length(), 0.1);
    frame->OrientUpButton->click();
    frame->ExtraButtons[0]->click();
    frame->ExtraButtons[1]->click();
    EXPECT_FALSE(frame->OrientRightButton->isChecked() || frame->ExtraButtons[0]->isChecked());
    // Extra buttons are numbered from 1. The first is released by the second without an event of
    // its own, so there is no "extra 1 0".
    EXPECT_EQ(events, (Events{"turn 90 0", "before", "after", "turn 0 0", "before", "after", "extra 1 1", "before",
                              "after", "extra 2 1", "before", "after"}));

    // A right drag that travels measures; the menu opens only when the button comes up where it
    // went down.
    Drag(Qt::RightButton, {10, 10}, {50, 50});
    EXPECT_FALSE(menu.isVisible());
    Drag(Qt::RightButton, {10, 10}, {10, 10});
    EXPECT_TRUE(menu.isVisible());
    // The menu is local to this test and the frame holds its address, so the frame has to go
    // first.
    frame.reset();
}

TEST_F(MapFrame, WhateverTheMouseDoesItLeavesNoTrace) {
    // A fixed seed repeats the same sequence in each run, so the round printed on a failure can be
    // found again.
    std::mt19937 random(1);
    const Qt::MouseButton buttons[] = {Qt::LeftButton, Qt::RightButton, Qt::MiddleButton};
    QToolButton *const tools[] = {frame->PanButton, frame->ZoomWindowButton, frame->OrientRightButton,
                                  frame->TrueScaleButton, frame->ZoomOutButton};
    for (int round = 0; round < 40; ++round) {
        frame->ShowScales(round % 3 == 0);
        for (int step = 0; step < 12; ++step) {
            // Reaches from -100 to 499 and to 399, so also outside the widget. Subtracting 100.0
            // and not 100 avoids unsigned arithmetic, which would wrap round below zero.
            const QPointF at(random() % 600 - 100.0, random() % 500 - 100.0);
            const std::function<void()> actions[] = {
                [&] { Press(buttons[random() % 3], at); },
                [&] { Release(buttons[random() % 3], at); },
                [&] { Move(at); },
                [&] { Move(at), Settle(); },
                [&] { Wheel(at, random() % 2 == 0 ? 120 : -240); },
                [&] { tools[random() % 5]->click(); },
                [&] { frame->resize(200 + random() % 200, 100 + random() % 200); },
            };
            actions[random() % std::size(actions)]();
        }
        // Ends a left drag that the random steps may have left open, as its band would rightly be
        // on the screen.
        Release(Qt::LeftButton, {0, 0});
        const QImage left = Picture();
        frame->Redraw();
        ASSERT_TRUE(Picture() == left) << round;
    }
}

TEST_F(MapFrame, ThePageShowsASquareAsASquareAlsoWhenTurned) {
    for (const bool turned : {false, true}) {
        if (turned) {
            frame->OrientRightButton->click();
        }
        // Another extension is kept and ".pdf" added to it, while "map.PDF" below already counts
        // as a PDF name.
        frame->WritePDF(folder.Path("map.txt"), App::PaperSize::A4);
        const QImage page = Page("map.txt.pdf");
        EXPECT_GT(page.width(), page.height());
        const QRectF square = BoxOf(page, Qt::green);
        EXPECT_GT(square.width(), 150);
        EXPECT_NEAR(square.width(), square.height(), 1.5);
        // The disc's place as a share of the square: 20 of 100 from the left and 10 from the top.
        // After a turn to the right the old top is the right side, which gives 0.9 and 0.2.
        const QPointF mark = (BoxOf(page, Qt::red).center() - square.topLeft()) / square.width();
        EXPECT_LE(QLineF(mark, turned ? QPointF(0.9, 0.2) : QPointF(0.2, 0.1)).length(), 0.015);
        EXPECT_NEAR(BoxOf(page, Qt::red).width(), 0.9 * 8, 1.5);
        EXPECT_EQ(page.pixelColor(square.center().toPoint()), QColor(Qt::black));
        if (turned) {
            EXPECT_NEAR(square.center().x(), page.width() / 2.0, 2);
        }
    }
    // Both rounds wrote to the same name, so this is the turned page.
    const PdfFile pdf(folder.Path("map.txt.pdf"));
    ASSERT_EQ(pdf.pages.size(), 1u);
    EXPECT_LT(pdf.pages[0].Find("Postplot").top, pdf.pages[0].Find("Block").top);
    EXPECT_EQ(pdf.FindOverlap(), "");

    // Moves the extent away from Home; otherwise the last check would pass even if the layer were
    // still tied to the page's setup.
    frame->ZoomInButton->click();
    frame->WritePDF(folder.Path("map.PDF"), App::PaperSize::A4);
    EXPECT_TRUE(folder.Read("map.PDF").starts_with("%PDF"));
    layer.FitExtentsPass(); // on the screen again, not on the page that is gone
    EXPECT_EQ(Extent(), Home);
}

TEST_F(MapFrame, AsksAboutTheFinalNameAndKeepsTheOldFileOnAFailure) {
    folder.Write("map.pdf", "old");
    // The name has no extension, yet the question has to come, because the file that would be
    // replaced is map.pdf.
    desktop.ChooseFile(folder.Path("map"));
    desktop.Answer(App::MessageResult::No);
    frame->PDFButton->click();
    EXPECT_EQ(desktop.messages.size(), 1u);
    {
        // The write fails while this object lives. The inner block ends its life before the
        // results are read.
        const FullDisk full(1000);
        frame->WritePDF(folder.Path("map"), App::PaperSize::A4);
    }
    ASSERT_EQ(desktop.messages.size(), 2u);
    EXPECT_NE(desktop.messages[1].text.find("map.pdf"), std::string::npos);
    EXPECT_EQ(folder.Read("map.pdf"), "old");
}

TEST_F(MapFrame, AnOwnersReportDrawsLinesAndTextOnBothKindsOfPage) {
    // Draws at positions in 1/96 inch from the page's margins: 96 is one inch, or 72 points in the
    // finished PDF.
    struct DirectReport : DefaultPlotImageReport {
        DirectReport() { drawsDirectly_ = true; }
        void WriteFooter(App::ReportWriter &, PlotterCanvas *canvas, int, int) override {
            // The canvas can be null, so the footer draws only when it gets one.
            if (canvas) {
                canvas->SetBrushStyle(BrushStyle::Clear);
                canvas->SetFontColour(Black);
                canvas->TextOut(96, 96, "Level");
                canvas->TextOutRotated(96, 192, "Downwards", 90);
                canvas->SetBrushStyle(BrushStyle::Cross);
                canvas->SetBrushColour(0xFF00FF);
                canvas->FillRect({-50, 300, 96, 396}); // reaches out of the clip rectangle
            }
        }
    };
    // Taller than wide, which makes the page upright as well.
    frame->resize(300, 400);
    Settle();
    report = std::make_unique<DirectReport>();
    frame->WritePDF(folder.Path("written.pdf"), App::PaperSize::A4);
    report = std::make_unique<DirectReport>();
    // Has to be set up before the click on the print button, which brings up the dialog.
    desktop.Use<QDialog>("the print dialog", [](QDialog &dialog) {
        EXPECT_EQ(dialog.findChild<QSpinBox *>()->value(), 1);
        dialog.accept();
    });
    desktop.ChooseFile(folder.Path("printed.pdf"));
    frame->PrintButton->click();

    // Inside the margins of 0.3 and 0.5 inch, to which a printer adds what it can't reach.
    std::vector<std::pair<const char *, int>> files = {{"written.pdf", 0}, {"printed.pdf", 18}};
    // The third file is checked only where a print server is installed. It is copied within this
    // block, as the server is local to it.
    if (PrintServer::IsInstalled()) {
        const PrintServer server;
        server.AddPrinter("Bridge", "Letter");
        ChoosePrinter("Bridge");
        report = std::make_unique<DirectReport>();
        frame->Print();
        std::filesystem::copy(server.Printed("Bridge"), folder.Path("letter.pdf"));
        files.emplace_back("letter.pdf", 36);
        EXPECT_NEAR(PdfFile(folder.Path("letter.pdf")).pages.at(0).height, 792, 1);
    }
    for (const auto &[name, edge] : files) {
        SCOPED_TRACE(name);
        const PdfFile::Page text = PdfFile(folder.Path(name)).pages.at(0);
        EXPECT_GT(text.height, text.width);
        // In points: 0.3 inch is 21.6 and 0.5 inch is 36. For printed.pdf the text starts at 18 +
        // 21.6 + 72 = 111.6 from the left.
        EXPECT_NEAR(text.Find("Level").left, edge + 21.6 + 72, 1);
        EXPECT_NEAR(text.Find("Level").top, edge + 36 + 72, 1.5);
        EXPECT_NEAR(text.Find("Downwards").top, edge + 36 + 144, 1);
        const QImage page = Page(name);
        EXPECT_NEAR(BoxOf(page, Qt::green).width(), BoxOf(page, Qt::green).height(), 1.5);
        EXPECT_GT(BoxOf(page, Qt::green).width(), 150);
        // The rectangle runs from -50 to 96, and what lies left of 0 is clipped, which leaves 96
        // of its 146 units.
        EXPECT_NEAR(BoxOf(page, Qt::magenta).width(), 96, 8);
    }

    // A report that draws directly must also get through a plain text writer.
    report = std::make_unique<DirectReport>();
    const auto writer = App::ReportWriterFactory::CreateTextReportWriter(folder.Path("map.txt"));
    EXPECT_TRUE(frame->WriteReport(*writer, 1, App::PaperSize::A4));
}
