#pragma once

#include "graphics/plotter_canvas.h"
#include "reports/page.h"

#include <memory>

namespace App {

class PdfDocument;

/// Draws on the document's current page, which `page` places and measures from the canvas's origin.
std::unique_ptr<Gui::PlotterCanvas> CreatePdfCanvas(PdfDocument &document, const PageRect &page);

} // namespace App
