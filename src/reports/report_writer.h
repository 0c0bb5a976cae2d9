#pragma once

#include "reports/bitmap.h"
#include "reports/page.h"
#include "reports/style.h"

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace Gui {
class PlotterCanvas;
}

namespace App {

/// Puts one report into a text, HTML or PDF file or onto paper (`report_writer_factory.h`), on any one thread:
///     const auto writer = ReportWriterFactory::CreatePDFReportWriter(path);
///     writer->SetHeader("Header", title);    // page, header, footer and contents come first
///     writer->BeginDocument();
///     writer->WriteHeading(1, "Summary");
///     writer->WriteLine(text);               // UTF-8, or the bytes of a survey file
///     if (!writer->EndDocument()) AddError(writer->ErrorText());
/// Nothing raises. A writer that is destroyed before `EndDocument` leaves no file, and an old one as it was.
class ReportWriter {
  public:
    virtual ~ReportWriter() = default;
    ReportWriter(const ReportWriter &) = delete;
    ReportWriter &operator=(const ReportWriter &) = delete;

    virtual void SetDocumentInfo(std::string_view author, std::string_view keywords, std::string_view subject,
                                 std::string_view title);
    virtual void BeginDocument() = 0;
    /// True when the file is complete or the print job is on its way.
    virtual bool EndDocument() = 0;
    /// Path and reason of a failure. Empty after a false `EndDocument` only when the user has cancelled the printing.
    const std::string &ErrorText() const { return errorText_; }

    /// Paper, orientation and margins hold from the next page that begins. Only PDF files have a choice of paper.
    void SetPaperSize(PaperSize paper) { paper_ = paper; }
    void SetOrientation(Orientation orientation) { orientation_ = orientation; }
    virtual bool IsPaged() const = 0;
    virtual double PageWidthInches() const = 0;
    virtual double PageHeightInches() const = 0;
    /// Margins are inches, 1 at first.
    void SetMargins(double inches) { topMargin_ = leftMargin_ = rightMargin_ = bottomMargin_ = inches; }
    void SetTopMargin(double inches) { topMargin_ = inches; }
    void SetLeftMargin(double inches) { leftMargin_ = inches; }
    void SetRightMargin(double inches) { rightMargin_ = inches; }
    void SetBottomMargin(double inches) { bottomMargin_ = inches; }
    double TopMargin() const { return topMargin_; }
    double LeftMargin() const { return leftMargin_; }
    double RightMargin() const { return rightMargin_; }
    double BottomMargin() const { return bottomMargin_; }
    /// Every writer counts `ReportUnitsPerInch`.
    static int InchesToUnits(double inches);
    static double UnitsToInches(int units);
    int UsableWidthUnits() const;
    int UsableHeightUnits() const;

    /// At first the header has logo, program and page number, the footer the maker and the time.
    void SetLogo(Bitmap logo) { logo_ = std::move(logo); }
    void SetHeaderLeft(std::string_view style, std::string_view text);
    /// The report's title.
    void SetHeader(std::string_view style, std::string_view text);
    void SetHeaderLine2(std::string_view text);
    void SetFooterLeft(std::string_view style, std::string_view text);
    void SetFooterRight(std::string_view style, std::string_view text);
    void SetPageNumbering(std::string_view style, PageNumberPlace place, Alignment alignment);

    /// Those that every writer has, such as "Normal" and "NormalFixedSmall", are listed in `report_writer.cpp`.
    void DefineStyle(std::string_view name, Style style);
    /// A name that was never defined stands for the default style.
    const Style &GetStyle(std::string_view name) const;
    void SetStyle(std::string_view name) { styleName_ = name; }

    /// A table of contents in text files, an outline in PDF files.
    void EnableContents() { hasContents_ = true; }
    /// For the text that follows: level 1 is a section, 2 an item of it. Does nothing without `EnableContents`.
    void AddToContents(std::string_view text, int level);

    /// A fragment that continues the current line.
    virtual void WriteText(std::string_view text) = 0;
    /// A fragment with tags such as <b>, which HTML and PDF obey.
    virtual void WriteMarkupText(std::string_view text) { WriteText(text); }
    virtual void WriteHyperlink(std::string_view prefix, std::string_view linkText, std::string_view suffix,
                                std::string_view url);
    /// A line of its own. Only PDF files wrap it.
    virtual void WriteLine(std::string_view text) = 0;
    void WriteLines(const std::vector<std::string> &lines);
    /// Ends a line of fragments, or else writes an empty one.
    virtual void NewParagraph() = 0;
    /// In the style "Heading1" to "Heading4", between empty lines.
    void WriteHeading(int level, std::string_view text);
    /// "Monday 16 December 2024 - 14:03:59"
    void WriteDateLine();
    /// Between sections: a dashed line, or on pages some room.
    virtual void WriteRule() = 0;
    virtual void NewPage(PageBreak mode) = 0;
    /// False, and nothing is written, when the file can't be read.
    bool AppendTextFile(std::string_view path);
    /// The same with the plain text of an RTF file.
    virtual bool AppendRichTextFile(std::string_view path);

    /// A pixel takes `scale` units, and none is lost. With `advance` the text goes on below. Text and HTML files get
    /// three empty lines.
    virtual void WriteImage(const Bitmap &bitmap, double scale, Alignment alignment, bool advance) = 0;
    /// A PNG file; one that can't be read fails the report.
    virtual void WriteImageFile(std::string_view path, double scale, Alignment alignment, bool advance) = 0;

    /// To draw on the current page, and valid until the next one begins; null for text and HTML files. It counts report
    /// units from the corner of the top and left margins.
    virtual Gui::PlotterCanvas *GetCanvas() { return nullptr; }

    /// The rest matters in PDF files only. Indents of `WriteLine`, in inches.
    void SetIndents(double left, double right);
    void ClearIndents() { SetIndents(0, 0); }
    /// Inches, in the current style.
    virtual double TextWidth(std::string_view text);
    /// Lines of the current style that still fit on this page.
    virtual int LinesPerPage() { return 0; }
    /// The text goes on so far below the top margin, unless it is further down already.
    virtual void MoveDownTo(int units);
    /// An outline; inches from the corner of the top and left margins.
    virtual void DrawRectangle(double x1, double y1, double x2, double y2);

  protected:
    struct StyledText {
        std::string style;
        std::string text; ///< UTF-8
    };

    ReportWriter();
    virtual void AddContentsEntry(std::string_view text, int level);
    const Style &CurrentStyle() const { return GetStyle(styleName_); }
    /// Keeps the first reason; returns false.
    bool Fail(const std::string &reason);

    PaperSize paper_ = PaperSize::A4;
    Orientation orientation_ = Orientation::Portrait;
    Bitmap logo_;
    StyledText headerLeft_;
    StyledText title_;
    std::string headerLine2_;
    StyledText footerLeft_;
    StyledText footerRight_;
    std::string pageNumberStyle_ = "Header";
    PageNumberPlace pageNumberPlace_ = PageNumberPlace::Header;
    Alignment pageNumberAlignment_ = Alignment::Right;
    double leftIndent_ = 0;
    double rightIndent_ = 0;
    bool hasContents_ = false;

  private:
    std::map<std::string, Style, std::less<>> styles_;
    std::string styleName_;
    double topMargin_ = 1;
    double leftMargin_ = 1;
    double rightMargin_ = 1;
    double bottomMargin_ = 1;
    std::string errorText_;
};

} // namespace App
