#pragma once

#include "foundation/log/module_error_handler.h"
#include "graphics/coord_converter.h"
#include "graphics/shapefiles/shapelib_wrapper.h"

namespace App::Shapefiles {

/// Reads one shapefile, in its own coordinates. Constructing reads the .prj file, whose problems become warnings;
/// `Read` fills the one list that fits the file's kind; attributes are read on demand.
class ShapeFileReader : public ModuleErrorHandler, public GraphicsFileCRS {
  public:
    std::vector<shPoint_struct> Points;
    /// One for each record, as the multipoints: that of a null record is empty.
    std::vector<shPolyline_struct> Polylines;
    std::vector<shPolygon_struct> Polygons;
    std::vector<shMultipoint_struct> Multipoints;

    /// Limits with an area keep out the polygons that lie wholly outside them.
    explicit ShapeFileReader(std::string fileName, const BoundingBox &limits = {});

    /// False when the file can't be opened. Damaged records are taken as null, and one error counts them.
    bool Read();
    bool HasZM() const { return wrapper_.HasZM(); }

    /// The counts are 0 until one of the other four functions has opened the table.
    bool OpenAttributes();
    int GetAttributeFieldCount() const { return wrapper_.GetAttributeFieldCount(); }
    int GetAttributeRecordCount() const { return wrapper_.GetAttributeRecordCount(); }
    void GetAttributeFieldNames(std::vector<std::string> &names);
    /// False without a table; outside it the text is empty and the number 0.
    bool ReadAttributeString(int record, int field, std::string &value);
    bool ReadAttributeDouble(int record, int field, double &value);

  private:
    void ReadProjectionFile();
    bool MeetsLimits(const BoundingBox &box) const;

    ShapeLibWrapper wrapper_;
    BoundingBox limits_;
    bool attributesOpen_ = false;
};

} // namespace App::Shapefiles
