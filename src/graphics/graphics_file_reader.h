#pragma once

#include "foundation/app_types.h"
#include "foundation/log/module_error_handler.h"
#include "graphics/coord_converter.h"
#include "graphics/gr_shapes.h"

#include <memory>
#include <string>
#include <vector>

namespace App {

/// The shapes and attributes of a shapefile, a DXF drawing or a CSV polygon, for those who compute with them.
///
///     const auto reader = CreateGraphicsFileReader(fileName);
///     reader->SetConverter(std::move(converter)); // if wanted
///     if (reader->Load()) ... // the lists; there may be errors all the same
class GraphicsFileReader : public ModuleErrorHandler {
  public:
    std::vector<GR_Point> Points;
    std::vector<GR_Line> Lines;
    std::vector<GR_PolyLine> PolyLines;
    std::vector<GR_Polygon> Polygons;
    std::vector<GR_Circle> Circles;
    std::vector<GR_Arc> Arcs;
    std::vector<GR_Text> Texts;
    const std::string FileName;

    virtual ~GraphicsFileReader() = default;

    void SetConverter(std::shared_ptr<GraphicsFileCoordConverter> converter) { converter_ = std::move(converter); }
    /// Once. True when the file was read, whatever became of the conversion.
    bool Load();
    /// Each polyline becomes one more line, its parts joined.
    void MergePolyLinesIntoLines();
    void MovePolygonVerticesToPoints();

    /// Only shapefiles have attributes. Records and fields count from 0.
    virtual bool OpenAttributes() { return false; }
    virtual int GetAttributeFieldCount() const { return 0; }
    virtual int GetAttributeRecordCount() const { return 0; }
    virtual void GetAttributeFieldNames(std::vector<std::string> & /*names*/) {}
    virtual bool ReadAttributeString(int /*record*/, int /*field*/, std::string & /*value*/) { return false; }
    virtual bool ReadAttributeDouble(int /*record*/, int /*field*/, double & /*value*/) { return false; }

  protected:
    explicit GraphicsFileReader(std::string fileName) : FileName(std::move(fileName)) {}

    virtual bool Read() = 0;
    GraphicsFileCoordConverter *GetConverter() const { return converter_.get(); }

  private:
    /// False when the converter isn't ready. A point that fails is named in an error; it and those behind it in its
    /// list keep the file's coordinates.
    bool ConvertCoordinates();

    std::shared_ptr<GraphicsFileCoordConverter> converter_;
};

/// By the extension alone: "shp", "dxf" or "csv" in any case, else null. The limits are those of `ShapeFileReader`.
std::unique_ptr<GraphicsFileReader> CreateGraphicsFileReader(const std::string &fileName,
                                                             const BoundingBox &limits = {});

} // namespace App
