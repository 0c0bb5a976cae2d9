/*
 * Lays a report out row by row on the pages of a `PdfDocument`. Plain text and links go through
 * `Flow`, which cuts them into rows with `LayOutRow` and draws each at `x_`, `y_`, while the base
 * class opens and closes lines. The document holds one current text at a time, so the last text
 * measured is the one that gets drawn, and the order of these calls matters. Outline entries wait
 * until something is drawn, so that they lead to the place of their text. `EndDocument` comes last
 * and writes the file.
 */
#include "reports/pdf_report_writer.h"

#include "foundation/files/file_utils.h"
#include "foundation/text/string_utils.h"
#include "reports/pdf_canvas.h"

#include <algorithm>
#include <cmath>

namespace App {

namespace {

constexpr double LogoSize = 0.4 * ReportUnitsPerInch;
constexpr double BlankPartOfMargins = 0.25; ///< at the top and the bottom; the rest is for header and footer

std::pair<double, double> PaperInches(PaperSize paper, Orientation orientation) {
    static constexpr double Millimetres[] = {1189, 841, 594, 420, 297, 210}; // the sides of A0 to A4
    // The cast turns a negative value into a huge one, so whatever lies beyond the table is taken
    // as A4 and `index + 1` stays inside.
    const auto index = std::min(static_cast<unsigned>(paper), static_cast<unsigned>(PaperSize::A4));
    // Neighbouring sizes share a side, so two adjacent entries make a sheet: A4 is 297 / 25.4 =
    // 11.69 by 210 / 25.4 = 8.27 inches.
    const double longSide = Millimetres[index] / 25.4;
    const double shortSide = Millimetres[index + 1] / 25.4;
    return orientation == Orientation::Landscape ? std::pair(longSide, shortSide) : std::pair(shortSide, longSide);
}

} // namespace

PdfReportWriter::PdfReportWriter(const std::string &fileName)
    : PagedReportWriter(1), fileName_(fileName), document_(fileName) {}

void PdfReportWriter::SetDocumentInfo(std::string_view author, std::string_view keywords, std::string_view subject,
                                      std::string_view title) {
    document_.SetInfo(Printable(author), Printable(keywords), Printable(subject), Printable(title));
}

// After an earlier error the document isn't finished, so no file comes of it.
bool PdfReportWriter::EndDocument() {
    if (!ErrorText().empty()) {
        return false;
    }
    // Entries that no text has followed would be lost otherwise; they lead to the current
    // position.
    PlaceWaitingEntries();
    std::string reason;
    return document_.Finish(reason) || Fail(reason);
}

std::pair<double, double> PdfReportWriter::PageInches() const {
    // The open page keeps its size when paper or orientation change; the new values count from the
    // next `OpenPage`.
    return pageNumber_ > 0 ? pageInches_ : PaperInches(paper_, orientation_);
}

void PdfReportWriter::OpenPage(int) {
    pageInches_ = PaperInches(paper_, orientation_);
    document_.BeginPage(pageInches_.first * ReportUnitsPerInch, pageInches_.second * ReportUnitsPerInch);
}

PagedReportWriter::PageFrame PdfReportWriter::GetPageFrame(double, double footerHeight) {
    // A quarter of the space above the body stays blank: with the body at 100 the header starts at
    // 25. The footer is placed from its lower edge upwards in the same way.
    const double top = body_.y * BlankPartOfMargins;
    const double bottom = (PageHeightInches() - BottomMargin() * BlankPartOfMargins) * ReportUnitsPerInch;
    return {.logo = {body_.x, top, LogoSize, LogoSize},
            .headerLeft = body_.x + LogoSize,
            .headerTop = top,
            .centre = body_.x + body_.width / 2,
            .footerTop = bottom - footerHeight};
}

// Leaves `text` as the document's current one, which `LayOutRow` and `Flow` rely on.
double PdfReportWriter::MeasureWidth(std::string_view text, const Style &style) {
    document_.SetText(text, style);
    return document_.TextWidth();
}

void PdfReportWriter::DrawText(double x, double y, std::string_view text, const Style &style, double scale) {
    document_.SetText(text, style);
    document_.DrawText(x, y, scale);
}

// Measures a growing start of the text until it is too wide or complete, then looks for a break.
// An empty row gets at least one character; a row in use may get nothing.
PdfReportWriter::Row PdfReportWriter::LayOutRow(std::string_view text, const Style &style, double room,
                                                bool isRowEmpty) {
    // Of a very long line only as much as it takes to fill a row: all of it for each row would take quadratic time.
    for (std::int64_t count = 256;; count *= 2) {
        const std::string_view start = std::ssize(text) <= count ? text : Utils::SubText(text, 0, count);
        const double width = MeasureWidth(start, style);
        if (width > room) {
            // The start that is too wide is still the document's text, and `FittingBytes` below is
            // asked about it.
            break;
        }
        if (start.size() == text.size()) {
            return {text.size(), width};
        }
    }
    std::size_t size = document_.FittingBytes(room);
    // The blank may stand right behind the bytes that fit: of "one two" with 3 fitting bytes, the
    // one at 3 is found and "one" is kept whole. In an empty row, leading blanks don't count as a
    // break, since the row would show nothing.
    const std::size_t blank = text.rfind(' ', size);
    if (blank != text.npos && (!isRowEmpty || blank > text.find_first_not_of(' '))) {
        size = blank;
    } else if (!isRowEmpty) {
        // The word doesn't fit behind what the row already holds, so it moves to the next one as a
        // whole.
        size = 0;
    } else if (size == 0) {
        // Without this a room narrower than one character would keep `Flow` in its loop for ever.
        size = Utils::SubText(text, 0, 1).size();
    }
    // Measuring again also makes exactly this row the document's text, ready for `Flow` to draw.
    return {size, MeasureWidth(text.substr(0, size), style)};
}

void PdfReportWriter::Flow(std::string_view text, const Style &style, double left, double right, std::string_view url) {
    for (;;) {
        OpenLine();
        if (text.empty()) {
            return;
        }
        // At the left edge of the body nothing has been written in this line yet, so the indent
        // applies. Otherwise the text goes on where the last one ended.
        const bool isRowEmpty = x_ == body_.x;
        if (isRowEmpty) {
            x_ = left;
        }
        const Row row = LayOutRow(text, style, right - x_, isRowEmpty);
        // A row of blanks draws nothing and places no outline entry, but its width still moves
        // `x_`.
        if (!Utils::Trim(text.substr(0, row.size)).empty()) {
            PlaceWaitingEntries();
            // Has to come before `MeasureHeight`, which makes the document forget the text. A
            // wrapped link gets an area of its own in each row.
            document_.DrawText(x_, y_);
            if (!url.empty()) {
                document_.AddLink({x_, y_, row.width, MeasureHeight(style)}, url);
            }
        }
        x_ += row.width;
        // Blanks at the break are dropped, so the next row begins with a word. After the last row
        // the line stays open for further text.
        text = Utils::TrimLeft(text.substr(row.size));
        if (text.empty()) {
            return;
        }
        CloseLine();
    }
}

void PdfReportWriter::WriteText(std::string_view text) { Flow(Printable(text), CurrentStyle(), body_.x, BodyRight()); }

void PdfReportWriter::WriteMarkupText(std::string_view text) {
    // Opened before `SetMarkup`, because anything else drawn through the document would replace
    // its current text.
    OpenLine();
    if (!document_.SetMarkup(Printable(text), CurrentStyle())) {
        return WriteText(text);
    }
    PlaceWaitingEntries();
    document_.DrawText(x_, y_);
    x_ += document_.TextWidth();
}

void PdfReportWriter::WriteHyperlink(std::string_view prefix, std::string_view linkText, std::string_view suffix,
                                     std::string_view url) {
    Style link = CurrentStyle();
    link.colour = Colours::Blue;
    WriteText(prefix);
    Flow(Printable(linkText), link, body_.x, BodyRight(), Printable(url));
    WriteText(suffix);
}

void PdfReportWriter::WriteLine(std::string_view text) {
    CloseLine();
    Flow(Printable(text), CurrentStyle(), body_.x + leftIndent_ * ReportUnitsPerInch,
         BodyRight() - rightIndent_ * ReportUnitsPerInch);
    CloseLine();
}

void PdfReportWriter::WriteRule() {
    // With room for four lines or fewer, a page break takes the place of the rule.
    if (SpaceLeft() <= 4 * MeasureHeight(CurrentStyle())) {
        NewPage(PageBreak::UnlessEmpty);
    } else {
        PagedReportWriter::WriteRule();
    }
}

void PdfReportWriter::WriteImage(const Bitmap &bitmap, double scale, Alignment alignment, bool advance) {
    PlaceWaitingEntries();
    PagedReportWriter::WriteImage(bitmap, scale, alignment, advance);
}

void PdfReportWriter::WriteImageFile(std::string_view path, double scale, Alignment alignment, bool advance) {
    std::string bytes;
    const Bitmap bitmap = Utils::ReadWholeFile(path, bytes) ? DecodePng(bytes) : Bitmap();
    if (bitmap.IsEmpty()) {
        // Only records the error: the report goes on with an empty bitmap, and `EndDocument`
        // returns false.
        Fail("Unable to write " + fileName_ + ": no PNG picture can be read from " + std::string(path));
    }
    WriteImage(bitmap, scale, alignment, advance);
}

double PdfReportWriter::TextWidth(std::string_view text) {
    return MeasureWidth(Printable(text), CurrentStyle()) / ReportUnitsPerInch;
}

int PdfReportWriter::LinesPerPage() {
    // Counts from the current position, not from the top: room for 7.9 lines gives 7, and below
    // the foot it is 0.
    return std::max(Utils::SaturatedToInt(SpaceLeft() / MeasureHeight(CurrentStyle())), 0);
}

void PdfReportWriter::MoveDownTo(int units) {
    CloseLine();
    // A target above the current line gives a negative distance, and `MoveDown` then stays where
    // it is.
    MoveDown(body_.y + units - y_);
}

/// By whole lines. Past the foot of the page only what is written next begins a new one.
void PdfReportWriter::MoveDown(double distance) {
    const double height = MeasureHeight(CurrentStyle());
    // With lines of 12 units a distance of 30 becomes 3 lines, or 36. The small subtraction keeps
    // a rounding error from adding a line when the distance is a whole number of them.
    y_ += std::max(std::ceil(distance / height - 1e-9), 0.0) * height;
}

void PdfReportWriter::DrawRectangle(double x1, double y1, double x2, double y2) {
    document_.DrawRectangle({body_.x + x1 * ReportUnitsPerInch, body_.y + y1 * ReportUnitsPerInch,
                             (x2 - x1) * ReportUnitsPerInch, (y2 - y1) * ReportUnitsPerInch});
    // Drawing moves neither `x_` nor `y_`, so this flag is what tells that the page has been used.
    isDrawnOn_ = true;
}

std::unique_ptr<Gui::PlotterCanvas> PdfReportWriter::CreateCanvas() {
    // The whole page as seen from the corner of the body, hence the negative start: the margins
    // lie within it too.
    return CreatePdfCanvas(document_, {-body_.x, -body_.y, PageWidthInches() * ReportUnitsPerInch,
                                       PageHeightInches() * ReportUnitsPerInch});
}

void PdfReportWriter::AddContentsEntry(std::string_view text, int level) {
    waitingEntries_.emplace_back(Printable(text), level);
}

void PdfReportWriter::PlaceWaitingEntries() {
    // At the top of the body the entry leads to the edge of the page, so that the header comes
    // into view as well.
    const double top = y_ == body_.y ? 0 : y_;
    for (const auto &[text, level] : waitingEntries_) {
        // Level 1 starts a section and level 2 hangs below the latest one, even if that was placed
        // on an earlier page. Deeper levels, and a level 2 before any section, are left out.
        if (level == 1) {
            lastSection_ = document_.AddOutlineEntry(0, text, top);
        } else if (level == 2 && lastSection_ != 0) {
            document_.AddOutlineEntry(lastSection_, text, top);
        }
    }
    waitingEntries_.clear();
}

} // namespace App
