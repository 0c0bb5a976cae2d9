#pragma once

#include "gui/reports/print_job.h"
#include "reports/paged_report_writer.h"

#include <memory>

#include <QImage>

namespace App {

/// A report on a printer; UI thread only. Lines are not wrapped, and there is no table of contents. With "PDF File"
/// `BeginDocument` asks for the file; after Cancel `EndDocument` is false without an error text.
class PrinterReportWriter : public PagedReportWriter {
  public:
    PrinterReportWriter(QWidget *window, const Printer &printer, int copies);

    void SetDocumentInfo(std::string_view author, std::string_view keywords, std::string_view subject,
                         std::string_view title) override;
    bool EndDocument() override;
    /// Of the part of the paper that can be printed on.
    double PageWidthInches() const override { return UnitsToInches(PageSize().width()); }
    double PageHeightInches() const override { return UnitsToInches(PageSize().height()); }
    void WriteText(std::string_view text) override;
    void WriteLine(std::string_view text) override;
    /// Prints the file's name in its place, and returns false.
    bool AppendRichTextFile(std::string_view path) override;
    void WriteImageFile(std::string_view path, double scale, Alignment alignment, bool advance) override;

  private:
    void OpenPage(int number) override;
    PageFrame GetPageFrame(double headerHeight, double footerHeight) override;
    double MeasureHeight(const Style &style) override;
    double MeasureWidth(std::string_view text, const Style &style) override;
    void DrawText(double x, double y, std::string_view text, const Style &style, double scale) override;
    void DrawBitmap(const Bitmap &bitmap, const PageRect &place) override;
    void MoveBelowImage(double height) override { y_ += height + MeasureHeight(CurrentStyle()); }
    std::unique_ptr<Gui::PlotterCanvas> CreateCanvas() override;
    QSize PageSize() const;

    Gui::PrintJob job_;
    std::string jobTitle_;
    QImage lastImage_; ///< Qt holds the logo once only if it is the same object on every page
};

namespace ReportWriterFactory {

std::unique_ptr<ReportWriter> CreatePrinterReportWriter(QWidget *window, const Printer &printer, int copies = 1);

} // namespace ReportWriterFactory

} // namespace App
