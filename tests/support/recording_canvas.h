/*
 * Stands in for a real drawing surface, so that tests can check what was drawn. Each drawing call
 * goes through `Add`, which appends a figure with its points, a copy of the current drawing state
 * and the clip rectangle then in force; calls with more to tell write it into the figure that
 * comes back. Tests read the list in the order of drawing, whole or by kind. Nothing here empties
 * it, so figures of several draws pile up.
 */
#pragma once

#include "graphics/plotter_canvas.h"

#include <optional>
#include <string>
#include <vector>

// A canvas that draws nothing and keeps every figure with the pen, brush and font that it had.
// At the size of 8 points each byte of a text is 6 pixels wide and 12 high.
class RecordingCanvas : public Gui::PlotterCanvas {
  public:
    enum class Kind {
        Line,
        Polyline,
        Pixel, ///< its colour stands as that of the pen
        Polygon,
        Rectangle,
        Ellipse,
        Arc,
        RotatedEllipse, ///< the centre, then the semi-axes as a point
        Fill,
        Gradient, ///< from the pen's colour to the brush's
        Logo,
        Text, ///< the top left corner
    };

    struct Figure {
        Kind kind;
        std::vector<Gui::PixelPoint> points; ///< as they were passed; two corners for a rectangle
        Gui::PlotterDrawingState state;
        // Empty when no clip rectangle was set.
        std::optional<Gui::PixelRect> clip;
        std::string text;
        double angle = 0;
    };

    std::vector<Figure> figures;
    int drawsBegun = 0;
    int drawsEnded = 0;

    // Returns copies in the order of drawing and leaves `figures` as it is.
    std::vector<Figure> Of(Kind kind) const {
        std::vector<Figure> found = figures;
        std::erase_if(found, [kind](const Figure &figure) { return figure.kind != kind; });
        return found;
    }
    std::vector<std::string> Texts() const {
        std::vector<std::string> texts;
        for (const Figure &figure : Of(Kind::Text)) {
            texts.push_back(figure.text);
        }
        return texts;
    }

    void BeginDraw() override { ++drawsBegun; }
    void EndDraw() override { ++drawsEnded; }
    void SetClipRect(double left, double top, double right, double bottom) override {
        clip_ = Gui::PixelRect{left, top, right, bottom};
    }
    void ClearClipRect() override { clip_.reset(); }
    void Polyline(std::span<const Gui::PixelPoint> points) override {
        Add(Kind::Polyline, {points.begin(), points.end()});
    }
    // The colour goes into the figure's own copy of the state, so the pen of the canvas stays
    // unchanged for what follows.
    void SetPixel(double x, double y, App::Colour colour) override {
        Add(Kind::Pixel, {{x, y}}).state.penColour = colour;
    }
    void Polygon(std::span<const Gui::PixelPoint> points) override {
        Add(Kind::Polygon, {points.begin(), points.end()});
    }
    void Ellipse(double x1, double y1, double x2, double y2) override { AddBox(Kind::Ellipse, {x1, y1, x2, y2}); }
    void Arc(double x1, double y1, double x2, double y2, double x3, double y3, double x4, double y4) override {
        Add(Kind::Arc, {{x1, y1}, {x2, y2}, {x3, y3}, {x4, y4}});
    }
    void DrawRotatedEllipse(double centreX, double centreY, double a, double b, double azimuth) override {
        Add(Kind::RotatedEllipse, {{centreX, centreY}, {a, b}}).angle = azimuth;
    }
    void FillRect(const Gui::PixelRect &rect) override { AddBox(Kind::Fill, rect); }
    void GradientFill(const Gui::PixelRect &rect, App::Colour start, App::Colour end) override {
        Figure &figure = AddBox(Kind::Gradient, rect);
        figure.state.penColour = start;
        figure.state.brushColour = end;
    }
    void DrawLogo(const Gui::PixelRect &rect) override { AddBox(Kind::Logo, rect); }
    // Counts bytes, not characters: at size 8, five bytes are 5 * 8 * 0.75 = 30 pixels wide, and a
    // letter of two bytes in UTF-8 counts twice.
    double TextWidth(std::string_view text) override { return text.size() * GetDrawingState().fontSize * 0.75; }
    // Doesn't depend on the text, so an empty one has a height too.
    double TextHeight(std::string_view) override { return GetDrawingState().fontSize * 1.5; }

  private:
    void DrawLine(Gui::PixelPoint from, Gui::PixelPoint to) override { Add(Kind::Line, {from, to}); }
    void DrawRectangle(const Gui::PixelRect &rect) override { AddBox(Kind::Rectangle, rect); }
    void DrawText(Gui::PixelPoint corner, std::string_view text, double degrees) override {
        Figure &figure = Add(Kind::Text, {corner});
        figure.text = text;
        figure.angle = degrees;
    }

    // The reference holds only until the next figure is added, since the vector may then move its
    // elements. Complete the figure at once and don't keep it.
    Figure &Add(Kind kind, std::vector<Gui::PixelPoint> points) {
        return figures.emplace_back(Figure{kind, std::move(points), GetDrawingState(), clip_});
    }
    // Stores the left top corner, then the right bottom one, without sorting them: a box passed
    // the wrong way round is recorded that way.
    Figure &AddBox(Kind kind, const Gui::PixelRect &rect) {
        return Add(kind, {{rect.left, rect.top}, {rect.right, rect.bottom}});
    }

    // Outlasts `EndDraw` and `BeginDraw`; only `ClearClipRect` removes it.
    std::optional<Gui::PixelRect> clip_;
};
