/*
 * Lays plots out in a grid on a page and draws each with its key, between a header and a footer
 * line. DrawPage works out the cells and hands them to DrawCell, which breaks the key into lines
 * first, since the plot gets the height that the key leaves. The canvas is shared state: text is
 * measured in the font that is set at the moment, so the size must be set before measuring as well
 * as before drawing.
 */
#include "gui/multiplot/page_layout.h"

#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"
#include "foundation/version_info.h"
#include "gui/multiplot/single_plot.h"

#include <algorithm>

namespace Gui {
namespace {

constexpr double HeaderFontSize = 10.5;
constexpr double HeaderHeight = 24;
constexpr double SmallestFontSize = 3;
constexpr double Gap = 15;

/// A text that is kept on one line if it can be, with a square of colour before it.
struct KeyEntry {
    std::string text;
    std::optional<App::Colour> colour;
};
using KeyParagraph = std::vector<KeyEntry>;

/// At the last blank that fits, or else inside the word.
std::vector<std::string> Wrap(PlotterCanvas &canvas, std::string_view text, double width) {
    std::vector<std::string> lines;
    // Each round takes as many characters as fit, cuts back to the last blank and goes on with the
    // rest. With room for 8 characters, "alpha beta" first gives "alpha be", then the lines
    // "alpha" and "beta". One character is taken even if it is too wide, so the loop ends. An
    // empty text gives one empty line.
    while (canvas.TextWidth(text) > width && Utils::TextLength(text) > 1) {
        std::int64_t length = 1;
        while (canvas.TextWidth(Utils::SubText(text, 0, length + 1)) <= width) {
            ++length;
        }
        std::string_view line = Utils::SubText(text, 0, length);
        // A blank at the very start is no place to cut, because the line would be empty.
        if (const std::size_t blank = line.rfind(' '); blank != line.npos && blank > 0) {
            line = line.substr(0, blank);
        }
        lines.emplace_back(line);
        text = Utils::TrimLeft(text.substr(line.size()));
    }
    lines.emplace_back(text);
    return lines;
}

/// Paragraphs broken into centred lines, in the largest font with which they fit a box.
class TextBlock {
  public:
    // Goes down by half a point and breaks the text again each time, since a smaller font can also
    // need fewer lines. It stops at SmallestFontSize even if the block is still too high, so
    // Height() can exceed the height asked for.
    TextBlock(PlotterCanvas &canvas, const std::vector<KeyParagraph> &paragraphs, double width, double height,
              double fontSize)
        : canvas_(canvas), fontSize_(fontSize) {
        Break(paragraphs, width);
        while (Height() > height && fontSize_ > SmallestFontSize) {
            fontSize_ -= 0.5;
            Break(paragraphs, width);
        }
    }

    double Height() const { return static_cast<double>(lines_.size()) * lineHeight_; }

    void Draw(double centre, double top) const {
        // The canvas may have had another font since Break measured the lines, and Width() below
        // measures again.
        canvas_.SetFontSize(fontSize_);
        canvas_.SetFontColour(App::Colours::Black);
        for (const Line &line : lines_) {
            double left = centre - line.width / 2;
            for (const KeyEntry &entry : line.entries) {
                if (entry.colour) {
                    canvas_.SetBrushStyle(BrushStyle::Solid);
                    canvas_.SetBrushColour(*entry.colour);
                    canvas_.FillRect({left, top + 1.5, left + lineHeight_ - 3, top + lineHeight_ - 1.5});
                }
                canvas_.SetBrushStyle(BrushStyle::Clear);
                canvas_.TextOut(left + Indent(entry), top, entry.text);
                // The same gap of one line height that Break counted between entries.
                left += Width(entry) + lineHeight_;
            }
            top += lineHeight_;
        }
    }

  private:
    struct Line {
        std::vector<KeyEntry> entries;
        // Includes the gaps between the entries, but none after the last.
        double width = 0;
    };

    double Indent(const KeyEntry &entry) const { return entry.colour ? lineHeight_ : 0; }
    double Width(const KeyEntry &entry) const { return Indent(entry) + canvas_.TextWidth(entry.text); }

    void Break(const std::vector<KeyParagraph> &paragraphs, double width) {
        canvas_.SetFontSize(fontSize_);
        lineHeight_ = canvas_.TextHeight("X") + 0.5;
        lines_.clear();
        for (const KeyParagraph &paragraph : paragraphs) {
            // True only at the first part of an entry that follows another in its paragraph: that
            // part may join the line before. Later parts of a wrapped entry start new lines, and
            // so does each paragraph.
            bool lineIsOpen = false;
            for (KeyEntry entry : paragraph) {
                for (std::string &part : Wrap(canvas_, entry.text, width - Indent(entry))) {
                    entry.text = std::move(part);
                    if (lineIsOpen && lines_.back().width + lineHeight_ + Width(entry) <= width) {
                        lines_.back().entries.push_back(entry);
                        lines_.back().width += lineHeight_ + Width(entry);
                    } else {
                        lines_.push_back({{entry}, Width(entry)});
                    }
                    lineIsOpen = false;
                    // Only the first part shows the square, though all parts were wrapped to the
                    // width beside it.
                    entry.colour.reset();
                }
                lineIsOpen = true;
            }
        }
    }

    PlotterCanvas &canvas_;
    double fontSize_;
    double lineHeight_ = 0;
    std::vector<Line> lines_;
};

std::string TitleOf(const SinglePlot &plot) {
    const MultiplotData &data = plot.Data();
    const int partner = data.comparison_partners[plot.Index()];
    const std::string mode = plot.Options().derived.Name();
    return data.plot_names[plot.Index()] + (partner < 0 ? "" : " Vs. " + data.plot_names[partner]) +
           (mode.empty() ? "" : " " + mode);
}

std::vector<KeyParagraph> SeriesLegend(const SinglePlot &plot) {
    KeyParagraph statistics;
    for (const int series : plot.Parms().attributes.series) {
        const App::SeriesStatValues stats = plot.Statistics(series);
        // Without the flag the labels stay, with nothing behind them.
        const auto text = [&](double value) { return stats.flag ? plot.ValueText(value) : ""; };
        statistics.push_back(
            {plot.Data().series_names[series] + " Mean: " + text(stats.mean) + " SD: " + text(stats.stdDev),
             plot.Options().palette.series[series]});
    }
    return {{{TitleOf(plot)}}, statistics};
}

std::vector<KeyParagraph> OverlayLegend(const SinglePlot &plot, const std::vector<int> &overlays) {
    // Must be above 0, as OverlayColour divides by it; DrawCell comes here only for a plot with
    // overlays.
    const int count = static_cast<int>(overlays.size());
    KeyParagraph plots{{TitleOf(plot), OverlayColour(0, count)}};
    for (int number = 1; number <= count; ++number) {
        plots.push_back({plot.Data().plot_names[overlays[number - 1]], OverlayColour(number, count)});
    }
    KeyParagraph names;
    for (const int series : plot.Parms().attributes.series) {
        names.push_back({plot.Data().series_names[series]});
    }
    return {plots, names};
}

void DrawCell(PlotterCanvas &canvas, const PixelRect &cell, SinglePlot &plot) {
    const std::vector<int> &overlays = plot.Data().overlay_lists[plot.Index()];
    const TextBlock key(canvas, overlays.empty() ? SeriesLegend(plot) : OverlayLegend(plot, overlays),
                        cell.Width() - 2 * Gap, cell.Height() * 0.45, SinglePlot::FontSize);
    // In a cell 400 high the key is fitted to 180; if it needs just 60, the panel gets 338.
    const PixelRect panel{cell.left, cell.top, cell.right, cell.bottom - key.Height() - 2};
    plot.PlaceOnPaper(canvas, panel);
    plot.Draw(canvas, panel);
    key.Draw(cell.Centre().x, cell.bottom - key.Height());
}

void DrawHeader(PlotterCanvas &canvas, const PixelRect &band, const std::string &title, const std::string &pageText) {
    canvas.SetPenColour(App::Colours::Black);
    canvas.SetPenStyle(PenStyle::Solid);
    canvas.SetPenWidth(1);
    canvas.Rectangle(band);
    canvas.DrawLogo({band.left + 3, band.top + 3, band.left + HeaderHeight - 3, band.bottom - 3});

    canvas.SetFontSize(HeaderFontSize);
    const std::string program = Utils::GetProgramNameAndVersion();
    const double top = band.Centre().y - canvas.TextHeight("X") / 2;
    const double programLeft = band.left + HeaderHeight + 4;
    const double pageLeft = band.right - Gap - canvas.TextWidth(pageText);
    canvas.TextOut(programLeft, top, program);
    canvas.TextOut(pageLeft, top, pageText);

    const double centre = band.Centre().x;
    // The title is centred on the band, so the tighter side sets the room for both. In a band from
    // 0 to 600, with a program text of 120 and a page text of 60, the sides are 152 and 225, and
    // the title gets 2 * (152 - 15) = 274.
    const double half = std::min(centre - programLeft - canvas.TextWidth(program), pageLeft - centre) - Gap;
    const TextBlock block(canvas, {{{title}}}, 2 * half, HeaderHeight - 1, HeaderFontSize);
    block.Draw(centre, band.Centre().y - block.Height() / 2);
}

} // namespace

// Rounds up: 7 plots in 2 rows of 3 make (7 + 5) / 6 = 2 pages, and no plots make 0.
int PlotPages::PageCount() const { return (static_cast<int>(plots.size()) + rows * columns - 1) / (rows * columns); }

void PlotPages::DrawPage(PlotterCanvas &canvas, double width, double height, const MultiplotView &view,
                         int page) const {
    const double side = width / 30;
    const PixelRect band{side, height / 80, width - side, height / 80 + HeaderHeight};
    // DrawHeader relies on these two for its frame and first texts.
    canvas.SetBrushStyle(BrushStyle::Clear);
    canvas.SetFontColour(App::Colours::Black);
    DrawHeader(canvas, band, title, Utils::StrFormat("Page %d of %d", page + 1, PageCount()));
    canvas.SetFontSize(7);
    const double footerTop = height - canvas.TextHeight("X") - 1;
    canvas.TextOut(side, footerTop, App::MakerNameAndWebSite);

    const PixelRect body{band.left, band.bottom + Gap / 2, band.right, footerTop - Gap / 2};
    // A step holds a cell and one gap. The gap added to the width lets the last cell end at the
    // body's edge: 585 in 3 columns makes steps of 200 and cells of 185, the last from 400 to 585.
    const double across = (body.Width() + Gap) / columns;
    const double down = (body.Height() + Gap / 2) / rows;
    const int first = page * rows * columns;
    // The last page ends with the last plot and leaves its other cells empty.
    for (int cell = 0; cell < rows * columns && first + cell < std::ssize(plots); ++cell) {
        const double left = body.left + cell % columns * across;
        const double top = body.top + cell / columns * down;
        DrawCell(canvas, {left, top, left + across - Gap, top + down - Gap / 2}, *view.MakePlot(plots[first + cell]));
    }
}

} // namespace Gui
