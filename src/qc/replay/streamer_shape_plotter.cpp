/*
 * Draws the streamer shapes of a range of shots, on screen or on a printed page. A plotter
 * advances piece by piece: DrawMore draws either a shot's single nodes or one streamer, and
 * NextShot moves on, first for the shapes and then, if numbers are wanted, through the range again
 * for the labels. PlaceReceivers fills pixels_, which both the runs and the labels read, so it
 * must succeed before either is drawn. DrawStreamerShapePage adds header, footer and frame, and
 * can send the shape pass to an image before the same plotter goes on to the labels on the page.
 */
#include "qc/replay/streamer_shape_plotter.h"

#include "foundation/app_constants.h"
#include "foundation/text/number_text.h"
#include "foundation/version_info.h"
#include "graphics/canvas_geometry.h"

#include <algorithm>
#include <cmath>

namespace Gui {

namespace {

using App::Bounds;
using Data = Domain::StreamerShapeData;

constexpr App::Colour Lime = 0x00FF00;
constexpr App::Colour Green = 0x008000;
constexpr App::Colour Yellow = 0x00FFFF;
constexpr App::Colour StreamerColours[] = {App::Colours::Red, Lime, App::Colours::Blue};
constexpr double LabelReach = 80; // pixels; what lies further outside the view can't be seen
// Edge in pixels of the grid squares on paper, each of which takes one label at most.
constexpr double LabelSpot = 6;
// Paths for more would make a page of many megabytes, which takes long to write and longer to print.
constexpr std::size_t MostReceiversAsPaths = 250'000;

// Turns each offset before taking the box, since turning a finished box would give a larger one
// than the receivers need. Offsets are relative to the head, so two opposite corners moved to the
// plotted head stand for the whole streamer.
void AddStreamer(Bounds &all, const Data &data, const Data::Streamer &streamer) {
    const Turn turn = data.GetOffsetTurn();
    Bounds turned;
    for (const Data::Offset offset : streamer.offsets) {
        turned.Add(turn(offset.x, offset.y));
    }
    const App::Coord2D head = data.PlotPosition(streamer.head);
    all.Add(head.x + turned.box.xMin, head.y + turned.box.yMin);
    all.Add(head.x + turned.box.xMax, head.y + turned.box.yMax);
}

void DrawCircle(PlotterCanvas &canvas, PixelPoint at) { canvas.Ellipse(at.x - 2, at.y - 2, at.x + 3, at.y + 3); }

void DrawCross(PlotterCanvas &canvas, PixelPoint at) {
    canvas.Polyline({{{at.x - 2, at.y}, {at.x + 2, at.y}}});
    canvas.Polyline({{{at.x, at.y + 2}, {at.x, at.y - 2}}});
}

/// Whether each point lies within the tolerance of its place on an even row from the first to the last.
bool IsStraight(std::span<const PixelPoint> points, double tolerance) {
    // Needs at least two points, or there would be no step to divide by; DrawRun passes no shorter
    // stretch.
    const auto steps = static_cast<double>(points.size() - 1);
    const PixelPoint step{(points.back().x - points.front().x) / steps, (points.back().y - points.front().y) / steps};
    PixelPoint even = points.front();
    for (const PixelPoint &point : points) {
        if (!(std::max(std::abs(point.x - even.x), std::abs(point.y - even.y)) <= tolerance)) {
            return false;
        }
        even = {even.x + step.x, even.y + step.y};
    }
    return true;
}

// Zero becomes 1, or the loops over the shots would never end, and a negative increment counts by
// its size. The wide type lets a shot index pass the largest int without overflowing.
long long IncrementOf(const StreamerShapePlotParms &parms) { return std::max(std::llabs(parms.ShotIncrement), 1ll); }

std::size_t CountReceivers(const Data &data, const StreamerShapePlotParms &parms) {
    std::size_t count = 0;
    // Follows the increment and the streamer selection just as the plotter does, so the count is
    // what the shape pass would draw if nothing lay out of view.
    for (long long shot = parms.FirstShot; shot <= parms.LastShot; shot += IncrementOf(parms)) {
        for (const Data::Streamer &streamer : data.Shots[shot].streamers) {
            count += parms.Selection.Streamers[streamer.slot] ? streamer.offsets.size() : 0;
        }
    }
    return count;
}

/// The band above the plot's frame. The title gets smaller until it fits between its neighbours.
void DrawHeader(PlotterCanvas &canvas, const PixelRect &band, const std::string &title, const std::string &remark) {
    constexpr double Gap = 15;
    // Centres the text by its height at the current font size, so the size has to be set before
    // each call.
    const auto write = [&](double x, const std::string &text) {
        canvas.TextOut(x, band.Centre().y - canvas.TextHeight(text) / 2, text);
    };
    const double side = band.Height();
    canvas.Rectangle(band.left, band.top, band.right, band.bottom + 1);
    canvas.DrawLogo({band.left + 2, band.top + 2, band.left + side - 2, band.bottom - 2});
    const std::string program = "Tarvomi " + Utils::GetProgramVersion();
    write(band.left + side + Gap, program);
    const double programEnd = band.left + side + Gap + canvas.TextWidth(program);
    // Read before the remark gets its own size: the title starts at the size that the caller had
    // set.
    double size = canvas.GetDrawingState().fontSize;

    canvas.SetFontSize(10);
    const double remarkStart = band.right - Gap - canvas.TextWidth(remark);
    write(remarkStart, remark);

    // When the condition is tested, size is already one below the size in use. From 14 the loop
    // tries 14, 13 and so on; 4 is the last, whether or not the title fits by then.
    do {
        canvas.SetFontSize(size--);
    } while (size > 3 && canvas.TextWidth(title) > remarkStart - programEnd - 2 * Gap);
    const double width = canvas.TextWidth(title);
    // Centred in the band if there is room, else moved left to clear the remark. The max is
    // applied last, so keeping clear of the program name has priority.
    write(std::max(programEnd + Gap, std::min(band.Centre().x - width / 2, remarkStart - Gap - width)), title);
}

} // namespace

App::BoundingBox ComputeExtents(const Data &data, const StreamerShapePlotParms &parms) {
    Bounds all;
    for (int index = parms.FirstShot; index <= parms.LastShot; ++index) {
        const Data::Shot &shot = data.Shots[index];
        for (const Data::Streamer &streamer : shot.streamers) {
            if (parms.Selection.Streamers[streamer.slot]) {
                AddStreamer(all, data, streamer);
            }
        }
        for (const Data::Node &vessel : shot.vessels) {
            if (parms.Selection.Vessels[vessel.slot]) {
                all.Add(data.PlotPosition(vessel.position));
            }
        }
        if (parms.Source && shot.source) {
            all.Add(data.PlotPosition(*shot.source));
        }
        for (const Data::Node &buoy : shot.tailbuoys) {
            if (parms.Selection.Tailbuoys[buoy.slot]) {
                all.Add(data.PlotTailbuoy(shot, buoy));
            }
        }
    }
    return ExtentAround(all);
}

// An xScale of 0.5 with a yScale of 0.2 gives 1:2.5.
std::string AspectText(const PictureGeometry &geometry) {
    return "Aspect 1:" + Utils::FormatFixed(geometry.xScale / geometry.yScale, 1);
}

// Only the data is held by reference and must outlive the plotter; parameters and geometry are the
// plotter's own. shot_ starts from parms_, because parms has already been moved from.
StreamerShapePlotter::StreamerShapePlotter(const Data &data, StreamerShapePlotParms parms,
                                           const PictureGeometry &geometry, Target target)
    : data_(data), parms_(std::move(parms)), geometry_(geometry), target_(target),
      vesselColour_(target == Target::Screen ? App::Colours::White : App::Colours::Black), shot_(parms_.FirstShot) {
    if (target == Target::Printer) {
        // The grid reaches twice LabelReach beyond the view, while Label accepts points up to one
        // LabelReach outside. The rest is room for the shift from the point to the text's corner.
        // A view 600 wide and 900 high gets 153 columns and 203 rows.
        const PixelRect reach = Inflated(geometry.view, 2 * LabelReach);
        labelledSpots_.assign(static_cast<std::size_t>(reach.Height() / LabelSpot),
                              std::vector<bool>(static_cast<std::size_t>(reach.Width() / LabelSpot)));
    }
}

bool StreamerShapePlotter::DrawMore(PlotterCanvas &canvas) {
    if (shot_ > parms_.LastShot) {
        return false;
    }
    // Set anew for each piece, since the canvas can change between calls: the page drawing moves
    // one plotter from an image to the page.
    canvas.SetBrushStyle(BrushStyle::Clear);
    canvas.SetFontSize(target_ == Target::Screen ? 8 : 5);
    // Measured after the font size is set, because it depends on it. The shape pass places no text
    // and needs no height.
    halfLine_ = isLabelling_ ? std::trunc(canvas.TextHeight("X") / 2) : 0;
    const Data::Shot &shot = data_.Shots[shot_];
    if (piece_ == 0) {
        DrawNodes(canvas, shot);
    } else if (const Data::Streamer &streamer = shot.streamers[piece_ - 1]; parms_.Selection.Streamers[streamer.slot]) {
        DrawStreamer(canvas, shot, streamer);
    }
    // Piece 0 is the nodes and piece n is streamer n - 1, so the last piece equals the number of
    // streamers. A shot without streamers is finished after piece 0.
    if (piece_++ == shot.streamers.size()) {
        piece_ = 0;
        NextShot();
    }
    return true;
}

void StreamerShapePlotter::NextShot() {
    const long long increment = IncrementOf(parms_);
    if (isLabelling_) {
        // The label interval counts plotted shots: with an increment of 2 and an interval of 5,
        // every tenth shot gets labels. Without an interval, going past LastShot ends the drawing
        // after the first shot.
        shot_ = parms_.SPInterval > 0 ? shot_ + increment * parms_.SPInterval : parms_.LastShot + 1;
        return;
    }
    shot_ += increment;
    // The shapes are complete here. Starting again from the first shot puts the labels on top of
    // them; if no numbers are wanted, shot_ stays past the end and DrawMore returns false.
    if (shot_ > parms_.LastShot && (parms_.SPNumbers || parms_.RcvrNumbers)) {
        isLabelling_ = true;
        shot_ = parms_.FirstShot;
    }
}

bool StreamerShapePlotter::IsNearView(const PixelRect &rect) const {
    const PixelRect &view = geometry_.view;
    return rect.right > view.left - LabelReach && rect.left < view.right + LabelReach &&
           rect.bottom > view.top - LabelReach && rect.top < view.bottom + LabelReach;
}

// A page can't be abandoned half drawn, and millions of labels on top of each other would only make it endless.
bool StreamerShapePlotter::TakeSpot(PixelPoint corner) {
    // Offset by the grid's margin, so that positions left of or above the view still give an index
    // of zero or more. Label must check IsNearView first, since at() throws outside the grid.
    const auto spotOf = [](double inView) { return static_cast<std::size_t>((inView + 2 * LabelReach) / LabelSpot); };
    // With a vector of bool, auto holds a proxy for the element and not a copy, so the assignment
    // below marks the grid itself. A plain bool would lose the mark.
    auto isTaken = labelledSpots_.at(spotOf(corner.y - geometry_.view.top)).at(spotOf(corner.x - geometry_.view.left));
    const bool wasFree = !isTaken;
    isTaken = true;
    return wasFree;
}

// Tells whether the number was written, so that LabelReceivers circles just the receivers that got
// one. With halfLinesUp at 1 the text is centred on the point's height, 2 puts it a full line up,
// and 0 lets it hang below.
bool StreamerShapePlotter::Label(PlotterCanvas &canvas, PixelPoint at, int halfLinesUp, int number,
                                 App::Colour colour) {
    if (!IsNearView({at.x, at.y, at.x, at.y})) {
        return false;
    }
    const PixelPoint corner{at.x + 3, at.y - halfLinesUp * halfLine_};
    if (target_ == Target::Printer && !TakeSpot(corner)) {
        return false;
    }
    canvas.SetFontColour(colour);
    canvas.TextOut(corner.x, corner.y, std::to_string(number));
    return true;
}

void StreamerShapePlotter::DrawNodes(PlotterCanvas &canvas, const Data::Shot &shot) {
    // Serves both passes: markers while shapes are drawn, the shot's number afterwards. Tail buoys
    // pass false and so never get a label.
    const auto mark = [&](auto drawMarker, App::Coord2D plotted, App::Colour colour, bool hasLabel) {
        if (!isLabelling_) {
            canvas.SetPenColour(colour);
            drawMarker(canvas, ToPixel(plotted));
        } else if (hasLabel) {
            Label(canvas, ToPixel(plotted), 1, shot.sp, colour);
        }
    };
    for (const Data::Node &vessel : shot.vessels) {
        if (parms_.Selection.Vessels[vessel.slot]) {
            mark(DrawCircle, data_.PlotPosition(vessel.position), vesselColour_, parms_.SPNumbers);
        }
    }
    if (parms_.Source && shot.source) {
        mark(DrawCross, data_.PlotPosition(*shot.source), App::Colours::Red, parms_.SPNumbers);
    }
    for (const Data::Node &buoy : shot.tailbuoys) {
        if (parms_.Selection.Tailbuoys[buoy.slot]) {
            mark(DrawCircle, data_.PlotTailbuoy(shot, buoy), Yellow, false);
        }
    }
}

// False for a streamer that lies out of view.
bool StreamerShapePlotter::PlaceReceivers(const Data::Streamer &streamer) {
    const PixelPoint head = ToPixel(data_.PlotPosition(streamer.head));
    // Turns an offset in data units and scales it around the head's pixel. The y term is
    // subtracted because pixels count downwards.
    const auto pixelOf = [head, turn = data_.GetOffsetTurn(), xScale = geometry_.xScale,
                          yScale = geometry_.yScale](double x, double y) {
        const App::Coord2D turned = turn(x, y);
        return PixelPoint{head.x + turned.x * xScale, head.y - turned.y * yScale};
    };
    const App::BoundingBox &box = streamer.bounds;
    Bounds reach;
    // The rectangle holds offsets here, not pixels. The box around its four turned corners
    // encloses all receivers, so this test may keep a streamer that is just out of view but
    // doesn't drop a visible one, and it spares the work on each receiver.
    for (const PixelPoint corner : CornersOf({box.xMin, box.yMin, box.xMax, box.yMax})) {
        const PixelPoint pixel = pixelOf(corner.x, corner.y);
        reach.Add(pixel.x, pixel.y);
    }
    if (!IsNearView({reach.box.xMin, reach.box.yMin, reach.box.xMax, reach.box.yMax})) {
        return false;
    }
    pixels_.resize(streamer.offsets.size());
    std::ranges::transform(streamer.offsets, pixels_.begin(),
                           [&pixelOf](Data::Offset offset) { return pixelOf(offset.x, offset.y); });
    return true;
}

void StreamerShapePlotter::DrawStreamer(PlotterCanvas &canvas, const Data::Shot &shot, const Data::Streamer &streamer) {
    if (!PlaceReceivers(streamer)) {
        return;
    }
    // The colours repeat by slot, so slot 3 looks like slot 0 again.
    canvas.SetPenColour(StreamerColours[streamer.slot % std::size(StreamerColours)]);
    const std::vector<int> &numbers = *streamer.receiverNumbers;
    if (isLabelling_) {
        if (parms_.SPNumbers) {
            // When both kinds of number are shown, the shot's number goes a line above the first
            // receiver and the receiver's number below it, so that they don't cover each other.
            Label(canvas, pixels_.front(), parms_.RcvrNumbers ? 2 : 1, shot.sp, vesselColour_);
        }
        if (parms_.RcvrNumbers) {
            LabelReceivers(canvas, numbers);
        }
        return;
    }
    // Receivers are joined only where their numbers differ by the smallest step in the data; any
    // other difference breaks the line.
    const auto isGap = [step = data_.MinReceiverStep](int a, int b) { return std::abs(b - a) != step; };
    for (auto first = numbers.begin(); first != numbers.end();) {
        const auto gap = std::adjacent_find(first, numbers.end(), isGap);
        // adjacent_find stops at the first of the two receivers around a gap, which still belongs
        // to this run. With step 1, the numbers 1, 2, 3, 7, 8 give the runs 1 to 3 and 7 to 8.
        const auto end = gap == numbers.end() ? gap : gap + 1;
        DrawRun(canvas, std::span(pixels_).subspan(first - numbers.begin(), end - first));
        first = end;
    }
}

// Stretches that nobody could tell from a straight line become one: a whole line has millions of receivers.
void StreamerShapePlotter::DrawRun(PlotterCanvas &canvas, std::span<const PixelPoint> points) {
    constexpr std::size_t StretchSteps = 24;
    const double tolerance = target_ == Target::Screen ? 0.3 : 0.15;
    corners_.assign(1, points.front());
    // Neighbouring stretches share a point, so the line has no breaks. A straight run of 50 points
    // keeps the points 0, 24, 48 and 49.
    for (std::size_t first = 0; first + 1 < points.size(); first += StretchSteps) {
        const auto stretch = points.subspan(first, std::min(StretchSteps + 1, points.size() - first));
        // The first point of the stretch is already in corners_, as the start of the run or the
        // end of the previous stretch. A straight stretch adds its last point, another one all but
        // its first.
        corners_.insert(corners_.end(), IsStraight(stretch, tolerance) ? stretch.end() - 1 : stretch.begin() + 1,
                        stretch.end());
    }
    canvas.Polyline(corners_);
}

void StreamerShapePlotter::LabelReceivers(PlotterCanvas &canvas, const std::vector<int> &numbers) {
    const App::Colour colour = target_ == Target::Screen ? Lime : Green;
    const auto jumpsAfter = [&](int i) { return std::abs(numbers[i + 1] - numbers[i]) > data_.MinReceiverStep; };
    for (int i = 0; i + 1 < std::ssize(numbers); ++i) {
        const bool isDue = parms_.RcvrInterval > 0 && (i + 1) % parms_.RcvrInterval == 0;
        // The test for i == 0 must come first, as it keeps jumpsAfter(i - 1) from reading before
        // the list. Both sides of a jump are labelled: in 1, 2, 3, 7, 8 these are 3 and 7.
        if ((i == 0 || isDue || jumpsAfter(i) || jumpsAfter(i - 1)) &&
            Label(canvas, pixels_[i], parms_.SPNumbers ? 0 : 1, numbers[i], colour)) {
            DrawCircle(canvas, pixels_[i]);
        }
    }
}

void DrawStreamerShapePage(PlotterCanvas &canvas, const PixelRect &page, const Data &data,
                           const StreamerShapePlotParms &parms, const App::BoundingBox &extent, bool trueScale,
                           const DrawAsImage &drawAsImage) {
    canvas.SetPenColour(App::Colours::Black);
    canvas.SetFontColour(App::Colours::Black);
    canvas.SetBrushStyle(BrushStyle::Clear);
    canvas.SetFontSize(14);
    const double margin = std::trunc(page.Height() / 20);
    PixelRect band = Inflated(page, -margin);
    PixelRect frame = band;
    // The header is one and a half lines high at the font size set above, and the frame starts
    // where it ends.
    frame.top = band.bottom = band.top + std::trunc(canvas.TextHeight("X") * 1.5);
    const PictureGeometry geometry(extent, frame, Inflated(frame, -margin), trueScale);

    DrawHeader(canvas, band, "Streamer Shape: " + parms.FileName,
               "Strmr rotate: " + std::to_string(parms.Rotation) + "° " + AspectText(geometry));
    // DrawHeader leaves the canvas at the title's size, so the footer sets its own.
    canvas.SetFontSize(8);
    canvas.TextOut(frame.left, frame.bottom + 1, App::MakerNameAndWebSite);

    canvas.SetClipRect(frame.left, frame.top, frame.right, frame.bottom);
    StreamerShapePlotter plotter(data, parms, geometry, StreamerShapePlotter::Target::Printer);
    // Without a callback everything is drawn as paths. 100 shots with 8 streamers of 400 receivers
    // make 320,000, which is enough for an image.
    if (drawAsImage && CountReceivers(data, parms) > MostReceiversAsPaths) {
        drawAsImage(Inflated(frame, -1), [&plotter](PlotterCanvas &image) {
            // IsLabelling is asked before each piece, or the first labels would end up in the
            // image. The plotter keeps its place, so the loop below goes on with the labels, or
            // ends at once if there are none.
            while (!plotter.IsLabelling() && plotter.DrawMore(image)) {
            }
        });
    }
    while (plotter.DrawMore(canvas)) {
    }
    // The frame is drawn last and without clipping, so that it lies over shapes which run up to
    // its edge.
    canvas.ClearClipRect();
    canvas.SetPenColour(App::Colours::Black);
    canvas.Rectangle(frame);
}

} // namespace Gui
