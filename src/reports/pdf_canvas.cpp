/*
 * Lets plotter drawings go to the current page of a PDF document. Texts, paths and the logo all
 * pass through one wrapper, which saves the document's drawing state, shifts the origin, applies
 * the clip rectangle and restores the state, so no drawing affects the next. Text is measured and
 * drawn from the one layout that the document holds, so nothing may set another text between the
 * two.
 */
#include "reports/pdf_canvas.h"

#include "graphics/canvas_geometry.h"
#include "graphics/paper_canvas.h"
#include "reports/paged_report_writer.h"
#include "reports/pdf_document.h"

#include <algorithm>
#include <array>

namespace App {

namespace {

using Gui::BrushStyle;
using Gui::PixelPoint;
using Gui::PixelRect;

/// Styles have whole sizes: a text is laid out in this one, and scaled.
constexpr int LayoutPoints = 100;
constexpr double HatchSpacing = 8;

class PdfCanvas : public Gui::PaperCanvas {
  public:
    PdfCanvas(PdfDocument &document, const PageRect &page) : document_(document), page_(page) {}

    double TextWidth(std::string_view text) override {
        document_.SetText(PagedReportWriter::Printable(text), FontStyle());
        return document_.TextWidth() * FontScale();
    }
    double TextHeight(std::string_view) override { return document_.LineHeight(FontStyle()) * FontScale(); }

    void DrawLogo(const PixelRect &rect) override {
        const Bitmap &logo = GetProgramLogo();
        const PixelRect place = Gui::FittedInto(rect, logo.width, logo.height);
        if (Gui::Intersection(place, PageBounds()).Width() > 0) {
            Draw([&] { document_.DrawBitmap(logo, {place.left, place.top, place.Width(), place.Height()}); });
        }
    }

  private:
    PixelRect PageBounds() const override { return {page_.x, page_.y, page_.x + page_.width, page_.y + page_.height}; }

    void DrawText(PixelPoint corner, std::string_view text, double degrees) override {
        const double height = TextHeight(text);
        const double width = TextWidth(text); // leaves the text in the document
        // An angle that isn't finite would put cairo into an error state that it keeps for the
        // rest of the file. Width plus height exceeds the diagonal, so it covers the text at
        // whatever angle: 30 x 40 reaches 50, and 70 is tested.
        if (!std::isfinite(degrees) || !IsInReach(corner, width + height)) {
            return;
        }
        Draw([&] {
            document_.MoveOrigin(corner.x, corner.y, degrees);
            if (GetDrawingState().brushStyle != BrushStyle::Clear) {
                document_.Fill(Gui::CornersOf({0, 0, width, height}), GetDrawingState().brushColour);
            }
            document_.DrawText(0, 0, FontScale());
        });
    }

    void StrokePath(std::span<const PixelPoint> points) override {
        const Gui::PlotterDrawingState &state = GetDrawingState();
        Draw([&] {
            document_.Stroke(points, state.penColour, std::max(state.penWidth, 1), Gui::DashPattern(state.penStyle));
        });
    }

    void FillPath(std::span<const PixelPoint> points, Colour colour, BrushStyle style) override {
        Draw([&] {
            if (style == BrushStyle::Solid) {
                document_.Fill(points, colour);
            } else {
                // The clip lasts until Draw restores the state. As the lines start from the page's
                // corner and not the shape's, hatches of neighbouring shapes meet.
                document_.Clip(points);
                HatchPage(colour, style);
            }
        });
    }

    void HatchPage(Colour colour, BrushStyle style) {
        using enum BrushStyle;
        const double size = std::max(page_.width, page_.height);
        const auto line = [&](bool isWanted, double x1, double y1, double x2, double y2) {
            if (isWanted) {
                const std::array<PixelPoint, 2> ends{{{page_.x + x1, page_.y + y1}, {page_.x + x2, page_.y + y2}}};
                document_.Stroke(ends, colour, 1, {});
            }
        };
        // Diagonals need twice the size to reach the far corner: at size 1100 the forward one for
        // 1100 starts in the top left corner, and those after it fill the upper right half.
        for (double at = 0; at < 2 * size; at += HatchSpacing) {
            line(style == Horizontal || style == Cross, 0, at, size, at);
            line(style == Vertical || style == Cross, at, 0, at, size);
            line(style == ForwardDiagonal || style == DiagonalCross, at - size, 0, at, size);
            line(style == BackwardDiagonal || style == DiagonalCross, at, 0, at - size, size);
        }
    }

    void Draw(const auto &drawing) {
        document_.Save();
        // `page_` starts left of and above the canvas's origin by the margins: with x = -96,
        // canvas position 0 lands at 96 on the page. The clip follows the move because it is in
        // canvas coordinates.
        document_.MoveOrigin(-page_.x, -page_.y, 0);
        if (ClipRect()) {
            document_.Clip(Gui::CornersOf(*ClipRect()));
        }
        drawing();
        document_.Restore();
    }

    Style FontStyle() const {
        const Gui::PlotterDrawingState &state = GetDrawingState();
        return {state.fontFamily, LayoutPoints, state.fontBold, state.fontItalic, state.fontColour};
    }
    double FontScale() const {
        const double size = GetDrawingState().fontSize;
        // Size 12 gives 0.12; whatever isn't at least 1 counts as 1.
        return (size >= 1 ? std::min(size, 3000.0) : 1) / LayoutPoints;
    }

    PdfDocument &document_;
    PageRect page_;
};

} // namespace

// The canvas keeps a reference, so the document must outlive it.
std::unique_ptr<Gui::PlotterCanvas> CreatePdfCanvas(PdfDocument &document, const PageRect &page) {
    return std::make_unique<PdfCanvas>(document, page);
}

} // namespace App
