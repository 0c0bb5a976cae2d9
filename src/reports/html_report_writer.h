#pragma once

#include "reports/line_report_writer.h"

namespace App {

/// Any text as HTML shows it between tags, in ASCII alone: right whatever character set a browser assumes.
std::string EscapeHtml(std::string_view text);

/// A report that looks in a browser like the text report, with blue headings and without a table of contents.
class HtmlReportWriter : public LineReportWriter {
  public:
    HtmlReportWriter(std::string fileName, const std::string &head, const std::string &tail);

    void BeginDocument() override;
    bool EndDocument() override;
    /// Each fragment is a paragraph.
    void WriteText(std::string_view text) override;
    void WriteMarkupText(std::string_view text) override;
    void WriteLine(std::string_view text) override;

  private:
    std::string head_;
    std::string tail_;
};

} // namespace App
