/*
 * Checks the status report as plain text, as HTML and as a message handed to the mail program. The
 * bodies are built from lines made here and compared nearly character by character, so a change of
 * layout shows up at once.
 */
#include "foundation/text/string_utils.h"
#include "qc/cloud/halvo_status_report.h"
#include "reports/net/email.h"
#include "tests/support/test_ui.h"

#include <gtest/gtest.h>

using Domain::HalvoStatusReport;
using Utils::ContainsText;

TEST(HalvoStatusReport, ListsTheLinesInBothBodies) {
    Domain::P1FileDetails line{
        .lineName = "L<1>", .sequenceNumber = 7, .firstSP = 1001, .lastSP = 123456, .size = 10000};
    line.modified = App::DateTime::Encode(2020, 3, 6, 10, 30, 55);
    using enum Domain::QCType;
    // Nodes gets no status, which leaves its column blank in the row below. The others cover the
    // four marks: 1 gives X, 2 gives Y, 3 gives ? and 4 gives !.
    for (const auto &[type, status] : {std::pair(Integrity, 2), std::pair(Offsets, 1), std::pair(StreamerDepth, 3),
                                       std::pair(ReceiverInterval, 4), std::pair(Feather, 2)}) {
        line.SetQCStatus(type, status);
    }
    std::string html, text;
    // The number of lines comes from the last argument, not from the list: the title and the count
    // say 12 while one line is listed.
    HalvoStatusReport("A&B {NUM_LINES}", "<N>", "", "D:\\Survey", 12).BuildBodies("today", {line}, html, text);

    // Compared up to the time of the report, which differs from run to run. The 10000 bytes appear
    // as 9 KB, as the fraction is cut off.
    EXPECT_EQ(
        text.substr(0, text.find("Report generated: ")),
        "Halvora P1 QC Processing Report\n===============================\n\n"
        "Project Title:     A&B 12\nProject Name:      <N>\nNumber of Lines:   12\nReport Date:       today\n\n"
        "\nThe following lines were processed on today:\n\n"
        "Line Name              Seq   FSP   LSP                  Modified       Size     I O N S R F\n\n"
        "L<1>                     7  1001 123456         03/06/20 10:30:55       9 KB     Y X ? !   Y\n\n"
        "\nKey\n===\n\nI => Integrity\nO => Offsets\nN => Nodes\nS => Streamer Depths\nR => Receiver Interval\n"
        "F => Feather\n\n? => Not run\nX => Failed some tests\nY => Passed all tests\n! => Processing failed\n\n\n"
        "\nDisk space used: 0 KB out of 0 KB\n");
    EXPECT_TRUE(text.ends_with("\n\n\n" + App::GetEmailSignatureText()));
    // Here <, > and & from names have to be escaped, unlike in the text. The odd breaks inside
    // tags are part of what is expected.
    for (const char *part :
         {"<tr><th>Project Title:</th><td>A&amp;B 12</td></tr>\n<tr><th>Project Name:</th><td>&lt;N&gt;</td></tr>\n",
          "<th>F</th>\n</tr>\n<tr>\n<td>L&lt;1&gt;</td>\n<td>7</td>\n<td>1001</td>\n<td>123456</td>\n",
          "<td>!</td>\n<td></td>\n<td>Y</td>\n</tr>\n</table>\n</p>\n<br\n><h2>Key</h2>\n<p\n><table ",
          "<td>Feather</td></tr>\n</table>\n</p\n><p\n><table ", "</table>\n</p\n><br>\n<br>\n<p>Disk space used: "}) {
        EXPECT_TRUE(ContainsText(html, part)) << part;
    }
    EXPECT_TRUE(html.ends_with("</p>\n<br>\n<br>\n" + App::GetEmailSignatureHtml()));
}

TEST(HalvoStatusReport, SaysThatThereWereNoLines) {
    std::string html, text;
    HalvoStatusReport("", "", "", "", 0).BuildBodies("today", {}, html, text);
    EXPECT_TRUE(ContainsText(html, "</p>\n<h2>No lines were processed on today.</h2>\n<br\n>"));
    EXPECT_TRUE(ContainsText(text, "\n\nNo lines were processed on today.\n\nKey\n"));
    EXPECT_FALSE(ContainsText(text, "out of 0 KB")) << "without a folder it is the system's disk";
}

TEST(HalvoStatusReport, OpensOnlyWhereThereIsAMailProgram) {
    const HalvoStatusReport report("T", "N", "a@x.example", "", 123);
    std::string error;
    EXPECT_FALSE(report.SendTestReport(HalvoStatusReport::Way::MailProgram, error));
    EXPECT_TRUE(ContainsText(error, "no email program"));

    // From here on opening goes to this object, which records the address instead of starting a
    // program.
    TestUi ui;
    EXPECT_TRUE(report.SendTestReport(HalvoStatusReport::Way::MailProgram, error));
    EXPECT_TRUE(ui.opened.at(0).starts_with("mailto:a@x.example?subject=TEST%20Halvora"));
    // Blanks are decoded to make the row readable; the question mark, the exclamation mark and the
    // line break stay encoded.
    EXPECT_TRUE(ContainsText(Utils::ReplaceText(ui.opened[0], "%20", " "), "976 KB     Y X %3F Y X %21%0A"));
}
