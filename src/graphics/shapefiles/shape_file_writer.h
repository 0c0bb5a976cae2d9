#pragma once

#include "foundation/files/safe_file.h"
#include "foundation/log/module_error_handler.h"
#include "foundation/text/column_line.h"
#include "graphics/shapefiles/shapelib_wrapper.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace App {
class FileGroup;
}

namespace App::Shapefiles {

enum class AttributeLayout { P1Point = 1, SPSPoint = 2, LineLeg = 3, Polygon = 4, LineAndNode = 5 };

/// Writes one shapefile. Its files replace old ones together, and only after `Close`:
///
///     ShapeFileWriter writer(path, ShapeKind::Point, ShapeDimension::XYZM);
///     writer.CreateAttributeTable(AttributeLayout::P1Point);
///     writer.WriteProjectionFile(MakeProjectionText(crs, shift));
///     for (...) { writer.WritePoint(point); writer.WritePointRecord(row); }
///     if (!writer.Close(group)) ... writer.GetErrorText()
///
/// The first failure becomes an error with path and reason, and every later call answers false. A column is widened for
/// a value that needs more room.
class ShapeFileWriter : public ModuleErrorHandler {
  public:
    /// Of the .shp and the .dbf: GIS programs read no larger ones.
    static constexpr std::int64_t LargestFile = 0x7FFFFFFF;

    ShapeFileWriter(const std::string &fileName, ShapeKind kind, ShapeDimension dimension,
                    std::int64_t largestFile = LargestFile);

    /// The decimals are those of line and node numbers.
    bool CreateAttributeTable(AttributeLayout layout, bool withLatLon = false, bool withGrid = false,
                              int numberDecimals = 0);
    bool WriteProjectionFile(std::string_view text);

    /// These append. A shape of another kind than the file's is refused.
    bool WritePoint(const shPoint_struct &point);
    bool WritePolyline(const shPolyline_struct &polyline);
    bool WritePointRecord(const DBRecordP1Point &record);
    bool WriteLegRecord(const DBRecordPolylineLeg &record);

    /// Completes the files, which appear when the group is committed.
    bool Close(FileGroup &group);

  private:
    struct TableColumn {
        int field = -1; ///< -1 for a column of the layout that this table lacks
        int width = 0;
        int decimals = 0;
    };

    template <class... Values> bool WriteRow(AttributeLayout layout, const Values &...values);
    void AddCell(TableColumn &column, std::string_view text);
    void AddCell(TableColumn &column, std::optional<double> number);
    void MakeRoom(TableColumn &column, std::size_t width);
    std::vector<SafeFile *> Files();
    /// Adds the error of a step that has failed, or has left a file broken or too large.
    bool Check(bool succeeded);

    const std::int64_t largestFile_;
    SafeFile shapes_;
    SafeFile index_;
    SafeFile table_;
    std::optional<SafeFile> projection_;
    ShapeLibWrapper wrapper_;
    std::optional<AttributeLayout> layout_;
    std::vector<TableColumn> columns_;
    Utils::ColumnLine row_;
    Utils::ColumnLine number_;
};

} // namespace App::Shapefiles
