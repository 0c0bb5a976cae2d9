/*
 * Lays out a report page by page and leaves measuring and drawing to a subclass. A position moves
 * down the body as lines are opened and closed; a line that finds no room turns the page, which
 * resets the position and draws header and footer. Images and the canvas can leave the position
 * where it was, so they mark the page as drawn on, and the test for an empty page looks at both. A
 * page must have begun before anything is written.
 */
#include "reports/paged_report_writer.h"

#include "foundation/text/text_encoding.h"
#include "reports/character_code.h"

#include <algorithm>
#include <utility>

namespace App {

namespace {

constexpr double PieceGap = 12; ///< the least room between two texts of header or footer

// The smaller ratio keeps the whole picture inside, and the spare room is halved: 200 x 200 pixels
// in a place of 100 x 50 get scale 0.25, become 50 x 50 and move 25 to the right. Neither side of
// the bitmap may be 0.
PageRect FitInto(const PageRect &place, const Bitmap &bitmap) {
    const double scale = std::min(place.width / bitmap.width, place.height / bitmap.height);
    const double width = bitmap.width * scale;
    const double height = bitmap.height * scale;
    return {place.x + (place.width - width) / 2, place.y + (place.height - height) / 2, width, height};
}

} // namespace

PagedReportWriter::PagedReportWriter(double lineSpacing) : lineSpacing_(lineSpacing) { SetLogo(GetProgramLogo()); }

std::string PagedReportWriter::Printable(std::string_view text) {
    const std::string utf8 = Utils::ToUtf8(text);
    std::string printable;
    printable.reserve(utf8.size());
    for (std::string_view rest = utf8; !rest.empty();) {
        const auto [code, bytes] = TakeCharacter(rest);
        const bool isControl = code < 0x20 || (code >= 0x7F && code < 0xA0);
        // The mask finds the last two codes of each plane, such as 0xFFFE and 0x1FFFF.
        const bool isNoCharacter = (code & 0xFFFE) == 0xFFFE || (code >= 0xFDD0 && code <= 0xFDEF); // cairo fails
        printable += isControl || isNoCharacter ? " " : bytes;
    }
    return printable;
}

void PagedReportWriter::BeginPage() {
    // The canvas belongs to the page before, so it goes first. Margins are read after OpenPage,
    // which gives the page its paper and orientation.
    canvas_.reset();
    OpenPage(++pageNumber_);
    body_ = {LeftMargin() * ReportUnitsPerInch, TopMargin() * ReportUnitsPerInch,
             (PageWidthInches() - LeftMargin() - RightMargin()) * ReportUnitsPerInch,
             (PageHeightInches() - TopMargin() - BottomMargin()) * ReportUnitsPerInch};
    x_ = body_.x;
    y_ = body_.y;
    isLineOpen_ = isDrawnOn_ = false;
    DrawHeaderAndFooter();
}

void PagedReportWriter::DrawHeaderAndFooter() {
    const double titleHeight = MeasureHeight(GetStyle(title_.style));
    const PageFrame frame = GetPageFrame(titleHeight, MeasureHeight(GetStyle(footerLeft_.style)));
    std::vector<Piece> header = {{headerLeft_, Alignment::Left}, {title_, Alignment::Centre}};
    std::vector<Piece> footer = {{footerLeft_, Alignment::Left}, {footerRight_, Alignment::Right}};
    if (pageNumberPlace_ != PageNumberPlace::None) {
        (pageNumberPlace_ == PageNumberPlace::Header ? header : footer)
            .push_back({{pageNumberStyle_, "Page " + std::to_string(pageNumber_)}, pageNumberAlignment_});
    }
    if (!logo_.IsEmpty()) {
        DrawBitmap(logo_, FitInto(frame.logo, logo_));
    }
    const double left = logo_.IsEmpty() ? body_.x : frame.headerLeft;
    DrawRow(header, left, frame.centre, frame.headerTop);
    DrawRow({{{title_.style, headerLine2_}, Alignment::Centre}}, left, frame.centre,
            frame.headerTop + lineSpacing_ * titleHeight);
    DrawRow(footer, body_.x, frame.centre, frame.footerTop);
}

/// The pieces at the sides take the room that they need; those in the middle shrink into what is left.
void PagedReportWriter::DrawRow(const std::vector<Piece> &pieces, double left, double centre, double y) {
    struct Measured {
        std::string text;
        const Style &style;
        double width;
    };
    std::vector<Measured> middle;
    // Starts one gap short, as n texts have n - 1 gaps: widths 50 and 30 give -12 + 62 + 42 = 92.
    double middleWidth = -PieceGap;
    double right = BodyRight();
    for (const auto &[content, alignment] : pieces) {
        if (content.text.empty()) {
            continue;
        }
        const std::string text = Printable(content.text);
        const Style &style = GetStyle(content.style);
        const double width = MeasureWidth(text, style);
        if (alignment == Alignment::Centre) {
            middle.push_back({text, style, width});
            middleWidth += width + PieceGap;
        } else if (alignment == Alignment::Right) {
            DrawText(right - width, y, text, style, 1);
            right -= width + PieceGap;
        } else {
            DrawText(left, y, text, style, 1);
            left += width + PieceGap;
        }
    }
    // Twice the nearer distance keeps the middle centred and off both sides: left 100, centre 300
    // and right 450 leave 300, so a width of 400 gets scale 0.75 and starts at 150.
    const double room = 2 * std::min(centre - left, right - centre);
    if (middleWidth <= 0 || room <= 0) {
        return;
    }
    const double scale = std::min(1.0, room / middleWidth);
    double x = centre - scale * middleWidth / 2;
    for (const auto &[text, style, width] : middle) {
        // Shrunk text moves down to keep the baseline, taken at 0.8 of the height: at height 20
        // and scale 0.5 it starts 8 lower, and 8 + 0.5 * 16 is 16 again.
        const double baseline = 0.8 * MeasureHeight(style);
        DrawText(x, y + (1 - scale) * baseline, text, style, scale);
        x += scale * (width + PieceGap);
    }
}

void PagedReportWriter::NewPage(PageBreak mode) {
    if (mode != PageBreak::UnlessEmpty || !IsPageEmpty()) {
        BeginPage();
    }
}

void PagedReportWriter::OpenLine() {
    const double height = MeasureHeight(CurrentStyle());
    if (!isLineOpen_) {
        // On an empty page this does nothing, so a line higher than the body is written there
        // instead of leaving a blank page before it.
        if (SpaceLeft() <= height) {
            NewPage(PageBreak::UnlessEmpty);
        }
        isLineOpen_ = true;
        lineHeight_ = 0;
    }
    lineHeight_ = std::max(lineHeight_, height);
}

void PagedReportWriter::CloseLine() {
    if (std::exchange(isLineOpen_, false)) {
        y_ += lineSpacing_ * lineHeight_;
        x_ = body_.x;
    }
}

void PagedReportWriter::NewParagraph() {
    if (!isLineOpen_) {
        OpenLine();
    }
    CloseLine();
}

void PagedReportWriter::WriteRule() {
    // An open line uses up the first of the three, which leaves two blank lines below it.
    for (int i = IsPageEmpty() ? 0 : 3; i > 0; --i) {
        NewParagraph();
    }
}

Gui::PlotterCanvas *PagedReportWriter::GetCanvas() {
    if (!canvas_) {
        canvas_ = CreateCanvas();
    }
    isDrawnOn_ = true;
    return canvas_.get();
}

void PagedReportWriter::WriteImage(const Bitmap &bitmap, double scale, Alignment alignment, bool advance) {
    if (bitmap.IsEmpty() || !(scale > 0)) {
        return;
    }
    CloseLine();
    const double spare = std::max(body_.width - bitmap.width * scale, 0.0);
    const double indent = alignment == Alignment::Centre ? spare / 2 : alignment == Alignment::Right ? spare : 0;
    DrawBitmap(bitmap, {body_.x + indent, y_, bitmap.width * scale, bitmap.height * scale});
    // Without `advance` the position may still be at the top, and NewPage would take the page for
    // empty.
    isDrawnOn_ = true;
    if (advance) {
        MoveBelowImage(bitmap.height * scale);
    }
}

} // namespace App
