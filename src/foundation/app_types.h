#pragma once

#include "foundation/app_constants.h"

#include <cstdint>
#include <string>
#include <string_view>

/// Small value records that all rooms use.
namespace App {

/// A grid position: x is the easting, y the northing.
struct Coord2D {
    double x = 0;
    double y = 0;

    void Set(double newX, double newY) {
        x = newX;
        y = newY;
    }
    bool IsNull() const { return x == NullValue || y == NullValue; }
    bool IsValid() const { return !IsNull(); }
    bool operator==(const Coord2D &) const = default;
};

struct BoundingBox {
    double xMin = 0;
    double xMax = 0;
    double yMin = 0;
    double yMax = 0;

    void Clear() { *this = {}; }
    /// True for a box with an area.
    bool IsValid() const { return xMin != xMax && yMin != yMax; }
    void Offset(double dx, double dy);
    bool operator==(const BoundingBox &) const = default;
};

/// The summary of one data series as the plots show it.
struct SeriesStatValues {
    bool flag = false;
    double mean = 0;
    double min = 0;
    double max = 0;
    double stdDev = 0;

    void Clear() { *this = {}; }
    /// Widens the range to cover the other's; mean, deviation and flag stay.
    void MergeRange(const SeriesStatValues &other);
    bool operator==(const SeriesStatValues &) const = default;
};

/// Where a window stood when it was last open.
struct WinParms {
    int top = 0;
    int left = 0;
    int height = 0;
    int width = 0;
    int state = 0; ///< 0 normal, 1 minimised, 2 maximised
    bool visible = true;

    bool IsOnScreen(bool checkSize) const;
    bool operator==(const WinParms &) const = default;
};

/// 0x00BBGGRR, as settings and project files store it.
using Colour = std::uint32_t;

namespace Colours {
inline constexpr Colour Black = 0x000000;
inline constexpr Colour White = 0xFFFFFF;
inline constexpr Colour Red = 0x0000FF;
inline constexpr Colour Blue = 0xFF0000;
} // namespace Colours

enum class GraphicsFileType { Dxf = 0, Shapefile = 1, Unsupported = 2, Csv = 3 };

std::string_view GraphicsFileTypeName(GraphicsFileType type);
bool IsDXFFileName(std::string_view name);
bool IsShapefileName(std::string_view name);

/// One drawing that the maps show under the survey data.
struct GraphicsFileAttributes {
    std::string fileName;
    GraphicsFileType type = GraphicsFileType::Unsupported;
    bool plot = true;
    Colour colour = Colours::Blue;
    Colour fillColour = Colours::White;

    GraphicsFileAttributes() = default;
    /// The type follows from the name's extension.
    explicit GraphicsFileAttributes(std::string name, bool plotIt = true, Colour pen = Colours::Blue,
                                    Colour fill = Colours::White);

    std::string_view TypeName() const { return GraphicsFileTypeName(type); }
    bool IsDXF() const { return type == GraphicsFileType::Dxf; }
    bool IsShapefile() const { return type == GraphicsFileType::Shapefile; }
    bool operator==(const GraphicsFileAttributes &) const = default;
};

/// What the application-settings frame of the options dialog edits.
struct ApplicationSettings {
    bool showDatabasesPanel = true;
    bool showAppDataPanel = false;
    bool showStartupPanel = false;
    bool showDiskUsagePanel = false;
    std::string databasesFolder;
    int updateCheckFrequency = 3; ///< 0 always, 1 daily, 2 weekly, 3 monthly, 4 never
    bool useAppDataPath = false;
    bool runAtStartup = false;
    bool diskSpaceWarningActive = true;
    int diskSpaceWarningThreshold = 95; ///< percent of the disk in use
    bool operator==(const ApplicationSettings &) const = default;
};

/// Where the sequence number stands in a line name, or that it follows from the time of the first record.
struct SeqParms {
    int start = 3; ///< from 1; from the right end when `fromRight`
    int length = 3;
    bool fromRight = true;
    bool fromTime = false; ///< day of the year x 24 + hour of the file's first record
    std::string startDate; ///< dd/mm/yyyy; days before it count into the next year

    SeqParms() = default;
    SeqParms(int startAt, int fieldLength, bool countFromRight)
        : start(startAt), length(fieldLength), fromRight(countFromRight) {}

    std::string Extract(std::string_view text) const;
    /// 0 when the field is no number.
    int ExtractInt(std::string_view text) const;
    bool operator==(const SeqParms &) const = default;
};

} // namespace App
