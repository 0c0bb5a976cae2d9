/*
 * Writes a report as an HTML page on top of LineReportWriter, which gets the line break and the
 * rule as tags. BeginDocument() opens the page, the Write methods add to its body, and
 * EndDocument() closes and saves it, so they must run in this order.
 */
#include "reports/html_report_writer.h"

#include "foundation/text/text_encoding.h"
#include "reports/character_code.h"

#include <utility>

namespace App {

namespace {

// The pre setting keeps runs of spaces, and with them the columns of a report.
constexpr char UsualHead[] = R"(
<head>
<style>
p,h1,h2,h3,h4,h5,h6 { font-family: "Consolas", "Courier New", monospace; }
p { margin:0; white-space: pre; }
h1,h2,h3   {color: blue;}
h4,h5,h6   {font-size: 1em; color: blue;}
</style>
</head>

<body>


)";
constexpr char UsualTail[] = "\n\n</body>\n\n";

} // namespace

std::string EscapeHtml(std::string_view text) {
    const std::string utf8 = Utils::ToUtf8(text);
    std::string html;
    for (std::string_view rest = utf8; !rest.empty();) {
        const char32_t code = TakeCharacter(rest).code;
        // Leaves the output pure ASCII, whatever encoding the page is read in: é, U+00E9, becomes
        // the reference &#233;.
        if (code > 0x7F) {
            html += "&#" + std::to_string(code) + ";";
        } else if (code == '<') {
            html += "&lt;";
        } else if (code == '>') {
            html += "&gt;";
        } else if (code == '&') {
            html += "&amp;";
        } else {
            html += static_cast<char>(code);
        }
    }
    return html;
}

HtmlReportWriter::HtmlReportWriter(std::string fileName, const std::string &head, const std::string &tail)
    : LineReportWriter(std::move(fileName), "<br>", "<hr>"), head_(head.empty() ? UsualHead : head),
      tail_(tail.empty() ? UsualTail : tail) {}

void HtmlReportWriter::BeginDocument() {
    AddLine("<!DOCTYPE html>");
    AddLine("<html>");
    AddLine(head_);
    AddBorder();
    WriteLine(HeaderLine());
    if (!headerLine2_.empty()) {
        WriteLine(headerLine2_);
    }
    AddBorder();
    AddSpace();
}

bool HtmlReportWriter::EndDocument() {
    // The footer belongs to the body, so it must come before the tail that closes it.
    WriteFooter();
    AddLine(tail_);
    AddLine("</html>");
    return Save();
}

void HtmlReportWriter::WriteText(std::string_view text) { AddFragment("<p>" + EscapeHtml(text) + "</p>"); }

// Nothing is escaped here, so the caller must pass finished HTML.
void HtmlReportWriter::WriteMarkupText(std::string_view text) { AddLine(Utils::ToUtf8(text)); }

void HtmlReportWriter::WriteLine(std::string_view text) {
    // Level 2 gives an h2 element, and 0 an ordinary paragraph.
    const int level = CurrentStyle().headingLevel;
    const std::string tag = level > 0 ? "h" + std::to_string(level) : "p";
    AddLine("<" + tag + ">" + EscapeHtml(text) + "</" + tag + ">");
}

} // namespace App
