/*
 * Draws everything around the curves and lays a plot out for paper. Draw fixes the order: frame
 * and axes first, then series and markers clipped to the plot area, and finally spec levels and
 * message without a clip. Pen, brush and font are state of the canvas that the steps share, so a
 * step that alters pen width, brush or font size in passing puts it back for those after it.
 * PlaceOnPaper switches on printing_, which then decides spacing, text colour and where labels go.
 */
#include "foundation/text/number_text.h"
#include "graphics/colours.h"
#include "gui/multiplot/single_plot.h"

#include <algorithm>
#include <limits>

namespace Gui {
namespace {

constexpr double TickLength = 5;
constexpr double LabelGap = 3;
constexpr double PaperInch = 96;

void DrawLine(PlotterCanvas &canvas, PixelPoint from, PixelPoint to) {
    canvas.MoveTo(from.x, from.y);
    canvas.LineTo(to.x, to.y);
}

/// The line across the plot at an end of an axis; between the ends a grid line, or else a tick.
void DrawDivision(PlotterCanvas &canvas, bool atEnd, bool grid, PixelPoint from, PixelPoint to, PixelPoint tickEnd) {
    canvas.SetPenStyle(!atEnd && grid ? PenStyle::Dot : PenStyle::Solid);
    DrawLine(canvas, from, atEnd || grid ? to : tickEnd);
}

// Never 0, because callers divide by the result. 200 pixels at a spacing of 30 give 7.17 and so 7
// intervals.
int Intervals(double pixels, double spacing) { return std::max(1, Utils::SaturatedToInt(pixels / spacing + 0.5)); }

std::string LabelText(double value, int decimals) {
    const std::string text = Utils::FormatFixed(value, decimals);
    // -0.04 with one decimal would read "-0.0" and becomes "0.0"; "-0.4" keeps its sign because of
    // the 4.
    const bool isNegativeZero = text.starts_with('-') && text.find_first_not_of("-0.") == text.npos;
    return isNegativeZero ? text.substr(1) : text;
}

double WidestOf(PlotterCanvas &canvas, const std::vector<std::string> &texts) {
    double widest = 0;
    for (const std::string &text : texts) {
        widest = std::max(widest, canvas.TextWidth(text));
    }
    return widest;
}

/// Writes the labels of an x axis from left to right, inside the panel, and skips those that would crowd another.
class LabelRow {
  public:
    // The gap is measured here, so the canvas must already have the font of the labels.
    LabelRow(PlotterCanvas &canvas, const PixelRect &panel, const PixelRect &visible, double top)
        : canvas_(canvas), panel_(panel), visible_(visible), top_(top), gap_(canvas.TextWidth("  ")) {}

    /// Spares making and measuring a label that can't be written or seen.
    bool MayFit(double centre) const {
        constexpr double Reach = 60;
        // Labels are centred, so one whose centre lies before the end of the last would overlap
        // it. The reach keeps labels that are only partly in view.
        return centre > end_ && centre > visible_.left - Reach && centre < visible_.right + Reach;
    }
    void Write(double centre, const std::string &text) {
        const double width = canvas_.TextWidth(text);
        // In a panel from 0 to 200, a label 30 wide centred on 190 moves from 175 to 168. If it is
        // wider than the panel, the left edge takes precedence.
        const double left = std::max(std::min(centre - width / 2, panel_.right - width - 2), panel_.left + 2);
        // A label that is skipped or empty leaves end_ as it was, and so takes no room from the
        // next.
        if (left > end_ && !text.empty()) {
            canvas_.TextOut(left, top_, text);
            end_ = left + width + gap_;
        }
    }

  private:
    PlotterCanvas &canvas_;
    PixelRect panel_;
    PixelRect visible_;
    double top_;
    double gap_;
    double end_ = std::numeric_limits<double>::lowest();
};

} // namespace

void SinglePlot::PlaceOnPaper(PlotterCanvas &canvas, const PixelRect &panel) {
    // Has to come first: ValueLabels, used below to find the left margin, spaces its labels by
    // this flag and by the height of the area.
    printing_ = true;
    panel_ = panel;
    PixelRect &area = transform_.area;
    area.top = panel.top + 9;
    area.bottom = std::max(panel.bottom - MarginBottom, area.top + 1);
    canvas.SetFontSize(FontSize);
    // The margin follows the widest label: 40 pixels of text give 46, while 10 would give 16 and
    // are raised to the minimum of 30.
    area.left = panel.left + std::max(WidestOf(canvas, ValueLabels()) + 2 * LabelGap, 2 * MarginLeft);
    area.right = std::max(panel.right - MarginRight, area.left + 1);
    // The area is no longer the one that Prepare worked with.
    ComputeRanges();
}

App::Colour SinglePlot::TextColour() const {
    return printing_ ? App::Colours::Black : ContrastingTextColour(options_.palette.background);
}

void SinglePlot::Draw(PlotterCanvas &canvas, const PixelRect &visible) const {
    canvas.BeginDraw();
    canvas.SetBrushStyle(BrushStyle::Clear);
    canvas.SetPenWidth(1);
    canvas.SetFontSize(FontSize);
    if (active_) {
        DrawActiveFrame(canvas);
    }
    DrawAxes(canvas, visible);

    const PixelRect &area = transform_.area;
    // One pixel more at the right and at the bottom, so that what lies on these edges still shows.
    canvas.SetClipRect(area.left, area.top, area.right + 1, area.bottom + 1);
    DrawAllSeries(canvas, visible);
    if (options_.markers) {
        DrawMarkers(canvas);
    }
    canvas.ClearClipRect();
    if (options_.nominal) {
        // Runs after the clip is cleared because a level near the top has its label above the plot
        // area.
        DrawSpecBands(canvas, visible);
    }
    DrawMessage(canvas, visible);
    canvas.EndDraw();
}

void SinglePlot::DrawActiveFrame(PlotterCanvas &canvas) const {
    const bool onWhite = options_.palette.background == App::Colours::White;
    canvas.SetPenStyle(PenStyle::Solid);
    canvas.SetPenColour(onWhite ? App::Colours::Black : App::Colours::White);
    // The brush that Draw has cleared leaves the inside of both rectangles unfilled.
    canvas.Rectangle(panel_);
    canvas.SetPenColour(PlotColours::Grey);
    canvas.Rectangle(panel_.left + 1, panel_.top + 1, panel_.right - 1, panel_.bottom - 1);
}

void SinglePlot::DrawAxes(PlotterCanvas &canvas, const PixelRect &visible) const {
    const bool isLine = Kind() == PlotKind::Line;
    canvas.SetFontColour(TextColour());
    canvas.SetPenColour(options_.palette.grid);
    if (isLine) {
        DrawLineAxis(canvas, visible);
    } else {
        DrawBarAxis(canvas, visible);
    }
    DrawValueAxis(canvas);
    if (printing_) {
        DrawValueLabels(canvas, panel_.left, transform_.area.left, TextColour());
    }
    // In a line plot a nominal of 0 means that there is none, which is also what Nominal returns
    // for an index past its list. Bar plots draw the line at 0 too.
    if (options_.nominal && (!isLine || Nominal() != 0)) {
        DrawNominalLines(canvas);
    }
    if (options_.plotNames && !printing_) {
        const std::string title = data_.plot_names[index_] + (overlays_.empty() ? "" : " (overlays)");
        // Centred on the visible part rather than the whole plot, so the title stays in view when
        // only a section is shown.
        canvas.TextOut(visible.Centre().x - canvas.TextWidth(title) / 2,
                       transform_.area.top - canvas.TextHeight("X") - 1, title);
    }
}

std::string SinglePlot::AxisLabel(double x) const {
    if (options_.xIsTime) {
        return LabelText(x + data_.XOffset(index_), 0);
    }
    if (data_.Shots(index_).empty()) {
        return LabelText(x, 0);
    }
    const int shot = data_.ShotAt(index_, x);
    // No text where there is no shot; LabelRow then writes nothing.
    return shot < 0 ? "" : data_.Shots(index_)[shot].PointText(0);
}

void SinglePlot::DrawLineAxis(PlotterCanvas &canvas, const PixelRect &visible) const {
    const PixelRect &area = transform_.area;
    int count = Intervals(area.Width(), printing_ ? PaperInch / 2 : 60);
    if (printing_) {
        const double widest = WidestOf(canvas, {AxisLabel(transform_.x.min), AxisLabel(transform_.x.max)});
        // On paper the two end labels stand for all others: their wider one plus 16 pixels is the
        // least spacing.
        count = std::min(count, Intervals(area.Width(), widest + 16));
    }
    if (const int shots = static_cast<int>(data_.Shots(index_).size()); shots > 0) {
        // No more intervals than there are between the shots. An area 765 pixels wide would get 13
        // on screen, but with 5 shots it gets 4; a single shot still gets 1.
        count = std::max(1, std::min(count, shots - 1));
    }
    LabelRow labels(canvas, panel_, visible, area.bottom + LabelGap);
    for (int k = 0; k <= count; ++k) {
        const double pixel = area.left + area.Width() * k / count;
        if (labels.MayFit(pixel)) {
            labels.Write(pixel, AxisLabel(transform_.x.min + transform_.x.Span() * k / count));
        }
        DrawDivision(canvas, k == 0 || k == count, options_.gridLines, {pixel, area.bottom}, {pixel, area.top},
                     {pixel, area.bottom - TickLength});
    }
}

void SinglePlot::DrawBarAxis(PlotterCanvas &canvas, const PixelRect &visible) const {
    const PixelRect &area = transform_.area;
    const std::vector<Domain::shot_summary_struct> &shots = data_.Shots(index_);
    LabelRow labels(canvas, panel_, visible, area.bottom + LabelGap);
    for (int i = 0; i < current_.Count(); ++i) {
        const double pixel = transform_.WorldToPixel(current_.x[i], 0).x;
        if (pixel >= area.left && pixel <= area.right && labels.MayFit(pixel)) {
            // Bar i belongs to shot i, so its text comes from the position and not from a search
            // by x. Time axes and bars beyond the last shot use AxisLabel.
            const bool byPosition = !options_.xIsTime && i < std::ssize(shots);
            labels.Write(pixel, byPosition ? shots[i].PointText(0) : AxisLabel(current_.x[i]));
        }
    }
    canvas.SetPenStyle(PenStyle::Solid);
    for (const double side : {area.left, area.right}) {
        DrawLine(canvas, {side, area.bottom}, {side, area.top});
    }
}

/// 0 for a plot without a value axis.
int SinglePlot::ValueIntervals() const {
    if (Kind() != PlotKind::Line && data_.parms.plain_frames[index_]) {
        return 0;
    }
    return Intervals(transform_.area.Height(), printing_ ? PaperInch / 4 : 30);
}

void SinglePlot::DrawValueAxis(PlotterCanvas &canvas) const {
    const PixelRect &area = transform_.area;
    // Without a value axis there is still one interval, which draws the bottom and top lines of
    // the frame.
    const int count = std::max(ValueIntervals(), 1);
    for (int k = 0; k <= count; ++k) {
        const double pixel = area.bottom - area.Height() * k / count;
        DrawDivision(canvas, k == 0 || k == count, options_.gridLines, {area.left, pixel}, {area.right, pixel},
                     {area.left + TickLength, pixel});
    }
}

std::vector<std::string> SinglePlot::ValueLabels() const {
    constexpr int MostDecimals = 15;
    const int count = ValueIntervals();
    // One more label than intervals. With no intervals the list is empty, the loop that divides by
    // `count` does not run, and the empty list is returned at once.
    std::vector<std::string> labels(count > 0 ? count + 1 : 0);
    for (int decimals = labelDecimals_;; ++decimals) {
        for (int k = 0; k < std::ssize(labels); ++k) {
            labels[k] = LabelText(transform_.y.min + transform_.y.Span() / count * k, decimals);
        }
        // Adds decimals until neighbours differ: 1.00 to 1.04 in four steps repeats "1.0" with one
        // decimal and needs two. The limit ends the search for a range so flat that labels stay
        // equal.
        if (decimals >= MostDecimals || std::ranges::adjacent_find(labels) == labels.end()) {
            return labels;
        }
    }
}

void SinglePlot::DrawValueLabels(PlotterCanvas &canvas, double left, double right, App::Colour colour) const {
    const std::vector<std::string> labels = ValueLabels();
    right -= LabelGap;
    canvas.SetBrushStyle(BrushStyle::Clear);
    canvas.SetFontColour(colour);
    canvas.SetFontSize(FontSize);
    if (const double widest = WidestOf(canvas, labels); widest > right - left) {
        // Shrinks in proportion, but to no less than half: 20 pixels of text in a room of 15 get
        // size 6 instead of 8. The height below is measured after this.
        canvas.SetFontSize(std::max(FontSize * (right - left) / widest, FontSize / 2));
    }
    // In a very flat plot the two labels move apart.
    const PixelRect &area = transform_.area;
    const double height = canvas.TextHeight("X");
    // With an area of 1 pixel and text 10 high, the labels on screen spread over 10 pixels about
    // its centre; on paper they spread upwards from the bottom.
    const double reach = std::max(area.Height(), printing_ ? height * 5 / 4 : height);
    const double lowest = (printing_ ? area.bottom : area.Centre().y + reach / 2) - height / 2;
    for (int k = 0; k < std::ssize(labels); ++k) {
        const double lift = printing_ && k == 0 ? height / 4 : 0; // clear of the first x label
        canvas.TextOut(right - canvas.TextWidth(labels[k]), lowest - reach * k / ValueIntervals() - lift, labels[k]);
    }
    // The title and the labels drawn after this expect the usual size.
    canvas.SetFontSize(FontSize);
}

void SinglePlot::DrawLevel(PlotterCanvas &canvas, double value) const {
    const PixelRect &area = transform_.area;
    const double pixel = transform_.WorldToPixel(0, value).y;
    // Half a pixel of tolerance keeps a level that falls on an edge from being lost to rounding. A
    // level that is not a number fails both comparisons and is not drawn.
    if (pixel > area.top - 0.5 && pixel < area.bottom + 0.5) {
        DrawLine(canvas, {area.left, pixel}, {area.right, pixel});
    }
}

void SinglePlot::DrawNominalLines(PlotterCanvas &canvas) const {
    canvas.SetPenStyle(PenStyle::Dot);
    canvas.SetPenColour(options_.palette.nominal);
    DrawLevel(canvas, Nominal());
    if (data_.parms.mirror_nominal) {
        DrawLevel(canvas, -Nominal());
    }
}

void SinglePlot::DrawSpecBands(PlotterCanvas &canvas, const PixelRect &visible) const {
    if (index_ >= std::ssize(data_.parms.plot_specs)) {
        return;
    }
    const std::vector<PlotSpec> &specs = data_.parms.plot_specs[index_];
    const PixelRect &area = transform_.area;
    const double height = canvas.TextHeight("X");
    std::vector<double> labelTops; // a label that would cover another is left out
    canvas.SetPenStyle(PenStyle::Solid);
    for (std::size_t i = 0; i < specs.size(); ++i) {
        // Both limits of a spec share a colour. With two specs the shares are 0 and 0.5, so the
        // last one never gets quite to the end colour.
        const App::Colour colour =
            InterpolateColour(App::Colours::Red, App::Colours::Blue, static_cast<float>(i) / specs.size());
        canvas.SetPenColour(colour);
        canvas.SetFontColour(colour);
        for (const double level : {specs[i].lower_limit, specs[i].upper_limit}) {
            DrawLevel(canvas, level);
            // The label starts at the visible left edge to stay in view. Its height is tested for
            // being finite because IsOutsidePlotArea takes NaN as inside.
            if (const PixelPoint at{std::max(area.left, visible.left) + 2, transform_.WorldToPixel(0, level).y};
                std::isfinite(at.y) && !IsOutsidePlotArea(at)) {
                const double top = std::max(at.y - height, panel_.top);
                // With text 12 high, tops at 40 and 48 are too close: the second label is dropped,
                // though its line has been drawn.
                if (std::ranges::none_of(labelTops, [&](double other) { return std::abs(other - top) < height; })) {
                    canvas.TextOut(at.x, labelTops.emplace_back(top), LabelText(level, 1));
                }
            }
        }
    }
}

void SinglePlot::DrawMarkers(PlotterCanvas &canvas) const {
    constexpr double LabelLift = 15;
    const PixelRect &area = transform_.area;
    canvas.SetPenColour(TextColour());
    canvas.SetFontColour(TextColour());
    canvas.SetPenStyle(PenStyle::Solid);
    canvas.SetPenWidth(2);
    for (const PlotMarker &marker : Parms().markers) {
        const double pixel = transform_.WorldToPixel(marker.x, 0).x;
        // Written as a negation so that a NaN position is skipped as well.
        if (!(pixel >= area.left && pixel <= area.right)) {
            continue;
        }
        DrawLine(canvas, {pixel, area.top}, {pixel, area.bottom});
        const double width = canvas.TextWidth(marker.label);
        // How far the text starts left of the line; the -2 puts it two pixels to the right.
        const double before = marker.label_align == MarkerAlign::EndsAtLine     ? width + 2
                              : marker.label_align == MarkerAlign::StartsAtLine ? -2
                                                                                : width / 2;
        // Kept inside the area: with a right edge of 780, a label 40 wide that would start at 750
        // starts at 740. If it is too wide, it starts at the left edge.
        canvas.TextOut(std::max(std::min(pixel - before, area.right - width), area.left), area.bottom - LabelLift,
                       marker.label);
    }
    // DrawSpecBands sets no width of its own and relies on this.
    canvas.SetPenWidth(1);
}

} // namespace Gui
