/*
 * Loads the shapes of one shapefile into memory and gives access to its attribute table, leaving
 * the file format to a ShapeLibWrapper. The constructor reads only the projection, and problems
 * there don't stop the rest. Read then goes through the records once and closes the shapes again,
 * while the attribute functions open the table themselves at first use and so work without Read.
 */
#include "graphics/shapefiles/shape_file_reader.h"

#include "foundation/files/file_utils.h"
#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"
#include "foundation/text/text_encoding.h"
#include "graphics/shapefiles/prj_reader.h"

namespace App::Shapefiles {

ShapeFileReader::ShapeFileReader(std::string fileName, const BoundingBox &limits)
    : wrapper_(std::move(fileName)), limits_(limits) {
    ReadProjectionFile();
}

void ShapeFileReader::ReadProjectionFile() {
    constexpr std::size_t LongestText = 65536;
    std::string bytes;
    const bool read = Utils::ReadFileStart(Utils::ChangeFileExt(wrapper_.GetFileName(), "prj"), LongestText, bytes);
    const std::string problem = !read           ? "Cannot open prj file"
                                : bytes.empty() ? "Empty prj file"
                                                : ReadProjectionText(Utils::FileTextToUtf8(bytes), *this);
    if (!problem.empty()) {
        AddWarning(wrapper_.GetFileName() + "\n\nShape .prj file error: " + problem);
    }
}

bool ShapeFileReader::MeetsLimits(const BoundingBox &box) const {
    // Limits that aren't valid let everything pass. Boxes that merely touch count as meeting: with
    // xMax 100 in the limits, a box that begins at xMin 100 is kept.
    return !limits_.IsValid() || (box.xMax >= limits_.xMin && box.xMin <= limits_.xMax && box.yMax >= limits_.yMin &&
                                  box.yMin <= limits_.yMax);
}

bool ShapeFileReader::Read() {
    if (!wrapper_.OpenShapes()) {
        return false;
    }
    const ShapeKind kind = wrapper_.GetShapeKind();
    const int count = kind == ShapeKind::None ? 0 : wrapper_.GetShapeCount();
    int damaged = 0;
    for (int index = 0; index < count; ++index) {
        const ShapeObject shape = wrapper_.ReadShape(index);
        damaged += !shape;
        const bool wanted = shape && (kind != ShapeKind::Polygon || MeetsLimits(ShapeLibWrapper::GetBounds(shape)));
        // An unwanted or damaged record becomes an empty one instead of being skipped, so that an
        // index in Polylines and Multipoints stays the record number that the attribute functions
        // take. If record 1 of 3 is damaged, Polylines[2] is still record 2. Points and Polygons
        // leave such records out, and their later indexes shift.
        shShape_struct record = wanted ? ShapeLibWrapper::GetRecord(shape) : shShape_struct();
        if (kind == ShapeKind::Point) {
            Points.insert(Points.end(), record.points.begin(), record.points.end());
        } else if (kind == ShapeKind::Polyline) {
            Polylines.push_back(std::move(record));
        } else if (kind == ShapeKind::Multipoint) {
            Multipoints.push_back(std::move(record));
        } else if (!record.points.empty()) {
            Polygons.push_back(std::move(record));
        }
    }
    wrapper_.CloseShapes();
    if (damaged > 0) {
        AddError(Utils::FormatCount(damaged, "damaged record", "damaged records") +
                 " left out of Shapefile: " + wrapper_.GetFileName());
    }
    return true;
}

bool ShapeFileReader::OpenAttributes() {
    // Once open, the table stays open; a failed attempt is repeated at the next call.
    attributesOpen_ = attributesOpen_ || wrapper_.OpenAttributes();
    return attributesOpen_;
}

void ShapeFileReader::GetAttributeFieldNames(std::vector<std::string> &names) {
    OpenAttributes();
    wrapper_.GetAttributeFieldNames(names);
}

bool ShapeFileReader::ReadAttributeString(int record, int field, std::string &value) {
    return OpenAttributes() && wrapper_.ReadAttributeString(record, field, value);
}

bool ShapeFileReader::ReadAttributeDouble(int record, int field, double &value) {
    return OpenAttributes() && wrapper_.ReadAttributeDouble(record, field, value);
}

} // namespace App::Shapefiles
