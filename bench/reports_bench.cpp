/*
 * Times the writing of long reports as PDF and as text. WriteReport drives either kind of writer
 * through the same calls, with one finding a line and the number of lines taken from the
 * benchmark's argument. ShowTextWithCairo puts the same findings on pages with bare cairo calls,
 * as the measure for the PDF writer. The growth pairs run one function with two sizes, to show how
 * time rises with length.
 */
#include "foundation/text/number_text.h"
#include "reports/report_writer_factory.h"
#include "tests/support/temp_folder.h"

#include <string>

#include <benchmark/benchmark.h>
#include <cairo-pdf.h>

namespace {

// 100 characters.
std::string Finding(int number) {
    // The text depends on the number alone, so the writer and the baseline get identical lines.
    // Number 601 gives receiver 1 of streamer 1, 222.37 m off plan.
    return Utils::StrFormat("Line %7d: receiver %4d of streamer %2d lies at %9.1f, %9.1f, which is %8.2f m off plan",
                            number, number % 600, number % 12, 505281.4 + number, 6706623.9 - number, number * 0.37);
}

// Contents are enabled and the orientation set before the document begins. AddToContents is called
// for each line either way. The result is looked at once, when EndDocument tells whether the
// report succeeded.
void WriteReport(benchmark::State &state, App::ReportWriter &writer, bool withContents) {
    if (withContents) {
        writer.EnableContents();
    }
    writer.SetOrientation(App::Orientation::Landscape);
    writer.BeginDocument();
    writer.SetStyle("NormalFixedSmall");
    for (int i = 0; i < state.range(); ++i) {
        writer.AddToContents("Finding", 1);
        writer.WriteLine(Finding(i));
    }
    if (!writer.EndDocument()) {
        state.SkipWithError(writer.ErrorText().c_str());
    }
}

void Pdf(benchmark::State &state) {
    const TempFolder folder;
    for (auto _ : state) {
        WriteReport(state, *App::ReportWriterFactory::CreatePDFReportWriter(folder.Path("report.pdf")), false);
    }
}

void ShowTextWithCairo(benchmark::State &state) {
    constexpr int LinesPerPage = 49;
    const TempFolder folder;
    for (auto _ : state) {
        // The size is in points: A4 on its side.
        cairo_surface_t *surface = cairo_pdf_surface_create(folder.Path("report.pdf").c_str(), 842, 595);
        cairo_t *context = cairo_create(surface);
        cairo_select_font_face(context, "Liberation Mono", CAIRO_FONT_SLANT_NORMAL, CAIRO_FONT_WEIGHT_NORMAL);
        cairo_set_font_size(context, 8);
        for (int i = 0; i < state.range(); ++i) {
            // The line's place on its page sets the height: the first stands at 80 and the 49th at
            // 80 + 48 * 9.06 = 514.88, within the 595 of the page.
            cairo_move_to(context, 72, 80 + i % LinesPerPage * 9.06);
            cairo_show_text(context, Finding(i).c_str());
            // Ends a page after its 49th line. Of 10,000 lines, 204 pages are full and 4 lines are
            // left for the last one.
            if ((i + 1) % LinesPerPage == 0) {
                cairo_show_page(context);
            }
        }
        // The context holds a reference to the surface, so with both released the surface is
        // finished and the file written out within the timed round.
        cairo_destroy(context);
        cairo_surface_destroy(surface);
    }
}

void TextWithContents(benchmark::State &state) {
    const TempFolder folder;
    for (auto _ : state) {
        WriteReport(state, *App::ReportWriterFactory::CreateTextReportWriter(folder.Path("report.txt")), true);
    }
}

} // namespace

BENCHMARK(Pdf)->Name("report_pdf")->Arg(10'000)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(ShowTextWithCairo)->Name("report_pdf_baseline")->Arg(10'000)->UseRealTime()->Unit(benchmark::kMillisecond);
// Four times the lines should take four times as long.
BENCHMARK(Pdf)->Name("pdf_growth")->Arg(40'000)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(Pdf)->Name("pdf_growth_baseline")->Arg(10'000)->UseRealTime()->Unit(benchmark::kMillisecond);
// Each line also adds an entry to the contents, so this shows the growth of the contents along
// with that of the text.
BENCHMARK(TextWithContents)->Name("text_growth")->Arg(400'000)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(TextWithContents)->Name("text_growth_baseline")->Arg(100'000)->UseRealTime()->Unit(benchmark::kMillisecond);
