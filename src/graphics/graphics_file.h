#pragma once

#include "foundation/app_types.h"
#include "foundation/log/module_error_handler.h"
#include "graphics/coord_converter.h"
#include "graphics/dxf/dxf_file_reader.h"
#include "graphics/shapefiles/shape_file_reader.h"

#include <functional>
#include <memory>

namespace Gui {
class PlotterCanvas;
}

namespace App {

/// The part of the world that a plot shows, north up, and where that lies on the canvas.
struct GraphicsView {
    double minX = 0; ///< the world at the plot's left and bottom edges
    double minY = 0;
    double scaleX = 1; ///< pixels per unit of the world
    double scaleY = 1;
    double offsetX = 0; ///< the plot's left and top edges, in pixels as its size
    double offsetY = 0;
    double plotWidth = 0;
    double plotHeight = 0;
    bool showValues = false; ///< the measures of a shapefile, beside their vertices
    int labelScale = 1;      ///< of the distance between a vertex and its value
};

/// A DXF drawing or a shapefile that a map shows under the survey data. `Load` it once, on any thread, then `Draw` it
/// as often as needed. Shapefiles are converted to the map's coordinates, drawings never.
class GraphicsFile : public ModuleErrorHandler {
  public:
    /// `colour` is for all but the holes of polygons, which are filled with `fillColour`.
    GraphicsFileAttributes Attributes;
    DXFFileReader DXFReader;
    /// Null until a shapefile is loaded. Call `ShapesChanged` after changing its lists.
    std::unique_ptr<Shapefiles::ShapeFileReader> ShapeReader;

    /// The limits are those of `ShapeFileReader`. The converter may be null, and is used by `Load` alone.
    GraphicsFile(std::string fileName, Colour colour, Colour secondColour, bool plot, const BoundingBox &limits,
                 std::unique_ptr<GraphicsFileCoordConverter> converter);

    /// True when the file was read. Errors may come with that, and the user must see them: the shapes may be fewer
    /// than the file's, or in the wrong place. `prepare` gets a shapefile before it is converted.
    bool Load(const std::function<void(Shapefiles::ShapeFileReader &)> &prepare = {});
    void ShapesChanged();
    void SetColour(Colour colour) { Attributes.colour = colour; }
    /// Whatever `Attributes.plot` says. Leaves out what lies outside the view, but doesn't clip. Pen and font keep
    /// the file's colour afterwards, and the brush is clear.
    void Draw(Gui::PlotterCanvas &canvas, const GraphicsView &view) const;

  private:
    bool LoadDrawing();
    bool LoadShapefile(const std::function<void(Shapefiles::ShapeFileReader &)> &prepare);
    bool SetUpConverter();
    void ConvertCoordinates();

    /// A ring or a part of a polyline, with what every drawing asks of it.
    struct Figure {
        std::span<const Shapefiles::shPoint_struct> points;
        BoundingBox box;
        bool isHole = false;
    };

    BoundingBox limits_;
    std::unique_ptr<GraphicsFileCoordConverter> converter_;
    std::vector<Figure> rings_;
    std::vector<Figure> lines_;
};

} // namespace App
