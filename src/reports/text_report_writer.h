#pragma once

#include "reports/line_report_writer.h"

namespace App {

/// A report as plain text in UTF-8 with CR LF; its table of contents stands below the header.
class TextReportWriter : public LineReportWriter {
  public:
    explicit TextReportWriter(std::string fileName);

    void BeginDocument() override;
    bool EndDocument() override;
    void WriteText(std::string_view text) override;
    void WriteLine(std::string_view text) override;

  private:
    void AddContentsEntry(std::string_view text, int level) override;

    std::vector<std::string> contents_;
    std::size_t contentsPlace_ = 0; ///< among the lines
};

} // namespace App
