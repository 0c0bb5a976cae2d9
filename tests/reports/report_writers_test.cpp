/*
 * Sends a sample report and several special ones through the text, HTML and PDF writers and checks
 * the finished files. Text and HTML are compared with expected strings built line by line; PDF
 * files are read back and judged by their words, positions, outline and pictures. In most tests a
 * callback begins and fills the document, and the fixture ends it before the file is read. The
 * failure tests hold a writer themselves, to look at its error and at what is left on disk.
 */
#include "reports/english_date.h"
#include "reports/report_writer_factory.h"
#include "reports/rich_text.h"
#include "tests/reports/sample_report.h"
#include "tests/support/full_disk.h"
#include "tests/support/german_locale.h"
#include "tests/support/pdf_file.h"
#include "tests/support/temp_folder.h"

#include <functional>
#include <thread>

#include <gtest/gtest.h>

using namespace App;
using namespace App::ReportWriterFactory;
using Lines = std::vector<std::string>;

namespace {

// Joining puts no line end after the last line, so it is added here. An empty string in a list
// stands for an empty line.
std::string WithLineEnds(const Lines &lines) { return Utils::JoinStrings(lines, "\r\n") + "\r\n"; }

std::unique_ptr<ReportWriter> CreateWriter(const std::string &path) {
    return path.ends_with("pdf")   ? CreatePDFReportWriter(path)
           : path.ends_with("txt") ? CreateTextReportWriter(path)
                                   : CreateHtmlReportWriter(path);
}

class Reports : public testing::Test {
  protected:
    // The callback begins the document.
    std::string Write(const std::string &name, const std::function<void(ReportWriter &)> &write) {
        const auto writer = CreateWriter(folder.Path(name));
        write(*writer);
        EXPECT_TRUE(writer->EndDocument()) << writer->ErrorText();
        return folder.Path(name);
    }

    TempFolder folder;
};

} // namespace

TEST_F(Reports, TextFile) {
    Write("r.txt", SampleReport::Write);
    const std::string border(80, '='), shortRule(27, '-'), gap(10, ' ');
    std::string expected =
        WithLineEnds({border, " Tarvomi 15.70" + gap + "Integrity of L1001" + gap, border, "", "", ""});
    // The contents stand before the body, although the headings become known only while the body
    // is written. Level 2 is indented by four blanks.
    expected += WithLineEnds({shortRule, "TABLE OF CONTENTS", shortRule, "", "Summary", "    Findings", "    Überhang",
                              "Geodesy", "", shortRule, "", "", ""});
    // The link is spelled out: "See " + "the site" + ":" + address + ", " + "!". "Two " and
    // "fragments" join into one line, and WriteLine then starts a new one instead of adding to it.
    expected +=
        WithLineEnds({"Checks <all> A&copy", "", "Summary", "", "Azimuth 12° in UTF-8", "Azimuth 13° in Windows-1252",
                      "Two fragments", "and a line", "See the site:https://www.velkor.example/a(1)'s, !",
                      std::string(80, '-'), "", "Findings", ""});
    for (int i = 1; i <= SampleReport::FindingCount; ++i) {
        expected += SampleReport::Finding(i) + "\r\n";
    }
    // The long line follows the last finding without filler, so this writer must report at most
    // one line per page. The border between blank lines is the page break before Geodesy.
    expected +=
        WithLineEnds({SampleReport::LongLine(), "", "Überhang", "", "last finding", "", "", "", border, "", "", ""});
    expected +=
        WithLineEnds({"", "Geodesy", "", "the end", "", "", "", border,
                      "Velkor Limited - https://www.velkor.example" + gap + gap + "2024-12-16 14:03:59", border});
    EXPECT_EQ(folder.Read("r.txt"), expected);
}

TEST_F(Reports, HtmlFile) {
    Write("r.html", SampleReport::Write);
    const std::string gap(10, ' '), br = "<br>", hr = "<hr>";
    std::string expected = "<!DOCTYPE html>\r\n<html>\r\n\n<head>\n<style>\n"
                           "p,h1,h2,h3,h4,h5,h6 { font-family: \"Consolas\", \"Courier New\", monospace; }\n"
                           "p { margin:0; white-space: pre; }\nh1,h2,h3   {color: blue;}\n"
                           "h4,h5,h6   {font-size: 1em; color: blue;}\n</style>\n</head>\n\n<body>\n\n\n\r\n";
    expected += WithLineEnds({hr, "<p> Tarvomi 15.70" + gap + "Integrity of L1001" + gap + "</p>", hr, br, br, br});
    // No contents appear here, though the sample enables them. Characters beyond ASCII become
    // decimal references, as ° is U+00B0 = 176. "Two " and "fragments" get a paragraph each and
    // don't join as in the text file.
    expected += WithLineEnds({"<h1>Checks &lt;all&gt; A&amp;copy</h1>", br, "<h1>Summary</h1>", br,
                              "<p>Azimuth 12&#176; in UTF-8</p>", "<p>Azimuth 13&#176; in Windows-1252</p>",
                              "<p>Two </p><p>fragments</p>", "<p>and a line</p>",
                              "<p>See the site:https://www.velkor.example/a(1)'s, !</p>",
                              "<p>" + std::string(80, '-') + "</p>", br, "<h2>Findings</h2>", br});
    for (int i = 1; i <= SampleReport::FindingCount; ++i) {
        expected += "<p>" + SampleReport::Finding(i) + "</p>\r\n";
    }
    expected += WithLineEnds({"<p>" + SampleReport::LongLine() + "</p>", br, "<h2>&#220;berhang</h2>", br,
                              "<p>last finding</p>", br, br, br, hr, br, br, br});
    expected += WithLineEnds({br, "<h1>Geodesy</h1>", br, "<p>the end</p>", br, br, br, hr,
                              "<p>Velkor Limited - https://www.velkor.example" + gap + gap + "2024-12-16 14:03:59</p>",
                              hr, "\n\n</body>\n\n", "</html>"});
    EXPECT_EQ(folder.Read("r.html"), expected);
}

// The caller's head and tail replace the built-in ones and go out unescaped, as markup text does,
// while WriteLine escapes. The last character is one reference, 119070 = 0x1D11E, not one for each
// half of a UTF-16 pair.
TEST_F(Reports, HtmlKeepsMarkupHeadAndTail) {
    const auto writer = CreateHtmlReportWriter(folder.Path("r.html"), "<body class=a>", "</body><!-- & -->");
    writer->BeginDocument();
    writer->WriteMarkupText("<b>A&amp;B</b>");
    writer->WriteLine("€ 𝄞");
    ASSERT_TRUE(writer->EndDocument());
    const std::string html = folder.Read("r.html");
    EXPECT_TRUE(html.starts_with("<!DOCTYPE html>\r\n<html>\r\n<body class=a>\r\n<hr>"));
    EXPECT_TRUE(Utils::ContainsText(html, "\r\n<b>A&amp;B</b>\r\n<p>&#8364; &#119070;</p>"));
    EXPECT_TRUE(html.ends_with("</body><!-- & -->\r\n</html>\r\n"));
}

// Without EnableContents, AddToContents leaves no trace, and a page that is still empty isn't
// broken again: "one" comes right after the header's blank lines. Missing files return false and
// add nothing.
TEST_F(Reports, TextHasASecondHeaderLineAndAppendedFiles) {
    Write("r.txt", [this](ReportWriter &writer) {
        EXPECT_EQ(writer.UsableWidthUnits(), 604);
        EXPECT_EQ(writer.UsableHeightUnits(), 931);
        writer.SetHeaderLine2("second");
        writer.BeginDocument();
        writer.AddToContents("not enabled", 1);
        writer.NewPage(PageBreak::UnlessEmpty);
        EXPECT_FALSE(writer.AppendTextFile(folder.Path("missing")));
        EXPECT_FALSE(writer.AppendRichTextFile(folder.Path("missing")));
        EXPECT_TRUE(writer.AppendTextFile(folder.Write("a.txt", "one\r\n\xB0\n")));
        EXPECT_TRUE(writer.AppendRichTextFile(folder.Write("a.rtf", "{\\rtf1 {\\b two}\\par}")));
    });
    EXPECT_TRUE(Utils::ContainsText(folder.Read("r.txt"),
                                    "\n" + WithLineEnds({std::string(24, ' ') + "second", std::string(80, '='), "", "",
                                                         "", "one", "°", "two", ""})));
}

TEST(RichText, GivesItsPlainLines) {
    const std::pair<const char *, Lines> cases[] = {
        {R"({\rtf1\ansi{\fonttbl{\f0 Arial;}}{\*\generator X;}\f0\fs20 One \b bold\b0\par\par Two})",
         {"One bold", "", "Two"}},
        {R"({\rtf1 12\'b0 \{a\}\\\tab b\line c\endash d})", {"12° {a}\\\tb", "c–d"}},
        {R"({\rtf1 \u8364?5 {\uc2\u-10188??\u-8930??} x})", {"€5 𝄞 x"}},
        {R"({\rtf1 {\pict\bin3 }}}ff}a}}}b\bin99999999999 \')", {std::string("ab\0", 3)}},
    };
    for (const auto &[rtf, lines] : cases) {
        EXPECT_EQ(PlainLinesOfRichText(rtf), lines) << rtf;
    }
}

// Names taken from the locale would come out German here, such as Montag.
TEST(ReportDate, IsEnglishInAnyLocale) {
    const GermanLocale german;
    EXPECT_EQ(FormatReportDate(DateTime::Encode(2024, 12, 16, 14, 3, 59)), "Monday 16 December 2024 - 14:03:59");
    EXPECT_EQ(FormatMailDate(1734357839), "Mon, 16 Dec 2024 14:03:59 +0000");
}

TEST_F(Reports, PdfHasEveryCharacterOnceInsideItsMargins) {
    std::string body;
    const PdfFile pdf(Write("r.pdf", [&body](ReportWriter &writer) { body = SampleReport::Write(writer); }));
    EXPECT_EQ(pdf.Letters(72), body);
    EXPECT_EQ(pdf.FindOverlap(), "");
    ASSERT_GT(pdf.pages.size(), 4u);
    int number = 0;
    for (const PdfFile::Page &page : pdf.pages) {
        EXPECT_NEAR(page.width, 841.9, 0.1);
        for (const PdfFile::Word &word : page.words) {
            EXPECT_TRUE(word.left > 71.9 && word.right < page.width - 71.9) << word.text;
            // No word may cross the bottom margin, but one that lies wholly inside it, such as the
            // footer, may.
            EXPECT_FALSE(word.top < page.height - 72 && word.bottom > page.height - 71.9) << word.text;
        }
        const PdfFile::Word pageNumber = page.words.at(6);
        EXPECT_EQ(pageNumber.text, std::to_string(++number));
        EXPECT_NEAR(pageNumber.right, page.width - 72, 0.1);
        // The title is centred when left = width - right, so the two must add up to the width.
        EXPECT_NEAR(page.Find("Integrity").left + page.Find("L1001").right, page.width, 0.2);
        EXPECT_NEAR(page.Find("14:03:59").right, page.width - 72, 0.1);
    }
    // The long line keeps its leading blanks, and goes on with a whole word on the next page.
    const std::size_t last = pdf.pages.size() - 1;
    // Counted from the end, the pages hold Geodesy, Überhang, the rest of the long line, and its
    // start. A line has room for (841.9 - 144) / 4.8 = 145 characters: up to S19 it needs 8 + 10 *
    // 13 = 138, and S20 would make it 151, so that word moves on.
    EXPECT_NEAR(pdf.pages[last - 3].Find("Record").left, 72 + 2 * 4.8, 0.1);
    EXPECT_EQ(pdf.pages[last - 2].words.at(7).text, "S20-receiver");
    EXPECT_NEAR(pdf.pages[last - 2].words.at(7).left, 72, 0.1);
}

TEST_F(Reports, PdfHasOutlineLinkAndInformation) {
    // A writer that formatted its numbers by locale would put decimal commas into the PDF file,
    // where they aren't valid.
    const GermanLocale german;
    const PdfFile pdf(Write("r.pdf", SampleReport::Write));
    std::string outline;
    for (const std::string &line : Utils::SplitString(OutputOf("pdftohtml -xml -i -stdout '" + pdf.path + "'"), '\n')) {
        outline += line.starts_with("<item") || line.ends_with("outline>") ? line : "";
    }
    const int pages = static_cast<int>(pdf.pages.size());
    EXPECT_EQ(outline,
              Utils::StrFormat("<outline><item page=\"1\">Summary</item><outline><item page=\"1\">Findings</item>"
                               "<item page=\"%d\">Überhang</item></outline><item page=\"%d\">Geodesy</item></outline>",
                               pages - 1, pages));
    pdf.pages.at(pdf.pages.size() - 2).Find("Überhang");

    EXPECT_TRUE(Utils::ContainsText(OutputOf("pdftohtml -xml -i -stdout '" + pdf.path + "'"),
                                    "<a href=\"https://www.velkor.example/a%281%29%27s\">the site</a>"));
    const std::string info = OutputOf("pdfinfo '" + pdf.path + "'");
    for (const char *text : {"Integrity (12°)", "A. Surveyor", "P1, QC", "Line 1001", "Velkor Limited"}) {
        EXPECT_TRUE(Utils::ContainsText(info, text)) << info;
    }
}

TEST_F(Reports, PdfShrinksALongTitleAndWrapsALongWord) {
    const std::string title(150, 'T');
    std::string word;
    for (int i = 0; i < 500; ++i) {
        word += "ä" + std::to_string(i);
    }
    const PdfFile pdf(Write("r.pdf", [&](ReportWriter &writer) {
        writer.SetHeader("Header", title);
        writer.SetHeaderLine2(title);
        writer.BeginDocument();
        writer.SetIndents(1, 2);
        writer.WriteLine(word + std::string("\t\0\n\u0085end", 8));
        writer.WriteMarkupText("<b>bold</b>");
        writer.WriteMarkupText(" 1<2");
    }));
    EXPECT_EQ(pdf.FindOverlap(), "");
    EXPECT_EQ(pdf.Letters(72), word + "endbold1<2");
    const PdfFile::Page &page = pdf.pages.at(0);
    EXPECT_EQ(page.Find("T" + title.substr(2)).text, title);
    // Indents of 1 and 2 inches add 72 and 144 points to margins of 72, so the word starts at 144
    // and must end at most 6 points short of width - 216. Markup text isn't indented.
    EXPECT_NEAR(page.Find("ä0").left, 144, 0.1);
    EXPECT_NEAR(page.Find("ä0").right, page.width - 216 - 3, 3);
    EXPECT_NEAR(page.Find("bold").left, 72, 0.1);
}

TEST_F(Reports, PdfPagesHaveTheirOwnPaperAndKeepEveryPixel) {
    const PdfFile pdf(Write("r.pdf", [](ReportWriter &writer) {
        writer.SetPaperSize(PaperSize::A3);
        writer.SetOrientation(Orientation::Landscape);
        writer.SetMargins(0.5);
        writer.BeginDocument();
        // Units are 1/96 inch: (1190.6 - 2 * 36) / 72 * 96 = 1491.4.
        EXPECT_EQ(writer.UsableWidthUnits(), 1491);
        writer.NewPage(PageBreak::UnlessEmpty);
        writer.WriteRule();
        // A third of 300 pixels is 100 units or 75 points, the 75 in the check of "below". The
        // file must still hold all 600 by 300 pixels.
        writer.WriteImage({600, 300, std::vector<std::uint32_t>(600 * 300, 0xFF204060)}, 1.0 / 3, Alignment::Centre,
                          true);
        writer.WriteLine("below");
        // The new paper applies from the next page on, and the unknown size falls back to a page
        // 595.3 points wide, as A4 is.
        writer.SetPaperSize(static_cast<PaperSize>(7));
        writer.SetOrientation(Orientation::Portrait);
        writer.NewPage(PageBreak::UnlessEmpty);
        writer.MoveDownTo(writer.UsableHeightUnits());
    }));
    ASSERT_EQ(pdf.pages.size(), 2u);
    EXPECT_NEAR(pdf.pages[0].width, 1190.6, 0.1);
    EXPECT_NEAR(pdf.pages[1].width, 595.3, 0.1);
    EXPECT_NEAR(pdf.pages[0].Find("below").top, 36 + 75 + 6, 6);
    EXPECT_TRUE(Utils::ContainsText(OutputOf("pdfimages -list '" + pdf.path + "'"), "600   300"));
}

TEST_F(Reports, PdfTakesTheBytesOfADamagedFile) {
    std::string bytes;
    for (int i = 0; i < 256; ++i) {
        bytes += static_cast<char>(i);
    }
    const PdfFile pdf(Write("r.pdf", [&bytes](ReportWriter &writer) {
        writer.EnableContents();
        writer.BeginDocument();
        // Zero bytes, broken UTF-8, noncharacters and an encoded surrogate may not stop the
        // writer, neither in the text nor in the contents: the last line has to come through.
        for (const std::string &text :
             Lines{bytes, "a\uFFFF\uFDD0\U0001FFFE\u2028\u05D0\u4E2D", "\xED\xA0\x80", "end"}) {
            writer.AddToContents(text, 1);
            writer.WriteLine(text);
        }
    }));
    EXPECT_TRUE(pdf.Letters(72).ends_with("end"));
}

TEST_F(Reports, PdfFailsWithoutItsPicture) {
    const auto writer = CreatePDFReportWriter(folder.Path("r.pdf"));
    writer->BeginDocument();
    // The path is relative, so the tests must run from the folder that holds src.
    writer->WriteImageFile("src/reports/logo.png", 0.5, Alignment::Left, true);
    EXPECT_EQ(writer->ErrorText(), "");
    // The writer remembers this error until EndDocument, which then fails and leaves no file.
    writer->WriteImageFile(folder.Write("broken.png", "\x89PNG"), 1, Alignment::Left, true);
    EXPECT_FALSE(writer->EndDocument());
    EXPECT_TRUE(Utils::ContainsText(writer->ErrorText(), "broken.png"));
    EXPECT_FALSE(std::filesystem::exists(folder.Path("r.pdf")));
}

TEST_F(Reports, AFailureHasAReasonAndLeavesTheOldFile) {
    for (const std::string name : {"r.txt", "r.html", "r.pdf"}) {
        const auto failure = [](const std::string &path) {
            const auto writer = CreateWriter(path);
            SampleReport::Write(*writer);
            EXPECT_FALSE(writer->EndDocument());
            EXPECT_TRUE(Utils::ContainsText(writer->ErrorText(), path)) << writer->ErrorText();
            return writer->ErrorText();
        };
        EXPECT_TRUE(Utils::ContainsText(failure(folder.Path("missing/" + name)), "No such file"));

        const std::string path = folder.Write(name, "old");
        SampleReport::Write(*CreateWriter(path)); // dropped half-way
        EXPECT_EQ(folder.Read(name), "old");
        std::string reason;
        {
            // The 90 findings of 48 characters alone make 4320 bytes in the text file, so 1000 are
            // too few.
            const FullDisk full(1000);
            reason = failure(path);
        }
        EXPECT_TRUE(Utils::ContainsText(reason, "too large")) << reason;
        EXPECT_EQ(folder.Read(name), "old");
    }
    // One file for each name: failed and dropped writers may leave no temporary file behind.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.Path()), {}), 3);
}

using ReportThreads = Reports;

// The alias gives this test a suite name of its own with the same fixture. Each thread fills its
// own element of bodies, and both threads are joined where their block ends, before the elements
// are read.
TEST_F(ReportThreads, WritePdfFilesAtOnce) {
    std::string bodies[2];
    const auto write = [&](int i) {
        Write(std::to_string(i) + ".pdf", [&](ReportWriter &writer) { bodies[i] = SampleReport::Write(writer); });
    };
    { const std::jthread first(write, 0), second(write, 1); }
    EXPECT_EQ(PdfFile(folder.Path("0.pdf")).Letters(72), bodies[0]);
    EXPECT_EQ(PdfFile(folder.Path("1.pdf")).Letters(72), bodies[1]);
}
