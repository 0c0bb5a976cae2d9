#pragma once

#include "graphics/plotter_canvas.h"
#include "reports/bitmap.h"
#include "reports/page.h"
#include "reports/style.h"

#include <memory>
#include <span>
#include <string>
#include <string_view>

namespace App {

/// A PDF file that is drawn page by page, through cairo and Pango: `BeginPage`, drawing, more pages, `Finish`. Without
/// `Finish` no file comes of it. Positions and sizes are report units from the top left corner of the page. Texts are
/// UTF-8 without control characters, and one line each.
class PdfDocument {
  public:
    explicit PdfDocument(const std::string &fileName);
    ~PdfDocument();

    void SetInfo(const std::string &author, const std::string &keywords, const std::string &subject,
                 const std::string &title);
    void BeginPage(double width, double height);
    /// False with path and reason.
    bool Finish(std::string &errorText);

    /// Makes the text the one that the next four operations are about.
    void SetText(std::string_view text, const Style &style);
    /// The same with tags such as <b>; false when they don't parse.
    bool SetMarkup(std::string_view markup, const Style &style);
    double TextWidth() const;
    /// How many of its first bytes are no wider than that.
    std::size_t FittingBytes(double width) const;
    /// y is the top of the line.
    void DrawText(double x, double y, double scale = 1);

    /// Forgets the text.
    double LineHeight(const Style &style);
    void DrawBitmap(const Bitmap &bitmap, const PageRect &place);
    void DrawRectangle(const PageRect &place);
    void AddLink(const PageRect &place, std::string_view url);
    /// Leads to that height of the current page. `parent` is 0 or the number that an earlier call has returned.
    int AddOutlineEntry(int parent, const std::string &text, double y);

    /// Origin and clipping are changed between these two; `DrawText` is the last thing there.
    void Save();
    void Restore();
    /// Also turns the axes clockwise.
    void MoveOrigin(double x, double y, double degrees);
    void Clip(std::span<const Gui::PixelPoint> polygon);
    void Fill(std::span<const Gui::PixelPoint> polygon, Colour colour);
    /// `dashes` are multiples of the width; none for a solid line.
    void Stroke(std::span<const Gui::PixelPoint> points, Colour colour, double width, std::span<const double> dashes);

  private:
    struct State;
    std::unique_ptr<State> state_;
};

} // namespace App
