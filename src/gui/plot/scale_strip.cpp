/*
 * Draws a strip of alternating, labelled blocks for a range of values. `CalculateScale` does the
 * arithmetic: it picks a round grid, fits the full divisions between the outermost grid values and
 * gives the rest to a partial block at either end. `ScalePlotter` asks it for as many divisions as
 * the labels have room for, then walks along the strip block by block. The widget paints this into
 * an image, setting the size just before `Plot` since all positions derive from it.
 */
#include "gui/plot/scale_strip.h"

#include "foundation/math/math_utils.h"
#include "foundation/text/number_text.h"
#include "gui/plot/painter_canvas.h"

#include <algorithm>
#include <cmath>

#include <QImage>
#include <QPainter>

namespace Gui {

ScaleCalculatorResult CalculateScale(const ScaleCalculatorInput &input) {
    if (input.divisions <= 0) {
        return {};
    }
    if (input.divisions == 1) {
        return {.divisionWidth = input.length, .labels = {input.from}};
    }
    const double range = std::abs(input.to - input.from);
    const bool isFine = input.divisions - 1 > range;
    // A range too small for the divisions gets fewer blocks: a range of 5 with 10 divisions asked
    // gives 4, and 0.5 gives 1.
    const int count = isFine ? static_cast<int>(std::max(range - 1, 1.0)) : input.divisions;
    // Takes the largest of 100, 10 and 1 that is smaller than the span of a division. From 5 to
    // 245 in 5 divisions, 240 exceeds 50 but not 500, so it is 10. Only a fine scale goes down to
    // 0.1.
    const double gridStep = range > 100 * count ? 100 : range > 10 * count ? 10 : range > count || !isFine ? 1 : 0.1;
    Utils::RoundingGrid grid;
    grid.Set(0, gridStep, gridStep < 1 ? 1 : 0);

    const double start = grid.Above(input.from);
    const double end = grid.Below(input.to);
    if (end < start) { // no value of the grid lies in the range
        return {.divisionWidth = input.length, .labels = {grid.Nearest((input.from + input.to) / 2)}};
    }
    const double step = (end - start) / count;
    ScaleCalculatorResult result;
    // When both ends fall on the same grid value, the partial blocks are left out and the full
    // ones share the whole length.
    if (step != 0) {
        // Partial blocks are measured against the full ones. That makes them a little too wide, and where they are much
        // of the range it would leave the full ones no room.
        const double measure = end - start >= 0.8 * range ? end - start : range;
        result.leadWidth = std::max(start - input.from, 0.0) / measure * input.length;
        result.trailWidth = std::max(input.to - end, 0.0) / measure * input.length;
    }
    // The full divisions share what is left, so the widths add up to the length: with 460 pixels,
    // 5 to 245 leaves 10 at each end and 88 for each of 5 divisions.
    result.divisionWidth = (input.length - result.leadWidth - result.trailWidth) / count;
    // From 0.5 to 5.5 in 4 blocks the step is 1 and the first middle 1.5. A grid of 1 would round
    // that to an edge; a grid of 0.1 keeps it.
    if (step != 0 && step < 1.5 * gridStep) { // labels would repeat, or name the edge of their block
        grid.Set(0, gridStep / 10, gridStep > 1 ? 0 : gridStep == 1 ? 1 : 2);
    }
    for (int i = 0; i < count; ++i) {
        result.labels.push_back(grid.Nearest(start + i * step + step / 2));
    }
    // The label is the middle of the full block that would stand here. It can lie outside the
    // range, and `DrawLabel` then drops it for lack of room.
    result.leadLabel = result.leadWidth > 0 ? grid.Nearest(start - step / 2) : 0;
    result.trailLabel = result.trailWidth > 0 ? grid.Nearest(end + step / 2) : 0;
    return result;
}

void ScalePlotter::SetSize(double width, double height) {
    width_ = width;
    height_ = height;
}

void ScalePlotter::SetRange(double from, double to) {
    from_ = std::min(from, to);
    to_ = std::max(from, to);
}

PixelRect ScalePlotter::Bar() const {
    return {options_.leftMargin, options_.topMargin, width_ - options_.rightMargin, height_ - options_.bottomMargin};
}

void ScalePlotter::DrawLayer() {
    // Also true when a bound is NaN, since an ordered comparison with NaN is false.
    if (!(from_ < to_)) {
        return;
    }
    canvas_->SetFontSize(options_.fontSize);
    canvas_->SetPenColour(options_.penColour);
    const double length = options_.horizontal ? Bar().Width() : Bar().Height();
    const double unit = std::trunc(options_.horizontal ? canvas_->TextWidth("XXXXXX") : canvas_->TextHeight("X"));
    // A division gets one and a half times the unit: 599 pixels with a unit of 40 give 600 / 60 =
    // 10. A unit of 0 gives no divisions, hence no labels and no drawing.
    const int divisions = unit > 0 ? Utils::SaturatedToInt((length + 1) / (unit * 1.5)) : 0;
    const ScaleCalculatorResult scale = CalculateScale({length, from_, to_, divisions});
    if (scale.labels.empty()) {
        return;
    }

    const double half = scale.divisionWidth / 2;
    double edge = 0;
    bool isFirstColour = false;
    // The edge and the colour move on only after a drawn block, so an absent partial block doesn't
    // upset the alternation.
    const auto block = [&](double width, double labelPosition, double label) {
        if (width > 0) {
            DrawBlock(edge, edge + width, isFirstColour);
            DrawLabel(labelPosition, label, isFirstColour);
            edge += width;
            isFirstColour = !isFirstColour;
        }
    };
    block(scale.leadWidth, scale.leadWidth - half, scale.leadLabel);
    for (const double label : scale.labels) {
        block(scale.divisionWidth, edge + half, label);
    }
    block(scale.trailWidth, edge + half, scale.trailLabel);

    canvas_->SetBrushStyle(BrushStyle::Solid);
    canvas_->SetBrushColour(options_.firstBlockColour);
    const PixelRect bar = Bar();
    canvas_->Rectangle(options_.horizontal ? PixelRect{0, bar.top, bar.left, bar.bottom}
                                           : PixelRect{bar.left, 0, bar.right, bar.top});
    canvas_->Rectangle(options_.horizontal ? PixelRect{bar.right, bar.top, width_, bar.bottom}
                                           : PixelRect{bar.left, bar.bottom, bar.right, height_});
}

void ScalePlotter::DrawBlock(double begin, double end, bool isFirstColour) {
    const PixelRect bar = Bar();
    canvas_->SetBrushStyle(BrushStyle::Solid);
    canvas_->SetBrushColour(isFirstColour ? options_.firstBlockColour : options_.secondBlockColour);
    // One pixel back, so that neighbours share a line.
    canvas_->Rectangle(options_.horizontal ? PixelRect{bar.left + begin - 1, bar.top, bar.left + end, bar.bottom}
                                           : PixelRect{bar.left, bar.bottom - end, bar.right, bar.bottom - begin + 1});
}

void ScalePlotter::DrawLabel(double position, double value, bool isFirstColour) {
    const PixelRect bar = Bar();
    const std::string text = Utils::FormatGeneral(value);
    // An earlier label may have shrunk the font, so each one starts from the full size.
    canvas_->SetFontSize(options_.fontSize);
    if (const double room = bar.Width() - 4; !options_.horizontal && canvas_->TextWidth(text) > room) {
        canvas_->SetFontSize(options_.fontSize * room / canvas_->TextWidth(text));
    }
    const double half = (options_.horizontal ? canvas_->TextWidth(text) : canvas_->TextHeight(text)) / 2;
    if (position < half || position + half > (options_.horizontal ? bar.Width() : bar.Height())) {
        return; // cut off, it would read as another number
    }
    canvas_->SetBrushStyle(BrushStyle::Clear);
    canvas_->SetFontColour(isFirstColour ? options_.firstTextColour : options_.secondTextColour);
    const PixelPoint centre = options_.horizontal ? PixelPoint{bar.left + position, bar.Centre().y}
                                                  : PixelPoint{bar.Centre().x, bar.bottom - position};
    canvas_->TextOut(centre.x, centre.y, text, true);
}

TPlotScaleFrame::TPlotScaleFrame(const ScalePlotterOptions &options, QWidget *parent)
    : QWidget(parent), plotter_(options) {
    setAttribute(Qt::WA_OpaquePaintEvent);
}

void TPlotScaleFrame::SetRange(double from, double to) {
    plotter_.SetRange(from, to);
    update();
}

void TPlotScaleFrame::paintEvent(QPaintEvent *) {
    QImage image = CreateCanvasImage(width(), height(), devicePixelRatioF());
    image.fill(Qt::black);
    plotter_.SetSize(width(), height());
    // The canvas is a temporary that is gone at the end of this statement, before the image is
    // drawn on the widget.
    plotter_.Plot(CreatePlotterCanvasNormal(image).get());
    QPainter(this).drawImage(0, 0, image);
}

} // namespace Gui
