#pragma once

#include "foundation/app_types.h"
#include "graphics/shapefiles/shape_records.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

struct tagSHPObject;

namespace App {
class SafeFile;
}

namespace App::Shapefiles {

enum class ShapeKind { None = 0, Point = 1, Polyline = 2, Polygon = 3, Multipoint = 4 };
/// The last two make the same files, which hold z and a measure.
enum class ShapeDimension { XY = 0, XYM = 1, XYZ = 2, XYZM = 3 };
enum class AttributeKind { Text = 0, Integer = 1, Double = 2 };

struct DestroyShape {
    void operator()(tagSHPObject *shape) const;
};
using ShapeObject = std::unique_ptr<tagSHPObject, DestroyShape>;

/// The .shp, .shx and .dbf of one shapefile, and the only code that calls shapelib. It words no messages. Files to be
/// read are found whatever their letter case. Who writes must test what the two `Close` functions answer.
class ShapeLibWrapper {
  public:
    explicit ShapeLibWrapper(std::string fileName);
    ~ShapeLibWrapper();
    ShapeLibWrapper(const ShapeLibWrapper &) = delete;
    ShapeLibWrapper &operator=(const ShapeLibWrapper &) = delete;

    const std::string &GetFileName() const { return fileName_; }

    /// What is created from now on goes into these files, and nothing on the disk is touched. They outlive the wrapper.
    void WriteInto(SafeFile &shapes, SafeFile &index, SafeFile &table);

    /// Read-only. True also for a file of the kind `None`.
    bool OpenShapes();
    bool CreateShapes(ShapeKind kind, ShapeDimension dimension);
    /// False when anything that this wrapper was to write has not been written.
    bool CloseShapes();
    /// These three outlast `CloseShapes`.
    ShapeKind GetShapeKind() const;
    int GetShapeCount() const { return shapeCount_; }
    bool HasZM() const;

    /// Null for a record that can't be read, is of another type than its file, or has parts that don't fit its
    /// vertices. A null record comes without vertices.
    ShapeObject ReadShape(int index);
    static BoundingBox GetBounds(const ShapeObject &shape);
    static shPoint_struct GetVertex(const ShapeObject &shape, int index);
    static shShape_struct GetRecord(const ShapeObject &shape);

    ShapeObject CreatePointShape(int id, const shPoint_struct &point) const;
    /// All points become one part.
    ShapeObject CreatePolylineShape(int id, const shPolyline_struct &polyline) const;
    /// Appends; the new record's number, or -1.
    int WriteShape(const ShapeObject &shape);

    /// Read-only. Without an open table the functions below answer 0, -1 or false.
    bool OpenAttributes();
    bool CreateAttributes();
    /// As `CloseShapes`.
    bool CloseAttributes();
    int GetAttributeFieldCount() const;
    int GetAttributeRecordCount() const;
    void GetAttributeFieldNames(std::vector<std::string> &names) const;
    /// The new field's number.
    int AddAttributeField(AttributeKind kind, const std::string &name, int width, int decimals);
    /// Rewrites the rows that there are.
    bool WidenAttributeField(int field, int width);
    /// A whole row as the file has it: a blank, then each field in its width.
    bool AppendAttributeRow(std::string_view row);
    bool WriteAttributeString(int record, int field, const std::string &text);
    bool WriteAttributeInteger(int record, int field, int value);
    bool WriteAttributeDouble(int record, int field, double value);
    /// Outside the table the text is empty and the number 0.
    bool ReadAttributeString(int record, int field, std::string &text);
    bool ReadAttributeDouble(int record, int field, double &value);

  private:
    struct Handles;

    std::string fileName_;
    std::unique_ptr<Handles> handles_;
    int shapeType_ = 0;
    int shapeCount_ = 0;
};

} // namespace App::Shapefiles
