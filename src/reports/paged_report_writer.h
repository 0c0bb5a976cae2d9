#pragma once

#include "graphics/plotter_canvas.h"
#include "reports/report_writer.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace App {

/// What PDF files and printed reports share: a position that moves down the page, page breaks, header and footer.
/// A subclass draws and measures. Positions and sizes are report units from the top left corner of the page.
class PagedReportWriter : public ReportWriter {
  public:
    bool IsPaged() const override { return true; }
    void BeginDocument() override { BeginPage(); }
    void NewPage(PageBreak mode) override;
    void NewParagraph() override;
    void WriteRule() override;
    void WriteImage(const Bitmap &bitmap, double scale, Alignment alignment, bool advance) override;
    Gui::PlotterCanvas *GetCanvas() override;

    /// UTF-8 with blanks for control characters.
    static std::string Printable(std::string_view text);

  protected:
    /// Where header and footer stand in the margins.
    struct PageFrame {
        PageRect logo;     ///< it keeps its proportions in there
        double headerLeft; ///< of the texts, beside the logo
        double headerTop;
        double centre;
        double footerTop;
    };

    /// Lines are `lineSpacing` times their height apart.
    explicit PagedReportWriter(double lineSpacing);

    /// Ends the page before, if there is one, and gives the new one its paper and orientation.
    virtual void OpenPage(int number) = 0;
    virtual PageFrame GetPageFrame(double headerHeight, double footerHeight) = 0;
    /// These take the texts of `Printable`; y is their top.
    virtual double MeasureHeight(const Style &style) = 0;
    virtual double MeasureWidth(std::string_view text, const Style &style) = 0;
    virtual void DrawText(double x, double y, std::string_view text, const Style &style, double scale) = 0;
    virtual void DrawBitmap(const Bitmap &bitmap, const PageRect &place) = 0;
    virtual void MoveBelowImage(double height) = 0;
    /// With its origin at the corner of `body_`.
    virtual std::unique_ptr<Gui::PlotterCanvas> CreateCanvas() = 0;

    /// Makes the line at the position one of the current style: a new line begins a new page where it doesn't fit.
    void OpenLine();
    /// Moves below an open line.
    void CloseLine();
    bool IsPageEmpty() const { return !isLineOpen_ && !isDrawnOn_ && y_ == body_.y; }
    double BodyRight() const { return body_.x + body_.width; }
    double SpaceLeft() const { return body_.y + body_.height - y_; }

    PageRect body_; ///< inside the margins of this page
    double x_ = 0;
    double y_ = 0;
    int pageNumber_ = 0;
    bool isDrawnOn_ = false; ///< the page holds more than its position tells

  private:
    struct Piece {
        StyledText content;
        Alignment alignment;
    };

    void BeginPage();
    void DrawHeaderAndFooter();
    void DrawRow(const std::vector<Piece> &pieces, double left, double centre, double y);

    double lineSpacing_;
    std::unique_ptr<Gui::PlotterCanvas> canvas_; ///< of this page
    bool isLineOpen_ = false;
    double lineHeight_ = 0; ///< of the open line
};

} // namespace App
