#pragma once

#include "reports/report_writer.h"

#include <string>
#include <string_view>
#include <vector>

namespace App {

/// What text and HTML reports share: they have no pages, and their lines wait in memory until the end.
class LineReportWriter : public ReportWriter {
  public:
    bool IsPaged() const override { return false; }
    double PageWidthInches() const override { return 8.3; }
    double PageHeightInches() const override { return 11.7; }
    void NewParagraph() override;
    void WriteRule() override;
    void NewPage(PageBreak mode) override;
    void WriteImage(const Bitmap &bitmap, double scale, Alignment alignment, bool advance) override;
    void WriteImageFile(std::string_view path, double scale, Alignment alignment, bool advance) override;

  protected:
    static constexpr std::size_t RuleLength = 80;
    static constexpr char Gap[] = "          "; ///< between the texts of header and footer

    /// The other two are the lines of the file that show as an empty one, and as a border of header, footer and pages.
    LineReportWriter(std::string fileName, std::string emptyLine, std::string border);

    void AddLine(std::string line);
    void AddFragment(const std::string &fragment);
    void AddBorder() { AddLine(border_); }
    void AddSpace();
    std::string HeaderLine() const;
    void WriteFooter();
    bool Save();

    std::vector<std::string> lines_;

  private:
    std::string fileName_;
    std::string emptyLine_;
    std::string border_;
    bool atLineStart_ = true;
};

} // namespace App
