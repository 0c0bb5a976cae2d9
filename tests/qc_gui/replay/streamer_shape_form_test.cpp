/*
 * Works the streamer shape form as a user would: choose or type a file, read it, plot the shots,
 * print the picture and close. Reading and drawing run on after their clicks, so the helpers wait
 * for each, and a plot is possible only after a reading that succeeded. Results are judged by
 * comparing whole pictures, by the text and images in the printed PDF, and by the last message on
 * the test desktop. Closing the form saves its settings to the project, from which the next form
 * starts.
 */
#include "gui/base/application_data.h"
#include "gui/controls/status_panels.h"
#include "qc_gui/replay/streamer_shape_form.h"
#include "qc_gui/replay/streamer_shape_image_form.h"
#include "tests/support/full_disk.h"
#include "tests/support/pdf_file.h"
#include "tests/support/temp_folder.h"
#include "tests/support/test_desktop.h"
#include "tests/survey/p111_text.h"
#include "tests/survey/p190_text.h"
#include "tests/survey/sps_text.h"
#include "tests/survey/survey_files.h"

#include <random>

#include <QCheckBox>
#include <QPointer>
#include <QToolButton>

namespace {

class StreamerShapeFormTest : public testing::Test {
  protected:
    StreamerShapeFormTest() {
        // EXPECT rather than ASSERT, as a constructor cannot hold the return that ASSERT makes.
        EXPECT_TRUE(appData.LoadProject(folder.Write("survey.prj", "[GENERAL]\n")));
        Open();
    }
    // Runs before the members are destroyed, so the form goes while appData is still there.
    ~StreamerShapeFormTest() override { delete form; }

    void Open() {
        form = new Gui::TStreamerShape(nullptr, &appData);
        form->show();
    }
    // The form may first have to stop a reading, so its end is awaited through the QPointer and
    // not assumed after close.
    void Close() {
        form->close();
        EXPECT_TRUE(QTest::qWaitFor([&] { return !form; }, 60'000));
    }
    void Type(const std::string &path) {
        form->P1File->selectAll();
        form->P1File->insert(q(path));
    }
    void WaitForReading() {
        EXPECT_TRUE(QTest::qWaitFor([&] { return !form->IsReading(); }, 60'000));
    }
    void Read() {
        form->RunBtn->click();
        WaitForReading();
    }
    std::string Ticked() const {
        std::string names;
        for (const QCheckBox *box : form->findChildren<QCheckBox *>()) {
            // A box that is ticked but disabled is left out, so an empty result means that nothing
            // can be plotted.
            names += box->isChecked() && box->isEnabled() ? s(box->objectName()) + " " : "";
        }
        return names;
    }
    QImage Plotted() {
        form->PlotBtn->click();
        EXPECT_TRUE(QTest::qWaitFor([&] { return !form->ImageForm().IsDrawing(); }, 60'000));
        // A deep copy, so that a later drawing cannot alter a picture kept for comparison.
        return form->ImageForm().GetImage().copy();
    }
    std::string LastMessage() const { return desktop.messages.empty() ? "" : desktop.messages.back().text; }

    TestDesktop desktop;
    const TempFolder folder;
    App::ApplicationData appData;
    QPointer<Gui::TStreamerShape> form;
};

} // namespace

TEST_F(StreamerShapeFormTest, ReadsPlotsPrintsAndRemembersAZipMember) {
    form->PrintBtn->click();
    EXPECT_EQ(LastMessage(), "No processed shots to plot.");

    const std::string zip = folder.Path("line.zip");
    Survey::WriteZip(zip, {{"line.p111", Survey::P111Text(Survey::MakeLine({.firstSP = 100001}))}});
    desktop.ChooseFile(zip);
    form->P1FileBtn->click();
    Read();
    EXPECT_EQ(Ticked(), "V1 S1 S2 T1 T2 GChkBox ");
    EXPECT_FALSE(form->PrintBtn->isEnabled());

    // The two are given in the wrong order and one is past the end. They are swapped, and 999999
    // is cut to the last shot, 100040.
    form->FGSP->setText("999999");
    form->LGSP->setText("100010");
    form->SPNumbers->setChecked(true);
    form->SPNumInt->setText("10");
    const QImage plain = Plotted();
    EXPECT_EQ(form->FGSP->text() + " " + form->LGSP->text(), "100010 100040");
    form->StreamerRotation->setText("5");
    const QImage turned = Plotted();
    EXPECT_NE(turned, plain);
    // Plotting again with the same angle must not turn the streamers a second time.
    EXPECT_EQ(Plotted(), turned);
    TestDesktop::SavePicture(*form, "streamer_shape");
    TestDesktop::SavePicture(form->ImageForm(), "streamer_shape_image");

    form->ImageForm().TrueScaleBtn->click();
    EXPECT_EQ(form->ImageForm().StatusBar->GetPanelText(0), "Aspect 1:1.0");
    desktop.ChooseFile(folder.Path("plot.pdf"));
    form->PrintBtn->click();
    const PdfFile pdf(folder.Path("plot.pdf"));
    ASSERT_EQ(pdf.pages.size(), 1);
    for (const char *word : {"line.zip", "-5°", "1:1.0", "100030"}) {
        pdf.pages[0].Find(word);
    }
    form->ImageForm().TrueScaleBtn->click();
    form->StreamerRotation->setText("0");
    // With the true scale off and the angle back at 0 the very first picture returns, pixel for
    // pixel.
    EXPECT_EQ(Plotted(), plain);

    Close();
    Open();
    EXPECT_EQ(appData.Project.streamerShape, (Domain::StreamerShapeParms{zip, "line.p111", true, false, 10, 0}));
    Read();
    // SPNumbers is now ticked as well, since the new form took it from the project.
    EXPECT_EQ(Ticked(), "V1 S1 S2 T1 T2 GChkBox SPNumbers ");
}

TEST_F(StreamerShapeFormTest, PrintsManyReceiversAsAnImageAndReportsAFullDisk) {
    // 10 streamers of 600 groups over 50 shots make 300,000 receiver positions.
    Survey::WriteLargeP190(folder.Path("line.p190"), {.streamers = 10, .groups = 600, .shots = 50});
    Type(folder.Path("line.p190"));
    Read();
    form->SPNumbers->setChecked(true);
    const auto printedImages = [this](const std::string &name) {
        Plotted();
        desktop.ChooseFile(folder.Path(name));
        form->PrintBtn->click();
        PdfFile(folder.Path(name)).pages.at(0).Find("1001");
        // pdfimages prints a fixed heading and a line for each image, so two counts differ by the
        // number of images.
        return std::ranges::count(OutputOf("pdfimages -list '" + folder.Path(name) + "'"), '\n');
    };
    const auto withAllShots = printedImages("all.pdf");
    form->Spinc->setText("25");
    // The smaller plot has one image fewer: its receivers are no longer printed as a picture. The
    // shot number is found as text in both files.
    EXPECT_EQ(printedImages("some.pdf") + 1, withAllShots);
    EXPECT_EQ(LastMessage(), "");

    // Made only now, so that the prints above still succeed. The limit lasts to the end of the
    // test, and the half-written file must be gone afterwards.
    const FullDisk disk(1000);
    desktop.ChooseFile(folder.Path("lost.pdf"));
    form->PrintBtn->click();
    EXPECT_NE(LastMessage().find("lost.pdf"), std::string::npos) << LastMessage();
    EXPECT_FALSE(std::filesystem::exists(folder.Path("lost.pdf")));
}

TEST_F(StreamerShapeFormTest, AFileThatWillNotDoLeavesNothingToPlot) {
    const std::string good = std::filesystem::absolute("examples/L1001.p190");
    Type(good);
    const std::string foreign =
        folder.Write("line.s01", Survey::SpsText(Survey::MakeLine(), Survey::SpsVersion::Sps21));
    desktop.ChooseFile(foreign);
    form->P1FileBtn->click();
    EXPECT_EQ(LastMessage(), "Invalid format for file:\n\n" + foreign);
    // A refused file leaves the earlier path in the field, so the reading that follows works on
    // the good file.
    EXPECT_EQ(s(form->P1File->text()), good);
    Read();
    Plotted();

    // There is a picture on show by now, so the failed reading has something to take away. The
    // read button stays enabled for another try.
    Type(folder.Path("missing.p190"));
    Read();
    EXPECT_TRUE(LastMessage().starts_with("Could not create reader for file:\n\n"));
    EXPECT_EQ(Ticked(), "");
    EXPECT_TRUE(form->RunBtn->isEnabled());
    EXPECT_FALSE(form->PlotBtn->isEnabled() || form->PrintBtn->isEnabled() || form->ImageForm().isVisible());
}

TEST_F(StreamerShapeFormTest, ClosingStopsTheReadingFirst) {
    Type("examples/L1001.p190");
    form->RunBtn->click();
    EXPECT_TRUE(appData.HasActiveProcesses());
    EXPECT_FALSE(form->RunBtn->isEnabled());
    // Called with the reading still under way; the process must have ended by the time the form is
    // gone.
    Close();
    EXPECT_FALSE(appData.HasActiveProcesses());
    EXPECT_EQ(appData.Project.streamerShape.P190Shapefile, "examples/L1001.p190");
    EXPECT_EQ(LastMessage(), "");
}

TEST_F(StreamerShapeFormTest, SurvivesButtonsInAnyOrder) {
    const std::string files[] = {folder.Write("a.p190", Survey::P190Text(Survey::MakeLine({.streamers = 4}))),
                                 folder.Write("b.p111", Survey::P111Text(Survey::MakeLine({.shots = 1})))};
    std::mt19937 random(1);
    const auto below = [&random](int limit) { return static_cast<int>(random() % limit); };
    // Looked up anew at each use, because one of the actions replaces the form and its image
    // window with it.
    const auto image = [this]() -> Gui::TStreamerShapeImageForm & { return form->ImageForm(); };
    // From -50 to 549 across and -50 to 449 down, so some points lie outside the picture.
    const auto anywhere = [&] { return QPoint(below(600) - 50, below(500) - 50); };
    // The bits 1, 2 and 4 are the left, right and middle buttons in Qt.
    const auto anyButton = [&] { return static_cast<Qt::MouseButton>(1 << below(3)); };
    // Press, move and release are separate actions, so a press may go without its release or meet
    // another button's. The pick among the check boxes needs at least 12 of them on the form,
    // since at() does not allow an index past the end.
    const std::function<void()> actions[] = {
        [&] { Type(files[below(2)]), form->RunBtn->click(); },
        [&] { WaitForReading(), form->PlotBtn->click(); },
        [&] { form->StreamerRotation->setText(QString::number(below(99))), form->PlotBtn->click(); },
        [&] { form->findChildren<QCheckBox *>().at(below(12))->click(), form->RXNumbers->click(); },
        [&] {
            std::array{image().ZoomInBtn, image().ZoomOutBtn, image().ZoomExtentsBtn}[below(3)]->click();
        },
        [&] {
            std::array{image().PanBtn, image().ZoomWindowBtn, image().TrueScaleBtn}[below(3)]->click();
        },
        [&] { QTest::mousePress(image().ImageBase, anyButton(), {}, anywhere()); },
        [&] { QTest::mouseMove(image().ImageBase, anywhere()); },
        [&] { QTest::mouseRelease(image().ImageBase, anyButton(), {}, anywhere()); },
        [&] { below(3) ? image().resize(below(600), below(500)) : void(image().close()); },
        [&] {
            if (image().isVisible() && below(4) == 0) {
                // The answer is queued only when the image is visible and the print is really
                // clicked, so none is left over for a later dialog.
                desktop.ChooseFile(folder.Path(std::to_string(random()) + ".pdf"));
                image().PrintBtn->click();
            }
        },
        [&] {
            if (below(4) == 0) {
                Close();
                Open();
                form->RunBtn->click();
            }
        },
    };
    // Starts with a reading, so that the plot actions have a file to work on; the action that
    // reopens the form does the same.
    actions[0]();
    for (int step = 0; step < 300; ++step) {
        actions[below(std::size(actions))]();
        // One pass over the waiting events, which can leave a reading or drawing half done when
        // the next action comes.
        QApplication::processEvents();
    }
    Close();
    EXPECT_FALSE(appData.HasActiveProcesses());
    EXPECT_EQ(LastMessage(), "");
}
