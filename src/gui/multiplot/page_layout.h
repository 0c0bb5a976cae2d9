#pragma once

#include "graphics/plotter_canvas.h"

#include <string>
#include <vector>

namespace Gui {

struct MultiplotView;

/// Plots on printed pages, row by row, each with its key below it; under a header and above the maker's line.
struct PlotPages {
    std::string title;
    std::vector<int> plots;
    int rows = 1;
    int columns = 1;

    int PageCount() const;
    /// Pages count from 0; the size is that of the printable part.
    void DrawPage(PlotterCanvas &canvas, double width, double height, const MultiplotView &view, int page) const;
};

} // namespace Gui
