/*
 * Writes a point or polyline shapefile with its attribute table, through a wrapper that puts
 * shapelib's output into three SafeFiles. A table row is built as one string of fixed-width cells,
 * laid out by the column arrays below and the widths in columns_, and then appended whole. Steps
 * that write pass their result through Check, which records the first failure and stops the later
 * ones. The table has to be created before the first row, and Close hands the finished files to
 * the group.
 */
#include "graphics/shapefiles/shape_file_writer.h"

#include "foundation/files/file_group.h"
#include "foundation/files/paths.h"
#include "foundation/text/text_encoding.h"
#include "graphics/map_text.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace App::Shapefiles {

namespace {

using enum AttributeKind;

enum class Shown { Always, WithLatLon, WithGrid };
constexpr int NumberDecimals = -1; ///< as the caller wants them
constexpr std::size_t WidestColumn = 254;

struct Column {
    const char *name;
    AttributeKind kind;
    int width;
    int decimals = 0;
    Shown shown = Shown::Always;
};

// The order is a contract with WritePointRecord, which passes its values by position: a column
// added here needs a value at the same place there. Names have at most 10 characters, the limit of
// the dBASE format.
constexpr Column P1PointColumns[] = {{"Record", Text, 1},
                                     {"LineName", Text, 12},
                                     {"VesselID", Integer, 2},
                                     {"SourceID", Integer, 2},
                                     {"OtherID", Integer, 2},
                                     {"SP", Double, 11, 3},
                                     {"Latitude", Text, 17, 0, Shown::WithLatLon},
                                     {"Longitude", Text, 18, 0, Shown::WithLatLon},
                                     {"Easting", Double, 11, 1},
                                     {"Northing", Double, 11, 1},
                                     {"WaterDepth", Double, 6, 1},
                                     {"DayofYear", Integer, 3},
                                     {"Time", Text, 8}};
constexpr Column SPSPointColumns[] = {
    {"Type", Text, 1},          {"LineName", Text, 16},       {"ID", Double, 11, 2},      {"Index", Integer, 2},
    {"Code", Text, 2},          {"StaticCorr", Integer, 4},   {"PointDepth", Double, 5},  {"SeisDatum", Integer, 4},
    {"UpholeTime", Integer, 2}, {"WaterDepth", Double, 5, 1}, {"Easting", Double, 11, 1}, {"Northing", Double, 11, 1},
    {"SurfElev", Double, 5, 1}, {"DayofYear", Integer, 3},    {"Time", Text, 8}};
// The same contract holds with WriteLegRecord: 16 columns, 16 values.
constexpr Column LineLegColumns[] = {{"Record", Text, 1},
                                     {"LineName", Text, 12},
                                     {"Leg", Integer, 3},
                                     {"FSP", Double, 11, 3},
                                     {"SOL_Lat", Text, 17, 0, Shown::WithLatLon},
                                     {"SOL_Lon", Text, 18, 0, Shown::WithLatLon},
                                     {"SOL_E", Double, 11, 1},
                                     {"SOL_N", Double, 11, 1},
                                     {"LSP", Double, 11, 3},
                                     {"EOL_Lat", Text, 17, 0, Shown::WithLatLon},
                                     {"EOL_Lon", Text, 18, 0, Shown::WithLatLon},
                                     {"EOL_E", Double, 11, 1},
                                     {"EOL_N", Double, 11, 1},
                                     {"Grd_Dist", Double, 11, 1, Shown::WithGrid},
                                     {"Grd_Az", Double, 11, 1, Shown::WithGrid},
                                     {"Grd_DeltAz", Double, 11, 1, Shown::WithGrid}};
constexpr Column PolygonColumns[] = {
    {"NumNodes", Integer, 6}, {"Units", Text, 20}, {"Perimeter", Double, 16, 3}, {"Area", Double, 16, 3}};
constexpr Column LineAndNodeColumns[] = {{"LineNum", Double, 20, NumberDecimals},
                                         {"NodeNum", Double, 20, NumberDecimals},
                                         {"Easting", Double, 11, 1},
                                         {"Northing", Double, 11, 1},
                                         {"Latitude", Text, 17, 0, Shown::WithLatLon},
                                         {"Longitude", Text, 18, 0, Shown::WithLatLon}};

/// In the order of `AttributeLayout`.
constexpr std::span<const Column> Layouts[] = {P1PointColumns, SPSPointColumns, LineLegColumns, PolygonColumns,
                                               LineAndNodeColumns};

} // namespace

ShapeFileWriter::ShapeFileWriter(const std::string &fileName, ShapeKind kind, ShapeDimension dimension,
                                 std::int64_t largestFile)
    : largestFile_(largestFile), shapes_(fileName), index_(Utils::ChangeFileExt(fileName, "shx")),
      table_(Utils::ChangeFileExt(fileName, "dbf")), wrapper_(fileName) {
    // This has to come before CreateShapes, which otherwise would open plain files by name. The
    // wrapper is declared after the three files and so is destroyed before them, which matters
    // because its destructor may still write into them.
    wrapper_.WriteInto(shapes_, index_, table_);
    if (!wrapper_.CreateShapes(kind, dimension) || !table_.IsOk()) {
        const std::vector<SafeFile *> files = Files();
        const auto broken = std::ranges::find(files, false, &SafeFile::IsOk);
        AddError("Unable to open shapefile " + (broken == files.end() ? fileName : (*broken)->ErrorText()));
    }
}

bool ShapeFileWriter::CreateAttributeTable(AttributeLayout layout, bool withLatLon, bool withGrid, int numberDecimals) {
    if (HasErrors() || !Check(wrapper_.CreateAttributes())) {
        return false;
    }
    layout_ = layout;
    columns_.clear();
    // The layouts count from 1, the array from 0: P1Point is 1 and takes Layouts[0].
    for (const Column &column : Layouts[static_cast<std::size_t>(layout) - 1]) {
        // A column that isn't shown still gets its entry, with field -1, so that values and
        // columns stay in step. In a P1Point table without latitude and longitude, Easting is
        // entry 8 here but field 6 of the table.
        TableColumn &added = columns_.emplace_back();
        if (column.shown == Shown::Always || (column.shown == Shown::WithLatLon ? withLatLon : withGrid)) {
            added.width = column.width;
            added.decimals = column.decimals == NumberDecimals ? numberDecimals : column.decimals;
            added.field = wrapper_.AddAttributeField(column.kind, column.name, added.width, added.decimals);
            Check(added.field >= 0);
        }
    }
    return !HasErrors();
}

bool ShapeFileWriter::WriteProjectionFile(std::string_view text) {
    // The file is created only here. From then on Files includes it, so Check can find its error
    // text and Close adds it to the group.
    return !HasErrors() && Check(projection_.emplace(Utils::ChangeFileExt(shapes_.FileName(), "prj")).Write(text));
}

bool ShapeFileWriter::WritePoint(const shPoint_struct &point) {
    return !HasErrors() && wrapper_.GetShapeKind() == ShapeKind::Point &&
           Check(wrapper_.WriteShape(wrapper_.CreatePointShape(-1, point)) >= 0);
}

bool ShapeFileWriter::WritePolyline(const shPolyline_struct &polyline) {
    return !HasErrors() && wrapper_.GetShapeKind() == ShapeKind::Polyline &&
           Check(wrapper_.WriteShape(wrapper_.CreatePolylineShape(-1, polyline)) >= 0);
}

/// A value for each column of the layout, whether the table has it or not.
template <class... Values> bool ShapeFileWriter::WriteRow(AttributeLayout layout, const Values &...values) {
    if (HasErrors() || layout_ != layout) {
        return false;
    }
    row_.Clear();
    // The first byte of a dBASE row is its deletion mark, and a blank means that the row is in
    // use. It counts in the record length, so columns of 1 and 12 bytes make rows of 14.
    row_.Add(' ');
    // The comma fold runs from left to right and steps one column for each value, so the caller
    // must pass as many values as the layout has columns. Strings take the first AddCell, numbers
    // and optionals the second. A cell widens its column before it is added, hence the cells
    // already in the row keep their places.
    auto column = columns_.begin();
    ((column->field >= 0 ? AddCell(*column, values) : void(), ++column), ...);
    return Check(wrapper_.AppendAttributeRow(row_.Text()));
}

bool ShapeFileWriter::WritePointRecord(const DBRecordP1Point &record) {
    return WriteRow(AttributeLayout::P1Point, record.record, record.lineName, record.vesselId, record.sourceId,
                    record.otherId, record.sp, record.latitude, record.longitude, record.easting, record.northing,
                    record.waterDepth, record.dayOfYear, record.time);
}

bool ShapeFileWriter::WriteLegRecord(const DBRecordPolylineLeg &record) {
    return WriteRow(AttributeLayout::LineLeg, record.record, record.lineName, record.leg, record.firstSP,
                    record.solLatitude, record.solLongitude, record.solEasting, record.solNorthing, record.lastSP,
                    record.eolLatitude, record.eolLongitude, record.eolEasting, record.eolNorthing, record.gridDistance,
                    record.gridAzimuth, record.gridAzimuthDifference);
}

void ShapeFileWriter::AddCell(TableColumn &column, std::string_view text) {
    std::string converted;
    // Plain ASCII goes in as it is. Other text is converted before it is measured, since the width
    // counts bytes of the table's encoding. The converted string is declared outside the branch
    // because the view points into it until the end.
    if (!std::ranges::all_of(text, [](char character) { return character >= ' ' && character <= '~'; })) {
        text = converted = Utils::ToAnsi(PrintableText(text));
    }
    MakeRoom(column, text.size());
    row_.AddLeft(text, column.width);
}

void ShapeFileWriter::AddCell(TableColumn &column, std::optional<double> number) {
    // Blanks keep the row at its full length and show a missing value, where a 0 would look like a
    // measurement.
    if (!number || !std::isfinite(*number)) {
        row_.AddBlanks(column.width);
        return;
    }
    number_.Clear();
    AddMapNumber(number_, *number, column.decimals);
    MakeRoom(column, number_.Text().size());
    row_.AddRight(number_.Text(), column.width);
}

void ShapeFileWriter::MakeRoom(TableColumn &column, std::size_t width) {
    // Widths only grow. A text of 13 characters in the 11-wide Easting column makes it 13 wide for
    // all rows, including those already written. One of 254 still fits, one of 255 is an error.
    if (width > WidestColumn && !HasErrors()) {
        AddError("Unable to write shapefile " + table_.FileName() + ": a value has more than 254 characters");
    } else if (static_cast<int>(width) > column.width && !HasErrors()) {
        column.width = static_cast<int>(width);
        Check(wrapper_.WidenAttributeField(column.field, column.width));
    }
}

bool ShapeFileWriter::Close(FileGroup &group) {
    // A shapefile needs its .dbf, so an empty table is made if none was asked for. Closing comes
    // before Add, as shapelib completes the headers only then, and the first Check looks at the
    // sizes again after that.
    return !HasErrors() &&
           Check((layout_ || wrapper_.CreateAttributes()) && wrapper_.CloseShapes() && wrapper_.CloseAttributes()) &&
           Check(group.Add(Files()));
}

std::vector<SafeFile *> ShapeFileWriter::Files() {
    std::vector<SafeFile *> files = {&shapes_, &index_, &table_};
    if (projection_) {
        files.push_back(&*projection_);
    }
    return files;
}

bool ShapeFileWriter::Check(bool succeeded) {
    // The .shx isn't compared: it takes 8 bytes for each record, always fewer than the .shp. A
    // write can succeed and still fail here, for example when it leaves the table at 2147483648
    // bytes under the default limit.
    const SafeFile &larger = shapes_.Position() > table_.Position() ? shapes_ : table_;
    const bool fits = larger.Position() <= largestFile_;
    if (HasErrors() || (succeeded && fits && shapes_.IsOk() && index_.IsOk() && table_.IsOk())) {
        return !HasErrors();
    }
    const std::vector<SafeFile *> files = Files();
    // A broken file gives its own reason, which comes before the size limit; with neither, only
    // the path of the .shp is named.
    const auto broken = std::ranges::find(files, false, &SafeFile::IsOk);
    AddError("Unable to write shapefile " +
             (broken != files.end() ? (*broken)->ErrorText()
              : fits                ? shapes_.FileName()
                                    : larger.FileName() + ": a shapefile holds no more than 2 GB, please write "
                                                          "separate files or fewer points"));
    return false;
}

} // namespace App::Shapefiles
