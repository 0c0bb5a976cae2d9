/*
 * Fills common lists of shapes from a CSV polygon, a DXF drawing or a shapefile, then converts
 * them in place if a converter was set. The factory picks the reader by file extension. Load calls
 * that reader's Read, which appends to the lists in the file's own coordinates, and converts only
 * when Read succeeded. The shapefile reader also shows its data to the converter inside Read, so
 * the converter has seen it before its Setup runs. The merging methods regroup whatever the lists
 * hold when they are called.
 */
#include "graphics/graphics_file_reader.h"

#include "foundation/files/file_utils.h"
#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"
#include "graphics/dxf/dxf_file_reader.h"
#include "graphics/shapefiles/shape_file_reader.h"

#include <algorithm>
#include <cmath>

namespace App {

namespace {

/// One polygon, with a vertex in each line.
class GraphicsFileReaderCSV final : public GraphicsFileReader {
  public:
    explicit GraphicsFileReaderCSV(std::string fileName) : GraphicsFileReader(std::move(fileName)) {}

  private:
    bool Read() override {
        std::vector<std::string> lines;
        if (!Utils::ReadTextFileLines(FileName, lines)) {
            AddError("CSV file could not be read.");
            return false;
        }
        // The polygon exists before the first line is parsed, so an empty file gives one polygon
        // without vertices. A bad line leaves the vertices before it in the list, though Read
        // returns false.
        std::vector<GR_Point> &vertices = Polygons.emplace_back().Vertices;
        for (const std::string &line : lines) {
            const std::vector<std::string> fields = Utils::SplitString(line, ',', true);
            GR_Point point;
            // Fields after the second are ignored, but a heading in words ends the reading. The
            // sum is enough to find an infinity or a NaN in either number.
            if (fields.size() < 2 || !Utils::ParseDouble(fields[0], point.X) ||
                !Utils::ParseDouble(fields[1], point.Y) || !std::isfinite(point.X + point.Y)) {
                // Each earlier line gave one vertex, so with 4 vertices stored the bad line is
                // number 5.
                AddError("Error reading CSV file at line " + std::to_string(vertices.size() + 1) +
                         ".\n\nCheck that coordinates are comma delimited.");
                return false;
            }
            vertices.push_back(point);
        }
        return true;
    }
};

// Copies the records of a drawing into the lists. The drawing is local to Read, so nothing here
// may refer to it afterwards.
class GraphicsFileReaderDXF final : public GraphicsFileReader {
  public:
    explicit GraphicsFileReaderDXF(std::string fileName) : GraphicsFileReader(std::move(fileName)) {}

  private:
    bool Read() override {
        DXFFileReader drawing;
        if (!drawing.ReadFile(FileName)) {
            return false;
        }
        // A text from here is reported as an error, yet the file still counts as read. The kinds
        // passed over are only a warning, and are left out when there is such an error.
        if (std::string text = drawing.GetNoShapesText(FileName); !text.empty()) {
            AddError(std::move(text));
        } else if (!drawing.kindsPassedOver.empty()) {
            AddWarning(drawing.GetPassedOverText());
        }
        for (const dxfpoint_struct &point : drawing.points) {
            Points.emplace_back(point.x, point.y);
        }
        for (const dxfline_struct &line : drawing.lines) {
            Lines.emplace_back().Vertices = {{line.x1, line.y1}, {line.x2, line.y2}};
        }
        for (const dxfcircle_struct &record : drawing.circles) {
            GR_Circle &circle = Circles.emplace_back();
            circle.Centre = {record.x, record.y};
            circle.Radius = record.radius;
        }
        for (const dxfarc_struct &record : drawing.arcs) {
            GR_Arc &arc = Arcs.emplace_back();
            arc.Centre = {record.x, record.y};
            arc.Radius = record.radius;
            arc.StartAngle = record.startAngle;
            arc.EndAngle = record.endAngle;
        }
        for (const dxftext_struct &record : drawing.texts) {
            AddText(record);
        }
        return true;
    }

    void AddText(const dxftext_struct &record) {
        GR_Text &text = Texts.emplace_back();
        text.Position = {record.x, record.y};
        text.AlignmentPoint = {record.alignX, record.alignY};
        // The lists count rotation in the opposite sense to the drawing reader, so 30 is stored as
        // -30.
        text.Rotation = -record.rotation;
        text.Height = record.height;
        // Codes outside the range get a fixed substitute, so users of the list need to handle only
        // 0 to 2 here and 0 to 3 below. A horizontal 4 becomes 1, a vertical 4 becomes 2.
        text.HorizontalAlignment = record.hJustification >= 0 && record.hJustification <= 2 ? record.hJustification : 1;
        text.VerticalAlignment = record.vJustification >= 0 && record.vJustification <= 3 ? record.vJustification : 2;
        text.Text = record.text;
    }
};

/// Each ring becomes a polygon of its own, each vertex of a multipoint a point.
class GraphicsFileReaderSHP final : public GraphicsFileReader {
  public:
    // The base is built first and takes over the string, so shapes_ must be given the member
    // FileName and not the emptied parameter.
    GraphicsFileReaderSHP(std::string fileName, const BoundingBox &limits)
        : GraphicsFileReader(std::move(fileName)), shapes_(FileName, limits) {}

    bool OpenAttributes() override { return shapes_.OpenAttributes(); }
    int GetAttributeFieldCount() const override { return shapes_.GetAttributeFieldCount(); }
    int GetAttributeRecordCount() const override { return shapes_.GetAttributeRecordCount(); }
    void GetAttributeFieldNames(std::vector<std::string> &names) override { shapes_.GetAttributeFieldNames(names); }
    bool ReadAttributeString(int record, int field, std::string &value) override {
        return shapes_.ReadAttributeString(record, field, value);
    }
    bool ReadAttributeDouble(int record, int field, double &value) override {
        return shapes_.ReadAttributeDouble(record, field, value);
    }

  private:
    bool Read() override {
        if (!shapes_.Read()) {
            Merge(shapes_, false);
            return false;
        }
        // shapes_ collects errors of its own, which callers of this reader can't reach, so they
        // are handed on even after a successful read.
        AppendErrors(shapes_.GetErrors());
        // The converter must see the shapes here, because Load sets it up as soon as Read returns.
        if (GetConverter()) {
            GetConverter()->Describe(shapes_);
        }
        Append(shapes_.Points, Points);
        for (const auto &record : shapes_.Polylines) {
            GR_PolyLine &polyline = PolyLines.emplace_back();
            for (std::size_t part = 0; part < record.parts.size(); ++part) {
                Append(record.Part(part), polyline.Parts.emplace_back().Vertices);
            }
        }
        // Positions in Polygons are not those of the shapefile's records: a record with one ring
        // followed by one with three gives four polygons, of which 1 to 3 belong to the second.
        for (const auto &record : shapes_.Polygons) {
            for (std::size_t ring = 0; ring < record.parts.size(); ++ring) {
                Append(record.Part(ring), Polygons.emplace_back().Vertices);
            }
        }
        for (const auto &record : shapes_.Multipoints) {
            Append(record.points, Points);
        }
        return true;
    }

    // A point gets a measure only if the file has such values and the vertex holds one. Otherwise
    // M is 0, so HasM must be asked to tell a missing measure from a real zero.
    void Append(std::span<const Shapefiles::shPoint_struct> vertices, std::vector<GR_Point> &points) const {
        const bool hasZM = shapes_.HasZM();
        for (const Shapefiles::shPoint_struct &vertex : vertices) {
            GR_Point &point = points.emplace_back(vertex.x, vertex.y);
            point.HasM = hasZM && vertex.HasMeasure();
            point.M = point.HasM ? vertex.m : 0;
        }
    }

    // Lives as long as the reader, since the attribute methods keep asking it after Load.
    Shapefiles::ShapeFileReader shapes_;
};

} // namespace

// Read only appends, and conversion works on whole lists. A second call would therefore convert
// the shapes of the first one again.
bool GraphicsFileReader::Load() {
    const bool read = Read();
    if (read && converter_ && !ConvertCoordinates()) {
        AddError("Coordinates have not been converted");
    }
    return read;
}

bool GraphicsFileReader::ConvertCoordinates() {
    converter_->Setup();
    // Text and readiness are separate: a converter that is ready but has something to say gets its
    // text reported, and the conversion goes on.
    if (!converter_->ErrorText.empty()) {
        AddError(converter_->ErrorText);
    }
    if (!converter_->Ready) {
        return false;
    }
    const auto point = [this](GR_Point &one) { return converter_->Convert(one.X, one.Y); };
    const auto centre = [&](auto &shape) { return point(shape.Centre); };
    // The search does the converting: it calls convert on each shape in order and stops at the
    // first that fails. One list thus gives at most one error, and the other lists are still
    // converted.
    const auto convertAll = [this](auto &shapes, const std::string &name, const auto &convert) {
        const auto failed = std::ranges::find_if_not(shapes, convert);
        if (failed != shapes.end()) {
            AddError(name + " " + std::to_string(failed - shapes.begin()));
        }
    };
    const auto convertVertices = [&](auto &shapes, const std::string &name) {
        for (std::size_t index = 0; index < shapes.size(); ++index) {
            convertAll(shapes[index].Vertices, name + " " + std::to_string(index) + " point", point);
        }
    };

    convertAll(Points, "point", point);
    convertVertices(Lines, "line");
    for (std::size_t index = 0; index < PolyLines.size(); ++index) {
        convertVertices(PolyLines[index].Parts, "polyline " + std::to_string(index) + " line");
    }
    convertVertices(Polygons, "polygon");
    // For circles and arcs only the centre goes through the converter; radii and angles stay as
    // the file gave them.
    convertAll(Circles, "circle", centre);
    convertAll(Arcs, "arc", centre);
    convertAll(Texts, "text", [&](GR_Text &text) { return point(text.Position) && point(text.AlignmentPoint); });
    return true;
}

// Parts are joined without a gap: parts of 3 and 2 vertices make one line of 5, with a new segment
// from the third to the fourth. Clearing the source keeps a second call from adding them twice.
void GraphicsFileReader::MergePolyLinesIntoLines() {
    for (const GR_PolyLine &polyline : PolyLines) {
        std::vector<GR_Point> &vertices = Lines.emplace_back().Vertices;
        for (const GR_Line &part : polyline.Parts) {
            vertices.insert(vertices.end(), part.Vertices.begin(), part.Vertices.end());
        }
    }
    PolyLines.clear();
}

// The vertices go behind the points already there, ring by ring, and nothing marks where one ring
// ends.
void GraphicsFileReader::MovePolygonVerticesToPoints() {
    for (const GR_Polygon &polygon : Polygons) {
        Points.insert(Points.end(), polygon.Vertices.begin(), polygon.Vertices.end());
    }
    Polygons.clear();
}

// The limits reach only the shapefile reader; drawings and CSV files are read whole.
std::unique_ptr<GraphicsFileReader> CreateGraphicsFileReader(const std::string &fileName, const BoundingBox &limits) {
    const std::string extension = Utils::UpperCase(Utils::ExtractFileExtNoDot(fileName));
    if (extension == "SHP") {
        return std::make_unique<GraphicsFileReaderSHP>(fileName, limits);
    }
    if (extension == "DXF") {
        return std::make_unique<GraphicsFileReaderDXF>(fileName);
    }
    if (extension == "CSV") {
        return std::make_unique<GraphicsFileReaderCSV>(fileName);
    }
    return nullptr;
}

} // namespace App
