/*
 * Loads a DXF drawing or a shapefile and paints it on a canvas. A shapefile is read, passed to the
 * caller's `prepare`, converted to the map's coordinates point by point, and then broken up by
 * `ShapesChanged` into rings and lines with their bounding boxes. `Draw` uses these boxes to skip
 * what is out of view, so `ShapesChanged` has to run again after any change to the reader's
 * polygons or polylines. A drawing takes a shorter path: its coordinates stay as they are, and
 * `Draw` goes straight through the reader's entities.
 */
#include "graphics/graphics_file.h"

#include "foundation/files/paths.h"
#include "foundation/math/geometry.h"
#include "foundation/text/string_utils.h"
#include "graphics/bounds.h"
#include "graphics/canvas_geometry.h"

#include <algorithm>
#include <cmath>

namespace App {

using Gui::PixelPoint;
using Shapefiles::shPoint_struct;
using Shapefiles::shShape_struct;

namespace {

BoundingBox BoxOf(std::span<const shPoint_struct> points) {
    Bounds bounds;
    for (const shPoint_struct &point : points) {
        bounds.Add(point.x, point.y);
    }
    return bounds.box;
}

/// Draws figures that are given in the world's coordinates, with the pen and brush that the canvas has.
class Painter {
  public:
    // Keeps references to both, so the painter must not outlive the canvas or the view.
    Painter(Gui::PlotterCanvas &canvas, const GraphicsView &view) : canvas_(canvas), view_(view) {}

    /// Within a margin of pixels.
    bool Shows(const BoundingBox &box, double margin = MarkerRadius + 1) const {
        // Normalised because the box of a line is built from its ends in whatever order they come.
        // With a margin of 3 and a plot that starts at 0, a box whose right edge is at -2 still
        // counts as shown.
        const Gui::PixelRect rect = Gui::Normalised(ToPixels(box));
        return rect.right >= view_.offsetX - margin && rect.left <= view_.offsetX + view_.plotWidth + margin &&
               rect.bottom >= view_.offsetY - margin && rect.top <= view_.offsetY + view_.plotHeight + margin;
    }

    void Marker(double x, double y) {
        if (Shows({x, x, y, y})) {
            const PixelPoint at = ToPixel(x, y);
            canvas_.SetBrushStyle(Gui::BrushStyle::Solid);
            canvas_.Ellipse(at.x - MarkerRadius, at.y - MarkerRadius, at.x + MarkerRadius, at.y + MarkerRadius);
            // Back to the hollow style that `Draw` sets before the markers; otherwise the circles
            // of a drawing would come out filled.
            canvas_.SetBrushStyle(Gui::BrushStyle::Clear);
        }
    }

    void Value(const shPoint_struct &point) {
        if (point.HasMeasure() && Shows({point.x, point.x, point.y, point.y})) {
            const PixelPoint at = ToPixel(point.x, point.y);
            // Pixel rows count downwards, so the text goes right and up: at a label scale of 2 it
            // starts 10 to the right and 6 above the point.
            canvas_.TextOut(at.x + 5 * view_.labelScale, at.y - 3 * view_.labelScale, Utils::FormatGeneral(point.m));
        }
    }

    /// Without the points that fall on the pixel before; valid until the next call.
    std::span<const PixelPoint> Pixels(std::span<const shPoint_struct> points) {
        constexpr double Fine = Gui::PaperColumnsPerPixel; // the canvas may be paper
        pixels_.clear();
        for (const shPoint_struct &point : points) {
            const PixelPoint at = ToPixel(point.x, point.y);
            // The comparison is with the last point kept, not the last one seen, so many tiny
            // steps still add up to a new point. The final point is kept in any case, so that a
            // line ends where it should. The negations keep a point whose distance is not a
            // number.
            if (pixels_.empty() || &point == &points.back() || !(std::abs(at.x - pixels_.back().x) * Fine < 1) ||
                !(std::abs(at.y - pixels_.back().y) * Fine < 1)) {
                pixels_.push_back(at);
            }
        }
        return pixels_;
    }

    void Drawing(const DXFFileReader &drawing) {
        for (const dxfpoint_struct &point : drawing.points) {
            Marker(point.x, point.y);
        }
        for (const dxfline_struct &line : drawing.lines) {
            if (Shows({line.x1, line.x2, line.y1, line.y2})) {
                const PixelPoint from = ToPixel(line.x1, line.y1);
                const PixelPoint to = ToPixel(line.x2, line.y2);
                canvas_.MoveTo(from.x, from.y);
                canvas_.LineTo(to.x, to.y);
            }
        }
        for (const dxfcircle_struct &circle : drawing.circles) {
            if (const BoundingBox box = Around(circle); Shows(box)) {
                const Gui::PixelRect rect = ToPixels(box);
                canvas_.Ellipse(rect.left, rect.top, rect.right, rect.bottom);
            }
        }
        for (const dxfarc_struct &arc : drawing.arcs) {
            Arc(arc);
        }
        // `Text` sets a font size of its own for each entity. The size from before is put back so
        // that later labels on the canvas don't inherit it.
        const double fontSize = canvas_.GetDrawingState().fontSize;
        for (const dxftext_struct &text : drawing.texts) {
            Text(text);
        }
        canvas_.SetFontSize(fontSize);
    }

  private:
    static constexpr double MarkerRadius = 2;

    static BoundingBox Around(const dxfcircle_struct &circle) {
        return {circle.x - circle.radius, circle.x + circle.radius, circle.y - circle.radius, circle.y + circle.radius};
    }

    PixelPoint ToPixel(double x, double y) const {
        // The y axis is flipped: `minY` falls on the bottom edge of the plot. With `minX` 1000, a
        // scale of 0.5 and an offset of 20, x 1100 lands on column 70; with `minY` 0, a plot
        // height of 400 and no offset, y 100 lands on row 350.
        return {(x - view_.minX) * view_.scaleX + view_.offsetX,
                (view_.minY - y) * view_.scaleY + view_.offsetY + view_.plotHeight};
    }

    Gui::PixelRect ToPixels(const BoundingBox &box) const {
        // The top of the box is its largest y, since rows run against the y axis.
        const PixelPoint topLeft = ToPixel(box.xMin, box.yMax);
        const PixelPoint bottomRight = ToPixel(box.xMax, box.yMin);
        return {topLeft.x, topLeft.y, bottomRight.x, bottomRight.y};
    }

    void Arc(const dxfarc_struct &arc) {
        const BoundingBox box = Around({arc.x, arc.y, arc.radius});
        if (!Shows(box)) {
            return;
        }
        // Bearings run clockwise from the y axis, so the sine belongs to x and the cosine to y: a
        // quarter turn points to the right of the centre.
        const auto towards = [&](double bearing) {
            return ToPixel(arc.x + arc.radius * std::sin(bearing), arc.y + arc.radius * std::cos(bearing));
        };
        const Gui::PixelRect rect = ToPixels(box);
        const PixelPoint start = towards(arc.startAngle);
        // From 0 to 360 degrees is the whole circle, which rounding could make an arc without length.
        const bool whole = std::abs(std::remainder(arc.endAngle - arc.startAngle, 2 * Pi)) < 1e-12;
        // Two equal angles also count as the whole circle, since their difference is 0 too.
        const PixelPoint end = whole ? start : towards(arc.endAngle);
        canvas_.Arc(rect.left, rect.top, rect.right, rect.bottom, start.x, start.y, end.x, end.y);
    }

    void Text(const dxftext_struct &text) {
        // Rounded up, so that small text still gets a size of 1. The check below then drops
        // heights of 0 or less, sizes that are not numbers, and text more than twice as high as
        // the plot.
        const double size = std::ceil(text.height * view_.scaleY);
        // Only text that is left-aligned on its baseline hangs on the insertion point. Any other
        // justification uses the alignment point, which therefore has to be filled in.
        const bool atInsertionPoint = text.hJustification == 0 && text.vJustification == 0;
        const double x = atInsertionPoint ? text.x : text.alignX;
        const double y = atInsertionPoint ? text.y : text.alignY;
        // A generous bound that allows two text heights for each character and one character more,
        // so nothing has to be measured for text far outside. Four characters of size 10 give a
        // margin of 100 pixels.
        const double farthestReach = 2 * size * static_cast<double>(text.text.size() + 1);
        if (!(size >= 1 && size <= 2 * view_.plotHeight) || !Shows({x, x, y, y}, farthestReach)) {
            return;
        }
        // Has to come before `TextHeight` and `TextWidth`, which measure with the current font.
        canvas_.SetFontSize(size);
        const int vertical = text.vJustification;
        const int horizontal = text.hJustification;
        // `up` and `back` are the distances from the anchor to the text's upper left corner,
        // before rotation. Baseline and bottom are treated alike, with the full height; top needs
        // none.
        const double up = canvas_.TextHeight(text.text) * (vertical == 0 || vertical == 1 ? 1
                                                           : vertical == 2                ? 0.5
                                                                                          : 0);
        const double back = canvas_.TextWidth(text.text) * (horizontal == 1 ? 0.5 : horizontal == 2 ? 1 : 0);
        const double sine = std::sin(-text.rotation * DegToRad);
        const double cosine = std::cos(text.rotation * DegToRad);
        const PixelPoint at = ToPixel(x, y);
        // Turns that offset along with the text. Without rotation the corner is `back` to the left
        // and `up` above the anchor. At 90 degrees counter-clockwise the sine is -1 and the cosine
        // 0, so it is `up` to the left and `back` below. The angle changes sign because the
        // drawing counts it counter-clockwise.
        canvas_.TextOutRotated(at.x + up * sine - back * cosine, at.y - up * cosine - back * sine, text.text,
                               -text.rotation);
    }

    Gui::PlotterCanvas &canvas_;
    const GraphicsView &view_;
    std::vector<PixelPoint> pixels_;
};

} // namespace

// Takes over the converter. It may be null, but then a shapefile's points stay unconverted and
// `Load` reports that.
GraphicsFile::GraphicsFile(std::string fileName, Colour colour, Colour secondColour, bool plot,
                           const BoundingBox &limits, std::unique_ptr<GraphicsFileCoordConverter> converter)
    : Attributes(std::move(fileName), plot, colour, secondColour), limits_(limits), converter_(std::move(converter)) {}

bool GraphicsFile::Load(const std::function<void(Shapefiles::ShapeFileReader &)> &prepare) {
    Clear();
    if (Attributes.type == GraphicsFileType::Csv) {
        AddError("CSV files are not drawn");
    }
    // `prepare` is called for shapefiles only. A type that is neither of the two gives false.
    return Attributes.IsDXF() ? LoadDrawing() : Attributes.IsShapefile() && LoadShapefile(prepare);
}

bool GraphicsFile::LoadDrawing() {
    DXFReader = {};
    if (!DXFReader.ReadFile(Attributes.fileName)) {
        AddError("unable to read DXF file: " + Attributes.fileName);
        return false;
    }
    const std::string text = DXFReader.GetNoShapesText(Attributes.fileName);
    // A drawing without shapes, or with kinds of entities that were passed over, leaves a message
    // but still counts as loaded. The text about missing shapes takes precedence over the one
    // about kinds.
    if (!text.empty() || !DXFReader.kindsPassedOver.empty()) {
        AddError(text.empty() ? DXFReader.GetPassedOverText() : text);
    }
    return true;
}

bool GraphicsFile::LoadShapefile(const std::function<void(Shapefiles::ShapeFileReader &)> &prepare) {
    ShapeReader = std::make_unique<Shapefiles::ShapeFileReader>(Attributes.fileName, limits_);
    // A failed read doesn't end the method: whatever shapes the reader has are still converted and
    // prepared for drawing, and the failure is reported further down and in the result.
    const bool read = ShapeReader->Read();
    AppendErrors(ShapeReader->GetErrors());
    // Runs before the conversion, so the callback sees the coordinates as the file has them.
    if (prepare) {
        prepare(*ShapeReader);
    }
    if (SetUpConverter()) {
        ConvertCoordinates();
    } else {
        AddError("Shapefile coordinates have not been converted");
        AppendWarnings(ShapeReader->GetWarnings());
    }
    if (!read) {
        AddError("Unable to read Shapefile: " + Attributes.fileName);
        // For "roads.shp" this looks for "roads.shx", and the hint appears only when the main file
        // exists and the index doesn't.
        const std::string index = Utils::ChangeFileExt(Attributes.fileName, "shx");
        if (Utils::FileExists(Attributes.fileName) && !Utils::FileExists(index)) {
            AddError("It needs " + Utils::ExtractFileName(index) + " beside it");
        }
    }
    // Comes after the conversion because the boxes are computed from the points as they are now.
    ShapesChanged();
    return read;
}

bool GraphicsFile::SetUpConverter() {
    if (!converter_) {
        return false;
    }
    // `Describe` has to come first, since `Setup` works from the description that the converter
    // holds.
    converter_->Describe(*ShapeReader);
    converter_->Setup();
    // A text doesn't imply failure: with an unknown datum shift the converter can be ready all the
    // same. The message is passed on and `Ready` alone decides.
    if (!converter_->ErrorText.empty()) {
        AddError(converter_->ErrorText);
    }
    return converter_->Ready;
}

void GraphicsFile::ConvertCoordinates() {
    int failures = 0;
    std::string firstFailure;
    const auto convert = [this](shPoint_struct &point) { return converter_->Convert(point.x, point.y); };
    const auto convertShapes = [&](std::vector<shShape_struct> &shapes, const std::string &name) {
        for (std::size_t index = 0; index < shapes.size(); ++index) {
            std::vector<shPoint_struct> &points = shapes[index].points;
            // The search does the converting: each point it tests is changed in place, and it
            // stops at the first that fails. The shape is then half converted.
            const auto failed = std::ranges::find_if_not(points, convert);
            if (failed == points.end()) {
                continue;
            }
            if (failures++ == 0) {
                firstFailure = name + std::to_string(index) + " point " + std::to_string(failed - points.begin());
            }
            // Emptied, not erased, so that the other shapes keep their indices. Without parts it
            // adds nothing to the rings and lines.
            shapes[index] = {};
        }
    };
    convertShapes(ShapeReader->Polygons, "shPolygon ");
    convertShapes(ShapeReader->Polylines, "shPolyline ");
    convertShapes(ShapeReader->Multipoints, "shMultipoint ");

    std::vector<shPoint_struct> converted;
    // Works on a copy, and only converted points go into the new list. Unlike the other shapes,
    // failed points are removed, so later ones move up.
    for (shPoint_struct point : ShapeReader->Points) {
        if (convert(point)) {
            converted.push_back(point);
        } else if (failures++ == 0) {
            // Until the first failure every point has been kept, so the size of the list is the
            // index of the failed point.
            firstFailure = "shPoint " + std::to_string(converted.size());
        }
    }
    ShapeReader->Points = std::move(converted);

    if (failures > 0) {
        AddError(firstFailure + ": " + Utils::FormatCount(failures, "shape", "shapes") +
                 " could not be converted and will not be drawn");
    }
}

void GraphicsFile::ShapesChanged() {
    rings_.clear();
    lines_.clear();
    if (!ShapeReader) {
        return;
    }
    std::vector<poly_node_struct> nodes;
    for (const shShape_struct &polygon : ShapeReader->Polygons) {
        for (std::size_t ring = 0; ring < polygon.parts.size(); ++ring) {
            nodes.clear();
            Shapefiles::ToPolyNodes(polygon.Part(ring), nodes);
            // An orientation of 0 means a ring without a direction, which is left out; a negative
            // one marks a hole.
            if (const int orientation = Utils::PolygonOrientation(nodes)) {
                rings_.push_back({polygon.Part(ring), BoxOf(polygon.Part(ring)), orientation < 0});
            }
        }
    }
    for (const shShape_struct &polyline : ShapeReader->Polylines) {
        for (std::size_t part = 0; part < polyline.parts.size(); ++part) {
            lines_.push_back({polyline.Part(part), BoxOf(polyline.Part(part))});
        }
    }
}

void GraphicsFile::Draw(Gui::PlotterCanvas &canvas, const GraphicsView &view) const {
    Painter painter(canvas, view);
    canvas.SetPenColour(Attributes.colour);
    canvas.SetFontColour(Attributes.colour);
    canvas.SetPenWidth(1);
    canvas.SetBrushStyle(Gui::BrushStyle::Solid);
    for (const Figure &ring : rings_) {
        if (painter.Shows(ring.box)) {
            // A hole isn't cut out but painted over in the fill colour. It therefore has to come
            // after the ring around it, and the rings are drawn in the order in which the file has
            // them.
            canvas.SetBrushColour(ring.isHole ? Attributes.fillColour : Attributes.colour);
            canvas.Polygon(painter.Pixels(ring.points));
        }
    }
    canvas.SetBrushColour(Attributes.colour);
    // From here on shapes are outlines only; `Marker` relies on this style and returns to it.
    canvas.SetBrushStyle(Gui::BrushStyle::Clear);
    if (!ShapeReader) {
        painter.Drawing(DXFReader);
        return;
    }

    const bool showValues = view.showValues && ShapeReader->HasZM();
    for (const Figure &line : lines_) {
        if (painter.Shows(line.box)) {
            canvas.Polyline(painter.Pixels(line.points));
            if (showValues) {
                // Goes through all vertices, not the thinned pixels. `Value` itself skips those
                // without a measure or out of view.
                std::ranges::for_each(line.points, [&](const shPoint_struct &point) { painter.Value(point); });
            }
        }
    }
    // Single points have no stored box; `Marker` and `Value` each test the point for themselves.
    const auto mark = [&](const shPoint_struct &point) {
        painter.Marker(point.x, point.y);
        if (showValues) {
            painter.Value(point);
        }
    };
    for (const shShape_struct &multipoint : ShapeReader->Multipoints) {
        std::ranges::for_each(multipoint.points, mark);
    }
    std::ranges::for_each(ShapeReader->Points, mark);
}

} // namespace App
