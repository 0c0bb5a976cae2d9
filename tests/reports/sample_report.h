/*
 * Writes one fixed report through whichever writer it is given and returns the body text that a
 * reader of the file should find. Small helpers write a line or heading and collect its text in
 * the same step, so the two can't drift apart. Settings come before BeginDocument, the body after
 * it, and the caller has to end the document.
 */
#pragma once

#include "foundation/text/string_utils.h"
#include "reports/report_writer.h"

#include <string>

// A report like that of an integrity check, of several pages, with what is hard for a writer.
namespace SampleReport {

inline constexpr char Title[] = "Integrity of L1001";
inline constexpr int FindingCount = 90;

inline std::string Finding(int number) {
    return Utils::StrFormat("Line %5d  E %9.1f  N %10.1f  first fix", number * 37, 505281.4 + number, 6706623.9);
}

// 200 characters.
inline std::string LongLine() {
    // The text grows to 8 + 16 * 13 = 216 characters and is cut to 200, so it ends inside a word,
    // with "S24-recei".
    std::string line = "  Record";
    for (int i = 10; i < 26; ++i) {
        line += " S" + std::to_string(i) + "-receiver";
    }
    return line.substr(0, 200);
}

// Returns the text of its body without blanks.
inline std::string Write(App::ReportWriter &writer) {
    std::string body;
    const auto line = [&](const std::string &text) {
        writer.WriteLine(text);
        body += text;
    };
    const auto heading = [&](int level, const std::string &text) {
        writer.AddToContents(text, level);
        writer.WriteHeading(level, text);
        body += text;
    };
    // Pages that count their lines are filled but for one.
    const auto fillPage = [&] {
        // With one line left, the long line has to break across pages, and the heading after the
        // second filling comes near a page's foot. A writer that reports 1 or less gets no filler.
        while (writer.LinesPerPage() > 1) {
            line("filler");
        }
    };

    writer.EnableContents();
    writer.SetOrientation(App::Orientation::Landscape);
    writer.SetHeader("", Title);
    writer.SetFooterRight("FooterSmall", "2024-12-16 14:03:59");
    writer.SetDocumentInfo("A. Surveyor", "P1, QC", "Line 1001", "Integrity (12\xB0)");
    writer.BeginDocument();
    writer.SetStyle("DocumentTitleBlue");
    line("Checks <all> A&copy");
    heading(1, "Summary");
    writer.SetStyle("NormalFixed");
    line("Azimuth 12° in UTF-8");
    writer.WriteLine("Azimuth 13\xB0 in Windows-1252");
    writer.WriteText("Two ");
    writer.WriteText("fragments");
    writer.WriteLine("and a line");
    writer.WriteHyperlink("See ", "the site", "!", "https://www.velkor.example/a(1)'s");
    writer.NewParagraph();
    // These pieces bypassed the helper, so their text is added by hand, with the Windows-1252 byte
    // as the character it becomes. The link's address isn't part of it.
    body += "Azimuth 13° in Windows-1252 Two fragments and a line See the site!";
    writer.WriteRule();
    heading(2, "Findings");
    writer.SetStyle("NormalFixedSmall");
    for (int i = 1; i <= FindingCount; ++i) {
        line(Finding(i));
    }
    fillPage();
    line(LongLine());
    fillPage();
    heading(2, "Überhang");
    line("last finding");
    writer.NewPage(App::PageBreak::Always);
    heading(1, "Geodesy");
    line("the end");
    return Utils::RemoveText(body, " ");
}

} // namespace SampleReport
