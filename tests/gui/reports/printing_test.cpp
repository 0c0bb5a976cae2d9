#include "gui/reports/bitmap_image.h"
#include "gui/reports/printer_report_writer.h"
#include "gui/reports/printer_setup.h"
#include "project/tarvomi_settings.h"
#include "tests/reports/sample_report.h"
#include "tests/support/full_disk.h"
#include "tests/support/pdf_file.h"
#include "tests/support/temp_folder.h"
#include "tests/support/test_desktop.h"
#include "tests/support/test_ui.h"

#include <QComboBox>
#include <gtest/gtest.h>

using App::MessageResult;
using App::ReportWriterFactory::CreatePrinterReportWriter;

namespace {

class Printing : public testing::Test {
  protected:
    Printing() { App::Ui().SelectPrinter(static_cast<int>(App::Ui().PrinterNames().size()) - 1); }

    TestDesktop desktop;
    TempFolder folder;
};

} // namespace

TEST_F(Printing, AReportGoesToAPdfFile) {
    ASSERT_EQ(Gui::CurrentPrinterName(), "PDF File");
    desktop.ChooseFile(folder.Path("report.1"));
    const auto writer = CreatePrinterReportWriter();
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
    const auto writer = CreatePrinterReportWriter();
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
        auto writer = CreatePrinterReportWriter();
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

TEST_F(Printing, TheChosenPrinterIsRememberedByItsName) {
    TestUi ui;
    ui.printers = {"Bridge", "Instrument room", "PDF File"};
    App::TarvomiSettings settings;
    Gui::RememberedPrinter printer(settings);
    desktop.Use<QDialog>("the printer set-up", [](QDialog &dialog) {
        dialog.findChild<QComboBox *>()->setCurrentIndex(1);
        dialog.accept();
    });
    Gui::ShowPrinterSetup(nullptr);
    EXPECT_EQ(settings.DefaultPrinterName, "Instrument room");

    ui.printers.erase(ui.printers.begin());
    printer.Select();
    EXPECT_EQ(Gui::CurrentPrinterName(), "Instrument room");

    // The system doesn't know this one: the job must not go to another.
    const auto writer = CreatePrinterReportWriter();
    writer->BeginDocument();
    writer->WriteLine("lost");
    EXPECT_FALSE(writer->EndDocument());
    EXPECT_TRUE(writer->ErrorText().starts_with("Unable to print on Instrument room"));
}
