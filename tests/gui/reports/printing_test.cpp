#include "gui/log/log_edit.h"
#include "gui/reports/bitmap_image.h"
#include "gui/reports/printer_report_writer.h"
#include "gui/reports/printer_setup.h"
#include "project/tarvomi_settings.h"
#include "tests/reports/sample_report.h"
#include "tests/support/full_disk.h"
#include "tests/support/local_servers.h"
#include "tests/support/pdf_file.h"
#include "tests/support/print_server.h"
#include "tests/support/temp_folder.h"
#include "tests/support/test_desktop.h"

#include <future>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include <QComboBox>
#include <QProgressDialog>
#include <QTimer>
#include <gtest/gtest.h>

using App::MessageResult;

namespace {

class Printing : public testing::Test {
  protected:
    std::unique_ptr<App::ReportWriter> CreateWriter() {
        return App::ReportWriterFactory::CreatePrinterReportWriter(&window, Gui::FindChosenPrinter(&window).value());
    }

    TestDesktop desktop;
    TempFolder folder;
    QWidget window;
};

class PrintingOnAPrinter : public Printing {
  protected:
    void SetUp() override {
        if (!PrintServer::IsInstalled()) {
            GTEST_SKIP() << "CUPS is not installed";
        }
        server.emplace();
        server->AddPrinter("Bridge", "Letter");
        server->AddPrinter("Plotter", "A3");
        server->AddPrinter("Roll", "Wide");
        Gui::ChoosePrinter("Bridge");
    }

    std::optional<PrintServer> server;
};

} // namespace

TEST_F(Printing, AReportGoesToAPdfFile) {
    desktop.ChooseFile(folder.Path("report.1"));
    const auto writer = CreateWriter();
    const std::string body = SampleReport::Write(*writer);
    ASSERT_TRUE(writer->EndDocument()) << writer->ErrorText();

    const PdfFile pdf(folder.Path("report.1.pdf"));
    EXPECT_EQ(pdf.FindOverlap(), "");
    // Links are spelled out, and the long line runs off the paper.
    const std::string expected = Utils::ReplaceText(body, "site!", "site:https://www.velkor.example/a(1)'s,!");
    const std::string printed = pdf.Letters(90);
    EXPECT_EQ(printed.substr(0, printed.find("S20")), expected.substr(0, expected.find("S20")));
    EXPECT_TRUE(printed.ends_with("ÜberhanglastfindingGeodesytheend"));
    ASSERT_GT(pdf.pages.size(), 3u);
    int number = 0;
    for (const PdfFile::Page &page : pdf.pages) {
        EXPECT_NEAR(page.width, 842, 1);
        EXPECT_EQ(page.words.at(6).text, std::to_string(++number));
        EXPECT_NEAR(page.words.at(6).right, page.width - 90, 1);
        EXPECT_NEAR(page.Find("Integrity").left + page.Find("L1001").right, page.width, 2);
    }
    const PdfFile::Word word = pdf.pages[1].Find("Line");
    EXPECT_NEAR(word.left, 90, 0.1);
    EXPECT_NEAR(word.right - word.left, 4 * 4.8, 0.1); // 8 points
}

TEST_F(Printing, PicturesKeepTheirPixelsAndPagesTheirOrientation) {
    QImage image(901, 300, QImage::Format_RGB32);
    image.fill(Qt::darkGreen);
    desktop.ChooseFile(folder.Path("map.PDF"));
    const auto writer = CreateWriter();
    writer->SetLogo({});
    writer->BeginDocument();
    writer->WriteImage(Gui::ToBitmap(image), 1.0 / 3, App::Alignment::Centre, false);
    writer->SetOrientation(App::Orientation::Landscape);
    writer->NewPage(App::PageBreak::UnlessEmpty);
    writer->NewPage(App::PageBreak::UnlessEmpty);
    EXPECT_FALSE(writer->AppendRichTextFile("a.rtf"));
    ASSERT_TRUE(writer->EndDocument());

    const PdfFile pdf(folder.Path("map.PDF"));
    ASSERT_EQ(pdf.pages.size(), 2u);
    EXPECT_NEAR(pdf.pages[0].width, 595, 1);
    EXPECT_NEAR(pdf.pages[1].width, 842, 1);
    EXPECT_EQ(pdf.Letters(90), "<Pleaseseefile:a.rtf>");
    const std::string images = OutputOf("pdfimages -list '" + pdf.path + "'");
    EXPECT_TRUE(Utils::ContainsText(images, "901   300") && !Utils::ContainsText(images, "jpeg")) << images;
}

TEST_F(Printing, AnOldFileStaysUnlessTheJobEndsWell) {
    const std::string path = folder.Write("old.pdf", "old");
    const auto begin = [&](MessageResult replace) {
        desktop.ChooseFile(folder.Path("old"));
        desktop.Answer(replace);
        auto writer = CreateWriter();
        SampleReport::Write(*writer);
        return writer;
    };
    begin(MessageResult::Yes); // dropped half-way

    auto writer = begin(MessageResult::No);
    EXPECT_FALSE(writer->EndDocument());
    EXPECT_EQ(writer->ErrorText(), "");

    writer = begin(MessageResult::Yes);
    {
        const FullDisk full(1000);
        EXPECT_FALSE(writer->EndDocument());
    }
    EXPECT_TRUE(Utils::ContainsText(writer->ErrorText(), path));
    EXPECT_EQ(folder.Read("old.pdf"), "old");

    EXPECT_TRUE(begin(MessageResult::Yes)->EndDocument());
    EXPECT_TRUE(folder.Read("old.pdf").starts_with("%PDF"));
}

TEST_F(PrintingOnAPrinter, PagesFitItsOwnPaper) {
    const struct {
        const char *printer;
        double width, height;
    } cases[] = {{"Bridge", 612, 792}, {"Plotter", 842, 1191}};
    for (const auto &[printer, width, height] : cases) {
        SCOPED_TRACE(printer);
        Gui::ChoosePrinter(printer);
        const auto writer = CreateWriter();
        writer->SetHeader("Header", "Line 1001");
        writer->SetMargins(0);
        writer->BeginDocument();
        writer->WriteLine("First");
        writer->SetOrientation(App::Orientation::Landscape);
        writer->NewPage(App::PageBreak::Always);
        writer->WriteLine("Second");
        ASSERT_TRUE(writer->EndDocument()) << writer->ErrorText();

        const PdfFile pdf(server->Printed(printer));
        ASSERT_EQ(pdf.pages.size(), 2u);
        EXPECT_NEAR(pdf.pages[0].width, width, 1);
        EXPECT_NEAR(pdf.pages[0].height, height, 1);
        EXPECT_NEAR(pdf.pages[0].Find("First").left, 36, 0.5); // what the printer can't reach
    }
    EXPECT_EQ(desktop.messages.size(), 0u);

    const auto roll = App::AskForPrinter("Roll"); // whose paper is wider than tall: portrait stays upright there, too
    EXPECT_NEAR(roll->width, 700, 1);
    EXPECT_NEAR(roll->height, 1000, 1);
}

TEST_F(PrintingOnAPrinter, ACancelledPrintLeavesNothingInTheQueue) {
    Gui::LogEdit log;
    log.AddLines(std::vector<std::string>(100'000, "V1001 a line of a long log"));
    QTimer impatience;
    QObject::connect(&impatience, &QTimer::timeout, &log, [&log] {
        auto *progress = log.findChild<QProgressDialog *>();
        if (progress && progress->isVisible()) {
            TestDesktop::SavePicture(*progress, "print_progress");
            progress->cancel();
        }
    });
    impatience.start(10);
    log.Print("Log", 0);
    ASSERT_EQ(desktop.messages.size(), 1u);
    EXPECT_EQ(desktop.messages[0].text, "The print was cancelled. Nothing was printed.");
    EXPECT_EQ(server->Jobs(), "");
}

TEST_F(PrintingOnAPrinter, ARefusedJobIsNoSuccess) {
    const auto reason = [this](const char *printer) {
        desktop.messages.clear();
        Gui::ChoosePrinter(printer);
        Gui::LogEdit log;
        log.Print("Log", 0);
        QCoreApplication::processEvents();
        return desktop.messages.empty() ? "" : desktop.messages[0].text;
    };
    EXPECT_EQ(reason("Bridge"), "");
    server->Stop("Bridge");
    EXPECT_EQ(reason("Bridge"),
              "The printer Bridge is stopped. The pages wait in its queue until somebody starts it again.");
    server->RefuseJobs("Bridge");
    EXPECT_EQ(reason("Bridge"), "Unable to print on Bridge: Destination \"Bridge\" is not accepting jobs.");
    EXPECT_TRUE(reason("Mess room").starts_with("Unable to print on Mess room: "));
}

TEST_F(PrintingOnAPrinter, ABrokenConnectionIsNoSuccess) {
    App::PrintOrder order;
    order.printer = "Bridge";
    order.pdf.assign(1 << 20, ' ');
    const BreakingLine line(order.pdf.size()); // shortly before the end, when all is written
    auto sent = std::async(std::launch::async, [&order] { order.Send(); });
    EXPECT_THROW(sent.get(), std::runtime_error);
    EXPECT_TRUE(line.IsBroken());
    EXPECT_EQ(OutputOf("lpstat -o"), "");
}

TEST_F(PrintingOnAPrinter, TheChosenOneIsRememberedByItsName) {
    App::TarvomiSettings settings;
    Gui::RememberedPrinter printer(settings);
    printer.Select();
    desktop.Use<QDialog>("the printer set-up", [](QDialog &dialog) {
        auto *printers = dialog.findChild<QComboBox *>();
        TestDesktop::SavePicture(dialog, "printer_setup");
        EXPECT_EQ(printers->count(), 4);
        EXPECT_EQ(printers->itemText(3), "PDF File");
        printers->setCurrentIndex(1);
        dialog.accept();
    });
    Gui::ShowPrinterSetup(&window);
    EXPECT_EQ(settings.DefaultPrinterName, "Plotter");
    Gui::ChoosePrinter("");
    printer.Select();
    EXPECT_EQ(Gui::ChosenPrinter(), "Plotter");
}

TEST_F(Printing, APrintServerThatDoesNotAnswerIsNamed) {
    const SilentServer silent;
    const UsePrintServer address("127.0.0.1:" + std::to_string(silent.Port()));
    Gui::ChoosePrinter("Bridge");
    EXPECT_FALSE(Gui::FindChosenPrinter(&window));
    ASSERT_EQ(desktop.messages.size(), 1u);
    EXPECT_EQ(desktop.messages[0].text, "The print server doesn't answer.\n\nPrinter Setup offers others.");
}
