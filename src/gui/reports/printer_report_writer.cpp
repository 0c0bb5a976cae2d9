/*
 * Puts a paged report on paper through a `PrintJob`. `PagedReportWriter` holds the page and line
 * state, and the overrides here measure and draw in report units. `OpenPage` starts the job with
 * the first page and ignores its answer, because the job remembers a refusal and `EndDocument`
 * reports it. Measuring and drawing share `FontOf` and `UnitsPerFontPixel`; if they differed, text
 * would not fit its measured place.
 */
#include "gui/reports/printer_report_writer.h"

#include "foundation/files/file_utils.h"
#include "gui/base/drawing.h"
#include "gui/base/text.h"
#include "gui/plot/painter_canvas.h"
#include "gui/reports/bitmap_image.h"

#include <algorithm>

#include <QFontMetricsF>

namespace App {

namespace {

constexpr double LogoSize = 0.5 * ReportUnitsPerInch;

/// Qt rounds a font's size to whole units. So every font has this large one, and the painter scales it down.
constexpr int FontPixels = 200;

QFont FontOf(const Style &style) {
    QFont font(q(InstalledFontFamily(style.fontName)));
    font.setPixelSize(FontPixels);
    font.setBold(style.bold);
    font.setItalic(style.italic);
    font.setHintingPreference(QFont::PreferNoHinting);
    return font;
}

// Turns font pixels into report units. With 720 units to the inch, 10 points would be 100 units,
// so each of the 200 pixels would count 0.5.
double UnitsPerFontPixel(const Style &style) { return style.size * ReportUnitsPerInch / 72.0 / FontPixels; }

} // namespace

PrinterReportWriter::PrinterReportWriter(QWidget *window, const Printer &printer, int copies)
    : PagedReportWriter(1.5), job_(window, printer) {
    job_.SetCopies(copies);
}

void PrinterReportWriter::SetDocumentInfo(std::string_view, std::string_view, std::string_view,
                                          std::string_view title) {
    jobTitle_ = Printable(title);
}

// An error of the report itself ends it here, before `End`, so nothing is handed over.
bool PrinterReportWriter::EndDocument() { return ErrorText().empty() && (job_.End() || Fail(job_.ErrorText())); }

QSize PrinterReportWriter::PageSize() const {
    const QSize size = job_.PageSize(); // upright until the first page
    // The job learns the orientation only in `OpenPage`, so before that a landscape page of 600 by
    // 800 is turned here to 800 by 600.
    return pageNumber_ == 0 && orientation_ == Orientation::Landscape ? size.transposed() : size;
}

void PrinterReportWriter::OpenPage(int number) {
    job_.SetOrientation(orientation_);
    if (number > 1) {
        job_.NewPage();
        return;
    }
    job_.SetTitle(jobTitle_.empty() ? title_.text : jobTitle_);
    job_.Begin();
}

// Centres the logo in the corner left of and above the body, or moves it to the edge when that
// space is smaller. The footer is centred in the bottom margin: a page 1000 high with a margin of
// 100 and a footer of 40 gives 930, with 30 free above and below.
PagedReportWriter::PageFrame PrinterReportWriter::GetPageFrame(double headerHeight, double footerHeight) {
    const QSizeF page = PageSize();
    return {
        .logo = {std::max((body_.x - LogoSize) / 2, 0.0), std::max((body_.y - LogoSize) / 2, 0.0), LogoSize, LogoSize},
        .headerLeft = body_.x + LogoSize,
        .headerTop = (body_.y - headerHeight) / 2,
        .centre = page.width() / 2,
        .footerTop = page.height() - (footerHeight + BottomMargin() * ReportUnitsPerInch) / 2};
}

double PrinterReportWriter::MeasureHeight(const Style &style) {
    return QFontMetricsF(FontOf(style)).height() * UnitsPerFontPixel(style);
}

double PrinterReportWriter::MeasureWidth(std::string_view text, const Style &style) {
    return QFontMetricsF(FontOf(style)).horizontalAdvance(q(text)) * UnitsPerFontPixel(style);
}

void PrinterReportWriter::DrawText(double x, double y, std::string_view text, const Style &style, double scale) {
    QPainter &painter = job_.Painter();
    if (!painter.isActive()) {
        return;
    }
    scale *= UnitsPerFontPixel(style);
    painter.save();
    // Moving comes before scaling, so `x` and `y` stay in report units while the text is in font
    // pixels.
    painter.translate(x, y);
    painter.scale(scale, scale);
    painter.setFont(FontOf(style));
    painter.setPen(Gui::ToQColor(style.colour));
    // `y` is the top of the line, but Qt draws from the baseline, so the ascent is added.
    painter.drawText(QPointF(0, QFontMetricsF(painter.font()).ascent()), q(text));
    painter.restore();
}

void PrinterReportWriter::DrawBitmap(const Bitmap &bitmap, const PageRect &place) {
    // `QImage` compares by content, so an equal picture keeps the earlier object.
    if (const QImage image = Gui::ToQImage(bitmap); image != lastImage_) {
        lastImage_ = image;
    }
    job_.Painter().drawImage(QRectF(place.x, place.y, place.width, place.height), lastImage_);
}

std::unique_ptr<Gui::PlotterCanvas> PrinterReportWriter::CreateCanvas() {
    return Gui::CreatePlotterCanvasNormal(job_.Painter(), {body_.x, body_.y});
}

void PrinterReportWriter::WriteText(std::string_view text) {
    const std::string printable = Printable(text);
    OpenLine();
    DrawText(x_, y_, printable, CurrentStyle(), 1);
    // The next `WriteText` on this line goes on where this one ended.
    x_ += MeasureWidth(printable, CurrentStyle());
}

void PrinterReportWriter::WriteLine(std::string_view text) {
    CloseLine();
    WriteText(text);
    CloseLine();
}

bool PrinterReportWriter::AppendRichTextFile(std::string_view path) {
    WriteLines({"", "<Please see file :" + std::string(path) + ">", ""});
    return false;
}

void PrinterReportWriter::WriteImageFile(std::string_view path, double scale, Alignment alignment, bool advance) {
    std::string bytes;
    QImage image;
    if (!Utils::ReadWholeFile(path, bytes) || !image.loadFromData(QByteArrayView(bytes))) {
        Fail("Unable to print: no picture can be read from " + std::string(path));
    }
    WriteImage(Gui::ToBitmap(image), scale, alignment, advance);
}

std::unique_ptr<ReportWriter> ReportWriterFactory::CreatePrinterReportWriter(QWidget *window, const Printer &printer,
                                                                             int copies) {
    return std::make_unique<PrinterReportWriter>(window, printer, copies);
}

} // namespace App
