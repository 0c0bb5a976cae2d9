/*
 * Draws one frame of a replay on a canvas, for the screen or for paper, and finds the points under
 * a pixel. DrawReplay builds a plotter for a single picture, whose Draw works from the background
 * upwards: overlays, grid, title, survey line, labels and finally the nodes. Grid coordinates
 * become pixels in PixelOf, for the drawing as well as for FindPointsAt, so a hit is tested
 * against the very pixel a node was drawn at. Pen, brush and font belong to the canvas and carry
 * over from one step to the next.
 */
#include "qc/replay/replay_plotter.h"

#include "foundation/math/math_utils.h"
#include "foundation/text/number_text.h"
#include "graphics/canvas_geometry.h"
#include "graphics/graphics_file.h"

#include <algorithm>
#include <cmath>

namespace Domain {

using Gui::PixelPoint;

namespace {

constexpr App::Colour Grey = 0x808080;
// Indexed by file, like the colours of the ellipses below and the `files` option.
constexpr App::Colour FileColours[] = {0x00FF00, 0x0000FF};
constexpr App::Colour EllipseColours[] = {0x00A5FF, 0x800080};

PixelPoint PixelOf(const ReplayData &data, const Gui::PictureGeometry &geometry, App::Coord2D grid) {
    // First the turn into the display frame, then the scale. Whole pixels let neighbouring
    // receivers that fall together be recognised by comparison.
    const auto [x, y] = data.ToDisplay(grid);
    const PixelPoint pixel = geometry.ToPixel(x, y);
    return {Gui::NearestPixel(pixel.x), Gui::NearestPixel(pixel.y)};
}

struct GridLine {
    double value;
    bool hasLabel;
};

/// The first of 1, 2, 5, 10, 20 ... times the spacing that takes so many pixels.
double Coarsened(double spacing, double scale, double pixels) {
    // Never below 1, so lines don't get closer than asked for. With a spacing of 100 at 0.01
    // pixels to the unit, one step takes 1 pixel; to reach 12 the factor is 12, the decade 10, and
    // the next allowed multiple 20. The result is 2000, or 20 pixels.
    const double factor = std::max(pixels / (spacing * scale), 1.0);
    const double decade = std::pow(10, std::floor(std::log10(factor)));
    return spacing * decade * (factor <= decade ? 1 : factor <= 2 * decade ? 2 : factor <= 5 * decade ? 5 : 10);
}

/// From one edge of the view to the other. Where lines would hide the picture, or labels each other, only every n-th
/// is there: the same ones while the view moves.
std::vector<GridLine> GridLines(double low, double high, double wantedSpacing, double scale, double labelSize) {
    std::vector<GridLine> lines;
    // Smaller spacings, zero among them, give no grid.
    if (wantedSpacing >= 5) {
        const double spacing = Coarsened(wantedSpacing, scale, 12);
        const double labelSpacing = Coarsened(spacing, scale, labelSize);
        const double first = std::ceil(low / spacing);
        // The limit ends the loop even for a view whose size has got out of hand.
        for (int line = 0; line < 10000 && (first + line) * spacing <= high; ++line) {
            const double value = (first + line) * spacing;
            lines.push_back({value, std::fmod(value, labelSpacing) == 0});
        }
    }
    return lines;
}

// Lives for one picture. It holds references to the data, canvas and geometry, so these must
// outlast it.
class ReplayPlotter {
  public:
    ReplayPlotter(const ReplayData &data, Gui::PlotterCanvas &canvas, const Gui::PictureGeometry &geometry,
                  ReplayMedium medium)
        : data_(data), options_(data.Options), canvas_(canvas), geometry_(geometry), view_(geometry.view),
          onPaper_(medium == ReplayMedium::Paper), ink_(onPaper_ ? App::Colours::Black : App::Colours::White) {
        // Worked out once here, as each receiver with a depth looks up its colour.
        for (int band = 0; band < ReplayOptions::DepthBands; ++band) {
            depthColours_[band] = options_.GetDepthColour(band);
        }
    }

    void Draw(const ReplayOverlays &overlays) {
        canvas_.SetFontColour(ink_);
        // Overlays and grid lines are placed by the edges of the view alone, which holds only
        // while the display frame is the grid itself.
        if (!data_.IsTurned()) {
            DrawOverlays(overlays);
        }
        // Set after the overlays, which draw on the same canvas. On the screen text gets a black
        // ground; on paper it gets none.
        canvas_.SetBrushColour(App::Colours::Black);
        canvas_.SetBrushStyle(onPaper_ ? Gui::BrushStyle::Clear : Gui::BrushStyle::Solid);
        if (options_.grid && !data_.IsTurned()) {
            DrawGrid();
        }
        DrawTitle();
        if (options_.surveyLine) {
            DrawSurveyLine();
        }
        // Labels stand on black: drawn later, they would hide the neighbouring nodes.
        for (std::size_t file = 0; file < options_.files.size(); ++file) {
            if (options_.files[file] && options_.labels) {
                DrawLabels(data_.GetFrame().points[file]);
            }
        }
        for (std::size_t file = 0; file < options_.files.size(); ++file) {
            if (options_.files[file]) {
                DrawFilePoints(data_.GetFrame().points[file], FileColours[file], EllipseColours[file]);
            }
        }
    }

  private:
    PixelPoint ToPixel(App::Coord2D grid) const { return PixelOf(data_, geometry_, grid); }

    // The reach lets a node just outside the view still be drawn when its label or outline extends
    // into it.
    bool IsNearView(PixelPoint at, double reach) const {
        return at.x > view_.left - reach && at.x < view_.right + reach && at.y > view_.top - reach &&
               at.y < view_.bottom + reach;
    }

    void DrawTitle() {
        const std::string title = std::string(App::MakerFullName) + " - Tarvomi   ";
        // Keeps the italics and the grey away from the labels that follow.
        canvas_.SaveState();
        canvas_.SetFontItalic(true);
        canvas_.SetFontColour(onPaper_ ? ink_ : Grey);
        canvas_.TextOut(view_.right - canvas_.TextWidth(title) + canvas_.TextWidth("X") / 2, view_.top, title);
        canvas_.RestoreState();
    }

    void DrawOverlays(const ReplayOverlays &overlays) {
        // Taken from the whole view and not from the plot area, so that overlays and grid run
        // through the margins too.
        const App::BoundingBox seen = geometry_.ToWorld(view_);
        for (const auto &overlay : overlays) {
            overlay->Draw(canvas_, {seen.xMin, seen.yMin, geometry_.xScale, geometry_.yScale, view_.left, view_.top,
                                    view_.Width(), view_.Height(), options_.labels});
        }
        // Whatever font colour an overlay has used must not carry over to the labels.
        canvas_.SetFontColour(ink_);
    }

    void DrawGrid() {
        const App::BoundingBox seen = geometry_.ToWorld(view_);
        const double height = canvas_.TextHeight("X");
        const double width = canvas_.TextWidth("00000000");
        // Labels of eastings stand side by side and need the width of eight digits; those of
        // northings stand above each other and need only the height of a line.
        const auto eastings = GridLines(seen.xMin, seen.xMax, options_.gridE, geometry_.xScale, width);
        const auto northings = GridLines(seen.yMin, seen.yMax, options_.gridN, geometry_.yScale, height);
        // Without a turn x depends on the easting alone and y on the northing alone, so the other
        // coordinate may be 0.
        const auto x = [this](double easting) { return std::floor(geometry_.ToPixel(easting, 0).x); };
        const auto y = [this](double northing) { return std::floor(geometry_.ToPixel(0, northing).y); };
        canvas_.SetPenColour(Grey);
        canvas_.SetPenStyle(Gui::PenStyle::Dot);
        for (const GridLine &line : eastings) {
            Line({x(line.value), view_.top}, {x(line.value), view_.bottom});
        }
        for (const GridLine &line : northings) {
            Line({view_.left, y(line.value)}, {view_.right, y(line.value)});
        }
        canvas_.SetPenStyle(Gui::PenStyle::Solid);

        // A number that is cut off, or half covered, would read as another.
        const double bottomRow = view_.bottom - height;
        for (const auto &[easting, hasLabel] : eastings) {
            const std::string label = hasLabel ? Utils::FormatFixed(easting, 0) : "";
            if (hasLabel && x(easting) + 2 + canvas_.TextWidth(label) <= view_.right) {
                canvas_.TextOut(x(easting) + 2, bottomRow, label);
            }
        }
        for (const auto &[northing, hasLabel] : northings) {
            if (hasLabel && y(northing) <= bottomRow && y(northing) - height >= view_.top) {
                canvas_.TextOut(view_.left, y(northing) - height, Utils::FormatFixed(northing, 0));
            }
        }
    }

    void DrawSurveyLine() {
        std::vector<PixelPoint> line;
        // All points go in, those outside the view too: a segment can cross it with both ends
        // outside, and the loop below relies on equal indices.
        for (const P1Waypoint &waypoint : data_.GetWaypoints()) {
            line.push_back(ToPixel({waypoint.easting, waypoint.northing}));
        }
        canvas_.SetPenColour(ink_);
        canvas_.SetPenStyle(Gui::PenStyle::Dot);
        canvas_.Polyline(line);
        canvas_.SetPenStyle(Gui::PenStyle::Solid);
        int count = 0;
        for (std::size_t i = 0; i < line.size(); ++i) {
            const P1Waypoint &waypoint = data_.GetWaypoints()[i];
            // Counted before the test for the view, so that a waypoint keeps its number while
            // others move out of sight. Without a number of its own, the third given waypoint is
            // called 3, however many points lie in between.
            count += waypoint.flag ? 1 : 0;
            if (waypoint.flag && IsNearView(line[i], LabelReach)) {
                DrawCircle(line[i], 3);
                if (options_.labels) {
                    LabelBeside(line[i], std::to_string(waypoint.number != 0 ? waypoint.number : count));
                }
            }
        }
    }

    /// Without the option for receivers, only those at the ends of a run of segments have a circle and a label.
    bool IsMarked(const std::vector<ReplayPoint> &points, std::size_t i) const {
        // If the second and third of four receivers join their predecessor, the second alone goes
        // unmarked: the first and fourth start a run, and the third is followed by one that
        // doesn't join. The test for the last index must stand before the look at the next point.
        return options_.receivers || !points[i].joinsPrevious || i + 1 == points.size() || !points[i + 1].joinsPrevious;
    }

    void DrawLabels(const std::vector<ReplayPoint> &points) {
        for (std::size_t i = 0; i < points.size(); ++i) {
            const PixelPoint at = ToPixel(points[i].grid);
            if (!options_.Shows(points[i].nodeType) || !IsMarked(points, i) || !IsNearView(at, LabelReach)) {
                continue;
            }
            const std::string label = options_.PointLabel(points[i], false);
            // Receivers lie in rows, so their labels are centred above them; other nodes have
            // theirs to the right.
            if (points[i].IsReceiver()) {
                canvas_.TextOut(at.x - canvas_.TextWidth(label) / 2, at.y - canvas_.TextHeight(label) - 2, label);
            } else {
                LabelBeside(at, label);
            }
        }
    }

    void DrawFilePoints(const std::vector<ReplayPoint> &points, App::Colour colour, App::Colour ellipseColour) {
        // The pixel of the receiver last shown, where the next segment starts. Nodes of other
        // kinds leave it alone.
        PixelPoint previous;
        for (std::size_t i = 0; i < points.size(); ++i) {
            const ReplayPoint &point = points[i];
            if (!options_.Shows(point.nodeType)) {
                continue;
            }
            const PixelPoint at = ToPixel(point.grid);
            // A receiver without a depth keeps the colour of its file.
            const bool hasDepthColour = options_.plotStreamerDepths && point.IsReceiver() && point.depth != NoValue;
            canvas_.SetPenColour(hasDepthColour ? depthColours_[options_.FindDepthBand(point.depth)] : colour);
            if (point.IsReceiver()) {
                // Segments aren't tested against the view, because one may cross it with both ends
                // outside. Where receivers share a pixel there is nothing to draw.
                if (options_.streamers && point.joinsPrevious && at != previous) {
                    Line(previous, at);
                }
                if (IsMarked(points, i) && IsNearView(at, LabelReach)) {
                    DrawCircle(at, 2);
                }
                // Also for receivers without a circle, or the next segment would start too far
                // back.
                previous = at;
            } else {
                DrawSymbol(point, at);
            }
            if (options_.errorEllipses) {
                canvas_.SetPenColour(ellipseColour);
                DrawErrorEllipse(point.ellipse, at);
            }
        }
    }

    void DrawSymbol(const ReplayPoint &point, PixelPoint at) {
        switch (point.nodeType) {
        case NodeType::Vessel:
            // The hull is to scale until half the beam falls below 5 pixels. At 0.1 pixels to the
            // metre the 20 m would be 2, so 5 is used and the vessel stays recognisable.
            return DrawVesselGlyph(at, data_.GetDrawingHeading(point),
                                   std::max(5.0, VesselHalfBeam * geometry_.xScale));
        case NodeType::Float:
        case NodeType::Tailbuoy:
            // Half the beam is one world unit, but at least 3 pixels.
            return DrawVesselGlyph(at, data_.GetDrawingHeading(point), std::max(3.0, geometry_.xScale));
        case NodeType::Echo:
            return DrawCircle(at, 5);
        case NodeType::Source:
            return DrawCross(at, 3);
        case NodeType::FiringSource:
            return DrawPlus(at, 5);
        case NodeType::CMP:
            DrawCircle(at, 4);
            return DrawCross(at, 2);
        default:
            return DrawCircle(at, 2);
        }
    }

    void DrawErrorEllipse(const ErrorEllipse &ellipse, PixelPoint at) {
        const double a = ellipse.semiMajorAxis * geometry_.xScale;
        const double b = ellipse.semiMinorAxis * geometry_.xScale;
        // A point without an ellipse has no semi-major axis and is passed over. The larger axis
        // serves as the reach, so an ellipse that extends into the view is drawn though its centre
        // is outside.
        if (a > 0 && IsNearView(at, std::max(a, b))) {
            // The azimuth counts from grid north in degrees; the rotation brings it into the
            // display frame.
            canvas_.DrawRotatedEllipse(at.x, at.y, a, b, ellipse.azimuth * App::DegToRad + data_.GetRotationAngle());
        }
    }

    /// The size is half the beam.
    void DrawVesselGlyph(PixelPoint at, double heading, double size) {
        // Whole pixels keep the outline symmetrical. For a size of 5 the shoulder is 3, the sides
        // run from 15 ahead to 7 behind, and the bow is 20 ahead.
        const double f = std::floor(size);
        const double shoulder = std::floor(2 * f / 3);
        const double side = std::floor(3 * f / 2);
        // Across and ahead, before the turn, with the first corner repeated to close the outline.
        // Bow and beam agree with VesselCorners, by which ReplayData fits the view: a change of
        // shape here has to be made there too.
        PixelPoint hull[] = {{0, 4 * f},  {shoulder, 3 * f}, {f, side},          {f, -side},
                             {-f, -side}, {-f, side},        {-shoulder, 3 * f}, {0, 4 * f}};
        for (PixelPoint &corner : hull) {
            double across = 0;
            double along = 0;
            Utils::RotateXY(heading, corner.x, corner.y, across, along);
            // Ahead is up in the hull's own coordinates, while pixel rows count downwards.
            corner = {at.x + across, at.y - along};
        }
        canvas_.Polyline(hull);
        DrawCircle(at, 2);
    }

    void DrawCircle(PixelPoint at, double radius) {
        canvas_.Ellipse(at.x - radius, at.y - radius, at.x + radius, at.y + radius);
    }

    void DrawCross(PixelPoint at, double e) {
        Line({at.x - e, at.y - e}, {at.x + e + 1, at.y + e + 1});
        Line({at.x - e, at.y + e}, {at.x + e + 1, at.y - e - 1});
    }

    void DrawPlus(PixelPoint at, double e) {
        Line({at.x - e, at.y}, {at.x + e + 1, at.y});
        Line({at.x, at.y + e}, {at.x, at.y - e - 1});
    }

    void Line(PixelPoint from, PixelPoint to) {
        canvas_.MoveTo(from.x, from.y);
        canvas_.LineTo(to.x, to.y);
    }

    void LabelBeside(PixelPoint at, const std::string &label) { canvas_.TextOut(at.x + 5, at.y - 3, label); }

    // In pixels beyond the edge of the view, for labels and for the small circles that go with
    // them.
    static constexpr double LabelReach = 60;

    const ReplayData &data_;
    // Refers into data_, so it shows the options as they are while drawing.
    const ReplayOptions &options_;
    Gui::PlotterCanvas &canvas_;
    const Gui::PictureGeometry &geometry_;
    const Gui::PixelRect view_;
    const bool onPaper_;
    const App::Colour ink_;
    App::Colour depthColours_[ReplayOptions::DepthBands];
};

} // namespace

void DrawReplay(const ReplayData &data, const ReplayOverlays &overlays, Gui::PlotterCanvas &canvas,
                const Gui::PictureGeometry &geometry, ReplayMedium medium) {
    ReplayPlotter(data, canvas, geometry, medium).Draw(overlays);
}

std::vector<std::string> FindPointsAt(const ReplayData &data, const Gui::PictureGeometry &geometry, PixelPoint pixel) {
    std::vector<std::string> hints;
    for (std::size_t file = 0; file < data.Options.files.size(); ++file) {
        for (const ReplayPoint &point : data.GetFrame().points[file]) {
            const PixelPoint at = PixelOf(data, geometry, point.grid);
            // The node may be up to 3 whole pixels away on either axis: one at 100 is found from
            // 97 to 103. Receivers count even where they have no circle of their own, and several
            // nodes at one place give a hint each.
            if (std::abs(at.x - pixel.x) < 4 && std::abs(at.y - pixel.y) < 4 && data.Options.files[file] &&
                data.Options.Shows(point.nodeType)) {
                hints.push_back(data.Options.PointLabel(point, true));
            }
        }
    }
    return hints;
}

} // namespace Domain
