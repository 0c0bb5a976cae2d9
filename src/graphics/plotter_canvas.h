#pragma once

#include "foundation/app_types.h"

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Gui {

class PlotImageSetup;

/// Logical pixels, 96 an inch on paper; y grows downwards.
struct PixelPoint {
    double x = 0;
    double y = 0;
    bool operator==(const PixelPoint &) const = default;
};

/// The right and bottom edges lie just outside.
struct PixelRect {
    double left = 0;
    double top = 0;
    double right = 0;
    double bottom = 0;

    double Width() const { return right - left; }
    double Height() const { return bottom - top; }
    PixelPoint Centre() const { return {(left + right) / 2, (top + bottom) / 2}; }
    bool operator==(const PixelRect &) const = default;
};

/// How the pen's colour meets the pixel under it. On paper every mode is `Copy`.
enum class PenMode : std::uint8_t {
    Black,
    White,
    Nop,
    Not,
    Copy,
    NotCopy,
    MergePenNot,
    MaskPenNot,
    MergeNotPen,
    MaskNotPen,
    Merge,
    NotMerge,
    Mask,
    NotMask,
    Xor, ///< drawing a figure again takes it away
    NotXor,
};
enum class PenStyle : std::uint8_t { Solid, Dash, Dot, DashDot, DashDotDot, Clear, InsideFrame };
enum class BrushStyle : std::uint8_t {
    Solid,
    Clear,
    Horizontal,
    Vertical,
    ForwardDiagonal,
    BackwardDiagonal,
    Cross,
    DiagonalCross,
};

struct PlotterDrawingState {
    App::Colour penColour = App::Colours::White;
    PenMode penMode = PenMode::Copy;
    PenStyle penStyle = PenStyle::Solid;
    int penWidth = 1; ///< 0 draws like 1
    App::Colour fontColour = App::Colours::White;
    double fontSize = 8; ///< points
    App::Colour brushColour = App::Colours::Black;
    BrushStyle brushStyle = BrushStyle::Solid;
    std::string fontFamily = "Arial";
    bool fontBold = false;
    bool fontItalic = false;
    bool operator==(const PlotterDrawingState &) const = default;
};

/// A closed figure, converted to pixels once, for `Polygon`. Empty when there were fewer than three points.
struct GeometryD2D {
    std::vector<PixelPoint> figure;
};

/// What every map and plot draws on: an image, a printed page or a page of a PDF file.
/// Pass positions unrounded, however far outside they lie: the canvas clips them and rounds to its device's pixels, and
/// draws nothing for one that isn't finite. Closed figures have the pen's outline and the brush's filling; texts stand
/// on the brush's colour unless the brush is clear.
class PlotterCanvas {
  public:
    virtual ~PlotterCanvas() = default;

    void SetPenColour(App::Colour colour) { state_.penColour = colour; }
    virtual void SetPenMode(PenMode mode) { state_.penMode = mode; }
    void SetPenStyle(PenStyle style) { state_.penStyle = style; }
    void SetPenWidth(int width) { state_.penWidth = width; }
    void SetBrushColour(App::Colour colour) { state_.brushColour = colour; }
    void SetBrushStyle(BrushStyle style) { state_.brushStyle = style; }
    void SetFontColour(App::Colour colour) { state_.fontColour = colour; }
    void SetFontSize(double points) { state_.fontSize = points; }
    void SetFontFamily(std::string_view family) { state_.fontFamily = family; }
    void SetFontBold(bool bold) { state_.fontBold = bold; }
    void SetFontItalic(bool italic) { state_.fontItalic = italic; }
    const PlotterDrawingState &GetDrawingState() const { return state_; }
    /// There is one saved state, not a stack.
    void SaveState() { saved_ = state_; }
    void RestoreState() { state_ = saved_; }

    /// Optional, and many small figures are drawn faster between the two. Meanwhile an image under the canvas must not
    /// be copied, moved or resized.
    virtual void BeginDraw() {}
    virtual void EndDraw() {}
    /// Replaces the one before.
    virtual void SetClipRect(double left, double top, double right, double bottom) = 0;
    virtual void ClearClipRect() = 0;

    void MoveTo(double x, double y) { pen_ = {x, y}; }
    /// Ends just before the pixel at (x, y), where the next line begins.
    void LineTo(double x, double y) {
        const PixelPoint from = pen_;
        pen_ = {x, y};
        DrawLine(from, {x, y});
    }
    PixelPoint GetPenPos() const { return pen_; }
    /// Both ends included; a single point is a dot, and one that isn't finite a gap. Leaves the pen where it is.
    /// Hand over all points: of those in one column of device pixels (300 an inch on paper) only the first, lowest,
    /// highest and last are drawn.
    virtual void Polyline(std::span<const PixelPoint> points) = 0;
    /// One logical pixel; on paper a dot that can be seen.
    virtual void SetPixel(double x, double y, App::Colour colour) = 0;

    virtual void Polygon(std::span<const PixelPoint> points) = 0;
    /// Rectangles and ellipses take their corners in any order.
    void Rectangle(const PixelRect &rect) { DrawRectangle(rect); }
    void Rectangle(double left, double top, double right, double bottom) { DrawRectangle({left, top, right, bottom}); }
    virtual void Ellipse(double x1, double y1, double x2, double y2) = 0;
    /// Of the ellipse in the box, counter-clockwise from the direction of (x3, y3) to that of (x4, y4); all of it when
    /// they are the same.
    virtual void Arc(double x1, double y1, double x2, double y2, double x3, double y3, double x4, double y4);
    /// An outline: the semi-axis `a` lies along the azimuth, radians clockwise from up, `b` across it.
    virtual void DrawRotatedEllipse(double centreX, double centreY, double a, double b, double azimuth);
    /// With the brush alone, whatever the pen's mode.
    virtual void FillRect(const PixelRect &rect) = 0;
    /// From the left edge to the right one.
    virtual void GradientFill(const PixelRect &rect, App::Colour start, App::Colour end) = 0;
    /// The program's logo in its own proportions, as large as fits, in the middle of the rectangle.
    virtual void DrawLogo(const PixelRect &rect) = 0;

    virtual double TextWidth(std::string_view text) = 0;
    virtual double TextHeight(std::string_view text) = 0;
    /// One line, with its top left corner or its centre at (x, y).
    void TextOut(double x, double y, std::string_view text, bool centred = false);
    /// Turned clockwise about its top left corner.
    void TextOutRotated(double x, double y, std::string_view text, double degrees) { DrawText({x, y}, text, degrees); }

    /// Only the canvas of `CreatePlotterCanvasDirect2D` has geometries; the others give null.
    virtual std::unique_ptr<GeometryD2D> CreatePathGeometry(std::span<const App::Coord2D> worldPoints,
                                                            const PlotImageSetup &setup);
    virtual bool IsDirect2D() const { return false; }

  protected:
    virtual void DrawLine(PixelPoint from, PixelPoint to) = 0;
    virtual void DrawRectangle(const PixelRect &rect) = 0;
    virtual void DrawText(PixelPoint corner, std::string_view text, double degrees) = 0;

  private:
    PlotterDrawingState state_;
    PlotterDrawingState saved_;
    PixelPoint pen_;
};

} // namespace Gui
