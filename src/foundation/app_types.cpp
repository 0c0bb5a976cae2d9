/*
 * Holds the less trivial parts of the shared value records: telling a drawing's type from its file
 * name, changing boxes and ranges, checking a window's place and cutting the sequence number out
 * of a line name.
 */
#include "foundation/app_types.h"

#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"
#include "foundation/ui_services.h"

#include <utility>

namespace App {

namespace {

GraphicsFileType TypeOfFile(std::string_view name) {
    const std::string ext = Utils::ExtractFileExtNoDot(name);
    // The type names double as file extensions, so a new type needs an entry here and in
    // `GraphicsFileTypeName`.
    for (const auto type : {GraphicsFileType::Dxf, GraphicsFileType::Shapefile, GraphicsFileType::Csv}) {
        if (Utils::SameText(ext, GraphicsFileTypeName(type))) {
            return type;
        }
    }
    return GraphicsFileType::Unsupported;
}

} // namespace

void BoundingBox::Offset(double dx, double dy) {
    xMin += dx;
    xMax += dx;
    yMin += dy;
    yMax += dy;
}

// A cleared summary counts as the range 0 to 0: merging 5 to 9 into it gives 0 to 9.
void SeriesStatValues::MergeRange(const SeriesStatValues &other) {
    // Written so that a NaN on either side changes nothing.
    if (other.min < min) {
        min = other.min;
    }
    if (other.max > max) {
        max = other.max;
    }
}

bool WinParms::IsOnScreen(bool checkSize) const {
    int screenWidth = 0;
    int screenHeight = 0;
    Ui().ScreenSize(screenWidth, screenHeight);
    // Looks at the top left corner alone; the window may reach beyond the right or bottom edge.
    const bool startsOnScreen = top >= 0 && top < screenHeight && left >= 0 && left < screenWidth;
    return startsOnScreen && (!checkSize || (height > 10 && width > 10));
}

std::string_view GraphicsFileTypeName(GraphicsFileType type) {
    switch (type) {
    case GraphicsFileType::Dxf:
        return "DXF";
    case GraphicsFileType::Shapefile:
        return "SHP";
    case GraphicsFileType::Csv:
        return "CSV";
    case GraphicsFileType::Unsupported:
        break;
    }
    return {};
}

bool IsDXFFileName(std::string_view name) { return TypeOfFile(name) == GraphicsFileType::Dxf; }

bool IsShapefileName(std::string_view name) { return TypeOfFile(name) == GraphicsFileType::Shapefile; }

GraphicsFileAttributes::GraphicsFileAttributes(std::string name, bool plotIt, Colour pen, Colour fill)
    : fileName(std::move(name)), type(TypeOfFile(fileName)), plot(plotIt), colour(pen), fillColour(fill) {}

std::string SeqParms::Extract(std::string_view text) const {
    // With the default start and length of 3 from the right, "AB12045" has 7 characters, so the
    // field begins at 7 - 3 = 4 and is "045". The sums are done in 64 bits so that an extreme
    // `start` can't overflow.
    const std::int64_t first = fromRight ? static_cast<std::int64_t>(Utils::TextLength(text)) - start : start - 1LL;
    return std::string(Utils::SubText(text, first, length));
}

int SeqParms::ExtractInt(std::string_view text) const { return Utils::TextToIntDef(Extract(text), 0); }

} // namespace App
