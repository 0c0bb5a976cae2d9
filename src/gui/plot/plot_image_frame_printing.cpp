/*
 * Puts the map on paper or into a PDF file. Both ways choose a target and a writer, then meet in
 * WriteReport, which sets up the document and has DrawPage fill it. The page is drawn by the same
 * layers as the screen, so they are lent a setup made for the page and get the screen's back
 * afterwards.
 */
#include "gui/base/file_dialogs.h"
#include "gui/base/message_boxes.h"
#include "gui/base/wait_cursor.h"
#include "gui/plot/plot_image_frame.h"
#include "gui/plot/plotter.h"
#include "gui/reports/printer_report_writer.h"
#include "gui/reports/printer_setup.h"
#include "reports/report_writer_factory.h"

#include <QScopeGuard>

namespace Gui {

namespace {

constexpr double ShareOfPage = 0.9;

} // namespace

void TPlotImageFrame::PDFButtonClick() {
    const FileDialogParms parms{"PDF File", options_.pdfFolder, std::string(App::Filter::Pdf) + App::Filter::All};
    if (std::string fileName; AskForFileToWrite(parms, "pdf", fileName)) {
        WritePDF(fileName, App::PaperSize::A4);
    }
}

void TPlotImageFrame::PrintButtonClick() {
    if (int copies = 1; ShowPrintDialog(this, copies)) {
        Print(copies);
    }
}

void TPlotImageFrame::WritePDF(const std::string &fileName, App::PaperSize paper) {
    const auto writer = App::ReportWriterFactory::CreatePDFReportWriter(WithExtension(fileName, "pdf"));
    writer->SetPaperSize(paper);
    if (!WriteReport(*writer, ShareOfPage, paper)) {
        ShowErrorBox(writer->ErrorText());
    }
}

void TPlotImageFrame::Print(int copies) {
    const auto printer = FindChosenPrinter(this);
    if (!printer) {
        return;
    }
    const auto writer = App::ReportWriterFactory::CreatePrinterReportWriter(this, *printer, copies);
    // A failure without a text stays silent here, whereas WritePDF shows its box after any
    // failure.
    if (!WriteReport(*writer, ShareOfPage, App::PaperSize::A4) && !writer->ErrorText().empty()) {
        ShowWarningBox(writer->ErrorText());
    }
}

bool TPlotImageFrame::WriteReport(App::ReportWriter &writer, double scaleFactor, App::PaperSize paper) {
    const TWaitCursor wait;
    writer.SetMargins(0.3);
    writer.SetTopMargin(0.5);
    writer.SetHeader("Header", options_.title);
    writer.SetHeaderLine2(options_.subHeader);
    // The paper follows the shape of the view: 800 by 600 gives landscape, as does a square. This
    // comes before DrawPage, which takes the size of its setup from the writer.
    writer.SetOrientation(setup_.GetPixelWidth() >= setup_.GetPixelHeight() ? App::Orientation::Landscape
                                                                            : App::Orientation::Portrait);
    writer.BeginDocument();
    writer.NewParagraph();

    DrawPage(writer, scaleFactor, paper);
    return writer.EndDocument();
}

void TPlotImageFrame::DrawPage(App::ReportWriter &writer, double scaleFactor, App::PaperSize paper) {
    PlotImageSetup page = CreatePageSetup(writer.UsableWidthUnits(), writer.UsableHeightUnits());
    // Declared after the page, so it runs before the page is destroyed, also when an exception
    // leaves the function. Without it the layers would keep a pointer to a dead local.
    const auto backToTheScreen = qScopeGuard([this] {
        for (Plotter *layer : layers_) {
            layer->SetSetup(&setup_);
        }
    });
    std::unique_ptr<PlotImageReport> report = observer_.CreateReport(page);
    if (!report) {
        report = std::make_unique<DefaultPlotImageReport>();
    }
    report->Setup(page, layers_, scaleFactor, paper);
    report->SetBackgroundColour(backgroundColour_);
    report->Write(writer);
}

PlotImageSetup TPlotImageFrame::CreatePageSetup(int width, int height) const {
    PlotImageSetup page(width, height);
    page.equalScales = setup_.equalScales;
    // SetExtent returns early for an extent it rejects; this call makes sure that the page has its
    // pixel size even then.
    page.Recalculate();
    if (setup_.GetOrientationMode() == PlotOrientationMode::None) {
        page.SetExtent(setup_.GetExtent());
        return page;
    }
    // The page turns about the middle of its own extent: so that is moved until page and screen have one centre.
    const PixelRect view = setup_.GetVisiblePixelRect();
    // The box is in the turned world, hence the conversions without rotation. It covers the whole
    // visible view, margins and drag included.
    App::BoundingBox box{setup_.PixelToWorldX(view.left), setup_.PixelToWorldX(view.right),
                         setup_.PixelToWorldY(view.bottom), setup_.PixelToWorldY(view.top)};
    page.SetOrientation(setup_.GetOrientationMode(), referenceBearing_);
    page.SetExtent(box);
    const App::Coord2D wanted = setup_.GetVisibleCentre();
    const App::Coord2D reached = page.GetVisibleCentre();
    // One step is enough, as shifting the box shifts its centre of rotation and all it shows by
    // the same amount. If (10, 5) is wanted and (7, 6) reached, the box moves by (3, -1).
    box.Offset(wanted.x - reached.x, wanted.y - reached.y);
    page.SetExtent(box);
    return page;
}

} // namespace Gui
