#pragma once

#include "reports/paged_report_writer.h"
#include "reports/pdf_document.h"

#include <utility>

namespace App {

/// A report as a PDF file with real text, an outline and links. Each line is laid out as it comes, so that
/// `EndDocument` has little left to do; one that is too long is wrapped at a blank, or else anywhere.
class PdfReportWriter : public PagedReportWriter {
  public:
    explicit PdfReportWriter(const std::string &fileName);

    void SetDocumentInfo(std::string_view author, std::string_view keywords, std::string_view subject,
                         std::string_view title) override;
    bool EndDocument() override;
    double PageWidthInches() const override { return PageInches().first; }
    double PageHeightInches() const override { return PageInches().second; }
    void WriteText(std::string_view text) override;
    /// Pango's markup, which isn't wrapped; plain text where it doesn't parse.
    void WriteMarkupText(std::string_view text) override;
    void WriteHyperlink(std::string_view prefix, std::string_view linkText, std::string_view suffix,
                        std::string_view url) override;
    void WriteLine(std::string_view text) override;
    void WriteRule() override;
    void WriteImage(const Bitmap &bitmap, double scale, Alignment alignment, bool advance) override;
    void WriteImageFile(std::string_view path, double scale, Alignment alignment, bool advance) override;
    double TextWidth(std::string_view text) override;
    int LinesPerPage() override;
    void MoveDownTo(int units) override;
    void DrawRectangle(double x1, double y1, double x2, double y2) override;

  private:
    struct Row {
        std::size_t size; ///< bytes
        double width;
    };

    void AddContentsEntry(std::string_view text, int level) override;
    void OpenPage(int number) override;
    PageFrame GetPageFrame(double headerHeight, double footerHeight) override;
    double MeasureHeight(const Style &style) override { return document_.LineHeight(style); }
    double MeasureWidth(std::string_view text, const Style &style) override;
    void DrawText(double x, double y, std::string_view text, const Style &style, double scale) override;
    void DrawBitmap(const Bitmap &bitmap, const PageRect &place) override { document_.DrawBitmap(bitmap, place); }
    void MoveBelowImage(double height) override { MoveDown(height); }
    std::unique_ptr<Gui::PlotterCanvas> CreateCanvas() override;

    /// Width and height: of the current page, or before the first one of that.
    std::pair<double, double> PageInches() const;
    /// Continues the line, and further rows, between these edges.
    void Flow(std::string_view text, const Style &style, double left, double right, std::string_view url = {});
    /// Makes the start of the text that fits the document's text.
    Row LayOutRow(std::string_view text, const Style &style, double room, bool isRowEmpty);
    void MoveDown(double distance);
    void PlaceWaitingEntries();

    std::string fileName_;
    PdfDocument document_;
    std::pair<double, double> pageInches_;
    std::vector<std::pair<std::string, int>> waitingEntries_; ///< of the outline, with levels, until their text lands
    int lastSection_ = 0;
};

} // namespace App
